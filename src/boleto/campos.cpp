#include "boleto/campos.h"

#include "base/rotinas.h"

namespace Boleto {

const char16_t *DefineTipoInscricao(const C &c) { return c.TipoInscricao == pFisica ? u"1" : u"2"; }

QString DefineDigitoAgenciaConta(const C &c)
{
    const bool juntos = c.ContaDigito.size() > 1 && c.DigitoVerificadorAgenciaConta.trimmed().isEmpty();
    return juntos ? c.ContaDigito.right(1) : c.DigitoVerificadorAgenciaConta;
}

QString ContaDe8(const C &c) { return c.Conta().right(8); }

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

const char16_t *DefineEmissaoEDistribuicao(const C &c)
{
    static constexpr const char16_t *codigos[] = {u"22", u"11", u"41", u"52", u"32"};
    return codigos[c.ResponEmissao];
}

const char16_t *DefineAmbiente(const Origem &o)
{
    return o.boleto.Homologacao ? u"REMESSA-TESTE" : u"REMESSA-PRODUCAO";
}
const char16_t *DefineDistribuicao(const C &c) { return c.IdentDistribuicao == tbBancoDistribui ? u"1" : u"2"; }
bool ClienteEmite(const C &c) { return c.ResponEmissao == tbCliEmite; }
QString NomeSimples(const C &c) { return TiraAcentos(c.Nome).toUpper(); }
QString ContaSemZeros(const C &c) { return QString::number(c.Conta().toLongLong()); }

QString ParaNomeDeArquivo(const QString &texto)
{
    const auto estranho = [](QChar c) { return c > u'z' || !(c.isLetterOrNumber() || c == u'-' || c == u'_'); };
    return QString(texto).removeIf(estranho);
}

using Fonte::exigido, Fonte::falta;

QString ContaEDigito(const Origem &o)
{
    const C &c = o.boleto.Cedente;
    const QString conta = exigido(c.Conta(), falta<&C::Conta>);
    if (!o.boleto.Banco->exigeContaDigito) return conta + c.ContaDigito.trimmed();
    return conta + exigido(c.ContaDigito, falta<&C::ContaDigito>);
}

QString CodigoDoCedente(const C &c) { return exigido(c.CodigoCedente, u"Código do cedente não informado"); }
QString CodigoDeTransmissao(const C &c)
{
    return exigido(c.CodigoTransmissao, u"Código de transmissão não informado");
}
QString NumeroDaOperacao(const C &c) { return exigido(c.Operacao, u"Operação não informada"); }
QString NumeroDaModalidade(const C &c) { return exigido(c.Modalidade, u"Modalidade da carteira não informada"); }
QString NumeroDaCarteira(const T &t) { return exigido(t.Carteira(), falta<&T::Carteira>); }
QString NumeroDoConvenio(const C &c) { return exigido(c.Convenio, u"Número do convênio não informado"); }

// ---- The title ----------------------------------------------------------------------------------------------------

QStringView CodigoDoMovimento(const T &t)
{
    return t.BrBoleto.Banco->codigos().codigoDoMovimento(t.OcorrenciaOriginal.Tipo);
}

bool CarteiraEntre(const T &t, std::initializer_list<int> carteiras)
{
    return std::find(carteiras.begin(), carteiras.end(), t.Carteira().toInt()) != carteiras.end();
}

const char16_t *DefineAceite(const T &t) { return t.Aceite == atSim ? u"A" : u"N"; }

const char16_t *DefineAceiteSimNao(const T &t) { return t.Aceite == atSim ? u"S" : u"N"; }
int Entrada(const T &t) { return CodigoDoMovimento(t) == u"01"; }
QString Digito(const T &t) { return t.BrBoleto.Banco->CalcularDigitoVerificador(t); }
QString NumeroEDigito(const T &t) { return t.NossoNumero() + Digito(t); }
QString NumeroTracoDigito(const T &t) { return t.NossoNumero() + u'-' + Digito(t); }
QDate DiaSeguinte(const T &t) { return t.Vencimento().addDays(1); }

const char16_t *TipoDeCobranca(const T &t, TBrCaracTitulo caracteristica)
{
    if (!CarteiraEntre(t, {11, 17})) return u"";
    switch (caracteristica) {
    case tcVinculada: return u"02VIN";
    case tcDescontada: return u"04DSC";
    case tcVendor: return u"08VDR";
    default: return u"";
    }
}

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
    if (!TemJuros(t)) return QStringLiteral("3");
    const bool taxa = t.CodigoMoraJuros == cjTaxaMensal || t.CodigoMoraJuros == cjValorMensal;
    return taxa ? QStringLiteral("2") : QStringLiteral("1");
}

QString CodigoDosJurosPorDia(const T &t)
{
    return !t.CodigoMora().isEmpty() ? t.CodigoMora() : TemJuros(t) ? QStringLiteral("1") : QStringLiteral("3");
}

