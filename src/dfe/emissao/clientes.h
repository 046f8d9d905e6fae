// The clients through which a family's documents and events go out and are asked for, steered by its rules (regras.h).
#pragma once

#include "dfe/clientes.h"
#include "dfe/emissao/envios.h"
#include "dfe/emissao/mensagens.h"
#include "dfe/emissao/regras.h"

class TDocumentoEmitido;
class TEmissorDFe;

class TClienteDeEmissao : public TClienteDFe
{
protected:
    TClienteDeEmissao(TEmissorDFe &componente, TStatusDFe status, const TServicoDaFamilia &servico, const char *pedido,
                      const char *resposta);

    void localizarPelosDocumentos(); // where those at hand belong
    void localizarPelaChave(const QString &chave, TdfeTipoEmissao emissao);
    void outroConteudo(const TDocumentoEmitido &documento, const TProtDFe &protocolo); // throws, or tells the user

    TEmissorDFe &m_emissor;
    const TRegrasDeEmissao &m_regras;
};

// ---- Sending -------------------------------------------------------------------------------------------------------

// Sends the documents that have no final protocol yet: as a batch, whose result is fetched by its receipt, or one
// alone, which is answered at once.
class TDFeRecepcao : public TClienteDeEmissao
{
public:
    explicit TDFeRecepcao(TEmissorDFe &componente);

    QString Lote;
    bool Sincrono = false;
    QString Recibo;    // of a batch
    QString Protocolo; // of a document that went alone
    QDateTime dhRecbto;
    int TMed = 0; // seconds that a batch takes on average

    void Clear() override;
    bool Executar() override;
    bool EmLote() const { return modo().sozinho.isEmpty(); }
    void Recusado(const TDocumentoEmitido &documento, int status); // its last sending is no longer in doubt

private:
    const TRegrasDeEmissao::Modo &modo() const;
    void DefinirURL() override;
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    bool tratarLote();
    bool tratarDocumento();
    bool recusarTodos();
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override { return Lote; }

    struct Enviado
    {
        TEnvioSemResposta envio;
        bool repetido; // the same text has gone out before, and that is still unanswered
    };
    std::vector<Enviado> m_enviados;
    QString m_chave; // of the document in the answer
};

// Asks once for the result of a batch, and changes no document. True when it is there.
class TDFeRecibo : public TClienteDeEmissao
{
public:
    explicit TDFeRecibo(TEmissorDFe &componente) : TDFeRecibo(componente, TStatusDFe::stRecibo) {}

    QString Recibo;
    TRetConsReciDFe Retorno; // the whole answer
    int cMsg = 0;            // the authority's own message, if any
    QString xMsg;

    void Clear() override;
    bool Perguntar(const TEnvioSemResposta &envio); // where that went

protected:
    TDFeRecibo(TEmissorDFe &componente, TStatusDFe status);
    QString TextoLogResposta() override;

private:
    void DefinirURL() override;
    void DefinirDadosMsg() override;
    bool TratarResposta() override;

    QString m_chave; // of Perguntar
};

// Asks for the result of a batch until it is there, and gives each document its protocol. True when one was authorised.
class TDFeRetRecepcao : public TDFeRecibo
{
public:
    explicit TDFeRetRecepcao(TEmissorDFe &componente) : TDFeRecibo(componente, TStatusDFe::stRetRecepcao) {}

    QString ChaveDFe, Protocolo; // of the first document

    void Clear() override;
    bool Executar() override;
    void Relatar(const TProtDFe &protocolo); // as the first document's

private:
    void EncerrarServico() override {} // the status lasts until the result is there
    bool processarProtocolos();
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override { return Recibo; }
};

// ---- One document --------------------------------------------------------------------------------------------------

// What became of a document, by its key. The loaded one of that key takes its protocol. True when the authority has it.
class TDFeConsulta : public TClienteDeEmissao
{
public:
    explicit TDFeConsulta(TEmissorDFe &componente);

    const QString &Chave() const { return m_chave; }
    void setChave(const QString &chave); // throws for what is none
    bool ExtrairEventos = false;         // saves each event as a file

    QString Protocolo; // that of the cancellation or the closing, once there is one
    QDateTime DhRecbto;
    TRetConsSitDFe Retorno; // the whole answer
    QString RetDFe;         // the loaded document and its events in one text

    void Clear() override;
    bool Perguntar(const QString &chave, TdfeTipoEmissao emissao); // of who takes that way of issue; changes nothing

private:
    void DefinirURL() override;
    void DefinirDadosMsg() override;
    bool TratarResposta() override;
    void escolherProtocolo();
    void atualizar(TDocumentoEmitido &documento);
    void gravarComEventos(const TDocumentoEmitido &documento);
    void gravarEventos();
    QString CabecalhoUF() const override;
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override { return m_chave; }

    QString m_chave;
    std::optional<TdfeTipoEmissao> m_soPergunta;
};

// ---- Events --------------------------------------------------------------------------------------------------------

// Sends one event of the component's list: a message holds no more. One whose answer got lost, now or in an earlier
// attempt, is taken from what the authority tells about its document.
class TDFeEnvEvento : public TClienteDeEmissao
{
public:
    explicit TDFeEnvEvento(TEmissorDFe &componente);

    qint64 idLote = 0;
    size_t Indice = 0; // in the list
    TRetEventoDFe EventoRetorno;

    void Clear() override;
    bool Executar() override;

private:
    TInfEventoDFe &evento() const;
    const TRegrasDeEmissao::Evento &regra() const;
    void DefinirURL() override;
    void DefinirDadosMsg() override;
    void MontarEnvelopeSoap() override;
    bool TratarResposta() override;
    bool aceitar(const QString &processado);
    bool recuperar();
    QString TextoLogResposta() override;
    QString PrefixoArquivo() const override { return QString::number(idLote); }
};

// ---- All of them ---------------------------------------------------------------------------------------------------

class TServicosDeEmissao
{
public:
    explicit TServicosDeEmissao(TEmissorDFe &componente)
        : Enviar(componente), Retorno(componente), Recibo(componente), Consulta(componente), EnvEvento(componente)
    {
    }

    TDFeRecepcao Enviar;
    TDFeRetRecepcao Retorno;
    TDFeRecibo Recibo;
    TDFeConsulta Consulta;
    TDFeEnvEvento EnvEvento;

    // Sends, and fetches the result of a batch. Throws what was refused. The component's Enviar is the safe way to it.
    bool Envia(const QString &ALote, bool ASincrono);
};
