// The record page, and the cursor's way through it.
#include "ctrc/bill/window/CadCTRC.h"
#include "issuing/DMCTE.h"
#include "pricing/CodigoDaRota.h"
#include "ui/errors.h"

#include <QMenu>

namespace {

const QList<Choice> tomadores{"REMETENTE", {"DESTINATÁRIO", "DESTINARIO"}, "EXPEDIDOR", "RECEBEDOR"};

} // namespace

void TfrmCadCTRC::Registra(Control &campo, const QString &coluna, std::function<void(bool)> trava)
{
    m_campos.push_back({coluna, &campo, std::move(trava)});
}

template <class C> C &TfrmCadCTRC::Campo(C &campo, const QString &coluna)
{
    campo.bind(coluna);
    Registra(campo, coluna, [&campo](bool travado) { campo.readOnly(travado); });
    return campo;
}

template <class C> C &TfrmCadCTRC::Leitura(DataSet &linha, const QString &coluna, const QString &rotulo, int largura)
{
    auto *campo = new C(this, linha.objectName() + u'_' + coluna);
    campo->bind(linha, coluna).label(rotulo).readOnly().columns(largura);
    return *campo;
}

void TfrmCadCTRC::MontaPagina()
{
    MontaBotoes();
    MontaInformacoes();
    MontaOutrasAbas();
    MontaCTe();
    pgcVarios.page(tabInformacoes, "Informações")
        .page(tabRedespacho, "Expedidor")
        .page(tabConsignatario, "Recebedor")
        .page(tabNFs, "NFs")
        .page(tabEntrega, "Entrega")
        .page(tabCTe, "CT-e");

    Page &remetente = box().columns(6), &destinatario = box().columns(6);
    edtCnpjOrigem.MontaEm(remetente, "Remetente CNPJ/CPF");
    edtCnpjDestino.MontaEm(destinatario, "Destinatário CNPJ/CPF");
    edtCnpjOrigem.important().first();
    edtCnpjDestino.important();
    Campo(edtCFOP, "COD_CFOP").lists(qrCFOP, "NOME").search("Pesquisa CFOP");
    Campo(edtRota, "COD_ROTA").lists(qrRota, "DESCRICAO", {"ORIGEM_UF", "DESTINO_UF"}).search("Pesquisa Rotas");
    CodigoDaRota(edtCodRota, edtRota);
    Registra(edtCodRota, "COD_ROTA", [this](bool travado) { edtCodRota.readOnly(travado); });
    edtTipoEmissao.choices({"NORMAL", "COMPLEMENTO", "ANULAÇÃO", "SUBSTITUIÇÃO"});
    Campo(edtTomadorServico, "TOMADOR_SERVICO").choices(tomadores).label("Tomador de Serviço");
    grdComposicao.shows(cdsCTRCComposicao, {"DESCRICAO", "VALOR"}).lines(3).emptyText("Frete ainda não calculado");
    grdComposicao.label("Carga").setFocusPolicy(Qt::ClickFocus);
    edtTotalFrete.onSearch([this] { btnCalculador.click(); });
    lblSituacao.setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    lblCadastro.setProperty("role", "label");
    lblCadastro.setMinimumWidth(1); // gives way when the line is full

    Manutencao.wide()
        .row(together(lblSituacao.columns(12), imgManifestado, imgFaturado, imgEntregue, lblAmbiente, lblCadastro))
        .row(Campo(edtCodigo, "CODIGO").label("Número").columns(1),
             Campo(edtDataEmissao, "DATA_EMISSAO").label("Data de Emissão").columns(2),
             Campo(edtTipoEmissao, "TIPO_CTRC").label("Tipo de Emissão").columns(2),
             edtCFOP.label("CFOP").important().columns(5), btnImportar.columns(2))
        .row(remetente, destinatario)
        .row(edtCodRota.label("Cód. Rota").columns(1), edtRota.label("Rota").important().columns(5),
             Campo(edtCodIbgeColeta, "COD_IBGE_CIDADE_COLETA").label("Cód. IBGE").columns(1),
             edtCidadeColeta.bind("CIDADE_COLETA").label("Cidade de Coleta").readOnly().columns(2),
             Campo(edtCodIbgeEntrega, "COD_IBGE_CIDADE_ENTREGA").label("Cód. IBGE").columns(1),
             edtCidadeEntrega.bind("CIDADE_ENTREGA").label("Cidade de Entrega").readOnly().columns(2))
        .row(pgcVarios.columns(8),
             box()
                 .columns(4)
                 .row(together(edtTomadorServico.important().columns(12), btnCalcular, btnCalculador))
                 .row(grdComposicao)
                 .row(edtIcms.bind("VALOR_ICMS").label("ICMS").readOnly().columns(4),
                      Campo(edtTotalFrete, "VALOR_TOTAL").total().noNegatives().label("Total Frete").columns(8)));
}

