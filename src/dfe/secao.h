// A section of an INI text that describes a document or an event, its keys read as what the fields are.
//
//     const SecaoIni pagamento(ini, "infPag", 1);     // [infPag001]
//     pagamento.ler("vContrato", item.vContrato);
#pragma once

#include "base/money.h"
#include "dfe/ini.h"

#include <QDateTime>

class SecaoIni
{
public:
    SecaoIni(const Ini &ini, const QString &nome) : m_ini(ini), m_nome(nome) {}
    SecaoIni(const Ini &ini, const char *nome, int numero, int largura = 3);

    bool existe() const { return m_ini.secao(m_nome); }
    QString texto(const char *chave) const { return m_ini.valor(m_nome, chave).value_or(QString()); }
    // A list is over at the first section without the key that marks it.
    bool tem(const char *chave) const { return !texto(chave).isEmpty() && texto(chave) != u"FIM"; }

    void ler(const char *chave, QString &valor) const { valor = texto(chave); }
    void ler(const char *chave, int &valor) const; // what is no number leaves the field as it is
    void ler(const char *chave, qint64 &valor) const;
    void ler(const char *chave, double &valor) const; // with a point or a comma
    void ler(const char *chave, Money &valor) const;
    void ler(const char *chave, QDateTime &valor) const; // day, month, year
    void ler(const char *chave, QDate &valor) const;
    template <class Enum>
        requires std::is_enum_v<Enum>
    void ler(const char *chave, Enum &valor, const char *ausente = "") const
    {
        const QString codigo = texto(chave);
        membroDe(codigo.isEmpty() ? QString::fromLatin1(ausente) : codigo, valor);
    }

private:
    const Ini &m_ini;
    QString m_nome;
};

Ini IniDe(const QString &arquivoOuTexto); // the text itself, unless a file has that name
