#include "dfe/secao.h"

#include "base/paths.h"
#include "dfe/leitor.h"

#include <QFileInfo>
#include <QRegularExpression>

SecaoIni::SecaoIni(const Ini &ini, const char *nome, int numero, int largura)
    : SecaoIni(ini, QLatin1String(nome) + QString::number(numero).rightJustified(largura, u'0'))
{
}

void SecaoIni::ler(const char *chave, qint64 &valor) const
{
    bool certo;
    const qint64 lido = texto(chave).toLongLong(&certo);
    if (certo) valor = lido;
}

void SecaoIni::ler(const char *chave, int &valor) const
{
    bool certo;
    const int lido = texto(chave).toInt(&certo);
    if (certo) valor = lido;
}

// Of several separators only the last one separates decimals.
void SecaoIni::ler(const char *chave, double &valor) const
{
    QString numero = texto(chave).replace(u',', u'.');
    for (qsizetype i = numero.lastIndexOf(u'.') - 1; i >= 0; --i)
        if (numero[i] == u'.') numero.remove(i, 1);
    valor = numero.toDouble();
}

void SecaoIni::ler(const char *chave, Money &valor) const
{
    double numero;
    ler(chave, numero);
    valor = Money::fromDouble(numero);
}

void SecaoIni::ler(const char *chave, QDateTime &valor) const
{
    static const QRegularExpression forma(
        QStringLiteral(R"(^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})(?:\s+(\d{1,2}):(\d\d)(?::(\d\d))?)?)"));
    const QRegularExpressionMatch achado = forma.match(texto(chave));
    const auto parte = [&](int qual) { return achado.captured(qual).toInt(); };
    const QDate dia(parte(3), parte(2), parte(1));
    valor = dia.isValid() ? QDateTime(dia, QTime(parte(4), parte(5), parte(6))) : QDateTime();
}

void SecaoIni::ler(const char *chave, QDate &valor) const
{
    QDateTime momento;
    ler(chave, momento);
    valor = momento.date();
}

Ini IniDe(const QString &arquivoOuTexto)
{
    TLeitor fonte;
    fonte.Arquivo = arquivoOuTexto;
    if (!arquivoOuTexto.contains(u'\n') && QFileInfo(Paths::real(arquivoOuTexto)).isFile())
        fonte.CarregarArquivo(arquivoOuTexto);
    return Ini(fonte.Arquivo);
}
