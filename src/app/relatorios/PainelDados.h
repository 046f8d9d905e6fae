// What a report shows: a table, its fields to tick, what they must be like and in which order. A query that somebody
// wrote as SQL is edited as such, and its columns are ticked in the same way.
#pragma once

#include "app/relatorios/Amostra.h"
#include "app/relatorios/Desenho.h"
#include "app/relatorios/Lista.h"
#include "data/memorytable.h"
#include "ui/controls.h"

#include <QStackedWidget>
#include <QTimer>
#include <QTreeWidget>

class PainelDados : public QStackedWidget
{
    QWidget m_paginaLista, m_paginaSql, m_filtrosNaTela; // outlive the controls on them

public:
    PainelDados(Desenho &desenho, Amostra &amostra, QWidget *janela);

    void atualiza();            // the report or its data have changed
    QStringList campos() const; // that the report's elements can show

    CONTROLS(LookupBox, edtTabela)
    CONTROLS(Edit, edtProcura)
    CONTROLS(Button, btnFiltrar, btnOrdenar)
    CONTROLS(Label, lblProblema, lblSql)
    CONTROLS(Memo, edtSql)

    // What the controls do, for a field by its path ("COD_ROTA.DESCRICAO").
    void escolheTabela(const QString &tabela);
    void marca(const QString &campo, bool mostra);
    void filtra(const QString &campo);
    void ordena(const QString &campo);
    void agrupa(bool sim); // by the field of the order
    void aplica();         // filters and order as they stand on the screen; typing does so after a pause,
    QString termina();     // or now. Tells what isn't in the list because it can't be
    void esquece(Template &modelo, const QString &nome); // a field of the list that nothing on the page shows any more

private:
    struct Filtro // as it stands on the screen; without a value it doesn't count yet
    {
        QString caminho;
        const Lista::Operador *operador;
        QString valor;
    };

    TemplateElement *dados(Template &modelo) const; // the query being shown: the chosen one, else the first
    void leConsulta();
    void escreve(Template &modelo) const; // the list's SQL
    void montaArvore();
    void montaCampos(QTreeWidgetItem *acima, const QString &tabela, const QString &caminho);
    void mostraMarcas();
    void procura();
    void montaFiltros();
    ComboBox *comparacao(size_t qual, const Column &column, const Dicionario::Tabela &owner);
    QWidget *editor(Filtro &filtro);
    bool agrupado() const;
    std::vector<Lista::Condicao> condicoes() const;
    void tira(Template &modelo, const QString &nome) const;

    Desenho &m_desenho;
    Amostra &m_amostra;
    const Dicionario m_dicionario;
    MemoryTable m_tabelas;
    QTreeWidget m_arvore, m_colunas;

    std::optional<Lista> m_lista{Lista()};                      // nothing: the query is its author's own
    QString m_nome = QStringLiteral("Dados"), m_sql, m_montada; // the query's name, its text, the table in the tree
    std::vector<Filtro> m_filtros;
    QTimer m_pausa; // after the last key
    bool m_atualizando = false;
};
