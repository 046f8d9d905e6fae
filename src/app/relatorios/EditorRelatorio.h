// Where a report is made: its fields on the left, its page beside them, as it will print. Whoever wants more finds
// every element with its properties, and the text that all of it is.
#pragma once

#include "app/forms/TelaComum.h"
#include "app/relatorios/Amostra.h"
#include "app/relatorios/Desenho.h"
#include "app/relatorios/Folha.h"
#include "app/relatorios/PainelDados.h"
#include "app/relatorios/Propriedades.h"

#include <QMenu>

class TfrmEditorRelatorio : public TfrmTelaComum
{
public:
    // A stored report (the code: Modelos::Texto); without a name a new one.
    explicit TfrmEditorRelatorio(const QString &nome = {}, qint64 codigo = 0);

    void BtGravarClick() override;
    bool Grava(bool comOutroNome = false); // false: it isn't stored
    void Visualiza();
    void ColocaNoMenu();
    void Insere(const QString &elemento);
    void Apaga();
    void MudaDeLugar(int distancia); // among its neighbours
    void MudaPropriedade(const QString &atributo, const QString &valor);

private:
    Amostra m_amostra; // before what shows it

public:
    CONTROLS(Edit, edtTitulo)
    CONTROLS(Button, btnDesfazer, btnRefazer, btnInserir, btnApagar, btnSubir, btnDescer)
    CONTROLS(Button, btnVisualizar, btnMenu, btnSalvarComo, btnMostrarErro)
    CONTROLS(Pages, Paginas)
    CONTROLS(Label, lblErro, lblAmostra)
    CONTROLS(Memo, edtTexto)

    Desenho Relatorio;
    Folha folha;
    PainelDados Campos{Relatorio, m_amostra, this};

protected:
    void FormShow() override;
    bool FormCloseQuery() override;
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;
    void FormKeyPress(QChar &key) override;

private:
    void monta();
    void montaPaginas();
    QLayout *ferramentas();
    QLayout *avisos();
    void liga();
    void mudou();
    void escolheu();
    void mostraEstrutura();
    void mostraErro(const ReportError *erro);
    void arrasta(QPointF distancia, QSizeF crescimento);
    void menuInserir();
    QString terminaDeDigitar();
    void Insere(const QString &elemento, const QString &x);
    bool MudouNoBanco() const;
    TemplateElement *lugarPara(const QString &elemento, int &depoisDe); // null: it fits nowhere here

    Page m_paginaAparencia{this}, m_paginaTexto{this};
    QTreeWidget m_estrutura;
    Propriedades m_propriedades;
    QMenu m_inserir;
    QTimer m_pausa;
    std::optional<ReportError> m_erro;
    qint64 m_codigo = 0; // of the stored report; 0: none yet
    QString m_nome;
    bool m_atualizando = false;
};
