// The tree of registers. A register is a plain struct of fields (campos.h) that names its parent as `Pai`. It may also
// have
//   bool existe(const Escrita &) const    whether this layout has it; if not, it is left out with all that is under it
//   void confere(Escrita &)               checks and last touches, just before it is written
//   void linha(Escrita &) const           its line, where that is more than its fields in their order
//   using Unicos = Lista<...>             children that come with it, one of each
#pragma once

#include "sped/campos.h"

#include <concepts>

namespace Sped {

// A kind of register.
struct Tipo
{
    Codigo codigo;
    bool unico;
    std::vector<std::pair<qsizetype, decltype(Coluna::escreve)>> colunas;
};

// A register in its place.
class No
{
public:
    No(const Tipo &tipo, No *pai) : tipo(tipo), pai(pai) {}
    virtual ~No() = default;
    No(const No &) = delete;
    No &operator=(const No &) = delete;

    virtual bool existe(const Escrita &e) const = 0;
    virtual void confere(Escrita &e) = 0;
    virtual void linha(Escrita &e) const = 0;
    virtual const void *registro() const = 0;

    const Tipo &tipo;
    No *const pai;
    std::vector<std::unique_ptr<No>> filhos;
};

template <class... R> struct Lista
{
    template <class Q> static constexpr bool contem = (std::same_as<Q, R> || ...);
    static void cada(auto acao) { (acao.template operator()<R>(), ...); }
};

template <class R> constexpr bool temPai = requires { typename R::Pai; };
template <class R> constexpr bool temUnicos = requires { typename R::Unicos; };

template <class R> constexpr bool ehUnico()
{
    if constexpr (!temPai<R>) return true;
    else if constexpr (temUnicos<typename R::Pai>) return R::Pai::Unicos::template contem<R>;
    else return false;
}

// "RegistroD100" has the code D100.
template <class R> consteval Codigo codigoDe()
{
    const std::string_view nome = __PRETTY_FUNCTION__;
    return codigoDe(nome.data() + nome.rfind("Registro") + 8);
}

template <class R> const Tipo &tipo()
{
    static const Tipo este = [] {
        Tipo t{codigoDe<R>(), ehUnico<R>(), {}};
        std::vector<Coluna> colunas;
        amostra = &colunas;
        const auto r = std::make_unique<R>();
        amostra = nullptr;
        for (const Coluna &c : colunas)
            t.colunas.emplace_back(static_cast<const char *>(c.lugar) - reinterpret_cast<const char *>(r.get()),
                                   c.escreve);
        return t;
    }();
    return este;
}

template <class R> class NoDe final : public No
{
public:
    explicit NoDe(No *pai) : No(Sped::tipo<R>(), pai) {}

    bool existe(const Escrita &e) const override
    {
        if constexpr (requires { r.existe(e); }) return r.existe(e);
        else return true;
    }
    void confere(Escrita &e) override
    {
        if constexpr (requires { r.confere(e); }) r.confere(e);
    }
    void linha(Escrita &e) const override
    {
        if constexpr (requires { r.linha(e); }) r.linha(e);
        else
            for (const auto &[lugar, escreve] : tipo.colunas) escreve(reinterpret_cast<const char *>(&r) + lugar, e);
    }
    const void *registro() const override { return &r; }

    R r;
};

template <class R> const R &Escrita::acima() const
{
    const No *no = m_no->pai;
    while (&no->tipo != &tipo<R>()) no = no->pai;
    return *static_cast<const R *>(no->registro());
}

} // namespace Sped
