// Pages that only show the columns of a table: a text names them, row by row, and the fields make themselves. A line
// that begins without a blank is a heading; one that begins with four goes on with the row above it.
//
//     CamposDaTabela campos(*this, Dados->tbConfig);
//     campos.escolhas("TIPO_PESQUISA", {{"No início", "NO INICIO"}, {"Em qualquer parte", "QUALQUER PARTE"}});
//     campos.lista("COD_FILIAL", Listas::Filiais, "APELIDO");
//     campos.monta(tabGeral, "Pesquisa nos cadastros\n"
//                            "  TIPO_PESQUISA ORDENAR_RGISTRO_PESQUISA\n");
//
// Labels are the columns' descriptions in the database, unless one stands behind the name: EMAIL_HOST(Servidor). A
// field is called edt and its column.
#pragma once

#include "data/query.h"
#include "ui/choices.h"
#include "ui/page.h"

class Window;

class CamposDaTabela
{
public:
    CamposDaTabela(Window &janela, Query &tabela);

    using Lista = std::function<Query &(Query &)>;
    void escolhas(const QString &coluna, const QList<Choice> &escolhas);
    void lista(const QString &coluna, const Lista &lista, const QString &mostra = QStringLiteral("DESCRICAO"));
    void soLeitura(const QString &colunas);
    void pastas(const QString &colunas);
    void obrigatorios(const QString &colunas);
    // What is typed has to pass; what is stored may stay.
    void confere(const QString &coluna, const std::function<bool(const QString &)> &passa, const QString &aviso);

    void monta(Page &pagina, const QString &texto);

private:
    Page::Item campo(const QString &coluna, const QString &rotulo);

    Window &m_janela;
    Query &m_tabela;
    QHash<QString, QList<Choice>> m_escolhas;
    QHash<QString, std::pair<Lista, QString>> m_listas;
    QHash<QString, std::pair<std::function<bool(const QString &)>, QString>> m_conferencias;
    QStringList m_soLeitura, m_pastas, m_obrigatorios;
};
