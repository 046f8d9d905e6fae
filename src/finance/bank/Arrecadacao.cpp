#include "finance/bank/Arrecadacao.h"

#include "app/DataModulo.h"
#include "app/Filial.h"
#include "base/rotinas.h"
#include "boleto/cooperativa.h"
#include "boleto/registro.h"
#include "finance/invoices/Comum.h"

using namespace Boleto;
using namespace Duplicatas;

namespace {

QString texto(const DataRow &linha, const char *coluna) { return linha[coluna].toString().trimmed(); }

void preencheSacado(TBrSacado &sacado, const DataSet &duplicata)
{
    sacado.CNPJCPF = SoNumeros(duplicata.string("CNPJ"));
    sacado.Pessoa = sacado.CNPJCPF.size() == 14 ? pJuridica : pFisica;
    sacado.NomeSacado = SemAcentos(duplicata.string("NOME_CLIENTE"));
    sacado.Logradouro = SemAcentos(duplicata.string("ENDERECO_COBRANCA"));
    sacado.Bairro = SemAcentos(duplicata.string("BAIRRO_COBRANCA"));
    sacado.Cidade = SemAcentos(duplicata.string("CIDADE_COBRANCA"));
    sacado.UF = duplicata.string("UF_COBRANCA");
    sacado.CEP = duplicata.string("CEP_COBRANCA");
}

// Some banks' numbers have fewer digits than ours come to have. Sicredi has eight series of them a year, of which it
// calls the first one 2.
void numera(TBrTitulo &titulo)
{
    const TBrBanco &banco = titulo.BrBoleto.Banco;
    const int largura = banco->CalcularTamMaximoNossoNumero(titulo.Carteira(), titulo.NumeroDocumento);
    qint64 numero = titulo.NumeroDocumento.toLongLong();
    constexpr int serie = 100000, series = 8;
    if (banco.TipoCobranca() == cobSicred && numero < series * serie) {
        titulo.setCodigoGeracao(QString::number(2 + numero / serie));
        numero %= serie;
    }
    const QString digitos = QString::number(numero);
    if (digitos.size() > largura)
        throw Recusa(QStringLiteral("A duplicata %1 não cabe na numeração deste convênio, que vai até %2.\r\n"
                                    "Peça ao banco um convênio com números maiores.")
                         .arg(titulo.NumeroDocumento, QString(largura, u'9')));
    titulo.setNossoNumero(digitos);
}

bool temEndereco(const DataSet &duplicata)
{
    return std::ranges::none_of(std::array{"ENDERECO_COBRANCA", "CIDADE_COBRANCA", "UF_COBRANCA", "CEP_COBRANCA"},
                                [&](const char *parte) { return duplicata.string(parte).trimmed().isEmpty(); });
}

// The bank knows a title by the invoice's number alone.
bool numeroEmUso(Chave duplicata, const QVariant &convenio)
{
    return !Dados->IB_Frelvano
                .value("select 1 from DUPLICATA where COD_DUPLICATA = :numero and COD_FILIAL <> :filial "
                       "and "
                           + sqlEmAberto + " and " + sqlEnviadaPeloCedente,
                       duplicata.valores({{"convenio", convenio}}))
                .isNull();
}

TBrTipoCobranca SelecionaBanco(qint64 numero)
{
    // How older agreements know three banks whose slips carry another number.
    static const QHash<qint64, TBrTipoCobranca> antigos{{6, cobBicBanco}, {16, cobBancoDaAmazonia}, {269, cobHSBC}};
    return antigos.value(numero, BancoFeito(numero));
}

} // namespace

TBrTipoCobranca CobrancaDoConvenio(const QString &padraoRemessa, qint64 banco)
{
    if (const TBrTipoCobranca propria = CobrancaCooperativa(padraoRemessa); propria != cobNenhum) return propria;
    return padraoRemessa == u"Bancoob 240" || padraoRemessa == u"Bancoob 400" ? cobBancoob : SelecionaBanco(banco);
}

DataRow LeConvenio(qint64 codigo)
{
    return Dados->IB_Frelvano.row("select * from CONVENIO_COBRANCA where COD_CONVENIO = :codigo", {{"codigo", codigo}});
}

