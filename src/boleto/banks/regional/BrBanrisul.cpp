// Banrisul. From file layout 103 on, a few fields and the payee's code are written otherwise.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "base/settings.h"
#include "boleto/banks/regional/BrBanrisulCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

bool varianteNova(const B &banco) { return banco.LayoutVersaoArquivo >= 103; }
QString numeroEDigitos(const T &titulo)
{
    return titulo.NossoNumero() + CalculaDigitosChaveASBACE(titulo.NossoNumero());
}

QString codigoSemDigitos(const C &cedente) // one of thirteen digits begins with the agency
{
    const QString codigo = SoNumeros(CodigoDoCedente(cedente));
    return codigo.mid(codigo.size() == 13 ? 4 : 0, 7);
}

constexpr Registro chave(23, {
    {1, 1, escolha<ClienteEmite, u'2', u'1'>}, {2, 1, u"1"}, {3, 4, numero<&C::Agencia>},
    {7, 7, numero<codigoSemDigitos>},
    {14, 8, numero<&T::NossoNumero>}, {22, 2, u"40"}});
constexpr Registro campoLivre(25, {{1, 25, texto<ChaveASBACE<chave>>}});

// ---- CNAB 400 ------------------------------------------------------------------------------------------------------

QString agenciaECodigo(const C &cedente)
{
    const QString codigo = SoNumeros(cedente.CodigoCedente);
    return codigo.size() == 13 ? codigo : cedente.Agencia().trimmed() + codigo;
}
const char16_t *tipoDeCarteira(const T &t)
{
    return t.CaracTitulo == tcVinculada ? u"C" : t.CaracTitulo == tcVendor ? u"F" : u"1";
}
int emissao(const C &c) { return c.ResponEmissao == tbBancoEmite ? 6 : c.ResponEmissao == tbBancoReemite ? 4 : 8; }

QString primeiraInstrucao(const T &titulo) // "23" is no protest
{
    const QString dada = titulo.Instrucao1.trimmed();
    return !DiasAteOProtesto(titulo) ? QStringLiteral("23") : dada.isEmpty() ? QStringLiteral("09") : dada;
}
QString segundaInstrucao(const T &titulo) // "18" is the fine
{
    const QString dada = titulo.Instrucao2.trimmed();
    return dada.isEmpty() && TemMulta(titulo) ? QStringLiteral("18") : dada;
}
qint64 multaEmDecimos(const T &titulo) { return (PercentualDaMulta(titulo) / Money(10)).cents(); }

constexpr Registro cabecalho400 = Cnab400::cabecalhoSimples.com({
    {1, 26, u"01REMESSA"}, {27, 13, numero<agenciaECodigo>}, {40, 7}});

constexpr Registro titulo400 = Cnab400::detalhe.com({
    {2, 16}, {18, 13, numero<agenciaECodigo>},
    {63, 10, numero<numeroEDigitos>},
    {73, 32, texto<Mensagem<0>>},
    {108, 1, texto<tipoDeCarteira>},
    {143, 5}, {148, 2, numero<emissao>},
    {150, 1, texto<DefineAceite>},
    {157, 2, aDireita<primeiraInstrucao>}, {159, 2, aDireita<segundaInstrucao>},
    {161, 1, zerosAntes<&T::CodigoMora>}, {162, 12, seHouver<&T::ValorMoraJuros>},
    {174, 6, seHouver<&T::DataDesconto>}, {180, 13, seHouver<&T::ValorDesconto>},
    {193, 13, seHouver<&T::ValorIOF>},
    {206, 13, seHouver<&T::ValorAbatimento>},
    {235, 35, texto<&S::NomeSacado>}, {270, 5},
    {275, 40, texto<Endereco>},
    {315, 7}, {322, 3, seHouver<multaEmDecimos>},
    {325, 2, numero<[](const T &t) { return DiasAte(t.DataMoraJuros, t); }>},
    {370, 2, seHouver<DiasAteOProtesto>}});

constexpr Registro trailer400 = Cnab400::trailer.com({{28, 13, valor<&R::Total>}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400}, .titulo = {titulo400}, .fim = {trailer400}, .letras = Maiusculas};

// ---- CNAB 240 ------------------------------------------------------------------------------------------------------

const char16_t *carteira(const T &t) { return t.CaracTitulo == tcVendor ? u"1" : DefineCaracTitulo(t); }
int contrato(const T &t) { return t.CaracTitulo == tcSimples ? 805076 : t.CaracTitulo == tcDescontada ? 603015 : 0; }
bool comJuros(const T &titulo) { return DefineDataMoraJuros(titulo).isValid(); }
Money juros(const T &titulo) { return comJuros(titulo) ? titulo.ValorMoraJuros : Money(); }
Money multa(const T &titulo) { return titulo.MultaValorFixo ? MultaSobreOValor(titulo) : titulo.PercentualMulta; }

