// The page of the invoice register that lists the collection calls.
#include "finance/invoices/cadastro/CadDuplicatas.h"

#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "base/atend.h"
#include "base/clock.h"

namespace {

// Calls are counted by the installation that takes them, whichever branch one works for.
void numera(DataSet &atendimento)
{
    const QVariant filial = Dados->tbConfig.value("COD_FILIAL");
    atendimento.set("COD_FILIAL", filial);
    atendimento.set(
        "CODIGO", ProximoCodigo("DUPLICATA_ATENDIMENTO", "CODIGO", "where COD_FILIAL = :filial", {{"filial", filial}}));
}

} // namespace

void TfrmCadDuplicata::MontaAtendimentos()
{
    qrAtendimento
        .select("select A.*, T.DESCRICAO, U.NOME from DUPLICATA_ATENDIMENTO A "
                "left join TIPO_ATENDIMENTO T on T.COD_TIPO_ATENDIMENTO = A.COD_TIPO_ATENDIMENTO "
                "left join USUARIO U on U.COD_USUARIO = A.COD_USUARIO "
                "where A.COD_DUPLICATA = :numero and A.COD_FILIAL_DUPLICATA = :filial order by A.DATA, A.HORA")
        .key("CODIGO")
        .key("COD_FILIAL")
        .editable();
    qrAtendimento.onNewRow.push_back([this](DataSet &novo) {
        numera(novo);
        novo.set("COD_DUPLICATA", chave().numero);
        novo.set("COD_FILIAL_DUPLICATA", chave().filial);
        novo.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
        novo.set("DATA", Clock::today());
        novo.set("HORA", Clock::now().time());
        novo.setFlag("AVISAR", false);
    });
    qrAtendimento.beforeWrite.push_back([](DataSet &atendimento) {
        if (atendimento.state() == DataState::Insert) numera(atendimento); // colleagues have taken calls meanwhile
    });
    edtTipoAtendimento.lists(Listas::TiposDeAtendimento(qrTipoAtendimento), "DESCRICAO").alwaysOpen().onChange([this] {
        MostraAtendimentos();
    });
    grdAtendimentos
        .shows(qrAtendimento, {{"DATA", "Data"},
                               {"HORA", "Hora"},
                               {"DESCRICAO", "Tipo", 22},
                               {"NOME", "Usuário", 14},
                               {"COMENTARIO", "Comentário", 44},
                               {"AVISAR", "Avisar"}})
        .onDoubleClick([this] { btnEditarAtendimento.click(); });
    btnRegistrarAtendimento.action("Registrar", "telefone", [this] { RegistrarAtendimento(); });
    btnEditarAtendimento.action("Detalhar", "detalhar", [this] {
        if (qrAtendimento.hasRow()) EscreveAtendimento(false, false);
    });
    btnEcluirAtendimento.action("Excluir", "excluir", [this] { ExcluiAtendimento(); });
    tabAtendimentos.row(edtTipoAtendimento.label("Tipo de atendimento").columns(4), lblTotalAtendimentos)
        .row(together(grdAtendimentos, btnRegistrarAtendimento, btnEditarAtendimento, btnEcluirAtendimento));
    Detalhes.page(tabAtendimentos, "Atendimentos");
}

void TfrmCadDuplicata::MostraAtendimentos()
{
    if (edtTipoAtendimento.isEmpty()) qrAtendimento.filter({});
    else qrAtendimento.filter("A.COD_TIPO_ATENDIMENTO = :tipo", {{"tipo", edtTipoAtendimento.value()}});
    Duplicatas::Abre(qrAtendimento, chave());
    lblTotalAtendimentos.setText(QStringLiteral("Total: %1").arg(qrAtendimento.countRows()));
    btnRegistrarAtendimento.setEnabled(TbPrincipal.hasRow() && TbPrincipal.state() != DataState::Insert);
}

void TfrmCadDuplicata::AvisarAtendimentos()
{
    TelaDuplicata::AvisarAtendimentos();
    MostraAtendimentos();
}

void TfrmCadDuplicata::RegistrarAtendimento(bool obrigatorio)
{
    Registrou_atendimento = EscreveAtendimento(true, obrigatorio);
}

bool TfrmCadDuplicata::EscreveAtendimento(bool novo, bool obrigatorio)
{
    qrAtendimento.setReadOnly(false);
    const AtEnd fim([this] {
        qrAtendimento.setReadOnly(true);
        qrAtendimento.cancel();
    });
    novo ? qrAtendimento.insert() : qrAtendimento.edit();
    if (TfrmAtendimentoDuplicata(qrAtendimento, TbPrincipal, obrigatorio).exec() != Accepted) return false;
    const QVariantMap este{{"CODIGO", qrAtendimento.value("CODIGO")},
                           {"COD_FILIAL", qrAtendimento.value("COD_FILIAL")}};
    MostraAtendimentos();
    if (!qrAtendimento.locate(este)) qrAtendimento.first(); // it may be of another type than the list
    return true;
}

void TfrmCadDuplicata::ExcluiAtendimento()
{
    const QString qual = qrAtendimento.text("DATA") + u' ' + qrAtendimento.string("DESCRICAO");
    if (!qrAtendimento.hasRow()
        || !Message::confirm("Deseja realmente excluir o registro selecionado?\r\n\r\n" + qual, Message::Answer::No))
        return;
    descricao_auditoria = "Excluiu o atendimento da duplicata Nº " + qrAtendimento.string("COD_DUPLICATA")
                          + ", atendimento " + qrAtendimento.string("DESCRICAO");
    ExcluiComAuditoria(qrAtendimento);
    MostraAtendimentos();
}
