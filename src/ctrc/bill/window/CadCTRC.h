// The bill of lading. Its rules are in the folder above; here they are called, shown and asked about, in one file for
// each subject. From "Novo" or "Editar" to the save one transaction is held: the bill, its notas, its composition,
// its number and its correction letter are stored together or not at all.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "ctrc/bill/ItensDaCarta.h"
#include "ctrc/bill/window/CampoDeParte.h"
#include "ctrc/bill/window/Proposta.h"
#include "pricing/Frete.h"

class TDMCTE;
class TfrmNotasFiscaisCTRC;
struct Cidade;

class TfrmCadCTRC : public TFrModeloCadastro
{
public:
    TfrmCadCTRC();
    ~TfrmCadCTRC() override;

    // ---- CadCTRC.cpp: from one state to the next ----
    void BtInserirClick() override;
    void BtEditarClick() override;
    void btnEditar2Click() override;
    void BtCancelarClick() override;
    bool BtExcluirClick() override;
    void btnVoltarClick() override;
    // ---- Lista.cpp ----
    void edPesquisaChange() override;
    void chkVerSomenteCtrcEletronicoClick();
    void btnPesquisaNFClick();
    // ---- Tela.cpp: what is shown, and what may be typed ----
    void AtualizaTela() override;
    // ---- Partes.cpp ----
    void CopiaDadosCTRCImpresso();
    void btnLimparClick();
    void btnCadTransportadorClick();
    void btnBuscaDadosRecebedorClick();
    // ---- Rota.cpp ----
    void edtDataEmissaoExit();
    bool edtCodCteAnularExit();
    bool SubstituiUmaVez();
    // ---- Frete.cpp ----
    void btnNotasFiscaisClick();
    void btnTiposMercadoriaClick();
    void btnCalculaCubagemClick();
    void btnCalculadorClick();
    bool btnCalcularClick(); // false: refused
    // ---- Grava.cpp ----
    bool BtGravarClick() override;
    // ---- Importa.cpp ----
    void btnImportarClick();
    bool ImportaDadosNFe(const QString &chave);
    // ---- Complemento.cpp ----
    void btnComplementoClick();
    // ---- Emissao.cpp ----
    void btnTransmitirCTeClick();
    void btnVerificarProtocoloCteClick();
    void btnCopiarXmlClick();
    void btnGerarXmlClick();
    void btnImprimirClick();
    void EnviaXmlPorEmail();
    void EnviaXmlPara(const QString &parte); // "Remetente", "Destinatário", "Expedidor" or "Recebedor"

    QUERIES(qrClienteOrigem, qrClienteDestino, qrConsignatario, qrRedespacho, qrClienteRedespacho)
    QUERIES(qrRota, qrCFOP, qrEspecieMercadoria, qrNotasCtrc, qrDuplicata, qrEntrega)
    ComposicaoFrete cdsCTRCComposicao;
    MercadoriasFrete cdsRegraMercadoria;

    // ---- The search page ----
    CONTROLS(CheckBox, chkVerSomenteCtrcEletronico)
    CONTROLS(Button, btnPesquisaNF)
    CONTROLS(Edit, edtListaObs, edtListaChave, edtListaEmissao, edtListaImpressao, edtListaProtocolo)

    // ---- Always in sight ----
    CONTROLS(Label, lblSituacao, imgManifestado, imgFaturado, imgEntregue, lblAmbiente, lblCadastro)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(DateEdit, edtDataEmissao)
    CONTROLS(LookupBox, edtCFOP, edtRota)
    CONTROLS(CodeEdit, edtCodRota)
    CONTROLS(CampoDeParte, edtCnpjOrigem, edtCnpjDestino)
    CONTROLS(Edit, edtCodIbgeColeta, edtCidadeColeta, edtCodIbgeEntrega, edtCidadeEntrega)
    CONTROLS(ComboBox, edtTipoEmissao, edtTomadorServico)
    CONTROLS(Grid, grdComposicao)
    CONTROLS(MoneyEdit, edtTotalFrete, edtIcms)
    CONTROLS(Button, btnImportar, btnCalcular, btnCalculador)
    CONTROLS(Button, btnImprimir, btnComplemento, btnEtiquetas, btnTransmitirCTe, btnVerificarProtocoloCte)
    CONTROLS(Pages, pgcVarios, pgcInformacoes, pgcRedespacho, pgcCTe)

