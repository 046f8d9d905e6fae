// The search in the postal-code directory, by state, city, street or code.
#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "base/rotinas.h"

class TfrmPesquisaCep : public TfrmTelaComum
{
public:
    TfrmPesquisaCep()
    {
        Titulo("Pesquisa CEPs");
        Listas::Estados(qrUF).locate("DESCRICAO", Dados->qrFilial.value("UF"));
        qrCidade.select("select LOC_NU, LOC_NO from LOG_LOCALIDADE where UFE_SG = :uf order by LOC_NO").key("LOC_NU");
        abreCidades();
        connect(&qrUF, &DataSet::rowChanged, this, [this] { abreCidades(); });

        qrCep.select("select * from V_CEP(:cep, :rua, :cidade, :uf) order by RUA");
        Conteudo
            .row(edtUF.lists(qrUF, "DESCRICAO").label("UF").columns(2),
                 edtCidade.lists(qrCidade, "LOC_NO").label("Cidade"),
                 edtCep.label("CEP").mask("99.999-999;0").columns(2))
            .row(together(edtLogradouro.label("Logradouro"),
                          btnBusca.action("Busca", "pesquisar", [this] { btnBuscaClick(); })))
            .row(grdCep.lines(9)
                     .shows(qrCep, {{"CEP", "CEP"},
                                    {"TIPO", "Tipo", 10},
                                    {"RUA", "Rua"},
                                    {"BAIRRO", "Bairro", 20},
                                    {"CIDADE", "Cidade", 20},
                                    {"UF", "UF", 4}})
                     .onDoubleClick([this] { BtGravar.click(); }))
            .row(edtComentario.bind(qrCep, "COMENTARIO").label("Comentário"),
                 edtComplemento.bind(qrCep, "BAIRRO_COMPLEMENTO").label("Complemento"))
            .row(edtTipoLocalidade.bind(qrCep, "TIPO_LOCALIDADE").label("Tipo Município"),
                 edtCidadeIbge.bind(qrCep, "COD_CIDADE_IBGE").label("Cidade IBGE"),
                 edtUfIbge.bind(qrCep, "COD_UF_IBGE").label("UF IBGE"),
                 edtCepUnico.bind(qrCep, "CEP_UNICO").label("CEP Único"));
        for (Edit *edit :
             {&edtComentario, &edtComplemento, &edtTipoLocalidade, &edtCidadeIbge, &edtUfIbge, &edtCepUnico})
            edit->readOnly();
        FormCreate();
        resize(820, 620);
    }

    void btnBuscaClick()
    {
        const QString street = edtLogradouro.text().trimmed();
        qrCep.close();
        qrCep.parameter("cep", SoNumeros(edtCep.text()))
            .parameter("rua", street.isEmpty() ? street : "%") // any
            .parameter("cidade", edtCidade.text())
            .parameter("uf", edtUF.text());
        // Also with its type, "Rua Direita", which stands in a column of its own.
        if (street.isEmpty()) qrCep.filter({});
        else qrCep.filter("coalesce(TIPO || ' ', '') || RUA containing :logradouro", {{"logradouro", street}});
        qrCep.open();
        if (!qrCep.isEmpty()) grdCep.setFocus();
    }

    EnderecoCep Escolhido() const
    {
        const QString street = qrCep.string("TIPO") + ' ' + qrCep.string("RUA");
        return {qrCep.string("CIDADE"), street.trimmed(),   qrCep.string("BAIRRO"),
                qrCep.string("CEP"),    qrCep.string("UF"), qrCep.string("COD_CIDADE_IBGE")};
    }

    QUERIES(qrUF)
    Query qrCidade{Dados->IB_Cep, this}, qrCep{Dados->IB_Cep, this};
    CONTROLS(LookupBox, edtUF, edtCidade)
    CONTROLS(Edit, edtCep, edtLogradouro, edtComentario, edtComplemento, edtTipoLocalidade, edtCidadeIbge, edtUfIbge,
             edtCepUnico)
    CONTROLS(Button, btnBusca)
    CONTROLS(Grid, grdCep)

private:
    void abreCidades()
    {
        qrCidade.close();
        qrCidade.parameter("uf", qrUF.value("DESCRICAO"));
        AbreTabela(qrCidade);
    }
};
REGISTER_FORM(TfrmPesquisaCep);

EnderecoCep AbrePesquisaCep()
{
    TfrmPesquisaCep form;
    return form.exec() == QDialog::Accepted ? form.Escolhido() : EnderecoCep();
}
