#include "finance/invoices/faturamento/PrevisaoFaturamento.h"

#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/Filtros.h"
#include "base/rotinas.h"
#include "finance/invoices/impressao/Formularios.h"
#include "report/report.h"
#include "report/template.h"

using namespace Duplicatas;
using Type = Column::Type;

REGISTER_FORM(TfrmPrevisaoFaturamento);

namespace {

constexpr const char *doCliente[] = {"COD_CLIENTE", "CNPJ", "NOME_CLIENTE", "ENDERECO", "CIDADE", "BAIRRO"};

QVariantMap cabecalho(const Fatura &fatura)
{
    QVariantMap linha;
    for (const char *nome : doCliente) linha[nome] = fatura.colunas[nome];
    return linha;
}

// The columns of a report's rows, after those of the customer.
std::vector<Column> comCliente(std::vector<Column> colunas)
{
    for (const char *nome : doCliente) colunas.push_back({nome});
    return colunas;
}

void mostraPrevisao(const Previsao &previsao, const QString &titulo, const QString &filtro, bool umPorFolha)
{
    MemoryTable linhas;
    linhas.define(comCliente({{"CODIGO", Type::Integer},
                              {"FILIAL", Type::Integer},
                              {"DATA_EMISSAO", Type::Date},
                              {"DATA_ENTREGA", Type::Date},
                              {"ROTA"},
                              {"CIF_FOB"},
                              {"VALOR_TOTAL", Type::Money},
                              {"DESCONTO", Type::Money},
                              {"VALOR_COM_DESCONTO", Type::Money},
                              {"SEM_CONVENIO"}}));
    for (const Fatura &fatura : previsao.faturas) {
        QVariantMap linha = cabecalho(fatura);
        linha["SEM_CONVENIO"] = fatura.cobravel() ? "F" : "T";
        for (const CtrcAFaturar &ctrc : fatura.ctrcs) {
            linha.insert({{"CODIGO", ctrc.chave.numero},
                          {"FILIAL", ctrc.chave.filial},
                          {"DATA_EMISSAO", ctrc.emissao},
                          {"DATA_ENTREGA", ctrc.entrega},
                          {"ROTA", ctrc.rota},
                          {"CIF_FOB", ctrc.cifFob},
                          {"VALOR_TOTAL", QVariant::fromValue(ctrc.valor)},
                          {"DESCONTO", QVariant::fromValue(ctrc.desconto)},
                          {"VALOR_COM_DESCONTO", QVariant::fromValue(ctrc.valor - ctrc.desconto)}});
            linhas.append(linha);
        }
    }
    Report relatorio("finance/invoices/previsao");
    const auto temCtrcs = [](const Fatura &fatura) { return !fatura.ctrcs.isEmpty(); };
    if (umPorFolha) relatorio.edit().root().find("cliente")->set("newpage", "yes");
    if (umPorFolha && std::ranges::count_if(previsao.faturas, temCtrcs) > 1) // what all pay is on nobody's sheet
        relatorio.edit().root().find("totais")->set("newpage", "yes");
    VisualizarRelatorio(relatorio.data(linhas), true, titulo, filtro);
}

void mostraPendencias(const Previsao &previsao)
{
    MemoryTable linhas;
    linhas.define(comCliente({{"TIPO"}, {"DATA", Type::Date}, {"USUARIO"}, {"PENDENCIA"}}));
    for (const Fatura &fatura : previsao.faturas) {
        QList<Pendencia> pendencias = fatura.pendencias; // those of the bills alternate
        std::ranges::stable_sort(pendencias, {}, &Pendencia::tipo);
        for (const Pendencia &pendencia : std::as_const(pendencias)) {
            QVariantMap linha = cabecalho(fatura);
            linha.insert({{"TIPO", pendencia.tipo},
                          {"DATA", pendencia.data},
                          {"USUARIO", pendencia.usuario},
                          {"PENDENCIA", pendencia.texto}});
            linhas.append(linha);
        }
    }
    Report relatorio("finance/invoices/pendencias");
    VisualizarRelatorio(relatorio.data(linhas), true, "Pendências no cadastro e restrições para faturamento", {});
}

void avisaSemPagador(const QList<Chave> &ctrcs)
{
    QStringList numeros;
    for (const Chave ctrc : ctrcs) numeros << QStringLiteral("%1-%2").arg(ctrc.filial).arg(ctrc.numero);
    Message::warning("Estes CTRCs não dizem quem paga o frete e ficam fora do faturamento:\r\n"
                     + Message::list(numeros, 20, ", "));
}

} // namespace

