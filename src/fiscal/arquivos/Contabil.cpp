#include "fiscal/arquivos/Contabil.h"

#include "fiscal/arquivos/Layout_Mastermaq.h"

using namespace Contabil;

namespace {

// The address of P, whose columns begin with `inicio`.
QString endereco(const char *inicio)
{
    return QStringLiteral(R"(
        P.%1LOGRADOURO as LOGRADOURO, P.%1NUMERO as PORTA, P.%1COMPLEMENTO as COMPLEMENTO, P.%1BAIRRO as BAIRRO,
        P.%1CIDADE as CIDADE, P.%1CEP as CEP, P.CNPJ, P.INSCRICAO,
        coalesce(P.%1LOGRADOURO, '') || ' ' || coalesce(P.%1NUMERO, '')
            || ' ' || coalesce(P.%1COMPLEMENTO, '') as ENDERECO )")
        .arg(inicio);
}

const QString notasEmitidas = " N.DATA_EMISSAO between :inicio and :fim ";
const QString porNota = " order by N.DATA_EMISSAO, N.NUMERO_NOTA, N.FORNECEDOR, N.SERIE";

const QString notas = R"(
    select 'E' as SENTIDO, '03' as MODELO, '1' as PAPEL, 'T' as FRETE, N.NUMERO_NOTA as NUMERO, N.SERIE,
           decode(T.DESCRICAO, 'NOTA FISCAL', 'NF', 'CUPOM FISCAL', 'CF', T.DESCRICAO) as TIPO,
           iif(N.COD_FILIAL = 1, 0, N.COD_FILIAL) as FILIAL, N.DATA_EMISSAO, N.DATA_ENTRADA, N.CFOP_ENTRADA as CFOP,
           N.VALOR_TOTAL_NF as VALOR_TOTAL, N.VALOR_IPI as TAXA, N.VALOR_SEGURO as SEGURO,
           N.VALOR_OUTRAS_DESPESAS as DESPESAS,
           'Pagamento de cf. NF.: ' || N.NUMERO_NOTA || 'de ' || coalesce(P.RAZAO_SOCIAL, '') as HISTORICO,
           P.RAZAO_SOCIAL as NOME, U.DESCRICAO as UF,)"
                      + endereco("ENDERECO_") + R"(
    from NF_ENTRADA N
    left join TIPO_DE_DOCUMENTOS T on T.COD_TIPO_DOCUMENTO = N.COD_TIPO_DOCUMENTO
    left join FORNECEDOR P on P.CNPJ = N.FORNECEDOR
    left join UF U on U.COD_UF = P.COD_UF
    where)" + notasEmitidas
                      + porNota;

// A row for each rate and CFOP of an invoice's items, each with the invoice's whole tax.
const QString impostosDasNotas = R"(
    select distinct N.DATA_EMISSAO, N.NUMERO_NOTA as NUMERO, N.FORNECEDOR, N.SERIE, I.ALIQUOTA_ICMS as ALIQUOTA,
           I.COD_CFOP as CFOP, N.VALOR_ICMS, cast(left(N.OBS, 27) as varchar(27)) as OBS,
           case when N.ICMS_SUBSTITUICAO > 0 then '6' when I.ALIQUOTA_ICMS > 0 then '1' else '9' end as TRIBUTACAO,
           iif(I.ALIQUOTA_ICMS > 0 and coalesce(N.ICMS_SUBSTITUICAO, 0) <= 0,
               N.BASE_CALCULO, N.VALOR_TOTAL_PRODUTOS) as BASE
    from NF_ENTRADA N join ITENS_NF_ENTRADA I on)"
                                 + itensDaNota + "where" + notasEmitidas + porNota;

const QString conhecimentosEmitidos = " C.DATA_EMISSAO between :inicio and :fim ";
const QString doConhecimento = " '08' as MODELO, C.CODIGO as NUMERO, C.SERIE_CTRC as SERIE, C.DATA_EMISSAO, "
                               "C.COD_CFOP as CFOP, P.UF, ";

// Sender and recipient of each bill, and who else pays it: the bill's own line names him.
const QString clientes = "select" + doConhecimento + R"(
    'CTRC' as TIPO, '3' as PAPEL, C.ALIQUOTA as TAXA, P.NOME,)"
                         + endereco("") + R"(
    from CTRC C
    left join (select 1 as LADO from RDB$DATABASE union all select 2 from RDB$DATABASE
               union all select 3 from RDB$DATABASE) L on true
    left join PARTE_DO_CTRC(C.CODIGO, C.COD_FILIAL, case L.LADO
        when 1 then C.COD_CLIENTE_ORIGEM when 2 then C.COD_CLIENTE_DESTINO
        else iif(C.COD_PAGADOR in (C.COD_CLIENTE_ORIGEM, C.COD_CLIENTE_DESTINO), null, C.COD_PAGADOR) end) P on true
    where P.CNPJ is not null and)"
                         + conhecimentosEmitidos + "order by C.DATA_EMISSAO";

