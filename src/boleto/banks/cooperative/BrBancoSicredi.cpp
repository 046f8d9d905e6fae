// Sicredi. The bank knows a title by the year of its document, a generation code, five digits and a check digit.
#include "boleto/banks/bancos.h"

#include "base/clock.h"
#include "base/rotinas.h"
#include "boleto/banks/cooperative/BrBancoSicrediCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

// The agency's "digit" is the number of its office.
constexpr Registro beneficiario(11, {
    {1, 4, digitos<&C::Agencia>}, {5, 2, numero<&C::AgenciaDigito>}, {7, 5, digitos<CodigoDoCedente>}});
constexpr Registro anoESequencia(8, {
    {1, 2, numero<[](const T &t) { return t.DataDocumento.year() % 100; }>}, {3, 1, numero<&T::CodigoGeracao>},
    {4, 5, numero<&T::NossoNumero>}});

QString noveDigitos(const T &titulo) // none while the bank has to number the title
{
    if (titulo.BrBoleto.Cedente.ResponEmissao == tbBancoEmite && !titulo.TemNossoNumero()) return {};
    const QString numero = Monta(anoESequencia, titulo);
    return numero + Digito11(Monta(beneficiario, titulo) + numero);
}

QString livreComDigito(const T &titulo)
{
    const QString numero = noveDigitos(titulo), modalidade = titulo.BrBoleto.Cedente.Modalidade.trimmed();
    if (numero.isEmpty())
        throw EBrBoletoException(
            QStringLiteral("Título %1: o banco ainda não informou o nosso número.").arg(titulo.NumeroDocumento));
    const QString livre = (modalidade.isEmpty() ? QStringLiteral("1") : modalidade) + u'1' + numero
                          + Monta(beneficiario, titulo) + QStringLiteral("10");
    return livre + Digito11(livre);
}
constexpr Registro campoLivre(25, {{1, 25, numero<livreComDigito>}});

int temPix(const T &titulo) { return !titulo.BrBoleto.Cedente.PIX.Chave.isEmpty(); }
QString txId(const T &titulo) { return titulo.QrCode.txId; }
int aoMenos3(int dias) { return dias >= 3 ? dias : 0; }
int diasDeNegativacao(const T &titulo) { return aoMenos3(DiasAte(titulo.DataNegativacao(), titulo)); }

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Par especies400[] = {
    {u"DMI", u"A"}, {u"DR", u"B"}, {u"NP", u"C"}, {u"NR", u"D"}, {u"NS", u"E"}, {u"RC", u"G"}, {u"LC", u"H"},
    {u"ND", u"I"}, {u"DSI", u"J"}, {u"OS", u"K"}, {u"", u"A"}};

bool comRegistro(const C &cedente) // letter "A"; the other titles have a "C"
{
    bool numero;
    return cedente.Modalidade.toInt(&numero) == 1 || !numero;
}

bool carne(const T &titulo) { return titulo.TipoImpressao == tipCarne; }
template <auto parcela> int doCarne(const T &titulo) { return carne(titulo) ? titulo.*parcela : 0; }
bool bancoEnvia(const T &titulo) { return titulo.CarteiraEnvio == tceBanco; }
bool clienteImprime(const T &t) { return ClienteEmite(t.BrBoleto.Cedente) && t.CarteiraEnvio == tceCedente; }
bool jurosPercentuais(const T &titulo) { return titulo.CodigoMora() == u"B"; }
bool pagadorComCpf(const S &sacado) { return SoNumeros(sacado.CNPJCPF).size() <= 11; }
int diasDeProtesto400(const T &titulo) { return aoMenos3(DiasAteOProtesto(titulo)); }

bool descontoPercentual(const T &t)
{
    return t.TipoDesconto == tdPercentualAteDataInformada || t.TipoDesconto == tdPercentualSobreValorNominalDiaCorrido
           || t.TipoDesconto == tdPercentualSobreValorNominalDiaUtil;
}

