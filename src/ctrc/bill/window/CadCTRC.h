// The bill of lading. Its rules are in the folder above; here they are called, shown and asked about, in one file for
// each subject. From "Novo" or "Editar" to the save one transaction is held: the bill, its notas, its composition,
// its number and its correction letter are stored together or not at all.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "ctrc/bill/CfopProposto.h"
#include "ctrc/bill/ItensDaCarta.h"
#include "ctrc/bill/Pagador.h"
#include "ctrc/bill/window/CampoDeParte.h"
#include "pricing/PrecosDaRota.h"
#include "pricing/RotaDaCarga.h"

class TDMCTE;
class TfrmNotasFiscaisCTRC;
struct PontaDaNota;
struct TransporteDaNota;
namespace nfe {
struct TNFe;
}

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
    void GuardaLida(int &key);
    void ImportaLidas();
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

    // ---- "CTe" ----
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
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;

private:
    Conhecimento Ctrc();
    bool SemEnvioEmAberto();
    bool DacteSemAutorizacao() const;
    bool DispensaDacte();
    TDMCTE &DMCTE();
    bool Inserindo() const { return TbPrincipal.state() == DataState::Insert; }
    // :ctrc and :filial as the server has the bill now. A new number reaches it with the save, and the children follow.
    QVariantMap ChaveGravada() const;
    bool Recusa(const Objecao &objecao); // always false

    bool PodeInserir();
    void Inicia(DataSet &ctrc);
    bool ReservaNumero();
    void Desiste(); // cancels without the question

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
    void LeNotas();
    QList<QVariantMap> LinhasDasNotas();
    void TotalizaNotasFiscais();
    void MostraMercadorias();
    void MostraEstado();
    void MostraSituacao();
    void DestacaProximoPasso();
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
    bool AceitaSituacao(const Query &cliente, CampoDeParte::Origem origem);
    static bool TemRegime(Query &cliente);
    bool AceitaCliente(Query &cliente, const Query &outro, CampoDeParte::Origem origem);
    bool MantemRemetenteDasNotas();
    bool ConfirmaPrimeiroRemetente();
    void LembraRecebedorQuePaga();
    void ConfereRecebedorQuePagava();
    void DetalhaCliente(CampoDeParte &campo);
    void DetalhaTransportador();
    void CadastraRemetenteComoTransportador();

    // ---- Rota.cpp ----
    void LigaRota();
    void LigaLocal(Edit &ibge, Edit &cidade, const QString &local);
    void PoeLocal(const QString &local, const LocalDoCTRC &valores); // "COLETA" or "ENTREGA"
    QVariantMap DadosDosLocais() const;
    const QMap<QString, LocalDoCTRC> &LocaisDaRota();
    void CarregaLocais();
    CargaNaRota CargaParaARota();
    std::optional<QVariant> RotaCerta();
    void SugereRota();
    bool TemNota() const;

    // ---- Frete.cpp ----
    std::unique_ptr<TfrmNotasFiscaisCTRC> TelaDeNotas();
    void SegueNotasFiscais(); // after they were changed
    CargaDoFrete CargaCobrada() const;
    bool EscolheMercadorias(const PrecosDaRota &precos);
    bool ConfirmaIncompletas();
    bool ConfirmaMercadorias(const PrecosDaRota &precos); // where they are missing, or were for something else
    QStringList DadosDoCalculo();
    void Calculado(); // the total is that of the figures which now stand
    bool TemMercadorias(); // asks for them when there are none
    bool PrecoEmDia();
    bool CalculaSemTabela();
    void EsqueceAnulado();
    bool TotalDigitado(); // and not accepted yet
    bool TotalCombinado(); // typed, accepted or not
    void RelePagador();
    bool MantemTotalDigitado();
    QString OQueSeTransporta() const;
    Message::Answer ValeParaOTransporte();
    Message::Answer VerificaValorTotalManual();
    bool AcertaTotal();

    // ---- Grava.cpp ----
    void LembraParaOProximo(bool novo);
    void PreparaGravacaoCTRC();
    void GravaCTRC();
    void AbreItens();
    void GravaItens(Query &itens, const QString &numero, const DataSet &linhas,
                    const QList<std::pair<QString, QString>> &colunas);
    Alteracoes GravaDadosImpressos();
    void Numera();
    bool ConfirmaAnulacao();
    bool DescontoCabe();
    struct Antes;
    void AvisaDoQueMudou(const Antes &antes);
    void OfereceCarta();

    // ---- Importa.cpp ----
    bool AceitaNota(const nfe::TNFe &nota);
    struct Partes
    {
        QString remetente, destinatario; // their documents
        QString tomador;                 // TOMADOR_SERVICO
        bool operator==(const Partes &) const = default;
    };
    Partes PartesEPagador() const;
    QStringList OutrosNaNota(const TransporteDaNota &dela, bool comTomador) const;
    TransporteDaNota TransporteNoCTRC(const nfe::TNFe &nota);
    void MantemPagadorDaVolta();
    Message::Answer TrocaPelosDaNota(const TransporteDaNota &dela);
    bool ConfirmaNota(const TransporteDaNota &dela);
    bool TomaRecebedor(const TransporteDaNota &dela);
    void EsqueceRecebedorDaNota();
    void TomaPartesDaNota(const TransporteDaNota &dela, bool troca);
    void SegueNota(const TransporteDaNota &dela, bool troca);
    void ComparaCadastro(const PontaDaNota &ponta, CampoDeParte &campo, const Query &cadastro, QDate emissao);
    void SegueNotasLidas();
    void SegueNotasQueFicam(const QString &primeira); // as it was before
    void AnotaNota(const TransporteDaNota &dela);
    void ReleNotas();
    // Of the first nota, or another one, whichever is looked at: a column, and what its file says, if somebody read it.
    QString DaNota(const QString &coluna, int linha = 0) const;
    std::shared_ptr<const TransporteDaNota> NotaLida(int linha = 0) const;
    QString CidadeNaNota(const QString &local) const; // "COLETA", "ENTREGA" or "RECEBEDOR"
    bool ConfirmaPagadorDaNota();
    QString EntregasDasNotas() const;

    // ---- Complemento.cpp ----
    void TomaPartesAutorizadas(const DataRow &origem);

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
    struct Edicao // what is known until the save
    {
        bool recusado = false; // and what was missing may have been entered since, in another copy of the program
        QList<QVariantMap> notasGravadas{};
        Alteracoes alteracoesDasNotas{};
        QStringList deArquivos{}; // keys of the notas that were taken as their files have them
        QStringList avisos{};     // what the notas say otherwise than the bill, and the user knows
        bool PrimeiraVez(const QString &aviso) // which he knows from now on
        {
            if (avisos.contains(aviso)) return false;
            avisos << aviso;
            return true;
        }
        bool volta = false;       // the user has said that the goods go back with their notas
        std::optional<Partes> daNota{};   // as the first one brought them
        std::optional<Partes> gravadas{}; // as they were saved, if the sender has issued the nota
        QHash<QString, std::shared_ptr<const TransporteDaNota>> notas{}; // what their files say, by their keys
        QString entregas{}; // EntregasDasNotas, as the remarks have it
        QMap<QString, QString> moravam{};   // who has the goods at either end, as it was saved
        std::optional<QString> recebedor{}; // who takes the goods in by the first one; empty: the recipient
        QString primeira{};                 // that one's key, also when it was taken off
        QVariant pagava{};                  // the receiver, if he was the payer
    } m_edicao;
    struct Preco
    {
        std::optional<Money> total{}; // none yet: a new bill, or one that the reception of its goods has begun
        bool digitado = false;  // somebody has typed a total for other figures, be it the same
        Money outros{};
        QStringList dados{};    // DadosDoCalculo; none: the next save calculates anew
        QString transporte{};   // OQueSeTransporta
        bool doAnulado = false; // and so are towns and CFOP
    } m_preco; // as it was last calculated, or is stored
    QVariantMap ValoresUltimoCTRC; // what the next bill begins with
    QVariant m_ultimoNovo, m_ultimoRemetente;
    RotaProposta m_rota{edtRota, edtCodRota};
    CfopProposto m_cfop{TbPrincipal, qrCFOP, [this]() -> const DataSet & { return Pagador(Ctrc()); }};
    QMap<QString, LocalDoCTRC> m_locaisPropostos; // what route and parties gave "COLETA" and "ENTREGA"
    QVariantMap m_dadosDosLocais; // by which; none for what the last bill had
    struct
    {
        qint64 numero = 0;
        Alteracoes itens{};
    } m_carta; // of the latest save: its correction letter, if it needed one
    QStringList m_lidas; // behind each press of "Importar NFe" whose turn hasn't come
    const QWidget *m_cursorDaLeitura = nullptr;
    bool m_importandoLidas = false;
    bool m_complementando = false;
};
