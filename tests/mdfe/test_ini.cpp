#include "mdfe/ini.h"

#include "dfe/excecao.h"
#include "exemplos.h"

#include <gtest/gtest.h>

using namespace mdfe;
using namespace exemplos_mdfe;

namespace {

TMDFe importado(const QString &ini)
{
    TMDFe m;
    LerIniDoMDFe(m, ini, TVersaoMDFe::ve300, TdfeTipoEmissao::teContingencia);
    return m;
}

} // namespace

TEST(Ini, EveryModeComesBackButForItsTimes)
{
    for (const char *nome : {"rodoviario", "aereo", "aquaviario", "ferroviario"}) {
        TMDFe m = exemplo(nome);
        const QString ini = IniDoMDFe(autorizado(m));
        m.signature = {};
        for (QDateTime *momento : {&m.Ide.dhEmi, &m.Ide.dhIniViagem, &m.ferrov.dhTrem})
            *momento = momento->date().startOfDay();
        EXPECT_EQ(texto(importado(ini)).toStdString(), texto(m).toStdString());
        EXPECT_EQ(ini.contains("[Rodo]"), m.Ide.modal == TModalMDFe::moRodoviario);
    }
}

TEST(Ini, IsWrittenAsOtherProgramsReadIt)
{
    TMDFe m = autorizado(exemplo("rodoviario"));
    m.infAdic.infCpl = "UM\r\n[ide]\nnMDF=9";
    const QString ini = IniDoMDFe(m).replace("\r\n", "|");
    EXPECT_TRUE(ini.startsWith("[ide]|cUF=35|tpEmit=1|tpTransp=2|mod=58|serie=1|nMDF=1234|cMDF=10203040|modal=1|"
                               "dhEmi=31/05/2024|"));
    for (const char *trecho :
         {"[emit]|CNPJ=11222333000181|IE=", "[disp001]|CNPJForn=", "|vValePed=1234,5|tpValePed=01|", "[reboque02]|",
          "[infBanc001]|PIX=jose@exemplo.com.br|CNPJIPEF=|", "[lacUnidCarga001001001001001]|nLacre=L3|",
          "|latitude=-23,5|", "[autXML01]|", "|infCpl=UM;[ide];nMDF=9|", "|dhRecbto=31/05/2024 08:31:05|"})
        EXPECT_TRUE(ini.contains(trecho)) << trecho;
    EXPECT_FALSE(ini.contains("||"));

    m.infMDFe.Id.back() = m.Ide.cDV == 1 ? u'2' : u'1';
    EXPECT_THROW(IniDoMDFe(m), EBrMDFeException);
}

TEST(Ini, WhatIsMissingHasItsDefault)
{
    const TMDFe m = importado("[IDE]\nNMDF=x\ndhEmi=1/6/2024 8:05\n[emit]\nCNPJ=1\nCNPJCPF=2\nUF=MG\n"
                              "[CARR001]\nxMunCarrega=\n[CARR002]\nxMunCarrega=BETIM\n[infCIOT001]\nCNPJCPF=\n"
                              "[disp001]\nCNPJForn=1\nvValePed=1234.56\n[valePed002]\nCNPJForn=2\nvValePed=1234,56\n"
                              "[infPag001]\nCNPJCPF=3\nindAltoDesemp=0\n[infPrazo001001]\nvParcela=5\n"
                              "[veicTracao]\nplaca=ABC1234\nCNPJCPF=4\n[aereo]\nmatr=GTA\n[autXML001]\nCNPJCPF=5\n"
                              "[aver001001]\nnAver=9\n");
    const TIde &ide = m.Ide;
    EXPECT_TRUE(m.infMDFe.versao == 3 && ide.cUF == 31 && ide.modelo == u"58" && ide.serie == 1 && ide.nMDF == 0);
    EXPECT_TRUE(ide.tpEmis == TdfeTipoEmissao::teContingencia && ide.tpTransp == TTransportadorMDFe::ttETC);
    EXPECT_TRUE(ide.indCanalVerde == TIndicador::tiNao && ide.infMunCarrega.empty());
    EXPECT_EQ(ide.dhEmi, QDateTime(QDate(2024, 6, 1), QTime(8, 5)));
    EXPECT_EQ(m.emit_.CNPJCPF, "2");

    const TinfANTT &antt = m.rodo.infANTT;
    EXPECT_EQ(antt.infCIOT.size(), 1);
    for (size_t i : {0, 1}) EXPECT_EQ(antt.valePed.disp.Items(i).vValePed, Money::fromCents(123456));
    const TinfPagCollectionItem &pagamento = antt.infPag.Items(0);
    EXPECT_TRUE(pagamento.infPrazo.empty() && pagamento.indAltoDesemp == TIndicador::tiNao);
    EXPECT_TRUE(m.rodo.veicTracao.prop.IE == u"ISENTO" && m.rodo.veicTracao.tpRod == TcteTipoRodado::trTruck);
    EXPECT_TRUE(m.aereo == Taereo() && m.tot.cUnid == TUnidMed::uKG);
    EXPECT_EQ(m.autXML.Items(0).CNPJCPF, "5");
    EXPECT_EQ(m.seg.Items(0).aver.Items(0).nAver, "9");

    TMDFe antigo;
    EXPECT_EQ(LerIniDoMDFe(antigo, "[infMDFe]\nversao=1,00", TVersaoMDFe::ve300, {}), TVersaoMDFe::ve100);
}
