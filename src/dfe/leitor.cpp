#include "dfe/leitor.h"

#include "base/paths.h"
#include "dfe/arvorexml.h"
#include "dfe/auxiliar.h"
#include "dfe/excecao.h"

#include <QFile>

#include <cmath>

namespace {

[[noreturn]] void recusar(QAnyStringView tag, QStringView conteudo)
{
    throw EBrDFeException(u"Tag <" + tag.toString() + u"> com conteúdo inválido. " + conteudo.toString());
}

MarcaXml procurar(QStringView texto, MarcaXml::Tipo tipo, QStringView nome, qsizetype de,
                  Qt::CaseSensitivity caixa = Qt::CaseSensitive)
{
    MarcaXml marca;
    marca.fim = de;
    do marca = ProximaMarca(texto, marca.fim);
    while (marca && (marca.tipo != tipo || marca.nome.size() != nome.size() || marca.nome.compare(nome, caixa) != 0));
    return marca;
}

// A name as callers give it, "<Reference" or "soap:Body", as the tags have it.
QString nomeLocal(QAnyStringView tag)
{
    const QString nome = tag.toString().trimmed().remove(u'<');
    return nome.mid(nome.indexOf(u':') + 1);
}

// Where the parts of a date stand in a text; -1 for those it doesn't have.
struct Posicoes
{
    int ano, mes, dia, hora = -1, minuto = -1, segundo = -1;
};

constexpr Posicoes dataHora = {0, 5, 8, 11, 14, 17};  // 2023-02-09T10:15:20
constexpr Posicoes soData = {0, 5, 8};                // 2023-02-09
constexpr Posicoes soHora = {-1, -1, -1, 0, 3, 6};    // 10:15:20
constexpr Posicoes brasileira = {6, 3, 0};            // 09/02/2023
constexpr Posicoes dataJunta = {0, 4, 6};             // 20230209
constexpr Posicoes horaJunta = {-1, -1, -1, 0, 2, 4}; // 101520
constexpr Posicoes tudoJunto = {0, 4, 6, 8, 10, 12};  // 20230209101520

// An empty text is no date; anything after the seconds, such as the offset from UTC, is left alone.
QDateTime lerData(QStringView texto, const Posicoes &posicoes)
{
    if (texto.isEmpty()) return {};
    bool certo = true;
    const auto parte = [&](int posicao, int largura, int ausente) {
        if (posicao < 0 || (posicao >= 10 && posicao >= texto.size())) return ausente; // a date without its time
        const QStringView digitos = texto.sliced(std::min<qsizetype>(posicao, texto.size())).left(largura);
        certo = certo && digitos.size() == largura && TextoNumerico(digitos);
        return digitos.toInt();
    };
    const QDate data(parte(posicoes.ano, 4, 1899), parte(posicoes.mes, 2, 12), parte(posicoes.dia, 2, 30));
    const QTime hora(parte(posicoes.hora, 2, 0), parte(posicoes.minuto, 2, 0), parte(posicoes.segundo, 2, 0));
    if (!certo || !data.isValid() || !hora.isValid())
        throw EBrDFeException(u'"' + texto.toString() + QStringLiteral("\" não é uma data."));
    const QDateTime momento(data, hora);
    if (momento.isValid() && momento.time() == hora) return momento;
    // This computer's summer time skipped that hour; where the document was written it may have been there.
    return QDateTime(data, hora, Qt::OffsetFromUTC, QDateTime(data.addDays(-1), hora).offsetFromUtc());
}

QDateTime lerDataHora(QStringView texto)
{
    if (!texto.contains(u'/')) return lerData(texto, dataHora);
    const bool separada = texto.size() > 10 && (texto[10] == u'T' || texto[10] == u' ');
    return lerData(texto, separada ? Posicoes{6, 3, 0, 11, 14, 17} : Posicoes{6, 3, 0, 10, 13, 16});
}

// A number with its decimal point: the last of its separators, the others group the thousands.
QString numero(QStringView texto)
{
    const qsizetype ponto = std::max(texto.lastIndexOf(u'.'), texto.lastIndexOf(u','));
    if (ponto < 0) return texto.toString();
    return texto.first(ponto).toString().remove(u'.').remove(u',') + u'.' + texto.sliced(ponto + 1);
}

// "1500.25", as nearly all amounts are written: read without a copy.
std::optional<Money> valorSimples(QStringView texto)
{
    if (texto.size() > 14) return {};
    qint64 partes = 0, escala = Money::unit;
    bool decimais = false;
    for (const QChar caractere : texto) {
        const char16_t c = caractere.unicode();
        if (c == u'.' && !std::exchange(decimais, true)) continue;
        if (c < u'0' || c > u'9' || (decimais && (escala /= 10) == 0)) return {};
        partes = partes * 10 + (c - u'0');
    }
    return Money::fromParts(partes * escala);
}

QString soDigitos(QStringView conteudo)
{
    const QString texto = DecodificarTextoXML(conteudo);
    if (TextoNumerico(texto)) return texto;
    QString digitos;
    for (const QChar c : texto)
        if (c >= u'0' && c <= u'9') digitos += c;
    return digitos;
}

} // namespace

