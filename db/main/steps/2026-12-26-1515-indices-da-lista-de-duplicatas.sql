-- The invoice list is searched by these, too.
create index DUPLICATA_CNPJ on DUPLICATA (CNPJ);
create index DUPLICATA_NOSSO_NUMERO on DUPLICATA (NOSSO_NUMERO);
create index DUPLICATA_IDENTIFICADOR on DUPLICATA (IDENTIFICADOR);
