#include "fiscal/arquivos/Sintegra.h"

#include "dfe/chave.h"
#include "fiscal/DocumentoRecebido.h"
#include "fiscal/arquivos/SintegraRegistros.h"

using namespace Sintegra;

namespace {

// ---- What is read ---------------------------------------------------------------------------------------------------

const QString datas = " cast(:inicio as date) as INICIO, cast(:fim as date) as FIM ";

const QString comFornecedor = R"(
    left join TIPO_DE_DOCUMENTOS T on T.COD_TIPO_DOCUMENTO = N.COD_TIPO_DOCUMENTO
    left join FORNECEDOR F on F.CNPJ = N.FORNECEDOR
    left join UF U on U.COD_UF = F.COD_UF )";

// Freight has record 70; coupons, services and water have none.
const QStringList modelosDoRegistro50 = {"01", "1B", "04", "06", "21", "22", "55", "62", "66"};
const QString itens =
    " NF_ENTRADA N join ITENS_NF_ENTRADA I on" + itensDaNota + comFornecedor + "where" + entradasDoPeriodo;
const QString porNota = " N.NUMERO_NOTA, N.FORNECEDOR, N.SERIE ";

// Short codes are the same at many suppliers, so they get a part of the supplier's number.
const QString produto = R"( iif(char_length(I.CODIGO_PRODUTO) > 3, I.CODIGO_PRODUTO,
    left(N.FORNECEDOR, 8) || substring(N.FORNECEDOR from 13 for 2) || '-' || I.CODIGO_PRODUTO) as PRODUTO )";

const QString notasPorCfop = "select" + colunasDoRecebido + R"(,
           N.FORNECEDOR, F.INSCRICAO, N.DATA_ENTRADA, U.DESCRICAO as UF, N.NUMERO_NOTA as NUMERO,
           I.COD_CFOP as CFOP, N.VALOR_TOTAL_NF, N.BASE_CALCULO, N.VALOR_ICMS, N.VALOR_ISENTO, N.VALOR_OUTROS,
           iif((select ENTRADA_SAIDA from CFOP where COD_CFOP = I.COD_CFOP) = 'S', 'P', 'T') as EMITENTE,
           row_number() over (partition by)"
                             + porNota + R"(, I.COD_CFOP order by I.CODIGO) as ITEM,
           dense_rank() over (partition by)"
                             + porNota + R"(order by I.COD_CFOP) as PARTE,
           sum(I.VALOR_TOTAL) over (partition by)"
                             + porNota + R"(, I.COD_CFOP) as TOTAL_CFOP,
           sum(I.VALOR_TOTAL) over (partition by)"
                             + porNota + R"() as TOTAL_ITENS,
           sum(I.VALOR_BASE) over (partition by)"
                             + porNota + R"(, I.COD_CFOP) as BASE_CFOP,
           sum(I.VALOR_BASE) over (partition by)"
                             + porNota + R"() as BASE_ITENS,
           sum(maxvalue(I.VALOR_TOTAL - I.VALOR_BASE, 0)) over (partition by)"
                             + porNota + R"(, I.COD_CFOP)
               as RESTO_CFOP,
           sum(maxvalue(I.VALOR_TOTAL - I.VALOR_BASE, 0)) over (partition by)"
                             + porNota + ") as RESTO_ITENS from" + itens;

const QString notasSemItens = "select N.NUMERO_NOTA," + colunasDoRecebido + "from NF_ENTRADA N" + comFornecedor
                              + "where" + entradasDoPeriodo + "and not exists (select * from ITENS_NF_ENTRADA I where"
                              + itensDaNota + ")";

const QString itensDasNotas = "select" + colunasDoRecebido
                              + ", N.FORNECEDOR, N.NUMERO_NOTA as NUMERO, I.COD_CFOP, I.CST, I.QUANTIDADE, "
                                "round(I.VALOR_TOTAL, 2) as VALOR_TOTAL, row_number() over (partition by"
                              + porNota + "order by I.CODIGO) as ITEM," + produto + "from" + itens + "order by"
                              + porNota + ", I.CODIGO";

