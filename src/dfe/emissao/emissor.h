// The component of a family that the carrier issues: what the program does with its documents and events. A family
// hands in its names and rules, and holds the lists and the printer.
#pragma once

#include "dfe/emissao/clientes.h"
#include "dfe/emissao/documento.h"

class TBrDFeReport;

class TEmissorDFe : public TBrDFe
{
public:
    // ---- What the program does. All throw what went wrong or was refused. ----
    // Signs and validates the documents that have no protocol yet, sends them, and prints what is authorised. No number
    // is sent twice: what went out without an answer is asked for first, and when it was authorised it becomes the
    // document, with the key that it had. False, without an error, when the user would rather not send.
    bool Enviar(const QString &ALote, bool Imprimir = true, bool ASincrono = false);
    bool Enviar(qint64 ALote, bool Imprimir = true, bool ASincrono = false)
    {
        return Enviar(QString::number(ALote), Imprimir, ASincrono);
    }
    // Whether the user lets a number go out under a new key while nobody knows what became of `chave`. The next Enviar
    // doesn't ask him again.
    bool EnviarNaDuvida(const TDocumentoEmitido &documento, const QString &chave);
    // Asks for the situation of the loaded documents, or of the one key in their place. What was answered stands in
    // WebServices.Consulta, and in the documents unless it is about another content.
    bool Consultar(const QString &AChave = {}, bool AExtrairEventos = false);
    // Sends the family's events, filled up from the loaded documents; each gets its answer.
    bool EnviarEvento(qint64 idLote);

    QString GetPathDFe(const QDate &Data, const QString &CNPJ, const QString &IE, const QString &modelo = {});
    QString GetURLQRCode(int CUF, TdfeTipoAmbiente ambiente, TdfeTipoEmissao emissao, const QString &chave);
    QString GetURLConsulta(int CUF, TdfeTipoAmbiente ambiente);

    // ---- What a family holds and knows ----
    const TRegrasDeEmissao &Regras() const { return m_regras; }
    virtual std::vector<TDocumentoEmitido *> Documentos() const = 0;
    virtual TFilaDeEventos &Eventos() = 0;
    virtual TServicosDeEmissao &Servicos() = 0;
    virtual TBrDFeReport *Impressor() const = 0;
    // The section of the address table for a state's documents that are issued in that way.
    virtual QString Autorizador(int cUF, TdfeTipoEmissao) const { return SiglaUFDeCodigo(cUF); }

    // ---- For its documents and clients ----
    TDocumentoEmitido *PelaChave(const QString &chave) const; // null when there is none
    std::vector<TDocumentoEmitido *> Pendentes() const;       // without a final protocol
    static TdfeTipoEmissao EmissaoDe(const QString &chave);
    QString AutorizadorDe(const QString &chave) const;
    void ConferirAmbiente(const TDocumentoEmitido &documento) const;
    static QString Excedido(const QString &oQue, size_t maximo, size_t quantos);
    void Imprimir(const TDocumentoEmitido *documento, bool emPDF); // null: all; throws without a printer
    QByteArray UltimoPDF() const;

protected:
    TEmissorDFe(const TFamiliaDFe &familia, const TRegrasDeEmissao &regras, std::unique_ptr<TConfiguracoes> conf)
        : TBrDFe(familia, std::move(conf)), m_regras(regras)
    {
    }

    bool recusar(const QString &motivo); // throws; false when the log handler took care of it
    void exigirImpressor() const;

private:
    virtual void limparDocumentos() = 0;
    virtual void imprimir(const TDocumentoEmitido *documento, bool emPDF) = 0;
    virtual QString ufDoQRCode(int CUF, TdfeTipoAmbiente, TdfeTipoEmissao) const { return SiglaUFDeCodigo(CUF); }

    struct Duvida
    {
        QString chave, motivo;
    }; // a sending of which nothing could be found out
    bool esclarecer(TDocumentoEmitido &documento);
    std::vector<Duvida> procurarEnviados(TDocumentoEmitido &documento);
    QString procurar(TDocumentoEmitido &documento, const QString &chave, const std::vector<TEnvioSemResposta> &envios);
    void lembrarEnviados(const TDocumentoEmitido &documento);
    void tomarSituacao(TDocumentoEmitido &documento, const std::vector<TEnvioSemResposta> &envios);
    bool transmitir(const QString &lote, bool sincrono);
    bool completar(TInfEventoDFe &evento);

    const TRegrasDeEmissao &m_regras;
    QString m_duvidaAceita; // a key
};
