// The vehicles, with their owners and with who drove them.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"
#include "operations/DocumentoOuCei.h"

class TfrmCadVeiculo : public TFrModeloCadastro
{
public:
    TfrmCadVeiculo()
    {
        Titulo("Veículos");
        TbPrincipal
            .select("SELECT VEICULO.*, P.NOME FROM VEICULO "
                    "LEFT JOIN PROPRIETARIO_VEICULO P ON P.CPF = VEICULO.CPF_PROPRIETARIO")
            .key("PLACA")
            .editable()
            .orderedBy("PLACA", "Placa")
            .orderedBy("RENAVAM", "Renavam")
            .orderedBy("CAPACIDADE", "Capacidade")
            .orderedBy({"NOME", "P.NOME", "P.NOME DESC", "Proprietário"})
            .orderedBy("CPF_PROPRIETARIO", "CNPJ/CPF")
            .setOrderingItem(1);
        TbPrincipal.column("PLACA").editMask = "AAA\\-AAAA;0";
        Maiusculas();
        qrProprietario.select("SELECT NOME, CPF, TELE1, TELE2, ENDERECO_CIDADE FROM PROPRIETARIO_VEICULO")
            .key("CPF")
            .orderedBy("NOME", "Nome")
            .orderedBy("CPF", "CNPJ/CPF")
            .orderedBy("ENDERECO_CIDADE", "Cidade")
            .setOrderingItem(1);
        qrProprietario.setProperty("menu", "Cadastro, Transporte, Proprietário de Veículo");
        qrProprietario.open();
        qrMotorista.select("SELECT MOTORISTA.NOME, MOTORISTA.CPF, M.DATA_VIAGEM, ROTA.DESCRICAO FROM MANIFESTO M "
                           "JOIN MOTORISTA ON MOTORISTA.CPF = M.CPF_MOTORISTA JOIN ROTA ON ROTA.COD_ROTA = M.COD_ROTA "
                           "WHERE (M.PLACA_VEICULO1 = :placa OR M.PLACA_VEICULO2 = :placa) "
                           "AND coalesce(M.PROTOCOLO_CANCELAMENTO, '') = '' ORDER BY M.DATA_VIAGEM DESC");
        MontaPagina();
        FormCreate();
    }

    void AtualizaTela() override { qrMotorista.parameter("placa", TbPrincipal.value("PLACA")).reopen(); }

    QUERIES(qrTipoVeiculo, qrCombustivel, qrCategoria, qrProprietario, qrMotorista)
    CONTROLS(Edit, edtPlaca, edtRenavam, edtRntrc, edtChassi, edtMarca, edtModelo, edtCor)
    CONTROLS(Edit, edtTele1, edtTele2, edtCidade)
    CONTROLS(NumberEdit, edtAnoFabricacao, edtAnoModelo)
    CONTROLS(MoneyEdit, edtCapacidade, edtTara)
    CONTROLS(LookupBox, edtTipo, edtCombustivel, edtCategoria, edtProprietario)
    CONTROLS(DocumentoOuCei, edtCpf)
    CONTROLS(Button, btnProprietario)
    CONTROLS(Grid, grdMotoristas)
    CONTROLS(Pages, pgcDetalhes)
    CONTROLS(Page, tabProprietario, tabHistorico)

private:
    void MontaPagina()
    {
        edtTipo.lists(Listas::Cadastro(qrTipoVeiculo, "TIPO_VEICULO", "CODIGO"), "DESCRICAO");
        edtCombustivel.lists(Listas::Cadastro(qrCombustivel, "TIPO_COMBUSTIVEL", "CODIGO"), "DESCRICAO");
        edtCategoria.lists(Listas::Cadastro(qrCategoria, "CATEGORIA_VEICULO", "CODIGO"), "DESCRICAO");
        edtProprietario.lists(qrProprietario, "NOME", {"CPF"})
            .search("Pesquisa Proprietário do Veículo", btnProprietario);
        edtRntrc.rule([this] { // the owner's papers have a zero before the digits that the MDF-e takes
            return edtRntrc.value().toString().size() <= 8
                   || edtRntrc.refuse("RNTRC inválido.\r\nSão 8 dígitos, sem o zero que vem antes deles.");
        });
        tabProprietario
            .row(edtCpf.of(edtProprietario, "CPF", "Não encontrado").label("CPF").columns(3),
                 edtProprietario.bind("CPF_PROPRIETARIO").label("Nome").hint("Vazio: o veículo é da transportadora"))
            .row(edtTele1.bind(qrProprietario, "TELE1").label("Telefone 1").readOnly(),
                 edtTele2.bind(qrProprietario, "TELE2").label("Telefone 2").readOnly(),
                 edtCidade.bind(qrProprietario, "ENDERECO_CIDADE").label("Cidade").readOnly());
        tabHistorico.row(grdMotoristas.shows(
            qrMotorista, {{"NOME", "Motorista"}, {"CPF", "CPF"}, {"DATA_VIAGEM", "Data"}, {"DESCRICAO", "Rota"}}));
        Manutencao
            .row(edtPlaca.bind("PLACA").required("Informe a placa do veículo").columns(2),
                 edtRenavam.bind("RENAVAM").columns(3), edtRntrc.bind("RNTRC").columns(3),
                 edtChassi.bind("CHASSI").columns(4))
            .row(edtMarca.bind("MARCA").columns(3), edtModelo.bind("MODELO").columns(3), edtCor.bind("COR").columns(2),
                 edtAnoFabricacao.noNegatives().bind("ANO_FABRICACAO").label("Ano Fabricação").columns(2),
                 edtAnoModelo.noNegatives().bind("ANO_MODELO").label("Ano Modelo").columns(2))
            .row(edtTipo.bind("COD_TIPO_VEICULO").label("Tipo").columns(3),
                 edtCategoria.bind("COD_CATEGORIA_VEICULO").label("Categoria").columns(3),
                 edtCombustivel.bind("COD_TIPO_COMBUSTIVEL").label("Combustível").columns(2),
                 edtCapacidade.places(4).noNegatives().bind("CAPACIDADE").label("Capacidade (kg)").columns(2),
                 edtTara.places(4).noNegatives().bind("TARA").label("Tara (kg)").columns(2))
            .row(pgcDetalhes.page(tabProprietario, "Proprietário do Veículo")
                     .page(tabHistorico, "Histórico de Motoristas"));
    }
};
REGISTER_FORM(TfrmCadVeiculo);
