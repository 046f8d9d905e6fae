// Safra.
#include "boleto/banks/bancos.h"

#include "boleto/banks/major/BrBancoSafraCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

constexpr Registro campoLivre(25, {
    {1, 1, u"7"}, {2, 5, numero<&C::Agencia>}, {7, 8, numero<&C::Conta>}, {15, 1, dv<&C::ContaDigito>},
    {16, 9, numero<&T::NossoNumero>}, {25, 1, u"2"}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Par especies400[] = {{u"DM", u"01"}, {u"NP", u"02"}, {u"NS", u"03"}, {u"RC", u"05"}, {u"DS", u"09"}};

int diasDeProtesto(const T &titulo) { return titulo.Instrucao3.toInt(); }
QString segundaInstrucao(const T &t) { return diasDeProtesto(t) >= 1 ? QStringLiteral("10") : t.Instrucao2; }
int tipoDoPagador(const S &sacado) { return sacado.Pessoa == pFisica ? 1 : Empresa(sacado) ? 2 : 3; }

constexpr Registro multa(13, {{1, 6, data<DefineDataMulta>}, {7, 4, valor<PercentualDaMulta>}, {11, 3, zeros}});

void multaOuAbatimento(Linha &linha, const Origem &origem) // instruction 16 is the fine
{
    const T &t = *origem.titulo;
    const bool pedida = t.Instrucao1.startsWith(u"16") || t.Instrucao2.startsWith(u"16");
    if (Entrada(t) && TemMulta(t) && pedida) linha.texto(Monta(multa, t));
    else linha.valor(t.ValorAbatimento);
}

// Three digits: after file 999 comes file 1.
int arquivo(const R &remessa) { return (remessa.Numero - 1) % 999 + 1; }

constexpr Registro cabecalho400 = Cnab400::cabecalhoSimples.com({
    {27, 5, numero<&C::Agencia>}, {32, 8, numero<&C::Conta>}, {40, 1, dv<&C::ContaDigito>}, {41, 6},
    {392, 3, numero<arquivo>}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {18, 5, numero<&C::Agencia>}, {23, 8, numero<&C::Conta>}, {31, 1, dv<&C::ContaDigito>},
    {63, 9, numero<&T::NossoNumero>},
    {102, 3, zeros},
    {106, 2, numero<diasDeProtesto>},
    {108, 1, numero<&T::Carteira>},
    {148, 2, aDireita<Especie<especies400>>},
    {150, 1, texto<DefineAceite>},
    {157, 2, numero<&T::Instrucao1>}, {159, 2, numero<segundaInstrucao>},
    {206, 13, multaOuAbatimento},
    {219, 2, numero<tipoDoPagador>},
    {315, 10, texto<&S::Bairro>}, {325, 2},
    {352, 30, texto<&A::NomeAvalista>},
    {389, 3, u"422"}, {392, 3, numero<arquivo>}});

constexpr Registro trailer400 = Cnab400::trailer.com({
    {369, 8, numero<&R::Titulos>}, {377, 15, valor<&R::Total>}, {392, 3, numero<arquivo>}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400}, .titulo = {Parte(titulo400).comoEsta()}, .fim = {trailer400}, .letras = Maiusculas};

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

QStringView especie240(const T &titulo)
{
    static constexpr Par especies[] = {{u"DM", u"02"}, {u"DS", u"04"}, {u"NP", u"12"}, {u"NR", u"13"},
                                       {u"RC", u"17"}, {u"AP", u"20"}, {u"CH", u"97"}, {u"ND", u"98"}};
    const QStringView codigo = Especie<especies>(titulo);
    if (std::none_of(std::begin(especies), std::end(especies), [codigo](const Par &par) { return codigo == par.para; }))
        throw EBrBoletoException(QStringLiteral("Espécie de documento informada incorretamente"));
    return codigo;
}

int tipoDeCobranca(const C &c)
{
    return c.CaracTitulo == tcVinculada ? 5 : c.CaracTitulo == tcCaucionada ? 3 : c.CaracTitulo == tcDescontada ? 4 : 1;
}
template <int tipo> bool daCobranca(const T &titulo) { return tipoDeCobranca(titulo.BrBoleto.Cedente) == tipo; }

QString codigoDosJuros(const T &t)
{
    return !TemJuros(t) ? QStringLiteral("3") : t.CodigoMora().isEmpty() ? QStringLiteral("1") : t.CodigoMora();
}
int codigoDoDesconto(const T &t) { return t.TipoDesconto <= tdPercentualAteDataInformada ? t.TipoDesconto : 0; }

QString codigoDeProtesto(const T &titulo)
{
    if (!DiasDoProtesto(titulo)) return QStringLiteral("3");
    if (titulo.Instrucao1.size() == 1 && QStringView(u"124589").contains(titulo.Instrucao1)) return titulo.Instrucao1;
    return titulo.TipoDiasProtesto() == diUteis ? QStringLiteral("2") : QStringLiteral("1");
}

constexpr Registro arquivo240 = Cnab240::cabecalhoSimples.com({
    {33, 20, texto<&C::CodigoCedente>}, {72, 1}, {103, 30, u"BANCO SAFRA S/A"}, {167, 5, u"01600"}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({
    {34, 20, texto<&C::CodigoCedente>}, {73, 1},
    {200, 8, data<[](const Origem &o) { return o.boleto.DataCreditoLanc; }>}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {58, 1, numero<&T::Carteira>},
    {59, 1, texto<[](const C &c) { return c.TipoCarteira == tctRegistrada ? u"1" : u"2"; }>},
    {60, 1, texto<DefineTipoDocumento>}, {61, 1, numero<tipoDeCobranca>}, {62, 1, u"2"},
    {63, 15, texto<[](const T &t) { return t.NumeroDocumento.isEmpty() ? t.NossoNumero() : t.NumeroDocumento; }>},
    {101, 5, digitos<&C::Agencia>},
    {107, 2, texto<especie240>},
    {118, 1, texto<codigoDosJuros>},
    {142, 1, numero<codigoDoDesconto>},
    {221, 1, texto<codigoDeProtesto>}, {222, 2, numero<DiasDoProtesto>},
    {224, 1, texto<[](const T &t) { return t.Instrucao2.trimmed(); }>}, {225, 3, numero<DiasDaBaixa>}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {154, 1, texto<TipoDoAvalistaComDocumento>}, {210, 3, u"422"}, {213, 20, texto<&T::NossoNumero>}});

const LeiauteRemessa remessa240{
    .inicio = {arquivo240, lote240},
    .titulo = {Parte(segmentoP).comoEsta(), Parte(segmentoQ, Entrada).comoEsta(),
               Parte(Cnab240::segmentoRSimples, Entrada).comoEsta()},
    .fim = {Cnab240::trailerDoLotePorTipo<daCobranca<1>, daCobranca<5>, daCobranca<3>, daCobranca<4>>,
            Cnab240::trailerDoArquivo},
    .letras = Maiusculas};

// ---- Return files --------------------------------------------------------------------------------------------------

void leRecusa(T &titulo, QStringView codigo)
{
    if (OcorrenciaEntre(titulo, {3})) LeMotivo(titulo, codigo);
}

const Leitura arquivo400 = {
    {27, 14, aparado<&DadosRetorno::CodigoCedente>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {392, 3, para<&DadosRetorno::NumeroArquivo>}};
const Leitura primeiroTitulo = Cnab400::inscricao.com({
    {18, 5, aparado<&DadosRetorno::Agencia>}, {22, 1, para<&DadosRetorno::AgenciaDigito>},
    {23, 8, aparado<&DadosRetorno::Conta>}, {31, 1, para<&DadosRetorno::ContaDigito>}});
const Leitura tituloLido = Cnab400::titulo.com({
    {63, 9, para<LeNumero<>>},
    {105, 3, para<leRecusa>},
    {108, 1, para<&T::setCarteira>},
    {174, 2, para<&T::EspecieDoc>},
    {296, 6, para<&T::DataCredito>}});

const LeiauteRetorno retorno400{
    .arquivo = arquivo400, .segundaLinha = primeiroTitulo, .confere = ConfereContaECodigo,
    .detalhes = {{u'1', tituloLido}}};

const Leitura segmentoT = Cnab240::segmentoTComCarteira.com({
    {38, 9, para<LeNumero<>>}, {214, 10, para<LeTodosOsMotivos>}});

const LeiauteRetorno retorno240{.arquivo = Cnab240::arquivoComConvenioDe9,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereDocumento,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoU, false}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 422, .Digito = 7, .Nome = QStringLiteral("Banco Safra"),
                       .TamanhoMaximoNossoNum = 9, .TamanhoAgencia = 5, .TamanhoConta = 8, .TamanhoCarteira = 1,
                       .InstrucaoDaMulta400 = QStringLiteral("16"),
                       .LayoutVersaoArquivo = 87, .LayoutVersaoLote = 45,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400, .remessa240 = &remessa240,
                       .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &Safra::codigos400, .codigos240 = &Safra::codigos240};

class TBrBancoSafra : public TBrBancoClass
{
public:
    explicit TBrBancoSafra(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override { return Digito11OuUm(titulo.NossoNumero()); }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        const C &cedente = BrBoleto.Cedente;
        return cedente.Agencia() + QStringLiteral(" / ") + cedente.Conta()
               + cedente.ContaDigito.rightJustified(1, u'0');
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoSafra(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoSafra>(boleto);
}

} // namespace Boleto
