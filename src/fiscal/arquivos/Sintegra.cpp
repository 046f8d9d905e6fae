#include "fiscal/arquivos/Sintegra.h"

#include "fiscal/DocumentoRecebido.h"
#include "fiscal/arquivos/SintegraRegistros.h"

using namespace Sintegra;

namespace {

// ---- What is read ---------------------------------------------------------------------------------------------------

const QString datas = " cast(:inicio as date) as INICIO, cast(:fim as date) as FIM ";

const QString comFornecedor = R"(
    join TIPO_DE_DOCUMENTOS T on T.COD_TIPO_DOCUMENTO = N.COD_TIPO_DOCUMENTO
    left join FORNECEDOR F on F.CNPJ = N.FORNECEDOR
    left join UF U on U.COD_UF = F.COD_UF )";

// Goods: neither freight nor the models that have no record 50.
const QString comRegistro50 = " N.MODELO not in ('3', '03', '2', '02', '29', '2D') ";
const QString itens = " NF_ENTRADA N join ITENS_NF_ENTRADA I on" + itensDaNota + comFornecedor + "where"
                      + entradasDoPeriodo + "and T.DESCRICAO <> 'CTRC' and" + comRegistro50;
const QString porNota = " N.NUMERO_NOTA, N.FORNECEDOR, N.SERIE ";

// Short codes are the same at many suppliers, so they get a part of the supplier's number.
const QString produto = R"( iif(char_length(I.CODIGO_PRODUTO) > 3, I.CODIGO_PRODUTO,
    left(N.FORNECEDOR, 8) || substring(N.FORNECEDOR from 13 for 2) || '-' || I.CODIGO_PRODUTO) as PRODUTO )";

const QString notasPorCfop = R"(
    select N.FORNECEDOR, F.INSCRICAO, N.DATA_ENTRADA, U.DESCRICAO as UF, N.MODELO, N.SERIE, N.NUMERO_NOTA as NUMERO,
           I.COD_CFOP as CFOP, N.VALOR_TOTAL_NF, N.BASE_CALCULO, N.VALOR_ICMS, N.VALOR_ISENTO, N.VALOR_OUTROS,
           iif((select ENTRADA_SAIDA from CFOP where COD_CFOP = I.COD_CFOP) = 'S', 'P', 'T') as EMITENTE,
           row_number() over (partition by)" + porNota + R"(, I.COD_CFOP order by I.CODIGO) as ITEM,
           dense_rank() over (partition by)" + porNota + R"(order by I.COD_CFOP) as PARTE,
           sum(I.VALOR_TOTAL) over (partition by)" + porNota + R"(, I.COD_CFOP) as TOTAL_CFOP,
           sum(I.VALOR_TOTAL) over (partition by)" + porNota + ") as TOTAL_ITENS from" + itens;

const QString notasDeFora = R"(
    select N.NUMERO_NOTA, N.FORNECEDOR, T.DESCRICAO as TIPO
    from NF_ENTRADA N left join TIPO_DE_DOCUMENTOS T on T.COD_TIPO_DOCUMENTO = N.COD_TIPO_DOCUMENTO
    where)" + entradasDoPeriodo + "and" + comRegistro50 + R"(
    and (T.DESCRICAO is null
         or T.DESCRICAO <> 'CTRC' and not exists (select * from ITENS_NF_ENTRADA I where)" + itensDaNota + "))";

const QString itensDasNotas =
    "select N.FORNECEDOR, N.MODELO, N.SERIE, N.NUMERO_NOTA as NUMERO, I.COD_CFOP, I.CST, I.QUANTIDADE, "
    "round(I.VALOR_TOTAL, 2) as VALOR_TOTAL, row_number() over (partition by" + porNota + "order by I.CODIGO) as ITEM,"
    + produto + "from" + itens + "order by" + porNota + ", I.CODIGO";

const QString produtos =
    "select" + datas + "," + produto + ", coalesce(nullif(I.NCM, ''), '0') as NCM, I.DESCRICAO_PRODUTO, "
    "N.FORNECEDOR || ' ' || I.CODIGO_PRODUTO as ORIGEM, "
    "I.UNIDADE, I.CST, I.VALOR_ALIQUOTA_IPI, I.ALIQUOTA_ICMS, N.NUMERO_NOTA as NUMERO from" + itens
    + "order by 3, I.CODIGO desc";

// A customer's number, registration and state, under names that begin so.
QString cliente(const char *tabela, const char *inicio)
{
    return QStringLiteral(R"(
        iif(%1.TIPO_CADASTRO = 'E', '0', %1.CNPJ) as %2CNPJ,
        iif(%1.TIPO_CADASTRO = 'E', 'ISENTO', %1.INSCRICAO) as %2INSCRICAO,
        %1.UF as %2UF, )").arg(tabela, inicio);
}

const QString doConhecimento =
    "C.DATA_EMISSAO as DATA, C.DATA_EMISSAO as NOTA_DATA, C.SERIE_CTRC as SERIE, C.CODIGO as NUMERO, "
    "iif(char_length(C.CHAVE_ACESSO) = 44, 57, 8) as MODELO "; // on paper, or a CT-e
