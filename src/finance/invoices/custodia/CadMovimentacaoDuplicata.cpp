#include "finance/invoices/custodia/CadMovimentacaoDuplicata.h"

#include "app/BancosDasFiliais.h"
#include "app/Filial.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ConfirmarExcluir.h"
#include "base/atend.h"
#include "base/clock.h"
#include "finance/invoices/Comum.h"
#include "finance/invoices/custodia/ItemMovimentacao.h"
#include "report/report.h"

using namespace Duplicatas;
using Kind = Message::Kind;

REGISTER_FORM(TfrmCadMovimentacaoDuplicata);

namespace {

// What the bank's returns record has no TIPO, and is an invoice too.
const QString itens =
    "select I.*, trim(case when I.TIPO = 'M' then 'MINUTA' when DUPLICATA.CANCELADO = 'T' then 'CANCELADA' "
    "when DUPLICATA.DATA_PAGAMENTO is not null then 'PAGA' else 'DUPLICATA' end) as TIPO_DUPL_MINUTA, "
    "coalesce(I.COD_DUPLICATA, I.COD_MINUTA) as COD_DUPL_MINUTA, "
    "coalesce(DUPLICATA.NOME_CLIENTE, I.NOME_CLIENTE) as NOMECLIENTE_DUPL_MINUTA, "
    "coalesce(DUPLICATA.CNPJ, I.CNPJ_CLIENTE) as CNPJ_DUPL_MINUTA, "
    "iif(I.TIPO = 'M', I.VALOR, "
    + ValorNaLista("DUPLICATA")
    + ") as VALOR_DUPL_MINUTA "
      "from DUPLICATA_MOVIMENTACAO_ITEM I "
      "left join DUPLICATA on DUPLICATA.COD_DUPLICATA = I.COD_DUPLICATA and DUPLICATA.COD_FILIAL = "
      "I.COD_FILIAL_DUPLICATA where I.COD_DUPLICATA_MOVIMENTACAO = :numero and I.COD_FILIAL = :filial";

constexpr const char *codigo = "COD_DUPLICATA_MOVIMENTACAO", *codigoDoItem = "COD_MOVIMENTACAO_ITEM";

Chave chaveDa(const DataSet &movimentacao) { return Chave::de(movimentacao, codigo); }

qint64 proximo(const Query &linha, const char *coluna)
{
    return ProximoCodigo(linha.table(), coluna, "where COD_FILIAL = :filial", {{"filial", linha.value("COD_FILIAL")}});
}

void carimba(DataSet &linha, const char *usuario)
{
    linha.set(usuario, Dados->qrUsuario.value("COD_USUARIO"));
    linha.set("DATA_CAD", Clock::today());
    linha.set("HORA_CAD", Clock::now().time());
}

void marcaAlterada(DataSet &movimentacao)
{
    movimentacao.set("DATA_ALTERACAO", Clock::today());
    movimentacao.set("COD_USUARIO_ULTIMA_ALTERACAO", Dados->qrUsuario.value("COD_USUARIO"));
}

QString jaBloqueada(const DataSet &item)
{
    const DataRow custodia = CustodiaDe(Chave::de(item, "COD_DUPLICATA", "COD_FILIAL_DUPLICATA"));
    return custodia.isEmpty()
               ? QString()
               : "Esta duplicata já está bloqueada para ser utilizada somente\r\nna movimentação Nº "
                     + custodia["COD_DUPLICATA_MOVIMENTACAO"].toString() + DaFilial(custodia["COD_FILIAL"]);
}

// TIPO_DUPL_MINUTA also says what became of an invoice.
QString tipo(const DataSet &item) { return item.string("TIPO") == u"M" ? "MINUTA" : "DUPLICATA"; }
QString qual(const DataSet &item) { return tipo(item) + u' ' + item.string("COD_DUPL_MINUTA"); }

// With the invoice's row locked, two clerks can't both find it free.
void reserva(const DataSet &item)
{
    Dados->IB_Frelvano.value("select 1 from DUPLICATA where " + daChave + " with lock",
                             Chave::de(item, "COD_DUPLICATA", "COD_FILIAL_DUPLICATA").valores());
    if (const QString motivo = jaBloqueada(item); !motivo.isEmpty()) throw Recusa(motivo);
}

} // namespace

