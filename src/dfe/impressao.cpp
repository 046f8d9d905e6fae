#include "dfe/impressao.h"

#include "base/paths.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/excecao.h"

#include <QFile>

#include <cmath>

namespace {

QString comSeparador(const QString &pasta)
{
    return pasta.isEmpty() || pasta.endsWith(u'/') ? pasta : QString(pasta + u'/');
}
QString limpo(const QString &caminho) { return caminho.trimmed().replace(u'\\', u'/'); }

// ",0.00": a comma groups the thousands, the digits after the point are the decimals. It is also what none stands for.
QString comMascara(double valor, const QString &mascara)
{
    if (mascara.isEmpty()) return comMascara(valor, QStringLiteral(",0.00"));
    const qsizetype ponto = mascara.indexOf(u'.');
    QString texto = QString::number(valor, 'f', ponto < 0 ? 0 : int(mascara.size() - ponto - 1)).replace(u'.', u',');
    const qsizetype virgula = texto.indexOf(u',');
    if (mascara.left(ponto).contains(u','))
        for (qsizetype i = (virgula < 0 ? texto.size() : virgula) - 3; i > (valor < 0); i -= 3) texto.insert(i, u'.');
    return texto;
}

QString mascaraDe(int casas) { return casas == 0 ? QStringLiteral("0") : QString(u",0." + QString(casas, u'0')); }

} // namespace

QString TBrDFeReport::PathPDF() const
{
    const QString pasta = comSeparador(Paths::real(m_pasta.isEmpty() ? QStringLiteral("pdf") : m_pasta));
    return UsaSeparadorPathPDF ? comSeparador(AjustarPastaPDF(pasta)) : pasta;
}

void TBrDFeReport::setPathPDF(const QString &caminho)
{
    const QString novo = limpo(caminho);
    const qsizetype nome = novo.lastIndexOf(u'/') + 1;
    const bool comArquivo = novo.indexOf(u'.', nome) >= 0;
    m_pasta = comSeparador(comArquivo ? novo.left(nome) : novo);
    if (comArquivo) setNomeDocumento(novo.mid(nome));
}

void TBrDFeReport::setNomeDocumento(const QString &nome)
{
    const QString novo = limpo(nome);
    const qsizetype inicio = novo.lastIndexOf(u'/') + 1;
    if (inicio > 0) m_pasta = novo.left(inicio);
    const QString arquivo = novo.mid(inicio);
    if (!arquivo.isEmpty()) m_nome = arquivo.contains(u'.') ? arquivo : QString(arquivo + u".pdf");
}

QString TBrDFeReport::FormatarQuantidade(double dValor, bool dForcarDecimais) const
{
    if (!dForcarDecimais && dValor - std::trunc(dValor) <= 0)
        return QString::number(dValor, 'g', 15).replace(u'.', u',');
    const bool porMascara = CasasDecimais.Formato == TDetFormato::tdetMascara;
    return comMascara(dValor, porMascara ? CasasDecimais.MaskqCom : mascaraDe(CasasDecimais.qCom()));
}

QString TBrDFeReport::FormatarValorUnitario(double dValor) const
{
    const bool porMascara = CasasDecimais.Formato == TDetFormato::tdetMascara;
    return comMascara(dValor, porMascara ? CasasDecimais.MaskvUnCom : mascaraDe(CasasDecimais.vUnCom()));
}

// ---- Texts as they are printed ------------------------------------------------------------------------------------

QString Impresso::documento(const QString &cnpjCpf)
{
    const QString digitos = SoNumeros(cnpjCpf);
    if (!digitos.isEmpty() && TemLetras(cnpjCpf))
        throw EBrDFeException(QStringLiteral("CNPJ com letras não é aceito: ") + cnpjCpf);
    if (digitos.isEmpty() || digitos.size() == 14) return FormataCpfCnpj(digitos);
    return FormataDocumento(digitos.rightJustified(11, u'0').left(11), u'F');
}

// By the number of digits, with or without country and area.
QString Impresso::telefone(const QString &fone)
{
    QString digitos = SoNumeros(fone);
    while (digitos.startsWith(u'0')) digitos.remove(0, 1);
    if (digitos.isEmpty()) return {};
    while (digitos.size() > 12 && digitos[2] == u'0') digitos.remove(2, 1);
    if (digitos.size() == 10 && SoNumeros(fone).startsWith(u'0') && digitos.mid(1, 2) == u"00")
        return u'0' + digitos.left(3) + u'-' + digitos.mid(3, 3) + u'-' + digitos.mid(6);

    const qsizetype n = digitos.size(), largura = n <= 8 || n == 10 || n == 12 ? 8 : 9;
    const QString numero = digitos.right(largura).rightJustified(largura, u'0');
    const QString area = digitos.chopped(std::min(n, largura));
    QString inicio;
    if (area.size() > 2) inicio = u'+' + area.chopped(2);
    if (!area.isEmpty()) inicio += u'(' + area.right(2) + u')';
    return inicio + numero.chopped(4) + u'-' + numero.right(4);
}

QString Impresso::cep(int numero)
{
    const QString digitos = InteiroComZeros(numero, 8);
    return numero > 0 ? QString(digitos.left(5) + u'-' + digitos.mid(5)) : QString();
}

QString Impresso::municipio(const QString &nome)
{
    QString plano;
    for (const QChar c : nome.normalized(QString::NormalizationForm_C)) {
        const QChar base = c.decompositionTag() == QChar::Canonical ? c.decomposition().front() : c;
        if (base.unicode() >= 128) plano += u' ';
        else if (base.isLetterOrNumber() || base == u' ' || base == u'-') plano += base.toUpper();
    }
    return plano;
}

QString Impresso::dataHora(const QDateTime &momento) { return momento.toString(u"dd/MM/yyyy HH:mm:ss"); }

// Quotes count only around a whole part: 3/4" is a measure.
QString Impresso::emLinhas(const QString &texto)
{
    if (texto.trimmed().isEmpty()) return {};
    QString linhas;
    for (QStringView resto = texto; !resto.isEmpty();) {
        const qsizetype aspas = resto.startsWith(u'"') ? resto.indexOf(u'"', 1) : -1;
        const bool citada = aspas > 0 && (aspas + 1 == resto.size() || resto[aspas + 1] == u';');
        const qsizetype separador = resto.indexOf(u';', citada ? aspas : 0);
        const qsizetype fim = separador < 0 ? resto.size() : separador;
        linhas += (citada ? resto.sliced(1, aspas - 1) : resto.first(fim)) + u"\r\n";
        resto = resto.mid(fim + 1);
    }
    return linhas;
}

QByteArray Impresso::imagem(const QString &logo)
{
    QFile arquivo(Paths::real(logo));
    return !logo.isEmpty() && arquivo.open(QIODevice::ReadOnly) ? arquivo.readAll() : logo.toLatin1();
}
