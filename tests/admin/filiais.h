// Branches with databases of their own and one folder between them. One program works now here, now there.
#pragma once

#include "../app/programa.h"

#include "admin/sync/Sincronizacao.h"

struct Filiais : Programa
{
    QTemporaryDir caixa;
    std::map<int, std::unique_ptr<TestDatabase>> outras; // branch 1 works on `banco`
    QStringList tabelas;

    explicit Filiais(int quantas = 2, const QStringList &compartilhadas = {}) : tabelas(compartilhadas)
    {
        QDir(caixa.path()).mkdir("troca");
        if (tabelas.isEmpty())
            tabelas = banco.value("select list(CHAVE) from (" + TabelasCompartilhaveis + ')').toString().split(u',');
        const QVariant maria = banco.value("select SENHA from USUARIO where COD_USUARIO = 201");
        for (int filial = 2; filial <= quantas; ++filial) {
            TestDatabase &nova = *(outras[filial] = std::make_unique<TestDatabase>(TestDatabase::Installation));
            nova.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN, SENHA, COD_FILIAL, UCPRIVILEGED, "
                         "UCINATIVE) values (201, 'U', 'MARIA', 'MARIA', :senha, 1, 1, 0)", {{"senha", maria}});
        }
        for (int filial = 1; filial <= quantas; ++filial) {
            for (int outra = 2; outra <= quantas; ++outra)
                de(filial).execute("insert into FILIAL (COD_FILIAL, APELIDO, CNPJ, STATUS) "
                                   "values (:filial, 'FILIAL ' || :filial, '1122233300' || :filial || '62', 'T')",
                                   {{"filial", outra}});
            prepara(filial);
        }
        em(1);
    }
    ~Filiais() override { dados.Desconecta(); }

    TestDatabase &de(int filial) { return filial == 1 ? banco : *outras.at(filial); }
    QString pasta() const { return caixa.filePath("troca/"); }
    QStringList arquivos() const { return QDir(pasta()).entryList(QDir::Files); }

    void prepara(int filial)
    {
        TestDatabase &local = de(filial);
        Paths::writeWhole(local.folder() + "Instalacao.conf", "integracao.chave = uma chave bem comprida\n");
        local.execute("update CONFIGURACAO set COD_FILIAL = :filial", {{"filial", filial}});
        local.execute("update CONFIG_IMPORTACAO_EXPORTACAO set EXPORTAR_PARA_TODAS_FILIAIS = 'T', USA_FTP = 'F', "
                      "CAMINHO_LOCAL_EXPORTACAO = :pasta, CAMINHO_LOCAL_IMPORTACAO = :pasta", {{"pasta", pasta()}});
        em(filial);
        dados.IB_ConexaoAuxiliar.execute("delete from INTEGRACAO_TABELAS_EXPORTAR");
        for (const QString &tabela : tabelas)
            dados.IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR values (:t)", {{"t", tabela}});
    }
    void em(int filial)
    {
        dados.Desconecta();
        Paths::setProgramFolder(de(filial).folder());
        Settings::reload();
        dados.DefineEnderecos(IniConf::le());
        dados.AbreTabelas();
        dados.qrUsuario.locate("LOGIN", "MARIA");
        dados.qrImportaExpotaDados.reopen();
    }

    static std::string sincroniza()
    {
        const auto form = dialogo("TfrmImportacaoExportacao");
        form->BtGravar.click();
        return parte<Memo>(*form, "mmoRelato").text().toStdString();
    }
    // Until everybody has heard of everything.
    void todasSincronizam(int vezes = 3)
    {
        for (int vez = 0; vez < vezes; ++vez)
            for (int filial = int(outras.size()) + 1; filial >= 1; --filial) {
                em(filial);
                sincroniza();
            }
    }
    static void cadastra(const char *setor)
    {
        const auto form = abre("TfrmCadSetor");
        form->BtInserir.click();
        digita(*form, {{"DESCRICAO", setor}});
        ASSERT_TRUE(form->BtGravarClick());
    }
    QStringList pendencias(int filial)
    {
        QStringList todas;
        for (const QVariantMap &linha : de(filial).connection.rows(
                 "select SCRIPT || ' -- ' || MOTIVO as TEXTO from INTEGRACAO_PENDENCIAS order by CODIGO"))
            todas << linha["TEXTO"].toString().simplified();
        return todas;
    }
};
