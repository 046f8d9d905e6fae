-- What a correction letter says. Only the latest one of a document counts, so it repeats what those before it corrected,
-- sent or not: each field once, with its first and its last value. One that went with a later letter has its protocol.
-- What was taken back before any letter with it was sent is left out: the tax authority may have refused that field.
set term ^;
create or alter procedure PROC_CARTA_CORRECAO (CARTA integer, FILIAL integer)
returns (
  SEQUENCIA       integer,
  NOME_CAMPO      varchar(80),
  DESCRICAO_CAMPO varchar(250),
  ORIGINAL        varchar(5000),
  ALTERADO_PARA   varchar(5000),
  XML_GRUPO       varchar(40),
  XML_CAMPO       varchar(40)
)
as
begin
  SEQUENCIA = 0;
  for
    with ITENS as (
      select I.CODIGO, I.CODIGO_CARTA_CORRECAO as CARTA, I.NOME_CAMPO, coalesce(I.DESCRICAO_CAMPO, '') as DESCRICAO_CAMPO,
        I.ORIGINAL, I.ALTERADO_PARA, I.XML_GRUPO, I.XML_CAMPO,
        iif(A.PROTOCOLO_TRANSMISSAO > '' and A.PROTOCOLO_TRANSMISSAO is distinct from C.PROTOCOLO_TRANSMISSAO, 1, 0) as VALIA
      from CARTA_CORRECAO C
      join CARTA_CORRECAO A on A.COD_TABELA_CORRIGIDA = C.COD_TABELA_CORRIGIDA
        and A.COD_FILIAL_TABELA_CORIGIDA = C.COD_FILIAL_TABELA_CORIGIDA
        and A.TABELA_CORRIGIDA is not distinct from C.TABELA_CORRIGIDA
      join CARTA_CORRECAO_ITENS I on I.CODIGO_CARTA_CORRECAO = A.COD_CARTA_CORRECAO
        and I.COD_FILIAL_CARTA_CORRECAO = A.COD_FILIAL_GERACAO
      where C.COD_CARTA_CORRECAO = :CARTA and C.COD_FILIAL_GERACAO = :FILIAL
        and (A.COD_CARTA_CORRECAO = C.COD_CARTA_CORRECAO
          or I.XML_GRUPO > '' and iif(C.PROTOCOLO_TRANSMISSAO > '',
            A.PROTOCOLO_TRANSMISSAO = C.PROTOCOLO_TRANSMISSAO
              or A.PROTOCOLO_TRANSMISSAO > '' and A.COD_CARTA_CORRECAO < C.COD_CARTA_CORRECAO,
            A.PROTOCOLO_TRANSMISSAO > '' or A.COD_CARTA_CORRECAO < C.COD_CARTA_CORRECAO))
    )
    select U.NOME_CAMPO, U.DESCRICAO_CAMPO,
      (select first 1 P.ORIGINAL from ITENS P
       where P.NOME_CAMPO = U.NOME_CAMPO and P.DESCRICAO_CAMPO = U.DESCRICAO_CAMPO and U.XML_GRUPO > ''
         or P.CODIGO = U.CODIGO
       order by P.CARTA, P.CODIGO),
      U.ALTERADO_PARA, U.XML_GRUPO, U.XML_CAMPO
    from ITENS U
    where not exists (
      select * from ITENS N
      where N.NOME_CAMPO = U.NOME_CAMPO and N.DESCRICAO_CAMPO = U.DESCRICAO_CAMPO and N.XML_GRUPO > '' and N.CARTA > U.CARTA)
      and (coalesce(U.XML_GRUPO, '') = ''
        or U.ALTERADO_PARA is distinct from (
          select first 1 P.ORIGINAL from ITENS P
          where P.NOME_CAMPO = U.NOME_CAMPO and P.DESCRICAO_CAMPO = U.DESCRICAO_CAMPO and P.XML_GRUPO > ''
          order by P.CARTA, P.CODIGO)
        or exists (
          select * from ITENS P
          where P.NOME_CAMPO = U.NOME_CAMPO and P.DESCRICAO_CAMPO = U.DESCRICAO_CAMPO and P.VALIA = 1))
    order by iif(U.CARTA = :CARTA, 0, 1), U.CARTA, U.CODIGO
    into NOME_CAMPO, DESCRICAO_CAMPO, ORIGINAL, ALTERADO_PARA, XML_GRUPO, XML_CAMPO
  do begin
    SEQUENCIA = SEQUENCIA + 1;
    suspend;
  end
end^
set term ;^
