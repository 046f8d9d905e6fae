// What the cargo insurer is told of a bill, and the lines and the workbook in which he reads it.
#pragma once

#include "base/money.h"

#include <QDate>
#include <QList>

struct CtrcAverbado
{
    qint64 numero = 0;
    QString serie{};
    QDate emissao{}, viagem{};
    QString origem{}, ufOrigem{}, destino{}, ufDestino{};
    QString placa{}, cpfMotorista{}, apolice{};
    std::optional<Money> valor{};    // of the goods; none without notas
    bool segurado = true;            // neither cancelled nor left out of the insurance, and with goods of its own
    QString observacao{};            // why not
    QString tipo{};                  // of one that carries no goods: what it is
    bool semProtocolo = false;       // a CT-e that isn't authorised
    QString chave{}, cancelamento{}; // of its CT-e, and the protocol of what became of that
};

QString LinhaAverbacao(const CtrcAverbado &ctrc);               // 145 characters
QString LinhaCitnet(const CtrcAverbado &ctrc, qint64 subgrupo); // 147

struct FolhaDaSeguradora
{
    QString filial;
    QList<CtrcAverbado> conhecimentos;
};
// One worksheet for each. Throws std::runtime_error.
void GravaPlanilhaDaSeguradora(const QString &arquivo, const QString &periodo, const QList<FolhaDaSeguradora> &folhas);
