#include "base/rotinas.h"

#include "base/ansi.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/validator.h"

#include <QCryptographicHash>

#include <initializer_list>
#include <stdexcept>

namespace {

int digitAt(const QString &text, int index) { return text[index].unicode() - u'0'; }

} // namespace

bool TemLetras(QStringView texto)
{
    return std::ranges::any_of(texto, [](QChar c) { return c.isLetter(); });
}

QString SoNumeros(QStringView texto)
{
    QString digitos(texto.size(), Qt::Uninitialized);
    QChar *fim = digitos.data();
    for (QChar c : texto)
        if (c >= u'0' && c <= u'9') *fim++ = c;
    digitos.truncate(fim - digitos.constData());
    return digitos;
}

bool ValidaCpf(const QString &texto, QString &mensagem)
{
    mensagem.clear();
    const QString digitos = SoNumeros(texto);
    const bool recusado = digitos == u"00000000000" || digitos == u"11111111111";
    if (!recusado && digitos.size() != 11) {
        mensagem = QStringLiteral("Dígitos insuficientes");
        return false;
    }
    if (!recusado && Validator::endsInCheckDigits(digitos, 11)) return true;
    mensagem = QStringLiteral("CPF inválido");
    return false;
}

bool ValidaCnpj(const QString &digitos, QString &mensagem)
{
    mensagem.clear();
    if (digitos.size() != 14) {
        mensagem = QStringLiteral("Dígitos insuficientes");
        return false;
    }
    if (Validator::endsInCheckDigits(digitos, 9)) return true;
    mensagem = QStringLiteral("CNPJ inválido");
    return false;
}

bool ValidaCei(const QString &digitos, QString &mensagem)
{
    mensagem.clear();
    if (digitos.size() != 12) {
        mensagem = QStringLiteral("Dígitos insuficientes");
        return false;
    }
    int soma = 0, i = 0;
    for (int peso : {7, 4, 1, 8, 5, 2, 1, 6, 3, 7, 4}) soma += digitAt(digitos, i++) * peso;
    if ((10 - (soma / 10 + soma % 10) % 10) % 10 == digitAt(digitos, 11)) return true;
    mensagem = QStringLiteral("CEI inválido");
    return false;
}

bool ValidaDocumento(const QString &texto, QChar &tipo, QString &mensagem)
{
    const QString digitos = SoNumeros(texto);
    if (TemLetras(texto)) {
        mensagem = QStringLiteral("CPF ou CNPJ com letras não é aceito.");
        return false;
    }
    switch (digitos.size()) {
    case 14: tipo = u'J'; return ValidaCnpj(digitos, mensagem);
    case 12: tipo = u'C'; return ValidaCei(digitos, mensagem);
    case 11: tipo = u'F'; return ValidaCpf(digitos, mensagem);
    default: mensagem = QStringLiteral("Dígitos insuficientes"); return false;
    }
}

QString FormataDocumento(const QString &d, QChar tipo)
{
    if (tipo == u'J')
        return d.mid(0, 2) + u'.' + d.mid(2, 3) + u'.' + d.mid(5, 3) + u'/' + d.mid(8, 4) + u'-' + d.mid(12, 2);
    if (tipo == u'C') return d.mid(0, 2) + u'.' + d.mid(2, 3) + u'.' + d.mid(5, 5) + u'/' + d.mid(10, 2);
    if (tipo == u'F') return d.mid(0, 3) + u'.' + d.mid(3, 3) + u'.' + d.mid(6, 3) + u'-' + d.mid(9, 2);
    return d;
}

QString FormataCpfCnpj(const QString &texto)
{
    const QString digitos = SoNumeros(texto);
    return FormataDocumento(digitos, digitos.size() == 14 ? u'J' : digitos.size() == 11 ? u'F' : u' ');
}

QString MascaraCpfCnpj(const QString &texto)
{
    const auto quantos = SoNumeros(texto).size();
    return quantos == 11   ? QStringLiteral("999\\.999\\.999\\-99;0")
           : quantos == 14 ? QStringLiteral("99\\.999\\.999\\/9999\\-99;0")
                           : QString();
}

QString AplicaMascaraCpfCnpj(const QString &texto)
{
    return MascaraCpfCnpj(texto).isEmpty() ? texto : FormataCpfCnpj(texto);
}

