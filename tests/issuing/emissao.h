// The made-up carrier, ready to issue: MARIA in branch 1 with its certificate, and the tests' tax authority.
//
//     #include "../issuing/emissao.h"          and in CMakeLists.txt: LINKS sefaz
//
//     TEST_F(Emissao, Cancels)
//     {
//         novoCtrc(7, {{"CIF_FOB", "F"}});     // saved as the bill's window would leave it
//         transmite(7);
//         ...
//         EXPECT_EQ(doCtrc(7, "CANCELADO"), "T");
//     }
#pragma once

#include "../app/programa.h"
#include "base/clock.h"
#include "issuing/CartaDeCorrecao.h"
#include "issuing/DMCTE.h"
#include "sefaz/sefaz.h"

#include <QProcess>
#include <QRegularExpression>

class Emissao : public Programa
{
public:
    static constexpr auto alvorada = "9072000200014801", valeVerde = "9073000300017301", boaSerra = "9074000400010701",
                          marina = "9002003005301"; // customers; the last one is a person
    Sefaz sefaz;

    Emissao() : Programa(demonstracao())
    {
        banco.execute("update FILIAL set CERTIFICADO_DIGITAL = :serie", {{"serie", Sefaz::instalarCertificado()}});
        dados.qrFilial.reopen();
    }

    // From ALVORADA in Campinas to VALE VERDE in Curitiba, today: 250,00 with 12 % of ICMS, one invoice of 3 volumes.
    // `outras` are columns of CTRC that differ.
    void novoCtrc(int numero, const QVariantMap &outras = {})
    {
        QVariantMap ctrc{{"CODIGO", numero},
                         {"COD_FILIAL", 1},
                         {"SERIE_CTRC", "1"},
                         {"MODELO", 57},
                         {"TIPO_CTRC", "NORMAL"},
                         {"TIPO_SERVICO", "NORMAL"},
                         {"DATA_CADASTRO", Clock::today()},
                         {"DATA_EMISSAO", Clock::today()},
                         {"HORA_CADASTRO", QTime(0, 5)},
                         {"COD_USUARIO", 201},
                         {"CANCELADO", "F"},
                         {"COD_CLIENTE_ORIGEM", alvorada},
                         {"COD_CLIENTE_DESTINO", valeVerde},
                         {"CIF_FOB", "C"},
                         {"TOMADOR_SERVICO", "REMETENTE"},
                         {"COD_ROTA", 1},
                         {"COD_ESPECIE_MERCADORIA", 2},
                         {"CIDADE_COLETA", "CAMPINAS"},
                         {"COD_IBGE_CIDADE_COLETA", "3509502"},
                         {"UF_COLETA", "SP"},
                         {"CIDADE_ENTREGA", "CURITIBA"},
                         {"COD_IBGE_CIDADE_ENTREGA", "4106902"},
                         {"UF_ENTREGA", "PR"},
                         {"COD_TABELA", 1},
                         {"TIPO_CALCULO", "S"},
                         {"COD_CFOP", 6352},
                         {"VALOR_TOTAL", 250},
                         {"BASE_CALCULO", 250},
                         {"ALIQUOTA", 12},
                         {"VALOR_ICMS", 30},
                         {"VALOR_ISENTO", 0}};
        ctrc.insert(outras);
        static const QHash<QString, QString> partes{{"REMETENTE", "COD_CLIENTE_ORIGEM"},
                                                    {"DESTINARIO", "COD_CLIENTE_DESTINO"},
                                                    {"EXPEDIDOR", "COD_CLIENTE_REDESPACHO"},
                                                    {"RECEBEDOR", "COD_CONSIGNATARIO"}};
        ctrc["COD_PAGADOR"] = ctrc.value(partes.value(ctrc["TOMADOR_SERVICO"].toString()));
        insere("CTRC", ctrc);
        const QVariant filial = ctrc["COD_FILIAL"];

        QVariantMap impressos{{"COD_CTRC", numero},      {"COD_FILIAL_CTRC", filial},   {"ESPECIE", "CAIXAS"},
                              {"QUANTIDADE", 3},         {"NATUREZA_CARGA", "TECIDOS"}, {"PESO", 120},
                              {"VALOR_MERCADORIA", 5000}};
        copiaParte(impressos, "REMETENTE", ctrc["COD_CLIENTE_ORIGEM"]);
        copiaParte(impressos, "DESTINATARIO", ctrc["COD_CLIENTE_DESTINO"]);
        copiaParte(impressos, "CONSIGNATARIO", ctrc.value("COD_CONSIGNATARIO"));
        copiaParte(impressos, "REDESPACHO", ctrc.value("COD_CLIENTE_REDESPACHO"));
        insere("CTRC_DADOS_IMPRESSOS", impressos);

        insere("NOTAS_FISCAIS_CTRC", {{"CODIGO", 1},
                                      {"COD_CTRC", numero},
                                      {"COD_FILIAL_CTRC", filial},
                                      {"COD_FILIAL", filial},
                                      {"NUM_NOTA", "4711"},
                                      {"DATA_CAD", Clock::today()},
                                      {"VALOR", 5000},
                                      {"PESO", 120},
                                      {"VOLUMES", 3},
                                      {"NOTA_CHAVE_NFE", NotaDeTeste().chave()}});
        for (const auto &[item, descricao, valor] : {std::tuple{4, "FRETE PESO POR TONELADA", 242}, {2, "DESPACHO", 8}})
            insere("CTRC_COMPOSICAO", {{"COD_CTRC", numero},
                                       {"COD_FILIAL", filial},
                                       {"COD_CTRC_COMPOSICAO", item},
                                       {"COD_ITEM_CTRC", item},
                                       {"DESCRICAO", descricao},
                                       {"VALOR", valor}});
    }

