// Bradesco, close to what the banks have in common.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/BrBancoBradescoCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

QString contaDe7(const C &cedente) { return cedente.Conta().right(7); }

constexpr Registro campoLivre(25, {
    {1, 4, digitos<&C::Agencia>}, {5, 2, numero<&T::Carteira>}, {7, 11, numero<&T::NossoNumero>},
    {18, 7, numero<contaDe7>}, {25, 1, zeros}});

// ---- CNAB 400 -----------------------------------------------------------------------------------------------------

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({{101, 8}, {109, 2, u"MX"}});

const char16_t *temMulta(const T &titulo) { return TemMulta(titulo) ? u"2" : u"0"; }

// An amount counts as its part of the title.
Money percentualDaMulta(const T &titulo)
{
    if (!titulo.MultaValorFixo) return titulo.PercentualMulta;
    return titulo.ValorDocumento() > 0 ? titulo.PercentualMulta * Money(100) / titulo.ValorDocumento() : Money();
}

constexpr Registro titulo400(400, {
    {1, 1, u"1"},
    {2, 20, zeros},
    {22, 3, numero<&T::Carteira>}, {25, 5, digitos<&C::Agencia>}, {30, 7, digitos<&C::Conta>},
    {37, 1, numero<&C::ContaDigito>},
    {38, 25, texto<&T::SeuNumero>},
    {63, 3, zeros},
    {66, 1, texto<temMulta>}, {67, 4, valor<percentualDaMulta>},
    {71, 11, numero<DefineNossoNumeroRemessa>}, {82, 1, texto<DefineDigitoRemessa>},
    {83, 10, valor<&T::ValorDescontoAntDia>},
    {93, 1, texto<DefineCarteiraEnvio>},
    {94, 12},
    {106, 1, u"2"},
    {107, 2},
    {109, 2, texto<Movimento>},
    {111, 10, texto<&T::NumeroDocumento>},
    {121, 6, data<&T::Vencimento>},
    {127, 13, valor<&T::ValorDocumento>},
    {140, 8, zeros},
    {148, 2, texto<DefineEspecieDoc>},
    {150, 1, u"N"},
    {151, 6, data<&T::DataDocumento>},
    {157, 4, numero<DefineCodigoProtesto>},
    {161, 13, valor<&T::ValorMoraJuros>},
    {174, 6, data<&T::DataDesconto>},
    {180, 13, valor<&T::ValorDesconto>},
    {193, 13, valor<&T::ValorIOF>},
    {206, 13, valor<&T::ValorAbatimento>},
    {219, 2, texto<DefineTipoSacado>},
    {221, 14, digitos<&S::CNPJCPF>},
    {235, 40, texto<&S::NomeSacado>},
    {275, 40, texto<Endereco>},
    {315, 12, texto<&S::Mensagem>},
    {327, 8, digitos<&S::CEP>},
    {335, 60, texto<Mensagem<0>>},
    {395, 6, numero<&R::Sequencia>}});

const LeiauteRemessa remessa400{.inicio = {cabecalho400},
                                .titulo = {titulo400, {Cnab400::mensagens, Cnab400::temMensagens}},
                                .fim = {Cnab400::trailer},
                                .letras = Maiusculas};

// ---- CNAB 240 -----------------------------------------------------------------------------------------------------

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({{167, 5, u"06250"}});

QString digito(const T &titulo) { return titulo.BrBoleto.Banco->CalcularDigitoVerificador(titulo); }

const char16_t *codigoDeProtesto(const T &titulo)
{
    return !DiasDoProtesto(titulo) ? u"3" : titulo.TipoDiasProtesto() == diUteis ? u"2" : u"1";
}
const char16_t *codigoDeBaixa(const T &titulo) { return DiasDaBaixa(titulo) ? u"1" : u"2"; }

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {38, 3, numero<&T::Carteira>}, {41, 5, zeros}, {46, 11, numero<&T::NossoNumero>}, {57, 1, texto<digito>},
    {106, 1, u"0"},
    {196, 25, texto<SeuNumeroOuDocumento>},
    {221, 1, texto<codigoDeProtesto>}, {222, 2, numero<DiasDoProtesto>},
    {224, 1, texto<codigoDeBaixa>}, {225, 3, numero<DiasDaBaixa>}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({{154, 1, u"0"}, {155, 15, zerosDepois<&A::CNPJCPF>}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {18, 1, numero<&T::TipoDesconto2>}, {19, 8, data<DefineDataDesconto2>}, {27, 15, valor<&T::ValorDesconto2>},
    {42, 1, numero<&T::TipoDesconto3>}, {43, 8, data<DefineDataDesconto3>}, {51, 15, valor<&T::ValorDesconto3>},
    {100, 100},
    {231, 1, u"3"}});

int descontosOuMulta(const T &titulo) { return titulo.TipoDesconto2 || titulo.TipoDesconto3 || TemMulta(titulo); }

const LeiauteRemessa remessa240{.inicio = {arquivo240, Cnab240::cabecalhoDoLote},
                                .titulo = {segmentoP, segmentoQ, {segmentoR, descontosOuMulta}},
                                .fim = {Cnab240::trailerDoLote, Cnab240::trailerDoArquivo}};

// ---- Return files -------------------------------------------------------------------------------------------------

const Leitura tituloLido400 = Cnab400::titulo.com({
    {22, 3, para<&T::setCarteira>},
    {71, 11, para<&T::setNossoNumero>},
    {166, 3, para<&TBrTituloLiquidacao::Banco>},
    {169, 4, para<&TBrTituloLiquidacao::Agencia>},
    {296, 6, para<&T::DataCredito>},
    {295, 34, para<LeMotivos400>}});

const LeiauteRetorno retorno400{.arquivo = Cnab400::arquivo,
                                .segundaLinha = Cnab400::primeiroTitulo,
                                .confere = ConfereContaECodigo,
                                .detalhes = {{u'1', tituloLido400}}};

const Leitura segmentoT = Cnab240::segmentoT.com({
    {39, 2, para<&T::setCarteira>},
    {46, 11, para<&T::setNossoNumero>},
    {214, 10, para<LeMotivos>}});

const LeiauteRetorno retorno240{.arquivo = Cnab240::arquivo,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereDocumento,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoUSimples, false}}};

// ---- The bank -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 237,
                       .Digito = 2,
                       .Nome = QStringLiteral("BRADESCO"),
                       .TamanhoMaximoNossoNum = 11,
                       .TamanhoConta = 7,
                       .TamanhoCarteira = 2,
                       .LayoutVersaoArquivo = 84,
                       .LayoutVersaoLote = 42,
                       .campoLivre = &campoLivre,
                       .remessa400 = &remessa400,
                       .remessa240 = &remessa240,
                       .retorno400 = &retorno400,
                       .retorno240 = &retorno240,
                       .codigos400 = &Bradesco::codigos400,
                       .codigos240 = &Bradesco::codigos240};

class TBrBancoBradesco : public TBrBancoClass
{
public:
    explicit TBrBancoBradesco(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const TBrTitulo &titulo) const override
    {
        const QString digitos = titulo.Carteira() + titulo.NossoNumero();
        return Resto11(digitos, 7) == 1 ? QStringLiteral("P") : Digito11(digitos, 7);
    }

    QString MontarCampoNossoNumero(const TBrTitulo &titulo) const override
    {
        return titulo.Carteira() + u'/' + titulo.NossoNumero() + u'-' + CalcularDigitoVerificador(titulo);
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoBradesco(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoBradesco>(boleto);
}

} // namespace Boleto
