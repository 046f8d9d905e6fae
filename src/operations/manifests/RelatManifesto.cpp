// Weight, freight and goods of the manifests of a period: by date and route, by driver, or by day.
#include "app/Anulado.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloRelatorio.h"
#include "operations/ModeloCarga.h"
#include "pricing/CodigoDaRota.h"

namespace {

// Cancelled manifests and bills without invoices don't count; a bill with several invoices brings its freight once. The
// outer join makes the server begin with the period's manifests, whatever it believes of its indexes.
QString somasPor(const QString &colunas, const QString &juncao = {})
{
    return "SELECT " + colunas
           + ", sum(CTRC.VALOR_TOTAL) AS TOTALFRETE, "
             "sum("
           + Carga::SomaDasNotas("PESO")
           + ") AS PESO, "
             "sum("
           + Carga::SomaDasNotas("VALOR")
           + ") AS TOTAL_NF FROM MANIFESTO M "
             "LEFT JOIN CTRC ON "
           + Carga::seuManifesto + juncao + " LEFT JOIN ROTA ON ROTA.COD_ROTA = CTRC.COD_ROTA WHERE NOT "
           + EstaCancelado("CTRC")
           + " "
             "AND coalesce(M.PROTOCOLO_CANCELAMENTO, '') = '' AND exists(select 1 from "
             "NOTAS_FISCAIS_CTRC N where N.COD_CTRC = CTRC.CODIGO and N.COD_FILIAL_CTRC = CTRC.COD_FILIAL) "
             "GROUP BY "
           + colunas;
}

} // namespace

class TfrmRelatManifesto : public TfrmModeloRelatorio
{
public:
    TfrmRelatManifesto()
    {
        using enum Message::Kind;
        Titulo("Relatório de Manifestos");
        edtRota.lists(Listas::Rotas(qrRota), "DESCRICAO").search("Pesquisa Rotas", BitBtn1);
        CodigoDaRota(edtCodRota, edtRota);
        edtMotorista.lists(Listas::Motoristas(qrMotorista), "NOME", {"CPF"}).search("Pesquisa Motoristas", BitBtn2);
        rdgTipo.choices({"Listagem", "Motorista", "Por Dia"}).setIndex(0);
        Conteudo
            .row(edtDataInicio.label("Período").required("Informe o período inicial", Confirmation).columns(3),
                 edtDataFim.label("Até").required("Informe o período final", Information).columns(3))
            .row(edtCodRota.label("Código").columns(3), edtRota.label("Rota").columns(9))
            .row(edtMotorista.label("Motorista"))
            .row(edtCpf.bind(qrMotorista, "CPF").label("CPF").columns(3),
                 edtNascimento.bind(qrMotorista, "DATA_NASC").label("Data Nasc.").columns(3),
                 edtCnh.bind(qrMotorista, "CNH").label("CNH").columns(3),
                 edtValidadeCnh.bind(qrMotorista, "VALIDADE_CNH").label("Validade CNH").columns(3))
            .row(rdgTipo.label("Tipo de Relatório"));
        filtros.periodo(edtDataInicio, edtDataFim, "M.DATA_VIAGEM", "Período: %1 até %2")
            .igual(edtRota, "M.COD_ROTA", " Rota: %1")
            .igual(edtMotorista, "M.CPF_MOTORISTA", " Motorista: %1");
        tipoSemResultado = Information;
        FormCreate();
    }

    Listagem Escolhida() override
    {
        const QString byDriver = somasPor("MOTORISTA.NOME, MOTORISTA.CPF, M.DATA_VIAGEM, ROTA.DESCRICAO",
                                          "LEFT JOIN MOTORISTA ON MOTORISTA.CPF = M.CPF_MOTORISTA");
        const Listagem kinds[] = {{.titulo = "Relatório de Manifestos - Listagem",
                                   .modelo = "operations/manifests/listagem",
                                   .sql = somasPor("M.DATA_VIAGEM, ROTA.DESCRICAO"),
                                   .ordem = "M.DATA_VIAGEM, ROTA.DESCRICAO"},
                                  {.titulo = "Relatório de Manifestos - Por Motorista",
                                   .modelo = "operations/manifests/por_motorista",
                                   .sql = byDriver,
                                   .ordem = "MOTORISTA.NOME, MOTORISTA.CPF, M.DATA_VIAGEM, ROTA.DESCRICAO"},
                                  {.titulo = "Relatório de Manifestos - Por Dia",
                                   .modelo = "operations/manifests/por_dia",
                                   .sql = byDriver,
                                   .ordem = "M.DATA_VIAGEM, MOTORISTA.NOME, ROTA.DESCRICAO"}};
        return kinds[rdgTipo.index()];
    }

    QUERIES(qrRota, qrMotorista)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(CodeEdit, edtCodRota)
    CONTROLS(LookupBox, edtRota, edtMotorista)
    CONTROLS(Button, BitBtn1, BitBtn2)
    CONTROLS(Edit, edtCpf, edtNascimento, edtCnh, edtValidadeCnh)
    CONTROLS(RadioGroup, rdgTipo)
};

REGISTER_FORM(TfrmRelatManifesto);
