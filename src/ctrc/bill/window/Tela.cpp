// What the page shows of the current bill, and what may be typed in it.
#include "app/ValorDaDuplicata.h"
#include "app/forms/OutraTela.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "pricing/CodigoDaRota.h"
#include "pricing/FreteGravado.h"
#include "ui/style.h"

namespace {

void abre(Query &consulta, const QString &sql, const QVariantMap &valores)
{
    consulta.close();
    consulta.select(sql).parameters(valores).open();
    consulta.first();
}

// Who has entered or cancelled the bill, and what has become of it.
DataRow quemTemAVer(const DataSet &ctrc)
{
    return Dados->IB_Frelvano.row(
        "select (select NOME from USUARIO where COD_USUARIO = :cadastrou) as CADASTROU, "
        "(select NOME from USUARIO where COD_USUARIO = :cancelou) as CANCELOU, "
        "(select APELIDO from FILIAL where COD_FILIAL = :filial) as FILIAL, "
        "CTRC_MANIFESTADO_EM(:ctrc, :filial) as MANIFESTO, "
        "(select MOTIVO from CTRC_BLOQUEADOS where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial) as BLOQUEIO, "
        "coalesce('substituído pelo CTRC ' || CTRC_SUBSTITUTO(:ctrc, :filial), "
        "'anulado pelo CTRC ' || CTRC_ANULADO_POR(:ctrc, :filial)) as ANULADO "
        "from RDB$DATABASE",
        {{"ctrc", ctrc.value("CODIGO")},
         {"cadastrou", ctrc.value("COD_USUARIO")},
         {"cancelou", ctrc.value("COD_USUARIO_CANCELADO")},
         {"filial", ctrc.value("COD_FILIAL")}});
}

} // namespace

void TfrmCadCTRC::AtualizaTela()
{
    LeDetalhes();
    MostraRota(edtRota, qrRota, TbPrincipal.value("COD_ROTA"));
    PosicionaPartes();
    TotalizaNotasFiscais();
    MostraEstado();
    // A window that begins a bill for its customer has put him into the row. He is checked like any other.
    if (Inserindo() && !TbPrincipal.isNull("COD_CLIENTE_ORIGEM"))
        edtCnpjOrigem.Repete({{"COD_CLIENTE", TbPrincipal.value("COD_CLIENTE_ORIGEM")}});
}

void TfrmCadCTRC::MostraEstado()
{
    Calculado();
    m_alteracoesDasNotas.clear();
    for (Proposta *proposta : {&m_rota, &m_cfop, &m_coleta, &m_entrega}) proposta->Comeca();
    MostraSituacao();
    MostraAbas();
    AplicaCamposAptosCorrecao();
}

void TfrmCadCTRC::LeDetalhes()
{
    const QVariantMap chave = ChaveGravada();
    m_impressos = Dados->IB_Frelvano.row(
        "select * from CTRC_DADOS_IMPRESSOS where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial", chave);
    const QString doCtrc = " where COD_CTRC = :ctrc and COD_FILIAL = :filial";
    abre(qryPesquisa, "select " + ComoNaMemoria(colunasDaComposicao) + " from CTRC_COMPOSICAO" + doCtrc, chave);
    cdsCTRCComposicao.clear();
    cdsCTRCComposicao.copyRows(qryPesquisa);
    abre(qryPesquisa, "select " + ComoNaMemoria(colunasDasMercadorias) + " from CTRC_TIPO_MERCADORIA" + doCtrc, chave);
    cdsRegraMercadoria.clear();
    cdsRegraMercadoria.copyRows(qryPesquisa);
    qryPesquisa.close();
    MostraMercadorias();

    abre(qrDuplicata,
         "select D.*, " + ValorAPagarDa("D")
             + " as FATURAVALORAPAGAR from DUPLICATA D "
               "where COD_DUPLICATA = :duplicata and COD_FILIAL = :filial",
         {{"duplicata", TbPrincipal.value("COD_DUPLICATA")}, {"filial", TbPrincipal.value("COD_FILIAL_DUPLICATA")}});
    abre(
        qrEntrega,
        "select S.COD_ENTREGAS_SAIDA || iif(S.COD_FILIAL = :aqui, '', ' da filial ' || S.COD_FILIAL) as SAIDA, "
        "S.DATA_SAIDA, MS.NOME as MOTORISTA_SAIDA, "
        "E.COD_ENTREGA_ENTREGUES || iif(E.COD_FILIAL = :aqui, '', ' da filial ' || E.COD_FILIAL) as BAIXA, "
        "ME.NOME as MOTORISTA_ENTREGA, E.AJUDANTE, "
        "coalesce(E.DATA_ENTREGA, C.DATA_ENTREGA) as DATA_ENTREGA, " // the bill keeps the day on which it was typed
        "trim(decode(E.FORMA_ENTREGA, 'M', 'Motorista', 'G', 'Galpão', 'O', 'Outra')) as FORMAENTREGA from CTRC C "
        "left join ENTREGA_SAIDA_ITENS I on I.COD_CTRC = C.CODIGO and I.COD_FILIAL_CTRC = C.COD_FILIAL "
        "left join ENTREGAS_SAIDA S on S.COD_ENTREGAS_SAIDA = I.COD_ENTREGAS_SAIDA "
        "and S.COD_FILIAL = I.COD_FILIAL_ENTREGA_SAIDA left join MOTORISTA MS on MS.CPF = S.CPF_MOTORISTA "
        "left join ENTREGAS_ENTREGUES E on E.COD_ENTREGA_ENTREGUES = C.COD_ENTREGAS_ENTREGUES "
        "and E.COD_FILIAL = C.COD_FILIAL_ENTREGAS_ENTREGUES "
        "left join MOTORISTA ME on ME.CPF = E.CPF_MOTORISTA and E.FORMA_ENTREGA = 'M' " // other forms may name one, too
        "where C.CODIGO = :ctrc and C.COD_FILIAL = :filial order by S.DATA_SAIDA desc, S.COD_ENTREGAS_SAIDA desc",
        {{"ctrc", chave["ctrc"]}, {"filial", chave["filial"]}, {"aqui", Dados->qrFilial.value("COD_FILIAL")}});
}

