// The component through which the program issues CT-es: its settings, the documents at hand, the services of the tax
// authority, the schemas and the addresses that are printed on the documents.
//
//     Conhecimento &conhecimento = cte.Conhecimentos.Add();
//     conhecimento.CTe... = ...;
//     cte.Enviar("1");                                         // signs, validates, sends, prints; throws a refusal
//     if (conhecimento.Confirmado()) ... conhecimento.CTe.procCTe.nProt ...
#pragma once

#include "cte/conhecimentos.h"
#include "cte/evento.h"
#include "cte/webservices.h"
#include "dfe/componente.h"
#include "dfe/impressao.h"

namespace cte {

// What a CT-e needs beside the settings of all fiscal documents. Every new document takes these two.
class TConfiguracoesCTe : public TConfiguracoes
{
public:
    TConfiguracoesCTe() { WebServices.ResourceName = QStringLiteral("BrCTeServicos"); }

    TModeloCTe ModeloDF = TModeloCTe::moCTe;
    int ModeloDFCodigo() const { return TModeloCTeParaCodigo(ModeloDF).toInt(); }
    TVersaoCTe VersaoDF = TVersaoCTe::ve300;
};

enum class TPosRecibo : quint8 { prCabecalho, prRodape, prEsquerda };

// Prints the DACTE. It is made where there are reports, and linked to the component from either side.
class TBrCTeDACTEClass : public TBrDFeReport
{
public:
    ~TBrCTeDACTEClass() override { setBrCTE(nullptr); }

    TBrCTe *BrCTE() const { return m_cte; }
    void setBrCTE(TBrCTe *componente);

    TdfeTipoImpressao TipoDACTE = {};  // of new documents
    QString Protocolo;                 // in place of the document's own
    bool Cancelada = false;            // prints the document as cancelled
    bool ExibeResumoCanhoto = false;   // issuer, taker and amount on the receipt stub
    TPosRecibo PosCanhoto = {};        // where the stub stands
    bool ImprimeDescPorc = false;

    // No document: all those of the component.
    virtual void ImprimirDACTe(const TCTe *documento = nullptr) = 0;
    virtual void ImprimirDACTePDF(const TCTe *documento = nullptr) = 0; // into PathPDF; ArquivoPDF names it

private:
    friend class TBrCTe;
    TBrCTe *m_cte = nullptr;
};

class TBrCTe : public TBrDFe
{
public:
    TBrCTe() : TBrDFe(familia(), std::make_unique<TConfiguracoesCTe>()) {}
    ~TBrCTe() override { setDACTE(nullptr); }

    TConfiguracoesCTe &Configuracoes = static_cast<TConfiguracoesCTe &>(TBrDFe::Configuracoes);
    TConhecimentos Conhecimentos{*this};
    TEventoCTe EventoCTe; // the events to send
    TWebServices WebServices{*this};

    TBrCTeDACTEClass *DACTE() const { return m_dacte; } // not owned
    void setDACTE(TBrCTeDACTEClass *impressor);
    TStatusBrCTe Status() const { return m_status; }
    void SetStatus(TStatusBrCTe status);

    // ---- What the program does with its documents. All throw what went wrong or was refused. ----
    // Signs and validates those that aren't authorised yet, and sends them. None is ever sent twice: what went out
    // without an answer is asked for first. Prints what is authorised.
    bool Enviar(const QString &ALote, bool Imprimir = true, bool ASincrono = false);
    // Asks for the situation of the loaded documents, or of the one key in their place. What was answered stands in
    // WebServices.Consulta, and in the documents.
    bool Consultar(const QString &AChave = {}, bool AExtrairEventos = false);
    // Sends the events of EventoCTe, filled up from the loaded documents; each gets its answer.
    bool EnviarEvento(qint64 idLote);

    QString GetNomeModeloDFe() const override { return TModeloCTeParaNome(Configuracoes.ModeloDF); }
    QString GetNameSpaceURI() const override { return espacoDeNomes.toString(); }
    QString NomeSchemaDoServico(const QString &servico) const override;

    static bool cStatConfirmado(int status);
    static bool cStatProcessado(int status);
    static bool cStatCancelado(int status);

    // Model 57, 64 or 67; 0: the one of the settings.
    QString GetPathCTe(const QDate &Data, const QString &CNPJ, const QString &IE, int Modelo = 0);

    // ---- Addresses ----
    QString UFDaFormaEmissao() const; // under which the services are looked up: the state, or who stands in for it
    QString GetURLQRCode(int CUF, TdfeTipoAmbiente ambiente, TdfeTipoEmissao emissao, const QString &chave);
    QString GetURLConsulta(int CUF, TdfeTipoAmbiente ambiente);
    static QString GerarChaveContingencia(const TCTe &cte); // 36 digits, for a document not authorised yet

    // ---- Schema files; empty when there is none ----
    QString GerarNomeArqSchema(TLayOutCTe layout, double versao);
    QString GerarNomeArqSchema(TSchemaCTe schema, double versao);

    void EnviarEmail(TEmailDFe email);

private:
    void procurarEnviados();
    void completar(TInfEvento &evento);

    TBrCTeDACTEClass *m_dacte = nullptr;
    TStatusBrCTe m_status = {};
};

} // namespace cte
