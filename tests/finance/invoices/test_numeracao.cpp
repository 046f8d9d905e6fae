#include "carteira.h"

#include "finance/invoices/Numeracao.h"

namespace {

using namespace Duplicatas;

TEST_F(Carteira, EachBranchGoesOnBehindItsRangeWhereNoOtherOneNumbers)
{
    trocaComAFilial2();
    const auto em = [this](int filial) {
        banco.execute("update CONFIGURACAO set COD_FILIAL = :filial", {{"filial", filial}});
        dados.tbConfig.reopen();
        dados.tbConfig.first();
        return ProximoNumero();
    };
    const struct
    {
        std::vector<int> ha;
        int contador;
        qint64 naMatriz, naFilial2;
    } casos[] = {{{}, 1, 1, 200'001},
                 {{199'999}, 200'000, 300'001, 200'001},
                 {{850'000, 200'007}, 850'001, 850'001, 200'008}, // the branch's counter came with a copy
                 {{850'000, 299'999}, 900'007, 900'007, 5'200'001},
                 {{299'999, 5'199'999, 5'299'999}, 0, 5'300'001, 10'200'001},
                 {{20'260'001}, 20'260'002, 20'300'001, 200'001}}; // an older system had put the year before it
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.naMatriz);
        banco.execute("delete from DUPLICATA");
        banco.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = :contador", {{"contador", caso.contador}});
        for (int numero : caso.ha) duplicata(numero);
        EXPECT_EQ(em(1), caso.naMatriz);
        EXPECT_EQ(em(2), caso.naFilial2);
    }
    insere("FILIAL", {{"COD_FILIAL", 52},
                      {"CNPJ", "90710001005200"},
                      {"APELIDO", "NORTE"},
                      {"RAZAO_SOCIAL", "NORTE"},
                      {"STATUS", "T"}});
    banco.execute("delete from DUPLICATA");
    duplicata(299'999);
    EXPECT_EQ(em(2), 10'200'001);
    EXPECT_EQ(em(52), 5'200'001);
    duplicata(5'299'999);
    EXPECT_THROW(em(52), Recusa);
}

} // namespace
