// HSBC. It has two products: registered titles (carteira "CSB" or 1) and unregistered ones ("CNR" or 2).
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/major/BrBancoHSBCCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

bool registrada(const QString &carteira) { return carteira.trimmed() == u"CSB" || carteira.toInt() == 1; }

constexpr Registro convenioENumero(10, {{1, 5, numero<NumeroDoConvenio>}, {6, 5, numero<&T::NossoNumero>}});

QString numeroImpresso(const T &titulo)
{
    if (!registrada(titulo.Carteira())) return titulo.NossoNumero() + u'-' + Digito(titulo);
    const QString numero = Monta(convenioENumero, titulo);
    return numero + Digito11(numero, 7);
}

int dataJuliana(const T &titulo) { return titulo.Vencimento().dayOfYear() * 10 + titulo.Vencimento().year() % 10; }

constexpr Registro livreCSB(25, {
    {1, 11, numero<numeroImpresso>}, {12, 4, digitos<&C::Agencia>}, {16, 5, digitos<&C::Conta>},
    {21, 2, digitos<&C::ContaDigito>}, {23, 3, u"001"}});
constexpr Registro livreCNR(25, {
    {1, 7, numero<CodigoDoCedente>}, {8, 13, numero<&T::NossoNumero>}, {21, 4, numero<dataJuliana>}, {25, 1, u"2"}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Par especies[] = {{u"DP", u"01"}, {u"NP", u"02"}, {u"NS", u"03"}, {u"RC", u"05"},
                            {u"DS", u"10"}, {u"SD", u"08"}, {u"CE", u"09"}, {u"PD", u"98"}};

int diasAteOsJuros(const T &titulo) { return DiasAte(titulo.DataMoraJuros, titulo); }

// One field holds the rebate, or the fine in the form that the first instruction asks for.
constexpr Registro multaComData(13, {{1, 6, data<&T::DataMoraJuros>}, {7, 4, valor<PercentualDaMulta>}, {11, 3}});
constexpr Registro multaComDias(13, {{1, 6}, {7, 4, valor<PercentualDaMulta>}, {11, 3, numero<diasAteOsJuros>}});
constexpr Registro multaEmDinheiro(13, {{1, 10, valor<ValorDaMulta>}, {11, 3, numero<diasAteOsJuros>}});
constexpr Registro multaImediata = multaEmDinheiro.com({{11, 3, zeros}});

void abatimentoOuMulta(Linha &linha, const Origem &origem)
{
    const T &titulo = *origem.titulo;
    const int movimento = CodigoDoMovimento(titulo).toInt();
    if ((movimento == 4 || movimento == 5) && titulo.ValorAbatimento > 0) return linha.valor(titulo.ValorAbatimento);
    switch (TemMulta(titulo) ? titulo.Instrucao1.toInt() : 0) {
    case 15: case 16: return linha.texto(Monta(multaComData, titulo));
    case 22: return linha.texto(Monta(multaEmDinheiro, titulo));
    case 24: return linha.texto(Monta(multaImediata, titulo));
    case 73: case 74: return linha.texto(Monta(multaComDias, titulo));
    default: return linha.numero(0);
    }
}

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({
    {27, 5, digitos<&C::Agencia>}, {32, 2, u"55"}, {34, 4, digitos<&C::Agencia>}, {38, 7, numero<ContaEDigito>},
    {45, 2},
    {101, 17, u"01600BPI  LANCV08"}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {2, 2, u"02"},
    {18, 5, digitos<&C::Agencia>}, {23, 2, u"55"}, {25, 4, digitos<&C::Agencia>}, {29, 7, numero<ContaEDigito>},
    {63, 11, digitos<numeroImpresso>},
    {74, 6, data<DescontoDesde2000>}, {80, 11, valor<&T::ValorDesconto>},
    {91, 6, data<DescontoDesde2000>}, {97, 11, valor<&T::ValorDesconto>},
    {108, 1, u"1"},
    {148, 2, texto<Especie<especies>>},
    {206, 13, abatimentoOuMulta},
    {275, 38, texto<[](const S &s) { return s.Logradouro + s.Numero + s.Complemento; }>}, {313, 2},
    {352, 39, texto<&A::NomeAvalista>},
    {391, 1, escolha<ClienteEmite, u' ', u'S'>},
    {392, 2, seHouver<DiasAteOProtesto>},
    {394, 1, u"9"}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400}, .titulo = {titulo400}, .fim = {Cnab400::trailer}, .letras = Maiusculas};

// ---- Return files --------------------------------------------------------------------------------------------------

bool semRegistro(const C &, const DadosRetorno &arquivo) { return arquivo.Servico == u"COBRANCA CNR"; }

void leDataDoCredito(DadosRetorno &arquivo, QStringView campo)
{
    if (arquivo.Servico != u"COBRANCA CNR") arquivo.DataCreditoLanc = Lido::como<QDate>(campo);
}

void leDocumento(DadosRetorno &arquivo, QStringView campo) // only kinds 11 and 14 are followed by one
{
    if (!campo.startsWith(u"11") && !campo.startsWith(u"14")) return;
    LeInscricao(arquivo, campo.left(2));
    LeDocumento(arquivo, campo.mid(2));
}

void confere400(const B &banco, const DadosRetorno &arquivo)
{
    const auto confere = [](const char16_t *oQue, const QString &lido, const QString &nosso) {
        ConfereNumero(lido, nosso, QStringLiteral("%1 do arquivo não confere.\r\nInformado: %2\r\nEsperado: %3")
                                       .arg(QStringView(oQue), SoNumeros(nosso), lido));
    };
    const C &cedente = banco.BrBoleto.Cedente;
    ConfereInscricao(banco, arquivo);
    confere(u"Cedente", arquivo.CodigoCedente, cedente.CodigoCedente);
    confere(u"Agência", arquivo.Agencia, cedente.Agencia());
    confere(u"Conta", arquivo.Conta, cedente.Conta());
}

// A registered title comes back between its agreement and its digit, also when the bank has moved it to another
// carteira. Without the agreement only the carteira tells.
bool comOConvenio(const T &titulo, QStringView campo)
{
    const qint64 antes = NumeroLido(campo).toLongLong() / 1'000'000;
    const qint64 convenio = titulo.BrBoleto.Cedente.Convenio.toLongLong();
    return antes && (convenio && convenio <= 99999 ? antes == convenio : registrada(titulo.Carteira()));
}

void leNumeroInteiro(T &titulo, QStringView campo) { titulo.setNossoNumeroCompleto(NumeroLido(campo)); }

void leNumeroImpresso(T &titulo, QStringView campo) // an unregistered one has three digits after it
{
    if (comOConvenio(titulo, campo)) LeNossoNumero(titulo, campo, campo.mid(5, 5));
    else leNumeroInteiro(titulo, titulo.BrBoleto.LerNossoNumeroCompleto ? campo : campo.chopped(3));
}
void leNumero240(T &titulo, QStringView campo)
{
    if (comOConvenio(titulo, campo)) LeNossoNumero(titulo, campo, campo.trimmed().right(6).chopped(1));
    else leNumeroInteiro(titulo, campo);
}

const Leitura arquivo400 = {
    {12, 15, aparado<&DadosRetorno::Servico>},
    {28, 4, aparado<&DadosRetorno::Agencia>},
    {38, 5, aparado<&DadosRetorno::Conta>},
    {43, 2, para<&DadosRetorno::ContaDigito>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {109, 11, para<&DadosRetorno::CodigoCedente>},
    {120, 6, para<leDataDoCredito>},
    {389, 5, para<&DadosRetorno::NumeroArquivo>}};
const Leitura primeiroTitulo = {{2, 16, para<leDocumento>}};
const Leitura tituloLido = Cnab400::tituloSemOutros.sem({para<&T::ValorIOF>}).com({
    {108, 1, para<&T::setCarteira>}, {295, 34, para<LeMotivos400>}});
const Leitura tituloCSB = tituloLido.com({{127, 11, para<leNumeroImpresso>}});
const Leitura tituloCNR = tituloLido.com({
    {63, 13, para<leNumeroInteiro>}, {83, 6, para<&T::DataCredito>}, {117, 6, para<&T::SeuNumero>}});

const LeiauteRetorno retorno400{.arquivo = arquivo400,
                                .segundaLinha = primeiroTitulo,
                                .confere = confere400,
                                .detalhes = {{u'1', tituloCNR, true, semRegistro}, {u'1', tituloCSB}}};

const Leitura arquivo240 = Cnab240::arquivo.com({{59, 13, aparado<&DadosRetorno::CodigoCedente>}});
const Leitura segmentoT = Cnab240::segmentoTComCarteira.sem({para<&T::SeuNumero>}).com({
    {38, 13, para<leNumero240>},
    {59, 15, aparado<&T::SeuNumero>},
    {97, 3, para<LeBancoOu<399>>},
    {100, 5, para<&TBrTituloLiquidacao::Agencia>},
    {214, 10, para<&T::CodigoLiquidacao>},
    {214, 10, para<LeTodosOsMotivos>}});

const LeiauteRetorno retorno240{.arquivo = arquivo240,
                                .segundaLinha = Cnab240::lote,
                                .confere = ConfereDocumentoECodigo,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoU, false}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 399, .Digito = 9, .Nome = QStringLiteral("HSBC"),
                       .TamanhoMaximoNossoNum = 13, .TamanhoConta = 5, .TamanhoCarteira = 3,
                       .InstrucaoDaMulta400 = QStringLiteral("15"),
                       .remessa400 = &remessa400, .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &HSBC::codigos, .codigos240 = &HSBC::codigos};

class TBrBancoHSBC : public TBrBancoClass
{
public:
    explicit TBrBancoHSBC(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    int CalcularTamMaximoNossoNumero(const QString &Carteira, const QString &) const override
    {
        if (Carteira.trimmed().isEmpty())
            throw EBrBoletoException(
                QStringLiteral("Banco HSBC requer que a carteira seja informada antes do nosso número."));
        return registrada(Carteira) ? 5 : TamanhoMaximoNossoNum;
    }

    QString CalcularDigitoVerificador(const T &titulo) const override // of an unregistered title
    {
        const QString digitos = Digito11(titulo.NossoNumero()) + u'4';
        const QDate dia = titulo.Vencimento();
        const qint64 soma = QString(titulo.NossoNumero() + digitos).toLongLong()
                            + BrBoleto.Cedente.CodigoCedente.toLongLong()
                            + dia.day() * 10000 + dia.month() * 100 + dia.year() % 100;
        return digitos + Digito11(QString::number(soma));
    }

    QString MontarCampoNossoNumero(const T &titulo) const override { return numeroImpresso(titulo); }

    QString MontarCampoCodigoCedente(const T &titulo) const override
    {
        const C &cedente = BrBoleto.Cedente;
        return registrada(titulo.Carteira()) ? cedente.Agencia() + u'-' + cedente.CodigoCedente : cedente.CodigoCedente;
    }

protected:
    const Registro *DefineCampoLivreCodigoBarras(const T &titulo) const override
    {
        if (registrada(titulo.Carteira())) return &livreCSB;
        if (titulo.Carteira() == u"CNR" || CarteiraEntre(titulo, {2})) return &livreCNR;
        throw EBrBoletoException(QStringLiteral("Carteira inválida.\r\nUtilize \"CSB\", \"CNR\", \"1\" ou \"2\"."));
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoHSBC(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoHSBC>(boleto);
}

} // namespace Boleto
