// Caixa Econômica Federal. A title is of carteira "RG" (registered) or "SR"; with who prints the slip that makes the
// two digits before its number. The payee is known by a code of his own, not by agency and account.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/major/BrCaixaEconomicaCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

constexpr struct
{
    const char16_t *carteira, *peloBanco, *peloCedente;
} modalidades[] = {{u"RG", u"11", u"14"}, {u"SR", u"21", u"24"}};

QString ModalidadeCarteira(const T &titulo)
{
    for (const auto &m : modalidades)
        if (titulo.Carteira() == QStringView(m.carteira))
            return QString::fromUtf16(titulo.CarteiraEnvio == tceCedente ? m.peloCedente : m.peloBanco);
    throw EBrBoletoException(QStringLiteral("Carteira inválida.\r\nUtilize \"RG\" ou \"SR\"."));
}

void leModalidade(T &titulo, QStringView modalidade)
{
    if (!modalidade.toInt()) return titulo.setCarteira({});
    for (const auto &m : modalidades)
        if (modalidade == QStringView(m.peloBanco) || modalidade == QStringView(m.peloCedente))
            return titulo.setCarteira(QString::fromUtf16(m.carteira));
    throw EBrBoletoException(QStringLiteral("Código de modalidade inválido para a carteira \"RG\" ou \"SR\""));
}

QString NossoNumeroComModalidade(const T &titulo)
{
    return ModalidadeCarteira(titulo) + titulo.NossoNumero().rightJustified(15, u'0');
}

QString digito(QStringView digitos) // 10 is 0, too
{
    return QString::number((11 - Resto11(digitos)) % 11 % 10);
}

// The payee's code has six digits, or seven where the agreement's file versions are those of the newer codes.
bool codigoDe7(const Origem &origem)
{
    const B &banco = *origem.boleto.Banco;
    return (banco.LayoutVersaoArquivo == 107 && banco.LayoutVersaoLote == 67) || banco.LayoutVersaoArquivo == 7;
}
QString CodigoCedenteFormatado(const Origem &origem)
{
    return CodigoDoCedente(origem.boleto.Cedente).rightJustified(codigoDe7(origem) ? 7 : 6, u'0');
}
QString CalcularDVCedente(const Origem &origem) { return digito(CodigoCedenteFormatado(origem)); }

// ---- Bar code -----------------------------------------------------------------------------------------------------

QString livreSemDigito(const Origem &origem)
{
    const QString cedente = CodigoCedenteFormatado(origem), numero = NossoNumeroComModalidade(*origem.titulo);
    return (codigoDe7(origem) ? cedente : cedente + CalcularDVCedente(origem)) + numero.mid(2, 3) + numero[0]
           + numero.mid(5, 3) + numero[1] + numero.mid(8);
}
QString digitoDoLivre(const Origem &origem) { return digito(livreSemDigito(origem)); }

constexpr Registro campoLivre(25, {{1, 24, numero<livreSemDigito>}, {25, 1, texto<digitoDoLivre>}});

// ---- Both layouts -------------------------------------------------------------------------------------------------

const char16_t *emissao(const C &cedente)
{
    switch (cedente.ResponEmissao) {
    case tbCliEmite: return u"20";
    case tbBancoEmite: return u"11";
    case tbBancoReemite: return u"41";
    case tbBancoNaoReemite: return u"50";
    default: throw EBrBoletoException(QStringLiteral("A Caixa não tem código para boletos pré-emitidos pelo banco."));
    }
}

// ---- CNAB 400 -----------------------------------------------------------------------------------------------------

QString agenciaECodigo(const Origem &origem)
{
    const QString codigo = CodigoCedenteFormatado(origem);
    return codigoDe7(origem) ? codigo : SoNumeros(origem.boleto.Cedente.Agencia()).right(4) + codigo;
}
const char16_t *versaoDe7(const Origem &origem) { return codigoDe7(origem) ? u"007" : u""; }

// A number of the bank's own is sent as zeros.
QString numeroNaRemessa(const T &titulo)
{
    return ModalidadeCarteira(titulo) == u"11" ? QString() : titulo.NossoNumero();
}

int tipoDeDesconto(const T &titulo)
{
    if (titulo.ValorDesconto <= 0) return 0;
    const int tipo = titulo.TipoDesconto;
    return tipo >= 1 && tipo <= 6 ? tipo : 1;
}

QStringView especie400(const T &titulo)
{
    static constexpr Par especies[] = {{u"DM", u"01"}, {u"NP", u"02"}, {u"DS", u"03"},
                                       {u"NS", u"05"}, {u"LC", u"06"}, {u"OU", u"09"}};
    return traduz(especies, titulo.EspecieDoc, u"00");
}

