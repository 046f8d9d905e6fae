#include "dfe/impressao.h"

#include "base/paths.h"

#include <QFileInfo>

#include <cmath>

namespace {

QString comSeparador(const QString &pasta)
{
    return pasta.isEmpty() || pasta.endsWith(u'/') ? pasta : QString(pasta + u'/');
}
QString limpo(const QString &caminho) { return caminho.trimmed().replace(u'\\', u'/'); }

// ",0.00": a comma groups the thousands, the digits after the point are the decimals.
QString comMascara(double valor, const QString &mascara)
{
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
