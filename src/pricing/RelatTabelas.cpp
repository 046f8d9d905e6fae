#include "pricing/RelatTabelas.h"

#include "app/DataModulo.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloPesquisa.h"
#include "base/message.h"
#include "pricing/Regra.h"

Query &RelatTabelas::Regras(Query &consulta)
{
    return consulta.select(
        "select distinct T.COD_TABELA, T.DESCRICAO, C.DESCRICAO as REGRA, C.INICIO, C.FIM, C.VALOR, "
        "C.MARGEM_SEGURANCA, C.NF, C.PESO, C.TIPO_MERCADORIA, C.MASCARA, C.ORDEM, "
        "case when C.PESO = 'T' then 'kg' when C.NF = 'T' then 'R$' when C.NF = 'F' then 'UNID.' else '' end "
        "as TipoIntervalo, R.DESCRICAO as ROTA, C.COD_ROTA, C.FRETE_FINAL, "
        + Regra::unidade
        + " from TABELA T "
          "join TABELA_COMPOSICAO C on C.COD_TABELA = T.COD_TABELA "
          "join ROTA R on R.COD_ROTA = C.COD_ROTA "
          "order by T.COD_TABELA, C.COD_ROTA, C.ORDEM, T.DESCRICAO, R.DESCRICAO, C.DESCRICAO, C.INICIO, C.FIM, C.VALOR");
}

RelatTabelas::RelatTabelas(DataSet &regras) : relatorio("tabela_precos")
{
    relatorio.data("Regras", regras).set("Company", Dados->qrFilial.value("RAZAO_SOCIAL"));
    relatorio.set("ComDescricao", "F");
    MostraCabecalho(true);
    Endereca(nullptr);
}

RelatTabelas &RelatTabelas::ComDescricao()
{
    relatorio.set("ComDescricao", "T");
    return *this;
}

// The company's picture or, where it has none, its name.
void RelatTabelas::MostraCabecalho(bool mostra)
{
    const bool picture = ArquivoExiste("Cabecalho.jpg");
    relatorio.show("cabecalho", mostra && picture).show("empresa", mostra && !picture);
}

std::unique_ptr<RelatTabelas> RelatTabelas::DaTabela(qint64 tabela)
{
    auto rules = std::make_unique<Query>(Dados->IB_Frelvano);
    Regras(*rules).where(QString("T.COD_TABELA = :tabela and ") + impressas, {{"tabela", tabela}}).open();
    auto sheet = std::make_unique<RelatTabelas>(*rules);
    sheet->m_regras = std::move(rules);
    if (Message::confirm("Deseja selecionar um cliente?") && !sheet->EscolheCliente()) return nullptr;
    sheet->MostraCabecalho(Message::confirm("Deseja imprimir o cabeçalho?"));
    return sheet;
}

bool RelatTabelas::EscolheCliente()
{
    Query customer(Dados->IB_Frelvano);
    if (!Pesquisa(Listas::Clientes(customer), "Pesquisa Clientes")) return false;
    Endereca(&customer);
    relatorio.name = "Tabela de Preços " + customer.string("RAZAOSOCIAL");
    emailDoCliente = customer.string("EMAIL").trimmed();
    return true;
}

// The sheet names the customer's fields also while it hides them.
void RelatTabelas::Endereca(const DataSet *cliente)
{
    const auto fill = [&](const char *name, const QStringList &columns) {
        QStringList parts;
        for (const QString &column : columns)
            if (cliente && !cliente->text(column).trimmed().isEmpty()) parts << cliente->text(column);
        relatorio.set(QStringLiteral("Cliente_") + name, parts.join(" - "));
    };
    for (const char *column : {"CNPJ", "RAZAOSOCIAL", "NOMEFANTASIA", "TELEFONE1", "OBS_TRANSPORTE"})
        fill(column, {column});
    fill("Endereco", {"ENDERECO_ENTREGA_LOGRADOURO", "ENDERECO_ENTREGA_NUMERO", "ENDERECO_ENTREGA_BAIRRO"});
    fill("Cidade", {"ENDERECO_ENTREGA_CIDADE", "ENDERECO_ENTREGA_UF"});
    relatorio.show("cliente", cliente).show("observacoes", cliente);
}

void RelatTabelas::Visualiza(const QString &titulo) { VisualizarRelatorio(relatorio, false, titulo, {}); }
