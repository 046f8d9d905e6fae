// The rates and brackets from which an RPA's withholding is worked out.
#include "app/FormRegistry.h"
#include "app/MesAberto.h"
#include "app/Vigencia.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"
#include "operations/rpa/Retencao.h"

class TfrmTabelaImposto : public TFrModeloCadastro
{
public:
    TfrmTabelaImposto()
    {
        Titulo("Valores de Imposto");
        TbPrincipal.select("SELECT * FROM VALORES_IMPOSTO").key("COD_VALOR_IMPOST").editable()
            .orderedBy("COD_VALOR_IMPOST", "Código").orderedBy("TETO_INSS", "Teto INSS").setOrderingItem(1);
        Gera_Codigo = true;
        Manutencao
            .row(edtValeDesde.bind("VALE_DESDE").label("Vale desde").columns(3)
                     .hint("Os meses de antes ficam com os valores que tinham. Vazio: vale para todos"))
            .row(Valor("DEDUCAO_BASE_CALCULO", "Base Cálculo (%)"),
                 Valor("DEDUCAO_SES_SENAT", "Dedução Ses/Senat (%)"),
                 Valor("DEDUCAO_INSS", "Dedução INSS (%)"),
                 Valor("TETO_INSS", "Teto do desconto (INSS)")
                     .hint("O maior desconto de um recibo, não o salário de contribuição"))
            .section("Imposto de Renda")
            .row(Valor("BASECALCULO_IRPF", "Base de Calculo IPEF (%)"),
                 Valor("VALOR_POR_DEPENDENTE", "Valor por Dependente"));
        for (const QString faixa : {"1", "2", "3"})
            Manutencao.row(Valor("VALOR_IRPF_INICIO_" + faixa, "De"),
                           Valor("VALOR_IRPF_FIM_" + faixa, "Até"),
                           Valor("ALIQUOTA_IRPF_" + faixa, "Alíquota (%)"),
                           Valor("PARCELA_DEDUZIR_IRPF_" + faixa, "Parcela a deduzir"));
        Manutencao.row(edtAcimaDe.bind("VALOR_IRPF_FIM_3").label("Acima de").readOnly().columns(6),
                       Valor("ALIQUOTA_IRPF_4", "Alíquota (%)"),
                       Valor("PARCELA_DEDUZIR_IRPF_4", "Parcela a deduzir"));
        FormCreate();
    }

    // The year's news come in the middle of January, when some have been paid.
    bool BtGravarClick() override
    {
        QStringList mudaram = RecibosComoATabela();
        if (!TFrModeloCadastro::BtGravarClick()) return false;
        for (const QString &recibo : RecibosComoATabela()) mudaram.removeAll(recibo);
        if (!mudaram.isEmpty())
            Message::warning("Com estes valores, os descontos destes recibos seriam outros: RPA " + mudaram.join(", ")
                             + "\r\nCalcule-os de novo, ou acerte a diferença com o motorista.");
        return true;
    }

    CONTROLS(DateEdit, edtValeDesde)
    CONTROLS(MoneyEdit, edtAcimaDe)

protected:
    bool Confere() override
    {
        return TFrModeloCadastro::Confere() && ConfirmaTeto() && ConfirmaFaixas()
               && OfereceInicio(edtValeDesde, TbPrincipal, "valores");
    }

private:
    // Of the months whose taxes aren't paid yet; not those on which something else was typed.
    static QStringList RecibosComoATabela()
    {
        QStringList recibos;
        QMap<QDate, ValoresImposto> valores;
        for (const DataRow &rpa : Dados->IB_Frelvano.rows(
                 "select RPA.*, coalesce(DEPENDENTES, P.NUM_DEPENDETES) as NUM_DEPENDETES "
                 "from RPA left join PROPRIETARIO_VEICULO P on P.CPF = CPF_PROPRIETARIO "
                 "where REFERENCIA_FIM >= :aberto order by COD_RPA",
                 {{"aberto", PrimeiroMesAberto(Clock::today())}})) {
            const auto valor = [&rpa](const char *coluna) { return rpa[coluna].value<Money>(); };
            const QDate dia = rpa["REFERENCIA_FIM"].toDate();
            if (!valores.contains(dia)) valores[dia] = ValoresImposto::Le(dia);
            const Retencao devido = CalculaRetencao(valores[dia], valor("TOTAL_FRETE"),
                                                    rpa["NUM_DEPENDETES"].toLongLong(), IrpfPequeno::Dispensado);
            if (devido.sestSenat == valor("SES_SENAT") && devido.inss == valor("INSS") && devido.irpf == valor("IRPF"))
                recibos << rpa["COD_RPA"].toString();
        }
        return recibos;
    }

    // January's news have the highest salary that counts. This is the INSS of it, which no receipt would reach.
    bool ConfirmaTeto()
    {
        const Money teto = TbPrincipal.money("TETO_INSS"), antes = TbPrincipal.oldValue("TETO_INSS").value<Money>();
        if (antes <= 0 || teto < antes * 3) return true;
        const Money taxa = TbPrincipal.money("DEDUCAO_INSS");
        return Message::confirm(QStringLiteral("Um recibo teria até %1 de desconto do INSS.\r\n"
                                               "Se este é o maior salário de contribuição, o teto do desconto é %2 % "
                                               "dele: %3.\r\n\r\nDeseja salvar assim mesmo?")
                                    .arg(teto.toText(), taxa.toShortest(u','),
                                         Money::proportion(teto, taxa, 100, 2).toText()),
                                Message::Answer::No);
    }
    // The law's table never leaps from one bracket to the next. A wrong digit does, and all receipts would have it.
    bool ConfirmaFaixas()
    {
        const auto daFaixa = [this](const QString &coluna) {
            return coluna.contains("IRPF_") && TbPrincipal.isModified(coluna);
        };
        if (!std::ranges::any_of(TbPrincipal.writtenColumns(), daFaixa)) return true;
        const auto valor = [this](const QString &coluna) { return TbPrincipal.money(coluna); };
        Money antes; // what the bracket before ends with
        for (const QString faixa : {"1", "2", "3", "4"}) {
            const bool ultima = faixa == u"4";
            const auto imposto = [&](Money base) {
                return Money::proportion(base, valor("ALIQUOTA_IRPF_" + faixa), 100)
                       - valor("PARCELA_DEDUZIR_IRPF_" + faixa);
            };
            const Money de = valor(ultima ? "VALOR_IRPF_FIM_3" : "VALOR_IRPF_INICIO_" + faixa), agora = imposto(de);
            if (std::abs((agora - antes).toDouble()) > 0.1)
                return Message::confirm(QStringLiteral("Confira as faixas do Imposto de Renda: em %1 ele passaria de "
                                                       "%2 para %3.\r\n\r\nDeseja salvar assim mesmo?")
                                            .arg(de.toText(), antes.toText(), agora.toText()),
                                        Message::Answer::No);
            if (!ultima) antes = imposto(valor("VALOR_IRPF_FIM_" + faixa));
        }
        return true;
    }

    Edit &Valor(const QString &coluna, const QString &rotulo)
    {
        return (new MoneyEdit(this, "edt" + coluna))->places(4).noNegatives().bind(coluna).label(rotulo).columns(3);
    }
};
REGISTER_FORM(TfrmTabelaImposto);