// The field may also hold an extension, or a second number.
QString FormataTelefone(const QString &texto)
{
    const QString numero = texto.trimmed();
    const auto fim = numero.size() - 4;
    if ((fim != 6 && fim != 7) || SoNumeros(numero) != numero || numero.startsWith(u'0')) return numero;
    return u'(' + numero.left(2) + u')' + numero.mid(2, fim - 2) + u'-' + numero.mid(fim);
}

bool TelefoneValido(const QString &texto)
{
    const auto quantos = SoNumeros(texto).size();
    return quantos == 0 || quantos > 9;
}

QString FormataCep(const QString &texto)
{
    const QString cep = SoNumeros(texto);
    return cep.size() == 8 ? cep.left(2) + u'.' + cep.mid(2, 3) + u'-' + cep.mid(5) : texto;
}

bool CepValido(const QString &texto)
{
    const auto quantos = SoNumeros(texto).size();
    return quantos == 0 || quantos == 8;
}

bool ValidaPlaca(const QString &) { return true; }

QString Modulo10(const QString &digitos)
{
    int soma = 0, peso = 2;
    for (int i = int(digitos.size()) - 1; i >= 0; --i, peso = 3 - peso) {
        const int produto = digitAt(digitos, i) * peso;
        soma += produto / 10 + produto % 10;
    }
    return QString::number((10 - soma % 10) % 10);
}

QString Modulo11(const QString &digitos, int base, bool resto)
{
    const int soma = Validator::weightedSum(digitos, base);
    return QString::number(resto ? soma % 11 : Validator::elevenDigit(soma));
}

QString FatorVencimento(QDate data) { return QString::number(QDate(1997, 10, 7).daysTo(data)); }

QString FormataValor(const QString &texto) { return Money::fromText(texto).value_or(Money()).toText(); }
QString ValorParaSQL(Money valor) { return valor.toShortest(); }
QString DataSQL(QDate data) { return u'\'' + data.toString(QStringLiteral("dd.MM.yyyy")) + u'\''; }

QString DataInvertidaParaDataBr(const QString &d) { return d.mid(6, 2) + u'/' + d.mid(4, 2) + u'/' + d.mid(0, 4); }

QString DiaDaSemana(const QString &texto)
{
    static const QString dias[] = {QStringLiteral("Segunda-feira"), QStringLiteral("Terça-feira"),
                                   QStringLiteral("Quarta-feira"),  QStringLiteral("Quinta-feira"),
                                   QStringLiteral("Sexta-feira"),   QStringLiteral("Sábado"),
                                   QStringLiteral("Domingo")};
    const QDate data = TextoParaData(texto);
    if (!data.isValid())
        throw std::invalid_argument(QStringLiteral("'%1' não é uma data válida").arg(texto).toStdString());
    return dias[data.dayOfWeek() - 1];
}

QString FormataNumeroCtrc(const QString &digitos) { return digitos.mid(0, 3) + u'.' + digitos.mid(3, 3); }
QString FormataCfop(const QString &digitos) { return digitos.mid(0, 1) + u'.' + digitos.mid(1, 3); }

QString TiraZerosEsquerda(const QString &texto)
{
    qsizetype i = 0;
    while (i < texto.size() && texto[i] == u'0') ++i;
    return texto.mid(i);
}

namespace {

// Three digits in words: "Duzentos e Trinta e Quatro".
QString centenaPorExtenso(int valor)
{
    static const char *const centenas[] = {"",           "Cento",      "Duzentos",   "Trezentos",  "Quatrocentos",
                                           "Quinhentos", "Seiscentos", "Setecentos", "Oitocentos", "Novecentos"};
    static const char *const dezenas[] = {"",          "Dez",      "Vinte",   "Trinta",  "Quarenta",
                                          "Cinquenta", "Sessenta", "Setenta", "Oitenta", "Noventa"};
    static const char *const unidades[] = {
        "", "Um",   "Dois", "Três",  "Quatro",   "Cinco",  "Seis",      "Sete",      "Oito",    "Nove",
        "", "Onze", "Doze", "Treze", "Quatorze", "Quinze", "Dezesseis", "Dezessete", "Dezoito", "Dezenove"};
    if (valor == 100) return QStringLiteral("cem");
    const int resto = valor % 100;
    const bool umaPalavra = resto > 10 && resto < 20;
    QStringList palavras = {QString::fromUtf8(centenas[valor / 100]),
                            umaPalavra ? QString() : QString::fromUtf8(dezenas[resto / 10]),
                            QString::fromUtf8(unidades[umaPalavra ? resto : resto % 10])};
    palavras.removeAll(QString());
    return palavras.join(u" e ");
}

} // namespace

