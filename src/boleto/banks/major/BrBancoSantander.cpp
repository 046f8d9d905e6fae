// Santander, which also answers for the bank it once took over (353).
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/major/BrBancoSantanderCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

QString agenciaEDigito(const C &cedente) { return cedente.Agencia() + cedente.AgenciaDigito; }

// The files know its carteiras by one digit, the slips by three.
QString numeroNoBoleto(const QString &carteira)
{
    static constexpr Par carteiras[] = {{u"4", u"102"}, {u"5", u"101"}, {u"6", u"201"}};
    return traduz(carteiras, QString::number(carteira.toInt()), carteira).toString();
}

constexpr Registro campoLivre(25, {
    {1, 1, u"9"}, {2, 7, numero<CodigoDoCedente>}, {9, 13, numero<NumeroEDigito>}, {22, 1, zeros},
    {23, 3, numero<NumeroDaModalidade>}});

// ---- CNAB 400 -----------------------------------------------------------------------------------------------------

QStringView especie400(const T &titulo)
{
    static constexpr Par especies[] = {{u"DM", u"01"}, {u"NP", u"02"}, {u"NS", u"03"},  {u"RC", u"05"},
                                       {u"DS", u"06"}, {u"LC", u"07"}, {u"BDP", u"08"}, {u"BCC", u"19"}};
    return traduz(especies, titulo.EspecieDoc, titulo.EspecieDoc);
}

QString codigoDaCarteira(const T &titulo)
{
    const int numero = titulo.Carteira().toInt();
    switch (numero) {
    case 101: case 5:
        return titulo.BrBoleto.Cedente.ResponEmissao == tbBancoEmite ? QStringLiteral("1") : QStringLiteral("5");
    case 201: case 6: return QStringLiteral("6");
    case 102: case 4: return QStringLiteral("4");
    default: return numero ? QString::number(numero).left(1) : NumeroDaCarteira(titulo); // what is no number is refused
    }
}
QString agenciaCobradora(const T &titulo)
{
    return codigoDaCarteira(titulo) == u"5" ? agenciaEDigito(titulo.BrBoleto.Cedente) : QString();
}

// A protest is instruction 06, in the first place that is free.
QString instrucoes(const T &titulo)
{
    const QString primeira = DoisDigitos(titulo.Instrucao1), segunda = DoisDigitos(titulo.Instrucao2);
    const QString protesto = QStringLiteral("06");
    if (!DiasAteOProtesto(titulo) || primeira == protesto || segunda == protesto) return primeira + segunda;
    return primeira == u"00" ? protesto + segunda : primeira + protesto;
}

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({
    {27, 20, numero<CodigoDeTransmissao>},
    {80, 15, u"SANTANDER"},
    {101, 16, zeros}, {117, 275}, {392, 3, zeros}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {18, 20, zerosDepois<CodigoDeTransmissao>},
    {63, 7, numero<&T::NossoNumero>}, {70, 1, texto<Digito>},
    {71, 6, data<&T::DataAbatimento>},
    {78, 1, escolha<TemMulta, u'4', u'0'>}, {79, 4, valor<&T::PercentualMulta>},
    {83, 15, zeros},
    {102, 6, data<&T::DataMulta>},
    {108, 1, numero<codigoDaCarteira>},
    {143, 5, numero<agenciaCobradora>},
    {148, 2, aDireita<especie400>},
    {157, 4, numero<instrucoes>},
    {352, 30, texto<&A::NomeAvalista>},
    {383, 1, u"I"},
    {384, 1, texto<[](const C &c) { return c.Conta().right(1); }>}, {385, 1, texto<&C::ContaDigito>},
    {392, 2, numero<DiasAteOProtesto>}});

