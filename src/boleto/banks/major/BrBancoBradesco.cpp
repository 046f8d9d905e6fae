// Bradesco, close to what the banks have in common.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/major/BrBancoBradescoCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

constexpr Registro campoLivre(25, {
    {1, 4, digitos<&C::Agencia>}, {5, 2, numero<&T::Carteira>}, {7, 11, numero<&T::NossoNumero>},
    {18, 7, numero<&C::Conta>}, {25, 1, zeros}});

// ---- CNAB 400 -----------------------------------------------------------------------------------------------------

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({{101, 8}, {109, 2, u"MX"}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {2, 20, zeros},
    {22, 3, numero<&T::Carteira>}, {25, 5, digitos<&C::Agencia>}, {30, 7, digitos<&C::Conta>},
    {37, 1, dv<&C::ContaDigito>},
    {63, 3, zeros},
    {66, 1, escolha<TemMulta, u'2', u'0'>}, {67, 4, valor<PercentualDaMulta>},
    {71, 11, numero<DefineNossoNumeroRemessa>}, {82, 1, texto<DefineDigitoRemessa>},
    {83, 10, valor<&T::ValorDescontoAntDia>},
    {93, 1, texto<DefineCarteiraEnvio>},
    {106, 1, u"2"},
    {140, 3, zeros},
    {157, 4, numero<DefineCodigoProtesto>},
    {275, 40, texto<Endereco>},
    {315, 12, texto<&S::Mensagem>},
    {335, 60, texto<Mensagem<0>>}});

const LeiauteRemessa remessa400{.inicio = {cabecalho400},
                                .titulo = {titulo400, {Cnab400::mensagens, Cnab400::temMensagens}},
                                .fim = {Cnab400::trailer},
                                .letras = Maiusculas};

// ---- CNAB 240 -----------------------------------------------------------------------------------------------------

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({
    {33, 20, numero<NumeroDoConvenio>}, {167, 5, u"06250"}});

const char16_t *codigoDeProtesto(const T &titulo)
{
    return !DiasDoProtesto(titulo) ? u"3" : titulo.TipoDiasProtesto() == diUteis ? u"2" : u"1";
}
const char16_t *codigoDeBaixa(const T &titulo) { return DiasDaBaixa(titulo) ? u"1" : u"2"; }

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {38, 3, numero<&T::Carteira>}, {41, 5, zeros}, {46, 11, numero<&T::NossoNumero>}, {57, 1, texto<Digito>},
    {106, 1, u"0"},
    {196, 25, texto<SeuNumeroOuDocumento>},
    {221, 1, texto<codigoDeProtesto>}, {222, 2, numero<DiasDoProtesto>},
    {224, 1, texto<codigoDeBaixa>}, {225, 3, numero<DiasDaBaixa>}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {154, 1, u"0"}, {155, 15, zerosDepois<[](const A &a) { return SoNumeros(a.CNPJCPF); }>}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {18, 1, numero<&T::TipoDesconto2>}, {19, 8, data<DefineDataDesconto2>}, {27, 15, valor<&T::ValorDesconto2>},
    {42, 1, numero<&T::TipoDesconto3>}, {43, 8, data<DefineDataDesconto3>}, {51, 15, valor<&T::ValorDesconto3>},
    {100, 100},
    {231, 1, u"3"}});

int descontosOuMulta(const T &titulo) { return titulo.TipoDesconto2 || titulo.TipoDesconto3 || TemMulta(titulo); }

const LeiauteRemessa remessa240{.inicio = {arquivo240, Cnab240::cabecalhoDoLote},
                                .titulo = {segmentoP, segmentoQ, {segmentoR, descontosOuMulta}},
                                .fim = {Cnab240::trailerDoLote, Cnab240::trailerDoArquivo}};

// ---- The bank -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 237,
                       .Digito = 2,
                       .Nome = QStringLiteral("BRADESCO"),
                       .TamanhoMaximoNossoNum = 11,
                       .TamanhoConta = 7,
                       .TamanhoCarteira = 2,
                       .nomeiaRemessa = true, // CB, day, month and two characters
                       .LayoutVersaoArquivo = 84,
                       .LayoutVersaoLote = 42,
                       .campoLivre = &campoLivre,
                       .remessa400 = &remessa400,
                       .remessa240 = &remessa240,
                       .retorno400 = &Cnab400::retorno,
                       .retorno240 = &Cnab240::retorno,
                       .codigos400 = &Bradesco::codigos400,
                       .codigos240 = &Bradesco::codigos240};

class TBrBancoBradesco : public TBrBancoClass
{
public:
    explicit TBrBancoBradesco(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const TBrTitulo &titulo) const override
    {
        return Digito11OuP(titulo.Carteira() + titulo.NossoNumero());
    }

    QString MontarCampoNossoNumero(const TBrTitulo &titulo) const override
    {
        return titulo.Carteira() + u'/' + NumeroTracoDigito(titulo);
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoBradesco(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoBradesco>(boleto);
}

} // namespace Boleto
