// The names of one family of fiscal documents. CT-e, MDF-e and NF-e are stored, sent and asked for in the same way; the
// core does that once, and reads here what each calls its elements and files.
#pragma once

#include "dfe/eventos.h"
#include "dfe/excecao.h"

#include <vector>

struct TFamiliaDFe
{
    QString nome;      // "CTe", as in chCTe, protCTe, eventoCTe and, in small letters, -cte.xml and cteCabecMsg
    QString sigla;     // "CT-e", in messages
    QString documento; // "Conhecimento", in messages
    QString impresso;  // "DACTE"
    QString espaco;    // its XML namespace
    QString assinado;  // "infCte": the element that has the key and is signed

    struct Modelo
    {
        int codigo;         // 57
        QString elemento;   // "CTe"; names its sections of the address table too
        QString processado; // "cteProc": the document with its protocol
    };
    std::vector<Modelo> modelos; // the usual one first

    TStrToTpEvento lerEvento = nullptr;                                        // its own event codes
    std::exception_ptr (*erro)(const QString &) = erroDoTipo<EBrDFeException>; // its own exception

    const Modelo &modelo(int codigo) const; // the usual one for a code that isn't listed
    QString arquivo(const QString &chave, const char *extensao = "xml") const; // "3523...-cte.xml"
    QString arquivoDoEvento(const QString &Id) const; // "110111...01-procEventoCTe.xml"; by the time without an Id
    // An element of the family around a text: <procEventoCTe versao="3.00" xmlns="...">.
    QString envolver(const QString &elemento, const QString &versao, const QString &dentro) const;
    [[noreturn]] void falhar(const QString &mensagem) const { std::rethrow_exception(erro(mensagem)); }

    template <class Erro> static std::exception_ptr erroDoTipo(const QString &mensagem)
    {
        return std::make_exception_ptr(Erro(mensagem));
    }
};

// One service of a family: {"CTeConsultaProtocolo", "CteConsulta", "cteConsultaCT"}.
struct TServicoDaFamilia
{
    QString naTabela; // of addresses
    const char *wsdl = "", *metodo = "";
};
