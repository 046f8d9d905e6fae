#include "finance/bank/Arrecadacao.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"
#include "boleto/codigobarras.h"
#include "boleto/cooperativa.h"
#include "finance/invoices/Comum.h"

using namespace Boleto;
using namespace Duplicatas;

namespace {

QString texto(const QVariantMap &linha, const char *coluna) { return linha[coluna].toString().trimmed(); }

void preencheSacado(TBrSacado &sacado, const DataSet &duplicata)
{
    sacado.CNPJCPF = duplicata.string("CNPJ");
    sacado.Pessoa = sacado.CNPJCPF.size() == 14 ? pJuridica : pFisica;
    sacado.NomeSacado = TiraAcentos(duplicata.string("NOME_CLIENTE"));
    sacado.Logradouro = TiraAcentos(duplicata.string("ENDERECO_COBRANCA"));
    sacado.Bairro = TiraAcentos(duplicata.string("BAIRRO_COBRANCA"));
    sacado.Cidade = TiraAcentos(duplicata.string("CIDADE_COBRANCA"));
    sacado.UF = duplicata.string("UF_COBRANCA");
    sacado.CEP = duplicata.string("CEP_COBRANCA");
}

// Some banks' CNAB 240 has other codes in that place, and refuses or prints the usual one.
QString semInstrucao(const TBrBoleto &boleto)
{
    static const QList<TBrTipoCobranca> outros{cobSantander, cobBanrisul, cobBancoABCBrasil, cobCrediSIS};
    return boleto.LayoutRemessa == c240 && outros.contains(boleto.Banco.TipoCobranca()) ? "" : "00";
}

// The bank knows a title by the invoice's number alone.
bool numeroEmUso(Chave duplicata, const QVariant &convenio)
{
    return !Dados->IB_Frelvano
                .value("select 1 from DUPLICATA where COD_DUPLICATA = :numero and COD_FILIAL <> :filial "
                       "and DATA_PAGAMENTO is null and CANCELADO is distinct from 'T' and " + sqlEnviadaPeloCedente,
                       duplicata.valores({{"convenio", convenio}}))
                .isNull();
}

} // namespace

TBrTipoCobranca SelecionaBanco(qint64 numero)
{
    // 6, 16 and 269 are how agreements know three banks whose slips carry another number.
    static const QHash<qint64, TBrTipoCobranca> bancos{
        {1, cobBancoDoBrasil},    {4, cobBancoDoNordeste},  {6, cobBicBanco},         {16, cobBancoDaAmazonia},
        {21, cobBanestes},        {33, cobSantander},       {41, cobBanrisul},        {47, cobBanese},
        {70, cobBRB},             {84, cobUniprimeNortePR}, {85, cobBancoCECRED},     {91, cobUnicredRS},
        {97, cobCrediSIS},        {99, cobUniprime},        {104, cobCaixaEconomica}, {136, cobUnicredES},
        {237, cobBradesco},       {246, cobBancoABCBrasil}, {269, cobHSBC},           {341, cobItau},
        {389, cobBancoMercantil}, {422, cobBancoSafra},     {643, cobBancoPine},      {707, cobDaycoval},
        {745, cobCitiBank},       {748, cobSicred},         {756, cobBancoob}};
    return bancos.value(numero, cobNenhum);
}

TBrTipoCobranca CobrancaDoConvenio(const QString &padraoRemessa, qint64 banco)
{
    if (const TBrTipoCobranca propria = CobrancaCooperativa(padraoRemessa); propria != cobNenhum) return propria;
    return padraoRemessa == u"Bancoob 240" || padraoRemessa == u"Bancoob 400" ? cobBancoob : SelecionaBanco(banco);
}

QVariantMap LeConvenio(qint64 codigo)
{
    return Dados->IB_Frelvano.row("select * from CONVENIO_COBRANCA where COD_CONVENIO = :codigo", {{"codigo", codigo}});
}

void PreencheConta(TBrCedente &cedente, const QVariantMap &convenio)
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

TDados_Arrecadacao::TDados_Arrecadacao(const QVariantMap &convenio)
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
    PreencheCedente();
    m_duplicata.select("select * from DUPLICATA where " + daChave).key("COD_DUPLICATA").key("COD_FILIAL");
}

bool TDados_Arrecadacao::Cooperativa() const
{
    return CobrancaCooperativa(texto(m_convenio, "PADRAO_ARQUIVO_REMESSA")) != cobNenhum;
}

