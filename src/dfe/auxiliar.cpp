#include "dfe/auxiliar.h"

#include "base/ansi.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "base/validator.h"
#include "dfe/excecao.h"

#include <QStringDecoder>

#include <algorithm>
#include <array>
#include <ctime>

// ---- States -------------------------------------------------------------------------------------------------------

QString SiglaUFDeCodigo(int codigo) { return Validator::stateUf(codigo == 90 || codigo == 91 ? 53 : codigo); }
int CodigoUFDeSigla(const QString &sigla) { return Validator::stateCode(sigla); }
bool CodigoUFValido(int codigo) { return !SiglaUFDeCodigo(codigo).isEmpty(); }
bool SiglaUFValida(const QString &sigla) { return sigla == u"EX" || CodigoUFDeSigla(sigla) != 0; }

// ---- Text ---------------------------------------------------------------------------------------------------------

namespace {

// Characters that stand in an XML element as they are.
constexpr std::array<bool, 128> simples = [] {
    std::array<bool, 128> tabela{};
    for (char c = 32; c < 127; ++c) tabela[size_t(c)] = c != '&' && c != '<' && c != '>' && c != '"' && c != '\'';
    return tabela;
}();

// The letters without their accents from À (192) on.
constexpr char semAcento[] = "AAAAAAACEEEEIIIIDNOOOOOx0UUUUYbBaaaaaaaceeeeiiiionooooo/0uuuuyby";
static_assert(sizeof semAcento == 64 + 1);

void acrescentarEscapado(QString &destino, char16_t c)
{
    switch (c) {
    case u'&': destino += u"&amp;"; break;
    case u'<': destino += u"&lt;"; break;
    case u'>': destino += u"&gt;"; break;
    case u'"': destino += u"&quot;"; break;
    case u'\'': destino += u"&#39;"; break;
    default: destino += QChar(c);
    }
}

} // namespace

bool TextoLimpoParaXML(QStringView texto)
{
    char16_t anterior = u' '; // so that a blank at the beginning counts as one too many
    for (const QChar caractere : texto) {
        const char16_t c = caractere.unicode();
        if (c >= 127 || !simples[c] || (c == u' ' && anterior == u' ')) return false;
        anterior = c;
    }
    return anterior != u' ' || texto.isEmpty();
}

void AcrescentarTextoXML(QString &destino, QStringView texto, bool retirarEspacos, bool retirarAcentos,
                         bool substituirQuebras, QStringView quebraLinha)
{
    if (TextoLimpoParaXML(texto)) {
        destino += texto;
        return;
    }
    const QString estreito = Ansi::decode(Ansi::encode(texto));
    const qsizetype inicio = destino.size();
    bool branco = false;
    for (qsizetype i = 0; i < estreito.size(); ++i) {
        char16_t c = estreito[i].unicode();
        if (c == u'\r' || c == u'\n') {
            if (!substituirQuebras) {
                destino += QChar(c);
            } else {
                if (c == u'\r' && i + 1 < estreito.size() && estreito[i + 1] == u'\n') ++i;
                destino += quebraLinha;
            }
            branco = false;
            continue;
        }
        if (retirarAcentos && c >= 192 && c < 256) c = char16_t(semAcento[c - 192]);
        if (c < 32 || c == 127 || (retirarAcentos && c > 126)) c = u' '; // no XML holds control characters
        if (retirarEspacos && branco && c == u' ') continue;
        branco = c == u' ';
        acrescentarEscapado(destino, c);
    }
    qsizetype fim = destino.size();
    while (fim > inicio && destino[fim - 1] <= u' ') --fim;
    destino.truncate(fim);
    qsizetype margem = inicio;
    while (margem < fim && destino[margem] <= u' ') ++margem;
    destino.remove(inicio, margem - inicio);
}

QString LimparTextoParaXML(bool RetirarEspacos, QStringView texto, bool RetirarAcentos, bool SubstituirQuebrasLinha,
                           QStringView QuebraLinha)
{
    QString limpo;
    AcrescentarTextoXML(limpo, texto, RetirarEspacos, RetirarAcentos, SubstituirQuebrasLinha, QuebraLinha);
    return limpo;
}

