// UNICRED (091), and UNICRED DO BRASIL (136) by what it does otherwise.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/cooperative/BrBancoUnicredESCodigos.h"
#include "boleto/banks/cooperative/BrBancoUnicredRSCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

constexpr Registro campoLivre(25, {
    {1, 4, digitos<&C::Agencia>}, {5, 10, numero<ContaEDigito>}, {15, 11, numero<NumeroEDigito>}});

QString carteiraDe2(const T &titulo) { return NumeroDaCarteira(titulo).rightJustified(3, u'0').mid(1, 2); }
QString numeroNaRemessa(const T &titulo) { return DefineNossoNumeroRemessa(titulo) + DefineDigitoRemessa(titulo); }

int codigoDosJuros(const T &titulo) // 5 is none
{
    static constexpr int codigos[] = {1, 2, 5, 5, 4};
    return TemJuros(titulo) ? codigos[titulo.CodigoMoraJuros] : 5;
}
int codigoDaMulta(const T &titulo) { return titulo.CodigoMulta + 1; } // an amount, a percentage, none
Money multaPorCodigo(const T &t, int codigo)
{
    return codigo == 1 ? MultaSobreOValor(t) : codigo == 2 ? t.PercentualMulta : Money();
}

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

constexpr Registro cabecalho400 = Cnab400::cabecalho.com({{108, 3, u"113"}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {2, 5, digitos<&C::Agencia>}, {7, 1, dv<&C::AgenciaDigito>}, {8, 12, digitos<&C::Conta>},
    {20, 1, dv<&C::ContaDigito>},
    {21, 1, zeros}, {22, 3, numero<&T::Carteira>},
    {25, 5, digitos<&C::Agencia>}, {30, 7, digitos<&C::Conta>}, {37, 1, dv<&C::ContaDigito>},
    {63, 3, numero<&B::Numero>}, {66, 2, zeros},
    {68, 15, numero<numeroNaRemessa>},
    {83, 10, valor<&T::ValorDescontoAntDia>},
    {93, 1, zeros}, {106, 1, zeros},
    {140, 11, zeros},
    {157, 4, numero<DefineCodigoProtesto>},
    {193, 11, numero<numeroNaRemessa>}, {204, 2, zeros},
    {335, 20, texto<&S::Cidade>}, {355, 2, texto<&S::UF>}});

constexpr Registro mensagens = Cnab400::mensagens.com({
    {2, 80, simples<Mensagem<1>>}, {82, 80, simples<Mensagem<2>>}, {162, 80, simples<Mensagem<3>>},
    {242, 80, simples<Mensagem<4>>}, {322, 38, zeros}});

const LeiauteRemessa remessa400{.inicio = {cabecalho400},
                                .titulo = {titulo400, {mensagens, Cnab400::temMensagens}},
                                .fim = {Cnab400::trailer},
                                .letras = MaiusculasSimples};

// Bank 136
QString nomeNoArquivo(const B &banco) { return banco.LayoutVersaoLote == 944 ? QStringLiteral("UNICRED") : banco.Nome; }
int multaES(const T &titulo) { return !TemMulta(titulo) ? 3 : titulo.MultaValorFixo ? 1 : codigoDaMulta(titulo); }
const char16_t *protestoES(const T &t) { return DiasDoProtesto(t) ? DefineCodigoNegativacao(t) : u"3"; } // or none
int jurosES(const T &t) { return TemJuros(t) && t.CodigoMoraJuros == cjValorMensal ? 3 : codigoDosJuros(t); }

constexpr Registro cabecalho400ES = Cnab400::cabecalho.com({{80, 15, texto<nomeNoArquivo>}, {108, 3, zeros}});

constexpr Registro titulo400ES = titulo400.com({
    {25, 13, zeros},
    {68, 25},
    {94, 1, numero<multaES>}, {95, 10, valor<[](const T &t) { return multaPorCodigo(t, multaES(t)); }>},
    {105, 1, numero<jurosES>}, {106, 1, u"N"},
    {111, 10, texto<SeuNumeroOuDocumento>},
    {150, 1, numero<&T::CodigoDesconto>},
    {157, 1, zeros}, {158, 1, texto<protestoES>},
    {159, 2, numero<DiasDoProtesto>},
    {180, 13, valor<&T::ValorDescontoAntDia>},
    {206, 13, valor<[](const T &t) { return CodigoDoMovimento(t) == u"04" ? t.ValorAbatimento : Money(); }>}});

const LeiauteRemessa remessa400ES{
    .inicio = {cabecalho400ES}, .titulo = {titulo400ES}, .fim = {Cnab400::trailer}, .letras = MaiusculasSimples};

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

constexpr Registro contaEDigitos(14, {
    {1, 12, numero<&C::Conta>}, {13, 1, dv<&C::ContaDigito>}, {14, 1, texto<DefineDigitoAgenciaConta>}});

