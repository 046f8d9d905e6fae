// Exchanges the changes with the other branches, tells what became of each file, and lists what somebody has to settle.
#include "admin/sync/Pendencias.h"
#include "admin/sync/Sincronizacao.h"
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "data/again.h"
#include "data/memorytable.h"

class TfrmImportacaoExportacao : public TfrmTelaComum
{
public:
    TfrmImportacaoExportacao()
    {
        Titulo("Sincronização de Dados");
        BtGravar.action("Sincronizar", "sincronizar", [this] { BtGravarClick(); });
        BtCancelar.setText("Sair");
        grdPendencias.lines(8).emptyText("Nada a resolver").shows(tbPendencias);
        Conteudo.row(lblPendentes)
            .row(mmoRelato.lines(6).readOnly())
            .section("A resolver")
            .row(grdPendencias)
            .row(mmoPendencia.lines(4).readOnly())
            .row(btnUsar.action("Usar esta alteração", "salvar", [this] { Resolve(Pendencias::Usa); })
                     .hint("Faz aqui a alteração da outra filial, que então vale para todas"),
                 btnDescartar.action("Descartar", "excluir", [this] { Resolve(Pendencias::Descarta); })
                     .hint("Fica valendo o que está na matriz"));
        connect(&tbPendencias, &DataSet::rowChanged, this, [this] { MostraInteira(); });
        Atualiza();
        FormCreate();
        resize(1000, sizeHint().height());
    }

    void BtGravarClick() override
    {
        mmoRelato.clear();
        Dados->qrImportaExpotaDados.reopen(); // another computer may have changed the settings
        Dados->qrTabelasExportacao.reopen();
        std::optional<Sincronizacao> exchange;
        if (!Tenta([&] {
                exchange.emplace([this](const QString &file, const QString &result) { Relata(file, result); });
            }))
            return Message::warning(mmoRelato.text());
        using enum Caixa::Sentido;
        const bool cameIn = Tenta([&] {
            exchange->Importa(*Caixa::Configurada(Importacao));
            // A branch that begins with a copy of the head office's settings has both folders the same way round.
            if (Caixa::SaoDuas()) exchange->Importa(*Caixa::Configurada(Exportacao));
        });
        const bool wentOut = Tenta([&] { exchange->Exporta(*Caixa::Configurada(Exportacao)); });
        Atualiza();
        QString summary = QStringLiteral("Arquivos enviados: %1, aplicados: %2, recusados: %3.")
                              .arg(exchange->enviados)
                              .arg(exchange->aplicados)
                              .arg(exchange->recusados);
        if (const int waiting = tbPendencias.fetchedRows())
            summary += QStringLiteral("\r\nAlterações a resolver: %1. Veja a lista.").arg(waiting);
        if (wentOut && cameIn && !exchange->recusados) Message::information("Sincronização concluída.\r\n" + summary);
        else Message::warning("A sincronização não foi completa.\r\n" + summary);
    }

    MemoryTable tbPendencias{{.name = "CODIGO", .type = Column::Type::Integer, .visible = false},
                             {.name = "DESDE", .type = Column::Type::Date, .label = "Desde"},
                             {.name = "FILIAL", .size = 50, .label = "Feita em", .width = 14},
                             {.name = "REGISTRO", .size = 250, .label = "Registro", .width = 34},
                             {.name = "ALTERACAO", .size = 1000, .label = "Alteração", .width = 40},
                             {.name = "MOTIVO", .size = 1000, .label = "Situação", .width = 40}};
    CONTROLS(Label, lblPendentes)
    CONTROLS(Memo, mmoRelato, mmoPendencia)
    CONTROLS(Grid, grdPendencias)
    CONTROLS(Button, btnUsar, btnDescartar)

private:
    void Atualiza()
    {
        const QVariant count = Dados->IB_ConexaoAuxiliar.value(
            "select count(*) from SCRIPT_EXPORTACAO where JA_EXPORTADO = 'F' and COD_FILIAL_ORIGEM is null");
        lblPendentes.setText("Alterações a enviar: " + count.toString());
        tbPendencias.close();
        tbPendencias.clear();
        tbPendencias.open();
        for (QVariantMap row : Pendencias::Lista()) {
            row["DESDE"] = row["DESDE"].toDateTime().date();
            tbPendencias.append(row);
        }
        tbPendencias.first();
        for (Button *button : {&btnUsar, &btnDescartar}) button->setEnabled(tbPendencias.hasRow());
        MostraInteira();
    }
    // The columns cut it.
    void MostraInteira()
    {
        QStringList lines;
        if (tbPendencias.hasRow())
            for (const char *column : {"REGISTRO", "ALTERACAO", "MOTIVO"}) lines << tbPendencias.string(column);
        mmoPendencia.setText(lines.join(u'\n'));
    }

    void Resolve(void (*como)(qint64))
    {
        if (!tbPendencias.hasRow()) return;
        try {
            como(tbPendencias.integer("CODIGO"));
        } catch (const std::runtime_error &error) {
            Message::warning(QString::fromUtf8(error.what()));
        }
        onSameRows({&tbPendencias}, [this] { Atualiza(); }); // one goes on with the next
    }

    void Relata(const QString &arquivo, const QString &resultado)
    {
        mmoRelato.appendPlainText(arquivo.isEmpty() ? resultado : arquivo + "   " + resultado);
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }

    bool Tenta(const std::function<void()> &passo)
    {
        try {
            passo();
            return true;
        } catch (const std::runtime_error &error) {
            Relata({}, QString::fromUtf8(error.what()));
            return false;
        }
    }
};
REGISTER_FORM(TfrmImportacaoExportacao);