bool TLeitor::CarregarArquivo(const QString &CaminhoArquivo)
{
    QFile arquivo(Paths::real(CaminhoArquivo));
    if (!arquivo.open(QIODevice::ReadOnly)) throw EBrDFeException(CaminhoArquivo + u": " + arquivo.errorString());
    return CarregarArquivo(arquivo);
}

bool TLeitor::CarregarArquivo(QIODevice &Stream)
{
    Arquivo = TextoRecebido(Stream.readAll());
    return true;
}

QString TLeitor::rExtrai(int nivel, QAnyStringView TagInicio, QAnyStringView TagFim, int item)
{
    const QString inicio = nomeLocal(TagInicio), fim = TagFim.isEmpty() ? inicio : nomeLocal(TagFim);
    m_niveis[0] = Arquivo;
    const QString texto = m_niveis.at(size_t(nivel - 1));

    Achado &ultimo = m_achados.at(size_t(nivel));
    const bool adiante = ultimo.em.isSharedWith(texto) && ultimo.tag == fim && ultimo.item < item;
    qsizetype de = adiante ? ultimo.fim : 0;
    for (int passados = adiante ? ultimo.item : 0; passados < item - 1; ++passados) {
        const MarcaXml fecha = procurar(texto, MarcaXml::Fecha, fim, de);
        if (!fecha) return {};
        de = fecha.fim;
    }
    const MarcaXml abre = procurar(texto, MarcaXml::Abre, inicio, de);
    const MarcaXml fecha = abre ? procurar(texto, MarcaXml::Fecha, fim, abre.fim) : MarcaXml();
    if (!fecha) return {};
    ultimo = {texto, fim, item, fecha.fim};
    Grupo = texto.sliced(abre.inicio, fecha.fim - abre.inicio);
    return m_niveis.at(size_t(nivel)) = Grupo;
}

QStringView TLeitor::conteudo(QAnyStringView TAG, QAnyStringView TAGparada) const
{
    const QString tag = nomeLocal(TAG), parada = nomeLocal(TAGparada);
    for (MarcaXml marca; (marca = ProximaMarca(Grupo, marca.fim));) {
        if (marca.tipo != MarcaXml::Abre) continue;
        if (marca.nome.compare(tag, Qt::CaseInsensitive) == 0) {
            const MarcaXml fecha = procurar(Grupo, MarcaXml::Fecha, tag, marca.fim, Qt::CaseInsensitive);
            return fecha ? QStringView(Grupo).sliced(marca.fim, fecha.inicio - marca.fim).trimmed() : QStringView();
        }
        if (!parada.isEmpty() && marca.nome.compare(parada, Qt::CaseInsensitive) == 0) break;
    }
    return {};
}

void TLeitor::converter(QStringView conteudo, QString &campo) { campo = DecodificarTextoXML(conteudo); }
void TLeitor::converter(QStringView conteudo, int &campo) { campo = soDigitos(conteudo).toInt(); }
void TLeitor::converter(QStringView conteudo, qint64 &campo) { campo = soDigitos(conteudo).toLongLong(); }
void TLeitor::converter(QStringView conteudo, QDateTime &campo) { campo = lerDataHora(DecodificarTextoXML(conteudo)); }

void TLeitor::converter(QStringView conteudo, QDate &campo)
{
    campo = lerData(DecodificarTextoXML(conteudo), soData).date();
}

void TLeitor::converter(QStringView conteudo, QTime &campo)
{
    campo = lerData(DecodificarTextoXML(conteudo), soHora).time();
}

