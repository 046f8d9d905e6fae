#include "issuing/CartaDeCorrecao.h"

#include "base/rotinas.h"
#include "dfe/chave.h"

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
    if (campo == u"xCpl" && valor.trimmed().isEmpty()) return "SEM COMPLEMENTO"; // or the former party's would stay
    const QString digitos = SoNumeros(valor);
    if (numeros.contains(campo) || (campo == u"IE" && !digitos.isEmpty())) return digitos;
    return valor.simplified().left(maximos.value(campo, 60)).trimmed();
}

// What each nota of the document is by now, told by its key, or by its number where it has none. A letter can neither
// add one nor remove it, but one that was taken off may give its place to a new one.
struct NotasCorrigidas
{
    QHash<QString, QString> passos; // from key to key
    QStringList faladas;            // keys and numbers that are to be named even where they are the document's again

    void Corrige(std::vector<cte::TInfCorrecaoCollectionItem> &correcoes, const CampoXml &onde,
                 const QStringList &doCtrc, const QStringList &documento) const
    {
        QStringList novas = doCtrc, agora;
        for (const QString &nota : documento) novas.removeAll(nota);
        for (const QString &nota : documento) {
            QString chave = nota;
            if (!doCtrc.contains(chave))
                for (auto resta = passos.size(); resta > 0 && !novas.contains(chave); --resta) chave = passos[chave];
            agora << (novas.removeOne(chave) || doCtrc.contains(nota) ? chave : QString());
        }
        for (int lugar = 0; const QString &nota : documento) {
            QString &chave = agora[lugar++];
            if (chave.isEmpty() && !novas.isEmpty()) chave = novas.takeFirst();
            const QString numero = QString::number(NumeroDaChave(nota));
            if (!chave.isEmpty() && (chave != nota || faladas.contains(chave) || faladas.contains(numero)))
                correcoes.push_back({onde.grupo, onde.campo, chave, lugar});
        }
    }
};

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
                          "and (I.XML_GRUPO > '' or I.NOME_CAMPO = 'Nova NF')))")
        .arg(carta);
}

std::vector<cte::TInfCorrecaoCollectionItem> Correcoes(const std::vector<Linha> &itens, const DadosDoCTe &agora,
                                                       const cte::TCTe &autorizado, bool houveOutra)
{
    constexpr int maximoDoValor = 500;
    const cte::TInfCTeNorm &normal = autorizado.infCTeNorm;
    const auto &anteriores = normal.docAnt.emiDocAnt;
    std::vector<cte::TInfCorrecaoCollectionItem> correcoes;
    NotasCorrigidas dasNotas;
    for (const Linha &item : itens) {
        QString grupo = item.texto("XML_GRUPO").trimmed(), campo = item.texto("XML_CAMPO").trimmed();
        QString valor = campo == u"xObs" ? Observacoes(agora.ctrc, maximoDoValor)
                                         : ValorNoCTe(campo, item.texto("ALTERADO_PARA"));
        if (campo == u"proPred" && valor.isEmpty()) valor = agora.ctrc.texto("NATUREZA_CARGA", 60); // as in a CT-e
        if (grupo == u"infNFe" || grupo == u"infOutros" || item.texto("NOME_CAMPO") == u"Nova NF") {
            if (houveOutra) dasNotas.faladas << valor;
            if (!grupo.isEmpty()) dasNotas.passos.insert(ValorNoCTe(campo, item.texto("ORIGINAL")), valor);
            continue;
        }
        if (normal.infCarga.infQ.empty() && (grupo == u"infCarga" || grupo == u"infQ")) continue; // a complement
        if (grupo.isEmpty() || campo.isEmpty() || valor.isEmpty()) continue;
        if (campo == u"CNPJ" && valor.size() == 11) campo = "CPF";

        int ocorrencia = 0; // only in groups that repeat
        if (grupo == u"infQ") ocorrencia = item.texto("NOME_CAMPO") == u"PESO" ? 1 : 2;
        if (grupo == u"idDocAntEle" || grupo == u"emiDocAnt") {
            ocorrencia = 1;
            const QString emissor = campo == u"chCTe" ? DocumentoEmitenteDaChave(valor) : QString();
            if (!emissor.isEmpty() && !normal.infServVinc.infCTeMultimodal.empty())
                grupo = "infCTeMultimodal", campo = "chCTeMultimodal";
            else if (anteriores.empty()) continue; // nor had it this
            else if (!emissor.isEmpty() && emissor != anteriores.front().CNPJCPF) // another of the carrier's branches
                correcoes.push_back({"emiDocAnt", "CNPJ", emissor, ocorrencia});
        }
        correcoes.push_back({grupo, campo, valor, ocorrencia});
        if (campo == u"CFOP") correcoes.push_back({grupo, "natOp", agora.ctrc.texto("CTRC_NATUREZA_OPERACAO", 60), 0});
    }

    std::vector<Linha> notas = agora.notas;
    std::ranges::sort(notas, {}, [](const Linha &nota) { return nota.numero("CODIGO"); }); // as they were entered
    QStringList chaves, numeros, chavesDoCTe, numerosDoCTe;
    for (const Linha &nota : notas) {
        const QString chave = SoNumeros(nota.texto("NOTA_CHAVE_NFE"));
        chave.isEmpty() ? numeros << ValorNoCTe("nDoc", nota.texto("NUM_NOTA")) : chaves << chave;
    }
    for (const auto &nota : normal.infDoc.infNFe) chavesDoCTe << nota.chave;
    for (const auto &nota : normal.infDoc.infOutros) numerosDoCTe << nota.nDoc;
    dasNotas.Corrige(correcoes, {"infNFe", "chave"}, chaves, chavesDoCTe);
    dasNotas.Corrige(correcoes, {"infOutros", "nDoc"}, numeros, numerosDoCTe);
    return correcoes;
}
