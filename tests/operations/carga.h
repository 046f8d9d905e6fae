// The made-up carrier with bills 1 to 4, for the documents on which they are loaded.
#pragma once

#include "../issuing/emissao.h"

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
    // All rows: "1 2 3".
    QString lista(const QString &sql) { return linhas(sql).join(u' '); }
};
