#include "regras.h"

#include "dfe/chave.h"
#include "dfe/municipios.h"

namespace {

constexpr auto cancelamento = "110111", encerramento = "110112", carta = "110110";

bool deMDFe(C &e) { return ModeloDaChave(e.chave) == u"58"; }
bool tipo(const Grupo &e, const char *qual) { return e["tpEvento"] == qual; }
Grupo detalhe(const Grupo &e) // "evCancCTe" and so on, with or without detEvento's other content
{
    const std::vector<Grupo> filhos = e["detEvento"].filhos();
    return filhos.empty() ? Grupo() : filhos.front();
}
const Autorizado *documento(C &e) { return e.autorizado(e.chave); } // null: from before this authority was started
bool depoisDe(C &e, int horas)
{
    return documento(e) && documento(e)->momento.addSecs(3600LL * horas) < e.agora;
}
bool temEvento(const Autorizado &documento, const char *qual)
{
    return std::ranges::any_of(documento.eventos, [&](const Grupo &evento) { return tipo(evento, qual); });
}

// ---- Correction letters ----

constexpr auto endereco = "xLgr nro xCpl xBairro cMun xMun CEP UF";
const QHash<QString, QString> &corrigiveis() // by group; a letter of ours names no others
{
    static const QHash<QString, QString> campos{
        {"ide", "CFOP natOp cMunIni xMunIni UFIni cMunFim xMunFim UFFim"}, {"compl", "xObs"},
        {"rem", "xNome IE fone"}, {"dest", "xNome IE fone"}, {"exped", "CNPJ CPF xNome IE fone"},
        {"receb", "CNPJ CPF xNome IE fone"}, {"enderReme", endereco}, {"enderDest", endereco},
        {"enderExped", endereco}, {"enderReceb", endereco}, {"infCarga", "vCarga proPred xOutCat"},
        {"infQ", "cUnid tpMed qCarga"}, {"infNFe", "chave PIN dPrev"}};
    return campos;
}
// What determines the tax, exchanges a party, or is the date of issue.
bool vedado(const QString &grupo, const QString &campo)
{
    static const QStringList grupos{"vPrest", "Comp", "imp", "emit", "toma3", "toma03", "toma4"};
    static const QStringList campos{"dhEmi", "toma", "tpCTe", "tpServ", "vTPrest", "vRec", "vBC", "pICMS", "vICMS", "CST"};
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
                                                   {"infNFe", "infCTeNorm/infDoc/infNFe"}};
    return algumaCorrecao(e, [&](const QString &grupo, const QString &, const Grupo &correcao) {
        const Grupo item = correcao["nroItemAlterado"];
        if (!item) return false;
        if (!repetidos.contains(grupo) || item.numero() < 1) return true;
        return documento(e) && item.numero() > int(documento(e)->documento.todos(repetidos[grupo]).size());
    });
}

} // namespace

const Regras &regrasDoEvento()
{
    static const Regras regras = {
        {632, "O autor do evento diverge do emissor",
         [](C &e) { return documentoDe(e) != DocumentoEmitenteDaChave(e.chave); }},
        {634, "Data do evento menor que a data de emissão",
         [](C &e) { return documento(e) && e["dhEvento"].momento() < documento(e)->documento["ide/dhEmi"].momento(); }},
        {637, "Data do evento maior que a data de processamento",
         [](C &e) { return e["dhEvento"].momento() > e.agora.addSecs(300); }},
        {636, "Número sequencial do evento é maior que o permitido",
         [](C &e) { return e["nSeqEvento"].numero() > (tipo(e, cancelamento) ? 1 : 20); }},
        {220, "Pedido de cancelamento fora do prazo",
         [](C &e) { return tipo(e, cancelamento) && depoisDe(e, deMDFe(e) ? 24 : 168); }},
        {523, "Vedado o cancelamento quando houver evento de carta de correção",
         [](C &e) { return tipo(e, cancelamento) && !deMDFe(e) && documento(e) && temEvento(*documento(e), carta); }},
        {660, "Vedado o cancelamento de CT-e com complemento",
         [](C &e) {
             return tipo(e, cancelamento) && std::ranges::any_of(e.autorizados, [&](const Autorizado *outro) {
                        return outro->status == 100 && outro->documento["infCteComp/chCTe"].texto() == e.chave;
                    });
         }},

        // ---- Letters ----
        {681, "Dados vedados para a carta de correção",
         [](C &e) {
             return algumaCorrecao(e, [](const QString &grupo, const QString &campo, const Grupo &) {
                 return vedado(grupo, campo);
             });
         }},
        {525, "Campo informado não pertence ao grupo do leiaute",
         [](C &e) {
             return algumaCorrecao(e, [](const QString &grupo, const QString &campo, const Grupo &) {
                 return !corrigiveis()[grupo].split(u' ').contains(campo);
             });
         }},
        {522, "Número do item alterado inválido", itemErrado},

        // ---- Closing ----
        {614, "Município de encerramento diverge da UF de encerramento",
         [](C &e) {
             const int cidade = detalhe(e)["cMun"].numero();
             return tipo(e, encerramento) && deMDFe(e) && cidade != 9999999 && cidade / 100000 != detalhe(e)["cUF"].numero();
         }},
        {714, "Município de encerramento inexistente",
         [](C &e) {
             const int cidade = detalhe(e)["cMun"].numero();
             return tipo(e, encerramento) && deMDFe(e) && cidade != 9999999 && UFEMunicipioDoCodigo(cidade).UF.isEmpty();
         }},
        {615, "Data de encerramento anterior à data de autorização",
         [](C &e) {
             return tipo(e, encerramento) && deMDFe(e) && documento(e)
                    && detalhe(e)["dtEnc"].texto() < documento(e)->momento.toString(u"yyyy-MM-dd");
         }},
    };
    return regras;
}
