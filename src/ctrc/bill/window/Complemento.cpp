// A freight that was charged too low is completed by a second CT-e: a copy of the first, with the values that it lacks.
#include "app/forms/TelaComum.h"
#include "ctrc/bill/Calculo.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/window/CadCTRC.h"

#include <QScopedValueRollback>

namespace {

class TfrmCTRC_Complementar : public TfrmTelaComum
{
public:
    explicit TfrmCTRC_Complementar(DataSet &ctrc)
    {
        Titulo("Complemento de Frete");
        Conteudo.of(ctrc)
            .row(edtTotal.bind("VALOR_TOTAL").label("Valor Total").noNegatives().columns(3),
                 edtBase.bind("BASE_CALCULO").label("Base de Cálculo").noNegatives().columns(3),
                 edtAliquota.bind("ALIQUOTA").label("Alíquota").noNegatives().columns(3),
                 edtIcms.bind("VALOR_ICMS").label("Valor do ICMS").noNegatives().columns(3))
            .row(mmoImposto.bind("IMPOSTO_TEXTO_IMPRESSAO").label("Texto do imposto").lines(2))
            .row(mmoObs.bind("OBS").label("Observação").lines(3))
            .row(cbxZerarComposicaoFrete.says("Zerar os valors na composição do frete"));
        FormCreate();
    }
    void BtGravarClick() override
    {
        if (Conteudo.accepts()) accept();
    }

    CONTROLS(MoneyEdit, edtTotal, edtBase, edtAliquota, edtIcms)
    CONTROLS(Memo, mmoImposto, mmoObs)
    CONTROLS(CheckBox, cbxZerarComposicaoFrete)
};

// What the new bill has of its own, or does not have yet.
const QStringList naoCopiadas{
    "CODIGO", "COD_FILIAL", "SERIE_CTRC", "DATA_CADASTRO", "HORA_CADASTRO", "DATA_EMISSAO", "COD_USUARIO",
    "CTE_TIPO_EMISSAO", "CCT", "CHAVE_ACESSO", "PROTOCOLO_TRANSMISSAO", "PROTOCOLO_CANCELAMENTO",
    "DATA_IMPRESSAO", "HORA_IMPRESSAO", "COD_USUARIO_IMPRESSAO", "COD_DUPLICATA", "COD_FILIAL_DUPLICATA",
    "COD_MANIFESTO", "COD_FILIAL_MANIFESTO", "MODELO_MANIFESTO",
    "CANCELADO", "DATA_CANCELADO", "COD_USUARIO_CANCELADO", "MOTIVO_CANCELADO"};

// The figures that the dialog doesn't show follow those that it does: the books would count the source's twice.
void acertaImposto(DataSet &ctrc)
{
    DefineValorIsento(ctrc);
    if (!ctrc.money("IMPOSTO_VALOR_RESTITUIDO").isZero())
        ctrc.set("IMPOSTO_VALOR_RESTITUIDO", QVariant::fromValue(Money::proportion(ctrc.money("VALOR_ICMS"), 80, 100)));
}

void zera(ComposicaoFrete &composicao)
{
    for (bool mais = composicao.first(); mais; mais = composicao.next()) {
        composicao.edit();
        composicao.set("VALOR", QVariant::fromValue(Money()));
        composicao.post();
    }
}

void copiaNotas(DataSet &de, Query &para, const DataSet &ctrc)
{
    para.close();
    para.select("select first 0 * from NOTAS_FISCAIS_CTRC").editable().open();
    int codigo = 0;
    for (bool mais = de.first(); mais; mais = de.next()) {
        para.insert();
        para.set("CODIGO", ++codigo);
        para.set("COD_CTRC", ctrc.value("CODIGO"));
        para.set("COD_FILIAL_CTRC", ctrc.value("COD_FILIAL"));
        for (const char *coluna : {"COD_FILIAL", "NUM_NOTA", "SERIE", "MODELO", "VALOR", "DATA_CAD", "USUARIO", "PESO",
                                   "VOLUMES", "NOTA_CFOP"})
            para.set(coluna, de.value(coluna));
        para.post();
    }
}

} // namespace

void TfrmCadCTRC::btnComplementoClick()
{
    if (Editando() || !TbPrincipal.hasRow() || !TbPrincipal.refreshRow()) return;
    if (TbPrincipal.flag("CANCELADO")) return Message::warning("Este CTRC está cancelado");
    if (!Message::confirm("Deseja realmente gerar um CTRC complementar\r\ndeste CTRC?")) return;
    const QString chave = TbPrincipal.string("CHAVE_ACESSO"), numero = TbPrincipal.string("CODIGO");
    if (chave.isEmpty() || !Transmitido(TbPrincipal))
        return Message::warning(
            "Este ctrc não possui chave de acesso ou protocolo de transmissão\r\n"
            "só é possível fazer um complemento de um CT-e ja transmitido para \r\na receita federal");

    AtualizaTela();
    const QVariantMap origem
        = Dados->IB_Frelvano.row("select * from CTRC where CODIGO = :ctrc and COD_FILIAL = :filial", ChaveGravada());
    const QVariantMap impressos = m_impressos;
    ComposicaoFrete composicao;
    MercadoriasFrete mercadorias;
    MemoryTable notas;
    composicao.copyRows(cdsCTRCComposicao);
    mercadorias.copyRows(cdsRegraMercadoria);
    notas.copyStructure(qrNotasCtrc);
    notas.copyRows(qrNotasCtrc);

    const QScopedValueRollback complementando(m_complementando, true);
    const QScopedValueRollback ficaAberta(NaoFecha, true);
    const QScopedValueRollback semOUltimo(ValoresUltimoCTRC, QVariantMap());
    const auto seNaoGravou = qScopeGuard([&] {
        if (!Editando()) return;
        Desiste();
        Localiza("CODIGO", origem["CODIGO"]);
    });
    BtInserirClick();
    if (!Editando()) return;
    for (const auto &[coluna, valor] : origem.asKeyValueRange())
        if (!naoCopiadas.contains(coluna)) TbPrincipal.set(coluna, valor);
    TbPrincipal.set("TIPO_CTRC", "COMPLEMENTO");
    TbPrincipal.set("CHAVE_ACESSO_CTE_COMPLEMENTADO", chave);
    TbPrincipal.set("OBS", "Complemento ao CTe " + numero + " chave: " + chave);
    m_impressos = impressos;
    PosicionaPartes();

    TfrmCTRC_Complementar valores(TbPrincipal);
    if (valores.exec() != QDialog::Accepted) return;
    acertaImposto(TbPrincipal);
    if (valores.cbxZerarComposicaoFrete.isChecked()) zera(composicao);
    cdsCTRCComposicao.copyRows(composicao);
    cdsRegraMercadoria.copyRows(mercadorias);
    copiaNotas(notas, qrNotasCtrc, TbPrincipal);
    BtGravarClick();
}
