#include "issuing/Parte.h"

#include <QHash>

Parte ParteDoTomador(const QString &tomador)
{
    static const QHash<QString, Parte> partes{
        {"REMETENTE", Parte::Remetente},    {"DESTINARIO", Parte::Destinatario}, {"DESTINATARIO", Parte::Destinatario},
        {"EXPEDIDOR", Parte::Expedidor},    {"REDESPACHO", Parte::Expedidor},    {"RECEBEDOR", Parte::Recebedor},
        {"CONSIGNATARIO", Parte::Recebedor}};
    return partes.value(tomador, Parte::Nenhuma);
}
