#include "app/inicio/Atualizacao.h"

#include "app/inicio/Andamento.h"
#include "base/paths.h"
#include "db/upgrade.h"

static Upgrade atualizacao()
{
    return {.main = Dados->IB_Frelvano.address(),
            .auxiliary = Dados->IB_ConexaoAuxiliar.address(),
            .backups = Paths::real(QStringLiteral("Backup"))};
}

bool RetomaRestauracao()
{
    const Upgrade upgrade = atualizacao();
    const QString backup = upgrade.cutOffRestore();
    if (backup.isEmpty()) return true;
    TfrmAndamento andamento("Restauração do banco de dados", {},
                            [&](const auto &goOn) { upgrade.restore(backup, goOn); });
    return andamento.exec() == QDialog::Accepted;
}

bool AtualizaBancos()
{
    const Upgrade upgrade = atualizacao();
    try {
        while (upgrade.isNeeded(Dados->IB_Frelvano, Dados->IB_ConexaoAuxiliar)) {
            TfrmAndamento andamento("Atualização do banco de dados", {}, [&](const auto &goOn) { upgrade.run(goOn); });
            Dados->Desconecta();
            if (andamento.exec() != QDialog::Accepted) return false;
        }
        return true;
    } catch (const std::exception &error) {
        Dados->Desconecta(); // whoever is upgrading them waits for that
        Message::error(QString::fromUtf8(error.what()));
        return false;
    }
}
