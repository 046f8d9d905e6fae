// A report while it is being designed. It is one text; the page, the property sheet and the lists of fields show it and
// change it here, each change a step that can be taken back. A text that can't be read stays as it was typed.
#pragma once

#include "data/dataset.h"
#include "report/template.h"

#include <QObject>

#include <functional>
#include <optional>

class Desenho : public QObject
{
    Q_OBJECT

public:
    const QString &texto() const { return m_passos[m_passo]; }
    void abre(const QString &texto); // no step leads behind it
    void escreve(const QString &texto);
    void muda(const std::function<void(Template &)> &mudanca); // nothing while the text can't be read

    bool podeDesfazer() const { return m_passo > 0; }
    bool podeRefazer() const { return m_passo + 1 < m_passos.size(); }
    void desfaz();
    void refaz();

    bool gravado() const { return texto() == m_gravado; }
    void marcaGravado() { m_gravado = texto(); }
    const QString &textoGravado() const { return m_gravado; } // as it was read or last stored

    Template *modelo() { return m_modelo ? &*m_modelo : nullptr; } // null while the text can't be read
    const std::optional<ReportError> &erro() const { return m_erro; }

    TemplateElement *escolhido(); // null: none
    void escolhe(const TemplateElement *elemento);

signals:
    void mudou();
    void escolheu();

private:
    void le();

    std::vector<QString> m_passos{QString()};
    size_t m_passo = 0;
    QString m_gravado;
    std::optional<Template> m_modelo;
    std::optional<ReportError> m_erro;
    std::optional<QList<int>> m_escolhido; // by its place among its parent's children, from the root on
};

// What lists do to a report: a column for a field, with its heading.
namespace Colunas {
TemplateElement *tabela(Template &modelo, const QString &dados); // that lists these data; null: none
TemplateElement *coluna(Template &modelo, const QString &dados, const QString &campo);
// Amounts have a total, unless they are another table's: an invoice's would count once for each of its bills.
void inclui(Template &modelo, const QString &dados, const QString &campo, const QString &titulo, Column::Type tipo,
            bool deOutraTabela = false);
// The text with the list in groups, each with a heading and its own totals, or without them when there is no field.
QString agrupa(Template &modelo, const QString &dados, const QString &campo);
QString grupo(Template &modelo, const QString &dados);           // the field; empty: not in groups
bool usa(const TemplateElement &elemento, const QString &campo); // prints it, or something below does
} // namespace Colunas
