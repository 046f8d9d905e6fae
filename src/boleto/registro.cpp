#include "boleto/registro.h"

#include "boleto/BrBoleto.h"
#include "boleto/codigobarras.h"

namespace Boleto {

const TBrBancoClass &Fonte::banco(const Origem &origem) { return *origem.boleto.Banco; }
const TBrCedente &Fonte::cedente(const Origem &origem) { return origem.boleto.Cedente; }

QString Fonte::exigido(const QString &dado, const char16_t *mensagem)
{
    QString aparado = dado.trimmed();
    if (aparado.isEmpty()) throw EBrBoletoException(QString::fromUtf16(mensagem));
    return aparado;
}

QStringView Linha::em(const Campo *campos, int quantos, int largura, const Origem &origem)
{
    m_falha.clear();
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
    if (texto.size() > m_campo->largura) marca(texto, u"não cabe no seu campo");
    this->texto(texto);
    char16_t *onde = m_texto.data() + m_campo->inicio - 1;
    if (texto.size() < m_campo->largura) std::fill(onde + texto.size(), onde + m_campo->largura, u'0');
}

void Linha::preenche(QStringView texto, char16_t antes)
{
    char16_t *onde = m_texto.data() + m_campo->inicio - 1;
    const auto falta = m_campo->largura - texto.size();
    if (falta < 0) return void(std::copy_n(texto.utf16(), m_campo->largura, onde));
    std::fill_n(onde, falta, antes);
    std::copy_n(texto.utf16(), texto.size(), onde + falta);
}

void Linha::aDireita(QStringView texto)
{
    if (texto.size() > m_campo->largura && SoDigitos(texto)) marca(texto, u"não cabe no seu campo");
    preenche(texto, u' ');
}

void Linha::marca(QStringView numero, QStringView porque)
{
    if (!m_falha.isEmpty()) return;
    const QString onde = QStringLiteral("(posições %1 a %2)").arg(m_campo->inicio).arg(m_campo->fim());
    m_falha = QStringLiteral("O número %1 %2 %3.").arg(numero, onde, porque);
}

void Linha::numero(QStringView texto)
{
    texto = texto.trimmed();
    while (texto.size() > m_campo->largura && texto.front() == u'0') texto = texto.sliced(1);
    if (!SoDigitos(texto)) marca(texto, u"deve ter só algarismos");
    if (texto.size() > m_campo->largura) marca(texto, u"não cabe no seu campo");
    preenche(texto, u'0');
}

void Linha::numero(qint64 numero)
{
    if (numero < 0) marca(QString::number(numero), u"é negativo");
    char16_t algarismos[20];
    char16_t *inicio = std::end(algarismos);
    for (quint64 resto = std::max<qint64>(numero, 0); resto; resto /= 10) *--inicio = char16_t(u'0' + resto % 10);
    const QStringView texto(inicio, std::end(algarismos));
    if (texto.size() > m_campo->largura) marca(texto, u"não cabe no seu campo");
    preenche(texto, u'0');
}

void Linha::zerosAntes(QStringView texto) { preenche(texto.trimmed(), u'0'); }

void Linha::digitos(QStringView texto)
{
    QVarLengthArray<QChar, 64> so;
    for (QChar c : texto)
        if (c >= u'0' && c <= u'9') so.append(c);
    numero(QStringView(so.data(), so.size()));
}

void Linha::valor(Money valor)
{
    if (valor < 0) marca(valor.toText(), u"é negativo");
    numero(valor.cents());
}

void Linha::data(QDate data)
{
    if (!data.isValid()) return numero(0);
    int ano, mes, dia;
    data.getDate(&ano, &mes, &dia);
    const int anos = m_campo->largura == 6 ? 100 : 10000;
    numero((dia * 100 + mes) * anos + ano % anos);
}

QString Monta(const Registro &registro, const TBrTitulo &titulo)
{
    Linha linha;
    const QStringView texto = registro.em(linha, {titulo.BrBoleto, &titulo});
    if (linha.falha().isEmpty()) return texto.toString();
    throw EBrBoletoException(QStringLiteral("Título %1: o código de barras não pode ser montado. %2")
                                 .arg(titulo.NumeroDocumento, linha.falha()));
}

QString SemAcentos(QString texto)
{
    for (QChar &c : texto) {
        if (c <= u'~') continue;
        const QString partes = c.decomposition();
        c = !partes.isEmpty() && partes[0].isLetter() && partes[0] < u'\x7f' ? partes[0] : QChar(u' ');
    }
    return texto;
}

} // namespace Boleto
