#include "cte/componente.h"

#include "base/rotinas.h"

namespace cte {

namespace {

bool umDe(int status, std::initializer_list<int> valores)
{
    return std::find(valores.begin(), valores.end(), status) != valores.end();
}

} // namespace

QString TBrCTe::NomeSchemaDoServico(const QString &servico) const
{
    bool ok;
    const TLayOutCTe layout = ServicoParaTLayOutCTe(ok, servico);
    return ok ? TSchemaCTeParaCodigo(TLayOutCTeParaTSchemaCTe(layout)) : QString();
}

bool TBrCTe::cStatConfirmado(int status) { return umDe(status, {100, 150}); }
bool TBrCTe::cStatProcessado(int status) { return umDe(status, {100, 110, 150, 301, 302}); }
bool TBrCTe::cStatCancelado(int status) { return umDe(status, {101, 151, 155}); }

QString TBrCTe::GetPathCTe(const QDate &Data, const QString &CNPJ, const QString &IE, int Modelo)
{
    bool ok;
    const TModeloCTe modelo = CodigoParaTModeloCTe(ok, QString::number(Modelo));
    const QString nome = Modelo == 0 ? GetNomeModeloDFe() : ok ? TModeloCTeParaNome(modelo) : QString();
    return GetPath(Configuracoes.Arquivos.PathDFe, nome, CNPJ, IE, Data, nome);
}

// ---- Addresses -----------------------------------------------------------------------------------------------------

QString TBrCTe::UFDaFormaEmissao() const
{
    switch (Configuracoes.Geral.FormaEmissao) {
    case TdfeTipoEmissao::teSVCAN: return "SVC-AN";
    case TdfeTipoEmissao::teSVCRS: return "SVC-RS";
    case TdfeTipoEmissao::teSVCSP: return "SVC-SP";
    case TdfeTipoEmissao::teDPEC:
        return OrgaoDaContingencia(Configuracoes.WebServices.UFCodigo()) == 43 ? "SVC-RS" : "SVC-SP";
    default: return Configuracoes.WebServices.UF();
    }
}

QString TBrCTe::GetURLQRCode(int CUF, TdfeTipoAmbiente ambiente, TdfeTipoEmissao emissao, const QString &chave)
{
    // These states have no test address of their own for documents issued in contingency.
    const bool substituta = ambiente == TdfeTipoAmbiente::taHomologacao && emissao == TdfeTipoEmissao::teSVCSP &&
                            umDe(CUF, {41, 50, 51});
    const QString uf = substituta ? UFDaFormaEmissao() : SiglaUFDeCodigo(CUF);
    QString url = LerURLDeParams("CTe", uf, ambiente, "URL-QRCode");
    if (!url.contains(u'?')) url += u'?';
    const QString digitos = SoNumeros(chave);
    url += u"chCTe=" + digitos + u"&tpAmb=" + TpAmbParaCodigo(ambiente);
    // Nobody has seen such a document yet, so it proves itself.
    if (emissao == TdfeTipoEmissao::teDPEC || emissao == TdfeTipoEmissao::teFSDA)
        url += u"&sign=" + QString::fromLatin1(SSL.CalcHash(digitos.toLatin1(), TSSLDgst::dgstSHA1,
                                                            TSSLHashOutput::outBase64, true));
    return url;
}

QString TBrCTe::GetURLConsulta(int CUF, TdfeTipoAmbiente ambiente)
{
    return LerURLDeParams("CTe", SiglaUFDeCodigo(CUF), ambiente, "URL-ConsultaCTe");
}

// ---- Schemas -------------------------------------------------------------------------------------------------------

QString TBrCTe::GerarNomeArqSchema(TLayOutCTe layout, double versao)
{
    return GerarNomeArqSchema(TLayOutCTeParaTSchemaCTe(layout), versao);
}

QString TBrCTe::GerarNomeArqSchema(TSchemaCTe schema, double versao)
{
    return LocalizarSchema(TSchemaCTeParaCodigo(schema), versao);
}

} // namespace cte
