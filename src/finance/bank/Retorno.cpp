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
    bool ocorrencia = true; // as in Resultado
};

bool marcada(const DataRow &duplicata, const char *coluna) { return duplicata[coluna].toString() == u"T"; }
bool estaPaga(const DataRow &duplicata) { return !duplicata["DATA_PAGAMENTO"].isNull(); }
Chave chaveDe(const DataRow &duplicata)
{
    return {duplicata["COD_DUPLICATA"].toLongLong(), duplicata["COD_FILIAL"].toLongLong()};
}
QVariant dia(const Linha &linha) { return linha.ocorrencia.isValid() ? linha.ocorrencia : QVariant(); }

// The custody tells whether an earlier file has brought the same news of an invoice, whatever the files were called.
const QString sqlJaProcessada = QStringLiteral(
    "exists (select 1 from DUPLICATA_MOVIMENTACAO_ITEM I left join DUPLICATA_MOVIMENTACAO M "
    "on M.COD_DUPLICATA_MOVIMENTACAO = I.COD_DUPLICATA_MOVIMENTACAO and M.COD_FILIAL = I.COD_FILIAL "
    "where I.COD_DUPLICATA = DUPLICATA.COD_DUPLICATA and I.COD_FILIAL_DUPLICATA = DUPLICATA.COD_FILIAL "
    "and I.DATA_CAD is not distinct from :dia and M.OBS = cast(:evento as varchar(200)))");

// Branch by branch, and mostly there is one: for each line of a file a Query would take several times as long.
QList<DataRow> comNumero(const DataRow &convenio, const Linha &linha)
{
    static const QString seguinte
        = "select first 1 COD_DUPLICATA, COD_FILIAL, CNPJ, NOME_CLIENTE, DATA_PAGAMENTO, CANCELADO, DESCONTO, "
          "OUTROS_DESCONTOS, coalesce(MULTA, 0) + coalesce(JUROS, 0) as JUROS, "
          "coalesce(MULTA, 0) + coalesce(JUROS, 0) + coalesce(OUTROS_ACESCIMOS, 0) as ACRESCIMOS, "
          + sqlValorAPagar + " as DO_TITULO, "
          "iif(ENVIADA_PARA_BANCO = 'T', COD_CONVENIO_COBRANCA, null) as ENVIADA_POR, "
          "iif(" + sqlEnviadaPeloCedente + ", 'T', 'F') as ENVIADA, "
          "iif(" + sqlJaProcessada + ", 'T', 'F') as JA_PROCESSADA, "
          "(select count(*) from DUPLICATA D where D.COD_DUPLICATA = DUPLICATA.COD_DUPLICATA) as FILIAIS "
          "from DUPLICATA where COD_DUPLICATA = :numero and COD_FILIAL + 0 > :filial "
          "order by COD_DUPLICATA, COD_FILIAL";
    const qint64 numero = linha.nossoNumero.toLongLong();
    const QVariantMap valores{{"convenio", convenio["COD_CONVENIO"]}, {"dia", dia(linha)}, {"evento", linha.evento}};
    QList<DataRow> duplicatas;
    for (Chave anterior{numero, -1}; numero == qint32(numero); anterior = chaveDe(duplicatas.last())) {
        const DataRow duplicata = Dados->IB_Frelvano.row(seguinte, anterior.valores(valores));
        if (!duplicata.isEmpty()) duplicatas << duplicata;
        if (duplicatas.size() >= duplicata["FILIAIS"].toInt()) break;
    }
    return duplicatas;
}

// The invoices that the title may be. Branches may have the same number: then the seu número tells which is meant, or
// else that only one of them went to the bank under this agreement.
QList<DataRow> candidatas(const DataRow &convenio, const Linha &linha)
{
    QList<DataRow> iguais = comNumero(convenio, linha);
    const QString numero = QString::number(linha.nossoNumero.toLongLong());
    const QString seuNumero = QString::number(linha.seuNumero.toLongLong());
    // A former program's titles have another one, such as "701" for the first instalment of 7.
    const bool aMesma = iguais.size() == 1 && marcada(iguais[0], "ENVIADA")
                        && linha.valor == iguais[0]["DO_TITULO"].value<Money>();
    if (!aMesma && seuNumero.startsWith(numero) && seuNumero != numero)
        iguais.removeIf([&](const DataRow &duplicata) { return SeuNumero(chaveDe(duplicata)) != seuNumero; });
    if (iguais.size() <= 1) return iguais;
    QList<DataRow> enviadas = iguais;
    enviadas.removeIf([](const DataRow &duplicata) { return !marcada(duplicata, "ENVIADA"); });
    return enviadas.isEmpty() ? iguais : enviadas;
}