constexpr Registro mensagem400 = titulo400.com({ // one for each line
    {1, 1, u"2"}, {2, 16},
    {18, 20, numero<CodigoDeTransmissao>},
    {38, 10},
    {48, 2, u"01"},
    {50, 50, texto<[](const Origem &o) { return o.titulo->Mensagem.value(o.vez); }>},
    {100, 283}, {392, 3}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400},
    .titulo = {titulo400, {mensagem400, [](const T &t) { return int(t.Mensagem.size()); }}},
    .fim = {Cnab400::trailerComTotal},
    .letras = MaiusculasSimples};

// ---- CNAB 240 -----------------------------------------------------------------------------------------------------

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({
    {9, 8}, {17, 1, texto<DefineTipoInscricao>}, {18, 15, digitos<&C::CNPJCPF>},
    {33, 15, aDireita<CodigoDeTransmissao>}, {48, 25},
    {152, 6},
    {167, 74}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({
    {34, 20}, {54, 15, aDireita<CodigoDeTransmissao>}, {69, 5}, {200, 41}});

QStringView especie240(const T &titulo)
{
    static constexpr Par especies[] = {
        {u"DM", u"02"}, {u"NP", u"12"}, {u"RC", u"17"}, {u"DS", u"04"}, {u"NR", u"13"}, {u"AP", u"20"}, {u"CH", u"97"},
        {u"ND", u"98"}, {u"02", u"02"}, {u"04", u"04"}, {u"12", u"12"}, {u"13", u"13"}, {u"17", u"17"}, {u"20", u"20"},
        {u"97", u"97"}, {u"98", u"98"}};
    const QStringView codigo = traduz(especies, titulo.EspecieDoc, {});
    if (codigo.isEmpty()) throw EBrBoletoException(QStringLiteral("Espécie de documento informada incorretamente"));
    return codigo;
}

const char16_t *tipoDeCobranca(const T &titulo)
{
    static constexpr const char16_t *codigos[] = {u"1", u"5", u"3", u"4", u"1", u"5", u"5", u"6", u"1"};
    return codigos[titulo.CaracTitulo];
}
const char16_t *cadastramento(const C &cedente) { return cedente.TipoCarteira == tctRegistrada ? u"1" : u"2"; }
QString contaEDigito(const C &cedente) { return cedente.Conta().right(9) + SoNumeros(cedente.ContaDigito); }

QString codigoDeProtesto(const T &titulo)
{
    if (!DiasDoProtesto(titulo)) return QStringLiteral("0");
    const QString dado = titulo.Instrucao1.trimmed();
    if (dado.size() == 1 && QStringLiteral("01239").contains(dado)) return dado;
    return titulo.TipoDiasProtesto() == diUteis ? QStringLiteral("2") : QStringLiteral("1");
}

// What becomes of it when it isn't paid: written off, sent back, nothing.
QString codigoDeBaixa(const T &titulo)
{
    const QString dado = titulo.Instrucao2.trimmed();
    if (dado.isEmpty() || dado == u"00") return QStringLiteral("2");
    if (dado == u"1" || dado == u"2" || dado == u"3") return dado;
    throw EBrBoletoException(QStringLiteral("Código de baixa/devolução informado incorretamente"));
}

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {18, 5, numero<agenciaEDigito>},
    {23, 10, numero<contaEDigito>}, {33, 10, numero<contaEDigito>}, {43, 2}, {45, 13, numero<NumeroEDigito>},
    {58, 1, texto<tipoDeCobranca>}, {59, 1, texto<cadastramento>}, {60, 1, texto<DefineTipoDocumento>}, {61, 2},
    {107, 2, texto<especie240>},
    {221, 1, texto<codigoDeProtesto>}, {222, 2, numero<DiasDoProtesto>},
    {224, 1, texto<codigoDeBaixa>}, {225, 3, numero<DiasDaBaixa>},
    {228, 2, u"00"},
    {230, 11}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({{210, 12, zeros}, {222, 19}});
constexpr Registro segmentoR = Cnab240::segmentoR.com({{180, 61}});

const char16_t *tipoDaChave(const C &cedente)
{
    static constexpr const char16_t *codigos[] = {u"", u"1", u"2", u"3", u"4", u"5"};
    return codigos[cedente.PIX.TipoChave];
}
constexpr Registro segmentoY = Cnab240::segmentoR.com({
    {14, 1, u"Y"}, {18, 2, u"03"}, {20, 61},
    {81, 1, texto<tipoDaChave>}, {82, 77, texto<[](const C &c) { return c.PIX.Chave; }>},
    {159, 35, texto<[](const T &t) { return t.QrCode.txId; }>}, {194, 47}});

constexpr Registro segmentoS = Cnab240::segmentoR.com({ // the first two lines are in segment R
    {14, 1, u"S"}, {18, 1, u"2"},
    {19, 40, texto<Mensagem<2>>}, {59, 40, texto<Mensagem<3>>}, {99, 40, texto<Mensagem<4>>},
    {139, 40, texto<Mensagem<5>>}, {179, 40, texto<Mensagem<6>>}, {219, 22}});

constexpr Registro trailerDoLote = Cnab240::trailerDoLote.com({{24, 217}});
constexpr Registro trailerDoArquivo = Cnab240::trailerDoArquivo.com({{30, 211}});

int novoComMulta(const T &titulo) { return Entrada(titulo) && TemMulta(titulo); }
int novoComPix(const T &titulo) { return Entrada(titulo) && titulo.BrBoleto.Cedente.PIX.TipoChave != tchNenhuma; }

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP,
                                           {segmentoQ, Entrada},
                                           {segmentoR, novoComMulta},
                                           {segmentoY, novoComPix},
                                           {segmentoS, Entrada}},
                                .fim = {trailerDoLote, trailerDoArquivo}};

