// The notices that colleagues left about a customer, one after the other.
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "app/usuarios/Captcha.h"

class TfrmAvisoAtendimento : public TfrmTelaComum
{
public:
    explicit TfrmAvisoAtendimento(const QVariant &atendimento)
    {
        Titulo("Aviso de Atendimento ao Cliente");
        qrAviso
            .select("select A.*, T.DESCRICAO as TIPO, F.APELIDO as FILIAL, U.NOME as USUARIO, C.RAZAOSOCIAL, C.CNPJ "
                    "from ATENDIMENTO_CLIENTE A "
                    "left join TIPO_ATENDIMENTO T on T.COD_TIPO_ATENDIMENTO = A.COD_TIPO_ATENDIMENTO "
                    "left join FILIAL F on F.COD_FILIAL = T.COD_FILIAL "
                    "left join USUARIO U on U.COD_USUARIO = A.COD_USUARIO "
                    "left join CLIENTE C on C.COD_CLIENTE = A.COD_CLIENTE")
            .where("A.COD_ATEND_CLIENTE = :atendimento", {{"atendimento", atendimento}})
            .key("COD_ATEND_CLIENTE")
            .editable({"AVISAR"});
        qrAviso.column("HORA").displayFormat = "hh:nn";
        qrAviso.open();
        Conteudo.of(qrAviso)
            .row(mmoDescricao.bind("DESCRICAO").label("Descrição do Atendimento").lines(8))
            .row(edtTipo.bind("TIPO").label("Tipo de Atendimento"), edtData.bind("DATA").label("Data"),
                 edtHora.bind("HORA").label("Hora"))
            .row(edtFilial.bind("FILIAL").label("Filial"), edtUsuario.bind("USUARIO").label("Usuário"))
            .section("Cliente")
            .row(edtCnpj.bind("CNPJ").label("CNPJ/CPF"), edtNome.bind("RAZAOSOCIAL").label("Nome"))
            .row(cbxNaoExibir.says("Não exibir este atendimento novamente"));
        mmoDescricao.readOnly();
        for (Edit *edit : {&edtTipo, &edtData, &edtHora, &edtFilial, &edtUsuario, &edtCnpj, &edtNome}) edit->readOnly();
        BtGravar.hide();
        BtCancelar.setText("Sair");
        FormCreate();
    }

    void BtCancelarClick() override
    {
        if (!confirmaLeitura()) return;
        if (cbxNaoExibir.isChecked() && qrAviso.refreshRow()) { // a call that was deleted meanwhile is told no more
            if (!Message::confirm(
                    "Tem certeza de que deseja marcar a opção\r\n\"Não exibir este atendimento novamente\"?"))
                return;
            const auto text = [this](const char *column) { return qrAviso.string(column); };
            qrAviso.edit();
            qrAviso.setFlag("AVISAR", false);
            descricao_auditoria = "Marcou para não exibir o aviso do cliente " + text("CNPJ") + ' '
                                  + text("RAZAOSOCIAL") + ", tipo " + text("TIPO") + ", número "
                                  + text("COD_ATEND_CLIENTE") + ", na filial " + text("FILIAL");
            PostaComAuditoria(qrAviso);
        }
        TfrmTelaComum::BtCancelarClick();
    }

    QUERIES(qrAviso)
    CONTROLS(Memo, mmoDescricao)
    CONTROLS(Edit, edtTipo, edtData, edtHora, edtFilial, edtUsuario, edtCnpj, edtNome)
    CONTROLS(CheckBox, cbxNaoExibir)

protected:
    bool FormCloseQuery() override { return confirmaLeitura(); }

private:
    // Some notices are not closed by reflex.
    bool confirmaLeitura()
    {
        if (m_lido || !qrAviso.flag("CAPTCHA")) return true;
        TfrmCaptcha captcha;
        captcha.lblTexto.setText("Isto requer um pouco mais de atenção.\r\nConfirme que você leu e entendeu o aviso.");
        m_lido = captcha.exec() == QDialog::Accepted;
        return m_lido;
    }
    bool m_lido = false;
};

void MostraAvisosAtendimento(const QString &codCliente)
{
    Query notices(Dados->IB_Frelvano);
    notices.select("select COD_ATEND_CLIENTE from ATENDIMENTO_CLIENTE order by COD_ATEND_CLIENTE")
        .where("COD_CLIENTE = :cliente and AVISAR = 'T'", {{"cliente", codCliente}})
        .open();
    for (bool more = notices.first(); more; more = notices.next()) {
        const TransactionAside bill(Dados->IB_Frelvano); // who gives it up has read the notice all the same
        TfrmAvisoAtendimento(notices.value("COD_ATEND_CLIENTE")).exec();
    }
}
