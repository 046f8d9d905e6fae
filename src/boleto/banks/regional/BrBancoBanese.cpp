// Banese.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/regional/BrBancoBaneseCodigos.h"
#include "boleto/banks/regional/asbace.h"
#include "boleto/cnab240.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

constexpr Registro numeroImpresso(9, {{1, 8, numero<&T::NossoNumero>}, {9, 1, texto<Digito>}});
constexpr Registro chave(23, {
    {1, 2, numero<&C::Agencia>}, {3, 9, numero<ContaEDigito>}, {12, 9, texto<Montado<numeroImpresso>>},
    {21, 3, u"047"}});
constexpr Registro campoLivre(25, {{1, 25, texto<ChaveASBACE<chave>>}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Registro cabecalho400 = Cnab400::cabecalhoSimples.com({{27, 11, numero<ContaEDigito>}, {38, 9}});

constexpr Registro titulo400 = Asbace::titulo400.com({
    {4, 14, zerosDepois<[](const C &c) { return SoNumeros(c.CNPJCPF()); }>},
    {18, 11, numero<ContaEDigito>},
    {63, 10, zerosDepois<Montado<numeroImpresso>>},
    {161, 1, escolha<TemJuros, u'0', u'9'>}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400}, .titulo = {titulo400}, .fim = {Cnab400::trailer}, .letras = Maiusculas};

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

bool esperaOProtesto(const T &titulo) { return DiasAteOProtesto(titulo) && !DiasDaBaixa(titulo); }
int diasDaBaixa(const T &titulo) { return DiasDaBaixa(titulo) ? DiasDaBaixa(titulo) : 60; }
int tipoDoAvalista(const A &a) { return a.NomeAvalista.isEmpty() ? 0 : a.Pessoa == pJuridica ? 2 : 1; }

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({
    {33, 20, numero<NumeroDoConvenio>}, {72, 1}, {103, 30, u"BANESE"}, {164, 3, u"101"},
    {192, 20, aDireita<DefineAmbiente>}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({{14, 3, u"060"}, {73, 1}, {74, 30, aDireita<&C::Nome>}});

// The three segments of a title have one number, and the payer stands on the right.
constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {9, 5, numero<&R::Titulos>},
    {38, 13, zeros}, {51, 7, numero<&T::NossoNumero>},
    {58, 5, u"11122"},
    {118, 1, texto<CodigoDosJurosPorDia>},
    {142, 1, escolha<TemDesconto, u'1', u'0'>},
    {196, 25, zerosAntes<SeuNumeroOuDocumento>},
    {221, 1, escolha<DiasDoProtesto, u'1', u'3'>}, {222, 2, numero<DiasDoProtesto>},
    {224, 1, escolha<esperaOProtesto, u'2', u'1'>}, {225, 3, numero<diasDaBaixa>},
    {240, 1, u"1"}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {9, 5, numero<&R::Titulos>},
    {18, 1, escolha<Empresa, u'2', u'1'>},
    {34, 40, aDireita<&S::NomeSacado>}, {74, 40, aDireita<Endereco>}, {114, 15, aDireita<&S::Bairro>},
    {137, 15, aDireita<&S::Cidade>},
    {154, 1, numero<tipoDoAvalista>}, {170, 40, aDireita<&A::NomeAvalista>},
    {213, 20, zeros}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({{9, 5, numero<&R::Titulos>}, {100, 80}, {216, 1, zeros}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, segmentoQ, segmentoR},
                                .fim = {Cnab240::trailerDoLoteComTotal, Cnab240::trailerDoArquivo}};

// ---- Return files --------------------------------------------------------------------------------------------------

const Leitura tituloLido = Asbace::tituloLido.com({{378, 8, para<Asbace::leMotivos>}});

const LeiauteRetorno retorno400{.arquivo = Asbace::arquivo,
                                .segundaLinha = Cnab400::inscricao,
                                .confere = Asbace::confere,
                                .detalhes = {{u'1', tituloLido}}};

// The payee's code, or the account in the width that the remittance has it.
void confere240(const B &banco, const DadosRetorno &arquivo)
{
    const bool daConta = arquivo.Conta.toLongLong() == SoNumeros(banco.BrBoleto.Cedente.Conta()).toLongLong();
    banco.ValidarDadosRetorno(arquivo.Agencia, daConta ? arquivo.Conta : arquivo.CodigoCedente, arquivo.CNPJCPF,
                              !daConta);
}

void leSeuNumero(T &titulo, QStringView campo)
{
    titulo.SeuNumero = campo.toString();
    if (campo.count(u'0') == campo.size()) titulo.SeuNumero = titulo.NumeroDocumento = titulo.NossoNumero();
}

void leLiquidacao(T &titulo, QStringView campo) // channel and money, or the reason
{
    const QStringView codigo = campo.left(2);
    if (OcorrenciaEntre(titulo, {2, 3, 26, 30}) && codigo.toInt()) LeMotivo(titulo, QString::number(codigo.toInt()));
    if (!OcorrenciaEntre(titulo, {6, 9, 17})) return;
    titulo.CodigoLiquidacao = codigo.toString();
    titulo.CodigoLiquidacaoDescricao = textoDe(Banese::canais, codigo);
    LeFormaDePagamento(titulo, campo.right(2));
}

const Leitura arquivoLido = Cnab240::arquivo.com({{59, 6, aparado<&DadosRetorno::CodigoCedente>}});
const Leitura loteLido = Cnab240::lote.com({{192, 8, para<&DadosRetorno::DataArquivo>}});
const Leitura segmentoT = Cnab240::segmentoT.com({
    {40, 2, para<&T::setCarteira>},
    {42, 16, para<LeNumero<>>},
    {59, 11, para<&T::NumeroDocumento>},
    {97, 3, para<LeBancoOu<104>>},
    {100, 5, para<&TBrTituloLiquidacao::Agencia>},
    {106, 25, aparado<leSeuNumero>},
    {149, 40, para<&S::NomeSacado>},
    {214, 4, para<leLiquidacao>}});
const Leitura segmentoW = {{16, 15, para<LeMotivoProprio>}};

const LeiauteRetorno retorno240{
    .arquivo = arquivoLido,
    .segundaLinha = loteLido,
    .confere = confere240,
    .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoU, false}, {u'W', segmentoW, false}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 47, .Digito = 7, .Nome = QStringLiteral("Banese"),
                       .TamanhoMaximoNossoNum = 9, .TamanhoAgencia = 2, .TamanhoConta = 9, .TamanhoCarteira = 2,
                       .exigeAgenciaDigito = false, .exigeContaDigito = false,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400, .remessa240 = &remessa240,
                       .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &Banese::codigos400, .codigos240 = &Banese::codigos240};

class TBrBancoBanese : public TBrBancoClass
{
public:
    explicit TBrBancoBanese(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override
    {
        return Digito11(BrBoleto.Cedente.Agencia() + titulo.NossoNumero().right(8));
    }

    QString MontarCampoNossoNumero(const T &titulo) const override { return Monta(numeroImpresso, titulo); }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        const C &cedente = BrBoleto.Cedente;
        return cedente.Agencia() + u'/' + ContaSemZeros(cedente).rightJustified(8, u'0') + cedente.ContaDigito;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoBanese(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoBanese>(boleto);
}

} // namespace Boleto
