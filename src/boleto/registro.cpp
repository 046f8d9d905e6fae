#include "boleto/registro.h"

#include "boleto/BrBoleto.h"

namespace Boleto {

const TBrBancoClass &Fonte::banco(const Origem &origem) { return *origem.boleto.Banco; }
const TBrCedente &Fonte::cedente(const Origem &origem) { return origem.boleto.Cedente; }

QStringView Linha::em(const Campo *campos, int quantos, int largura, const Origem &origem)
{
    m_estouro.clear();
    for (m_campo = campos; m_campo != campos + quantos; ++m_campo) {
        if (m_campo->conteudo.escreve) m_campo->conteudo.escreve(*this, origem);
        else texto(QStringView(m_campo->conteudo.fixo, m_campo->conteudo.largura));
    }
    return {m_texto.data(), largura};
}

void Linha::texto(QStringView texto)
{
    char16_t *onde = m_texto.data() + m_campo->inicio - 1;
    const auto cabe = std::min<qsizetype>(texto.size(), m_campo->largura);
    std::copy_n(texto.utf16(), cabe, onde);
    std::fill_n(onde + cabe, m_campo->largura - cabe, u' ');
}

void Linha::zerosDepois(QStringView texto)
{
    this->texto(texto);
    char16_t *onde = m_texto.data() + m_campo->inicio - 1;
    if (texto.size() < m_campo->largura) std::fill(onde + texto.size(), onde + m_campo->largura, u'0');
}

void Linha::preenche(QStringView texto, char16_t antes)
{
    char16_t *onde = m_texto.data() + m_campo->inicio - 1;
    const auto falta = m_campo->largura - texto.size();
    if (falta < 0) return void(std::copy_n(texto.utf16() - (m_ficaOFim ? falta : 0), m_campo->largura, onde));
    std::fill_n(onde, falta, antes);
    std::copy_n(texto.utf16(), texto.size(), onde + falta);
}

void Linha::aDireita(QStringView texto) { preenche(texto, u' '); }

void Linha::numero(QStringView texto)
{
    texto = texto.trimmed();
    while (texto.size() > m_campo->largura && texto.front() == u'0') texto = texto.sliced(1);
    if (texto.size() > m_campo->largura && m_estouro.isEmpty())
        m_estouro = QStringLiteral("%1 (posições %2 a %3)").arg(texto).arg(m_campo->inicio).arg(m_campo->fim());
    preenche(texto, u'0');
}

void Linha::numero(qint64 numero)
{
    char16_t algarismos[20];
    char16_t *inicio = std::end(algarismos);
    for (quint64 resto = std::max<qint64>(numero, 0); resto; resto /= 10) *--inicio = char16_t(u'0' + resto % 10);
    this->numero(QStringView(inicio, std::end(algarismos)));
}

void Linha::digitos(QStringView texto)
{
    QVarLengthArray<QChar, 64> so;
    for (QChar c : texto)
        if (c >= u'0' && c <= u'9') so.append(c);
    numero(QStringView(so.data(), so.size()));
}

void Linha::valor(Money valor) { numero(valor.cents()); }

void Linha::data(QDate data)
{
    if (!data.isValid()) return numero(0);
    int ano, mes, dia;
    data.getDate(&ano, &mes, &dia);
    const int anos = m_campo->largura == 6 ? 100 : 10000;
    numero((dia * 100 + mes) * anos + ano % anos);
}

} // namespace Boleto
