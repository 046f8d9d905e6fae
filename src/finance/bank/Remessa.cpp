#include "finance/bank/Remessa.h"

#include "app/DataModulo.h"
#include "app/Filial.h"
#include "base/message.h"
#include "base/paths.h"
#include "data/outcome.h"
#include "finance/bank/Arrecadacao.h"

#include <QDir>

using namespace Duplicatas;

namespace {

// The agreement and the number of its last remittance: the bank counts a payee's files, whichever wallet they are for.
// All his wallets are locked, so that no colleague takes the same number.
std::pair<DataRow, int> convenioEUltimaRemessa(qint64 codigo)
{
    const QList<DataRow> carteiras = Dados->IB_Frelvano.rows(
        "select * from CONVENIO_COBRANCA DELA where exists (select 1 from CONVENIO_COBRANCA ESTE "
        "where ESTE.COD_CONVENIO = :codigo and " + sqlMesmoCedente + ") order by COD_CONVENIO with lock",
        {{"codigo", codigo}});
    std::pair<DataRow, int> achado;
    for (const DataRow &carteira : carteiras) {
        if (carteira["COD_CONVENIO"].toLongLong() == codigo) achado.first = carteira;
        achado.second = std::max(achado.second, carteira["NUM_ULTIMA_REMESSA"].toInt());
    }
    return achado;
}

QDir pastaDe(const DataRow &convenio) { return Paths::real(convenio["LOCAL_ARQ_REMESSA"].toString().trimmed()); }

// Another payee's files may lie in the same folder, counted for themselves: his may still have to go to the bank.
QString nomeDoArquivo(const DataRow &convenio, int numero)
{
    const QString nome = QStringLiteral("Remessa %1").arg(numero);
    if (!pastaDe(convenio).exists(nome + ".rem")) return nome + ".rem";
    const QList<DataRow> outros = Dados->IB_Frelvano.rows(
        "select LOCAL_ARQ_REMESSA from CONVENIO_COBRANCA "
        "where COD_CONVENIO <> :codigo and NUM_ULTIMA_REMESSA >= :numero",
        {{"codigo", convenio["COD_CONVENIO"]}, {"numero", numero}});
    const bool deOutro =
        std::ranges::any_of(outros, [&](const DataRow &outro) { return pastaDe(outro) == pastaDe(convenio); });
    return nome + (deOutro ? " do convênio " + convenio["COD_CONVENIO"].toString() : QString()) + ".rem";
}

// False: another file lies there, and is to stay.
bool escolheArquivo(Boleto::TBrBoleto &boleto, const DataRow &convenio, int numero, const PedidoDeRemessa &pedido)
{
    boleto.DirArqRemessa = convenio["LOCAL_ARQ_REMESSA"].toString().trimmed();
    if (boleto.DirArqRemessa.isEmpty()) throw Recusa("Diretório da Remessa não cadastrado");
    boleto.NumeroArquivo = numero;
    const bool nomeDoBanco = boleto.Banco->nomeiaRemessa; // it may be that of last year's file
    boleto.NomeArqRemessa = nomeDoBanco ? boleto.Banco->CalcularNomeArquivoRemessa() : nomeDoArquivo(convenio, numero);
    const QString destino = pastaDe(convenio).filePath(boleto.NomeArqRemessa);
    return nomeDoBanco || !QFile::exists(destino) || (pedido.substitui && pedido.substitui(destino));
}

// False when it was stopped. All refusals are told at once, for each correction begins the remittance anew.
bool enviaTodas(TDados_Arrecadacao &arrecadacao, const PedidoDeRemessa &pedido, bool comArquivo)
{
    QStringList recusas;
    for (const Chave duplicata : pedido.duplicatas) {
        if (pedido.passo && !pedido.passo()) return false;
        if (duplicata.filial != pedido.duplicatas.first().filial)
            throw Recusa("As duplicatas são de mais de uma filial");
        try {
            arrecadacao.Envia(duplicata);
        } catch (const Recusa &recusa) {
            recusas << recusa.message();
        }
        const bool primeira = arrecadacao.BrBoleto.ListadeBoletos.size() <= 1;
        if (!recusas.isEmpty() || !comArquivo || !pedido.semLugar || !primeira) continue;
        if (const QStringList encargos = arrecadacao.SemLugar(); !encargos.isEmpty()) pedido.semLugar(encargos);
    }
    if (!recusas.isEmpty()) throw Recusa(Message::list(recusas, 10));
    return true;
}

} // namespace

std::optional<QString> GeraRemessa(const PedidoDeRemessa &pedido)
{
    TransactionGuard tudo(Dados->IB_Frelvano);
    const auto [convenio, ultima] = convenioEUltimaRemessa(pedido.convenio);
    if (convenio.isEmpty()) throw Recusa("O código do convênio não foi localizado");

    TDados_Arrecadacao arrecadacao(convenio, LeFilial(pedido.duplicatas.value(0).filial));
    const bool comArquivo = !arrecadacao.Cooperativa() || convenio["GERA_REMESSA"].toString() != u"F";
    const int numero = ultima + 1;
    if (comArquivo && !escolheArquivo(arrecadacao.BrBoleto, convenio, numero, pedido)) return {};
    if (!enviaTodas(arrecadacao, pedido, comArquivo)) return {};
    if (pedido.semBoleto && arrecadacao.BoletoDoBanco()) pedido.semBoleto();
    if (!comArquivo) {
        tudo.commit();
        return QString();
    }

    Dados->script.execute("update CONVENIO_COBRANCA set NUM_ULTIMA_REMESSA = :numero where COD_CONVENIO = :codigo",
                          {{"numero", numero}, {"codigo", pedido.convenio}});
    // The file comes first: a run that is killed here leaves one to be asked about, never a sent invoice without one.
    const QString arquivo = arrecadacao.BrBoleto.GerarRemessa(numero);
    try {
        tudo.commit();
    } catch (const OutcomeUnknown &) {
        throw; // the file may be what the bank is to get
    } catch (const DatabaseError &) {
        QFile::remove(arquivo);
        throw;
    }
    return arquivo;
}
