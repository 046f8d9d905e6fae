// The register of access profiles: rights that several users share.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "app/usuarios/Direitos.h"

class TfrmCadPerfilUsuario : public TFrModeloCadastro
{
public:
    TfrmCadPerfilUsuario();
    bool BtGravarClick() override;

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(Button, btnAcesso)

protected:
    bool PodeExcluir() override;
};

REGISTER_FORM(TfrmCadPerfilUsuario);

TfrmCadPerfilUsuario::TfrmCadPerfilUsuario()
{
    Titulo("Perfil de Acesso");
    TbPrincipal.select("SELECT * FROM USUARIO WHERE UCTYPEREC = 'P'")
        .key("COD_USUARIO")
        .editable()
        .orderedBy("NOME", "Descrição")
        .orderedBy("COD_USUARIO", "Código");
    Gera_Codigo = true;
    Sentenca("O PERFIL", {"COD_USUARIO", "NOME"});
    Manutencao.row(edtCodigo.bind("COD_USUARIO").label("Código").readOnly(),
                   edtDescricao.bind("NOME").label("Descrição").capitals().required("Informe a descrição"));
    BotaoRegistro(
        btnAcesso
            .action("Acessos", "chave",
                    [this] {
                        if (TbPrincipal.hasRow())
                            TfrmDireitos(TbPrincipal.integer("COD_USUARIO"), TbPrincipal.string("NOME")).exec();
                    })
            .whileViewing());
    FormCreate();
}

bool TfrmCadPerfilUsuario::BtGravarClick()
{
    if (Editando()) TbPrincipal.set("UCTYPEREC", "P");
    return TFrModeloCadastro::BtGravarClick();
}

// The next new profile gets the code of a deleted one, and would get its users, too.
bool TfrmCadPerfilUsuario::PodeExcluir()
{
    const DataRow user = Dados->IB_Frelvano.row("select first 1 1 from USUARIO where UCPROFILE = :perfil",
                                                {{"perfil", TbPrincipal.value("COD_USUARIO")}});
    if (!user.isEmpty()) AvisaEmUso();
    return user.isEmpty();
}
