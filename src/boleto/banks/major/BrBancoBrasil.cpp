// Banco do Brasil. Its titles are numbered within the payee's agreement (Convenio), whose length decides nearly all:
// how many digits are left for the title, which records are written and where the number comes back.
#include "boleto/banks/bancos.h"

#include "base/rotinas.h"
#include "boleto/banks/major/BrBancoBrasilCodigos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

namespace Boleto {

namespace {

QString convenio(const C &cedente)
{
    const QString numero = Cnab400::convenio(cedente);
    if (numero.size() > 7)
        throw EBrBoletoException(QStringLiteral("O convênio %1 tem mais de 7 dígitos.").arg(numero));
    return numero;
}
QString convenio(const T &titulo) { return convenio(titulo.BrBoleto.Cedente); }
using Cnab400::convenioDe7;
int tamanho(const T &titulo)
{
    return titulo.BrBoleto.Banco->CalcularTamMaximoNossoNumero(titulo.Carteira(), titulo.NossoNumero());
}

// Agreement and number, as the bank knows the title.
QString MontarNossoNumeroCompleto(const T &titulo)
{
    const QString convenio = Boleto::convenio(titulo), numero = titulo.NossoNumero();
    if (convenio.size() == 6 && tamanho(titulo) == 17) return numero.rightJustified(17, u'0');
    const int digitos = convenio.size() <= 4 ? 7 : convenio.size() <= 6 ? 5 : 10;
    const QStringView sobra = QStringView(numero).left(std::max<qsizetype>(numero.size() - digitos, 0));
    if (sobra.toLongLong() && sobra != convenio)
        throw EBrBoletoException(QStringLiteral("O nosso número tem no máximo %1 dígitos").arg(digitos));
    return convenio.rightJustified(digitos == 7 ? 4 : digitos == 5 ? 6 : 7, u'0')
           + numero.right(digitos).rightJustified(digitos, u'0');
}

// ---- Bar code -----------------------------------------------------------------------------------------------------

constexpr Registro livreDe7(25, {
    {1, 6, zeros}, {7, 17, texto<MontarNossoNumeroCompleto>}, {24, 2, numero<&T::Carteira>}});
constexpr Registro livreCurto(25, {
    {1, 11, texto<MontarNossoNumeroCompleto>}, {12, 4, digitos<&C::Agencia>}, {16, 8, numero<&C::Conta>},
    {24, 2, numero<&T::Carteira>}});
constexpr Registro livreDe17(25, {{1, 6, numero<&C::Convenio>}, {7, 17, numero<&T::NossoNumero>}, {24, 2, u"21"}});

// ---- CNAB 400 -----------------------------------------------------------------------------------------------------

QString numeroNaRemessa(const T &titulo)
{
    return CarteiraNumeradaPeloBanco(titulo) ? QString() : MontarNossoNumeroCompleto(titulo);
}
QString digitoNaRemessa(const T &titulo)
{
    return CarteiraNumeradaPeloBanco(titulo) ? QString() : Digito(titulo);
}

const char16_t *tipoDeCobranca(const T &titulo) { return TipoDeCobranca(titulo, titulo.BrBoleto.Cedente.CaracTitulo); }

QStringView especie400(const T &titulo)
{
    static constexpr Par especies[] = {{u"DM", u"01"}, {u"NP", u"02"}, {u"NS", u"03"}, {u"RC", u"05"},
                                       {u"LC", u"08"}, {u"DS", u"12"}, {u"ND", u"13"}};
    return traduz(especies, titulo.EspecieDoc, u"00");
}

// How long after the due date the bank takes money.
int diasDeRecebimento(const T &titulo)
{
    return std::max(DiasAte(titulo.DataLimitePagto, titulo), DiasDaBaixa(titulo));
}
void limite(Linha &linha, const Origem &origem)
{
    const QStringView movimento = CodigoDoMovimento(*origem.titulo);
    const int dias = movimento == u"01" || movimento == u"39" ? diasDeRecebimento(*origem.titulo) : 0;
    dias ? linha.numero(dias) : linha.texto({});
}

struct Protesto
{
    QString codigos;
    int dias = -1; // to the protest; less than 0 are blanks
};

// Protest after 3 to 5 working days has a code for each, after more days code 06 and their number; "07" is none.
Protesto instrucoes(const T &titulo)
{
    const auto dada = [](const QString &codigo) {
        const QString sem = codigo.trimmed();
        return sem == u"00" ? QString() : sem;
    };
    const auto dois = DoisDigitos;
    const QString primeira = dada(titulo.Instrucao1), segunda = dada(titulo.Instrucao2), emDias = QStringLiteral("06");
    const auto livre = [](const QString &instrucao, const QString &para) {
        return instrucao.isEmpty() || instrucao == para;
    };

    const QStringView movimento = CodigoDoMovimento(titulo);
    if (movimento == u"39") return {QStringLiteral("0000")};
    if (primeira == u"88" || segunda == u"88") return {dois(primeira) + dois(segunda), titulo.DiasDeProtesto()};

    const int dias = DiasAte(titulo.DataProtesto(), titulo);
    if (!dias) {
        if (movimento == u"02") return {dois(primeira) + dois(segunda), 0};
        return {QStringLiteral("07") + dois(segunda)};
    }
    Protesto resultado{dois(primeira) + dois(segunda)};
    const int uteis = DiasUteisEntre(titulo.Vencimento(), titulo.DataProtesto());
    const QString codigo = uteis >= 3 && uteis <= 5 ? dois(QString::number(uteis)) : emDias;
    if (livre(primeira, codigo)) resultado.codigos = codigo + dois(segunda);
    if (codigo == emDias) resultado.dias = dias;
    if (titulo.TipoDiasProtesto() == diCorridos && dias >= 6 && (livre(primeira, emDias) || livre(segunda, emDias))) {
        resultado.codigos = livre(segunda, emDias) ? dois(primeira) + emDias : emDias + dois(segunda);
        resultado.dias = dias;
    }
    return resultado;
}

QString codigosDeInstrucao(const T &titulo) { return instrucoes(titulo).codigos; }

void diasDeInstrucao(Linha &linha, const Origem &origem)
{
    const T &titulo = *origem.titulo;
    const int dias = titulo.DiasDeNegativacao() > 0 ? titulo.DiasDeNegativacao() : instrucoes(titulo).dias;
    dias < 0 ? linha.texto({}) : linha.numero(dias);
}

void dataDoDesconto(Linha &linha, const Origem &origem)
{
    if (CodigoDoMovimento(*origem.titulo) == u"39") linha.numero(diasDeRecebimento(*origem.titulo) * 1000);
    else DataDescontoOuPorDia(linha, origem);
}

const char16_t *temAvalista(const A &avalista) { return avalista.CNPJCPF.isEmpty() ? u"" : u"A"; }

QString observacao(const T &titulo)
{
    const A &avalista = titulo.Sacado.SacadoAvalista;
    if (!titulo.Mensagem.join(QString()).isEmpty()) return titulo.Mensagem.first();
    if (avalista.CNPJCPF.isEmpty()) return {};
    return avalista.Pessoa == pJuridica ? avalista.NomeAvalista.left(21) + QStringLiteral(" CNPJ") + avalista.CNPJCPF
                                        : avalista.NomeAvalista.left(25) + QStringLiteral(" CPF") + avalista.CNPJCPF;
}

QString numeroDoConvenio(const C &cedente) { return convenio(cedente); }
QString seCurto(const C &cedente) { return convenioDe7(cedente) ? QString() : convenio(cedente); }
QString seDe7(const C &cedente) { return convenioDe7(cedente) ? convenio(cedente) : QString(); }

constexpr Registro cabecalho400 = Cnab400::cabecalhoComConvenio.com({{41, 6, numero<seCurto>}, {130, 7, texto<seDe7>}});

constexpr Registro detalheDe7 = Cnab400::detalheComConvenio.com({
    {1, 1, u"7"},
    {32, 7, aDireita<numeroDoConvenio>},
    {39, 25, texto<&T::SeuNumero>},
    {64, 17, numero<numeroNaRemessa>},
    {81, 4, zeros},
    {88, 1, texto<temAvalista>},
    {92, 3, numero<&C::Modalidade>},
    {95, 7, zeros},
    {102, 5, texto<tipoDeCobranca>},
    {148, 2, texto<especie400>},
    {157, 4, texto<codigosDeInstrucao>},
    {174, 6, dataDoDesconto},
    {219, 2, numero<TipoPessoa>},
    {352, 40, texto<observacao>},
    {392, 2, diasDeInstrucao}});

constexpr Registro detalheCurto = detalheDe7.com({
    {1, 1, u"1"},
    {32, 6, aDireita<numeroDoConvenio>},
    {38, 25, texto<&T::SeuNumero>},
    {63, 11, numero<numeroNaRemessa>},
    {74, 1, texto<digitoNaRemessa>},
    {75, 4, zeros},
    {79, 3},
    {82, 1, texto<temAvalista>},
    {83, 3},
    {86, 3, numero<&C::Modalidade>},
    {89, 13, zeros}});

const char16_t *codigoDaMulta(const T &titulo) { return TemMulta(titulo) ? DefineCodigoMulta(titulo) : u"9"; }

constexpr Registro multa400(400, {
    {1, 3, u"599"},
    {4, 1, texto<codigoDaMulta>},
    {5, 6, data<DefineDataMulta>},
    {11, 12, valor<&T::PercentualMulta>},
    {23, 3, limite},
    {26, 369},
    {395, 6, numero<&R::Sequencia>}});

const LeiauteRemessa remessa400{
    .inicio = {cabecalho400},
    .titulo = {{detalheDe7, [](const T &t) -> int { return convenioDe7(t.BrBoleto.Cedente); }},
               {detalheCurto, [](const T &t) -> int { return !convenioDe7(t.BrBoleto.Cedente); }},
               {multa400, [](const T &t) -> int { return CodigoDoMovimento(t) == u"01"; }}},
    .fim = {Cnab400::trailer},
    .letras = Maiusculas};

// ---- CNAB 240 -----------------------------------------------------------------------------------------------------

// The versions that the bank knows; each file layout has its layout of the batch.
std::pair<int, int> versoes(const Origem &origem)
{
    for (const auto &[arquivo, lote] : {std::pair(40, 30), {80, 40}, {82, 41}, {83, 42}, {84, 43}, {87, 45}})
        if (arquivo == origem.boleto.Banco->LayoutVersaoArquivo) return {arquivo, lote};
    return {30, 20};
}
int versaoDoArquivo(const Origem &origem) { return versoes(origem).first; }
int versaoDoLote(const Origem &origem) { return versoes(origem).second; }
const char16_t *usoDoBanco(const Origem &origem) { return versaoDoArquivo(origem) == 30 ? u"CSP000" : u""; }

QString nomeDoBanco(const Origem &origem) { return origem.boleto.Banco->Nome.toUpper(); }
QString primeiraCarteira(const Origem &origem) { return origem.boleto.ListadeBoletos.front().Carteira(); }

constexpr Registro arquivo240 = Cnab240::cabecalhoDoArquivo.com({
    {33, 9, numero<&C::Convenio>}, {42, 4, u"0014"}, {46, 2, texto<primeiraCarteira>},
    {48, 3, numero<&C::Modalidade>}, {51, 2},
    {72, 1},
    {73, 30, texto<NomeSimples>},
    {103, 30, texto<nomeDoBanco>},
    {164, 3, numero<versaoDoArquivo>},
    {192, 20, zeros}, {212, 11}, {223, 6, texto<usoDoBanco>}, {229, 12}});

constexpr Registro lote240 = Cnab240::cabecalhoDoLote.com({
    {14, 3, numero<versaoDoLote>},
    {34, 9, numero<&C::Convenio>}, {43, 4, u"0014"}, {47, 2, texto<primeiraCarteira>},
    {49, 3, numero<&C::Modalidade>}, {52, 2},
    {73, 1}});

// Nosso número and digit, unless the bank has to number the title.
QString numeroEDigito(const T &titulo)
{
    const bool emite = titulo.BrBoleto.Cedente.ResponEmissao == tbCliEmite;
    if (CarteiraNumeradaPeloBanco(titulo) && !emite && !titulo.NossoNumero().toLongLong()) return QString(20, u'0');
    const bool semDigito = convenio(titulo).size() == 7 || tamanho(titulo) == 17;
    return MontarNossoNumeroCompleto(titulo)
           + (semDigito ? QString() : Digito(titulo));
}

const char16_t *codigoDaCarteira(const T &titulo)
{
    const char16_t *tipo = titulo.CaracTitulo == tcDiretaEspecial ? u"7" : DefineCaracTitulo(titulo);
    const bool cabe = CarteiraEntre(titulo, {31, 51}) || (CarteiraEntre(titulo, {11, 12}) && *tipo == u'1')
                      || (CarteiraEntre(titulo, {11, 17}) && *tipo >= u'2' && *tipo <= u'4');
    return cabe ? tipo : u"7";
}

// Who issues the slip, and how it reaches the payer.
const char16_t *emissao(const T &titulo)
{
    const bool email = titulo.CarteiraEnvio == tceBancoEmail;
    switch (titulo.BrBoleto.Cedente.ResponEmissao) {
    case tbBancoEmite: return email ? u"13" : u"11";
    case tbBancoReemite: return email ? u"43" : u"41";
    case tbBancoNaoReemite: return u"52";
    default: return u"22";
    }
}

const char16_t *codigoDoDesconto(const T &titulo)
{
    const bool porDia = titulo.ValorDesconto > 0 && !titulo.DataDesconto.isValid();
    return porDia ? u"3" : DefineCodigoDesconto(titulo);
}

int diasDeProtesto(const T &titulo)
{
    return titulo.CodigoNegativacao == cnNaoProtestar ? 0
           : titulo.CodigoNegativacao == cnNegativar  ? titulo.DiasDeNegativacao()
                                                      : titulo.DiasDeProtesto();
}

// Calendar days, working days, the credit bureau, none.
const char16_t *codigoDeProtesto(const T &titulo)
{
    if (diasDeProtesto(titulo) <= 0) return u"3";
    switch (titulo.CodigoNegativacao) {
    case cnNegativar: return u"8";
    case cnProtestarCorrido: return u"1";
    case cnProtestarUteis: return u"2";
    default: return titulo.TipoDiasProtesto() == diUteis ? u"2" : u"1";
    }
}

// Each later than the one before.
QDate segundoDesconto(const T &t) { return t.DataDesconto2 > t.DataDesconto ? DefineDataDesconto2(t) : QDate(); }
QDate terceiroDesconto(const T &t) { return t.DataDesconto3 > t.DataDesconto2 ? DefineDataDesconto3(t) : QDate(); }

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {38, 20, texto<numeroEDigito>},
    {58, 1, texto<codigoDaCarteira>},
    {60, 1, texto<DefineTipoDocumento>},
    {61, 2, texto<emissao>},
    {142, 1, texto<codigoDoDesconto>},
    {221, 1, texto<codigoDeProtesto>}, {222, 2, numero<diasDeProtesto>},
    {225, 3, limite}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {18, 1, texto<codigoDoDesconto>}, {19, 8, data<segundoDesconto>}, {27, 15, valor<&T::ValorDesconto2>},
    {42, 1, texto<codigoDoDesconto>}, {43, 8, data<terceiroDesconto>}, {51, 15, valor<&T::ValorDesconto3>},
    {140, 60},
    {200, 32, zeros}});

