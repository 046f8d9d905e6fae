// The cargo and its price.
#include "app/Pergunta.h"
#include "app/forms/OutraTela.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Calculo.h"
#include "ctrc/bill/Complemento.h"
#include "ctrc/bill/NotasFiscaisCTRC.h"
#include "ctrc/bill/TransporteDaNota.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "pricing/CadCotacao.h"
#include "pricing/CalculaImposto.h"
#include "pricing/Cubagem.h"
#include "pricing/MercadoriaEspecificas.h"
#include "pricing/TotalDigitado.h"

// ---- The cargo ------------------------------------------------------------------------------------------------------

std::unique_ptr<TfrmNotasFiscaisCTRC> TfrmCadCTRC::TelaDeNotas()
{
    return std::make_unique<TfrmNotasFiscaisCTRC>(TfrmNotasFiscaisCTRC::Dono{
        ChaveGravada()["ctrc"].toLongLong(), TbPrincipal.integer("COD_FILIAL"), TbPrincipal.integer("COD_CFOP"),
        qrClienteOrigem.string("CNPJ"), EhContribuinte(qrClienteOrigem.string("INSCRICAO")), Transmitido(TbPrincipal),
        m_edicao.alteracoesDasNotas, DMCTE(), std::bind_front(&TfrmCadCTRC::AceitaNota, this),
        [this](const QString &chave) { SegueNota(*m_edicao.notas.value(chave), false); }});
}

void TfrmCadCTRC::btnNotasFiscaisClick()
{
    if (!Editando()) return;
    const QString primeira = DaNota("NOTA_CHAVE_NFE");
    TelaDeNotas()->exec();
    SegueNotasFiscais();
    SegueNotasQueFicam(primeira.isEmpty() ? m_edicao.primeira : primeira); // the only one may have been taken off
    CopiaDadosCTRCImpresso();
    edtPesoCubado.focus();
}

// Nobody but the user knows what is cubed of the cargo that has come or gone.
void TfrmCadCTRC::SegueNotasFiscais()
{
    const Money peso = m_carga.peso, cubado = TbPrincipal.money("PESO_CUBADO");
    const bool cobrado = cubado > 0 && TbPrincipal.string("TIPO_CALCULO") == u"S" && !PrecoFechado(TbPrincipal);
    TotalizaNotasFiscais();
    if (LinhasDasNotas() == m_edicao.notasGravadas) m_edicao.alteracoesDasNotas.clear(); // it was a slip
    SugereRota(); // the first nota may name the places
    CarregaLocais();
    cdsRegraMercadoria.Acompanha(CargaCobrada());
    const QString confira = "Confira se ainda é de " + cubado.toText() + " kg.";
    if (!cobrado || peso.isZero() || m_carga.peso == peso || !m_edicao.PrimeiraVez(confira)) return;
    Message::warning("O peso das notas fiscais mudou de " + peso.toText() + " para " + m_carga.peso.toText()
                     + " kg, mas o frete é cobrado pelo peso cubado.\r\n" + confira);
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
    const DataSet &pagador = Pagador(Ctrc());
    if (pagador.isNull("COD_TABELA")) EscolheMercadorias({});
    else EscolheMercadorias({pagador.integer("COD_TABELA"), TbPrincipal.integer("COD_ROTA")});
}

bool TfrmCadCTRC::EscolheMercadorias(const PrecosDaRota &precos)
{
    TfrmMercadoriaEspecificas tipos;
    tipos.Prepara(precos, CargaCobrada(), cdsRegraMercadoria, DocumentoDeFrete::Conhecimento);
    if (tipos.exec() != QDialog::Accepted) return false;
    AnotaPorVolume(TbPrincipal, "OBS_NAO_IMPRESSO", ", ", cdsRegraMercadoria, tipos.cdsEspecificasSelecionadas);
    tipos.CopiaPara(cdsRegraMercadoria);
    MostraMercadorias();
    MostraTotal();
    dbValorOutros.focus();
    return true;
}

