#include "finance/invoices/impressao/Formularios.h"

#include "app/Contador.h"
#include "app/Filial.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "base/settings.h"
#include "boleto/codigobarras.h"
#include "finance/bank/Arrecadacao.h"
#include "finance/invoices/Comum.h"

namespace Duplicatas {

namespace {

const QStringList doEmitente{"Emitente",         "EmitenteCnpj",    "EmitenteInscricao",
                             "EmitenteEndereco", "EmitenteContato", "EmitenteTelefones"};

QVariantMap comoImpresso(const DataRow &emitente)
{
    const auto texto = [&emitente](const char *coluna) { return emitente[coluna].toString(); };
    const QString cep = texto("CEP").isEmpty() ? QString() : " CEP: " + FormataCep(texto("CEP"));
    return {{"Emitente", texto("RAZAO_SOCIAL")},
            {"EmitenteCnpj", FormataCpfCnpj(texto("CNPJ"))},
            {"EmitenteInscricao", texto("INSCRICAO")},
            {"EmitenteEndereco", JuntaTextos({texto("LOGRADOURO"), texto("NUMERO"), texto("BAIRRO")}, " - ") + cep},
            {"EmitenteContato", JuntaTextos({texto("CIDADE"), texto("UF"), texto("EMAIL")}, " - ")},
            {"EmitenteTelefones",
             JuntaTextos({FormataTelefone(texto("TELEFONE1")), FormataTelefone(texto("TELEFONE2"))}, " / ")}};
}

// How the bank writes its own number and the title's, and what it wants said. Only when the agreement still gives the
// title that was registered: the slip is that one, whatever was changed since.
QVariantMap comoOBancoEscreve(const DataRow &convenio, const DataRow &filial, const DataSet &duplicata)
{
    try {
        TDados_Arrecadacao arrecadacao(convenio, filial);
        const DadosDoBoleto boleto = arrecadacao.CriaTitulo(duplicata);
        const auto semVencimentoEValor = [](const QString &barras) { return barras.left(3) + barras.mid(19); };
        if (semVencimentoEValor(boleto.codigoBarras) != semVencimentoEValor(SoNumeros(duplicata.string("COD_BARRA"))))
            return {};
        const Boleto::TBrBanco &banco = arrecadacao.BrBoleto.Banco;
        const Boleto::TBrTitulo &titulo = arrecadacao.BrBoleto.ListadeBoletos.front();
        const QString digito = banco->Digito == 10 ? QStringLiteral("X") : QString::number(banco->Digito);
        return {{"NumBanco", boleto.codigoBarras.left(3) + u'-' + digito},
                {"NossoNumero", boleto.nossoNumero.trimmed()},
                {"AgenciaConta", banco->MontarCampoCodigoCedente(titulo)},
                {"Carteira", banco->MontarCampoCarteira(titulo)},
                {"LocalPagamento", banco.LocalPagamento()},
                {"Orientacoes", banco->OrientacoesBanco.join(u'\n')}};
    } catch (const Boleto::EBrBoletoException &) {
        return {};
    } catch (const Recusa &) {
        return {};
    }
}

// What many invoices share is asked for with the first of them.
template <class Chave, class Leitura>
DataRow umaVez(QHash<Chave, DataRow> &lidos, const Chave &chave, const Leitura &le)
{
    const auto lido = lidos.constFind(chave);
    return lido != lidos.cend() ? *lido : *lidos.insert(chave, le());
}

bool naAreaLocal(const DataRow &protocolo)
{
    const int cep = SoNumeros(protocolo["CEP_COBRANCA"].toString()).toInt();
    const auto limite = [](const char *nome) { return SoNumeros(Settings::text(nome)).toInt(); };
    const auto simples = [](const QString &cidade) { return TiraAcentos(cidade).trimmed().toUpper(); };
    const QString cidade = simples(Settings::text("protocolo.cidade", Dados->qrFilial.string("CIDADE")));
    return (cep && cep >= limite("protocolo.cep_inicio") && cep <= limite("protocolo.cep_fim"))
           || (!cidade.isEmpty() && simples(protocolo["CIDADE_COBRANCA"].toString()) == cidade);
}

} // namespace

void AbreIntervalo(Query &duplicatas, qint64 inicio, qint64 fim, const QVariant &filial)
{
    duplicatas.close();
    duplicatas
        .select("select DUPLICATA.*, C.EMAIL, T.TIPO as FORMA_FATURAMENTO, B.DESCRICAO as NOME_BANCO, " + sqlValorAPagar
                + " as A_PAGAR from DUPLICATA left join CLIENTE C on C.COD_CLIENTE = DUPLICATA.COD_CLIENTE "
                  "left join TIPO_COBRANCA_FATURAMENTO T "
                  "on T.COD_TIPO_COBRANCA_FATURAMENTO = DUPLICATA.COD_TIPO_COBRANCA_FATURAMENTO "
                  "left join CONVENIO_COBRANCA V on V.COD_CONVENIO = DUPLICATA.COD_CONVENIO_COBRANCA "
                  "left join BANCO B on B.COD_BANCO = V.COD_BANCO "
                  "order by DUPLICATA.COD_DUPLICATA, DUPLICATA.NOME_CLIENTE, DUPLICATA.CNPJ")
        .where("DUPLICATA.COD_DUPLICATA between cast(:inicio as bigint) and cast(:fim as bigint)",
               {{"inicio", inicio}, {"fim", fim}})
        .filter(filial.isNull() ? "" : "DUPLICATA.COD_FILIAL + 0 = :filial", {{"filial", filial}})
        .key("COD_DUPLICATA")
        .key("COD_FILIAL")
        .open();
}

// ---- The forms ------------------------------------------------------------------------------------------------------

Formularios::Formularios(const DataSet &duplicatas) : m_duplicata(duplicatas), qrItens(Dados->IB_Frelvano)
{
    using Tipo = Column::Type;
    std::vector<Column> colunas = duplicatas.columns();
    for (const char *nome : {"Barras", "Linha", "NumBanco", "NossoNumero", "AgenciaConta", "Carteira", "LocalPagamento",
                             "Instrucao", "Orientacoes", "Logo", "Extenso"})
        colunas.push_back({nome});
    for (const QString &nome : doEmitente) colunas.push_back({nome});
    colunas.insert(colunas.end(), {{"Ordem", Tipo::Integer},
                                   {"Emitidos", Tipo::Integer},
                                   {"Recebidos", Tipo::Integer},
                                   {"Outros", Tipo::Integer},
                                   {"ValorBoleto", Tipo::Money},
                                   {"VencimentoBoleto", Tipo::Date}});
    cdsDuplicata.define(colunas);
    cdsCTRC.define({{"DaOrdem", Tipo::Integer},
                    {"Item", Tipo::Integer},
                    {"CTRC"},
                    {"VALOR", Tipo::Money},
                    {"DATA_EMISSAO", Tipo::Date},
                    {"ORIGEM_DESTINO"},
                    {"CIF_FOB"}});
    qrItens.select("select C.CODIGO, C.COD_FILIAL, C.CIF_FOB, C.VALOR_TOTAL, C.DATA_EMISSAO, C.COD_CLIENTE_ORIGEM, "
                   "C.COD_CLIENTE_DESTINO, O.RAZAOSOCIAL as REMETENTE, D.RAZAOSOCIAL as DESTINATARIO "
                   "from DUPLICATA_ITENS I "
                   "left join CTRC C on C.CODIGO = I.COD_CTRC and C.COD_FILIAL = I.COD_FILIAL_CTRC "
                   "left join CLIENTE O on O.COD_CLIENTE = C.COD_CLIENTE_ORIGEM "
                   "left join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO "
                   "where I.COD_DUPLICATA = :numero and I.COD_FILIAL_DUPLICATA = :filial order by 2, 1");
}

void Formularios::Junta()
{
    m_chaves << Chave::de(m_duplicata);
    QVariantMap linha = m_duplicata.values();
    constexpr int cpf = 11;
    if (m_duplicata.string("CNPJ").size() < cpf) linha["CNPJ"] = {}; // he is abroad: the number is only ours
    linha["Ordem"] = m_chaves.size();
    const qint64 filial = m_chaves.last().filial;
    linha.insert(comoImpresso(umaVez(m_filiais, filial, [&] { return LeFilial(filial); })));
    linha.insert(Ficha());
    linha.insert(JuntaCtrcs());
    cdsDuplicata.append(linha);
}

void Formularios::Esvazia()
{
    m_chaves.clear();
    cdsDuplicata.clear();
    cdsCTRC.clear();
}

// Empty for an invoice that the bank doesn't have.
QVariantMap Formularios::Ficha()
{
    const auto titulo = NoBanco(m_duplicata);
    const QString nossoNumero = m_duplicata.string("NOSSO_NUMERO").trimmed();
    if (!titulo || nossoNumero.isEmpty()) return {};
    const QString barras = SoNumeros(m_duplicata.string("COD_BARRA"));

    const qint64 codigo = m_duplicata.integer("COD_CONVENIO_COBRANCA"), codigoFilial = m_chaves.last().filial;
    const DataRow convenio = umaVez(m_convenios, codigo, [&] { return LeConvenio(codigo); }),
                  filial = umaVez(m_filiais, codigoFilial, [&] { return LeFilial(codigoFilial); });
    const auto comDigito = [&convenio](const QString &numero) {
        return JuntaTextos({convenio[numero].toString(), convenio[numero + "_DV"].toString()}, "-");
    };
    QVariantMap ficha{
        {"Barras", barras},
        {"Linha", Boleto::MontarLinhaDigitavel(barras, QLatin1String("  "))},
        {"NumBanco", barras.left(3)},
        {"NossoNumero", nossoNumero},
        {"ValorBoleto", QVariant::fromValue(titulo->valor)},
        {"VencimentoBoleto", titulo->vencimento},
        {"AgenciaConta", comDigito("AGENCIA") + " / " + comDigito("CONTA")},
        {"Carteira", convenio["CARTEIRA"]},
        {"LocalPagamento", convenio["LOCAL_PAGAMENTO"]},
        {"Instrucao",
         JuntaTextos({convenio["INSTRUCAO"].toString(), m_duplicata.string("INSTRUCOES_COBRANCA")}, "\n")}};
    if (const QString logo = "logos_Bancos/" + barras.left(3) + ".bmp"; ArquivoExiste(logo)) ficha["Logo"] = logo;
    ficha.insert(comoOBancoEscreve(convenio, filial, m_duplicata));
    return ficha;
}

// Tells how many of them the customer sent, how many he received, and how many he only pays.
QVariantMap Formularios::JuntaCtrcs()
{
    const QString cliente = m_duplicata.string("COD_CLIENTE");
    int emitidos = 0, recebidos = 0, outros = 0;
    Abre(qrItens, m_chaves.last());
    if (qrItens.isEmpty())
        cdsCTRC.append({{"DaOrdem", m_chaves.size()},
                        {"Item", 1},
                        {"CTRC", "0"},
                        {"VALOR", m_duplicata.value("A_PAGAR")},
                        {"DATA_EMISSAO", m_duplicata.value("DATA_EMISSAO")}});
    for (bool mais = qrItens.first(); mais; mais = qrItens.next()) {
        const bool emitido = qrItens.string("COD_CLIENTE_ORIGEM") == cliente,
                   recebido = qrItens.string("COD_CLIENTE_DESTINO") == cliente;
        emitidos += emitido;
        recebidos += recebido;
        outros += !emitido && !recebido;
        const QString remetente = qrItens.string("REMETENTE"), destinatario = qrItens.string("DESTINATARIO");
        cdsCTRC.append({{"DaOrdem", m_chaves.size()},
                        {"Item", qrItens.row() + 1},
                        {"CTRC", qrItens.string("CODIGO") + u'-' + qrItens.string("COD_FILIAL")},
                        {"VALOR", qrItens.value("VALOR_TOTAL")},
                        {"DATA_EMISSAO", qrItens.value("DATA_EMISSAO")},
                        {"ORIGEM_DESTINO", emitido    ? destinatario
                                           : recebido ? remetente
                                                      : remetente + " / " + destinatario},
                        {"CIF_FOB", qrItens.value("CIF_FOB")}});
    }
    return {{"Emitidos", emitidos}, {"Recebidos", recebidos}, {"Outros", outros}};
}

Report Formularios::Relatorio(bool paraArquivo)
{
    Report relatorio("finance/invoices/duplicata");
    relatorio.data("Duplicatas", cdsDuplicata)
        .data("Ctrcs", cdsCTRC)
        .show("timbre", ArquivoExiste(imagemDoCabecalho))
        .set("ParaArquivo", paraArquivo);
    // The one without the slip is shown first, and isn't to be taken for the customer's.
    relatorio.name = (m_chaves.size() == 1 ? "Duplicata " + QString::number(m_chaves.first().numero) : "Duplicatas")
                     + (paraArquivo ? " (via para arquivo)" : "");
    return relatorio;
}

Report Formularios::Boletos() { return Relatorio(false); }

Report Formularios::ViaParaArquivo()
{
    for (bool mais = cdsDuplicata.first(); mais; mais = cdsDuplicata.next()) {
        cdsDuplicata.edit();
        cdsDuplicata.set("Extenso", ValorPorExtenso(cdsDuplicata.money("A_PAGAR")));
        cdsDuplicata.post();
    }
    return Relatorio(true);
}

void MarcaImpressas(const QList<Chave> &duplicatas)
{
    if (duplicatas.isEmpty()) return;
    const QDateTime agora = Clock::now();
    TransactionGuard todas(Dados->IB_Frelvano);
    EmLotes(duplicatas, "COD_DUPLICATA", "COD_FILIAL", [&agora](Sql estas) {
        estas.values.insert({{"dia", agora.date()}, {"hora", agora.time()}});
        Dados->script.execute("update DUPLICATA set DATA_IMPRESSAO = :dia, HORA_IMPRESSAO = :hora where " + estas.text,
                              estas.values);
    });
    todas.commit();
    SeLivre([&duplicatas] { // the same row has the counter, which a run of "Faturar" keeps
        Dados->script.execute("update PARAMETROS_FATURAMENTO set ULTIMA_DUPLICATA_IMPRESSA = :numero",
                              {{"numero", duplicatas.last().numero}});
    });
}

// ---- The protocols --------------------------------------------------------------------------------------------------

Protocolos::Protocolos(DataSet &duplicatas)
{
    constexpr int cabem = 5;
    QList<DataRow> protocolos;
    QHash<QString, QStringList> faturas; // by customer
    for (bool mais = duplicatas.first(); mais; mais = duplicatas.next()) {
        if (duplicatas.flag("CANCELADO")) continue;
        QStringList &dele = faturas[duplicatas.string("COD_CLIENTE")];
        dele << duplicatas.string("COD_DUPLICATA").rightJustified(6, u'0') + QString(8, u' ')
                    + DataParaTexto(duplicatas.date("DATA_VENCIMENTO"));
        if (dele.size() > 1) continue;
        if (const DataRow protocolo = duplicatas.values(); naAreaLocal(protocolo)) protocolos << protocolo;
    }

    std::vector<Column> colunas = duplicatas.columns();
    colunas.push_back({"Duplicatas"});
    for (const QString &nome : doEmitente) colunas.push_back({nome});
    cdsProtocolo.define(colunas);
    QHash<qint64, DataRow> filiais;
    for (QVariantMap &protocolo : protocolos) {
        const qint64 filial = protocolo["COD_FILIAL"].toLongLong();
        protocolo.insert(comoImpresso(umaVez(filiais, filial, [&] { return LeFilial(filial); })));
        protocolo["Duplicatas"] = faturas[protocolo["COD_CLIENTE"].toString()].mid(0, cabem).join(u'\n');
        cdsProtocolo.append(protocolo);
    }
}

Report Protocolos::Relatorio()
{
    Report relatorio("finance/invoices/protocolo");
    relatorio.data(cdsProtocolo);
    return relatorio;
}

} // namespace Duplicatas