bool naoProtesta(const T &t) { return varianteNova(*t.BrBoleto.Banco) && t.CodigoNegativacao == cnNaoProtestar; }
int diasDeProtesto(const T &titulo) { return naoProtesta(titulo) ? 0 : DiasAteOProtesto(titulo); }
int codigoDeProtesto(const T &titulo) { return naoProtesta(titulo) ? 3 : diasDeProtesto(titulo) ? 1 : 0; }

QString codigoDeBaixa(const T &titulo)
{
    const QString dado = titulo.Instrucao2.trimmed();
    if (dado.isEmpty()) return DiasDaBaixa(titulo) ? QStringLiteral("1") : QString();
    if (dado.size() > 1 || !QStringView(u"012").contains(dado))
        throw EBrBoletoException(QStringLiteral("Código de baixa/devolução informado incorretamente"));
    return dado;
}

constexpr Registro arquivo240 = Cnab240::cabecalhoSimples.com({
    {33, 13, digitos<NumeroDoConvenio>}, {46, 7}, {58, 1, texto<&C::AgenciaDigito>}, {72, 1}, {103, 30, u"BANRISUL"}});

constexpr Registro loteNovo = Cnab240::cabecalhoDoLote.com({
    {34, 13, digitos<&C::Convenio>}, {47, 7}, {59, 1, texto<&C::AgenciaDigito>}, {73, 1}, {200, 8}});
constexpr Registro lote240 = loteNovo.com({{12, 2, zeros}, {74, 30, aDireita<&C::Nome>}, {200, 8, zeros}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {23, 1, texto<&C::AgenciaDigito>},
    {38, 20, texto<numeroEDigitos>},
    {58, 1, texto<carteira>}, {60, 1, u"0"}, {61, 1, escolha<ClienteEmite, u'2', u'1'>}, {62, 1, u"0"},
    {106, 3, u"002"},
    {110, 8, data<&T::DataProcessamento>},
    {118, 1, escolha<comJuros, u'1', u'0'>}, {119, 8, data<DefineDataMoraJuros>}, {127, 15, valor<juros>},
    {142, 1, texto<CodigoDoDescontoPorData>},
    {196, 25, texto<SeuNumeroOuDocumento>},
    {221, 1, numero<codigoDeProtesto>}, {222, 2, numero<diasDeProtesto>},
    {224, 1, texto<codigoDeBaixa>}, {225, 3, seHouver<DiasDaBaixa>}});
constexpr Registro segmentoPNovo = segmentoP.com({
    {60, 1, u"1"}, {62, 1, texto<DefineDistribuicao>}, {230, 10, numero<contrato>}, {240, 1, u"1"}});

constexpr Registro segmentoQ = Cnab240::segmentoQSimples.com({{74, 40, texto<&S::Logradouro>}});

constexpr Registro segmentoRNovo = Cnab240::segmentoR.com({{75, 15, valor<multa>}, {100, 80}});
constexpr Registro segmentoR = segmentoRNovo.com({{180, 28, zeros}, {208, 33}});

constexpr Registro trailerDoLote = Cnab240::trailerDoLoteComTotal.com({
    {116, 8, texto<[](const B &banco) { return banco.LayoutVersaoLote < 60 ? u"00000000" : u""; }>}});

const LeiauteRemessa remessa240{.inicio = {arquivo240, lote240},
                                .titulo = {segmentoP, segmentoQ, {segmentoR, TemMulta}},
                                .fim = {trailerDoLote, Cnab240::trailerDoArquivo}};
const LeiauteRemessa remessa240Nova{.inicio = {arquivo240, loteNovo},
                                    .titulo = {segmentoPNovo, segmentoQ, {segmentoRNovo, TemMulta}},
                                    .fim = remessa240.fim};

// ---- Return files --------------------------------------------------------------------------------------------------

void leAgenciaECodigo(DadosRetorno &arquivo, QStringView campo) // the agency may have three digits
{
    const int agencia = SoNumeros(campo).size() == 12 ? 3 : 4;
    arquivo.Agencia = campo.left(agencia).trimmed().toString();
    arquivo.CodigoCedente = arquivo.Conta = campo.mid(agencia, 9).trimmed().toString();
}

void confere400(const B &banco, const DadosRetorno &arquivo)
{
    const C &cedente = banco.BrBoleto.Cedente;
    const QString mensagem = QStringLiteral("Agência/conta do arquivo inválida");
    ConfereNumero(arquivo.Agencia, cedente.Agencia(), mensagem);
    ConfereNumero(arquivo.CodigoCedente, SoNumeros(cedente.CodigoCedente).right(9), mensagem);
}

