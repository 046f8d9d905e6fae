#include "issuing/CartaDeCorrecao.h"

#include "base/rotinas.h"

#include <QHash>

namespace {

QHash<QString, CampoXml> Campos()
{
    QHash<QString, CampoXml> campos{{"COD_CFOP", {"ide", "CFOP"}},
                                    {"DESCRICAO_CFOP", {"ide", "natOp"}},
                                    {"COD_IBGE_CIDADE_COLETA", {"ide", "cMunIni"}},
                                    {"CIDADE_COLETA", {"ide", "xMunIni"}},
                                    {"UF_COLETA", {"ide", "UFIni"}},
                                    {"COD_IBGE_CIDADE_ENTREGA", {"ide", "cMunFim"}},
                                    {"CIDADE_ENTREGA", {"ide", "xMunFim"}},
                                    {"UF_ENTREGA", {"ide", "UFFim"}},
                                    {"OBS", {"compl", "xObs"}},
                                    {"ESPECIE", {"infCarga", "proPred"}},
                                    {"NATUREZA_CARGA", {"infCarga", "xOutCat"}},
                                    {"VALOR_MERCADORIA", {"infCarga", "vCarga"}},
                                    {"PESO", {"infQ", "qCarga"}},
                                    {"QUANTIDADE", {"infQ", "qCarga"}},
                                    {"NOTA_CHAVE_NFE", {"infNFe", "chave"}},
                                    {"NUM_NOTA", {"infOutros", "nDoc"}}, // of a nota without a key
                                    {"CTRC_DOC_ANTERIOR_CHAVE", {"idDocAntEle", "chCTe"}},
                                    {"CTRC_DOC_ANTERIOR_IE", {"emiDocAnt", "IE"}},
                                    {"CTRC_DOC_ANTERIOR_UF", {"emiDocAnt", "UF"}},
                                    {"CTRC_DOC_ANTERIOR_NOME", {"emiDocAnt", "xNome"}},
                                    {"REDESPACHO_EMPRESA", {"exped", "xNome"}},
                                    {"REDESPACHO_INCRICAO_ESTADUAL", {"exped", "IE"}},
                                    {"REDESPACHO_CNPJ", {"exped", "CNPJ"}},
                                    {"CONSIGNATARIO_CNPJ", {"receb", "CNPJ"}}}; // sender and recipient never change
    const std::tuple<QString, QString, QString> partes[] = {{"REMETENTE_", "rem", "enderReme"},
                                                            {"DESTINATARIO_", "dest", "enderDest"},
                                                            {"REDESPACHO_", "exped", "enderExped"},
                                                            {"CONSIGNATARIO_", "receb", "enderReceb"}};
    const std::pair<QString, QString> daParte[] = {{"NOME", "xNome"}, {"INSCR_ESTADUAL", "IE"}, {"FONE", "fone"}};
    const std::pair<QString, QString> doEndereco[] = {
        {"ENDERECO", "xLgr"},  {"END_NUMERO", "nro"}, {"END_COMPLEMENTO", "xCpl"},
        {"BAIRRO", "xBairro"}, {"MUNICIPIO", "xMun"}, {"COD_MUNICIPIO", "cMun"},
        {"CEP", "CEP"},        {"UF", "UF"}};
    for (const auto &[parte, grupo, endereco] : partes) {
        for (const auto &[coluna, campo] : daParte) campos.insert(parte + coluna, {grupo, campo});
        for (const auto &[coluna, campo] : doEndereco) campos.insert(parte + coluna, {endereco, campo});
    }
    return campos;
}

// As the document itself would have it.
QString ValorNoCTe(const QString &campo, const QString &valor)
{
    static const QHash<QString, int> decimais{{"qCarga", 4}, {"vCarga", 2}}, maximos{{"xOutCat", 30}, {"xLgr", 255}};
    static const QStringList numeros{"CEP", "CNPJ", "chave", "chCTe"};
    if (decimais.contains(campo)) return Money::fromText(valor).value_or(Money()).toPlain(decimais[campo]);
    if (campo == u"fone") return Telefone(valor);
    const QString digitos = SoNumeros(valor);
    if (numeros.contains(campo) || (campo == u"IE" && !digitos.isEmpty())) return digitos;
    return valor.simplified().left(maximos.value(campo, 60)).trimmed();
}

} // namespace

CampoXml CampoXmlCartaCorrecao(const QString &coluna)
{
    static const QHash<QString, CampoXml> campos = Campos();
    return campos.value(coluna);
}

QString CartaPorTransmitir(const QString &carta)
{
    return QStringLiteral("(coalesce(%1.PROTOCOLO_TRANSMISSAO, '') = '' "
                          "and exists (select * from CARTA_CORRECAO_ITENS I "
                          "where I.CODIGO_CARTA_CORRECAO = %1.COD_CARTA_CORRECAO "
                          "and I.COD_FILIAL_CARTA_CORRECAO = %1.COD_FILIAL_GERACAO "
                          "and I.XML_GRUPO > ''))")
        .arg(carta);
}

std::vector<cte::TInfCorrecaoCollectionItem> Correcoes(const std::vector<Linha> &itens, const Linha &ctrc,
                                                       const cte::TCTe &autorizado)
{
    constexpr int maximoDoValor = 500;
    const cte::TInfCTeNorm &normal = autorizado.infCTeNorm;
    QStringList notas; // as the groups that repeat have them
    for (const auto &nota : normal.infDoc.infNFe) notas << nota.chave;
    for (const auto &nota : normal.infDoc.infOutros) notas << nota.nDoc;
    std::vector<cte::TInfCorrecaoCollectionItem> correcoes;
    for (const Linha &item : itens) {
        const QString grupo = item.texto("XML_GRUPO").trimmed();
        QString campo = item.texto("XML_CAMPO").trimmed();
        const QString valor =
            campo == u"xObs" ? Observacoes(ctrc, maximoDoValor) : ValorNoCTe(campo, item.texto("ALTERADO_PARA"));
        if (grupo.isEmpty() || campo.isEmpty() || valor.isEmpty()) continue;
        if (normal.infCarga.infQ.empty() && (grupo == u"infCarga" || grupo == u"infQ")) continue; // a complement
        if (campo == u"CNPJ" && valor.size() == 11) campo = "CPF";

        int ocorrencia = 0; // only in groups that repeat
        if (grupo == u"infQ") ocorrencia = item.texto("NOME_CAMPO") == u"PESO" ? 1 : 2;
        else if (grupo == u"idDocAntEle" || grupo == u"emiDocAnt") ocorrencia = 1;
        else if (grupo == u"infNFe" || grupo == u"infOutros") {
            const QString era = ValorNoCTe(campo, item.texto("ORIGINAL"));
            if (!notas.contains(era)) continue; // its key stands for it
            ocorrencia = int(notas.indexOf(era)) + 1;
            notas[ocorrencia - 1] = valor; // by which a later letter calls it
            std::erase_if(correcoes, [&](const auto &outra) {
                return outra.grupoAlterado == grupo && outra.nroItemAlterado == ocorrencia;
            });
        }
        correcoes.push_back({grupo, campo, valor, ocorrencia});
        if (campo == u"CFOP") correcoes.push_back({grupo, "natOp", ctrc.texto("CTRC_NATUREZA_OPERACAO", 60), 0});
    }
    return correcoes;
}
