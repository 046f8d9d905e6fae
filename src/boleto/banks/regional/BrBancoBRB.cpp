// BRB. Its remittance is no CNAB file: a short header, and titles without sequence numbers.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"

namespace Boleto {

namespace {

QString modalidade(const C &cedente)
{
    return Fonte::exigido(cedente.Modalidade, u"Modalidade não informada");
}

constexpr Registro chave(23, {
    {1, 3, zeros}, {4, 3, digitos<&C::Agencia>}, {7, 6, digitos<&C::Conta>}, {13, 1, dv<&C::ContaDigito>},
    {14, 1, numero<modalidade>}, {15, 6, numero<&T::NossoNumero>}, {21, 3, u"070"}});
constexpr Registro campoLivre(25, {{1, 25, texto<ChaveASBACE<chave>>}});

QString numeroImpresso(const T &titulo) { return ChaveASBACE<chave>(titulo).right(12); }

// ---- The remittance ------------------------------------------------------------------------------------------------

constexpr Par especies[] = {{u"DM", u"21"}, {u"NP", u"22"}, {u"RC", u"25"}, {u"DP", u"31"}, {u"", u"39"}};

struct Instrucao
{
    int codigo, dias;
};

// Interest, fine, a limit for the payment and protest compete for two places; the protest always has the first.
std::array<Instrucao, 2> instrucoes(const T &titulo)
{
    std::array<Instrucao, 2> duas{{{TemJuros(titulo) ? 1 : 0, 0}, {TemMulta(titulo) ? 3 : 0, 0}}};
    if (Instrucao &livre = duas[duas[0].codigo ? 1 : 0]; !livre.codigo && titulo.DataLimitePagto.isValid())
        livre = {titulo.DataLimitePagto == titulo.Vencimento() ? 13 : 94, DiasAte(titulo.DataLimitePagto, titulo)};
    if (DiasAteOProtesto(titulo)) {
        if (duas[0].codigo) duas[1] = duas[0];
        duas[0] = {9, titulo.DiasDeProtesto()};
    }
    return duas;
}
template <int qual> int codigo(const T &titulo) { return instrucoes(titulo)[qual].codigo; }
template <int qual> int dias(const T &titulo) { return instrucoes(titulo)[qual].dias; }

bool bancoNumera(const T &titulo) { return titulo.BrBoleto.Cedente.Modalidade.toInt() > 2; }
QString numeroNaRemessa(const T &titulo) { return bancoNumera(titulo) ? QString() : numeroImpresso(titulo); }
QString convenio(const C &c) { return c.Convenio.trimmed().isEmpty() ? QStringLiteral("0050") : c.Convenio.left(4); }

constexpr Registro cabecalho(39, {
    {1, 6, u"DCB001"},
    {7, 3, numero<&B::LayoutVersaoArquivo>},
    {10, 3, digitos<&C::Agencia>}, {13, 6, digitos<&C::Conta>}, {19, 1, dv<&C::ContaDigito>},
    {20, 8, anoMesDia<&R::Hoje>}, {28, 6, numero<SegundosDaHora>},
    {34, 6, numero<[](const Origem &o) { return qint64(o.boleto.ListadeBoletos.size()) + 1; }>}});

constexpr Registro detalhe(400, {
    {1, 2, u"01"},
    {3, 3, numero<&C::Agencia>}, {6, 6, numero<&C::Conta>}, {12, 1, dv<&C::ContaDigito>},
    {13, 14, texto<[](const S &s) { return SoNumeros(s.CNPJCPF); }>},
    {27, 35, texto<&S::NomeSacado>},
    {62, 35, texto<[](const S &s) { return s.Logradouro + QStringLiteral(", ") + s.Numero + u' ' + s.Complemento; }>},
    {97, 15, texto<&S::Cidade>}, {112, 2, texto<&S::UF>}, {114, 8, digitos<&S::CEP>},
    {122, 1, texto<TipoPessoa>},
    {123, 13, texto<SeuNumeroOuDocumento>},
    {136, 1, numero<modalidade>},
    {137, 8, data<&T::DataDocumento>},
    {145, 2, texto<Especie<especies>>},
    {147, 7, u"0002070"},
    {154, 4, numero<convenio>},
    {158, 30},
    {188, 8, data<&T::Vencimento>},
    {196, 14, valor<&T::ValorDocumento>},
    {210, 12, numero<numeroNaRemessa>},
    {222, 2, texto<[](const T &t) { return TemJuros(t) ? u"50" : u"00"; }>}, {224, 14, valor<&T::ValorMoraJuros>},
    {238, 14, valor<&T::ValorAbatimento>},
    {252, 2, texto<[](const T &t) { return TemDesconto(t) ? u"53" : u"00"; }>},
    {254, 8, data<DefineDataDesconto>}, {262, 14, valor<&T::ValorDesconto>},
    {276, 2, numero<codigo<0>>}, {278, 2, numero<dias<0>>}, {280, 2, numero<codigo<1>>}, {282, 2, numero<dias<1>>},
    {284, 5, valor<PercentualDaMulta>},
    {289, 40, texto<&C::Nome>},
    {329, 72}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho}, .titulo = {detalhe}, .fim = {Cnab400::trailer}, .letras = Maiusculas};

// ---- The return file -----------------------------------------------------------------------------------------------

constexpr Ocorrencia ocorrencias[] = {{0, toRetornoBaixadoPorDevolucao}, {2, toRetornoRegistroConfirmado},
                                      {5, toRetornoLiquidadoSemRegistro}, {6, toRetornoLiquidado},
                                      {9, toRetornoLiquidado}};
constexpr Codigos codigos{{}, ocorrencias, {}};

const Leitura arquivoLido = {{95, 8, para<&DadosRetorno::DataArquivo>}};
const Leitura tituloLido = {
    {71, 12, para<LeNumero<1, 6>>},
    {93, 13, para<&T::SeuNumero>},
    {109, 2, para<LeOcorrencia>},
    {111, 8, para<&T::DataOcorrencia>},
    {129, 12, para<&T::NumeroDocumento>},
    {149, 8, para<&T::setVencimento>},
    {157, 13, para<&T::setValorDocumento>},
    {180, 13, para<&T::ValorDespesaCobranca>},
    {206, 13, para<&T::ValorMoraJuros>},
    {219, 13, para<&T::ValorIOF>},
    {232, 13, para<&T::ValorAbatimento>},
    {245, 13, para<&T::ValorDesconto>},
    {258, 13, para<&T::ValorRecebido>},
    {284, 13, para<&T::ValorOutrosCreditos>},
    {300, 8, para<&T::DataBaixa>}};

const LeiauteRetorno retorno400{
    .arquivo = arquivoLido, .segundaLinha = Cnab240::nada, .confere = nullptr, .detalhes = {{u'1', tituloLido}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 70, .Digito = 1, .Nome = QStringLiteral("BRB"),
                       .TamanhoMaximoNossoNum = 12, .TamanhoAgencia = 3, .TamanhoConta = 6, .TamanhoCarteira = 3,
                       .LayoutVersaoArquivo = 75,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400,
                       .retorno400 = &retorno400, .retorno240 = &Cnab240::retorno,
                       .codigos400 = &codigos, .codigos240 = &codigos};

class TBrBancoBRB : public TBrBancoClass
{
public:
    explicit TBrBancoBRB(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString MontarCampoNossoNumero(const T &titulo) const override { return numeroImpresso(titulo); }
    bool BancoNumera(const T &titulo) const override { return bancoNumera(titulo); }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        const C &c = BrBoleto.Cedente;
        return QStringLiteral("000-%1.%2.%3-%4")
            .arg(c.Agencia(), c.Conta().left(3), c.Conta().mid(3), c.ContaDigito.rightJustified(1, u'0'));
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoBRB(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoBRB>(boleto);
}

} // namespace Boleto