    // The bill's CT-e, authorised and filed; its key.
    QString transmite(int numero, int filial = 1)
    {
        TDMCTE DMCTE;
        EXPECT_TRUE(DMCTE.CTe_GerarXml(numero, filial) && DMCTE.CTe_Transmitir(numero, filial))
            << qPrintable(disse.last());
        return doCtrc(numero, "CHAVE_ACESSO", filial);
    }

    // As saving the changed bill leaves it.
    struct ItemDeCarta
    {
        QString coluna, original, alteradoPara;
    };
    void novaCarta(int numero, int ctrc, const QList<ItemDeCarta> &itens)
    {
        insere("CARTA_CORRECAO", {{"COD_CARTA_CORRECAO", numero},
                                  {"COD_FILIAL_GERACAO", 1},
                                  {"COD_USUARIO", 201},
                                  {"TABELA_CORRIGIDA", "CTRC"},
                                  {"COD_TABELA_CORRIGIDA", ctrc},
                                  {"COD_FILIAL_TABELA_CORIGIDA", 1}});
        int sequencia = 0;
        for (const ItemDeCarta &item : itens) {
            const CampoXml xml = CampoXmlCartaCorrecao(item.coluna);
            insere("CARTA_CORRECAO_ITENS", {{"CODIGO", 100 * numero + ++sequencia},
                                            {"COD_FILIAL", 1},
                                            {"CODIGO_CARTA_CORRECAO", numero},
                                            {"COD_FILIAL_CARTA_CORRECAO", 1},
                                            {"NOME_CAMPO", item.coluna},
                                            {"ORIGINAL", item.original},
                                            {"ALTERADO_PARA", item.alteradoPara},
                                            {"XML_GRUPO", xml.grupo},
                                            {"XML_CAMPO", xml.campo}});
        }
    }

    // Of model 58 on route 1, with the carrier's own lorry and its insurer, carrying these bills of branch 1.
    void novoManifesto(int numero, const QList<int> &ctrcs, const QVariantMap &outras = {})
    {
        QVariantMap manifesto{{"COD_MANIFESTO", numero},
                              {"COD_FILIAL_CADASTRO", 1},
                              {"MODELO", 58},
                              {"SERIE", "1"},
                              {"DATA_CADASTRO", Clock::today()},
                              {"DATA_VIAGEM", Clock::today()},
                              {"COD_USUARIO", 201},
                              {"COD_ROTA", 1},
                              {"CPF_MOTORISTA", "90040050050"},
                              {"PLACA_VEICULO1", "SRC1A01"},
                              {"SEGURADORA_CNPJ", "90760006000150"},
                              {"CIOT", "123456789012"},
                              {"NCM", "52081100"}};
        manifesto.insert(outras);
        insere("MANIFESTO", manifesto);
        for (int ctrc : ctrcs)
            banco.execute(
                "update CTRC set COD_MANIFESTO = :numero, COD_FILIAL_MANIFESTO = 1, MODELO_MANIFESTO = :modelo "
                "where CODIGO = :ctrc and COD_FILIAL = 1",
                {{"numero", numero}, {"modelo", manifesto["MODELO"]}, {"ctrc", ctrc}});
    }

