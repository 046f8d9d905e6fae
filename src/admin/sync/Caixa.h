// Where the branches leave their files for one another: a folder, or one on an FTP server. What fails is thrown as
// std::runtime_error.
#pragma once

#include <QStringList>

#include <memory>

class Caixa
{
public:
    virtual ~Caixa() = default;
    virtual QStringList lista() = 0;
    virtual QByteArray le(const QString &nome) = 0;
    virtual void grava(const QString &nome, const QByteArray &conteudo) = 0; // under that name only when whole
    virtual void apaga(const QString &nome) = 0;

    enum class Sentido { Exportacao, Importacao };
    static std::unique_ptr<Caixa> Configurada(Sentido sentido);
    static bool SaoDuas(); // one for each direction
};
