// Uniprime (099) and Uniprime Norte do Paraná (084). Both follow Bradesco's slips and files.
#include "boleto/banks/bancos.h"

#include "boleto/banks/cooperative/BrUniprimeCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

constexpr Registro campoLivre(25, {
    {1, 4, digitos<&C::Agencia>}, {5, 2, numero<&T::Carteira>}, {7, 11, numero<&T::NossoNumero>},
    {18, 7, numero<&C::Conta>}, {25, 1, zeros}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

QString digitoNaRemessa(const T &titulo)
{
    const bool bancoNumera = titulo.BrBoleto.Cedente.ResponEmissao == tbBancoEmite && !titulo.TemNossoNumero();
    return bancoNumera || titulo.NossoNumero().isEmpty() ? QStringLiteral("0") : Digito(titulo);
}

QStringView especie(const T &titulo)
{
    return titulo.EspecieDoc.trimmed() == u"Outros" ? u"99" : DefineEspecieDoc(titulo);
}

QString instrucoes(const T &titulo)
{
    if (const int dias = DiasAteOProtesto(titulo)) return QStringLiteral("06") + DoisDigitos(QString::number(dias));
    return CodigoDoMovimento(titulo) == u"31" ? QStringLiteral("9999") : Instrucoes(titulo);
}

QString enderecoInteiro(const S &s) { return QStringList{s.Logradouro, s.Numero, s.Bairro, s.Cidade, s.UF}.join(u' '); }

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({{109, 2, u"MX"}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {2, 19}, {21, 1, zeros},
    {22, 3, numero<&T::Carteira>}, {25, 5, digitos<&C::Agencia>}, {30, 7, digitos<&C::Conta>},
    {37, 1, dv<&C::ContaDigito>},
    {63, 3, zeros},
    {66, 1, escolha<TemMulta, u'2', u'0'>}, {67, 4, valor<PercentualDaMulta>},
    {71, 11, numero<&T::NossoNumero>}, {82, 1, texto<digitoNaRemessa>},
    {83, 10, valor<&T::ValorDescontoAntDia>},
    {93, 1, texto<DefineCarteiraEnvio>},
    {106, 1, u"2"},
    {140, 3, zeros},
    {148, 2, texto<especie>},
    {157, 4, numero<instrucoes>},
    {275, 40, texto<enderecoInteiro>}, {315, 12},
    {335, 60, texto<Mensagem<0>>}});

constexpr Registro mensagens = Cnab400::mensagens.com({
    {322, 38}, {383, 11, numero<&T::NossoNumero>}, {394, 1, texto<digitoNaRemessa>}});

const LeiauteRemessa remessa400{.inicio = {cabecalho400},
                                .titulo = {titulo400, {mensagens, Cnab400::temMensagens}},
                                .fim = {Cnab400::trailer},
                                .letras = MaiusculasSimples};

int instrucaoNortePR(const T &titulo)
{
    const int codigo = titulo.Instrucao1.toInt();
    return codigo == 1 || codigo == 2 || codigo == 3 || codigo == 7 || codigo == 99 ? codigo : 0;
}
int diasNortePR(const T &titulo)
{
    const int codigo = instrucaoNortePR(titulo);
    return codigo == 1 || codigo == 2 || codigo == 7 ? DiasAteOProtesto(titulo) : 0;
}

constexpr Registro tituloNortePR = titulo400.com({
    {63, 3, u"084"}, {83, 10}, {106, 1}, {140, 8},
    {157, 2, numero<instrucaoNortePR>}, {159, 2, numero<diasNortePR>},
    {193, 13},
    {275, 40, texto<Endereco>},
    {335, 20, texto<&S::Bairro>}, {355, 38, texto<&S::Cidade>}, {393, 2, texto<&S::UF>}});

constexpr Registro mensagensNortePR = Cnab400::trailer.com({
    {1, 1, u"2"},
    {2, 80, texto<Mensagem<0>>}, {82, 80, texto<Mensagem<1>>}, {162, 80, texto<Mensagem<2>>},
    {242, 80, texto<Mensagem<3>>}});

const LeiauteRemessa remessaNortePR{.inicio = {cabecalho400},
                                    .titulo = {tituloNortePR, {mensagensNortePR, TemMensagem}},
                                    .fim = {Cnab400::trailer},
                                    .letras = MaiusculasSimples};

// ---- Return files --------------------------------------------------------------------------------------------------

void confereConvenio(const B &banco, const DadosRetorno &arquivo) // it stands in the place of the payee's code
{
    banco.ValidarDadosRetorno(arquivo.Agencia, arquivo.Conta);
    ConfereNumero(arquivo.CodigoCedente, banco.BrBoleto.Cedente.Convenio,
                  QStringLiteral("Código da empresa do arquivo inválido"));
}

const LeiauteRetorno retornoNortePR{.arquivo = Cnab400::arquivo,
                                    .segundaLinha = Cnab400::primeiroTitulo,
                                    .confere = confereConvenio,
                                    .detalhes = {{u'1', Cnab400::tituloComum}}};

const Leitura segmentoT = Cnab240::segmentoTComCarteira.com({
    {38, 11, para<LeNumero<>>}, {214, 10, para<LeTodosOsMotivos>}});

const LeiauteRetorno retorno240{.arquivo = Cnab240::arquivo,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereInscricao,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoUSimples, false}}};

// ---- The banks -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 99, .Digito = 10, .Nome = QStringLiteral("Uniprime"),
                       .TamanhoMaximoNossoNum = 11, .TamanhoConta = 7, .TamanhoCarteira = 2,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400,
                       .retorno400 = &Cnab400::retorno, .retorno240 = &retorno240,
                       .codigos400 = &Uniprime::codigos400, .codigos240 = &Uniprime::codigos240};

class TBrUniprime : public TBrBancoClass
{
public:
    explicit TBrUniprime(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override
    {
        return Digito11OuP(titulo.Carteira() + titulo.NossoNumero());
    }

    QString MontarCampoNossoNumero(const T &titulo) const override
    {
        return titulo.Carteira() + u'/' + NumeroTracoDigito(titulo);
    }
};

class TBrUniprimeNortePR : public TBrUniprime
{
public:
    explicit TBrUniprimeNortePR(TBrBoleto &boleto) : TBrUniprime(boleto)
    {
        Numero = 84;
        Digito = 1;
        remessa400 = &remessaNortePR;
        retorno400 = &retornoNortePR;
        retorno240 = &Cnab240::retorno;
        codigos400 = &Uniprime::codigosNortePR400;
        codigos240 = &Uniprime::codigosNortePR240;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaUniprime(TBrBoleto &boleto)
{
    return std::make_unique<TBrUniprime>(boleto);
}

std::unique_ptr<TBrBancoClass> criaUniprimeNortePR(TBrBoleto &boleto)
{
    return std::make_unique<TBrUniprimeNortePR>(boleto);
}

} // namespace Boleto
