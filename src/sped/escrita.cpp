#include "sped/escrita.h"

#include "base/ansi.h"
#include "base/paths.h"
#include "sped/registro.h"

#include <array>
#include <charconv>
#include <cmath>

namespace Sped {

namespace {

constexpr qsizetype cheio = 1 << 16; // characters kept before they go to the file

constexpr qint64 dez(int casas)
{
    qint64 p = 1;
    while (casas-- > 0) p *= 10;
    return p;
}

// The amount in units of its last decimal; halves go away from zero.
qint64 partes(Money valor, int casas)
{
    if (casas >= 4) return valor.parts() * dez(casas - 4);
    const qint64 passo = dez(4 - casas);
    return (valor.parts() + (valor.parts() < 0 ? -passo / 2 : passo / 2)) / passo;
}

// A number of such units as text.
class Algarismos
{
public:
    Algarismos(qint64 valor, int casas, bool virgula = true)
    {
        quint64 resto = valor < 0 ? -quint64(valor) : quint64(valor);
        for (int i = 0; resto != 0 || i <= casas; ++i, resto /= 10) {
            if (virgula && i == casas && casas > 0) *--m_inicio = u',';
            *--m_inicio = u'0' + resto % 10;
        }
        if (valor < 0) *--m_inicio = u'-';
    }
    operator QStringView() const { return {m_inicio, m_texto.data() + m_texto.size()}; }

private:
    std::array<char16_t, 40> m_texto;
    char16_t *m_inicio = m_texto.data() + m_texto.size();
};

QStringView apara(QStringView texto)
{
    while (!texto.isEmpty() && texto.front() <= u' ') texto = texto.sliced(1);
    while (!texto.isEmpty() && texto.back() <= u' ') texto.chop(1);
    return texto;
}

} // namespace

QString textoDe(Codigo c)
{
    const char letras[] = {char(c >> 24), char(c >> 16), char(c >> 8), char(c)};
    return QString::fromLatin1(letras, 4);
}

Escrita::Escrita(const QString &arquivo, QDate inicio, QDate fim, const Formato &formato, const ListaDeEventos &eventos)
    : DT_INI(inicio), DT_FIN(fim), m_formato(formato), m_eventos(eventos),
      m_inicio(inicio.year() * 10000 + inicio.month() * 100 + inicio.day()), m_arquivo(Paths::real(arquivo))
{
    if (!m_arquivo.open(QIODevice::WriteOnly)) throw EBrSPEDFiscalException(m_arquivo.errorString());
    m_texto.reserve(cheio + 4096);
}

// ---- Fields -------------------------------------------------------------------------------------------------------

void Escrita::texto(QStringView valor, int tamanho)
{
    m_texto += m_formato.delimitador;

    // A delimiter or a line break inside a value would make two fields or two lines of it.
    QString limpo;
    const auto estranho = [this](QChar c) { return c == m_formato.delimitador || c < u' '; };
    if (std::any_of(valor.begin(), valor.end(), estranho)) {
        for (QChar c : valor)
            if (c != m_formato.delimitador) limpo += c < u' ' ? QChar(u' ') : c;
        valor = limpo;
    }

    if (m_formato.trimString) valor = apara(valor);
    if (tamanho > 0 && valor.size() > tamanho) valor = valor.first(tamanho);
    for (qsizetype falta = tamanho - valor.size(); falta > 0; --falta) m_texto += u'0';
    m_texto += valor;
}

void Escrita::inteiro(qint64 valor, int tamanho) { texto(Algarismos(valor, 0), tamanho); }

void Escrita::data(QDate valor)
{
    if (!valor.isValid()) return vazio();
    int ano, mes, dia;
    valor.getDate(&ano, &mes, &dia);
    inteiro(dia * 1000000 + mes * 10000 + ano, 8);
}

void Escrita::quantia(Money valor, int casas, int tamanho, bool semZero)
{
    if (m_formato.casas >= 0) return mascara(valor, m_formato.casas);
    const qint64 algarismos = partes(valor, casas); // 12,50 becomes 1250
    if (semZero && algarismos == 0) return vazio();
    texto(Algarismos(algarismos, semZero ? 0 : casas, false), tamanho);
}

void Escrita::mascara(Money valor, int casas)
{
    m_texto += m_formato.delimitador;
    m_texto += Algarismos(partes(valor, casas), casas);
}

void Escrita::decimal(double valor, int casas)
{
    if (!(std::abs(valor) * double(dez(casas)) < 1e18)) // also what is no number
        throw EBrSPEDFiscalException(
            QStringLiteral("O registro %1 tem um valor que não pode ser gravado: %2").arg(codigo()).arg(valor));

    // Rounded as it reads, not as it is stored: 1.0000005 goes up with six decimals.
    std::array<char, 400> lido;
    const char *const fim = std::to_chars(lido.begin(), lido.end(), std::abs(valor), std::chars_format::fixed).ptr;
    const char *c = lido.begin();
    qint64 arredondado = 0;
    while (c != fim && *c != '.') arredondado = arredondado * 10 + (*c++ - '0');
    if (c != fim) ++c;
    for (int i = 0; i < casas; ++i) arredondado = arredondado * 10 + (c != fim ? *c++ - '0' : 0);
    if (c != fim && *c >= '5') ++arredondado;
    m_texto += m_formato.delimitador;
    m_texto += Algarismos(valor < 0 ? -arredondado : arredondado, casas);
}

QString Escrita::codigo() const { return textoDe(m_no->tipo.codigo); }

// ---- Lines --------------------------------------------------------------------------------------------------------

void Escrita::comeca(Codigo codigo)
{
    m_linha = m_texto.size();
    vazio();
    for (int bits = 24; bits >= 0; bits -= 8) m_texto += QChar(codigo >> bits & 0xff);
    cancelado = consumidor = false;
}

void Escrita::termina(Codigo codigo)
{
    const auto &muda = eventosDe(codigo).linha;
    if (!muda) return conta(codigo);
    QString linha = m_texto.sliced(m_linha);
    m_texto.truncate(m_linha);
    muda(linha);
    acrescenta(linha);
}

void Escrita::conta(Codigo codigo)
{
    vazio();
    m_texto += u"\r\n";
    ++m_contagem[codigo];
    if (m_texto.size() >= cheio) descarrega();
}

// A line from outside, without its last delimiter. It counts as what it says it is.
void Escrita::acrescenta(QStringView linha)
{
    linha = apara(linha);
    if (linha.isEmpty()) return;
    m_texto += linha;
    conta(codigoDe(linha.mid(1, 4).toLatin1().leftJustified(4)));
}

void Escrita::avisa(const std::function<void(QString &)> &evento)
{
    QString linha;
    if (evento) evento(linha);
    acrescenta(linha);
}

void Escrita::numerada(Codigo codigo, qint64 valor)
{
    comeca(codigo);
    inteiro(valor);
    termina(codigo);
}

void Escrita::descarrega()
{
    const QByteArray bytes = Ansi::encode(m_texto);
    if (m_arquivo.write(bytes) != bytes.size()) throw EBrSPEDFiscalException(m_arquivo.errorString());
    m_texto.resize(0);
}

// ---- The tree -----------------------------------------------------------------------------------------------------

void Escrita::registro(No &no)
{
    m_no = &no;
    no.confere(*this);
    comeca(no.tipo.codigo);
    no.linha(*this);
    termina(no.tipo.codigo);
    filhos(no);
}

void Escrita::avulso(No &no)
{
    avisa(eventosDe(no.tipo.codigo).antes);
    registro(no);
    avisa(eventosDe(no.tipo.codigo).depois);
}

const Eventos &Escrita::eventosDe(Codigo codigo) const
{
    static const Eventos nenhum;
    const auto eventos = m_eventos.find(codigo);
    return eventos == m_eventos.end() ? nenhum : eventos->second;
}

bool Escrita::entra(const No &no) const
{
    const auto &aceita = eventosDe(no.tipo.codigo).aceita;
    return no.existe(*this) && (!aceita || aceita(no.registro()));
}

// The registers under one, by code, each freed when it is written.
void Escrita::filhos(No &no)
{
    const auto porCodigo = [](const auto &a, const auto &b) { return a->tipo.codigo < b->tipo.codigo; };
    if (!std::is_sorted(no.filhos.begin(), no.filhos.end(), porCodigo))
        std::stable_sort(no.filhos.begin(), no.filhos.end(), porCodigo);

    auto filho = no.filhos.begin();
    const auto escreveAte = [&](Codigo ultimo) {
        Codigo anterior = 0;
        for (; filho != no.filhos.end() && (*filho)->tipo.codigo <= ultimo; filho->reset(), ++filho) {
            if (!entra(**filho)) continue;
            primeiro = (*filho)->tipo.codigo != anterior;
            anterior = (*filho)->tipo.codigo;
            registro(**filho);
        }
    };
    for (const auto &[codigo, eventos] : m_eventos) {
        if (eventos.pai != no.tipo.codigo) continue;
        escreveAte(codigo - 1);
        avisa(eventos.antes);
        escreveAte(codigo);
        avisa(eventos.depois);
    }
    escreveAte(~Codigo(0));
    no.filhos.clear();
}

void Escrita::parte(char bloco, No *raiz, bool fecha)
{
    // Children that come with the opening register make no movement by themselves, but for the taxpayer's own data.
    const bool temDados = raiz && std::any_of(raiz->filhos.begin(), raiz->filhos.end(), [&](const auto &no) {
                              return (bloco == '0' || !no->tipo.unico) && entra(*no);
                          });
    if ((temDados || fecha) && !m_abertos.contains(bloco)) {
        numerada(codigoDe(bloco, "001"), temDados ? imComDados : imSemDados);
        m_abertos.insert(bloco);
    }
    if (temDados) {
        m_no = raiz;
        raiz->confere(*this);
        filhos(*raiz);
    }
    if (fecha) {
        const Codigo fechamento = codigoDe(bloco, "990");
        avisa(eventosDe(fechamento).antes);
        int linhas = 1;
        for (const auto &[codigo, quantos] : m_contagem) linhas += quantos;
        numerada(fechamento, linhas);
        avisa(eventosDe(fechamento).depois);
        fechaContagem();
        m_gravados.insert(bloco);
    }
}

void Escrita::fechaContagem()
{
    for (const auto &[codigo, quantos] : m_contagem) m_linhas += quantos;
    m_totais.insert(m_totais.end(), m_contagem.begin(), m_contagem.end());
    m_contagem.clear();
}

void Escrita::encerra()
{
    const int totais = int(m_totais.size()) + 4; // with those of this block itself
    numerada(codigoDe("9001"), imComDados);
    fechaContagem();
    m_totais.insert(m_totais.end(), {{codigoDe("9900"), totais}, {codigoDe("9990"), 1}, {codigoDe("9999"), 1}});
    for (const auto &[codigo, quantos] : m_totais) {
        comeca(codigoDe("9900"));
        texto(textoDe(codigo));
        inteiro(quantos);
        conta(codigoDe("9900"));
    }
    numerada(codigoDe("9990"), totais + 3);
    numerada(codigoDe("9999"), m_linhas + totais + 2);
    descarrega();
    if (!m_arquivo.commit()) throw EBrSPEDFiscalException(m_arquivo.errorString());
}

} // namespace Sped
