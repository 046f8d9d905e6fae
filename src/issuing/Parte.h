// The parties of a bill, and the names by which CTRC.TOMADOR_SERVICO tells which of them pays.
#pragma once

#include <QString>

enum class Parte { Nenhuma, Remetente, Destinatario, Expedidor, Recebedor };

Parte ParteDoTomador(const QString &tomador); // also of older rows, which have other names
