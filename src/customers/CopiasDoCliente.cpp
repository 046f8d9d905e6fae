#include "customers/CopiasDoCliente.h"

#include "app/Contador.h"
#include "app/DataModulo.h"

namespace {

ColunasCopiadas comEndereco(const QString &prefixo, ColunasCopiadas colunas = {})
{
    for (const QString parte : {"LOGRADOURO", "NUMERO", "COMPLEMENTO", "BAIRRO", "CIDADE", "CIDADE_IBGE", "CEP"})
        colunas << std::pair(prefixo + parte, "ENDERECO_ENTREGA_" + parte);
    return colunas;
}

const QString sigla = QStringLiteral(" = (select DESCRICAO from UF where COD_UF = :UF)");

const struct
{
    QString tabela, numero, quais, uf;
    ColunasCopiadas colunas;
} copias[] = {
    {"COLETAS", "COD_COLETA", "COD_CLIENTE = :COD_CLIENTE and DATA >= :hoje", "ENDERECO_ENTREGA_UF" + sigla,
     comEndereco("ENDERECO_ENTREGA_")},
    {"MINUTAS_DESPACHO", "COD_MINUTA_DESPACHO", "COD_REMETENTE = :COD_CLIENTE and DATA_IMPRESSAO is null",
     "REMETENTE_UF" + sigla, CopiadasNaMinuta("REMETENTE")},
    {"MINUTAS_DESPACHO", "COD_MINUTA_DESPACHO", "COD_DESTINATARIO = :COD_CLIENTE and DATA_IMPRESSAO is null",
     "DESTINATARIO_UF" + sigla, CopiadasNaMinuta("DESTINATARIO")},
    {"TRANSPORTADORES", "COD_TRANSPORTADOR", "CNPJ = :CNPJ", "COD_UF = :UF",
     comEndereco("ENDERECO_", {{"RAZAO_SOCIAL", "RAZAOSOCIAL"}, {"INSCRICAO", "INSCRICAO"}})}};

} // namespace

ColunasCopiadas CopiadasNaMinuta(const QString &lado)
{
    return {{lado + "_NOME", "RAZAOSOCIAL"},
            {lado + "_INSCR_ESTADUAL", "INSCRICAO"},
            {lado + "_ENDERECO", "ENDERECO_ENTREGA_LOGRADOURO"},
            {lado + "_NUMERO", "ENDERECO_ENTREGA_NUMERO"},
            {lado + "_COMPLEMENTO", "ENDERECO_ENTREGA_COMPLEMENTO"},
            {lado + "_BAIRRO", "ENDERECO_ENTREGA_BAIRRO"},
            {lado + "_MUNICIPIO", "ENDERECO_ENTREGA_CIDADE"},
            {lado + "_CEP", "ENDERECO_ENTREGA_CEP"}};
}

void CorrigeCopias(const Query &cliente)
{
    if (cliente.state() != DataState::Edit) return;
    for (const auto &[tabela, numero, quais, uf, colunas] : copias) {
        QVariantMap antes{{"COD_CLIENTE", cliente.value("COD_CLIENTE")}, {"CNPJ", cliente.value("CNPJ")},
                          {"hoje", Clock::today()}},
            agora{{"UF", cliente.value("ENDERECO_ENTREGA_COD_UF")}};
        QStringList iguais{quais}, novas{uf};
        bool mudou = false;
        for (const auto &[dela, dele] : colunas) {
            const QString era = cliente.oldValue(dele).toString().trimmed();
            antes[dele] = era.isEmpty() ? QVariant() : era;
            agora[dele] = cliente.value(dele);
            iguais << "nullif(trim(" + dela + "), '') is not distinct from :" + dele;
            novas << dela + " = :" + dele;
            mudou |= era != cliente.string(dele).trimmed();
        }
        if (!mudou) continue;
        for (const DataRow &copia : Dados->IB_Frelvano.rows("select " + numero + " as NUMERO, COD_FILIAL from " + tabela
                                                                + " where " + iguais.join(" and "), antes)) {
            agora.insert(copia);
            SeLivre([&] { // a colleague who is at it sees what it has
                Dados->script.execute("update " + tabela + " set " + novas.join(", ") + " where " + numero
                                      + " = :NUMERO and COD_FILIAL = :COD_FILIAL", agora);
            });
        }
    }
}
