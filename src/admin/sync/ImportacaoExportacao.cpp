// Exchanges the changes with the other branches, and tells what became of each file.
#include "admin/sync/Sincronizacao.h"
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"

class TfrmImportacaoExportacao : public TfrmTelaComum
{
public:
    TfrmImportacaoExportacao()
    {
        Titulo("Sincronização de dados");
        BtGravar.action("Sincronizar", "sincronizar", [this] { BtGravarClick(); });
        BtCancelar.setText("Sair");
        mmoRelato.setMinimumWidth(640);
        Conteudo.row(lblPendentes).row(mmoRelato.lines(14).readOnly());
        ContaPendentes();
        FormCreate();
    }

    void BtGravarClick() override
    {
        mmoRelato.clear();
        Dados->qrImportaExpotaDados.reopen();
        std::optional<Sincronizacao> troca;
        if (!Tenta([&] {
                troca.emplace([this](const QString &arquivo, const QString &como) { Relata(arquivo, como); });
            }))
            return Message::warning(mmoRelato.text());
        using enum Caixa::Sentido;
        const bool saiu = Tenta([&] { troca->Exporta(*Caixa::Configurada(Exportacao)); });
        const bool entrou = Tenta([&] { troca->Importa(*Caixa::Configurada(Importacao)); });
        ContaPendentes();
        const QString resumo = QStringLiteral("Arquivos enviados: %1, aplicados: %2, recusados: %3.")
                                   .arg(troca->enviados).arg(troca->aplicados).arg(troca->recusados);
        if (saiu && entrou && !troca->recusados) Message::information("Sincronização concluída.\r\n" + resumo);
        else Message::warning("A sincronização não foi completa.\r\n" + resumo);
    }

    CONTROLS(Label, lblPendentes)
    CONTROLS(Memo, mmoRelato)

private:
    void ContaPendentes()
    {
        const QVariant count =
            Dados->IB_ConexaoAuxiliar.value("select count(*) from SCRIPT_EXPORTACAO where JA_EXPORTADO = 'F'");
        lblPendentes.setText("Alterações a enviar: " + count.toString());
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
