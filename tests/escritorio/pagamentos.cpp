// What the carrier pays, and the accounts from which it does.
#include "escritorio.h"

#include "base/clock.h"
#include "dfe/chave.h"

void Escritorio::pagaConta(qint64 conta, const Tela::Valores &acertos)
{
    abre("Financeiro.ContasAPagar", [&](Tela tela) {
        tela.mostra("CODIGO", conta)
            .aperta("btnPagar", {[&](Tela pagamento) {
                        pagamento.digita(Tela::Valores{{"edtFormaPgto", 4}, {"edtConta_Bancaria", movimento}} + acertos)
                            .grava();
                    }});
    });
    exige("CONTAS_FINANCEIRO where CODIGO = :numero and DATA_REALIZADO is not null", conta, "A conta não foi paga");
}

void Escritorio::estornaConta(qint64 conta)
{
    abre("Financeiro.ContasAPagar", [&](Tela tela) { tela.mostra("CODIGO", conta).aperta("btnReabrir"); });
    exige("CONTAS_FINANCEIRO where CODIGO = :numero and DATA_REALIZADO is null", conta, "A conta continua paga");
}

void Escritorio::transfere(Money valor)
{
    abre("Financeiro.Caixa.Transferencia", [&](Tela transferencia) {
        transferencia.digita({{"edtData", Clock::today()},
                              {"edtValor", QVariant::fromValue(valor)},
                              {"edtOrigem", movimento},
                              {"edtDestino", caixa},
                              {"edtMotivo", "CAIXA DO MÊS"}});
        transferencia.grava();
    });
}

void Escritorio::recebeNota(const Compra &compra)
{
    const QDate dia = Clock::today(), emissao = compra.emissao.isValid() ? compra.emissao : dia;
    abre("Financeiro.NFEntrada", [&](Tela nota) {
        nota.novo().digita({{"NUMERO_NOTA", QString::number(compra.numero)},
                            {"MODELO", compra.modelo},
                            {"SERIE", "1"},
                            {"DATA_EMISSAO", emissao},
                            {"DATA_ENTRADA", dia},
                            {"COD_TIPO_DOCUMENTO", 1},
                            {"FORNECEDOR", compra.fornecedor},
                            {"CFOP_ENTRADA", compra.cfop},
                            {"CHAVE_FISCAL", ComporChaveAcesso(35, compra.fornecedor, 1, emissao, compra.numero, 1,
                                                               40302010, compra.modelo.toInt())}});
        nota.aperta("btnAdd", {digitaProduto(compra)});
        const Money valor = Money::proportion(compra.preco, compra.quantidade, 1, 2);
        if (!compra.ipi.isZero()) nota.digita({{"VALOR_IPI", reais(Money::proportion(valor, compra.ipi, 100, 2))}});
        if (!compra.icms.isZero())
            nota.digita({{"BASE_CALCULO", reais(valor)},
                         {"VALOR_ICMS", reais(Money::proportion(valor, compra.icms, 100, 2))},
                         {"VALOR_OUTROS", reais(nota["VALOR_TOTAL_NF"].value<Money>() - valor)}});
        nota.grava();
    });
}

Tela::Passo Escritorio::digitaProduto(const Compra &compra)
{
    return [compra](Tela item) {
        item.digita({{"edtCodProduto", compra.codigo},
                     {"edtDescricao", compra.produto},
                     {"edtUnidade", "LT"},
                     {"edtQuantidade", compra.quantidade},
                     {"edtValorUnitario", reais(compra.preco)},
                     {"edtCFOP", compra.cfop}});
        if (!compra.icms.isZero())
            item.digita({{"edtAliqICMS", reais(compra.icms)},
                         {"edtValorBase", reais(Money::proportion(compra.preco, compra.quantidade, 1, 2))}});
        item.aperta("BitBtn1").grava();
        if (item.como<Window>().result() != QDialog::Accepted) Conversa::falha("O item não entrou na nota");
    };
}

void Escritorio::pagaMotorista(const QString &motorista, const QString &placa, Money frete)
{
    const QDate dia = Clock::today();
    abre("Financeiro.RPA", [&](Tela recibo) {
        recibo.novo().digita({{"edtDescricao", "FRETES DO MÊS"},
                              {"edtReferenciaInicio", dia.addDays(1 - dia.day())},
                              {"edtReferenciaFim", dia},
                              {"edtMotorista", motorista},
                              {"edtPlaca1", placa},
                              {"edtValor", reais(frete)}});
        recibo.aperta("btnCalcular").grava();
    });
}

void Escritorio::importaExtrato(const QStringList &linhas)
{
    const QString arquivo = Paths::real("extrato.txt");
    Paths::writeWhole(arquivo, ("Data;Documento;Histórico;Valor\n" + linhas.join(u'\n') + u'\n').toUtf8());
    abre("Financeiro.Banco.ExtratoBancario",
         [&](Tela banco) { banco.digita({{"edtConta", movimento}, {"edtCaminho", arquivo}}).grava(); });
}

Tela::Passo Escritorio::digitaItens(const QList<ItemDeEstoque> &itens)
{
    return [itens](Tela tela) {
        for (const auto &[produto, quantidade, preco] : itens) {
            tela.digita({{"edtCodProduto", produto}, {"edtQuantidade", quantidade}});
            if (preco) tela.digita({{"edtUnidade", "UN"}, {"edtValorUnitario", preco}});
            tela.aperta("btnInclui");
        }
        tela.grava();
    };
}

void Escritorio::entraNoEstoque(const QString &fornecedor, const QList<ItemDeEstoque> &itens)
{
    abre("Cadastro.Estoque.Entrada", [&](Tela entrada) {
        entrada.novo().digita({{"edtCnpj", fornecedor}}).aperta("btnAdd", {digitaItens(itens)}).grava();
    });
}

void Escritorio::saiDoEstoque(const QList<ItemDeEstoque> &itens)
{
    abre("Cadastro.Estoque.Saida", [&](Tela saida) {
        saida.novo().digita({{"edtSolicitante", "OFICINA"}}).aperta("btnAdd", {digitaItens(itens)}).grava();
    });
}
