#include "boleto/campos.h"

#include "base/rotinas.h"

namespace Boleto {

const char16_t *DefineTipoInscricao(const C &c) { return c.TipoInscricao == pFisica ? u"1" : u"2"; }
QString DefineDigitoConta(const C &c) { return c.ContaDigito.left(1); }

QString DefineDigitoAgenciaConta(const C &c)
{
    const bool juntos = c.ContaDigito.size() > 1 && c.DigitoVerificadorAgenciaConta.trimmed().isEmpty();
    return juntos ? c.ContaDigito.right(1) : c.DigitoVerificadorAgenciaConta;
}

QString ContaDe8(const C &c) { return SoNumeros(c.Conta()).right(8); }

const char16_t *DefineResponsavelEmissao(const C &c)
{
    switch (c.ResponEmissao) {
    case tbBancoEmite: return u"1";
    case tbBancoReemite: return u"4";
    case tbBancoNaoReemite: return u"5";
    default: return u"2";
    }
}

const char16_t *DefineTipoDocumento(const C &c) { return c.TipoDocumento == 2 ? u"2" : u"1"; }

// ---- The title ----------------------------------------------------------------------------------------------------

QStringView Movimento(const T &t) { return t.BrBoleto.Banco->codigos().codigoDoMovimento(t.OcorrenciaOriginal.Tipo); }

bool CarteiraEntre(const T &t, std::initializer_list<int> carteiras)
{
    return std::find(carteiras.begin(), carteiras.end(), t.Carteira().toInt()) != carteiras.end();
}

const char16_t *DefineAceite(const T &t) { return t.Aceite == atSim ? u"A" : u"N"; }

const char16_t *DefineCaracTitulo(const T &t)
{
    static constexpr const char16_t *codigos[] = {u"1", u"2", u"3", u"4", u"5"};
    return t.CaracTitulo <= tcVendor ? codigos[t.CaracTitulo] : u"1";
}

const char16_t *DefineCodigoNegativacao(const T &t)
{
    static constexpr const char16_t *codigos[] = {u"0", u"1", u"2", u"3", u"7", u"8", u"0"};
    return codigos[t.CodigoNegativacao];
}

const char16_t *DefineCarteiraEnvio(const T &t) { return t.CarteiraEnvio == tceCedente ? u"2" : u"1"; }

QStringView DefineEspecieDoc(const T &t)
{
    static constexpr Par especies240[] = {
        {u"CH", u"01"},  {u"DM", u"02"},  {u"DMI", u"03"}, {u"DS", u"04"},  {u"DSI", u"05"}, {u"DR", u"06"},
        {u"LC", u"07"},  {u"NCC", u"08"}, {u"NCE", u"09"}, {u"NCI", u"10"}, {u"NCR", u"11"}, {u"NP", u"12"},
        {u"NPR", u"13"}, {u"TM", u"14"},  {u"TS", u"15"},  {u"NS", u"16"},  {u"RC", u"17"},  {u"FAT", u"18"},
        {u"ND", u"19"},  {u"AP", u"20"},  {u"ME", u"21"},  {u"PC", u"22"},  {u"NF", u"23"},  {u"DD", u"24"},
        {u"CPR", u"25"}};
    static constexpr Par especies400[] = {
        {u"DM", u"01"}, {u"NP", u"02"}, {u"NS", u"03"}, {u"CS", u"04"}, {u"REC", u"05"},
        {u"LC", u"10"}, {u"ND", u"11"}, {u"DS", u"12"}, {u"OU", u"99"}};
    if (t.BrBoleto.LayoutRemessa == c240) return traduz(especies240, t.EspecieDoc, u"99");
    return traduz(especies400, t.EspecieDoc, t.EspecieDoc);
}

const QString &SeuNumeroOuDocumento(const T &t) { return t.SeuNumero.isEmpty() ? t.NumeroDocumento : t.SeuNumero; }
int ParcelaOuUma(const T &t) { return std::max(t.Parcela, 1); }
int SegundosDaHora(const R &r) { return r.Agora.hour() * 10000 + r.Agora.minute() * 100 + r.Agora.second(); }

QString DefineCodigoMoraJuros(const T &t)
{
    if (!t.CodigoMora().isEmpty()) return t.CodigoMora();
    if (t.ValorMoraJuros <= 0) return QStringLiteral("3");
    const bool taxa = t.CodigoMoraJuros == cjTaxaMensal || t.CodigoMoraJuros == cjValorMensal;
    return taxa ? QStringLiteral("2") : QStringLiteral("1");
}

QDate DefineDataMoraJuros(const T &t) { return t.ValorMoraJuros > 0 ? t.DataMoraJuros : QDate(); }

const char16_t *DefineCodigoDesconto(const T &t)
{
    return t.ValorDesconto <= 0 ? u"0" : t.TipoDesconto == tdPercentualAteDataInformada ? u"2" : u"1";
}

QDate DefineDataDesconto(const T &t) { return t.ValorDesconto > 0 ? t.DataDesconto : QDate(); }
void DataDescontoOuPorDia(Linha &linha, const Origem &origem)
{
    const T &t = *origem.titulo;
    if (t.ValorDesconto > 0 && t.DataDesconto <= QDate(2000, 1, 1)) linha.texto(u"777777");
    else linha.data(DefineDataDesconto(t));
}

QDate DefineDataDesconto2(const T &t) { return t.ValorDesconto2 > 0 ? t.DataDesconto2 : QDate(); }
QDate DefineDataDesconto3(const T &t) { return t.ValorDesconto3 > 0 ? t.DataDesconto3 : QDate(); }
int TemMulta(const T &t) { return t.PercentualMulta > 0; }
const char16_t *DefineCodigoMulta(const T &t) { return !TemMulta(t) ? u"0" : t.MultaValorFixo ? u"1" : u"2"; }

QDate DefineDataMulta(const T &t)
{
    if (!TemMulta(t)) return {};
    return t.DataMulta.isValid() ? t.DataMulta : t.Vencimento().addDays(1);
}

Money ValorDaMulta(const T &t)
{
    return t.MultaValorFixo ? t.PercentualMulta : t.ValorDocumento() * t.PercentualMulta / Money(100);
}

int DiasAte(QDate data, const T &t) { return data.isValid() ? std::max(0, int(t.Vencimento().daysTo(data))) : 0; }

int DiasDoProtesto(const T &t) { return t.DataProtesto().isValid() ? t.DiasDeProtesto() : 0; }
int DiasDaBaixa(const T &t) { return DiasAte(t.DataBaixa, t); }

QString DefineCodigoProtesto(const T &t)
{
    const auto dois = [](const QString &codigo) { return codigo.trimmed().rightJustified(2, u'0'); };
    const auto comDias = [&](const QString &codigo, int dias) { return codigo + dois(QString::number(dias)); };
    const QString primeira = dois(t.Instrucao1), segunda = dois(t.Instrucao2);
    if (const int dias = DiasAte(t.DataProtesto(), t))
        return comDias(primeira == u"00" ? QStringLiteral("06") : primeira, dias);
    if (Movimento(t) == u"31") return QStringLiteral("9999");
    if (const int dias = DiasAte(t.DataBaixa, t)) return comDias(segunda, dias);
    return primeira + segunda;
}

namespace {
bool bancoNumera(const T &t) { return t.BrBoleto.Cedente.ResponEmissao == tbBancoEmite || t.NossoNumero().isEmpty(); }
} // namespace

QString DefineNossoNumeroRemessa(const T &t) { return bancoNumera(t) ? QStringLiteral("0") : t.NossoNumero(); }
QString DefineDigitoRemessa(const T &t)
{
    return bancoNumera(t) ? QStringLiteral("0") : t.BrBoleto.Banco->CalcularDigitoVerificador(t);
}

// ---- The payer ----------------------------------------------------------------------------------------------------

const char16_t *DefineTipoSacado(const T &t)
{
    return t.Sacado.Pessoa == pFisica ? u"01" : t.Sacado.Pessoa == pJuridica ? u"02" : u"99";
}

const char16_t *DefineTipoSacadoAvalista(const T &t)
{
    static constexpr const char16_t *codigos[] = {u"1", u"2", u"9", u"0"};
    return codigos[t.Sacado.SacadoAvalista.Pessoa];
}

const char16_t *TipoPessoa(const S &s) { return s.Pessoa == pFisica ? u"1" : s.Pessoa == pJuridica ? u"2" : u"9"; }
QString RuaENumero(const S &s) { return s.Logradouro + u' ' + s.Numero; }
QString Endereco(const S &s) { return s.Logradouro + u' ' + s.Numero + u' ' + s.Complemento; }

// ---- Return files -------------------------------------------------------------------------------------------------

void ConfereDocumento(const B &banco, const DadosRetorno &arquivo) { banco.ValidarDadosRetorno({}, {}, arquivo.CNPJCPF); }
void ConfereTudo(const B &banco, const DadosRetorno &arquivo)
{
    banco.ValidarDadosRetorno(arquivo.Agencia, arquivo.Conta, arquivo.CNPJCPF);
}

void ConfereContaECodigo(const B &banco, const DadosRetorno &arquivo)
{
    banco.ValidarDadosRetorno(arquivo.Agencia, arquivo.Conta);
    if (arquivo.CodigoCedente.toLongLong() != SoNumeros(banco.BrBoleto.Cedente.CodigoCedente).toLongLong())
        throw EBrBoletoException(QStringLiteral("Código da Empresa do arquivo inválido"));
}

void LeInscricao(DadosRetorno &arquivo, QStringView codigo)
{
    const int tipo = codigo.toInt();
    arquivo.TipoInscricao = tipo == 1 || tipo == 11 ? pFisica : pJuridica;
}

void LeDocumento(DadosRetorno &arquivo, QStringView numero)
{
    arquivo.CNPJCPF = numero.trimmed().right(arquivo.TipoInscricao == pFisica ? 11 : 14).toString();
}

void LeOcorrencia(T &t, QStringView codigo)
{
    t.OcorrenciaOriginal.CodigoBanco = codigo.toString();
    t.OcorrenciaOriginal.Tipo = t.BrBoleto.Banco->CodOcorrenciaToTipo(codigo.toInt());
}

int NumeroDoMotivo(QStringView codigo)
{
    if (codigo.size() == 2 && codigo[0] >= u'A' && codigo[0] <= u'Z')
        return (codigo[0].unicode() - u'A' + 1) * 100 + codigo.sliced(1).toInt();
    return codigo.toInt();
}

namespace {

void juntaMotivo(T &t, TBrTipoOcorrencia tipo, QStringView codigo)
{
    t.MotivoRejeicaoComando << codigo.toString();
    t.DescricaoMotivoRejeicaoComando << t.BrBoleto.Banco->CodMotivoRejeicaoToDescricao(tipo, NumeroDoMotivo(codigo));
}

} // namespace

void LeMotivo(T &t, QStringView codigo) { juntaMotivo(t, t.OcorrenciaOriginal.Tipo, codigo); }

void LeMotivoProprio(T &t, QStringView campo)
{
    juntaMotivo(t, t.BrBoleto.Banco->CodOcorrenciaToTipo(campo.left(2).toInt()), campo.right(2));
}

void LeMotivos(T &t, QStringView codigos)
{
    for (; !codigos.isEmpty(); codigos = codigos.mid(2))
        if (const QStringView codigo = codigos.left(2).trimmed(); !codigo.isEmpty() && codigo != u"00")
            LeMotivo(t, codigo);
}

void LeMotivos400(T &t, QStringView campo)
{
    const int ocorrencia = t.OcorrenciaOriginal.CodigoBanco.toInt();
    if (ocorrencia == 19) { // the answer to a request for protest
        const QStringView resposta = campo.left(1);
        t.MotivoRejeicaoComando << resposta.toString();
        t.DescricaoMotivoRejeicaoComando
            << (resposta == u"A" ? QStringLiteral("A - Aceito") : QStringLiteral("D - Desprezado"));
        return;
    }
    const QStringView primeiro = campo.mid(24, 2);
    const bool temZero = ocorrencia == 2 || ocorrencia == 6 || ocorrencia == 9 || ocorrencia == 10 || ocorrencia == 15
                         || ocorrencia == 17; // their reason 00 has a text of its own
    if (primeiro.toInt() || temZero) {
        LeMotivo(t, primeiro.trimmed().isEmpty() ? u"00" : primeiro);
    } else {
        t.MotivoRejeicaoComando << QStringLiteral("00");
        t.DescricaoMotivoRejeicaoComando << QStringLiteral("Sem Motivo");
    }
    LeMotivos(t, campo.mid(26));
}

} // namespace Boleto
