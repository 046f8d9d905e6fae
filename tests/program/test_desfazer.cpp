// What is undone in one floor while another holds on to it, and the road from the other branch.
#include "demonstracao.h"

#include "base/clock.h"
#include "escritorio/escritorio.h"
#include "sefaz/sefaz.h"
#include "ui/files.h"

namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

const QString campinas = "90720002000148", curitiba = "90730003000173", celia = "90040050050",
              desistiu = "O CLIENTE DESISTIU DO EMBARQUE";

struct EntreAndares : NaDemonstracao
{
    const Clock::Fixed relogio{Clock::today().addDays(1)}; // a day without business, which no midnight ends
    Sefaz sefaz;
    std::optional<Escritorio> eu;
    int nota = 5000;

    EntreAndares()
    {
        banco.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie", {{"serie", Sefaz::instalarCertificado()}});
        trabalhaEm(banco);
        eu.emplace().conversa.recusa = {"Deseja cancelar", "etiqueta"};
    }

    qint64 digita(const QString &de = campinas, const QString &para = curitiba)
    {
        Escritorio::Carga carga{.rota = de == campinas ? 1 : 2};
        carga.nota.emitente = Escritorio::parte(de);
        carga.nota.destinatario = Escritorio::parte(para);
        carga.nota.numero = ++nota;
        return eu->digitaConhecimento(carga);
    }
    qint64 faturaODia() { return eu->fatura(Clock::today(), Clock::today()).value(0); }
    std::string ouvido() const { return eu->conversa.ouvido.last().toStdString(); }
};

TEST_F(EntreAndares, ACancelledBillIsNeitherDeclaredOnItsManifestNorComplemented)
{
    const qint64 fica = digita(), sai = digita();
    for (const qint64 ctrc : {fica, sai}) eu->transmite(ctrc);
    const qint64 manifesto = eu->manifesta({1, celia, "SRC1A02", {fica, sai}});
    eu->cancela(sai, desistiu);
    EXPECT_THAT([&] { eu->autoriza(manifesto); },
                ThrowsMessage<std::runtime_error>(HasSubstr("CT-e informado está cancelado")));
    eu->comConhecimento(sai, [](Tela ctrc) { ctrc.aperta("btnComplemento"); });
    EXPECT_EQ(ouvido(), "Este CTRC está cancelado");

    eu->comManifesto(manifesto, [&](Tela tela) {
        tela.edita().como<Window>().findChild<Query *>("qrCTRC")->locate("CODIGO", sai);
        tela.aperta("BitBtn6").grava();
    });
    eu->autoriza(manifesto);
    EXPECT_EQ(sefaz.documento(sefaz.autorizados().last()).count("<chCTe>"), 1);
}