void TfrmCadCTRC::MontaInformacoes()
{
    Campo(edtEspecieMercadoria, "COD_ESPECIE_MERCADORIA")
        .lists(qrEspecieMercadoria, "DESCRICAO")
        .search("Pesquisa Espécie Mercadoria");
    edtCodEspecieMercadoria.of(edtEspecieMercadoria, "COD_ESPECIE_MERCADORIA", "O código informado não é válido",
                               "Espécie de mercadoria não disponível");
    Registra(edtCodEspecieMercadoria, "COD_ESPECIE_MERCADORIA",
             [this](bool travado) { edtCodEspecieMercadoria.readOnly(travado); });
    edtPeso.places(4);
    edtPesoCubado.places(4);
    Campo(edtPesoCubado, "PESO_CUBADO").noNegatives().onSearch([this] { btnCalculaCubagem.click(); });
    Registra(btnCalculaCubagem, "PESO_CUBADO", [this](bool travado) { btnCalculaCubagem.setEnabled(!travado); });
    tabMercadoria
        .row(together(edtNumNotaFiscal.label("Nº da Nota Fiscal").readOnly().columns(5), btnNotasFiscais),
             edtValorNF.label("Valores das NFs").readOnly().columns(3), edtPeso.label("Peso").readOnly().columns(2),
             edtVolumes.label("Volumes").readOnly().columns(2))
        .row(together(edtPesoCubado.label("Peso Cubado").columns(3), btnCalculaCubagem),
             edtCodEspecieMercadoria.label("Cód. Espécie").columns(2), edtEspecieMercadoria.label("Espécie").columns(7))
        .row(together(edtMercadorias.label("Tipos de Mercadoria").readOnly().columns(12), btnTiposMercadoria));
    tabImposto
        .row(Leitura<MoneyEdit>(TbPrincipal, "BASE_CALCULO", "Base de Cálculo", 3),
             Leitura<MoneyEdit>(TbPrincipal, "ALIQUOTA", "Alíquota", 2),
             Leitura<MoneyEdit>(TbPrincipal, "VALOR_ICMS", "Valor do ICMS", 3),
             Leitura<MoneyEdit>(TbPrincipal, "VALOR_ISENTO", "Valor Isento", 2),
             Leitura<MoneyEdit>(TbPrincipal, "IMPOSTO_VALOR_RESTITUIDO", "Restituído", 2))
        .row(Leitura(TbPrincipal, "IMPOSTO_TEXTO_IMPRESSAO", "Texto de Impressão", 7),
             Leitura(TbPrincipal, "IMPOSTO_PERGUNTA", "Pergunta", 5))
        .row(Campo(edtObsLivro, "OBS_LIVRO_REGISTRO").label("Observação do Livro de Registro").columns(12));
    tabDetalhes
        .row(Campo(dbDescontoDuplicata, "DESCONTO_PARA_DUPLICATA").noNegatives().label("Desconto Duplicata").columns(3),
             Campo(dbValorOutros, "VALOR_OUTROS").noNegatives().label("Outros Valores").columns(3),
             edtTabelaUsada.label("Tabela de Cálculo").readOnly().columns(3))
        .row(Campo(mmoOutrasObs, "OBS_NAO_IMPRESSO").label("Outras Obs.").lines(2));
    tabObservacao.row(Campo(mmoObs, "OBS").label("Observação Impressa no Conhecimento").lines(2).limit(2000));
    tabFaturamento
        .row(Leitura(qrDuplicata, "COD_DUPLICATA", "Duplicata", 2), Leitura(qrDuplicata, "NOME_CLIENTE", "Cliente", 7),
             Leitura<MoneyEdit>(qrDuplicata, "FATURAVALORAPAGAR", "Valor a Pagar", 3))
        .row(Leitura(qrDuplicata, "DATA_EMISSAO", "Emissão", 3),
             Leitura(qrDuplicata, "DATA_VENCIMENTO", "Vencimento", 3),
             Leitura(qrDuplicata, "DATA_PAGAMENTO", "Pagamento", 3),
             Leitura<MoneyEdit>(qrDuplicata, "VALOR_PAGO", "Valor Pago", 3));
    tabNaoSegurado.row(Campo(chkNaoSegurado, "CTRC_NAO_SEGURADO").says("Este CTRC não será coberto pelo seguro"))
        .row(Campo(edtMotivoNaoSegurado, "CTRC_NAO_SEGURADO_MOTIVO").label("Motivo").columns(12))
        .row(Campo(edtObsNaoSegurado, "CTRC_NAO_SEGURADO_OBS").label("Observação").columns(12));
    tabInformacoes.row(pgcInformacoes.page(tabMercadoria, "Mercadoria")
                           .page(tabImposto, "Imposto")
                           .page(tabDetalhes, "Detalhes")
                           .page(tabObservacao, "Observação")
                           .page(tabFaturamento, "Faturamento")
                           .page(tabNaoSegurado, "Não Segurado"));
}

