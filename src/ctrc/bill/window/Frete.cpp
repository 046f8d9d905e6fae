// The cargo and its price.
#include "app/forms/OutraTela.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Calculo.h"
#include "ctrc/bill/Complemento.h"
#include "ctrc/bill/NotasFiscaisCTRC.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "pricing/CadCotacao.h"
#include "pricing/CalculaImposto.h"
#include "pricing/Cubagem.h"
#include "pricing/MercadoriaEspecificas.h"
#include "pricing/RealizaCalculoTabela.h"
#include "pricing/TotalDigitado.h"

// ---- The cargo ------------------------------------------------------------------------------------------------------

std::unique_ptr<TfrmNotasFiscaisCTRC> TfrmCadCTRC::TelaDeNotas()
{
    return std::make_unique<TfrmNotasFiscaisCTRC>(TfrmNotasFiscaisCTRC::Dono{
        ChaveGravada()["ctrc"].toLongLong(), TbPrincipal.integer("COD_FILIAL"), TbPrincipal.integer("COD_CFOP"),
        qrClienteOrigem.string("CNPJ"), qrClienteDestino, Transmitido(TbPrincipal), m_alteracoesDasNotas, DMCTE()});
}

void TfrmCadCTRC::btnNotasFiscaisClick()
{
    if (!Editando()) return;
    TelaDeNotas()->exec();
    SegueNotasFiscais();
    edtPesoCubado.focus();
}

void TfrmCadCTRC::SegueNotasFiscais()
{
    TotalizaNotasFiscais();
    cdsRegraMercadoria.Acompanha(CargaCobrada());
    CopiaDadosCTRCImpresso();
}

void TfrmCadCTRC::btnCalculaCubagemClick()
{
    TfrmCubagem cubagem;
    if (!cubagem.Informa()) return;
    TbPrincipal.set("PESO_CUBADO", cubagem.edtPesoCubado.value());
    TbPrincipal.set("CUBADO_COMPRIMENTO", cubagem.edtComprimento.value());
    TbPrincipal.set("CUBADO_LARGURA", cubagem.edtLargura.value());
    TbPrincipal.set("CUBADO_ALTURA", cubagem.edtAltura.value());
    TbPrincipal.set("CUBADO_VARIACAO", cubagem.edtVariacao.text().left(TbPrincipal.column("CUBADO_VARIACAO").size));
    edtPesoCubado.focus();
}

CargaDoFrete TfrmCadCTRC::CargaCobrada() const
{
    return {m_carga.valor.rounded(2), m_carga.peso, TbPrincipal.money("PESO_CUBADO"), m_carga.volumes};
}

void TfrmCadCTRC::btnTiposMercadoriaClick()
{
    if (!Editando()) return;
    const CargaDoFrete carga = CargaCobrada();
    if (carga.valor.isZero()) return void(Recusa({"NOTAS", "Informe o valor da nota fiscal"}));
    if (carga.peso.isZero() && carga.cubado.isZero())
        return void(Recusa({"PESO_CUBADO", "Informe o peso ou peso cubado"}));
    EscolheMercadorias(Pagador(Ctrc()).value("COD_TABELA"));
}

CargaNaTabela TfrmCadCTRC::NaTabela(const QVariant &tabela) const
{
    return {CargaCobrada(), tabela, TbPrincipal.value("COD_ROTA")};
}

bool TfrmCadCTRC::EscolheMercadorias(const QVariant &tabela)
{
    TfrmMercadoriaEspecificas tipos;
    tipos.Prepara(NaTabela(tabela), cdsRegraMercadoria, DocumentoDeFrete::Conhecimento);
    if (tipos.exec() != QDialog::Accepted) return false;
    AnotaPorVolume(TbPrincipal, "OBS_NAO_IMPRESSO", ", ", tipos.cdsEspecificasSelecionadas);
    tipos.CopiaPara(cdsRegraMercadoria);
    m_preco.dados.clear(); // some may have a price of their own
    MostraMercadorias();
    MostraTotal();
    dbValorOutros.focus();
    return true;
}

// What may no longer be changed is priced as it was confirmed.
bool TfrmCadCTRC::ConfirmaMercadorias(const QVariant &tabela)
{
    const bool faltam = cdsRegraMercadoria.isEmpty(), aberto = btnTiposMercadoria.isEnabled();
    if (!faltam && (!aberto || MercadoriasValem(cdsRegraMercadoria, NaTabela(tabela)))) return true;
    Recusa({"MERCADORIAS", "Confirme os tipos de mercadorias", true});
    return aberto && EscolheMercadorias(tabela);
}

