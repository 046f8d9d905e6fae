-- What a correction letter says. Only the latest one of a document counts, so each says of every field that any of the
-- bill's letters has corrected what holds now. What was taken back before it was sent is left out.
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
      select I.CODIGO, I.NOME_CAMPO, I.DESCRICAO_CAMPO, I.ALTERADO_PARA, I.XML_GRUPO, I.XML_CAMPO,
        first_value(I.ORIGINAL) over (partition by I.NOME_CAMPO, I.DESCRICAO_CAMPO order by I.CODIGO) as ORIGINAL,
        max(I.CODIGO) over (partition by I.NOME_CAMPO, I.DESCRICAO_CAMPO) as ULTIMO,
        max(A.PROTOCOLO_TRANSMISSAO) over (partition by I.NOME_CAMPO, I.DESCRICAO_CAMPO) as ENVIADO
      from CARTA_CORRECAO C
      join CARTA_CORRECAO A on A.COD_TABELA_CORRIGIDA = C.COD_TABELA_CORRIGIDA
        and A.COD_FILIAL_TABELA_CORIGIDA = C.COD_FILIAL_TABELA_CORIGIDA
        and A.TABELA_CORRIGIDA is not distinct from C.TABELA_CORRIGIDA
      join CARTA_CORRECAO_ITENS I on I.CODIGO_CARTA_CORRECAO = A.COD_CARTA_CORRECAO
        and I.COD_FILIAL_CARTA_CORRECAO = A.COD_FILIAL_GERACAO
      where C.COD_CARTA_CORRECAO = :CARTA and C.COD_FILIAL_GERACAO = :FILIAL
        and (A.COD_CARTA_CORRECAO = C.COD_CARTA_CORRECAO or I.XML_GRUPO > '')
    )
    select NOME_CAMPO, DESCRICAO_CAMPO, ORIGINAL, ALTERADO_PARA, XML_GRUPO, XML_CAMPO
    from ITENS
    where coalesce(XML_GRUPO, '') = ''
      or CODIGO = ULTIMO and (ENVIADO > '' or ALTERADO_PARA is distinct from ORIGINAL)
    order by CODIGO
    into NOME_CAMPO, DESCRICAO_CAMPO, ORIGINAL, ALTERADO_PARA, XML_GRUPO, XML_CAMPO
  do begin
    SEQUENCIA = SEQUENCIA + 1;
    suspend;
  end
end^
set term ;^
