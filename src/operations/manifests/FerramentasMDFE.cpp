// Closes an MDF-e from typed data, when its file is not at hand.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "issuing/DMCTE.h"

class TfrmFerramentasMDFE : public TfrmTelaComum
{
public:
    TfrmFerramentasMDFE()
    {
        Titulo("Encerrar MDF-e pela chave");
        Conteudo
            .row(edtChaveMdfe.label("Chave MDF-e").width(48).required("Informe a chave do MDF-e").columns(8),
                 edtProtocoloMdfe.label("Protocolo MDF-e").required("Informe o protocolo do MDF-e").columns(4))
            .row(edtCodIBGE_UF.label("Cód. IBGE UF").required("Informe o código IBGE da UF").columns(4),
                 edtCodIBGE_Cidade.label("Cód. IBGE Cidade").required("Informe o código IBGE da cidade").columns(4))
            .row(edtCodManifesto.label("Nº Manifesto").required("Informe o número do manifesto").columns(4),
                 edtCodFilial.label("Cód. Filial").required("Informe a filial").columns(4),
                 LabeledEdit1.label("Resp. Protocolo").readOnly().columns(4));
        BtGravar.setText("Encerrar MDF-e pelo protocolo");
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
