# The post office's address directory, in its delimited text files, as INSERT statements. Order: the places twice, for a
# district may stand before its municipality; the districts of towns; streets and other addresses with codes of their own.
function quoted(s) { # numbers, too: what a file holds can then be no statement of its own
    gsub(/'/, "''", s)
    return "'" s "'"
}
function text(s) { return s == "" ? "null" : quoted(s) }
function address(cep, place, type, name, district, other, part) {
    if (cep == "") return
    printf "insert into LOGRADOURO (COD_LOGRADOURO, CEP, LOC_NU, TIPO, RUA, BAIRRO, BAIRRO_COMPLEMENTO, COMENTARIO) " \
           "values (%d, %s, %s, %s, %s, %s, %s, %s);\n", ++addresses, quoted(cep), quoted(place), text(type),
           text(name), text(districtName[district]), text(districtName[other]), text(part)
    if (addresses % 10000 == 0) print "commit;"
}
BEGIN {
    FS = "@"
    kind["M"] = "Munic\355pio" # the files are in Windows-1252
    kind["D"] = "Distrito"
    kind["P"] = "Povoado"
}
{ sub(/\r$/, "") }
FNR == 1 { file = toupper(FILENAME); sub(/.*\//, "", file) }
file ~ /^LOG_LOCALIDADE/ {
    if (FNR == 1) pass++
    if (pass == 1) code[$1] = $9
    else printf "insert into LOG_LOCALIDADE (LOC_NU, LOC_NO, UFE_SG, MUN_NU, CEP, TIPO_LOCALIDADE) " \
                "values (%s, %s, %s, %s, %s, %s);\n", quoted($1), text($3), quoted($2),
                text($9 == "" ? code[$7] : $9), text($4), text(kind[$6])
}
file ~ /^LOG_BAIRRO/ { districtName[$1] = $4 }
file ~ /^LOG_LOGRADOURO/ { sub(/^- /, "", $7); address($8, $3, $10 == "N" ? "" : $9, $6, $4, $5, $7) }
file ~ /^LOG_GRANDE_USUARIO/ { address($8, $3, "", $7, $4, "", $6) }
file ~ /^LOG_UNID_OPER/ { address($8, $3, "", $7, $4, "", $6) }
file ~ /^LOG_CPC/ { address($6, $3, "", $5, "", "", $4) }