QString outrosDados(const T &titulo)
{
    if (titulo.OcorrenciaOriginal.Tipo != toRemessaOutrasOcorrencias) return {};
    return titulo.BrBoleto.Banco->CompOcorrenciaOutrosDadosToCodigo(titulo.OcorrenciaOriginal.ComplementoOutrosDados);
}

template <class Quem> QString ateOBairro(const Quem &quem)
{
    return quem.Logradouro + u',' + quem.Numero + u',' + quem.Bairro;
}

template <int qual> QString informativo(const Origem &origem) // its number, and the line
{
    const int i = origem.vez * 4 + qual;
    return u'0' + QString::number(i + 1) + origem.titulo->Informativo.value(i);
}
const char16_t *letraDoInformativo(const Origem &o) { return o.vez || comRegistro(o.boleto.Cedente) ? u"A" : u"C"; }

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({
    {27, 5, numero<&C::CodigoCedente>}, {32, 14, digitos<&C::CNPJCPF>}, {46, 31},
    {95, 8, anoMesDia<&R::Hoje>},
    {391, 4, u"2.00"}});

constexpr Registro tituloA = Cnab400::detalhe.com({
    {2, 2, u"AA"}, {4, 1, escolha<carne, u'B', u'A'>}, {5, 1}, {6, 1, escolha<temPix, u'H', u' '>}, {7, 10},
    {17, 1, u"A"}, {18, 1, escolha<descontoPercentual, u'B', u'A'>}, {19, 1, escolha<jurosPercentuais, u'B', u'A'>},
    {38, 10}, {48, 9, numero<noveDigitos>}, {57, 6},
    {63, 8, anoMesDia<&R::Hoje>},
    {71, 1, texto<outrosDados>},
    {72, 1, escolha<bancoEnvia, u'S', u'N'>},
    {74, 1, escolha<clienteImprime, u'B', u'A'>},
    {75, 2, seHouver<doCarne<&T::Parcela>>}, {77, 2, seHouver<doCarne<&T::TotalParcelas>>},
    {83, 10, valor<&T::ValorDescontoAntDia>},
    {93, 4, valor<PercentualDaMulta>},
    {111, 10, texto<SeuNumeroOuDocumento>},
    {140, 9}, {149, 1, texto<Especie<especies400>>},
    {150, 1, texto<DefineAceiteSimNao>},
    {157, 1, zeros}, {158, 1, escolha<diasDeProtesto400, u'6', u'0'>}, {159, 2, numero<diasDeProtesto400>},
    {193, 1, zeros}, {194, 1, escolha<diasDeNegativacao, u'6', u'0'>}, {195, 2, numero<diasDeNegativacao>},
    {197, 9, zeros},
    {219, 1, escolha<pagadorComCpf, u'1', u'2'>}, {220, 1, zeros},
    {235, 40, simples<&S::NomeSacado>},
    {275, 40, simples<[](const S &s) { return ateOBairro(s) + u',' + s.Cidade + u',' + s.UF; }>},
    {315, 11, zeros}, {326, 1},
    {335, 5, zeros}, {340, 14, texto<[](const A &a) { return SoNumeros(a.CNPJCPF); }>},
    {354, 41, simples<&A::NomeAvalista>}});

constexpr Registro tituloC = tituloA.com({
    {2, 2, u"C"},
    {58, 1, u"B"}, {63, 9}, {74, 1},
    {150, 1}, {157, 4}, {193, 4}, {206, 13, zeros}, {220, 1},
    {275, 40, simples<ateOBairro<S>>},
    {335, 25, simples<&S::Cidade>}, {360, 2, texto<&S::UF>}, {362, 5, zeros}, {367, 28}});

