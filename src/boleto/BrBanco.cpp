#include "boleto/BrBanco.h"

#include "base/clock.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "boleto/BrBoleto.h"
#include "boleto/codigobarras.h"
#include "boleto/codigos.h"
#include "boleto/registro.h"

#include <QFileInfo>

namespace Boleto {

TBrBancoClass::TBrBancoClass(TBrBoleto &boleto, DadosBanco dados) : DadosBanco(std::move(dados)), BrBoleto(boleto) {}

// ---- The slip -----------------------------------------------------------------------------------------------------

QString TBrBancoClass::DefineLocalPagamento() const
{
    return QStringLiteral("Pagar preferencialmente nas agências do %1").arg(Nome);
}

int TBrBancoClass::CalcularTamMaximoNossoNumero(const QString &, const QString &) const
{
    return TamanhoMaximoNossoNum;
}

QString TBrBancoClass::CalcularDigitoVerificador(const TBrTitulo &titulo) const
{
    return Digito11(titulo.Carteira() + titulo.NossoNumero());
}

QString TBrBancoClass::MontarCampoNossoNumero(const TBrTitulo &titulo) const { return titulo.NossoNumero(); }
QString TBrBancoClass::MontarCampoCarteira(const TBrTitulo &titulo) const { return titulo.Carteira(); }

QString TBrBancoClass::MontarCampoCodigoCedente(const TBrTitulo &) const
{
    const TBrCedente &cedente = BrBoleto.Cedente;
    return cedente.Agencia() + u'-' + cedente.AgenciaDigito + u'/' + cedente.Conta() + u'-' + cedente.ContaDigito;
}

namespace {

constexpr Registro inicioDoCodigoBarras(18, {
    {1, 3, numero<&B::Numero>},
    {4, 1, u"9"}, // the currency
    {5, 4, texto<[](const T &t) { return CalcularFatorVencimento(t.Vencimento()); }>},
    {9, 10, valor<&T::ValorDocumento>}});

} // namespace

QString TBrBancoClass::MontarCodigoBarras(const TBrTitulo &titulo) const
{
    const Registro *livre = DefineCampoLivreCodigoBarras(titulo);
    if (!livre) throw EBrBoletoException(QStringLiteral("O boleto do banco %1 não está implementado.").arg(Nome));
    QString codigo = Monta(inicioDoCodigoBarras, titulo) + Monta(*livre, titulo);
    if (codigo.size() != 43 || !SoDigitos(codigo))
        throw EBrBoletoException(QStringLiteral("Título %1: o código de barras não pode ser montado: %2")
                                     .arg(titulo.NumeroDocumento, codigo));
    return codigo.insert(4, CalcularDigitoCodigoBarras(codigo));
}

// ---- Codes --------------------------------------------------------------------------------------------------------

const Codigos &TBrBancoClass::codigos() const
{
    static const Codigos nenhum{};
    const Codigos *codigos = BrBoleto.LayoutRemessa == c240 ? codigos240 : codigos400;
    return codigos ? *codigos : nenhum;
}

QString TBrBancoClass::TipoOcorrenciaToDescricao(TBrTipoOcorrencia tipo) const
{
    const Ocorrencia *ocorrencia = codigos().ocorrencia(tipo);
    return ocorrencia && ocorrencia->texto ? QString::fromUtf16(ocorrencia->texto) : QString();
}

QString TBrBancoClass::TipoOCorrenciaToCod(TBrTipoOcorrencia tipo) const
{
    const Ocorrencia *ocorrencia = codigos().ocorrencia(tipo);
    return ocorrencia ? QString::number(ocorrencia->codigo).rightJustified(2, u'0') : QString();
}

TBrTipoOcorrencia TBrBancoClass::CodOcorrenciaToTipo(int codigo) const { return codigos().ocorrencia(codigo); }

QString TBrBancoClass::CodMotivoRejeicaoToDescricao(TBrTipoOcorrencia tipo, int codigo) const
{
    return codigos().motivo(tipo, QString::number(codigo));
}

QString TBrBancoClass::CodMotivoRejeicaoToDescricao(TBrTipoOcorrencia tipo, QStringView codigo) const
{
    return codigos().motivo(tipo, codigo.trimmed());
}

QString TBrBancoClass::TipoOcorrenciaToCodRemessa(TBrTipoOcorrencia tipo) const
{
    return codigos().codigoDoMovimento(tipo).toString();
}

TBrTipoOcorrencia TBrBancoClass::CodOcorrenciaToTipoRemessa(int codigo) const { return codigos().movimento(codigo); }

// ---- Files --------------------------------------------------------------------------------------------------------

const LeiauteRemessa *TBrBancoClass::leiauteRemessa() const
{
    return BrBoleto.LayoutRemessa == c240 ? remessa240 : remessa400;
}

bool TBrBancoClass::remessaExiste(const QString &nome) const
{
    return QFileInfo::exists(Paths::real(BrBoleto.DirArqRemessa) + u'/' + nome);
}

QString TBrBancoClass::CalcularNomeArquivoRemessa() const
{
    const QString dia = Clock::today().toString(QStringLiteral("ddMM"));
    for (int contador = 1;; ++contador) {
        const QString nome = QStringLiteral("cb%1%2.rem").arg(dia).arg(contador, 2, 10, QChar(u'0'));
        if (!remessaExiste(nome)) return nome;
    }
}

void TBrBancoClass::ValidarDadosRetorno(const QString &agencia, const QString &conta, const QString &cnpjCpf,
                                        bool codigoCedente) const
{
    if (BrBoleto.LeCedenteRetorno) return;
    const TBrCedente &cedente = BrBoleto.Cedente;
    if (!cnpjCpf.isEmpty() && cnpjCpf != SoNumeros(cedente.CNPJCPF()))
        throw EBrBoletoException(
            QStringLiteral("CNPJ/CPF: %1 do arquivo não corresponde aos dados do cedente").arg(cnpjCpf));
    if (conta.isEmpty()) return;
    const QString nossa = SoNumeros(codigoCedente ? cedente.CodigoCedente : cedente.Conta());
    const bool daConta = (!codigoCedente && nossa.endsWith(conta)) // its field may be narrower than ours, or wider
                         || (SoDigitos(conta) && conta.toLongLong() == nossa.toLongLong());
    if (!daConta || agencia.toLongLong() != SoNumeros(cedente.Agencia()).toLongLong())
        throw EBrBoletoException(
            QStringLiteral("Agência %1 e conta %2 do arquivo não correspondem aos dados do cedente")
                .arg(agencia, conta));
}

// ---- The component's bank -------------------------------------------------------------------------------------------

TBrBanco::TBrBanco(TBrBoleto &boleto) : m_boleto(boleto), m_banco(criaBanco(cobNenhum, boleto)) {}
TBrBanco::~TBrBanco() = default;

void TBrBanco::setTipoCobranca(TBrTipoCobranca tipo)
{
    if (tipo == m_tipo) return;
    if (m_localPagamento == m_banco->DefineLocalPagamento()) m_localPagamento.clear();
    m_banco = criaBanco(tipo, m_boleto);
    m_tipo = tipo;
}

QString TBrBanco::LocalPagamento() const
{
    return m_localPagamento.isEmpty() ? m_banco->DefineLocalPagamento() : m_localPagamento;
}

} // namespace Boleto