TfrmCadMovimentacaoDuplicata::TfrmCadMovimentacaoDuplicata()
{
    Titulo("Movimentação de Duplicatas");
    DocumentoDaFilial();
    TbPrincipal
        .select("select M.*, T.DESCRICAO as TIPO, C.NOME as usuarioCad, A.NOME as usuarioAlteracao from "
                "DUPLICATA_MOVIMENTACAO M left join TIPO_MOVIMENTACAO_DUPLICATA T "
                "on T.COD_TIPO_MOVIMEN_DUPL = M.COD_TIPO_MOVIMENTACAO_DUPLICATA "
                "left join USUARIO C on C.COD_USUARIO = M.COD_USUARIO_CAD "
                "left join USUARIO A on A.COD_USUARIO = M.COD_USUARIO_ULTIMA_ALTERACAO")
        .key("COD_DUPLICATA_MOVIMENTACAO")
        .key("COD_FILIAL")
        .editable()
        .orderedBy("COD_DUPLICATA_MOVIMENTACAO", "Número")
        .orderedBy({"COD_FILIAL", "M.COD_FILIAL", "M.COD_FILIAL desc", "Filial"})
        .orderedBy({"DATA_CAD", "M.DATA_CAD", "M.DATA_CAD desc", "Data"})
        .orderedBy("PESSOA_RESPONSAVEL", "Responsável")
        .orderedBy({"TIPO", "T.DESCRICAO", "T.DESCRICAO desc", "Tipo"})
        .setOrderingItem(-1);
    grdPesquisa.shows(TbPrincipal, {"COD_DUPLICATA_MOVIMENTACAO",
                                    "COD_FILIAL",
                                    "DATA_CAD",
                                    "PESSOA_RESPONSAVEL",
                                    "TIPO",
                                    {"OBS", "Observações", 40}});
    Maiusculas();
    AoInserir([this](DataSet &nova) {
        FilialDeTrabalho(nova);
        nova.set(codigo, proximo(TbPrincipal, codigo));
        carimba(nova, "COD_USUARIO_CAD");
        nova.set("PESSOA_RESPONSAVEL", Dados->qrUsuario.value("NOME"));
    });
    AoGravar([](DataSet &movimentacao) {
        if (movimentacao.isModified()) marcaAlterada(movimentacao);
    });
    MontaPagina();
    MontaItens();
    BotaoRegistro(btnImprimir.action("&Imprimir", "imprimir", [this] { btnImprimirClick(); }).whileViewing());
    FormCreate();
}

void TfrmCadMovimentacaoDuplicata::MontaPagina()
{
    Listas::Cadastro(qrTipoMovimentacao, "TIPO_MOVIMENTACAO_DUPLICATA", "COD_TIPO_MOVIMEN_DUPL");
    edtTipoMovimentacao.lists(qrTipoMovimentacao, "DESCRICAO").search("Pesquisa Tipo de Movimentação");
    edtCodTipoMovimentacao.of(edtTipoMovimentacao, "COD_TIPO_MOVIMEN_DUPL", "O código informado não é válido",
                              "Código não encontrado");
    Manutencao
        .row(edtCodigo.bind("COD_DUPLICATA_MOVIMENTACAO").readOnly().columns(1),
             edtFilial.bind("COD_FILIAL").readOnly().columns(1), edtData.bind("DATA_CAD").readOnly().columns(2),
             edtHora.bind("HORA_CAD").label("Hora").readOnly().columns(2),
             edtUsuario.bind("usuarioCad").label("Lançada por").readOnly().columns(2),
             edtAlteracao.bind("DATA_ALTERACAO").label("Alterada em").readOnly().columns(2),
             edtUsuarioAlteracao.bind("usuarioAlteracao").label("Alterada por").readOnly().columns(2))
        .row(edtResponsavel.bind("PESSOA_RESPONSAVEL")
                 .label("Pessoa Responsável")
                 .required("Informe a pessoa responsável", Kind::Information)
                 .columns(6),
             edtCodTipoMovimentacao.label("Código").first().columns(1),
             edtTipoMovimentacao.bind("COD_TIPO_MOVIMENTACAO_DUPLICATA")
                 .label("Tipo de Movimentação")
                 .required("Informe o tipo de movimentação do documento", Kind::Information)
                 .columns(5))
        .row(mmoObs.bind("OBS").label("Observações").capitals().lines(2));
}

