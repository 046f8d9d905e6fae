// What the fiscal documents report to their user: a message in his language, shown as it stands.
#pragma once

#include <QString>

#include <stdexcept>

class EBrException : public std::runtime_error
{
public:
    explicit EBrException(const QString &mensagem) : std::runtime_error(mensagem.toStdString()) {}
    QString message() const { return QString::fromUtf8(what()); }
};

class EBrDFeException : public EBrException
{
    using EBrException::EBrException;
};
class EBrDFeExceptionNoPrivateKey : public EBrDFeException
{
    using EBrDFeException::EBrDFeException;
};
class EBrCTeException : public EBrDFeException
{
    using EBrDFeException::EBrDFeException;
};
class EBrMDFeException : public EBrDFeException
{
    using EBrDFeException::EBrDFeException;
};
class EBrNFeException : public EBrDFeException
{
    using EBrDFeException::EBrDFeException;
};
