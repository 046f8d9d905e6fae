alter table RPA add DEPENDENTES integer;
