#include "dfe/leitor.h"

#include "base/paths.h"
#include "dfe/auxiliar.h"
#include "dfe/excecao.h"

#include <QFile>

#include <cmath>

namespace {

[[noreturn]] void recusar(QAnyStringView tag, QStringView conteudo)
{
    throw EBrDFeException(u"Tag <" + tag.toString() + u"> com conteúdo inválido. " + conteudo.toString());
}

// Where "<name" or "</name" stands, from `de` on; nothing but `depois` may follow the name.
qsizetype posicaoDaTag(QStringView texto, QStringView marca, QStringView nome, QStringView depois, qsizetype de = 0,
                       Qt::CaseSensitivity caixa = Qt::CaseSensitive)
{
    const qsizetype tamanho = marca.size() + nome.size();
    for (qsizetype onde = texto.indexOf(marca, de); onde >= 0; onde = texto.indexOf(marca, onde + 1)) {
        if (onde + tamanho >= texto.size()) return -1;
        if (depois.contains(texto[onde + tamanho]) &&
            texto.sliced(onde + marca.size(), nome.size()).compare(nome, caixa) == 0)
            return onde;
    }
    return -1;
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
    return QDateTime(data, hora);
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
    QString limpo = texto.toString().replace(u',', u'.');
    for (qsizetype ponto = limpo.lastIndexOf(u'.'), outro; (outro = limpo.indexOf(u'.')) != ponto; --ponto)
        limpo.remove(outro, 1);
    return limpo;
}

QString soDigitos(QStringView texto)
{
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
    const QString inicio = TagInicio.toString().trimmed();
    const QString fim = TagFim.isEmpty() ? inicio : TagFim.toString().trimmed();
    m_niveis[0] = Arquivo;
    QStringView texto = m_niveis.at(size_t(nivel - 1));

    for (; item > 1; --item) {
        const qsizetype fecha = posicaoDaTag(texto, u"</", fim, u">");
        if (fecha < 0) return {};
        texto = texto.sliced(fecha + fim.size() + 3);
    }
    const qsizetype abre = posicaoDaTag(texto, u"<", inicio, u"> :\t\r\n");
    if (abre < 0) return {};
    const qsizetype fecha = posicaoDaTag(texto, u"</", fim, u">:", abre);
    if (fecha < 0) return {};
    Grupo = texto.sliced(abre, fecha + fim.size() + 3 - abre).toString();
    return m_niveis.at(size_t(nivel)) = Grupo;
}

QStringView TLeitor::conteudo(QAnyStringView TAG, QAnyStringView TAGparada) const
{
    constexpr QStringView fimDoNome = u"> \t\r\n";
    const QString tag = TAG.toString().trimmed();
    const qsizetype abre = posicaoDaTag(Grupo, u"<", tag, fimDoNome, 0, Qt::CaseInsensitive);
    if (abre < 0) return {};
    if (const QString parada = TAGparada.toString().trimmed(); !parada.isEmpty()) {
        const qsizetype limite = posicaoDaTag(Grupo, u"<", parada, fimDoNome, 0, Qt::CaseInsensitive);
        if (limite >= 0 && limite < abre) return {};
    }
    const qsizetype inicio = Grupo.indexOf(u'>', abre) + 1;
    const qsizetype fecha = posicaoDaTag(Grupo, u"</", tag, u">", abre, Qt::CaseInsensitive);
    if (inicio == 0 || fecha < inicio || Grupo[inicio - 2] == u'/') return {};
    return QStringView(Grupo).sliced(inicio, fecha - inicio).trimmed();
}

void TLeitor::converter(QStringView conteudo, QString &campo) const { campo = DecodificarTextoXML(conteudo); }
void TLeitor::converter(QStringView conteudo, int &campo) const { campo = soDigitos(conteudo).toInt(); }
void TLeitor::converter(QStringView conteudo, qint64 &campo) const { campo = soDigitos(conteudo).toLongLong(); }
void TLeitor::converter(QStringView conteudo, double &campo) const { campo = numero(conteudo).toDouble(); }
void TLeitor::converter(QStringView conteudo, QDate &campo) const { campo = lerData(conteudo, soData).date(); }
void TLeitor::converter(QStringView conteudo, QTime &campo) const { campo = lerData(conteudo, soHora).time(); }
void TLeitor::converter(QStringView conteudo, QDateTime &campo) const { campo = lerDataHora(conteudo); }

void TLeitor::converter(QStringView conteudo, Money &campo) const
{
    campo = Money::fromText(numero(conteudo).replace(u'.', u',')).value_or(Money());
}

void TLeitor::exigir(QAnyStringView TAG, int &campo) const
{
    bool certo;
    const QStringView texto = conteudo(TAG, {});
    campo = texto.toInt(&certo);
    if (!certo) recusar(TAG, texto);
}

void TLeitor::exigir(QAnyStringView TAG, QTime &campo) const
{
    const QStringView texto = conteudo(TAG, {});
    if (texto.isEmpty()) recusar(TAG, texto);
    converter(texto, campo);
}

QVariant TLeitor::rCampo(TdfeTipoCampo Tipo, QAnyStringView TAG, QAnyStringView TAGparada) const
{
    const QStringView texto = conteudo(TAG, TAGparada);
    const auto decimal = [&](int casas) {
        double valor = 0;
        if (FloatIsIntString)
            valor = soDigitos(texto).toLongLong() / std::pow(10.0, casas);
        else
            converter(texto, valor);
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
    case tcDatVcto: return lerData(texto, brasileira).date();
    case tcDatCFe: return lerData(texto, dataJunta).date();
    case tcHorCFe: return lerData(texto, horaJunta).time();
    case tcDatHorCFe: return lerData(texto, tudoJunto);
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
    const QStringView grupo = Grupo;
    const qsizetype de = std::max<qsizetype>(0, grupo.indexOf(Tag.toString().trimmed()));
    for (qsizetype onde = grupo.indexOf(nome, de); onde >= 0; onde = grupo.indexOf(nome, onde + 1)) {
        const QStringView resto = grupo.sliced(onde + nome.size()).trimmed();
        if (onde == 0 || !grupo[onde - 1].isSpace() || !resto.startsWith(u'=')) continue; // a part of another word
        const QStringView valor = resto.sliced(1).trimmed();
        if (valor.isEmpty()) return {};
        const QStringView conteudo = valor.sliced(1);
        return DecodificarTextoXML(conteudo.first(std::max<qsizetype>(0, conteudo.indexOf(valor[0]))));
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
