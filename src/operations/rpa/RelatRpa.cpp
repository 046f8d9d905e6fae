// The receipts of a period by driver, with the withholding worked out anew on each driver's total.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloRelatorio.h"
#include "data/memorytable.h"
#include "operations/rpa/Retencao.h"
#include "report/report.h"
#include "report/template.h"

namespace {

// His dependants are his own, not those of whose lorry he drives.
constexpr const char *byDriver = R"(
    select M.NOME, M.DATA_NASC, M.CPF, M.RG, M.INSS as INSC_INSS, M.NUM_DEPENDETES, M.TELE1, M.TELE2,
           M.ENDERECO_CIDADE, sum(RPA.VALOR_RECEBER) as VALOR_RECEBER, sum(RPA.TOTAL_FRETE) as TOTAL_FRETE,
           sum(RPA.INSS) as INSS, sum(RPA.SES_SENAT) as SES_SENAT, sum(RPA.IRPF_BASE_CALCULO) as IRPF_BASE_CALCULO,
           sum(RPA.IRPF) as IRPF,
           sum((select coalesce(sum(I.VALOR), 0) from RPA_ITENS I where I.DEBITO_CREDITO = 'D'
                and I.COD_RPA = RPA.COD_RPA and I.COD_FILIAL_RPA = RPA.COD_FILIAL)) as DEBITOS
    from RPA left join MOTORISTA M on M.CPF = RPA.CPF_MOTORISTA
    group by 1, 2, 3, 4, 5, 6, 7, 8, 9)";

} // namespace

class TfrmRelatRpa : public TfrmModeloRelatorio
{
public:
    TfrmRelatRpa()
    {
        Titulo("Relatório de RPA");
        tipoSemResultado = Message::Kind::Information;
        edtMotorista.lists(Listas::Motoristas(qrMotorista), "NOME", {"CPF"}).search("Pesquisa Motoristas");
        edtFilialTrabalho.lists(Listas::Filiais(qrFilial), "APELIDO");
        edtCodFilial.of(edtFilialTrabalho, "COD_FILIAL", "Não encontrado", "Não encontrado");
        const QString noPeriod = "Informe o período de referência";
        Conteudo
            .row(edtReferenciaInicio.label("Período de Referência").required(noPeriod),
                 edtReferenciaFim.label("Até").required(noPeriod), edtValorInicio.label("Valor do Frete"),
                 edtValorFim.label("Até"))
            .row(edtMotorista.label("Motorista"))
            .row(edtDataNasc.bind(qrMotorista, "DATA_NASC").label("Data Nasc.").readOnly(),
                 edtCnh.bind(qrMotorista, "CNH").label("CNH").readOnly(),
                 edtCpf.bind(qrMotorista, "CPF").label("CPF").readOnly(),
                 edtInss.bind(qrMotorista, "INSS").label("INSS").readOnly(),
                 edtDependentes.bind(qrMotorista, "NUM_DEPENDETES").label("Dependentes").readOnly())
            .row(edtCodFilial.label("Código").columns(2), edtFilialTrabalho.label("Filial de Trabalho"))
            .row(cbxSepararPorPag.says("Separar por Página"));
        filtros.periodo(edtReferenciaInicio, edtReferenciaFim, {})
            .igual(edtMotorista, "M.CPF")
            .com(edtReferenciaInicio, "RPA.REFERENCIA_INICIO >= :valor")
            .com(edtReferenciaFim, "RPA.REFERENCIA_FIM <= :valor")
            .igual(edtFilialTrabalho, "M.COD_FILIAL_TRABALHO")
            .outro([this](Condicao &toda) {
                if (!edtValorInicio.money().isZero())
                    toda.junta("RPA.TOTAL_FRETE between :de and :ate",
                               {{"de", edtValorInicio.value()}, {"ate", edtValorFim.value()}});
            });
        FormCreate();
    }

    Listagem Escolhida() override
    {
        const QString period = edtReferenciaInicio.text() + " e " + edtReferenciaFim.text();
        return {.titulo = "RPA referente ao período entre " + period,
                .modelo = "operations/rpa",
                .sql = byDriver,
                .ordem = "1, 3",
                .completa = [this](Report &report) {
                    CalcularImposto();
                    report.data("Motoristas", cdsRelatorio);
                    if (cbxSepararPorPag.isChecked()) report.edit().root().find("motorista")->set("newpage", "yes");
                }};
    }

    QUERIES(qrMotorista, qrFilial)
    MemoryTable cdsRelatorio;
    CONTROLS(DateEdit, edtReferenciaInicio, edtReferenciaFim, edtDataNasc)
    CONTROLS(MoneyEdit, edtValorInicio, edtValorFim)
    CONTROLS(LookupBox, edtMotorista, edtFilialTrabalho)
    CONTROLS(Edit, edtCnh, edtCpf, edtInss, edtDependentes)
    CONTROLS(CodeEdit, edtCodFilial)
    CONTROLS(CheckBox, cbxSepararPorPag)

private:
    void CalcularImposto()
    {
        const ValoresImposto valores = ValoresImposto::Le();
        cdsRelatorio.copyStructure(qrRelat);
        cdsRelatorio.copyRows(qrRelat);
        for (bool more = cdsRelatorio.first(); more; more = cdsRelatorio.next()) {
            cdsRelatorio.edit();
            CalculaRetencao(valores, cdsRelatorio.money("TOTAL_FRETE"), cdsRelatorio.integer("NUM_DEPENDETES"),
                            IrpfPequeno::Retido)
                .preenche(cdsRelatorio);
            cdsRelatorio.post();
        }
    }
};
REGISTER_FORM(TfrmRelatRpa);
