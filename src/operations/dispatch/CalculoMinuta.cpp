// The price of a dispatch note: by the freight engine, or typed over what that gave.
#include "operations/dispatch/CadMinuta.h"

#include "pricing/MercadoriaEspecificas.h"
#include "pricing/TotalDigitado.h"

// Every press begins anew, but for goods with a price of their own.
void TfrmCadMinuta::btnTiposMercadoriaClick()
{
    const MercadoriasFrete nenhuma;
    EscolheMercadorias(cdsRegraMercadoria.TemPrecoProprio() ? cdsRegraMercadoria : nenhuma);
    // Who goes on by Enter would get the table's price of today there, in the place of the one agreed on or told. An
    // agreed one has no table: who chooses one wants its price.
    const bool combinado = TbPrincipal.string("TIPO_CALCULO") == u"M" && edtTabelaCalculo.isEmpty();
    if (combinado || m_base.PrecoEmDia()) edtTotalFrete.focus();
    else btnCalcular.focus();
}

bool TfrmCadMinuta::EscolheMercadorias(const MercadoriasFrete &escolhidas)
{
    const PrecosDaRota precos(TbPrincipal.integer("COD_TABELA"), TbPrincipal.integer("COD_ROTA"));
    TfrmMercadoriaEspecificas tela;
    tela.NaoVerificaValores = true;
    tela.Prepara(precos, m_base.Carga(), escolhidas, DocumentoDeFrete::Minuta);
    if (tela.exec() != QDialog::Accepted) return false;
    // Who has only looked at the empty lists keeps what was there.
    if (escolhidas.fetchedRows() == 0 && tela.cdsEspecificasSelecionadas.isEmpty()
        && tela.cdsOutrasSelecionadas.isEmpty())
        return true;
    tela.CopiaPara(cdsRegraMercadoria);
    return true;
}

bool TfrmCadMinuta::PodeCalcular()
{
    constexpr auto informa = Message::Kind::Information;
    if (!edtPeso.accepts() || !edtPesoCubado.accepts() || !edtValor.accepts()) return false;
    if (edtRota.isEmpty()) return edtRota.refuse("Selecione a rota", informa);
    if (edtTabelaCalculo.isEmpty()) return edtTabelaCalculo.refuse("Selecione a tabela", informa);
    if (TbPrincipal.money("PESO").isZero()) return edtPeso.refuse("Informe o peso", informa);
    if (TbPrincipal.money("VALOR_MERCADORIA").isZero())
        return edtValor.refuse("Informe o valor da nota fiscal", informa);
    return m_base.ConfirmaMercadorias([this] { return EscolheMercadorias(cdsRegraMercadoria); });
}

void TfrmCadMinuta::btnCalcularClick()
{
    if (!Editando() || !PodeCalcular()) return;
    if (Calcula()) BtGravar.setFocus();
    else edtTotalFrete.focus(); // the price is what was agreed on
}

bool TfrmCadMinuta::Calcula()
{
    if (!m_base.Calcula(ClientePagador())) {
        // The former price may be typed now, as agreed on; what was typed already stays.
        if (TbPrincipal.string("TIPO_CALCULO") != u"M"
            && TbPrincipal.money("VALOR_TOTAL").cents() == m_totalCalculado.cents())
            TiraPreco();
        return false;
    }
    TbPrincipal.set("TIPO_CALCULO", "S");
    CalculaImposto(false);
    return true;
}

bool TfrmCadMinuta::Confere()
{
    return TFrModeloCadastro::Confere() && ConfirmaRota() && AcertaTotal() && AceitaSemFrete();
}

// A price needs five things. Where only one is missing it was forgotten, and nobody would charge the note; one with
// less is no more than a paper for the driver, which may be completed later. Whose table it goes by is known with the
// payer, and a recipient who isn't registered has none: where nothing tells the route either, that is asked first.
bool TfrmCadMinuta::AceitaSemFrete()
{
    struct Dado
    {
        Control &campo;
        const char *nome;
        bool falta;
    } const dados[] = {{rdgCifFob, "se o frete é CIF ou FOB", rdgCifFob.isEmpty()},
                       {edtRota, "a rota", edtRota.isEmpty()},
                       {edtTabelaCalculo, "a tabela",
                        edtTabelaCalculo.isEmpty() && !rdgCifFob.isEmpty() && !edtRota.isEmpty()},
                       {edtPeso, "o peso", TbPrincipal.money("PESO").isZero()},
                       {edtValor, "o valor da mercadoria", TbPrincipal.money("VALOR_MERCADORIA").isZero()}};
    if (!m_base.Mudou() || !TbPrincipal.money("VALOR_TOTAL").isZero()
        || std::ranges::count(dados, true, &Dado::falta) != 1
        || Dados->IB_Frelvano
               .value("select first 1 1 from TABELA_COMPOSICAO "
                      "where COD_ROTA = coalesce(cast(:rota as integer), COD_ROTA) "
                      "and COD_TABELA = coalesce(cast(:tabela as integer), COD_TABELA)",
                      {{"rota", edtRota.value()}, {"tabela", Pagador().Tabela()}})
               .isNull())
        return true;
    const Dado &este = *std::ranges::find(dados, true, &Dado::falta);
    return este.campo.confirm(QStringLiteral("Falta informar %1, e a minuta fica sem frete.\r\nDeseja salvá-la assim?")
                                  .arg(este.nome));
}

