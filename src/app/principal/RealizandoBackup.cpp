#include "app/principal/RealizandoBackup.h"

#include "app/RotinasSistema.h"
#include "app/forms/TelaEspera.h"
#include "base/atend.h"
#include "base/clock.h"
#include "base/wholefile.h"
#include "data/backup.h"

#include <QCoreApplication>
#include <QFile>

#include <stdexcept>

namespace {

void copyWhole(const QString &from, const QString &to)
{
    QFile source(from);
    WholeFile target(to); // an older file stays until this one is whole
    if (!source.open(QIODevice::ReadOnly)) throw std::runtime_error((from + ": " + source.errorString()).toStdString());
    if (!target.open(QIODevice::WriteOnly)) throw std::runtime_error((to + ": " + target.errorString()).toStdString());
    target.setPermissions(source.permissions());
    while (!source.atEnd()) {
        const QByteArray part = source.read(1 << 20);
        if (part.isEmpty() || target.write(part) != part.size())
            throw std::runtime_error(
                ("Não foi possível gravar " + to + ".\nVerifique o espaço em disco.").toStdString());
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
    if (!target.commit()) throw std::runtime_error((to + ": " + target.errorString()).toStdString());
}

} // namespace

TfrmRealizandoBackup::TfrmRealizandoBackup(const QString &arquivo)
    : TfrmAndamento("Cópia de segurança", "Falha ao realizar a cópia de segurança\r\n",
                    [arquivo, banco = Dados->IB_Frelvano.address()](const Progresso &continua) {
                        backupDatabase(banco, arquivo, [&](qint64 written) {
                            const QString megabytes = QString::number(double(written) / (1 << 20), 'f', 1);
                            return continua(QString(megabytes).replace(u'.', u',') + " MB gravados");
                        });
                    })
{
}

bool CopiaDeSeguranca(const QString &escolhido)
{
    const QString scratch = ArquivoTemporario("bkp.fbk");
    const AtEnd tidy([&scratch] { QFile::remove(scratch); }); // it may be what has filled the disk
    TfrmRealizandoBackup backup(scratch);
    backup.exec();
    if (!backup.Realizado_Com_Sucesso) return false;
    const QString name = TiraExtensao(escolhido) + Clock::now().toString(u" dd-MM-yyyy 'às' HH_mm_ss") + ".fbk";
    try {
        const TelaEspera wait;
        copyWhole(scratch, name);
    } catch (const std::exception &error) {
        Message::error(QString::fromUtf8(error.what()));
        return false;
    }
    Query &settings = Dados->tbConfig;
    settings.reopen();
    settings.edit();
    settings.set("CAMINHO_BACKUP", escolhido);
    settings.set("DATA_ULTIMO_BKP", Clock::today());
    settings.post();
    // Else each colleague is told all day that there is none, and makes another.
    Dados->AnunciaParametros();
    Message::information("A cópia de segurança foi gravada em\r\n" + name);
    return true;
}
