# The municipalities as places of their own, under their IBGE code, which begins with the state's.
BEGIN {
    split("RO 11 AC 12 AM 13 RR 14 PA 15 AP 16 TO 17 MA 21 PI 22 CE 23 RN 24 PB 25 PE 26 AL 27 SE 28 BA 29 MG 31 ES 32 " \
          "RJ 33 SP 35 PR 41 SC 42 RS 43 MS 50 MT 51 GO 52 DF 53", word, " ")
    for (i = 1; i in word; i += 2) state[word[i + 1]] = word[i]
}
{
    name = substr($0, 9)
    gsub(/'/, "''", name)
    printf "insert into LOG_LOCALIDADE (LOC_NU, LOC_NO, UFE_SG, MUN_NU, TIPO_LOCALIDADE) " \
           "values (%s, '%s', '%s', '%s', 'Município');\n", $1, name, state[substr($1, 1, 2)], $1
}
END { print "commit;" }
