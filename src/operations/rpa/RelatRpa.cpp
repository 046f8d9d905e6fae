// The receipts of a period by driver, with the withholding worked out anew on each driver's total of a month.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/MesAberto.h"
#include "app/forms/ModeloRelatorio.h"
#include "data/memorytable.h"
#include "operations/rpa/Retencao.h"
#include "report/report.h"
#include "report/template.h"

namespace {

// His dependants are his own, not those of whose lorry he drives. In his own they are those that his receipts count,
// whatever the register says by now.
constexpr const char *byDriverAndMonth = R"(
    select M.NOME, M.DATA_NASC, M.CPF, M.RG, M.INSS as INSC_INSS,
           coalesce(max(iif(RPA.CPF_PROPRIETARIO = M.CPF, RPA.DEPENDENTES, null)),
                    max(iif(P.CPF is null, M.NUM_DEPENDETES, P.NUM_DEPENDETES))) as NUM_DEPENDETES,
           M.TELE1, M.TELE2, M.ENDERECO_CIDADE,
           RPA.REFERENCIA_FIM - extract(day from RPA.REFERENCIA_FIM) + 1 as MES,
           sum(RPA.VALOR_RECEBER) as VALOR_RECEBER, sum(RPA.TOTAL_FRETE) as TOTAL_FRETE, sum(RPA.INSS) as INSS,
           sum(RPA.SES_SENAT) as SES_SENAT, sum(RPA.IRPF_BASE_CALCULO) as IRPF_BASE_CALCULO, sum(RPA.IRPF) as IRPF,
           sum((select coalesce(sum(I.VALOR), 0) from RPA_ITENS I where I.DEBITO_CREDITO = 'D'
                and I.COD_RPA = RPA.COD_RPA and I.COD_FILIAL_RPA = RPA.COD_FILIAL)) as DEBITOS
    from RPA left join MOTORISTA M on M.CPF = RPA.CPF_MOTORISTA left join PROPRIETARIO_VEICULO P on P.CPF = M.CPF
    group by 1, 2, 3, 4, 5, 7, 8, 9, 10)";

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
        edtCodFilial.of(edtFilialTrabalho, "COD_FILIAL", "Não Encontrado", "Não Encontrado");
        const QString semPeriodo = "Informe o período de referência";
        Conteudo
            .row(edtReferenciaInicio.label("Período de Referência").required(semPeriodo),
                 edtReferenciaFim.label("Até").required(semPeriodo),
                 edtValorInicio.label("Valor do Frete"),
                 edtValorFim.label("Até"))
            .row(edtMotorista.label("Motorista"))
            .row(edtDataNasc.bind(qrMotorista, "DATA_NASC").label("Data Nasc").readOnly(),
                 edtCnh.bind(qrMotorista, "CNH").label("CNH").readOnly(),
                 edtCpf.bind(qrMotorista, "CPF").label("Cpf").readOnly(),
                 edtInss.bind(qrMotorista, "INSS").label("Inss").readOnly(),
                 edtDependentes.bind(qrMotorista, "NUM_DEPENDETES").label("Dependentes").readOnly())
            .row(edtCodFilial.label("Código").columns(2),
                 edtFilialTrabalho.label("Filial de Trabalho"))
            .row(cbxSepararPorPag.says("Separar por Página"));
        filtros.periodo(edtReferenciaInicio, edtReferenciaFim, {})
            .igual(edtMotorista, "M.CPF", " - Motorista: %1")
            .com(edtReferenciaInicio, "RPA.REFERENCIA_INICIO >= :valor")
            .com(edtReferenciaFim, "RPA.REFERENCIA_FIM <= :valor")
            .igual(edtFilialTrabalho, "M.COD_FILIAL_TRABALHO", " - Filial de Trabalho: %1")
            .periodo(edtValorInicio, edtValorFim, "RPA.TOTAL_FRETE", " - Valor do Frete: %1 até %2")
            .outro([this](Condicao &condicao) {
                if (const QString receipts = AConferir(); !receipts.isEmpty()) condicao.junta({}, {}, " - " + receipts);
            });
        FormCreate();
    }

    Listagem Escolhida() override
    {
        const QString periodo = edtReferenciaInicio.text() + " até " + edtReferenciaFim.text();
        return {.titulo = " RPA referente ao período entre " + periodo,
                .modelo = "operations/rpa",
                .sql = byDriverAndMonth,
                .ordem = "1, 3",
                .completa = [this](Report &report) {
                    CalcularImposto();
                    report.data("Motoristas", cdsRelatorio);
                    if (!cbxSepararPorPag.isChecked()) return;
                    report.edit().root().find("motorista")->set("newpage", "yes");
                    if (cdsRelatorio.fetchedRows() > 1) // the totals of all are on nobody's sheet
                        report.edit().root().find("totais")->set("newpage", "yes");
                }};
    }

    bool Confere() override
    {
        if (!TfrmModeloRelatorio::Confere()) return false;
        semResultado = ("Nenhum resultado atendeu a consulta\r\n" + AConferir()).trimmed();
        return true;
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
    // Receipts that no report has would never be declared: those that begin before the period or end after it, those
    // that were typed after their month's report, and in a branch's report those of drivers whose register names none.
    // The freight of a company's lorry has no INSS.
    QString AConferir() const
    {
        const QString doMotorista = " and CPF_MOTORISTA = coalesce(cast(:cpf as varchar(20)), CPF_MOTORISTA) ";
        const QString escolhidos = doMotorista + "and (cast(:trabalho as integer) is null or CPF_MOTORISTA in "
                                                 "(select CPF from MOTORISTA where COD_FILIAL_TRABALHO = :trabalho))";
        const QString doPeriodo = "REFERENCIA_INICIO >= :inicio and REFERENCIA_FIM <= :fim ";
        const QVariantMap valores{{"inicio", edtReferenciaInicio.value()}, {"fim", edtReferenciaFim.value()},
                                  {"cpf", edtMotorista.value()}, {"trabalho", edtFilialTrabalho.value()}};
        const auto recibos = [&](const QString &quais) {
            return Dados->IB_Frelvano.value("select list(COD_RPA, ', ') from RPA where " + quais, valores).toString();
        };
        QStringList receipts;
        for (const auto &[texto, numeros] :
             {std::pair<const char *, QString>{
                  "Só em parte neste período, e fora dos totais: RPA ",
                  recibos("REFERENCIA_INICIO <= :fim and REFERENCIA_FIM >= :inicio "
                          "and (REFERENCIA_INICIO < :inicio or REFERENCIA_FIM > :fim)" + escolhidos)},
              {"De motoristas sem filial de trabalho no cadastro, e fora deste relatório: RPA ",
               recibos(doPeriodo + "and cast(:trabalho as integer) is not null and CPF_MOTORISTA in "
                                   "(select CPF from MOTORISTA where COD_FILIAL_TRABALHO is null)" + doMotorista)},
              {"De meses anteriores. Se o relatório daquele mês foi tirado antes, faltam nele. RPA lançados em ",
               LancadosDepois("COD_RPA", "DATA_CAD", "RPA where REFERENCIA_FIM < :inicio" + escolhidos, valores)},
              {"No veículo de uma empresa (se o frete é dela, não cabe recibo nem INSS): RPA ",
               recibos(doPeriodo + "and char_length(CPF_PROPRIETARIO) = 14 and not exists "
                                   "(select * from FILIAL where CNPJ = CPF_PROPRIETARIO)" + escolhidos)}})
            if (!numeros.isEmpty()) receipts << texto + numeros;
        return receipts.join("\r\n");
    }

    // The ceiling and the brackets are those of a month: a year's tax is the sum of twelve.
    void CalcularImposto()
    {
        MemoryTable meses;
        meses.copyStructure(qrRelat);
        meses.copyRows(qrRelat);
        cdsRelatorio.copyStructure(qrRelat);
        for (bool more = meses.first(); more; more = meses.next()) {
            const QDate fimDoMes = meses.date("MES").addMonths(1).addDays(-1);
            const ValoresImposto valores = ValoresImposto::Le(std::min(fimDoMes, edtReferenciaFim.date()));
            meses.edit();
            CalculaRetencao(valores, meses.money("TOTAL_FRETE"), meses.integer("NUM_DEPENDETES"), IrpfPequeno::Retido)
                .preenche(meses);
            // Deductions that a month has no use for are lost.
            meses.set("IRPF_BASE_CALCULO", QVariant::fromValue(std::max(meses.money("IRPF_BASE_CALCULO"), Money())));
            for (const char *coluna : {"INSS", "SES_SENAT", "IRPF_BASE_CALCULO", "IRPF"}) // as it is paid
                meses.set(coluna, QVariant::fromValue(meses.money(coluna).rounded(2)));
            meses.post();
            SomaAoMotorista(meses);
        }
    }

    void SomaAoMotorista(const DataSet &mes)
    {
        if (!cdsRelatorio.hasRow() || cdsRelatorio.value("CPF") != mes.value("CPF"))
            return cdsRelatorio.append(mes.values());
        cdsRelatorio.edit();
        for (const char *coluna : {"VALOR_RECEBER", "TOTAL_FRETE", "INSS", "SES_SENAT", "IRPF_BASE_CALCULO", "IRPF",
                                   "DEBITOS"})
            cdsRelatorio.set(coluna, QVariant::fromValue(cdsRelatorio.money(coluna) + mes.money(coluna)));
        cdsRelatorio.post();
    }
};
REGISTER_FORM(TfrmRelatRpa);
