#include "dfe/familia.h"

#include "base/clock.h"
#include "base/rotinas.h"

const TFamiliaDFe::Modelo &TFamiliaDFe::modelo(int codigo) const
{
    for (const Modelo &modelo : modelos)
        if (modelo.codigo == codigo) return modelo;
    return modelos.at(0);
}

// Keys and identifiers come from the outside too: only their digits make a name.
QString TFamiliaDFe::arquivo(const QString &chave, const char *extensao) const
{
    return SoNumeros(chave) + u'-' + nome.toLower() + u'.' + QLatin1String(extensao);
}

QString TFamiliaDFe::arquivoDoEvento(const QString &Id) const
{
    const QString numero = SoNumeros(Id);
    return (numero.isEmpty() ? Clock::now().toString(u"yyyyMMddHHmmss") : numero) + u"-procEvento" + nome + u".xml";
}

QString TFamiliaDFe::envolver(const QString &elemento, const QString &versao, const QString &dentro) const
{
    return u'<' + elemento + u" versao=\"" + versao + u"\" xmlns=\"" + espaco + u"\">" + dentro + u"</" + elemento
           + u'>';
}
