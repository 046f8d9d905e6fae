// The bills of lading on the invoice form. Those of a new invoice wait for its save; on a saved one they count at once.
#include "finance/invoices/cadastro/TelaDuplicata.h"

#include "app/Listas.h"
#include "app/Registros.h"
#include "app/forms/OutraTela.h"
#include "base/atend.h"

using namespace Duplicatas;
using Kind = Message::Kind;

namespace {

const QString umCtrc =
    "select " + viajaEm + " as MANIFESTO, " + PorQueNaoVale("C") + " as SITUACAO, " + entregueEm + R"( as DATA_ENTREGA,
           C.*, C.CODIGO as COD_CTRC, C.COD_FILIAL as COD_FILIAL_CTRC, R.DESCRICAO as ROTA,
           O.RAZAOSOCIAL as REMETENTE, D.RAZAOSOCIAL as DESTINATARIO,
           P.CNPJ || ' - ' || P.RAZAOSOCIAL
               || iif(exists (select 1 from CLIENTE I where I.CNPJ = P.CNPJ and I.COD_CLIENTE <> P.COD_CLIENTE),
                      coalesce(', ' || nullif(nullif(P.NOMEFANTASIA, ''), P.RAZAOSOCIAL), '')
                          || coalesce(', inscrição ' || P.INSCRICAO, '')
                          || coalesce(', ' || P.ENDERECO_ENTREGA_CIDADE, ''),
                      '') as PAGADOR,
           case C.COD_PAGADOR when C.COD_CLIENTE_ORIGEM then 'CIF' when C.COD_CLIENTE_DESTINO then 'FOB'
                              when C.COD_CONSIGNATARIO then 'Consignatário' else 'Redespacho' end as QUEM_PAGA,
           B.COD_CTRC as BLOQUEADO, B.MOTIVO, V.COD_DUPLICATA as JA_COBRADO
    from CTRC C
    left join CTRC V on V.CODIGO = C.ANULAR_COD and V.COD_FILIAL = C.COD_FILIAL
    left join ROTA R on R.COD_ROTA = C.COD_ROTA
    left join CLIENTE O on O.COD_CLIENTE = C.COD_CLIENTE_ORIGEM
    left join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO
    left join CLIENTE P on P.COD_CLIENTE = C.COD_PAGADOR
    left join CTRC_BLOQUEADOS B on B.COD_CTRC = C.CODIGO and B.COD_FILIAL_CTRC = C.COD_FILIAL
    where C.CODIGO = :numero and C.COD_FILIAL = :filial)";

Chave chaveDo(const DataSet &ctrc) { return Chave::de(ctrc, "COD_CTRC", "COD_FILIAL_CTRC"); }
QString dito(Chave ctrc) { return QStringLiteral("%1 da filial %2").arg(ctrc.numero).arg(ctrc.filial); }
bool localiza(DataSet &ctrcs, Chave ctrc)
{
    return ctrcs.locate({{"COD_CTRC", ctrc.numero}, {"COD_FILIAL_CTRC", ctrc.filial}});
}

} // namespace

void TelaDuplicata::MontaCtrcs()
{
    qrLocalizaCtrc.select(umCtrc);
    Abre(Duplicatas::Ctrcs(qrItensDuplicata), {});
    cdsCtrcsDoCliente.copyStructure(qrItensDuplicata);
    cdsCtrcsDoCliente.sortBy("COD_CTRC");
    Duplicatas::MostraCtrcs(grdCtrcs, qrItensDuplicata);
    grdCtrcs.lines(6).onDoubleClick([this] {
        if (Ctrcs().hasRow() && Message::confirm("Deseja visualizar os dados do CTRC?")) MostraCtrc(Ctrcs());
    });
    AddCtrcManual.action("Adicionar", "adicionar", [this] { AddCtrcManualClick(); });
    btnRemoverCtrc.action("Remover", "remover", [this] { btnRemoverCtrcClick(); });
    tabCtrcs
        .row(edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO").label("Filial do CTRC").whileEditing().columns(4),
             together(edtCodCtrc.label("Nº CTRC").whileEditing().columns(5), AddCtrcManual.whileEditing(),
                      btnRemoverCtrc.whileEditing()))
        .row(grdCtrcs)
        .row(lblResumo);
}

void TelaDuplicata::MostraCtrcs()
{
    if (!Nova()) Abre(qrItensDuplicata, chave());
    if (grdCtrcs.model().dataset() != &Ctrcs()) Duplicatas::MostraCtrcs(grdCtrcs, Ctrcs());
    const Soma soma = SomaValoresCTRC(Ctrcs());
    lblResumo.setText(QStringLiteral("Quantidade: %1 Total: %2").arg(soma.quantidade).arg(soma.valor.toText()));
}