namespace {

// "#233", "#xE9", "amp", or a letter as web pages and some programs write it: "eacute". Empty for what is none of them.
QString referido(QStringView nome)
{
    if (nome.startsWith(u'#')) {
        const char32_t codigo = nome.startsWith(u"#x") ? nome.sliced(2).toUInt(nullptr, 16) : nome.sliced(1).toUInt();
        if (codigo == 0 || codigo > QChar::LastValidCodePoint || QChar::isSurrogate(codigo)) return {};
        // No text holds the control characters up to 159: whoever writes them means those of Windows-1252.
        return codigo < 256 ? Ansi::decode(QByteArray(1, char(codigo))) : QString::fromUcs4(&codigo, 1);
    }
    static constexpr std::pair<QStringView, char16_t> sinais[] = {{u"amp", u'&'},  {u"lt", u'<'},    {u"gt", u'>'},
                                                                  {u"quot", u'"'}, {u"apos", u'\''}, {u"nbsp", u' '},
                                                                  {u"ordm", u'º'}, {u"ordf", u'ª'},  {u"deg", u'°'}};
    static constexpr std::pair<QStringView, char16_t> acentos[] = {{u"acute", u'\u0301'}, {u"grave", u'\u0300'},
                                                                   {u"circ", u'\u0302'},  {u"tilde", u'\u0303'},
                                                                   {u"uml", u'\u0308'},   {u"cedil", u'\u0327'}};
    for (const auto &[este, sinal] : sinais)
        if (nome == este) return QChar(sinal);
    for (const auto &[este, acento] : acentos)
        if (nome.mid(1) == este)
            return QString(nome[0] + QString(QChar(acento))).normalized(QString::NormalizationForm_C);
    return {};
}

// Takes from the text what stands before `fim`, and `fim` itself; all of it when that isn't there.
QStringView tirarAte(QStringView &texto, QStringView fim)
{
    const qsizetype onde = texto.indexOf(fim);
    const QStringView antes = onde < 0 ? texto : texto.first(onde);
    texto = onde < 0 ? QStringView() : texto.sliced(onde + fim.size());
    return antes;
}

} // namespace

QString DecodificarTextoXML(QStringView texto)
{
    constexpr qsizetype maiorReferencia = 12; // "&#x0010FFFF;"
    const auto especial = [](QChar c) { return c == u'&' || c == u'<'; };
    if (std::none_of(texto.begin(), texto.end(), especial)) return texto.trimmed().toString();

    QString plano;
    plano.reserve(texto.size());
    while (!texto.isEmpty()) {
        const qsizetype fim = texto[0] == u'&' ? texto.left(maiorReferencia).indexOf(u';') : -1;
        if (const QString letra = fim > 1 ? referido(texto.sliced(1, fim - 1)) : QString(); !letra.isEmpty()) {
            plano += letra;
            texto = texto.sliced(fim + 1);
        } else if (texto.startsWith(u"<![CDATA[")) {
            plano += tirarAte(texto, u"]]>").sliced(9);
        } else if (texto.startsWith(u"<!--")) {
            tirarAte(texto, u"-->");
        } else {
            const qsizetype comum = std::find_if(texto.begin() + 1, texto.end(), especial) - texto.begin();
            plano += texto.first(comum);
            texto = texto.sliced(comum);
        }
    }
    return plano.trimmed();
}

QString TextoRecebido(const QByteArray &bytes)
{
    if (const auto marca = QStringConverter::encodingForData(bytes, u'<'); marca && *marca != QStringConverter::Utf8) {
        QStringDecoder decodificador(*marca);
        return decodificador(bytes);
    }
    return Ansi::decodeUnlessUtf8(bytes);
}

QString InteiroComZeros(qint64 valor, int largura)
{
    return QString::number(valor).rightJustified(largura, u'0').right(largura);
}

QString NumeroDocumentoFormatado(const QString &numero)
{
    const QString digitos = numero.trimmed().rightJustified(9, u'0', true);
    return digitos.left(3) + u'.' + digitos.mid(3, 3) + u'.' + digitos.mid(6);
}

bool TagNaLista(QStringView tag, QStringView lista)
{
    for (const QChar *c = lista.begin(), *fim = lista.end(); c < fim;) {
        const QChar *daTag = tag.begin(), *entrada = ++c; // behind the bar
        while (c < fim && *c != u'|' && daTag < tag.end() && *c == *daTag) ++c, ++daTag;
        if (c < fim && *c == u'|' && c > entrada) return true;
        while (c < fim && *c != u'|') ++c;
    }
    return false;
}

