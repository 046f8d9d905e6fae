#include "nfe/componente.h"

#include "base/rotinas.h"
#include "dfe/chave.h"
#include "nfe/leitor.h"

namespace nfe {

namespace {

const TFamiliaDFe &familia()
{
    static const TFamiliaDFe nomes{.nome = "NFe",
                                   .sigla = "NF-e",
                                   .documento = "Nota Fiscal",
                                   .impresso = "DANFE",
                                   .espaco = "http://www.portalfiscal.inf.br/nfe",
                                   .assinado = "infNFe",
                                   .modelos = {{55, "NFe", "nfeProc"}},
                                   .lerEvento = CodigoParaTpEventoNFe,
                                   .erro = TFamiliaDFe::erroDoTipo<EBrNFeException>};
    return nomes;
}

} // namespace

void NotaFiscal::ler(const QString &xml)
{
    TNFeR leitor(NFe);
    leitor.Leitor.Arquivo = xml;
    leitor.LerXml();
}

void TNotasFiscais::Imprimir()
{
    if (!m_componente.DANFE()) throw EBrNFeException(QStringLiteral("Componente DANFE não associado."));
    m_componente.DANFE()->ImprimirDANFE();
}

void TNotasFiscais::semDocumento() const { throw EBrNFeException(QStringLiteral("O XML não é o de uma NF-e.")); }

TBrNFe::TBrNFe() : TBrDFe(familia(), std::make_unique<TConfiguracoes>())
{
    Configuracoes.WebServices.ResourceName = QStringLiteral("BrNFeServicos");
}

bool TBrNFe::DistribuicaoDFe(int AcUFAutor, const QString &ACNPJCPF, const QString &AultNSU, const QString &ANSU,
                             const QString &AchNFe)
{
    return WebServices.DistribuicaoDFe.Buscar(AcUFAutor, ACNPJCPF, AultNSU, ANSU, AchNFe);
}

bool TBrNFe::DistribuicaoDFePorUltNSU(int AcUFAutor, const QString &ACNPJCPF, const QString &AultNSU)
{
    return DistribuicaoDFe(AcUFAutor, ACNPJCPF, AultNSU, {});
}

// Without a key the request would be one for everything from the beginning, which the authority punishes.
bool TBrNFe::DistribuicaoDFePorChaveNFe(int AcUFAutor, const QString &ACNPJCPF, const QString &AchNFe)
{
    if (!ChaveAcessoValida(AchNFe)) throw EBrNFeException(u"Chave da NF-e inválida: \"" + AchNFe + u'"');
    return DistribuicaoDFe(AcUFAutor, ACNPJCPF, {}, {}, SoNumeros(AchNFe));
}

} // namespace nfe
