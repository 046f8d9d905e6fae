#include "ctrc/PreImpresso.h"

#include "app/Contador.h"
#include "app/DataModulo.h"
#include "app/Filial.h"
#include "app/ImpressoraTexto.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "issuing/Parte.h"

namespace {

// The bill's values in the form in which they are printed.
struct Ctrc
{
    DataRow dados;
    QDate emissao;
    DataRow filial;

    QString operator[](const QString &coluna) const { return dados[coluna].toString(); }
    QString daFilial(const QString &coluna) const { return filial[coluna].toString(); }
    QString valor(const QString &coluna) const { return dados[coluna].value<Money>().toText(); }
    QString fone(const QString &parte) const { return FormataTelefone((*this)[parte + "_FONE"]); }
    QString cep(const QString &parte) const { return FormataCep((*this)[parte + "_CEP"]); }
    QString cnpj(const QString &parte) const { return FormataCpfCnpj((*this)[parte + "_CNPJ"]); }
    QString numero() const { return FormataNumeroCtrc(AjustaTexto((*this)["NUMERO_CTRC"], 6, false, u'0')); }
    QString cfop() const { return FormataCfop(AjustaTexto((*this)["COD_CFOP"], 4, false, u'0')); }
    QString obs(int trecho) const { return (*this)["OBS"].mid(75 * (trecho - 1), 75); }
    QString local() const { return daFilial("CIDADE") + " - " + DataParaTexto(emissao); }
    bool cif() const { return (*this)["CIF_FOB"] == u"C"; }
    QString pagador() const // as his box on the forms is called
    {
        const Parte parte = ParteDoTomador((*this)["TOMADOR_SERVICO"]);
        return parte == Parte::Expedidor   ? "REDESPACHO"
               : parte == Parte::Recebedor ? "CONSIGNATARIO"
               : cif()                     ? "REMETENTE"
                                           : "DESTINATARIO";
    }
    QString tabela() const
    {
        const QString usada = (*this)["TABELA_CALCULO"];
        return (*this)["TIPO_CALCULO"] == u"S" ? usada + " - " + (*this)["COD_TABELA_PROMOCAO"] : "MANUAL - " + usada;
    }
};

struct Campo
{
    int linha, coluna; // the column after the left margin
    QString texto;
};

QString L(int largura, const QString &texto) { return AjustaTexto(texto, largura, true); }
// A text that fills its box would run into the next one.
QString T(int largura, const QString &texto) { return L(largura - 1, texto); }
QString brancos(int quantos) { return QString(quantos, u' '); }

// Right-aligned behind a blank. A longer one runs on into the blanks before the next: an amount is never cut.
Campo R(int linha, int coluna, int largura, const QString &texto)
{
    return {linha, coluna + std::max(1, largura - int(texto.size())), texto};
}

// The cargo and freight lines begin three and four columns inside the margin, as far as there is one.
int recuoDaCarga(int margem) { return -std::min(margem, 3); }
int recuoDoFrete(int margem) { return -std::min(margem, 4); }

Campo marcaDoRedespacho(const Ctrc &c, int linha, int pago, int aPagar, int outro)
{
    const QString tipo = c["REDESPACHO_FRETE"];
    return tipo == u"P"   ? Campo{linha, pago, "X"}
           : tipo == u"A" ? Campo{linha, aPagar, "X"}
                          : Campo{linha, outro, tipo};
}

QList<Campo> primeiroLeiaute(const Ctrc &c, int m)
{
    const int n = recuoDaCarga(m), k = recuoDoFrete(m);
    return {
        {1, 85, L(22, c["DESCRICAO_CFOP"])},
        {2, 85, c.cfop()},
        {2, 124, c.numero()},
        {3, 1 - m, L(120, brancos(m + 84) + c.local())},
        {6, 7, L(62, c["REMETENTE_NOME"])},
        {6, 79, c["DESTINATARIO_NOME"]},
        {7, 7, L(62, c["REMETENTE_ENDERECO"])},
        {7, 79, L(52, c["DESTINATARIO_ENDERECO"])},
        {8, 7, L(37, c["REMETENTE_MUNICIPIO"])},
        {8, 44, L(16, c.cep("REMETENTE"))},
        {8, 60, L(9, c["REMETENTE_UF"])},
        {8, 79, L(35, c["DESTINATARIO_MUNICIPIO"])},
        {8, 114, L(16, c.cep("DESTINATARIO"))},
        {8, 130, c["DESTINATARIO_UF"]},
        {9, 7, L(62, c["REMETENTE_INSCR_ESTADUAL"] + " -Bairro: " + c["REMETENTE_BAIRRO"])},
        {9, 79, L(52, c["DESTINATARIO_INSCR_ESTADUAL"] + " -Bairro: " + c["DESTINATARIO_BAIRRO"])},
        {10, 7, L(62, c.cnpj("REMETENTE") + brancos(9) + c.fone("REMETENTE"))},
        {10, 79, c.cnpj("DESTINATARIO") + brancos(9) + c.fone("DESTINATARIO")},
        {12, 7, L(62, c["CONSIGNATARIO_NOME"])},
        marcaDoRedespacho(c, 12, 95, 112, 69),
        {13, 7, L(62, c["CONSIGNATARIO_ENDERECO"])},
        {13, 79, c["REDESPACHO_EMPRESA"]},
        {14, 7, L(53, c["CONSIGNATARIO_MUNICIPIO"] + u' ' + c.fone("CONSIGNATARIO"))},
        {14, 60, L(10, c["CONSIGNATARIO_UF"])},
        {14, 80, L(50, c["REDESPACHO_ENDERECO"])},
        {15, 7, L(62, c.cif() ? "  X       CIF" : "                    X         FOB")},
        {15, 79, L(50, c["REDESPACHO_MUNICIPIO"])},
        {15, 131, c["REDESPACHO_UF"]},
        {16, 7, L(62, c["CONSIGNATARIO_CALCULADO_ATE"])},
        {16, 79, L(40, c["REDESPACHO_CNPJ"] + brancos(9) + c.fone("REDESPACHO"))},
        {16, 119, c["REDESPACHO_NUM_CONHECIMENTO"]},
        {19, n + 1, T(18, c["NATUREZA_CARGA"])},
        {19, n + 19, T(12, c["QUANTIDADE"])},
        {19, n + 31, T(19, c["ESPECIE"])},
        {19, n + 50, T(11, c["PESO"])},
        {19, n + 61, T(9, c["PESO_CUBADO"])},
        {19, n + 70, T(13, c["NUM_NOTA_FISCAL"])},
        {19, n + 83, L(19, c.valor("VALOR_MERCADORIA"))},
        {19, n + 102, c["MARCA_DE_ATENTIMENTO"]},
        R(23, k + 1, 19, c.valor("FRETE_CAMPO1")),
        R(23, k + 20, 22, c.valor("FRETE_CAMPO2")),
        R(23, k + 42, 20, c.valor("FRETE_CAMPO3")),
        R(23, k + 62, 20, c.valor("FRETE_CAMPO4")),
        R(23, k + 82, 13, c.valor("FRETE_CAMPO5") + u'/' + c.valor("FRETE_CAMPO6")),
        R(23, k + 95, 18, c.valor("VALOR_OUTROS")),
        R(23, k + 113, 20, c.valor("FRETE_TOTAL")),
        R(25, 79, 18, c.valor("BASE_CALCULO")),
        R(25, 97, 15, c["ALIQUOTA"]),
        R(25, 112, 17, c.valor("VALOR_ICMS")),
        {27, 1, L(86, c.obs(1))},
        {27, 87, L(24, c["CIDADE_COLETA"])},
        {27, 119, c["ROTA"]},
        {28, 1, L(86, c.obs(2))},
        {29, 1, L(80, c.obs(3))},
        {29, 87, L(24, c["CIDADE_ENTREGA"])},
        {29, 119, c.tabela()},
        {31, 87, L(24, c["DIGITADOR"])},
        {32, 3 - m, L(100, c["IMPOSTO_TEXTO_IMPRESSAO"])},
    };
}

QList<Campo> segundoLeiaute(const Ctrc &c, int m)
{
    const int n = recuoDaCarga(m), k = recuoDoFrete(m);
    const QString recuo = brancos(m + 10);
    return {
        {1, 81, c.daFilial("CIDADE") + " - " + c.daFilial("UF") + brancos(4) + SoNumeros(c.daFilial("CNPJ"))},
        {2, 101, SoNumeros(c.daFilial("INSCRICAO"))},
        {3, 101, "CTRC: " + c.numero()},
        {4, 88, c.local()},
        {5, 88, "USUARIO:" + c["DIGITADOR"]},
        {6, 81, L(22, c["DESCRICAO_CFOP"])},
        {7, 81, c.cfop()},
        {7, 117, c.tabela()},
        {9, 11, L(62, c["REMETENTE_NOME"])},
        {9, 79, c["DESTINATARIO_NOME"]},
        {10, 11, L(62, c["REMETENTE_ENDERECO"] + ", " + c["REMETENTE_BAIRRO"])},
        {10, 79, L(52, c["DESTINATARIO_ENDERECO"] + ", " + c["DESTINATARIO_BAIRRO"])},
        {11, 1 - m, L(76, recuo + L(46, c["REMETENTE_MUNICIPIO"]) + L(9, c["REMETENTE_UF"]))},
        {11, 83 - m, L(47, c["DESTINATARIO_MUNICIPIO"])},
        {11, 130 - m, c["DESTINATARIO_UF"]},
        {12, 11, L(62, c["REMETENTE_INSCR_ESTADUAL"] + u' ' + recuo + c.cnpj("REMETENTE"))},
        {12, 79, L(56, c["DESTINATARIO_INSCR_ESTADUAL"] + brancos(20) + c.cnpj("DESTINATARIO"))},
        {13, 11, L(68, "CEP: " + c.cep("REMETENTE") + "       Tele: " + c.fone("REMETENTE"))},
        {13, 79, L(16, "CEP: " + c.cep("DESTINATARIO") + " Tele: " + c.fone("DESTINATARIO"))},
        {14, 11, L(62, c["CONSIGNATARIO_NOME"])},
        marcaDoRedespacho(c, 14, 106, 120, 73),
        {15, 11, L(62, c["CONSIGNATARIO_ENDERECO"])},
        {15, 79, c["REDESPACHO_EMPRESA"]},
        {16, 1 - m,
         L(76, recuo + c["CONSIGNATARIO_MUNICIPIO"] + " - " + L(11, c["CONSIGNATARIO_UF"]) + c.fone("CONSIGNATARIO"))},
        {16, 83 - m, L(50, c["REDESPACHO_ENDERECO"])},
        {17, 84 - m, L(43, c["REDESPACHO_MUNICIPIO"])},
        {17, 129 - m, c["REDESPACHO_UF"]},
        {18, 11, L(62, L(c.cif() ? 46 : 30, "FATURAR " + c.pagador()) + (c.cif() ? "CIF" : "FOB"))},
        {18, 106, L(40, c["REDESPACHO_CNPJ"] + "  tele: " + c.fone("REDESPACHO"))},
        {19, 11, L(62, c["CONSIGNATARIO_CALCULADO_ATE"])},
        {19, 73, c["REDESPACHO_NUM_CONHECIMENTO"]},
        {22, n + 1, L(15, c["NATUREZA_CARGA"])},
        {22, n + 19, T(7, c["QUANTIDADE"])},
        {22, n + 26, T(11, c["ESPECIE"])},
        {22, n + 37, T(14, c["PESO"])},
        {22, n + 51, T(8, c["PESO_CUBADO"])},
        {22, n + 59, T(22, c["NUM_NOTA_FISCAL"])},
        {22, n + 81, L(19, c.valor("VALOR_MERCADORIA"))},
        {22, n + 100, c["MARCA_DE_ATENTIMENTO"]},
        R(25, k + 1, 15, c.valor("FRETE_CAMPO1")),
        R(25, k + 16, 15, c.valor("FRETE_CAMPO2")),
        R(25, k + 31, 18, c.valor("FRETE_CAMPO3") + u'/' + c.valor("FRETE_CAMPO4")),
        R(25, k + 49, 15, c.valor("FRETE_CAMPO6")),
        R(25, k + 64, 15, c.valor("FRETE_CAMPO5")),
        R(25, k + 79, 16, c.valor("FRETE_TOTAL")),
        R(25, k + 95, 15, c.valor("BASE_CALCULO")),
        R(25, k + 110, 10, c["ALIQUOTA"]),
        R(25, k + 120, 16, c.valor("VALOR_ICMS")),
        {27, 4, L(15, c.valor("VALOR_OUTROS"))},
        {27, m + 71, L(60, c.obs(1))}, // the forms in use were adjusted to the margin counting twice here
        {29, 81 - m, L(60, c["IMPOSTO_TEXTO_IMPRESSAO"])},
    };
}

void carimba(qint64 codigo, qint64 filial, QDate emissao)
{
    Dados->script.execute("update CTRC set DATA_IMPRESSAO = :hoje, HORA_IMPRESSAO = :agora, DATA_EMISSAO = :emissao, "
                          "COD_USUARIO_IMPRESSAO = :usuario where CODIGO = :codigo and COD_FILIAL = :filial",
                          {{"hoje", Clock::today()},
                           {"agora", Clock::now().time()},
                           {"emissao", emissao},
                           {"usuario", Dados->qrUsuario.value("COD_USUARIO")},
                           {"codigo", codigo},
                           {"filial", filial}});
}

// Stamped first: nobody is changing the bill then, and one that the printer doesn't take loses its stamp again.
bool imprime(QList<Campo> (*leiaute)(const Ctrc &, int margem), int linhas, qint64 codigo, qint64 filial, QDate emissao)
{
    TransactionGuard impressao(Dados->IB_Frelvano);
    carimba(codigo, filial, emissao);
    const Ctrc ctrc{Dados->IB_Frelvano.row("select P.*, C.TOMADOR_SERVICO from PROC_IMPRESSAO_CTRC(:codigo, :filial) P "
                                           "join CTRC C on C.CODIGO = :codigo and C.COD_FILIAL = :filial",
                                           {{"codigo", codigo}, {"filial", filial}}),
                    emissao, LeFilial(filial)};
    if (ctrc.dados.isEmpty()) return false;
    FolhaPreImpressa folha(Dados->tbParametro_CTRC, linhas);
    for (const Campo &campo : leiaute(ctrc, int(folha.margem().size())))
        folha.poe(campo.linha, campo.coluna, campo.texto);
    if (!folha.imprime()) return false;
    impressao.commit();
    SeLivre([codigo] {
        Dados->IB_Frelvano.execute("update PARAMETROS_CTRC set ULTIMO_IMPRESSO = :codigo", {{"codigo", codigo}});
    });
    return true;
}

} // namespace

bool ImprimeCTRCPreImpresso(qint64 codigo, qint64 filial, QDate emissao)
{
    return imprime(primeiroLeiaute, 33, codigo, filial, emissao);
}

bool ImprimeCTRCPreImpressoOstavira(qint64 codigo, qint64 filial, QDate emissao)
{
    return imprime(segundoLeiaute, 32, codigo, filial, emissao);
}

ImpressaoDeCtrc PreImpressoConfigurado()
{
    const QString modelo = Dados->tbParametro_CTRC.string("MODELO_IMPRESSAO_CTRC");
    if (modelo == u"Impressao Pré Impresso - Quorvel") return ImprimeCTRCPreImpresso;
    return modelo == u"Impressão Pré Impresso - Ostavira" ? ImprimeCTRCPreImpressoOstavira : nullptr;
}
