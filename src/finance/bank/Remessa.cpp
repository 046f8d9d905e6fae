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

// The agreement, and behind it the other wallets of its payee: the bank counts his files, whichever they are for. All
// are locked, so that no colleague takes the same number.
QList<DataRow> carteirasDoCedente(qint64 convenio)
{
    return Dados->IB_Frelvano.rows("select * from CONVENIO_COBRANCA DELA where exists (select 1 from CONVENIO_COBRANCA "
                                   "ESTE where ESTE.COD_CONVENIO = :codigo and "
                                       + sqlMesmoCedente
                                       + ") order by iif(COD_CONVENIO = :codigo, 0, COD_CONVENIO) with lock",
                                   {{"codigo", convenio}});
}

// False: another file lies there, and is to stay.
bool escolheArquivo(Boleto::TBrBoleto &boleto, const DataRow &convenio, int numero, const PedidoDeRemessa &pedido)
{
    boleto.DirArqRemessa = convenio["LOCAL_ARQ_REMESSA"].toString().trimmed();
    if (boleto.DirArqRemessa.isEmpty()) throw Recusa("Diretório da remessa não cadastrado");
    if (boleto.Banco->nomeiaRemessa) return true;
    boleto.NomeArqRemessa = QStringLiteral("Remessa %1.rem").arg(numero);
    const QString destino = QDir(Paths::real(boleto.DirArqRemessa)).filePath(boleto.NomeArqRemessa);
    return !QFile::exists(destino) || (pedido.substitui && pedido.substitui(destino));
}

// False when it was stopped. All refusals are told at once, for each correction begins the remittance anew.
bool enviaTodas(TDados_Arrecadacao &arrecadacao, const PedidoDeRemessa &pedido)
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
    }
    if (!recusas.isEmpty()) throw Recusa(Message::list(recusas, 10));
    return true;
}

} // namespace

std::optional<QString> GeraRemessa(const PedidoDeRemessa &pedido)
{
    TransactionGuard tudo(Dados->IB_Frelvano);
    const QList<DataRow> carteiras = carteirasDoCedente(pedido.convenio);
    if (carteiras.isEmpty()) throw Recusa("O código do convênio não foi localizado");
    const DataRow &convenio = carteiras.first();

    TDados_Arrecadacao arrecadacao(convenio, LeFilial(pedido.duplicatas.value(0).filial));
    const bool comArquivo = !arrecadacao.Cooperativa() || convenio["GERA_REMESSA"].toString() != u"F";
    int numero = 1;
    for (const DataRow &carteira : carteiras) numero = std::max(numero, carteira["NUM_ULTIMA_REMESSA"].toInt() + 1);
    if (comArquivo && !escolheArquivo(arrecadacao.BrBoleto, convenio, numero, pedido)) return {};
    if (!enviaTodas(arrecadacao, pedido)) return {};
    if (!comArquivo) {
        tudo.commit();
        return QString();
    }

    for (const DataRow &carteira : carteiras)
        Dados->script.execute("update CONVENIO_COBRANCA set NUM_ULTIMA_REMESSA = :numero where COD_CONVENIO = :codigo",
                              {{"numero", numero}, {"codigo", carteira["COD_CONVENIO"]}});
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
