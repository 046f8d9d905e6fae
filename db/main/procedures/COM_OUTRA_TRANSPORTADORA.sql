set term ^;
-- Whether another carrier hands the goods over to us ('COLETA') or takes them on from us ('ENTREGA') in such a service.
create or alter function COM_OUTRA_TRANSPORTADORA (TIPO_SERVICO varchar(60), QUAL varchar(7)) returns boolean
as
begin
  return coalesce(TIPO_SERVICO in ('Redespacho Intermediário', 'Serviço Vinculado a Multimodal')
                  or (TIPO_SERVICO = 'Redespacho' and QUAL = 'COLETA'), false);
end^

-- Whether a bill's receiver does no more than pay. TOMADOR is its TOMADOR_SERVICO. Another carrier that pays as the
-- dispatcher may have the goods taken to its depot.
create or alter function RECEBEDOR_SO_PAGA (TOMADOR varchar(20)) returns boolean
as
begin
  return coalesce(TOMADOR in ('RECEBEDOR', 'CONSIGNATARIO'), false);
end^
set term ;^
