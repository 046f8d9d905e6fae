#include "mdfe/regras.h"

#include "dfe/configuracoes.h"
#include "exemplos.h"

#include <QRegularExpression>
#include <gtest/gtest.h>

using namespace mdfe;
using namespace exemplos_mdfe;

namespace {

QString erros(const TMDFe &m, TVersaoMDFe versao = TVersaoMDFe::ve300)
{
    TWebServicesConf servicos;
    servicos.setUF("SP");
    servicos.Ambiente = TdfeTipoAmbiente::taProducao;
    return ErrosNasRegrasDeNegocios(m, servicos, versao);
}

std::string codigos(const QString &erros)
{
    QStringList achados;
    for (const auto &achado : QRegularExpression("(\\d{3})-Rej").globalMatch(erros)) achados << achado.captured(1);
    return achados.join(u' ').toStdString();
}

void cargaPropria(TMDFe &m, const char *dono)
{
    m.Ide.tpEmit = TTpEmitenteMDFe::teTranspCargaPropria;
    m.Ide.tpTransp = TTransportadorMDFe::ttTAC;
    m.rodo.veicTracao.prop.CNPJCPF = dono;
}

} // namespace

TEST(Regras, EachBrokenRuleGivesItsCode)
{
    const std::pair<void (*)(TMDFe &), const char *> casos[] = {
        {[](TMDFe &) {}, ""},
        {[](TMDFe &m) { m.Ide.cMDF = m.Ide.nMDF; }, "897"},
        {[](TMDFe &m) { m.Ide.tpAmb = TdfeTipoAmbiente::taHomologacao; }, "252"},
        {[](TMDFe &m) { m.emit_.enderEmit.cMun = 3106200; }, "226"},
        {[](TMDFe &m) { m.emit_.enderEmit.UF = "MG"; }, "247"},
        {[](TMDFe &m) { m.emit_.CNPJCPF = "529.982.247-25"; }, ""},
        {[](TMDFe &m) { m.Ide.dhEmi.setDate(QDate(2011, 12, 31)); }, "666"},
        {[](TMDFe &m) { m.Ide.dhEmi.setDate(QDate(2012, 1, 1)); }, ""},
        {[](TMDFe &m) { cargaPropria(m, ""); }, "458"},
        {[](TMDFe &m) { cargaPropria(m, "11222333000181"); }, "458"},
        {[](TMDFe &m) { cargaPropria(m, "12345678909"); }, ""},
    };
    for (const auto &[mudar, esperados] : casos) {
        TMDFe m = simples();
        mudar(m);
        EXPECT_EQ(codigos(erros(autorizado(m))), esperados);
    }
}

TEST(Regras, SeveralStandUnderOneHeading)
{
    TMDFe m = autorizado(simples());
    m.Ide.nMDF = 77; // after the key was made
    cargaPropria(m, "");
    EXPECT_EQ(erros(m).toStdString(),
              "Erro(s) nas regras de negócio do Manifesto: 77\r\n"
              "227-Rejeição: Chave de Acesso do Campo Id difere da concatenação dos campos correspondentes\r\n"
              "458-Rejeição: Tipo de transportador (tpTransp) não deve ser preenchido\r\n");
    EXPECT_EQ(codigos(erros(m, TVersaoMDFe::ve100)), "227");
}