void TfrmCadMovimentacaoDuplicata::MontaItens()
{
    qrItens.select(itens + " order by I.COD_MOVIMENTACAO_ITEM")
        .key("COD_MOVIMENTACAO_ITEM")
        .key("COD_FILIAL")
        .editable();
    grdItens
        .shows(qrItens, {{"COD_FILIAL_DUPLICATA", "Filial"},
                         {"COD_DUPL_MINUTA", "Número"},
                         {"TIPO_DUPL_MINUTA", "Tipo", 12},
                         {"NOMECLIENTE_DUPL_MINUTA", "Cliente", 34},
                         {"CNPJ_DUPL_MINUTA", "CNPJ"},
                         {"VALOR_DUPL_MINUTA", "Valor"},
                         {"BLOQUEADO", "Bloq."}})
        .rowColor([](const DataSet &linhas, int linha) {
            return linhas.valueAt(linha, "BLOQUEADO").toString() == u"T" ? QColor() : QColor("#b3261e");
        })
        .lines(7)
        .emptyText("Nenhum documento");
    btnInserirItem.action("&Inserir", "adicionar", [this] { btnInserirItemClick(); }).whileEditing();
    btnDetalhar.action("Liberar", "chave", [this] { btnDetalharClick(); }).whileEditing();
    btnBloquear.action("Bloquear", "bloqueado", [this] { btnBloquearClick(); }).whileEditing();
    btnEcluirContato.action("&Excluir", "remover", [this] { btnEcluirContatoClick(); }).whileEditing();
    Manutencao.row(together(grdItens, btnInserirItem, btnDetalhar, btnBloquear, btnEcluirContato)).row(lblTotal);
}

void TfrmCadMovimentacaoDuplicata::AtualizaTela()
{
    Abre(qrItens, chaveDa(TbPrincipal));
    Money total;
    for (int linha = 0, linhas = qrItens.countRows(); linha < linhas; ++linha)
        total += qrItens.valueAt(linha, "VALOR_DUPL_MINUTA").value<Money>();
    lblTotal.setText(QStringLiteral("Quantidade: %1 Total: %2").arg(qrItens.countRows()).arg(total.toText()));
}

void TfrmCadMovimentacaoDuplicata::BtInserirClick()
{
    if (!BtInserir.isEnabled() || !ContinuaEmOutraFilial("o lançamento")) return;
    m_ultimoNumero = 0;
    m_ultimoFoiMinuta = false;
    TFrModeloCadastro::BtInserirClick();
}

bool TfrmCadMovimentacaoDuplicata::Confere()
{
    return Manutencao.accepts()
           && (!qrItens.isEmpty()
               || btnInserirItem.refuse("Nenhum documento foi informado para esta movimentação.\r\n"
                                        "É necessário informar pelo menos um item na movimentação.",
                                        Kind::Information));
}

bool TfrmCadMovimentacaoDuplicata::BtGravarClick()
{
    if (!TFrModeloCadastro::BtGravarClick()) return false;
    TbPrincipal.refreshRow();
    return true;
}

// ---- Items ----------------------------------------------------------------------------------------------------------

void TfrmCadMovimentacaoDuplicata::MudaItens(const std::function<void()> &mudanca)
{
    const AtEnd desiste([this] { qrItens.cancel(); });
    TransactionGuard junto(Dados->IB_Frelvano);
    mudanca();
    junto.commit();
    marcaAlterada(TbPrincipal);
    AtualizaTela();
}

