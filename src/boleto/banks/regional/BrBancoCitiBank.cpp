// Citibank. Its returns are read, but their codes are not known.
#include "boleto/banks/bancos.h"

#include "boleto/banks/regional/BrBancoCitiBankCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

constexpr Registro conta(10, {{1, 10, digitos<&C::Conta>}}); // its first digit is not in the bar code
constexpr Registro campoLivre(25, {
    {1, 1, u"3"}, {2, 3, numero<&T::Carteira>}, {5, 9, texto<[](const T &t) { return Monta(conta, t).mid(1); }>},
    {14, 12, numero<NumeroEDigito>}});

constexpr Par especies[] = {{u"DM", u"03"}, {u"DMI", u"03"}, {u"", u"99"}};

constexpr Registro arquivo240 = Cnab240::cabecalhoSimples.com({
    {33, 20, texto<CodigoDoCedente>}, {53, 5, zeros}, {58, 1}, {71, 2}, {164, 8, u"04001600"}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({
    {14, 3, u"030"}, {34, 20, texto<CodigoDoCedente>}, {54, 5, zeros}, {59, 1}, {72, 2}, {184, 8, zeros}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {18, 5, zeros}, {23, 1}, {36, 1},
    {38, 20, texto<NumeroEDigito>},
    {58, 1, seHouver<&C::Modalidade>}, {60, 1}, {61, 1, escolha<ClienteEmite, u'2', u'1'>}, {62, 1},
    {63, 10, texto<&T::NumeroDocumento>}, {73, 5},
    {107, 2, texto<Especie<especies>>},
    {118, 9, u"100000000"},
    {142, 1, u"1"}, {143, 8, data<[](const T &t) { return TemDesconto(t) ? t.Vencimento() : QDate(); }>},
    {196, 25, texto<&T::NumeroDocumento>},
    {221, 1, escolha<DiasAteOProtesto, u'1', u'3'>}, {222, 2, numero<DiasAteOProtesto>},
    {224, 1, escolha<DiasDaBaixa, u'1', u'2'>}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {74, 40, texto<RuaVirgulaNumero>}, {154, 1, texto<TipoDoAvalistaComDocumento>}, {213, 6, zeros}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, segmentoQ},
                                .fim = {Cnab240::trailerDoLoteComTotal, Cnab240::trailerDoArquivo}};

const DadosBanco dados{.Numero = 745, .Digito = 5, .Nome = QStringLiteral("CITIBANK"),
                       .TamanhoMaximoNossoNum = 11, .TamanhoAgencia = 5, .TamanhoConta = 12, .TamanhoCarteira = 3,
                       .exigeAgenciaDigito = false, .exigeContaDigito = false,
                       .campoLivre = &campoLivre, .remessa240 = &remessa240,
                       .retorno400 = &Cnab400::retorno, .retorno240 = &Cnab240::retorno,
                       .codigos240 = &CitiBank::codigos};

class TBrBancoCitiBank : public TBrBancoClass
{
public:
    explicit TBrBancoCitiBank(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override { return Digito11(titulo.NossoNumero()); }
    QString MontarCampoNossoNumero(const T &titulo) const override { return NumeroTracoDigito(titulo); }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        const auto com = [](const QString &digito) { return digito.trimmed().isEmpty() ? QString() : u'-' + digito; };
        const C &c = BrBoleto.Cedente;
        return c.Agencia().right(5) + com(c.AgenciaDigito) + u'/' + c.Conta() + com(c.ContaDigito);
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoCitiBank(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoCitiBank>(boleto);
}

} // namespace Boleto
