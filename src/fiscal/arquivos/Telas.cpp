// The windows of the three kinds of files.
#include "app/FormRegistry.h"
#include "app/forms/Filtros.h"
#include "base/paths.h"
#include "fiscal/arquivos/ArquivoSped.h"
#include "fiscal/arquivos/Contabil.h"
#include "fiscal/arquivos/Sintegra.h"
#include "fiscal/arquivos/TelaDeArquivo.h"

#include <QSettings>

class TfrmSPEDFiscal : public TfrmArquivoDoMes
{
public:
    TfrmSPEDFiscal() : TfrmArquivoDoMes("SPED Fiscal") { FormCreate(); }

    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        memoError.clear();
        lblInf.clear();
        const Periodo mes = Mes();
        const std::optional<Apuracao> apuracao = RealizaCalculos(mes);
        if (!apuracao) return;
        const QString arquivo = PedeArquivo("SPED_FISCAL_" + Dados->qrFilial.string("APELIDO"));
        if (arquivo.isEmpty()) return;
        Gera("Houve uma falha ao gerar o arquivo do SPED Fiscal",
             [&](Geracao &geracao) { GeraArquivoSped(arquivo, mes, cbxRetificadora.isChecked(), *apuracao, geracao); });
    }
};
REGISTER_FORM(TfrmSPEDFiscal);

class TfrmGeraSintegra : public TfrmArquivoDoMes
{
public:
    TfrmGeraSintegra() : TfrmArquivoDoMes("Gera Sintegra")
    {
        BtCancelar.setText("Sair");
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        const QString arquivo = PedeArquivo("SINTEGRA");
        if (arquivo.isEmpty()) return;
        Gera("Houve uma falha ao gerar o arquivo de saída do Sintegra",
             [&](Geracao &geracao) { GeraArquivoSintegra(arquivo, Mes(), cbxRetificadora.isChecked(), geracao); });
    }
};
REGISTER_FORM(TfrmGeraSintegra);

class TfrmExportaContabilidade : public TfrmArquivo
{
public:
    TfrmExportaContabilidade()
    {
        Titulo("Exportar para Contabilidade");
        sucesso.clear();
        BtCancelar.setText("Sair");
        Conteudo
            .row(edtDataInicio.label("De").required("Informe a data inicial"),
                 edtDataFim.label("Até").required("Informe a data final"))
            .row(edtPasta.folder().label("Pasta dos arquivos 1.txt a 4.txt").required("Informe a pasta"));
        edtDataInicio.setDate(Periodo::MesAnterior().inicio);
        edtDataFim.setDate(Periodo::MesAnterior().fim);
        edtPasta.setValue(m_lembrado.value("pasta"));
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (!Conteudo.accepts() || !DatasEmOrdem(edtDataInicio, edtDataFim)) return;
        Gera("Houve uma falha ao exportar para a contabilidade", [this](Geracao &geracao) {
            ExportaContabilidade(edtPasta.path(), Periodo::De(edtDataInicio.date(), edtDataFim.date()), geracao);
            m_lembrado.setValue("pasta", edtPasta.text());
        });
    }

    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(PathEdit, edtPasta)

private:
    QSettings m_lembrado{Paths::real("Contabilidade.ini"), QSettings::IniFormat};
};
REGISTER_FORM(TfrmExportaContabilidade);
