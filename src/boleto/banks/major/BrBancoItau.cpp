// Itaú. Some carteiras are collected directly by the payee: CNAB 400 has records of their own for them.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/major/BrBancoItauCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"

namespace Boleto {

namespace {

constexpr Registro campoLivre(25, {
    {1, 3, numero<&T::Carteira>}, {4, 8, numero<&T::NossoNumero>}, {12, 1, texto<Digito>},
    {13, 4, digitos<&C::Agencia>}, {17, 5, digitos<&C::Conta>}, {22, 1, digitos<&C::ContaDigito>}, {23, 3, zeros}});

// ---- Both layouts -------------------------------------------------------------------------------------------------

QStringView especie(const T &titulo)
{
    static constexpr Par especies[] = {
        {u"DM", u"01"}, {u"NP", u"02"}, {u"NS", u"03"}, {u"ME", u"04"}, {u"RC", u"05"}, {u"CT", u"06"},
        {u"CTR", u"06"}, {u"CS", u"07"}, {u"CSG", u"07"}, {u"DS", u"08"}, {u"LC", u"09"}, {u"ND", u"13"},
        {u"DD", u"15"}, {u"EC", u"16"}, {u"PS", u"17"}, {u"CPS", u"17"}, {u"BDP", u"18"}};
    return traduz(especies, titulo.EspecieDoc, u"99");
}

// To the protest or to the credit bureau; none unless it is after the due date.
int dias(const T &titulo)
{
    switch (titulo.CodigoNegativacao) {
    case cnNaoProtestar: case cnNaoNegativar: return 0;
    case cnNegativar: return DiasAte(titulo.DataNegativacao(), titulo) ? titulo.DiasDeNegativacao() : 0;
    default: return DiasAte(titulo.DataProtesto(), titulo) ? titulo.DiasDeProtesto() : 0;
    }
}

// ---- CNAB 400 -----------------------------------------------------------------------------------------------------

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({
    {27, 4, digitos<&C::Agencia>}, {31, 2, zeros}, {33, 5, numero<&C::Conta>}, {38, 1, dv<&C::ContaDigito>}, {39, 8},
    {101, 294}});

// The title's own instruction, or protest in calendar or working days, or the credit bureau.
QString instrucao(const T &titulo)
{
    const QString propria = titulo.Instrucao1.trimmed().rightJustified(2, u'0');
    if (propria != u"00") return propria;
    if (DiasAte(titulo.DataProtesto(), titulo))
        return titulo.TipoDiasProtesto() == diUteis ? QStringLiteral("35") : QStringLiteral("34");
    return DiasAte(titulo.DataNegativacao(), titulo) ? QStringLiteral("66") : propria;
}

constexpr Registro titulo400(400, {
    {1, 1, u"1"},
    {2, 2, numero<DefineTipoInscricao>},
    {4, 14, digitos<&C::CNPJCPF>},
    {18, 4, digitos<&C::Agencia>}, {22, 2, zeros}, {24, 5, digitos<&C::Conta>}, {29, 1, texto<&C::ContaDigito>},
    {30, 4},
    {34, 4, zeros},
    {38, 25, texto<&T::SeuNumero>},
    {63, 8, numero<&T::NossoNumero>},
    {71, 13, zeros},
    {84, 3, aDireita<&T::Carteira>},
    {87, 21},
    {108, 1, u"I"},
    {109, 2, texto<CodigoDoMovimento>},
    {111, 10, texto<&T::NumeroDocumento>},
    {121, 6, data<&T::Vencimento>},
    {127, 13, valor<&T::ValorDocumento>},
    {140, 3, u"341"},
    {143, 5, zeros},
    {148, 2, texto<especie>},
    {150, 1, texto<DefineAceite>},
    {151, 6, data<&T::DataDocumento>},
    {157, 2, numero<instrucao>},
    {159, 2, numero<&T::Instrucao2>},
    {161, 13, valor<&T::ValorMoraJuros>},
    {174, 6, data<DefineDataDesconto>},
    {180, 13, valor<&T::ValorDesconto>},
    {193, 13, valor<&T::ValorIOF>},
    {206, 13, valor<&T::ValorAbatimento>},
    {219, 2, numero<TipoPessoa>},
    {221, 14, digitos<&S::CNPJCPF>},
    {235, 30, texto<&S::NomeSacado>},
    {265, 10},
    {275, 40, texto<Endereco>},
    {315, 12, texto<&S::Bairro>},
    {327, 8, digitos<&S::CEP>},
    {335, 15, texto<&S::Cidade>},
    {350, 2, texto<&S::UF>},
    {352, 30, texto<&A::NomeAvalista>},
    {382, 4},
    {386, 6, data<DefineDataMoraJuros>},
    {392, 2, numero<dias>},
    {394, 1},
    {395, 6, numero<&R::Sequencia>}});

constexpr Registro multa400(400, {
    {1, 1, u"2"},
    {2, 1, texto<DefineCodigoMulta>},
    {3, 8, data<&T::DataMulta>},
    {11, 13, valor<&T::PercentualMulta>},
    {24, 371},
    {395, 6, numero<&R::Sequencia>}});

QString enderecoDoAvalista(const A &avalista)
{
    return avalista.Logradouro + u' ' + avalista.Numero + u' ' + avalista.Complemento;
}

// A later discount; blanks when there is none.
template <auto data> void dataSe(Linha &linha, const Origem &origem)
{
    const QDate dia = data(*origem.titulo);
    dia.isValid() ? linha.data(dia) : linha.texto({});
}
template <auto valor> void valorSe(Linha &linha, const Origem &origem)
{
    const Money quanto = origem.titulo->*valor;
    quanto > 0 ? linha.valor(quanto) : linha.texto({});
}

constexpr Registro emailEAvalista400(400, {
    {1, 1, u"5"},
    {2, 120, texto<&S::Email>},
    {122, 2, numero<DefineTipoSacadoAvalista>},
    {124, 14, digitos<&A::CNPJCPF>},
    {138, 40, texto<enderecoDoAvalista>},
    {178, 12, texto<&A::Bairro>},
    {190, 8, digitos<&A::CEP>},
    {198, 15, texto<&A::Cidade>},
    {213, 2, texto<&A::UF>},
    {215, 139},
    {354, 6, dataSe<DefineDataDesconto2>}, {360, 13, valorSe<&T::ValorDesconto2>},
    {373, 6, dataSe<DefineDataDesconto3>}, {379, 13, valorSe<&T::ValorDesconto3>},
    {392, 3},
    {395, 6, numero<&R::Sequencia>}});

QString localSimples(const T &titulo) { return TiraAcentos(titulo.LocalPagamento); }

constexpr Registro direta400(400, {
    {1, 2, u"61"},
    {3, 4, digitos<&C::Agencia>}, {7, 2, zeros}, {9, 5, digitos<&C::Conta>}, {14, 1, texto<&C::ContaDigito>},
    {15, 3, aDireita<&T::Carteira>}, {18, 8, numero<&T::NossoNumero>}, {26, 1, texto<Digito>}, {27, 1, zeros},
    {28, 4, u"R$"},
    {32, 13, valor<&T::ValorDocumento>},
    {45, 10, texto<&T::SeuNumero>},
    {55, 6, data<&T::Vencimento>},
    {61, 2, texto<especie>},
    {63, 1, texto<DefineAceite>},
    {64, 6, data<&T::DataDocumento>},
    {70, 2, numero<TipoPessoa>},
    {72, 15, digitos<&S::CNPJCPF>},
    {87, 30, texto<&S::NomeSacado>},
    {117, 9},
    {126, 40, texto<Endereco>},
    {166, 12, texto<&S::Bairro>},
    {178, 8, digitos<&S::CEP>},
    {186, 15, texto<&S::Cidade>},
    {201, 2, texto<&S::UF>},
    {203, 30, texto<&A::NomeAvalista>},
    {233, 4},
    {237, 55, texto<localSimples>},
    {292, 55},
    {347, 2, u"01"},
    {349, 15, zerosDepois<&A::CNPJCPF>},
    {364, 31},
    {395, 6, numero<&R::Sequencia>}});

constexpr Registro mensagensDaDireta400(400, {
    {1, 2, u"62"},
    {3, 69, texto<Mensagem<0>>}, {72, 69, texto<Mensagem<1>>}, {141, 69, texto<Mensagem<2>>},
    {210, 69, texto<Mensagem<3>>}, {279, 69, texto<Mensagem<4>>},
    {348, 47},
    {395, 6, numero<&R::Sequencia>}});

int eDireta(const T &titulo) { return CarteiraEntre(titulo, {102, 103, 107, 172, 173, 196}); }
int comum(const T &titulo) { return !eDireta(titulo); }
int comMulta(const T &titulo) { return comum(titulo) && TemMulta(titulo); }
int comEmailOuAvalista(const T &titulo)
{
    return comum(titulo) && !(titulo.Sacado.Email.isEmpty() && titulo.Sacado.SacadoAvalista.CNPJCPF.isEmpty());
}
int diretaComMensagem(const T &titulo) { return eDireta(titulo) && !titulo.Mensagem.isEmpty(); }

const LeiauteRemessa remessa400{.inicio = {cabecalho400},
                                .titulo = {{titulo400, comum},
                                           {multa400, comMulta},
                                           {emailEAvalista400, comEmailOuAvalista},
                                           {direta400, eDireta},
                                           {mensagensDaDireta400, diretaComMensagem}},
                                .fim = {Cnab400::trailer},
                                .letras = MaiusculasSimples};

// ---- CNAB 240 -----------------------------------------------------------------------------------------------------

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({
    {33, 20}, {58, 1}, {71, 1}, {72, 1, dv<&C::ContaDigito>}, {172, 54}, {226, 3, zeros}, {229, 12}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({{34, 20}, {59, 1}, {72, 1}, {73, 1, dv<&C::ContaDigito>}});

const char16_t *devolucao(const T &titulo) { return DiasDaBaixa(titulo) ? u"1" : u"0"; }

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {23, 1}, {24, 7, zeros}, {31, 5, digitos<&C::Conta>}, {36, 1}, {37, 1, texto<&C::ContaDigito>},
    {38, 3, aDireita<&T::Carteira>}, {41, 8, numero<&T::NossoNumero>}, {49, 1, texto<Digito>}, {50, 8}, {58, 5, zeros},
    {63, 10, texto<&T::NumeroDocumento>}, {73, 5},
    {106, 1, u"0"},
    {107, 2, texto<especie>},
    {118, 1, u"0"},
    {142, 1, u"0"},
    {221, 1, texto<DefineCodigoNegativacao>}, {222, 2, numero<dias>},
    {224, 1, texto<devolucao>}, {225, 2, numero<DiasDaBaixa>},
    {227, 13, zeros}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {34, 30, texto<&S::NomeSacado>}, {64, 10}, {170, 30, texto<&A::NomeAvalista>}, {200, 10}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {18, 1, u"0"}, {19, 8, data<DefineDataDesconto2>}, {27, 15, valor<&T::ValorDesconto2>},
    {42, 1, u"0"}, {43, 8, data<DefineDataDesconto3>}, {51, 15, valor<&T::ValorDesconto3>},
    {100, 100}});

int entradaOuAlteracao(const T &titulo)
{
    const QStringView movimento = CodigoDoMovimento(titulo);
    return movimento == u"01" || movimento == u"49" || movimento == u"31";
}

constexpr Registro trailerDoLote = Cnab240::trailerDoLote.com({
    {24, 6, numero<&R::Titulos>}, {30, 17, valor<&R::Total>}, {47, 69, zeros}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, segmentoQ, {segmentoR, entradaOuAlteracao}},
                                .fim = {trailerDoLote, Cnab240::trailerDoArquivo}};

// ---- Return files -------------------------------------------------------------------------------------------------

void leData(T &titulo, QStringView dia)
{
    titulo.DataOcorrencia = titulo.DataBaixa = Lido::como<QDate>(dia);
}

void leEspecie(T &titulo, QStringView codigo)
{
    static constexpr Par especies[] = {
        {u"00", u"99"}, {u"01", u"DM"}, {u"02", u"NP"}, {u"03", u"NS"}, {u"04", u"ME"}, {u"05", u"RC"}, {u"06", u"CT"},
        {u"07", u"CS"}, {u"08", u"DS"}, {u"09", u"LC"}, {u"13", u"ND"}, {u"15", u"DD"}, {u"16", u"EC"}, {u"17", u"PS"}};
    titulo.EspecieDoc = traduz(especies, codigo, u"DV").toString();
}

void leLiquidacao(T &titulo, QStringView codigo)
{
    titulo.CodigoLiquidacao = codigo.toString();
    titulo.CodigoLiquidacaoDescricao = traduz(Itau::canais, codigo, {}).toString();
}

// One reason of four digits, or four of two.
bool motivoLongo(const T &titulo)
{
    const TBrTipoOcorrencia tipo = titulo.OcorrenciaOriginal.Tipo;
    return tipo == toRetornoAlegacaoDoSacado || tipo == toRetornoInstrucaoCancelada
           || tipo == toRetornoInstrucaoProtestoRejeitadaSustadaOuPendente;
}
void leMotivoLongo(T &titulo, QStringView codigo)
{
    if (motivoLongo(titulo) && codigo.toInt()) LeMotivo(titulo, codigo);
}
void leMotivosCurtos(T &titulo, QStringView codigos)
{
    if (!motivoLongo(titulo)) LeMotivos(titulo, codigos);
}

const Leitura arquivoLido400 = {
    {27, 4, aparado<&DadosRetorno::Agencia>},
    {33, 5, aparado<&DadosRetorno::Conta>},
    {38, 1, para<&DadosRetorno::ContaDigito>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {109, 5, para<&DadosRetorno::NumeroArquivo>},
    {114, 6, para<&DadosRetorno::DataCreditoLanc>}};
const Leitura primeiroTitulo400 = {{2, 2, para<LeInscricao>}, {4, 14, para<LeDocumento>}};
const Leitura tituloLido400 = Cnab400::titulo.com({
    {63, 8, para<LeNumero<>>},
    {83, 3, para<&T::setCarteira>},
    {111, 6, para<leData>},
    {166, 3, para<&TBrTituloLiquidacao::Banco>},
    {169, 4, para<&TBrTituloLiquidacao::Agencia>},
    {174, 2, para<leEspecie>},
    {296, 6, para<&T::DataCredito>},
    {325, 30, para<&S::NomeSacado>},
    {393, 2, para<leLiquidacao>},
    {302, 4, para<leMotivoLongo>},
    {378, 8, para<leMotivosCurtos>}});

const LeiauteRetorno retorno400{.arquivo = arquivoLido400,
                                .segundaLinha = primeiroTitulo400,
                                .confere = ConfereTudo,
                                .detalhes = {{u'1', tituloLido400}}};

const Leitura segmentoT = Cnab240::segmentoT.com({
    {38, 3, para<&T::setCarteira>},
    {41, 8, para<LeNumero<>>},
    {59, 10, para<&T::NumeroDocumento>},
    {214, 10, para<LeMotivos>}});

const LeiauteRetorno retorno240{.arquivo = Cnab240::arquivo,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereDocumento,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoUSimples, false}}};

// ---- The bank -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 341,
                       .Digito = 7,
                       .Nome = QStringLiteral("BANCO ITAU SA"),
                       .TamanhoMaximoNossoNum = 8,
                       .TamanhoConta = 5,
                       .TamanhoCarteira = 3,
                       .CodigosMoraAceitos = QStringLiteral("1235"),
                       .exigeAgenciaDigito = false,
                       .LayoutVersaoArquivo = 40,
                       .LayoutVersaoLote = 30,
                       .campoLivre = &campoLivre,
                       .remessa400 = &remessa400,
                       .remessa240 = &remessa240,
                       .retorno400 = &retorno400,
                       .retorno240 = &retorno240,
                       .codigos400 = &Itau::codigos400,
                       .codigos240 = &Itau::codigos240};

class TBrBancoItau : public TBrBancoClass
{
public:
    explicit TBrBancoItau(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const TBrTitulo &titulo) const override
    {
        const TBrCedente &cedente = BrBoleto.Cedente;
        const bool soCarteira = CarteiraEntre(
            titulo, {104, 105, 112, 113, 116, 117, 119, 126, 131, 134, 135, 136, 145, 147, 150, 166, 168, 212});
        return Modulo10((soCarteira ? QString() : cedente.Agencia() + cedente.Conta()) + titulo.Carteira()
                        + titulo.NossoNumero());
    }

    QString MontarCampoNossoNumero(const TBrTitulo &titulo) const override
    {
        return titulo.Carteira() + u'/' + NumeroTracoDigito(titulo);
    }

    QString MontarCampoCodigoCedente(const TBrTitulo &) const override
    {
        const TBrCedente &cedente = BrBoleto.Cedente;
        return cedente.Agencia() + u'/' + cedente.Conta() + u'-' + cedente.ContaDigito;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoItau(TBrBoleto &boleto) { return std::make_unique<TBrBancoItau>(boleto); }

} // namespace Boleto
