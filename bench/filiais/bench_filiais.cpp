// Three branches for some weeks: bench_filiais [DAYS] [SEED] [-v]
//
// Each has an installation and a process of its own and works through the real windows. All exchange through one
// folder, also at the same time; they are killed at any moment, and now and then a backup is put back. In the end all
// must have the same. The exit code is 1 when something differs.
#include "filial.h"

#include "admin/comparacao.h"
#include "admin/sync/Sincronizacao.h"
#include "base/message.h"
#include "base/paths.h"
#include "escritorio/placar.h"
#include "folders.h"
#include "offscreen.h"
#include "sefaz/sefaz.h"

#include <QDir>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>

#include <csignal>
#include <iostream>
#include <sys/prctl.h>

namespace {

constexpr int filiais = 3;

void executa(const QString &programa, const QStringList &argumentos)
{
    if (QProcess::execute(programa, argumentos) != 0) throw std::runtime_error(programa.toStdString() + " failed");
}

// A third branch, which goes where the second goes.
const char *const terceira[] = {
    "insert into FILIAL (COD_FILIAL, CNPJ, APELIDO, RAZAO_SOCIAL, INSCRICAO, RESPONSAVEL, TELEFONE1, EMAIL, "
    "LOGRADOURO, "
    "NUMERO, BAIRRO, CIDADE, ENDERECO_CIDADE_IBGE, CEP, COD_UF, STATUS, IDENTIFICADOR, RNTRC) select 3, "
    "'90710001000384', 'LONDRINA', RAZAO_SOCIAL, INSCRICAO, RESPONSAVEL, TELEFONE1, EMAIL, LOGRADOURO, NUMERO, BAIRRO, "
    "CIDADE, ENDERECO_CIDADE_IBGE, CEP, COD_UF, STATUS, 'LONDRINA', RNTRC from FILIAL where COD_FILIAL = 2",
    "insert into ROTA (COD_ROTA, COD_ORIGEM, COD_DESTINO, COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, COD_FILIAL, "
    "DESCRICAO) "
    "values (92, 2, 1, 3, 1, 3, 'LONDRINA - CAMPINAS')",
    "insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, ALIQUOTA, DESTACA_ICMS, "
    "QUESTIONA_SUBSTITUIDO, CONFIRMAR_CAPTCHA) select 920 + COD_IMPOSTO_REGRA, COD_IMPOSTO, 92, CONTRIBUINTE, "
    "ALIQUOTA, "
    "DESTACA_ICMS, QUESTIONA_SUBSTITUIDO, CONFIRMAR_CAPTCHA from IMPOSTOS_REGRAS where COD_ROTA = 2",
    "insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, PESO, NF, VARIAVEL, "
    "DIVISOR, INICIO, FIM, VALOR, MARGEM_SEGURANCA, FLAG, CALCULA_NO_FINAL, ORDEM, MASCARA, DESCRICAO, "
    "TIPO_MERCADORIA, FRETE_FINAL, COBRAR_SEMPRE, COBRAR_POR_VOLUME, NAO_IMPRIMIR) "
    "select next value for GEN_TABELA_COMPOSICAO, COD_TABELA, 92, COD_ITEM_CTRC, PESO, NF, VARIAVEL, "
    "DIVISOR, INICIO, FIM, VALOR, MARGEM_SEGURANCA, FLAG, CALCULA_NO_FINAL, ORDEM, MASCARA, DESCRICAO, "
    "TIPO_MERCADORIA, FRETE_FINAL, COBRAR_SEMPRE, COBRAR_POR_VOLUME, NAO_IMPRIMIR from TABELA_COMPOSICAO "
    "where COD_ROTA = 2",
    "insert into PRODUTO_ESTOQUE (COD_PRODUTO, DESCRICAO, ESTOQUE_ATUAL) values (1, 'PNEU', 1000)",
    "insert into CONTAS_FINANCEIRO_GRUPO (COD_CONTAS_FINANCEIRO_GRUPO, DESCRICAO) select 1, 'GERAL' from RDB$DATABASE "
    "where not exists (select 1 from CONTAS_FINANCEIRO_GRUPO)",
    "insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN, COD_FILIAL, UCPRIVILEGED) "
    "values (101, 'U', 'TIAGO NOGUEIRA', 'TIAGO', 1, 1)"};

class Empresa
{
public:
    Empresa(quint32 semente);
    void dia(QDate hoje);
    void fechamento(QDate hoje);
    bool confere(bool comRecusas);

private:
    QString pasta(int filial) const { return m_raiz.filePath(QString::number(filial)) + u'/'; }
    Connection &banco(int filial, bool auxiliar = false);
    void fecha();
    void liga(int filial, const QString &modo, const QDateTime &quando);
    void ouve(int filial);
    void sincroniza(int filial, const QDateTime &quando, const char *modo = "--sincroniza");
    void troca(const QDateTime &quando);
    int sorteia(int quantos) { return m_sorte.bounded(quantos); }
    static void copia(const QString &de, const QString &para, bool comAuxiliar);

