#include "operations/dispatch/ParteDaMinuta.h"

#include "app/BuscaCep.h"
#include "app/Listas.h"
#include "app/forms/ModeloPesquisa.h"
#include "data/again.h"

ParteDaMinuta::ParteDaMinuta(TFrModeloCadastro &tela, Query &clientes, const QString &lado, const QString &titulo)
    : Page(&tela, lado), m_minuta(tela.TbPrincipal), m_clientes(clientes), m_lado(lado)
{
    edtCnpj.label("CNPJ/CPF").readOnly().onExit([this] { edtCnpjExit(); }).onSearch([this] { PesquisaCliente(); });
    connect(&m_minuta, &DataSet::stateChanged, &edtCnpj, [this] { edtCnpj.readOnly(!m_minuta.isEditing()); });
    btnPesquisa.whileEditing()
        .action({}, "pesquisar", [this] { PesquisaCliente(); })
        .hint("Pesquisa Clientes")
        .finds(edtCnpj)
        .setFocusPolicy(Qt::ClickFocus);
    BuscaCep(
        edtCep,
        {.rua = Coluna("ENDERECO"), .bairro = Coluna("BAIRRO"), .cidade = Coluna("MUNICIPIO"), .uf = Coluna("UF")});
    edtTabela.lists(Listas::Tabelas(qrTabela), "DESCRICAO").bind(Coluna("COD_TABELA"));

    of(m_minuta)
        .title(titulo)
        .columns(6)
        .row(together(edtCnpj.columns(5), btnPesquisa),
             edtInscricao.bind(Coluna("INSCR_ESTADUAL")).label("Inscrição").readOnly().columns(3),
             edtTabela.label("Tabela de Cálculo").readOnly().columns(4))
        .row(edtNome.bind(Coluna("NOME")).label("Razão Social").columns(9),
             edtFone.bind(Coluna("FONE")).label("Telefone").columns(3))
        .row(edtCep.bind(Coluna("CEP")).label("CEP").columns(3),
             edtEndereco.bind(Coluna("ENDERECO")).label("Endereço").columns(7),
             edtNumero.bind(Coluna("NUMERO")).label("Número").columns(2))
        .row(edtComplemento.bind(Coluna("COMPLEMENTO")).label("Complemento").columns(3),
             edtBairro.bind(Coluna("BAIRRO")).label("Bairro").columns(4),
             edtMunicipio.bind(Coluna("MUNICIPIO")).label("Município").columns(4),
             edtUF.bind(Coluna("UF")).label("UF").columns(1));
}

void ParteDaMinuta::CopiaCliente()
{
    m_clientes.refreshRow(); // he pays by the table that he has now, however long ago the note was begun
    Copia(m_clientes.values());
}

void ParteDaMinuta::Copia(const QVariantMap &cliente)
{
    constexpr std::pair<const char *, const char *> colunas[] = {{"CNPJ", "CNPJ"},
                                                                 {"NOME", "RAZAOSOCIAL"},
                                                                 {"INSCR_ESTADUAL", "INSCRICAO"},
                                                                 {"ENDERECO", "ENDERECO_ENTREGA_LOGRADOURO"},
                                                                 {"NUMERO", "ENDERECO_ENTREGA_NUMERO"},
                                                                 {"COMPLEMENTO", "ENDERECO_ENTREGA_COMPLEMENTO"},
                                                                 {"BAIRRO", "ENDERECO_ENTREGA_BAIRRO"},
                                                                 {"MUNICIPIO", "ENDERECO_ENTREGA_CIDADE"},
                                                                 {"UF", "UF"},
                                                                 {"CEP", "ENDERECO_ENTREGA_CEP"},
                                                                 {"COD_TABELA", "COD_TABELA"},
                                                                 {"FONE", "TELEFONE1"}};
    m_minuta.set("COD_" + m_lado, cliente["COD_CLIENTE"]);
    for (const auto &[dela, dele] : colunas) m_minuta.set(Coluna(dela), cliente[dele]);
    Mostra();
}

void ParteDaMinuta::edtCnpjExit()
{
    if (!m_minuta.isEditing()) return;
    if (edtCnpj.apagado()) return Copia({});
    if (!edtCnpj.digitado() || !edtCnpj.accepts()) return;
    const bool conhecido = locateNow(m_clientes, {{"CNPJ", edtCnpj.key()}});
    if (conhecido && PesquisaIguais(m_clientes, "CNPJ", "Pesquisa Clientes")) return CopiaCliente();
    Mostra(); // the note keeps the party that it had, and a save that was pressed waits
    if (conhecido) edtCnpj.focus();
    else edtCnpj.refuse("Cliente não cadastrado");
}

void ParteDaMinuta::PesquisaCliente()
{
    if (!m_minuta.isEditing()) return;
    Mostra(); // what was half typed is not to be judged
    if (!Pesquisa(m_clientes, "Pesquisa Clientes")) return;
    CopiaCliente();
    edtNome.focus();
}
