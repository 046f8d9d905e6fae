// The base of every record form: a page that lists and searches the rows, and a page on which one row is viewed or
// edited. A register is its facts:
//
//     TfrmCadSetor::TfrmCadSetor()
//     {
//         Titulo("Cadastro de Setores");
//         TbPrincipal.select("SELECT * FROM SETOR").key("COD_SETOR").editable()
//             .orderedBy("COD_SETOR", "Código").orderedBy("DESCRICAO", "Descrição");
//         Gera_Codigo = true;
//         DescricaoUnica("DESCRICAO");
//         Sentenca("O SETOR", {"COD_SETOR", "DESCRICAO"});
//         Manutencao.row(edtCodigo.bind("COD_SETOR").readOnly(),
//                        edtDescricao.bind("DESCRICAO").required("Informe a descrição"));
//         FormCreate();
//     }
//
// A form that does more overrides the handler and calls the base's where its work is wanted. All of them work on a form
// that is never shown.
#pragma once

#include "app/DataModulo.h"
#include "app/forms/Formulario.h"

class TFrModeloCadastro : public Formulario
{
public:
    ~TFrModeloCadastro() override;

    // ---- The search page ----
    Pages Paginas{this, "Paginas"};
    Page Acesso{this, "Acesso"};
    Query TbPrincipal{Dados->IB_Frelvano, this};
    Query qryPesquisa{Dados->IB_Frelvano, this};
    CONTROLS(Grid, grdPesquisa)
    CONTROLS(Edit, edPesquisa)
    CONTROLS(RadioButton, rdbPesquisaInicio, rdbPesquisaQualquerParte, rdbPalavra)
    CONTROLS(CheckBox, cbxOrdenacao)
    CONTROLS(Button, BtInserir, BtEditar, BtFechar)

    // ---- The record page: derived forms put their fields on it, row by row ----
    Page Manutencao{this, "Manutencao"};
    CONTROLS(Label, Label2)
    CONTROLS(Button, btnVoltar, BtExcluir, btnEditar2, BtGravar, BtCancelar, BtAnterior, BtProximo)

    QString Indice;         // the filter column: the expression of the current ordering
    QString IndicePesquisa;
    bool NaoFecha = false;  // with OutraTela: save and cancel leave the form open
    bool Gera_Codigo = false;     // new rows get the next free code; a code taken meanwhile is raised
    bool Descricao_Unica = false; // no two rows with the same Campo_Tabela
    QString Campo_Tabela = QStringLiteral("DESCRICAO");

    // ---- Handlers ----
    virtual void BtInserirClick();
    virtual void BtEditarClick(); // views the current row
    virtual void btnEditar2Click();
    virtual bool BtGravarClick(); // false: refused, and still being edited
    virtual void BtCancelarClick();
    virtual bool BtExcluirClick(); // false: the row is still there
    virtual void BtAnteriorClick();
    virtual void BtProximoClick();
    virtual void btnVoltarClick();
    virtual void BtFecharClick();
    virtual void edPesquisaChange();
    virtual void grdPesquisaTitleClick(int coluna);
    virtual void cbxOrdenacaoClick();

    // Called whenever another row is shown or the row's values came back: after each of the handlers above that does so.
    // Here derived forms reopen their details. Lookups bound to a column follow by themselves.
    virtual void AtualizaTela() {}

    // ---- Modes ----
    bool Editando() const; // a new row or a changed one is on the record page
    void ColocaTabelasReadOnly();
    void TiraTabelasReadOnly();
    void MostraBotoesTag2();
    void EscondeBotoesTag2();

    void PegaIndice(int coluna); // orders and filters by the ordering with this number, counted from 1
    void MudaOrdenacao(int key);
    void VerificaTeclasAtalho(int key);

protected:
    TFrModeloCadastro();

    // ---- Facts of a register ----
    void Titulo(const QString &titulo);
    void DescricaoUnica(const QString &coluna);
    // The audit sentences "CADASTROU O SETOR 7 COMERCIAL", "ALTEROU ..." and "EXCLUIU ...", with the values before the edit.
    void Sentenca(const QString &oQue, const QStringList &colunas);
    void BotaoPesquisa(Button &botao); // beside "Detalhar"
    void BotaoRegistro(Button &botao); // beside "Editar"

    // The end of every constructor, or where its work is wanted: opens the list and prepares the form.
    void FormCreate();

    void FormShow() override;
    void FormActivate() override;
    bool FormCloseQuery() override;
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;
    void FormKeyPress(QChar &key) override;
};