constexpr Registro segmentoS = Cnab240::segmentoR.com({ // the slip goes by e-mail
    {14, 1, u"S"}, {18, 3, u"800"}, {21, 140, texto<&S::Email>}, {161, 2, u"00"}, {163, 78}});

constexpr Registro trailer240 = Cnab240::trailerDoArquivo.com({{30, 211}});

const LeiauteRemessa remessa240{
    .inicio = {arquivo240, lote240},
    .titulo = {segmentoP, Cnab240::segmentoQ, segmentoR,
               {segmentoS, [](const T &t) -> int { return t.CarteiraEnvio == tceBancoEmail; }}},
    .fim = {Cnab240::trailerDoLote, trailer240}};

// ---- Return files -------------------------------------------------------------------------------------------------

void leNumeroCurto(T &titulo, QStringView campo) // the agreement stands before it, unless the payee numbers freely
{
    const QString convenio = Boleto::convenio(titulo);
    const bool livre = tamanho(titulo) == campo.size() && !campo.startsWith(convenio);
    LeNossoNumero(titulo, campo, livre ? campo : campo.right(convenio.size() <= 4 ? 7 : 5));
}

void leNumero240(T &titulo, QStringView campo)
{
    const auto convenio = Boleto::convenio(titulo).size();
    const bool livre = convenio == 6 && campo.trimmed().size() == 17; // the payee numbers as he likes
    if (livre) titulo.setCarteira(QStringLiteral("18"));
    titulo.setNossoNumero(NumeroLido(livre           ? campo.left(17)
                                     : convenio <= 4 ? campo.mid(4, 7)
                                     : convenio <= 6 ? campo.mid(6, 5)
                                                     : campo.mid(7, 10)));
}

