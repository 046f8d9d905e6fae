alter table CTRC add CTE_CONTABILIDADE varchar(20);