void TfrmCadCTRC::MontaOutrasAbas()
{
    rdgFreteRedespacho.choices({{"A Pagar", "A"}, {"Pago", "P"}});
    rdgFATURAR_PARA_REDESPACHO.choices({{"Não", "F"}, {"Sim", "T"}}).hint("Gera a duplicata a pagar para o redespacho");
    edtCnpjRedespacho.MontaEm(tabNaoFaturadoRedespacho, "Transportador CNPJ/CPF");
    edtCnpjRedespacho.hint("No CT-e, quem nos traz a mercadoria, coletada na cidade dele,\n"
                           "e não quem a leva adiante");
    edtCnpjClienteRedespacho.MontaEm(tabFaturadoRedespacho, "CNPJ/CPF do Cliente");
    tabRedespacho
        .row(Campo(rdgFreteRedespacho, "REDESPACHO_FRETE").label("Frete").columns(3),
             Campo(rdgFATURAR_PARA_REDESPACHO, "FATURAR_PARA_REDESPACHO").label("Faturar").columns(3),
             together(btnLimpar.columns(6), btnCadTransportador))
        .row(pgcRedespacho.withoutTabs().page(tabNaoFaturadoRedespacho).page(tabFaturadoRedespacho));

    rdgCONSIGNATARIO_FRETE.choices({{"Pago", "P"}, {"A Pagar", "A"}, {"CIF/FOB", "C"}});
    edtCnpjConsignatario.MontaEm(tabConsignatario, "Recebedor CNPJ/CPF");
    tabConsignatario.row(Campo(rdgCONSIGNATARIO_FRETE, "CONSIGNATARIO_FRETE").label("Frete"));

    grdNotas.shows(qrNotasCtrc, {{"NUM_NOTA", "Número"},
                                 {"SERIE", "Série"},
                                 {"MODELO", "Modelo"},
                                 {"DATA_CAD", "Emissão"},
                                 {"NOTA_CFOP", "CFOP"},
                                 {"VALOR", "Valor"},
                                 {"PESO", "Peso"},
                                 {"VOLUMES", "Volumes"}});
    tabNFs.row(grdNotas.lines(3)).row(together(Leitura(qrNotasCtrc, "NOTA_CHAVE_NFE", "Chave NF-e", 8), btnImprimirNF));

    tabEntrega
        .row(Leitura(qrEntrega, "SAIDA", "Saída para Entrega", 3), Leitura(qrEntrega, "DATA_SAIDA", "Data da Saída", 3),
             Leitura(qrEntrega, "MOTORISTA_SAIDA", "Motorista", 6))
        .row(Leitura(qrEntrega, "BAIXA", "Baixa da Entrega", 3),
             Leitura(qrEntrega, "DATA_ENTREGA", "Data da Entrega", 3),
             Leitura(qrEntrega, "MOTORISTA_ENTREGA", "Motorista", 6))
        .row(Leitura(qrEntrega, "FORMAENTREGA", "Forma de Entrega", 6), Leitura(qrEntrega, "AJUDANTE", "Ajudante", 6));
}

