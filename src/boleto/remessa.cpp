#include "boleto/remessa.h"

#include "base/ansi.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "boleto/BrBoleto.h"
#include "boleto/codigos.h"

#include <QIODevice>

namespace Boleto {

namespace {

void ajustaLetras(QString &linha, Letras letras, bool semAcentos)
{
    if (semAcentos) linha = SemAcentos(linha);
    for (QChar &c : linha) {
        if (c < u' ') c = u' '; // a line break in a name would end the record
        if (letras == ComoEstao) continue;
        if (c >= u'a' && c <= u'z') c = QChar(c.unicode() - 32);
        else if (c > u'~' && letras == Maiusculas) c = c.toUpper();
    }
    const auto simples = [](QChar c) { return c <= u'~' && c != u'?'; }; // as most lines are
    if (letras == Ajustadas && !std::all_of(linha.cbegin(), linha.cend(), simples))
        linha = AjustaTexto(linha, int(linha.size()), true);
}

} // namespace

Remessa::Remessa(const TBrBoleto &boleto, const LeiauteRemessa &leiaute, int numero, QIODevice &saida)
    : Numero(numero), Hoje(Clock::today()), Agora(Clock::now().time()), m_boleto(boleto), m_saida(saida),
      m_leiaute(leiaute)
{
}

void Remessa::escreve()
{
    escreve(m_leiaute.inicio);
    for (const TBrTitulo &titulo : m_boleto.ListadeBoletos) {
        confere(titulo);
        ++Titulos;
        Total += titulo.ValorDocumento();
        escreve(m_leiaute.titulo, &titulo);
    }
    escreve(m_leiaute.fim);
}

void Remessa::confere(const TBrTitulo &titulo)
{
    const auto recusa = [&titulo](const QString &porque) {
        throw EBrBoletoException(QStringLiteral("Título %1: %2").arg(titulo.NumeroDocumento, porque));
    };
    const TBrBancoClass &banco = *m_boleto.Banco;
    const TBrTipoOcorrencia instrucao = titulo.OcorrenciaOriginal.Tipo;
    const bool bancoNumera = !titulo.TemNossoNumero() && m_boleto.Cedente.ResponEmissao == tbBancoEmite;
    const QString barras = bancoNumera ? QString() : banco.MontarCodigoBarras(titulo);
    if (!banco.codigos().temMovimento(instrucao)) // it would enter the title anew
        recusa(QStringLiteral("o banco %1 não tem esta instrução na sua remessa.").arg(banco.Nome));
    if (!titulo.TemNossoNumero()) return;
    const auto antes = m_numeros.size();
    m_numeros.insert({titulo.NossoNumero(), titulo.Parcela * 1000 + instrucao});
    m_numeros.insert({barras.mid(19), instrucao}); // instalments differ only at the banks whose slips tell them
    if (m_numeros.size() != antes + 2)
        recusa(QStringLiteral("o nosso número %1 já é de outro título desta remessa.").arg(titulo.NossoNumero()));
}

void Remessa::escreve(const std::vector<Parte> &partes, const TBrTitulo *titulo)
{
    for (const Parte &parte : partes) {
        const int vezes = parte.vezes ? parte.vezes(*titulo) : 1;
        for (int vez = 0; vez < vezes; ++vez) escreve(parte, {m_boleto, titulo, this, vez});
    }
}

void Remessa::escreve(const Parte &parte, const Origem &origem)
{
    QString linha = parte.registro->em(m_linha, origem).toString();
    if (!m_linha.falha().isEmpty())
        throw EBrBoletoException(
            (origem.titulo ? QStringLiteral("Título %1: ").arg(origem.titulo->NumeroDocumento) : QString())
            + m_linha.falha());
    ajustaLetras(linha, parte.mantemLetras ? ComoEstao : m_leiaute.letras, m_boleto.RemoveAcentosArqRemessa);
    const QByteArray bytes = Ansi::encode(linha + QStringLiteral("\r\n"));
    if (m_saida.write(bytes) != bytes.size()) throw EBrBoletoException(m_saida.errorString());
    ++m_registros;
}

} // namespace Boleto
