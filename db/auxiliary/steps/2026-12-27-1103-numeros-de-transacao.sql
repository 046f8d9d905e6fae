-- These numbers counted changes. Now they are transactions of the main database, which may have had fewer.
update SCRIPT_EXPORTACAO set NUMERO = 0 where NUMERO > 0 and MARCA is null;