// The number may be all that they have in common: the invoice that went to the bank was renumbered or deleted, and
// another one has it now.
bool outroTitulo(const DataRow &duplicata, const Linha &linha)
{
    return !marcada(duplicata, "ENVIADA") && linha.valor != duplicata["DO_TITULO"].value<Money>();
}

Money aPagar(const DataRow &duplicata)
{
    return duplicata["DO_TITULO"].value<Money>() - duplicata["OUTROS_DESCONTOS"].value<Money>();
}

// What came with the payment. Where the bank was told of a discount, or charges interest that was added here, too, its
// amount covers what its title and the invoice differ by, and that isn't counted again.
struct Acerto
{
    Money desconto, juros;
};
Acerto acerto(const DataRow &duplicata, const Linha &linha)
{
    const Money doTitulo = duplicata["DO_TITULO"].value<Money>(), aMais = doTitulo - linha.valor;
    if (aMais > 0 && linha.pago == doTitulo) return {}; // the bank was told, in whatever way
    Acerto novo{linha.desconto, linha.juros};
    if (linha.pago == doTitulo - novo.desconto + novo.juros) return novo; // told of a rebate, beside its discount
    if (aMais < 0 && novo.desconto >= -aMais) novo.desconto += aMais;
    // What was added here is for the same delay, also where the bank reckons less. Another bill isn't, however small.
    if (aMais > 0) novo.juros -= std::min({novo.juros, aMais, duplicata["ACRESCIMOS"].value<Money>()});
    return novo;
}

QVariantMap pagamento(const DataRow &duplicata, const Linha &linha)
{
    const auto [desconto, juros] = acerto(duplicata, linha);
    return {{"DATA_PAGAMENTO", linha.ocorrencia},
            {"VALOR_PAGO", QVariant::fromValue(linha.pago)},
            {"DESCONTO", QVariant::fromValue(duplicata["DESCONTO"].value<Money>() + desconto)},
            {"MULTA", 0}, // the bank counts it among the interest
            {"JUROS", QVariant::fromValue(duplicata["JUROS"].value<Money>() + juros)},
            {"VALOR_TARIFA", QVariant::fromValue(linha.tarifa)},
            {"COD_USUARIO_RECEBIMENTO", {}}, // an earlier receipt's, which was reversed
            {"COD_LOCAL_PAGAMENTO", doRetorno},
            {"COD_FORMA_PAGAMENTO", doRetorno}};
}

// By a slip from before another bill, the interest in it doesn't pay that one.
bool pagouMenos(const DataRow &duplicata, const Linha &linha)
{
    const auto [desconto, juros] = acerto(duplicata, linha);
    const bool cobravaMenos = linha.valor < duplicata["DO_TITULO"].value<Money>();
    return aPagar(duplicata) - desconto + (cobravaMenos ? juros : Money()) > linha.pago;
}

// By a slip from before a discount: the customer has the difference to his credit. More than the slip is interest.
bool pagouMais(const DataRow &duplicata, const Linha &linha)
{
    const auto [desconto, juros] = acerto(duplicata, linha);
    return linha.valor > duplicata["DO_TITULO"].value<Money>() && linha.pago > aPagar(duplicata) - desconto + juros;
}

// It was sent through another agreement since, whose bank doesn't hear of this payment.
bool cobradaPorOutro(const DataRow &duplicata)
{
    return !duplicata["ENVIADA_POR"].isNull() && !marcada(duplicata, "ENVIADA");
}

// Money that settles nothing here, such as what was paid at the notary's.
constexpr const char *recebidaEmAberto = " Recebida, mas Continua em Aberto: ";
constexpr QStringView chequeDevolvido = u"44"; // its amount is what the bank takes back

// The bank refused the title, gives up one that is still to be paid, or the cheque that paid it came back.
bool perdeuOTitulo(const DataRow &duplicata, const Linha &linha)
{
    const bool aberta = marcada(duplicata, "ENVIADA") && !estaPaga(duplicata);
    return linha.codigo == u"03" || linha.codigo == chequeDevolvido || (linha.codigo == u"09" && aberta);
}

// The lists are in the order of their headings: a blank brings what somebody has to see before the confirmed entries.
const char *chamaAtencao(const DataRow &duplicata, const Linha &linha)
{
    return perdeuOTitulo(duplicata, linha) ? " " : "";
}

