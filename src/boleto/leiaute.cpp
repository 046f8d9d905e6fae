#include "boleto/leiaute.h"

#include "boleto/codigobarras.h"

#include <algorithm>

namespace Boleto {

Leitura Leitura::com(std::initializer_list<CampoLido> novos) const
{
    Leitura outra = *this;
    for (const CampoLido &novo : novos) {
        const auto velho = std::find_if(m_campos.begin(), m_campos.end(),
                                        [&novo](const CampoLido &campo) { return campo.guarda == novo.guarda; });
        if (velho == m_campos.end()) outra.m_campos.push_back(novo);
        else outra.m_campos[velho - m_campos.begin()] = novo;
    }
    return outra;
}

Leitura Leitura::sem(std::initializer_list<decltype(CampoLido::guarda)> lugares) const
{
    Leitura outra = *this;
    for (const auto lugar : lugares)
        std::erase_if(outra.m_campos, [lugar](const CampoLido &campo) { return campo.guarda == lugar; });
    return outra;
}

void Leitura::em(QStringView linha, const Destino &destino) const
{
    for (const CampoLido &campo : m_campos) campo.guarda(linha.mid(campo.inicio - 1, campo.largura), destino);
}

template <> Money Lido::como(QStringView campo)
{
    while (campo.startsWith(u' ')) campo = campo.sliced(1);
    if (!SoDigitos(campo))
        throw EBrBoletoException(QStringLiteral("Valor inválido no arquivo de retorno: %1").arg(campo));
    return Money::fromCents(campo.toLongLong());
}

template <> QDate Lido::como(QStringView campo)
{
    if (!SoDigitos(campo)) return {};
    const int ano = campo.mid(4).toInt();
    return {campo.size() == 6 ? 2000 + ano : ano, campo.mid(2, 2).toInt(), campo.left(2).toInt()};
}

} // namespace Boleto