void TelaDuplicata::MostraCtrc(const DataSet &ctrc)
{
    const Chave este = chaveDo(ctrc);
    MostraRegistro("TfrmCadCTRC", {{"CODIGO", este.numero}, {"COD_FILIAL", este.filial}});
    if (!Nova() || !localiza(cdsCtrcsDoCliente, este)) return MostraCtrcs();
    const Soma antes = SomaValoresCTRC(cdsCtrcsDoCliente);
    Abre(qrLocalizaCtrc, este); // he may have corrected it there
    cdsCtrcsDoCliente.remove();
    cdsCtrcsDoCliente.copyRows(qrLocalizaCtrc);
    if (SomaValoresCTRC(cdsCtrcsDoCliente) != antes) SegueCtrcs(antes.desconto);
    localiza(cdsCtrcsDoCliente, este);
}

// ---- Which bill may come on -----------------------------------------------------------------------------------------

bool TelaDuplicata::PodeFaturar()
{
    const Query &ctrc = qrLocalizaCtrc;
    const auto recusa = [this](const QString &motivo) { return edtCodCtrc.refuse(motivo, Kind::Information); };
    if (!ctrc.hasRow()) return recusa("CTRC não encontrado.\r\nEle já pode ter sido faturado em outra duplicata.");
    if (ctrc.flag("CANCELADO"))
        return recusa("Este CTRC está cancelado.\r\nMotivo: " + ctrc.string("MOTIVO_CANCELADO"));
    if (const QString situacao = ctrc.string("SITUACAO"); !situacao.isEmpty())
        return recusa("Este CTRC não é mais cobrado: " + situacao);
    if (!ctrc.isNull("COD_DUPLICATA"))
        return recusa("Este CTRC já foi faturado. Verifique os dados.\r\n\r\nCTRC: " + ctrc.string("CODIGO")
                      + "\r\nDuplicata: " + ctrc.string("COD_DUPLICATA"));
    if (ctrc.isNull("MANIFESTO") && !Message::confirm("Este CTRC ainda não foi manifestado.\r\nDeseja continuar?"))
        return false;
    if (!ctrc.isNull("BLOQUEADO"))
        return edtCodCtrc.refuse("Este CTRC está bloqueado.\r\nMotivo: " + ctrc.string("MOTIVO"));
    if (!VerificaCtrc()) return false;
    if (localiza(Ctrcs(), chaveDo(ctrc)))
        return edtCodCtrc.refuse("O CTRC " + ctrc.string("CODIGO") + " já foi adicionado à lista");
    if (!ctrc.isNull("JA_COBRADO")
        && !Message::confirm("Este CTRC substitui o CTRC " + ctrc.string("ANULAR_COD") + ", já cobrado na duplicata "
                                 + ctrc.string("JA_COBRADO") + ".\r\nDeseja cobrá-lo também?",
                             Message::Answer::No))
        return false;
    return TbPrincipal.isNull("DATA_PAGAMENTO")
           || Message::confirm("Esta duplicata já foi paga: o valor deste CTRC não será mais cobrado.\r\n"
                               "Deseja continuar?",
                               Message::Answer::No);
}

bool TelaDuplicata::VerificaCtrc()
{
    Query &ctrc = qrLocalizaCtrc;
    if (PagosPorOutro(ctrc, TbPrincipal.string("COD_CLIENTE")).isEmpty()) return true;
    if (Message::confirm(QStringLiteral("Este CTRC está cadastrado como %1\r\n"
                                        "e seu pagamento é de responsabilidade do cliente\r\n%2.\r\n\r\n"
                                        "Deseja ir para o cadastro do CTRC e verificar seus dados?")
                             .arg(ctrc.string("QUEM_PAGA"), ctrc.string("PAGADOR")),
                         Message::Answer::No))
        MostraCtrc(ctrc);
    edtCodCtrc.focus();
    return false;
}

// ---- Adding and removing --------------------------------------------------------------------------------------------

void TelaDuplicata::AddCtrcManualClick()
{
    if (!Editando()) return;
    if (edtCliente.isEmpty()) return void(edtCnpj.refuse("Informe o cliente antes de lançar um CTRC"));
    if (edtFilial.isEmpty()) return void(edtFilial.refuse("Informe a filial"));
    if (edtCodCtrc.isEmpty()) return;
    const Chave ctrc{edtCodCtrc.number(), edtFilial.value().toLongLong()};
    Abre(qrLocalizaCtrc, ctrc);
    if (!PodeFaturar()) return edtCodCtrc.focus();

    const QString frase = "Incluiu o CTRC " + dito(ctrc) + " de forma manual na duplicata Nº " + edtNumero.text()
                          + " do cliente " + DoCliente(TbPrincipal) + NaTela();
    const QVariant pagador = qrLocalizaCtrc.value("COD_PAGADOR");
    MudaCtrcs([&] {
        if (Nova()) return cdsCtrcsDoCliente.copyRows(qrLocalizaCtrc);
        IncluiCtrc(chave(), ctrc, frase, TbPrincipal.flag("CANCELADO"));
        Abre(qrLocalizaCtrc, ctrc); // a colleague may have corrected it while the questions stood
        if (qrLocalizaCtrc.value("COD_PAGADOR") != pagador)
            throw Recusa("O CTRC " + dito(ctrc) + " acaba de mudar: outro cliente paga o frete");
    });
    localiza(Ctrcs(), ctrc);
    edtCodCtrc.setValue(ctrc.numero + 1);
    edtCodCtrc.focus();
}

