#include "boleto/titulo.h"

#include "base/rotinas.h"
#include "boleto/BrBoleto.h"
#include "boleto/codigos.h"

namespace Boleto {

namespace {

// Zeros before a number, up to the bank's width. What is no number stays as it is, and so does one that is too long:
// cut, it would be another account.
QString naLargura(const QString &texto, int largura)
{
    bool numero;
    const int valor = texto.toInt(&numero);
    return numero && valor > 0 ? QString::number(valor).rightJustified(largura, u'0') : texto;
}

bool fimDeSemana(QDate dia) { return dia.dayOfWeek() > 5; }

QDate diaUtil(QDate dia)
{
    while (fimDeSemana(dia)) dia = dia.addDays(1);
    return dia;
}

QDate aposDiasUteis(QDate dia, int dias)
{
    for (; dias > 0; --dias) dia = diaUtil(dia.addDays(1));
    return dia;
}

} // namespace

int DiasUteisEntre(QDate de, QDate ate)
{
    int dias = 0;
    while (de < ate) {
        de = de.addDays(1);
        if (!fimDeSemana(de)) ++dias;
    }
    return dias;
}

// ---- The payee ----------------------------------------------------------------------------------------------------

void TBrCedente::setAgencia(const QString &agencia) { m_agencia = naLargura(agencia, m_boleto->Banco->TamanhoAgencia); }
void TBrCedente::setConta(const QString &conta) { m_conta = naLargura(conta, m_boleto->Banco->TamanhoConta); }

void TBrCedente::setCNPJCPF(const QString &numero)
{
    QString digitos = SoNumeros(numero);
    if (digitos.isEmpty()) return m_cnpjCpf.clear();
    digitos = digitos.right(TipoInscricao == pJuridica ? 14 : 11);
    QChar tipo;
    QString mensagem;
    if (!ValidaDocumento(digitos, tipo, mensagem)) throw EBrBoletoException(mensagem);
    m_cnpjCpf = FormataCpfCnpj(digitos);
}

// ---- Titles -------------------------------------------------------------------------------------------------------

QString TBrOcorrencia::Descricao() const
{
    const TBrBancoClass &banco = *m_titulo.BrBoleto.Banco;
    if (CodigoBanco.isEmpty() || banco.codigos().ocorrencia(Tipo)) return banco.TipoOcorrenciaToDescricao(Tipo);
    return CodigoBanco + QStringLiteral("-Ocorrência desconhecida");
}

void TBrPrazo::setData(QDate data, QDate vencimento)
{
    if (data == m_data) return;
    m_data = data.isValid() && m_tipo == diUteis ? diaUtil(data) : data;
    m_dias = 0;
    ajusta(vencimento);
}

void TBrPrazo::setDias(int dias, QDate vencimento)
{
    if (dias == m_dias) return;
    m_dias = dias;
    m_data = {};
    ajusta(vencimento);
}

void TBrPrazo::setTipo(TBrTipoDiasIntrucao tipo, QDate vencimento)
{
    if (tipo == m_tipo) return;
    m_tipo = tipo;
    if (m_dias > 0) m_data = {};
    ajusta(vencimento);
}

void TBrPrazo::ajusta(QDate vencimento)
{
    if (!vencimento.isValid()) return;
    if (!m_data.isValid() && m_dias > 0)
        m_data = m_tipo == diUteis ? aposDiasUteis(vencimento, m_dias) : vencimento.addDays(m_dias);
    else if (m_data.isValid())
        m_dias = m_tipo == diUteis ? DiasUteisEntre(vencimento, m_data) : std::max(0, int(vencimento.daysTo(m_data)));
}

TBrTitulo::TBrTitulo(TBrBoleto &boleto, QDate hoje)
    : BrBoleto(boleto), DataProcessamento(hoje), CaracTitulo(boleto.Cedente.CaracTitulo),
      CarteiraEnvio(boleto.Cedente.ResponEmissao == tbCliEmite ? tceCedente : tceBanco),
      LocalPagamento(boleto.Banco.LocalPagamento())
{
}

void TBrTitulo::setNossoNumero(const QString &numero)
{
    const QString digitos = SoNumeros(numero);
    const int largura = BrBoleto.Banco->CalcularTamMaximoNossoNumero(m_carteira, digitos);
    if (digitos.size() > largura)
        throw EBrBoletoException(QStringLiteral("O nosso número tem no máximo %1 dígitos").arg(largura));
    m_nossoNumero = digitos.rightJustified(largura, u'0');
}

void TBrTitulo::setNossoNumeroCompleto(const QString &numero) { m_nossoNumero = SoNumeros(numero); }
bool TBrTitulo::TemNossoNumero() const { return m_nossoNumero.count(u'0') < m_nossoNumero.size(); }

void TBrTitulo::setCarteira(const QString &carteira)
{
    m_carteira = naLargura(carteira, BrBoleto.Banco->TamanhoCarteira);
}

void TBrTitulo::setVencimento(QDate vencimento)
{
    if (vencimento == m_vencimento) return;
    m_vencimento = vencimento;
    m_protesto.ajusta(vencimento);
    m_negativacao.ajusta(vencimento);
}

void TBrTitulo::setCodigoMora(const QString &codigo)
{
    if (codigo != m_codigoMora && !BrBoleto.Banco->CodigosMoraAceitos.contains(codigo))
        throw EBrBoletoException(QStringLiteral("Código de mora/juros informado não é permitido para este banco"));
    m_codigoMora = codigo;
}

void TBrTitulo::setCodigoGeracao(const QString &codigo)
{
    if (codigo != m_codigoGeracao && !BrBoleto.Banco->CodigosGeracaoAceitos.contains(codigo))
        throw EBrBoletoException(QStringLiteral("Código de geração inválido"));
    m_codigoGeracao = codigo;
}

} // namespace Boleto
