#include "operations/dispatch/CadMinuta.h"

#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "base/settings.h"
#include "operations/Escolhas.h"
#include "operations/dispatch/ImpressaoMinuta.h"
#include "pricing/CodigoDaRota.h"
#include "pricing/Cubagem.h"

REGISTER_FORM(TfrmCadMinuta);

namespace {

QStringList MinutaFiliaisSomenteNaoImpressas()
{
    QStringList cnpjs = Settings::list("minuta.filiais_somente_nao_impressas");
    for (QString &cnpj : cnpjs) cnpj = SoNumeros(cnpj);
    return cnpjs;
}

bool somenteNaoImpressas()
{
    return MinutaFiliaisSomenteNaoImpressas().contains(SoNumeros(Dados->qrFilial.string("CNPJ")))
           && !Dados->UserControl1->PodeComponente("frmCadMinuta", "VerMinutasImpressas");
}

void novaMinuta(DataSet &minuta)
{
    FilialDeTrabalho(minuta);
    minuta.set("COD_MINUTA_DESPACHO",
               ProximoCodigo("MINUTAS_DESPACHO", "COD_MINUTA_DESPACHO", "where COD_FILIAL = :filial",
                             {{"filial", minuta.value("COD_FILIAL")}}));
    minuta.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    minuta.set("DATA", Clock::today());
    minuta.set("HORA", Clock::now().time());
    minuta.set("COD_CFOP", Dados->tbParametro_CTRC.value("COD_CFOP"));
    minuta.set("COD_ROTA", Dados->tbParametro_CTRC.value("COD_ROTA"));
}

} // namespace

TfrmCadMinuta::TfrmCadMinuta()
{
    Titulo("Cadastro de Minutas");
    DocumentoDaFilial();
    MontaSQL();
    Gera_Codigo = true;
    Maiusculas();
    TravaAoEditar(); // a save rewrites the composition, which has to be that of the stored total
    AbreTabela(ClientesComSituacao(qrCliente).where("CLIENTE.COD_STATUS is not null"));
    LigaCampos();
    MontaPagina();
    FormCreate();

    AoInserir(novaMinuta); // after the base's own number, which knows no branch
    AoGravar([this](DataSet &minuta) { Prepara(minuta); });
    GravaJunto([this] { m_gravado.Grava(TbPrincipal, cdsMinutaComposicao, cdsRegraMercadoria); });
}

void TfrmCadMinuta::MontaSQL()
{
    TbPrincipal.select("SELECT * FROM MINUTAS_DESPACHO")
        .key("COD_MINUTA_DESPACHO")
        .key("COD_FILIAL")
        .editable()
        .where("COD_FILIAL = :codFilial", {{"codFilial", Dados->qrFilial.value("COD_FILIAL")}})
        .orderedBy("COD_MINUTA_DESPACHO", "Minuta")
        .orderedBy("REMETENTE_NOME", "Remetente")
        .orderedBy("DATA", "Data")
        .orderedBy("REMETENTE_CNPJ", "CNPJ Remetente")
        .orderedBy("DESTINATARIO_NOME", "Destinatário")
        .orderedBy("DESTINATARIO_CNPJ", "CNPJ Destinatário")
        .orderedBy("VALOR_TOTAL", "Valor Total")
        .setOrderingItem(-1);
    if (somenteNaoImpressas()) TbPrincipal.filter("DATA_IMPRESSAO is null");
    TbPrincipal.column("COD_MINUTA_DESPACHO").displayFormat = "000,000";
    TbPrincipal.column("VALOR_TOTAL").displayFormat = ",0.00";
    cdsMinutaComposicao.column("VALOR").displayFormat = ",0.00";
}

void TfrmCadMinuta::LigaCampos()
{
    edtUsuario.lists(Listas::Usuarios(qrUsuario), "NOME").bind("COD_USUARIO").readOnly();
    edtCfop.lists(Listas::Cfops(qrCFOP), "NOME").bind("COD_CFOP");
    edtEspecie.lists(Listas::EspeciesDeMercadoria(qrEspecie), "DESCRICAO").bind("COD_ESPECIE_MERCADORIA");
    edtRota.lists(RotasDaFilial(qrRota), "DESCRICAO", {"ORIGEM", "DESTINO"}).bind("COD_ROTA").search("Pesquisa Rotas");
    edtTabelaCalculo.lists(Listas::Tabelas(qrTabela), "DESCRICAO").bind("COD_TABELA").search("Pesquisa Tabela Cálculo");
    edtCodEspecie.of(edtEspecie, "COD_ESPECIE_MERCADORIA", "O código informado não é válido",
                     "Espécie de mercadoria não disponível");
    CodigoDaRota(edtCodRota, edtRota);
    rdgCifFob.choices({{"CIF", "C"}, {"FOB", "F"}}).bind("CIF_FOB").onChange([this] {
        if (TbPrincipal.state() == DataState::Insert && !rdgCifFob.isEmpty())
            edtTabelaCalculo.setValue(Pagador().Tabela());
    });
    for (MoneyEdit *campo : {&edtVolume, &edtPeso, &edtPesoCubado, &edtValor, &edtTotalFrete}) campo->noNegatives();
    Remetente.edtCnpj.first();

    BotaoCubagem(btnCubagem.whileEditing(), edtPesoCubado);
    btnTiposMercadoria.whileEditing().action("&Mercadorias", "caixa", [this] { btnTiposMercadoriaClick(); });
    btnCalcular.whileEditing().hint("Realizar o Cálculo").action("&Calcular", "calculadora", [this] {
        btnCalcularClick();
    });
    BotaoRegistro(btnImprimir.whileViewing().action("&Imprimir", "imprimir", [this] { btnImprimirClick(); }));
}