// ---- Return files -------------------------------------------------------------------------------------------------

void leConta400(DadosRetorno &arquivo, QStringView campo) // a ninth digit, if it has one, stands near the end
{
    arquivo.Conta = campo.left(8).trimmed().toString() + campo.right(1).trimmed().toString();
}

void leEspecie(T &titulo, QStringView codigo)
{
    static constexpr Par especies[] = {{u"01", u"DM"}, {u"02", u"NP"}, {u"03", u"NS"},  {u"05", u"RC"},
                                       {u"06", u"DS"}, {u"07", u"LS"}, {u"08", u"BDP"}, {u"19", u"BCC"}};
    titulo.EspecieDoc = traduz(especies, codigo, {}).toString();
}
void leOutrosJuros(T &titulo, QStringView campo) { titulo.ValorMoraJuros += Lido::como<Money>(campo); }
void leAceite(T &titulo, QStringView codigo) { titulo.Aceite = codigo == u"N" ? atNao : atSim; }

void leMotivos400(T &titulo, QStringView campo) // how many, then three of three characters
{
    if (campo.left(2).toInt() <= 0) return;
    for (int i = 2; i < 11; i += 3)
        if (!campo.mid(i, 3).trimmed().isEmpty()) LeMotivo(titulo, campo.mid(i, 3));
}

const Leitura arquivoLido400 = {
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {95, 6, para<&DadosRetorno::DataCreditoLanc>},
    {109, 9, aparado<&DadosRetorno::CodigoCedente>},
    {392, 3, para<&DadosRetorno::NumeroArquivo>}};
const Leitura primeiroTitulo400 = {
    {2, 2, para<LeInscricao>},
    {4, 14, para<LeDocumento>},
    {18, 4, aparado<&DadosRetorno::Agencia>},
    {22, 363, para<leConta400>},
    {385, 1, para<&DadosRetorno::ContaDigito>}};
const Leitura tituloLido400 = Cnab400::titulo.com({
    {63, 7, para<LeNumero<>>},
    {108, 1, para<&T::setCarteira>},
    {174, 2, para<leEspecie>},
    {202, 13, para<leOutrosJuros>},
    {294, 1, para<leAceite>},
    {296, 6, para<&T::DataCredito>},
    {302, 36, para<&S::NomeSacado>},
    {135, 11, para<leMotivos400>}});