const QString conhecimentos = "select" + doConhecimento + R"(
    'S' as SENTIDO, '1' as TRIBUTACAO, iif(C.COD_FILIAL = 1, 0, C.COD_FILIAL) as FILIAL,
    C.DATA_EMISSAO as DATA_ENTRADA, P.CNPJ,
    'Pagamento de cf. CTRC.: ' || C.CODIGO || 'de ' || coalesce(P.NOME, '') as HISTORICO,
    iif(C.CIF_FOB = 'C', 'CI', 'FO') as FRETE, iif(C.CIF_FOB = 'C', 'R', 'F') as PAGADOR,
    )" + outraParte + R"(as CONTRAPARTE,
    C.VALOR_TOTAL as VALOR_TOTAL, 0 as SEGURO, round(C.VALOR_OUTROS, 2) as DESPESAS,
    C.BASE_CALCULO as BASE, C.ALIQUOTA, C.VALOR_ICMS as VALOR_ICMS,
    cast(left(C.OBS, 27) as varchar(27)) as OBS, E.DESCRICAO as ESPECIE,
    (select sum(VALOR))" + notasDoConhecimento
                              + ") as MERCADORIA, (select sum(VOLUMES)" + notasDoConhecimento
                              + ") as VOLUMES, (select sum(PESO)" + notasDoConhecimento + R"() as PESO
    from CTRC C
    left join PARTE_DO_CTRC(C.CODIGO, C.COD_FILIAL, C.COD_PAGADOR) P on true
    left join ESPECIE_MERCADORIA E on E.COD_ESPECIE_MERCADORIA = C.COD_ESPECIE_MERCADORIA
    where)" + conhecimentosEmitidos
                              + "order by C.DATA_EMISSAO";

} // namespace

void ExportaContabilidade(const QString &pasta, const Periodo &periodo, Geracao &geracao)
{
    ArquivoFixo participantes(pasta + "/1.txt"), movimentos(pasta + "/2.txt"), impostos(pasta + "/3.txt"),
        cargas(pasta + "/4.txt");
    const QVariantMap dias = periodo.parametros();

    geracao.conta("Notas de entrada", "NF_ENTRADA N where" + notasEmitidas, periodo);
    for (Linhas nota(notas, dias); nota.proxima(); geracao.passo()) {
        participantes.escreve(LinhaSRC, nota);
        movimentos.escreve(LinhaFMVIM, nota);
        if (nota.valor("TAXA") >= 100)
            geracao.pendencias
                << QStringLiteral(
                       "Nota %1 de %2: o IPI de %3 não cabe no seu campo e foi cortado; informe-o ao contador.")
                       .arg(nota.texto("NUMERO"), nota.texto("NOME"), nota.valor("TAXA").toText());
    }
    QStringList atrasadas; // the export goes by the date of issue, and that month's may have been made
    for (Linhas nota("select NUMERO_NOTA, DATA_EMISSAO from NF_ENTRADA where DATA_EMISSAO < :inicio "
                     "and DATA_LANCAMENTO between :inicio and :fim order by 1",
                     dias);
         nota.proxima();)
        atrasadas << nota.texto("NUMERO_NOTA") + " de " + DataParaTexto(nota.data("DATA_EMISSAO"));
    if (!atrasadas.isEmpty())
        geracao.pendencias << "Notas de entrada de meses anteriores; confira se o contador já as tem: "
                                  + atrasadas.join(", ");
    for (Linhas imposto(impostosDasNotas, dias); imposto.proxima();) impostos.escreve(LinhaFMV12, imposto);
    const int emitidos = Geracao::Quantas("CTRC C where" + conhecimentosEmitidos, periodo);
    geracao.etapa("Conhecimentos", 3 * emitidos); // two customers and itself
    for (Linhas cliente(clientes, dias); cliente.proxima(); geracao.passo()) participantes.escreve(LinhaSRC, cliente);
    for (Linhas ctrc(conhecimentos, dias); ctrc.proxima(); geracao.passo()) {
        const QString codigo = ctrc.texto("CONTRAPARTE");
        ctrc.troca("CONTRAPARTE", QString(codigo.left(8) + codigo.mid(12, 2)));
        movimentos.escreve(LinhaFMVIM, ctrc);
        impostos.escreve(LinhaFMV12, ctrc);
        cargas.escreve(LinhaFMV16, ctrc);
    }
    for (ArquivoFixo *arquivo : {&participantes, &movimentos, &impostos, &cargas}) arquivo->conclui();
}
