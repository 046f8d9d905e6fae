-- Events for the running copies of the program, children that live without a foreign key, and columns that follow others.

create or alter exception PLANO_DE_CONTAS_COM_ITENS
  'Este item do plano de contas possui itens abaixo dele. Exclua primeiro esses itens.';

set term ^;

create or alter trigger CONFIGURACAO_MANUTENCAO for CONFIGURACAO after update
as
begin
  if (new.EM_MANUTENCAO is distinct from old.EM_MANUTENCAO) then post_event 'EM MANUTENCAO';
end^

create or alter trigger MENSAGEM_NA_REDE_AVISO for MENSAGEM_NA_REDE after insert or update
as
begin
  post_event 'MENSAGEM NA REDE';
end^

-- Another regime with a later day began on that day: last month's files are made in its weeks. With the same one it
-- corrects the last.
create or alter trigger REGISTRO_REGIME for REGISTRO before update
as
begin
  if (new.CODIGO_REGIME_TRIBUTACAO is distinct from old.CODIGO_REGIME_TRIBUTACAO
      and new.REGIME_DESDE > coalesce(old.REGIME_DESDE, date '0001-01-01')) then
    new.REGIME_ANTERIOR = old.CODIGO_REGIME_TRIBUTACAO;
end^

-- Whoever prints a stored report only has to say what it is asked for.
create or alter trigger PARAMETRO_RELATORIO_DA_CONEXAO on connect
as
begin
  insert into PARAMETRO_RELATORIO default values;
end^

-- The children of a bill follow its number. Those already written under the new one are the latest: they stay.
create or alter trigger CTRC_NUMERO for CTRC after update
as
begin
  if (new.CODIGO = old.CODIGO and new.COD_FILIAL = old.COD_FILIAL) then exit;

  if (exists (select * from CTRC_COMPOSICAO where COD_CTRC = new.CODIGO and COD_FILIAL = new.COD_FILIAL)) then
    delete from CTRC_COMPOSICAO where COD_CTRC = old.CODIGO and COD_FILIAL = old.COD_FILIAL;
  update CTRC_COMPOSICAO set COD_CTRC = new.CODIGO, COD_FILIAL = new.COD_FILIAL
  where COD_CTRC = old.CODIGO and COD_FILIAL = old.COD_FILIAL;

  if (exists (select * from CTRC_TIPO_MERCADORIA where COD_CTRC = new.CODIGO and COD_FILIAL = new.COD_FILIAL)) then
    delete from CTRC_TIPO_MERCADORIA where COD_CTRC = old.CODIGO and COD_FILIAL = old.COD_FILIAL;
  update CTRC_TIPO_MERCADORIA set COD_CTRC = new.CODIGO, COD_FILIAL = new.COD_FILIAL
  where COD_CTRC = old.CODIGO and COD_FILIAL = old.COD_FILIAL;

  if (exists (select * from CTRC_DADOS_IMPRESSOS where COD_CTRC = new.CODIGO and COD_FILIAL_CTRC = new.COD_FILIAL)) then
    delete from CTRC_DADOS_IMPRESSOS where COD_CTRC = old.CODIGO and COD_FILIAL_CTRC = old.COD_FILIAL;
  update CTRC_DADOS_IMPRESSOS set COD_CTRC = new.CODIGO, COD_FILIAL_CTRC = new.COD_FILIAL
  where COD_CTRC = old.CODIGO and COD_FILIAL_CTRC = old.COD_FILIAL;

  if (exists (select * from NOTAS_FISCAIS_CTRC where COD_CTRC = new.CODIGO and COD_FILIAL_CTRC = new.COD_FILIAL)) then
    delete from NOTAS_FISCAIS_CTRC where COD_CTRC = old.CODIGO and COD_FILIAL_CTRC = old.COD_FILIAL;
  update NOTAS_FISCAIS_CTRC set COD_CTRC = new.CODIGO, COD_FILIAL_CTRC = new.COD_FILIAL
  where COD_CTRC = old.CODIGO and COD_FILIAL_CTRC = old.COD_FILIAL;
end^

create or alter trigger CTRC_EXCLUSAO for CTRC after delete
as
begin
  delete from CTRC_COMPOSICAO where COD_CTRC = old.CODIGO and COD_FILIAL = old.COD_FILIAL;
  delete from CTRC_TIPO_MERCADORIA where COD_CTRC = old.CODIGO and COD_FILIAL = old.COD_FILIAL;
  delete from CTRC_DADOS_IMPRESSOS where COD_CTRC = old.CODIGO and COD_FILIAL_CTRC = old.COD_FILIAL;
  delete from NOTAS_FISCAIS_CTRC where COD_CTRC = old.CODIGO and COD_FILIAL_CTRC = old.COD_FILIAL;
end^

