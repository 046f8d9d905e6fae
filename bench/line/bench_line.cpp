// How often the program waits for a distant server: bench_line [MILLISECONDS THERE AND BACK] [PATTERN OF NAMES]
//
// It works on a copy of the made-up carrier, whose server lies behind a line that counts the trips and delays them.
// Everything is done twice: for the first time since the start, and again. Time is trips times delay and hardly
// anything else, so that mostly the trips are enough.
#include "entries.h"

#include "app/DataModulo.h"
#include "app/UserControl.h"
#include "company.h"
#include "data/testline.h"
#include "escritorio/servidor.h"
#include "offscreen.h"
#include "sefaz/sefaz.h"

#include <QElapsedTimer>
#include <QTimer>

#include <cstdio>

namespace {

struct Cost
{
    int trips = 0;
    double seconds = 0;
};

class Measures
{
public:
    explicit Measures(const TestLine &line) : m_line(line) { begin(); }

    void begin()
    {
        m_trips = m_line.trips();
        m_time.start();
    }
    // What was done since begin() or the last note().
    void note(const QString &name)
    {
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // what is shown is read again
        auto known = std::ranges::find(m_all, name, &Measure::name);
        if (known == m_all.end()) known = m_all.insert(m_all.end(), {name, {}});
        known->costs.push_back({m_line.trips() - m_trips, double(m_time.elapsed()) / 1000});
        begin();
    }
    void list() const
    {
        std::printf("%-66s %6s %6s %7s %6s\n", "", "first", "again", "s", "s");
        for (const auto &[name, costs] : m_all) {
            const Cost &first = costs.front(), &again = costs.back();
            std::printf("%-66s %6d %6d %7.1f %6.1f\n", qPrintable(name), first.trips, again.trips, first.seconds,
                        again.seconds);
        }
    }

private:
    struct Measure
    {
        QString name;
        std::vector<Cost> costs;
    };
    const TestLine &m_line;
    int m_trips = 0;
    QElapsedTimer m_time;
    std::vector<Measure> m_all;
};

// The program from its start to its end.
struct Session
{
    explicit Session(Measures &measures)
    {
        measures.begin();
        if (!data.DataModuleCreate()) qFatal("the company did not open");
        measures.note("start");
        const Conversa answers;
        ModalScript login;
        login.then<Window>([&](Window &window) {
            Tela(window).digita({{"edtUsuario", "MARIA"}, {"edtSenha", "ABC"}}).aperta("btnLogar");
        });
        TfrmPrincipal main;
        main.StartLogin();
        Application::processEvents();
        measures.note("login");
    }
    ~Session() { Dados->Desconecta(); }

    TDados data;
};

// ---- A day's work ------------------------------------------------------------------------------------------------

void bill(Escritorio &clerk, Measures &measures)
{
    NotaDeTeste note;
    note.emitente = Escritorio::parte("90720002000148");
    note.destinatario = Escritorio::parte("90730003000173");
    static int number = 7000;
    note.numero = ++number;
    note.emissao = Clock::now();
    note.tpAmb = 2;
    measures.begin();
    Escritorio::Carga load{.nota = note};
    load.complementa = [&](Tela) { measures.note("Ctrc: preencher"); };
    clerk.abre("btnCTRC", [&](Tela window) {
        measures.note("Ctrc: abrir");
        window.novo();
        measures.note("Ctrc: novo");
        window.aperta("BtCancelar");
        measures.begin();
    });
    const qint64 bill = clerk.digitaConhecimento(load);
    measures.note("Ctrc: gravar");
    clerk.comConhecimento(bill, [&](Tela window) {
        measures.begin();
        window.edita();
        measures.note("Ctrc: editar");
        window.digita({{"PESO_CUBADO", 4000}}).aperta("btnCalcular");
        measures.note("Ctrc: calcular");
        window.grava();
        measures.note("Ctrc: gravar alterado");
        window.aperta("btnTransmitirCTe");
        measures.note("Ctrc: transmitir");
    });
}

void invoices(Escritorio &clerk, Measures &measures, QDate from, QDate to)
{
    measures.begin();
    clerk.abre("Faturamento.Duplicatas.PrevisaoGeracaoDeDuplicatas", [&](Tela window) {
        window.digita({{"edtDataInicio", from}, {"edtDatafim", to}});
        measures.begin();
        window.grava();
        measures.note("Previsão: listar");
        const auto count = [](const char *table) {
            return Escritorio::consulta(QString("select count(*) from ") + table).toInt();
        };
        const int before = count("DUPLICATA"), itemsBefore = count("DUPLICATA_ITENS");
        measures.begin();
        window.aperta("btnFaturar");
        measures.note("Previsão: faturar");
        std::printf("%d bills in %d invoices\n", count("DUPLICATA_ITENS") - itemsBefore, count("DUPLICATA") - before);
    });
}

void work(Measures &measures)
{
    Escritorio clerk;
    const QDate today = Clock::today();
    for (int round = 0; round < 2; ++round) {
        bill(clerk, measures);
        invoices(clerk, measures, today.addDays(round ? -20 : -40), today.addDays(round ? 0 : -21));
    }
}

void openAll(Measures &measures, const QRegularExpression &wanted)
{
    Escritorio clerk;
    for (const MenuEntry &entry : menuEntries(wanted))
        for (int round = 0; round < 2; ++round) {
            measures.begin();
            clerk.aciona(entry.name, entry.steps);
            measures.note(entry.name);
        }
}

} // namespace

int main(int argc, char **argv)
{
    OffscreenApplication application(argc, argv);
    const QStringList arguments = Application::arguments();
    const QTemporaryDir folder;
    const QString company = folder.filePath("empresa/");
    copyCarrier(company);
    Paths::setProgramFolder(company);

    TestServer server;
    TestLine line(server.address());
    mudaParaServidor(line.address());
    {
        TDados data;
        if (!data.DataModuleCreate()) qFatal("the company did not open");
        if (!data.UserControl1->TemUsuarios()) data.UserControl1->CriaAdministrador("MARIA", "MARIA", "ABC", 1);
        data.Desconecta();
    }
    line.setDelay(std::chrono::milliseconds(arguments.value(1).toInt()));
    Measures measures(line);
    QTimer::singleShot(0, [&] { // as the program: its windows work while it waits for their user
        {
            const Session session(measures);
            Sefaz sefaz;
            Dados->IB_Frelvano.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie",
                                       {{"serie", Sefaz::instalarCertificado()}});
            work(measures);
        }
        const Session session(measures);
        openAll(measures, QRegularExpression(arguments.value(2)));
        measures.list();
        QCoreApplication::exit();
    });
    return Application::exec();
}
