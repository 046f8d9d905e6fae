// The hand-made list of invoices for one agreement. It is kept in a file from one opening of the dialog to the next.
#include "finance/invoices/relatorios/RelatDuplicata.h"

#include "app/Pergunta.h"
#include "app/RotinasSistema.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/TelaEspera.h"
#include "base/paths.h"
#include "boleto/cooperativa.h"
#include "finance/bank/Remessa.h"
#include "finance/invoices/Comum.h"
#include "report/report.h"
#include "ui/errors.h"

#include <QDir>

using namespace Duplicatas;

namespace {

// Above this computer's own folder: colleagues go on with the same list.
QString arquivoDaSelecao() { return QDir::cleanPath(ArquivoTemporario("../duplicatas Selecionadas no relatorio.xml")); }

// Read without moving, so that the marked one stays marked: who finds it wrong in the report takes it off next.
QList<Chave> chavesDe(const DataSet &selecionadas)
{
    QList<Chave> todas;
    for (int linha = 0; linha < selecionadas.fetchedRows(); ++linha)
        todas << Chave{selecionadas.valueAt(linha, "NumDuplicata").toLongLong(),
                       selecionadas.valueAt(linha, "Filial").toLongLong()};
    return todas;
}

const QString lida =
    "select COD_DUPLICATA, COD_FILIAL, NOME_CLIENTE, CANCELADO, DATA_PAGAMENTO, ENVIADA_PARA_BANCO, " + sqlValorAPagar
    + " as A_PAGAR, (select V.DESCRICAO from CONVENIO_COBRANCA V where V.COD_CONVENIO = COD_CONVENIO_COBRANCA) "
      "as CONVENIO, (select T.DESCRICAO from TIPO_COBRANCA_FATURAMENTO T "
      "where T.COD_TIPO_COBRANCA_FATURAMENTO = DUPLICATA.COD_TIPO_COBRANCA_FATURAMENTO) as FORMA from DUPLICATA where ";

QVariantMap selecionada(const DataRow &duplicata)
{
    return {{"NumDuplicata", duplicata["COD_DUPLICATA"]},
            {"Filial", duplicata["COD_FILIAL"]},
            {"RazaoSocial", duplicata["NOME_CLIENTE"]},
            {"Convenio", duplicata["CONVENIO"]},
            {"Forma", duplicata["FORMA"]},
            {"valor", duplicata["A_PAGAR"]}};
}

bool cancelada(const DataRow &duplicata) { return duplicata["CANCELADO"].toString() == u"T"; }
bool paga(const DataRow &duplicata) { return !duplicata["DATA_PAGAMENTO"].isNull(); }

// The list is kept for days. What became of the others meanwhile is said. A title that is sent twice is registered
// twice.
QList<Chave> queVao(const QList<Chave> &duplicatas, bool porRemessa)
{
    QList<Chave> vao;
    QStringList fora;
    for (const Chave chave : duplicatas) {
        const DataRow duplicata = Dados->IB_Frelvano.row(lida + daChave, chave.valores());
        const char *porque = duplicata.isEmpty()                                                ? "não existe mais"
                             : cancelada(duplicata)                                             ? "cancelada"
                             : paga(duplicata)                                                  ? "paga"
                             : porRemessa && duplicata["ENVIADA_PARA_BANCO"].toString() == u"T" ? "já enviada"
                                                                                                : nullptr;
        if (porque) fora << QStringLiteral("%1 (%2)").arg(chave.numero).arg(porque);
        else vao << chave;
    }
    if (!fora.isEmpty()) Message::warning("Estas duplicatas não serão entregues:\r\n" + fora.join(", "));
    return vao;
}

} // namespace

