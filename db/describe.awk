# Makes the description behind each table and column ("create table SETOR ( -- Setores") a COMMENT ON statement.
function comment(object, name) {
    split($0, part, " -- ")
    text = part[2]
    gsub(/'/, "''", text)
    sub(/ +$/, "", text)
    print "comment on " object " " name " is '" text "';"
}
/^create (global temporary )?table / {
    match($0, /table [A-Z0-9_$]+/)
    table = substr($0, RSTART + 6, RLENGTH - 6)
    comment("table", table)
}
/^\)/ { table = "" }
table && /^  [A-Z]/ { comment("column", table "." $1) }