constexpr Registro mensagens = Cnab400::trailer.com({
    {1, 1, u"2"}, {13, 9, numero<noveDigitos>},
    {22, 80, texto<Mensagem<0>>}, {102, 80, texto<Mensagem<1>>}, {182, 80, texto<Mensagem<2>>},
    {262, 80, texto<Mensagem<3>>},
    {342, 10, texto<SeuNumeroOuDocumento>}});

constexpr Registro informativosA = Cnab400::trailer.com({
    {1, 2, u"5E"}, {3, 5, numero<&C::CodigoCedente>}, {8, 10, texto<SeuNumeroOuDocumento>},
    {19, 1, texto<letraDoInformativo>},
    {20, 82, texto<informativo<0>>}, {102, 82, texto<informativo<1>>}, {184, 82, texto<informativo<2>>},
    {266, 82, texto<informativo<3>>}});
constexpr Registro informativosC = informativosA.com({{8, 10, numero<noveDigitos>}});

constexpr Registro avalista = Cnab400::trailer.com({
    {1, 1, u"6"}, {2, 15, aDireita<noveDigitos>}, {17, 10, texto<SeuNumeroOuDocumento>}, {27, 5, zeros},
    {32, 14, digitos<&A::CNPJCPF>}, {46, 41, simples<&A::NomeAvalista>},
    {87, 45, simples<[](const A &a) { return ateOBairro(a) + u',' + a.Complemento; }>},
    {132, 20, simples<&A::Cidade>}, {152, 8, digitos<&A::CEP>}, {160, 2, texto<&A::UF>}});

constexpr Registro segundoDesconto = Cnab400::trailer.com({
    {1, 1, u"7"}, {2, 15, aDireita<noveDigitos>}, {17, 10, texto<SeuNumeroOuDocumento>},
    {27, 14, digitos<&S::CNPJCPF>}, {41, 14, digitos<&A::CNPJCPF>},
    {55, 6, data<&T::DataDesconto2>}, {61, 13, valor<&T::ValorDesconto2>}, {74, 19, zeros}});

constexpr Registro pix = Cnab400::trailer.com({
    {1, 1, u"8"}, {2, 15, texto<noveDigitos>}, {18, 1, u"H"}, {31, 10, texto<SeuNumeroOuDocumento>},
    {41, 35, aDireita<txId>}});

constexpr Registro trailer400 = Cnab400::trailer.com({{2, 4, u"1748"}, {6, 5, numero<&C::CodigoCedente>}});

int temAvalista(const T &titulo)
{
    const A &a = titulo.Sacado.SacadoAvalista;
    for (const QString *dado : {&a.NomeAvalista, &a.CNPJCPF, &a.Logradouro, &a.CEP, &a.UF, &a.Cidade})
        if (dado->trimmed().isEmpty()) return 0;
    return 1;
}

LeiauteRemessa remessa400(const Registro &detalhe, const Registro &informativos)
{
    return {.inicio = {cabecalho400},
            .titulo = {detalhe,
                       {mensagens, [](const T &t) -> int { return TemMensagem(t) && CodigoDoMovimento(t) != u"02"; }},
                       {informativos, [](const T &t) { return std::min(int(t.Informativo.size() + 3) / 4, 2); }},
                       {avalista, temAvalista},
                       {segundoDesconto, [](const T &t) -> int { return DefineDataDesconto2(t).isValid(); }},
                       {pix, temPix}},
            .fim = {trailer400},
            .letras = Maiusculas};
}
const LeiauteRemessa remessaA = remessa400(tituloA, informativosA), remessaC = remessa400(tituloC, informativosC);

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

constexpr Par especiesDo240[] = {
    {u"DMI", u"03"}, {u"DSI", u"05"}, {u"DR", u"06"}, {u"LC", u"07"}, {u"NP", u"12"}, {u"NPR", u"13"}, {u"NS", u"16"},
    {u"RC", u"17"}, {u"ND", u"19"}, {u"BP", u"32"}, {u"", u"99"}};