TfrmPrevisaoFaturamento::TfrmPrevisaoFaturamento()
{
    Titulo("Previsão / Geração de Duplicatas");
    Listas::GruposDeFaturamento(qrGrupoFaturamento);
    rdgMercadorias.choices({"Entregues", "Não entregues", "Todas"}).setIndex(2);
    Conteudo.wide()
        .row(edtDataInicio.label("CTRCs emitidos entre").important().columns(3),
             edtDatafim.label("e").important().columns(3), rdgMercadorias.label("Mercadorias").columns(6))
        .row(edtGrupoFaturamento.lists(qrGrupoFaturamento, "DESCRICAO")
                 .search("Pesquisa Grupo de Faturamento")
                 .label("Grupo de Faturamento")
                 .columns(9),
             edtVencimento.label("Vencimento").hint("Sem ele vale o dia do grupo de cada cliente").columns(3))
        .row(cbxManifestados.says("Somente CTRCs manifestados"), cbxClienteEmCadaFolha.says("Um cliente por folha"));
    MontaClientes();
    Conteudo.row(lblMensagem.columns(8), BarraProgresso.columns(4));
    lblMensagem.setTextFormat(Qt::PlainText);
    BarraProgresso.hide();
    Botao(btnFaturar.action("&Faturar", "duplicata", [this] { btnFaturarClick(); }));
    Botao(btnParar.action("Parar", "parar", [] {}));
    btnParar.hide();
    BtGravar.setText("Previsão");
    BtCancelar.setText("Sair");
    FormCreate();
}

void TfrmPrevisaoFaturamento::MontaClientes()
{
    cdsClientesSelecionados.copyStructure(Listas::Clientes(qrCliente));
    edtCliente.lists(qrCliente, "RAZAOSOCIAL", {"CNPJ", "ENDERECO_ENTREGA_CIDADE"}).search("Pesquisa Clientes");
    edtCnpj.of(edtCliente, "CNPJ", "Cliente não encontrado").shared("Pesquisa Clientes");
    btnAddCliente.action("Adicionar", "adicionar", [this] { btnAddClienteClick(); });
    const auto retira = [this] {
        if (ConfirmaRetirada(cdsClientesSelecionados, cdsClientesSelecionados.string("RAZAOSOCIAL")))
            cdsClientesSelecionados.remove();
    };
    btnDeleteCliente.action("Remover", "remover", retira);
    // Enter leads past both to "Previsão": mostly all are invoiced.
    btnDeleteCliente.setFocusPolicy(Qt::ClickFocus);
    grdClientes.onKey([retira](int &key) {
        if (key != CodigoTecla(Dados->tbConfig.string("ATALHO_EXCLUIR"))) return;
        key = 0;
        retira();
    });
    grdClientes.shows(cdsClientesSelecionados, {{"CNPJ", "CNPJ/CPF"},
                                                {"RAZAOSOCIAL", "Cliente", 30},
                                                {"ENDERECO_ENTREGA_LOGRADOURO", "Endereço", 20},
                                                {"ENDERECO_ENTREGA_CIDADE", "Cidade", 16},
                                                {"ENDERECO_ENTREGA_UF", "UF"}});
    Conteudo.section("Clientes Selecionados")
        .row(edtCnpj.label("CNPJ/CPF").columns(3), edtCliente.label("Cliente").columns(9).rule([this] {
            if (!edtCliente.isEmpty()) IncluiCliente(); // chosen is chosen, with or without "Adicionar"
            return true;
        }))
        .row(together(grdClientes.emptyText("Todos os clientes"), btnAddCliente, btnDeleteCliente));
}

void TfrmPrevisaoFaturamento::btnAddClienteClick()
{
    if (edtCliente.isEmpty()) return void(edtCnpj.refuse("Selecione um cliente"));
    if (!IncluiCliente()) return void(edtCnpj.refuse("Este cliente já foi selecionado"));
    edtCnpj.focus();
}

bool TfrmPrevisaoFaturamento::IncluiCliente()
{
    const bool novo = !cdsClientesSelecionados.locate("COD_CLIENTE", edtCliente.value());
    if (novo) cdsClientesSelecionados.append(qrCliente.values());
    edtCliente.clear();
    return novo;
}

// ---- The forecast ---------------------------------------------------------------------------------------------------

bool TfrmPrevisaoFaturamento::ConfereDatas()
{
    if (!Conteudo.accepts()) return false;
    if (edtDataInicio.isEmpty()) return edtDataInicio.refuse("Informe a data inicial");
    if (edtDatafim.isEmpty()) return edtDatafim.refuse("Informe a data final");
    return DatasEmOrdem(edtDataInicio, edtDatafim);
}

Criterio TfrmPrevisaoFaturamento::CriterioNaTela() const
{
    Criterio criterio{edtDataInicio.date(), edtDatafim.date(), Criterio::Mercadorias(rdgMercadorias.index()),
                      cbxManifestados.isChecked(), edtGrupoFaturamento.value()};
    const MemoryTable &clientes = cdsClientesSelecionados;
    for (int linha = 0; linha < clientes.fetchedRows(); ++linha)
        criterio.clientes << clientes.valueAt(linha, "COD_CLIENTE").toString();
    return criterio;
}

Andamento TfrmPrevisaoFaturamento::Acompanha(LongRun &corrida)
{
    return [this, &corrida](const QString &passo) {
        lblMensagem.setText(passo);
        return corrida.step();
    };
}

