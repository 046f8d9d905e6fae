// Issues a CT-e without any real authority: makes a certificate and a tax authority on the spot, sends a bill of lading
// to it, corrects it and prints its DACTE.
//
//     emite_cte FOLDER        # what was exchanged, the documents and the PDF are there afterwards
#include "../exemplos.h"
#include "base/clock.h"
#include "cte/dacte.h"
#include "sefaz/sefaz.h"

#include <QApplication>
#include <QDir>

#include <cstdio>

using namespace cte;

namespace {

QString corrigir(TBrCTe &cte, const TDetEvento &detalhe)
{
    TInfEventoCollectionItem evento;
    evento.InfEvento.tpEvento = TdfeTpEvento::teCCe;
    evento.InfEvento.dhEvento = Clock::now();
    evento.InfEvento.detEvento = detalhe;
    cte.EventoCTe.Evento = {evento};
    cte.EnviarEvento(1);
    return cte.EventoCTe.Evento[0].RetInfEvento.nProt;
}

void emitir(const QString &pasta)
{
    QDir().mkpath(pasta);
    Paths::setProgramFolder(pasta);
    Sefaz sefaz;
    TBrCTe cte;
    Sefaz::configurar(cte);
    TBrCTeDACTEFR impressor;
    impressor.setBrCTE(&cte);
    impressor.setPathPDF("cte\\Transmitidos\\");

    Conhecimento &conhecimento = cte.Conhecimentos.Add();
    conhecimento.CTe = simples();
    conhecimento.CTe.signature = {};
    conhecimento.CTe.ide.tpAmb = cte.Configuracoes.WebServices.Ambiente;
    conhecimento.CTe.ide.dhEmi = Clock::now();
    cte.Enviar("1", false);
    std::printf("Autorizado   %s  %s\n", qPrintable(conhecimento.CTe.procCTe.nProt), qPrintable(conhecimento.NomeArq));

    TDetEvento carta;
    carta.infCorrecao = {{"compl", "xObs", "ENTREGAR SOMENTE PELA MANHA", 0}};
    std::printf("Corrigido    %s\n", qPrintable(corrigir(cte, carta)));
    cte.Conhecimentos.ImprimirPDF();
    std::printf("DACTE        %s\n", qPrintable(impressor.ArquivoPDF()));
}

} // namespace

int main(int argc, char **argv)
{
    if (!qEnvironmentVariableIsSet("DISPLAY")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication aplicacao(argc, argv);
    if (argc < 2) {
        std::puts("emite_cte PASTA");
        return 1;
    }
    try {
        emitir(QDir(argv[1]).absolutePath());
        return 0;
    } catch (const std::exception &erro) {
        std::printf("%s\n", erro.what());
        return 1;
    }
}
