// Coded fields. Inside the program each is a member of an enumeration; its code stands only in documents and
// messages, and a table of pairs leads from one to the other. A new coded field is its enumeration and its table:
//
//     enum class TdfeTipoAmbiente : quint8 { taProducao, taHomologacao };
//     DFE_CODIGOS(TpAmb, TdfeTipoAmbiente, {u"1", taProducao}, {u"2", taHomologacao})
//
// gives TpAmbParaCodigo(membro), CodigoParaTpAmb(texto) and CodigoParaTpAmb(ok, texto), and lets TGerador::wCampo and
// TLeitor::ler take fields of that type as they are.
#pragma once

#include <QString>

#include <span>

template <class Enum> struct ParCodigo
{
    QStringView codigo;
    Enum membro;
};

// A code or member may stand at several pairs: the last one counts. A member without a pair has no code.
template <class Enum> constexpr QStringView EnumeradoParaCodigo(Enum membro, std::span<const ParCodigo<Enum>> pares)
{
    QStringView codigo = u"";
    for (const ParCodigo<Enum> &par : pares)
        if (par.membro == membro) codigo = par.codigo;
    return codigo;
}

// Whatever the letter case. An unknown code reads as the first pair's member, with `ok` false.
template <class Enum> Enum CodigoParaEnumerado(bool &ok, QStringView texto, std::span<const ParCodigo<Enum>> pares)
{
    const ParCodigo<Enum> *achado = nullptr;
    for (const ParCodigo<Enum> &par : pares)
        if (par.codigo.size() == texto.size() && par.codigo.compare(texto, Qt::CaseInsensitive) == 0) achado = &par;
    ok = achado;
    return (achado ? achado : &pares.front())->membro;
}

// The texts of the tables live as long as the program: no copy is made.
inline QString textoFixo(QStringView texto) { return QString::fromRawData(texto.data(), texto.size()); }

// A table by itself, for texts that aren't the code of the field: descriptions, the codes of another layout.
#define DFE_TABELA(Nome, Enum, ...)                                                                                    \
    struct Nome                                                                                                        \
    {                                                                                                                  \
        using enum Enum;                                                                                               \
        static constexpr ParCodigo<Enum> pares[] = {__VA_ARGS__};                                                      \
        static constexpr QStringView texto(Enum membro) { return EnumeradoParaCodigo<Enum>(membro, pares); }           \
        static Enum membro(bool &ok, QStringView texto) { return CodigoParaEnumerado<Enum>(ok, texto, pares); }        \
    };

// The converters over tables: one that writes, one that reads. codigoDe and membroDe are what wCampo and ler look for.
#define DFE_CONVERSORES(Nome, Enum, Escrita, Leitura)                                                                  \
    inline QString Nome##ParaCodigo(Enum membro) { return textoFixo(Escrita::texto(membro)); }                         \
    inline Enum CodigoPara##Nome(bool &ok, QStringView texto) { return Leitura::membro(ok, texto); }                   \
    inline Enum CodigoPara##Nome(QStringView texto)                                                                    \
    {                                                                                                                  \
        bool ok;                                                                                                       \
        return Leitura::membro(ok, texto);                                                                             \
    }                                                                                                                  \
    constexpr QStringView codigoDe(Enum membro) { return Escrita::texto(membro); }                                     \
    inline void membroDe(QStringView texto, Enum &membro) { membro = CodigoPara##Nome(texto); }

#define DFE_CODIGOS(Nome, Enum, ...)                                                                                   \
    DFE_TABELA(Nome##Codigos, Enum, __VA_ARGS__)                                                                       \
    DFE_CONVERSORES(Nome, Enum, Nome##Codigos, Nome##Codigos)
