// Cecred. The bank knows a title by the account and nine digits.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/cooperative/BrBancoCecredCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

constexpr Registro numeroCompleto(17, {{1, 8, digitos<ContaEDigito>}, {9, 9, numero<&T::NossoNumero>}});
constexpr auto MontarNossoNumeroCompleto = Montado<numeroCompleto>;

constexpr Registro campoLivre(25, {
    {1, 6, digitos<NumeroDoConvenio>}, {7, 17, texto<MontarNossoNumeroCompleto>}, {24, 2, zerosDepois<&T::Carteira>}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Par especies[] = {{u"DM", u"01"}, {u"NP", u"02"}, {u"NS", u"03"}, {u"RC", u"05"},
                            {u"LC", u"08"}, {u"DS", u"12"}, {u"ND", u"13"}, {u"", u"00"}};

int diasDeProtesto400(const T &t) { return Entrada(t) || CodigoDoMovimento(t) == u"09" ? DiasAteOProtesto(t) : 0; }
int instrucao(const T &t) { return diasDeProtesto400(t) ? 6 : CodigoDoMovimento(t) == u"02" ? 44 : 0; }

constexpr Registro cabecalho400 = Cnab400::cabecalhoComConvenio.com({
    {80, 15, u"CECRED"}, {130, 7, digitos<&C::Convenio>}});

constexpr Registro titulo400 = Cnab400::detalheComConvenio.com({
    {1, 1, u"7"},
    {32, 7, digitos<&C::Convenio>},
    {39, 25, texto<&T::SeuNumero>},
    {64, 17, texto<MontarNossoNumeroCompleto>},
    {81, 4, zeros},
    {92, 3, digitos<&C::Modalidade>},
    {95, 7, zeros},
    {102, 5, texto<[](const T &t) { return TipoDeCobranca(t, t.CaracTitulo); }>},
    {148, 2, texto<Especie<especies>>},
    {157, 2, numero<instrucao>}, {159, 2, zeros},
    {174, 6, zeros},
    {193, 13, zeros},
    {275, 40, texto<RuaVirgulaNumero>},
    {392, 2, seHouver<diasDeProtesto400>}});

const LeiauteRemessa remessa400{.inicio = {cabecalho400},
                                .titulo = {titulo400, {Cnab400::multa, TemMulta}},
                                .fim = {Cnab400::trailer},
                                .letras = MaiusculasSimples};

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

int codigoDosJuros(const T &t)
{
    return !DefineDataMoraJuros(t).isValid() || t.CodigoMoraJuros > cjTaxaMensal ? 3 : t.CodigoMoraJuros + 1;
}

int codigoDeProtesto(const T &titulo) // protest, the credit bureau, neither
{
    const TBrCodigoNegativacao codigo = titulo.CodigoNegativacao;
    return codigo == cnProtestarCorrido || codigo == cnProtestarUteis ? 1 : codigo == cnNegativar ? 2 : 3;
}
int diasDeProtesto(const T &t)
{
    if (codigoDeProtesto(t) == 1) return DiasAteOProtesto(t) ? t.DiasDeProtesto() : 0;
    return codigoDeProtesto(t) == 2 && DiasAte(t.DataNegativacao(), t) ? t.DiasDeNegativacao() : 0;
}
bool multaEmDinheiro(const T &titulo) { return titulo.CodigoMulta == cmValorFixo; }

constexpr Registro arquivo240 = Cnab240::cabecalhoSimples.com({
    {33, 20, texto<&C::Convenio>}, {73, 30, texto<NomeSimples>}, {103, 30, u"CEDRED"}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({{34, 20, texto<&C::Convenio>}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {38, 20, texto<MontarNossoNumeroCompleto>},
    {58, 1, texto<[](const T &t) { return t.CaracTitulo == tcVendor ? u"1" : DefineCaracTitulo(t); }>},
    {61, 2, texto<DefineEmissaoEDistribuicao>},
    {107, 2, texto<[](const T &t) { return t.EspecieDoc == u"DM" ? u"02" : u"04"; }>},
    {118, 1, numero<codigoDosJuros>},
    {142, 1, numero<&T::CodigoDesconto>},
    {221, 1, numero<codigoDeProtesto>}, {222, 2, numero<diasDeProtesto>},
    {224, 1, u"2"}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {66, 1, escolha<multaEmDinheiro, u'1', u'2'>}, {67, 8, data<MultaComOsJuros>},
    {75, 15, valor<[](const T &t) { return multaEmDinheiro(t) ? MultaSobreOValor(t) : t.PercentualMulta; }>},
    {100, 80}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, Cnab240::segmentoQSimples, {segmentoR, TemMulta}},
                                .fim = {Cnab240::trailerDoLoteComTotal, Cnab240::trailerDoArquivo}};

// ---- Return files --------------------------------------------------------------------------------------------------

void leNumero(T &titulo, QStringView campo) { LeNossoNumero(titulo, campo, campo.trimmed().right(9)); }

const Leitura arquivo400 = Cnab400::arquivoComConvenio.sem({para<Cnab400::leConvenio>}).com({
    {41, 6, para<&DadosRetorno::CodigoCedente>}});
const Leitura tituloLido = Cnab400::tituloComConvenioDe7.com({
    {64, 17, para<leNumero>}, {81, 2, para<Cnab400::leMotivoDoComando>}, {306, 13, para<&T::ValorRecebido>}});

const LeiauteRetorno retorno400{
    .arquivo = arquivo400, .segundaLinha = Cnab240::nada, .confere = ConfereTudo, .detalhes = {{u'7', tituloLido}}};

const Leitura segmentoT = Cnab240::segmentoTComCarteira.com({
    {38, 20, para<leNumero>}, {214, 10, para<LeTodosOsMotivos>}});
const Leitura segmentoU = Cnab240::segmentoUSimples.sem({para<&T::ValorOutrasDespesas>}).com({
    {108, 15, para<&T::ValorOutrosCreditos>}});

const LeiauteRetorno retorno240{.arquivo = Cnab240::arquivo,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereDocumento,
                                .detalhes = {{u'T', segmentoT}, {u'U', segmentoU, false}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 85, .Digito = 1, .Nome = QStringLiteral("Banco Cecred"),
                       .TamanhoMaximoNossoNum = 17, .TamanhoConta = 8, .TamanhoCarteira = 2, .exigeContaDigito = false,
                       .LayoutVersaoArquivo = 87, .LayoutVersaoLote = 45,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400, .remessa240 = &remessa240,
                       .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &Cecred::codigos400, .codigos240 = &Cecred::codigos240};

class TBrBancoCecred : public TBrBancoClass
{
public:
    explicit TBrBancoCecred(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString DefineLocalPagamento() const override
    {
        return QStringLiteral("Pagar preferencialmente nas cooperativas do Sistema Ailos.");
    }

    int CalcularTamMaximoNossoNumero(const QString &, const QString &) const override
    {
        if (BrBoleto.Cedente.Conta().isEmpty())
            throw EBrBoletoException(QStringLiteral("Banco Cecred requer que a conta seja informada."));
        return TamanhoMaximoNossoNum;
    }

    QString CalcularDigitoVerificador(const T &titulo) const override // the remainder by the weights 9 down to 2
    {
        return QString::number((11 - Resto11(MontarNossoNumeroCompleto(titulo))) % 11).left(1);
    }

    QString MontarCampoNossoNumero(const T &titulo) const override { return MontarNossoNumeroCompleto(titulo); }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoCecred(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoCecred>(boleto);
}

} // namespace Boleto
