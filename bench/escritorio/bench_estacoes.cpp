// The program under load: bench_escritorio [SECONDS] [-v]
//
// Eight stations, each a process with a folder of its own, work through the real windows on one Firebird server.
// Meanwhile stations are killed and run out of disk, the server is killed and started again, lines are cut, lose
// answers and go silent, the tax authority loses some too, and the company goes into contingency and back. Afterwards
// the books are checked. The exit code is 1 when a rule is broken, a station has crashed, or a job never succeeded. -v
// also tells why jobs were refused.
#include "estacoes.h"

#include "app/DataModulo.h"
#include "app/IniConf.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/paths.h"
#include "company.h"
#include "data/testline.h"
#include "escritorio/auditor.h"
#include "escritorio/placar.h"
#include "offscreen.h"
#include "sefaz/lembranca.h"
#include "ui/files.h"
#include "ui/window.h"

#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QThread>

#include <csignal>
#include <execinfo.h>
#include <iostream>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <unistd.h>

namespace {

constexpr int estacoes = 8;

bool umaEm(int vezes) { return QRandomGenerator::global()->bounded(vezes) == 0; }

class Empresa
{
public:
    Empresa();
    void expediente(int segundos);
    void fechamento();
    bool relata(bool comRecusas);

private:
    QString pasta(const QString &nome) const { return m_raiz.filePath(nome); }
    void instalaEstacoes();
    void liga(int estacao, const char *modo);
    void sozinha(const char *modo); // the first one, until it has done that
    void desliga(int estacao);
    void ouve(int estacao);
    bool calada(int estacao, int segundos) const;
    void procuraPresas();
    QStringList numerosPerdidos();
    QList<Achado> noPrograma();
    void atrapalha(int segundo);
    void emite(const QString &forma);
    void encheDisco(int estacao, bool cheio);

    QTemporaryDir m_raiz;
    TestServer m_servidor;
    TestLine m_linha{m_servidor.address()}; // the stations'
    Connection m_banco;
    std::optional<Sefaz> m_sefaz;
    QProcess m_estacoes[estacoes];
    QElapsedTimer m_ultimaLinha[estacoes];
    Placar m_placar;
    QMap<QString, int> m_acidentes;
    QStringList m_quedas; // stations that ended by a fault of their own
};

Empresa::Empresa()
{
    copyCarrier(pasta("modelo"));
    QDir().mkdir(pasta("servidor"));
    for (const QString &nome : QDir(pasta("modelo")).entryList({"*.FDB"}))
        QFile::rename(pasta("modelo/") + nome, pasta("servidor/") + nome);
    Connection::Address endereco = m_servidor.address();
    endereco.database = pasta("servidor/FRELVANO.FDB");
    m_banco.setAddress(endereco);
    instalaEstacoes();
}

void Empresa::instalaEstacoes()
{
    QDir().mkdir(pasta("xml"));
    Paths::setProgramFolder(pasta("modelo"));
    m_sefaz.emplace();
    lembraInstalacao(*m_sefaz, m_banco);
    m_sefaz->confere = false; // one lorry serves them all at once
    m_banco.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie, PASTA_XML_COMPARTILHADOS = :xml",
                    {{"serie", Sefaz::instalarCertificado()}, {"xml", pasta("xml")}});
    const Connection::Address &endereco = m_banco.address();
    IniConf conf;
    conf.banco = endereco.database;
    conf.ceps = pasta("servidor/CEP.FDB");
    conf.servidor = endereco.server;
    conf.porta = QString::number(m_linha.address().port);
    conf.grava();
    Paths::writeWhole(Paths::real("Instalacao.conf"), "banco.senha = " + endereco.password.toUtf8() + '\n');
    for (int i = 0; i < estacoes; ++i) run("cp", {"-a", pasta("modelo"), pasta(QString::number(i))});
    sozinha("--prepara");
}

void Empresa::liga(int estacao, const char *modo)
{
    m_estacoes[estacao].start(QCoreApplication::applicationFilePath(), {modo, pasta(QString::number(estacao))});
    m_ultimaLinha[estacao].start();
}

void Empresa::desliga(int estacao)
{
    ouve(estacao);
    m_estacoes[estacao].kill();
    m_estacoes[estacao].waitForFinished();
}

