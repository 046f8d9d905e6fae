// Gives a new installation of the made-up carrier its last three months: demonstracao FOLDER
//
// A clerk works through the windows day by day, against the tests' tax authority, so that rows and files are as the
// program leaves them.
#include "demonstracao.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "offscreen.h"
#include "sefaz/sefaz.h"

#include <QPainter>

#include <iostream>

namespace {

// He has left the company and has no password: the first start still asks for the first user.
void contrata()
{
    Connection &banco = Dados->IB_Frelvano;
    banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN, COD_FILIAL, UCPRIVILEGED, UCINATIVE) "
                  "values (101, 'U', 'TIAGO NOGUEIRA', 'TIAGO', 1, 1, 1)");
    Dados->qrUsuario.reopen();
    Dados->qrUsuario.locate("LOGIN", "TIAGO");
}

// The registers come with fixed dates, which would grow old.
void comecaEm(QDate inicio)
{
    Connection &banco = Dados->IB_Frelvano;
    banco.execute("update CLIENTE set DATA_CAD = :dia", {{"dia", inicio}});
    banco.execute("update MOTORISTA set VALIDADE_CNH = :dia", {{"dia", inicio.addYears(4)}});
}

void desenhaTimbre()
{
    QImage timbre(1900, 220, QImage::Format_RGB32);
    timbre.fill(Qt::white);
    QPainter pincel(&timbre);
    pincel.setPen(QColor(0x0b, 0x6b, 0x7a));
    pincel.setFont(QFont("Roboto", 60, QFont::Bold));
    pincel.drawText(0, 100, "Transportadora Serra Clara");
    pincel.setFont(QFont("Roboto", 26));
    pincel.drawText(4, 165, "Rua dos Ipês, 1200 · Campinas, SP · (19) 3333-0100");
    timbre.save(Paths::real("Cabecalho.jpg"), nullptr, 92);
}

void trabalha()
{
    const QDate hoje = Clock::today(), inicio = QDate(hoje.year(), hoje.month(), 1).addMonths(-2);
    TDados dados;
    if (!dados.DataModuleCreate()) throw std::runtime_error("Os bancos de dados não abriram.");
    if (dados.qrFilial.string("CNPJ") != Sefaz::cnpjDaDemonstracao || !dados.qrUsuario.isEmpty())
        throw std::runtime_error("Esta pasta não é uma nova instalação da transportadora de demonstração.");
    Sefaz sefaz;
    dados.IB_Frelvano.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie",
                              {{"serie", Sefaz::instalarCertificado()}});
    dados.qrFilial.reopen();
    dados.SelecionaFilialConfigurada();
    contrata();
    comecaEm(inicio);
    desenhaTimbre();

    Clock::Fixed relogio(inicio);
    Demonstracao escritorio(sefaz, hoje);
    escritorio.cadastros();
    escritorio.clientes();
    for (QDate dia = inicio; dia <= hoje; dia = dia.addDays(1)) {
        relogio.moveTo(QDateTime(dia, dia == hoje ? QTime(0, 1) : QTime(9, 30)));
        escritorio.fretesDoDia();
        escritorio.cobrancaDoDia();
        escritorio.despesasDoDia();
        std::cout << "\rMovimento de " << qPrintable(dia.toString("dd/MM/yyyy")) << std::flush;
    }
    escritorio.casosRaros();
    std::cout << '\n';
    dados.IB_Frelvano.execute("update USUARIO set UCPRIVILEGED = 0");
    // A delivery is stamped on its bill with the database's date, which no clock of ours sets back.
    dados.IB_Frelvano.execute("update CTRC set DATA_ENTREGA = (select DATA_ENTREGA from ENTREGAS_ENTREGUES "
                              "where COD_ENTREGA_ENTREGUES = COD_ENTREGAS_ENTREGUES)");
}

} // namespace

Demonstracao::Demonstracao(Sefaz &sefaz, QDate hoje) : m_sefaz(sefaz), m_hoje(hoje)
{
    conversa.recusa = {"Manifesto anterior", "etiqueta"};
}

int main(int argc, char **argv)
{
    if (argc != 2) return std::cerr << "demonstracao PASTA\n", 1;
    OffscreenApplication aplicacao(argc, argv);
    Message::setShower([](const Message::Box &caixa) {
        std::cerr << qPrintable(caixa.text) << '\n';
        return caixa.standard;
    });
    try {
        Paths::setProgramFolder(QDir(argv[1]).absolutePath());
        trabalha();
    } catch (const std::exception &erro) {
        std::cerr << '\n' << erro.what() << '\n';
        return 1;
    }
}
