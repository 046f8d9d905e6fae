// The monthly tax file (EFD ICMS/IPI). Its registers are filled as objects, in the order in which they stand in the
// file, and come out as the complete text file with its counts and totals:
//
//   TBrSPEDFiscal sped;
//   sped.DT_INI = ..., sped.DT_FIN = ..., sped.Arquivo = ...;
//   auto &d100 = sped.novo<RegistroD100>();
//   d100.NUM_DOC = ...;
//   auto &d190 = sped.novo<RegistroD190>(); // belongs to the D100 above
//   sped.SaveFileTXT();
//
// Blocks open and close themselves: a block without registers says so.
#pragma once

#include "sped/bloco0.h"
#include "sped/bloco1.h"
#include "sped/blocob.h"
#include "sped/blococ.h"
#include "sped/blocod.h"
#include "sped/blocoe.h"
#include "sped/blocog.h"
#include "sped/blocoh.h"
#include "sped/blocok.h"
#include "sped/registro.h"

#include <QHash>

namespace Sped {

class TBrSPEDFiscal
{
public:
    QDate DT_INI, DT_FIN;
    QString Arquivo;
    std::function<void(const QString &mensagem)> OnError; // failed checks; the file is written all the same
    Formato formato;

    // A new register under the last one of its parent's kind, or the one that is there where only one can be.
    template <class R> R &novo();

    // Among the registers where the next R would go, the first whose field holds the value, or nullptr.
    template <class R, class C> R *localiza(C R::*campo, const typename C::Valor &valor);

    template <class R> Eventos &eventos();
    template <class R> void aceita(std::function<bool(const R &)> aceita);

    // Writes the file in one go, or what is left of it, and forgets all registers, also after an error. A file that
    // fails leaves an older one of that name as it was.
    void SaveFileTXT();

    // For files that should not be in memory as a whole: start, then fill and write by parts. A block is written after
    // those before it, and stays open while `fecha` is false; block 9 ends the file. What would have to stand before
    // a part that is written can no longer be added or looked for. An error gives the file up.
    void IniciaGeracao();
    void WriteBloco(char bloco, bool fecha = true);
    void CancelaGeracao();

private:
    template <class R> NoDe<R> &cria(No *pai);
    template <class R> NoDe<R> &raiz();
    template <class R> No &paiDe();
    No &ultimo(Codigo pai, Codigo filho) const; // throws when there is none
    void confereAberto(Codigo codigo) const;
    void confereVez(Codigo codigo, bool primeiro) const; // `primeiro`: none of its own kind may be written either
    void grava(char bloco, bool fecha);

    std::map<Codigo, std::unique_ptr<No>> m_raizes; // 0000 and the opening registers
    QHash<Codigo, No *> m_ultimos;                  // the last register of each kind
    QHash<char, Codigo> m_gravadoAte;               // the last kind written under each opening register
    ListaDeEventos m_eventos;
    std::unique_ptr<Escrita> m_escrita; // while a file is being written
};

template <class R> NoDe<R> &TBrSPEDFiscal::cria(No *pai)
{
    auto novo = std::make_unique<NoDe<R>>(pai);
    NoDe<R> &no = *novo;
    (pai ? pai->filhos.emplace_back() : m_raizes[codigoDe<R>()]) = std::move(novo);
    m_ultimos[codigoDe<R>()] = &no;
    if constexpr (temUnicos<R>) R::Unicos::cada([&]<class U>() { cria<U>(&no); });
    return no;
}

template <class R> NoDe<R> &TBrSPEDFiscal::raiz()
{
    const auto no = m_raizes.find(codigoDe<R>());
    return no == m_raizes.end() ? cria<R>(nullptr) : static_cast<NoDe<R> &>(*no->second);
}

template <class R> No &TBrSPEDFiscal::paiDe()
{
    using Pai = typename R::Pai;
    if constexpr (temPai<Pai>) return ultimo(codigoDe<Pai>(), codigoDe<R>());
    else return raiz<Pai>();
}

template <class R> R &TBrSPEDFiscal::novo()
{
    confereAberto(codigoDe<R>());
    if constexpr (!temPai<R>) return raiz<R>().r;
    else {
        if constexpr (!temPai<typename R::Pai>) confereVez(codigoDe<R>(), ehUnico<R>());
        No &pai = paiDe<R>();
        No *const ja = ehUnico<R>() ? m_ultimos.value(codigoDe<R>()) : nullptr;
        return ja ? static_cast<NoDe<R> *>(ja)->r : cria<R>(&pai).r;
    }
}

template <class R, class C> R *TBrSPEDFiscal::localiza(C R::*campo, const typename C::Valor &valor)
{
    if constexpr (!temPai<typename R::Pai>) confereVez(codigoDe<R>(), true);
    for (const auto &no : paiDe<R>().filhos) {
        if (no->tipo.codigo != codigoDe<R>()) continue;
        R &r = static_cast<NoDe<R> &>(*no).r;
        if (static_cast<const typename C::Valor &>(r.*campo) == valor) return &r;
    }
    return nullptr;
}

template <class R> Eventos &TBrSPEDFiscal::eventos()
{
    Eventos &eventos = m_eventos[codigoDe<R>()];
    if constexpr (temPai<R>) eventos.pai = codigoDe<typename R::Pai>();
    return eventos;
}

template <class R> void TBrSPEDFiscal::aceita(std::function<bool(const R &)> aceita)
{
    eventos<R>().aceita = [aceita](const void *registro) { return aceita(*static_cast<const R *>(registro)); };
}

} // namespace Sped
