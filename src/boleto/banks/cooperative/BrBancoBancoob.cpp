// Sicoob, the bank of the cooperatives.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/cooperative/BrBancoBancoobCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/cooperativa.h"

namespace Boleto {

namespace {

QString numeroEDigito(const T &titulo)
{
    const bool numerado = titulo.NossoNumero().toInt() != 0; // else the bank numbers it
    return titulo.NossoNumero() + (numerado ? titulo.BrBoleto.Banco->CalcularDigitoVerificador(titulo) : QString());
}
QString sempreComDigito(const T &titulo)
{
    return titulo.NossoNumero() + titulo.BrBoleto.Banco->CalcularDigitoVerificador(titulo);
}

const char16_t *carteira(const T &titulo)
{
    if (titulo.Carteira() == u"1") return u"1";
    if (titulo.Carteira() == u"3") return u"3";
    throw EBrBoletoException(QStringLiteral("Carteira inválida.\r\nUtilize \"1\" ou \"3\"."));
}

constexpr Registro campoLivre(25, {
    {1, 1, texto<carteira>},
    {2, 4, digitos<&C::Agencia>},
    {6, 2, numero<NumeroDaModalidade>},
    {8, 7, numero<CodigoDoCedente>},
    {15, 8, texto<sempreComDigito>},
    {23, 3, numero<ParcelaOuUma>}});

// ---- CNAB 400 -----------------------------------------------------------------------------------------------------

const char16_t *emissao400(const C &cedente) { return cedente.ResponEmissao == tbCliEmite ? u"2" : u"1"; }
const char16_t *aceite400(const T &titulo) { return titulo.Aceite == atSim ? u"1" : u"0"; }
QString documento(const C &cedente) { return SoNumeros(cedente.CNPJCPF()); }

QString mensagens(const T &titulo)
{
    QString texto;
    for (const QString &linha : titulo.Mensagem) texto += linha.trimmed();
    return texto;
}

// With four decimals.
int juros400(const T &titulo) { return int(titulo.ValorMoraJuros.parts()); }
int multa400(const T &titulo) { return int(titulo.PercentualMulta.parts()); }

constexpr Registro cabecalho400(400, {
    {1, 11, u"01REMESSA01"},
    {12, 15, u"COBRANÇA"},
    {27, 4, aDireita<&C::Agencia>},
    {31, 1, texto<&C::AgenciaDigito>},
    {32, 9, numero<&C::CodigoCedente>},
    {41, 6},
    {47, 30, aDireita<&C::Nome>},
    {77, 18, u"756BANCOOBCED"},
    {95, 6, data<&R::Hoje>},
    {101, 7, numero<&R::Numero>},
    {108, 287},
    {395, 6, numero<&R::Sequencia>}});

constexpr Registro detalhe400(400, {
    {1, 1, u"1"},
    {2, 2, numero<DefineTipoInscricao>},
    {4, 14, aDireita<documento>},
    {18, 4, digitos<&C::Agencia>},
    {22, 1, dv<&C::AgenciaDigito>},
    {23, 8, numero<ContaDe8>},
    {31, 1, texto<&C::ContaDigito>},
    {32, 6, zeros},
    {38, 25, texto<&T::SeuNumero>},
    {63, 12, numero<sempreComDigito>},
    {75, 2, numero<ParcelaOuUma>},
    {77, 2, zeros},
    {79, 7},
    {86, 16, zeros},
    {102, 4},
    {106, 1, texto<emissao400>},
    {107, 2, numero<&C::Modalidade>},
    {109, 2, texto<CodigoDoMovimento>},
    {111, 10, texto<&T::NumeroDocumento>},
    {121, 6, data<&T::Vencimento>},
    {127, 13, valor<&T::ValorDocumento>},
    {140, 3, numero<&B::Numero>},
    {143, 4, digitos<&C::Agencia>},
    {147, 1, texto<&C::AgenciaDigito>},
    {148, 2, texto<DefineEspecieDoc>},
    {150, 1, texto<aceite400>},
    {151, 6, data<&T::DataDocumento>},
    {157, 2, numero<&T::Instrucao1>},
    {159, 2, numero<&T::Instrucao2>},
    {161, 6, numero<juros400>},
    {167, 6, numero<multa400>},
    {173, 1, texto<DefineCarteiraEnvio>},
    {174, 6, data<&T::DataDesconto>},
    {180, 13, valor<&T::ValorDesconto>},
    {193, 1, u"9"}, // the currency
    {194, 25, zeros},
    {219, 2, texto<DefineTipoSacado>},
    {221, 14, digitos<&S::CNPJCPF>},
    {235, 40, texto<&S::NomeSacado>},
    {275, 37, texto<RuaENumero>},
    {312, 15, texto<&S::Bairro>},
    {327, 8, digitos<&S::CEP>},
    {335, 15, texto<&S::Cidade>},
    {350, 2, texto<&S::UF>},
    {352, 40, texto<mensagens>},
    {392, 2, numero<&T::DiasDeProtesto>},
    {394, 1},
    {395, 6, numero<&R::Sequencia>}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400}, .titulo = {detalhe400}, .fim = {Cnab400::trailer}, .letras = MaiusculasSimples};

// ---- CNAB 240 -----------------------------------------------------------------------------------------------------

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({
    {33, 20, texto<&C::Convenio>}, {72, 1, texto<&C::DigitoVerificadorAgenciaConta>}, {192, 20}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({{34, 20}, {73, 1}});

const char16_t *emissao240(const C &cedente)
{
    switch (cedente.ResponEmissao) {
    case tbBancoEmite: case tbBancoPreEmite: return u"1";
    case tbBancoReemite: return u"3";
    case tbBancoNaoReemite: return u"4";
    default: return u"2";
    }
}

QStringView especie240(const T &titulo) { return titulo.EspecieDoc == u"BDP" ? u"32" : DefineEspecieDoc(titulo); }

// Interest: "1" a day, "2" a month, "0" none.
QString codigoDaMora(const T &titulo)
{
    if (!TemJuros(titulo)) return QStringLiteral("0");
    if (!titulo.CodigoMora().isEmpty()) return titulo.CodigoMora();
    return titulo.CodigoMoraJuros == cjValorDia     ? QStringLiteral("1")
           : titulo.CodigoMoraJuros == cjTaxaMensal ? QStringLiteral("2")
                                                    : QStringLiteral("0");
}
Money valorDaMora(const T &titulo) { return codigoDaMora(titulo) == u"0" ? Money() : titulo.ValorMoraJuros; }

// Protest, or entry at the credit bureau.
int diasDeProtesto(const T &titulo)
{
    const bool negativa = titulo.CodigoNegativacao == cnNegativar;
    if (!(negativa ? titulo.DataNegativacao() : titulo.DataProtesto()).isValid()) return 0;
    return negativa ? titulo.DiasDeNegativacao() : titulo.DiasDeProtesto();
}
const char16_t *codigoDeProtesto(const T &titulo)
{
    if (diasDeProtesto(titulo) <= 0) return u"3";
    switch (titulo.CodigoNegativacao) {
    case cnNegativar: return u"8";
    case cnProtestarCorrido: case cnProtestarUteis: return u"1";
    default: return titulo.TipoDiasProtesto() == diUteis ? u"2" : u"1";
    }
}

template <auto tipo> int tipoDeDesconto(const T &titulo) { return titulo.*tipo; }
const char16_t *tipoPelosDigitos(const S &sacado) { return SoNumeros(sacado.CNPJCPF).size() > 11 ? u"2" : u"1"; }
QString mensagemSeguida(const T &titulo) { return titulo.Mensagem.join(QString()); }

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {38, 10, numero<numeroEDigito>}, {48, 2, numero<ParcelaOuUma>}, {50, 2, numero<&C::Modalidade>},
    {52, 1, u"4"}, {53, 5},
    {58, 1, texto<&T::Carteira>},
    {59, 1, u"0"},
    {60, 1},
    {61, 1, texto<emissao240>},
    {62, 1, texto<DefineCarteiraEnvio>},
    {107, 2, texto<especie240>},
    {118, 1, texto<codigoDaMora>},
    {127, 15, valor<valorDaMora>},
    {142, 1, numero<tipoDeDesconto<&T::TipoDesconto>>},
    {221, 1, texto<codigoDeProtesto>}, {222, 2, numero<diasDeProtesto>},
    {230, 10, digitos<&C::Operacao>}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {18, 1, texto<tipoPelosDigitos>}, {170, 30, texto<&A::NomeAvalista>}, {200, 10}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {18, 1, numero<tipoDeDesconto<&T::TipoDesconto2>>},
    {19, 8, data<DefineDataDesconto2>},
    {27, 15, valor<&T::ValorDesconto2>},
    {200, 8, data<&T::DataLimitePagto>}, {208, 8, zeros}});

constexpr Registro segmentoS = Cnab240::segmentoR.com({
    {14, 1, u"S"}, {18, 1, u"3"}, {19, 200, texto<mensagemSeguida>}, {219, 22}});

constexpr Registro trailerDoLote = Cnab240::trailerDoLote.com({
    {24, 6, numero<&R::Titulos>}, {30, 17, valor<&R::Total>}, {47, 69, zeros}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, segmentoQ, segmentoR, segmentoS},
                                .fim = {trailerDoLote, Cnab240::trailerDoArquivo}};

// ---- Return files -------------------------------------------------------------------------------------------------

const Leitura arquivoLido400 = {
    {32, 8, aparado<&DadosRetorno::CodigoCedente>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {101, 7, para<&DadosRetorno::NumeroArquivo>}};
const Leitura primeiroTitulo400 = {
    {2, 2, para<LeInscricao>},
    {4, 14, para<LeDocumento>},
    {18, 4, aparado<&DadosRetorno::Agencia>},
    {22, 1, aparado<&DadosRetorno::AgenciaDigito>},
    {23, 8, aparado<&DadosRetorno::Conta>},
    {31, 1, aparado<&DadosRetorno::ContaDigito>},
    {111, 6, para<&DadosRetorno::DataCreditoLanc>}};
const Leitura titulo400 = Cnab400::titulo.com({
    {86, 3, para<&T::setCarteira>},
    {63, 11, para<LeNumero<4>>},
    {176, 6, para<&T::DataCredito>},
    {182, 7, para<&T::ValorDespesaCobranca>}});

const LeiauteRetorno retorno400{
    .arquivo = arquivoLido400, .segundaLinha = primeiroTitulo400, .confere = nullptr, .detalhes = {{u'1', titulo400}}};

const Leitura arquivoLido240 = Cnab240::arquivo.com({{59, 13, aparado<&DadosRetorno::CodigoCedente>}});

void leLiquidacao(T &titulo, QStringView codigo)
{
    const QString ocorrencia = titulo.OcorrenciaOriginal.CodigoBanco;
    if (ocorrencia == u"06" || ocorrencia == u"09" || ocorrencia == u"17") titulo.CodigoLiquidacao = codigo.toString();
}

const Leitura segmentoT = Cnab240::segmentoT.com({
    {58, 1, para<&T::setCarteira>},
    {40, 7, para<LeNumero<>>},
    {106, 25, aparado<&T::SeuNumero>},
    {133, 16, para<LePagador>},
    {149, 40, aparado<&S::NomeSacado>},
    {214, 2, para<leLiquidacao>},
    {214, 10, para<LeMotivos>}});
const Leitura segmentoW = {{16, 15, para<LeMotivoProprio>}};

// Says which number is another one: the clerk has the wrong file or the agreement a wrong account.
void confere240(const B &banco, const DadosRetorno &arquivo)
{
    const TBrCedente &cedente = banco.BrBoleto.Cedente;
    if (arquivo.CNPJCPF != SoNumeros(cedente.CNPJCPF()))
        throw EBrBoletoException(QStringLiteral("CNPJ/CPF do arquivo inválido"));
    const QString agencia = SoNumeros(cedente.Agencia()), conta = SoNumeros(cedente.Conta());
    if (arquivo.Agencia.toInt() != agencia.toInt())
        throw EBrBoletoException(
            QStringLiteral("Agência do arquivo inválida: %1. No convênio está %2").arg(arquivo.Agencia, agencia));
    if ((arquivo.Conta + arquivo.ContaDigito).toLongLong() != (conta + cedente.ContaDigito).toLongLong())
        throw EBrBoletoException(
            QStringLiteral("Conta do arquivo inválida: %1. No convênio está %2")
                .arg(arquivo.Conta, conta + cedente.ContaDigito));
}

const LeiauteRetorno retorno240{.arquivo = arquivoLido240,
                                .segundaLinha = Cnab240::lote,
                                .confere = confere240,
                                .detalhes = {{u'T', segmentoT},
                                             {u'U', Cnab240::segmentoU, false},
                                             {u'W', segmentoW, false}}};

// ---- The bank -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 756,
                       .Digito = 0,
                       .Nome = QStringLiteral("SICOOB"),
                       .TamanhoMaximoNossoNum = 7,
                       .TamanhoConta = 12,
                       .TamanhoCarteira = 1,
                       .CodigosMoraAceitos = QStringLiteral("012"),
                       .jurosAoMes400 = true,
                       .LayoutVersaoArquivo = 81,
                       .LayoutVersaoLote = 40,
                       .campoLivre = &campoLivre,
                       .remessa400 = &remessa400,
                       .remessa240 = &remessa240,
                       .retorno400 = &retorno400,
                       .retorno240 = &retorno240,
                       .codigos400 = &Sicoob::codigos400,
                       .codigos240 = &Sicoob::codigos240};

class TBrBancoob : public TBrBancoClass
{
public:
    explicit TBrBancoob(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const TBrTitulo &titulo) const override
    {
        return DigitoNossoNumero(BrBoleto.Cedente.Agencia(), BrBoleto.Cedente.CodigoCedente, titulo.NossoNumero());
    }

    QString MontarCampoNossoNumero(const TBrTitulo &titulo) const override
    {
        return NumeroTracoDigito(titulo);
    }

    QString MontarCampoCodigoCedente(const TBrTitulo &) const override
    {
        const QString codigo = BrBoleto.Cedente.CodigoCedente;
        return BrBoleto.Cedente.Agencia() + u'/' + codigo.left(codigo.size() - 1) + u'-' + codigo.right(1);
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoob(TBrBoleto &boleto) { return std::make_unique<TBrBancoob>(boleto); }

} // namespace Boleto
