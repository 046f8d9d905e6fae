-- Types that say more than their size.
create domain FLAG as char(1);        -- 'T' or 'F'; a null is neither
create domain SECRET as varchar(500); -- stored encrypted or hashed; never shown, logged or audited as it is
