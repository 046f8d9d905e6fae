// The cargo manifest: the bills that travel together on one trip, and its MDF-e. The page is in CadManifesto.cpp, the
// bills and the states on the way in ManifestoCarga.cpp, the tax authority in ManifestoMDFe.cpp.
#pragma once

#include "data/memorytable.h"
#include "operations/ModeloCarga.h"
#include "ui/keyedit.h"

class TDMCTE;

class TfrmCadManifesto : public TfrmModeloCarga
{
public:
    TfrmCadManifesto();

    void BtInserirClick() override;
    void AtualizaTela() override;
    void AtualizaConhecimentos();
    void btnImprimirClick();
    void btnListagemClick();

    void BitBtn5Click(); // adds the typed bill
    void BitBtn6Click(); // removes the selected one
    void btnBuscarCtrcClick();
    void btnPercursoAddClick();
    void btnPercursoDelClick();

    void btnTransmitirClick();
    void btnVerificarProtocoloCteClick();
    void cxButton1Click(); // closes the MDF-e
    void cxButton2Click(); // cancels it

    struct CnpjEdit : DocumentEdit // insurers are companies
    {
        using DocumentEdit::DocumentEdit;
        QString problem() const override;
    };

    QUERIES(qrRota, qrMotorista, qrVeiculo1, qrVeiculo2, qrSeguradora, qrUsuarioCadastro, qrUF_Transporte)
    QUERIES(qrCTRC, qryTotais, qrPercurso, qrLista)
    MemoryTable cdsPercurso{{.name = "UF", .size = 2}}; // as stored; a new manifest's wait here for its number

    CONTROLS(CheckBox, chkVerSomenteCtrcEletronico)
    CONTROLS(Edit, edtListaChave, edtListaEmissao, edtListaEncerramento, edtListaProtocolo)

    CONTROLS(Label, lblSituacao)
    CONTROLS(Edit, edtCodigo, edtLacre)
    CONTROLS(CodeEdit, edtCodRota)
    CONTROLS(LookupBox, edtRota, edtUsuario)
    CONTROLS(DateEdit, edtDataViagem)
    CONTROLS(TimeEdit, edtHoraViagem)
    CONTROLS(Button, BitBtn1, btnImprimir, btnListagem)
    CONTROLS(Pages, pgOutros)

    Page Viagem{this, "Dados"};
    CONTROLS(LookupBox, edtMotorista, edtPlaca1, edtPlaca2)
    CONTROLS(Button, BitBtn2, BitBtn3, BitBtn4)
    CONTROLS(Edit, edtCpf, edtNascimento, edtCnh, edtValidadeCnh, edtCiot, edtNcm, edtValeComprovante)
    CONTROLS(Edit, edtCategoria1, edtTipo1, edtCapacidade1, edtCategoria2, edtTipo2, edtCapacidade2)
    CONTROLS(DocumentEdit, edtValeCnpj)
    CONTROLS(MoneyEdit, edtValeValor)

    Page Conhecimentos{this, "Conhecimentos"};
    CONTROLS(NumberEdit, edtCodCTRC)
    CONTROLS(Edit, edtMercadorias, edtPeso, edtQteCtrc, edtFrete)
    CONTROLS(Button, BitBtn5, BitBtn6, btnBuscarCtrc)
    CONTROLS(Grid, grdCTRC)

    Page Seguradora{this, "Seguradora"};
    CONTROLS(CnpjEdit, edtCnpjSeguradora)
    CONTROLS(LookupBox, edtRazaoSeguradora)
    CONTROLS(Button, btnPesquisaSeguradora)
    CONTROLS(Edit, edtFantasia, edtInscricao, edtFone1, edtFone2, edtCidade, edtApolice, edtLimite)
    CONTROLS(Memo, mmInstrucoes)

    Page Percurso{this, "Percurso"};
    CONTROLS(LookupBox, edtUF)
    CONTROLS(Button, btnPercursoAdd, btnPercursoDel)
    CONTROLS(Grid, grdPercurso)

    Page MDFe{this, "MDFe"};
    CONTROLS(Edit, edtChave, edtProtocolo, edtDataEncerramento, edtProtocoloEncerramento, edtUsuarioEncerramento)
    CONTROLS(Edit, edtDataCancelamento, edtProtocoloCancelamento, edtUsuarioCancelamento)
    CONTROLS(Memo, mmMotivoCancelamento)
    CONTROLS(Button, btnTransmitir, btnVerificarProtocoloCte, cxButton1, cxButton2)
    CONTROLS(Label, lblVerificarprotocolo)

protected:
    void FormShow() override; // on the bill of the property COD_CTRC, when that one opened it
    bool Confere() override;
    bool PodeEditar() override;
    bool PodeExcluir() override;
    void GravaComONovo() override;

private:
    static constexpr int modeloMDFe = 58;

    void MontaLista();
    void FiltraLista();
    void MontaCabecalho();
    void MontaDados();
    void MontaSeguradora();
    void PreencheNovo(DataSet &linha);
    bool ConfereDataDaViagem();
    QVariantMap Chave() const; // as :manifesto, :filial and :modelo; all null until it is stored

    void MontaConhecimentos();
    bool AceitaCtrc();
    bool AceitaMudanca();
    bool VerificaSequenciaCte();
    bool EstaAqui() const; // the bill in hand
    bool AceitaExcesso(Money carregado, Money limite, const QString &pergunta);
    void Vincula(const QString &verbo, const DataRow &manifesto);
    void MontaPercurso();
    void MostraPercurso();
    void GravaEstado(const QString &uf);

    void MontaMDFe();
    using Operacao = std::function<bool(TDMCTE &, qint64 manifesto, qint64 filial)>;
    bool Transmitido() const { return !TbPrincipal.string("PROTOCOLO_TRANSMISSAO").isEmpty(); }
    static bool PodeMudar(const QString &chave); // of one without protocol
    void MostraSituacao();
    bool Salvo();
    bool Executa(const QString &andamento, const Operacao &operacao);
    void Informa(const QString &andamento);

    bool m_excessoAutorizado = false; // by a privileged user, for as long as the window lives
};
