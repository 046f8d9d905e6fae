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
    DataRow row;
    QDate emissao;
    DataRow filial;

    QString operator[](const QString &column) const { return row[column].toString(); }
    QString daFilial(const QString &column) const { return filial[column].toString(); }
    QString valor(const QString &column) const { return row[column].value<Money>().toText(); }
    QString fone(const QString &party) const { return FormataTelefone((*this)[party + "_FONE"]); }
    QString cep(const QString &party) const { return FormataCep((*this)[party + "_CEP"]); }
    QString cnpj(const QString &party) const { return FormataCpfCnpj((*this)[party + "_CNPJ"]); }
    QString numero() const { return FormataNumeroCtrc(AjustaTexto((*this)["NUMERO_CTRC"], 6, false, u'0')); }
    QString cfop() const { return FormataCfop(AjustaTexto((*this)["COD_CFOP"], 4, false, u'0')); }
    QString obs(int part) const { return (*this)["OBS"].mid(75 * (part - 1), 75); }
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
        const QString table = (*this)["TABELA_CALCULO"];
        return (*this)["TIPO_CALCULO"] == u"S" ? table + " - " + (*this)["COD_TABELA_PROMOCAO"] : "MANUAL - " + table;
    }
};

struct Campo
{
    int linha, coluna; // the column after the left margin
    QString texto;
};

QString L(int width, const QString &text) { return AjustaTexto(text, width, true); }
// A text that fills its box would run into the next one.
QString T(int width, const QString &text) { return L(width - 1, text); }
QString blanks(int count) { return QString(count, u' '); }

// Right-aligned behind a blank. A longer one runs on into the blanks before the next: an amount is never cut.
Campo R(int line, int column, int width, const QString &text)
{
    return {line, column + std::max(1, width - int(text.size())), text};
}

// The cargo and freight lines begin three and four columns inside the margin, as far as there is one.
int cargoShift(int margin) { return -std::min(margin, 3); }
int freightShift(int margin) { return -std::min(margin, 4); }

Campo redispatchMark(const Ctrc &c, int line, int paid, int toPay, int other)
{
    const QString kind = c["REDESPACHO_FRETE"];
    return kind == u"P" ? Campo{line, paid, "X"} : kind == u"A" ? Campo{line, toPay, "X"} : Campo{line, other, kind};
}

