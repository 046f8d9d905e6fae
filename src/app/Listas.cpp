#include "app/Listas.h"

Query &Listas::Abre(Query &lista)
{
    lista.setOrderingItem(1);
    lista.open();
    lista.moveBeforeFirst();
    return lista;
}

Query &Listas::Estados(Query &lista)
{
    return Abre(lista.select("SELECT * FROM UF").key("COD_UF").orderedBy("DESCRICAO", "UF"));
}

Query &Listas::Filiais(Query &lista)
{
    return Abre(lista
                    .select("SELECT FILIAL.COD_FILIAL, FILIAL.APELIDO, FILIAL.CIDADE, UF.DESCRICAO AS UF "
                            "FROM FILIAL LEFT JOIN UF ON UF.COD_UF = FILIAL.COD_UF")
                    .key("COD_FILIAL")
                    .orderedBy("APELIDO", "Filial")
                    .orderedBy("CIDADE", "Cidade")
                    .orderedBy("COD_FILIAL", "Código"));
}

Query &Listas::Destinos(Query &lista)
{
    return Abre(lista
                    .select("SELECT DESTINO.COD_DESTINO, DESTINO.APELIDO, DESTINO.CIDADE, UF.DESCRICAO AS UF "
                            "FROM DESTINO LEFT JOIN UF ON UF.COD_UF = DESTINO.COD_UF")
                    .key("COD_DESTINO")
                    .orderedBy("APELIDO", "Apelido")
                    .orderedBy("CIDADE", "Cidade")
                    .orderedBy({"UF", "UF.DESCRICAO", "UF.DESCRICAO DESC", "UF"}));
}

Query &Listas::Rotas(Query &lista)
{
    lista.setProperty("menu", "Cadastro, Transporte, Rotas");
    return Abre(lista
                    .select("SELECT ROTA.*, UO.DESCRICAO AS ORIGEM, UD.DESCRICAO AS DESTINO "
                            "FROM ROTA "
                            "LEFT JOIN DESTINO O ON O.COD_DESTINO = ROTA.COD_ORIGEM "
                            "LEFT JOIN UF UO ON UO.COD_UF = O.COD_UF "
                            "LEFT JOIN DESTINO D ON D.COD_DESTINO = ROTA.COD_DESTINO "
                            "LEFT JOIN UF UD ON UD.COD_UF = D.COD_UF")
                    .key("COD_ROTA")
                    .orderedBy("DESCRICAO", "Rota")
                    .orderedBy("COD_ROTA", "Código")
                    .orderedBy({"ORIGEM", "UO.DESCRICAO", "UO.DESCRICAO DESC", "Origem"})
                    .orderedBy({"DESTINO", "UD.DESCRICAO", "UD.DESCRICAO DESC", "Destino"}));
}

Query &Listas::Tabelas(Query &lista)
{
    lista.setProperty("menu", "Cadastro, Transporte, Tabelas");
    return Abre(lista.select("SELECT COD_TABELA, DESCRICAO, ICMS_NA_COMPOSICAO FROM TABELA")
                    .key("COD_TABELA")
                    .orderedBy("DESCRICAO", "Tabela")
                    .orderedBy("COD_TABELA", "Código"));
}

Query &Listas::ItensFrete(Query &lista)
{
    return Abre(lista.select("SELECT COD_ITEM_CTRC, DESCRICAO FROM ITENS_CTRC")
                    .key("COD_ITEM_CTRC")
                    .orderedBy("DESCRICAO", "Item")
                    .orderedBy("COD_ITEM_CTRC", "Código"));
}

Query &Listas::TiposMercadoria(Query &lista)
{
    lista.setProperty("menu", "Cadastro, Transporte, Mercadorias, Tipo Mercadoria");
    return Abre(lista.select("SELECT COD_TIPO_MERCADORIA, DESCRICAO, ABREVIATURA FROM TIPO_MERCADORIA")
                    .key("COD_TIPO_MERCADORIA")
                    .orderedBy("DESCRICAO", "Tipo de mercadoria")
                    .orderedBy("ABREVIATURA", "Abreviatura")
                    .orderedBy("COD_TIPO_MERCADORIA", "Código"));
}

Query &Listas::Cfops(Query &lista)
{
    return Abre(lista.select("SELECT CFOP.*, COD_CFOP || ' - ' || coalesce(DESCRICAO, '') AS NOME FROM CFOP")
                    .key("COD_CFOP")
                    .orderedBy("COD_CFOP", "CFOP")
                    .orderedBy("DESCRICAO", "Descrição"));
}