void leMotivo400(T &titulo, QStringView codigo)
{
    const int ocorrencia = titulo.OcorrenciaOriginal.CodigoBanco.toInt();
    if ((ocorrencia >= 2 && ocorrencia <= 10) || ocorrencia >= 85) LeMotivo(titulo, codigo);
}

const Leitura tituloCurto = Cnab400::tituloComConvenio.com({
    {63, 11, para<leNumeroCurto>}, {81, 2, para<leMotivo400>}, {109, 2, para<Cnab400::leLiquidacaoSemZero>}});
const Leitura tituloDe7 = Cnab400::tituloComConvenioDe7.com({
    {71, 10, para<LeNumero<>>}, {87, 2, para<leMotivo400>}});

const Leitura cabecalho240 = Cnab240::arquivo.sem({aparado<&DadosRetorno::Convenio>}).com({
    {33, 9, para<Cnab400::leConvenio>}});
const Leitura segmentoT = Cnab240::segmentoT.com({
    {58, 1, para<&T::setCarteira>},
    {38, 20, para<leNumero240>},
    {214, 10, para<LeTodosOsMotivos>}});
const Leitura segmentoU = Cnab240::segmentoU.com({{16, 2, para<&T::CodigoLiquidacao>}});

// One account may have several agreements, each of which numbers its titles from 1.
const LeiauteRetorno retorno400 = [] {
    LeiauteRetorno leiaute = Cnab400::retornoPorConvenio(tituloCurto, tituloDe7);
    leiaute.confere = [](const B &banco, const DadosRetorno &arquivo) {
        ConfereTudo(banco, arquivo);
        ConfereNumero(arquivo.Convenio, banco.BrBoleto.Cedente.Convenio,
                      QStringLiteral("O arquivo é do convênio ") + arquivo.Convenio);
    };
    return leiaute;
}();

