// What a stock entry and a stock issue share. Their lines are kept in memory; the save stores the document, its lines
// and what they change in the products' quantities in one transaction, and so does the delete.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "operations/stock/ItensEstoque.h"

class TfrmMovimentoEstoque : public TFrModeloCadastro
{
public:
    void AtualizaTela() override;
    bool BtExcluirClick() override;

    MemoryTable cdsItens;
    QUERIES(qrItens, qrUsuario)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(DateEdit, edtData)
    CONTROLS(LookupBox, edtUsuario)
    CONTROLS(Grid, grdItens)
    CONTROLS(Button, btnAdd, btnExcluiItem)
    CONTROLS(Memo, mmoObs)

protected:
    explicit TfrmMovimentoEstoque(Movimento movimento); // begins the page
    void Conclui();                                     // ends it, after the document's own fields

private:
    void IncluiItens();
    void ExcluiItem();
    void LeItens();
    std::map<qint64, Money> ApagaItens();
    void GravaItens();
    void Move(const QVariant &produto, Money quantidade); // as a line of this document does

    Movimento m_movimento;
    QString m_chave;
};