// ---- The price ------------------------------------------------------------------------------------------------------

// All that the price depends on.
QStringList TfrmCadCTRC::DadosDoCalculo()
{
    const CargaDoFrete carga = CargaCobrada();
    QStringList dados;
    for (const Money quanto : {carga.valor, carga.peso, carga.cubado, TbPrincipal.money("VALOR_OUTROS")})
        dados << quanto.toShortest();
    dados << QString::number(TbPrincipal.flag("FATURAR_PARA_REDESPACHO"));
    for (const char *coluna : {"TOMADOR_SERVICO", "COD_ROTA", "COD_CLIENTE_ORIGEM", "COD_CLIENTE_DESTINO",
                               "COD_CONSIGNATARIO", "COD_CLIENTE_REDESPACHO", "TIPO_CTRC", "ANULAR_COD"})
        dados << TbPrincipal.string(coluna);
    if (!TbPrincipal.isNull("COD_CONSIGNATARIO")) dados << TbPrincipal.string("CONSIGNATARIO_FRETE");
    const DataSet &pagador = Pagador(Ctrc()); // his register may be corrected while the bill is open
    dados << pagador.string("COD_TABELA") << pagador.string("CODIGO_REGIME_TRIBUTACAO")
          << QString::number(EhContribuinte(pagador.string("INSCRICAO")));
    return dados;
}

void TfrmCadCTRC::Calculado()
{
    const QVariant promocao = TbPrincipal.value("COD_TABELA_PROMOCAO");
    cdsRegraMercadoria.Confirma(NaTabela(promocao.isNull() ? TbPrincipal.value("COD_TABELA") : promocao));
    m_preco = {.outros = TbPrincipal.money("VALOR_OUTROS"), .dados = DadosDoCalculo()};
    if (!TbPrincipal.isNull("VALOR_TOTAL")) m_preco.total = TbPrincipal.money("VALOR_TOTAL");
    cdsCTRCComposicao.first();
    MostraTotal();
}

// Neither a complement nor an annulment is priced by a table.
bool TfrmCadCTRC::CalculaSemTabela()
{
    if (EhComplemento(TbPrincipal)) CalculaComplemento(Ctrc(), cdsCTRCComposicao, m_preco.outros);
    else if (const auto objecao = CalculaAnulacao(Ctrc(), cdsCTRCComposicao)) return Recusa(*objecao);
    Calculado();
    return true;
}

// A colleague may have given him a table, or another one, since he was chosen.
void TfrmCadCTRC::RelePagador()
{
    for (Query *parte : {&qrClienteOrigem, &qrClienteDestino, &qrConsignatario, &qrClienteRedespacho})
        if (parte == &Pagador(Ctrc()) && parte->hasRow()) parte->refreshRow();
}

bool TfrmCadCTRC::btnCalcularClick()
{
    if (!Editando() || !Manutencao.accepts()) return false;
    if (CompletaOuAnula(TbPrincipal) && !PrecoFechado(TbPrincipal)) {
        if (!CalculaSemTabela()) return false;
        BtGravar.setFocus();
        return true;
    }
    const CargaDoFrete carga = CargaCobrada();
    TabelaDoCTRC tabela;
    if (const auto objecao = EscolheTabela(Ctrc(), carga, tabela)) return Recusa(*objecao);
    if (!ConfirmaMercadorias(tabela.QueCobra())) return false;
    CalculaFrete(Ctrc(), carga, tabela, cdsRegraMercadoria, cdsCTRCComposicao);
    Calculado();
    BtGravar.setFocus();
    return true;
}

bool TfrmCadCTRC::TotalDigitado()
{
    // Where there is no price yet, a zero is typed on purpose, too.
    return m_preco.total ? TbPrincipal.money("VALOR_TOTAL").cents() != m_preco.total->cents()
                         : !TbPrincipal.isNull("VALOR_TOTAL");
}

// Who empties the total wants it calculated.
bool TfrmCadCTRC::TotalCombinado()
{
    return !TbPrincipal.isNull("VALOR_TOTAL") && (TotalDigitado() || TbPrincipal.string("TIPO_CALCULO") == u"M");
}

