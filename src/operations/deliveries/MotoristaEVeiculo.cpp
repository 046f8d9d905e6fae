#include "operations/deliveries/MotoristaEVeiculo.h"

#include "app/CadastroRapido.h"
#include "app/Listas.h"

MotoristaEVeiculo::MotoristaEVeiculo(TFrModeloCadastro &tela) : Page(&tela, "Condutor")
{
    edtMotorista.lists(Listas::Motoristas(qrMotorista), "NOME", {"CPF"}).search("Pesquisa Motoristas");
    edtPlaca.lists(Listas::Veiculos(qrVeiculo), "PLACA", {"MODELO"}).search("Pesquisa Veículos");
    BotaoCadastro(btnNovoMotorista, "TfrmCadMotorista", edtMotorista, "Cadastrar motorista");
    BotaoCadastro(btnNovoVeiculo, "TfrmCadVeiculo", edtPlaca, "Cadastrar veículo");
    qrVeiculo.column("CAPACIDADE").displayFormat = "#,0";
    of(tela.TbPrincipal)
        .row(together(edtMotorista.bind("CPF_MOTORISTA").label("Motorista").important().columns(6), btnNovoMotorista),
             edtCpf.bind(qrMotorista, "CPF").label("Cpf").columns(2),
             edtValidadeCnh.bind(qrMotorista, "VALIDADE_CNH").label("Validade CNH").columns(2),
             edtFone.bind(qrMotorista, "TELE1").label("Fone").columns(2))
        .row(edtAjudante.bind("AJUDANTE").label("Ajudante").columns(6),
             together(edtPlaca.bind("PLACA_VEICULO").label("Veículo").columns(2), btnNovoVeiculo),
             edtCapacidade.bind(qrVeiculo, "CAPACIDADE").label("Capacidade").columns(2),
             edtCategoria.bind(qrVeiculo, "CATEGORIA").label("Categoria").columns(2));
}