void TfrmRelatDuplicata::MontaSelecao()
{
    edtConvenioCobranca.lists(ConveniosAtivos(qrConvenioCobranca), "DESCRICAO", {"BANCO"}).onChange([this] {
        static const QHash<QString, QString> nomes{
            {"S", "CARTEIRA SIMPLES"}, {"D", "CARTEIRA DESCONTADA"}, {"O", "OUTRA"}};
        edtCarteira.setValue(nomes.value(qrConvenioCobranca.string("TIPO_CARTEIRA")));
    });
    btnInserirDuplciata.action("Incluir", "adicionar", [this] { IncluiUma(); });
    btnIntervalo.action("Ok", "adicionar", [this] { IncluiIntervalo(); });
    btnExcluirDuplicata.action("Excluir", "remover", [this] {
        if (ConfirmaRetirada(cdsNumeracao, "Duplicata " + cdsNumeracao.string("NumDuplicata"))) cdsNumeracao.remove();
        AtualizaTotalSelecionadas();
    });
    btnLimpar.action("Limpar", "excluir", [this] {
        if (Message::confirm("Deseja realmente apagar todos os itens?", Message::Answer::No)) cdsNumeracao.clear();
        AtualizaTotalSelecionadas();
    });
    grdSelecionadas
        .shows(cdsNumeracao, {{"NumDuplicata", "Duplicata"},
                              "Filial",
                              {"RazaoSocial", "Cliente"},
                              {"Convenio", "Convênio"},
                              "Forma",
                              {"valor", "Valor"}})
        .emptyText("Nenhuma duplicata selecionada");
    tabSelecionar
        .row(edtConvenioCobranca.label("Convênio de Cobrança").important().columns(4),
             edtCarteira.label("Carteira").readOnly().columns(3),
             rdgEnvio.choices({"Enviada para o Banco", "Não Enviada para o Banco"})
                 .label("Marcar como")
                 .important()
                 .columns(5))
        .row(together(edtNumDuplicata.label("Nº Duplicata").columns(4), btnInserirDuplciata),
             edtIntervaloInicio.label("Intervalo de Duplicatas De").columns(2),
             together(edtIntervaloFim.label("Até").columns(3), btnIntervalo),
             cbxSomenteNaoPagas.says("Somente duplicatas não pagas").columns(3))
        .row(together(grdSelecionadas, btnExcluirDuplicata, btnLimpar))
        .row(lblTotal);

    cdsNumeracao.sortBy("NumDuplicata, Filial");
    if (QFile arquivo(arquivoDaSelecao()); arquivo.open(QIODevice::ReadOnly))
        Errors::guard(this, [&] {
            cdsNumeracao.fromXml(arquivo.readAll());
            ReleSelecionadas();
        });
    m_selecaoLida = cdsNumeracao.toXml();
    AtualizaTotalSelecionadas();
}

// The list is kept for days: a discount may have been granted, or a bill taken off.
void TfrmRelatDuplicata::ReleSelecionadas()
{
    EmLotes(chavesDe(cdsNumeracao), "COD_DUPLICATA", "COD_FILIAL", [this](const Sql &estas) {
        for (const DataRow &uma : Dados->IB_Frelvano.rows(lida + estas.text, estas.values)) {
            if (!Listada({uma["COD_DUPLICATA"].toLongLong(), uma["COD_FILIAL"].toLongLong()})) continue;
            cdsNumeracao.edit();
            cdsNumeracao.setAll(selecionada(uma));
            cdsNumeracao.post();
        }
    });
}

// Who only wanted a report leaves what a colleague has chosen meanwhile.
bool TfrmRelatDuplicata::FormCloseQuery()
{
    if (cdsNumeracao.toXml() == m_selecaoLida) return true;
    try {
        Paths::writeWhole(arquivoDaSelecao(), cdsNumeracao.toXml());
    } catch (const std::runtime_error &erro) {
        Message::warning("Não foi possível guardar a lista de duplicatas selecionadas.\r\n" + QString(erro.what()));
    }
    return true;
}

void TfrmRelatDuplicata::AtualizaTotalSelecionadas()
{
    Money total;
    for (int linha = 0; linha < cdsNumeracao.fetchedRows(); ++linha)
        total += cdsNumeracao.valueAt(linha, "valor").value<Money>();
    lblTotal.setText(QStringLiteral("Qtd: %1   Valor Total: %2").arg(cdsNumeracao.fetchedRows()).arg(total.toText()));
}

// ---- Choosing -------------------------------------------------------------------------------------------------------

bool TfrmRelatDuplicata::TemConvenio()
{
    return !edtConvenioCobranca.isEmpty() || edtConvenioCobranca.refuse("Selecione o convênio de cobrança");
}

DataRow TfrmRelatDuplicata::Lida(Chave chave) const
{
    const DataRow duplicata = Dados->IB_Frelvano.row(lida + daChave, chave.valores());
    return cbxSomenteNaoPagas.isChecked() && paga(duplicata) ? DataRow() : duplicata;
}

bool TfrmRelatDuplicata::Listada(Chave duplicata)
{
    return cdsNumeracao.locate({{"NumDuplicata", duplicata.numero}, {"Filial", duplicata.filial}});
}

void TfrmRelatDuplicata::IncluiUma()
{
    const auto recusa = [this](const QString &motivo) { edtNumDuplicata.refuse(motivo); };
    if (edtNumDuplicata.isEmpty()) return recusa("Informe o número da duplicata");
    const auto escolhida = Escolhe(edtNumDuplicata.number());
    if (!escolhida) return;
    const Chave chave = *escolhida;
    if (Listada(chave)) return recusa("Duplicata já selecionada");
    if (!TemConvenio()) return;
    const DataRow duplicata = Lida(chave);
    if (duplicata.isEmpty()) return recusa("Duplicata não encontrada");
    if (cancelada(duplicata))
        return recusa(QStringLiteral("A duplicata %1 está cancelada no sistema").arg(chave.numero));
    if (paga(duplicata)) return recusa("Esta duplicata já está recebida");
    cdsNumeracao.append(selecionada(duplicata));
    edtNumDuplicata.setValue(chave.numero + 1);
    edtNumDuplicata.focus();
    AtualizaTotalSelecionadas();
}