// What was agreed on for one cargo is hardly the price of another, or of another way. What was unknown is no other.
bool TfrmCadMinuta::ValeParaOTransporte()
{
    const auto outro = [this](const char *coluna) {
        return TbPrincipal.isModified(coluna) && TbPrincipal.oldValue(coluna).toDouble() != 0;
    };
    return std::ranges::none_of(std::initializer_list{"PESO", "PESO_CUBADO", "VALOR_MERCADORIA", "COD_ROTA"}, outro)
           || edtTotalFrete.confirm("O total de " + edtTotalFrete.text() + " foi digitado para outra carga ou rota.\r\n"
                                    "Deseja mantê-lo?", Message::Answer::Yes);
}

void TfrmCadMinuta::TiraPreco()
{
    m_base.TiraPreco();
    TbPrincipal.set("TIPO_CALCULO", {});
    m_totalCalculado = {};
}

// Before the save: the price and its tax are those of the figures which now stand. Who empties the total wants it
// calculated, as on a bill; a typed one had taken the payer's table away.
bool TfrmCadMinuta::AcertaTotal()
{
    if (TbPrincipal.isNull("VALOR_TOTAL") && (!m_totalCalculado.isZero() || TbPrincipal.isModified("VALOR_TOTAL"))) {
        if (TbPrincipal.string("TIPO_CALCULO") == u"M" && edtTabelaCalculo.isEmpty() && !rdgCifFob.isEmpty())
            TbPrincipal.set("COD_TABELA", Pagador().Tabela());
        TiraPreco();
    }
    if (!VerificaValorTotalManual()) return edtTotalFrete.focus(), false;
    const QString tipo = TbPrincipal.string("TIPO_CALCULO");
    if (tipo.isEmpty() ? !FaltaPreco() : !m_base.Mudou()) return true;
    if (tipo == u"M" && !ValeParaOTransporte()) return false;
    if (tipo == u"M") CalculaImposto(true);
    else if (!PodeCalcular()) return false;
    else Calcula();
    return true;
}

void TfrmCadMinuta::CalculaImposto(bool totalDigitado)
{
    // The paper wouldn't tell the driver whether to collect it, nor the list whom to charge.
    if (rdgCifFob.isEmpty()) Message::warning("Imforme se o Frete é CIF ou FOB");
    m_base.Tributa(ClientePagador(), totalDigitado);
    m_totalCalculado = TbPrincipal.money("VALOR_TOTAL");
    m_digitado = false;
}

bool TfrmCadMinuta::VerificaValorTotalManual()
{
    // "Calcular" empties the composition of a typed total, too, and may then find no price.
    const QString tipo = TbPrincipal.string("TIPO_CALCULO");
    const bool semItem = tipo == u"M" && cdsMinutaComposicao.isEmpty();
    // Where the save would find the first price, a zero is typed on purpose, too: the lorry is paid by the day.
    const bool zero = tipo.isEmpty() && TbPrincipal.isModified("VALOR_TOTAL") && !TbPrincipal.isNull("VALOR_TOTAL")
                      && FaltaPreco();
    // One box more, at the same price: who types it again means it.
    const bool deNovo = tipo == u"S" && m_digitado && m_base.Mudou();
    const bool outro = TbPrincipal.money("VALOR_TOTAL").cents() != m_totalCalculado.cents();
    if (!outro && !semItem && !zero && !deNovo) return true;
    const Message::Answer aceita = AceitaTotalDigitado(TbPrincipal);
    if (aceita == Message::Answer::No) TbPrincipal.set("VALOR_TOTAL", QVariant::fromValue(m_totalCalculado));
    if (aceita != Message::Answer::Yes) return aceita == Message::Answer::No;

    cdsMinutaComposicao.clear();
    AcrescentaItemPadrao(cdsMinutaComposicao, TbPrincipal);
    TbPrincipal.set("COD_TABELA", {});
    TbPrincipal.set("TIPO_CALCULO", "M");
    CalculaImposto(true);
    return true;
}
