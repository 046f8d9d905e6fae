// The sellers, each known by his CPF.
#include "app/CadastroRapido.h"
#include "app/Endereco.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "customers/Comissao.h"

class TfrmCadVendedor : public TFrModeloCadastro
{
public:
    TfrmCadVendedor()
    {
        Titulo("Vendedores");
        TbPrincipal
            .select("SELECT VENDEDOR.*, UF.DESCRICAO AS UF FROM VENDEDOR LEFT JOIN UF ON UF.COD_UF = VENDEDOR.COD_UF")
            .key("CPF_VENDEDOR")
            .editable()
            .orderedBy("CPF_VENDEDOR", "CPF")
            .orderedBy("NOME")
            .orderedBy("CIDADE")
            .orderedBy("TELE1", "Fone 1")
            .orderedBy("TELE2", "Fone 2");
        for (const char *coluna : {"COMISSAO_SOBRE_DUPLICATAS_PAGAS", "COMISSAO_SOBRE_FAT_TOTAL"})
            TbPrincipal.column(coluna).readOnly = true;
        TbPrincipal.column("SKYPE").letters = Column::Case::Lower;
        Maiusculas();
        AoInserir([](DataSet &linha) { linha.set("DATA_CADASTRO", Clock::today()); });
        grdPesquisa.shows(TbPrincipal, {"CPF_VENDEDOR", "NOME", "CIDADE", "TELE1", "TELE2", "UF"});

        edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO", {"CIDADE", "UF"});
        edtSetor.lists(Listas::Setores(qrSetor), "DESCRICAO").search("Pesquisa Setores");
        qrUsuario
            .select("SELECT U.COD_USUARIO, U.NOME, F.APELIDO FROM USUARIO U "
                    "LEFT JOIN FILIAL F ON F.COD_FILIAL = U.COD_FILIAL WHERE U.UCTYPEREC = 'U'")
            .key("COD_USUARIO")
            .orderedBy("NOME")
            .orderedBy({"APELIDO", "F.APELIDO", "F.APELIDO DESC", "Filial"})
            .orderedBy({"COD_USUARIO", "U.COD_USUARIO", "U.COD_USUARIO DESC", "Código"})
            .setOrderingItem(1);
        qrUsuario.open();
        Manutencao
            .row(edtcpf.mask("999\\.999\\.999\\-99;0")
                     .bind("CPF_VENDEDOR")
                     .label("CPF")
                     .required("Informe o CPF do vendedor"),
                 edtNome.bind("NOME").required("Informe o nome do vendedor"),
                 edtDataCad.bind("DATA_CADASTRO").label("Data Cadastro").readOnly(),
                 edtDataSaida.bind("DATA_SAIDA").label("Data Saída"))
            .row(edtFilial.bind("COD_FILIAL").label("Filial").required("Informe a filial de trabalho"),
                 together(edtSetor.bind("COD_SETOR").label("Setor"),
                          BotaoCadastro(btnNovoSetor, "TfrmCadSetor", edtSetor, "Cadastrar Setor")),
                 PercentualComissao(edtComissao),
                 edtUsuario.lists(qrUsuario, "NOME", {"APELIDO"})
                     .bind("COD_USUARIO")
                     .label("Acessar Minha Área com o usuário"))
            .row(edtEmail.bind("EMAIL").label("E-mail"), edtSkype.bind("SKYPE").label("Skype"))
            .row(edtFone1.bind("TELE1").label("Fone 1"), edtFone2.bind("TELE2").label("Fone 2"),
                 edtFone3.bind("TELE3").label("Fone 3"))
            .section("Endereço");
        // A seller may be registered with the number that he gave; he is only told of it.
        edtcpf.onExit([this] {
            QString mensagem;
            if (Editando() && !edtcpf.isEmpty() && !ValidaCpf(edtcpf.text(), mensagem))
                Message::warning("O CPF informado não é válido");
        });
        endereco.monta(Manutencao, {.inicio = {}, .codigoIbge = {}});
        endereco.edtCep.check(CepValido, "CEP inválido", Message::Kind::Information);
        endereco.edtCidade.readOnly(false);
        FormCreate();
    }

    QUERIES(qrFilial, qrSetor, qrUsuario)
    CONTROLS(Edit, edtcpf, edtNome, edtEmail, edtSkype, edtFone1, edtFone2, edtFone3)
    CONTROLS(DateEdit, edtDataCad, edtDataSaida)
    CONTROLS(MoneyEdit, edtComissao)
    CONTROLS(LookupBox, edtFilial, edtSetor, edtUsuario)
    CONTROLS(Button, btnNovoSetor)
    Endereco endereco{this};
};
REGISTER_FORM(TfrmCadVendedor);
