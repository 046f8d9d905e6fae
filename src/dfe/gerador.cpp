#include "dfe/gerador.h"

#include "base/paths.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/excecao.h"

#include <QRegularExpression>
#include <QVarLengthArray>

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

// A text in the form of all others, without a copy where it has it already.
class Utf16
{
public:
    Utf16(QAnyStringView texto)
    {
        texto.visit([this](auto parte) {
            if constexpr (std::is_same_v<decltype(parte), QStringView>) {
                m_texto = parte;
            } else {
                const auto *inicio = reinterpret_cast<const uchar *>(parte.data()), *fim = inicio + parte.size();
                if (std::all_of(inicio, fim, [](uchar c) { return c < 128; })) {
                    m_espaco.resize(parte.size());
                    std::copy(inicio, fim, m_espaco.begin());
                } else {
                    for (const QChar c : parte.toString()) m_espaco.append(c.unicode());
                }
                m_texto = QStringView(m_espaco.constData(), m_espaco.size());
            }
        });
    }
    Utf16(const Utf16 &) = delete;
    operator QStringView() const { return m_texto; }
    const QStringView *operator->() const { return &m_texto; }

private:
    QStringView m_texto;
    QVarLengthArray<char16_t, 96> m_espaco;
};

// All parts in one step.
void juntar(QString &destino, std::initializer_list<QStringView> partes)
{
    qsizetype tamanho = destino.size();
    for (const QStringView parte : partes) tamanho += parte.size();
    const qsizetype inicio = destino.size();
    destino.resize(tamanho);
    QChar *para = destino.data() + inicio;
    for (const QStringView parte : partes) para = std::copy(parte.begin(), parte.end(), para);
}

int casasDecimais(TdfeTipoCampo tipo)
{
    switch (tipo) {
    case tcDe1: return 1;
    case tcDe2: return 2;
    case tcDe3: return 3;
    case tcDe4: return 4;
    case tcDe5: return 5;
    case tcDe6: return 6;
    case tcDe7: return 7;
    case tcDe8: return 8;
    case tcDe10: return 10;
    default: return 0;
    }
}

// What a value becomes between its tags. Numbers and dates are put together in place, text stays where it is.
class Conteudo
{
public:
    Conteudo(TdfeTipoCampo tipo, const ValorCampo &valor, int minimo, bool obrigatorio, const TGeradorOpcoes &opcoes);

    QStringView texto() const { return m_texto; }
    bool vazio() const { return m_vazio; }

private:
    void escreverTexto(const ValorCampo &valor);
    void escreverInteiro(const ValorCampo &valor);
    void escreverDecimal(const ValorCampo &valor, int casas, const TGeradorOpcoes &opcoes);
    void escreverData(const ValorCampo &valor, const char *formato);
    void digitos(qint64 numero, int largura = 1);
    void montado() { m_texto = QStringView(m_espaco.constData(), m_espaco.size()); }
    void completarComZeros(int minimo);

    QStringView m_texto;
    bool m_vazio = false;
    QVarLengthArray<char16_t, 64> m_espaco;
    QString m_guardado;
};

Conteudo::Conteudo(TdfeTipoCampo tipo, const ValorCampo &valor, int minimo, bool obrigatorio,
                   const TGeradorOpcoes &opcoes)
{
    switch (tipo) {
    case tcStr:
    case tcEsp:
    case tcStrOrig:
    case tcNumStr:
        escreverTexto(valor);
        if (tipo != tcStrOrig) m_texto = m_texto.trimmed();
        m_vazio = m_texto.isEmpty();
        if (tipo == tcNumStr) completarComZeros(minimo);
        break;
    case tcInt:
    case tcInt64:
        escreverInteiro(valor);
        m_vazio = m_texto == u"0" && !obrigatorio;
        completarComZeros(minimo);
        break;
    case tcDat: escreverData(valor, "y-m-d"); break;
    case tcDatHor: escreverData(valor, "y-m-dTh:n:s"); break;
    case tcHor: escreverData(valor, "h:n:s"); break;
    case tcDatCFe: escreverData(valor, "ymd"); break;
    case tcHorCFe: escreverData(valor, "hns"); break;
    case tcDatVcto: escreverData(valor, "d/m/y"); break;
    case tcDatHorCFe: escreverData(valor, "ymdhns"); break;
    case tcBoolStr:
        m_texto = valor.texto() == u"true" || valor.texto() == u"1" ? QStringView(u"true") : QStringView(u"false");
        break;
    default:
        escreverDecimal(valor, casasDecimais(tipo), opcoes);
        m_vazio = m_vazio && !obrigatorio;
        completarComZeros(minimo);
    }
}