Query &Listas::Regimes(Query &lista)
{
    return Abre(lista.select("SELECT CODIGO_REGIME_TRIBUTACAO, DESCRICAO FROM REGIME_TRIBUTACAO")
                    .key("CODIGO_REGIME_TRIBUTACAO")
                    .orderedBy("DESCRICAO", "Regime"));
}

Query &Listas::Clientes(Query &lista)
{
    return Abre(lista.select("SELECT * FROM CLIENTE")
                    .key("COD_CLIENTE")
                    .orderedBy("RAZAOSOCIAL", "Razão Social")
                    .orderedBy("NOMEFANTASIA", "Nome Fantasia")
                    .orderedBy("CNPJ", "CNPJ/CPF")
                    .orderedBy("ENDERECO_ENTREGA_CIDADE", "Cidade")
                    .orderedBy("ENDERECO_ENTREGA_UF", "UF")
                    .orderedBy("INSCRICAO", "Inscrição")
                    .orderedBy("TELEFONE1", "Fone"));
}

Query &Listas::Fornecedores(Query &lista)
{
    return Abre(lista.select("SELECT * FROM FORNECEDOR")
                    .key("CNPJ")
                    .orderedBy("RAZAO_SOCIAL", "Razão Social")
                    .orderedBy("NOME_FANTASIA", "Nome Fantasia")
                    .orderedBy("CNPJ", "CNPJ/CPF")
                    .orderedBy("ENDERECO_CIDADE", "Cidade"));
}

Query &Listas::Usuarios(Query &lista)
{
    return Abre(lista.select("SELECT COD_USUARIO, NOME FROM USUARIO WHERE UCTYPEREC <> 'P'")
                    .key("COD_USUARIO")
                    .orderedBy("NOME", "Nome")
                    .orderedBy("COD_USUARIO", "Código"));
}

Query &Listas::Motoristas(Query &lista)
{
    lista.setProperty("menu", "Cadastro, Transporte, Motoristas");
    return Abre(lista.select("SELECT * FROM MOTORISTA")
                    .key("CPF")
                    .orderedBy("NOME", "Nome")
                    .orderedBy("CPF", "CPF")
                    .orderedBy("CNH", "Habilitação"));
}

Query &Listas::Veiculos(Query &lista)
{
    lista.setProperty("menu", "Cadastro, Transporte, Veículos");
    return Abre(lista
                    .select("SELECT VEICULO.*, T.DESCRICAO AS TIPO, C.DESCRICAO AS CATEGORIA, "
                            "P.NOME AS PROPRIETARIO FROM VEICULO "
                            "LEFT JOIN TIPO_VEICULO T ON T.CODIGO = VEICULO.COD_TIPO_VEICULO "
                            "LEFT JOIN CATEGORIA_VEICULO C ON C.CODIGO = VEICULO.COD_CATEGORIA_VEICULO "
                            "LEFT JOIN PROPRIETARIO_VEICULO P ON P.CPF = VEICULO.CPF_PROPRIETARIO")
                    .key("PLACA")
                    .orderedBy("PLACA", "Placa")
                    .orderedBy("MODELO", "Modelo")
                    .orderedBy("CAPACIDADE", "Capacidade")
                    .orderedBy({"PROPRIETARIO", "P.NOME", "P.NOME DESC", "Proprietário"}));
}

Query &Listas::Setores(Query &lista) { return Cadastro(lista, "SETOR", "COD_SETOR"); }

Query &Listas::TiposDeAtendimento(Query &lista) { return Cadastro(lista, "TIPO_ATENDIMENTO", "COD_TIPO_ATENDIMENTO"); }

Query &Listas::EspeciesDeMercadoria(Query &lista)
{
    lista.setProperty("menu", "Cadastro, Transporte, Mercadorias, Embalagem");
    return Cadastro(lista, "ESPECIE_MERCADORIA", "COD_ESPECIE_MERCADORIA");
}

Query &Listas::GruposDeFaturamento(Query &lista)
{
    return Cadastro(lista, "GRUPO_FATURAMENTO", "COD_GRUPO_FATURAMENTO");
}

Query &Listas::Vendedores(Query &lista) { return Cadastro(lista, "VENDEDOR", "CPF_VENDEDOR", "NOME"); }

Query &Listas::Cadastro(Query &lista, const QString &tabela, const QString &chave, const QString &descricao)
{
    return Abre(lista.select(QStringLiteral("SELECT %1, %2 FROM %3").arg(chave, descricao, tabela))
                    .key(chave)
                    .orderedBy(descricao, "Descrição")
                    .orderedBy(chave, "Código"));
}
