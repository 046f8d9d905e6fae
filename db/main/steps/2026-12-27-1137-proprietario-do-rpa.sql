alter table RPA add CPF_PROPRIETARIO varchar(20) references PROPRIETARIO_VEICULO on update cascade;
update RPA set CPF_PROPRIETARIO = (select V.CPF_PROPRIETARIO from VEICULO V where V.PLACA = RPA.PLACA_VEICULO1);