void Conteudo::escreverTexto(const ValorCampo &valor)
{
    if (const auto *texto = std::get_if<QStringView>(&valor.valor())) m_texto = *texto;
    else m_texto = m_guardado = valor.texto();
}

void Conteudo::escreverInteiro(const ValorCampo &valor)
{
    const auto *inteiro = std::get_if<qint64>(&valor.valor());
    digitos(inteiro ? *inteiro : valor.texto().toLongLong()); // 0 for what is no number
    montado();
}

// Leaves in m_vazio whether the number is zero.
void Conteudo::escreverDecimal(const ValorCampo &valor, int casas, const TGeradorOpcoes &opcoes)
{
    const auto *real = std::get_if<double>(&valor.valor());
    const auto *exata = std::get_if<Money>(&valor.valor());
    if (real && casas > 4) { // finer than money
        const bool inteiro = opcoes.SuprimirDecimais && *real == std::floor(*real);
        m_guardado = QString::number(*real, 'f', inteiro ? 0 : casas).replace(u'.', opcoes.DecimalChar);
        m_texto = m_guardado;
        m_vazio = *real == 0;
        return;
    }
    const std::optional<Money> quantia = exata  ? *exata
                                         : real ? Money::fromDouble(*real)
                                                : Money::fromPlain(QString(valor.texto()).replace(u',', u'.'));
    m_vazio = real ? *real == 0 : !quantia || quantia->isZero();
    if (!quantia) {
        m_texto = u"0.00";
        return;
    }

    const int exatas = std::min(casas, 4);
    const qint64 partes = quantia->rounded(exatas).parts();
    if (partes < 0) m_espaco.append(u'-');
    digitos(std::abs(partes) / Money::unit);
    if (!opcoes.SuprimirDecimais || quantia->parts() % Money::unit != 0) {
        m_espaco.append(opcoes.DecimalChar.unicode());
        digitos(std::abs(partes) % Money::unit, 4);
        m_espaco.resize(m_espaco.size() - (4 - exatas));
        for (int casa = 4; casa < casas; ++casa) m_espaco.append(u'0');
    }
    montado();
}

void Conteudo::escreverData(const ValorCampo &valor, const char *formato)
{
    const auto *momento = std::get_if<QDateTime>(&valor.valor());
    if (!momento && !std::holds_alternative<std::monostate>(valor.valor()))
        throw EBrDFeException(u'"' + valor.texto() + QStringLiteral("\" não é uma data."));
    const bool semData = !momento || !momento->isValid();
    const QDate data = semData ? QDate(1899, 12, 30) : momento->date();
    const QTime hora = semData ? QTime(0, 0) : momento->time();
    bool comData = false;
    for (const char *parte = formato; *parte; ++parte) {
        switch (*parte) {
        case 'y':
            digitos(data.year(), 4);
            comData = true;
            break;
        case 'm': digitos(data.month(), 2); break;
        case 'd': digitos(data.day(), 2); break;
        case 'h': digitos(hora.hour(), 2); break;
        case 'n': digitos(hora.minute(), 2); break;
        case 's': digitos(hora.second(), 2); break;
        default: m_espaco.append(char16_t(*parte));
        }
    }
    montado();
    m_vazio = comData ? data == QDate(1899, 12, 30) : hora.msecsSinceStartOfDay() < 1000;
}

void Conteudo::digitos(qint64 numero, int largura)
{
    char texto[24];
    const auto fim = std::to_chars(texto, texto + sizeof texto, numero).ptr;
    for (qsizetype falta = largura - (fim - texto); falta > 0; --falta) m_espaco.append(u'0');
    for (const char *c = texto; c != fim; ++c) m_espaco.append(char16_t(*c));
}

void Conteudo::completarComZeros(int minimo)
{
    const qsizetype falta = minimo - m_texto.size();
    if (falta <= 0) return;
    QVarLengthArray<char16_t, 64> completo;
    for (qsizetype i = 0; i < falta; ++i) completo.append(u'0');
    for (const QChar c : m_texto) completo.append(c.unicode());
    m_espaco = completo;
    montado();
}

} // namespace