bool TextoNumerico(QStringView texto)
{
    return !texto.isEmpty() && std::all_of(texto.begin(), texto.end(), [](QChar c) { return c >= u'0' && c <= u'9'; });
}

// ---- Dates with their offset from UTC -----------------------------------------------------------------------------

void TTimeZoneConf::setModoDeteccao(TTimeZoneModoDeteccao modo)
{
    if (modo == m_modo) return;
    m_modo = modo;
    if (modo != TTimeZoneModoDeteccao::tzManual) m_texto.clear();
    else if (m_texto.isEmpty()) m_texto = FusoHorarioDoSistema();
}

void TTimeZoneConf::setTimeZoneStr(const QString &texto)
{
    if (texto == m_texto) return;
    if (m_modo != TTimeZoneModoDeteccao::tzManual) {
        m_texto.clear();
        return;
    }
    if (texto.trimmed().isEmpty()) {
        m_texto = FusoHorarioDoSistema();
        return;
    }
    const auto exigir = [](bool certo, const char *regra) {
        if (!certo) throw EBrDFeException(QString::fromUtf8(regra) + QStringLiteral(". Ex.: -03:00"));
    };
    exigir(texto.size() == 6, "Tamanho de TimeZone deve ser 6");
    exigir(texto[0] == u'+' || texto[0] == u'-', "Primeiro caractere deve ser \"+,-\"");
    exigir(texto[3] == u':', "Quarto caractere deve ser \":\"");
    const int horas = texto.left(3).toInt();
    exigir(TextoNumerico(texto.mid(1, 2)) && horas >= -11 && horas <= 14, "Hora deve estar entre -11 e +14");
    exigir(TextoNumerico(texto.mid(4, 2)) && texto.mid(4, 2).toInt() <= 59, "Minuto deve estar entre 0 e 59");
    m_texto = texto;
}

TTimeZoneConf &ConfFusoHorario()
{
    static thread_local TTimeZoneConf conf;
    return conf;
}

// Asked for with every date that is written, and slow to find out: once a minute will do.
QString FusoHorarioDoSistema()
{
    thread_local std::time_t minuto = -1;
    thread_local QString fuso;
    const std::time_t agora = std::time(nullptr) / 60;
    if (agora != minuto) {
        const int minutos = QDateTime::currentDateTime().offsetFromUtc() / 60;
        fuso = QChar(minutos < 0 ? u'-' : u'+') + InteiroComZeros(std::abs(minutos) / 60, 2) + u':'
               + InteiroComZeros(std::abs(minutos) % 60, 2);
        minuto = agora;
    }
    return fuso;
}

namespace {

QDate domingo(int ano, int mes, int qual)
{
    const QDate primeiro(ano, mes, 1);
    return primeiro.addDays(7 - primeiro.dayOfWeek() + 7 * (qual - 1));
}

QDate domingoDeCarnaval(int ano)
{
    const int a = (19 * (ano % 19) + 24) % 30;
    const int b = (2 * (ano % 4) + 4 * (ano % 7) + 6 * a + 5) % 7;
    const QDate pascoa = a + b < 10 ? QDate(ano, 3, a + b + 22) : QDate(ano, 4, a + b - 9);
    return pascoa.addDays(-47 - 2);
}

} // namespace

// From October or November to February; never again after February 2019.
bool EmHorarioDeVerao(const QString &uf, const QDateTime &momento)
{
    if (!QStringLiteral("MT MS GO MG ES RJ SP PR SC RS DF").split(u' ').contains(uf)) return false;
    const QDate dia = momento.date();
    const int ano = dia.year() + (dia.month() > 9);
    if (ano >= 2020) return false;
    QDate fim = domingo(ano, 2, 3);
    if (fim == domingoDeCarnaval(ano)) fim = fim.addDays(7);
    const QDate inicio = ano - 1 < 2018 ? domingo(ano - 1, 10, 3) : domingo(ano - 1, 11, 1);
    return dia >= inicio && momento <= QDateTime(fim, QTime(0, 0), momento.timeSpec());
}

