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
#include "dfe/emissao/emissor.h"
#include "dfe/impressao.h"
#include "dfe/ligacao.h"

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

// Prints the DACTE. It is made where there are reports, and linked to the component from either side.
class TBrCTeDACTEClass : public TBrDFeReport
{
public:
    Ponta<TBrCTeDACTEClass, TBrCTe> Ligacao{*this};
    TBrCTe *BrCTE() const { return Ligacao.outro(); }
    void setBrCTE(TBrCTe *componente);

    TdfeTipoImpressao TipoDACTE = {}; // of new documents
    QString Protocolo;                // in place of the document's own
    bool Cancelada = false;           // prints the document as cancelled
    bool ExibeResumoCanhoto = false;  // issuer, taker and amount on the receipt stub
    TPosRecibo PosCanhoto = {};       // where the stub stands
    bool ImprimeDescPorc = false;

    // No document: all those of the component.
    virtual void ImprimirDACTe(const TCTe *documento = nullptr) = 0;
    virtual void ImprimirDACTePDF(const TCTe *documento = nullptr) = 0; // into PathPDF; ArquivoPDF names it
};

// Sends, asks and reports as dfe/emissao/emissor.h tells.
class TBrCTe : public TEmissorDFe
{
public:
    TBrCTe() : TEmissorDFe(familia(), regras(), std::make_unique<TConfiguracoesCTe>()) {}

    TConfiguracoesCTe &Configuracoes = static_cast<TConfiguracoesCTe &>(TBrDFe::Configuracoes);
    TConhecimentos Conhecimentos{*this};
    TEventoCTe EventoCTe; // the events to send
    TWebServices WebServices{*this};

    Ponta<TBrCTe, TBrCTeDACTEClass> Ligacao{*this};
    TBrCTeDACTEClass *DACTE() const { return Ligacao.outro(); } // not owned
    void setDACTE(TBrCTeDACTEClass *impressor) { Ligacao.ligar(impressor); }
    TStatusBrCTe Status() const;

    QString GetNomeModeloDFe() const override { return TModeloCTeParaNome(Configuracoes.ModeloDF); }
    double VersaoConfigurada() const override { return TVersaoCTeParaNumero(Configuracoes.VersaoDF); }
    QString NomeSchemaDoServico(const QString &servico) const override;

    // Model 57, 64 or 67; 0: the one of the settings.
    QString GetPathCTe(const QDate &Data, const QString &CNPJ, const QString &IE, int Modelo = 0);

    QString UFDaFormaEmissao() const; // the state, or who stands in for it in the configured way of issue
    static QString GerarChaveContingencia(const TCTe &cte); // 36 digits, for a document not authorised yet

private:
    std::vector<TDocumentoEmitido *> Documentos() const override { return Conhecimentos.todos(); }
    void limparDocumentos() override { Conhecimentos.Clear(); }
    TFilaDeEventos &Eventos() override { return EventoCTe; }
    TServicosDeEmissao &Servicos() override { return WebServices; }
    TBrDFeReport *Impressor() const override { return DACTE(); }
    void imprimir(const TDocumentoEmitido *documento, bool emPDF) override;
    QString Autorizador(int cUF, TdfeTipoEmissao emissao) const override;
    QString ufDoQRCode(int CUF, TdfeTipoAmbiente ambiente, TdfeTipoEmissao emissao) const override;
};

} // namespace cte
