// What the made-up carrier buys and pays.
#include "demonstracao.h"

#include "base/clock.h"

void Demonstracao::cadastros()
{
    for (const auto &[nome, telefone] :
         {std::pair{"BORRACHARIA DO TREVO", "1933330771"}, {"GUINCHO 24 HORAS", "1999990772"}})
        cadastra("btnAgenda", {{"NOME", nome}, {"TELEFONE1", telefone}});
    abre("Cadastro.Faturamento.Convenios", [](Tela convenio) {
        for (const char *pasta : {"Remessas", "Retornos"}) QDir().mkpath(Paths::real(pasta));
        convenio.mostra("COD_CONVENIO", 1).edita();
        convenio.digita({{"LOCAL_ARQ_REMESSA", "Remessas"}, {"LOCAL_ARQ_RETORNO", "Retornos"}}).grava();
    });
    cadastra("Cadastro.Transporte.GRIS", {{"DATA", Clock::today()}, {"VALOR", "0,15"}});
    cadastra("Cadastro.Financeiro.StatusConta", {{"DESCRICAO", "EM ABERTO"}});
    cadastra("Cadastro.Financeiro.TiposDeItensFiscais", {{"DESCRICAO", "COMBUSTÍVEL"}});
    cadastra("Cadastro.Usuarios.PerfilDeAcesso", {{"NOME", "EXPEDIÇÃO"}});
    cadastra("Cadastro.Estoque.GrupoDeProdutos", {{"DESCRICAO", "MANUTENÇÃO"}});
    for (const char *produto : {"PNEU 295/80", "ÓLEO 15W40, BALDE"})
        cadastra("Cadastro.Estoque.Produtos",
                 {{"DESCRICAO", produto}, {"COD_GRUPO_PRODUTO", 1}, {"ESTOQUE_MINIMO", 4}});
}

void Demonstracao::despesasDoDia()
{
    const int dia = Clock::today().day();
    if (dia == 1) contasDoMes();
    if (dia == 1 || dia == 17) abastece();
    if (dia == 8) movimentaEstoque();
    if (dia == 12) cheques();
    if (dia == 28) pagaMotorista(joaquim, "JQS2B04", sorteia(1500, 2400));
    pagaVencidas();
}

void Demonstracao::contasDoMes()
{
    const struct
    {
        const char *descricao;
        int plano, centro, valor, dia;
    } contas[] = {{"ÓLEO DIESEL", 5, 1, sorteia(2100, 2900), 15},
                  {"PEDÁGIOS", 7, 1, sorteia(400, 700), 20},
                  {"ALUGUEL DO GALPÃO", 9, 3, 1800, 5},
                  {"REVISÃO DA FROTA", 6, 1, sorteia(300, 900), 40}};
    for (const auto &conta : contas)
        cadastra("Financeiro.ContasAPagar", {{"DESCRICAO", conta.descricao},
                                             {"COD_PLANO_CONTA", conta.plano},
                                             {"COD_CENTRO_CUSTO", conta.centro},
                                             {"VALOR_A_PAGAR", conta.valor},
                                             {"DATA_VENCIMENTO", Clock::today().addDays(conta.dia - 1)},
                                             {"COD_CONTAS_FINANCEIRO_GRUPO", 1},
                                             {"FORNECEDOR_CNPJ", conta.plano == 5 ? posto : QVariant()}});
    transfere(500);
}

void Demonstracao::pagaVencidas()
{
    const QString deHoje = "select CODIGO from CONTAS_FINANCEIRO where DATA_VENCIMENTO = :dia";
    for (const qint64 codigo : numeros(deHoje, {{"dia", Clock::today()}})) pagaConta(codigo);
}

void Demonstracao::abastece()
{
    recebeNota({.fornecedor = posto,
                .codigo = "S10",
                .produto = "ÓLEO DIESEL S10",
                .numero = ++m_nota,
                .cfop = 1653,
                .quantidade = sorteia(150, 260),
                .preco = Money::fromCents(610)});
}

void Demonstracao::movimentaEstoque()
{
    entraNoEstoque(posto, {{1, 3, 1900}, {2, 3, 420}});
    saiDoEstoque({{1, 2}, {2, 2}});
}

void Demonstracao::cheques()
{
    const QDate dia = Clock::today();
    const Tela::Valores situacoes[] = {{},
                                       {{"BOM_PARA", dia.addDays(15)}},
                                       {{"DATA_DEPOSITO", dia}, {"DATA_COMPESADO", dia}},
                                       {{"BOM_PARA", dia}, {"DATA_DEPOSITO", dia}, {"NAO_COMPESADO", "T"}}};
    for (const Tela::Valores &situacao : situacoes)
        cadastra("Financeiro.Cheques.CadastroConsulta", Tela::Valores{{"NUMERO", QString::number(++m_nota)},
                                                                      {"VALOR", sorteia(200, 600)},
                                                                      {"AGENCIA", "0410"},
                                                                      {"CONTA", "22871"},
                                                                      {"RESPONSAVEL", "MARINA DUARTE"}}
                                                            + situacao);
    const QString numero = QString::number(850000 + dia.month());
    const Money valor = sorteia(200, 600);
    cadastra("Financeiro.Cheques.ChequesEmitidos",
             {{"NUMERO", numero}, {"COD_CONTA", "00456789"}, {"edtValor", reais(valor)}});
    const QString hoje = dia.toString("dd/MM/yyyy");
    importaExtrato({hoje + ";0;\"TARIFA DE MANUTENÇÃO\";64,90D",
                    hoje + u';' + numero + ";\"CHEQUE COMPENSADO\";" + valor.toText() + u'D'});
    cadastra("Financeiro.Caixa.Ajustes", {{"COD_CONTA_BANCARIA", 2},
                                          {"ENTRADA_SAIDA", "S"},
                                          {"COD_PLANO_CONTA", 9},
                                          {"DATA_MOVIMENTO", dia},
                                          {"VALOR_MOVIMENTO", sorteia(80, 350)},
                                          {"JUSTIFICATIVA", "MATERIAL DE ESCRITÓRIO"}});
}