void TfrmRelatDuplicata::IncluiIntervalo()
{
    if (!TemConvenio()) return;
    if (edtIntervaloInicio.value().isNull())
        return void(edtIntervaloInicio.refuse("A duplicata inicial não é um número válido"));
    if (edtIntervaloFim.value().isNull())
        return void(edtIntervaloFim.refuse("A duplicata final não é um número válido"));
    if (edtIntervaloFim.number() < edtIntervaloInicio.number())
        return void(edtIntervaloInicio.refuse("A numeração inicial não pode ser maior que a final"));
    if (!Message::confirm("Deseja realmente incluir todas as\r\nduplicatas no intervalo selecionado?")) return;
    QStringList ambiguas;
    {
        const TelaEspera espera;
        Query numeros(Dados->IB_Frelvano);
        numeros
            .select("select COD_DUPLICATA, min(COD_FILIAL) as COD_FILIAL, count(*) as FILIAIS from DUPLICATA "
                    "where COD_DUPLICATA between :de and :ate and CANCELADO is distinct from 'T' group by "
                    "COD_DUPLICATA")
            .parameter("de", edtIntervaloInicio.value())
            .parameter("ate", edtIntervaloFim.value())
            .open();
        for (bool mais = numeros.first(); mais; mais = numeros.next()) {
            const DataRow duplicata = Lida(Chave::de(numeros));
            if (numeros.integer("FILIAIS") > 1) ambiguas << numeros.string("COD_DUPLICATA");
            else if (!duplicata.isEmpty() && !Listada(Chave::de(numeros))) cdsNumeracao.append(selecionada(duplicata));
        }
    }
    AtualizaTotalSelecionadas();
    for (NumberEdit *numero : {&edtIntervaloFim, &edtIntervaloInicio}) numero->clear(); // else "Ok" waits for them
    edtIntervaloInicio.focus();
    if (!ambiguas.isEmpty())
        edtNumDuplicata.refuse("Estes números existem em mais de uma filial. Inclua-os um a um:\r\n"
                               + ambiguas.join(", "));
}

// ---- Handing over ---------------------------------------------------------------------------------------------------

void TfrmRelatDuplicata::ImprimiSelecionadas()
{
    if (!TemConvenio()) return;
    if (rdgEnvio.index() < 0) return void(rdgEnvio.refuse("Informe se o arquivo vai ser enviado para o banco"));
    if (cdsNumeracao.isEmpty()) return void(edtNumDuplicata.refuse("Nenhuma duplicata selecionada"));
    QList<Chave> duplicatas = chavesDe(cdsNumeracao);
    MostraSelecionadas(duplicatas);

    const bool enviada = rdgEnvio.index() == 0;
    bool porRemessa = enviada && DaCooperativa(); // it makes the slips, without a file
    if (enviada && qrConvenioCobranca.flag("GERA_REMESSA")) {
        const Message::Answer arquivo = Pergunta("Deseja gerar um arquivo de remessa para o banco?\r\n\r\n"
                                                 "Não: as duplicatas só ficam marcadas como enviadas.",
                                                 Message::Answer::Yes);
        if (arquivo == Message::Answer::Cancel) return;
        porRemessa = arquivo == Message::Answer::Yes;
    }
    duplicatas = queVao(duplicatas, porRemessa);
    if (duplicatas.isEmpty()) return;
    const qint64 convenio = edtConvenioCobranca.value().toLongLong();
    if (porRemessa) return RemeteAoBanco(duplicatas, convenio);
    const qint64 perdem = PerdemBoleto(duplicatas, enviada ? convenio : 0);
    if (perdem > 1 // a single one is listed on purpose
        && !Message::confirm(QStringLiteral("%1 destas duplicatas já estão no banco e vão perder o boleto. O que for "
                                            "pago por ele não será reconhecido.\r\nDeseja continuar?")
                                 .arg(perdem),
                             Message::Answer::No))
        return;
    const TelaEspera espera;
    TransactionGuard todas(Dados->IB_Frelvano);
    for (const Chave duplicata : std::as_const(duplicatas))
        EntregaAoBanco(duplicata, convenio, enviada ? Entrega::Enviada : Entrega::NaoEnviada);
    todas.commit();
}

bool TfrmRelatDuplicata::DaCooperativa() const
{
    return Boleto::CobrancaCooperativa(qrConvenioCobranca.string("PADRAO_ARQUIVO_REMESSA")) != Boleto::cobNenhum;
}

void TfrmRelatDuplicata::MostraSelecionadas(const QList<Chave> &duplicatas)
{
    MemoryTable linhas;
    Query uma(Dados->IB_Frelvano);
    Duplicatas::Abre(uma.select(MontaSqlSelect() + " where " + daChave), {});
    linhas.copyStructure(uma);
    for (const Chave duplicata : duplicatas) {
        Duplicatas::Abre(uma, duplicata);
        linhas.copyRows(uma);
    }
    Report relatorio("finance/invoices/simples");
    VisualizarRelatorio(relatorio.data(linhas), true,
                        "Relatório de Duplicatas " + edtConvenioCobranca.text() + " - " + edtCarteira.text(),
                        "Duplicatas selecionadas manualmente");
}
