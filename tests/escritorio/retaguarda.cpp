// What the varied office does beside the freight: payables, cash, cheques, stock, dispatch notes, collections, custody,
// customers and prices. Whatever it enters it changes later, or deletes.
#include "variado.h"

#include "app/DataModulo.h"

std::vector<Sorteado::Tarefa> Variado::daRetaguarda()
{
    const auto muda = [this](const char *entrada, const char *chave, const QString &tabela, const char *condicao,
                             const std::function<Tela::Passo()> &correcao) {
        return [=, this] { mudaDeIdeia(entrada, chave, daFilial(chave, tabela, condicao), correcao()); };
    };
    const auto outroDia = [this] { return Clock::today().addDays(-sorteia(0, 5)); };
    const char *qualquer = "1 = 1";
    return {{"parcelar conta", 1, [this] { parcela(conta("DATA_REALIZADO is null")); }},
            {"mudar conta", 1,
             muda("Financeiro.ContasAPagar", "CODIGO", "CONTAS_FINANCEIRO", qualquer,
                  [=, this] {
                      return umaDas({{{"VALOR_A_PAGAR", sorteia(20, 900)}},
                                     {{"DATA_VENCIMENTO", Clock::today().addDays(sorteia(0, 40))}}});
                  })},
            {"ajustar o caixa", 1,
             [this] {
                 cadastra("Financeiro.Caixa.Ajustes", {{"COD_CONTA_BANCARIA", umaEm(2) ? movimento : caixa},
                                                       {"ENTRADA_SAIDA", um({"E", "S"})},
                                                       {"COD_PLANO_CONTA", 9},
                                                       {"DATA_MOVIMENTO", Clock::today()},
                                                       {"VALOR_MOVIMENTO", sorteia(10, 700)},
                                                       {"JUSTIFICATIVA", "CAIXA DO DIA"}});
             }},
            {"mudar ajuste", 1,
             muda("Financeiro.Caixa.Ajustes", "COD_CAIXA_AJUSTE", "CAIXA_AJUSTE", "COD_PLANO_CONTA is not null",
                  [=, this] { // a transfer has two sides
                      return umaDas({{{"VALOR_MOVIMENTO", sorteia(1, 400)}},
                                     {{"COD_CONTA_BANCARIA", umaEm(2) ? movimento : caixa}},
                                     {{"DATA_MOVIMENTO", outroDia()}},
                                     {{"ENTRADA_SAIDA", um({"E", "S"})}}});
                  })},
            {"receber cheque", 1,
             [this] {
                 cadastra("Financeiro.Cheques.CadastroConsulta",
                          {{"NUMERO", QString::number(sorteia(100'000, 999'999))},
                           {"VALOR", sorteia(10, 700)},
                           {"AGENCIA", "0410"},
                           {"CONTA", "22871"},
                           {"RESPONSAVEL", "MARINA DUARTE"}});
             }},
            {"mudar cheque", 1,
             [=, this] {
                 mudaDeIdeia("Financeiro.Cheques.CadastroConsulta", "COD_CHEQUE",
                             umDos("select COD_CHEQUE from CADASTRO_CHEQUE"),
                             umaDas({{{"VALOR", sorteia(1, 400)}},
                                     {{"DATA_DEPOSITO", outroDia()}},
                                     {{"DATA_COMPESADO", outroDia()}},
                                     {{"NAO_COMPESADO", "T"}}}));
             }},
            {"emitir cheque", 1,
             [this] {
                 cadastra("Financeiro.Cheques.ChequesEmitidos", {{"NUMERO", QString::number(sorteia(100'000, 999'999))},
                                                                 {"COD_CONTA", "00456789"},
                                                                 {"edtValor", sorteia(10, 700)}});
             }},
            {"importar extrato", 1, [this] { chegaExtrato(umDos("select CODIGO from CADASTRO_CHEQUE_EMITIDO")); }},
            {"entrar no estoque", 1, [this] { entraNoEstoque("90780008000100", itens(true)); }},
            {"sair do estoque", 1, [this] { saiDoEstoque(itens(false)); }},
            {"mudar entrada", 1,
             muda("Cadastro.Estoque.Entrada", "COD_ESTOQUE_ENTRADA", "ESTOQUE_ENTRADA", qualquer,
                  [this] { return outrosItens(true); })},
            {"mudar saída", 1,
             muda("Cadastro.Estoque.Saida", "COD_ESTOQUE_SAIDA", "ESTOQUE_SAIDA", qualquer,
                  [this] { return outrosItens(false); })},
            {"despachar com minuta", 1, [this] { despacha(novaCarga()); }},
            {"mudar minuta", 1,
             muda("Transporte.MinutasDeDespacho", "COD_MINUTA_DESPACHO", "MINUTAS_DESPACHO", qualquer,
                  [this] {
                      return umaDas({{{"CIF_FOB", um({"C", "F"})}},
                                     {{"PESO", sorteia(10, 5000)}},
                                     {{"VALOR_MERCADORIA", umaEm(5) ? 0 : sorteia(10, 5000)}},
                                     {{"DESTINATARIO.edtCnpj", um({"90740004000107", "90750005000124"})}}});
                  })},
            {"pedir coleta", 1, [this] { pedeColeta(novaCarga()); }},
            {"mudar coleta", 1, [this] { mudaColeta(daFilial("COD_COLETA", "COLETAS")); }},
            {"mudar recibo", 1,
             muda("Financeiro.RPA", "COD_RPA", "RPA", qualquer,
                  [this] { return umaDas({{{"edtValor", sorteia(500, 9000)}}}); })},
            {"pôr em custódia", 1, [this] { entregaEmCustodia(duplicata("1 = 1")); }},
            {"mudar a custódia", 1,
             muda("Faturamento.MovimentoDeDuplicatas", "COD_DUPLICATA_MOVIMENTACAO", "DUPLICATA_MOVIMENTACAO", qualquer,
                  [this] { return [this](Tela tela) { tela.aperta(um({"btnDetalhar", "btnBloquear"})); }; })},
            {"mudar fatura", 1,
             [this] {
                 mudaDeIdeia("btnDuplicata", "COD_DUPLICATA", duplicata("DATA_PAGAMENTO is null"),
                             umaDas({{{"OUTROS_ACESCIMOS", sorteia(0, 30)}}}));
             }},
            {"receber na duplicata", 1, [this] { recebeNaDuplicata(duplicata("DATA_PAGAMENTO is null")); }},
            {"desbloquear", 1,
             [this] {
                 mudaDeIdeia("Faturamento.BloquearCTRC", "COD_CTRC", umDos("select COD_CTRC from CTRC_BLOQUEADOS"),
                             umaDas({{{"MOTIVO", "AVARIA"}}}));
             }},
            {"excluir CTRC", 1, [this] { exclui(ctrc("PROTOCOLO_TRANSMISSAO is null")); }},
            {"imprimir boleto", 1, [this] { imprimeBoleto(duplicata("DATA_PAGAMENTO is null")); }},
            {"mudar cliente", 1, [this] { mudaCliente(); }},
            {"reajustar preços", 1, [this] { reajusta(); }}};
}

