alter table SCRIPT_EXPORTACAO add MARCA varchar(40);
-- Received, and cut off before the main database had it: it comes again.
delete from SCRIPT_EXPORTACAO where JA_EXPORTADO = 'P';