QDate DefineDataMoraJuros(const T &t) { return TemJuros(t) ? t.DataMoraJuros : QDate(); }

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

QDate MultaComOsJuros(const T &t) { return TemMulta(t) ? t.DataMoraJuros : QDate(); }

Money ValorDaMulta(const T &t)
{
    return t.MultaValorFixo ? t.PercentualMulta : MultaSobreOValor(t);
}

Money MultaSobreOValor(const T &t) { return Money::proportion(t.ValorDocumento(), t.PercentualMulta, 100, 2); }

Money PercentualDaMulta(const T &t)
{
    if (!t.MultaValorFixo) return t.PercentualMulta;
    return t.ValorDocumento() > 0 ? t.PercentualMulta * Money(100) / t.ValorDocumento() : Money();
}

bool TemJuros(const T &t) { return t.ValorMoraJuros.cents() > 0; }
bool TemDesconto(const T &t) { return t.ValorDesconto > 0; }
QDate DescontoDesde2000(const T &t) { return t.DataDesconto.year() < 2000 ? QDate() : t.DataDesconto; }
const char16_t *CodigoDoDescontoPorData(const T &t)
{
    return !TemDesconto(t) ? u"0" : t.DataDesconto.isValid() ? u"1" : u"3";
}

int DiasAte(QDate data, const T &t) { return data.isValid() ? std::max(0, int(t.Vencimento().daysTo(data))) : 0; }

int DiasDoProtesto(const T &t) { return t.DataProtesto().isValid() ? t.DiasDeProtesto() : 0; }
int DiasDaBaixa(const T &t) { return DiasAte(t.DataBaixa, t); }
int DiasDaDevolucao(const T &t)
{
    constexpr int ultimo = 99;
    return DiasDaBaixa(t) || DiasAteOProtesto(t) ? DiasDaBaixa(t) : ultimo;
}
int DiasAteOProtesto(const T &t) { return DiasAte(t.DataProtesto(), t); }
QString DoisDigitos(const QString &codigo) { return codigo.trimmed().rightJustified(2, u'0'); }
QString Instrucoes(const T &t) { return DoisDigitos(t.Instrucao1) + DoisDigitos(t.Instrucao2); }

