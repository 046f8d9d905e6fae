// Shows how a remittance is getting on: the window is there for as long as that takes.
#include "app/Filial.h"
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "base/atend.h"
#include "finance/bank/Remessa.h"
#include "ui/longrun.h"

class TfrmGerarArquivoRemessa : public TfrmTelaComum
{
public:
    TfrmGerarArquivoRemessa()
    {
        Titulo("Gerar Arquivo de Remessa");
        BarraProgresso.setMinimumWidth(420);
        Conteudo.row(BarraProgresso);
        Botao(btnParar.action("Parar", "parar", [] {}));
        BtGravar.hide();
        BtCancelar.hide();
        setWindowModality(Qt::ApplicationModal); // what other windows wrote meanwhile would join its transaction
        FormCreate();
    }

    void BtGravarClick() override
    {
        QMap<qint64, QList<Duplicatas::Chave>> porFilial;
        for (const auto duplicata : duplicatas) porFilial[duplicata.filial] << duplicata;
        // Told when all are through: while a message stands, a colleague could send the next branch's, too.
        QStringList resultados;
        const AtEnd conta([&resultados] {
            if (!resultados.isEmpty()) Message::information(resultados.join("\r\n\r\n"));
        });
        for (const auto &dela : std::as_const(porFilial)) {
            const std::optional<QString> resultado = Remete(dela);
            resultados << resultado.value_or(resultados.isEmpty()
                                                 ? "A remessa não foi gerada: nenhuma duplicata foi enviada ao banco"
                                                 : "As duplicatas das outras filiais não foram enviadas ao banco");
            if (!resultado) break;
        }
    }

    QList<Duplicatas::Chave> duplicatas;
    qint64 convenio = 0;
    CONTROLS(ProgressBar, BarraProgresso)
    CONTROLS(Button, btnParar)

private:
    // What came of it, for the user. Nothing when he gives it up.
    std::optional<QString> Remete(const QList<Duplicatas::Chave> &dela)
    {
        const auto impossivel = [](const QString &porque) {
            return porque + "\r\nImpossível gerar o arquivo de remessa";
        };
        std::optional<QString> arquivo;
        try {
            arquivo = Gera(dela);
        } catch (const DatabaseError &erro) {
            if (!erro.isLocked()) throw;
            return impossivel("O convênio ou uma das duplicatas está em uso por outro usuário");
        } catch (const std::runtime_error &erro) {
            return impossivel(QString::fromUtf8(erro.what()));
        }
        if (!arquivo) return {};
        // Whose CNPJ the file has.
        const QString enviadas = QStringLiteral("%1 duplicata(s)").arg(dela.size()) + DaFilial(dela.first().filial);
        return arquivo->isEmpty() ? "Boletos gerados para " + enviadas + ", sem arquivo de remessa"
                                  : "Remessa gerada com " + enviadas + "\r\n" + *arquivo;
    }

    std::optional<QString> Gera(const QList<Duplicatas::Chave> &dela)
    {
        show();
        const auto fim = qScopeGuard([this] { hide(); });
        LongRun corrida(*this, BarraProgresso, int(dela.size()), &btnParar);
        return GeraRemessa({.convenio = convenio,
                            .duplicatas = dela,
                            .passo = [&corrida] { return corrida.step(); },
                            .substitui = Substitui});
    }

    static bool Substitui(const QString &arquivo)
    {
        const QString aviso = "Se ele já foi entregue ao banco, responda Não e corrija a Última Remessa do convênio.";
        return Message::confirm("Já existe o arquivo " + arquivo + "\r\n" + aviso + "\r\nDeseja substituí-lo?",
                                Message::Answer::No);
    }
};
REGISTER_FORM(TfrmGerarArquivoRemessa);

void RemeteAoBanco(const QList<Duplicatas::Chave> &duplicatas, qint64 convenio)
{
    TfrmGerarArquivoRemessa remessa;
    remessa.duplicatas = duplicatas;
    remessa.convenio = convenio;
    remessa.BtGravarClick();
}