void TfrmCadCTRC::TotalizaNotasFiscais()
{
    // "+ 0": the server would rather walk the key of all notas than sort these few.
    abre(qrNotasCtrc,
         "select * from NOTAS_FISCAIS_CTRC where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial "
         "order by CODIGO + 0",
         ChaveGravada());
    m_carga = CargaDasNotas(qrNotasCtrc);
    qrNotasCtrc.first();
    const int outras = qrNotasCtrc.countRows() - 1;
    edtNumNotaFiscal.setText(qrNotasCtrc.string("NUM_NOTA")
                             + (outras > 0 ? QStringLiteral(" e mais %1").arg(outras) : ""));
    edtValorNF.setMoney(m_carga.valor);
    edtPeso.setMoney(m_carga.peso);
    edtVolumes.setMoney(m_carga.volumes);
    btnImprimirNF.setEnabled(qrNotasCtrc.hasRow());
}

void TfrmCadCTRC::MostraMercadorias()
{
    QStringList tipos;
    for (int linha = 0; linha < cdsRegraMercadoria.fetchedRows(); ++linha)
        tipos << cdsRegraMercadoria.displayText(linha, cdsRegraMercadoria.columnIndex(u"Descricao"));
    edtMercadorias.setText(tipos.join(", "));
}

// One line tells where the bill stands.
void TfrmCadCTRC::MostraSituacao()
{
    const DataRow nomes = quemTemAVer(TbPrincipal);
    const QString cadastrou = nomes["CADASTROU"].toString(); // nobody yet, when the goods were only received
    lblCadastro.says(QStringLiteral("Filial %1 · Cadastrado %2em %3")
                         .arg(nomes["FILIAL"].toString(), cadastrou.isEmpty() ? cadastrou : "por " + cadastrou + ' ',
                              TbPrincipal.text("DATA_CADASTRO")));
    lblCadastro.setVisible(TbPrincipal.hasRow());

    const bool cancelado = TbPrincipal.flag("CANCELADO"), transmitido = Transmitido(TbPrincipal);
    const bool soNaSefaz = !TbPrincipal.string("PROTOCOLO_CANCELAMENTO").isEmpty(); // as "Verificar" may find it
    const bool eletronico = EhCTe(TbPrincipal);
    const QString anulado = nomes["ANULADO"].toString();
    const bool denegado = Denegado(TbPrincipal);
    const QString cancelamento =
        QStringLiteral("%1 em %2 %3: %4")
            .arg(denegado ? "CT-e denegado" : "CTRC cancelado", TbPrincipal.text("DATA_CANCELADO"),
                 denegado ? "pela SEFAZ" : "por " + nomes["CANCELOU"].toString(),
                 TbPrincipal.string("MOTIVO_CANCELADO").simplified());
    const auto cabe = [this](const QString &texto, int largura) {
        return lblSituacao.fontMetrics().elidedText(texto, Qt::ElideRight, largura);
    };
    const QString motivo = nomes["BLOQUEIO"].toString().simplified(); // such as what became of the goods
    const QString bloqueio = motivo.isEmpty() ? motivo : " · bloqueado: " + cabe(motivo, 280);
    if (cancelado) lblSituacao.says(cabe(cancelamento, 600));
    else if (Inserindo()) lblSituacao.says("Novo conhecimento");
    else if (denegado) lblSituacao.says("CT-e denegado pela SEFAZ"); // and still on its invoice
    else if (soNaSefaz) lblSituacao.says("CT-e cancelado na SEFAZ");
    else if (!anulado.isEmpty()) lblSituacao.says((eletronico ? "CT-e " : "CTRC ") + anulado);
    else if (transmitido) lblSituacao.says("CT-e autorizado" + bloqueio);
    else if (eletronico) lblSituacao.says("CT-e não transmitido" + bloqueio);
    else lblSituacao.says((TbPrincipal.isNull("DATA_IMPRESSAO") ? "CTRC não impresso" : "CTRC impresso") + bloqueio);
    lblSituacao.hint((cancelado ? cancelamento : motivo).toHtmlEscaped());
    const bool alarme = cancelado || soNaSefaz || !anulado.isEmpty() || (eletronico && !transmitido && !Inserindo());
    lblSituacao.setProperty("role", alarme ? "alarm" : "section");
    Style::refresh(lblSituacao);

    imgManifestado.setVisible(!nomes["MANIFESTO"].isNull());
    imgFaturado.setVisible(!TbPrincipal.isNull("COD_DUPLICATA"));
    imgEntregue.setVisible(!TbPrincipal.isNull("DATA_ENTREGA"));
    lblAmbiente.setVisible(eletronico && Dados->tbParametro_CTRC.string("HAMBIENTE_CTE") == u"Homologação");
}