create or alter trigger COTACAO_EXCLUSAO for COTACAO after delete
as
begin
  delete from COTACAO_COMPOSICAO where COD_COTACAO = old.COD_COTACAO and COD_FILIAL = old.COD_FILIAL;
  delete from COTACAO_TIPO_MERCADORIA where COD_COTACAO = old.COD_COTACAO and COD_FILIAL = old.COD_FILIAL;
end^

create or alter trigger MANIFESTO_EXCLUSAO for MANIFESTO after delete
as
begin
  delete from MANIFESTO_PERCURSO
  where COD_MANIFESTO = old.COD_MANIFESTO and COD_FILIAL = old.COD_FILIAL_CADASTRO and MODELO = old.MODELO;
end^

create or alter trigger ITEM_TIPO_FISCAL_EXCLUSAO for ITEM_TIPO_FISCAL after delete
as
begin
  delete from ITEM_TIPO_FISCAL_REGRAS where CODIGO_ITEM_TIPO_FISCAL = old.CODIGO_ITEM_TIPO_FISCAL;
end^

-- As for the bills above.
create or alter trigger NF_ENTRADA_NUMERO for NF_ENTRADA after update
as
begin
  if (new.NUMERO_NOTA = old.NUMERO_NOTA and new.SERIE = old.SERIE and new.FORNECEDOR = old.FORNECEDOR) then exit;

  if (exists (select * from ITENS_NF_ENTRADA
              where NUMERO_NOTA = new.NUMERO_NOTA and SERIE_NOTA = new.SERIE and FORNECEDOR = new.FORNECEDOR)) then
    delete from ITENS_NF_ENTRADA
    where NUMERO_NOTA = old.NUMERO_NOTA and SERIE_NOTA = old.SERIE and FORNECEDOR = old.FORNECEDOR;
  update ITENS_NF_ENTRADA set NUMERO_NOTA = new.NUMERO_NOTA, SERIE_NOTA = new.SERIE, FORNECEDOR = new.FORNECEDOR
  where NUMERO_NOTA = old.NUMERO_NOTA and SERIE_NOTA = old.SERIE and FORNECEDOR = old.FORNECEDOR;

  if (exists (select * from CTRC_ENTRADA
              where NUMERO_NOTA = new.NUMERO_NOTA and SERIE = new.SERIE and FORNECEDOR = new.FORNECEDOR)) then
    delete from CTRC_ENTRADA
    where NUMERO_NOTA = old.NUMERO_NOTA and SERIE = old.SERIE and FORNECEDOR = old.FORNECEDOR;
  update CTRC_ENTRADA set NUMERO_NOTA = new.NUMERO_NOTA, SERIE = new.SERIE, FORNECEDOR = new.FORNECEDOR
  where NUMERO_NOTA = old.NUMERO_NOTA and SERIE = old.SERIE and FORNECEDOR = old.FORNECEDOR;
end^

create or alter trigger NF_ENTRADA_EXCLUSAO for NF_ENTRADA after delete
as
begin
  delete from ITENS_NF_ENTRADA
  where NUMERO_NOTA = old.NUMERO_NOTA and SERIE_NOTA = old.SERIE and FORNECEDOR = old.FORNECEDOR;
  delete from CTRC_ENTRADA
  where NUMERO_NOTA = old.NUMERO_NOTA and SERIE = old.SERIE and FORNECEDOR = old.FORNECEDOR;
end^

-- A supplier's corrected number reaches his entry invoices, as it reaches his payables by their foreign key.
create or alter trigger FORNECEDOR_NUMERO for FORNECEDOR after update
as
begin
  if (new.CNPJ = old.CNPJ) then exit;

  update NF_ENTRADA set FORNECEDOR = new.CNPJ where FORNECEDOR = old.CNPJ;
  update PRODUTO_FORNECEDOR P set FORNECEDOR = new.CNPJ where FORNECEDOR = old.CNPJ
    and not exists (select * from PRODUTO_FORNECEDOR where CODIGO = P.CODIGO and FORNECEDOR = new.CNPJ);
end^

create or alter trigger PLANO_DE_CONTAS_EXCLUSAO for PLANO_DE_CONTAS before delete
as
begin
  if (exists (select * from PLANO_DE_CONTAS where COD_PAI = old.COD_PLANO_CONTA)) then
    exception PLANO_DE_CONTAS_COM_ITENS;
end^

create or alter trigger CONTA_BANCARIA_COD_CONTA for CONTA_BANCARIA before insert or update
as
begin
  if (updating and new.COD_CONTA = coalesce(old.CONTA, '') || coalesce(old.CONTA_DV, '')) then new.COD_CONTA = null;
  if (new.COD_CONTA is null) then new.COD_CONTA = nullif(coalesce(new.CONTA, '') || coalesce(new.CONTA_DV, ''), '');
end^

create or alter trigger GRUPO_CUSTO_COD_CONTA for GRUPO_CUSTO before insert or update
as
begin
  new.COD_CONTA = (select COD_CONTA from CONTA_BANCARIA where COD_CONTA_BANCARIA = new.COD_CONTA_BANCARIA);
end^

set term ;^
