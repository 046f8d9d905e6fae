// Banco do Nordeste.
#include "boleto/banks/bancos.h"

#include "boleto/banks/regional/BrBancoNordesteCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

QString CarteiraToTipoOperacao(const T &titulo)
{
    static constexpr Par operacoes[] = {{u"01", u"21"}, {u"02", u"41"}, {u"04", u"21"},
                                        {u"05", u"41"}, {u"06", u"31"}, {u"I", u"51"}};
    const QString carteira = NumeroDaCarteira(titulo);
    return traduz(operacoes, carteira, carteira).toString();
}

constexpr Registro campoLivre(25, {
    {1, 4, digitos<&C::Agencia>}, {5, 7, digitos<&C::Conta>}, {12, 1, dv<&C::ContaDigito>},
    {13, 8, numero<NumeroEDigito>},
    {21, 2, numero<CarteiraToTipoOperacao>}, {23, 3, zeros}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

const char16_t *carteira(const C &cedente)
{
    const bool banco = cedente.ResponEmissao == tbBancoEmite;
    if (cedente.CaracTitulo == tcSimples) return banco ? u"1" : u"4";
    return cedente.CaracTitulo != tcVinculada ? u"I" : banco ? u"2" : u"5";
}

int diasDeProtesto(const T &titulo) // "99" is none
{
    if (titulo.DiasDeProtesto() == 99)
        throw EBrBoletoException(
            QStringLiteral("Título %1: o banco protesta em até 98 dias.").arg(titulo.NumeroDocumento));
    return titulo.DiasDeProtesto() < 1 ? 99 : titulo.DiasDeProtesto();
}

constexpr Registro cabecalho400 = Cnab400::cabecalhoSimples.com({
    {27, 4, digitos<&C::Agencia>}, {31, 2, zeros}, {33, 7, digitos<&C::Conta>}, {40, 1, dv<&C::ContaDigito>}, {41, 6},
    {80, 15, u"B. DO NORDESTE"}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {2, 16},
    {18, 4, digitos<&C::Agencia>}, {22, 2, zeros}, {24, 7, digitos<&C::Conta>}, {31, 1, dv<&C::ContaDigito>},
    {32, 2, numero<[](const T &t) { return PercentualDaMulta(t).parts() / Money::unit; }>},
    {63, 8, numero<NumeroEDigito>},
    {71, 16, zeros}, {87, 13, valor<&T::ValorDesconto>},
    {108, 1, texto<carteira>},
    {140, 7, zeros}, {147, 1},
    {150, 1, texto<DefineAceiteSimNao>},
    {315, 12, texto<&S::Complemento>},
    {352, 40, texto<Mensagem<0>>},
    {392, 2, numero<diasDeProtesto>},
    {394, 1, zeros}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400}, .titulo = {titulo400}, .fim = {Cnab400::trailer}, .letras = Maiusculas};

// ---- Return files --------------------------------------------------------------------------------------------------

// A column for each reason. Of a title that was paid, columns 17 to 22 hold the date of its credit.
void leColunas(T &titulo, QStringView colunas)
{
    const bool pago = titulo.OcorrenciaOriginal.Tipo == toRetornoLiquidado;
    if (pago) titulo.DataCredito = Lido::como<QDate>(colunas.mid(16, 6));
    for (const Motivo &motivo : Nordeste::colunas)
        if (colunas[motivo.codigo - 1] == u'1' && !(pago && motivo.codigo >= 17 && motivo.codigo <= 22))
            titulo.DescricaoMotivoRejeicaoComando << QString::fromUtf16(motivo.texto);
}

const Leitura arquivoLido = Cnab400::arquivo.sem({aparado<&DadosRetorno::CodigoCedente>}).com({
    {27, 4, aparado<&DadosRetorno::Agencia>},
    {33, 7, aparado<&DadosRetorno::Conta>},
    {40, 1, para<&DadosRetorno::ContaDigito>},
    {120, 6, para<&DadosRetorno::DataCreditoLanc>}});
const Leitura tituloLido = Cnab400::titulo.sem({para<&T::ValorOutrosCreditos>}).com({
    {63, 7, para<LeNumero<>>}, {108, 1, para<&T::setCarteira>}, {280, 77, para<leColunas>}});

const LeiauteRetorno retorno400{
    .arquivo = arquivoLido, .segundaLinha = Cnab400::inscricao, .confere = ConfereTudo,
    .detalhes = {{u'1', tituloLido}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 4, .Digito = 3, .Nome = QStringLiteral("Banco do Nordeste"),
                       .TamanhoMaximoNossoNum = 7, .TamanhoConta = 7, .TamanhoCarteira = 2,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400,
                       .retorno400 = &retorno400, .retorno240 = &Cnab240::retorno,
                       .codigos400 = &Nordeste::codigos, .codigos240 = &Nordeste::codigos};

class TBrBancoNordeste : public TBrBancoClass
{
public:
    explicit TBrBancoNordeste(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override { return Digito11(titulo.NossoNumero(), 8); }
    QString MontarCampoNossoNumero(const T &titulo) const override { return NumeroTracoDigito(titulo); }
    QString MontarCampoCarteira(const T &titulo) const override { return CarteiraToTipoOperacao(titulo); }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        const C &cedente = BrBoleto.Cedente;
        return cedente.Agencia() + QStringLiteral(" / ") + cedente.Conta() + u'-' + cedente.ContaDigito;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoNordeste(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoNordeste>(boleto);
}

} // namespace Boleto
