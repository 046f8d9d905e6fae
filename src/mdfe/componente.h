// The component through which the program issues, closes and cancels manifests. It sends, asks and reports as
// dfe/emissao/emissor.h tells.
//
//     Manifesto &manifesto = mdfe.Manifestos.Add();
//     manifesto.MDFe... = ...;
//     mdfe.Enviar(1, false);                                   // signs, validates, sends; throws a refusal
//     if (manifesto.Confirmado()) ... manifesto.MDFe.procMDFe.nProt ...
#pragma once

#include "dfe/emissao/emissor.h"
#include "mdfe/evento.h"
#include "mdfe/impressor.h"
#include "mdfe/manifestos.h"
#include "mdfe/webservices.h"

namespace mdfe {

class TConfiguracoesMDFe : public TConfiguracoes
{
public:
    TConfiguracoesMDFe();

    TVersaoMDFe VersaoDF = TVersaoMDFe::ve300; // of every new document

    void GravarIni(Ini &ini) const;
    void LerIni(const Ini &ini);
};

class TBrMDFe : public TEmissorDFe
{
public:
    TBrMDFe() : TEmissorDFe(familia(), regras(), std::make_unique<TConfiguracoesMDFe>()) {}

    TConfiguracoesMDFe &Configuracoes = static_cast<TConfiguracoesMDFe &>(TBrDFe::Configuracoes);
    TManifestos Manifestos{*this};
    TEventoMDFe EventoMDFe; // the event to send
    TWebServices WebServices{*this};

    Ponta<TBrMDFe, TBrMDFeDAMDFeClass> Ligacao{*this};
    TBrMDFeDAMDFeClass *DAMDFE() const { return Ligacao.outro(); } // not owned
    void setDAMDFE(TBrMDFeDAMDFeClass *impressor) { Ligacao.ligar(impressor); }
    TStatusBrMDFe Status() const;

    // ---- Beside what every issued document can. All throw what went wrong or was refused. ----
    bool Cancelamento(const QString &AJustificativa, qint64 ALote); // of every loaded document
    bool ConsultarMDFeNaoEnc(const QString &ACNPJCPF) { return WebServices.ConsultaMDFeNaoEnc(ACNPJCPF); }
    bool DistribuicaoDFePorUltNSU(const QString &ACNPJCPF, const QString &AultNSU);
    bool DistribuicaoDFePorNSU(const QString &ACNPJCPF, const QString &ANSU);
    bool DistribuicaoDFePorChaveMDFe(const QString &ACNPJCPF, const QString &AchMDFe); // the authority has none yet

    // ---- The event ----
    void ImprimirEvento();
    void ImprimirEventoPDF();
    QString TextoDoEvento();                 // with the authority's answer, once it has one
    void EnviarEmailEvento(TEmailDFe email); // adds its text and its sheet to the message

    QString GetPathMDFe(const QDate &Data, const QString &CNPJ, const QString &IE)
    {
        return GetPathDFe(Data, CNPJ, IE);
    }
    double VersaoConfigurada() const override { return VersaoMDFeToDbl(Configuracoes.VersaoDF); }
    QString NomeSchemaDoServico(const QString &servico) const override;
    static TSchemaMDFe IdentificaSchema(const QString &AXML);      // of a manifest or an event
    static TSchemaMDFe IdentificaSchemaModal(const QString &AXML); // schErro without a mode of transport

private:
    std::vector<TDocumentoEmitido *> Documentos() const override { return Manifestos.todos(); }
    void limparDocumentos() override { Manifestos.Clear(); }
    TFilaDeEventos &Eventos() override { return EventoMDFe; }
    TServicosDeEmissao &Servicos() override { return WebServices; }
    TBrDFeReport *Impressor() const override { return DAMDFE(); }
    void imprimir(const TDocumentoEmitido *documento, bool emPDF) override;
};

} // namespace mdfe