QString FusoHorarioDaUF(const QString &uf, const QDateTime &momento)
{
    switch (ConfFusoHorario().ModoDeteccao()) {
    case TTimeZoneModoDeteccao::tzSistema: return FusoHorarioDoSistema();
    case TTimeZoneModoDeteccao::tzManual: return ConfFusoHorario().TimeZoneStr();
    case TTimeZoneModoDeteccao::tzDFe: break;
    }
    const QString estado = uf.isEmpty() || uf == u"90" || uf == u"91" ? QStringLiteral("DF") : uf;
    if (estado == u"AC") return QStringLiteral("-05:00");
    const bool quatro = estado == u"AM" || estado == u"RR" || estado == u"RO" || estado == u"MT" || estado == u"MS";
    const int horas = (quatro ? 4 : 3) - EmHorarioDeVerao(estado, momento);
    return QStringLiteral("-0%1:00").arg(horas);
}

QString DataHoraParaTextoXML(const QDateTime &momento)
{
    const QDate data = momento.date();
    const QTime hora = momento.time();
    const int partes[] = {data.year() / 100, data.year() % 100, data.month(), data.day(),
                          hora.hour(),       hora.minute(),     hora.second()};
    QString texto = QStringLiteral("0000-00-00T00:00:00");
    constexpr int onde[] = {0, 2, 5, 8, 11, 14, 17};
    for (int i = 0; i < 7; ++i) {
        texto[onde[i]] = QChar(u'0' + partes[i] / 10);
        texto[onde[i] + 1] = QChar(u'0' + partes[i] % 10);
    }
    return texto;
}

// ---- Checks -------------------------------------------------------------------------------------------------------

bool CNPJValido(const QString &numero) { return Validator::cnpj(numero); }
bool CPFValido(const QString &numero) { return Validator::cpf(numero); }
bool CNPJouCPFValido(const QString &numero) { return Validator::cpfOrCnpj(numero); }
bool GTINValido(const QString &codigo) { return Validator::gtin(codigo); }
bool PrefixoGTINValido(const QString &codigo) { return Validator::gtinPrefix(codigo); }
bool MunicipioValido(int codigo) { return Validator::municipality(codigo); }

bool InscricaoEstadualValida(const QString &inscricao, const QString &uf)
{
    return Validator::stateRegistration(inscricao, uf);
}

bool InscricaoSuframaValida(const QString &inscricao)
{
    const QString digitos = SoNumeros(inscricao);
    return digitos.size() >= 9 && Validator::endsInCheckDigits(digitos.left(9), 9, 1);
}

bool AnoMesValido(QStringView aamm)
{
    return aamm.size() == 4 && TextoNumerico(aamm) && aamm.last(2) >= u"01" && aamm.last(2) <= u"12";
}

int CodigoPaisValido(int codigo)
{
    // clang-format off
    static constexpr short listados[] = {
        132, 175, 230, 310, 370, 400, 418, 434, 477, 531, 590, 639, 647, 655, 698, 699, 728, 736, 779, 809, 817, 833,
        850, 876, 884, 906, 930, 973, 981, 990, 1015, 1058, 1082, 1112, 1155, 1198, 1279, 1376, 1414, 1457, 1490,
        1504, 1508, 1511, 1538, 1546, 1589, 1600, 1619, 1635, 1651, 1694, 1732, 1775, 1830, 1872, 1902, 1937, 1953,
        1961, 1988, 1996, 2003, 2291, 2321, 2356, 2399, 2402, 2437, 2445, 2453, 2461, 2470, 2496, 2518, 2534, 2550,
        2593, 2674, 2712, 2755, 2810, 2852, 2895, 2917, 2933, 2976, 3018, 3050, 3093, 3131, 3174, 3255, 3298, 3310,
        3344, 3379, 3417, 3450, 3514, 3557, 3573, 3595, 3611, 3654, 3697, 3727, 3751, 3794, 3832, 3867, 3913, 3964,
        3999, 4030, 4111, 4200, 4235, 4260, 4278, 4316, 4340, 4383, 4405, 4421, 4456, 4472, 4499, 4502, 4525, 4553,
        4588, 4618, 4642, 4677, 4723, 4740, 4766, 4774, 4855, 4880, 4885, 4901, 4936, 4944, 4952, 4979, 4985, 4995,
        5010, 5053, 5070, 5088, 5118, 5177, 5215, 5258, 5282, 5312, 5355, 5380, 5428, 5452, 5487, 5517, 5568, 5665,
        5738, 5754, 5762, 5780, 5800, 5860, 5894, 5932, 5991, 6033, 6076, 6114, 6238, 6254, 6289, 6408, 6475, 6602,
        6653, 6700, 6750, 6769, 6777, 6781, 6858, 6874, 6904, 6912, 6955, 6971, 6980, 6998, 7005, 7056, 7102, 7153,
        7200, 7285, 7315, 7358, 7370, 7412, 7447, 7480, 7501, 7544, 7560, 7595, 7600, 7641, 7676, 7706, 7722, 7765,
        7803, 7820, 7838, 7889, 7919, 7951, 8001, 8052, 8109, 8150, 8206, 8230, 8249, 8273, 8281, 8311, 8338, 8451,
        8478, 8486, 8508, 8583, 8630, 8664, 8702, 8737, 8885, 8907, 8958, 9903, 9946, 9950, 9970};
    // clang-format on
    if (std::binary_search(std::begin(listados), std::end(listados), codigo)) return 1;
    if (codigo < 0 || codigo > 9999) return -1;
    const int resto = (codigo / 1000 * 4 + codigo / 100 % 10 * 3 + codigo / 10 % 10 * 2) % 11;
    return codigo % 10 == (resto < 2 ? 0 : 11 - resto) ? 0 : -1;
}