const char16_t *instrucao(const T &titulo) { return DiasAte(titulo.DataProtesto(), titulo) ? u"01" : u"02"; }
int dias(const T &titulo) // to the protest or the return
{
    if (const int dias = DiasAte(titulo.DataProtesto(), titulo)) return dias;
    if (const int dias = DiasDaBaixa(titulo)) return dias;
    return 99;
}

QDate dataDaMulta(const T &titulo)
{
    if (!TemMulta(titulo)) return {};
    return titulo.DataMulta.isValid() ? titulo.DataMulta : DefineDataMoraJuros(titulo);
}

QString enderecoComVirgula(const S &sacado)
{
    return sacado.Logradouro.trimmed() + QStringLiteral(", ") + sacado.Numero.trimmed() + u' '
           + sacado.Complemento.trimmed();
}

constexpr Registro cabecalho400(400, {
    {1, 11, u"01REMESSA01"},
    {12, 15, u"COBRANCA"},
    {27, 4, numero<&C::Agencia>},
    {31, 7, texto<CodigoCedenteFormatado>},
    {38, 9},
    {47, 30, texto<&C::Nome>},
    {77, 3, u"104"},
    {80, 15, u"C ECON FEDERAL"},
    {95, 6, data<&R::Hoje>},
    {101, 3, texto<versaoDe7>},
    {104, 286},
    {390, 5, numero<&R::Numero>},
    {395, 6, numero<&R::Sequencia>}});

constexpr Registro detalhe400(400, {
    {1, 1, u"1"},
    {2, 2, numero<DefineTipoInscricao>},
    {4, 14, digitos<&C::CNPJCPF>},
    {18, 10, numero<agenciaECodigo>},
    {28, 2, texto<emissao>},
    {30, 2, zeros},
    {32, 25, texto<&T::SeuNumero>},
    {57, 2, texto<ModalidadeCarteira>},
    {59, 15, numero<numeroNaRemessa>},
    {74, 4},
    {78, 6, data<DefineDataMoraJuros>},
    {84, 1, numero<tipoDeDesconto>},
    {85, 22},
    {107, 2, u"01"},
    {109, 2, texto<CodigoDoMovimento>},
    {111, 10, texto<&T::NumeroDocumento>},
    {121, 6, data<&T::Vencimento>},
    {127, 13, valor<&T::ValorDocumento>},
    {140, 3, u"104"},
    {143, 5, zeros},
    {148, 2, texto<especie400>},
    {150, 1, texto<DefineAceite>},
    {151, 6, data<&T::DataDocumento>},
    {157, 2, texto<instrucao>},
    {159, 2, zeros},
    {161, 13, valor<&T::ValorMoraJuros>},
    {174, 6, DataDescontoOuPorDia},
    {180, 13, valor<&T::ValorDesconto>},
    {193, 13, valor<&T::ValorIOF>},
    {206, 13, valor<&T::ValorAbatimento>},
    {219, 2, numero<TipoPessoa>},
    {221, 14, digitos<&S::CNPJCPF>},
    {235, 40, texto<&S::NomeSacado>},
    {275, 40, texto<enderecoComVirgula>},
    {315, 12, texto<&S::Bairro>},
    {327, 8, digitos<&S::CEP>},
    {335, 15, texto<&S::Cidade>},
    {350, 2, texto<&S::UF>},
    {352, 6, data<dataDaMulta>},
    {358, 10, valor<ValorDaMulta>},
    {368, 22, texto<&A::NomeAvalista>},
    {390, 2, numero<&T::Instrucao3>},
    {392, 2, numero<dias>},
    {394, 1, u"1"}, // the currency
    {395, 6, numero<&R::Sequencia>}});

constexpr Registro mensagens400 = detalhe400.com({
    {1, 1, u"2"},
    {18, 4, numero<&C::Agencia>},
    {22, 7, texto<CodigoCedenteFormatado>},
    {29, 28},
    {74, 33},
    {111, 29},
    {143, 40, texto<Mensagem<0>>}, {183, 40, texto<Mensagem<1>>}, {223, 40, texto<Mensagem<2>>},
    {263, 40, texto<Mensagem<3>>}, {303, 40, texto<Mensagem<4>>}, {343, 40, texto<Mensagem<5>>},
    {383, 12}});

const LeiauteRemessa remessa400{.inicio = {cabecalho400},
                                .titulo = {detalhe400, {mensagens400, TemMensagem}},
                                .fim = {Cnab400::trailer},
                                .letras = Maiusculas};

// ---- CNAB 240 -----------------------------------------------------------------------------------------------------

QString codigoSeDe6(const Origem &origem) { return codigoDe7(origem) ? QString() : CodigoCedenteFormatado(origem); }

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({
    {33, 20, zeros},
    {59, 7, zerosDepois<CodigoCedenteFormatado>}, {66, 7, zeros},
    {103, 30, u"CAIXA ECONOMICA FEDERAL"},
    {192, 20, texto<DefineAmbiente>}});

constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({
    {12, 2, u"00"},
    {34, 7, zerosDepois<CodigoCedenteFormatado>}, {41, 13, zeros},
    {60, 6, numero<codigoSeDe6>}, {66, 8, zeros}});

const char16_t *protesto(const T &titulo) { return DiasDoProtesto(titulo) ? u"1" : u"3"; }
const char16_t *devolucao(const T &titulo)
{
    return DiasAte(titulo.DataProtesto(), titulo) && !DiasDaBaixa(titulo) ? u"2" : u"1";
}

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {24, 7, zerosDepois<CodigoCedenteFormatado>}, {31, 10, zeros},
    {41, 2, texto<ModalidadeCarteira>}, {43, 15, numero<&T::NossoNumero>},
    {58, 1, u"1"}, {60, 1, u"2"}, {61, 2, texto<emissao>},
    {63, 11, texto<&T::NumeroDocumento>}, {74, 4},
    {106, 1, u"0"},
    {196, 25, texto<SeuNumeroOuDocumento>},
    {221, 1, texto<protesto>}, {222, 2, numero<DiasDoProtesto>},
    {224, 1, texto<devolucao>}, {225, 3, numero<DiasDaDevolucao>}});

const char16_t *tipoDoAvalista(const A &avalista)
{
    return avalista.NomeAvalista.isEmpty() ? u"0" : avalista.Pessoa == pJuridica ? u"2" : u"1";
}
const char16_t *bancoCorrespondente(const Origem &o) { return o.boleto.Banco->LayoutVersaoArquivo == 50 ? u"" : u"000"; }

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {154, 1, texto<tipoDoAvalista>}, {210, 3, texto<bancoCorrespondente>}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({{90, 90}, {180, 50, texto<&S::Email>}, {230, 11}});

// One line of 140 characters for short messages, lines of 40 for long ones; their first two are not printed there.
QString mensagemCurta(const T &titulo) { return titulo.Mensagem.mid(0, 2).join(QStringLiteral(" / ")); }
constexpr Registro segmentoSCurto = Cnab240::segmentoR.com({
    {14, 1, u"S"}, {18, 3, u"200"}, {21, 140, texto<mensagemCurta>}, {161, 2, zeros}, {163, 78}});
constexpr Registro segmentoSLongo = Cnab240::segmentoR.com({
    {14, 1, u"S"}, {18, 1, u"3"},
    {19, 40, texto<Mensagem<2>>}, {59, 40, texto<Mensagem<3>>}, {99, 40, texto<Mensagem<4>>},
    {139, 40, texto<Mensagem<5>>}, {179, 40, texto<Mensagem<6>>}, {219, 22}});

constexpr Registro trailerDoLote = Cnab240::trailerDoLote.com({
    {24, 6, numero<&R::Titulos>}, {30, 17, valor<&R::Total>}, {47, 46, zeros}, {93, 148}});
constexpr Registro trailerDoArquivo = Cnab240::trailerDoArquivo.com({{30, 211}});

const LeiauteRemessa remessa240{
    .inicio = {arquivo240, lote240},
    .titulo = {segmentoP, segmentoQ, segmentoR,
               {segmentoSCurto, [](const T &t) -> int { return t.Mensagem.size() == 1 || t.Mensagem.size() == 2; }},
               {segmentoSLongo, [](const T &t) -> int { return t.Mensagem.size() > 2; }}},
    .fim = {trailerDoLote, trailerDoArquivo}};

// ---- Return files -------------------------------------------------------------------------------------------------

void leMotivo(T &titulo, QStringView codigo)
{
    if (codigo.toInt()) LeMotivo(titulo, QString::number(codigo.toInt()));
}
void leMotivoDaRecusa(T &titulo, QStringView codigo)
{
    if (titulo.OcorrenciaOriginal.Tipo == toRetornoRegistroRecusado) leMotivo(titulo, codigo);
}