const QString produtos = "select" + datas + "," + produto + "," + colunasDoRecebido
                         + ", I.NCM, "
                           "I.DESCRICAO_PRODUTO, I.UNIDADE, I.VALOR_ALIQUOTA_IPI, "
                           "I.ALIQUOTA_ICMS, N.NUMERO_NOTA as NUMERO from"
                         + itens + "order by 3, I.CODIGO desc";

// A customer's number, registration and state, under names that begin with `inicio`.
QString cliente(const char *tabela, const char *inicio)
{
    return QStringLiteral(R"(
        iif(%1.TIPO_CADASTRO = 'E', '0', %1.CNPJ) as %2CNPJ,
        iif(%1.TIPO_CADASTRO = 'E', 'ISENTO', %1.INSCRICAO) as %2INSCRICAO,
        %1.UF as %2UF, )")
        .arg(tabela, inicio);
}

// A CT-e may have another series than its bill. Without a key it is on paper.
const QString comChave = "iif(char_length(trim(C.CHAVE_ACESSO)) = 44, ";
const QString doConhecimento = "C.DATA_EMISSAO as DATA, C.DATA_EMISSAO as NOTA_DATA, C.CODIGO as NUMERO, " + comChave
                               + "substring(trim(C.CHAVE_ACESSO) from 23 for 3), C.SERIE_CTRC) as SERIE, " + comChave
                               + "57, 8) as MODELO ";
const QString comTomador = " from CTRC C left join PARTE_DO_CTRC(C.CODIGO, C.COD_FILIAL, C.COD_PAGADOR) P on true ";
const QString emitidosEmOrdem = " where" + conhecimentosDoPeriodo + "order by C.CODIGO + 0";

const QString emitidos70 = "select" + cliente("P", "") + doConhecimento + "," + valoresDoConhecimento + R"(,
    '' as SUB_SERIE, C.COD_CFOP as CFOP, 0 as VALOR_OUTROS, iif(C.CIF_FOB = 'C', 1, 2) as FRETE,
    iif()" + EstaCancelado("C")
                           + ", 'S', 'N') as SITUACAO" + comTomador + emitidosEmOrdem;

const QString emitidos71 = "select" + cliente("P", "") + cliente("O", "OUTRO_") + doConhecimento
                           + ", M.SERIE as NOTA_SERIE, M.NUM_NOTA as NOTA_NUMERO, (select sum(VALOR)"
                           + notasDoConhecimento + ") as NOTA_VALOR" + comTomador + R"(
    left join PARTE_DO_CTRC(C.CODIGO, C.COD_FILIAL,)"
                           + outraParte + R"() O on true
    left join NOTAS_FISCAIS_CTRC M on M.COD_CTRC = C.CODIGO and M.COD_FILIAL_CTRC = C.COD_FILIAL
        and M.CODIGO = (select min(CODIGO + 0))"
                           + notasDoConhecimento + ")" + emitidosEmOrdem;

