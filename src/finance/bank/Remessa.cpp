#include "finance/bank/Remessa.h"

#include "app/DataModulo.h"
#include "base/paths.h"
#include "data/outcome.h"
#include "finance/bank/Arrecadacao.h"

#include <QDir>

using namespace Duplicatas;

std::optional<QString> GeraRemessa(const PedidoDeRemessa &pedido)
{
    TransactionGuard tudo(Dados->IB_Frelvano);
    // Locked, so that no colleague takes the same number.
    const DataRow convenio = Dados->IB_Frelvano.row(
        "select * from CONVENIO_COBRANCA where COD_CONVENIO = :codigo with lock", {{"codigo", pedido.convenio}});
    if (convenio.isEmpty()) throw Recusa("O código do convênio não foi localizado");

    const qint64 filial = pedido.duplicatas.value(0).filial;
    TDados_Arrecadacao arrecadacao(convenio, filial);
    Boleto::TBrBoleto &boleto = arrecadacao.BrBoleto;
    const bool comArquivo = !arrecadacao.Cooperativa() || convenio["GERA_REMESSA"].toString() != u"F";
    const int numero = convenio["NUM_ULTIMA_REMESSA"].toInt() + 1;
    boleto.DirArqRemessa = convenio["LOCAL_ARQ_REMESSA"].toString().trimmed();
    boleto.NomeArqRemessa = QStringLiteral("Remessa %1.rem").arg(numero);
    if (comArquivo) {
        if (boleto.DirArqRemessa.isEmpty()) throw Recusa("Diretório da Remessa não cadastrado");
        const QString destino = QDir(Paths::real(boleto.DirArqRemessa)).filePath(boleto.NomeArqRemessa);
        if (QFile::exists(destino) && !(pedido.substitui && pedido.substitui(destino))) return {};
    }

    for (const Chave duplicata : pedido.duplicatas) {
        if (pedido.passo && !pedido.passo()) return {};
        if (duplicata.filial != filial) throw Recusa("As duplicatas são de mais de uma filial");
        arrecadacao.Envia(duplicata);
        if (!comArquivo || !pedido.semLugar || boleto.ListadeBoletos.size() > 1) continue;
        const QStringList encargos = arrecadacao.SemLugar();
        if (!encargos.isEmpty() && !pedido.semLugar(encargos)) return {};
    }
    if (!comArquivo) {
        tudo.commit();
        return QString();
    }

    Dados->script.execute("update CONVENIO_COBRANCA set NUM_ULTIMA_REMESSA = :numero where COD_CONVENIO = :codigo",
                          {{"numero", numero}, {"codigo", pedido.convenio}});
    // The file comes first: a run that is killed here leaves one to be asked about, never a sent invoice without one.
    const QString arquivo = boleto.GerarRemessa(numero);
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