const Leitura arquivoLido400 = {
    {27, 4, aparado<&DadosRetorno::Agencia>},
    {31, 7, aparado<&DadosRetorno::CodigoCedente>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {390, 5, para<&DadosRetorno::NumeroArquivo>}};
const Leitura titulo400 = Cnab400::titulo.sem({para<&T::ValorOutrasDespesas>}).com({
    {32, 25, para<&T::SeuNumero>},
    {57, 2, para<leModalidade>},
    {59, 15, para<LeNumero<>>},
    {294, 6, para<&T::DataCredito>},
    {80, 2, para<leMotivoDaRecusa>}});

const LeiauteRetorno retorno400{.arquivo = arquivoLido400,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereDocumentoECodigo,
                                .detalhes = {{u'1', titulo400}, {u'7', titulo400}}};

// The payee's code stands in the place of the account; version 047 has a digit more.
void leCodigo(DadosRetorno &arquivo, QStringView campo)
{
    arquivo.CodigoCedente = campo.left(campo.right(3) == u"047" ? 7 : 6).toString();
}

void leLiquidacao(T &titulo, QStringView campo) // channel and money, or the reason
{
    const QStringView ocorrencia = titulo.OcorrenciaOriginal.CodigoBanco, codigo = campo.left(2);
    if (ocorrencia == u"02" || ocorrencia == u"03" || ocorrencia == u"26" || ocorrencia == u"30")
        return leMotivo(titulo, codigo);
    if (ocorrencia != u"06" && ocorrencia != u"09" && ocorrencia != u"17") return;
    titulo.CodigoLiquidacao = codigo.toString();
    for (const Motivo &canal : Caixa::liquidacao240)
        if (canal.codigo == codigo.toInt()) titulo.CodigoLiquidacaoDescricao = QString::fromUtf16(canal.texto).mid(3);
    LeFormaDePagamento(titulo, campo.right(2));
}

void lePagador(T &titulo, QStringView tipo)
{
    if (tipo == u"0") titulo.Sacado.Pessoa = pOutras;
    else if (tipo == u"1") titulo.Sacado.Pessoa = pFisica;
    else if (tipo == u"2") titulo.Sacado.Pessoa = pJuridica;
}

const Leitura arquivoLido240 = {
    {18, 1, para<LeInscricao>},
    {53, 5, aparado<&DadosRetorno::Agencia>},
    {59, 108, para<leCodigo>},
    {73, 30, aparado<&DadosRetorno::Nome>},
    {158, 6, para<&DadosRetorno::NumeroArquivo>}};
const Leitura loteLido240 = {
    {19, 15, para<LeDocumento>},
    {192, 8, para<&DadosRetorno::DataArquivo>},
    {200, 8, para<&DadosRetorno::DataCreditoLanc>}};
const Leitura segmentoT = Cnab240::segmentoT.com({
    {59, 11, para<&T::NumeroDocumento>},
    {106, 25, aparado<&T::SeuNumero>},
    {40, 2, para<leModalidade>},
    {42, 15, para<LeNumero<>>},
    {97, 3, para<LeBancoOu<104>>},
    {100, 5, para<&TBrTituloLiquidacao::Agencia>},
    {133, 1, para<lePagador>},
    {134, 15, para<&S::CNPJCPF>},
    {149, 40, para<&S::NomeSacado>},
    {214, 4, para<leLiquidacao>}});
const Leitura segmentoW = {{16, 15, para<LeMotivoProprio>}};

const LeiauteRetorno retorno240{
    .arquivo = arquivoLido240,
    .segundaLinha = loteLido240,
    .confere = ConfereDocumentoECodigo,
    .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoU, false}, {u'W', segmentoW, false}}};

// ---- The bank -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 104,
                       .Digito = 0,
                       .Nome = QStringLiteral("Caixa Economica Federal"),
                       .TamanhoMaximoNossoNum = 15,
                       .TamanhoAgencia = 5,
                       .TamanhoCarteira = 2,
                       .CodigosMoraAceitos = QStringLiteral("123"),
                       .exigeAgenciaDigito = false,
                       .LayoutVersaoArquivo = 50,
                       .LayoutVersaoLote = 30,
                       .campoLivre = &campoLivre,
                       .remessa400 = &remessa400,
                       .remessa240 = &remessa240,
                       .retorno400 = &retorno400,
                       .retorno240 = &retorno240,
                       .codigos400 = &Caixa::codigos400,
                       .codigos240 = &Caixa::codigos240};

class TBrCaixaEconomica : public TBrBancoClass
{
public:
    explicit TBrCaixaEconomica(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString DefineLocalPagamento() const override
    {
        return QStringLiteral("Preferencialmente nas Casas Lotéricas até o valor limite");
    }

    QString CalcularDigitoVerificador(const TBrTitulo &titulo) const override
    {
        return digito(NossoNumeroComModalidade(titulo));
    }

    QString MontarCampoNossoNumero(const TBrTitulo &titulo) const override
    {
        return NossoNumeroComModalidade(titulo) + u'-' + CalcularDigitoVerificador(titulo);
    }

    QString MontarCampoCodigoCedente(const TBrTitulo &) const override
    {
        return BrBoleto.Cedente.Agencia().right(4) + u'/' + CodigoCedenteFormatado({BrBoleto}) + u'-'
               + CalcularDVCedente({BrBoleto});
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaCaixaEconomica(TBrBoleto &boleto)
{
    return std::make_unique<TBrCaixaEconomica>(boleto);
}

} // namespace Boleto