void TfrmCadCTRC::MontaCTe()
{
    edtTipoServico.choices({{"Normal", "NORMAL"},
                            "Subcontratação",
                            "Redespacho",
                            "Redespacho Intermediário",
                            "Serviço Vinculado a Multimodal"});
    tabTransmissaoCTE
        .row(Campo(edtTipoServico, "TIPO_SERVICO").label("Tipo do Serviço").columns(5),
             Leitura(TbPrincipal, "CHAVE_ACESSO", "Chave de Acesso", 7))
        .row(Leitura(TbPrincipal, "PROTOCOLO_TRANSMISSAO", "Protocolo de Transmissão", 5),
             Leitura(TbPrincipal, "PROTOCOLO_CANCELAMENTO", "Protocolo de Cancelamento", 4),
             Leitura(TbPrincipal, "DATA_IMPRESSAO", "Impresso em", 3))
        .row(together(btnEnviaEmail.columns(12), btnCopiarXml, btnGerarXml, btnStatusServico));
    tabCTEDocumentoAnterior
        .row(together(Campo(edtAnteriorChave, "CTRC_DOC_ANTERIOR_CHAVE").label("Chave").columns(12),
                      btnBuscaDadosRecebedor))
        .row(Campo(edtAnteriorCnpj, "CTRC_DOC_ANTERIOR_CNPJ").label("CNPJ").columns(3),
             Campo(edtAnteriorNome, "CTRC_DOC_ANTERIOR_NOME").capitals().label("Nome").columns(5),
             Campo(edtAnteriorIe, "CTRC_DOC_ANTERIOR_IE").label("Inscrição Estadual").columns(3),
             Campo(edtAnteriorUf, "CTRC_DOC_ANTERIOR_UF").capitals().label("UF").columns(1));
    Registra(btnBuscaDadosRecebedor, "CTRC_DOC_ANTERIOR_CNPJ",
             [this](bool travado) { btnBuscaDadosRecebedor.setEnabled(!travado); });
    edtTomadorAnular.choices(tomadores);
    tabAnulacao
        .row(Campo(edtCodCteAnular, "ANULAR_COD").label("Código do CT-e Inicial").columns(4),
             Campo(edtChaveAnular, "ANULAR_CHAVE").label("Chave do CT-e Inicial").columns(8))
        .row(Campo(edtDataAnular, "ANULAR_DATA").label("Data de Emissão do CT-e Inicial").columns(4),
             Campo(edtTomadorAnular, "ANULAR_TOMADOR").label("Tomador de Serviço Inicial").columns(4))
        .row(Campo(edtChaveAnulacao, "CHAVE_ANULACAO").label("Chave da Anulação").columns(8));
    tabCTe.row(pgcCTe.page(tabTransmissaoCTE, "Transmissão")
                   .page(tabCTEDocumentoAnterior, "Doc. Anteriores")
                   .page(tabAnulacao, "Anulação/Substituição"));
}

