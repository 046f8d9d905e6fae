// The tests' tax authority by itself, for an installation of the made-up carrier:
//
//     scripts/create-databases FOLDER --demo
//     finge_sefaz FOLDER                     # until it is ended; then FRELVANO_HOME=FOLDER janela ...
//     finge_sefaz FOLDER PROGRAM...          # for as long as that program runs
//
// It points the folder at itself, gives the branches a certificate, and tells what it is asked. A line typed to it
// changes how it behaves.
#include "sefaz/lembranca.h"

#include <QCoreApplication>
#include <QProcess>

#include <csignal>
#include <fcntl.h>
#include <iostream>
#include <sys/file.h>
#include <unistd.h>

namespace {

constexpr auto ajuda =
    "normal | perde SERVIÇO | fora SERVIÇO | parado SERVIÇO | status 225 | fila 10 | cancela CHAVE\n"
    "SERVIÇO: Recepcao, RetRecepcao, ConsultaProtocolo, RecepcaoEvento, Inutilizacao; sem ele, todos";

// A real carrier's documents must never get these protocols.
void abrirDemonstracao(Connection &banco)
{
    banco.setAddress({.database = Paths::real("FRELVANO.FDB")});
    if (banco.value("select CNPJ from FILIAL where COD_FILIAL = 1").toString() != Sefaz::cnpjDaDemonstracao)
        throw std::runtime_error("Esta pasta não é a da transportadora de demonstração.");
}

void publicarNotas(Sefaz &sefaz)
{
    for (NotaDeTeste nota; nota.numero < 4714; ++nota.numero) {
        sefaz.nfe.publicar(nota);
        sefaz.nfe.inscricoes[nota.emitente.CNPJCPF] = nota.emitente.IE;
        std::cout << "NF-e " << qPrintable(nota.chave()) << '\n';
    }
}

void obedecer(Sefaz &sefaz, const QString &linha)
{
    const QString ordem = linha.section(u' ', 0, 0), valor = linha.section(u' ', 1);
    const QString servico = valor.isEmpty() ? "*" : valor;
    const std::lock_guard guarda(sefaz.trava);
    if (ordem == u"normal") sefaz.normalizar();
    else if (ordem == u"perde") sefaz.falha[servico] = Sefaz::Perdida;
    else if (ordem == u"fora") sefaz.falha[servico] = Sefaz::ForaDoAr;
    else if (ordem == u"parado") sefaz.responde[servico] = 108;
    else if (ordem == u"status") sefaz.status = valor.toInt();
    else if (ordem == u"fila") sefaz.fila = valor.toInt();
    else if (ordem == u"cancela") sefaz.cancelar(valor);
    else std::cout << ajuda << std::endl;
    sefaz.aoResponder = [](const QString &servico, QString &resposta) {
        const QString motivo = resposta.section("<xMotivo>", -1).section(u'<', 0, 0);
        std::cout << qPrintable(servico) << ": " << qPrintable(motivo) << std::endl;
    };
}

// A lock in the folder. It ends with this process and isn't handed on to the program.
int trava(const char *nome)
{
    const int arquivo = open(qPrintable(Paths::real(nome)), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (arquivo < 0) throw std::runtime_error("Não é possível escrever nesta pasta.");
    return arquivo;
}

// Several programs may run in one folder: the first one's authority serves all, until the last has ended.
int atender(const QStringList &programa)
{
    const int emUso = trava("Sefaz.uso"), atende = trava("Sefaz.atende");
    if (!programa.isEmpty()) flock(emUso, LOCK_SH);
    if (flock(atende, LOCK_EX | LOCK_NB) != 0) {
        if (programa.isEmpty()) throw std::runtime_error("Outra SEFAZ de mentira já atende nesta pasta.");
        return QProcess::execute(programa.first(), programa.mid(1));
    }
    Connection banco;
    abrirDemonstracao(banco);
    Sefaz sefaz;
    banco.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie", {{"serie", Sefaz::instalarCertificado()}});
    lembraInstalacao(sefaz, banco);
    banco.close();
    for (const int sinal : {SIGINT, SIGTERM}) std::signal(sinal, SIG_DFL); // the database engine keeps them to itself
    publicarNotas(sefaz);
    if (!programa.isEmpty()) {
        const int resultado = QProcess::execute(programa.first(), programa.mid(1));
        if (flock(emUso, LOCK_EX | LOCK_NB) != 0) {
            std::cout << "A SEFAZ de mentira atende até que o último programa desta pasta feche." << std::endl;
            flock(emUso, LOCK_EX);
        }
        return resultado;
    }
    obedecer(sefaz, "?");
    for (std::string linha; std::getline(std::cin, linha);) obedecer(sefaz, QString::fromStdString(linha).simplified());
    for (;;) pause(); // started without a keyboard
}

} // namespace

int main(int argc, char **argv)
{
    const QCoreApplication aplicacao(argc, argv);
    if (argc < 2) return std::cerr << "finge_sefaz PASTA [PROGRAMA...]\n", 1;
    try {
        Paths::setProgramFolder(QDir(argv[1]).absolutePath());
        return atender(QCoreApplication::arguments().mid(2));
    } catch (const std::exception &erro) {
        std::cerr << erro.what() << '\n';
        return 1;
    }
}
