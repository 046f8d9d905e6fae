#include "regras.h"

#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/protocolo.h"

#include <QRegularExpression>

namespace sefaz {

namespace {

bool transportadora(const Grupo &m) { return m["ide/tpEmit"] == "1"; }
Grupo rodo(const Grupo &m) { return m["infModal/rodo"]; }
Grupo antt(const Grupo &m) { return rodo(m)["infANTT"]; }
QStringList ctes(const Grupo &m) { return m.textos("infDoc/infMunDescarga/infCTe/chCTe"); }
template <class Teste> bool algumCTe(const Grupo &m, Teste teste) { return std::ranges::any_of(ctes(m), teste); }
QStringList notas(const Grupo &m) { return m.textos("infDoc/infMunDescarga/infNFe/chNFe"); }
constexpr int noPapel = 5; // tpEmis
bool emContingencia(C &m) { return m["ide/tpEmis"] == "2"; }
bool lotacao(const Grupo &m) { return ctes(m).size() + notas(m).size() == 1; }

bool documentoErrado(const QString &numero) { return !CNPJouCPFValido(numero); }
bool algumErrado(const std::vector<Grupo> &pessoas)
{
    return std::ranges::any_of(pessoas, [](const Grupo &pessoa) { return documentoErrado(documentoDe(pessoa)); });
}

// ---- Places ----

bool algumMunicipio(C &m, const char *caminho, const char *estado)
{
    return std::ranges::any_of(m.todos(caminho), [uf = m[estado].texto()](const Grupo &cidade) {
        return outroMunicipio(cidade.numero(), uf);
    });
}

// By state, so that a slip shows: each pair stands here twice.
bool vizinhos(const QString &uf, const QString &outra)
{
    static const QHash<QString, QString> fronteiras{{"AC", "AM RO"},
                                                    {"AL", "BA PE SE"},
                                                    {"AM", "AC MT PA RO RR"},
                                                    {"AP", "PA"},
                                                    {"BA", "AL ES GO MG PE PI SE TO"},
                                                    {"CE", "PB PE PI RN"},
                                                    {"DF", "GO MG"},
                                                    {"ES", "BA MG RJ"},
                                                    {"GO", "BA DF MG MS MT TO"},
                                                    {"MA", "PA PI TO"},
                                                    {"MG", "BA DF ES GO MS RJ SP"},
                                                    {"MS", "GO MG MT PR SP"},
                                                    {"MT", "AM GO MS PA RO TO"},
                                                    {"PA", "AM AP MA MT RR TO"},
                                                    {"PB", "CE PE RN"},
                                                    {"PE", "AL BA CE PB PI"},
                                                    {"PI", "BA CE MA PE TO"},
                                                    {"PR", "MS SC SP"},
                                                    {"RJ", "ES MG SP"},
                                                    {"RN", "CE PB"},
                                                    {"RO", "AC AM MT"},
                                                    {"RR", "AM PA"},
                                                    {"RS", "SC"},
                                                    {"SC", "PR RS"},
                                                    {"SE", "AL BA"},
                                                    {"SP", "MG MS PR RJ"},
                                                    {"TO", "BA GO MA MT PA PI"}};
    return uf == u"EX" || outra == u"EX" || fronteiras[uf].split(u' ').contains(outra);
}

bool percursoErrado(C &m)
{
    const QString inicio = m["ide/UFIni"].texto(), fim = m["ide/UFFim"].texto();
    QStringList caminho = m.textos("ide/infPercurso/UFPer");
    if (caminho.contains(inicio) || caminho.contains(fim)) return true;
    if (caminho.isEmpty() && inicio == fim) return false;
    caminho.prepend(inicio);
    caminho << fim;
    for (qsizetype i = 1; i < caminho.size(); ++i)
        if (!vizinhos(caminho[i - 1], caminho[i])) return true;
    return false;
}

// ---- Vehicles ----

bool placaErrada(C &m)
{
    static const QRegularExpression brasileira("^[A-Z]{3}[0-9][A-Z0-9][0-9]{2}$");
    const QStringList placas = rodo(m).textos("veicTracao/placa") + rodo(m).textos("veicReboque/placa");
    return std::ranges::any_of(placas, [](const QString &placa) { return !brasileira.match(placa).hasMatch(); });
}

// Another one that isn't closed.
template <class Teste> bool algumAberto(C &m, Teste teste)
{
    return std::ranges::any_of(m.autorizados, [&](const Autorizado *outro) {
        return outro->documento.nome() == m.nome() && cStatConfirmado(outro->status) && teste(*outro);
    });
}
template <class Teste> bool emViagem(C &m, Teste teste) // of the same lorry
{
    return algumAberto(m, [&](const Autorizado &outro) {
        const Grupo &este = outro.documento;
        return este["ide/tpEmit"].texto() == m["ide/tpEmit"].texto()
               && rodo(este)["veicTracao/placa"].texto() == rodo(m)["veicTracao/placa"].texto() && teste(outro);
    });
}
bool vaiDe(const Grupo &m, const QString &inicio, const QString &fim)
{
    return m["ide/UFIni"].texto() == inicio && m["ide/UFFim"].texto() == fim;
}

} // namespace

const Regras &regrasDoMDFe()
{
    static const Regras regras = {
        // ---- The document as a whole ----
        {247, "Sigla da UF do Emitente diverge da UF autorizadora",
         [](C &m) {
             const QString cUF = m["ide/cUF"].texto();
             return CodigoUFDeSigla(m["emit/enderEmit/UF"].texto()) != cUF.toInt()
                    || (!m.cUF.isEmpty() && m.cUF != cUF);
         }},
        {227, "Chave de Acesso do Campo Id difere da concatenação dos campos correspondentes",
         [](C &m) {
             const auto campo = [&](const char *nome, int largura) {
                 return m[QStringLiteral("ide/") + nome].texto().rightJustified(largura, u'0');
             };
             return m.chave.left(43)
                    != campo("cUF", 2) + m["ide/dhEmi"].momento().toString(u"yyMM")
                           + documentoDe(m["emit"]).rightJustified(14, u'0') + campo("mod", 2) + campo("serie", 3)
                           + campo("nMDF", 9) + campo("tpEmis", 1) + campo("cMDF", 8);
         }},
        {253, "Digito Verificador da chave de acesso inválido", [](C &m) { return !ChaveAcessoValida(m.chave); }},
        {212, "Data de emissão posterior à data de recebimento",
         [](C &m) { return m["ide/dhEmi"].momento() > m.agora.addSecs(300); }},
        {228, "Data de emissão muito atrasada", [](C &m) { return m["ide/dhEmi"].momento() < m.agora.addDays(-30); }},
        {207, "CNPJ do emitente inválido", [](C &m) { return documentoErrado(documentoDe(m["emit"])); }},
        {229, "IE do emitente não informada", [](C &m) { return SoNumeros(m["emit/IE"].texto()).isEmpty(); }},
        {209, "IE do emitente inválida",
         [](C &m) { return !InscricaoEstadualValida(m["emit/IE"].texto(), m["emit/enderEmit/UF"].texto()); }},
        {407, "Código do município do emitente diverge da UF do emitente",
         [](C &m) { return outroMunicipio(m["emit/enderEmit/cMun"].numero(), m["emit/enderEmit/UF"].texto()); }},

        {480, "QR Code do MDF-e nao informado", [](C &m) { return m.qrCode.isEmpty(); }},
        {481, "Chave de acesso no QR Code difere da chave de acesso do MDF-e",
         [](C &m) { return !m.qrCode.contains("?chMDFe=" + m.chave + "&tpAmb=" + m["ide/tpAmb"].texto()); }},
        {482, "QR Code sem a assinatura exigida em contingencia",
         [](C &m) { return emContingencia(m) && !m.qrCode.contains("&sign="); }},
        {488, "QR Code com assinatura fora da contingencia",
         [](C &m) { return !emContingencia(m) && m.qrCode.contains("&sign="); }},

        // ---- Places and way ----
        {456, "Código de município de carregamento diverge da UF de carregamento",
         [](C &m) { return algumMunicipio(m, "ide/infMunCarrega/cMunCarrega", "ide/UFIni"); }},
        {685, "Município de carregamento duplicado",
         [](C &m) { return repetidos(m.textos("ide/infMunCarrega/cMunCarrega")); }},
        {612, "Código de município de descarregamento diverge da UF de descarregamento",
         [](C &m) { return algumMunicipio(m, "infDoc/infMunDescarga/cMunDescarga", "ide/UFFim"); }},
        {680, "Município de descarregamento duplicado",
         [](C &m) { return repetidos(m.textos("infDoc/infMunDescarga/cMunDescarga")); }},
        {663, "Percurso informado inválido", percursoErrado},

        // ---- Documents carried ----
        {616, "Nenhum documento foi informado para o município de descarregamento",
         [](C &m) {
             return std::ranges::any_of(m.todos("infDoc/infMunDescarga"), [](const Grupo &cidade) {
                 return !cidade["infCTe"] && !cidade["infNFe"] && !cidade["infMDFeTransp"];
             });
         }},
        {638, "Informado NF-e para tipo de emitente transportadora",
         [](C &m) { return transportadora(m) && !notas(m).isEmpty(); }},
        {601, "Chave de acesso de CT-e inválida",
         [](C &m) { return algumCTe(m, [&](const QString &chave) { return chaveErrada(chave, "57", m.agora); }); }},
        {671, "CT-e informado não existe na base de dados", // one on security paper comes later
         [](C &m) {
             return algumCTe(
                 m, [&](const QString &chave) { return !m.autorizado(chave) && TipoEmissaoDaChave(chave) != noPapel; });
         }},
        {673, "CT-e informado está cancelado",
         [](C &m) {
             return algumCTe(m, [&](const QString &chave) {
                 const Autorizado *cte = m.autorizado(chave);
                 return cte && cStatCancelado(cte->status);
             });
         }},
        {668, "CT-e em duplicidade no MDF-e", [](C &m) { return repetidos(ctes(m)); }},
        {667, "Totais do MDF-e não conferem com os documentos",
         [](C &m) { return m["tot/qCTe"].numero() != ctes(m).size() || m["tot/qNFe"].numero() != notas(m).size(); }},

        // ---- Road ----
        {646, "Placa de veículo com formato inválido", placaErrada},
        {645, "CPF do condutor inválido", [](C &m) { return algumErrado(rodo(m).todos("veicTracao/condutor")); }},
        {577, "Condutor em duplicidade", [](C &m) { return repetidos(rodo(m).textos("veicTracao/condutor/CPF")); }},
        {688, "RNTRC não informado", [](C &m) { return transportadora(m) && !antt(m)["RNTRC"]; }},
        {684, "CIOT deverá ser informado", [](C &m) { return transportadora(m) && !antt(m)["infCIOT"]; }},
        {716, "CNPJ/CPF do responsável pela geração do CIOT inválido",
         [](C &m) { return algumErrado(antt(m).todos("infCIOT")); }},
        {718, "CNPJ/CPF do proprietário do veículo de tração inválido",
         [](C &m) { return algumErrado(rodo(m).todos("veicTracao/prop")); }},
        {719, "CNPJ/CPF do proprietário do veículo reboque inválido",
         [](C &m) { return algumErrado(rodo(m).todos("veicReboque/prop")); }},
        {457, "Tipo de transportador (tpTransp) inválido para proprietário com CNPJ",
         [](C &m) { return m["ide/tpTransp"] == "2" && rodo(m)["veicTracao/prop/CNPJ"]; }},
        {578, "Informações do contratante obrigatórias",
         [](C &m) { return transportadora(m) && !antt(m)["infContratante"]; }},
        {717, "CNPJ/CPF do contratante inválido",
         [](C &m) {
             return std::ranges::any_of(antt(m).todos("infContratante"), [](const Grupo &contratante) {
                 return !contratante["idEstrangeiro"] && documentoErrado(documentoDe(contratante));
             });
         }},
        {698, "Seguro da carga obrigatório", [](C &m) { return transportadora(m) && !m["seg"]; }},
        {699, "Informações do seguro da carga incompletas",
         [](C &m) {
             return std::ranges::any_of(m.todos("seg"), [](const Grupo &seguro) {
                 return !seguro["infSeg"] || !seguro["nApol"] || !seguro["nAver"];
             });
         }},
        {725, "Produto predominante obrigatório", [](C &m) { return transportadora(m) && !m["prodPred"]; }},
        {726, "Informações da carga lotação obrigatórias",
         [](C &m) { return transportadora(m) && lotacao(m) && !m["prodPred/infLotacao"]; }},
        {301, "O NCM do produto predominante da carga lotação deve ser informado",
         [](C &m) { return transportadora(m) && lotacao(m) && !m["prodPred/NCM"]; }},
        {302, "As informações de pagamento devem ser informadas",
         [](C &m) { return transportadora(m) && lotacao(m) && !antt(m)["infPag"]; }},
        {303, "Transportador autônomo sem as informações de pagamento e de banco",
         [](C &m) { return m["ide/tpTransp"] == "2" && !antt(m)["infPag/infBanc"]; }},

        // ---- Other manifests of the same vehicle ----
        {611, "Existe MDF-e não encerrado para esta placa, tipo de emitente e UF descarregamento",
         [](C &m) {
             return emViagem(m, [&](const Autorizado &outro) {
                 return outro.documento["ide/UFFim"].texto() == m["ide/UFFim"].texto();
             });
         }},
        {662, "Existe MDF-e não encerrado para esta placa no sentido oposto da viagem",
         [](C &m) {
             return emViagem(m, [&](const Autorizado &outro) {
                 return vaiDe(outro.documento, m["ide/UFFim"].texto(), m["ide/UFIni"].texto());
             });
         }},
        {462, "Existe MDF-e não encerrado há mais de 5 dias para esta placa com até 2 UF de percurso",
         [](C &m) {
             return emViagem(m, [&](const Autorizado &outro) {
                 return outro.documento.todos("ide/infPercurso").size() <= 2 && outro.momento.addDays(5) < m.agora;
             });
         }},
        {686, "Existe MDF-e não encerrado há mais de 30 dias para o emitente",
         [](C &m) {
             return algumAberto(m, [&](const Autorizado &outro) {
                 return documentoDe(outro.documento["emit"]) == documentoDe(m["emit"])
                        && outro.momento.addDays(30) < m.agora;
             });
         }},
    };
    return regras;
}

} // namespace sefaz