// Who types such a nota is asked about it, and alone it is refused. Beside others its goods would travel free, or
// uninsured.
bool TfrmCadCTRC::ConfirmaIncompletas()
{
    const Money contados = cdsRegraMercadoria.Contadas(); // somebody may have typed more than the notas have
    const struct
    {
        const char *coluna, *oQue;
        QString dasOutras;
        bool importa;
    } dados[] = {{"PESO", "peso", m_carga.peso.toText() + " kg", true},
                 {"VALOR", "valor", "R$ " + m_carga.valor.toText(), true},
                 {"VOLUMES", "volumes", m_carga.volumes.toShortest(u',') + " volumes",
                  contados > 0 && contados <= m_carga.volumes}};
    for (const auto &[coluna, oQue, dasOutras, importa] : dados) {
        QStringList notas;
        for (int linha = 0; linha < qrNotasCtrc.countRows(); ++linha)
            if (qrNotasCtrc.valueAt(linha, coluna).value<Money>().isZero()
                && m_edicao.deArquivos.contains(DaNota("NOTA_CHAVE_NFE", linha)))
                notas << qrNotasCtrc.valueAt(linha, "NUM_NOTA").toString();
        const QString aviso = QStringLiteral("Estas notas fiscais vieram sem %1: %2.\r\n"
                                             "O frete e o CT-e contariam só as outras: %3.")
                                  .arg(oQue, Message::list(notas, 12, ", "), dasOutras);
        if (!importa || notas.isEmpty() || notas.size() == qrNotasCtrc.countRows()
            || m_edicao.avisos.contains(aviso))
            continue;
        if (Message::goesBack(aviso + "\r\n\r\nDeseja informar o que falta agora?")) return Recusa({"NOTAS"});
        m_edicao.avisos << aviso;
    }
    return true;
}

// What may no longer be changed is priced as it was confirmed, and the user hears of it.
bool TfrmCadCTRC::ConfirmaMercadorias(const PrecosDaRota &precos)
{
    const bool faltam = cdsRegraMercadoria.isEmpty(), aberto = btnTiposMercadoria.isEnabled();
    const QString duvida =
        faltam ? "Confirme os tipos de mercadorias" : precos.Cobra(cdsRegraMercadoria, CargaCobrada());
    CorrigePorVolume(TbPrincipal, "OBS_NAO_IMPRESSO", ", ", cdsRegraMercadoria);
    if (duvida.isEmpty()) return true;
    if (!faltam && !aberto) {
        Message::warning(duvida.section(u'\r', 0, 0)
                         + "\r\nOs tipos de mercadorias deste CTRC não podem mais ser alterados: confira o total.");
        return true;
    }
    Recusa({"MERCADORIAS", duvida, true});
    return aberto && EscolheMercadorias(precos);
}

// ---- The price ------------------------------------------------------------------------------------------------------