QString ValorCampo::texto() const
{
    struct
    {
        QString operator()(std::monostate) { return {}; }
        QString operator()(QStringView texto) { return texto.toString(); }
        QString operator()(qint64 numero) { return QString::number(numero); }
        QString operator()(double numero) { return QString::number(numero, 'g', 15); }
        QString operator()(Money quantia) { return quantia.toShortest(); }
        QString operator()(const QDateTime &momento)
        {
            return momento.toString(momento.time() == QTime(0, 0) ? u"dd/MM/yyyy" : u"dd/MM/yyyy HH:mm:ss");
        }
        QString operator()(bool valor) { return valor ? QStringLiteral("true") : QStringLiteral("false"); }
    } emTexto;
    return std::visit(emTexto, m_valor);
}

// ---- Groups -------------------------------------------------------------------------------------------------------

void TGerador::limpar()
{
    ArquivoFormatoXML.resize(0);
    ArquivoFormatoTXT.clear();
    LayoutArquivoTXT.clear();
    ListaDeAlertas.clear();
    m_abertas.clear();
    m_tagsAbertas.resize(0);
    FNivelIdentacao = 0;
}

void TGerador::wGrupo(QAnyStringView TAG, QAnyStringView ID, bool Identar)
{
    const Utf16 tag(TAG);
    if (tag->startsWith(u'/')) fechar(tag->sliced(1), ID, Identar);
    else abrir(tag, ID, Identar);
}

void TGerador::abrir(QStringView tag, QAnyStringView ID, bool Identar)
{
    if (!LayoutArquivoTXT.isEmpty()) {
        gtNivel(ID);
        const QString texto = tag.toString();
        if (texto.contains(u"=\"") || texto.contains(u"= \""))
            gtCampo(texto.section(u' ', 1).section(u'=', 0, 0), texto.section(u'"', 1, 1));
    }
    m_abertas.push_back({m_tagsAbertas.size(), TagNaLista(tag, FIgnorarTagNivel)});
    m_tagsAbertas += tag;
    if (!Opcoes.SomenteValidar) {
        inicioDaLinha();
        juntar(ArquivoFormatoXML, {u"<", Prefixo, tag, u">"});
        fimDaLinha();
    }
    if (Identar) ++FNivelIdentacao;
}

void TGerador::fechar(QStringView nome, QAnyStringView ID, bool Identar)
{
    if (!LayoutArquivoTXT.isEmpty()) gtNivel(ID);
    if (Identar) --FNivelIdentacao;
    if (!Opcoes.SomenteValidar) {
        inicioDaLinha();
        juntar(ArquivoFormatoXML, {u"</", Prefixo, nome, u">"});
        fimDaLinha();
    }
    if (m_abertas.empty() || nomeDaUltima() != nome) return; // opened before the text was cleared
    m_tagsAbertas.truncate(m_abertas.back().inicio);
    m_abertas.pop_back();
}

QStringView TGerador::nomeDaUltima() const
{
    if (m_abertas.empty()) return {};
    const QStringView tag = QStringView(m_tagsAbertas).sliced(m_abertas.back().inicio);
    const qsizetype atributos = tag.indexOf(u' ');
    return atributos < 0 ? tag : tag.first(atributos);
}

TGerador::Grupo::Grupo(TGerador &gerador, QAnyStringView TAG, QAnyStringView ID) : m_gerador(gerador)
{
    gerador.wGrupo(TAG, ID);
}

TGerador::Grupo::~Grupo()
{
    const QStringView nome = m_gerador.nomeDaUltima();
    m_gerador.fechar(nome, {}, true);
}

void TGerador::inicioDaLinha()
{
    if (Opcoes.IdentarXML) ArquivoFormatoXML += QString(std::max(0, FNivelIdentacao * Opcoes.TamanhoIdentacao), u' ');
}

void TGerador::fimDaLinha()
{
    if (Opcoes.IdentarXML) ArquivoFormatoXML += u"\r\n";
}

// ---- Fields -------------------------------------------------------------------------------------------------------

