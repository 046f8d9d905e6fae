// The settings of the whole installation and the parameters of each kind of document. Nothing is stored before "Ok",
// and then all of it or nothing.
#pragma once

#include "admin/ListaMarcada.h"
#include "app/forms/TelaComum.h"
#include "app/mail/Email.h"

class TfrmConfiguracao : public TfrmTelaComum
{
public:
    TfrmConfiguracao();
    ~TfrmConfiguracao() override;
    void BtGravarClick() override;
    void BtCancelarClick() override;

    CONTROLS(Pages, pgPrincipal, pgCtrc)
    Page tabGeral{this, "tabGeral"}, tabEmail{this, "tabEmail"}, tabServicos{this, "tabServicos"},
        tabClientes{this, "tabClientes"}, tabColetas{this, "tabColetas"}, tabCtrc{this, "tabCtrc"},
        tabManifesto{this, "tabManifesto"}, tabFaturamento{this, "tabFaturamento"}, tabFiliais{this, "tabFiliais"};
    QUERIES(qrRegime)
    CONTROLS(LookupBox, edtRegime)
    CONTROLS(DateEdit, edtRegimeDesde)
    CONTROLS(Button, btnRegimes, btnTestarConexao, btnVerPastas)
    void btnTestarConexaoClick();

private:
    QString AvisoDosTestes() const;
    TEnviar_Email email() const; // over the account as it is typed
    void montaGeral();
    void montaCtrc();
    void montaOperacoes();
    void montaClientes();
    void montaFaturamento();
    void montaFiliais();
    ListaMarcada &lista(const QString &nome, const ListaMarcada::Fatos &fatos);
    QList<Query *> parametros() const;

    std::vector<std::unique_ptr<ListaMarcada>> m_listas;
};
