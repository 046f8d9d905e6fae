#include "boleto/remessa.h"

#include "base/ansi.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "boleto/BrBoleto.h"
#include "boleto/codigos.h"

#include <QIODevice>

namespace Boleto {

namespace {

// A letter without its accent; what is then no printable ASCII becomes a blank.
QChar semAcento(QChar c)
{
    const QString partes = c.decomposition();
    return !partes.isEmpty() && partes[0].isLetter() && partes[0] < u'\x7f' ? partes[0] : QChar(u' ');
}

void ajustaLetras(QString &linha, Letras letras, bool semAcentos)
{
    for (QChar &c : linha) {
        if (c < u' ') c = u' '; // a line break in a name would end the record
        if (semAcentos && c > u'~') c = semAcento(c);
        if (letras == ComoEstao) continue;
        if (c >= u'a' && c <= u'z') c = QChar(c.unicode() - 32);
        else if (c > u'~' && letras == Maiusculas) c = c.toUpper();
    }
    if (letras == Ajustadas) linha = AjustaTexto(linha, int(linha.size()), true);
}

} // namespace

Remessa::Remessa(const TBrBoleto &boleto, const LeiauteRemessa &leiaute, int numero, QIODevice &saida)
    : Numero(numero), Hoje(Clock::today()), Agora(Clock::now().time()), m_boleto(boleto), m_saida(saida),
      m_leiaute(leiaute), m_linha(boleto.Banco->numerosFicamNoFim)
{
}

void Remessa::escreve()
{
    escreve(m_leiaute.inicio);
    for (const TBrTitulo &titulo : m_boleto.ListadeBoletos) {
        m_boleto.Banco->ConferirCodigoBarras(titulo);
        if (!m_boleto.Banco->codigos().temMovimento(titulo.OcorrenciaOriginal.Tipo)) // it would enter the title anew
            throw EBrBoletoException(QStringLiteral("Título %1: o banco %2 não tem esta instrução na sua remessa.")
                                         .arg(titulo.NumeroDocumento, m_boleto.Banco->Nome));
        ++Titulos;
        Total += titulo.ValorDocumento();
        escreve(m_leiaute.titulo, &titulo);
    }
    escreve(m_leiaute.fim);
}

void Remessa::escreve(const std::vector<Parte> &partes, const TBrTitulo *titulo)
{
    for (const Parte &parte : partes) {
        const int vezes = parte.vezes ? parte.vezes(*titulo) : 1;
        for (int vez = 0; vez < vezes; ++vez) escreve(*parte.registro, {m_boleto, titulo, this, vez});
    }
}

void Remessa::escreve(const Registro &registro, const Origem &origem)
{
    QString linha = registro.em(m_linha, origem).toString();
    if (!m_linha.estouro().isEmpty())
        throw EBrBoletoException(
            (origem.titulo ? QStringLiteral("Título %1: ").arg(origem.titulo->NumeroDocumento) : QString())
            + QStringLiteral("O número %1 não cabe no seu campo da remessa.").arg(m_linha.estouro()));
    ajustaLetras(linha, m_leiaute.letras, m_boleto.RemoveAcentosArqRemessa);
    const QByteArray bytes = Ansi::encode(linha + QStringLiteral("\r\n"));
    if (m_saida.write(bytes) != bytes.size()) throw EBrBoletoException(m_saida.errorString());
    ++m_registros;
}

} // namespace Boleto
