// Daycoval.
#include "boleto/banks/bancos.h"

#include "base/clock.h"
#include "base/rotinas.h"
#include "boleto/banks/regional/BrBancoDaycovalCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"

namespace Boleto {

namespace {

constexpr Registro campoLivre(25, {
    {1, 4, numero<&C::Agencia>}, {5, 3, numero<&T::Carteira>}, {8, 7, numero<NumeroDaOperacao>},
    {15, 11, numero<NumeroEDigito>}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Par especies[] = {{u"DM", u"01"}, {u"NP", u"02"}, {u"NS", u"03"}, {u"RC", u"05"}, {u"DS", u"09"}};

bool lote4(const B &banco) { return banco.LayoutVersaoLote == 4; }

void usoDoBanco(Linha &linha, const Origem &origem)
{
    lote4(*origem.boleto.Banco) ? linha.numero(origem.titulo->NossoNumero()) : linha.texto({});
}

constexpr Registro cabecalho400 = Cnab400::cabecalhoSimples.com({{27, 20, texto<CodigoDoCedente>}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {18, 20, texto<CodigoDoCedente>},
    {63, 8, numero<&T::NossoNumero>},
    {71, 13, usoDoBanco},
    {108, 1, escolha<lote4, u'4', u'6'>},
    {111, 10, texto<[](const T &t) { return t.NumeroDocumento.isEmpty() ? t.SeuNumero : t.NumeroDocumento; }>},
    {148, 2, texto<Especie<especies>>},
    {157, 17, zeros},
    {193, 26, zeros},
    {219, 2, numero<[](const S &s) { return s.Pessoa == pFisica ? 1 : Empresa(s) ? 2 : 3; }>},
    {235, 30, texto<&S::NomeSacado>}, {265, 10},
    {275, 40, texto<Endereco>},
    {352, 30, texto<&A::NomeAvalista>},
    {392, 3, zeros}});

using N = TBrDadosNFe;
constexpr Registro nota = Cnab400::trailer.com({
    {1, 1, u"4"}, {2, 15, texto<Nota<&N::NumNFe>>}, {17, 13, valor<Nota<&N::ValorNFe>>},
    {30, 8, data<Nota<&N::EmissaoNFe>>}, {38, 44, numero<Nota<&N::ChaveNFe>>}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400},
    .titulo = {titulo400, Parte(nota, [](const T &t) { return int(t.ListaDadosNFe.size()); }).comoEsta()},
    .fim = {Cnab400::trailer},
    .letras = Maiusculas};

// ---- Return files --------------------------------------------------------------------------------------------------

void confere(const B &banco, const DadosRetorno &arquivo)
{
    ConfereNumero(arquivo.CodigoCedente, banco.BrBoleto.Cedente.CodigoCedente,
                  QStringLiteral("Código da empresa do arquivo inválido."));
}

const Leitura arquivoLido = Cnab400::arquivo.sem({para<&DadosRetorno::DataCreditoLanc>});
const Leitura tituloLido = Cnab400::tituloSemOutros.com({
    {63, 10, para<LeNumero<>>}, {108, 1, para<&T::setCarteira>}, {378, 2, para<LeTodosOsMotivos>}});

const LeiauteRetorno retorno400{
    .arquivo = arquivoLido, .segundaLinha = Cnab400::inscricao, .confere = confere, .detalhes = {{u'1', tituloLido}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 707, .Digito = 2, .Nome = QStringLiteral("Banco Daycoval"),
                       .TamanhoConta = 7, .TamanhoCarteira = 3, .usaOperacao = true,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400,
                       .retorno400 = &retorno400, .retorno240 = &Cnab240::retorno,
                       .codigos400 = &Daycoval::codigos, .codigos240 = &Daycoval::codigos};

class TBrBancoDaycoval : public TBrBancoClass
{
public:
    explicit TBrBancoDaycoval(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override
    {
        const bool semAgencia = CarteiraEntre(
            titulo, {104, 105, 112, 113, 116, 117, 119, 126, 131, 134, 135, 136, 145, 147, 150, 166, 168, 212});
        return Modulo10((semAgencia ? QString() : BrBoleto.Cedente.Agencia()) + titulo.Carteira()
                        + titulo.NossoNumero());
    }

    QString MontarCampoNossoNumero(const T &titulo) const override
    {
        return titulo.Carteira() + u'/' + NumeroTracoDigito(titulo);
    }

    QString CalcularNomeArquivoRemessa() const override
    {
        const QString prefixo = BrBoleto.PrefixArqRemessa.isEmpty() ? QStringLiteral("2HQ") : BrBoleto.PrefixArqRemessa;
        const QString base = prefixo + Clock::today().toString(QStringLiteral("ddMM"));
        for (int contador = 1;; ++contador)
            if (const QString nome = base + QString::number(contador) + QStringLiteral(".txt"); !remessaExiste(nome))
                return nome;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoDaycoval(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoDaycoval>(boleto);
}

} // namespace Boleto
