// The component through which the program issues CT-es: its settings, the documents at hand, their schemas and the
// addresses that are printed on them.
#pragma once

#include "cte/conhecimentos.h"
#include "cte/evento.h"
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

// Prints the DACTE. It is made where there are reports, and handed to the component.
class TBrCTeDACTEClass : public TBrDFeReport
{
public:
    TdfeTipoImpressao TipoDACTE = {};
    virtual void ImprimirDACTe(const std::vector<const TCTe *> &documentos) = 0;
    virtual void ImprimirDACTePDF(const std::vector<const TCTe *> &documentos) = 0; // into PathPDF; ArquivoPDF names it
};

class TBrCTe : public TBrDFe
{
public:
    TBrCTe() : TBrDFe(std::make_unique<TConfiguracoesCTe>()) {}

    TConfiguracoesCTe &Configuracoes = static_cast<TConfiguracoesCTe &>(TBrDFe::Configuracoes);
    TConhecimentos Conhecimentos{*this};
    TEventoCTe EventoCTe;
    TBrCTeDACTEClass *DACTE = nullptr; // not owned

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

    // ---- Schema files; empty when there is none ----
    QString GerarNomeArqSchema(TLayOutCTe layout, double versao);
    QString GerarNomeArqSchema(TSchemaCTe schema, double versao);
};

} // namespace cte
