# A report template, a file each, as the row that the program looks up by the file's name.
FNR == 1 {
    name = FILENAME
    gsub(/.*\/|\.xml$/, "", name)
}
{
    size += length($0) + 1
    gsub(/'/, "''")
    text = text $0 "\n"
}
END {
    printf "insert into RB_ITEM (ITEM_ID, FOLDER_ID, NAME, ITEM_TYPE, ITEM_SIZE, MODIFIED, TEMPLATE) values (next value for " \
           "GEN_RB_ITEM, 0, '%s', 1, %d, datediff(day, date '1899-12-30', current_date), '%s');\n", name, size, text
}
