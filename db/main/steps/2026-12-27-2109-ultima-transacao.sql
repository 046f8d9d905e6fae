create sequence ULTIMA_TRANSACAO;
