// The paper of cheques, envelopes and labels, and where each line stands on a cheque. All measures are millimetres.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "ui/files.h"

class TfrmCadEnvelopeCheques : public TFrModeloCadastro
{
public:
    TfrmCadEnvelopeCheques()
    {
        Titulo("Envelopes e Cheques");
        TbPrincipal.select("SELECT * FROM CONFIG_ETIQUETA_ENVELOPE_CHEQUE")
            .key("CODIGO")
            .editable()
            .orderedBy("CODIGO", "Código")
            .orderedBy("NOME", "Descrição")
            .orderedBy("TIPO", "Tipo");
        Gera_Codigo = true;
        edtImagem.file("Imagem (*.jpg *.jpeg)").label("Imagem do cheque para imprimir a cópia de cheque");
        rdgOrientacao.choices({{"Retrato", "R"}, {"Paisagem", "P"}});
        Manutencao
            .row(edtCodigo.bind("CODIGO").label("Código").readOnly(),
                 edtNome.bind("NOME").required("Informe a descrição"),
                 edtTipo.choices({"ETIQUETA", "ENVELOPE", "CHEQUE"}).bind("TIPO").required("Informe o tipo"))
            .row(box("Papel (mm)").columns(4).row(Medida("LARGURA", "Largura"), Medida("ALTURA", "Altura")),
                 box("Margens (mm)")
                     .columns(4)
                     .row(Medida("MARGEM_TOPO", "Topo"), Medida("MARGEM_ESQUERDA", "Esquerda")),
                 box("Orientação").columns(4).row(rdgOrientacao.bind("RETRATO_PAISAGEM").label("Papel em")))
            .row(Linha(1, "Valor"), Linha(2, "Extenso"), Linha(3, "Extenso, continuação"))
            .row(Linha(4, "Nominal"), Linha(5, "Cidade e data"),
                 box("Margem Esquerda da data")
                     .columns(4)
                     .row(Medida("CHEQUE_LEFT_DIA", "Dia"), Medida("CHEQUE_LEFT_MES", "Mês"),
                          Medida("CHEQUE_LEFT_ANO", "Ano")))
            .row(edtImagem.bind("CAMINHO_IMAGEM"));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtNome)
    CONTROLS(ComboBox, edtTipo)
    CONTROLS(RadioGroup, rdgOrientacao)
    CONTROLS(PathEdit, edtImagem)

private:
    Edit &Medida(const QString &coluna, const QString &rotulo)
    {
        return (new MoneyEdit(this, "edt" + coluna))->width(6).bind(coluna).label(rotulo);
    }

    Page &Linha(int numero, const QString &oQue)
    {
        return box(QStringLiteral("Linha %1: %2").arg(numero).arg(oQue))
            .columns(4)
            .row(Medida(QStringLiteral("CHEQUE_TOP_LINHA%1").arg(numero), "Topo"),
                 Medida(QStringLiteral("CHEQUE_LEFT_LINHA%1").arg(numero), "Margem Esq."));
    }
};
REGISTER_FORM(TfrmCadEnvelopeCheques);
