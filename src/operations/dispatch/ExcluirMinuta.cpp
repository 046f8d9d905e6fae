// Deletes the dispatch notes of a branch and period: all of them, or none.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/Filtros.h"
#include "app/forms/TelaComum.h"

class TfrmExcluirMinuta : public TfrmTelaComum
{
public:
    TfrmExcluirMinuta()
    {
        Titulo("Manutenção de Minuta");
        qrMinutas
            .select("select COD_MINUTA_DESPACHO, COD_FILIAL from MINUTAS_DESPACHO "
                    "where COD_FILIAL = :filial and DATA between :inicio and :fim")
            .key("COD_MINUTA_DESPACHO")
            .key("COD_FILIAL")
            .editable();
        Conteudo.row(edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO").label("Filial").required("Informe a filial"))
            .row(edtDataInicio.label("Data Lançamento").columns(6),
                 edtDataFim.label("Até").columns(6).rule([this] { return DatasEmOrdem(edtDataInicio, edtDataFim); }));
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        qrMinutas.parameter("filial", edtFilial.value())
            .parameter("inicio", edtDataInicio.value())
            .parameter("fim", edtDataFim.value())
            .reopen();
        if (qrMinutas.isEmpty()) return Message::warning("Nenhum resultado atendeu à consulta");
        if (!Message::confirm(QStringLiteral("Deseja realmente excluir as minutas no período selecionado?\r\n\r\n"
                                             "Minutas: %1")
                                  .arg(qrMinutas.countRows()),
                              Message::Answer::No))
            return;
        qrMinutas.reopen(); // colleagues go on while that is asked
        try {
            TransactionGuard todas(Dados->IB_Frelvano);
            while (qrMinutas.first()) qrMinutas.remove();
            todas.commit();
        } catch (const DatabaseError &erro) { // a colleague is writing on it
            if (!erro.isLocked()) throw;
            return Message::warning("Nenhuma minuta foi excluída. Verifique a minuta "
                                    + qrMinutas.string("COD_MINUTA_DESPACHO") + "\r\n\r\n" + erro.message());
        }
        Message::warning("Finalizado com sucesso");
    }

    QUERIES(qrFilial, qrMinutas)
    CONTROLS(LookupBox, edtFilial)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
};
REGISTER_FORM(TfrmExcluirMinuta);