TEST_F(EntreAndares, AManifestWhoseAnswerWasLostKeepsItsBillsFromBeingCancelled)
{
    const qint64 ctrc = digita();
    eu->transmite(ctrc);
    const qint64 manifesto = eu->manifesta({1, celia, "SRC1A02", {ctrc}});
    sefaz.falha = {
        {"Recepcao", Sefaz::Perdida}, {"RecepcaoSinc", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    EXPECT_ANY_THROW(eu->autoriza(manifesto));
    sefaz.normalizar();
    EXPECT_ANY_THROW(eu->cancela(ctrc, desistiu));
    EXPECT_THAT(ouvido(), HasSubstr("Vedado o cancelamento"));

    eu->autoriza(manifesto);
    EXPECT_EQ(sefaz.autorizados().filter(QRegularExpression("^.{20}58")).size(), 1);
}

TEST_F(EntreAndares, WhatWasRefusedHereIsNotPrintedOnceItIsAuthorisedElsewhere)
{
    // This station keeps the refused text, and the other one's file isn't here.
    const auto corrigeEmOutra = [&](const QString &pasta, const std::function<void()> &corrige) {
        const QDir gerados(Paths::real(pasta + "/GERADOS")), aqui(Paths::real(pasta + "/aqui"));
        std::filesystem::copy(gerados.path().toStdString(), aqui.path().toStdString());
        corrige();
        QDir(Paths::real(pasta + "/Transmitidos")).removeRecursively();
        QDir(gerados).removeRecursively();
        EXPECT_TRUE(QDir().rename(aqui.path(), gerados.path()));
    };
    const FileDialog::Script ninguemEscolhe;
    const qint64 ctrc = digita();
    sefaz.status = 746;
    EXPECT_ANY_THROW(eu->transmite(ctrc));
    sefaz.status = 0;
    corrigeEmOutra("cte", [&] { eu->altera(ctrc, {{"OBS", "ENTREGAR PELA MANHA"}}), eu->transmite(ctrc); });
    const auto imprime = [](Tela tela) { tela.aperta("btnImprimir"); };
    eu->comConhecimento(ctrc, imprime);
    EXPECT_TRUE(eu->impressos.empty());
    EXPECT_THAT(ouvido(), HasSubstr("Selecione o arquivo manualmente"));
    EXPECT_ANY_THROW(eu->cancela(ctrc, desistiu));
    EXPECT_THAT(ouvido(), HasSubstr("Use \"Verificar\""));
    eu->comConhecimento(ctrc, [](Tela tela) { tela.aperta("btnVerificarProtocoloCte"); });
    eu->comConhecimento(ctrc, imprime);
    EXPECT_FALSE(eu->impressos.at(0).find("ENTREGAR PELA MANHA").empty());

    const qint64 manifesto = eu->manifesta({1, celia, "SRC1A02", {ctrc}});
    sefaz.status = 684;
    EXPECT_ANY_THROW(eu->autoriza(manifesto));
    sefaz.status = 0;
    corrigeEmOutra("mdfe", [&] {
        eu->comManifesto(manifesto, [](Tela tela) { tela.edita().digita({{"edtCiot", "210987654321"}}).grava(); });
        eu->autoriza(manifesto);
    });
    sefaz.responde["ConsultaProtocolo"] = 108;
    eu->comManifesto(manifesto, imprime);
    EXPECT_EQ(eu->impressos.size(), 1) << "the list of its load alone";
    EXPECT_THAT(ouvido(), HasSubstr("Imprima-o no que transmitiu"));
    sefaz.responde.clear();
    eu->comManifesto(manifesto, imprime);
    EXPECT_FALSE(eu->impressos.at(0).find("210987654321").empty());
}

TEST_F(EntreAndares, AnInvoiceDoesNotComeBackUnawareOfWhatBecameOfItsBills)
{
    const qint64 ctrc = digita(), duplicata = faturaODia();
    const auto segueCancelada = [&] {
        eu->aciona("Faturamento.Duplicatas.Cancelar", {Escritorio::pesquisa("COD_DUPLICATA", duplicata),
                                                       [](Tela tela) { tela.aperta("btnTiraCancelado"); }});
        return Escritorio::consulta("select CANCELADO from DUPLICATA where COD_DUPLICATA = :n", {{"n", duplicata}})
               == "T";
    };
    eu->cancelaDuplicata(duplicata, "VALOR ERRADO");
    eu->comConhecimento(ctrc, [](Tela tela) { tela.edita().digita({{"VALOR_TOTAL", 999}}).grava(); });

    eu->conversa.recusa << "Deseja realmente remover o cancelamento?";
    EXPECT_TRUE(segueCancelada());
    EXPECT_THAT(ouvido(), HasSubstr("eles somam 999,00"));
    eu->conversa.recusa.removeLast();
    EXPECT_FALSE(segueCancelada());
}

TEST_F(EntreAndares, EntryInvoicesKeepTheirSupplier)
{
    const QString posto = "90780008000100", corrigido = "11222333000181";
    for (const QString tabela : {"CONTAS_FINANCEIRO", "ESTOQUE_ENTRADA"}) // these hold him by a foreign key
        dados.IB_Frelvano.execute("delete from " + tabela);
    const auto comFornecedor = [&](const Tela::Passo &passo) {
        eu->abre("Cadastro.Fornecedores", [&](Tela tela) { passo(tela.mostra("CNPJ", posto)); });
    };

    comFornecedor([](Tela tela) { tela.aperta("BtExcluir"); });
    EXPECT_THAT(ouvido(), HasSubstr("Não é possível excluí-lo"));
    comFornecedor([&](Tela tela) { tela.edita().digita({{"edtCnpj", corrigido}, {"INSCRICAO", "ISENTO"}}).grava(); });
    for (const QString tabela : {"NF_ENTRADA", "ITENS_NF_ENTRADA"})
        EXPECT_EQ(Escritorio::consulta("select list(distinct FORNECEDOR) from " + tabela).toString(), corrigido);
}

TEST_F(EntreAndares, AnotherWorkingBranchIssuesUnderItsOwnStateAndName)
{
    dados.qrFilial.locate("COD_FILIAL", 2);
    const qint64 ctrc = digita(curitiba, campinas);
    eu->transmite(ctrc);
    eu->autoriza(eu->manifesta({2, celia, "SRC1A02", {ctrc}}));
    EXPECT_EQ(sefaz.autorizados().filter(QRegularExpression("^41....90710001000201")).size(), 2);
}

} // namespace
