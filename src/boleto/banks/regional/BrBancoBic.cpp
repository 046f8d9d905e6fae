// Bic collects through Bradesco: slips and returns are bank 237's, the remittance goes to bank 320. Each has its digit.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/regional/BrBancoBicCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

constexpr Registro numeroNoBradesco(11, {
    {1, 2, numero<[](const C &c) { return NumeroDaModalidade(c).rightJustified(3, u'0').mid(1, 2); }>},
    {3, 3, numero<CodigoDoCedente>}, {6, 6, numero<&T::NossoNumero>}});

constexpr Registro campoLivre(25, {
    {1, 4, digitos<&C::Agencia>}, {5, 2, numero<&T::Carteira>}, {7, 11, texto<Montado<numeroNoBradesco>>},
    {18, 7, numero<&C::Conta>}, {25, 1, zeros}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

QString numeroNoArquivo(const T &titulo)
{
    const C &cedente = titulo.BrBoleto.Cedente;
    if (titulo.NossoNumero().isEmpty() && !ClienteEmite(cedente)) return QStringLiteral("0");
    return titulo.NossoNumero() + Digito11OuUm(cedente.Modalidade + titulo.NossoNumero());
}

QString carteira(const T &t) { return CarteiraEntre(t, {9}) ? QStringLiteral("4") : t.Carteira().right(1); }

QString instrucao(const T &t)
{
    return DiasAteOProtesto(t) ? QStringLiteral("0700")
           : CodigoDoMovimento(t) == u"31" ? Instrucoes(t) : QStringLiteral("9999");
}

int tipoDoAvalista(const A &a)
{
    return a.NomeAvalista.trimmed().isEmpty() ? 0 : SoNumeros(a.CNPJCPF).size() == 14 ? 2 : 1;
}

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({
    {1, 11, u"01REMESSA02"},
    {27, 10, numero<CodigoDeTransmissao>}, {37, 7}, {44, 3, numero<&C::Modalidade>},
    {77, 18, u"320BICBANCO"},
    {101, 8, u"01600BPI"}, {109, 7, numero<&R::Numero>}, {116, 2}});

constexpr Registro titulo400 = Cnab400::detalhe.com({ // documents have 15 digits, so the payer stands one further on
    {4, 15, digitos<&C::CNPJCPF>}, {19, 10, numero<CodigoDeTransmissao>}, {29, 34},
    {63, 1, zeros}, {64, 7, texto<numeroNoArquivo>},
    {108, 1, texto<carteira>},
    {111, 10, texto<SeuNumeroOuDocumento>},
    {140, 8, u"32000900"},
    {157, 4, numero<instrucao>},
    {221, 15, digitos<&S::CNPJCPF>}, {236, 40, texto<&S::NomeSacado>}, {276, 40, texto<RuaENumeroJuntos>},
    {316, 12, texto<&S::Bairro>}, {328, 8, digitos<&S::CEP>}, {336, 15, texto<&S::Cidade>}, {351, 2, texto<&S::UF>},
    {353, 1, escolha<TemMulta, u'2', u'3'>}, {354, 6, data<DiaSeguinte>}, {360, 13, valor<PercentualDaMulta>},
    {392, 2, seHouver<DiasAteOProtesto>},
    {394, 1, u"9"}});

constexpr Registro avalista = titulo400.com({
    {1, 1, u"2"},
    {108, 40, texto<&S::NomeSacado>}, {148, 2, seHouver<tipoDoAvalista>}, {150, 15, digitos<&A::CNPJCPF>}, {165, 230}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400}, .titulo = {titulo400, avalista}, .fim = {Cnab400::trailer}, .letras = Maiusculas};

const LeiauteRetorno retorno400{.arquivo = Cnab400::arquivo,
                                .segundaLinha = Cnab400::primeiroTitulo,
                                .confere = ConfereContaECodigo,
                                .detalhes = {{u'1', Cnab400::tituloDe11}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 237, .Digito = 2, .Nome = QStringLiteral("Bradesco"),
                       .TamanhoMaximoNossoNum = 6, .TamanhoConta = 7, .TamanhoCarteira = 2,
                       .usaCodigoTransmissao = true,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400,
                       .retorno400 = &retorno400, .retorno240 = &Cnab240::retorno,
                       .codigos400 = &Bic::codigos, .codigos240 = &Bic::codigos};

class TBrBancoBic : public TBrBancoClass
{
public:
    explicit TBrBancoBic(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override
    {
        return Digito11OuP(titulo.Carteira() + Monta(numeroNoBradesco, titulo));
    }

    QString MontarCampoNossoNumero(const T &titulo) const override
    {
        return titulo.Carteira() + u'/' + Monta(numeroNoBradesco, titulo) + u'-' + CalcularDigitoVerificador(titulo);
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoBic(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoBic>(boleto);
}

} // namespace Boleto
