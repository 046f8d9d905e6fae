// ABC Brasil. Its CNAB 400 remittance goes to Santander, in that bank's form; there is no such return.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/regional/BrBancoABCBrasilCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"

namespace Boleto {

namespace {

constexpr Registro campoLivre(25, {
    {1, 4, digitos<&C::Agencia>}, {5, 3, numero<NumeroDaModalidade>}, {8, 7, numero<NumeroDaOperacao>},
    {15, 10, numero<&T::NossoNumero>}, {25, 1, texto<Digito>}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Par especies[] = {
    {u"DM", u"01"}, {u"NP", u"02"}, {u"NS", u"03"}, {u"RC", u"05"}, {u"DS", u"06"}, {u"LC", u"07"}};

int carteira(const T &titulo)
{
    const int numero = titulo.Carteira().toInt();
    return numero == 101 ? 5 : numero == 201 ? 6 : numero == 102 ? 4 : numero;
}

QString agenciaCobradora(const T &titulo)
{
    const C &cedente = titulo.BrBoleto.Cedente;
    return carteira(titulo) == 5 ? SoNumeros(cedente.Agencia()) + cedente.AgenciaDigito : QString();
}

template <int qual> QString instrucao(const T &titulo) // a protest is "06", in the first place that is free
{
    QString dadas[] = {titulo.Instrucao1.trimmed(), titulo.Instrucao2.trimmed()};
    if (DiasAteOProtesto(titulo) && dadas[0] != u"06" && dadas[1] != u"06")
        dadas[!dadas[0].isEmpty()] = QStringLiteral("06");
    return dadas[qual];
}

QString avalista(const T &t)
{
    return t.BrBoleto.Cedente.TipoInscricao == pJuridica ? QString() : t.Sacado.SacadoAvalista.NomeAvalista;
}

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({
    {27, 20, numero<CodigoDeTransmissao>}, {77, 18, u"033SANTANDER"}, {101, 16, zeros}, {117, 275}, {392, 3, zeros}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {18, 20, zerosDepois<CodigoDeTransmissao>},
    {63, 7, numero<&T::NossoNumero>}, {70, 1, texto<Digito>},
    {71, 6, data<&T::DataAbatimento>},
    {78, 1, escolha<TemMulta, u'4', u'0'>}, {79, 4, valor<PercentualDaMulta>},
    {83, 15, zeros},
    {102, 6, data<&T::DataMoraJuros>},
    {108, 1, numero<carteira>},
    {140, 3, u"033"}, {143, 5, numero<agenciaCobradora>},
    {148, 2, texto<Especie<especies>>},
    {157, 2, zerosDepois<instrucao<0>>}, {159, 2, zerosDepois<instrucao<1>>},
    {352, 30, texto<avalista>},
    {383, 1, u"I"}, {384, 1, texto<[](const C &c) { return c.Conta().right(1); }>}, {385, 1, texto<&C::ContaDigito>},
    {392, 2, numero<DiasAteOProtesto>}});

constexpr Registro mensagem400 = titulo400.com({ // one for each line
    {1, 17, u"2"}, {38, 10}, {48, 2, u"01"},
    {50, 50, texto<[](const Origem &o) { return o.titulo->Mensagem.value(o.vez); }>},
    {100, 283}, {392, 2}});

const LeiauteRemessa remessa400{.inicio = {cabecalho400},
                                .titulo = {titulo400, {mensagem400, [](const T &t) { return int(t.Mensagem.size()); }}},
                                .fim = {Cnab400::trailerComTotal},
                                .letras = Maiusculas};

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

int caracteristica(const T &t)
{
    return t.CaracTitulo == tcVinculada ? 5 : t.CaracTitulo == tcCaucionada ? 3 : t.CaracTitulo == tcDescontada ? 4 : 1;
}
template <int qual> bool tem(const T &titulo) { return caracteristica(titulo) == qual; }
bool descontoComData(const T &titulo) { return DefineDataDesconto(titulo).isValid(); }
QString endereco(const S &s) { return s.Logradouro.trimmed() + u' ' + s.Numero.trimmed() + s.Complemento.trimmed(); }

QString umDe(const QString &instrucao, QStringView aceitos, QChar senao, const char16_t *mensagem)
{
    const QString dada = instrucao.trimmed();
    if (dada.size() > 1 || !aceitos.contains(dada)) throw EBrBoletoException(QString::fromUtf16(mensagem));
    return dada.isEmpty() ? QString(senao) : dada;
}
QString codigoDeProtesto(const T &titulo)
{
    if (!DiasAteOProtesto(titulo)) return QStringLiteral("3");
    return umDe(titulo.Instrucao1, u"01239", u'1', u"Código de protesto informado incorretamente");
}
QString codigoDeBaixa(const T &titulo)
{
    return umDe(titulo.Instrucao2, u"123", u'2', u"Código de baixa/devolução informado incorretamente");
}

constexpr Registro arquivo240 = Cnab240::cabecalhoSimples.com({
    {33, 20, texto<NumeroDoConvenio>}, {53, 20, texto<NumeroDoConvenio>}, {73, 30, texto<NomeSimples>},
    {103, 30, u"BANCO ABC BRASIL"}, {164, 3, u"040"}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({
    {14, 3, u"030"}, {34, 20, texto<NumeroDoConvenio>}, {54, 20, texto<NumeroDoConvenio>},
    {74, 30, texto<NomeSimples>}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {18, 20, texto<NumeroDoConvenio>},
    {38, 6, u"500000"}, {44, 3, numero<&C::Modalidade>}, {47, 11, numero<NumeroEDigito>},
    {58, 1, numero<caracteristica>}, {59, 3, u"122"}, {62, 1, texto<DefineDistribuicao>},
    {63, 15, texto<SeuNumeroOuDocumento>},
    {106, 3, u"002"},
    {109, 1, texto<DefineAceiteSimNao>},
    {118, 1, escolha<TemJuros, u'1', u'3'>},
    {142, 1, escolha<descontoComData, u'1', u'0'>},
    {196, 25, texto<NumeroEDigito>},
    {221, 1, texto<codigoDeProtesto>}, {222, 2, numero<DiasAteOProtesto>},
    {224, 1, texto<codigoDeBaixa>}, {225, 3, numero<DiasDaBaixa>}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {74, 40, texto<endereco>},
    {154, 1, texto<TipoDoAvalistaComDocumento>}});

constexpr Registro segmentoR = Cnab240::segmentoRSimples.com({ // the fine has four decimals
    {66, 1, escolha<TemMulta, u'2', u'0'>},
    {75, 15, valor<[](const T &t) { return PercentualDaMulta(t) * Money(100); }>}});

using N = TBrDadosNFe;
constexpr Registro segmentoY = Cnab240::segmentoR.com({ // the first two invoices
    {14, 1, u"Y"}, {18, 2, u"52"},
    {20, 15, texto<Nota<&N::NumNFe, 0>>}, {35, 15, valor<Nota<&N::ValorNFe, 0>>},
    {50, 8, data<Nota<&N::EmissaoNFe, 0>>}, {58, 44, texto<Nota<&N::ChaveNFe, 0>>},
    {102, 15, texto<Nota<&N::NumNFe, 1>>}, {117, 15, valor<Nota<&N::ValorNFe, 1>>},
    {132, 8, data<Nota<&N::EmissaoNFe, 1>>}, {140, 44, numero<Nota<&N::ChaveNFe, 1>>},
    {184, 57}});

const LeiauteRemessa remessa240{
    .inicio = {arquivo240, lote240},
    .titulo = {segmentoP, segmentoQ, segmentoR,
               {segmentoY, [](const T &t) -> int { return !t.ListaDadosNFe.empty(); }}},
    .fim = {Cnab240::trailerDoLotePorTipo<tem<1>, tem<5>, tem<3>, tem<4>>, Cnab240::trailerDoArquivo}};

// ---- Return files --------------------------------------------------------------------------------------------------

const Leitura arquivoLido = Cnab240::arquivo
    .sem({aparado<&DadosRetorno::Convenio>, aparado<&DadosRetorno::Agencia>, aparado<&DadosRetorno::Conta>})
    .com({{33, 20, aparado<&DadosRetorno::CodigoCedente>}});
const Leitura segmentoT = Cnab240::segmentoTComPagador.com({
    {47, 10, para<LeNumero<>>}, {59, 15, para<&T::SeuNumero>}, {214, 10, para<LeMotivos>}});

const LeiauteRetorno retorno240{.arquivo = arquivoLido,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereInscricao,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoUSimples, false}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 246, .Digito = 2, .Nome = QStringLiteral("ABC Brasil"),
                       .TamanhoConta = 8, .TamanhoCarteira = 3, .usaCodigoTransmissao = true, .usaOperacao = true,
                       .SemInstrucao240 = {},
                       .campoLivre = &campoLivre, .remessa400 = &remessa400, .remessa240 = &remessa240,
                       .retorno240 = &retorno240,
                       .codigos400 = &ABCBrasil::codigos400, .codigos240 = &ABCBrasil::codigos240};

class TBrBancoABCBrasil : public TBrBancoClass
{
public:
    explicit TBrBancoABCBrasil(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString DefineLocalPagamento() const override
    {
        return QStringLiteral("Pagável preferencialmente na Rede Bradesco ou Bradesco Expresso");
    }

    QString CalcularDigitoVerificador(const T &titulo) const override
    {
        const C &cedente = BrBoleto.Cedente;
        return Modulo10(cedente.Agencia() + cedente.Modalidade.rightJustified(3, u'0') + titulo.NossoNumero());
    }

    QString MontarCampoNossoNumero(const T &titulo) const override
    {
        return BrBoleto.Cedente.Modalidade + u'/' + NumeroTracoDigito(titulo);
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoABCBrasil(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoABCBrasil>(boleto);
}

} // namespace Boleto
