#include "regras.h"

#include "base/municipalities.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/protocolo.h"

namespace sefaz {

namespace {

constexpr auto semValorFiscal = "CT-E EMITIDO EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL";

// ---- What kind of document it is ----

bool normal(const Grupo &c) { return c["ide/tpCTe"].um({"0", "3"}); }
bool complemento(const Grupo &c) { return c["ide/tpCTe"] == "1"; }
bool anulacao(const Grupo &c) { return c["ide/tpCTe"] == "2"; }
bool substituicao(const Grupo &c) { return c["ide/tpCTe"] == "3"; }
bool entreEstados(const Grupo &c) { return c["ide/UFIni"].texto() != c["ide/UFFim"].texto(); }
bool globalizado(const Grupo &c) { return c["ide/indGlobalizado"] == "1"; }

// ---- Its parties ----

struct Parte
{
    const char *grupo;
    int toma; // the code by which toma3 names it
    int falta, CNPJ, CPF, IE, outroEstado, municipio;
};
constexpr Parte partes[] = {{"rem", 0, 460, 415, 416, 419, 418, 532},     {"exped", 1, 461, 428, 429, 432, 431, 534},
                            {"receb", 2, 462, 436, 437, 440, 439, 535},   {"dest", 3, 463, 208, 237, 210, 424, 533},
                            {"ide/toma4", 4, 0, 444, 445, 448, 447, 536}, {"emit", -1, 0, 207, 0, 209, 712, 713}};

Grupo endereco(const Grupo &pessoa)
{
    for (const Grupo &filho : pessoa.filhos())
        if (filho.nome().startsWith("ender")) return filho;
    return {};
}

Grupo tomador(const Grupo &c)
{
    if (c["ide/toma4"]) return c["ide/toma4"];
    return c[partes[std::clamp(c["ide/toma3/toma"].numero(), 0, 3)].grupo];
}

bool temIE(const Grupo &pessoa) { return !SoNumeros(pessoa["IE"].texto()).isEmpty(); }
QString raiz(const QString &cnpj) { return cnpj.left(8); }

bool semMunicipio(int codigo) { return codigo != Municipality::abroad && !Municipality::byCode(codigo); }

// ---- Its documents, values and tax ----

QStringList notas(const Grupo &c) { return c.textos("infCTeNorm/infDoc/infNFe/chave"); }
QStringList anteriores(const Grupo &c) { return c.textos("infCTeNorm/docAnt/emiDocAnt/idDocAnt/idDocAntEle/chCTe"); }

Money doImposto(const Grupo &c, const QString &campo) // "vBC", whatever the group calls it
{
    for (const Grupo &icms : c["imp/ICMS"].filhos())
        for (const char *fim : {"", "STRet", "OutraUF"})
            if (const Grupo valor = icms[campo + fim]) return valor.valor();
    return 0;
}
bool impostoErrado(C &c)
{
    const Money diferenca = Money::proportion(doImposto(c, "vBC"), doImposto(c, "pICMS"), 100) - doImposto(c, "vICMS");
    return diferenca > Money::fromCents(1) || diferenca < Money::fromCents(-1);
}

bool deTransporte(int cfop)
{
    const int sem = cfop % 1000, tipo = cfop / 1000;
    return (sem >= 351 && sem <= 360 && tipo != 7 && tipo != 3) || ((sem == 932 || sem == 206) && tipo != 4)
           || cfop == 7358;
}

// ---- An earlier CT-e that it names ----

QString referido(const Grupo &c)
{
    if (complemento(c)) return c["infCteComp/chCTe"].texto();
    if (anulacao(c)) return c["infCteAnu/chCte"].texto();
    return c["infCTeNorm/infCteSub/chCte"].texto();
}
// Whether one is known that passes the test. What it can't say of an unknown one is that one's own rule.
bool doReferido(C &c, const std::function<bool(const Autorizado &)> &teste)
{
    const Autorizado *outro = c.autorizado(referido(c));
    return outro && teste(*outro);
}
bool diferem(C &c, const QString &caminho)
{
    return doReferido(c, [&](const Autorizado &a) { return a.documento[caminho].texto() != c[caminho].texto(); });
}
bool outraParte(C &c, const char *grupo)
{
    return doReferido(c, [&](const Autorizado &a) { return documentoDe(a.documento[grupo]) != documentoDe(c[grupo]); });
}
int quantosReferem(C &c, const QString &tipo)
{
    return std::ranges::count_if(c.autorizados, [&](const Autorizado *outro) {
        return cStatConfirmado(outro->status) && outro->documento["ide/tpCTe"].texto() == tipo
               && referido(outro->documento) == referido(c);
    });
}

// One rule with three numbers. The order matters: an unknown CT-e breaks none of those that follow.
struct DoReferido
{
    int complemento, anulacao, substituicao;
    const char *motivo;
    bool (*violada)(C &);
};
constexpr DoReferido doReferidos[] = {
    {459, 496, 505, "Falta a chave do CT-e referido", [](C &c) { return referido(c).isEmpty(); }},
    {849, 497, 847, "Chave do CT-e referido inválida", [](C &c) { return chaveErrada(referido(c), "57", c.agora); }},
    {267, 497, 568, "CT-e referido não existe", [](C &c) { return !c.autorizado(referido(c)); }},
    {655, 498, 569, "CT-e referido está cancelado",
     [](C &c) { return doReferido(c, [](auto &a) { return cStatCancelado(a.status); }); }},
    {657, 0, 570, "CT-e referido já foi substituído", [](C &c) { return quantosReferem(c, "3") > 0; }},
    {0, 499, 503, "Só com emissão normal", [](C &c) { return !(c["ide/tpEmis"] == "1"); }},
    {0, 501, 563, "Mais de 60 dias depois do CT-e referido",
     [](C &c) { return doReferido(c, [&](auto &a) { return a.momento.addDays(60) < c.agora; }); }},
    {269, 0, 510, "CT-e referido é de outro emitente", [](C &c) { return outraParte(c, "emit"); }},
    {800, 0, 511, "Remetente difere do CT-e referido", [](C &c) { return outraParte(c, "rem"); }},
    {801, 0, 512, "Destinatário difere do CT-e referido", [](C &c) { return outraParte(c, "dest"); }},
    {802, 0, 550, "Expedidor difere do CT-e referido", [](C &c) { return outraParte(c, "exped"); }},
    {803, 0, 551, "Recebedor difere do CT-e referido", [](C &c) { return outraParte(c, "receb"); }},
    {805, 0, 553, "Inscrição do emitente difere do CT-e referido", [](C &c) { return diferem(c, "emit/IE"); }},
    {811, 0, 559, "UF de início difere do CT-e referido", [](C &c) { return diferem(c, "ide/UFIni"); }},
    {812, 0, 560, "UF de fim difere do CT-e referido", [](C &c) { return diferem(c, "ide/UFFim"); }},
    {835, 0, 834, "Tipo de serviço difere do CT-e referido", [](C &c) { return diferem(c, "ide/tpServ"); }}};

// ---- The rules of each party ----

void regrasDaParte(Regras &regras, const Parte &p)
{
    const QString quem = p.grupo;
    if (p.falta)
        regras.push_back({p.falta, "Tomador informado sem o grupo " + quem,
                          [=](C &c) { return c["ide/toma3/toma"].texto() == QString::number(p.toma) && !c[quem]; }});
    regras.push_back({p.CNPJ, "CNPJ inválido: " + quem, [=](C &c) {
                          const Grupo cnpj = c[quem]["CNPJ"];
                          return cnpj && !cnpj.um({"00000000000000"}) && !CNPJValido(cnpj.texto());
                      }});
    regras.push_back(
        {p.CPF, "CPF inválido: " + quem, [=](C &c) { return c[quem]["CPF"] && !CPFValido(c[quem]["CPF"].texto()); }});
    regras.push_back({p.IE, "Inscrição estadual inválida: " + quem, [=](C &c) {
                          return temIE(c[quem])
                                 && !InscricaoEstadualValida(c[quem]["IE"].texto(), endereco(c[quem])["UF"].texto());
                      }});
    regras.push_back({p.municipio, "Município inexistente: " + quem,
                      [=](C &c) { return c[quem] && semMunicipio(endereco(c[quem])["cMun"].numero()); }});
    regras.push_back({p.outroEstado, "Município de outro estado: " + quem, [=](C &c) {
                          const Grupo ender = endereco(c[quem]);
                          return ender && outroMunicipio(ender["cMun"].numero(), ender["UF"].texto());
                      }});
}

Regras tabela()
{
    Regras regras{
        // ---- The document as a whole ----
        {646, "Razão social de teste em homologação",
         [](C &c) {
             return c["ide/tpAmb"] == "2" && std::ranges::any_of(partes, [&](const Parte &p) {
                        return p.toma >= 0 && p.toma < 4 && c[p.grupo] && !c[p.grupo]["xNome"].um({semValorFiscal});
                    });
         }},
        {670, "Série reservada", [](C &c) { return c["ide/serie"].numero() >= 890 && c["ide/serie"].numero() <= 899; }},
        {247, "UF do emitente difere da UF do serviço",
         [](C &c) {
             return c["ide/cUF"].texto() != c.chave.left(2) || (!c.cUF.isEmpty() && c.cUF != c.chave.left(2))
                    || CodigoUFDeSigla(c["emit/enderEmit/UF"].texto()) != c["ide/cUF"].numero();
         }},
        {586, "dhCont e xJust só com tpEmis 5",
         [](C &c) {
             return bool(c["ide/dhCont"]) != (c["ide/tpEmis"] == "5") || bool(c["ide/xJust"]) != bool(c["ide/dhCont"]);
         }},
        {588, "Contingência depois da emissão",
         [](C &c) { return c["ide/dhCont"] && c["ide/dhCont"].momento() > c["ide/dhEmi"].momento(); }},
        {516, "tpEmis não é o da contingência", [](C &c) { return c.contingencia != c["ide/tpEmis"].um({"7", "8"}); }},
        {247, "A SVC não atende a UF do emitente",
         [](C &c) {
             const bool doRioGrande = c["emit/enderEmit/UF"].um({"AP", "MS", "MT", "PE", "RR", "SP"});
             return c.contingencia && doRioGrande != (c["ide/tpEmis"] == "7");
         }},
        {517, "Em contingência só CT-e normal", [](C &c) { return c.contingencia && !(c["ide/tpCTe"] == "0"); }},
        {732, "Modelo da chave", [](C &c) { return ModeloDaChave(c.chave) != u"57"; }},
        {227, "A chave não é a dos campos",
         [](C &c) {
             const Grupo ide = c["ide"];
             return c.chave
                    != ComporChaveAcesso(ide["cUF"].numero(), documentoDe(c["emit"]), ide["serie"].numero(),
                                         ide["dhEmi"].momento().date(), ide["nCT"].numero(), ide["tpEmis"].numero(),
                                         ide["cCT"].numero(), 57);
         }},
        {253, "Dígito da chave", [](C &c) { return c["ide/cDV"].texto() != c.chave.right(1); }},
        {458, "Falta infCTeNorm", [](C &c) { return normal(c) && !c["infCTeNorm"]; }},
        {481, "Tomador contribuinte sem inscrição estadual",
         [](C &c) { return c["ide/indIEToma"] == "1" && tomador(c) && !temIE(tomador(c)); }},
        {482, "Tomador isento com inscrição estadual",
         [](C &c) { return c["ide/indIEToma"] == "2" && !(tomador(c)["IE"] == "ISENTO"); }},
        {617, "UF do tomador não aceita isento",
         [](C &c) {
             return c["ide/indIEToma"] == "2"
                    && endereco(tomador(c))["UF"].um(
                        {"AM", "BA", "CE", "GO", "MG", "MS", "MT", "PE", "RN", "SE", "SP"});
         }},
        {212, "Emissão posterior ao recebimento", [](C &c) { return c["ide/dhEmi"].momento() > c.agora.addSecs(300); }},
        {228, "Emissão muito atrasada",
         [](C &c) {
             return !c["ide/tpEmis"].um({"4", "5"}) && c["ide/dhEmi"].momento().addSecs(168 * 3600) < c.agora;
         }},

        // ---- Cargo and documents carried ----
        {581, "Falta o valor da carga",
         [](C &c) { return normal(c) && !(c["ide/modal"] == "05") && !c["infCTeNorm/infCarga/vCarga"]; }},
        {693, "Falta o documento transportado",
         [](C &c) { return normal(c) && c["ide/tpServ"].um({"0", "1", "2"}) && !c["infCTeNorm/infDoc"]; }},
        {694, "Documento transportado indevido",
         [](C &c) { return normal(c) && c["ide/tpServ"].um({"3", "4"}) && c["infCTeNorm/infDoc"]; }},
        {601, "Mais de 2000 documentos", [](C &c) { return c["infCTeNorm/infDoc"].filhos().size() > 2000; }},
        {527, "NF-e em duplicidade", [](C &c) { return repetidos(notas(c)); }},
        {843, "Chave de NF-e inválida",
         [](C &c) {
             return std::ranges::any_of(notas(c),
                                        [&](const QString &nota) { return chaveErrada(nota, "55", c.agora); });
         }},
        {540, "Nota de papel de quem emite NF-e", // every contributor does
         [](C &c) { return entreEstados(c) && c["infCTeNorm/infDoc/infNF"] && temIE(c["rem"]); }},
        {813, "Cupom entre dois estados",
         [](C &c) { return entreEstados(c) && c["infCTeNorm/infDoc/infOutros/tpDoc"].um({"59", "65"}); }},
        {729, "Notas de vários emitentes",
         [](C &c) {
             QStringList emitentes;
             for (const QString &nota : notas(c)) emitentes << DocumentoEmitenteDaChave(nota);
             emitentes.removeDuplicates();
             return emitentes.size() > 1 && !globalizado(c);
         }},
        {730, "Remetente ou destinatário DIVERSOS",
         [](C &c) { return !globalizado(c) && (c["rem/xNome"] == "DIVERSOS" || c["dest/xNome"] == "DIVERSOS"); }},

        // ---- Values, tax, CFOP ----
        {650, "Valor da prestação acima do limite",
         [](C &c) { return c["vPrest/vTPrest"].valor() > Money::fromCents(999999999); }},
        {531, "Valor a receber maior que o da prestação",
         [](C &c) { return c["vPrest/vRec"].valor() > c["vPrest/vTPrest"].valor(); }},
        {675, "ICMS não é base vezes alíquota", impostoErrado},
        {676, "CFOP não é de transporte", [](C &c) { return !deTransporte(c["ide/CFOP"].numero()); }},
        {519, "CFOP não é o do percurso",
         [](C &c) {
             return !c["ide/CFOP"].texto().startsWith(c["ide/UFFim"] == "EX" ? u'7' : entreEstados(c) ? u'6' : u'5');
         }},
        {524, "Início em outro estado pede CFOP 5932 ou 6932",
         [](C &c) {
             return !c["ide/UFIni"].um({c["emit/enderEmit/UF"].texto(), "EX"}) && !(c["ide/UFFim"] == "EX")
                    && !c["ide/CFOP"].um({"5932", "6932"});
         }},
        {908, "CFOP 5932 e 6932 são de início em outro estado",
         [](C &c) {
             return c["ide/UFIni"].um({c["emit/enderEmit/UF"].texto()}) && c["ide/CFOP"].um({"5932", "6932"});
         }},

        // ---- Kinds of service ----
        {469, "Falta remetente ou destinatário",
         [](C &c) { return c["ide/tpServ"].um({"0", "1", "2"}) && !(c["rem"] && c["dest"]); }},
        {474, "Falta expedidor ou recebedor",
         [](C &c) { return c["ide/tpServ"].um({"3", "4"}) && !(c["exped"] && c["receb"]); }},
        {651, "Falta o CT-e multimodal",
         [](C &c) { return normal(c) && c["ide/tpServ"] == "4" && !c["infCTeNorm/infServVinc/infCTeMultimodal"]; }},
        {814, "CT-e multimodal indevido",
         [](C &c) { return !(c["ide/tpServ"] == "4") && c["infCTeNorm/infServVinc"]; }},
        {667, "Tomador não emitiu o CT-e multimodal",
         [](C &c) {
             return std::ranges::any_of(
                 c.textos("infCTeNorm/infServVinc/infCTeMultimodal/chCTeMultimodal"), [&](const QString &chave) {
                     return raiz(DocumentoEmitenteDaChave(chave)) != raiz(documentoDe(tomador(c)));
                 });
         }},
        {521, "Falta o documento anterior",
         [](C &c) { return normal(c) && c["ide/tpServ"].um({"1", "2", "3"}) && !c["infCTeNorm/docAnt"]; }},
        {747, "Documento anterior em serviço normal",
         [](C &c) { return c["ide/tpServ"] == "0" && c["infCTeNorm/docAnt"]; }},
        {543, "CT-e anterior em duplicidade", [](C &c) { return repetidos(anteriores(c)); }},
        {844, "Chave de CT-e anterior inválida",
         [](C &c) {
             return std::ranges::any_of(anteriores(c),
                                        [&](const QString &chave) { return chaveErrada(chave, "57", c.agora); });
         }},
        {733, "CT-e anterior não é do emissor anterior",
         [](C &c) {
             return std::ranges::any_of(c.todos("infCTeNorm/docAnt/emiDocAnt"), [](const Grupo &emissor) {
                 return std::ranges::any_of(emissor.textos("idDocAnt/idDocAntEle/chCTe"), [&](const QString &chave) {
                     return DocumentoEmitenteDaChave(chave) != documentoDe(emissor);
                 });
             });
         }},
        {745, "Tomador não é o emissor anterior",
         [](C &c) {
             return std::ranges::any_of(c.todos("infCTeNorm/docAnt/emiDocAnt"), [&](const Grupo &emissor) {
                 return raiz(documentoDe(emissor)) != raiz(documentoDe(tomador(c)));
             });
         }},
        {746, "Tipo de serviço inválido para o tomador",
         [](C &c) {
             return c["ide/tpServ"] == "0" && c["ide/tpCTe"] == "0" && c["ide/indIEToma"] == "1"
                    && !c["ide/toma3/toma"].um({"0", "3"}) && c.transportadoras.contains(documentoDe(tomador(c)));
         }},

        // ---- Parties and places ----
        {229, "Falta a inscrição estadual do emitente", [](C &c) { return !temIE(c["emit"]); }},
        {235, "Inscrição SUFRAMA inválida",
         [](C &c) { return c["dest/ISUF"] && !InscricaoSuframaValida(c["dest/ISUF"].texto()); }},
        {251, "SUFRAMA fora da sua área",
         [](C &c) { return c["dest/ISUF"] && !c["dest/enderDest/UF"].um({"AC", "AM", "AP", "RO", "RR"}); }},
        {799, "Tomador de toma4 é outra parte",
         [](C &c) {
             const Grupo outro = c["ide/toma4"];
             return outro && std::ranges::any_of(partes, [&](const Parte &p) {
                        return p.toma >= 0 && p.toma < 4 && documentoDe(c[p.grupo]) == documentoDe(outro);
                    });
         }},
        {699, "Autorizado com CNPJ ou CPF inválido",
         [](C &c) {
             return std::ranges::any_of(c.todos("autXML"),
                                        [](const Grupo &a) { return !CNPJouCPFValido(documentoDe(a)); });
         }},
        {715, "Autorizado em duplicidade",
         [](C &c) { return repetidos(c.textos("autXML/CNPJ") + c.textos("autXML/CPF")); }},
        {828, "Autorizado é parte do documento",
         [](C &c) {
             return std::ranges::any_of(c.todos("autXML"), [&](const Grupo &a) {
                 return std::ranges::any_of(partes,
                                            [&](const Parte &p) { return documentoDe(c[p.grupo]) == documentoDe(a); });
             });
         }},

        // ---- Complement, annulment, substitution: what each has of its own ----
        {491, "Só se complementa um CT-e normal ou de substituição",
         [](C &c) {
             return complemento(c) && doReferido(c, [](auto &a) { return !a.documento["ide/tpCTe"].um({"0", "3"}); });
         }},
        {520, "Mais de dez complementos", [](C &c) { return complemento(c) && quantosReferem(c, "1") >= 10; }},
        {804, "Tomador difere do CT-e complementado",
         [](C &c) {
             return complemento(c) && doReferido(c, [&](auto &a) {
                        return documentoDe(tomador(a.documento)) != documentoDe(tomador(c));
                    });
         }},
        {500, "Só se anula um CT-e normal ou de substituição",
         [](C &c) { return anulacao(c) && doReferido(c, [](auto &a) { return !normal(a.documento); }); }},
        {502, "Valor ou ICMS difere do CT-e anulado",
         [](C &c) {
             return anulacao(c) && (diferem(c, "vPrest/vTPrest") || doReferido(c, [&](auto &a) {
                                        return doImposto(a.documento, "vICMS") != doImposto(c, "vICMS");
                                    }));
         }},
        {659, "CT-e substituído tem complemento", [](C &c) { return substituicao(c) && quantosReferem(c, "1") > 0; }},
        {734, "Notas diferem das do CT-e substituído",
         [](C &c) {
             const auto emOrdem = [](QStringList chaves) { return chaves.sort(), chaves; };
             return substituicao(c)
                    && doReferido(c, [&](auto &a) { return emOrdem(notas(a.documento)) != emOrdem(notas(c)); });
         }},
        {738, "indAlteraToma não diz se o tomador mudou",
         [](C &c) {
             return substituicao(c) && diferem(c, "ide/toma3/toma") != bool(c["infCTeNorm/infCteSub/indAlteraToma"]);
         }},
    };
    for (const Parte &parte : partes) regrasDaParte(regras, parte);

    for (const auto &[fim, outroEstado, municipio] :
         {std::tuple{"Env", 493, 537}, {"Ini", 456, 541}, {"Fim", 414, 542}}) {
        const QString cMun = QString("ide/cMun") + fim, uf = QString("ide/UF") + fim;
        regras.push_back(
            {municipio, "Município inexistente: " + cMun, [=](C &c) { return semMunicipio(c[cMun].numero()); }});
        regras.push_back({outroEstado, "Município de outro estado: " + cMun,
                          [=](C &c) { return outroMunicipio(c[cMun].numero(), c[uf].texto()); }});
    }
    for (const DoReferido &regra : doReferidos)
        for (const auto &[tipo, cStat] :
             {std::pair{"1", regra.complemento}, {"2", regra.anulacao}, {"3", regra.substituicao}})
            if (cStat)
                regras.push_back(
                    {cStat, regra.motivo, [=](C &c) { return c["ide/tpCTe"] == tipo && regra.violada(c); }});
    return regras;
}

} // namespace

const Regras &regrasDoCTe()
{
    static const Regras regras = tabela();
    return regras;
}

} // namespace sefaz