// For records 70 and 71 alike.
const QString recebidos = "select" + colunasDoRecebido + R"(, N.FORNECEDOR as CNPJ, F.INSCRICAO, U.DESCRICAO as UF,
    N.NUMERO_NOTA as NUMERO, N.DATA_ENTRADA as DATA, N.DATA_EMISSAO as NOTA_DATA, '' as SUB_SERIE,
    N.CFOP_ENTRADA as CFOP, N.VALOR_TOTAL_NF as VALOR_TOTAL, N.BASE_CALCULO, N.VALOR_ICMS, N.VALOR_ISENTO,
    N.VALOR_OUTROS, 1 as FRETE, 'N' as SITUACAO,
    E.UF as OUTRO_UF, E.CNPJ as OUTRO_CNPJ, E.INSCRICAO as OUTRO_INSCRICAO,
    N.SERIE as NOTA_SERIE, N.NUMERO_NOTA as NOTA_NUMERO, N.VALOR_TOTAL_NF as NOTA_VALOR
    from)" + filialDoPeriodo
                          + "join NF_ENTRADA N on true" + comFornecedor + "where" + entradasDoPeriodo + "order by"
                          + porNota;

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
        for (Linhas item(itensDasNotas, m_periodo.parametros()); item.proxima();)
            if (temRegistro50(item)) escreve(MontaRegistro54, item);
        m_geracao.conta("REGISTRO 70 - Nota fiscal de serviço de transporte", conhecimentos, m_periodo);
        todas(MontaRegistro70, emitidos70);
        fretesRecebidos(MontaRegistro70);
        m_geracao.conta("REGISTRO 71 - Informações da carga transportada", conhecimentos, m_periodo);
        todas(MontaRegistro71, emitidos71);
        fretesRecebidos(MontaRegistro71);
        m_geracao.conta("REGISTRO 75 - Código de produtos ou serviços", itens, m_periodo);
        codigos();
        m_geracao.etapa("REGISTRO 90 - Totalização do arquivo", 1);
        m_geracao.confere(m_periodo);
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
            if (!ModeloDeFrete(identifica(frete))) continue;
            frete.troca("NOTA_SERIE", frete["SERIE"]);
            escreve(registro, frete);
        }
    }

    static bool temRegistro50(Linhas &nota) { return modelosDoRegistro50.contains(identifica(nota)); }

    // Gives the row the model and the series that its document has; the latter is often left empty.
    static QString identifica(Linhas &nota)
    {
        const QString modelo = ModeloRecebido(nota), chave = ChaveDoDocumento(nota.texto("CHAVE_FISCAL"));
        nota.troca("MODELO", modelo);
        if (!chave.isEmpty()) nota.troca("SERIE", QString::number(SerieDaChave(chave)));
        return modelo;
    }

    // One line for each CFOP of an invoice's items. Together they must have the invoice's amounts.
    void notas()
    {
        static const struct
        {
            const char *itens, *doCfop; // the weights
            QList<const char *> colunas;
        } grupos[] = {{"TOTAL_ITENS", "TOTAL_CFOP", {"VALOR_TOTAL_NF"}},
                      {"BASE_ITENS", "BASE_CFOP", {"BASE_CALCULO", "VALOR_ICMS"}}, // none of it belongs to diesel
                      {"RESTO_ITENS", "RESTO_CFOP", {"VALOR_ISENTO", "VALOR_OUTROS"}}};
        QList<Rateio> rateios(std::ssize(grupos), Rateio(0));
        Linhas nota("select * from (" + notasPorCfop + ") where ITEM = 1 order by NUMERO, FORNECEDOR, SERIE, PARTE",
                    m_periodo.parametros());
        while (nota.proxima()) {
            if (!temRegistro50(nota)) continue;
            for (int i = 0; i < std::ssize(grupos); ++i) {
                const auto &peso = grupos[nota.valor(grupos[i].itens) > 0 ? i : 0];
                if (nota["PARTE"].toInt() == 1) rateios[i] = Rateio(nota.valor(peso.itens));
                rateios[i].proximo(nota.valor(peso.doCfop));
                for (const char *coluna : grupos[i].colunas)
                    nota.troca(coluna, QVariant::fromValue(rateios[i].parte(nota.valor(coluna))));
            }
            escreve(MontaRegistro50, nota);
        }
        QStringList fora;
        for (Linhas semItens(notasSemItens, m_periodo.parametros()); semItens.proxima();)
            if (temRegistro50(semItens)) fora << semItens.texto("NUMERO_NOTA");
        m_geracao.deixaFora(fora);
    }

    // A code may stand only once: as it was last entered.
    void codigos()
    {
        QString anterior;
        for (Linhas item(produtos, m_periodo.parametros()); item.proxima();) {
            if (!temRegistro50(item)) continue;
            const QString codigo = texto(item["PRODUTO"], 14);
            if (std::exchange(anterior, codigo) != codigo) escreve(MontaRegistro75, item);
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
