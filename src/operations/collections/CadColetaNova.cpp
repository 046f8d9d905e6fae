#include "operations/collections/CadColetaNova.h"

#include "app/BuscaCep.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/OutraTela.h"
#include "customers/GoogleMaps.h"
#include "data/again.h"
#include "operations/collections/ColetaDestinos.h"

REGISTER_FORM(TfrmCadColetaNova);

TfrmCadColetaNova::TfrmCadColetaNova()
{
    const ColunasEndereco endereco{.rua = "ENDERECO_ENTREGA_LOGRADOURO",
                                   .bairro = "ENDERECO_ENTREGA_BAIRRO",
                                   .cidade = "ENDERECO_ENTREGA_CIDADE",
                                   .uf = "ENDERECO_ENTREGA_UF",
                                   .codigoIbge = "ENDERECO_ENTREGA_CIDADE_IBGE"};
    BuscaCep(edtCep, endereco);
    edtSolicitante.important();
    edtUF.lists(Listas::Estados(qrUF), "DESCRICAO", {}, "DESCRICAO").bind(endereco.uf);
    imgGoolgleMapsTransporte.action({}, "mapa", [this] { imgGoolgleMapsTransporteClick(); })
        .hint("Veja no Google Maps")
        .setFocusPolicy(Qt::ClickFocus);
    MontaDestinos();
    tabObservacao.of(TbPrincipal).row(edtObs.label(""));
    Manutencao
        .row(edtBairro.columns(4), together(edtCidade.columns(4), BuscaCidade(btnCidade, edtCidade, endereco)),
             edtIbge.bind(endereco.codigoIbge).label("Código IBGE").readOnly().columns(2),
             together(edtUF.label("UF").columns(2), imgGoolgleMapsTransporte))
        .row(pgcColeta.page(tabDestinatarios, "Destinatários").page(tabObservacao, "Observação"));
    FormCreate();
}

void TfrmCadColetaNova::AtualizaTela()
{
    TfrmColeta::AtualizaTela();
    MostraDestinos();
}

void TfrmCadColetaNova::imgGoolgleMapsTransporteClick()
{
    AbreMapaEndereco(edtLogradouro.text(), edtNumero.text(), edtBairro.text(), edtCidade.text(), edtUF.text());
}

// ---- Checks ---------------------------------------------------------------------------------------------------------

bool TfrmCadColetaNova::CamposPreenchidos()
{
    if (!qrCliente.hasRow()) return edtCnpj.refuse("É necessário informar o cliente para cadastrar uma coleta");
    if (edtSolicitante.isEmpty()) return edtSolicitante.refuse("Informe o solicitante da coleta");
    if (edtStatus.isEmpty()) return edtStatus.refuse("Informe o status da coleta", Message::Kind::Information);
    return VerificaCamposObrigatorios();
}

bool TfrmCadColetaNova::VerificaCamposObrigatorios()
{
    return Exige("CFOP_OBRIGATORIO", edtCfop, "Informe o CFOP") && ExigeObs();
}

// ---- Destinations ---------------------------------------------------------------------------------------------------

void TfrmCadColetaNova::MontaDestinos()
{
    DestinosDaColeta(qryColetaDestinos);
    qrTotalColetaDestinos.select(
        "select count(distinct D.COD_CLIENTE_DESTINO) as DESTINOS, count(D.NOTA_NUMERO) as NOTAS, "
        "max(CARGA.PESO) as PESO, max(CARGA.VOLUME) as VOLUMES, max(CARGA.DESTINATARIO) as DESTINATARIO "
        "from PROC_CARGA_COLETA(:cod_coleta, :cod_filial) CARGA "
        "left join COLETAS_DESTINOS D on D.COD_COLETA = :cod_coleta and D.COD_FILIAL = :cod_filial");
    const auto total = [this](Edit &campo, const char *coluna, const char *nome) -> Edit & {
        qrTotalColetaDestinos.column(coluna).displayFormat = "#,###,###";
        return campo.bind(qrTotalColetaDestinos, coluna).label(nome).readOnly().columns(2);
    };
    grdDestinos.lines(3).shows(qryColetaDestinos, {{"RAZAOSOCIAL", "Razão Social"},
                                                   {"CNPJ", "CNPJ"},
                                                   {"NOTA_NUMERO", "Número", 9},
                                                   {"NOTA_DATA_EMISSAO", "Data"},
                                                   {"NOTA_VALOR", "Valor"},
                                                   {"NOTA_MODELO", "Modelo"},
                                                   {"NOTA_SERIE", "Série", 5},
                                                   {"NOTA_CFOP", "CFOP", 5},
                                                   {"NOTA_PESO", "Peso"},
                                                   {"NOTA_VOLUMES", "Volumes"},
                                                   {"NOTA_CHAVE_NFE", "Chave NF-e", 16}});
    btnDestinatariosIncluir.whileEditing().hint("Incluir destinatário").action({}, "adicionar", [this] {
        btnDestinatariosIncluirClick();
    });
    btnDestinatariosExcluir.whileEditing().hint("Excluir destinatário").action({}, "remover", [this] {
        btnDestinatariosExcluirClick();
    });
    tabDestinatarios.row(together(grdDestinos, btnDestinatariosIncluir, btnDestinatariosExcluir))
        .row(total(edtTotalDestinos, "DESTINOS", "Destinos"), total(edtTotalNotas, "NOTAS", "NFs"),
             total(edtTotalPeso, "PESO", "Peso"), total(edtTotalVolumes, "VOLUMES", "Volumes"));
}

void TfrmCadColetaNova::MostraDestinos()
{
    // A colleague may have saved his collection under the number that is only proposed here.
    onSameRows({&qryColetaDestinos}, [this] {
        for (Query *destinos : {&qryColetaDestinos, &qrTotalColetaDestinos})
            destinos->parameter("cod_coleta", SemNumero() ? QVariant() : TbPrincipal.value("COD_COLETA"))
                .parameter("cod_filial", TbPrincipal.value("COD_FILIAL"))
                .reopen();
    });
    // The older window has only his name.
    const QString nome = qrTotalColetaDestinos.string("DESTINATARIO");
    grdDestinos.emptyText(nome.isEmpty() ? u"Nenhum destinatário"_qs : "Destinatário: " + nome);
}

void TfrmCadColetaNova::btnDestinatariosIncluirClick()
{
    if (!Editando()) return;
    if (SemNumero()) {
        if (!Numera()) return;
        TbPrincipal.set("COD_CFOP", edtCfop.value());
        TbPrincipal.set("COD_STATUS_COLETA", edtStatus.value());
        TbPrincipal.postRetaining();
    }
    TfrmColetaDestinos tela(TbPrincipal.integer("COD_COLETA"), TbPrincipal.integer("COD_FILIAL"),
                            qrCliente.string("CNPJ"));
    const Registro novo = UsaTela(tela, UsoDaTela::Novo, {}, {});
    MostraDestinos();
    if (novo) qryColetaDestinos.locate("COD_COLETAS_DESTINO", novo["COD_COLETAS_DESTINO"]);
    else BtGravar.setFocus(); // there is no further one, and Enter would ask for it for ever
}

void TfrmCadColetaNova::btnDestinatariosExcluirClick()
{
    if (!Editando() || !qryColetaDestinos.hasRow()) return;
    if (Message::confirm("Deseja realmente excluir este registro?\r\n\r\n" + qryColetaDestinos.string("RAZAOSOCIAL"),
                         Message::Answer::No))
        qryColetaDestinos.remove();
    MostraDestinos();
}
