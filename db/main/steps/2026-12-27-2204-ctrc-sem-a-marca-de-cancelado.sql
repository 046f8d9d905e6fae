update CTRC set CANCELADO = 'F' where CANCELADO is null or CANCELADO not in ('T', 'F');
