#include "finance/Listas.h"

Query &Listas::Bancos(Query &lista)
{
    lista.setProperty("menu", "Cadastro, Faturamento, Bancos");
    return Cadastro(lista, "BANCO", "COD_BANCO");
}

Query &Listas::ContasBancarias(Query &lista)
{
    lista.setProperty("menu", "Cadastro, Financeiro, Conta Bancária");
    return Abre(lista
                    .select("SELECT CONTA_BANCARIA.*, B.DESCRICAO AS NOME_BANCO, "
                            "CONTA_BANCARIA.DESCRICAO || ' - ' || COD_CONTA_BANCARIA AS DESCRITIVA, "
                            "coalesce(AGENCIA || ' - ', '') || COD_CONTA || coalesce(' - ' || B.DESCRICAO, '') "
                            "AS BANCO_DESCRICAO "
                            "FROM CONTA_BANCARIA LEFT JOIN BANCO B ON B.COD_BANCO = CONTA_BANCARIA.COD_BANCO")
                    .key("COD_CONTA_BANCARIA")
                    .orderedBy({"DESCRICAO", "CONTA_BANCARIA.DESCRICAO", "CONTA_BANCARIA.DESCRICAO DESC", "Descrição"})
                    .orderedBy({"NOME_BANCO", "B.DESCRICAO", "B.DESCRICAO DESC", "Banco"})
                    .orderedBy("AGENCIA", "Agência")
                    .orderedBy("CONTA", "Conta"));
}

Query &Listas::Convenios(Query &lista, const QString &quais)
{
    lista.setProperty("menu", "Cadastro, Faturamento, Convênios");
    return Abre(
        lista
            .select("SELECT CONVENIO_COBRANCA.*, BANCO.DESCRICAO AS BANCO, "
                    "trim(decode(TIPO_CARTEIRA, 'D', 'Carteira Descontada', 'S', 'Carteira Simples', "
                    "'Outro')) AS NOME_CARTEIRA, trim(iif(STATUS = 'T', 'Ativo', 'Inativo')) AS SITUACAO "
                    "FROM CONVENIO_COBRANCA "
                    "LEFT JOIN BANCO ON BANCO.COD_BANCO = CONVENIO_COBRANCA.COD_BANCO")
            .where(quais)
            .key("COD_CONVENIO")
            .orderedBy({"DESCRICAO", "CONVENIO_COBRANCA.DESCRICAO", "CONVENIO_COBRANCA.DESCRICAO DESC", "Descrição"})
            .orderedBy({"BANCO", "BANCO.DESCRICAO", "BANCO.DESCRICAO DESC", "Banco"})
            .orderedBy("NOME_CARTEIRA", "Carteira")
            .orderedBy("CONTA", "Conta")
            .orderedBy("SITUACAO", "Situação"));
}

Query &Listas::PlanoDeContas(Query &lista, QChar tipo)
{
    lista.setProperty("menu", "Cadastro, Financeiro, Plano de Contas");
    lista.select("SELECT * FROM PLANO_DE_CONTAS")
        .key("COD_PLANO_CONTA")
        .orderedBy("DESCRICAO", "Descrição")
        .orderedBy("CODIGO_DESCRITIVO", "Nível")
        .orderedBy("COD_PLANO_CONTA", "Código");
    if (!tipo.isNull()) lista.where("ENTRADA_SAIDA = :tipo", {{"tipo", QString(tipo)}});
    return Abre(lista);
}

Query &Listas::CentrosDeCusto(Query &lista)
{
    return Abre(lista
                    .select("SELECT CENTRO_CUSTO.*, G.DESCRICAO AS GRUPO FROM CENTRO_CUSTO "
                            "LEFT JOIN GRUPO_CUSTO G ON G.COD_GRUPO_CUSTO = CENTRO_CUSTO.COD_GRUPO_CUSTO")
                    .key("COD_CENTRO_CUSTO")
                    .orderedBy({"DESCRICAO", "CENTRO_CUSTO.DESCRICAO", "CENTRO_CUSTO.DESCRICAO DESC", "Descrição"})
                    .orderedBy({"GRUPO", "G.DESCRICAO", "G.DESCRICAO DESC", "Grupo"})
                    .orderedBy("COD_CENTRO_CUSTO", "Código"));
}

Query &Listas::GruposDeContas(Query &lista)
{
    return Cadastro(lista, "CONTAS_FINANCEIRO_GRUPO", "COD_CONTAS_FINANCEIRO_GRUPO");
}

Query &Listas::TiposDeDocumento(Query &lista)
{
    return Abre(lista
                    .select("SELECT TIPO_DE_DOCUMENTOS.*, coalesce(ABREVIATURA, DESCRICAO) AS SIGLA "
                            "FROM TIPO_DE_DOCUMENTOS")
                    .key("COD_TIPO_DOCUMENTO")
                    .orderedBy("DESCRICAO", "Descrição")
                    .orderedBy("ABREVIATURA", "Abreviatura")
                    .orderedBy("COD_TIPO_DOCUMENTO", "Código"));
}

Query &Listas::TiposDeCobranca(Query &lista)
{
    return Cadastro(lista, "TIPO_COBRANCA_FATURAMENTO", "COD_TIPO_COBRANCA_FATURAMENTO");
}

Query &Listas::LocaisDePagamento(Query &lista) { return Cadastro(lista, "LOCAL_PAGAMENTO", "COD_LOCAL_PAGAMENTO"); }

Query &Listas::FormasDePagamento(Query &lista)
{
    return Abre(lista.select("SELECT * FROM FORMA_PAGAMENTO")
                    .key("COD_FORMA_PAGAMENTO")
                    .orderedBy("DESCRICAO", "Descrição")
                    .orderedBy("COD_FORMA_PAGAMENTO", "Código"));
}
