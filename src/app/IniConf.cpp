#include "app/IniConf.h"

#include "base/ansi.h"
#include "base/paths.h"
#include "base/settings.h"

#include <QFile>

#include <array>
#include <stdexcept>

namespace {

constexpr std::array lines = {&IniConf::banco,   &IniConf::ceps,     &IniConf::protocolo,
                              &IniConf::conexao, &IniConf::servidor, &IniConf::porta};

} // namespace

QString IniConf::arquivo() { return Paths::real(QStringLiteral("Ini.conf")); }
bool IniConf::existe() { return QFile::exists(arquivo()); }

IniConf IniConf::le()
{
    IniConf conf;
    QFile file(arquivo());
    if (!file.open(QIODevice::ReadOnly)) return conf;
    const QStringList text = Ansi::decodeUnlessUtf8(file.readAll()).remove(u'\r').split(u'\n');
    for (size_t i = 0; i < lines.size(); ++i) conf.*lines[i] = text.value(qsizetype(i));
    return conf;
}

void IniConf::grava() const
{
    QString text;
    for (auto line : lines) text += this->*line + QStringLiteral("\r\n");
    const QByteArray content = Ansi::encode(text);
    if (Ansi::decode(content) != text)
        throw std::runtime_error("O caminho contém caracteres que o arquivo Ini.conf não comporta.\n"
                                 "Use somente letras, números e sinais do português.");
    Paths::writeWhole(arquivo(), content);
}

Connection::Address IniConf::endereco(const QString &caminho) const
{
    Connection::Address address;
    address.server = servidor.trimmed();
    const bool here = address.server.isEmpty() && !caminho.isEmpty(); // an empty path is no folder
    address.database = here ? Paths::real(caminho) : caminho;
    if (const QString port = porta.trimmed(); !port.isEmpty()) address.port = port.toInt();
    address.user = Settings::text(QStringLiteral("banco.usuario"), address.user);
    address.password = Settings::text(QStringLiteral("banco.senha"));
    return address;
}

Connection::Address IniConf::auxiliar() const
{
    Connection::Address address = principal();
    const qsizetype slash = qMax(address.database.lastIndexOf(u'/'), address.database.lastIndexOf(u'\\'));
    address.database = address.database.left(slash + 1) + QStringLiteral("FRELVANO AUXILIAR.FDB");
    return address;
}
