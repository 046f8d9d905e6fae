#include "app/inicio/DefineBD.h"

#include "app/FormRegistry.h"
#include "app/IniConf.h"
#include "base/settings.h"

#include <QFileDialog>

REGISTER_FORM(TFrDefineBD);

TFrDefineBD::TFrDefineBD(const QString &motivo)
{
    Titulo("Definição do Banco de Dados");
    cbConexao.label("Tipo de Conexão").choices({{"Local", "0"}, {"Remota", "1"}}).onChange([this] {
        cbConexaoChange();
    });
    edServidor.label("Servidor").columns(6);
    edtPorta.label("Porta").capitals().width(6);
    edCaminho.label("Caminho do Banco de Dados");
    edtBaseCeps.label("Base de CEPs");
    btnCaminho.action("...", {}, [this] {
        escolheArquivo(edCaminho, "Caminho e nome do arquivo de banco de dados",
                       "Arquivos de Banco de Dados (FRELVANO.FDB)");
    });
    btnBaseCeps.action("...", {}, [this] {
        if (edtBaseCeps.isEmpty()) edtBaseCeps.setText(edCaminho.text());
        escolheArquivo(edtBaseCeps, {}, "Base de dados de CEPs (CEPS.GDB CEPS.FDB CEP.GDB CEP.FDB)");
    });
    for (Button *button : {&btnCaminho, &btnBaseCeps}) button->setFocusPolicy(Qt::ClickFocus); // Enter would press them
    BitBtn2.action("Ajuda", "ajuda", [] { FormRegistry::open("TfrmSobre"); });
    lblNota.says("Após a configuração, o sistema precisa ser\nreiniciado para que sejam realizadas as\n"
                 "alterações necessárias.");

    if (!motivo.isEmpty()) {
        const int width = lblMotivo.alarming().says(motivo).fontMetrics().averageCharWidth() * 90;
        lblMotivo.setWordWrap(true);
        lblMotivo.setFixedSize(width, lblMotivo.heightForWidth(width)); // paths are long
        Conteudo.row(lblMotivo);
    }
    Conteudo.section("Configuração de conexão")
        .row(cbConexao, edServidor, edtPorta)
        .row(together(edCaminho, btnCaminho))
        .row(together(edtBaseCeps, btnBaseCeps))
        .row(lblNota);
    Botao(BitBtn2);
    FormCreate();

    if (!IniConf::existe()) return;
    const IniConf conf = IniConf::le();
    m_protocolo = conf.protocolo;
    cbConexao.setValue(conf.conexao);
    edServidor.setText(conf.servidor);
    edtPorta.setText(conf.porta);
    edCaminho.setText(conf.banco);
    edtBaseCeps.setText(conf.ceps);
}

void TFrDefineBD::cbConexaoChange()
{
    const bool remote = cbConexao.value() == "1";
    edServidor.setEnabled(remote);
    if (!remote) {
        edServidor.clear();
        m_protocolo = QStringLiteral("-1");
    }
}

void TFrDefineBD::escolheArquivo(Edit &campo, const QString &titulo, const QString &filtro)
{
    const QString file = QFileDialog::getOpenFileName(this, titulo, campo.text(), filtro);
    if (!file.isEmpty()) campo.setText(file);
}

void TFrDefineBD::BtGravarClick()
{
    IniConf conf;
    conf.banco = edCaminho.text();
    conf.ceps = edtBaseCeps.text();
    conf.protocolo = m_protocolo.isEmpty() ? QStringLiteral("-1") : m_protocolo;
    conf.conexao = cbConexao.value().isNull() ? QStringLiteral("-1") : cbConexao.value().toString();
    conf.servidor = edServidor.text();
    conf.porta = edtPorta.text();
    try {
        conf.grava();
    } catch (const std::exception &error) {
        Message::error(QString::fromUtf8(error.what()));
        return;
    }
    Settings::reload(); // a refusal has named its account, which may be right by now
    try {
        Connection trial; // until the program is started again, the user goes on where he logged in
        trial.setAddress(conf.principal());
        trial.value("select first 1 1 from CONFIGURACAO");
    } catch (const DatabaseError &error) {
        Message::error("Não foi possível configurar o acesso à base de dados do sistema.\r"
                       "O sistema pode não funcionar corretamente.\r"
                       "Execute o sistema novamente e verifique se os dados estão corretos.\r"
                       "Se necessário, entre em contato com a equipe de desenvolvimento do\rsistema.\r\r"
                       + error.message());
        return;
    }
    Message::information("O sistema precisa ser reiniciado para\r\natualizar as configurações.");
    accept();
}