void leRecusas(T &titulo, QStringView codigos)
{
    if (OcorrenciaEntre(titulo, {3, 16, 18})) LeTodosOsMotivos(titulo, codigos);
}

void leEmTransito(T &titulo, QStringView codigo) // the one occurrence that is no number
{
    if (codigo == u"AB") titulo.OcorrenciaOriginal.Tipo = toRetornoEmTransito;
}

const Leitura arquivo400 = {
    {27, 13, para<leAgenciaECodigo>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {386, 9, para<&DadosRetorno::NumeroArquivo>}};
const Leitura tituloLido = Cnab400::titulo.sem({para<&T::ValorIOF>}).com({
    {63, 10, para<LeNumero<0, 8>>}, {296, 6, para<&T::DataCredito>}, {383, 10, para<leRecusas>}});

const LeiauteRetorno retorno400{
    .arquivo = arquivo400, .segundaLinha = Cnab240::nada, .confere = confere400, .detalhes = {{u'1', tituloLido}}};

const Leitura loteLido = Cnab240::lote.com({
    {34, 13, aparado<&DadosRetorno::Convenio>},
    {54, 5, aparado<&DadosRetorno::Agencia>}, {59, 1, aparado<&DadosRetorno::AgenciaDigito>},
    {60, 12, aparado<&DadosRetorno::Conta>}, {72, 1, aparado<&DadosRetorno::ContaDigito>}});
const Leitura segmentoT = Cnab240::segmentoTComPagador.sem({para<&T::NumeroDocumento>, para<&T::SeuNumero>}).com({
    {16, 2, para<leEmTransito>},
    {38, 8, para<LeNumero<>>},
    {59, 15, aparado<&T::NumeroDocumento>},
    {59, 15, aparado<&T::SeuNumero>},
    {214, 10, para<LeTodosOsMotivos>}});

const LeiauteRetorno retorno240{.arquivo = Cnab240::arquivo,
                                .segundaLinha = loteLido,
                                .confere = ConfereTudo,
                                .detalhes = {{u'T', segmentoT}, {u'U', Cnab240::segmentoU, false}}};

// ---- The bank ------------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 41, .Digito = 8, .Nome = QStringLiteral("Banrisul"),
                       .TamanhoMaximoNossoNum = 8, .TamanhoConta = 12, .TamanhoCarteira = 1,
                       .CodigosMoraAceitos = QStringLiteral("01"), .exigeAgenciaDigito = false,
                       .SemInstrucao240 = {}, .InstrucaoDaMulta400 = {}, // the file has that one itself
                       .LayoutVersaoArquivo = 40, .LayoutVersaoLote = 20,
                       .campoLivre = &campoLivre, .remessa400 = &remessa400, .remessa240 = &remessa240,
                       .retorno400 = &retorno400, .retorno240 = &retorno240,
                       .codigos400 = &Banrisul::codigos400, .codigos240 = &Banrisul::codigos240};

class TBrBanrisul : public TBrBancoClass
{
public:
    explicit TBrBanrisul(TBrBoleto &boleto) : TBrBancoClass(boleto, dados)
    {
        for (const auto &[quem, telefone] : {std::pair{"SAC       BANRISUL - ", "banrisul.sac"},
                                             {"OUVIDORIA BANRISUL - ", "banrisul.ouvidoria"}})
            if (const QString numero = Settings::text(QLatin1String(telefone)); !numero.isEmpty())
                OrientacoesBanco << QLatin1String(quem) + numero;
    }

    QString MontarCampoNossoNumero(const T &titulo) const override { return numeroEDigitos(titulo).insert(8, u'.'); }

    QString MontarCampoCodigoCedente(const T &) const override
    {
        const C &c = BrBoleto.Cedente;
        const QString &codigo = c.CodigoCedente;
        if (codigo.size() == 13) return codigo;
        if (varianteNova(*this)) return c.Agencia() + codigo;
        return c.Agencia().left(4) + (c.AgenciaDigito.isEmpty() ? QString() : u'-' + c.AgenciaDigito) + u'/'
               + codigo.left(6) + u'.' + codigo.mid(6, 1) + u'.' + codigo.mid(7, 2);
    }

    const LeiauteRemessa *leiauteRemessa() const override
    {
        return BrBoleto.LayoutRemessa == c240 && varianteNova(*this)
               ? &remessa240Nova : TBrBancoClass::leiauteRemessa();
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBanrisul(TBrBoleto &boleto)
{
    return std::make_unique<TBrBanrisul>(boleto);
}

} // namespace Boleto