// All that the price depends on.
QStringList TfrmCadCTRC::DadosDoCalculo()
{
    QStringList dados = cdsRegraMercadoria.Figuras(CargaCobrada());
    dados << TbPrincipal.money("VALOR_OUTROS").toShortest()
          << QString::number(TbPrincipal.flag("FATURAR_PARA_REDESPACHO"))
          << QString::number(DeOutroRegime(TbPrincipal)); // until it gets a new date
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
    cdsRegraMercadoria.Confirma(CargaCobrada());
    m_preco = {.outros = TbPrincipal.money("VALOR_OUTROS"),
               .dados = DadosDoCalculo(),
               .transporte = OQueSeTransporta(),
               .doAnulado = EhAnulacao(TbPrincipal)};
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

// A bill that annuls no longer has nothing left of the other one.
void TfrmCadCTRC::EsqueceAnulado()
{
    if (EhAnulacao(TbPrincipal)) return m_cfop.Anula();
    if (m_preco.doAnulado) {
        TbPrincipal.set("TIPO_CALCULO", "S");
        for (const char *valor : {"VALOR_OUTROS", "VALOR_TOTAL"}) TbPrincipal.set(valor, {});
        cdsCTRCComposicao.clear();
        m_preco = {};
        for (const auto &[local, proposto] : LocaisDaRota().asKeyValueRange()) PoeLocal(local, proposto);
        m_cfop.NaoAnulaMais();
    }
    if (TbPrincipal.string("TIPO_CTRC") == u"SUBSTITUIÇÃO") return;
    for (const char *coluna : {"ANULAR_COD", "ANULAR_CHAVE", "ANULAR_DATA", "ANULAR_TOMADOR", "CHAVE_ANULACAO"})
        TbPrincipal.set(coluna, {});
}

// A colleague may have given him a table, or another one, since he was chosen.
void TfrmCadCTRC::RelePagador()
{
    m_edicao.recusado = false;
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
    if (MantemTotalDigitado()) return false;
    RelePagador();
    ConfereRecebedorQuePagava();
    const CargaDoFrete carga = CargaCobrada();
    TabelaDoCTRC tabela;
    if (const auto objecao = EscolheTabela(Ctrc(), carga, tabela)) return Recusa(*objecao);
    if (!ConfirmaMercadorias(tabela.precos) || !ConfirmaIncompletas()) return false;
    CalculaFrete(Ctrc(), carga, tabela, cdsRegraMercadoria, cdsCTRCComposicao);
    Calculado();
    BtGravar.setFocus();
    return true;
}

bool TfrmCadCTRC::TotalDigitado()
{
    // Where there is no price yet, a zero is typed on purpose, too.
    if (!m_preco.total) return !TbPrincipal.isNull("VALOR_TOTAL");
    // One box more, at the same price: who types it again means it.
    const bool deNovo = m_preco.digitado && TbPrincipal.string("TIPO_CALCULO") == u"S" && !PrecoEmDia();
    return TbPrincipal.money("VALOR_TOTAL").cents() != m_preco.total->cents() || deNovo;
}

// Who empties the total wants it calculated.
bool TfrmCadCTRC::TotalCombinado()
{
    return !TbPrincipal.isNull("VALOR_TOTAL") && (TotalDigitado() || TbPrincipal.string("TIPO_CALCULO") == u"M");
}

// After other values the save leads to "Calcular", where the price that was agreed on would be lost.
bool TfrmCadCTRC::MantemTotalDigitado()
{
    const Money outros = TbPrincipal.money("VALOR_OUTROS");
    if (PrecoFechado(TbPrincipal) || !TotalCombinado() || outros == m_preco.outros
        || Message::confirm("O valor total de " + TbPrincipal.money("VALOR_TOTAL").toText()
                                + " foi informado à mão, e os outros valores não se somam a ele.\r\n"
                                  "Deseja substituí-lo pelo cálculo da tabela?", Message::Answer::No))
        return false;
    m_preco.outros = outros;
    m_preco.transporte = OQueSeTransporta(); // he has said so for this cargo
    if (!Dados->tbParametro_CTRC.isNull("ITEM_CTRC_PADRAO")) TbPrincipal.set("TIPO_CALCULO", "M"); // the save knows it
    edtTotalFrete.focus();
    return true;
}

QString TfrmCadCTRC::OQueSeTransporta() const
{
    const CargaDoFrete carga = CargaCobrada();
    return carga.PesoCobrado().toText() + " kg, no valor de " + carga.valor.toText() + ", na rota "
           + TbPrincipal.string("COD_ROTA"); // its name would cost a question to the server
}

// What was agreed on for one cargo is hardly the price of another, or of another way.
Message::Answer TfrmCadCTRC::ValeParaOTransporte()
{
    if (TbPrincipal.string("TIPO_CALCULO") != u"M" || EhAnulacao(TbPrincipal)) return Message::Answer::No;
    const QString agora = OQueSeTransporta();
    if (agora == m_preco.transporte) return Message::Answer::Yes;
    return Pergunta("O valor total de " + TbPrincipal.money("VALOR_TOTAL").toText() + " foi informado à mão para "
                        + m_preco.transporte + ".\r\nAgora são " + agora
                        + ".\r\n\r\nDeseja manter o valor total?\r\n\r\nNão: fica o cálculo da tabela.",
                    Message::Answer::Yes);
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
        m_preco.digitado = false;
        if (PrecoEmDia()) return true;

        // No table knows what a complement or a typed total comes to.
        if (EhComplemento(TbPrincipal)) DefinePagador(Ctrc());
        else if (const Message::Answer vale = ValeParaOTransporte(); vale == Message::Answer::Yes)
            ForcaTotal(Ctrc(), cdsCTRCComposicao);
        else return vale == Message::Answer::No ? btnCalcularClick() : (edtTotalFrete.focus(), false);
        Calculado();
    }
    if (EhComplemento(TbPrincipal) || (TemMercadorias() && ConfirmaIncompletas())) return true;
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
        if (const QString paga = TbPrincipal.string("TOMADOR_SERVICO"); PagaUmaDasPontas(paga))
            tela.TbPrincipal.set("CIF_FOB", paga == u"REMETENTE" ? "C" : "F"); // the tax in the price may go by it
        const CargaDoFrete carga = CargaCobrada();
        for (const auto &[coluna, quanto] : {std::pair("VALOR_NF", carga.valor), {"PESO", carga.peso},
                                             {"PESO_CUBADO", carga.cubado}, {"VOLUME", carga.volumes}})
            if (!quanto.isZero()) tela.TbPrincipal.set(coluna, QVariant::fromValue(quanto));
        tela.cdsRegraMercadoria.copyRows(cdsRegraMercadoria);
        tela.cdsRegraMercadoria.Confirma(cdsRegraMercadoria.Confirmada());
    });
    const Money frete = cotacao["VALOR_TOTAL"].value<Money>();
    if (frete.isZero()) return; // given up, or the route has no price
    // The quote knows no other values.
    TbPrincipal.set("VALOR_TOTAL", QVariant::fromValue(frete + TbPrincipal.money("VALOR_OUTROS")));
}
