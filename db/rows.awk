# Rows as a readable table, made into INSERT statements. "TABLE: COLUMN | COLUMN ..." begins a table, then a line is a row.
# What is empty or missing at the end is null; "--" begins a line of comment.
/^--/ || /^ *$/ { next }
/^[A-Z0-9_]+: / {
    columns = split(substr($0, index($0, ": ") + 2), name, / *\| */)
    start = "insert into " substr($0, 1, index($0, ": ") - 1) " ("
    for (i = 1; i <= columns; i++) start = start name[i] (i < columns ? ", " : ") values (")
    next
}
{
    given = split($0, value, / *\| */)
    if (given > columns) {
        print "more values than columns: " $0 > "/dev/stderr"
        exit 1
    }
    row = ""
    for (i = 1; i <= columns; i++) {
        gsub(/'/, "''", value[i])
        gsub(/^ +| +$/, "", value[i])
        row = row (i > 1 ? ", " : "") (i > given || value[i] == "" ? "null" : "'" value[i] "'")
    }
    print start row ");"
}
