// Closes an MDF-e from typed data, when its file is not at hand.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "issuing/DMCTE.h"

class TfrmFerramentasMDFE : public TfrmTelaComum
{
public:
    TfrmFerramentasMDFE()
    {
        Titulo("Encerrrar MDFe pela chave");
        Conteudo
            .row(edtChaveMdfe.label("Chave MDFe").width(48).required("Informe a chave do MDFe").columns(8),
                 edtProtocoloMdfe.label("Potocolo MDFe").required("Informe o protocolo do MDFe").columns(4))
            .row(edtCodIBGE_UF.label("Cod IBGE UF").required("Informe o código IBGE da UF").columns(4),
                 edtCodIBGE_Cidade.label("Cod IBGE Cidade").required("Informe o código IBGE da cidade").columns(4))
            .row(edtCodManifesto.label("Nº Manifesto").required("Informe o número do manifesto").columns(4),
                 edtCodFilial.label("Cod Filial").required("Informe a filial").columns(4),
                 LabeledEdit1.label("Resp. Protocolo").readOnly().columns(4));
        BtGravar.setText("Encerrear MDFe pelo protocolo");
        BtCancelar.setText("Sair");
        FormCreate();
    }

    // All is checked first: a closing can't be taken back, and a slip would leave the manifest looking open.
    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        TDMCTE().MDFe_Encerramento_pelo_protocolo({.cod_manifesto = edtCodManifesto.number(),
                                                   .cod_filial = edtCodFilial.number(),
                                                   .cUF = int(edtCodIBGE_UF.number()),
                                                   .cMun = int(edtCodIBGE_Cidade.number()),
                                                   .chave = edtChaveMdfe.text(),
                                                   .protocolo = edtProtocoloMdfe.text()});
        Message::information("Encerrado com sucesso");
    }

    CONTROLS(Edit, edtChaveMdfe, edtProtocoloMdfe, LabeledEdit1)
    CONTROLS(NumberEdit, edtCodIBGE_UF, edtCodIBGE_Cidade, edtCodManifesto, edtCodFilial)
};

REGISTER_FORM(TfrmFerramentasMDFE);