void TelaDuplicata::btnRemoverCtrcClick()
{
    if (!Editando() || !Ctrcs().hasRow()) return;
    const Chave ctrc = chaveDo(Ctrcs());
    if (!Message::confirm((Nova() ? "Deseja realmente excluir o registro selecionado?"
                                  : "Deseja realmente excluir o item selecionado?")
                              + ("\r\n\r\nCTRC " + dito(ctrc)),
                          Message::Answer::No))
        return;
    const QString frase = "Excluiu o CTRC " + dito(ctrc) + " da duplicata Nº " + edtNumero.text() + ", nosso número "
                          + TbPrincipal.string("NOSSO_NUMERO") + " do cliente " + DoCliente(TbPrincipal) + NaTela();
    MudaCtrcs([&] { Nova() ? cdsCtrcsDoCliente.remove() : RetiraCtrc(chave(), ctrc, frase); });
}

// On a saved invoice the change stays when the edit is cancelled, so value and slip are stored with it. What else was
// typed is put aside meanwhile and still waits for "Salvar".
void TelaDuplicata::MudaCtrcs(const std::function<void()> &mudanca)
{
    const Money descontoAnterior = SomaValoresCTRC(Ctrcs()).desconto;
    if (Nova()) {
        mudanca();
        return SegueCtrcs(descontoAnterior);
    }
    QVariantMap digitado;
    for (const Column &coluna : TbPrincipal.columns())
        if (coluna.name != u"VALOR" && TbPrincipal.isModified(coluna.name))
            digitado[coluna.name] = TbPrincipal.value(coluna.name);
    std::optional<TransactionGuard> junto(std::in_place, Dados->IB_Frelvano);
    ConfereSituacao(); // nobody receives or cancels it from here on
    TbPrincipal.cancel();
    const AtEnd retoma([&] {
        junto.reset();
        Errors::guard(this, [&] {
            TbPrincipal.cancel();
            TbPrincipal.edit();
            TbPrincipal.setAll(digitado);
            MostraCtrcs();
        });
    });
    TbPrincipal.lockRow(); // shown as it is now
    mudanca();
    TbPrincipal.edit();
    SegueCtrcs(descontoAnterior);
    GeraDadosBancarios();
    descricao_auditoria = "Mudou os CTRCs da duplicata Nº " + edtNumero.text() + NaTela();
    GravaAuditoria(false, TbPrincipal);
    TbPrincipal.post([&junto] { junto->commit(); });
}

void TelaDuplicata::SegueCtrcs(Money descontoAnterior)
{
    MostraCtrcs();
    const Soma soma = SomaValoresCTRC(Ctrcs());
    TbPrincipal.set("VALOR", QVariant::fromValue(soma.valor));
    if (const Money desconto = TbPrincipal.money("DESCONTO"); desconto.isZero() || desconto == descontoAnterior)
        TbPrincipal.set("DESCONTO", QVariant::fromValue(soma.desconto)); // what somebody typed stays
}

void TelaDuplicata::GravaCtrcsDaNova()
{
    // Whoever holds the counter's row knows all numbers that are given.
    Dados->IB_Frelvano.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = coalesce(NUM_DUPLICATA, 0) + 1");
    if (ComNumero(chave().numero).size() > 1)
        throw Recusa("Outra filial acaba de gravar uma duplicata com este número.\r\nSalve de novo.");
    Registros::GravaAuditoria(
        {"INSERT", "DUPLICATA", "Duplicatas", edtNumero.text(),
         "Cadastrou a duplicata Nº " + edtNumero.text() + " do cliente " + DoCliente(TbPrincipal) + NaTela()});
    for (bool mais = cdsCtrcsDoCliente.first(); mais; mais = cdsCtrcsDoCliente.next()) {
        const Chave ctrc = chaveDo(cdsCtrcsDoCliente);
        IncluiCtrc(chave(), ctrc,
                   "Incluiu o CTRC " + dito(ctrc) + " na duplicata Nº " + edtNumero.text() + " do cliente "
                       + DoCliente(TbPrincipal));
    }
    // Until now a bill could still be corrected, and the invoice would ask for its former price.
    for (const DataRow &agora : Dados->IB_Frelvano.rows(
             "select CODIGO as COD_CTRC, COD_FILIAL as COD_FILIAL_CTRC, COD_PAGADOR, VALOR_TOTAL, "
             "DESCONTO_PARA_DUPLICATA from CTRC where COD_DUPLICATA = :numero and COD_FILIAL_DUPLICATA = :filial",
             chave().valores()))
        if (!cdsCtrcsDoCliente.locate(agora)) {
            localiza(cdsCtrcsDoCliente, {agora["COD_CTRC"].toLongLong(), agora["COD_FILIAL_CTRC"].toLongLong()});
            throw Recusa("O CTRC " + agora["COD_CTRC"].toString()
                         + " mudou depois de ser adicionado aqui.\r\n"
                           "Remova-o da lista e adicione-o de novo.");
        }
}