void TfrmCadMinuta::MontaPagina()
{
    grdComposicao.shows(cdsMinutaComposicao, {{"DESCRICAO", "Descrição"}, {"VALOR", "Valor"}})
        .lines(3)
        .emptyText("Frete ainda não calculado");
    Manutencao.wide()
        .row(edtMinuta.bind("COD_MINUTA_DESPACHO").label("Minuta").readOnly().columns(1),
             edtData.bind("DATA").label("Data").readOnly().columns(1),
             edtHora.bind("HORA").label("Hora").readOnly().columns(1), edtUsuario.label("Usuário").columns(3),
             edtCfop.label("CFOP").columns(6))
        .row(Remetente, Destinatario)
        .row(MontaCarga(box().columns(9)), grdComposicao.label("Composição do Frete").columns(3));
}

Page &TfrmCadMinuta::MontaCarga(Page &carga)
{
    return carga
        .row(edtVolume.bind("QUANTIDADE").label("Volume").columns(1),
             edtPeso.places(4).bind("PESO").label("Peso").important().columns(1),
             together(edtPesoCubado.places(4).bind("PESO_CUBADO").label("Peso Cubado").columns(2), btnCubagem),
             edtNotaFiscal.bind("NUM_NOTA_FISCAL").label("Guia / NF").columns(2),
             edtValor.bind("VALOR_MERCADORIA").label("Valor").important().columns(2),
             edtCodEspecie.label("Código").columns(1), edtEspecie.label("Espécie").columns(3))
        .row(edtCodRota.label("Cód. Rota").columns(1), edtRota.label("Rota").important().columns(5),
             rdgCifFob.label("CIF/FOB").columns(2), edtTabelaCalculo.label("Tabela").important().columns(4))
        .row(mmoObs.bind("OBS").label("Obs").capitals().lines(2).columns(6),
             box().columns(6).row(together(btnTiposMercadoria, btnCalcular),
                                  edtTotalFrete.total().bind("VALOR_TOTAL").label("Total Frete")));
}

const ParteDaMinuta &TfrmCadMinuta::Pagador() const
{
    return TbPrincipal.string("CIF_FOB") == u"F" ? Destinatario : Remetente;
}

const Query &TfrmCadMinuta::ClientePagador()
{
    const QVariant pagador = Pagador().Cliente();
    if (pagador.isNull() || !qrCliente.locate("COD_CLIENTE", pagador)) qrCliente.moveBeforeFirst();
    return qrCliente;
}

void TfrmCadMinuta::AtualizaTela()
{
    m_gravado.Le(TbPrincipal, cdsMinutaComposicao, cdsRegraMercadoria);
    LembraCalculo();
    Remetente.Mostra();
    Destinatario.Mostra();
}

void TfrmCadMinuta::Prepara(DataSet &minuta)
{
    // What the parameters proposed may not be in the lists.
    for (const LookupBox *lista : {&edtCfop, &edtRota})
        if (minuta.isModified(lista->column()) || minuta.state() == DataState::Insert)
            minuta.set(lista->column(), lista->value());
    descricao_auditoria = "Alterou a minuta " + minuta.string("COD_MINUTA_DESPACHO") + " da filial "
                          + minuta.string("COD_FILIAL") + " no valor de "
                          + minuta.oldValue("VALOR_TOTAL").value<Money>().toText();
}

bool TfrmCadMinuta::BtGravarClick()
{
    const QString proposto = TbPrincipal.string("COD_MINUTA_DESPACHO");
    if (!TFrModeloCadastro::BtGravarClick()) return false;
    ReleTela();
    AvisaOutroNumero("Esta minuta", proposto, TbPrincipal.string("COD_MINUTA_DESPACHO"));
    return true;
}

void TfrmCadMinuta::btnImprimirClick()
{
    if (!TbPrincipal.hasRow() || Editando()) return;
    if (!ImprimeMinuta(TbPrincipal.integer("COD_MINUTA_DESPACHO"), TbPrincipal.integer("COD_FILIAL"))) return;
    if (!somenteNaoImpressas()) return void(TbPrincipal.refreshRow()); // it has the stamp now
    TbPrincipal.reopen();                                              // it is no longer this user's to see
    btnVoltarClick();
}