QString ValorPorExtenso(Money valor)
{
    const qint64 centavosTotais = valor.cents();
    if (centavosTotais < 0 || centavosTotais > 99'999'999'999) {
        Message::plain(QStringLiteral("O valor está fora do intervalo permitido. "
                                      "O número deve ser maior ou igual a zero e menor que 999.999.999,99."
                                      " Se não for corrigido, o número não será escrito por extenso."));
        return {};
    }
    if (centavosTotais == 0) return {};

    const int centavos = int(centavosTotais % 100);
    const int unidades = int(centavosTotais / 100 % 1000);
    const int milhoes = int(centavosTotais / 100'000'000);
    const QString milhar = centenaPorExtenso(int(centavosTotais / 100'000 % 1000));

    QString texto;
    if (milhoes > 0) {
        texto = centenaPorExtenso(milhoes) + (milhoes == 1 ? QStringLiteral(" Milhão") : QStringLiteral(" Milhões"));
        texto += milhar.isEmpty() && unidades == 0 ? QStringLiteral(" de Reais") : QStringLiteral(", ");
    }
    texto += milhar;
    if (!milhar.isEmpty()) texto += unidades != 0 ? QStringLiteral(" Mil, ") : QStringLiteral(" Mil Reais");
    texto += centenaPorExtenso(unidades);
    if (centavosTotais / 100 == 1) texto += QStringLiteral(" Real");
    else if (unidades != 0) texto += QStringLiteral(" Reais");

    if (centavos == 0) return texto + u'.';
    if (!texto.isEmpty()) texto += QStringLiteral(", e ");
    return texto + centenaPorExtenso(centavos)
           + (centavos == 1 ? QStringLiteral(" Centavo") : QStringLiteral(" Centavos"));
}

QString DataParaTexto(QDate data) { return data.toString(QStringLiteral("dd/MM/yyyy")); }

QDate TextoParaData(const QString &texto)
{
    const QStringList partes = texto.trimmed().split(u'/');
    if (partes.size() != 3 || (partes[2].size() != 2 && partes[2].size() != 4)) return {};
    int ano = partes[2].toInt();
    if (partes[2].size() == 2) { // nothing is due in more than thirty years, but drivers were born sixty years ago
        const int hoje = Clock::today().year();
        ano += hoje / 100 * 100;
        if (ano > hoje + 30) ano -= 100;
    }
    return QDate(ano, partes[1].toInt(), partes[0].toInt());
}

QString TrocaCaractere(const QString &texto, QChar caractere, const QString &por)
{
    return QString(texto).replace(caractere, por);
}

QString TiraCaractere(const QString &texto, QChar caractere) { return QString(texto).remove(caractere); }

QString TiraAcentos(const QString &texto)
{
    static const QStringView com = u"àâêôûãõáéíóúçüÀÂÊÔÛÃÕÁÉÍÓÚÇÜºª";
    static const QStringView sem = u"aaeouaoaeioucuAAEOUAOAEIOUCUoa";
    QString plano = texto;
    for (QChar &c : plano)
        if (const auto i = com.indexOf(c); i >= 0) c = sem[i];
    return plano;
}

QString AjustaTexto(const QString &texto, int largura, bool esquerda, QChar preenche)
{
    static const QStringView com = u"ÀÁÂÃÄÇÈÉÊËÌÍÎÏÑÒÓÔÕÖÙÚÛÜ";
    static const QStringView sem = u"AAAAACEEEEIIIINOOOOOUUUU";
    const auto simples = [](QChar c) { return c > u' ' && c <= u'~' && c != u'?'; };
    const auto letraOuDigito = [](QChar c) { return c < u'\x80' && c.isLetterOrNumber(); };

    if (preenche != u'*' && !letraOuDigito(preenche)) preenche = u' ';

    QString campo;
    for (QChar c : texto) {
        if (c > u'Z') c = c.toUpper(); // one character stays one: ß has no capital
        const auto i = c < u'\x80' ? -1 : com.indexOf(c);
        campo += i >= 0 ? sem[i] : simples(c) ? c : QChar(u' ');
    }
    campo = esquerda ? campo.left(largura).leftJustified(largura, preenche)
                     : campo.right(largura).rightJustified(largura, preenche);
    return campo.toUpper();
}

QString JuntaTextos(QStringList partes, const QString &entre)
{
    partes.removeIf([](const QString &parte) { return parte.trimmed().isEmpty(); });
    return partes.join(entre);
}

QString NomeProprio(const QString &texto)
{
    static const QStringList particulas = {QStringLiteral("da "), QStringLiteral("das"), QStringLiteral("de "),
                                           QStringLiteral("do "), QStringLiteral("dos"), QStringLiteral("e/o")};
    QString nome = texto;
    if (!nome.isEmpty()) nome[0] = nome[0].toUpper();
    for (qsizetype i = 0; i + 1 < nome.size(); ++i) {
        if (nome[i] != u' ') continue;
        const QString seguinte = nome.mid(i + 1, 3);
        if (!particulas.contains(seguinte) && seguinte.mid(1, 1) != u" ") nome[i + 1] = nome[i + 1].toUpper();
    }
    return nome;
}

QString TextoEntre(const QString &texto, const QString &inicio, const QString &fim)
{
    const auto de = texto.indexOf(inicio), ate = texto.indexOf(fim);
    if (de < 0 || ate < de + inicio.size()) return {};
    return texto.mid(de + inicio.size(), ate - de - inicio.size());
}

QString MD5Texto(const QString &texto)
{
    const QByteArray resumo = QCryptographicHash::hash(Ansi::encode(texto), QCryptographicHash::Md5);
    return QString::fromLatin1(resumo.toHex()).toUpper();
}

namespace {

struct Tecla
{
    int codigo;
    const char16_t *nome;
};

constexpr Tecla teclas[] = {{1, u"BOTAO ESQUERDO DO MOUSE"},
                            {2, u"BOTAO DIREITO DO MOUSE"},
                            {8, u"BACK SPACE"},
                            {9, u"TAB"},
                            {13, u"ENTER"},
                            {16, u"SHIFT"},
                            {17, u"CTRL"},
                            {18, u"ALT"},
                            {19, u"PAUSE"},
                            {20, u"CAPS LOCK"},
                            {27, u"ESC"},
                            {32, u"ESPAÇO"},
                            {33, u"PAGE UP"},
                            {34, u"PAGE DOWN"},
                            {35, u"END"},
                            {36, u"HOME"},
                            {37, u"SETA PARA ESQUERDA"},
                            {38, u"SETA PARA CIMA"},
                            {39, u"SETA PARA DIREITA"},
                            {40, u"SETA PARA BAIXO"},
                            {44, u"PRINT SCREEN"},
                            {45, u"INSERT"},
                            {46, u"DELETE"},
                            {91, u"TECLA WINDOWS"},
                            {92, u"TECLA WINDOWS"}};

} // namespace

QString NomeTecla(int codigo)
{
    if (codigo >= 112 && codigo <= 123) return u'F' + QString::number(codigo - 111);
    for (const Tecla &tecla : teclas)
        if (tecla.codigo == codigo) return QString::fromUtf16(tecla.nome);
    return {};
}

int CodigoTecla(const QString &nome)
{
    for (const Tecla &tecla : teclas)
        if (nome == QStringView(tecla.nome)) return tecla.codigo;
    for (int codigo = 112; codigo <= 123; ++codigo)
        if (nome == NomeTecla(codigo)) return codigo;
    return 0;
}

ChaveAcesso DesmembraChaveAcesso(const QString &c)
{
    return {c.mid(0, 2),  c.mid(2, 4),  c.mid(6, 14), c.mid(20, 2),
            c.mid(22, 3), c.mid(25, 9), c.mid(34, 1), c.mid(35, 9)};
}

QString AnoDaChaveAcesso(const QString &chave, QDate data)
{
    if (chave.isEmpty()) return QString::number(data.year());
    const int hoje = Clock::today().year();
    int ano = hoje / 100 * 100 + chave.mid(2, 2).toInt();
    if (ano >= hoje + 50) ano -= 100;
    else if (ano < hoje - 50) ano += 100;
    return QString::number(ano);
}
