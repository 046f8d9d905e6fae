// All that sending, asking and events need to know of a family that the carrier issues. Values only.
#pragma once

#include "dfe/conversao.h"
#include "dfe/familia.h"

#include <QStringList>

struct TRegrasDeEmissao
{
    // ---- Documents ----
    struct Modal
    {
        QString elemento, schema;
    };
    std::vector<Modal> modais;                      // the group of each mode of transport has a schema of its own
    std::vector<TdfeTipoEmissao> comQRCodeAssinado; // nobody has seen such a document yet, so it proves itself

    // ---- Sending ----
    struct Modo
    {
        int modelo;
        TServicoDaFamilia servico;
        QStringList respostas;   // the names that its answer goes by
        QString sozinho = {};    // the document that goes alone and is answered at once; empty: a batch
        bool compactado = false; // gzip and Base64
        bool comCabecalho = true;
    };
    std::vector<Modo> modos; // the batch first
    size_t maximoDoLote;
    int maximoDeKbytes;
    TServicoDaFamilia recibo;
    QString naoConfirmados; // heads the list of refused documents

    // ---- Asking ----
    TServicoDaFamilia consulta;
    bool canceladoSoMudaOStatus = false; // a query leaves protocol and files of a cancelled document as they are

    // ---- Events ----
    struct Evento
    {
        TdfeTpEvento tipo;
        QString elemento, schema; // of its detail
        QString naTabela = {};    // where it goes, when not to the usual service
    };
    std::vector<Evento> eventos; // those that the issuer may send
    TServicoDaFamilia evento;
    size_t maximoDeEventos;
    std::vector<int> eventoRegistrado; // statuses
    int ufComPrefixoSoap = 0;          // knows the envelope of events only as "soap"
};
