// The link between a component and its printer. Each holds one end; it is made from either side, neither owns the
// other, and it is gone when one of them is.
#pragma once

template <class Este, class Outro> class Ponta
{
public:
    explicit Ponta(Este &dono) : m_dono(dono) {}
    ~Ponta() { soltar(); }
    Ponta(const Ponta &) = delete;
    Ponta &operator=(const Ponta &) = delete;

    Outro *outro() const { return m_outra ? &m_outra->m_dono : nullptr; }

    // Whoever either was linked to is left without a link. `Outro` calls its end Ligacao.
    void ligar(Outro *outro)
    {
        soltar();
        if (!outro) return;
        m_outra = &outro->Ligacao;
        m_outra->soltar();
        m_outra->m_outra = this;
    }

private:
    friend class Ponta<Outro, Este>;
    void soltar()
    {
        if (m_outra) m_outra->m_outra = nullptr;
        m_outra = nullptr;
    }

    Este &m_dono;
    Ponta<Outro, Este> *m_outra = nullptr;
};
