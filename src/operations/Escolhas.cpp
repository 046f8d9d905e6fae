#include "operations/Escolhas.h"

#include "app/DataModulo.h"
#include "app/Listas.h"

Query &RotasDaFilial(Query &lista, const QString &condicao)
{
    Listas::Rotas(lista).where(condicao, {{"codFilial", Dados->qrFilial.value("COD_FILIAL")}}).reopen();
    return lista;
}

Query &ClientesComSituacao(Query &lista)
{
    lista
        .select("SELECT CLIENTE.*, UF.DESCRICAO AS UF, S.PERMITE_COLETA, S.DESCRICAO AS DESCRICAOSTATUS FROM CLIENTE "
                "LEFT JOIN UF ON UF.COD_UF = CLIENTE.ENDERECO_ENTREGA_COD_UF "
                "LEFT JOIN STATUS_CLIENTE S ON S.COD_STATUS = CLIENTE.COD_STATUS")
        .key("COD_CLIENTE")
        .orderedBy("CNPJ", "CNPJ/CPF")
        .orderedBy("RAZAOSOCIAL", "Razão Social")
        .orderedBy("NOMEFANTASIA", "Nome Fantasia")
        .orderedBy("TELEFONE1", "Fone 1")
        .orderedBy("ENDERECO_ENTREGA_CIDADE", "Cidade")
        .orderedBy({"UF", "UF.DESCRICAO", "UF.DESCRICAO DESC", "UF"})
        .orderedBy("INSCRICAO", "Inscrição")
        .orderedBy("EMAIL", "E-mail")
        .setOrderingItem(2);
    return lista;
}