void codigoOuConta(Linha &linha, const Origem &origem)
{
    const QString &codigo = origem.boleto.Cedente.CodigoCedente;
    if (codigo.trimmed().isEmpty()) linha.texto(Monta(contaEDigitos, origem.boleto.ListadeBoletos.front()));
    else linha.numero(codigo);
}

int codigoDeProtesto(const T &t) { return t.DiasDeProtesto() > 0 ? t.TipoDiasProtesto() + 1 : 3; } // 3 is none
int tipoDoAvalista(const A &a) { return a.Pessoa == pJuridica ? 2 : !a.CNPJCPF.isEmpty(); }

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({
    {33, 20, numero<NumeroDoConvenio>}, {59, 14, codigoOuConta}});
constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({{60, 14, codigoOuConta}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {37, 1, zeros},
    {38, 11, numero<numeroNaRemessa>}, {49, 8}, {57, 2, texto<carteiraDe2>}, {59, 4},
    {101, 6}, {107, 2, u"N"},
    {118, 1, numero<codigoDosJuros>}, {119, 8},
    {142, 1, numero<&T::CodigoDesconto>},
    {166, 15},
    {221, 1, numero<codigoDeProtesto>}, {222, 2, numero<&T::DiasDeProtesto>},
    {224, 1}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {18, 1, escolha<Empresa, u'2', u'1'>}, {154, 1, numero<tipoDoAvalista>}, {210, 3}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {18, 48}, {66, 1, numero<codigoDaMulta>}, {67, 8},
    {75, 15, valor<[](const T &t) { return multaPorCodigo(t, codigoDaMulta(t)); }>},
    {90, 151}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, segmentoQ, {segmentoR, TemMulta}},
                                .fim = {Cnab240::trailerDoLote, Cnab240::trailerDoArquivo}};

// Bank 136
QString documentoES(const T &t) // in Santa Catarina, ten characters on the right
{
    return t.BrBoleto.Cedente.UF == u"SC" ? t.NumeroDocumento.left(10).rightJustified(15) : t.NumeroDocumento;
}

constexpr Registro arquivo240ES = Cnab240::cabecalhoDoArquivo.com({
    {33, 20}, {59, 14, numero<CodigoDoCedente>}, {103, 30, texto<nomeNoArquivo>}, {172, 40, u"000REMESSA-PRODUCAO"}});
constexpr Registro lote240ES = Cnab240::cabecalhoDoLote.com({
    {14, 3, u"044"}, {34, 20}, {60, 13, numero<&C::Conta>}, {73, 1, dv<&C::ContaDigito>}, {208, 2, zeros}});

constexpr Registro segmentoPES = segmentoP.com({
    {63, 15, texto<documentoES>},
    {127, 15, valor<[](const T &t) { return codigoDosJuros(t) == 5 ? Money() : t.ValorMoraJuros; }>},
    {221, 1, texto<protestoES>},
    {222, 2, numero<[](const T &t) { return t.CodigoNegativacao == cnNaoProtestar ? 0 : t.DiasDeProtesto(); }>}});

const LeiauteRemessa remessa240ES{
    .inicio = {arquivo240ES, lote240ES}, .titulo = {segmentoPES, segmentoQ, {segmentoR, TemMulta}},
    .fim = remessa240.fim};

// ---- Return files --------------------------------------------------------------------------------------------------

void leCodigoOuConta(QStringView campo, const Destino &destino) // whichever the remittance has there
{
    if (destino.banco.BrBoleto.Cedente.CodigoCedente.trimmed().isEmpty()) return;
    destino.arquivo.CodigoCedente = campo.trimmed().toString();
    destino.arquivo.Conta.clear();
}

const Leitura primeiroTitulo = Cnab400::inscricao.com({
    {26, 4, aparado<&DadosRetorno::Agencia>}, {30, 12, aparado<&DadosRetorno::Conta>},
    {42, 1, aparado<&DadosRetorno::ContaDigito>}});
const Leitura arquivoLido240 = Cnab240::arquivo.com({{59, 14, leCodigoOuConta}});

const LeiauteRetorno retorno400{.arquivo = Cnab400::arquivo,
                                .segundaLinha = primeiroTitulo,
                                .confere = ConfereContaECodigo,
                                .detalhes = {{u'1', Cnab400::tituloDe11}}};
const LeiauteRetorno retorno240{.arquivo = arquivoLido240,
                                .segundaLinha = Cnab240::nada,
                                .confere = ConfereDocumento,
                                .detalhes = Cnab240::retorno.detalhes};

// Bank 136
QString CodComplementoMovimento(QStringView codigo)
{
    if (codigo == u"00") return QStringLiteral("00 - Sem Complemento a informar");
    return SoDigitos(codigo) ? textoDe(UnicredES::complementos, codigo)
           : textoDe(UnicredES::complementosComLetra, codigo);
}