void TfrmCadCTRC::MontaBotoes()
{
    // While it is edited.
    btnImportar.action("Importar &NF-e", "importar", [this] { btnImportarClick(); })
        .hint("Importar dados pela chave da NF-e");
    btnNotasFiscais.action("Notas &Fiscais", "adicionar", [this] { btnNotasFiscaisClick(); })
        .hint("Adicionar mais uma nota fiscal");
    btnTiposMercadoria.action("&Mercadorias", "caixa", [this] { btnTiposMercadoriaClick(); });
    btnCalculaCubagem.action({}, "calculadora", [this] { btnCalculaCubagemClick(); }).hint("Calcular a cubagem");
    btnCalcular.action("&Calcular", "calculadora", [this] { RelePagador(), btnCalcularClick(); });
    btnCalculador.action({}, "dinheiro", [this] { btnCalculadorClick(); }).hint("Calculador de frete");
    btnLimpar.action("&Limpar dados do redespacho", "remover", [this] { btnLimparClick(); });
    btnCadTransportador.action({}, "caminhao", [this] { btnCadTransportadorClick(); }).hint("Cadastrar transportador");
    btnBuscaDadosRecebedor.action("&Buscar do recebedor", "copiar", [this] { btnBuscaDadosRecebedorClick(); });
    for (Button *botao : {&btnNotasFiscais, &btnTiposMercadoria, &btnCalcular}) botao->whileEditing();
    for (Button *botao : {&btnImportar, &btnCalculaCubagem, &btnCalculador, &btnLimpar, &btnCadTransportador,
                          &btnBuscaDadosRecebedor}) // Enter would press them on its way
        botao->whileEditing().setFocusPolicy(Qt::ClickFocus);
    Registra(btnNotasFiscais, "NOTAS");
    Registra(btnTiposMercadoria, "MERCADORIAS");
    Registra(btnCalcular, "CALCULAR");

    // Once it is saved.
    btnTransmitirCTe.action("&Transmitir", "enviar", [this] { btnTransmitirCTeClick(); });
    btnVerificarProtocoloCte.action("&Verificar", "sincronizar", [this] { btnVerificarProtocoloCteClick(); });
    btnImprimir.action("&Imprimir", "imprimir", [this] { btnImprimirClick(); });
    btnEtiquetas.action("Eti&quetas", "etiqueta", [this] { ComOGravado(TDMCTE::CTe_Imprimir_Etiqueta); });
    btnComplemento.action("Compl", "adicionar", [this] { btnComplementoClick(); })
        .hint("Gera/Imprime um CT-e complementar");
    for (Button *botao : {&btnTransmitirCTe, &btnVerificarProtocoloCte, &btnImprimir, &btnEtiquetas, &btnComplemento})
        BotaoRegistro(botao->whileViewing());
    btnStatusServico.action("Status do Serviço", "informacao", TDMCTE::CTe_Consultar_Status_WebService)
        .hint("Verificar o status dos serviços dos servidores da Receita Federal");
    btnCopiarXml.action("Copiar XML", "copiar", [this] { btnCopiarXmlClick(); }).hint("Copiar o arquivo XML");
    btnGerarXml.action("Gerar XML", "atualizar", [this] { btnGerarXmlClick(); })
        .hint("Gerar o XML novamente.\nOs protocolos de transmissão e cancelamento serão perdidos.");
    btnEnviaEmail.action("E-mail", "email", {}).hint("Enviar XML por e-mail").setMenu(new QMenu(&btnEnviaEmail));
    for (const QString parte : {"Todos", "Remetente", "Destinatário", "Expedidor", "Recebedor"})
        btnEnviaEmail.menu()->addAction(parte, this, [this, parte] {
            Errors::guard(&btnEnviaEmail, [&] {
                ComOGravado([&](qint64, qint64) { parte == u"Todos" ? EnviaXmlPorEmail() : EnviaXmlPara(parte); });
            });
        });
    for (Button *botao : {&btnEnviaEmail, &btnCopiarXml, &btnGerarXml, &btnStatusServico}) botao->whileViewing();
    btnImprimirNF.action({}, "imprimir", [this] { DMCTE().ImprimirNfe(qrNotasCtrc.string("NOTA_CHAVE_NFE")); })
        .hint("Imprime a NF-e da chave");

    imgManifestado.says("CTRC Manifestado").onClick([this] {
        AbreVinculo("TfrmCadManifesto",
                    {{"COD_MANIFESTO", TbPrincipal.value("COD_MANIFESTO")},
                     {"COD_FILIAL_CADASTRO", TbPrincipal.value("COD_FILIAL_MANIFESTO")},
                     {"MODELO", TbPrincipal.value("MODELO_MANIFESTO")}},
                    "qrCTRC", {"CODIGO", "COD_FILIAL"});
    });
    imgFaturado.says("CTRC Faturado").onClick([this] {
        AbreVinculo("TfrmCadDuplicata",
                    {{"COD_DUPLICATA", TbPrincipal.value("COD_DUPLICATA")},
                     {"COD_FILIAL", TbPrincipal.value("COD_FILIAL_DUPLICATA")}},
                    "qrItensDuplicata", {"COD_CTRC", "COD_FILIAL_CTRC"});
    });
    imgEntregue.says("CTRC Entregue").onClick([this] { pgcVarios.activate(tabEntrega); });
    lblAmbiente.says("Ambiente de Homologação").alarming();
}

// ---- Keys -----------------------------------------------------------------------------------------------------------

// The field that is left is asked first: when it objects, the cursor stays.
void TfrmCadCTRC::Vai(Control &campo, int &key)
{
    key = 0;
    auto *atual = dynamic_cast<Control *>(focusWidget());
    if (!atual || atual->accepts()) campo.focus();
}

void TfrmCadCTRC::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    TFrModeloCadastro::FormKeyDown(key, shift);
    if (key == u'R' && shift == Qt::ControlModifier) { // the sender of the bill before
        key = 0;
        if (Inserindo() && !m_ultimoRemetente.isNull()) edtCnpjOrigem.Repete({{"COD_CLIENTE", m_ultimoRemetente}});
    }
    if (key != u'\r' || shift != Qt::NoModifier || !Editando()) return;

    // Enter turns the pages in the order of the work.
    const QWidget *foco = focusWidget();
    const bool peloRedespacho = Dados->tbParametro_CTRC.flag("SEMPRE_IR_PARA_REDESPACHO");
    if (foco == &edtCodIbgeEntrega && btnNotasFiscais.isEnabled() && Inserindo()) Vai(btnNotasFiscais, key);
    else if (foco == &edtEspecieMercadoria && !btnTiposMercadoria.isEnabled()) Vai(dbValorOutros, key);
    else if (foco == &dbValorOutros) Vai(mmoObs, key);
    else if (foco == &mmoObs && peloRedespacho) Vai(rdgFreteRedespacho, key);
    else if (foco == &mmoObs || foco == &edtCnpjRedespacho) Vai(edtTomadorServico, key);
    else if (foco == &edtTomadorServico && !TbPrincipal.isNull("VALOR_TOTAL"))
        Vai(BtGravar, key); // and not to "Calcular": it may be agreed on
}
