// A freight that was charged too low is completed by a second CT-e: a copy of the first, with the values that it lacks.
#include "ctrc/bill/Complemento.h"
#include "app/forms/TelaComum.h"
#include "base/atend.h"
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
                 edtAliquota.places(4).bind("ALIQUOTA").label("Alíquota").noNegatives().columns(3),
                 edtIcms.bind("VALOR_ICMS").label("Valor do ICMS").noNegatives().columns(3))
            .row(mmoImposto.bind("IMPOSTO_TEXTO_IMPRESSAO").label("Texto do Imposto").lines(2))
            .row(mmoObs.bind("OBS").label("Observação").lines(3))
            .row(cbxZerarComposicaoFrete.says("Zerar os valores na composição do frete"));
        edtTotal.onChange([&ctrc] { TributaTotal(ctrc); }).rule([this] { // what completes the tax alone has no total
            return !edtTotal.money().isZero() || !edtBase.money().isZero()
                   || edtTotal.refuse("Informe o valor que falta, ou a base de cálculo");
        });
        edtAliquota.onChange([&ctrc] { TributaAliquota(ctrc); });
        edtBase.onChange([&ctrc] { TributaBase(ctrc); });
        FormCreate();
    }
    void BtGravarClick() override
    {
        if (Conteudo.accepts()) accept();
    }

    CONTROLS(MoneyEdit, edtTotal, edtBase, edtAliquota, edtIcms)
    CONTROLS(Memo, mmoImposto, mmoObs)
    CONTROLS(CheckBox, cbxZerarComposicaoFrete)

private:
    // What completes the tax alone has a base without a total, and that is typed before the rate.
    static void TributaAliquota(DataSet &ctrc)
    {
        const Money base = ctrc.money("BASE_CALCULO");
        base.isZero() || base == ctrc.money("VALOR_TOTAL") ? TributaTotal(ctrc) : TributaBase(ctrc);
    }
};

// What the new bill has of its own, or does not have yet.
const QStringList naoCopiadas{"CODIGO",
                              "COD_FILIAL",
                              "SERIE_CTRC",
                              "DATA_CADASTRO",
                              "HORA_CADASTRO",
                              "DATA_EMISSAO",
                              "HORA_EMISSAO",
                              "COD_USUARIO",
                              "CTE_TIPO_EMISSAO",
                              "CCT",
                              "CHAVE_ACESSO",
                              "PROTOCOLO_TRANSMISSAO",
                              "PROTOCOLO_CANCELAMENTO",
                              "RECUSA_SEFAZ",
                              "DATA_IMPRESSAO",
                              "HORA_IMPRESSAO",
                              "COD_USUARIO_IMPRESSAO",
                              "COD_DUPLICATA",
                              "COD_FILIAL_DUPLICATA",
                              "COD_MANIFESTO",
                              "COD_FILIAL_MANIFESTO",
                              "MODELO_MANIFESTO",
                              "DATA_ENTREGA",
                              "COD_ENTREGAS_ENTREGUES",
                              "COD_FILIAL_ENTREGAS_ENTREGUES",
                              "CONTROLE_ENTREGA",
                              "DEVOLUCAO",
                              "DESCONTO_PARA_DUPLICATA",
                              "VALOR_OUTROS",
                              "VALOR_TOTAL",
                              "BASE_CALCULO",
                              "VALOR_ICMS",
                              "OBS_BLOQUEIO",
                              "CANCELADO",
                              "DATA_CANCELADO",
                              "COD_USUARIO_CANCELADO",
                              "MOTIVO_CANCELADO",
                              "ANULAR_COD",
                              "ANULAR_CHAVE",
                              "ANULAR_DATA",
                              "ANULAR_TOMADOR",
                              "CHAVE_ANULACAO"};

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

