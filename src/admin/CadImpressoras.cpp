// The printers that documents go to, by the name that the system gives them, or by a port or file for plain text.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloCadastro.h"

#include <QCompleter>
#include <QPrinterInfo>

class TfrmCadImpressoras : public TFrModeloCadastro
{
public:
    TfrmCadImpressoras()
    {
        Titulo("Cadastro de Impressoras");
        TbPrincipal
            .select("SELECT IMPRESSORAS.*, FILIAL.APELIDO AS FILIAL FROM IMPRESSORAS "
                    "LEFT JOIN FILIAL ON FILIAL.COD_FILIAL = IMPRESSORAS.COD_FILIAL")
            .key("COD_IMPRESSORA")
            .editable()
            .orderedBy("COD_IMPRESSORA", "Código")
            .orderedBy("NOME", "Impressora")
            .orderedBy("PORTA", "Porta")
            .orderedBy({"FILIAL", "FILIAL.APELIDO", "FILIAL.APELIDO DESC", "Filial"})
            .setOrderingItem(2);
        Gera_Codigo = true;
        Sentenca("A IMPRESSORA", {"COD_IMPRESSORA", "NOME"});
        AoInserir(FilialDeTrabalho);

        auto *installed = new QCompleter(QPrinterInfo::availablePrinterNames(), this);
        installed->setCaseSensitivity(Qt::CaseInsensitive);
        edtNome.setCompleter(installed);
        Manutencao
            .row(edtCodigo.bind("COD_IMPRESSORA").readOnly(), edtNome.bind("NOME").required("Informe a impressora"),
                 edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO").bind("COD_FILIAL").label("Filial").columns(4))
            .section("Impressão em formulários pré-impressos")
            .row(cbxTipo.bind("TIPO")
                     .label("Imprime em")
                     .choices({{"Porta ou compartilhamento", ""}, {"Arquivo de texto", "TXT"}}),
                 edtPorta.bind("PORTA").label("Porta, compartilhamento ou arquivo"));
        FormCreate();
    }
    ~TfrmCadImpressoras() override { RelerTabela(Dados->qrImpressoras, "COD_IMPRESSORA"); }

    QUERIES(qrFilial)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtNome, edtPorta)
    CONTROLS(ComboBox, cbxTipo)
    CONTROLS(LookupBox, edtFilial)
};
REGISTER_FORM(TfrmCadImpressoras);