    QTemporaryDir m_raiz;
    QRandomGenerator m_sorte;
    std::map<std::pair<int, bool>, Connection> m_bancos;
    std::optional<Sefaz> m_sefaz;
    QProcess m_processos[filiais + 1];
    QStringList m_quedas, m_tabelas;
    int m_mortes = 0, m_restauracoes = 0, m_enviados = 0;
    Placar m_placar;
};

Connection &Empresa::banco(int filial, bool auxiliar)
{
    Connection &aqui = m_bancos[{filial, auxiliar}];
    if (!aqui.isOpen())
        aqui.setAddress({.database = pasta(filial) + (auxiliar ? "FRELVANO AUXILIAR.FDB" : "FRELVANO.FDB")});
    return aqui;
}

void Empresa::fecha()
{
    for (auto &[qual, conexao] : m_bancos) conexao.close();
}

Empresa::Empresa(quint32 semente) : m_sorte(semente)
{
    QDir(m_raiz.path()).mkdir("troca");
    executa(inSource("scripts/create-databases"), {pasta(1), "--demo"});
    Paths::setProgramFolder(pasta(1));
    m_sefaz.emplace();
    m_sefaz->confere = false; // one lorry serves them all at once
    Paths::writeWhole(Paths::real("Instalacao.conf"),
                      contentOf(Paths::real("Instalacao.conf")) + "\nintegracao.chave = uma chave bem comprida\n");
    Connection &matriz = banco(1);
    for (const char *comando : terceira) matriz.execute(QString::fromUtf8(comando));
    matriz.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie", {{"serie", Sefaz::instalarCertificado()}});
    matriz.execute("update CONFIG_IMPORTACAO_EXPORTACAO set EXPORTAR_PARA_TODAS_FILIAIS = 'T', USA_FTP = 'F', "
                   "EXPORTA_INSERT = 'T', EXPORTA_UPDATE = 'T', EXPORTA_DELETE = 'T', "
                   "CAMINHO_LOCAL_EXPORTACAO = :pasta, CAMINHO_LOCAL_IMPORTACAO = :pasta",
                   {{"pasta", m_raiz.filePath("troca")}});
    matriz.execute("update CONVENIO_COBRANCA set LOCAL_ARQ_REMESSA = 'Remessas'");
    QDir(pasta(1)).mkdir("Remessas");
    m_tabelas = matriz.value("select list(CHAVE) from (" + TabelasCompartilhaveis + ')').toString().split(u',');
    for (const QString &tabela : m_tabelas)
        banco(1, true).execute("insert into INTEGRACAO_TABELAS_EXPORTAR values (:t)", {{"t", tabela}});
    fecha();
    liga(1, "--prepara", QDateTime::currentDateTime());
    m_processos[1].waitForFinished(-1);
    ouve(1);
    for (int filial = 2; filial <= filiais; ++filial) {
        executa("cp", {"-a", pasta(1), pasta(filial)});
        for (const QString tabela : {"CONFIGURACAO", "PARAMETROS_CTRC", "PARAMETROS_COLETA"})
            banco(filial).execute("update " + tabela + " set COD_FILIAL = :filial", {{"filial", filial}});
    }
    fecha();
}

void Empresa::liga(int filial, const QString &modo, const QDateTime &quando)
{
    m_processos[filial].start(QCoreApplication::applicationFilePath(),
                              {modo, pasta(filial), quando.toString(Qt::ISODate), QString::number(m_sorte.generate())});
}

void Empresa::ouve(int filial)
{
    QProcess &processo = m_processos[filial];
    if (processo.state() == QProcess::NotRunning && processo.exitStatus() == QProcess::CrashExit
        && processo.error() == QProcess::Crashed && processo.exitCode() != SIGKILL)
        m_quedas << QStringLiteral("branch %1, signal %2: ").arg(filial).arg(processo.exitCode())
                        + processo.readAllStandardError().right(600);
    if (processo.state() == QProcess::NotRunning && processo.exitStatus() == QProcess::NormalExit
        && processo.exitCode() == 1)
        m_quedas << QStringLiteral("branch %1: ").arg(filial) + processo.readAllStandardError().right(600);
    while (processo.canReadLine()) {
        const QString linha = QString::fromUtf8(processo.readLine()).trimmed();
        if (linha.startsWith("enviados")) m_enviados += linha.section(u' ', 1).toInt();
        else m_placar.ouve(linha);
    }
}

void Empresa::copia(const QString &de, const QString &para, bool comAuxiliar)
{
    QDir().mkpath(para);
    for (const char *arquivo : {"FRELVANO.FDB", "FRELVANO AUXILIAR.FDB"}) {
        if (!comAuxiliar && arquivo != QLatin1String("FRELVANO.FDB")) continue;
        QFile::remove(para + arquivo);
        if (!QFile::copy(de + arquivo, para + arquivo)) throw std::runtime_error("no copy");
    }
}

void Empresa::sincroniza(int filial, const QDateTime &quando, const char *modo)
{
    liga(filial, modo, quando);
    m_processos[filial].waitForFinished(-1);
    ouve(filial);
}

void Empresa::dia(QDate hoje)
{
    int minuto = 0;
    for (int filial = 1; filial <= filiais; ++filial) {
        const QString copias = pasta(filial) + "copias/";
        if (QDir(copias).exists() && sorteia(12) == 0) {
            copia(copias, pasta(filial), sorteia(2));
            ++m_restauracoes;
            // The first round tells the others.
            for (const int cada : {filial, 1, 2, 3, filial, 1, 2, 3, filial})
                sincroniza(cada, QDateTime(hoje, QTime(7, ++minuto)));
        }
        if (sorteia(5) == 0) copia(pasta(filial), copias, true);
    }
    for (int filial = 1; filial <= filiais; ++filial) liga(filial, "--trabalha", QDateTime(hoje, QTime(8, filial)));
    const bool perigo = sorteia(3) > 0;
    for (bool alguma = true; std::exchange(alguma, false);) {
        for (int filial = 1; filial <= filiais; ++filial) {
            QProcess &processo = m_processos[filial];
            if (processo.state() == QProcess::NotRunning) continue;
            alguma = true;
            processo.waitForFinished(50 + sorteia(100));
            if (perigo && processo.state() != QProcess::NotRunning && sorteia(90) == 0) {
                ouve(filial);
                processo.kill();
                processo.waitForFinished();
                ++m_mortes;
                liga(filial, "--sincroniza", QDateTime(hoje, QTime(20, filial)));
            }
        }
    }
    for (int filial = 1; filial <= filiais; ++filial) ouve(filial);
}

// Until there is nothing left to send.
void Empresa::troca(const QDateTime &quando)
{
    m_enviados = 1;
    for (int vez = 0; vez < 10 && std::exchange(m_enviados, 0) > 0; ++vez)
        for (int filial = filiais; filial >= 1; --filial) sincroniza(filial, quando.addSecs(vez * 600 + filial * 60));
}

// A new day would begin with a file from each. The head office then settles its list, and all hear of that.
void Empresa::fechamento(QDate hoje)
{
    troca(QDateTime(hoje, QTime(8, 0)));
    sincroniza(1, QDateTime(hoje, QTime(12, 0)), "--resolve");
    troca(QDateTime(hoje, QTime(13, 0)));
}

bool Empresa::confere(bool comRecusas)
{
    std::cout << m_mortes << " killed, " << m_restauracoes << " restored\n";
    m_placar.mostra(comRecusas);
    Bancos principais, diarios;
    for (int filial = 1; filial <= filiais; ++filial) {
        principais.push_back(&banco(filial));
        diarios.push_back(&banco(filial, true));
        for (const DataRow &linha : banco(filial).rows("select SCRIPT, MOTIVO from INTEGRACAO_PENDENCIAS"))
            std::cout << "on the list of " << filial << ": "
                      << qUtf8Printable(linha["SCRIPT"].toString().simplified().left(200)) << " -- "
                      << qUtf8Printable(linha["MOTIVO"].toString()) << '\n';
    }
    const QStringList diferencas = Diferencas(principais, m_tabelas);
    for (const QString &diferenca : diferencas.mid(0, 20))
        std::cout << "DIFFERENT " << qUtf8Printable(diferenca) << qUtf8Printable(Historia(diarios, diferenca)) << '\n';
    for (const QString &queda : m_quedas) std::cout << "CRASH " << qUtf8Printable(queda) << '\n';
    std::cout << diferencas.size() << " rows differ";
    for (const char *tabela : {"CTRC", "DUPLICATA", "CONTAS_FINANCEIRO", "CLIENTE"})
        std::cout << ", " << banco(1).value("select count(*) from " + QString(tabela)).toInt() << ' ' << tabela;
    std::cout << '\n';
    const bool tudoCerto = diferencas.isEmpty() && m_quedas.isEmpty();
    m_raiz.setAutoRemove(tudoCerto); // else its rows tell what happened
    if (!tudoCerto) std::cout << "The company stays in " << qPrintable(m_raiz.path()) << '\n';
    return tudoCerto;
}

int filial(const QStringList &argumentos)
{
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    Paths::setProgramFolder(argumentos[1]);
    Message::setShower([](const Message::Box &caixa) {
        std::cerr << qPrintable(caixa.text) << '\n';
        return caixa.standard;
    });
    const QDateTime quando = QDateTime::fromString(argumentos[2], Qt::ISODate);
    if (argumentos[0] == u"--trabalha") {
        Trabalha(quando, argumentos[3].toUInt());
    } else if (argumentos[0] == u"--prepara") {
        Prepara(argumentos[3].toUInt());
    } else {
        const int enviados = Sincroniza(quando, argumentos[0] == u"--resolve" ? 1000 : 0);
        std::cout << "enviados " << enviados << std::endl;
    }
    return 0;
}

} // namespace

int main(int argc, char **argv)
try {
    OffscreenApplication aplicacao(argc, argv);
    QStringList argumentos = QCoreApplication::arguments().sliced(1);
    if (argumentos.value(0).startsWith("--")) return filial(argumentos);
    const bool comRecusas = argumentos.removeOne("-v");

    Empresa empresa(argumentos.value(1, "1").toUInt());
    QDate hoje = QDate::currentDate();
    for (int dias = argumentos.value(0, "7").toInt(); dias > 0; --dias, hoje = hoje.addDays(1)) empresa.dia(hoje);
    empresa.fechamento(hoje);
    return empresa.confere(comRecusas) ? 0 : 1;
} catch (const std::exception &erro) {
    std::cerr << erro.what() << '\n';
    return 1;
}