QString DefineCodigoProtesto(const T &t)
{
    const auto comDias = [](const QString &codigo, int dias) { return codigo + DoisDigitos(QString::number(dias)); };
    const QString primeira = DoisDigitos(t.Instrucao1), segunda = DoisDigitos(t.Instrucao2);
    if (const int dias = DiasAte(t.DataProtesto(), t))
        return comDias(primeira == u"00" ? QStringLiteral("06") : primeira, dias);
    if (CodigoDoMovimento(t) == u"31") return QStringLiteral("9999");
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

bool CarteiraNumeradaPeloBanco(const T &t)
{
    return CarteiraEntre(t, {11, 31, 51}) || (CarteiraEntre(t, {12, 15, 17}) && !ClienteEmite(t.BrBoleto.Cedente));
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
QString RuaENumeroJuntos(const S &s) { return s.Logradouro + s.Numero; }

QString RuaVirgulaNumero(const S &s)
{
    return s.Numero.isEmpty() ? s.Logradouro.trimmed()
           : s.Logradouro.trimmed() + QStringLiteral(", ") + s.Numero.trimmed();
}

bool Empresa(const S &s) { return s.Pessoa == pJuridica; }

const char16_t *TipoDoAvalistaComDocumento(const A &a)
{
    return !SoNumeros(a.CNPJCPF).toLongLong() ? u"0" : a.Pessoa == pFisica ? u"1" : a.Pessoa == pJuridica ? u"2" : u"9";
}

int TipoDoAvalistaOuZero(const A &a) { return a.Pessoa == pFisica ? 1 : a.Pessoa == pJuridica ? 2 : 0; }
QString Endereco(const S &s) { return s.Logradouro + u' ' + s.Numero + u' ' + s.Complemento; }

// ---- Return files -------------------------------------------------------------------------------------------------

void ConfereDocumento(const B &banco, const DadosRetorno &arquivo)
{
    banco.ValidarDadosRetorno({}, {}, arquivo.CNPJCPF);
}
void ConfereTudo(const B &banco, const DadosRetorno &arquivo)
{
    banco.ValidarDadosRetorno(arquivo.Agencia, arquivo.Conta, arquivo.CNPJCPF);
}

void ConfereDocumentoECodigo(const B &banco, const DadosRetorno &arquivo)
{
    banco.ValidarDadosRetorno(arquivo.Agencia, arquivo.CodigoCedente, arquivo.CNPJCPF, true);
}

void ConfereContaECodigo(const B &banco, const DadosRetorno &arquivo)
{
    banco.ValidarDadosRetorno(arquivo.Agencia, arquivo.Conta);
    ConfereNumero(arquivo.CodigoCedente, banco.BrBoleto.Cedente.CodigoCedente,
                  QStringLiteral("Código da empresa do arquivo inválido"));
}

void ConfereInscricao(const B &banco, const DadosRetorno &arquivo)
{
    ConfereNumero(arquivo.CNPJCPF, banco.BrBoleto.Cedente.CNPJCPF(), QStringLiteral("CNPJ/CPF do arquivo inválido"));
}

namespace {
QString semZeros(QStringView numero)
{
    QString digitos = SoNumeros(numero);
    while (digitos.startsWith(u'0')) digitos.remove(0, 1);
    return digitos;
}
} // namespace

void ConfereNumero(const QString &lido, const QString &nosso, const QString &mensagem)
{
    if (!lido.isNull() && semZeros(lido) != semZeros(nosso)) throw EBrBoletoException(mensagem);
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
    t.OcorrenciaOriginal.Tipo = t.BrBoleto.Banco->CodOcorrenciaToTipo(NumeroDoCodigo(codigo));
}

bool OcorrenciaEntre(const T &t, std::initializer_list<int> codigos)
{
    return std::find(codigos.begin(), codigos.end(), t.OcorrenciaOriginal.CodigoBanco.toInt()) != codigos.end();
}

QString NumeroLido(QStringView campo)
{
    if (!SoDigitos(campo.trimmed()))
        throw EBrBoletoException(QStringLiteral("Nosso número inválido no arquivo de retorno: %1").arg(campo));
    return campo.trimmed().toString();
}

void LeNossoNumero(T &t, QStringView campo, QStringView parte)
{
    while (parte.startsWith(u'0')) parte = parte.sliced(1);
    const QString numero = NumeroLido(parte);
    if (t.BrBoleto.LerNossoNumeroCompleto) t.setNossoNumeroCompleto(campo.toString());
    else t.setNossoNumero(numero);
}

void LePagador(T &t, QStringView campo)
{
    S &pagador = t.Sacado;
    pagador.Pessoa = campo[0] == u'1' ? pFisica : campo[0] == u'2' ? pJuridica : pOutras;
    pagador.CNPJCPF = campo.right(pagador.Pessoa == pFisica ? 11 : Empresa(pagador) ? 14 : 15).trimmed().toString();
}

void LeFormaDePagamento(T &t, QStringView codigo)
{
    static constexpr Motivo formas[] = {{1, u"Dinheiro"}, {2, u"Cheque"}};
    t.Liquidacao.FormaPagto = textoDe(formas, codigo);
}

void LeValorPago(T &t, QStringView) { t.ValorPago = t.ValorRecebido; }

void LeEspeciePor(std::span<const Par> tabela, T &t, QStringView codigo, QStringView senao)
{
    const auto linha = std::find_if(tabela.begin(), tabela.end(),
                                    [codigo](const Par &par) { return *par.de && codigo == par.para; });
    t.EspecieDoc = (linha == tabela.end() ? senao : QStringView(linha->de)).toString();
}

namespace {

void juntaMotivo(T &t, TBrTipoOcorrencia tipo, QStringView codigo)
{
    t.MotivoRejeicaoComando << codigo.toString();
    t.DescricaoMotivoRejeicaoComando << t.BrBoleto.Banco->CodMotivoRejeicaoToDescricao(tipo, codigo);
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

// Most of the field is "00" over and over: a repeated reason shares the texts of the one before.
void LeTodosOsMotivos(T &t, QStringView codigos)
{
    const auto listas = {&t.MotivoRejeicaoComando, &t.DescricaoMotivoRejeicaoComando};
    for (QStringList *lista : listas) lista->reserve(codigos.trimmed().size() / 2);
    for (QStringView anterior; !codigos.isEmpty(); anterior = codigos.left(2), codigos = codigos.mid(2)) {
        if (codigos.left(2).trimmed().isEmpty()) continue;
        if (codigos.left(2) != anterior) LeMotivo(t, codigos.left(2));
        else for (QStringList *lista : listas) *lista << QString(lista->last());
    }
}

void LeRespostaAoProtesto(T &t, QStringView letra)
{
    t.MotivoRejeicaoComando << letra.toString();
    t.DescricaoMotivoRejeicaoComando << QString::fromUtf16(letra == u"A" ? u"A - Aceito" : u"D - Desprezado");
}

void LeMotivos400(T &t, QStringView campo)
{
    if (OcorrenciaEntre(t, {19})) return LeRespostaAoProtesto(t, campo.left(1));
    const QStringView primeiro = campo.mid(24, 2);
    const bool temZero = OcorrenciaEntre(t, {2, 6, 9, 10, 15, 17}); // their reason 00 has a text of its own
    if (NumeroDoCodigo(primeiro.trimmed()) || temZero) {
        LeMotivo(t, primeiro.trimmed().isEmpty() ? u"00" : primeiro);
    } else {
        t.MotivoRejeicaoComando << QStringLiteral("00");
        t.DescricaoMotivoRejeicaoComando << QStringLiteral("Sem Motivo");
    }
    LeMotivos(t, campo.mid(26));
}

} // namespace Boleto
