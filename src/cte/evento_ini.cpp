// Events from an INI text: one section an event, numbered sections for what an event repeats.
#include "cte/evento.h"

#include "dfe/secao.h"

namespace cte {

namespace {

using enum TdfeTpEvento;

void correcoes(const Ini &ini, TDetEvento &det)
{
    for (int i = 1; SecaoIni(ini, "DETEVENTO", i).tem("grupoAlterado"); ++i) {
        const SecaoIni secao(ini, "DETEVENTO", i);
        TInfCorrecaoCollectionItem &correcao = det.infCorrecao.emplace_back();
        secao.ler("grupoAlterado", correcao.grupoAlterado);
        secao.ler("campoAlterado", correcao.campoAlterado);
        secao.ler("valorAlterado", correcao.valorAlterado);
        secao.ler("nroItemAlterado", correcao.nroItemAlterado);
    }
}

void epec(const Ini &ini, const SecaoIni &evento, TDetEvento &det)
{
    evento.ler("vICMS", det.vICMS);
    evento.ler("vICMSST", det.vICMSST);
    evento.ler("vTPrest", det.vTPrest);
    evento.ler("vCarga", det.vCarga);
    evento.ler("modal", det.modal, "01");
    evento.ler("UFIni", det.UFIni);
    evento.ler("UFFim", det.UFFim);
    evento.ler("dhEmi", det.dhEmi);
    const SecaoIni tomador(ini, "TOMADOR");
    tomador.ler("toma", det.toma, "1");
    tomador.ler("UF", det.UF);
    tomador.ler("CNPJCPF", det.CNPJCPF);
    tomador.ler("IE", det.IE);
}

bool parte(const SecaoIni &secao, TInfRemDest &parte)
{
    if (!secao.tem("CNPJCPF")) return false;
    secao.ler("CNPJCPF", parte.CNPJCPF);
    secao.ler("IE", parte.IE);
    secao.ler("UF", parte.UF);
    secao.ler("xNome", parte.xNome);
    return true;
}

void guias(const Ini &ini, TDetEvento &det)
{
    for (int i = 1; SecaoIni(ini, "infGTV", i).tem("nDoc"); ++i) {
        const SecaoIni secao(ini, "infGTV", i);
        TInfGTVCollectionItem &guia = det.infGTV.emplace_back();
        secao.ler("nDoc", guia.nDoc);
        secao.ler("id", guia.id);
        secao.ler("serie", guia.serie);
        secao.ler("subserie", guia.subserie);
        secao.ler("dEmi", guia.dEmi);
        secao.ler("nDV", guia.nDV);
        secao.ler("qCarga", guia.qCarga);
        secao.ler("placa", guia.placa);
        secao.ler("UF", guia.UF);
        secao.ler("RNTRC", guia.RNTRC);
        for (int j = 1; SecaoIni(ini, "infEspecie", i * 1000 + j, 6).tem("tpEspecie"); ++j) {
            const SecaoIni especie(ini, "infEspecie", i * 1000 + j, 6);
            especie.ler("tpEspecie", guia.infEspecie.emplace_back().tpEspecie);
            especie.ler("vEspecie", guia.infEspecie.back().vEspecie);
        }
        if (!parte(SecaoIni(ini, "rem", i), guia.rem) || !parte(SecaoIni(ini, "dest", i), guia.dest)) return;
    }
}

void entrega(const Ini &ini, const SecaoIni &evento, TDetEvento &det)
{
    evento.ler("UF", det.UF);
    evento.ler("dhEntrega", det.dhEntrega);
    evento.ler("nDoc", det.nDoc);
    evento.ler("xNome", det.xNome);
    evento.ler("latitude", det.latitude);
    evento.ler("longitude", det.longitude);
    evento.ler("hashEntrega", det.hashEntrega);
    evento.ler("dhHashEntrega", det.dhHashEntrega);
    for (int i = 1; SecaoIni(ini, "infEntrega", i, 4).tem("chNFe"); ++i)
        SecaoIni(ini, "infEntrega", i, 4).ler("chNFe", det.infEntrega.emplace_back().chNFe);
}

void ler(const Ini &ini, const SecaoIni &secao, TInfEvento &evento)
{
    TDetEvento &det = evento.detEvento;
    secao.ler("chCTe", evento.chCTe);
    secao.ler("cOrgao", evento.cOrgao);
    secao.ler("CNPJ", evento.CNPJ);
    secao.ler("dhEvento", evento.dhEvento);
    bool ok;
    evento.tpEvento = CodigoParaTpEventoCTe(ok, secao.texto("tpEvento"));
    evento.nSeqEvento = 1;
    secao.ler("nSeqEvento", evento.nSeqEvento);
    secao.ler("xJust", det.xJust);
    secao.ler("nProt", det.nProt);
    secao.ler("nProtCE", det.nProtCE);
    switch (evento.tpEvento) {
    case teCCe: return correcoes(ini, det);
    case teEPEC: return epec(ini, secao, det);
    case teMultiModal:
        secao.ler("xRegistro", det.xRegistro);
        secao.ler("nDoc", det.nDoc);
        return;
    case tePrestDesacordo: return secao.ler("xObs", det.xOBS);
    case teGTV: return guias(ini, det);
    case teComprEntrega: return entrega(ini, secao, det);
    default: return;
    }
}

} // namespace

bool TEventoCTe::LerFromIni(const QString &arquivoOuTexto)
{
    const Ini ini = IniDe(arquivoOuTexto);
    Evento.clear();
    idLote = 0;
    SecaoIni(ini, "EVENTO").ler("idLote", idLote);
    for (int i = 1; SecaoIni(ini, "EVENTO", i).tem("chCTe"); ++i)
        ler(ini, SecaoIni(ini, "EVENTO", i), Evento.emplace_back().InfEvento);
    return true;
}

} // namespace cte
