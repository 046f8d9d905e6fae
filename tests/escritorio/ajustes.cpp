// Whose office it is: each setting that leads to another way of working has one of its values. Later the accountant
// chooses another tax regime, and a state other rates.
#include "variado.h"

#include "app/DataModulo.h"

namespace {

// Table, column, and the values of which one is drawn; what most carriers have stands there several times.
const char *const ajustes = R"(
REGISTRO CODIGO_REGIME_TRIBUTACAO 2 1 3
REGIME_TRIBUTACAO PORCENTAGEM_DESCONTO 0.2 0.2 0
IMPOSTOS_REGRAS DESTACA_ICMS F F T
PARAMETROS_CTRC CIF_FOB_PADRAO C C F
PARAMETROS_CTRC MSG_PADRAO - MERCADORIA~SEGURADA
PARAMETROS_CTRC ITEM_CTRC_PADRAO 4 4 5
PARAMETROS_CTRC SEMPRE_IR_PARA_REDESPACHO F F T
PARAMETROS_CTRC IMBUTIR_ICMS F F T
PARAMETROS_CTRC ICMS_POR_REGIME_TRIBUTACAO F F T
PARAMETROS_CTRC TIPO_EMISSAO teNormal teNormal teNormal teSVCRS
PARAMETROS_CTRC CTRC_MES_ANTERIOR_BLOQUEADO F F T
PARAMETROS_CTRC DIA_CTRC_MES_ANTERIOR_BLOQUEADO 0 5 28
PARAMETROS_CTRC NAO_ALTERAR_CTRC_LIVRO T T F
PARAMETROS_CTRC TRAVAR_EMISSAO_FORA_DO_MES F F T
PARAMETROS_CTRC PERMITE_FORCAR_VALOR_TOTAL T T F
PARAMETROS_CTRC TIPO_MERCADORIA_APTO_ALTERACAO T F
PARAMETROS_CTRC NOTAS_FISCAIS_APTO_ALTERACAO T F
PARAMETROS_CTRC ITEM_CALCULO_APTO_ALTERACAO F T
PARAMETROS_FATURAMENTO DIAS_NA_DATA_MEDIA 30 0 7
PARAMETROS_FATURAMENTO ALTERAR_FORMA_FATURAMENTO F T
PARAMETROS_FATURAMENTO INCLUIR_REMOVER_CTRC F T
GRUPO_FATURAMENTO DIA_VENCIMENTO 10 31 0
CONVENIO_COBRANCA MULTA_VALOR 2 0
CONVENIO_COBRANCA JUROS_VALOR 1 0
CONVENIO_COBRANCA DESCONTO_VALOR 0 0 5
CONVENIO_COBRANCA TIPO_CARTEIRA S S D
)";

// What the program tells who enters the Simples.
const char *const noSimples[] = {"update IMPOSTOS_REGRAS set ALIQUOTA = 0",
                                 "update PARAMETROS_CTRC set IMBUTIR_ICMS = 'F'"};

// Where the tax goes by who pays, each kind of payer has its rule.
const char *const regrasPorRegime[] = {
    "insert into IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA, COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, DESTACA_ICMS, TIPO_PESSOA, "
    "CODIGO_REGIME_TRIBUTACAO, ALIQUOTA) select 10000 + 10 * COD_IMPOSTO_REGRA + 2 * coalesce(REGIME, 0) + N, "
    "COD_IMPOSTO, COD_ROTA, CONTRIBUINTE, DESTACA_ICMS, iif(N = 0, 'F', 'J'), REGIME, "
    "iif(REGIME = 1, minvalue(7, ALIQUOTA), ALIQUOTA) from IMPOSTOS_REGRAS, "
    "(select 0 as N from RDB$DATABASE union select 1 from RDB$DATABASE), "
    "(select CODIGO_REGIME_TRIBUTACAO as REGIME from REGIME_TRIBUTACAO union select null from RDB$DATABASE)",
    "delete from IMPOSTOS_REGRAS where TIPO_PESSOA is null"};

} // namespace

