// Banco da Amazônia. Carteira 1 has longer numbers and a bar code of its own. There is no CNAB 400 remittance.
#include "boleto/banks/bancos.h"

#include "base/clock.h"
#include "base/rotinas.h"
#include "boleto/banks/regional/BrBancoAmazoniaCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"

namespace Boleto {

namespace {

bool carteira1(const T &titulo) { return CarteiraEntre(titulo, {1}); }

constexpr Registro campoLivre(25, {
    {1, 3, digitos<&C::Agencia>}, {4, 1, digitos<&C::AgenciaDigito>}, {5, 4, digitos<&C::Convenio>},
    {9, 16, numero<&T::NossoNumero>}, {25, 1, u"8"}});
constexpr Registro livreDaCarteira1 = campoLivre.com({
    {5, 7, numero<&T::NossoNumero>}, {12, 6, data<&T::Vencimento>}, {18, 8, zeros}});

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

constexpr Par especies[] = {
    {u"DM", u"02"}, {u"RC", u"17"}, {u"NP", u"12"}, {u"NS", u"16"}, {u"ND", u"19"}, {u"DS", u"04"}};

bool vaiComDigito(const T &titulo) { return !carteira1(titulo) && titulo.BrBoleto.Cedente.Convenio.size() != 7; }

QString numeroNaRemessa(const T &titulo) // without zeros before it
{
    if (!titulo.TemNossoNumero() && CarteiraNumeradaPeloBanco(titulo)) return QStringLiteral("0");
    return QString::number(titulo.NossoNumero().toULongLong()) + (vaiComDigito(titulo) ? Digito(titulo) : QString());
}

int codigoDeProtesto(const T &t) { return !DiasAteOProtesto(t) ? 3 : DiasAteOProtesto(t) > 5 ? 1 : 2; }
int codigoDeBaixa(const T &t)
{
    return DiasDaBaixa(t) ? (CodigoDoMovimento(t) == u"31" ? 3 : 1) : DiasAteOProtesto(t) ? 2 : 1;
}
QString convenio(const C &cedente) { return SoNumeros(cedente.Convenio); }
template <auto dado> QString semAcentos(const S &sacado) { return SemAcentos(std::invoke(dado, sacado)); }

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({
    {33, 20, texto<convenio>}, {72, 1}, {73, 30, simples<&C::Nome>}, {103, 30, u"BANCO DA AMAZONIA"}, {164, 3, u"090"},
    {192, 20, texto<DefineAmbiente>}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({
    {14, 3, u"047"}, {34, 20, texto<convenio>}, {73, 1}, {74, 30, simples<&C::Nome>}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {38, 20, texto<numeroNaRemessa>},
    {58, 1, texto<[](const T &t) { return QString::number(t.Carteira().toInt()); }>},
    {60, 1, texto<DefineTipoDocumento>}, {61, 2, texto<DefineEmissaoEDistribuicao>},
    {101, 5, digitos<&C::Agencia>}, {106, 1, dv<&C::AgenciaDigito>},
    {107, 2, texto<Especie<especies>>},
    {118, 1, escolha<TemJuros, u'1', u'3'>},
    {142, 1, texto<CodigoDoDescontoPorData>},
    {221, 1, numero<codigoDeProtesto>}, {222, 2, numero<DiasAteOProtesto>},
    {224, 1, numero<codigoDeBaixa>}, {225, 3, numero<DiasDaDevolucao>}});

constexpr Registro segmentoQ = Cnab240::segmentoQSimples.com({
    {34, 40, aDireita<semAcentos<&S::NomeSacado>>}, {74, 40, aDireita<semAcentos<Endereco>>},
    {114, 15, aDireita<semAcentos<&S::Bairro>>}, {137, 15, aDireita<semAcentos<&S::Cidade>>}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {66, 1, escolha<TemMulta, u'2', u'0'>}, {67, 8, data<MultaComOsJuros>}, {75, 15, valor<PercentualDaMulta>},
    {100, 80}, {200, 32, zeros}});

constexpr Registro trailerDoArquivo = Cnab240::trailerDoArquivo.com({{30, 6}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, segmentoQ, segmentoR},
                                .fim = {Cnab240::trailerDoLote, trailerDoArquivo}};

// ---- Return files --------------------------------------------------------------------------------------------------

void leNumero240(T &titulo, QStringView campo) // an agreement of six digits may stand before it
{
    const QString &convenio = titulo.BrBoleto.Cedente.Convenio;
    const QStringView numero = (convenio.size() == 6 && campo.startsWith(convenio) ? campo.mid(6) : campo).trimmed();
    LeNossoNumero(titulo, numero, vaiComDigito(titulo) ? numero.left(numero.size() - 1) : numero);
}

const Leitura arquivoLido = Cnab240::arquivoComConvenioDe9.com({{33, 20, para<Cnab240::leConvenio>}});
const Leitura segmentoT = Cnab240::segmentoTComCarteira.com({
    {38, 20, para<leNumero240>}, {214, 10, para<LeTodosOsMotivos>}});

const LeiauteRetorno retorno240{.arquivo = arquivoLido,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereInscricao,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoUSimples, false}}};

const Leitura tituloCurto = Cnab400::tituloComConvenio.com({
    {63, 11, para<LeNumero<>>}, {81, 2, para<Cnab400::leMotivoDoComando>},
    {109, 2, para<Cnab400::leLiquidacaoSemZero>}});
const Leitura tituloDe7 = Cnab400::tituloComConvenioDe7.com({
    {71, 10, para<LeNumero<>>}, {87, 2, para<Cnab400::leMotivoDoComando>}});

const LeiauteRetorno retorno400 = Cnab400::retornoPorConvenio(tituloCurto, tituloDe7);

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 3, .Digito = 5, .Nome = QStringLiteral("Banco da Amazônia"),
                       .TamanhoMaximoNossoNum = 16, .TamanhoAgencia = 3, .TamanhoConta = 7, .TamanhoCarteira = 3,
                       .CodigosMoraAceitos = QStringLiteral("123"),
                       .remessa240 = &remessa240, .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &Amazonia::codigos400, .codigos240 = &Amazonia::codigos240};

class TBrBancoAmazonia : public TBrBancoClass
{
public:
    explicit TBrBancoAmazonia(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    int CalcularTamMaximoNossoNumero(const QString &Carteira, const QString &) const override
    {
        const auto convenio = BrBoleto.Cedente.Convenio.trimmed().size();
        if (!convenio)
            throw EBrBoletoException(
                QStringLiteral("Banco da Amazônia requer que o número do convênio seja informado."));
        return Carteira.toInt() == 1 ? 20 : convenio <= 4 ? 16 : 10;
    }

    QString CalcularDigitoVerificador(const T &titulo) const override // of the first eleven of its sixteen digits
    {
        const QString numero = titulo.NossoNumero().rightJustified(TamanhoMaximoNossoNum, u'0');
        int soma = 0;
        for (int i = 0; i < 11; ++i) soma += numero[i].digitValue() * (2 + (i + 5) % 8);
        return soma % 11 == 1 ? QStringLiteral("X") : QString::number((11 - soma % 11) % 11);
    }

    QString MontarCampoNossoNumero(const T &titulo) const override
    {
        const bool comDigito = BrBoleto.Cedente.Convenio.size() == 4 && !carteira1(titulo);
        return comDigito ? titulo.NossoNumero() + u'.' + CalcularDigitoVerificador(titulo) : titulo.NossoNumero();
    }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        const C &c = BrBoleto.Cedente;
        return c.Agencia() + u'-' + c.AgenciaDigito + QStringLiteral(" / ") + ContaSemZeros(c) + u'-' + c.ContaDigito;
    }

    QString CalcularNomeArquivoRemessa() const override
    {
        const QString codigo = ParaNomeDeArquivo(BrBoleto.Cedente.CodigoCedente).rightJustified(10, u'0', true);
        const QString base = QStringLiteral("VAN_AMZ%1%2_CNAB%3REM.")
                                 .arg(Clock::today().toString(QStringLiteral("yyyyMMdd")), codigo)
                                 .arg(BrBoleto.LayoutRemessa == c240 ? 240 : 400);
        for (int contador = 1; contador <= 999; ++contador)
            if (const QString nome = base + QString::number(contador).rightJustified(3, u'0'); !remessaExiste(nome))
                return nome;
        throw EBrBoletoException(QStringLiteral("Número máximo de 999 arquivos de remessa alcançado"));
    }

protected:
    const Registro *DefineCampoLivreCodigoBarras(const T &titulo) const override
    {
        return carteira1(titulo) ? &livreDaCarteira1 : &Boleto::campoLivre;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoAmazonia(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoAmazonia>(boleto);
}

} // namespace Boleto