void TDados_Arrecadacao::PreencheCedente()
{
    TBrCedente &cedente = BrBoleto.Cedente;
    PreencheConta(cedente, m_convenio);
    const QString carteira = texto(m_convenio, "TIPO_CARTEIRA");
    cedente.CaracTitulo = carteira == u"S" ? tcSimples : carteira == u"D" ? tcDescontada : tcCaucionada;
    cedente.TipoCarteira = tctRegistrada;
    cedente.IdentDistribuicao = tbBancoDistribui;

    const DataSet &filial = Dados->qrFilial;
    cedente.setCNPJCPF(filial.string("CNPJ"));
    cedente.Nome = TiraAcentos(filial.string("RAZAO_SOCIAL"));
    cedente.Logradouro = TiraAcentos(filial.string("LOGRADOURO"));
    cedente.NumeroRes = TiraAcentos(filial.string("NUMERO"));
    cedente.Complemento = TiraAcentos(filial.string("COMPLEMENTO"));
    cedente.Bairro = TiraAcentos(filial.string("BAIRRO"));
    cedente.Cidade = TiraAcentos(filial.string("CIDADE"));
    cedente.UF = filial.string("UF");
    cedente.CEP = filial.string("CEP");
    cedente.Telefone = filial.string("TELEFONE1");
}

void TDados_Arrecadacao::PreencheEncargos(TBrTitulo &titulo) const
{
    const QDate vencida = titulo.Vencimento().addDays(1);
    titulo.ValorMoraJuros = m_convenio["JUROS_VALOR"].value<Money>();
    titulo.DataMoraJuros = vencida;
    titulo.PercentualMulta = m_convenio["MULTA_VALOR"].value<Money>();
    titulo.CodigoMulta = titulo.PercentualMulta > 0 ? cmPercentual : cmIsento;
    if (titulo.PercentualMulta > 0) titulo.DataMulta = vencida;
    if (Cooperativa()) titulo.ValorDesconto = m_convenio["DESCONTO_VALOR"].value<Money>();
    titulo.DataDesconto = titulo.Vencimento();
}

DadosDoBoleto TDados_Arrecadacao::CriaTitulo(const DataSet &duplicata)
{
    TBrTitulo &titulo = BrBoleto.CriarTituloNaLista();
    titulo.NumeroDocumento = duplicata.string("COD_DUPLICATA");
    if (Cooperativa()) titulo.SeuNumero = SeuNumero(Chave::de(duplicata));
    titulo.EspecieDoc = "DS";
    titulo.DataDocumento = duplicata.date("DATA_EMISSAO");
    titulo.setVencimento(duplicata.date("DATA_VENCIMENTO"));
    titulo.setCarteira(texto(m_convenio, "CARTEIRA"));
    titulo.setNossoNumero(titulo.NumeroDocumento);
    titulo.setValorDocumento(ValorAPagar(duplicata));
    titulo.LocalPagamento = TiraAcentos(titulo.LocalPagamento);
    titulo.Instrucao1 = titulo.Instrucao2 = semInstrucao(BrBoleto);
    preencheSacado(titulo.Sacado, duplicata);
    PreencheEncargos(titulo);

    const QString barras = BrBoleto.Banco->MontarCodigoBarras(titulo);
    return {BrBoleto.Banco->MontarCampoNossoNumero(titulo), barras, MontarLinhaDigitavel(barras)};
}

void TDados_Arrecadacao::Envia(Chave duplicata)
{
    const auto recusa = [duplicata](const char *porque) {
        throw Recusa(QStringLiteral("A duplicata %1 %2").arg(duplicata.numero).arg(porque));
    };
    Abre(m_duplicata, duplicata);
    if (!m_duplicata.hasRow() || !m_duplicata.lockRow()) recusa("não foi localizada");
    if (ValorAPagar(m_duplicata) <= 0) recusa("não tem valor a pagar");
    if (m_duplicata.isNull("DATA_VENCIMENTO")) recusa("não tem vencimento");
    if (numeroEmUso(duplicata, m_convenio["COD_CONVENIO"])) recusa("tem o número de um título de outra filial");
    DadosDoBoleto boleto = CriaTitulo(m_duplicata);
    if (!Cooperativa()) boleto.nossoNumero = SoNumeros(boleto.nossoNumero);
    if (!MarcaEnviada(duplicata, m_convenio["COD_CONVENIO"].toLongLong(), boleto)) recusa("não está mais em aberto");
}

void TDados_Arrecadacao::Gerar_Boleto_Bancario(Chave duplicata)
{
    const QVariant convenio
        = Dados->IB_Frelvano.value("select COD_CONVENIO_COBRANCA from DUPLICATA where " + daChave, duplicata.valores());
    if (convenio.isNull()) throw Recusa(QStringLiteral("A duplicata %1 não tem convênio").arg(duplicata.numero));
    TransactionGuard boleto(Dados->IB_Frelvano);
    TDados_Arrecadacao(LeConvenio(convenio.toLongLong())).Envia(duplicata);
    boleto.commit();
}
