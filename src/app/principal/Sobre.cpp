#include "app/principal/Sobre.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "base/rotinas.h"
#include "base/settings.h"

#include <QCoreApplication>
#include <QFileInfo>

REGISTER_FORM(TfrmSobre);
REGISTER_FORM(TfrmAjudaTeclasAtalho);

TfrmSobre::TfrmSobre()
{
    const auto support = [] { FormRegistry::open("TfrmEmailSuporte"); };
    const QString portal = Settings::text("portal.endereco");
    Titulo("Sobre o " + NomeSistema());
    lblNome.large().says(NomeSistema() + u' ' + VersaoExecutavel());
    Compilacao.says("Última Compilação: "
                    + DataParaTexto(QFileInfo(QCoreApplication::applicationFilePath()).lastModified().date()));
    Memo1.says(Settings::text("contato.linhas").replace(u';', u'\n'));
    lblPortal.says(portal).hint("Clique para acessar o portal na internet").onClick([portal] { AbrirArquivo(portal); });
    FaleConosco.action("Fale conosco", "email", support).hint("Clique para entrar em contato");

    Conteudo.row(lblNome).row(Compilacao);
    if (!Memo1.text().isEmpty()) Conteudo.row(Memo1);
    if (!portal.isEmpty()) Conteudo.row(lblPortal);
    Botao(FaleConosco);
    BtGravar.hide();
    BtCancelar.setText("Sair");
    FormCreate();
    setWindowTitle("Sobre o " + NomeSistema());
}

TfrmAjudaTeclasAtalho::TfrmAjudaTeclasAtalho()
{
    qrTeclasAtalho.select("select COD_CONFIG, ATALHO_EDITAR, ATALHO_EXCLUIR, ATALHO_SALVAR, ATALHO_INCLUIR, "
                          "ATALHO_CANCELAR, ATALHO_PESQUISA, ATALHO_IMPRIMIR "
                          "from CONFIGURACAO");
    qrTeclasAtalho.open();
    qrTeclasAtalho.first();

    Titulo("Teclas de Atalho");
    const struct
    {
        const char *caption, *column;
    } keys[] = {{"Editar:", "ATALHO_EDITAR"},    {"Excluir:", "ATALHO_EXCLUIR"},   {"Salvar:", "ATALHO_SALVAR"},
                {"Inserir:", "ATALHO_INCLUIR"},  {"Cancelar:", "ATALHO_CANCELAR"}, {"Pesquisa:", "ATALHO_PESQUISA"},
                {"Imprimir:", "ATALHO_IMPRIMIR"}};
    for (const auto &key : keys)
        Conteudo.row((new Label(this, key.column))->label(key.caption).bind(qrTeclasAtalho, key.column));
    BtGravar.hide();
    BtCancelar.setText("Sair");
    FormCreate();
}
