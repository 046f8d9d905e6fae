#include "cte/componente.h"

#include "base/rotinas.h"
#include "base/validator.h"
#include "cte/partes.h"

namespace cte {

QString TBrCTe::NomeSchemaDoServico(const QString &servico) const
{
    bool ok;
    const TLayOutCTe layout = ServicoParaTLayOutCTe(ok, servico);
    return ok ? TSchemaCTeParaCodigo(TLayOutCTeParaTSchemaCTe(layout)) : QString();
}

QString TBrCTe::GetPathCTe(const QDate &Data, const QString &CNPJ, const QString &IE, int Modelo)
{
    return GetPathDFe(Data, CNPJ, IE, Modelo == 0 ? QString() : familia().modelo(Modelo).elemento);
}

TStatusBrCTe TBrCTe::Status() const
{
    using enum TStatusBrCTe;
    constexpr TStatusBrCTe porAtividade[] = {stCTeIdle,       stCTeStatusServico,   stCTeRecepcao,     stCTeRetRecepcao,
                                             stCTeConsulta,   stCTeRecibo,          stCTeEmail,        stCTeEvento,
                                             stCTeDistDFeInt, stCTeEnvioWebService, stCTeInutilizacao, stCTeCadastro};
    return porAtividade[size_t(Atividade())];
}

// ---- Printer -------------------------------------------------------------------------------------------------------

void TBrCTeDACTEClass::setBrCTE(TBrCTe *componente) { Ligacao.ligar(componente); }

void TBrCTe::imprimir(const TDocumentoEmitido *documento, bool emPDF)
{
    const TCTe *cte = documento ? &static_cast<const Conhecimento *>(documento)->CTe : nullptr;
    if (emPDF) DACTE()->ImprimirDACTePDF(cte);
    else DACTE()->ImprimirDACTe(cte);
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

QString TBrCTe::Autorizador(int cUF, TdfeTipoEmissao emissao) const
{
    switch (emissao) {
    case TdfeTipoEmissao::teSVCRS: return "SVC-RS";
    case TdfeTipoEmissao::teSVCSP: return "SVC-SP";
    default: return SiglaUFDeCodigo(cUF);
    }
}

// These states have no test address of their own for documents issued in contingency.
QString TBrCTe::ufDoQRCode(int CUF, TdfeTipoAmbiente ambiente, TdfeTipoEmissao emissao) const
{
    const bool substituta = ambiente == TdfeTipoAmbiente::taHomologacao && emissao == TdfeTipoEmissao::teSVCSP
                            && (CUF == 41 || CUF == 50 || CUF == 51);
    return substituta ? UFDaFormaEmissao() : SiglaUFDeCodigo(CUF);
}

QString TBrCTe::GerarChaveContingencia(const TCTe &cte)
{
    using enum TdfeTipoEmissao;
    const TParte tomador = Tomador(cte);
    const bool noExterior = tomador.endereco.UF == u"EX";
    const TdfeTipoEmissao emissao = cte.ide.tpEmis;
    const TICMS &icms = cte.imp.ICMS;
    const QString chave = (noExterior ? QStringLiteral("99") : QString::number(tomador.endereco.cMun).left(2))
                          + (emissao == teContingencia || emissao == teDPEC ? u'2'
                             : emissao == teFSDA                            ? u'5'
                                                                            : u'0')
                          + (noExterior ? QString() : SoNumeros(tomador.CNPJCPF)).rightJustified(14, u'0')
                          + InteiroComZeros(cte.vPrest.vTPrest.cents(), 14) + (icms.ICMS00.vICMS.isZero() ? u'2' : u'1')
                          + (icms.ICMSOutraUF.vICMSOutraUF.isZero() ? u'2' : u'1')
                          + InteiroComZeros(cte.ide.dhEmi.date().day(), 2);
    const int digito = chave.size() == 35 ? Validator::elevenDigit(Validator::weightedSum(chave)) : 0;
    return chave + QString::number(digito);
}

} // namespace cte