qint64 Variado::daFilial(const char *coluna, const QString &tabela, const QString &condicao)
{
    return umDos("select " + QString(coluna) + " from " + tabela
                 + " where COD_FILIAL = " + Dados->qrFilial.string("COD_FILIAL") + " and " + condicao);
}

void Variado::mudaDeIdeia(const QString &entrada, const char *chave, qint64 numero, const Tela::Passo &correcao)
{
    abre(entrada, [&](Tela tela) {
        tela.mostra(chave, numero);
        if (umaEm(4)) return void(tela.aperta("BtExcluir"));
        correcao(tela.edita());
        umaEm(4) ? tela.aperta("BtCancelar") : tela.grava();
    });
}

Tela::Passo Variado::umaDas(const QList<Tela::Valores> &correcoes)
{
    return [esta = correcoes[sorteia(0, int(correcoes.size()) - 1)]](Tela tela) { tela.digita(esta); };
}

QList<Escritorio::ItemDeEstoque> Variado::itens(bool comPreco)
{
    QList<ItemDeEstoque> todos;
    for (int linhas = sorteia(1, 2); linhas > 0; --linhas) {
        const int produto = sorteia(1, 2);
        todos << ItemDeEstoque{produto, sorteia(1, 9), !comPreco ? 0 : produto == 1 ? 1900 : 420};
    }
    return todos;
}

Tela::Passo Variado::outrosItens(bool comPreco)
{
    return [=, this](Tela tela) {
        if (umaEm(2)) tela.aperta("btnExcluiItem");
        tela.aperta("btnAdd", {digitaItens(itens(comPreco))});
    };
}

// The instalments may take its place. Or it is due each month, such as a rent.
void Variado::parcela(qint64 conta)
{
    const auto outras = [&] { // new ones needn't have the highest codes: each branch has its own
        return consulta("select coalesce(sum(VALOR_A_PAGAR), 0) from CONTAS_FINANCEIRO where CODIGO <> :n",
                        {{"n", conta}})
            .value<Money>();
    };
    const QVariant valor = consulta("select VALOR_A_PAGAR from CONTAS_FINANCEIRO where CODIGO = :n", {{"n", conta}});
    const Money antes = outras();
    const int vezes = sorteia(2, 5);
    const bool divide = umaEm(2);
    abre("Financeiro.ContasAPagar", [&](Tela tela) {
        tela.mostra("CODIGO", conta).aperta("btnRepetir", {[&](Tela parcelas) {
                                                parcelas.digita(
                                                    {{"edtNumParcelas", vezes},
                                                     {"edtValor", valor},
                                                     {"edtDataInicio", Clock::today().addDays(sorteia(1, 30))},
                                                     {"chkDividorValor", divide ? "T" : "F"}});
                                                parcelas.aperta("btnVisualizar").grava();
                                            }});
        if (umaEm(2)) tela.aperta("BtExcluir");
    });
    confere(outras() - antes == valor.value<Money>() * (divide ? 1 : vezes),
            QStringLiteral("The instalments of payable %1 don't add up to it").arg(conta));
}

