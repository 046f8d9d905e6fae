// The property sheet of an element of a report: what its kind can have, in Portuguese, with the values to choose from.
#pragma once

#include <QTableWidget>

class TemplateElement;

class Propriedades : public QTableWidget
{
    Q_OBJECT

public:
    explicit Propriedades(QWidget *parent = nullptr);
    void mostra(const TemplateElement *elemento, const QStringList &campos); // `campos`: what a "Campo" can be

signals:
    void mudou(const QString &atributo, const QString &valor); // an empty value: none; without a name: the written text
};
