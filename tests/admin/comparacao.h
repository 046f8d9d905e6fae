// What branches have differently after all exchanges.
#pragma once

#include "admin/sync/Linha.h"
#include "data/catalog.h"
#include "data/query.h"

#include <map>

using Bancos = std::vector<Connection *>; // the branches', the head office's first

// By the row's name, "SETOR|7", a line for each column.
inline std::map<QString, QString> LinhasDe(Connection &banco, const QString &tabela)
{
    std::map<QString, QString> todas;
    const QStringList chave = Catalog::primaryKey(banco, tabela);
    Query linha(banco);
    linha.select("select * from " + tabela).open();
    for (bool mais = linha.first(); mais; mais = linha.next()) {
        QString id = tabela, valores;
        for (const QString &coluna : chave) id += u'|' + linha.string(coluna).toUpper();
        for (const Column &coluna : linha.columns()) // each branch has its own last vehicle of a driver
            if (!linha.string(coluna.name).isEmpty() && !coluna.name.startsWith("ULTIMO_VEICULO"))
                valores += coluna.name + u'=' + linha.string(coluna.name) + u'\n';
        todas[id] = valores;
    }
    return todas;
}

inline QStringList Diferencas(const Bancos &bancos, const QStringList &tabelas)
{
    QStringList achadas;
    for (const QString &tabela : tabelas) {
        const auto matriz = LinhasDe(*bancos[0], tabela);
        for (size_t filial = 1; filial < bancos.size(); ++filial) {
            auto aqui = matriz, la = LinhasDe(*bancos[filial], tabela);
            for (const auto &[id, valores] : la) aqui.try_emplace(id);
            for (const auto &[id, valores] : aqui) {
                if (valores == la[id]) continue;
                QString diferenca = id;
                const auto soEm = [&](size_t qual, const QString &umas, const QString &outras) {
                    if (umas.isEmpty()) diferenca += QStringLiteral("\n  %1: (none)").arg(qual + 1);
                    for (const QString &uma : umas.split(u'\n', Qt::SkipEmptyParts))
                        if (!outras.split(u'\n').contains(uma))
                            diferenca += QStringLiteral("\n  %1: %2").arg(qual + 1).arg(uma.left(200));
                };
                soEm(0, valores, la[id]);
                soEm(filial, la[id], valores);
                achadas << diferenca;
            }
        }
    }
    return achadas;
}

// What the diaries have about the row of a difference.
inline QString Historia(const Bancos &diarios, const QString &diferenca)
{
    const QStringList id = diferenca.section(u'\n', 0, 0).split(u'|');
    QString toda;
    for (size_t filial = 0; filial < diarios.size(); ++filial)
        for (const DataRow &linha : diarios[filial]->rows(
                 "select coalesce(LOTE, '-') || ' base ' || coalesce(BASE, '-') || ' origem ' || "
                 "coalesce(COD_FILIAL_ORIGEM, '-') || ' destino ' || coalesce(COD_FILIAL_DESTINO, '-') || ' ' || "
                 "left(IDENTIDADE, 8) as TEXTO, SCRIPT, LINHAS, MOTIVO from SCRIPT_EXPORTACAO where TABELA = :tabela "
                 "and (SCRIPT containing :chave or LINHAS containing :chave) order by LOTE, CODIGO",
                 {{"tabela", id[0]}, {"chave", id[1]}}))
            toda += QStringLiteral("\n    %1: ").arg(filial + 1) + linha["TEXTO"].toString() + u' '
                    + linha["SCRIPT"].toString().simplified().left(400) + u' ' + linha["LINHAS"].toString().simplified()
                    + u' ' + linha["MOTIVO"].toString();
    return toda;
}
