// What a bank's files are made of: which records stand in a remittance, and what is read from a return file.
#pragma once

#include "boleto/registro.h"

#include <vector>

namespace Boleto {

// ---- Remittances --------------------------------------------------------------------------------------------------

// A record, and how often a title has it (once, when nothing is said). In a repeated one Origem::vez counts them from
// 0.
struct Parte
{
    Parte(const Registro &registro, int (*vezes)(const TBrTitulo &) = nullptr) : registro(&registro), vezes(vezes) {}
    Parte(const Registro &&, int (*)(const TBrTitulo &) = nullptr) = delete; // a record that is gone after this line

    Parte comoEsta() const // in a file of capitals
    {
        Parte outra = *this;
        outra.mantemLetras = true;
        return outra;
    }

    const Registro *registro;
    int (*vezes)(const TBrTitulo &);
    bool mantemLetras = false;
};

enum Letras : quint8 {
    ComoEstao,
    MaiusculasSimples, // a to z only; letters with accents stay as they are
    Maiusculas,
    Ajustadas          // as AjustaTexto has them: plain capitals
};

struct LeiauteRemessa
{
    std::vector<Parte> inicio, titulo, fim; // once; for each title; once
    Letras letras = ComoEstao;
};

// ---- Return files -------------------------------------------------------------------------------------------------

// What a return file says about itself and its payee, before anyone believes it. What a layout doesn't tell is null.
struct DadosRetorno
{
    QString Servico; // of the banks whose files differ by it
    QString Nome, CNPJCPF, CodigoCedente, Convenio, Agencia, AgenciaDigito = QStringLiteral("0"), Conta, ContaDigito;
    TBrPessoa TipoInscricao = pNenhum;
    QDate DataArquivo, DataCreditoLanc;
    int NumeroArquivo = 0;
};

struct Destino // of what is read
{
    const TBrBancoClass &banco;
    DadosRetorno &arquivo;
    TBrTitulo *titulo = nullptr;
};

struct CampoLido
{
    short inicio = 0, largura = 0;
    void (*guarda)(QStringView, const Destino &) = nullptr;
};

// The fields that are wanted of a line, in the order in which they are taken.
class Leitura
{
public:
    Leitura(std::initializer_list<CampoLido> campos) : m_campos(campos) {}

    // The same, with these instead of those that went to the same place.
    Leitura com(std::initializer_list<CampoLido> novos) const;

    Leitura sem(std::initializer_list<decltype(CampoLido::guarda)> lugares) const; // what the bank doesn't have

    void em(QStringView linha, const Destino &destino) const; // of its full width

private:
    std::vector<CampoLido> m_campos;
};

struct Detalhe // a kind of line: CNAB 400 marks it by its first character, CNAB 240 by the letter of its segment
{
    char16_t marca;
    const Leitura &campos;
    bool novoTitulo = true; // or more about the last one
    // For whom, or in which files, these fields hold.
    bool (*quando)(const TBrCedente &, const DadosRetorno &) = nullptr;
};

struct LeiauteRetorno
{
    const Leitura &arquivo;      // from the first line
    const Leitura &segundaLinha; // the first title or the header of the batch
    void (*confere)(const TBrBancoClass &, const DadosRetorno &); // throws when it is not this payee's file
    std::vector<Detalhe> detalhes;
};

// ---- Where a field goes -------------------------------------------------------------------------------------------

namespace Lido {

template <class Tipo> Tipo como(QStringView campo);
template <> inline QString como(QStringView campo) { return campo.toString(); }
template <> inline int como(QStringView campo) { return campo.toInt(); } // 0 for what is no number
template <> Money como(QStringView campo);                               // cents; 0 for blanks, throws for the rest
template <> QDate como(QStringView campo);                               // ddmmyy or ddmmyyyy; none for what is no date

template <class> struct Alvo;
template <class Tipo, class Classe_> struct Alvo<Tipo Classe_::*> { using Classe = Classe_; using Valor = Tipo; };
template <class Tipo, class Classe_> struct Alvo<void (Classe_::*)(Tipo)>
{
    using Classe = Classe_;
    using Valor = std::remove_cvref_t<Tipo>;
};

template <class Classe> Classe &objeto(const Destino &destino)
{
    if constexpr (std::is_same_v<Classe, DadosRetorno>) return destino.arquivo;
    else if constexpr (std::is_same_v<Classe, TBrSacado>) return destino.titulo->Sacado;
    else if constexpr (std::is_same_v<Classe, TBrTituloLiquidacao>) return destino.titulo->Liquidacao;
    else if constexpr (std::is_same_v<Classe, TBrBoletoPIXQRCode>) return destino.titulo->QrCode;
    else return *destino.titulo;
}

template <auto alvo> void guarda(QStringView campo, const Destino &destino)
{
    if constexpr (std::is_member_pointer_v<decltype(alvo)>) {
        using Onde = Alvo<decltype(alvo)>;
        auto &dono = objeto<typename Onde::Classe>(destino);
        if constexpr (std::is_member_object_pointer_v<decltype(alvo)>) dono.*alvo = como<typename Onde::Valor>(campo);
        else (dono.*alvo)(como<typename Onde::Valor>(campo));
    } else if constexpr (requires { alvo(destino.arquivo, campo); }) {
        alvo(destino.arquivo, campo);
    } else {
        alvo(*destino.titulo, campo);
    }
}

} // namespace Lido

// Into a member, through a setter, or to a function of the title or the file.
template <auto alvo> void para(QStringView campo, const Destino &destino) { Lido::guarda<alvo>(campo, destino); }
template <auto alvo> void aparado(QStringView campo, const Destino &destino)
{
    Lido::guarda<alvo>(campo.trimmed(), destino);
}
template <auto alvo> void deAnoMesDia(QStringView campo, const Destino &destino)
{
    Lido::guarda<alvo>(campo.right(2).toString().append(campo.mid(4, 2)).append(campo.left(4)), destino);
}

} // namespace Boleto
