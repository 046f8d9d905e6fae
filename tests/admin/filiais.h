// Branches with databases of their own and one folder between them. The program works now here, now there: `Dados` is
// that of the branch where it is.
#pragma once

#include "../app/programa.h"

#include "admin/sync/Sincronizacao.h"

struct Filiais : Programa
{
    QTemporaryDir caixa;
    std::map<int, std::unique_ptr<TestDatabase>> outras; // branch 1 works on `banco` with `dados`
    std::map<int, std::unique_ptr<TDados>> modulos;
    QStringList tabelas;

    explicit Filiais(int quantas = 2, const QStringList &compartilhadas = {}) : tabelas(compartilhadas)
    {
        QDir(caixa.path()).mkdir("troca");
        if (tabelas.isEmpty())
            tabelas = banco.value("select list(CHAVE) from (" + TabelasCompartilhaveis + ')').toString().split(u',');
        const QVariant maria = banco.value("select SENHA from USUARIO where COD_USUARIO = 201");
        for (int filial = 2; filial <= quantas; ++filial) {
            TestDatabase &nova = *(outras[filial] = std::make_unique<TestDatabase>(TestDatabase::Installation));
            modulos[filial] = std::make_unique<TDados>();
            nova.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN, SENHA, COD_FILIAL, UCPRIVILEGED, "
                         "UCINATIVE) values (201, 'U', 'MARIA', 'MARIA', :senha, 1, 1, 0)",
                         {{"senha", maria}});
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
    ~Filiais() override
    {
        modulos.clear();
        Dados = &dados;
    }

    TestDatabase &de(int filial) { return filial == 1 ? banco : *outras.at(filial); }
    QString pasta() const { return caixa.filePath("troca/"); }
    QStringList arquivos() const { return QDir(pasta()).entryList(QDir::Files); }

    void prepara(int filial)
    {
        TestDatabase &local = de(filial);
        Paths::writeWhole(local.folder() + "Instalacao.conf", "integracao.chave = uma chave bem comprida\n");
        local.execute("update CONFIGURACAO set COD_FILIAL = :filial", {{"filial", filial}});
        local.execute("update CONFIG_IMPORTACAO_EXPORTACAO set EXPORTAR_PARA_TODAS_FILIAIS = 'T', USA_FTP = 'F', "
                      "CAMINHO_LOCAL_EXPORTACAO = :pasta, CAMINHO_LOCAL_IMPORTACAO = :pasta",
                      {{"pasta", pasta()}});
        em(filial);
        Dados->IB_ConexaoAuxiliar.execute("delete from INTEGRACAO_TABELAS_EXPORTAR");
        for (const QString &tabela : tabelas)
            Dados->IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR values (:t)", {{"t", tabela}});
        Dados->Desconecta(); // the next start finds them
    }
    void em(int filial)
    {
        Dados = filial == 1 ? &dados : modulos.at(filial).get();
        Paths::setProgramFolder(de(filial).folder());
        Settings::reload();
        if (!Dados->IB_Frelvano.isOpen()) {
            Dados->DefineEnderecos(IniConf::le());
            Dados->AbreTabelas();
            Dados->qrUsuario.locate("LOGIN", "MARIA");
        }
        Dados->qrImportaExpotaDados.reopen();
        Dados->qrTabelasExportacao.reopen();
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

    // ---- Backups ----
    std::map<int, QTemporaryDir> copias;

    static void copia(const QString &de, const QString &para, bool comAuxiliar)
    {
        for (const char *arquivo : {"FRELVANO.FDB", "FRELVANO AUXILIAR.FDB"}) {
            if (!comAuxiliar && arquivo != QLatin1String("FRELVANO.FDB")) continue;
            QFile::remove(para + arquivo);
            ASSERT_TRUE(QFile::copy(de + arquivo, para + arquivo));
        }
    }
    void guarda(int filial)
    {
        fecha(filial);
        copia(de(filial).folder(), copias[filial].path() + u'/', true);
        em(filial);
    }
    void restaura(int filial, bool comAuxiliar)
    {
        fecha(filial);
        copia(copias[filial].path() + u'/', de(filial).folder(), comAuxiliar);
        em(filial);
    }
    void fecha(int filial)
    {
        em(filial);
        Dados->Desconecta();
        de(filial).connection.close();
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
