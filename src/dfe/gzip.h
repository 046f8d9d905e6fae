// Documents as the tax authorities pack them inside messages (gzip, RFC 1952).
#pragma once

#include <QByteArray>

QByteArray Compactar(const QByteArray &texto);
QByteArray Descompactar(const QByteArray &gzip); // throws for what is none, or far too long to be one
