// The company's phone book. A private entry is seen by its owner alone.
#include "app/Endereco.h"
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "base/rotinas.h"

class TfrmAgenda : public TFrModeloCadastro
{
public:
    TfrmAgenda()
    {
        Titulo("Agenda Telefônica");
        TbPrincipal
            .select("SELECT A.*, UF.DESCRICAO AS UF FROM AGENDA_TELEFONICA A LEFT JOIN UF ON UF.COD_UF = A.COD_UF "
                    "WHERE A.COD_USUARIO = :usuario OR A.PARTICULAR IS DISTINCT FROM 'T'")
            .parameter("usuario", Usuario())
            .key("COD_AGENDA")
            .key("COD_FILIAL")
            .editable()
            .orderedBy("NOME", "Nome")
            .orderedBy("TELEFONE1", "Fone 1")
            .orderedBy("TELEFONE2", "Fone 2")
            .orderedBy("ENDERECO_CIDADE", "Cidade")
            .orderedBy({"UF", "UF.DESCRICAO", "UF.DESCRICAO DESC", "UF"})
            .orderedBy("EMAIL", "E-mail")
            .setOrderingItem(1);
        Gera_Codigo = true;
        Maiusculas({"OBS"});
        Sentenca("O CONTATO DA AGENDA DE TELEFONE", {"COD_AGENDA", "NOME"});
        AoInserir(FilialDeTrabalho);
        AoInserir([](DataSet &contato) {
            contato.setFlag("PARTICULAR", false);
            contato.set("COD_USUARIO", Usuario());
        });
        constexpr auto informacao = Message::Kind::Information;
        for (Edit *fone : {&edtFone1, &edtFone2}) fone->check(TelefoneValido, "Telefone inválido", informacao);
        Manutencao
            .row(edtNome.bind("NOME").required("Informe o nome", informacao),
                 edtFone1.bind("TELEFONE1").label("Fone 1"), edtFone2.bind("TELEFONE2").label("Fone 2"))
            .row(edtEmail.bind("EMAIL"), edtAniversario.bind("ANIVERSARIO"),
                 edtParticular.says("Particular").bind("PARTICULAR"))
            .section("Endereço");
        endereco.monta(Manutencao, {.codigoIbge = {}});
        endereco.edtCep.check(CepValido, "CEP inválido", informacao);
        endereco.edtCidade.readOnly(false);
        Manutencao.row(edtObs.bind("OBS").label("Obs"));
        FormCreate();
    }

    void AtualizaTela() override { edtParticular.readOnly(TbPrincipal.value("COD_USUARIO") != Usuario()); }

    CONTROLS(Edit, edtNome, edtFone1, edtFone2, edtEmail)
    CONTROLS(DateEdit, edtAniversario)
    CONTROLS(CheckBox, edtParticular)
    CONTROLS(Memo, edtObs)
    Endereco endereco{this};

private:
    static QVariant Usuario() { return Dados->qrUsuario.value("COD_USUARIO"); }
};
REGISTER_FORM(TfrmAgenda);
