// CrediSIS. Its CNAB 400 files have the two forms of Banco do Brasil's, by the length of the agreement.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/cooperative/BrBancoCredisisCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

using Cnab400::convenio, Cnab400::convenioDe7;

constexpr Registro numeroCompleto(20, {
    {1, 3, u"097"}, {4, 1, texto<Digito>}, {5, 4, digitos<&C::Agencia>},
    {9, 6, numero<[](const C &c) { return SoNumeros(NumeroDoConvenio(c)).left(6); }>},
    {15, 6, numero<&T::NossoNumero>}});
constexpr Registro campoLivre(25, {{1, 5, zeros}, {6, 20, texto<Montado<numeroCompleto>>}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Par especies400[] = {
    {u"DMI", u"03"}, {u"DSI", u"05"}, {u"NP", u"12"}, {u"RC", u"17"}, {u"ME", u"21"}, {u"NF", u"23"}};

constexpr Registro comConvenioDe4(11, {{1, 4, numero<convenio>}, {5, 7, numero<&T::NossoNumero>}});
constexpr Registro comConvenioDe6(11, {{1, 6, numero<convenio>}, {7, 5, numero<&T::NossoNumero>}});

QString FormatarNossoNumero(const T &titulo)
{
    if (CarteiraNumeradaPeloBanco(titulo)) return {};
    const QString numero = convenio(titulo.BrBoleto.Cedente);
    if (numero.size() <= 6) return Monta(numero.size() <= 4 ? comConvenioDe4 : comConvenioDe6, titulo);
    return numero.size() == 7 ? numero + titulo.NossoNumero() : titulo.NossoNumero();
}

// Protest after 3 to 5 days has a code for each, after other days code 06 and their number; "07" is none.
bool diasNoCodigo(const T &titulo) { return DiasAteOProtesto(titulo) >= 3 && DiasAteOProtesto(titulo) <= 5; }
int diasDeProtesto(const T &titulo) { return diasNoCodigo(titulo) ? 0 : DiasAteOProtesto(titulo); }
QString instrucao(const T &titulo)
{
    if (!DiasAteOProtesto(titulo)) return QStringLiteral("07");
    if (!titulo.Instrucao1.trimmed().isEmpty()) return titulo.Instrucao1;
    return QString::number(diasNoCodigo(titulo) ? DiasAteOProtesto(titulo) : 6);
}

constexpr Registro cabecalho400 = Cnab400::cabecalhoComConvenio.com({{80, 15, u"097CENTRALCRED"}});
constexpr Registro cabecalhoCurto = cabecalho400.com({{41, 6, numero<convenio>}});
constexpr Registro cabecalhoDe7 = cabecalho400.com({{130, 7, numero<convenio>}});

constexpr Registro detalhe = Cnab400::detalheComConvenio.com({
    {102, 5, texto<[](const T &t) { return TipoDeCobranca(t, t.BrBoleto.Cedente.CaracTitulo); }>},
    {140, 3, u"001"},
    {148, 2, zerosAntes<Especie<especies400>>},
    {157, 2, numero<instrucao>}, {159, 2, numero<&T::Instrucao2>},
    {174, 6, DataDescontoOuPorDia},
    {392, 2, seHouver<diasDeProtesto>}});

constexpr Registro detalheCurto = detalhe.com({
    {32, 6, aDireita<convenio>},
    {63, 11, numero<FormatarNossoNumero>},
    {74, 1, texto<[](const T &t) { return CarteiraNumeradaPeloBanco(t) ? QString() : Digito(t); }>},
    {75, 4, zeros}, {86, 3, numero<&C::Modalidade>}, {89, 13, zeros}});

constexpr Registro detalheDe7 = detalhe.com({
    {1, 1, u"7"},
    {32, 7, aDireita<convenio>}, {39, 25, texto<&T::SeuNumero>},
    {64, 17, numero<FormatarNossoNumero>},
    {81, 4, zeros}, {92, 3, numero<&C::Modalidade>}, {95, 7, zeros}});

const LeiauteRemessa remessaCurta{
    .inicio = {cabecalhoCurto}, .titulo = {detalheCurto, Cnab400::multa}, .fim = {Cnab400::trailer},
    .letras = MaiusculasSimples};
const LeiauteRemessa remessaDe7{
    .inicio = {cabecalhoDe7}, .titulo = {detalheDe7, Cnab400::multa}, .fim = {Cnab400::trailer},
    .letras = MaiusculasSimples};

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

constexpr Par especiesDo240[] = {
    {u"DMI", u"03"}, {u"DSI", u"05"}, {u"NP", u"12"}, {u"RC", u"17"}, {u"NE", u"21"}, {u"NF", u"23"}};

template <auto quantia> qint64 quatroCasas(const T &titulo) { return std::invoke(quantia, titulo).cents() * 100; }
int codigoDeProtesto(const T &t) { return t.DataProtesto().isValid() ? t.TipoDiasProtesto() + 1 : 3; }

constexpr Registro arquivo240 = Cnab240::cabecalhoSimples.com({
    {58, 1}, {72, 1}, {73, 30, texto<NomeSimples>}, {103, 30, u"097CENTRALCREDI"}, {164, 8, u"101"}, {223, 3, u"CSP"}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({{14, 3, u"060"}, {59, 1}, {73, 1}, {200, 8}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {23, 1},
    {38, 20, texto<Montado<numeroCompleto>>},
    {58, 3, u"11"}, {61, 2, texto<DefineEmissaoEDistribuicao>},
    {101, 5, digitos<&C::Agencia>},
    {107, 2, texto<Especie<especiesDo240>>},
    {118, 1, escolha<TemJuros, u'1', u'3'>}, {127, 15, numero<quatroCasas<&T::ValorMoraJuros>>},
    {142, 1, texto<CodigoDoDescontoPorData>}, {151, 15, numero<quatroCasas<&T::ValorDesconto>>},
    {166, 30},
    {221, 1, numero<codigoDeProtesto>}, {222, 2, numero<DiasAteOProtesto>},
    {224, 1}, {230, 10}});

constexpr Registro segmentoQ = Cnab240::segmentoQSimples.com({
    {154, 16}, {210, 3, u"097"}, {213, 20, texto<Montado<numeroCompleto>>}});

constexpr Registro segmentoR = Cnab240::segmentoRSimples.com({
    {18, 1, numero<&T::TipoDesconto2>},
    {19, 8, data<[](const T &t) { return t.TipoDesconto2 ? t.DataDesconto2 : QDate(); }>},
    {27, 15, seHouver<&T::ValorDesconto2>},
    {43, 23},
    {66, 1, escolha<TemMulta, u'2', u'1'>}, {67, 8, seHouver<DefineDataMulta>},
    {75, 15, numero<quatroCasas<PercentualDaMulta>>},
    {100, 40, texto<&T::Instrucao1>}, {140, 40, texto<&T::Instrucao2>}});

constexpr Registro trailerDoLote = Cnab240::trailerDoLote.com({{47, 69}});
constexpr Registro trailerDoArquivo = Cnab240::trailerDoArquivo.com({{30, 6}});

const LeiauteRemessa remessa240{
    .inicio = {arquivo240, lote240}, .titulo = {segmentoP, segmentoQ, segmentoR},
    .fim = {trailerDoLote, trailerDoArquivo}};

// ---- Return files --------------------------------------------------------------------------------------------------

void leNumeroCurto(T &titulo, QStringView campo) // the agreement stands before it
{
    LeNossoNumero(titulo, campo, campo.right(convenio(titulo.BrBoleto.Cedente).size() <= 4 ? 7 : 5));
}

void leDocumentoOuNumero(T &titulo, QStringView documento)
{
    if (documento.trimmed().isEmpty()) titulo.NumeroDocumento = titulo.NossoNumero();
}

const Leitura tituloCurto = Cnab400::tituloComConvenio.com({
    {63, 11, para<leNumeroCurto>}, {81, 2, para<Cnab400::leMotivoDoComando>},
    {109, 2, para<Cnab400::leLiquidacaoSemZero>}});
const Leitura tituloDe7 = Cnab400::tituloComConvenioDe7.com({
    {71, 10, para<LeNumero<4>>}, {87, 2, para<Cnab400::leMotivoDoComando>}});

const LeiauteRetorno retorno400 = Cnab400::retornoPorConvenio(tituloCurto, tituloDe7);

const Leitura segmentoT = Cnab240::segmentoTComCarteira.com({
    {52, 6, para<LeNumero<>>}, {59, 15, para<leDocumentoOuNumero>}, {214, 10, para<LeTodosOsMotivos>}});

const LeiauteRetorno retorno240{.arquivo = Cnab240::arquivoComConvenioDe9,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereInscricao,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoUSimples, false}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 97, .Digito = 3, .Nome = QStringLiteral("CrediSIS"),
                       .TamanhoMaximoNossoNum = 6, .TamanhoConta = 12, .TamanhoCarteira = 2,
                       .CodigosMoraAceitos = QStringLiteral("123"),
                       .EspecieDeServico = QStringLiteral("DSI"), .SemInstrucao240 = {},
                       .campoLivre = &campoLivre, .remessa400 = &remessaCurta, .remessa240 = &remessa240,
                       .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &Credisis::codigos400, .codigos240 = &Credisis::codigos240};

class TBrBancoCredisis : public TBrBancoClass
{
public:
    explicit TBrBancoCredisis(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override { return Digito11OuUm(titulo.NossoNumero()); }
    QString MontarCampoNossoNumero(const T &titulo) const override { return Monta(numeroCompleto, titulo); }

    bool BancoNumera(const T &titulo) const override
    {
        return BrBoleto.LayoutRemessa == c400 && CarteiraNumeradaPeloBanco(titulo);
    }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        const C &c = BrBoleto.Cedente;
        return c.Agencia() + u'-' + c.AgenciaDigito + u'/' + ContaSemZeros(c) + u'-' + c.ContaDigito;
    }

    QString MontarCampoCarteira(const T &titulo) const override
    {
        const QString &modalidade = BrBoleto.Cedente.Modalidade;
        return modalidade.isEmpty() ? titulo.Carteira() : titulo.Carteira() + u'/' + modalidade;
    }

    const LeiauteRemessa *leiauteRemessa() const override
    {
        return BrBoleto.LayoutRemessa == c400 && convenioDe7(BrBoleto.Cedente)
               ? &remessaDe7 : TBrBancoClass::leiauteRemessa();
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoCredisis(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoCredisis>(boleto);
}

} // namespace Boleto
