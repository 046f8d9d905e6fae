#include "ctrc/cte/CadCartaCorrecao.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "issuing/CartaDeCorrecao.h"
#include "issuing/DMCTE.h"
#include "ui/style.h"

TfrmCadCartaCorrecao::TfrmCadCartaCorrecao()
{
    Titulo("Carta de Correção");
    DocumentoDaFilial("COD_FILIAL_GERACAO");
    TbPrincipal
        .select("SELECT CARTA_CORRECAO.*, USUARIO.NOME, iif(" + CartaPorTransmitir("CARTA_CORRECAO")
                + " and not exists (select * from CTRC where CODIGO = COD_TABELA_CORRIGIDA "
                  "and COD_FILIAL = COD_FILIAL_TABELA_CORIGIDA and CANCELADO = 'T'), 'T', 'F') as POR_TRANSMITIR "
                  "FROM CARTA_CORRECAO LEFT JOIN USUARIO ON USUARIO.COD_USUARIO = CARTA_CORRECAO.COD_USUARIO")
        .where("COD_FILIAL_GERACAO = :filial", {{"filial", Dados->qrFilial.value("COD_FILIAL")}})
        .key("COD_CARTA_CORRECAO")
        .key("COD_FILIAL_GERACAO")
        .orderedBy("COD_CARTA_CORRECAO", "Código")
        .orderedBy("COD_TABELA_CORRIGIDA", "CTRC")
        .orderedBy("DATA_LANCAMENTO", "Data")
        .orderedBy("HORA_LANCAMENTO", "Hora")
        .orderedBy("NOME", "Usuário")
        .setOrderingItem(-1);
    grdPesquisa.rowColor([](const DataSet &cartas, int linha) {
        return cartas.valueAt(linha, "POR_TRANSMITIR").toString() == u"T" ? Style::danger : QColor();
    });
    qrItens
        .select("SELECT * FROM CARTA_CORRECAO_ITENS WHERE CODIGO_CARTA_CORRECAO = :carta "
                "AND COD_FILIAL_CARTA_CORRECAO = :filial")
        .orderedBy("DESCRICAO_CAMPO", "Campo alterado")
        .orderedBy("ORIGINAL", "Valor original")
        .orderedBy("ALTERADO_PARA", "Alterado para");

    Manutencao
        .row(edtCodigo.bind("COD_CARTA_CORRECAO"), edtData.bind("DATA_LANCAMENTO"), edtHora.bind("HORA_LANCAMENTO"),
             edtCtrc.bind("COD_TABELA_CORRIGIDA"), edtFilial.bind("COD_FILIAL_TABELA_CORIGIDA").label("Filial"),
             edtProtocolo.bind("PROTOCOLO_TRANSMISSAO").label("Protocolo").width(18))
        .section("Itens Corrigidos")
        .row(grdItens.shows(qrItens, {{"DESCRICAO_CAMPO", {}, 24}, {"ORIGINAL", {}, 30}, {"ALTERADO_PARA", {}, 30}}));
    Acesso.row(lblComoGerar.says("Para gerar uma carta, edite e salve o CTRC do CT-e autorizado"));
    BotaoRegistro(btnImprimir.action("&Imprimir", "imprimir", [this] { Imprime(); }).whileViewing());
    BotaoRegistro(btnTransmitir.action("&Transmitir", "enviar", [this] { Transmite(); })
                      .hint("Gerar e transmitir o CT-e")
                      .whileViewing());
    FormCreate();
    BtInserir.hide();
    BtInserir.setEnabled(false);
}
REGISTER_FORM(TfrmCadCartaCorrecao);

int TfrmCadCartaCorrecao::Mostra(qint64 carta, qint64 filial)
{
    TbPrincipal.where("COD_CARTA_CORRECAO = :carta and COD_FILIAL_GERACAO = :filial",
                      {{"carta", carta}, {"filial", filial}});
    TbPrincipal.reopen();
    BtEditarClick();
    btnTransmitir.setFocus(); // it corrects nothing before
    return exec();
}

void TfrmCadCartaCorrecao::AtualizaTela()
{
    qrItens.parameter("carta", TbPrincipal.value("COD_CARTA_CORRECAO"))
        .parameter("filial", TbPrincipal.value("COD_FILIAL_GERACAO"))
        .reopen();
}

bool TfrmCadCartaCorrecao::PodeEditar()
{
    Message::warning("Não permitido");
    return false;
}

void TfrmCadCartaCorrecao::Imprime()
{
    Dados->IB_Frelvano.execute(
        "update PARAMETRO_RELATORIO set INTEIRO_1 = :carta, INTEIRO_2 = :filial, STRING_1 = :imagem",
        {{"carta", TbPrincipal.value("COD_CARTA_CORRECAO")},
         {"filial", TbPrincipal.value("COD_FILIAL_GERACAO")},
         {"imagem", QString(PastaSistema() + "Cabecalho.jpg")}});
    ImprimeRelatorioModelo("CARTA_CORRECAO_CTRC",
                           {.nome = "Carta de Correção do CTRC " + TbPrincipal.string("COD_TABELA_CORRIGIDA")});
}

void TfrmCadCartaCorrecao::Transmite()
{
    if (!TDMCTE().CTe_CartaCorrecaoEletronica(
            TbPrincipal.integer("COD_TABELA_CORRIGIDA"), TbPrincipal.integer("COD_FILIAL_TABELA_CORIGIDA"),
            TbPrincipal.integer("COD_CARTA_CORRECAO"), TbPrincipal.integer("COD_FILIAL_GERACAO")))
        return;
    RelerTabela(TbPrincipal, "COD_CARTA_CORRECAO"); // those before it, which it repeats, wait no longer either
    AtualizaTela();
    Imprime();
}
