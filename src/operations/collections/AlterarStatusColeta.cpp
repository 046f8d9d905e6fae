// Gathers collections of the working branch by their numbers and gives them all one status.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/TelaComum.h"
#include "data/memorytable.h"

class TfrmAlterarStatusColeta : public TfrmTelaComum
{
public:
    TfrmAlterarStatusColeta()
    {
        Titulo("Alterar Status das Coletas");
        edtStatus.lists(Listas::Cadastro(qrStatus, "COLETA_STATUS", "COD_STATUS_COLETA"), "DESCRICAO");
        btnAddColeta.action("Adicionar", "adicionar", [this] { btnAddColetaClick(); });
        Conteudo.row(together(edtColeta.label("Nº da Coleta").columns(4), btnAddColeta))
            .row(grdColetas.shows(cdsColetas).lines(10).emptyText("Informe o número de cada coleta a alterar"))
            .row(edtStatus.label("Alterar as Coletas Para").required("Informe o status para alterar as coletas"));
        FormCreate();
        resize(860, sizeHint().height());
    }

    void btnAddColetaClick()
    {
        const DataRow coleta = Dados->IB_Frelvano.row(
            "select C.COD_COLETA, K.RAZAOSOCIAL as CLIENTE, CARGA.DESTINATARIO as DESTINATARIO, C.DATA, "
            "C.SOLICITANTE, S.DESCRICAO as STATUS from COLETAS C left join CLIENTE K on K.COD_CLIENTE = C.COD_CLIENTE "
            "left join PROC_CARGA_COLETA(C.COD_COLETA, C.COD_FILIAL) CARGA on true "
            "left join COLETA_STATUS S on S.COD_STATUS_COLETA = C.COD_STATUS_COLETA "
            "where C.COD_COLETA = cast(:coleta as bigint) and C.COD_FILIAL = :filial",
            {{"coleta", edtColeta.value()}, {"filial", m_filial}});
        if (coleta.isEmpty()) return void(edtColeta.refuse("Coleta não encontrada"));
        cdsColetas.append(coleta);
        edtColeta.setValue(edtColeta.number() + 1);
        edtColeta.focus();
    }

    void BtGravarClick() override
    {
        if (cdsColetas.isEmpty()) return void(edtColeta.refuse("Nenhuma coleta foi informada"));
        if (!edtStatus.accepts()) return;
        try {
            TransactionGuard todas(Dados->IB_Frelvano);
            for (bool more = cdsColetas.first(); more; more = cdsColetas.next())
                Dados->script.execute(
                    "update COLETAS set COD_STATUS_COLETA = :status "
                    "where COD_COLETA = :coleta and COD_FILIAL = :filial",
                    {{"status", edtStatus.value()}, {"coleta", cdsColetas.value("COD_COLETA")}, {"filial", m_filial}});
            todas.commit();
        } catch (const DatabaseError &error) { // a colleague is writing on it
            if (!error.isLocked()) throw;
            return Message::warning("Nenhuma coleta foi alterada. Verifique a coleta " + cdsColetas.string("COD_COLETA")
                                    + "\r\n\r\n" + error.message());
        }
        cdsColetas.clear();
        Message::information("Coletas alteradas com sucesso");
    }

    QUERIES(qrStatus)
    MemoryTable cdsColetas{{.name = "COD_COLETA", .type = Column::Type::Integer, .label = "Nº Coleta"},
                           {.name = "Cliente", .size = 80},
                           {.name = "Destinatario", .size = 80, .label = "Destinatário"},
                           {.name = "DATA", .type = Column::Type::Date, .label = "Data"},
                           {.name = "SOLICITANTE", .size = 80, .label = "Solicitante"},
                           {.name = "Status", .size = 80}};
    CONTROLS(NumberEdit, edtColeta)
    CONTROLS(Button, btnAddColeta)
    CONTROLS(Grid, grdColetas)
    CONTROLS(LookupBox, edtStatus)

private:
    const QVariant m_filial = Dados->qrFilial.value("COD_FILIAL");
};
REGISTER_FORM(TfrmAlterarStatusColeta);