bool ItemListaServicoValido(int codigo)
{
    static constexpr std::pair<short, short> faixas[] = {
        // chapter and item: 1401 to 1413 are 14.01 to 14.13
        {101, 108},   {201, 201},   {302, 305},   {401, 423},   {501, 509},   {601, 605},   {701, 713},
        {716, 722},   {801, 802},   {901, 903},   {1001, 1010}, {1101, 1104}, {1201, 1217}, {1302, 1305},
        {1401, 1413}, {1501, 1518}, {1601, 1601}, {1701, 1706}, {1708, 1724}, {1801, 1801}, {1901, 1901},
        {2001, 2003}, {2101, 2101}, {2201, 2201}, {2301, 2301}, {2401, 2401}, {2501, 2504}, {2601, 2601},
        {2701, 2701}, {2801, 2801}, {2901, 2901}, {3001, 3001}, {3101, 3101}, {3201, 3201}, {3301, 3301},
        {3401, 3401}, {3501, 3501}, {3601, 3601}, {3701, 3701}, {3801, 3801}, {3901, 3901}, {4001, 4001}};
    return std::any_of(std::begin(faixas), std::end(faixas),
                       [=](const auto &faixa) { return codigo >= faixa.first && codigo <= faixa.second; });
}

bool ModeloNFReferenciadaValido(int modelo, double versao) { return modelo == 1 || (modelo == 2 && versao >= 4); }

// ---- Fields of an invoice -----------------------------------------------------------------------------------------

namespace {

// Whether a year of two digits is at most so many years from this one.
bool anoProximo(QStringView ano, int distancia)
{
    return std::abs(ano.toInt() - Clock::today().year() % 100) <= distancia;
}

} // namespace

bool RegistroExportacaoValido(const QString &nRE)
{
    if (nRE.isEmpty() || nRE == u"000000000000") return true;
    return nRE.size() == 12 && TextoNumerico(nRE) && anoProximo(QStringView(nRE).left(2), 1) && nRE.right(3) != u"000";
}

bool DrawbackValido(const QString &nDraw)
{
    const QString numero = SoNumeros(nDraw);
    const QString ato = numero.size() == 11 ? numero.mid(2) : numero;
    return ato.size() == 9 && anoProximo(QStringView(ato).left(2), 2) && Validator::endsInCheckDigits(ato, 9, 1);
}

// Its two check digits weigh from 1 at the right.
bool RecopiValido(const QString &nRECOPI)
{
    if (nRECOPI.size() != 20 || !TextoNumerico(nRECOPI)) return false;
    for (int digito : {18, 19}) {
        int soma = 0;
        for (int i = 0; i < digito; ++i) soma += nRECOPI[i].digitValue() * (digito - i);
        if (nRECOPI[digito].digitValue() != Validator::elevenDigit(soma)) return false;
    }
    return true;
}

bool NVEValida(const QString &NVE)
{
    return NVE.size() == 6 && NVE[0].isLetter() && NVE[1].isLetter() && TextoNumerico(QStringView(NVE).mid(2));
}
