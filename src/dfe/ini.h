// A text of sections and "name=value" lines. Names match whatever their letter case; ";" begins a comment line.
#pragma once

#include <QHash>
#include <QString>

#include <optional>
#include <utility>
#include <vector>

class Ini
{
public:
    using Chaves = std::vector<std::pair<QString, QString>>;

    Ini() = default;
    explicit Ini(QStringView texto);
    QString texto() const;

    const Chaves *secao(const QString &nome) const; // null when there is none
    std::optional<QString> valor(const QString &secao, const QString &chave) const;
    void definir(const QString &secao, const QString &chave, const QString &valor);

private:
    struct Secao
    {
        QString nome;
        Chaves chaves;
    };
    Chaves &acrescentar(const QString &nome);

    std::vector<Secao> m_secoes;
    QHash<QString, size_t> m_posicoes; // by the name in lower case: a manifest has thousands of sections
};