// The bank pays that cheque.
void Variado::chegaExtrato(qint64 cheque)
{
    const auto este = [cheque] {
        return Dados->IB_Frelvano.row("select * from CADASTRO_CHEQUE_EMITIDO where CODIGO = :n", {{"n", cheque}});
    };
    const DataRow antes = este();
    const QVariant numero = antes["NUMERO"];
    if (!consulta("select first 1 1 from EXTRATO_BANCARIO where NR_DOC = :numero and DATA_MOV = :hoje",
                  {{"numero", numero}, {"hoje", Clock::today()}})
             .isNull()
        || !antes["DATA_COMPENSACAO"].isNull())
        return;
    importaExtrato({QStringList{Clock::today().toString("dd/MM/yyyy"), numero.toString(), "\"CHEQUE COMPENSADO\"",
                                antes["VALOR"].value<Money>().toText() + u'D'}
                        .join(u';')});
    confere(!este()["DATA_COMPENSACAO"].isNull(),
            QStringLiteral("Issued cheque %1 isn't as the bank has it").arg(cheque));
}

Money Variado::despacha(const Carga &carga)
{
    const NotaDeTeste &nota = carga.nota;
    Money total;
    abre("Transporte.MinutasDeDespacho", [&](Tela minuta) {
        minuta.novo().digita({{"REMETENTE.edtCnpj", nota.emitente.CNPJCPF},
                              {"DESTINATARIO.edtCnpj", nota.destinatario.CNPJCPF},
                              {"edtCodRota", carga.rota},
                              {"PESO", reais(nota.pesoB)},
                              {"PESO_CUBADO", reais(carga.cubado)},
                              {"QUANTIDADE", nota.volumes},
                              {"VALOR_MERCADORIA", reais(nota.vNF())},
                              {"CIF_FOB", nota.modFrete == 1 ? "F" : "C"}});
        if (carga.tipo) minuta.aperta("btnTiposMercadoria", {escolheMercadorias(carga)});
        total = minuta.aperta("btnCalcular").grava()["VALOR_TOTAL"].value<Money>();
    });
    return total;
}

void Variado::mudaColeta(qint64 coleta)
{
    if (umaEm(2))
        return abre("Transporte.Coletas.AlterarStatus", [&](Tela status) {
            status.digita({{"edtColeta", coleta}}).aperta("btnAddColeta").digita({{"edtStatus", 3}}).grava();
        });
    mudaDeIdeia("Transporte.Coletas.Consultar", "COD_COLETA", coleta, [this](Tela tela) {
        umaEm(2) ? tela.aperta("btnDestinatariosExcluir") : tela.digita({{"SOLICITANTE", "PORTARIA"}});
    });
}

void Variado::recebeNaDuplicata(qint64 duplicata)
{
    abre("btnDuplicata", [&](Tela tela) {
        tela.mostra("COD_DUPLICATA", duplicata)
            .aperta("btnRecebimento", {[&](Tela baixa) {
                        baixa.digita({{"edtDataPagamento", Clock::today()},
                                      {"edtFormaPagamento", 3},
                                      {"edtLocalPagamento", 1},
                                      {um({"edtMulta", "edtJuros", "edtOutros", "edtDesconto"}), sorteia(0, 20)}});
                        baixa.grava();
                    }});
    });
}

void Variado::mudaCliente()
{
    const QString vendedor = um({"90010020055", m_nadaCoincide ? "90060070056" : "90010020055", ""});
    const Tela::Passo correcao = umaDas({{{"CPF_VENDEDOR", vendedor}},
                                         {{"COD_ROTA_PADRAO", um({"", "1", "3", "4"})}},
                                         {{"PERCENTUAL_COMISSAO", sorteia(0, 5)}}});
    abre("btnCliente", [&](Tela cliente) {
        cliente.mostra("CNPJ", um({"90720002000148", "90730003000173", "90740004000107"}));
        correcao(cliente.edita());
        cliente.grava();
    });
}

void Variado::reajusta()
{
    abre("Cadastro.Transporte.Tabelas.ReajusteDeValores", [&](Tela tela) {
        tela.digita({{"cbxTodasTabelas", "T"}, {"cbxTodasRotas", "T"}, {"edtValor", sorteia(1, 9)}});
        tela.escolhe("rdgTipo", 0).grava();
    });
}
