// Where a bill's goods are fetched and left.
#include "conhecimentos.h"
#include "ctrc/bill/TransporteDaNota.h"

namespace {

const QHash<QString, QString> codigos{
    {"CAMPINAS", "3509502"},  {"SÃO PAULO", "3550308"}, {"SANTOS", "3548500"},    {"JUNDIAÍ", "3525904"},
    {"CURITIBA", "4106902"},  {"LONDRINA", "4113700"},  {"PARANAGUÁ", "4118204"}, {"MARINGÁ", "4115200"},
    {"RIO DE JANEIRO", "3304557"}, {"BELO HORIZONTE", "3106200"}, {"JOINVILLE", "4209102"},
    {"FORA DO PAÍS", "9999999"}};

struct Caso
{
    const char *quando;
    const char *rota;
    const char *remetente, *destinatario; // where they live; ELE: he sends to himself
    const char *vai;
    struct
    {
        const char *expedidor = nullptr, *recebedor = nullptr;
        const char *tomador = "REMETENTE", *servico = "NORMAL";
        const char *retirada = nullptr, *entrega = nullptr; // that an NF-e names
        bool volta = false;                                 // with the nota that took the goods away
    } com{};
};

constexpr const char *ELE = nullptr;

// Branch 1, in Campinas, serves São Paulo, Santos, Rio de Janeiro and Belo Horizonte; branch 2, in Curitiba, Londrina,
// Paranaguá and Joinville.
constexpr Caso casos[] = {
    {"each in the town of his branch", "CAMPINAS - CURITIBA", "CAMPINAS", "CURITIBA", "CAMPINAS - CURITIBA"},
    {"each in a town that his branch serves", "CAMPINAS - CURITIBA", "SÃO PAULO", "LONDRINA", "SÃO PAULO - LONDRINA"},
    {"nobody serves them", "CAMPINAS - CURITIBA", "JUNDIAÍ", "MARINGÁ", "CAMPINAS - CURITIBA"},
    {"the other branch would have fetched them", "CAMPINAS - LONDRINA", "CURITIBA", "LONDRINA", "CAMPINAS - LONDRINA"},

    {"loaded at the yard that he has in another state", "RIO DE JANEIRO - CURITIBA", "CAMPINAS", "CURITIBA",
     "RIO DE JANEIRO - CURITIBA"},
    {"or unloaded there", "CAMPINAS - RIO DE JANEIRO", "CAMPINAS", "SÃO PAULO", "CAMPINAS - RIO DE JANEIRO"},
    {"one route brings goods from several states", "RIO DE JANEIRO - CAMPINAS", "BELO HORIZONTE", "CAMPINAS",
     "BELO HORIZONTE - CAMPINAS"},
    {"and leads to several", "CAMPINAS - RIO DE JANEIRO", "CAMPINAS", "BELO HORIZONTE",
     "CAMPINAS - BELO HORIZONTE"},
    {"the branch there is on this side of the border", "CAMPINAS - JOINVILLE", "CAMPINAS", "LONDRINA",
     "CAMPINAS - LONDRINA"},
    {"fetched beyond the border, for the branch's own route", "CAMPINAS - CURITIBA", "RIO DE JANEIRO", "CURITIBA",
     "RIO DE JANEIRO - CURITIBA"},
    {"also where that begins in the next town", "SÃO PAULO - CURITIBA", "RIO DE JANEIRO", "CURITIBA",
     "RIO DE JANEIRO - CURITIBA"},

    {"somebody takes them in", "CAMPINAS - CURITIBA", "CAMPINAS", "CURITIBA", "CAMPINAS - LONDRINA",
     {.recebedor = "LONDRINA"}},
    {"he only pays", "CAMPINAS - CURITIBA", "CAMPINAS", "CURITIBA", "CAMPINAS - CURITIBA",
     {.recebedor = "LONDRINA", .tomador = "RECEBEDOR"}},
    {"a terminal hands them over", "CAMPINAS - CURITIBA", "CAMPINAS", "CURITIBA", "SANTOS - CURITIBA",
     {.expedidor = "SANTOS"}},
    {"from another carrier", "CAMPINAS - CURITIBA", "SÃO PAULO", "LONDRINA", "CAMPINAS - LONDRINA",
     {.servico = "Redespacho"}},
    {"and to the next one", "CAMPINAS - CURITIBA", "SÃO PAULO", "LONDRINA", "CAMPINAS - CURITIBA",
     {.recebedor = "LONDRINA", .servico = "Redespacho Intermediário"}},
    {"for another carrier, all the way", "CAMPINAS - CURITIBA", "SÃO PAULO", "LONDRINA", "SÃO PAULO - LONDRINA",
     {.servico = "Subcontratação"}},
    {"sold abroad", "CAMPINAS - SANTOS", "CAMPINAS", "FORA DO PAÍS", "CAMPINAS - SANTOS"},
    {"bought abroad", "SANTOS - CAMPINAS", "FORA DO PAÍS", "CAMPINAS", "SANTOS - CAMPINAS"},

    {"an importer's container", "SANTOS - CAMPINAS", "CAMPINAS", ELE, "SANTOS - CAMPINAS"},
    {"an exporter's", "CAMPINAS - SANTOS", "CAMPINAS", ELE, "CAMPINAS - SANTOS"},
    {"an importer's who lives beside the branch", "PARANAGUÁ - CAMPINAS", "SÃO PAULO", ELE, "PARANAGUÁ - SÃO PAULO"},
    {"an exporter's who does", "CAMPINAS - PARANAGUÁ", "SÃO PAULO", ELE, "SÃO PAULO - PARANAGUÁ"},
    {"somebody takes it in for him", "SANTOS - CAMPINAS", "SÃO PAULO", ELE, "SANTOS - CAMPINAS",
     {.recebedor = "CAMPINAS"}},
    {"from one port's terminal to the other's", "SANTOS - PARANAGUÁ", "CAMPINAS", ELE, "SANTOS - PARANAGUÁ",
     {.expedidor = "SANTOS", .recebedor = "PARANAGUÁ"}},
    {"his furniture goes where he works now", "CAMPINAS - CURITIBA", "SÃO PAULO", ELE, "SÃO PAULO - CURITIBA"},
    {"his car is towed from one town to the other", "CAMPINAS - SANTOS", "SÃO PAULO", ELE, "CAMPINAS - SANTOS"},
    {"and he lives in neither state", "CAMPINAS - SANTOS", "CURITIBA", ELE, "CAMPINAS - SANTOS"},

    {"to a fair", "CAMPINAS - SÃO PAULO", "CAMPINAS", ELE, "CAMPINAS - SÃO PAULO", {.entrega = "SÃO PAULO"}},
    {"and home again", "SÃO PAULO - CAMPINAS", "CAMPINAS", ELE, "SÃO PAULO - CAMPINAS", {.entrega = "SÃO PAULO"}},
    {"from his warehouse to his clinic in the same town", "CAMPINAS - CURITIBA", "CAMPINAS", ELE,
     "CAMPINAS - CAMPINAS", {.entrega = "CAMPINAS"}},
    {"a rented machine to its building site", "CAMPINAS - CURITIBA", "CAMPINAS", "CURITIBA", "CAMPINAS - LONDRINA",
     {.entrega = "LONDRINA"}},
    {"and back", "CURITIBA - CAMPINAS", "CAMPINAS", "CURITIBA", "LONDRINA - CAMPINAS",
     {.entrega = "LONDRINA", .volta = true}},
    {"sold by a trader, from the mill to his customer's customer", "CAMPINAS - CURITIBA", "CAMPINAS", "CURITIBA",
     "SANTOS - LONDRINA", {.retirada = "SANTOS", .entrega = "LONDRINA"}},
};

struct Locais : Conhecimentos
{
    Locais()
    {
        banco.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE, COD_FILIAL) "
                      "values (5, 'SSZ', 'SANTOS', 35, '3548500', 1)");
        banco.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE, COD_FILIAL) "
                      "values (6, 'PNG', 'PARANAGUÁ', 41, '4118204', 2)");
        banco.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE, COD_FILIAL) "
                      "values (7, 'RIO', 'RIO DE JANEIRO', 33, '3304557', 1)");
        banco.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE, COD_FILIAL) "
                      "values (8, 'BHZ', 'BELO HORIZONTE', 31, '3106200', 1)");
        banco.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_IBGE_CIDADE, COD_FILIAL) "
                      "values (9, 'JOI', 'JOINVILLE', 42, '4209102', 2)");
        banco.execute("insert into ROTA (COD_ROTA, COD_ORIGEM, COD_DESTINO, COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, "
                      "COD_FILIAL, DESCRICAO) select O.COD_DESTINO * 10 + D.COD_DESTINO, O.COD_DESTINO, D.COD_DESTINO, "
                      "1, D.COD_FILIAL, 1, O.CIDADE || ' - ' || D.CIDADE from DESTINO O cross join DESTINO D");
    }
    void mora(const QString &cnpj, const char *cidade)
    {
        const QString codigo = codigos.value(cidade);
        banco.execute("update CLIENTE set ENDERECO_ENTREGA_CIDADE = :cidade, ENDERECO_ENTREGA_CIDADE_IBGE = :codigo, "
                      "ENDERECO_ENTREGA_COD_UF = :uf, TIPO_CADASTRO = iif(:codigo = '9999999', 'E', 'J') "
                      "where CNPJ = :cnpj",
                      {{"cidade", cidade}, {"codigo", codigo}, {"uf", codigo.left(2)}, {"cnpj", cnpj}});
    }
    QString percurso(const Caso &caso)
    {
        const char *dele = caso.destinatario ? cnpjValeVerde : cnpjAlvorada;
        mora(cnpjAlvorada, caso.remetente);
        if (caso.destinatario) mora(cnpjValeVerde, caso.destinatario);
        if (caso.com.recebedor) mora(cnpjBoaSerra, caso.com.recebedor);
        if (caso.com.expedidor)
            banco.execute("update TRANSPORTADORES set ENDERECO_CIDADE_IBGE = :codigo where CNPJ = :cnpj",
                          {{"codigo", codigos[caso.com.expedidor]}, {"cnpj", cnpjRioManso}});
        TfrmCadCTRC tela;
        tela.BtInserir.click();
        disse.clear();
        if (caso.com.retirada || caso.com.entrega) {
            NotaDeTeste nota = notaConhecida();
            nota.numero = ++m_notas;
            nota.emitente.cMun = codigos[caso.remetente];
            if (caso.destinatario) nota.destinatario.cMun = codigos[caso.destinatario];
            else nota.destinatario = nota.emitente;
            nota.retirada = codigos.value(caso.com.retirada);
            nota.entrega = codigos.value(caso.com.entrega);
            nota.gravar("NFe\\IMPORTADAS\\");
            EXPECT_TRUE(tela.ImportaDadosNFe(nota.chave()));
            EXPECT_EQ(disse.texts(), QStringList()) << caso.quando;
        }
        disse.answer(No).answer(No).answer(No).answer(No); // sender and recipient may be one
        digitaParte(tela.edtCnpjOrigem, caso.com.volta ? dele : cnpjAlvorada);
        digitaParte(tela.edtCnpjDestino, caso.com.volta ? cnpjAlvorada : dele);
        if (caso.com.expedidor) digitaParte(tela.edtCnpjRedespacho, cnpjRioManso);
        if (caso.com.recebedor) digitaParte(tela.edtCnpjConsignatario, cnpjBoaSerra);
        const QString rota = valor("select max(COD_ROTA) from ROTA where DESCRICAO = '" + QString(caso.rota) + "'");
        digita(tela, {{"TIPO_SERVICO", caso.com.servico}, {"TOMADOR_SERVICO", caso.com.tomador}, {"COD_ROTA", rota}});
        const QString vai = tela.edtCidadeColeta.text() + " - " + tela.edtCidadeEntrega.text();
        disse.clear();
        disse.answer(Yes);
        tela.BtCancelar.click();
        return vai;
    }