// Why the authority would not have it completed: only one that has a transport of its own is, and that still stands.
QString semComplemento(const DataSet &ctrc)
{
    const DataRow outros = Dados->IB_Frelvano.row(
        "select CTRC_ANULADO_POR(:ctrc, :filial) as ANULADO_POR, "
        "(select first 1 CODIGO from CTRC where CHAVE_ACESSO = :chave) as COMPLEMENTADO from RDB$DATABASE",
        {{"ctrc", ctrc.value("CODIGO")},
         {"filial", ctrc.value("COD_FILIAL")},
         {"chave", ctrc.value("CHAVE_ACESSO_CTE_COMPLEMENTADO")}});
    const QString tipo = ctrc.string("TIPO_CTRC");
    if (!outros["COMPLEMENTADO"].isNull())
        return "Este CT-e é um complemento.\r\nGere o outro a partir do CTRC " + outros["COMPLEMENTADO"].toString()
               + '.';
    if (tipo == u"ANULAÇÃO") return "Este CT-e é de anulação, e não pode ter complemento";
    if (!outros["ANULADO_POR"].isNull())
        return "Este CT-e foi anulado ou substituído pelo CTRC " + outros["ANULADO_POR"].toString();
    return {};
}

// Says why not, and asks.
bool podeComplementar(const DataSet &ctrc)
{
    const auto recusa = [](const QString &motivo) {
        Message::warning(motivo);
        return false;
    };
    if (Cancelado(ctrc)) return recusa("Este CTRC está cancelado");
    if (!DaFilialDeTrabalho(ctrc)) return false;
    if (const QString motivo = semComplemento(ctrc); !motivo.isEmpty()) return recusa(motivo);
    if (!Message::confirm("Deseja realmente gerar um CTRC complementar\r\ndeste CTRC?")) return false;
    return (!ctrc.string("CHAVE_ACESSO").isEmpty() && Transmitido(ctrc))
           || recusa("Este CTRC não possui chave de acesso ou protocolo de transmissão.\r\n"
                     "Só é possível fazer um complemento de um CT-e já transmitido para\r\na Receita Federal.");
}

} // namespace

void TfrmCadCTRC::btnComplementoClick()
{
    if (Editando() || !TbPrincipal.hasRow() || !TbPrincipal.refreshRow()) return;
    if (!podeComplementar(TbPrincipal)) return;
    const QString chave = TbPrincipal.string("CHAVE_ACESSO"), numero = TbPrincipal.string("CODIGO");

    AtualizaTela();
    const DataRow origem =
        Dados->IB_Frelvano.row("select * from CTRC where CODIGO = :ctrc and COD_FILIAL = :filial", ChaveGravada());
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
    const AtEnd seNaoGravou([&] {
        if (!Editando()) return;
        BtCancelarClick();
        Localiza("CODIGO", origem["CODIGO"]);
    });
    BtInserirClick();
    if (!Editando()) return;
    for (const auto &[coluna, valor] : origem.asKeyValueRange())
        if (!naoCopiadas.contains(coluna)) TbPrincipal.set(coluna, valor);
    TbPrincipal.set("TIPO_CTRC", "COMPLEMENTO");
    TbPrincipal.set("CHAVE_ACESSO_CTE_COMPLEMENTADO", chave);
    TbPrincipal.set("OBS", "Complemento ao CT-e " + numero + " chave: " + chave);
    cdsRegraMercadoria.copyRows(mercadorias);
    m_carga = CargaDasNotas(notas);
    m_impressos = impressos;
    PosicionaPartes();

    TfrmCTRC_Complementar valores(TbPrincipal);
    if (valores.exec() != QDialog::Accepted) return;
    DestacaIcms(TbPrincipal);
    if (valores.cbxZerarComposicaoFrete.isChecked()) zera(composicao);
    CompoeTotal(composicao, TbPrincipal);
    cdsCTRCComposicao.copyRows(composicao);
    copiaNotas(notas, qrNotasCtrc, TbPrincipal);
    BtGravarClick();
}