void TLeitor::converter(QStringView conteudo, double &campo)
{
    bool simples;
    campo = conteudo.toDouble(&simples);
    if (!simples) campo = numero(DecodificarTextoXML(conteudo)).toDouble();
    if (!std::isfinite(campo)) campo = 0;
}

void TLeitor::converter(QStringView conteudo, Money &campo)
{
    std::optional<Money> valor = valorSimples(conteudo);
    if (!valor) valor = Money::fromPlain(numero(DecodificarTextoXML(conteudo)));
    campo = valor.value_or(Money());
}

void TLeitor::exigir(QAnyStringView TAG, QStringView conteudo, int &campo)
{
    bool certo;
    campo = DecodificarTextoXML(conteudo).toInt(&certo);
    if (!certo) recusar(TAG, conteudo);
}

void TLeitor::exigir(QAnyStringView TAG, QStringView conteudo, QTime &campo)
{
    converter(conteudo, campo);
    if (!campo.isValid()) recusar(TAG, conteudo);
}

QVariant TLeitor::rCampo(TdfeTipoCampo Tipo, QAnyStringView TAG, QAnyStringView TAGparada) const
{
    const QStringView texto = conteudo(TAG, TAGparada);
    const auto decimal = [&](int casas) {
        double valor = 0;
        if (FloatIsIntString) valor = soDigitos(texto).toLongLong() / std::pow(10.0, casas);
        else converter(texto, valor);
        return casas <= 4 ? QVariant::fromValue(Money::fromDouble(valor)) : QVariant(valor);
    };
    const auto lido = [&](auto campo) {
        converter(texto, campo);
        return QVariant(campo);
    };
    switch (Tipo) {
    case tcStr: return lido(QString());
    case tcEsp: return texto.toString();
    case tcInt: return lido(int());
    case tcInt64: return lido(qint64());
    case tcDat: return lido(QDate());
    case tcDatHor: return lido(QDateTime());
    case tcHor: return lido(QTime());
    case tcDatVcto: return lerData(DecodificarTextoXML(texto), brasileira).date();
    case tcDatCFe: return lerData(DecodificarTextoXML(texto), dataJunta).date();
    case tcHorCFe: return lerData(DecodificarTextoXML(texto), horaJunta).time();
    case tcDatHorCFe: return lerData(DecodificarTextoXML(texto), tudoJunto);
    case tcDe2: return decimal(2);
    case tcDe3: return decimal(3);
    case tcDe4: return decimal(4);
    case tcDe5: return decimal(5);
    case tcDe6: return decimal(6);
    case tcDe7: return decimal(7);
    case tcDe8: return decimal(8);
    case tcDe10: return decimal(10);
    default: recusar(TAG, texto);
    }
}

QString TLeitor::rCampoCNPJCPF(QAnyStringView TAGparada) const
{
    const QString cnpj = rCampo(tcStr, "CNPJ", TAGparada).toString();
    return cnpj.isEmpty() ? rCampo(tcStr, "CPF", TAGparada).toString() : cnpj;
}

QString TLeitor::rAtributo(QAnyStringView Atributo, QAnyStringView Tag) const
{
    QString nome = Atributo.toString().trimmed();
    if (nome.endsWith(u'=')) nome.chop(1);
    if (nome.isEmpty()) return {};
    const QString tag = nomeLocal(Tag);
    MarcaXml marca = ProximaMarca(Grupo);
    while (marca && !tag.isEmpty() && marca.nome != tag) marca = ProximaMarca(Grupo, marca.fim);
    for (marca = ProximaMarca(Grupo, marca.inicio); marca; marca = ProximaMarca(Grupo, marca.fim)) {
        const QString valor = AtributoDaMarca(QStringView(Grupo).sliced(marca.inicio, marca.fim - marca.inicio), nome);
        if (!valor.isNull()) return valor;
    }
    return {};
}

int TLeitor::PosLast(QStringView SubStr, QStringView S) { return int(S.lastIndexOf(SubStr)) + 1; }

void TLeitor::GroupStore() { m_guardados << Grupo; }

void TLeitor::GroupRestore(bool ARemoveLast)
{
    Grupo = m_guardados.isEmpty() ? Arquivo : m_guardados.last();
    if (ARemoveLast && !m_guardados.isEmpty()) m_guardados.removeLast();
}