QList<Campo> firstLayout(const Ctrc &c, int m)
{
    const int n = cargoShift(m), k = freightShift(m);
    return {
        {1, 85, L(22, c["DESCRICAO_CFOP"])},
        {2, 85, c.cfop()},
        {2, 124, c.numero()},
        {3, 1 - m, L(120, blanks(m + 84) + c.local())},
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
        {10, 7, L(62, c.cnpj("REMETENTE") + blanks(9) + c.fone("REMETENTE"))},
        {10, 79, c.cnpj("DESTINATARIO") + blanks(9) + c.fone("DESTINATARIO")},
        {12, 7, L(62, c["CONSIGNATARIO_NOME"])},
        redispatchMark(c, 12, 95, 112, 69),
        {13, 7, L(62, c["CONSIGNATARIO_ENDERECO"])},
        {13, 79, c["REDESPACHO_EMPRESA"]},
        {14, 7, L(53, c["CONSIGNATARIO_MUNICIPIO"] + u' ' + c.fone("CONSIGNATARIO"))},
        {14, 60, L(10, c["CONSIGNATARIO_UF"])},
        {14, 80, L(50, c["REDESPACHO_ENDERECO"])},
        {15, 7, L(62, c.cif() ? "  X       CIF" : "                    X         FOB")},
        {15, 79, L(50, c["REDESPACHO_MUNICIPIO"])},
        {15, 131, c["REDESPACHO_UF"]},
        {16, 7, L(62, c["CONSIGNATARIO_CALCULADO_ATE"])},
        {16, 79, L(40, c["REDESPACHO_CNPJ"] + blanks(9) + c.fone("REDESPACHO"))},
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

QList<Campo> secondLayout(const Ctrc &c, int m)
{
    const int n = cargoShift(m), k = freightShift(m);
    const QString indent = blanks(m + 10);
    return {
        {1, 81, c.daFilial("CIDADE") + " - " + c.daFilial("UF") + blanks(4) + SoNumeros(c.daFilial("CNPJ"))},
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
        {11, 1 - m, L(76, indent + L(46, c["REMETENTE_MUNICIPIO"]) + L(9, c["REMETENTE_UF"]))},
        {11, 83 - m, L(47, c["DESTINATARIO_MUNICIPIO"])},
        {11, 130 - m, c["DESTINATARIO_UF"]},
        {12, 11, L(62, c["REMETENTE_INSCR_ESTADUAL"] + u' ' + indent + c.cnpj("REMETENTE"))},
        {12, 79, L(56, c["DESTINATARIO_INSCR_ESTADUAL"] + blanks(20) + c.cnpj("DESTINATARIO"))},
        {13, 11, L(68, "CEP: " + c.cep("REMETENTE") + "       Tele: " + c.fone("REMETENTE"))},
        {13, 79, L(16, "CEP: " + c.cep("DESTINATARIO") + " Tele: " + c.fone("DESTINATARIO"))},
        {14, 11, L(62, c["CONSIGNATARIO_NOME"])},
        redispatchMark(c, 14, 106, 120, 73),
        {15, 11, L(62, c["CONSIGNATARIO_ENDERECO"])},
        {15, 79, c["REDESPACHO_EMPRESA"]},
        {16, 1 - m,
         L(76, indent + c["CONSIGNATARIO_MUNICIPIO"] + " - " + L(11, c["CONSIGNATARIO_UF"]) + c.fone("CONSIGNATARIO"))},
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

void stamp(qint64 codigo, qint64 filial, QDate emissao)
{
    Dados->script.execute("update CTRC set DATA_IMPRESSAO = :hoje, HORA_IMPRESSAO = :agora, DATA_EMISSAO = :emissao, "
                          "COD_USUARIO_IMPRESSAO = :usuario where CODIGO = :codigo and COD_FILIAL = :filial",
                          {{"hoje", Clock::today()}, {"agora", Clock::now().time()}, {"emissao", emissao},
                           {"usuario", Dados->qrUsuario.value("COD_USUARIO")}, {"codigo", codigo}, {"filial", filial}});
}

// Stamped first: nobody is changing the bill then, and one that the printer doesn't take loses its stamp again.
bool print(QList<Campo> (*layout)(const Ctrc &, int margin), int lines, qint64 codigo, qint64 filial, QDate emissao)
{
    TransactionGuard impressao(Dados->IB_Frelvano);
    stamp(codigo, filial, emissao);
    const Ctrc ctrc{Dados->IB_Frelvano.row("select P.*, C.TOMADOR_SERVICO from PROC_IMPRESSAO_CTRC(:codigo, :filial) P "
                                           "join CTRC C on C.CODIGO = :codigo and C.COD_FILIAL = :filial",
                                           {{"codigo", codigo}, {"filial", filial}}),
                    emissao,
                    LeFilial(filial)};
    if (ctrc.row.isEmpty()) return false;
    FolhaPreImpressa folha(Dados->tbParametro_CTRC, lines);
    for (const Campo &campo : layout(ctrc, int(folha.margem().size())))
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
    return print(firstLayout, 33, codigo, filial, emissao);
}

bool ImprimeCTRCPreImpressoOstavira(qint64 codigo, qint64 filial, QDate emissao)
{
    return print(secondLayout, 32, codigo, filial, emissao);
}

ImpressaoDeCtrc PreImpressoConfigurado()
{
    const QString modelo = Dados->tbParametro_CTRC.string("MODELO_IMPRESSAO_CTRC");
    if (modelo == u"Impressao Pré Impresso - Quorvel") return ImprimeCTRCPreImpresso;
    return modelo == u"Impressão Pré Impresso - Ostavira" ? ImprimeCTRCPreImpressoOstavira : nullptr;
}
