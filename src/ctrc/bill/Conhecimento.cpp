#include "ctrc/bill/Conhecimento.h"

#include "app/DataModulo.h"
#include "app/Listas.h"
#include "pricing/Frete.h"

CargaDoFrete CargaDasNotas(DataSet &notas)
{
    CargaDoFrete carga;
    for (int linha = 0, linhas = notas.countRows(); linha < linhas; ++linha) {
        const auto quanto = [&](const QString &coluna) { return notas.valueAt(linha, coluna).value<Money>(); };
        carga.valor += quanto("VALOR");
        carga.peso += quanto("PESO");
        carga.volumes += quanto("VOLUMES");
    }
    return carga;
}

Query &Listas::ClientesDoCTRC(Query &lista)
{
    return Abre(
        lista
            .select("SELECT CLIENTE.*, CLIENTE.ENDERECO_ENTREGA_UF AS UF, "
                    "trim(coalesce(ENDERECO_ENTREGA_LOGRADOURO, '') || coalesce(' ' || ENDERECO_ENTREGA_NUMERO, '') "
                    "|| coalesce(' ' || ENDERECO_ENTREGA_COMPLEMENTO, '')) AS ENDERECO, "
                    "(select S.PERMITE_CTRC from STATUS_CLIENTE S where S.COD_STATUS = CLIENTE.COD_STATUS) "
                    "AS PERMITE_CTRC, "
                    "(select S.DESCRICAO from STATUS_CLIENTE S where S.COD_STATUS = CLIENTE.COD_STATUS) "
                    "AS DESCRICAOSTATUS, "
                    "(select R.DESCRICAO from REGIME_TRIBUTACAO R "
                    "where R.CODIGO_REGIME_TRIBUTACAO = CLIENTE.CODIGO_REGIME_TRIBUTACAO) AS REGIME FROM CLIENTE")
            .key("COD_CLIENTE")
            .orderedBy("RAZAOSOCIAL", "Razão Social")
            .orderedBy("NOMEFANTASIA", "Nome Fantasia")
            .orderedBy("CNPJ", "CNPJ/CPF")
            .orderedBy("ENDERECO_ENTREGA_CIDADE", "Cidade")
            .orderedBy("INSCRICAO", "Inscrição") // all that tells a farmer's farms in one town apart
            .orderedBy("TELEFONE1", "Fone"));
}

Query &Listas::TransportadoresDoCTRC(Query &lista)
{
    return Abre(lista
                    .select("SELECT TRANSPORTADORES.*, (select U.DESCRICAO from UF U "
                            "where U.COD_UF = TRANSPORTADORES.COD_UF) AS UF FROM TRANSPORTADORES")
                    .key("COD_TRANSPORTADOR")
                    .key("COD_FILIAL")
                    .orderedBy("RAZAO_SOCIAL", "Razão Social")
                    .orderedBy("NOME_FANTASIA", "Nome Fantasia")
                    .orderedBy("CNPJ", "CNPJ/CPF")
                    .orderedBy("ENDERECO_CIDADE", "Cidade"));
}

Query &Listas::RotasDoCTRC(Query &lista)
{
    lista.setProperty("menu", "Cadastro, Transporte, Rotas");
    return Abre(lista
                    .select("SELECT ROTA.*, UA.DESCRICAO AS ORIGEM_UF, UB.DESCRICAO AS DESTINO_UF FROM ROTA "
                            "JOIN FILIAL O ON O.COD_FILIAL = ROTA.COD_FILIAL_ORIGEM "
                            "JOIN FILIAL D ON D.COD_FILIAL = ROTA.COD_FILIAL_DESTINO "
                            "LEFT JOIN DESTINO A ON A.COD_DESTINO = ROTA.COD_ORIGEM "
                            "LEFT JOIN DESTINO B ON B.COD_DESTINO = ROTA.COD_DESTINO "
                            "LEFT JOIN UF UA ON UA.COD_UF = A.COD_UF LEFT JOIN UF UB ON UB.COD_UF = B.COD_UF")
                    .where("ROTA.COD_FILIAL_ORIGEM = :filial and O.STATUS = 'T' and D.STATUS = 'T'",
                           {{"filial", Dados->qrFilial.value("COD_FILIAL")}})
                    .key("COD_ROTA")
                    .orderedBy({"DESCRICAO", "ROTA.DESCRICAO", "ROTA.DESCRICAO DESC", "Rota"})
                    .orderedBy("COD_ROTA", "Código")
                    .orderedBy({"DESTINO_UF", "UB.DESCRICAO", "UB.DESCRICAO DESC", "Destino"}));
}

// Those that the authority takes for a transport.
Query &Listas::CfopsDoCTRC(Query &lista)
{
    return Cfops(lista.where("COD_CFOP between 5351 and 5360 or COD_CFOP between 6351 and 6360 "
                             "or COD_CFOP in (5206, 5932, 6206, 6932, 7206, 7358)"));
}
