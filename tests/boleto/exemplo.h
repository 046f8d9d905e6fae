// A payee and his titles to try the banks on, and lines as banks send them.
#pragma once

#include "cobranca.h"

#include <gtest/gtest.h>

namespace Boleto {

inline QString campo(const QString &linha, int inicio, int largura) { return linha.mid(inicio - 1, largura); }

// A line of blanks with these texts in it.
inline QByteArray linha(int largura, std::initializer_list<std::pair<int, QByteArray>> campos)
{
    QByteArray texto(largura, ' ');
    for (const auto &[inicio, conteudo] : campos) texto.replace(inicio - 1, conteudo.size(), conteudo);
    return texto;
}

inline QByteArray arquivo(std::initializer_list<QByteArray> linhas)
{
    QByteArray texto;
    for (const QByteArray &linha : linhas) texto += linha + "\r\n";
    return texto;
}

inline std::string erro(auto acao)
{
    try {
        acao();
    } catch (const EBrBoletoException &e) {
        return e.what();
    }
    return "";
}

} // namespace Boleto