void Empresa::ouve(int estacao)
{
    QProcess &processo = m_estacoes[estacao];
    if (processo.waitForFinished(1) && processo.exitStatus() == QProcess::CrashExit)
        m_quedas << "signal " + QString::number(processo.exitCode()) + ' '
                        + processo.readAllStandardError().right(6000);
    while (processo.canReadLine()) {
        m_ultimaLinha[estacao].start();
        m_placar.ouve(QString::fromUtf8(processo.readLine()));
    }
}

bool Empresa::calada(int estacao, int segundos) const
{
    return m_estacoes[estacao].state() == QProcess::Running && m_ultimaLinha[estacao].hasExpired(segundos * 1000);
}

// A line that went silent is given up after half a minute. Who says nothing for much longer never will.
void Empresa::procuraPresas()
{
    for (int i = 0; i < estacoes; ++i) {
        if (!calada(i, 120)) continue;
        QProcess gdb;
        gdb.start("gdb", {"-p", QString::number(m_estacoes[i].processId()), "-batch", "-ex", "thread apply all bt"});
        gdb.waitForFinished();
        m_quedas << "hung " + gdb.readAllStandardOutput().right(6000);
        desliga(i);
    }
}

// No file of the station can grow any more, until it can again.
void Empresa::encheDisco(int estacao, bool cheio)
{
    const pid_t processo = pid_t(m_estacoes[estacao].processId());
    const rlimit limite{cheio ? rlim_t(0) : RLIM_INFINITY, RLIM_INFINITY};
    if (processo != 0 && prlimit(processo, RLIMIT_FSIZE, &limite, nullptr) == 0 && cheio) ++m_acidentes["full disks"];
}

void Empresa::emite(const QString &forma)
{
    try {
        m_banco.execute("update PARAMETROS_CTRC set TIPO_EMISSAO = :forma", {{"forma", forma}});
    } catch (const DatabaseError &erro) {
        if (!erro.isLocked()) throw; // a bill is being saved
    }
}

void Empresa::atrapalha(int segundo)
{
    // Who has been silent for a while is left to show whether he hangs.
    if (const int uma = QRandomGenerator::global()->bounded(estacoes); umaEm(5) && !calada(uma, 30)) {
        desliga(uma);
        ++m_acidentes["stations killed"];
    }
    procuraPresas();
    if (segundo % 20 == 10) {
        m_banco.close();
        m_servidor.stop();
        QThread::msleep(500);
        m_servidor.start();
        ++m_acidentes["servers killed"];
    }
    if (umaEm(4)) {
        m_linha.loseAnswer();
        ++m_acidentes["answers of the server lost"];
    }
    if (umaEm(10)) {
        m_linha.silence();
        ++m_acidentes["lines gone silent"];
    }
    encheDisco(QRandomGenerator::global()->bounded(estacoes), umaEm(4));
    if (umaEm(20)) {
        m_linha.cut();
        QThread::msleep(300);
        m_linha.mend();
        ++m_acidentes["times that all lines were cut"];
    }
    if (umaEm(3)) emite(umaEm(3) ? "teSVCRS" : "teNormal");
    const std::lock_guard guarda(m_sefaz->trava);
    m_sefaz->falha.clear();
    if (!umaEm(4)) return;
    m_sefaz->falha["*"] = Sefaz::Perdida;
    ++m_acidentes["seconds of lost answers"];
}

void Empresa::expediente(int segundos)
{
    for (int segundo = 0; segundo < segundos; ++segundo) {
        for (int i = 0; i < estacoes; ++i) {
            ouve(i);
            if (m_estacoes[i].state() == QProcess::NotRunning) liga(i, "--trabalha");
        }
        QThread::sleep(1);
        atrapalha(segundo);
    }
    for (int i = 0; i < estacoes; ++i) desliga(i);
}

// All is quiet again, and a single station has to find out what became of everybody's sendings.
void Empresa::fechamento()
{
    {
        const std::lock_guard guarda(m_sefaz->trava);
        m_sefaz->normalizar();
    }
    sozinha("--arremata");
}

void Empresa::sozinha(const char *modo)
{
    liga(0, modo);
    while (m_estacoes[0].state() != QProcess::NotRunning) ouve(0);
}