Desfecho BaixaTitulo(const DataRow &duplicata, const Linha &linha)
{
    const bool liquida = linha.codigo == u"05" || linha.codigo == u"06";
    const QString evento = linha.codigo + " - " + linha.evento, outro = liquida ? QString() : ": " + evento;
    if (estaPaga(duplicata)) return {Tipo::Erro, " Liquidado Anteriormente" + outro};
    if (marcada(duplicata, "CANCELADO")) return {Tipo::Erro, " Duplicata está Cancelada" + outro};
    if (!liquida) return {Tipo::Erro, (linha.pago > 0 ? recebidaEmAberto : chamaAtencao(duplicata, linha)) + evento};
    if (!linha.ocorrencia.isValid()) return {Tipo::Erro, " Liquidação sem Data de Pagamento"};
    if (marcada(duplicata, "JA_PROCESSADA")) return {Tipo::Erro, " Liquidado Anteriormente e Estornado"};
    if (outroTitulo(duplicata, linha)) return {Tipo::Erro, " Duplicata de Outro Valor, não Enviada por este Convênio"};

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
    const QString aviso = cobradaPorOutro(duplicata) ? ", Outro Banco Ainda a Cobra" : QString();
    if (pagouMenos(duplicata, linha)) return {Tipo::Baixa, " Valor Pago Menor que o Valor a Pagar" + aviso};
    if (pagouMais(duplicata, linha)) return {Tipo::Baixa, " Valor Pago Maior que o Valor a Pagar" + aviso};
    return {Tipo::Baixa, "Liquidação Realizada com Sucesso" + aviso, !aviso.isEmpty()};
}

// On its way to the notary, although it was paid here: now it can still be stopped.
bool protestaAPaga(const DataRow &duplicata, const Linha &linha)
{
    return estaPaga(duplicata) && (linha.codigo == u"19" || linha.codigo == u"23");
}

Desfecho MovimentacaoBancaria(const DataRow &duplicata, const Linha &linha)
{
    if (marcada(duplicata, "CANCELADO")) return {Tipo::Erro, " Duplicata está Cancelada: " + linha.evento};
    if (marcada(duplicata, "JA_PROCESSADA")) return {Tipo::Erro, " Processado Anteriormente: " + linha.evento};
    const bool recebeu = linha.pago > 0 && linha.codigo != chequeDevolvido;
    const QString aviso = protestaAPaga(duplicata, linha) || (recebeu && estaPaga(duplicata)) ? " Duplicata já Paga: "
                          : recebeu ? recebidaEmAberto
                                    : chamaAtencao(duplicata, linha);
    return {Tipo::Movimentacao, aviso + linha.evento, !aviso.isEmpty()};
}

Resultado aplica(const DataRow &convenio, const Linha &linha)
{
    if (linha.numeroDoBanco) return {Tipo::Erro, " Numerada pelo Banco, veja o Seu Nº: " + linha.evento, linha};
    const QList<DataRow> duplicatas = candidatas(convenio, linha);
    if (duplicatas.size() != 1) {
        const QString motivo = duplicatas.isEmpty() ? " Não Encontrada no Sistema" : " Existe em mais de uma Filial";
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
            .aPagar = aPagar(duplicata),
            .ocorrencia = feito.ocorrencia};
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
                        {"obs", "ARQUIVO RETORNO  " + QFileInfo(arquivo).fileName()}};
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

int BancoDoArquivo(const QByteArray &conteudo)
{
    const int noCnab400 = conteudo.mid(76, 3).toInt();
    return noCnab400 ? noCnab400 : conteudo.left(3).toInt();
}

QList<Linha> Le(const DataRow &convenio, const QString &arquivo)
{
    Boleto::TBrBoleto boleto;
    boleto.Banco.setTipoCobranca(doBancoDoBrasil(convenio) ? Boleto::cobBancoDoBrasil : Boleto::cobCooperativaSicoob);
    PreencheConta(boleto.Cedente, convenio);
    QFile retorno(arquivo);
    if (!retorno.open(QIODevice::ReadOnly)) throw Recusa(retorno.errorString());
    const QByteArray conteudo = retorno.readAll();
    if (const int banco = BancoDoArquivo(conteudo); banco != 0 && banco != boleto.Banco->Numero)
        throw Recusa(QStringLiteral("O padrão de retorno do convênio não lê os arquivos do banco %1").arg(banco));
    boleto.LerRetorno(conteudo);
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

std::optional<QList<Resultado>> Processa(const DataRow &convenio, const QString &arquivo,
                                         const QList<Linha> &linhas, const std::function<bool()> &passo)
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
