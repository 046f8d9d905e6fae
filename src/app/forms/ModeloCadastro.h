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
// that is never shown; other windows use it through app/forms/OutraTela.h.
#pragma once

#include "app/forms/Busca.h"
#include "app/forms/Formulario.h"
#include "ui/bar.h"
#include "ui/errors.h"

#include <optional>

class TFrModeloCadastro : public Formulario
{
public:
    ~TFrModeloCadastro() override;

    CONTROLS(Label, Label2) // the form's title
    CONTROLS(Picture, imgAcao)
    CONTROLS(Label, lblAcao) // "Consultando", "Inserindo", "Alterando", "Excluindo"
    CONTROLS(Pages, Paginas)
    QUERIES(TbPrincipal, qryPesquisa)

    // ---- The search page ----
    Page Acesso{this, "Acesso"};
    CONTROLS(Edit, edPesquisa)
    CONTROLS(RadioButton, rdbPesquisaInicio, rdbPesquisaQualquerParte, rdbPalavra)
    CONTROLS(CheckBox, cbxOrdenacao)
    CONTROLS(Grid, grdPesquisa)
    CONTROLS(Button, BtInserir, BtEditar, BtFechar)

    // ---- The record page: derived forms put their fields on it, row by row ----
    Page Manutencao{this, "Manutencao"};
    CONTROLS(Button, btnVoltar, btnEditar2, BtExcluir, BtGravar, BtCancelar, BtAnterior, BtProximo)

    bool NaoFecha = false;        // with OutraTela: save and cancel leave the form open
    bool Gera_Codigo = false;     // new rows get the next free code; one that was taken meanwhile is raised
    bool Descricao_Unica = false; // no two rows with the same Campo_Tabela
    QString Campo_Tabela = QStringLiteral("DESCRICAO");
    const QString &Indice() const { return m_busca.Indice; } // the filter column

    // ---- Handlers ----
    virtual void BtInserirClick();
    virtual void BtEditarClick(); // views the current row
    virtual void btnEditar2Click();
    virtual bool BtGravarClick(); // false: nothing was stored; a refused row is still being edited
    virtual void BtCancelarClick();
    virtual bool BtExcluirClick(); // false: the row is still there
    virtual void BtAnteriorClick();
    virtual void BtProximoClick();
    virtual void btnVoltarClick();
    virtual void BtFecharClick();
    virtual void edPesquisaChange();
    virtual void cbxOrdenacaoClick();

    // Called whenever another row or its stored values are shown: at the end of each of the handlers above that does
    // so. Here derived forms reopen their details. Lookups bound to a column follow by themselves.
    virtual void AtualizaTela() {}
    void ReleTela(); // the same record again: the rows that are marked in its lists stay so

    // Shows the row with this value, also when the list is filtered to others.
    // False, and the row as it was, without one.
    bool Localiza(const QString &coluna, const QVariant &valor);

    // Gives the new record up for the one with this value: it is registered already.
    void TrocaPeloExistente(const QString &coluna, const QVariant &valor);

    // What came of the record. A form opened for one closes with Ok only when it is Gravado or Existente.
    enum class Desfecho { Nenhum, Gravado, Existente, Excluido };
    Desfecho desfecho() const { return m_desfecho; }
    // A transaction that is held when it opens is somebody else's, and waits aside until it closes.
    bool GravaPorSi() const { return !m_parteDeQuemAbre && !m_transacao; }
    int exec() override;

    // ---- Modes ----
    bool Editando() const; // a new or changed row is on the record page
    void ColocaTabelasReadOnly();
    void TiraTabelasReadOnly();
    void MostraBotoesTag2();
    void EscondeBotoesTag2();
    void PegaIndice(int coluna) { m_busca.PegaIndice(coluna); }

protected:
    TFrModeloCadastro();

    // "Editar" without its button, for an action that has a button and a right of its own.
    void Edita();