    template <class Passo> static std::string erroDe(Passo passo)
    {
        try {
            passo();
        } catch (const std::runtime_error &erro) {
            return erro.what();
        }
        return "nothing was thrown";
    }
    QString doCtrc(int numero, const QString &coluna, int filial = 1)
    {
        return banco
            .value("select " + coluna + " from CTRC where CODIGO = :numero and COD_FILIAL = :filial",
                   {{"numero", numero}, {"filial", filial}})
            .toString();
    }
    QString doManifesto(int numero, const QString &coluna, int modelo = 58)
    {
        return banco
            .value("select " + coluna + " from MANIFESTO where COD_MANIFESTO = :numero and MODELO = :modelo",
                   {{"numero", numero}, {"modelo", modelo}})
            .toString();
    }
    static QString transmitido(const QString &chave, const char *tipo = "xml")
    {
        return Paths::real("cte/Transmitidos/20" + chave.mid(2, 2) + u'/' + chave + "-cte." + tipo);
    }

private:
    void copiaParte(QVariantMap &impressos, const QString &parte, const QVariant &codigo)
    {
        if (codigo.isNull()) return;
        const bool redespacho = parte == u"REDESPACHO";
        const DataRow cliente = banco.connection.row(
            QString("select RAZAOSOCIAL as %1, INSCRICAO as %2, CNPJ, TELEFONE1 as FONE, ENDERECO_ENTREGA_LOGRADOURO "
                    "as ENDERECO, "
                    "ENDERECO_ENTREGA_NUMERO as END_NUMERO, ENDERECO_ENTREGA_BAIRRO as BAIRRO, ENDERECO_ENTREGA_CEP as "
                    "CEP, "
                    "ENDERECO_ENTREGA_CIDADE as MUNICIPIO, ENDERECO_ENTREGA_CIDADE_IBGE as COD_MUNICIPIO, "
                    "(select DESCRICAO from UF where COD_UF = ENDERECO_ENTREGA_COD_UF) as UF, 30 as COD_PAIS, "
                    "'BRASIL' as NOME_PAIS from CLIENTE where COD_CLIENTE = :codigo")
                .arg(redespacho ? "EMPRESA" : "NOME", redespacho ? "INCRICAO_ESTADUAL" : "INSCR_ESTADUAL"),
            {{"codigo", codigo}});
        for (const auto &[coluna, valor] : cliente.asKeyValueRange()) impressos[parte + u'_' + coluna] = valor;
        impressos[redespacho ? QString("COD_CLIENTE_REDESPACHO") : QString("COD_" + parte)] = codigo;
    }

    // The carrier's databases, filled once for the whole test program.
    static QString demonstracao()
    {
        struct Carrier : TestDatabase
        {
            Carrier() : TestDatabase(Installation)
            {
                QString texto;
                for (const QFileInfo &arquivo : QDir(inSource("db/main/demo")).entryInfoList(QDir::Files, QDir::Name)) {
                    QProcess leitor;
                    if (arquivo.suffix() == u"rows")
                        leitor.start("awk", {"-f", inSource("db/rows.awk"), arquivo.filePath()});
                    else leitor.start("cat", {arquivo.filePath()});
                    leitor.waitForFinished();
                    texto += QString::fromUtf8(leitor.readAll());
                }
                texto.remove(QRegularExpression("^--.*$", QRegularExpression::MultilineOption));
                for (const QString &comando : texto.split(QRegularExpression(R"(;\s*\n\s*)"), Qt::SkipEmptyParts))
                    execute(comando);
                connection.close();
            }
        };
        static const Carrier carrier;
        return carrier.folder();
    }
};