void PreencheConta(TBrCedente &cedente, const DataRow &convenio)
{
    cedente.setAgencia(texto(convenio, "AGENCIA"));
    cedente.AgenciaDigito = texto(convenio, "AGENCIA_DV");
    cedente.setConta(texto(convenio, "CONTA"));
    cedente.ContaDigito = texto(convenio, "CONTA_DV");
    cedente.DigitoVerificadorAgenciaConta = texto(convenio, "AGENCIA_CONTA_DV");
    cedente.CodigoCedente = texto(convenio, "COD_CEDENTE");
    cedente.Convenio = texto(convenio, "NUMERO_CONVENIO");
    cedente.Modalidade = texto(convenio, "CARTEIRA_MODALIDADE");
    cedente.CodigoTransmissao = texto(convenio, "CODIGO_TRANSMISSAO");
    cedente.Operacao = texto(convenio, "OPERACAO");
}

TDados_Arrecadacao::TDados_Arrecadacao(const DataRow &convenio, const DataRow &filial)
    : m_convenio(convenio), m_duplicata(Dados->IB_Frelvano)
{
    const QString padrao = texto(convenio, "PADRAO_ARQUIVO_REMESSA");
    const TBrTipoCobranca cobranca = CobrancaDoConvenio(padrao, convenio["COD_BANCO"].toLongLong());
    if (cobranca == cobNenhum) throw Recusa("O sistema não emite boletos do banco " + texto(convenio, "COD_BANCO"));
    BrBoleto.Banco.setTipoCobranca(cobranca);
    BrBoleto.LayoutRemessa = padrao.contains("240") ? c240 : c400;
    BrBoleto.Banco.setLocalPagamento(texto(convenio, "LOCAL_PAGAMENTO"));
    if (!Cooperativa()) {
        if (const int versao = convenio["VERSAO_ARQUIVO"].toInt()) BrBoleto.Banco->LayoutVersaoArquivo = versao;
        if (const int versao = convenio["VERSAO_LOTE"].toInt()) BrBoleto.Banco->LayoutVersaoLote = versao;
    }
    PreencheCedente(filial);
    m_duplicata.select("select * from DUPLICATA where " + daChave + " with lock")
        .key("COD_DUPLICATA")
        .key("COD_FILIAL");
}

bool TDados_Arrecadacao::Cooperativa() const
{
    return CobrancaCooperativa(texto(m_convenio, "PADRAO_ARQUIVO_REMESSA")) != cobNenhum;
}

void TDados_Arrecadacao::PreencheCedente(const DataRow &filial)
{
    TBrCedente &cedente = BrBoleto.Cedente;
    PreencheConta(cedente, m_convenio);
    const QString carteira = texto(m_convenio, "TIPO_CARTEIRA");
    cedente.CaracTitulo = carteira == u"S" ? tcSimples : carteira == u"D" ? tcDescontada : tcCaucionada;
    cedente.TipoCarteira = tctRegistrada;
    cedente.IdentDistribuicao = tbBancoDistribui;

    cedente.setCNPJCPF(texto(filial, "CNPJ"));
    cedente.Nome = SemAcentos(texto(filial, "RAZAO_SOCIAL"));
    cedente.Logradouro = SemAcentos(texto(filial, "LOGRADOURO"));
    cedente.NumeroRes = SemAcentos(texto(filial, "NUMERO"));
    cedente.Complemento = SemAcentos(texto(filial, "COMPLEMENTO"));
    cedente.Bairro = SemAcentos(texto(filial, "BAIRRO"));
    cedente.Cidade = SemAcentos(texto(filial, "CIDADE"));
    cedente.UF = texto(filial, "UF");
    cedente.CEP = texto(filial, "CEP");
    cedente.Telefone = texto(filial, "TELEFONE1");
}