const QString comTomador = " from CTRC C left join PARTE_DO_CTRC(C.CODIGO, C.COD_FILIAL, C.COD_PAGADOR) P on true ";
const QString emitidosEmOrdem = " where" + conhecimentosDoPeriodo + "order by C.CODIGO + 0";

const QString emitidos70 = "select" + cliente("P", "") + doConhecimento + R"(,
    '' as SUB_SERIE, C.COD_CFOP as CFOP,
    iif(C.CANCELADO = 'T', 0, C.VALOR_TOTAL) as VALOR_TOTAL, iif(C.CANCELADO = 'T', 0, C.BASE_CALCULO) as BASE_CALCULO,
    iif(C.CANCELADO = 'T', 0, C.VALOR_ICMS) as VALOR_ICMS, C.VALOR_ISENTO,
    iif(C.CIF_FOB = 'C', 1, 2) as FRETE, iif(C.CANCELADO = 'T', 'S', 'N') as SITUACAO)" + comTomador + emitidosEmOrdem;

const QString emitidos71 = "select" + cliente("P", "") + cliente("O", "OUTRO_") + doConhecimento
    + ", M.SERIE as NOTA_SERIE, M.NUM_NOTA as NOTA_NUMERO, (select sum(VALOR)" + notasDoConhecimento + ") as NOTA_VALOR"
    + comTomador + R"(
    left join PARTE_DO_CTRC(C.CODIGO, C.COD_FILIAL,)" + outraParte + R"() O on true
    left join NOTAS_FISCAIS_CTRC M on M.COD_CTRC = C.CODIGO and M.COD_FILIAL_CTRC = C.COD_FILIAL
        and M.CODIGO = (select min(CODIGO + 0))" + notasDoConhecimento + ")" + emitidosEmOrdem;

const QString doRecebido = R"( N.FORNECEDOR as CNPJ, F.INSCRICAO, U.DESCRICAO as UF, N.SERIE, N.NUMERO_NOTA as NUMERO,
    N.VALOR_TOTAL_NF as VALOR_TOTAL, N.BASE_CALCULO, N.VALOR_ICMS, N.VALOR_ISENTO, 'N' as SITUACAO, )";

// For records 70 and 71 alike.
const QString recebidos = "select" + doRecebido + R"(
    N.DATA_ENTRADA as DATA, N.DATA_EMISSAO as NOTA_DATA, N.MODELO, N.CHAVE_FISCAL, '' as SUB_SERIE,
    N.CFOP_ENTRADA as CFOP,
    1 as FRETE,
    E.UF as OUTRO_UF, E.CNPJ as OUTRO_CNPJ, E.INSCRICAO as OUTRO_INSCRICAO,
    N.SERIE as NOTA_SERIE, N.NUMERO_NOTA as NOTA_NUMERO, N.VALOR_TOTAL_NF as NOTA_VALOR
    from)" + filialDoPeriodo + "join NF_ENTRADA N on true" + comFornecedor + R"(
    where T.DESCRICAO = 'CTRC' and)" + entradasDoPeriodo + "order by" + porNota;

// Documents with freight data, where their type has been given another name than "CTRC".
const QString recebidosComItens = "select * from (select distinct" + doRecebido + R"(
    N.DATA_ENTRADA as DATA, 11 as MODELO, N.SUB_SERIE, I.COD_CFOP as CFOP,
    (select iif(MODALIDADE_FRETE = 'C', 1, 2) from CTRC_ENTRADA E
     where E.NUMERO_NOTA = N.NUMERO_NOTA and E.SERIE = N.SERIE and E.FORNECEDOR = N.FORNECEDOR) as FRETE
    from)" + itens + "and N.COD_TIPO_DOCUMENTO = 2) where FRETE is not null order by NUMERO";

// ---- The file -------------------------------------------------------------------------------------------------------

class Escritor
{
public:
    Escritor(const QString &arquivo, const Periodo &periodo, Geracao &geracao)
        : m_arquivo(arquivo), m_periodo(periodo), m_geracao(geracao)
    {
    }