void TfrmCadCTRC::MostraAbas()
{
    const QString tipo = TbPrincipal.string("TIPO_CTRC");
    const bool substitui = tipo == u"SUBSTITUIÇÃO", anula = substitui || tipo == u"ANULAÇÃO";
    pgcCTe.setPageVisible(tabAnulacao, anula);
    edtChaveAnulacao.setVisible(substitui);
    if (anula && edtTipoEmissao.hasFocus()) {
        pgcVarios.activate(tabCTe);
        pgcCTe.activate(tabAnulacao);
    }
    pgcRedespacho.activate(Ctrc().FaturaRedespacho() ? tabFaturadoRedespacho : tabNaoFaturadoRedespacho);
}

void TfrmCadCTRC::MostraTotal()
{
    // What the price goes by stays in sight above it, whichever page is in front.
    const Money cubado = TbPrincipal.money("PESO_CUBADO");
    grdComposicao.label(QStringLiteral("Carga: %1 kg%2 · %3 vol. · NFs %4")
                            .arg((cubado > 0 ? cubado : m_carga.peso).toText(), cubado > 0 ? " cubados" : "",
                                 m_carga.volumes.toShortest(u','), m_carga.valor.toText()));
    const bool antigo = Editando() && !Transmitido(TbPrincipal) && !EhAnulacao(TbPrincipal) // its amount is the first's
                        && m_preco.total.value_or(Money()) > 0 && DadosDoCalculo() != m_preco.dados;
    edtTotalFrete.label(!antigo            ? "Total Frete"
                        : TotalCombinado() ? "Total Frete (os dados mudaram: confira)" // no table knows it
                                           : "Total Frete (os dados mudaram: calcule de novo)");
    const QString promocao = TbPrincipal.string("COD_TABELA_PROMOCAO");
    const QString tabela = TbPrincipal.string("COD_TABELA") + (promocao.isEmpty() ? promocao : " -- " + promocao);
    edtTabelaUsada.setText(TbPrincipal.string("TIPO_CALCULO") == u"S" ? tabela : "MANUAL");
}

// A bill that has its date of issue may only be changed where the settings allow a correction, and an authorised one
// where a letter can tell the authority.
void TfrmCadCTRC::AplicaCamposAptosCorrecao()
{
    const Query &parametros = Dados->tbParametro_CTRC;
    const bool emitido = TbPrincipal.state() == DataState::Edit && !TbPrincipal.oldValue("DATA_EMISSAO").isNull();
    QStringList aptos = emitido ? CamposAptosCorrecao() : QStringList();
    if (Transmitido(TbPrincipal))
        for (const QString &coluna : ColunasSemCorrecao()) aptos.removeAll(coluna);
    for (const CampoDaColuna &um : m_campos)
        if (um.trava) um.trava(!Editando() || (emitido && !aptos.contains(um.coluna)));
    if (Inserindo()) edtCodigo.readOnly();
    if (parametros.string("PERMITE_FORCAR_VALOR_TOTAL") == u"F" || EhAnulacao(TbPrincipal)) edtTotalFrete.readOnly();
    if (EhAnulacao(TbPrincipal)) edtTomadorServico.readOnly();
    btnCalculador.setEnabled(edtTotalFrete.isWritable());
    btnNotasFiscais.setEnabled(!emitido || parametros.string("NOTAS_FISCAIS_APTO_ALTERACAO") != u"F");
    btnTiposMercadoria.setEnabled(!emitido || parametros.string("TIPO_MERCADORIA_APTO_ALTERACAO") != u"F");
    btnImportar.setEnabled(btnNotasFiscais.isEnabled() && edtCnpjOrigem.isWritable() && edtCnpjDestino.isWritable());
}

// The manifest or the duplicata that has the bill, with its list of `ctrcs` standing on it.
void TfrmCadCTRC::AbreVinculo(const QString &tela, QVariantMap chave, const QString &ctrcs,
                              const QStringList &numeroEFilial)
{
    chave.removeIf([](const auto &parte) { return parte.value().isNull(); });
    ComOGravado([&](qint64 ctrc, qint64 filial) {
        MostraRegistro(tela, chave, [&](TFrModeloCadastro &aberta) {
            if (auto *lista = aberta.findChild<Query *>(ctrcs); lista && lista->isActive())
                lista->locate({{numeroEFilial[0], ctrc}, {numeroEFilial[1], filial}});
        });
    });
}
