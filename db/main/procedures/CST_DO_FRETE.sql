-- The tax situation of a bill: 00 taxed, 40 not taxed, 90 under the simplified regime.
set term ^;
create or alter function CST_DO_FRETE (BASE numeric(15, 4), ALIQUOTA numeric(15, 4)) returns varchar(2)
as
begin
  if (exists (select * from REGISTRO R
              join REGIME_TRIBUTACAO T on T.CODIGO_REGIME_TRIBUTACAO = R.CODIGO_REGIME_TRIBUTACAO
              where T.DESCRICAO = 'SIMPLES NACIONAL')) then return '90';
  return iif(BASE > 0 and ALIQUOTA > 0, '00', '40');
end^
set term ;^
