#include "cte/leiaute.h"

#include "base/rotinas.h"
#include "dfe/auxiliar.h"

#include <algorithm>

namespace cte {

using enum TcteTipoCTe;
using enum TcteTipoServico;
using enum TdfeCSTIcms;

void LeiauteCTe::infCte()
{
    ide();
    complemento();
    emitente();
    partes();
    if (se(!modelo(64))) {
        vPrest();
        imp();
        infCTeNorm();
        infCteComp();
        infCteAnu();
    }
    autXML();
    infRespTec(CTe.infRespTec, v3());
}

// ---- Identification ------------------------------------------------------------------------------------------------

void LeiauteCTe::ide()
{
    const auto g = grupo("ide", "#004");
    if (!g) return;
    TIde &ide = CTe.ide;
    campo(tcInt, "#005", "cUF", 2, 2, 1, ide.cUF, "Código da UF (Unidade da Federação)");
    alerta("#005", "cUF", "Código da UF (Unidade da Federação)", CodigoUFValido(ide.cUF));
    campoExigido(tcInt, "#006", "cCT", 8, 8, 1, ide.cCT, "Número da Nota Fiscal Eletrônica");
    campoExigido(tcInt, "#007", "CFOP", 4, 4, 1, ide.CFOP, "CFOP");
    campo(tcStr, "#008", "natOp", 1, 60, 1, ide.natOp, "Descrição da Natureza da Operação");
    if (!v3()) campo(tcStr, "#009", "forPag", 1, 1, 1, ide.forPag, "Indicador da forma de pagamento");
    campoExigido(tcInt, "#010", "mod", 2, 2, 1, ide.modelo, "Modelo");
    campo(tcInt, "#011", "serie", 1, 3, 1, ide.serie, "Série do Documento Fiscal");
    campo(tcInt, "#012", "nCT", 1, 9, 1, ide.nCT, "Número do Documento Fiscal");
    dataHora("#013", "dhEmi", ide.dhEmi);
    campo(tcStr, "#014", "tpImp", 1, 1, 1, ide.tpImp, "Formato de Impressão do Documento Auxiliar");
    campo(tcStr, "#015", "tpEmis", 1, 1, 1, ide.tpEmis, "Forma de Emissão do DF-e");
    campo(tcInt, "#016", "cDV", 1, 1, 1, ide.cDV, "Dígito Verificador");
    campo(tcStr, "#017", "tpAmb", 1, 1, 1, ide.tpAmb, "Identificação do Ambiente");
    campo(tcStr, "#018", "tpCTe", 1, 1, 1, ide.tpCTe, "Tipo do Conhecimento");
    if (se(!modelo(64))) campo(tcStr, "#019", "procEmi", 1, 1, 1, ide.procEmi, "Processo de emissão do DF-e");
    campo(tcStr, "#020", "verProc", 1, 20, 1, ide.verProc, "Versão do Processo de emissão do DF-e");
    if (v3() && modelo(57)) indicador("#020", "indGlobalizado", ide.indGlobalizado, "Indicador de CT-e Globalizado");
    if (!v3())
        chave(tcStr, "#021", "refCTE", 0, ide.refCTe, "Chave de acesso do CT-e referenciado",
              "Chave de acesso do CT-e referenciado");
    municipio("#022", "cMunEnv", ide.cMunEnv, "Código do Município onde o CT-e está sendo emitido");
    campo(tcStr, "#023", "xMunEnv", 2, 60, 1, ide.xMunEnv, "Nome do Município");
    uf("#024", "UFEnv", ide.UFEnv);
    campo(tcStr, "#025", "modal", 2, 2, 1, ide.modal, "Tipo de Modal");
    campo(tcStr, "#026", "tpServ", 1, 1, 1, ide.tpServ, "Tipo do Serviço");
    if (v3() && modelo(67)) campo(tcStr, "#035", "indIEToma", 1, 1, 1, ide.indIEToma, "Indicador de I.E. do tomador");
    if (se(!modelo(64))) percurso();
    if (se(modelo(57))) {
        campo(tcStr, "#033", "retira", 1, 1, 1, ide.retira, "Recebedor retira na Filial?");
        campo(tcStr, "#034", "xDetRetira", 1, 160, 0, ide.xDetRetira, "Detalhes da Retirada");
    }
    if (v3() && !modelo(67)) campo(tcStr, "#035", "indIEToma", 1, 1, 1, ide.indIEToma, "Indicador de I.E. do tomador");
    if (se(modelo(64))) {
        dataHora("#013", "dhSaidaOrig", ide.dhSaidaOrig);
        dataHora("#013", "dhChegadaDest", ide.dhChegadaDest);
    }
    if (modelo(67)) {
        for (auto &estado : lista("infPercurso", "#023", ide.infPercurso, "25"))
            campo(tcStr, "#024", "UFPer", 2, 2, 1, estado.UFPer, "Sigla da UF do percurso do veículo");
    } else {
        tomador();
    }
    if (se(ide.tpEmis == TdfeTipoEmissao::teFSDA)) {
        dataHora("#057", "dhCont", ide.dhCont, "Data e Hora de entrada em contingência");
        campo(tcStr, "#058", "xJust", 15, 256, 1, ide.xJust, "Justificativa de entrada em contingência");
    }
}

// Where the service begins and ends. Only the CT-e OS may leave it open.
void LeiauteCTe::percurso()
{
    TIde &ide = CTe.ide;
    const bool exigido = !modelo(67);
    campo(tcInt, "#027", "cMunIni", 7, 7, exigido, ide.cMunIni, "Código do Município onde o CT-e está sendo emitido");
    campo(tcStr, "#028", "xMunIni", 2, 60, exigido, ide.xMunIni, "Nome do Município");
    campo(tcStr, "#029", "UFIni", 2, 2, exigido, ide.UFIni, "Sigla da UF");
    campo(tcInt, "#030", "cMunFim", 7, 7, exigido, ide.cMunFim, "Código do Município onde o CT-e está sendo emitido");
    campo(tcStr, "#031", "xMunFim", 2, 60, exigido, ide.xMunFim, "Nome do Município");
    campo(tcStr, "#032", "UFFim", 2, 2, exigido, ide.UFFim, "Sigla da UF");
    if (!exigido) return;
    alerta("#027", "cMunIni", "Código do Município onde o CT-e está sendo emitido", MunicipioValido(ide.cMunIni));
    alerta("#029", "UFIni", "Sigla da UF", SiglaUFValida(ide.UFIni));
    alerta("#030", "cMunFim", "Código do Município onde o CT-e está sendo emitido", MunicipioValido(ide.cMunFim));
    alerta("#032", "UFFim", "Sigla da UF", SiglaUFValida(ide.UFFim));
}

// Who pays: one of the parties, or somebody else.
void LeiauteCTe::tomador()
{
    TIde &ide = CTe.ide;
    const char *indicador = !v3() ? "toma03" : modelo(64) ? "toma" : "toma3";
    if (auto g = grupo(umDe({"toma03", "toma3", "toma"}, indicador), "#035", !cheio(ide.toma4.xNome)))
        campo(tcStr, "#036", "toma", 1, 1, 1, ide.toma03.Toma, "Tomador do Serviço");

    const char *outro = modelo(64) ? "tomaTerceiro" : "toma4";
    if (auto g = grupo(umDe({"toma4", "tomaTerceiro"}, outro), "#037", cheio(ide.toma4.IE) || cheio(ide.toma4.xNome))) {
        campo(tcStr, "#038", "toma", 1, 1, 1, ide.toma4.toma, "Tomador do Serviço");
        if (lendo()) ide.toma03.Toma = ide.toma4.toma;
        pessoa(39, 41, ide.toma4, ide.toma4.xNome, "enderToma", ide.toma4.enderToma);
    }
}

// ---- Complement ----------------------------------------------------------------------------------------------------

void LeiauteCTe::complemento()
{
    TCompl &c = CTe.compl_;
    const TFluxo &f = c.fluxo;
    const bool comFluxo = !modelo(64) && (cheio(f.xOrig) || cheio(f.xDest) || cheio(f.xRota) || !f.pass.empty());
    const bool deCarga = !modelo(64) && !modelo(67);
    const bool comEntrega = deCarga && c.Entrega.TipoData != TcteTipoDataPeriodo::tdNaoInformado
                            && c.Entrega.TipoHora != TcteTipoHorarioIntervalo::thNaoInformado;
    const bool escrever = cheio(c.xCaracAd) || cheio(c.xCaracSer) || cheio(c.xEmi) || cheio(c.xObs)
                          || !c.ObsCont.empty() || !c.ObsFisco.empty() || comFluxo || comEntrega
                          || (deCarga && (cheio(c.origCalc) || cheio(c.destCalc)));
    const auto g = grupo("compl", "#059", escrever);
    if (!g) return;

    campo(tcStr, "#060", "xCaracAd", 1, 15, 0, c.xCaracAd, "Característica adicional do transporte");
    campo(tcStr, "#061", "xCaracSer", 1, 30, 0, c.xCaracSer, "Característica adicional do serviço");
    campo(tcStr, "#062", "xEmi", 1, 20, 0, c.xEmi, "Funcionário emissor do CT-e");
    if (auto g = grupo("fluxo", "#063", comFluxo)) {
        campo(tcStr, "#064", "xOrig", 1, 60, 0, c.fluxo.xOrig, "Sigla ou código interno de Origem");
        for (auto &passagem : lista("pass", "#065", c.fluxo.pass, "990", "Passagens"))
            campo(tcStr, "#066", "xPass", 1, 15, 1, passagem.xPass, "Sigla ou código interno da Passagem");
        campo(tcStr, "#067", "xDest", 1, 60, 0, c.fluxo.xDest, "Sigla ou código interno do Destino");
        campo(tcStr, "#068", "xRota", 1, 10, 0, c.fluxo.xRota, "Código da Rota de Entrega");
    }
    if (lendo()) {
        c.Entrega.TipoData = TcteTipoDataPeriodo::tdNaoInformado;
        c.Entrega.TipoHora = TcteTipoHorarioIntervalo::thNaoInformado;
    }
    if (auto g = grupo("Entrega", "#069", comEntrega)) this->entrega();
    if (se(deCarga)) {
        campo(tcStr, "#088", "origCalc", 2, 40, 0, c.origCalc, "Município de origem para efeito de cálculo do frete");
        campo(tcStr, "#089", "destCalc", 2, 40, 0, c.destCalc, "Município de destino para efeito de cálculo do frete");
    }
    campo(tcStr, "#090", "xObs", 1, 2000, 0, c.xObs, "Observações Gerais");

    for (auto &obs : lista("ObsCont", "#092", c.ObsCont, "xCampo", &TObsContCollectionItem::xCampo))
        campo(tcStr, "#093", "xTexto", 1, 160, 1, obs.xTexto, "Observações de interesse do contribuinte");
    maximo("10", c.ObsCont.size(), "#091", "ObsCont", "Observações de interesse do contribuinte");
    for (auto &obs : lista("ObsFisco", "#095", c.ObsFisco, "xCampo", &TObsContCollectionItem::xCampo))
        campo(tcStr, "#096", "xTexto", 1, 60, 1, obs.xTexto, "Observações de interesse do fisco");
    maximo("10", c.ObsFisco.size(), "#094", "ObsFisco", "Observações de interesse do fisco");
}

// One group for the date and one for the time. The reader tells their kind by the group that it finds.
void LeiauteCTe::entrega()
{
    using enum TcteTipoDataPeriodo;
    using enum TcteTipoHorarioIntervalo;
    TEntrega &e = CTe.compl_.Entrega;
    const TcteTipoDataPeriodo data = e.TipoData;
    const TcteTipoHorarioIntervalo hora = e.TipoHora;
    const char *tpPer = "Tipo de data/período programado para entrega";
    const char *tpHor = "Tipo de hora para entrega";

    if (auto g = grupo("semData", "#070", data == tdSemData)) {
        campo(tcStr, "#071", "tpPer", 1, 1, 1, e.semData.tpPer, tpPer);
        if (lendo()) e.TipoData = tdSemData;
    }
    if (auto g = grupo("comData", "#072", data == tdNaData || data == tdAteData || data == tdApartirData)) {
        campo(tcStr, "#073", "tpPer", 1, 1, 1, e.comData.tpPer, tpPer);
        campo(tcDat, "#074", "dProg", 10, 10, 1, e.comData.dProg, "Data programada");
        if (lendo()) e.TipoData = tdNaData;
    }
    if (auto g = grupo("noPeriodo", "#075", data == tdNoPeriodo)) {
        campo(tcStr, "#076", "tpPer", 1, 1, 1, e.noPeriodo.tpPer, tpPer);
        campo(tcDat, "#077", "dIni", 10, 10, 1, e.noPeriodo.dIni, "Data inicial");
        campo(tcDat, "#078", "dFim", 10, 10, 1, e.noPeriodo.dFim, "Data final");
        if (lendo()) e.TipoData = tdNoPeriodo;
    }
    if (auto g = grupo("semHora", "#079", hora == thSemHorario)) {
        campo(tcStr, "#080", "tpHor", 1, 1, 1, e.semHora.tpHor, tpHor);
        if (lendo()) e.TipoHora = thSemHorario;
    }
    if (auto g = grupo("comHora", "#081", hora == thNoHorario || hora == thAteHorario || hora == thApartirHorario)) {
        campo(tcStr, "#082", "tpHor", 1, 1, 1, e.comHora.tpHor, tpHor);
        this->hora("#083", "hProg", e.comHora.hProg, "Hora programada");
        if (lendo()) e.TipoHora = thNoHorario;
    }
    if (auto g = grupo("noInter", "#084", hora == thNoIntervalo)) {
        campo(tcStr, "#085", "tpHor", 1, 1, 1, e.noInter.tpHor, tpHor);
        this->hora("#086", "hIni", e.noInter.hIni, "Hora inicial");
        this->hora("#087", "hFim", e.noInter.hFim, "Hora final");
        if (lendo()) e.TipoHora = thNoIntervalo;
    }
}

// ---- Parties -------------------------------------------------------------------------------------------------------

void LeiauteCTe::emitente()
{
    const auto g = grupo("emit", "#097");
    if (!g) return;
    TEmit &emitente = CTe.emit_;
    cnpj("#098", emitente.CNPJ);
    ieDigitos("#099", emitente.IE, emitente.enderEmit.UF);
    if (se(v3() && modelo(57)))
        digitos(tcStr, "#100", "IEST", 2, 14, 0, emitente.IEST, "Inscrição Estadual do Substituto tributário");
    campo(tcStr, "#101", "xNome", 2, 60, 1, emitente.xNome, "Razão Social ou Nome");
    campo(tcStr, "#102", "xFant", 2, 60, 0, emitente.xFant, "Nome de Fantasia");
    endereco("enderEmit", 102, emitente.enderEmit);
    campo(tcStr, "#", "CRT", 1, 1, 0, emitente.CRT, "Código do Regime Tributário");
}

void LeiauteCTe::partes()
{
    if (modelo(67)) {
        if (auto g = grupo("toma", "#063", cheio(CTe.toma.IE) || cheio(CTe.toma.xNome)))
            pessoa(64, 67, CTe.toma, CTe.toma.xNome, "enderToma", CTe.toma.enderToma);
        return;
    }
    parte("rem", 112, CTe.rem, "enderReme", CTe.rem.enderReme);
    if (se(!modelo(64))) {
        parte("exped", 142, CTe.exped, "enderExped", CTe.exped.enderExped);
        parte("receb", 160, CTe.receb, "enderReceb", CTe.receb.enderReceb);
    }
    parte("dest", 178, CTe.dest, "enderDest", CTe.dest.enderDest);
    if (se(modelo(64))) {
        endereco("origem", 117, CTe.origem, !CTe.origem.xLgr.isEmpty());
        endereco("destino", 127, CTe.destino, !CTe.destino.xLgr.isEmpty());
        detGTV();
    }
}

template <class Parte, class Endereco>
void LeiauteCTe::parte(const char *tag, int id, Parte &parte, const char *tagEndereco, Endereco &ender)
{
    const auto g = grupo(tag, Id(id), cheio(parte.CNPJCPF) || cheio(parte.xNome));
    if (!g) return;
    QString semValor = QStringLiteral("CT-E EMITIDO EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL");
    const bool teste = !lendo() && CTe.ide.tpAmb == TdfeTipoAmbiente::taHomologacao;
    pessoa(id + 1, id + 3, parte, teste ? semValor : parte.xNome, tagEndereco, ender);

    // Older documents also name a place, and before 2.00 the sender's group held the carried documents.
    if constexpr (requires { parte.locColeta; }) {
        local("locColeta", parte.locColeta);
        if (lendo() && CTe.infCTe.versao < 2) documentos();
    }
    if constexpr (requires { parte.locEnt; }) local("locEnt", parte.locEnt);
}

template <class Pessoa, class Endereco>
void LeiauteCTe::pessoa(int idCNPJ, int idIE, Pessoa &pessoa, QString &xNome, const char *tagEndereco, Endereco &ender)
{
    int id = idIE;
    cnpjCpf(Id(idCNPJ), Id(idCNPJ + 1), pessoa.CNPJCPF, ender.cPais);
    ie(Id(id++), 0, 0, pessoa.IE, ender.UF);
    campo(tcStr, Id(id++), "xNome", 2, 60, 1, xNome, "Razão Social ou Nome");
    if constexpr (requires { pessoa.xFant; })
        campo(tcStr, Id(id++), "xFant", 2, 60, 0, pessoa.xFant, "Nome de Fantasia");
    fone(Id(id++), pessoa.fone);
    if constexpr (requires { pessoa.ISUF; }) suframa(Id(id++), "ISUF", 8, pessoa.ISUF);
    endereco(tagEndereco, id, ender);
    campo(tcStr, Id(id + 11), "email", 1, 60, 0, pessoa.email, "Endereço de e-mail");
}

// Read from older documents, no longer written.
void LeiauteCTe::local(const char *tag, TLocal &local)
{
    const auto g = grupo(tag, {}, false);
    if (!g) return;
    cnpjCpf({}, {}, local.CNPJCPF);
    ler("xNome", local.xNome);
    ler("xLgr", local.xLgr);
    ler("nro", local.nro);
    ler("xCpl", local.xCpl);
    ler("xBairro", local.xBairro);
    ler("cMun", local.cMun);
    ler("xMun", local.xMun);
    ler("UF", local.UF);
}

// ---- Values and taxes ----------------------------------------------------------------------------------------------

void LeiauteCTe::vPrest()
{
    const auto g = grupo("vPrest", "#208");
    if (!g) return;
    campo(tcDe2, "#209", "vTPrest", 1, 15, 1, CTe.vPrest.vTPrest, "Valor total da prestação do serviço");
    campo(tcDe2, "#210", "vRec", 1, 15, 1, CTe.vPrest.vRec, "Valor a Receber");

    auto escritos = CTe.vPrest.Comp;
    std::erase_if(escritos, [](const auto &comp) { return !cheio(comp.xNome) || comp.vComp.isZero(); });
    for (auto &componente : lista("Comp", "#211", lendo() ? CTe.vPrest.Comp : escritos)) {
        campo(tcStr, "#212", "xNome", 1, 15, 1, componente.xNome, "Nome do Componente");
        campo(tcDe2, "#213", "vComp", 1, 15, 1, componente.vComp, "Valor do Componente");
    }
}

void LeiauteCTe::imp()
{
    const auto g = grupo("imp", "#214");
    if (!g) return;
    if (auto g = grupo("ICMS", "#215")) ICMS();
    campo(tcDe2, "#250", "vTotTrib", 1, 15, 0, CTe.imp.vTotTrib, "Valor do Componente");
    campo(tcStr, "#251", "infAdFisco", 1, 2000, 0, CTe.imp.infAdFisco, "Informações adicionais de interesse do Fisco");
    ICMSUFFim();
    if (se(v3() && modelo(67))) infTribFed();
}

// The tax situation chooses one group; the reader tells the situation by the group and its code.
void LeiauteCTe::ICMS()
{
    TICMS &icms = CTe.imp.ICMS;
    const TdfeCSTIcms situacao = icms.SituTrib;
    const char *vBC = "Valor da BC do ICMS", *pICMS = "Alíquota do imposto", *vICMS = "Valor do ICMS";
    const char *pRedBC = "Percentual da Redução de BC", *vCred = "Valor do Crédito outorgado/presumido";

    if (auto g = grupo("ICMS00", "#216", situacao == cst00); g && cst("#217", icms.ICMS00.CST, {cst00})) {
        campo(tcDe2, "#218", "vBC", 1, 15, 1, icms.ICMS00.vBC, vBC);
        campo(tcDe2, "#219", "pICMS", 1, 5, 1, icms.ICMS00.pICMS, pICMS);
        campo(tcDe2, "#220", "vICMS", 1, 15, 1, icms.ICMS00.vICMS, vICMS);
    }
    if (auto g = grupo("ICMS20", "#221", situacao == cst20); g && cst("#222", icms.ICMS20.CST, {cst20})) {
        campo(tcDe2, "#223", "pRedBC", 1, 5, 1, icms.ICMS20.pRedBC, pRedBC);
        campo(tcDe2, "#224", "vBC", 1, 15, 1, icms.ICMS20.vBC, vBC);
        campo(tcDe2, "#225", "pICMS", 1, 5, 1, icms.ICMS20.pICMS, pICMS);
        campo(tcDe2, "#226", "vICMS", 1, 15, 1, icms.ICMS20.vICMS, vICMS);
    }
    if (auto g = grupo("ICMS45", "#227", situacao == cst40 || situacao == cst41 || situacao == cst51))
        cst("#228", icms.ICMS45.CST, {cst40, cst41, cst51});
    if (auto g = grupo("ICMS60", "#229", situacao == cst60); g && cst("#230", icms.ICMS60.CST, {cst60})) {
        campo(tcDe2, "#231", "vBCSTRet", 1, 15, 1, icms.ICMS60.vBCSTRet, vBC);
        campo(tcDe2, "#232", "vICMSSTRet", 1, 15, 1, icms.ICMS60.vICMSSTRet, vICMS);
        campo(tcDe2, "#233", "pICMSSTRet", 1, 5, 1, icms.ICMS60.pICMSSTRet, pICMS);
        campo(tcDe2, "#234", "vCred", 1, 15, 0, icms.ICMS60.vCred, vCred);
    }
    if (auto g = grupo("ICMS90", "#235", situacao == cst90); g && cst("#236", icms.ICMS90.CST, {cst90})) {
        campo(tcDe2, "#237", "pRedBC", 1, 5, 0, icms.ICMS90.pRedBC, pRedBC);
        campo(tcDe2, "#238", "vBC", 1, 15, 1, icms.ICMS90.vBC, vBC);
        campo(tcDe2, "#239", "pICMS", 1, 5, 1, icms.ICMS90.pICMS, pICMS);
        campo(tcDe2, "#240", "vICMS", 1, 15, 1, icms.ICMS90.vICMS, vICMS);
        campo(tcDe2, "#241", "vCred", 1, 15, 0, icms.ICMS90.vCred, vCred);
    }
    if (auto g = grupo("ICMSOutraUF", "#242", situacao == cstICMSOutraUF);
        g && cst("#243", icms.ICMSOutraUF.CST, {cst90})) {
        campo(tcDe2, "#244", "pRedBCOutraUF", 1, 5, 0, icms.ICMSOutraUF.pRedBCOutraUF, pRedBC);
        campo(tcDe2, "#245", "vBCOutraUF", 1, 15, 1, icms.ICMSOutraUF.vBCOutraUF, vBC);
        campo(tcDe2, "#246", "pICMSOutraUF", 1, 5, 1, icms.ICMSOutraUF.pICMSOutraUF, pICMS);
        campo(tcDe2, "#247", "vICMSOutraUF", 1, 15, 1, icms.ICMSOutraUF.vICMSOutraUF, vICMS);
        if (lendo()) icms.SituTrib = cstICMSOutraUF;
    }
    if (auto g = grupo("ICMSSN", "#248", situacao == cstICMSSN)) {
        TdfeCSTIcms outros = cst90;
        if (v3()) campo(tcStr, "#248", "CST", 2, 2, 1, outros, "Código da situação tributária ");
        campo(tcInt, "#249", "indSN", 1, 1, 1, icms.ICMSSN.indSN, "Indicador de Simples Nacional");
        if (lendo()) icms.SituTrib = cstICMSSN;
    }
}

// Whether the group counts: the reader passes by one whose code isn't its own.
bool LeiauteCTe::cst(QAnyStringView id, TdfeCSTIcms &valor, std::initializer_list<TdfeCSTIcms> aceitos)
{
    TdfeCSTIcms codigo = valor;
    campo(tcStr, id, "CST", 2, 2, 1, codigo, "Código da situação tributária ");
    if (!lendo()) return true;
    if (std::find(aceitos.begin(), aceitos.end(), codigo) == aceitos.end()) return false;
    valor = CTe.imp.ICMS.SituTrib = codigo;
    return true;
}

void LeiauteCTe::ICMSUFFim()
{
    TICMSUFFim &icms = CTe.imp.ICMSUFFim;
    const auto valores = {icms.vBCUFFim,  icms.pFCPUFFim,  icms.pICMSUFFim,
                          icms.vFCPUFFim, icms.vICMSUFFim, icms.vICMSUFIni};
    const bool entreEstados = CTe.ide.UFIni != CTe.ide.UFFim && CTe.ide.UFIni != u"EX" && CTe.ide.UFFim != u"EX";
    const bool escrever = std::any_of(valores.begin(), valores.end(), [](Money valor) { return !valor.isZero(); })
                          || (entreEstados && CTe.ide.indIEToma == TdfeindIEDest::inNaoContribuinte);
    const auto g = grupo("ICMSUFFim", "#248a", escrever);
    if (!g) return;
    campo(tcDe2, "#", "vBCUFFim", 1, 15, 1, icms.vBCUFFim, "Valor da BC do ICMS");
    campo(tcDe2, "#", "pFCPUFFim", 1, 5, 1, icms.pFCPUFFim, "Alíquota do imposto");
    campo(tcDe2, "#", "pICMSUFFim", 1, 5, 1, icms.pICMSUFFim, "Alíquota do imposto");
    campo(tcDe2, "#", "pICMSInter", 1, 5, 1, icms.pICMSInter, "Alíquota do imposto");
    if (lendo()) ler("pICMSInterPart", icms.pICMSInterPart); // of older documents
    campo(tcDe2, "#", "vFCPUFFim", 1, 15, 1, icms.vFCPUFFim, "Alíquota do imposto");
    campo(tcDe2, "#", "vICMSUFFim", 1, 15, 1, icms.vICMSUFFim, "Valor do ICMS");
    campo(tcDe2, "#", "vICMSUFIni", 1, 15, 1, icms.vICMSUFIni, "Valor do ICMS");
}

// A company that has people or their baggage carried must be told the INSS, be it zero.
void LeiauteCTe::infTribFed()
{
    TinfTribFed &t = CTe.imp.infTribFed;
    const int cPais = CTe.toma.enderToma.cPais;
    const bool empresa = SoNumeros(CTe.toma.CNPJCPF).size() == 14 || (cPais != 0 && cPais != 1058);
    const bool comINSS = empresa && (CTe.ide.tpServ == tsTranspPessoas || CTe.ide.tpServ == tsExcessoBagagem);
    const Money maior = std::max({t.vPIS, t.vCOFINS, t.vIR, t.vINSS, t.vCSLL});
    const auto g = grupo("infTribFed", "#125", maior > Money() || comINSS);
    if (!g) return;
    campo(tcDe2, "#", "vPIS", 1, 15, 0, t.vPIS, "Valor do PIS");
    campo(tcDe2, "#", "vCOFINS", 1, 15, 0, t.vCOFINS, "Valor do COFINS");
    campo(tcDe2, "#", "vIR", 1, 15, 0, t.vIR, "Valor do IR");
    campo(tcDe2, "#", "vINSS", 1, 15, comINSS, t.vINSS, "Valor do INSS");
    campo(tcDe2, "#", "vCSLL", 1, 15, 0, t.vCSLL, "Valor do CSLL");
}

// ---- The last groups -----------------------------------------------------------------------------------------------

void LeiauteCTe::infCteComp()
{
    if (auto g = grupo("infCteComp", "#410", CTe.ide.tpCTe == tcComplemento))
        chave(tcEsp, "#411", v3() ? "chCTe" : "chave", 1, CTe.infCteComp.chave, "Chave do CT-e");
}

void LeiauteCTe::infCteAnu()
{
    if (auto g = grupo("infCteAnu", "#412", CTe.ide.tpCTe == tcAnulacao)) {
        chave(tcEsp, "#413", "chCte", 1, CTe.infCteAnu.chCTe, "Chave do CT-e");
        campo(tcDat, "#414", "dEmi", 10, 10, 1, CTe.infCteAnu.dEmi, "Data de emissão");
    }
}

// The parties may fetch the document anyway; the authority refuses to hear it twice.
void LeiauteCTe::autXML()
{
    if (!lendo())
        std::erase_if(CTe.autXML, [this](const TautXMLCollectionItem &autorizado) {
            const auto partes = {&CTe.emit_.CNPJ,    &CTe.rem.CNPJCPF,   &CTe.dest.CNPJCPF,
                                 &CTe.exped.CNPJCPF, &CTe.receb.CNPJCPF, &CTe.toma.CNPJCPF};
            return std::any_of(partes.begin(), partes.end(), [&](const QString *parte) {
                return SoNumeros(*parte) == SoNumeros(autorizado.CNPJCPF);
            });
        });
    LeiauteDFe::autXML(415, CTe.autXML, "Autorizados para download do XML do DF-e");
}

// ---- Fields of their own kind --------------------------------------------------------------------------------------

void LeiauteCTe::dataHora(QAnyStringView id, QAnyStringView tag, QDateTime &valor, QAnyStringView descricao)
{
    momento(id, tag, valor, v3(), CTe.ide.cUF, descricao);
}

void LeiauteCTe::hora(QAnyStringView id, QAnyStringView tag, QTime &valor, QAnyStringView descricao)
{
    if (lendo()) return exigir(tag, valor);
    QString texto = (valor.isValid() ? valor : QTime(0, 0)).toString(QStringLiteral("HH:mm:ss"));
    campo(tcStr, id, tag, 8, 8, 1, texto, descricao);
}

} // namespace cte