const LeiauteRetorno retorno240{
    .arquivo = cabecalho240,
    .segundaLinha = Cnab240::nada,
    .confere = ConfereDocumento,
    .detalhes = {{u'T', segmentoT}, {u'U', segmentoU, false}}};

// ---- The bank -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 1,
                       .Digito = 9,
                       .Nome = QStringLiteral("Banco do Brasil"),
                       .TamanhoConta = 12,
                       .TamanhoCarteira = 2,
                       .CodigosMoraAceitos = QStringLiteral("123"),
                       .remessa400 = &remessa400,
                       .remessa240 = &remessa240,
                       .retorno400 = &retorno400,
                       .retorno240 = &retorno240,
                       .codigos400 = &Brasil::codigos400,
                       .codigos240 = &Brasil::codigos240};

class TBrBancoBrasil : public TBrBancoClass
{
public:
    // `api`: the titles go to the bank's service, with longer numbers and without the digits of agency and account.
    TBrBancoBrasil(TBrBoleto &boleto, bool api) : TBrBancoClass(boleto, dados), m_api(api)
    {
        exigeAgenciaDigito = exigeContaDigito = !api;
    }

    int CalcularTamMaximoNossoNumero(const QString &Carteira, const QString &NossoNumero) const override
    {
        const auto convenio = Boleto::convenio(BrBoleto.Cedente).size();
        const auto requer = [this](const char16_t *oQue) {
            throw EBrBoletoException(Nome + QStringLiteral(" requer que ") + QString::fromUtf16(oQue));
        };
        if (!convenio) requer(u"o convênio do cedente seja informado.");
        if (Carteira.trimmed().isEmpty()) requer(u"a carteira seja informada antes do nosso número.");
        const QString carteira = Carteira.trimmed();
        const auto uma = [&](std::initializer_list<QStringView> carteiras) {
            return std::find(carteiras.begin(), carteiras.end(), carteira) != carteiras.end();
        };
        if (NossoNumero.trimmed().size() > 10
            && ((convenio == 6 && uma({u"16", u"18"})) || (convenio == 7 && uma({u"17", u"18"}))))
            return 17;
        if (convenio <= 4) return 7;
        if (convenio == 5) return 5;
        if (convenio == 6) return uma({u"12", u"15", u"17", u"18"}) ? 5 : 11;
        return 10;
    }