    void gera(bool retificadora)
    {
        Linhas filial("select E.*, 1 as FINALIDADE, 0 as TIPO, 0 as LINHAS, 0 as TOTAIS," + datas + "from"
                          + filialDoPeriodo,
                      m_periodo.parametros());
        filial.proxima();
        if (retificadora) filial.troca("FINALIDADE", 2);
        m_arquivo.escreve(MontaRegistro10, filial);
        m_arquivo.escreve(MontaRegistro11, filial);

        const QString entradas = "NF_ENTRADA N where" + entradasDoPeriodo;
        const QString conhecimentos = "CTRC C where" + conhecimentosDoPeriodo;
        m_geracao.conta("REGISTRO 50 – Notas fiscais de compras e vendas ", entradas, m_periodo);
        notas();
        m_geracao.conta("REGISTRO 54 - Itens da NF de Entrada", itens, m_periodo);
        todas(MontaRegistro54, itensDasNotas);
        m_geracao.conta("REGISTRO 70 - Nota fiscal de serviço de transporte", conhecimentos, m_periodo);
        for (const QString &fonte : {recebidosComItens, emitidos70}) todas(MontaRegistro70, fonte);
        fretesRecebidos(MontaRegistro70);
        m_geracao.conta("REGISTRO 71 - Informações da carga transportada", conhecimentos, m_periodo);
        todas(MontaRegistro71, emitidos71);
        fretesRecebidos(MontaRegistro71);
        m_geracao.conta("REGISTRO 75 - Código de produtos ou serviços", itens, m_periodo);
        codigos();
        m_geracao.etapa("REGISTRO 90 - Totalização do arquivo", 1);
        if (m_contagem.isEmpty()) m_geracao.pendencias << "Não há conhecimentos nem notas de entrada neste mês.";
        m_geracao.confereProtocolos(m_periodo);
        totais(filial);
        m_arquivo.conclui();
    }

private:
    void escreve(const LinhaFixa &registro, const Linhas &linha)
    {
        m_arquivo.escreve(registro, linha);
        ++m_contagem[registro.nome];
        m_geracao.passo();
    }

    void todas(const LinhaFixa &registro, const QString &sql)
    {
        for (Linhas linha(sql, m_periodo.parametros()); linha.proxima();) escreve(registro, linha);
    }

    void fretesRecebidos(const LinhaFixa &registro)
    {
        for (Linhas frete(recebidos, m_periodo.parametros()); frete.proxima();) {
            frete.troca("MODELO", ModeloDoDocumento(ChaveDoDocumento(frete.texto("CHAVE_FISCAL")),
                                                    frete.texto("MODELO"), {"CTRC", {}}));
            escreve(registro, frete);
        }
    }

    // One line for each CFOP of an invoice's items. Together they must have the invoice's amounts.
    void notas()
    {
        Rateio rateio(0);
        Linhas nota("select * from (" + notasPorCfop + ") where ITEM = 1 order by NUMERO, FORNECEDOR, SERIE, PARTE",
                    m_periodo.parametros());
        while (nota.proxima()) {
            if (nota["PARTE"].toInt() == 1) rateio = Rateio(nota.valor("TOTAL_ITENS"));
            rateio.proximo(nota.valor("TOTAL_CFOP"));
            for (const char *coluna : {"VALOR_TOTAL_NF", "BASE_CALCULO", "VALOR_ICMS", "VALOR_ISENTO", "VALOR_OUTROS"})
                nota.troca(coluna, QVariant::fromValue(rateio.parte(nota.valor(coluna))));
            escreve(MontaRegistro50, nota);
        }
        for (Linhas fora(notasDeFora, m_periodo.parametros()); fora.proxima();)
            m_geracao.pendencias << QStringLiteral(
                                        "Nota de entrada %1 de %2: ficou fora do arquivo. Informe %3 em NF Entrada.")
                                        .arg(fora.texto("NUMERO_NOTA"), FormataCpfCnpj(fora.texto("FORNECEDOR")),
                                             fora["TIPO"].isNull() ? "o tipo de documento" : "os itens");
    }

    // A code may stand only once: as it was last entered.
    void codigos()
    {
        QString anterior, origem, descricao;
        for (Linhas item(produtos, m_periodo.parametros()); item.proxima();) {
            const QString codigo = texto(item["PRODUTO"], 14);
            if (codigo == anterior) {
                if (item.texto("ORIGEM") != std::exchange(origem, item.texto("ORIGEM")))
                    m_geracao.pendencias << QStringLiteral("%1 e %2 têm no arquivo o mesmo código, %3, e por isso a "
                                                           "mesma descrição (registro 75).")
                                                .arg(descricao, item.texto("DESCRICAO_PRODUTO"), codigo.trimmed());
                continue;
            }
            escreve(MontaRegistro75, item);
            anterior = codigo;
            origem = item.texto("ORIGEM");
            descricao = item.texto("DESCRICAO_PRODUTO");
        }
    }

    void totais(Linhas &filial)
    {
        const int linhas90 = int(m_contagem.size()) + 1;
        m_contagem.insert("99", std::accumulate(m_contagem.begin(), m_contagem.end(), 2 + linhas90));
        filial.troca("TOTAIS", linhas90);
        for (const auto &[tipo, linhas] : m_contagem.asKeyValueRange()) {
            filial.troca("TIPO", tipo);
            filial.troca("LINHAS", linhas);
            m_arquivo.escreve(MontaRegistro90, filial);
        }
    }

    ArquivoFixo m_arquivo;
    const Periodo m_periodo;
    Geracao &m_geracao;
    QMap<QString, int> m_contagem; // lines of the types 50 to 75
};

} // namespace

void GeraArquivoSintegra(const QString &arquivo, const Periodo &periodo, bool retificadora, Geracao &geracao)
{
    Escritor(arquivo, periodo, geracao).gera(retificadora);
}
