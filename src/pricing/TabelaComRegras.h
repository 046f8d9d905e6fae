// A rate table and its rules, route by route. Two record forms edit them: one takes the rules from the default ones
// (CadTabela), the other has each typed in full (CadTabelaAvancado). In both, rules are prepared, routes are chosen,
// and every route gets a copy of every rule.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "data/memorytable.h"

class TfrmTabelaComRegras : public TFrModeloCadastro
{
public:
    void BtInserirClick() override;
    bool BtGravarClick() override;
    void BtCancelarClick() override;
    bool BtExcluirClick() override;
    void AtualizaTela() override; // reads the routes of the table again

    void btnApagaRotaClick();
    void btnApagaRegraClick();

    // ---- The stored table ----
    QUERIES(qrRotas, qrRegras)
    Page tabVisualizacao{this, "tabVisualizacao"};
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(Grid, grdRotas, grdRegras)
    CONTROLS(Button, btnInsereRota, btnApagaRota, btnApagaRegra)

    // ---- What is being prepared ----
    MemoryTable cdsIntervalo; // the rules; those that are stored already carry their key
    MemoryTable cdsRotasDisponiveis{{.name = "Cod_Rota", .type = Column::Type::Integer, .label = "Código"},
                                    {.name = "Descricao", .label = "Descrição"},
                                    {.name = "Origem"},
                                    {.name = "Destino"}};
    MemoryTable cdsRotasSelecionadas;
    Page pnlRotas{this, "pnlRotas"};
    CONTROLS(Grid, grdRotasDisponiveis, grdRotasSelecionadas)
    CONTROLS(Button, btnSelecionaRota, btnSelecionaTodas, btnRetiraRota, btnRetiraTodas)

protected:
    explicit TfrmTabelaComRegras(const QString &separador); // between code and description in the audit's sentences

    QVariant Tabela() const { return TbPrincipal.value("COD_TABELA"); }
    QString NomeDaTabela() const { return Tabela().toString() + " " + TbPrincipal.string("DESCRICAO"); }
    QString OndeVale() const; // the current rule: the trail's reader sees its number nowhere else
    void ExcluiRegra();
    void LimpaPreparacao(bool ofereceRotas); // lists those without a rule in this table
    QVariant PrimeiraRota() const;           // of the selected ones
    void CopiaRegrasParaRotas();
    virtual void GravaRegrasDaTabela() { CopiaRegrasParaRotas(); }
    bool EnterPassaBotoes() const override { return !pnlRotas.isVisible() && TFrModeloCadastro::EnterPassaBotoes(); }
    QString SentencaDaTabela(const QString &verbo) const; // "Alterou a tabela 7 - INDÚSTRIA"

private:
    void MontaRotas();
    void MostraRegrasDaRota();
    void Passa(MemoryTable &de, MemoryTable &para, bool todas);

    QUERIES(qrNovaRegra)
    QString m_separador;
};