    // ---- Facts of a register ----
    void Titulo(const QString &titulo);
    void DescricaoUnica(const QString &coluna);
    void Maiusculas(const QStringList &menos = {}); // texts are kept in capitals, but for these columns
    // The audit sentences "CADASTROU O SETOR 7 COMERCIAL", "ALTEROU ..." and "EXCLUIU ...", the latter two with the
    // values before the edit. What is no column stands there as a word. A descricao_auditoria set by the form goes
    // before them.
    void Sentenca(const QString &oQue, const QStringList &colunas);
    // What no field shows: the columns of a new row, and of each one that is saved. AoInserir(FilialDeTrabalho)
    void AoInserir(DataSet::Hook preenche);
    void AoGravar(DataSet::Hook preenche);
    // What belongs to the row and is written after it, in one transaction with it: when something fails, nothing is
    // stored and the form is still being edited. GravaJunto([this] { GravaComposicao(); })
    void GravaJunto(std::function<void()> itens);
    // A document is corrected where it was entered, when that branch has a database of its own.
    void DocumentoDaFilial(const QString &coluna = QStringLiteral("COD_FILIAL")) { m_filial = coluna; }
    // From "Novo" or "Editar" on, all that is written waits in one transaction: the save commits it,
    // cancelling undoes it.
    void SeguraTransacao() { m_seguraAoInserir = m_seguraAoEditar = true; }
    // "Editar" locks the row against other stations until it is saved or cancelled; so it holds a transaction, too.
    void TravaAoEditar() { m_trava = m_seguraAoEditar = true; }
    // Its records stand and fall with the transaction of the window that opens it, as the notas of a bill do. Those
    // of other forms are committed by themselves.
    void ParteDeQuemAbre() { m_parteDeQuemAbre = true; }
    void BotaoPesquisa(Button &botao); // beside "Detalhar"
    void BotaoRegistro(Button &botao); // beside "Excluir"

    // The end of every constructor, or where its work is wanted: opens the list and prepares the form.
    void FormCreate();

    // The fields' own checks in the order of the page; the first one that fails says so. The save begins with it.
    virtual bool Confere() { return Manutencao.accepts(); }
    // Asked of the row as it now stands on the server, before it is edited or deleted. They say themselves why not.
    virtual bool PodeEditar() { return true; }
    virtual bool PodeExcluir() { return true; }
    virtual bool PodeCancelar();          // what was typed into a new record is given up by who says so
    static void AvisaEmUso();             // "Não é possível excluir este registro"
    bool Repetido(const QString &coluna); // another row of the table has the same value

    void FormShow() override;
    void FormActivate() override;
    bool FormCloseQuery() override;
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;
    void FormKeyPress(QChar &key) override;
    bool EnterPassaBotoes() const override { return Editando() && !m_novo; } // a stored record has its lines and price
    virtual void VerificaTeclasAtalho(int &key);

    QString AcaoDeAlteracao() const override { return QStringLiteral("UPDATE"); }
    QString ChaveDaTabela(const QString &tabela) const override;
    bool Replica(Query &tabela) const override;

private:
    enum class Modo { Pesquisa, Consulta, Edicao };
    void Mostra(Modo modo);
    void MostraAcao(const char *acao);
    void DsPrincipalStateChanged();
    void Anda(bool adiante);
    QString SentencaDe(const char *verbo) const;
    bool DescricaoRepetida();
    void ZeraValoresNulos();
    bool Posta(); // with the next code when the row's was taken meanwhile
    void Escreve();
    void FechaSeOutraTela();
    void Fecha();
    bool Rele(bool travando); // false: the row is gone or taken, and the user knows
    bool CorrigeLa();         // the document's branch does, and the user knows
    void Segura();
    void Solta(); // undoes what the held transaction wrote
    void LimpaPesquisa();
    void MostraTeclas();

    Busca m_busca{TbPrincipal,
                  {edPesquisa, rdbPesquisaInicio, rdbPesquisaQualquerParte, rdbPalavra, cbxOrdenacao, grdPesquisa},
                  Acesso};
    Bar *m_barraPesquisa = new Bar(this), *m_barraRegistro = new Bar(this);
    QString m_oQue, m_filial;
    QStringList m_colunasSentenca;
    std::optional<QStringList> m_maiusculasMenos;
    std::vector<DataSet::Hook> m_aoGravar;
    std::vector<std::function<void()>> m_itens;
    Desfecho m_desfecho = Desfecho::Nenhum;
    bool m_seguraAoInserir = false, m_seguraAoEditar = false, m_trava = false, m_parteDeQuemAbre = false;
    bool m_novo = false;     // until it is saved, though parts of it may stand on the server before
    bool m_digitado = false; // something has been typed since it is
    std::unique_ptr<TransactionGuard> m_transacao; // the held one
    Errors::Handler m_erros;
};

void FilialDeTrabalho(DataSet &linha); // fills in COD_FILIAL