// Yes: the total was typed by hand, and stands. One that may not stand gives way to the calculated one.
Message::Answer TfrmCadCTRC::VerificaValorTotalManual()
{
    using enum Message::Answer;
    if (!edtTotalFrete.isWritable() || EhAnulacao(TbPrincipal) || !TotalDigitado()) return No;
    const bool complemento = EhComplemento(TbPrincipal);
    if (const auto aceita = complemento ? Yes : AceitaTotalDigitado(TbPrincipal); aceita != Yes) return aceita;
    if (complemento) CalculaComplemento(Ctrc(), cdsCTRCComposicao, m_preco.outros);
    else ForcaTotal(Ctrc(), cdsCTRCComposicao);
    Calculado();
    return Yes;
}

// The price goes with the figures for as long as nobody else has been told it.
bool TfrmCadCTRC::PrecoEmDia()
{
    return PrecoFechado(TbPrincipal) || (m_preco.total && DadosDoCalculo() == m_preco.dados);
}

// Before the save: the price, the tax and who is billed are those of the figures which now stand.
bool TfrmCadCTRC::AcertaTotal()
{
    if (TbPrincipal.isNull("VALOR_TOTAL") && !PrecoFechado(TbPrincipal)) return btnCalcularClick();
    const Message::Answer digitado = VerificaValorTotalManual();
    if (digitado == Message::Answer::Cancel) return edtTotalFrete.focus(), false;
    if (digitado == Message::Answer::No) {
        TbPrincipal.set("VALOR_TOTAL", m_preco.total ? QVariant::fromValue(*m_preco.total) : QVariant());
        if (PrecoEmDia()) return true;

        // No table knows what a complement or a typed total comes to.
        if (EhComplemento(TbPrincipal)) DefinePagador(Ctrc());
        else if (TbPrincipal.string("TIPO_CALCULO") == u"M" && !EhAnulacao(TbPrincipal))
            ForcaTotal(Ctrc(), cdsCTRCComposicao);
        else return btnCalcularClick();
        Calculado();
    }
    if (EhComplemento(TbPrincipal) || TemMercadorias()) return true;
    m_preco.dados.clear(); // the next save asks again
    return false;
}

// A typed total needs no goods, but the CT-e has to say what is carried.
bool TfrmCadCTRC::TemMercadorias()
{
    const auto tem = [this] { return !cdsRegraMercadoria.isEmpty() || !TbPrincipal.isNull("COD_ESPECIE_MERCADORIA"); };
    if (tem() || !EhCTe(TbPrincipal) || EhAnulacao(TbPrincipal)) return true;
    Recusa({"MERCADORIAS", "Confirme os tipos de mercadorias", true});
    if (btnTiposMercadoria.isEnabled()) btnTiposMercadoriaClick();
    return tem();
}

// A quote as a calculator: its total counts as typed.
void TfrmCadCTRC::btnCalculadorClick()
{
    const Registro cotacao = NovoRegistro<TfrmCadCotacao>([&](TfrmCadCotacao &tela) {
        tela.DoCliente(Pagador(Ctrc()).value("COD_CLIENTE"));
        if (!edtRota.isEmpty()) tela.edtRota.setValue(edtRota.value()); // and not that of the settings
        const Parte paga = PartePagadora(TbPrincipal);
        if (paga == Parte::Remetente || paga == Parte::Destinatario) // the tax in the price may go by it
            tela.TbPrincipal.set("CIF_FOB", paga == Parte::Remetente ? "C" : "F");
        const CargaDoFrete carga = CargaCobrada();
        for (const auto &[coluna, quanto] : {std::pair("VALOR_NF", carga.valor),
                                             {"PESO", carga.peso},
                                             {"PESO_CUBADO", carga.cubado},
                                             {"VOLUME", carga.volumes}})
            if (!quanto.isZero()) tela.TbPrincipal.set(coluna, QVariant::fromValue(quanto));
        tela.cdsRegraMercadoria.copyRows(cdsRegraMercadoria);
        tela.cdsRegraMercadoria.Confirma(cdsRegraMercadoria.Confirmadas());
    });
    const Money frete = cotacao["VALOR_TOTAL"].value<Money>();
    if (frete.isZero()) return; // given up, or the route has no price
    // The quote knows no other values.
    TbPrincipal.set("VALOR_TOTAL", QVariant::fromValue(frete + TbPrincipal.money("VALOR_OUTROS")));
}