void TfrmCadMovimentacaoDuplicata::btnInserirItemClick()
{
    if (!Editando()) return;
    TfrmItemMovimentacaoDuplicata escolha;
    if (m_ultimoNumero > 0)
        for (NumberEdit *numero : {&escolha.edtNumDuplicata, &escolha.edtCodMinuta})
            numero->setValue(m_ultimoNumero + 1);
    escolha.Paginas.activate(m_ultimoFoiMinuta ? escolha.tabMinuta : escolha.tabDuplicata);
    if (escolha.exec() != Accepted) return;

    if (TbPrincipal.state() == DataState::Insert && !TbPrincipal.isRetained())
        // A colleague may have been quicker, and a return file that is being read takes numbers, too.
        ComCodigoLivre(proximo(TbPrincipal, codigo), [this](qint64 livre) {
            TbPrincipal.set(codigo, livre);
            TbPrincipal.postRetaining();
        });
    const QVariantMap item = escolha.Item();
    MudaItens([&] {
        qrItens.insert();
        qrItens.setAll(item);
        for (const char *coluna : {codigo, "COD_FILIAL"}) qrItens.set(coluna, TbPrincipal.value(coluna));
        carimba(qrItens, "COD_USUARIO");
        qrItens.setFlag("BLOQUEADO", true);
        reserva(qrItens);
        PostaComCodigoLivre(qrItens, codigoDoItem, proximo(qrItens, codigoDoItem));
    });
    m_ultimoFoiMinuta = item.contains("COD_MINUTA");
    m_ultimoNumero = item[m_ultimoFoiMinuta ? "COD_MINUTA" : "COD_DUPLICATA"].toLongLong();
}

void TfrmCadMovimentacaoDuplicata::btnDetalharClick()
{
    if (Editando() && qrItens.flag("BLOQUEADO")
        && Message::confirm("Deseja realmente liberar este documento para ser\r\nutilizado em outra movimentação?"
                            "\r\n\r\n"
                            + qual(qrItens)))
        MudaBloqueio(false);
}

void TfrmCadMovimentacaoDuplicata::btnBloquearClick()
{
    if (!Editando() || !qrItens.hasRow() || qrItens.flag("BLOQUEADO")) return;
    if (const QString motivo = jaBloqueada(qrItens); !motivo.isEmpty()) return Message::information(motivo);
    if (Message::confirm("Deseja realmente bloquear este documento para não ser\r\nutilizado em outra movimentação?"
                         "\r\n\r\n"
                         + qual(qrItens)))
        MudaBloqueio(true);
}

void TfrmCadMovimentacaoDuplicata::MudaBloqueio(bool bloqueado)
{
    MudaItens([&] {
        if (bloqueado) reserva(qrItens);
        qrItens.edit();
        qrItens.setFlag("BLOQUEADO", bloqueado);
        descricao_auditoria =
            QStringLiteral("%1 o documento %2 - %3 no valor de %4 da movimentação Nº %5, "
                           "responsável %6")
                .arg(bloqueado ? "Bloqueou" : "Desbloqueou", qrItens.string("COD_DUPL_MINUTA"), tipo(qrItens),
                     qrItens.money("VALOR_DUPL_MINUTA").toText(), edtCodigo.text(), edtResponsavel.text());
        PostaComAuditoria(qrItens);
    });
}

void TfrmCadMovimentacaoDuplicata::btnEcluirContatoClick()
{
    if (!Editando() || !ConfirmaRetirada(qrItens, qual(qrItens))) return;
    descricao_auditoria = QStringLiteral("Removeu a %1 Nº %2 da movimentação de duplicatas Nº %3")
                              .arg(qrItens.string("TIPO") == u"M" ? "minuta" : "duplicata",
                                   qrItens.string("COD_DUPL_MINUTA"), edtCodigo.text());
    MudaItens([this] { ExcluiComAuditoria(qrItens); });
}

void TfrmCadMovimentacaoDuplicata::btnImprimirClick()
{
    if (!TbPrincipal.hasRow()) return;
    Query retidos(Dados->IB_Frelvano);
    Abre(retidos.select(itens + " and I.BLOQUEADO = 'T' order by iif(I.TIPO = 'M', 1, 0), COD_DUPL_MINUTA"),
         chaveDa(TbPrincipal));
    Report relatorio("finance/invoices/movimentacao");
    relatorio.data(retidos)
        .set("NUMERO", edtCodigo.text())
        .set("FILIAL", edtFilial.text())
        .set("DIA", edtData.text())
        .set("RESPONSAVEL", edtResponsavel.text())
        .set("MOVIMENTO", edtTipoMovimentacao.text())
        .set("NOTA", mmoObs.text());
    VisualizarRelatorio(relatorio, true, "Movimentação de Duplicatas", {});
}
