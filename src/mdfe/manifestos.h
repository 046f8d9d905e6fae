// The manifests that a component works on: each one's model, with all that an issued document has
// (dfe/emissao/documento.h).
#pragma once

#include "dfe/emissao/documento.h"
#include "mdfe/modelo.h"

namespace mdfe {

class TBrMDFe;

class Manifesto : public TDocumentoEmitido
{
public:
    explicit Manifesto(TBrMDFe &componente); // as the settings have it

    TMDFe MDFe;

    Identificacao identificacao() const override;

    bool ValidarRegrasdeNegocios(); // those that the authority would refuse it for; ErroRegrasdeNegocios lists them
    const QString &ErroRegrasdeNegocios() const { return m_regras; }
    bool LerArqIni(const QString &texto); // fills and generates it; the component takes the text's layout
    QString GerarMDFeIni() const;

private:
    TProtDFe &protocoloDoModelo() override { return MDFe.procMDFe; }
    TSignature &assinatura() override { return MDFe.signature; }
    void ler(const QString &xml) override;
    QString escrever() override;
    QString suplemento(const QString &qrCode) override;

    TBrMDFe &m_mdfe;
    QString m_regras;
};

class TManifestos : public TColecaoEmitida<Manifesto, TBrMDFe>
{
public:
    using TColecaoEmitida::TColecaoEmitida;

    void GerarMDFe() { gerar(); }
    // Both try every document; `Erros` has what is wrong with each.
    bool VerificarAssinatura(QString &Erros);
    bool ValidarRegrasdeNegocios(QString &Erros);
    bool GravarXML(const QString &NomeArquivo = {});

    bool LoadFromStream(QIODevice &AStream, bool AGerarMDFe = false);
    bool LoadFromIni(const QString &texto) { return Add().LerArqIni(texto); }
    QString GerarIni() const; // of the first one
};

} // namespace mdfe
