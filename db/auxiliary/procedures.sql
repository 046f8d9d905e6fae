set term ^;

-- Writes the audit trail: 'false' a header, which comes back by its key; 'true' one changed column of the header CODIGO.
-- Every argument may come as text; empty ones are null.
create or alter procedure PROC_GRAVA_AUDITORIA (
  GRAVADETELHE     varchar(5),
  USUARIO          varchar(150),
  TABELA           varchar(31),
  COMENTARIO       varchar(5000),
  CODIGO           varchar(20),
  ORIGINAL         blob sub_type text,
  ATUAL            blob sub_type text,
  ACAO             varchar(20),
  NOME_CAMPO       varchar(250),
  COD_FILIAL       varchar(20),
  CHAVE_TABELA     varchar(250),
  DESCRICAO_TABELA varchar(250),
  COD_USUARIO      varchar(20),
  NOME_COMPUTADOR  varchar(100)
)
returns (CODIGO_AUDITORIA integer)
as
begin
  COD_FILIAL = nullif(trim(COD_FILIAL), '');
  if (GRAVADETELHE = 'true') then begin
    CODIGO_AUDITORIA = nullif(trim(CODIGO), '');
    insert into AUDITORIA_DETALHE (COD_DETALHE_AUDITORIA, COD_AUDITORIA, COD_FILIAL, CAMPO, ORIGINAL, ATUAL)
    values (next value for GEN_AUDITORIA_DETALHE, :CODIGO_AUDITORIA, :COD_FILIAL, :NOME_CAMPO, :ORIGINAL, :ATUAL);
  end else
    insert into AUDITORIA (COD_AUDITORIA, DATA, HORA, USUARIO, COD_USUARIO, NOME_COMPUTADOR, COD_FILIAL, ACAO, TABELA,
      DESCRICAO_TABELA, CHAVE_TABELA, COMENTARIO)
    values (next value for GEN_AUDITORIA, current_date, current_time, :USUARIO, :COD_USUARIO, :NOME_COMPUTADOR,
      :COD_FILIAL, :ACAO, :TABELA, :DESCRICAO_TABELA, :CHAVE_TABELA, :COMENTARIO)
    returning COD_AUDITORIA into CODIGO_AUDITORIA;
  suspend;
end^

create or alter procedure PROC_GRAVA_LOG_ERRO (
  COMPONENTE_EM_FOCO      varchar(100),
  FORMULARIO              varchar(250),
  USUARIO                 varchar(150),
  COMPUTADOR              varchar(100),
  LINHA_DO_ERRO           varchar(250),
  MENSAGEM_ERRO           blob sub_type text,
  STATUS_TABELA_PRINCIPAL varchar(20),
  COD_FILIAL              integer
)
as
begin
  insert into LOG_ERROS (CODIGO, DATA, HORA, COMPONENTE_EM_FOCO, FORMULARIO, USUARIO, COMPUTADOR, LINHA_DO_ERRO,
    MENSAGEM_ERRO, STATUS_TABELA_PRINCIPAL, COD_FILIAL)
  values (next value for GEN_LOG_ERROS, current_date, current_time, :COMPONENTE_EM_FOCO, :FORMULARIO, :USUARIO,
    :COMPUTADOR, :LINHA_DO_ERRO, :MENSAGEM_ERRO, :STATUS_TABELA_PRINCIPAL, :COD_FILIAL);
end^

create or alter trigger SCRIPT_EXPORTACAO_CODIGO for SCRIPT_EXPORTACAO before insert
as
begin
  if (new.CODIGO is null) then new.CODIGO = next value for GEN_SCRIPT_EXPORTACAO;
  if (new.IDENTIDADE is null) then new.IDENTIDADE = uuid_to_char(gen_uuid());
end^

set term ;^
