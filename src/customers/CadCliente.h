// The customers: whoever sends, receives or pays for goods.
#pragma once

#include "app/Endereco.h"
#include "app/forms/ModeloCadastro.h"
#include "customers/paginas/Anotacoes.h"
#include "customers/paginas/Documentos.h"
#include "ui/usualtexts.h"

class TfrmCadCliente : public TFrModeloCadastro
{
    Q_OBJECT
    // Which kind "Novo" begins; set before it. A foreign customer has a number instead of a document, a corporate one
    // may share his with others.
    Q_PROPERTY(bool Cliente_Exterior MEMBER Cliente_Exterior)
    Q_PROPERTY(bool Cliente_Corporativo MEMBER Cliente_Corporativo)

public:
    TfrmCadCliente();

    bool Cliente_Exterior = false, Cliente_Corporativo = false;

    void BtEditarClick() override;
    bool BtExcluirClick() override;
    void BtAnteriorClick() override;
    void BtProximoClick() override;
    void AtualizaTela() override;
    bool edtCnpjExit() { return edtCnpj.accepts(); } // false: it won't do, or he is registered and now shown

    // ---- Lists ----
    QUERIES(qrStatus, qrCnae, qrTabela, qrRota, qrGrupoFaturamento, qrRegimeTributacao, qrVendedor, qrPais)
    QUERIES(qrAlteracaoStatus)

    // ---- The customer ----
    CONTROLS(Edit, edtCnpj, edtRazaoSocial, edtNomeFantasia, edtTele1, edtTele2, edtEmail, edtEmailCte, edtAtividade)
    CONTROLS(UsualTexts, edtInscricao)
    CONTROLS(ComboBox, cbxTipo)
    CONTROLS(DateEdit, edtDesde, edtTransporte, edtVerificacao)
    CONTROLS(LookupBox, edtStatus, edtCnae, edtRegime, edtPais)
    CONTROLS(Button, btnNovoStatus, btnImportarTransportador) // the latter is for windows that ask for carriers

    // ---- Where he receives goods and where he is billed ----
    CONTROLS(Pages, pgcOutros, pgcEnderecos)
    Page tabEnderecos{this, "tabEnderecos"}, tabTransporte{this, "tabTransporte"}, tabCobranca{this, "tabCobranca"};
    Page pnlEnderecoCobranca{this, "pnlEnderecoCobranca"};
    Endereco entrega{this, "Transporte"}, cobranca{this, "Cobranca"};
    Query &qrUF_Transporte = entrega.qrUF, &qrUF_Cobranca = cobranca.qrUF;
    CONTROLS(Button, imgGoolgleMapsTransporte, imgGoogleMapsCobranca)
    CONTROLS(Edit, edtContatoTransporte, edtContatoCobranca, edtAlteracaoTransporte, edtAlteracaoCobranca)
    CONTROLS(TimeEdit, edtAbre, edtInicioAlmoco, edtFimAlmoco, edtFecha)
    CONTROLS(LookupBox, edtTabela, edtRotaPadrao, edtGrupoFaturamento)
    CONTROLS(Memo, edtObsTransporte, edtObsCobranca)

    // ---- The rest ----
    Page tabOutros{this, "tabOutros"};
    CONTROLS(Edit, edtCpfVendedor, edtVendedorCidade, edtVendedorSetor)
    CONTROLS(Edit, edtVendedorFone1, edtVendedorFone2, edtVendedorFone3)
    CONTROLS(LookupBox, edtVendedor)
    CONTROLS(DateEdit, edtVendedorDesde)
    CONTROLS(MoneyEdit, edtComissao)
    CONTROLS(CheckBox, cbxOutraTabela)
    CONTROLS(Button, btnPesquisaReceitaFederal, btnConsultaRegime)
    CONTROLS(Button, btnTransporte, btnCobranca, btnAtendimentos, btnColetas) // beside the list: straight to that page

    // ---- What the company knows of him ----
    PaginaAtendimentos atendimentos{*this};
    PaginaColetas coletas{*this};
    PaginaCtrc conhecimentos{*this};
    PaginaContatos contatos{*this};
    PaginaDuplicatas duplicatas{*this};
    PaginaPendencias pendencias{*this};
    Page tabDuplicatas{this, "tabDuplicatas"};
    CONTROLS(Pages, pgcDuplicatas)

protected:
    bool Confere() override;

private:
    void MontaCliente();
    void MontaEndereco(Page &pagina, Endereco &endereco, const QString &inicio, const QString &sufixo, Button &mapa,
                       Edit &contato, Edit &alteracao);
    void MontaEnderecos();
    void MontaOutros();
    void Detalha(Page &pagina);
    void Mostra(Page &pagina);

    static constexpr int Brasil = 30; // in PAIS
    bool EhExterior() const { return TbPrincipal.string("TIPO_CADASTRO") == u"E"; }
    struct Exigencia
    {
        const char *parametro;
        Control &campo;
        const char *mensagem;
    };
    std::vector<Exigencia> Exigencias();
    bool VerificaEmail(Edit &email);
    bool VerificaCamposObrigatoriosCliente();
    bool VerificaCodigoIbge();
    bool VerificaHorario();
    bool VerificaInscricao();

    void Inicia(DataSet &cliente);   // what a new one begins with
    void Completa(DataSet &cliente); // what follows from the fields when he is saved
    void Identifica(DataSet &cliente);
    void CompletaEnderecos(DataSet &cliente);
    bool StatusJustificado();
    void GravaJustificativa();
    void edtCpfVendedorExit();
    void ImportaTransportador();
    void PreencheDadosCadastrais();
    void ConsultaRegime();

    QString m_justificativa; // of the status that is being changed
};