void leComplemento(T &titulo, QStringView codigo)
{
    titulo.MotivoRejeicaoComando << codigo.toString();
    titulo.DescricaoMotivoRejeicaoComando << CodComplementoMovimento(codigo);
}

void leNumeroES(T &titulo, QStringView campo) // it ends with its digit, on the left of the field or on the right
{
    const QString numero = campo.toString().section(u' ', 0, 0, QString::SectionSkipEmpty);
    LeNossoNumero(titulo, numero, numero.left(numero.size() - 1));
}

const Leitura arquivo400ES = Cnab400::arquivo.sem({para<&DadosRetorno::DataCreditoLanc>}).com({
    {101, 7, para<&DadosRetorno::NumeroArquivo>}, {108, 14, aparado<&DadosRetorno::CodigoCedente>}});
const Leitura primeiroTituloES = Cnab400::inscricao.com({
    {18, 4, aparado<&DadosRetorno::Agencia>}, {23, 8, aparado<&DadosRetorno::Conta>},
    {31, 1, para<&DadosRetorno::ContaDigito>}});
const Leitura tituloES = Cnab400::tituloSemOutros.sem({para<&T::ValorIOF>}).com({
    {46, 17, para<leNumeroES>},
    {166, 3, para<&TBrTituloLiquidacao::Banco>},
    {169, 4, para<&TBrTituloLiquidacao::Agencia>},
    {176, 6, para<&T::DataCredito>},
    {182, 7, para<&T::ValorDespesaCobranca>},
    {254, 13, para<&T::ValorPago>},
    {280, 26, para<&T::SeuNumero>},
    {306, 13, para<&T::ValorRecebido>},
    {319, 8, para<leComplemento>}});
const Leitura segmentoTES = Cnab240::segmentoT.com({
    {38, 20, para<leNumeroES>},
    {58, 1, para<Cnab240::leCaracteristica>},
    {59, 15, para<&T::SeuNumero>},
    {214, 8, aparado<leComplemento>}});

const LeiauteRetorno retorno400ES{.arquivo = arquivo400ES,
                                  .segundaLinha = primeiroTituloES,
                                  .confere = ConfereContaECodigo,
                                  .detalhes = {{u'1', tituloES}}};
const LeiauteRetorno retorno240ES{.arquivo = arquivoLido240,
                                  .segundaLinha = Cnab240::nada,
                                  .confere = ConfereDocumento,
                                  .detalhes = {{u'T', segmentoTES}, {u'U', Cnab240::segmentoUSimples, false}}};

// ---- The banks -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 91, .Digito = 4, .Nome = QStringLiteral("UNICRED"), .TamanhoConta = 7,
                       .TamanhoCarteira = 3,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400, .remessa240 = &remessa240,
                       .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &UnicredRS::codigos400, .codigos240 = &UnicredRS::codigos240};

const DadosBanco dadosES{.Numero = 136, .Digito = 8, .Nome = QStringLiteral("UNICRED DO BRASIL"), .TamanhoCarteira = 2,
                         .CodigosMoraAceitos = QStringLiteral("125"), .LayoutVersaoArquivo = 85, .LayoutVersaoLote = 44,
                         .campoLivre = &campoLivre, .remessa400 = &remessa400ES, .remessa240 = &remessa240ES,
                         .retorno400 = &retorno400ES, .retorno240 = &retorno240ES,
                         .codigos400 = &UnicredES::codigos400, .codigos240 = &UnicredES::codigos240};

class TBrBancoUnicredRS : public TBrBancoClass
{
public:
    explicit TBrBancoUnicredRS(TBrBoleto &boleto) : TBrBancoClass(boleto, dados) {}

    QString CalcularDigitoVerificador(const T &titulo) const override
    {
        return Digito11(carteiraDe2(titulo) + titulo.NossoNumero(), 7);
    }

    QString MontarCampoNossoNumero(const T &titulo) const override
    {
        return carteiraDe2(titulo) + u'/' + NumeroTracoDigito(titulo);
    }
};

class TBrBancoUnicredES : public TBrBancoClass
{
public:
    explicit TBrBancoUnicredES(TBrBoleto &boleto) : TBrBancoClass(boleto, dadosES) {}

    QString CalcularDigitoVerificador(const T &titulo) const override { return Digito11(titulo.NossoNumero()); }
    QString MontarCampoNossoNumero(const T &titulo) const override { return NumeroTracoDigito(titulo); }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoUnicredRS(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoUnicredRS>(boleto);
}

std::unique_ptr<TBrBancoClass> criaBancoUnicredES(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoUnicredES>(boleto);
}

} // namespace Boleto