    QString CalcularDigitoVerificador(const TBrTitulo &titulo) const override
    {
        const int resto = (11 - Resto11(MontarNossoNumeroCompleto(titulo))) % 11;
        return resto == 10 ? QStringLiteral("X") : QString::number(resto);
    }

    QString MontarCampoNossoNumero(const TBrTitulo &titulo) const override
    {
        const QString numero = (m_api ? QStringLiteral("000") : QString()) + MontarNossoNumeroCompleto(titulo);
        const bool semDigito = convenio(titulo).size() == 7 || tamanho(titulo) == 17;
        return semDigito ? numero : numero + u'-' + CalcularDigitoVerificador(titulo);
    }

    bool BancoNumera(const TBrTitulo &titulo) const override
    {
        return BrBoleto.LayoutRemessa == c400 && CarteiraNumeradaPeloBanco(titulo);
    }

    QString MontarCampoCodigoCedente(const TBrTitulo &) const override
    {
        const TBrCedente &c = BrBoleto.Cedente;
        const QString conta = QString::number(c.Conta().toLongLong());
        return m_api ? c.Agencia() + u'/' + conta
                     : c.Agencia() + u'-' + c.AgenciaDigito + u'/' + conta + u'-' + c.ContaDigito;
    }

    QString MontarCampoCarteira(const TBrTitulo &titulo) const override
    {
        const QString modalidade = BrBoleto.Cedente.Modalidade;
        return modalidade.isEmpty() ? titulo.Carteira() : titulo.Carteira() + u'/' + modalidade;
    }

protected:
    const Registro *DefineCampoLivreCodigoBarras(const TBrTitulo &titulo) const override
    {
        if (convenioDe7(BrBoleto.Cedente)) return &livreDe7;
        return tamanho(titulo) == 17 ? &livreDe17 : &livreCurto;
    }

private:
    bool m_api;
};

} // namespace

std::unique_ptr<TBrBancoClass> criaBancoBrasil(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoBrasil>(boleto, false);
}

std::unique_ptr<TBrBancoClass> criaBancoBrasilAPI(TBrBoleto &boleto)
{
    return std::make_unique<TBrBancoBrasil>(boleto, true);
}

} // namespace Boleto