std::optional<Previsao> TfrmPrevisaoFaturamento::PreparaDados()
{
    if (!ConfereDatas()) return {};
    lblMensagem.setText("Consultando dados. Aguarde...");
    const auto previsao = [this] {
        const auto fim = qScopeGuard([this] { Descansa(); });
        LongRun corrida(*this, BarraProgresso, 0, &btnParar);
        BarraProgresso.setRange(0, 0); // how many there are shows only at the end
        return Preve(CriterioNaTela(), Acompanha(corrida));
    }();
    if (!previsao) return {};
    if (!previsao->semPagador.isEmpty()) avisaSemPagador(previsao->semPagador);
    if (previsao->faturas.isEmpty()) {
        Message::information("Nenhum CTRC encontrado");
        return {};
    }
    if (previsao->temPendencias()
        && Message::confirm("Existem pendências para alguns clientes.\r\nDeseja ver o relatório agora?"))
        mostraPendencias(*previsao);
    return previsao;
}

void TfrmPrevisaoFaturamento::Descansa()
{
    lblMensagem.clear();
    BarraProgresso.hide();
}

void TfrmPrevisaoFaturamento::BtGravarClick()
{
    const auto previsao = PreparaDados();
    if (!previsao) return;
    m_prevista = true;
    const QString grupo = edtGrupoFaturamento.isEmpty() ? QString() : " - Grupo: " + edtGrupoFaturamento.text();
    QString filtro;
    if (rdgMercadorias.index() != int(Criterio::Mercadorias::Todas))
        filtro += " - Mercadorias: " + rdgMercadorias.value().toString();
    if (cbxManifestados.isChecked()) filtro += " - Somente CTRCs manifestados";
    if (!cdsClientesSelecionados.isEmpty()) filtro += " - Somente os clientes selecionados";
    mostraPrevisao(*previsao, "Previsão de Faturamento de " + edtDataInicio.text() + " a " + edtDatafim.text() + grupo,
                   filtro, cbxClienteEmCadaFolha.isChecked());
}

// ---- The invoices ---------------------------------------------------------------------------------------------------

void TfrmPrevisaoFaturamento::btnFaturarClick()
{
    if (edtVencimento.isEmpty()
        && !edtVencimento.confirm("Não foi informada a data de vencimento.\r\nDeseja continuar?", Message::Answer::Yes))
        return;
    if (!m_prevista) {
        Message::warning("Para garantir a geração correta das duplicatas, é necessário\r\ngerar uma previsão do "
                         "faturamento.\r\n\r\nSerá gerada uma listagem com os clientes e os CTRCs que serão "
                         "faturados.");
        return BtGravar.setFocus(); // which makes it
    }
    const auto previsao = PreparaDados();
    if (!previsao
        || !Message::confirm(!previsao->temPendencias()
                                 ? "Confirma a geração das duplicatas?"
                                 : "Parece haver pendências nos dados do cadastro de alguns clientes.\r\n"
                                   "É aconselhável verificar estas pendências antes de\r\n"
                                   "confirmar a geração das duplicatas.\r\n\r\n"
                                   "Confirma a geração das duplicatas assim mesmo?",
                             Message::Answer::No))
        return;
    const auto feitas = Gera(*previsao);
    if (!feitas) return;
    m_prevista = false;
    const int fora = previsao->ctrcs() - feitas->ctrcs;
    const QString semGrupo =
        fora == 0 ? QString() : QStringLiteral("%1 CTRC(s) sem grupo de faturamento ou convênio").arg(fora);
    const QString feito =
        QStringLiteral("Concluído: %1 duplicata(s) com %2 CTRC(s)").arg(feitas->duplicatas).arg(feitas->ctrcs);
    lblMensagem.setText(JuntaTextos({feito, semGrupo}, "; "));
    if (feitas->duplicatas == 0)
        Message::information(fora == 0 ? "Nenhum resultado atendeu à consulta"
                                       : "Nenhum resultado atendeu à consulta.\r\n" + semGrupo
                                             + ".\r\n\r\nO grupo é informado no cadastro do cliente, em Cobrança.");
    else Imprime(feitas->primeira, feitas->ultima(), Dados->qrFilial.integer("COD_FILIAL"));
}

std::optional<Faturadas> TfrmPrevisaoFaturamento::Gera(const Previsao &previsao)
{
    QString motivo = "O faturamento foi interrompido";
    try {
        const auto fim = qScopeGuard([this] { Descansa(); });
        LongRun corrida(*this, BarraProgresso, previsao.ctrcs(), &btnParar);
        if (const auto feitas = Duplicatas::Gera(previsao, edtVencimento.date(), Acompanha(corrida))) return feitas;
    } catch (const Recusa &recusa) {
        motivo = recusa.message();
    }
    Message::warning(motivo + ".\r\nNenhuma duplicata foi gerada.");
    return {};
}
