// The made-up carrier with bills 1 to 4, for the documents on which they are loaded.
#pragma once

#include "../issuing/emissao.h"
#include "base/ansi.h"
#include "ui/files.h"

class Carregamento : public Emissao
{
public:
    static constexpr auto joaquim = "90030040051", celia = "90040050050";
    static constexpr auto Sim = Message::Answer::Yes, Nao = Message::Answer::No;

    Carregamento()
    {
        for (int numero : {1, 2, 3, 4}) novoCtrc(numero, {{"PROTOCOLO_TRANSMISSAO", numero < 4 ? "135" : QVariant()}});
    }

    static void inclui(Edit &campo, Button &botao, const QVariant &numero)
    {
        campo.setText(numero.toString());
        botao.click();
    }
    // The first column of all rows: "1 2 3".
    QString lista(const QString &sql)
    {
        Query rows(banco.connection);
        rows.select(sql).open();
        QStringList values;
        for (bool more = rows.first(); more; more = rows.next()) values << rows.valueAt(rows.row(), 0).toString();
        return values.join(u' ');
    }
    std::string impresso() const // the latest preview, with single blanks
    {
        return mostrados.empty() ? "" : Ansi::decode(mostrados.back().toLines(20)).simplified().toStdString();
    }
    static QStringList linhas(const QString &arquivo)
    {
        QFile file(arquivo);
        if (!file.open(QIODevice::ReadOnly)) return {};
        return Ansi::decode(file.readAll()).split("\r\n", Qt::SkipEmptyParts);
    }
};