    // ---- "Informações" ----
    Page tabInformacoes{this, "tabInformacoes"}, tabMercadoria{this, "tabMercadoria"}, tabImposto{this, "tabImposto"};
    Page tabDetalhes{this, "tabDetalhes"}, tabObservacao{this, "tabObservacao"};
    Page tabFaturamento{this, "tabFaturamento"}, tabNaoSegurado{this, "tabNaoSegurado"};
    CONTROLS(Button, btnNotasFiscais, btnTiposMercadoria, btnCalculaCubagem)
    CONTROLS(Edit, edtNumNotaFiscal, edtMercadorias, edtTabelaUsada, edtObsLivro, edtMotivoNaoSegurado,
             edtObsNaoSegurado)
    CONTROLS(MoneyEdit, edtValorNF, edtPeso, edtVolumes, edtPesoCubado, dbValorOutros, dbDescontoDuplicata)
    CONTROLS(CodeEdit, edtCodEspecieMercadoria)
    CONTROLS(LookupBox, edtEspecieMercadoria)
    CONTROLS(Memo, mmoObs, mmoOutrasObs)
    CONTROLS(CheckBox, chkNaoSegurado)

    // ---- "Expedidor", "Recebedor", "NFs", "Entrega" ----
    Page tabRedespacho{this, "tabRedespacho"}, tabConsignatario{this, "tabConsignatario"};
    Page tabNaoFaturadoRedespacho{this, "tabNaoFaturadoRedespacho"},
        tabFaturadoRedespacho{this, "tabFaturadoRedespacho"};
    Page tabNFs{this, "tabNFs"}, tabEntrega{this, "tabEntrega"};
    CONTROLS(CampoDeParte, edtCnpjRedespacho, edtCnpjClienteRedespacho, edtCnpjConsignatario)
    CONTROLS(RadioGroup, rdgFreteRedespacho, rdgFATURAR_PARA_REDESPACHO, rdgCONSIGNATARIO_FRETE)
    CONTROLS(Button, btnLimpar, btnCadTransportador, btnImprimirNF)
    CONTROLS(Grid, grdNotas)

    // ---- "CT-e" ----
    Page tabCTe{this, "tabCTe"}, tabTransmissaoCTE{this, "tabTransmissaoCTE"};
    Page tabCTEDocumentoAnterior{this, "tabCTEDocumentoAnterior"}, tabAnulacao{this, "tabAnulacao"};
    CONTROLS(ComboBox, edtTipoServico, edtTomadorAnular)
    CONTROLS(Button, btnStatusServico, btnCopiarXml, btnEnviaEmail, btnGerarXml, btnBuscaDadosRecebedor)
    CONTROLS(Edit, edtAnteriorChave, edtAnteriorCnpj, edtAnteriorNome, edtAnteriorIe, edtAnteriorUf)
    CONTROLS(Edit, edtChaveAnular, edtChaveAnulacao)
    CONTROLS(NumberEdit, edtCodCteAnular)
    CONTROLS(DateEdit, edtDataAnular)

protected:
    bool Confere() override;
    bool PodeEditar() override;
    bool PodeExcluir() override;
    bool PodeCancelar() override;
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;

private:
    Conhecimento Ctrc();
    bool SemEnvioEmAberto();
    TDMCTE &DMCTE();
    bool Inserindo() const { return TbPrincipal.state() == DataState::Insert; }
    // :ctrc and :filial as the server has the bill now. A new number reaches it with the save, and the children follow.
    QVariantMap ChaveGravada() const;
    bool Recusa(const Objecao &objecao); // always false

    bool PodeInserir();
    void Inicia(DataSet &ctrc);
    bool ReservaNumero();

    // ---- Lista.cpp ----
    void MontaLista();
    void FiltraLista();

    // ---- Pagina.cpp ----
    void MontaPagina();
    void MontaInformacoes();
    void MontaOutrasAbas();
    void MontaCTe();
    void MontaBotoes();
    template <class C>
    C &Campo(C &campo, const QString &coluna); // bound, and locked unless the column may be corrected
    void Registra(Control &campo, const QString &coluna, std::function<void(bool travado)> trava = {});
    template <class C = Edit>
    C &Leitura(DataSet &linha, const QString &coluna, const QString &rotulo, int largura); // only to be read
    void Vai(Control &campo, int &key);