void TGerador::wCampo(TdfeTipoCampo Tipo, QAnyStringView ID, QAnyStringView TAG, int min, int max, int ocorrencias,
                      const ValorCampo &valor, QAnyStringView Descricao, bool ParseTextoXML, QAnyStringView Atributo)
{
    if (ocorrencias < 0) return;
    if (casasDecimais(Tipo) > 0 && !Opcoes.SuprimirDecimais) ++min, ++max; // the lengths leave the point out
    const Conteudo conteudo(Tipo, valor, min, ocorrencias == 1, Opcoes);
    const qsizetype tamanho = conteudo.texto().size();
    const auto soSinais = [&] { // that the document can't have
        QString limpo;
        if (TextoLimpoParaXML(conteudo.texto())) return false;
        AcrescentarTextoXML(limpo, conteudo.texto(), Opcoes.RetirarEspacos, Opcoes.RetirarAcentos);
        return limpo.trimmed().isEmpty();
    };
    const bool vazio = conteudo.vazio() || (ocorrencias == 0 && ParseTextoXML && soSinais());

    if (Tipo == tcEsp && !TextoNumerico(conteudo.texto()))
        wAlerta(ID, TAG, Descricao, QStringLiteral("Conteúdo inválido"));
    const auto comValor = [&](const QString &alerta) { return vazio ? alerta : alerta + u" [" + valor.texto() + u']'; };
    if (tamanho > max) wAlerta(ID, TAG, Descricao, comValor(QStringLiteral("Tamanho maior que o máximo permitido")));
    else if (ocorrencias == 1 && vazio && min > 0)
        wAlerta(ID, TAG, Descricao, QStringLiteral("Nenhum valor informado"));
    else if (tamanho > 0 && tamanho < min)
        wAlerta(ID, TAG, Descricao, comValor(QStringLiteral("Tamanho menor que o mínimo permitido")));

    if (!LayoutArquivoTXT.isEmpty()) gtCampo(TAG, vazio ? QStringView() : conteudo.texto());
    if (!Opcoes.SomenteValidar && (!vazio || ocorrencias == 1))
        escrever(TAG, vazio ? QStringView() : conteudo.texto(), ParseTextoXML, Atributo);
}

void TGerador::escrever(QAnyStringView TAG, QStringView conteudo, bool ParseTextoXML, QAnyStringView Atributo)
{
    const Utf16 tag(TAG), atributo(Atributo);
    const QStringView separador = atributo->isEmpty() ? QStringView() : QStringView(u" ");
    QString &xml = ArquivoFormatoXML;
    inicioDaLinha();
    if (conteudo.isEmpty() && Opcoes.TagVaziaNoFormatoResumido) {
        juntar(xml, {u"<", Prefixo, tag, separador, atributo, u"/>"});
    } else if (!ParseTextoXML || TextoLimpoParaXML(conteudo)) {
        juntar(xml, {u"<", Prefixo, tag, separador, atributo, u">", conteudo, u"</", Prefixo, tag, u">"});
    } else {
        juntar(xml, {u"<", Prefixo, tag, separador, atributo, u">"});
        AcrescentarTextoXML(xml, conteudo, Opcoes.RetirarEspacos, Opcoes.RetirarAcentos, true, Opcoes.QuebraLinha);
        juntar(xml, {u"</", Prefixo, tag, u">"});
    }
    fimDaLinha();
}

void TGerador::wCampoCNPJCPF(QAnyStringView ID1, QAnyStringView ID2, const QString &CNPJCPF, bool obrigatorio,
                             bool PreencheZeros)
{
    const auto invalido = QStringLiteral("Conteúdo inválido");
    QString numero = SoNumeros(CNPJCPF);
    if (numero.size() >= 1 && numero.size() <= 11) {
        if (PreencheZeros) numero = numero.rightJustified(11, u'0');
        wCampo(tcStr, ID2, "CPF", 0, 11, obrigatorio, numero);
        if (!CPFValido(numero)) wAlerta(ID2, "CPF", "CPF", invalido);
    } else {
        if (PreencheZeros && (obrigatorio || !numero.isEmpty())) numero = numero.rightJustified(14, u'0', true);
        wCampo(tcStr, ID1, "CNPJ", 0, 14, obrigatorio, numero);
        if (!numero.isEmpty() && !CNPJValido(numero)) wAlerta(ID1, "CNPJ", "CNPJ", invalido);
    }
    if (!numero.isEmpty() && numero.size() != 11 && numero.size() != 14)
        wAlerta(ID1.toString() + u'-' + ID2.toString(), "CNPJ-CPF", "CNPJ/CPF", invalido);
}

void TGerador::wCampoCNPJ(QAnyStringView ID, const QString &CNPJ, int cPais, bool obrigatorio)
{
    documento(ID, "CNPJ", "CNPJ(MF)", CNPJ, 14, cPais, obrigatorio, CNPJValido);
}

void TGerador::wCampoCPF(QAnyStringView ID, const QString &CPF, int cPais, bool obrigatorio)
{
    documento(ID, "CPF", "CPF", CPF, 11, cPais, obrigatorio, CPFValido);
}