const LeiauteRetorno retorno400{.arquivo = arquivoLido400,
                                .segundaLinha = primeiroTitulo400,
                                .confere = ConfereTudo,
                                .detalhes = {{u'1', tituloLido400}}};

void leNumeroSemDigito(T &titulo, QStringView campo) { LeNossoNumero(titulo, campo, campo.chopped(1)); }

void lePagador(T &titulo, QStringView campo) // kind and number
{
    titulo.Sacado.Pessoa = campo.left(1) == u"1" ? pFisica : pJuridica;
    titulo.Sacado.CNPJCPF = campo.right(titulo.Sacado.Pessoa == pFisica ? 11 : 15).trimmed().toString();
}

void leMotivos240(T &titulo, QStringView codigos)
{
    const int ocorrencia = titulo.OcorrenciaOriginal.CodigoBanco.toInt();
    for (const int comMotivo : {3, 6, 9, 17, 26, 30})
        if (ocorrencia == comMotivo) LeMotivos(titulo, codigos);
}

const Leitura arquivoLido240 = {
    {17, 1, para<LeInscricao>},
    {18, 15, para<LeDocumento>},
    {33, 4, aparado<&DadosRetorno::Agencia>},
    {37, 1, para<&DadosRetorno::AgenciaDigito>},
    {38, 9, aparado<&DadosRetorno::Conta>},
    {47, 1, para<&DadosRetorno::ContaDigito>},
    {53, 9, aparado<&DadosRetorno::CodigoCedente>},
    {73, 30, aparado<&DadosRetorno::Nome>},
    {144, 8, para<&DadosRetorno::DataArquivo>},
    {158, 6, para<&DadosRetorno::NumeroArquivo>}};
const Leitura segmentoT = Cnab240::segmentoT.com({
    {41, 13, para<leNumeroSemDigito>},
    {54, 1, para<&T::setCarteira>},
    {55, 15, para<&T::NumeroDocumento>},
    {70, 8, para<&T::setVencimento>},
    {78, 15, para<&T::setValorDocumento>},
    {101, 25, para<&T::SeuNumero>},
    {128, 16, para<lePagador>},
    {144, 40, aparado<&S::NomeSacado>},
    {194, 15, para<&T::ValorDespesaCobranca>},
    {209, 10, para<leMotivos240>}});

const LeiauteRetorno retorno240{.arquivo = arquivoLido240,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereTudo,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoU, false}}};

// ---- The bank -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 33,
                       .Digito = 7,
                       .Nome = QStringLiteral("BANCO SANTANDER"),
                       .TamanhoMaximoNossoNum = 12,
                       .TamanhoConta = 11,
                       .TamanhoCarteira = 3,
                       .usaCodigoTransmissao = true,
                       .SemInstrucao240 = {},
                       .NumeroCorrespondente = 353,
                       .LayoutVersaoArquivo = 40,
                       .LayoutVersaoLote = 30,
                       .campoLivre = &campoLivre,
                       .remessa400 = &remessa400,
                       .remessa240 = &remessa240,
                       .retorno400 = &retorno400,
                       .retorno240 = &retorno240,
                       .codigos400 = &Santander::codigos400,
                       .codigos240 = &Santander::codigos240};

class TBrBancoSantander : public TBrBancoClass
{
public:
    explicit TBrBancoSantander(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const TBrTitulo &titulo) const override { return Digito11(titulo.NossoNumero()); }

    QString MontarCampoNossoNumero(const TBrTitulo &titulo) const override
    {
        return titulo.NossoNumero() + u' ' + CalcularDigitoVerificador(titulo);
    }

    QString MontarCampoCarteira(const TBrTitulo &titulo) const override { return numeroNoBoleto(titulo.Carteira()); }

    QString MontarCampoCodigoCedente(const TBrTitulo &) const override
    {
        const TBrCedente &cedente = BrBoleto.Cedente;
        return cedente.Agencia() + u'-' + cedente.AgenciaDigito + u'/' + cedente.CodigoCedente;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoSantander(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoSantander>(boleto);
}

} // namespace Boleto