    // ---- Tela.cpp ----
    void LeDetalhes();
    void TotalizaNotasFiscais();
    void MostraMercadorias();
    void MostraEstado();
    void MostraSituacao();
    void MostraAbas();
    void MostraTotal();
    void AplicaCamposAptosCorrecao();
    void AbreVinculo(const QString &tela, QVariantMap chave, const QString &ctrcs, const QStringList &numeroEFilial);

    // ---- Partes.cpp ----
    void LigaPartes();
    void PosicionaPartes();
    void TomaParte(const QString &codigo);
    void MostraPartes();
    static bool ImpostoPeloRegime();
    bool AceitaCliente(Query &cliente, const Query &outro, CampoDeParte::Origem origem);
    void DetalhaCliente(CampoDeParte &campo);
    void DetalhaTransportador();
    void CadastraRemetenteComoTransportador();

    // ---- Rota.cpp ----
    void LigaRota();
    void LigaLocal(Edit &ibge, Edit &cidade, const QString &local);
    void PoeLocal(const QString &local, const Cidade &cidade); // "COLETA" or "ENTREGA"
    void CarregaLocal(Proposta &ibge, const QString &local, const QString &ponta, const QVariant &mora);
    void CarregaColeta();
    void CarregaEntrega();
    void SugereRota();
    void SugereCfop();

    // ---- Frete.cpp ----
    std::unique_ptr<TfrmNotasFiscaisCTRC> TelaDeNotas();
    void SegueNotasFiscais(); // after they were changed
    CargaDoFrete CargaCobrada() const;
    CargaNaTabela NaTabela(const QVariant &tabela) const;
    bool EscolheMercadorias(const QVariant &tabela);
    bool ConfirmaMercadorias(const QVariant &tabela); // where they are missing, or were for something else
    QStringList DadosDoCalculo();
    void Calculado();      // the total is that of the figures which now stand
    bool TemMercadorias(); // asks for them when there are none
    bool PrecoEmDia();
    bool CalculaSemTabela();
    bool TotalDigitado();  // and not accepted yet
    bool TotalCombinado(); // typed, accepted or not
    void RelePagador();
    Message::Answer VerificaValorTotalManual();
    bool AcertaTotal();

    // ---- Grava.cpp ----
    void LembraParaOProximo(bool comData);
    void PreparaGravacaoCTRC();
    void GravaCTRC();
    void AbreItens();
    void GravaItens(Query &itens, const QString &numero, const DataSet &linhas,
                    const QList<std::pair<QString, QString>> &colunas);
    Alteracoes GravaDadosImpressos();
    void Numera();
    void OfereceCarta();

    // ---- Emissao.cpp ----
    void ComOGravado(const std::function<void(qint64 ctrc, qint64 filial)> &acao);
    QString EmailDe(const QString &parte);
    bool Envia(const QString &enderecos);

    QUERIES(qrDadosImpressosNoCTRC, qrComposicaoCTRC, qrCTRCTipoMercadoria, qrCartaCorrecao, qrItemCartaCorrecao)
    std::unique_ptr<TDMCTE> m_dmcte;
    struct CampoDaColuna
    {
        QString coluna;
        Control *campo;
        std::function<void(bool)> trava;
    };
    std::vector<CampoDaColuna> m_campos;

    QVariantMap m_impressos; // the row of CTRC_DADOS_IMPRESSOS
    CargaDoFrete m_carga;    // of the notas; CargaCobrada() is the bill's
    Alteracoes m_alteracoesDasNotas;
    struct Preco
    {
        std::optional<Money> total{}; // none yet: a new bill, or one that the reception of its goods has begun
        Money outros{};
        QStringList dados{};       // DadosDoCalculo; none: the next save calculates anew
    } m_preco;                     // as it was last calculated, or is stored
    QVariantMap ValoresUltimoCTRC; // what the next bill begins with
    QVariant m_ultimoRemetente;
    Proposta m_rota{edtRota}, m_cfop{edtCFOP}, m_coleta{edtCodIbgeColeta}, m_entrega{edtCodIbgeEntrega};
    qint64 m_carta = 0;         // the correction letter of the latest save, if it needed one
    bool ImportandoNFe = false; // and then no regime is asked of the sender
    bool m_complementando = false;
};