void TGerador::documento(QAnyStringView ID, QAnyStringView TAG, QAnyStringView Descricao, const QString &numero,
                         int digitos, int cPais, bool obrigatorio, bool (*valido)(const QString &))
{
    if (cPais != 1058) { // abroad
        wCampo(tcStr, ID, TAG, 0, 0, 1, "");
        return;
    }
    const QString limpo = SoNumeros(numero);
    wCampo(tcEsp, ID, TAG, digitos, digitos, obrigatorio, limpo, Descricao);
    if (!valido(limpo)) wAlerta(ID, TAG, Descricao, QStringLiteral("Conteúdo inválido"));
}

void TGerador::wAlerta(QAnyStringView ID, QAnyStringView TAG, QAnyStringView Descricao, const QString &Alerta)
{
    if (Alerta.trimmed().isEmpty()) return;
    QString nivel;
    for (size_t i = 0; i < m_abertas.size(); ++i) {
        const qsizetype inicio = m_abertas[i].inicio;
        const qsizetype fim = i + 1 < m_abertas.size() ? m_abertas[i + 1].inicio : m_tagsAbertas.size();
        if (!m_abertas[i].ignorada) nivel += u'<' + m_tagsAbertas.mid(inicio, fim - inicio) + u'>';
    }
    ListaDeAlertas << QString(Opcoes.FormatoAlerta)
                          .replace(QStringLiteral("%TAGNIVEL%"), nivel)
                          .replace(QStringLiteral("%TAG%"), TAG.toString())
                          .replace(QStringLiteral("%ID%"), ID.toString())
                          .replace(QStringLiteral("%MSG%"), Alerta)
                          .replace(QStringLiteral("%DESCRICAO%"), Descricao.toString().trimmed());
}

void TGerador::wTexto(QAnyStringView Texto) { juntar(ArquivoFormatoXML, {Utf16(Texto)}); }

bool TGerador::SalvarArquivo(const QString &CaminhoArquivo, TdfeFormatoGravacao FormatoGravacao)
{
    const QString &texto = FormatoGravacao == TdfeFormatoGravacao::fgXML ? ArquivoFormatoXML : ArquivoFormatoTXT;
    Paths::writeWhole(Paths::real(CaminhoArquivo), texto.toUtf8() + "\r\n");
    return true;
}

// ---- The companion flat text --------------------------------------------------------------------------------------

void TGerador::gtNivel(QAnyStringView ID)
{
    if (LayoutArquivoTXT.isEmpty()) return;
    IDNivel = ID.toString().toUpper();
    if (IDNivel.isEmpty()) return;
    for (const QString &registro : std::as_const(LayoutArquivoTXT))
        if (registro.toUpper().contains(u'<' + IDNivel + u'>')) ArquivoFormatoTXT += registro + u'\r';
}

void TGerador::gtCampo(QAnyStringView Tag, QStringView ConteudoProcessado)
{
    if (LayoutArquivoTXT.isEmpty()) return;
    const QString campo = u'|' + Tag.toString().trimmed().toUpper() + u'\u00a8';
    QStringList registros = ArquivoFormatoTXT.split(u'\r');
    for (QString &registro : registros) {
        if (!registro.contains(u'<' + IDNivel + u'>')) continue;
        if (const qsizetype onde = registro.toUpper().indexOf(campo); onde >= 0)
            registro.replace(onde, campo.size(), u'|' + ConteudoProcessado.toString());
    }
    ArquivoFormatoTXT = registros.join(u'\r');
}

void TGerador::gtAjustarRegistros(const QString &ID)
{
    if (LayoutArquivoTXT.isEmpty()) return;
    static const QRegularExpression campo(QStringLiteral("\\|[^|\u00a8]*\u00a8"));
    QStringList prontos;
    for (QString registro : ArquivoFormatoTXT.split(u'\r', Qt::SkipEmptyParts)) {
        if (LayoutArquivoTXT.contains(registro) && registro.contains(u'\u00a8')) continue; // nothing was filled in
        if (const qsizetype onde = registro.indexOf(u"^ID^"); onde > 0) registro.replace(onde, 4, ID);
        registro.replace(campo, QStringLiteral("|"));
        if (const qsizetype marca = registro.indexOf(u'>'); marca >= 0) {
            registro = registro.mid(marca + 1).trimmed();
            const QString nome = registro.section(u'|', 0, 0);
            if (nome.startsWith(u"NOTA FISCAL", Qt::CaseInsensitive) && !nome.back().isDigit())
                registro[nome.size() - 1] = nome.back().toLower();
        }
        prontos << registro;
    }
    ArquivoFormatoTXT = prontos.join(u"\r\n");
}
