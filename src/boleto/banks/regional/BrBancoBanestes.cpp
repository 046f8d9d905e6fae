// Banestes.
#include "boleto/banks/bancos.h"

#include "boleto/banks/regional/BrBancoBanestesCodigos.h"
#include "boleto/banks/regional/asbace.h"
#include "boleto/cnab240.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

QString modalidade(const C &cedente) { return cedente.Modalidade.isEmpty() ? QStringLiteral("4") : cedente.Modalidade; }

constexpr Registro chave(23, {
    {1, 8, numero<&T::NossoNumero>}, {9, 11, numero<ContaEDigito>}, {20, 1, numero<modalidade>}, {21, 3, u"021"}});
constexpr Registro campoLivre(25, {{1, 25, texto<ChaveASBACE<chave>>}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Registro cabecalho400 = Cnab400::cabecalhoSimples.com({{27, 11, numero<ContaEDigito>}, {38, 9}});

constexpr Registro titulo400 = Asbace::titulo400.com({
    {18, 11, numero<ContaEDigito>},
    {63, 10, numero<NumeroEDigito>},
    {161, 1, texto<[](const T &t) { return t.CodigoMoraJuros == cjValorDia ? u"0" : u"1"; }>}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400}, .titulo = {titulo400}, .fim = {Cnab400::trailer}, .letras = Maiusculas};

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

bool descontada(const T &titulo) { return CarteiraEntre(titulo, {1}); }
bool caucionada(const T &titulo) { return CarteiraEntre(titulo, {3, 13}); }
bool comum(const T &titulo) { return !descontada(titulo) && !caucionada(titulo); }
QString carteira(const T &titulo) { return caucionada(titulo) ? QStringLiteral("3") : Asbace::carteira(titulo); }

int emissao(const C &cedente) { return ClienteEmite(cedente) ? 2 : cedente.ResponEmissao == tbBancoEmite ? 1 : 4; }
QStringView especie(const T &titulo) { return DefineEspecieDoc(titulo) == u"25" ? u"99" : DefineEspecieDoc(titulo); }
QDate dataDosJuros(const T &titulo) { return titulo.CodigoMora() == u"3" ? QDate() : DefineDataMoraJuros(titulo); }

template <auto tipo, auto dia> QDate dataDoDesconto(const T &titulo)
{
    return titulo.*tipo == tdNaoConcederDesconto || titulo.*tipo == tdCancelamentoDesconto ? QDate() : titulo.*dia;
}

int codigoDeProtesto(const T &titulo)
{
    if (titulo.CodigoNegativacao == cnCancelamento) return 9;
    return titulo.CodigoNegativacao <= cnNaoProtestar ? titulo.CodigoNegativacao : 0;
}

constexpr Registro arquivo240 = Cnab240::cabecalhoSimples.com({
    {33, 20}, {53, 5, zeros}, {58, 1}, {59, 12, numero<ContaEDigito>}, {71, 2, zeros},
    {103, 30, u"BANESTES"}, {172, 7, u"REMESSA"}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({
    {34, 20}, {54, 5, zeros}, {59, 1}, {60, 12, numero<ContaEDigito>}, {72, 1, zeros}, {73, 1}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {18, 5, zeros}, {23, 1}, {24, 12, numero<ContaEDigito>}, {36, 1, zeros},
    {38, 20, texto<NumeroEDigito>},
    {58, 1, texto<carteira>}, {60, 1}, {61, 1, numero<emissao>}, {62, 1, texto<DefineCarteiraEnvio>},
    {106, 1, zeros}, {107, 2, texto<especie>},
    {119, 8, data<dataDosJuros>},
    {142, 1, numero<&T::TipoDesconto>}, {143, 8, data<dataDoDesconto<&T::TipoDesconto, &T::DataDesconto>>},
    {221, 1, numero<codigoDeProtesto>}, {222, 2, numero<&T::DiasDeProtesto>},
    {224, 1, escolha<DiasDaBaixa, u'1', u'2'>}, {225, 3, numero<DiasDaBaixa>}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {18, 1, escolha<Empresa, u'2', u'1'>}, {74, 40, texto<&S::Logradouro>}, {154, 1, numero<TipoDoAvalistaOuZero>},
    {219, 4, zeros}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {18, 1, numero<&T::TipoDesconto2>}, {19, 8, data<dataDoDesconto<&T::TipoDesconto2, &T::DataDesconto2>>},
    {27, 15, valor<&T::ValorDesconto2>},
    {66, 1, texto<[](const T &t) { return t.CodigoMulta == cmValorFixo ? u"1" : u"2"; }>}, {67, 8, data<&T::DataMulta>},
    {229, 2, zeros}});

constexpr Registro trailerDoLote = Cnab240::trailerDoLote.com({
    {24, 6, numero<Quantos<comum>>}, {30, 17, valor<Soma<comum>>},
    {76, 6, numero<Quantos<caucionada>>}, {82, 17, valor<Soma<caucionada>>},
    {102, 6, numero<Quantos<descontada>>}, {108, 17, valor<Soma<descontada>>}, {125, 3, zeros}});
constexpr Registro trailerDoArquivo = Cnab240::trailerDoArquivo.com({{18, 12, zeros}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, segmentoQ, segmentoR, Cnab240::segmentoS},
                                .fim = {trailerDoLote, trailerDoArquivo}};

// ---- Return files --------------------------------------------------------------------------------------------------

void descontaATarifa(T &titulo, QStringView) { titulo.ValorRecebido = titulo.ValorPago - titulo.ValorDespesaCobranca; }

const Leitura tituloLido = Asbace::tituloLido.com({
    {254, 13, para<&T::ValorPago>}, {254, 13, para<descontaATarifa>}, {319, 10, para<Asbace::leMotivos>}});

const LeiauteRetorno retorno400{.arquivo = Asbace::arquivo,
                                .segundaLinha = Cnab400::inscricao,
                                .confere = Asbace::confere,
                                .detalhes = {{u'1', tituloLido}}};

void confere240(const B &banco, const DadosRetorno &arquivo)
{
    const C &cedente = banco.BrBoleto.Cedente;
    ConfereNumero(arquivo.CNPJCPF, cedente.CNPJCPF(), QStringLiteral("CNPJ/CPF do arquivo inválido."));
    if (!Asbace::contaComDigito(banco, arquivo))
        ConfereNumero(arquivo.Conta, cedente.Conta(), QStringLiteral("Conta do arquivo inválida."));
}

void leOperacao(QStringView letra, const Destino &destino)
{
    if (letra == u"T") return;
    throw EBrBoletoException(destino.banco.BrBoleto.NomeArqRetorno + QStringLiteral(" não é um arquivo de retorno."));
}

template <auto alvo> void ouDataDoArquivo(QStringView campo, const Destino &destino)
{
    if (Lido::como<QDate>(campo).isValid()) para<alvo>(campo, destino);
    else para<alvo>(destino.arquivo.DataArquivo.toString(QStringLiteral("ddMMyyyy")), destino);
}

void leEspecie(T &titulo, QStringView codigo)
{
    LeEspeciePor(std::span(especies240).first(24), titulo, codigo, codigo == u"32" ? u"BDP" : u"");
}

const Leitura arquivoLido = Cnab240::arquivo.sem({aparado<&DadosRetorno::Convenio>, aparado<&DadosRetorno::Agencia>});
const Leitura loteLido = {{9, 1, leOperacao}};
const Leitura segmentoT = Cnab240::segmentoTComPagador.com({
    {38, 8, para<LeNumero<>>},
    {74, 8, ouDataDoArquivo<&T::setVencimento>},
    {214, 8, para<LeTodosOsMotivos>},
    {222, 2, para<leEspecie>}});
const Leitura segmentoU = Cnab240::segmentoU.com({{138, 8, ouDataDoArquivo<&T::DataOcorrencia>}});

const LeiauteRetorno retorno240{.arquivo = arquivoLido,
                                .segundaLinha = loteLido,
                                .confere = confere240,
                                .detalhes = {{u'T', segmentoT}, {u'U', segmentoU, false}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 21, .Digito = 3, .Nome = QStringLiteral("Banestes"),
                       .TamanhoMaximoNossoNum = 8, .TamanhoAgencia = 3, .TamanhoConta = 11, .TamanhoCarteira = 2,
                       .CodigosMoraAceitos = QStringLiteral("01239"),
                       .exigeAgenciaDigito = false, .exigeContaDigito = false,
                       .LayoutVersaoArquivo = 40, .LayoutVersaoLote = 40,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400, .remessa240 = &remessa240,
                       .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &Banestes::codigos400, .codigos240 = &Banestes::codigos240};

class TBrBancoBanestes : public TBrBancoClass
{
public:
    explicit TBrBancoBanestes(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override
    {
        const QString primeiro = Digito11(titulo.NossoNumero(), 13);
        return primeiro + Digito11(titulo.NossoNumero() + primeiro, 13);
    }

    QString MontarCampoNossoNumero(const T &titulo) const override { return NumeroTracoDigito(titulo); }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        return BrBoleto.Cedente.Agencia() + u'/' + ContaEDigito({BrBoleto});
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoBanestes(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoBanestes>(boleto);
}

} // namespace Boleto