private:
    int m_notas = 0;
};

TEST_F(Locais, GoodsAreFetchedAndLeftWhereWhoHasThemIsOrElseWhereTheRouteGoes)
{
    for (const Caso &caso : casos) EXPECT_EQ(percurso(caso).toStdString(), caso.vai) << caso.quando;
}

// Their address differs in his notas, too, as that of a company's clinic does. But it is in another town.
TEST_F(Locais, CattleGoesFromOneFarmToTheOther)
{
    NotaDeTeste nota; // from Campinas to Belo Horizonte
    nota.emitente.CNPJCPF = nota.destinatario.CNPJCPF = "11144477735";
    nota.gravar("NFe\\IMPORTADAS\\");
    TDMCTE DMCTE;
    ASSERT_TRUE(DMCTE.ImportarNFeXML(nota.chave()));
    mora(cnpjAlvorada, "CAMPINAS");
    banco.execute("update CLIENTE set CNPJ = '11144477735', INSCRICAO = '110042490114' where CNPJ = :cnpj",
                  {{"cnpj", cnpjAlvorada}});
    Query fazenda(banco.connection);
    fazenda.select("select * from CLIENTE where CNPJ = '11144477735'").open();
    EXPECT_EQ(TransporteDaNota::de(DMCTE.NFe.NotasFiscais[0].NFe).cidadeNomeada(fazenda, false), "");
}

} // namespace
