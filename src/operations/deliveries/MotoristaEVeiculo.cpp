#include "operations/deliveries/MotoristaEVeiculo.h"

#include "app/Listas.h"

MotoristaEVeiculo::MotoristaEVeiculo(TFrModeloCadastro &tela) : Page(&tela, "Condutor")
{
    edtMotorista.lists(Listas::Motoristas(qrMotorista), "NOME", {"CPF"}).search("Pesquisa Motoristas");
    edtPlaca.lists(Listas::Veiculos(qrVeiculo), "PLACA", {"MODELO"}).search("Pesquisa Veículos");
    qrVeiculo.column("CAPACIDADE").displayFormat = "#,0";
    of(tela.TbPrincipal)
        .row(edtMotorista.bind("CPF_MOTORISTA").label("Motorista").important().columns(6),
             edtCpf.bind(qrMotorista, "CPF").label("CPF").columns(2),
             edtValidadeCnh.bind(qrMotorista, "VALIDADE_CNH").label("Validade CNH").columns(2),
             edtFone.bind(qrMotorista, "TELE1").label("Fone").columns(2))
        .row(edtAjudante.bind("AJUDANTE").label("Ajudante").columns(6),
             edtPlaca.bind("PLACA_VEICULO").label("Veículo").columns(2),
             edtCapacidade.bind(qrVeiculo, "CAPACIDADE").label("Capacidade").columns(2),
             edtCategoria.bind(qrVeiculo, "CATEGORIA").label("Categoria").columns(2));
}
