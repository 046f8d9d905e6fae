#include "finance/bank/Retorno.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "boleto/campos.h"
#include "finance/bank/Arrecadacao.h"

#include <QFileInfo>
#include <QRegularExpression>

using namespace Duplicatas;

namespace Retorno {

namespace {

using Tipo = Resultado::Tipo;

bool doBancoDoBrasil(const DataRow &convenio)
{
    return convenio["PADRAO_ARQUIVO_RETORNO"].toString() == padraoBancoDoBrasil;
}

// In some wallets the bank drops our nosso número and gives its own, which may well be another invoice's. Ours comes
// back as the document's number.
bool numeradoPeloBanco(const Boleto::TBrTitulo &titulo)
{
    return Boleto::CarteiraNumeradaPeloBanco(titulo)
           && titulo.NumeroDocumento.toLongLong() != titulo.NossoNumero().toLongLong();
}

// ---- One line -------------------------------------------------------------------------------------------------------

struct Desfecho
{
    Tipo tipo;
    QString comentario;
};

Chave chaveDe(const DataRow &duplicata)
{
    return {duplicata["COD_DUPLICATA"].toLongLong(), duplicata["COD_FILIAL"].toLongLong()};
}
QVariant dia(const Linha &linha) { return linha.ocorrencia.isValid() ? linha.ocorrencia : QVariant(); }

// The invoices that the title may be: what the bank never had it wasn't paid for. Branches may have the same number:
// then the seu número tells which is meant.
QList<DataRow> candidatas(const DataRow &convenio, const Linha &linha)
{
    static const QString enviadas =
        "select COD_DUPLICATA, COD_FILIAL, CNPJ, NOME_CLIENTE, DATA_PAGAMENTO, CANCELADO, DESCONTO, " + sqlValorAPagar
        + " - coalesce(OUTROS_DESCONTOS, 0) as A_PAGAR from DUPLICATA "
          "where COD_DUPLICATA = :numero and "
        + sqlEnviadaPeloCedente;
    const qint64 numero = linha.nossoNumero.toLongLong();
    if (numero != qint32(numero)) return {};
    const QList<DataRow> duplicatas =
        Dados->IB_Frelvano.rows(enviadas, {{"numero", numero}, {"convenio", convenio["COD_CONVENIO"]}});
    for (const DataRow &duplicata : duplicatas)
        if (SeuNumero(chaveDe(duplicata)) == QString::number(linha.seuNumero.toLongLong())) return {duplicata};
    return duplicatas;
}

Money aPagar(const DataRow &duplicata) { return duplicata["A_PAGAR"].value<Money>(); }

QVariantMap pagamento(const DataRow &duplicata, const Linha &linha)
{
    return {{"DATA_PAGAMENTO", linha.ocorrencia},
            {"VALOR_PAGO", QVariant::fromValue(linha.pago)},
            {"DESCONTO", QVariant::fromValue(duplicata["DESCONTO"].value<Money>() + linha.desconto)},
            {"MULTA", 0}, // the bank counts it among the interest
            {"JUROS", QVariant::fromValue(linha.juros)},
            {"VALOR_TARIFA", QVariant::fromValue(linha.tarifa)},
            {"COD_USUARIO_RECEBIMENTO", {}}, // an earlier receipt's, which was reversed
            {"COD_LOCAL_PAGAMENTO", doRetorno},
            {"COD_FORMA_PAGAMENTO", doRetorno}};
}

const QString cancelada = QStringLiteral(" Duplicata cancelada");
bool estaCancelada(const DataRow &duplicata) { return duplicata["CANCELADO"].toString() == u"T"; }

Desfecho BaixaTitulo(const DataRow &duplicata, const Linha &linha)
{
    if (!duplicata["DATA_PAGAMENTO"].isNull()) return {Tipo::Erro, " Liquidada anteriormente"};
    if (estaCancelada(duplicata)) return {Tipo::Erro, cancelada};
    if (linha.codigo != u"05" && linha.codigo != u"06") return {Tipo::Erro, linha.codigo + " - " + linha.evento};
    if (!linha.ocorrencia.isValid()) return {Tipo::Erro, " Liquidação sem data de pagamento"};

    static const QString falha = "Falha ao gravar os dados da baixa no banco de dados: ";
    const auto ocupada = [&duplicata] {
        return Recusa(falha + "a duplicata " + duplicata["COD_DUPLICATA"].toString() + " está em uso");
    };
    try {
        if (!Baixa(chaveDe(duplicata), aPagar(duplicata), pagamento(duplicata, linha))) throw ocupada();
    } catch (const DatabaseError &erro) {
        // What passes by itself keeps the whole file for the next run.
        if (erro.isLocked()) throw ocupada();
        if (erro.isConnectionLost()) throw;
        return {Tipo::Erro, falha + erro.message()};
    }
    return {Tipo::Baixa, aPagar(duplicata) - linha.desconto > linha.pago ? " Valor pago menor que o valor a pagar"
                                                                         : "Liquidação realizada com sucesso"};
}

Desfecho MovimentacaoBancaria(const DataRow &duplicata, const Linha &linha)
{
    if (estaCancelada(duplicata)) return {Tipo::Erro, cancelada};
    return {Tipo::Movimentacao, linha.evento};
}

Resultado aplica(const DataRow &convenio, const Linha &linha)
{
    if (linha.numeroDoBanco) return {Tipo::Erro, " Numerada pelo banco, veja o Seu Nº: " + linha.evento, linha};
    const QList<DataRow> duplicatas = candidatas(convenio, linha);
    if (duplicatas.size() != 1) {
        const QString motivo = duplicatas.isEmpty() ? " Não encontrada no sistema" : " Existe em mais de uma filial";
        return {Tipo::Erro, motivo + ". Movimentação: " + linha.codigo + " - " + linha.evento, linha};
    }
    const DataRow &duplicata = duplicatas.first();
    const bool soAvisa = doBancoDoBrasil(convenio) && linha.codigo != u"06";
    const Desfecho feito = soAvisa ? MovimentacaoBancaria(duplicata, linha) : BaixaTitulo(duplicata, linha);
    return {.tipo = feito.tipo,
            .comentario = feito.comentario,
            .linha = linha,
            .duplicata = chaveDe(duplicata),
            .cnpj = duplicata["CNPJ"].toString(),
            .cliente = duplicata["NOME_CLIENTE"].toString(),
            .aPagar = aPagar(duplicata)};
}

// ---- Custody --------------------------------------------------------------------------------------------------------

qint64 proximoDaFilial(const QString &tabela, const QString &coluna)
{
    const QVariant filial = Dados->qrFilial.value("COD_FILIAL");
    return ProximoCodigo(tabela, coluna, "where COD_FILIAL = :filial", {{"filial", filial}});
}

qint64 insereComCodigoLivre(const QString &sql, qint64 codigo, QVariantMap valores)
{
    return ComCodigoLivre(codigo, [&](qint64 livre) {
        valores["codigo"] = livre;
        Dados->script.execute(sql, valores);
    });
}

qint64 Movimento(const DataRow &convenio, const QString &evento)
{
    return insereComCodigoLivre(
        "insert into DUPLICATA_MOVIMENTACAO (COD_DUPLICATA_MOVIMENTACAO, COD_FILIAL, COD_USUARIO_CAD, "
        "COD_TIPO_MOVIMENTACAO_DUPLICATA, DATA_CAD, HORA_CAD, OBS, PESSOA_RESPONSAVEL) "
        "values (:codigo, :filial, :usuario, :tipo, :dia, :hora, :evento, :convenio)",
        proximoDaFilial("DUPLICATA_MOVIMENTACAO", "COD_DUPLICATA_MOVIMENTACAO"),
        {{"filial", Dados->qrFilial.value("COD_FILIAL")},
         {"usuario", Dados->qrUsuario.value("COD_USUARIO")},
         {"tipo", doRetorno},
         {"dia", Clock::today()},
         {"hora", Clock::now().time()},
         {"evento", evento},
         {"convenio", convenio["COD_CONVENIO"].toString() + u'-' + convenio["DESCRICAO"].toString()}});
}

// In the order of the summary, a movement for each run of one event.
void GravaMovimentacaoBancaria(const DataRow &convenio, const QString &arquivo, QList<Resultado> resumo)
{
    resumo.removeIf([](const Resultado &resultado) { return resultado.tipo == Tipo::Erro; });
    const auto ordem = [](const Resultado &r) { return std::tie(r.comentario, r.linha.ocorrencia, r.cliente); };
    std::ranges::stable_sort(resumo, {}, ordem);

    qint64 item = proximoDaFilial("DUPLICATA_MOVIMENTACAO_ITEM", "COD_MOVIMENTACAO_ITEM") - 1;
    QVariantMap valores{{"daFilial", Dados->qrFilial.value("COD_FILIAL")},
                        {"usuario", Dados->qrUsuario.value("COD_USUARIO")},
                        {"obs", "ARQUIVO RETORNO " + QFileInfo(arquivo).fileName()}};
    std::optional<QString> evento;
    for (const Resultado &resultado : resumo) {
        if (evento != resultado.linha.evento) valores["movimento"] = Movimento(convenio, resultado.linha.evento);
        evento = resultado.linha.evento;
        valores["dia"] = dia(resultado.linha);
        item = insereComCodigoLivre(
            "insert into DUPLICATA_MOVIMENTACAO_ITEM (COD_MOVIMENTACAO_ITEM, COD_FILIAL, COD_DUPLICATA_MOVIMENTACAO, "
            "COD_DUPLICATA, COD_FILIAL_DUPLICATA, COD_USUARIO, DATA_CAD, BLOQUEADO, OBS) "
            "values (:codigo, :daFilial, :movimento, :numero, :filial, :usuario, :dia, 'T', :obs)",
            item + 1, resultado.duplicata->valores(valores));
    }
}

} // namespace

// ---- One file -------------------------------------------------------------------------------------------------------

QList<Linha> Le(const DataRow &convenio, const QString &arquivo)
{
    Boleto::TBrBoleto boleto;
    boleto.Banco.setTipoCobranca(doBancoDoBrasil(convenio) ? Boleto::cobBancoDoBrasil : Boleto::cobCooperativaSicoob);
    PreencheConta(boleto.Cedente, convenio);
    QFile retorno(arquivo);
    if (!retorno.open(QIODevice::ReadOnly)) throw Recusa(retorno.errorString());
    boleto.LerRetorno(retorno.readAll());
    if (boleto.LayoutRemessa != Boleto::c400) throw Recusa("Não é um arquivo de retorno CNAB 400");

    QList<Linha> linhas;
    for (const Boleto::TBrTitulo &titulo : boleto.ListadeBoletos) {
        const bool doBanco = doBancoDoBrasil(convenio) && numeradoPeloBanco(titulo);
        const QString seuNumero = doBanco ? QString() : titulo.SeuNumero.trimmed();
        linhas << Linha{.nossoNumero = titulo.NossoNumero(),
                        .seuNumero = seuNumero.isEmpty() ? titulo.NumeroDocumento.trimmed() : seuNumero,
                        .codigo = titulo.OcorrenciaOriginal.CodigoBanco,
                        .evento = titulo.OcorrenciaOriginal.Descricao(),
                        .motivos = titulo.DescricaoMotivoRejeicaoComando.filter(QRegularExpression("\\S")).join("; "),
                        .vencimento = titulo.Vencimento(),
                        .ocorrencia = titulo.DataOcorrencia,
                        .credito = titulo.DataCredito,
                        .valor = titulo.ValorDocumento(),
                        .pago = titulo.ValorRecebido,
                        .juros = titulo.ValorMoraJuros,
                        .desconto = titulo.ValorDesconto,
                        .tarifa = titulo.ValorDespesaCobranca,
                        .numeroDoBanco = doBanco};
    }
    // That bank's records depend on the length of the agreement's number: none may mean that ours is wrong.
    if (linhas.isEmpty() && doBancoDoBrasil(convenio)) throw Recusa("O arquivo não tem títulos deste convênio");
    return linhas;
}

std::optional<QList<Resultado>> Processa(const DataRow &convenio, const QString &arquivo, const QList<Linha> &linhas,
                                         const std::function<bool()> &passo)
{
    TransactionGuard tudo(Dados->IB_Frelvano);
    QList<Resultado> resultados;
    for (const Linha &linha : linhas) {
        if (passo && !passo()) return {};
        resultados << aplica(convenio, linha);
    }
    GravaMovimentacaoBancaria(convenio, arquivo, resultados);
    tudo.commit();
    return resultados;
}

bool MarcaProcessado(const QString &arquivo)
{
    const QString nome = TiraExtensao(arquivo) + " Processado em " + Clock::today().toString(u"dd-MM-yyyy");
    return QFile::rename(arquivo, NomeLivre(nome, ".prc"));
}

QString NomeLivre(const QString &nome, const QString &extensao)
{
    QString livre = nome + extensao;
    for (int vez = 2; QFile::exists(livre); ++vez) livre = nome + QStringLiteral(" (%1)").arg(vez) + extensao;
    return livre;
}

} // namespace Retorno
