#include "regras.h"

#include "base/municipalities.h"
#include "dfe/chave.h"
#include "dfe/protocolo.h"

namespace sefaz {

namespace {

constexpr auto carta = "110110", cancelamento = "110111", encerramento = "110112";

bool deMDFe(C &e) { return ModeloDaChave(e.chave) == u"58"; }
bool tipo(const Grupo &e, const char *qual) { return e["tpEvento"] == qual; }
bool cancelaCTe(C &e) { return tipo(e, cancelamento) && !deMDFe(e); }
Grupo detalhe(const Grupo &e) // "evCancCTe" and so on
{
    const std::vector<Grupo> filhos = e["detEvento"].filhos();
    return filhos.empty() ? Grupo() : filhos.front();
}

// Whether the event's document is known and passes the test.
template <class Teste> bool doDocumento(C &e, Teste teste)
{
    const Autorizado *documento = e.autorizado(e.chave);
    return documento && teste(*documento);
}
// The others that name it there.
template <class Teste> bool algumQueCita(C &e, const char *caminho, Teste teste)
{
    return std::ranges::any_of(e.autorizados, [&](const Autorizado *outro) {
        return teste(outro->status) && outro->documento.textos(caminho).contains(e.chave);
    });
}
bool temEvento(const Autorizado &documento, const char *qual)
{
    return std::ranges::any_of(documento.eventos, [&](const Grupo &evento) { return tipo(evento, qual); });
}
bool antesDe(const Grupo &e, const QDateTime &momento) // both have whole seconds
{
    return e["dhEvento"].momento().secsTo(momento) > 0;
}

// ---- Correction letters ----

constexpr auto endereco = "xLgr nro xCpl xBairro cMun xMun CEP UF";
const QHash<QString, QString> &corrigiveis() // by group; a letter of ours names no others
{
    static const QHash<QString, QString> campos{{"ide", "CFOP natOp cMunIni xMunIni UFIni cMunFim xMunFim UFFim"},
                                                {"compl", "xObs"},
                                                {"rem", "xNome IE fone"},
                                                {"dest", "xNome IE fone"},
                                                {"exped", "CNPJ CPF xNome IE fone"},
                                                {"receb", "CNPJ CPF xNome IE fone"},
                                                {"enderReme", endereco},
                                                {"enderDest", endereco},
                                                {"enderExped", endereco},
                                                {"enderReceb", endereco},
                                                {"infCarga", "vCarga proPred xOutCat"},
                                                {"infQ", "cUnid tpMed qCarga"},
                                                {"infNFe", "chave PIN dPrev"},
                                                {"infOutros", "nDoc"},
                                                {"emiDocAnt", "CNPJ IE UF xNome"},
                                                {"idDocAntEle", "chCTe"},
                                                {"infCTeMultimodal", "chCTeMultimodal"}};
    return campos;
}
// What determines the tax, exchanges a party, or is the date of issue.
bool vedado(const QString &grupo, const QString &campo)
{
    static const QStringList grupos{"vPrest", "Comp", "imp", "emit", "toma3", "toma03", "toma4"};
    static const QStringList campos{"dhEmi", "toma", "tpCTe", "tpServ", "vTPrest",
                                    "vRec",  "vBC",  "pICMS", "vICMS",  "CST"};
    const bool trocaParte = (grupo == u"rem" || grupo == u"dest") && (campo == u"CNPJ" || campo == u"CPF");
    return grupos.contains(grupo) || grupo.startsWith("ICMS") || campos.contains(campo) || trocaParte;
}
template <class Teste> bool algumaCorrecao(C &e, Teste teste)
{
    return tipo(e, carta) && std::ranges::any_of(detalhe(e).todos("infCorrecao"), [&](const Grupo &correcao) {
               return teste(correcao["grupoAlterado"].texto(), correcao["campoAlterado"].texto(), correcao);
           });
}
// The place in a group that repeats, and nothing else.
bool itemErrado(C &e)
{
    static const QHash<QString, QString> repetidos{{"infQ", "infCTeNorm/infCarga/infQ"},
                                                   {"infNFe", "infCTeNorm/infDoc/infNFe"},
                                                   {"infOutros", "infCTeNorm/infDoc/infOutros"},
                                                   {"emiDocAnt", "infCTeNorm/docAnt/emiDocAnt"},
                                                   {"idDocAntEle", "infCTeNorm/docAnt/emiDocAnt/idDocAnt/idDocAntEle"},
                                                   {"infCTeMultimodal", "infCTeNorm/infServVinc/infCTeMultimodal"}};
    return algumaCorrecao(e, [&](const QString &grupo, const QString &, const Grupo &correcao) {
        const Grupo item = correcao["nroItemAlterado"];
        return item && (item.numero() < 1 || !repetidos.contains(grupo) || doDocumento(e, [&](const Autorizado &d) {
                            return item.numero() > int(d.documento.todos(repetidos[grupo]).size());
                        }));
    });
}

// ---- Closing ----

// Only a manifest is closed.
int municipioDoEncerramento(C &e) { return detalhe(e)["cMun"].numero(); }
bool encerraNoPais(C &e) { return tipo(e, encerramento) && municipioDoEncerramento(e) != Municipality::abroad; }

} // namespace

const Regras &regrasDoEvento()
{
    static const Regras regras = {
        {217, "Nao consta na base de dados", [](C &e) { return !e.autorizado(e.chave); }},
        {632, "O autor do evento diverge do emissor",
         [](C &e) { return documentoDe(e) != DocumentoEmitenteDaChave(e.chave); }},
        {634, "Data do evento menor que a data de emissao",
         [](C &e) {
             return doDocumento(e, [&](const Autorizado &d) { return antesDe(e, d.documento["ide/dhEmi"].momento()); });
         }},
        {635, "Data do evento menor que a data da autorizacao",
         [](C &e) { return doDocumento(e, [&](const Autorizado &d) { return antesDe(e, d.momento); }); }},
        {637, "Data do evento maior que a data de processamento",
         [](C &e) { return e["dhEvento"].momento() > e.agora.addSecs(300); }},
        {636, "Numero sequencial do evento maior que o permitido",
         [](C &e) { return e["nSeqEvento"].numero() > (tipo(e, carta) ? 20 : 1); }},

        // ---- Cancellation ----
        {220, "Pedido de cancelamento fora do prazo",
         [](C &e) {
             return tipo(e, cancelamento) && doDocumento(e, [&](const Autorizado &d) {
                        return d.momento.addSecs(3600 * (deMDFe(e) ? 24 : 168)) < e.agora;
                    });
         }},
        {523, "Vedado o cancelamento de CT-e com carta de correcao",
         [](C &e) { return cancelaCTe(e) && doDocumento(e, [](auto &d) { return temEvento(d, carta); }); }},
        {528, "Vedado o cancelamento de CT-e que esta em MDF-e autorizado",
         [](C &e) {
             return cancelaCTe(e) && algumQueCita(e, "infDoc/infMunDescarga/infCTe/chCTe", [](int status) {
                        return !cStatCancelado(status);
                    });
         }},
        {660, "Vedado o cancelamento de CT-e com complemento",
         [](C &e) { return cancelaCTe(e) && algumQueCita(e, "infCteComp/chCTe", cStatConfirmado); }},

        // ---- Letters ----
        {681, "Dados vedados para a carta de correcao",
         [](C &e) {
             return algumaCorrecao(
                 e, [](const QString &grupo, const QString &campo, const Grupo &) { return vedado(grupo, campo); });
         }},
        {525, "Campo informado nao pertence ao grupo do leiaute",
         [](C &e) {
             return algumaCorrecao(e, [](const QString &grupo, const QString &campo, const Grupo &) {
                 return !corrigiveis()[grupo].split(u' ').contains(campo);
             });
         }},
        {522, "Numero do item alterado invalido", itemErrado},

        // ---- Closing ----
        {714, "Municipio de encerramento inexistente",
         [](C &e) { return encerraNoPais(e) && !Municipality::byCode(municipioDoEncerramento(e)); }},
        {614, "Municipio de encerramento diverge da UF de encerramento",
         [](C &e) { return encerraNoPais(e) && municipioDoEncerramento(e) / 100000 != detalhe(e)["cUF"].numero(); }},
        {615, "Data de encerramento anterior a data de autorizacao",
         [](C &e) {
             return tipo(e, encerramento) && doDocumento(e, [&](const Autorizado &d) {
                        const QDate dia = d.momento.toOffsetFromUtc(-3 * 3600).date(); // in Brasília
                        return detalhe(e)["dtEnc"].texto() < dia.toString(Qt::ISODate);
                    });
         }},
    };
    return regras;
}

} // namespace sefaz
