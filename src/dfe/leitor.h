// The reader of fiscal XML texts: documents, replies, events. It searches the text for tags (arvorexml.h), so it takes
// whatever it finds and minds neither namespaces nor what it doesn't know.
//
//     if (!Leitor.rExtrai(1, "ide").isEmpty()) {
//         Leitor.ler("cUF", ide.cUF);      // read as what the field is: text, number, amount, date, coded member
//         Leitor.ler("dhEmi", ide.dhEmi);
//     }
#pragma once

#include "base/money.h"
#include "dfe/conversao.h"

#include <QDateTime>
#include <QVariant>

#include <array>

class QIODevice;

class TLeitor
{
public:
    QString Arquivo;               // the whole text
    QString Grupo;                 // the part that fields and attributes are read from
    bool FloatIsIntString = false; // amounts are written without their point

    bool CarregarArquivo(const QString &CaminhoArquivo);
    bool CarregarArquivo(QIODevice &Stream);

    // The item-th group (from 1) inside the group last found one level up; level 1 searches the whole text. It becomes
    // Grupo. Empty when there is none, and then nothing changes.
    QString rExtrai(int nivel, QAnyStringView TagInicio, QAnyStringView TagFim = {}, int item = 1);

    // The first TAG in Grupo, read as what the field is; empty or zero when it is missing or no such value. A TAG that
    // follows `TAGparada` counts as missing. Throws only for a date that is none.
    template <class Campo> void ler(QAnyStringView TAG, Campo &campo, QAnyStringView TAGparada = {}) const
    {
        converter(conteudo(TAG, TAGparada), campo);
    }
    // The same for a number or time that must be there: throws when it is missing or wrong.
    template <class Campo> void exigir(QAnyStringView TAG, Campo &campo) const
    {
        exigir(TAG, conteudo(TAG, {}), campo);
    }

    // By the type of the layout, for what has no field of its own. Dates are QDate, QTime or QDateTime, null when
    // empty; decimals are Money up to four places, else double.
    QVariant rCampo(TdfeTipoCampo Tipo, QAnyStringView TAG, QAnyStringView TAGparada = {}) const;
    QString rCampoCNPJCPF(QAnyStringView TAGparada = {}) const;

    // The first such attribute in Grupo, from the element `Tag` on.
    QString rAtributo(QAnyStringView Atributo, QAnyStringView Tag = {}) const;

    static int PosLast(QStringView SubStr, QStringView S); // from 1; 0 when there is none

    void GroupStore();
    void GroupRestore(bool ARemoveLast = true);

    // ---- What an element holds, as it stands in the text, into a field ----
    static void converter(QStringView conteudo, QString &campo);
    static void converter(QStringView conteudo, int &campo);
    static void converter(QStringView conteudo, qint64 &campo);
    static void converter(QStringView conteudo, double &campo);
    static void converter(QStringView conteudo, Money &campo);
    static void converter(QStringView conteudo, QDate &campo);
    static void converter(QStringView conteudo, QTime &campo);
    static void converter(QStringView conteudo, QDateTime &campo);
    template <class Enum>
        requires std::is_enum_v<Enum>
    static void converter(QStringView conteudo, Enum &campo)
    {
        QString codigo;
        converter(conteudo, codigo);
        membroDe(codigo, campo);
    }
    static void exigir(QAnyStringView TAG, QStringView conteudo, int &campo);
    static void exigir(QAnyStringView TAG, QStringView conteudo, QTime &campo);

private:
    QStringView conteudo(QAnyStringView TAG, QAnyStringView TAGparada) const;

    // Where the group last found at a level ends, so that a list is gone through once and not once for each item.
    struct Achado
    {
        QString em, tag;
        int item = 0;
        qsizetype fim = 0;
    };
    std::array<QString, 11> m_niveis;
    std::array<Achado, 11> m_achados;
    QStringList m_guardados;
};