void TDados_Arrecadacao::PreencheEncargos(TBrTitulo &titulo) const
{
    const QDate vencida = titulo.Vencimento().addDays(1);
    titulo.ValorMoraJuros = m_convenio["JUROS_VALOR"].value<Money>();
    const bool porMes = BrBoleto.Banco->jurosAoMes400 && BrBoleto.LayoutRemessa == c400;
    if (porMes && titulo.ValorDocumento() > 0) {
        // The agreement has money for each day, this file a rate for the month. Of a small title it may be more than
        // the file holds.
        constexpr int porCentoAoMes = 30 * 100;
        constexpr Money maximo = Money::fromParts(99'9999);
        titulo.ValorMoraJuros =
            std::min(maximo, Money::proportion(titulo.ValorMoraJuros, porCentoAoMes, titulo.ValorDocumento()));
        titulo.CodigoMoraJuros = cjTaxaMensal;
    }
    titulo.DataMoraJuros = vencida;
    titulo.PercentualMulta = m_convenio["MULTA_VALOR"].value<Money>();
    titulo.CodigoMulta = titulo.PercentualMulta > 0 ? cmPercentual : cmIsento;
    if (titulo.PercentualMulta > 0) titulo.DataMulta = vencida;
    if (!Cooperativa()) return; // the others' files have no discount: a date for it would want an amount
    titulo.ValorDesconto = m_convenio["DESCONTO_VALOR"].value<Money>();
    titulo.DataDesconto = titulo.Vencimento();
}

DadosDoBoleto TDados_Arrecadacao::CriaTitulo(const DataSet &duplicata)
{
    TBrTitulo &titulo = BrBoleto.CriarTituloNaLista();
    titulo.NumeroDocumento = duplicata.string("COD_DUPLICATA");
    if (Cooperativa()) titulo.SeuNumero = duplicata.string("SEU_NUMERO");
    titulo.EspecieDoc = BrBoleto.Banco->EspecieDeServico;
    titulo.DataDocumento = duplicata.date("DATA_EMISSAO");
    titulo.setVencimento(duplicata.date("DATA_VENCIMENTO"));
    titulo.setCarteira(texto(m_convenio, "CARTEIRA"));
    numera(titulo);
    titulo.setValorDocumento(ValorAPagar(duplicata));
    titulo.LocalPagamento = SemAcentos(titulo.LocalPagamento);
    preencheSacado(titulo.Sacado, duplicata);
    PreencheEncargos(titulo);
    titulo.Instrucao1 = BrBoleto.LayoutRemessa == c240 ? BrBoleto.Banco->SemInstrucao240
                        : titulo.PercentualMulta > 0   ? BrBoleto.Banco->InstrucaoDaMulta400
                                                       : QStringLiteral("00");
    titulo.Instrucao2 = titulo.Instrucao1.isEmpty() ? "" : "00";

    if (BrBoleto.Banco->BancoNumera(titulo)) return {};
    const QString barras = BrBoleto.Banco->MontarCodigoBarras(titulo);
    return {BrBoleto.Banco->MontarCampoNossoNumero(titulo), barras};
}

void TDados_Arrecadacao::Envia(Chave duplicata, bool jaEnviada)
{
    const auto recusa = [duplicata](const char *porque) {
        throw Recusa(QStringLiteral("A duplicata %1 %2").arg(duplicata.numero).arg(porque));
    };
    Abre(m_duplicata, duplicata);
    if (!m_duplicata.hasRow()) recusa("não foi localizada");
    if (m_duplicata.flag("ENVIADA_PARA_BANCO") && !jaEnviada) recusa("já foi enviada ao banco");
    if (ValorAPagar(m_duplicata) <= 0) recusa("não tem valor a pagar");
    if (m_duplicata.isNull("DATA_VENCIMENTO")) recusa("não tem vencimento");
    if (m_duplicata.date("DATA_VENCIMENTO") < m_duplicata.date("DATA_EMISSAO"))
        recusa("vence antes de ser emitida, e o banco a recusaria");
    if (CompletaPagador(m_duplicata)) m_duplicata.refreshRow();
    if (const auto documento = SoNumeros(m_duplicata.string("CNPJ")).size(); documento != 11 && documento != 14)
        recusa("tem um pagador sem CNPJ/CPF");
    if (!temEndereco(m_duplicata)) recusa("tem um pagador sem endereço de cobrança completo. Complete o cadastro dele");
    if (numeroEmUso(duplicata, m_convenio["COD_CONVENIO"])) recusa("tem o número de um título de outra filial");
    DadosDoBoleto boleto = CriaTitulo(m_duplicata);
    if (!Cooperativa()) boleto.nossoNumero = SoNumeros(boleto.nossoNumero);
    if (!MarcaEnviada(duplicata, m_convenio, boleto)) recusa("não está mais em aberto");
}

void TDados_Arrecadacao::Gerar_Boleto_Bancario(Chave duplicata)
{
    const QVariant convenio =
        Dados->IB_Frelvano.value("select COD_CONVENIO_COBRANCA from DUPLICATA where " + daChave, duplicata.valores());
    if (convenio.isNull()) throw Recusa(QStringLiteral("A duplicata %1 não tem convênio").arg(duplicata.numero));
    TransactionGuard boleto(Dados->IB_Frelvano);
    TDados_Arrecadacao arrecadacao(LeConvenio(convenio.toLongLong()), LeFilial(duplicata.filial));
    arrecadacao.Envia(duplicata, true);
    if (const TBrBoleto &boletos = arrecadacao.BrBoleto; boletos.Banco->BancoNumera(boletos.ListadeBoletos.front()))
        throw Recusa(QStringLiteral("O boleto da duplicata %1 é emitido pelo banco").arg(duplicata.numero));
    boleto.commit();
}