QDate dataDoDesconto(const T &t)
{
    const bool ateUmDia = t.TipoDesconto == tdValorFixoAteDataInformada
        || t.TipoDesconto == tdPercentualAteDataInformada;
    return ateUmDia ? DefineDataDesconto(t) : QDate();
}

int codigoDeProtesto(const T &t)
{
    if (CodigoDoMovimento(t) == u"75" || CodigoDoMovimento(t) == u"76") return 9;
    return DiasAteOProtesto(t) ? 1 : diasDeNegativacao(t) ? 8 : 3;
}
int diasDeProtesto(const T &t) { return DiasAteOProtesto(t) ? DiasAteOProtesto(t) : diasDeNegativacao(t); }

constexpr Registro arquivo240 = Cnab240::cabecalhoSimples.com({{33, 20}, {58, 1}, {167, 5, u"01600"}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({{34, 20}, {59, 1}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {23, 1},
    {38, 20, zerosDepois<noveDigitos>},
    {58, 1, u"1"}, {60, 1, texto<DefineTipoDocumento>}, {61, 2, texto<DefineEmissaoEDistribuicao>},
    {107, 2, texto<Especie<especiesDo240>>},
    {118, 1, texto<CodigoDosJurosPorDia>}, {119, 8, data<DefineDataMoraJuros>},
    {142, 1, numero<&T::TipoDesconto>}, {143, 8, data<dataDoDesconto>},
    {221, 1, numero<codigoDeProtesto>}, {222, 2, numero<diasDeProtesto>},
    {224, 4, u"1060"}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {34, 40, simples<&S::NomeSacado>}, {74, 40, texto<RuaVirgulaNumero>}, {114, 15, simples<&S::Bairro>},
    {137, 15, simples<&S::Cidade>},
    {154, 1, numero<TipoDoAvalistaOuZero>}, {170, 40, simples<&A::NomeAvalista>}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {18, 1, numero<&T::TipoDesconto2>}, {19, 8, data<DefineDataDesconto2>}, {27, 15, valor<&T::ValorDesconto2>},
    {42, 1, numero<&T::TipoDesconto3>}, {43, 8, data<DefineDataDesconto3>}, {51, 15, valor<&T::ValorDesconto3>},
    {66, 1, u"2"}, {67, 8, data<&T::DataMulta>}, {75, 15, valor<PercentualDaMulta>}});

constexpr Registro segmentoY = Cnab240::segmentoR.com({
    {14, 1, u"Y"}, {16, 4, u"0104"}, {20, 62},
    {82, 77, texto<[](const C &c) { return c.PIX.Chave; }>}, {159, 35, texto<txId>}, {194, 47}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, segmentoQ, segmentoR},
                                .fim = {Cnab240::trailerDoLote, Cnab240::trailerDoArquivo},
                                .letras = Maiusculas};
const LeiauteRemessa remessa240ComPix{ // the key and the transaction keep their letters
    .inicio = remessa240.inicio,
    .titulo = {Parte(segmentoP).comoEsta(), Parte(segmentoQ).comoEsta(), Parte(segmentoR).comoEsta(),
               Parte(segmentoY).comoEsta()},
    .fim = remessa240.fim,
    .letras = Maiusculas};

// ---- Return files --------------------------------------------------------------------------------------------------

void leNumero(T &titulo, QStringView campo) // between the year and the generation code, and the digit
{
    LeNossoNumero(titulo, campo, NumeroLido(campo).rightJustified(9, u'0').right(6).chopped(1));
}

bool registrado(const T &titulo) { return titulo.Carteira() == u"1" || titulo.Carteira() == u"A"; }

void leEspecie(T &titulo, QStringView letra)
{
    LeEspeciePor(especies400, titulo, letra, letra == u" " ? QStringView(u"OS") : titulo.EspecieDoc);
}

void leDoRegistrado(QStringView linha, const Destino &destino)
{
    static const Leitura campos = {
        {48, 15, para<leNumero>},
        {147, 6, para<&T::setVencimento>},
        {175, 1, para<leEspecie>},
        {176, 13, para<&T::ValorDespesaCobranca>},
        {189, 13, para<&T::ValorOutrasDespesas>}};
    if (registrado(*destino.titulo)) campos.em(linha, destino);
}

void leMotivos400(T &titulo, QStringView campo) // positions 295 to 328; the first reason is always one
{
    if (OcorrenciaEntre(titulo, {19})) return LeRespostaAoProtesto(titulo, campo.left(1));
    LeMotivo(titulo, campo.mid(24, 2));
    if (registrado(titulo)) LeMotivos(titulo, campo.mid(26));
}

void leCnpjOuCpf(DadosRetorno &arquivo, QStringView numero) // the header doesn't say which
{
    QChar tipo;
    QString mensagem;
    arquivo.TipoInscricao = ValidaDocumento(numero.toString(), tipo, mensagem) ? pJuridica : pFisica;
    LeDocumento(arquivo, numero);
}

void confere400(const B &banco, const DadosRetorno &arquivo)
{
    ConfereNumero(arquivo.CodigoCedente, banco.BrBoleto.Cedente.CodigoCedente,
                  QStringLiteral("Agência/conta do arquivo inválida"));
}

const Leitura arquivo400 = {
    {27, 5, aparado<&DadosRetorno::CodigoCedente>},
    {32, 14, para<leCnpjOuCpf>},
    {95, 8, deAnoMesDia<&DadosRetorno::DataArquivo>},
    {111, 7, para<&DadosRetorno::NumeroArquivo>}};
const Leitura tituloLido = Cnab400::titulo
    .sem({para<&T::setVencimento>, para<&T::ValorDespesaCobranca>, para<&T::ValorOutrasDespesas>, para<&T::ValorIOF>})
    .com({{14, 1, para<&T::setCarteira>},
          {48, 9, para<leNumero>},
          {1, 400, leDoRegistrado},
          {117, 10, para<&T::SeuNumero>},
          {295, 34, para<leMotivos400>},
          {329, 8, deAnoMesDia<&T::DataCredito>}});
const Leitura pixLido = {{21, 35, para<&TBrBoletoPIXQRCode::txId>}, {57, 77, para<&TBrBoletoPIXQRCode::emv>}};

const LeiauteRetorno retorno400{.arquivo = arquivo400,
                                .segundaLinha = Cnab240::nada,
                                .confere = confere400,
                                .detalhes = {{u'1', tituloLido}, {u'8', pixLido, false}}};

void confere240(const B &banco, const DadosRetorno &arquivo)
{
    banco.ValidarDadosRetorno(arquivo.Agencia, arquivo.CodigoCedente, {}, true);
}

void leCreditoNoDia(T &titulo, QStringView campo)
{
    if (campo.trimmed().isEmpty()) titulo.DataCredito = titulo.DataOcorrencia;
}

void lePix(T &titulo, QStringView campo)
{
    if (campo.left(77).trimmed().isEmpty()) return;
    titulo.QrCode.url = campo.left(77).toString();
    titulo.QrCode.txId = campo.mid(77).toString();
}

const Leitura arquivoLido240 = Cnab240::arquivo.sem({aparado<&DadosRetorno::Convenio>}).com({
    {33, 5, para<&DadosRetorno::CodigoCedente>}, {54, 4, aparado<&DadosRetorno::Agencia>}});
const Leitura loteLido = {{200, 8, para<&DadosRetorno::DataCreditoLanc>}};
const Leitura segmentoT = Cnab240::segmentoTComPagador.sem({para<&T::NumeroDocumento>, para<&T::SeuNumero>}).com({
    {38, 9, para<leNumero>},
    {59, 15, aparado<&T::NumeroDocumento>},
    {106, 25, aparado<&T::SeuNumero>},
    {214, 10, para<LeTodosOsMotivos>}});
const Leitura segmentoU = Cnab240::segmentoU.com({{146, 2, para<leCreditoNoDia>}});
const Leitura segmentoYLido = {{82, 112, para<lePix>}};

const LeiauteRetorno retorno240{
    .arquivo = arquivoLido240,
    .segundaLinha = loteLido,
    .confere = confere240,
    .detalhes = {{u'T', segmentoT}, {u'U', segmentoU, false}, {u'Y', segmentoYLido, false}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 748, .Digito = 10, .Nome = QStringLiteral("Sicredi"),
                       .TamanhoMaximoNossoNum = 5, .TamanhoConta = 5, .TamanhoCarteira = 1,
                       .CodigosMoraAceitos = QStringLiteral("AB0123"),
                       .CodigosGeracaoAceitos = QStringLiteral("23456789"),
                       .nomeiaRemessa = true, .EspecieDeServico = QStringLiteral("DSI"),
                       .LayoutVersaoArquivo = 81, .LayoutVersaoLote = 40,
                       .campoLivre = &campoLivre, .remessa400 = &remessaA, .remessa240 = &remessa240,
                       .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &Sicredi::codigos400, .codigos240 = &Sicredi::codigos240};

class TBrBancoSicredi : public TBrBancoClass
{
public:
    explicit TBrBancoSicredi(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString DefineLocalPagamento() const override
    {
        return QStringLiteral("Pagável preferencialmente nas cooperativas de crédito do %1").arg(Nome);
    }

    QString CalcularDigitoVerificador(const T &titulo) const override { return noveDigitos(titulo).right(1); }

    QString MontarCampoNossoNumero(const T &titulo) const override
    {
        QString numero = noveDigitos(titulo);
        return numero.isEmpty() ? numero : numero.insert(8, u'-').insert(2, u'/');
    }

    QString MontarCampoCodigoCedente(const T &titulo) const override
    {
        return Monta(beneficiario, titulo).insert(6, u'.').insert(4, u'.');
    }

    QString CompOcorrenciaOutrosDadosToCodigo(TBrComplementoOcorrenciaOutrosDados dado) const override
    {
        return QChar(u'A' + dado);
    }

    QString CompOcorrenciaOutrosDadosToDescricao(TBrComplementoOcorrenciaOutrosDados dado) const override
    {
        static constexpr const char16_t *textos[] = {
            u"Desconto", u"Juros por dia", u"Desconto por dia de antecipação ",
            u"Data limite para concessão de desconto",
            u"Cancelamento de protesto automático ", u"Carteira de cobrança",
            u"Cancelamento de negativação automática"};
        return QString::fromUtf16(textos[dado]);
    }

    const LeiauteRemessa *leiauteRemessa() const override
    {
        const C &cedente = BrBoleto.Cedente;
        if (BrBoleto.LayoutRemessa == c400) return comRegistro(cedente) ? &remessaA : &remessaC;
        return cedente.PIX.Chave.isEmpty() ? remessa240 : &remessa240ComPix;
    }

    QString CalcularNomeArquivoRemessa() const override
    {
        const QDate hoje = Clock::today();
        const QString base = ParaNomeDeArquivo(BrBoleto.Cedente.CodigoCedente).left(5)
                             + QChar(u"123456789OND"[hoje.month() - 1]) + hoje.toString(QStringLiteral("dd."));
        for (const char *extensao : {"crm", "rm2", "rm3", "rm4", "rm5", "rm6", "rm7", "rm8", "rm9", "rm0"})
            if (const QString nome = base + QLatin1String(extensao); !remessaExiste(nome)) return nome;
        throw EBrBoletoException(QStringLiteral("Número máximo de 10 arquivos de remessa alcançado"));
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoSicredi(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoSicredi>(boleto);
}

} // namespace Boleto
