// Banco Mercantil. Its returns are read, but their codes are not known.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/codigosComuns.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

QString modalidade(const C &c) { return c.Modalidade.trimmed().size() == 2 ? c.Modalidade : QStringLiteral("22"); }

constexpr Registro numeroCompleto(14, {
    {1, 4, numero<&C::Agencia>}, {5, 2, numero<modalidade>}, {7, 2, numero<&T::Carteira>},
    {9, 6, numero<&T::NossoNumero>}});

QString MontarNossoNumeroCompleto(const T &titulo)
{
    const QString numero = Monta(numeroCompleto, titulo);
    return numero + Digito11(numero);
}

constexpr Registro campoLivre(25, {
    {1, 15, texto<MontarNossoNumeroCompleto>}, {16, 9, numero<CodigoDoCedente>},
    {25, 1, escolha<TemDesconto, u'2', u'0'>}});

constexpr Registro cabecalho400 = Cnab400::cabecalhoSimples.com({
    {27, 4, texto<[](const C &c) { return SoNumeros(c.Agencia()); }>}, {31, 15, digitos<&C::CNPJCPF>}, {46, 1},
    {382, 5, u"01600"}, {390, 5, numero<&R::Numero>}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {2, 3, texto<[](const T &t) { return TemMulta(t) ? u"092" : u"000"; }>}, {5, 13, valor<PercentualDaMulta>},
    {18, 6, data<DiaSeguinte>},
    {29, 9, numero<&C::CodigoCedente>},
    {38, 25, zerosAntes<&T::SeuNumero>},
    {63, 15, texto<MontarNossoNumeroCompleto>},
    {83, 15, digitos<&C::CNPJCPF>},
    {98, 10, valor<&T::ValorDocumento>},
    {108, 1, u"1"},
    {148, 2, u"01"},
    {150, 1, texto<DefineAceiteSimNao>},
    {157, 2, zerosDepois<&T::Instrucao1>}, {159, 2, zerosDepois<&T::Instrucao2>},
    {193, 26, zeros},
    {275, 40, texto<RuaENumeroJuntos>},
    {352, 30, texto<&A::NomeAvalista>},
    {394, 1, u"1"}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400}, .titulo = {titulo400}, .fim = {Cnab400::trailer}, .letras = Maiusculas};

constexpr Codigos codigos{Comuns::movimentos400, {}, {}};

const DadosBanco dados{.Numero = 389, .Digito = 1, .Nome = QStringLiteral("Banco Mercantil"),
                       .TamanhoMaximoNossoNum = 6, .TamanhoCarteira = 2,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400,
                       .retorno400 = &Cnab400::retorno, .retorno240 = &Cnab240::retorno, .codigos400 = &codigos};

class TBrBancoMercantil : public TBrBancoClass
{
public:
    explicit TBrBancoMercantil(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override
    {
        return MontarNossoNumeroCompleto(titulo).right(1);
    }
    QString MontarCampoNossoNumero(const T &titulo) const override { return MontarNossoNumeroCompleto(titulo).mid(4); }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        const C &cedente = BrBoleto.Cedente;
        return cedente.Agencia() + u'-' + cedente.AgenciaDigito + u'/' + cedente.CodigoCedente;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoMercantil(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoMercantil>(boleto);
}

} // namespace Boleto
