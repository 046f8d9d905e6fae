set term ^;
-- The company's tax regime on a day. The first one also held before the day that was entered with it.
create or alter function REGIME_EM (DIA date) returns integer
as
begin
  return (select first 1 iif(REGIME_DESDE > :DIA, coalesce(REGIME_ANTERIOR, CODIGO_REGIME_TRIBUTACAO),
                             CODIGO_REGIME_TRIBUTACAO) from REGISTRO);
end^

-- The tax situation of a bill: 00 taxed, 40 not taxed, 90 under the simplified regime.
create or alter function CST_DO_FRETE (BASE numeric(15, 4), ALIQUOTA numeric(15, 4), EMISSAO date) returns varchar(2)
as
begin
  if (exists (select * from REGIME_TRIBUTACAO
              where CODIGO_REGIME_TRIBUTACAO = REGIME_EM(:EMISSAO) and DESCRICAO = 'SIMPLES NACIONAL')) then
    return '90';
  return iif(BASE > 0 and ALIQUOTA > 0, '00', '40');
end^
set term ;^