void Variado::ajustaPrograma()
{
    for (const QString &linha : QString::fromUtf8(ajustes).split(u'\n', Qt::SkipEmptyParts)) {
        const QStringList palavras = linha.split(u' ');
        const QString valor = um(palavras.sliced(2)).replace(u'~', u' ');
        if (valor != palavras[2]) m_ajustes << palavras[1] + " = " + valor;
        Dados->IB_Frelvano.execute("update " + palavras[0] + " set " + palavras[1] + " = :valor",
                                   {{"valor", valor == u"-" ? QVariant() : valor}});
    }
    if (consulta("select ICMS_POR_REGIME_TRIBUTACAO from PARAMETROS_CTRC") == "T")
        for (const char *comando : regrasPorRegime) Dados->IB_Frelvano.execute(comando);
    Dados->IB_Frelvano.execute("update REGIME_TRIBUTACAO set PORCENTAGEM_DESCONTO = 0 "
                               "where CODIGO_REGIME_TRIBUTACAO = 3"); // who chooses it gives the presumed credit up
    for (const DataRow &regra : Dados->IB_Frelvano.rows("select COD_IMPOSTO_REGRA, ALIQUOTA from IMPOSTOS_REGRAS"))
        m_aliquotas[regra["COD_IMPOSTO_REGRA"].toLongLong()] = regra["ALIQUOTA"].value<Money>();
    if (consulta("select CODIGO_REGIME_TRIBUTACAO from REGISTRO") == 1)
        for (const char *comando : noSimples) Dados->IB_Frelvano.execute(comando);
    for (Query *tabela : {&Dados->qrRegistro, &Dados->tbParametro_CTRC, &Dados->tbParametroFaturamento})
        tabela->reopen();
}

std::vector<Sorteado::Tarefa> Variado::dosImpostos()
{
    return {{"mudar de regime", 1, [this] { mudaRegime(); }},
            {"mudar a alíquota", 1, [this] { mudaAliquota(umDos("select COD_IMPOSTO_REGRA from IMPOSTOS_REGRAS")); }}};
}

// With a month of which nothing was issued yet, and once a year.
void Variado::mudaRegime()
{
    if (!Dados->qrRegistro.isNull("REGIME_DESDE")) return;
    const int antes = Dados->qrRegistro.integer("CODIGO_REGIME_TRIBUTACAO"), agora = (antes + sorteia(0, 1)) % 3 + 1;
    const QDate ultima = consulta("select max(DATA_EMISSAO) from CTRC where PROTOCOLO_TRANSMISSAO <> ''").toDate();
    while (Clock::today() <= ultima || Clock::today().day() > 1) m_relogio->moveTo(Clock::now().addDays(1));
    abre("Ferramentas.Parametros", [&](Tela parametros) {
        parametros.digita({{"CODIGO_REGIME_TRIBUTACAO", agora}, {"REGIME_DESDE", Clock::today()}}).grava();
    });
    if ((antes == 1) == (agora == 1)) return;
    if (agora == 1)
        for (const char *comando : noSimples) Dados->IB_Frelvano.execute(comando);
    else
        for (const auto &[regra, aliquota] : m_aliquotas)
            Dados->IB_Frelvano.execute("update IMPOSTOS_REGRAS set ALIQUOTA = :aliquota "
                                       "where COD_IMPOSTO_REGRA = :regra",
                                       {{"aliquota", reais(aliquota)}, {"regra", regra}});
    Dados->tbParametro_CTRC.reopen();
}

void Variado::mudaAliquota(qint64 regra)
{
    if (Dados->qrRegistro.integer("CODIGO_REGIME_TRIBUTACAO") == 1) return;
    abre("Cadastro.Transporte.Impostos.RegrasParaImpostos", [&](Tela tela) {
        tela.mostra("COD_IMPOSTO_REGRA", regra).edita();
        tela.digita({{"ALIQUOTA", um({"0", "7", "12", "18", "19,5"})}}).grava();
    });
}
