-- What a correction letter says. Only the latest one of a document counts, so it repeats what those before it corrected,
-- sent or not: each field once, with its first and its last value. One that went with a later letter has its protocol.
-- What was taken back before it went with any letter is left out: the tax authority may have refused that field. ENVIO
-- is the protocol of an earlier letter, which said of each field what the latest of those that went with it had.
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
      select I.CODIGO, I.CODIGO_CARTA_CORRECAO as CARTA,
        I.NOME_CAMPO, coalesce(I.DESCRICAO_CAMPO, '') as DESCRICAO_CAMPO,
        first_value(I.ORIGINAL) over (
          partition by I.NOME_CAMPO, coalesce(I.DESCRICAO_CAMPO, ''), iif(I.XML_GRUPO > '', 0, I.CODIGO)
          order by I.CODIGO_CARTA_CORRECAO, I.CODIGO) as ORIGINAL,
        I.ALTERADO_PARA, I.XML_GRUPO, I.XML_CAMPO, nullif(A.PROTOCOLO_TRANSMISSAO, C.PROTOCOLO_TRANSMISSAO) as ENVIO
      from CARTA_CORRECAO C
      join CARTA_CORRECAO A on A.COD_TABELA_CORRIGIDA = C.COD_TABELA_CORRIGIDA
        and A.COD_FILIAL_TABELA_CORIGIDA = C.COD_FILIAL_TABELA_CORIGIDA
        and A.TABELA_CORRIGIDA is not distinct from C.TABELA_CORRIGIDA
      join CARTA_CORRECAO_ITENS I on I.CODIGO_CARTA_CORRECAO = A.COD_CARTA_CORRECAO
        and I.COD_FILIAL_CARTA_CORRECAO = A.COD_FILIAL_GERACAO
      where C.COD_CARTA_CORRECAO = :CARTA and C.COD_FILIAL_GERACAO = :FILIAL
        and (A.COD_CARTA_CORRECAO = C.COD_CARTA_CORRECAO
          or (I.XML_GRUPO > '' or I.NOME_CAMPO in ('Nova NF', 'REMOVER NF')) and iif(C.PROTOCOLO_TRANSMISSAO > '',
            A.PROTOCOLO_TRANSMISSAO = C.PROTOCOLO_TRANSMISSAO
              or A.PROTOCOLO_TRANSMISSAO > '' and A.COD_CARTA_CORRECAO < C.COD_CARTA_CORRECAO,
            A.PROTOCOLO_TRANSMISSAO > '' or A.COD_CARTA_CORRECAO < C.COD_CARTA_CORRECAO))
    )
    select U.NOME_CAMPO, U.DESCRICAO_CAMPO, U.ORIGINAL, U.ALTERADO_PARA, U.XML_GRUPO, U.XML_CAMPO
    from ITENS U
    where not exists (
      select * from ITENS N
      where N.NOME_CAMPO = U.NOME_CAMPO and N.DESCRICAO_CAMPO = U.DESCRICAO_CAMPO and N.XML_GRUPO > ''
        and N.CARTA > U.CARTA)
      and (U.CARTA = :CARTA or U.XML_GRUPO > '' or not exists (
        select * from ITENS O -- a nota that came with one letter went with another
        where O.NOME_CAMPO in ('Nova NF', 'REMOVER NF') and O.NOME_CAMPO <> U.NOME_CAMPO
          and O.ALTERADO_PARA = U.ALTERADO_PARA))
      and (coalesce(U.XML_GRUPO, '') = '' or U.ALTERADO_PARA is distinct from U.ORIGINAL
        or exists (
          select * from ITENS P
          where P.NOME_CAMPO = U.NOME_CAMPO and P.DESCRICAO_CAMPO = U.DESCRICAO_CAMPO and P.ENVIO > ''
            and P.ALTERADO_PARA is distinct from P.ORIGINAL
            and not exists (
              select * from ITENS S
              where S.NOME_CAMPO = P.NOME_CAMPO and S.DESCRICAO_CAMPO = P.DESCRICAO_CAMPO and S.ENVIO = P.ENVIO
                and S.CARTA > P.CARTA)))
    order by iif(U.CARTA = :CARTA, 0, 1), U.CARTA, U.CODIGO
    into NOME_CAMPO, DESCRICAO_CAMPO, ORIGINAL, ALTERADO_PARA, XML_GRUPO, XML_CAMPO
  do begin
    SEQUENCIA = SEQUENCIA + 1;
    suspend;
  end
end^
set term ;^
