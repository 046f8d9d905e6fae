// Pine.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/regional/BrBancoPineCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"

namespace Boleto {

namespace {

constexpr Registro campoLivre(25, {
    {1, 4, digitos<&C::Agencia>}, {5, 3, numero<&T::Carteira>},
    {8, 7, numero<[](const C &c) { return NumeroDaOperacao(c).right(7); }>}, {15, 11, numero<NumeroEDigito>}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Par especies[] = {{u"DM", u"01"}, {u"NP", u"02"}, {u"CH", u"03"}, {u"LC", u"04"}, {u"RE", u"05"},
                            {u"AS", u"08"}, {u"DS", u"12"}, {u"CD", u"31"}, {u"OU", u"99"}};

QString numeroNaRemessa(const T &t) { return ClienteEmite(t.BrBoleto.Cedente) ? NumeroEDigito(t) : QString(); }
int codigoDaMulta(const T &t) { return !TemMulta(t) ? 0 : t.CodigoMulta == cmValorFixo ? 1 : 2; }
// A rate has four decimals.
Money multa(const T &t) { return t.PercentualMulta * Money(codigoDaMulta(t) == 1 ? 1 : 100); }
int diasAteAMulta(const T &t) { return TemMulta(t) ? DiasAte(t.DataMulta, t) : 0; }
template <class Quem> int tipoDe(const Quem &quem) { return quem.Pessoa == pFisica ? 1 : 2; }

// With instruction 94 the first line of the messages stands in the place of the guarantor.
int instrucao94(const T &t) { return t.Instrucao1 == u"94" || t.Instrucao2 == u"94"; }
QString mensagemOuAvalista(const T &t)
{
    return instrucao94(t) ? t.Mensagem.value(0) : t.Sacado.SacadoAvalista.NomeAvalista;
}

QString outrasMensagens(const T &titulo)
{
    QString texto;
    for (int i = instrucao94(titulo); i < 5; ++i) texto += titulo.Mensagem.value(i).leftJustified(69, u' ', true);
    return texto;
}

constexpr Registro cabecalho400 = Cnab400::cabecalhoSimples.com({
    {27, 20, texto<CodigoDoCedente>}, {80, 15, u"BANCO PINE"}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {18, 20, texto<CodigoDoCedente>},
    {38, 25, texto<&T::NumeroDocumento>},
    {63, 11, numero<numeroNaRemessa>},
    {90, 1, numero<codigoDaMulta>}, {91, 13, valor<multa>}, {104, 2, numero<diasAteAMulta>},
    {108, 1, escolha<ClienteEmite, u'D', u'1'>},
    {111, 10, texto<SeuNumeroOuDocumento>},
    {148, 2, texto<Especie<especies>>},
    {150, 1, texto<DefineAceite>},
    {174, 6, data<DefineDataDesconto>},
    {219, 2, numero<tipoDe<S>>},
    {235, 30, texto<&S::NomeSacado>}, {265, 10},
    {275, 40, texto<Endereco>},
    {352, 40, texto<mensagemOuAvalista>},
    {392, 2, numero<DiasAteOProtesto>},
    {394, 1, zeros}});

constexpr Registro mensagens = Cnab400::trailer.com({{1, 2, u"20"}, {3, 345, texto<outrasMensagens>}});

constexpr Registro avalista = Cnab400::trailer.com({
    {1, 1, u"5"},
    {122, 2, numero<tipoDe<A>>}, {124, 14, digitos<&A::CNPJCPF>},
    {138, 40, texto<[](const A &a) { return a.Logradouro + u' ' + a.Numero + u' ' + a.Complemento; }>},
    {178, 12, texto<&A::Bairro>}, {190, 8, digitos<&A::CEP>}, {198, 15, texto<&A::Cidade>}, {213, 2, texto<&A::UF>}});

using N = TBrDadosNFe;
constexpr Registro tresNotas = Cnab400::trailer.com({
    {1, 1, u"4"},
    {2, 15, texto<Nota<&N::NumNFe, 0, 3>>}, {17, 13, valor<Nota<&N::ValorNFe, 0, 3>>},
    {30, 8, data<Nota<&N::EmissaoNFe, 0, 3>>}, {38, 44, numero<Nota<&N::ChaveNFe, 0, 3>>},
    {82, 15, texto<Nota<&N::NumNFe, 1, 3>>}, {97, 13, valor<Nota<&N::ValorNFe, 1, 3>>},
    {110, 8, data<Nota<&N::EmissaoNFe, 1, 3>>}, {118, 44, numero<Nota<&N::ChaveNFe, 1, 3>>},
    {162, 15, texto<Nota<&N::NumNFe, 2, 3>>}, {177, 13, valor<Nota<&N::ValorNFe, 2, 3>>},
    {190, 8, data<Nota<&N::EmissaoNFe, 2, 3>>}, {198, 44, numero<Nota<&N::ChaveNFe, 2, 3>>}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400},
    .titulo = {titulo400,
               {mensagens, [](const T &t) -> int { return t.Mensagem.size() > instrucao94(t); }},
               {avalista, [](const T &t) -> int { return !t.Sacado.SacadoAvalista.NomeAvalista.trimmed().isEmpty(); }},
               Parte(tresNotas, [](const T &t) { return int(t.ListaDadosNFe.size() + 2) / 3; }).comoEsta()},
    .fim = {Cnab400::trailer},
    .letras = Maiusculas};

// ---- Return files --------------------------------------------------------------------------------------------------

void confere(const B &banco, const DadosRetorno &arquivo)
{
    const QString &codigo = banco.BrBoleto.Cedente.CodigoCedente;
    ConfereDocumento(banco, arquivo);
    if (arquivo.CodigoCedente.compare(codigo.trimmed(), Qt::CaseInsensitive))
        throw EBrBoletoException(
            QStringLiteral("Código da empresa do arquivo inválido: %1. No convênio está %2")
                .arg(arquivo.CodigoCedente, codigo));
}

void leCaracteristica(T &titulo, QStringView codigo)
{
    const int tipo = codigo.toInt();
    titulo.CaracTitulo = tipo >= 1 && tipo <= 3 ? TBrCaracTitulo(tipo - 1) : tcDireta;
}
void leEspecie(T &titulo, QStringView codigo) { LeEspeciePor(especies, titulo, codigo, u"OU"); }

void leRecusas(T &titulo, QStringView codigos)
{
    if (OcorrenciaEntre(titulo, {3, 15, 16})) LeMotivos(titulo, codigos);
}

const Leitura arquivoLido = Cnab400::arquivo.sem({para<&DadosRetorno::DataCreditoLanc>});
const Leitura tituloLido = Cnab400::tituloSemOutros.sem({para<&T::ValorDespesaCobranca>, para<&T::ValorIOF>}).com({
    {38, 25, para<&T::NumeroDocumento>},
    {63, 10, para<LeNumero<>>},
    {83, 3, para<&T::setCarteira>},
    {108, 1, para<leCaracteristica>},
    {117, 10, para<&T::SeuNumero>},
    {174, 2, para<leEspecie>},
    {254, 13, para<LeValorPago>},
    {378, 10, para<leRecusas>},
    {386, 6, para<&T::DataCredito>}});

const LeiauteRetorno retorno400{
    .arquivo = arquivoLido, .segundaLinha = Cnab400::inscricao, .confere = confere, .detalhes = {{u'1', tituloLido}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 643, .Digito = 2, .Nome = QStringLiteral("Pine"),
                       .TamanhoConta = 6, .TamanhoCarteira = 3, .usaOperacao = true,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400,
                       .retorno400 = &retorno400, .retorno240 = &Cnab240::retorno,
                       .codigos400 = &Pine::codigos, .codigos240 = &Pine::codigos};

class TBrBancoPine : public TBrBancoClass
{
public:
    explicit TBrBancoPine(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString DefineLocalPagamento() const override
    {
        return QStringLiteral("Canais eletrônicos, agências ou correspondentes bancários de todo o BRASIL");
    }

    QString CalcularDigitoVerificador(const T &titulo) const override
    {
        return Modulo10(SoNumeros(BrBoleto.Cedente.Agencia()) + titulo.Carteira() + titulo.NossoNumero());
    }

    QString MontarCampoNossoNumero(const T &titulo) const override { return NumeroTracoDigito(titulo); }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        return BrBoleto.Cedente.Agencia() + u'/' + BrBoleto.Cedente.CodigoCedente;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoPine(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoPine>(boleto);
}

} // namespace Boleto