// Deleted ones aside.
QStringList Empresa::numerosPerdidos()
{
    Connection auditoria;
    Connection::Address endereco = m_banco.address();
    endereco.database = pasta("servidor/FRELVANO AUXILIAR.FDB");
    auditoria.setAddress(endereco);
    const QString semCtrc = "select N.NUMERO from PARAMETROS_CTRC P "
                            "left join LISTA_NUMEROS((select min(CODIGO) from CTRC), P.NUMERO) N on 1 = 1 "
                            "where not exists (select * from CTRC where CODIGO = N.NUMERO) "
                            "and not exists (select * from CTRC_PULADOS where CODIGO = N.NUMERO)";
    const QString excluido = "select first 1 1 from AUDITORIA "
                             "where ACAO = 'DELETE' and TABELA = 'CTRC' and CHAVE_TABELA = :numero";
    QStringList perdidos;
    for (const DataRow &linha : m_banco.rows(semCtrc))
        if (auditoria.value(excluido, {{"numero", linha.first().toString()}}).isNull())
            perdidos << linha.first().toString();
    return perdidos;
}

// What a clerk finds there on the next morning.
QList<Achado> Empresa::noPrograma()
{
    TDados dados;
    if (!dados.DataModuleCreate()) return {{"the program starts", {"no"}}};
    const QDate hoje = Clock::today(), inicio(hoje.year(), hoje.month(), 1);
    QList<Achado> achados = AuditaListas(m_banco, *m_sefaz);
    for (const qint64 filial : {1, 2}) achados << AuditaImposto(m_banco, *m_sefaz, filial, inicio.addMonths(-2), hoje);
    return achados;
}

bool Empresa::relata(bool comRecusas)
{
    for (const auto &[acidente, vezes] : m_acidentes.asKeyValueRange())
        std::cout << vezes << ' ' << qPrintable(acidente) << '\n';
    m_placar.mostra(comRecusas);
    bool tudoCerto = true;
    const QList<Achado> doExpediente{{"no job was refused each time", m_placar.nuncaFeitas()},
                                     {"no bill's number is lost", numerosPerdidos()},
                                     {"no crash and no hang", m_quedas}};
    for (const auto &[regra, casos] : Audita(m_banco, *m_sefaz) + noPrograma() + doExpediente) {
        std::cout << (casos.isEmpty() ? "ok      " : "BROKEN  ") << qPrintable(regra) << (casos.isEmpty() ? "" : ": ")
                  << qUtf8Printable(casos.join(", ")) << '\n';
        tudoCerto &= casos.isEmpty();
    }
    m_raiz.setAutoRemove(tudoCerto); // else its rows tell what happened
    if (!tudoCerto) std::cout << "The company stays in " << qPrintable(m_raiz.path()) << '\n';
    return tudoCerto;
}

// Where it happened, for `addr2line -Cfpe bench_escritorio`.
void relataQueda(int sinal)
{
    void *chamadas[64];
    backtrace_symbols_fd(chamadas, backtrace(chamadas, 64), STDERR_FILENO);
    std::signal(sinal, SIG_DFL);
    std::raise(sinal);
}

int estacao(const QString &pasta, void (*trabalho)())
{
    for (const int sinal : {SIGSEGV, SIGABRT}) std::signal(sinal, relataQueda);
    prctl(PR_SET_PDEATHSIG, SIGKILL); // none outlives the measurement
    std::signal(SIGXFSZ, SIG_IGN);    // a full disk is an error of the write
    Paths::setProgramFolder(pasta);
    Message::setShower([](const Message::Box &caixa) { return caixa.standard; });
    ModalScript ninguemResponde; // to the question for another server, when it starts without one
    FileDialog::Script ninguemEscolhe;
    trabalho();
    return 0;
}

} // namespace

int main(int argc, char **argv)
try {
    OffscreenApplication aplicacao(argc, argv);
    QStringList argumentos = QCoreApplication::arguments().sliced(1);
    if (argumentos.value(0) == u"--prepara") return estacao(argumentos.value(1), Prepara);
    if (argumentos.value(0) == u"--trabalha") return estacao(argumentos.value(1), Trabalha);
    if (argumentos.value(0) == u"--arremata") return estacao(argumentos.value(1), Arremata);

    const bool comRecusas = argumentos.removeOne("-v");
    const int segundos = argumentos.value(0, "180").toInt();
    if (segundos <= 0) return std::cerr << "bench_escritorio [SECONDS] [-v]\n", 1;
    Empresa empresa;
    empresa.expediente(segundos);
    empresa.fechamento();
    return empresa.relata(comRecusas) ? 0 : 1;
} catch (const std::exception &erro) {
    std::cerr << erro.what() << '\n';
    return 1;
}
