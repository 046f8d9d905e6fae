// Prints the collections of a range of numbers, always as text.
#include "app/FormRegistry.h"
#include "app/ImpressoraTexto.h"
#include "app/forms/TelaComum.h"
#include "operations/collections/OrdemDeColeta.h"
#include "operations/collections/Parametros.h"
#include "ui/longrun.h"

class TfrmImpressaoColeta : public TfrmTelaComum
{
public:
    TfrmImpressaoColeta()
    {
        Titulo("Impressão de Coletas");
        BtCancelar.setText("Sair");
        const Query &parametros = ParametrosDaColeta();
        m_ultimaGerada = parametros.integer("NUMERO");
        edtInicio.setValue(parametros.integer("ULTIMA_IMPRESSA"));
        edtFim.setValue(m_ultimaGerada);
        Conteudo.row(edtInicio.label("De").columns(6), edtFim.label("Até").columns(6)).row(Progresso).row(lblInf);
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (edtInicio.value().isNull()) return void(edtInicio.refuse("O intervalo de início não é um número válido"));
        if (edtFim.value().isNull()) return void(edtFim.refuse("O intervalo de fim não é um número válido"));
        lblInf.setText("Selecionando. Aguarde...");
        lblInf.repaint();
        const QList<DataRow> coletas = Dados->IB_Frelvano.rows(
            "select COD_COLETA from COLETAS where COD_FILIAL = :filial and COD_COLETA between :de and :ate "
            "order by COD_COLETA",
            {{"filial", m_filial}, {"de", edtInicio.value()}, {"ate", edtFim.value()}});
        if (coletas.isEmpty()) {
            lblInf.setText("Não existem coletas no intervalo");
            return Message::information("Não existem coletas a serem impressas no intervalo informado");
        }
        if (!VerificaSequenciaColetas(coletas.last()["COD_COLETA"])) return lblInf.clear();
        if (Imprime(coletas) && m_ultimaGerada >= edtFim.number()) GravaUltimaImpressa(edtFim.number());
    }

    CONTROLS(NumberEdit, edtInicio, edtFim)
    CONTROLS(ProgressBar, Progresso)
    CONTROLS(Label, lblInf)

private:
    // All branches draw from one counter: a number that none of them has was lost.
    bool VerificaSequenciaColetas(const QVariant &ultima) const
    {
        qint64 sequencia = edtInicio.number();
        for (const DataRow &coleta : Dados->IB_Frelvano.rows(
                 "select distinct COD_COLETA from COLETAS where COD_COLETA between :de and :ate order by 1",
                 {{"de", edtInicio.value()}, {"ate", ultima}})) {
            if (coleta["COD_COLETA"].toLongLong() != sequencia)
                return Message::confirm("A coleta número " + QString::number(sequencia)
                                        + " não existe.\r\nDeseja continuar com o processo de impressão?");
            ++sequencia;
        }
        return true;
    }

    bool Imprime(const QList<DataRow> &coletas) // false: not all of them
    {
        int impressas = 0;
        const auto conta = [&](const char *texto) {
            lblInf.setText(QString::fromUtf8(texto).arg(impressas).arg(coletas.size()));
        };
        const auto total = qScopeGuard([&] {
            conta("Total Impresso %1 de %2");
            Progresso.setValue(0);
        });
        const ImpressaoEmSerie serie;
        LongRun run(*this, Progresso, int(coletas.size()));
        for (const DataRow &coleta : coletas) {
            if (!ImprimeColetaPreImpresso(coleta["COD_COLETA"].toLongLong(), m_filial)) return false;
            ++impressas;
            conta("Imprimindo %1 de %2");
            run.step();
        }
        return true;
    }

    const qint64 m_filial = Dados->qrFilial.integer("COD_FILIAL");
    qint64 m_ultimaGerada = 0;
};
REGISTER_FORM(TfrmImpressaoColeta);
