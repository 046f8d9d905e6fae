// What each mode of transport has of its own.
#include "cte/dacte_conjuntos.h"

#include "base/rotinas.h"

namespace cte::dacte {

using enum TcteModal;

static bool rodoviario(const TCTe &cte) { return cte.ide.modal == mdRodoviario && cte.ide.modelo != 67; }

void ModalRodoviario(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TRodo &rodo = cte.infCTeNorm.rodo;
    t.row(rodoviario(cte), [&] {
        t.text("RNTRC", 60, rodo.RNTRC);
        t.text("DATAPREVISTA", 60, DataParaTexto(rodo.dPrev.isValid() ? rodo.dPrev : cte.compl_.Entrega.comData.dProg));
        t.text("LOTACAO", 60, um(rodo.lota, {"Não", "Sim"}));
        t.text("CIOT", 12, rodo.CIOT);
        t.text("LACRES", 255, juntos(rodo.lacRodo, &TLacreCollectionItem::nLacre, QStringLiteral("/")));
    });
}

void Veiculos(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TRodo &rodo = cte.infCTeNorm.rodo;
    const auto veiculo = [&t](const QString &tipo, const QString &placa, const QString &uf, const QString &rntrc,
                              const QString &renavam, const QString &taf, const QString &registro,
                              const QString &dono) {
        t.text("tpVeic", 10, tipo);
        t.text("placa", 7, placa);
        t.text("UF", 2, uf);
        t.text("RNTRC", 8, rntrc);
        t.text("RENAVAM", 11, renavam);
        t.text("TAF", 12, taf);
        t.text("NroRegEstadual", 25, registro);
        t.text("CPF/CNPJ", 18, dono);
    };
    t.rows(rodo.veic, rodoviario(cte), [&](const TVeicCollectionItem &veic) {
        const bool proprio = veic.tpProp == TcteTipoPropriedade::tpProprio;
        veiculo(um(veic.tpVeic, {"Tração", "Reboque"}), veic.placa, veic.UF, proprio ? rodo.RNTRC : veic.Prop.RNTRC, {},
                {}, {}, {});
    });
    const TRodoOS &os = cte.infCTeNorm.rodoOS;
    const TPropOS &dono = os.veic.prop;
    const bool doDono = !dono.TAF.isEmpty() || !dono.NroRegEstadual.isEmpty();
    t.row(cte.ide.modelo == 67 && cte.ide.modal == mdRodoviario, [&] {
        veiculo({}, os.veic.placa, doDono ? dono.UF : os.veic.UF, {}, os.veic.RENAVAM, doDono ? dono.TAF : os.TAF,
                doDono ? dono.NroRegEstadual : os.NroRegEstadual, documento(doDono ? dono.CNPJCPF : cte.emit_.CNPJ));
    });
}

void ValePedagio(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.rows(cte.infCTeNorm.rodo.valePed, rodoviario(cte), [&](const TValePedCollectionItem &vale) {
        t.text("CNPJPg", 18, documento(vale.CNPJPg));
        t.text("CNPJForn", 18, documento(vale.CNPJForn));
        t.text("nCompra", 14, vale.nCompra);
        t.amount("vValePed", vale.vValePed);
    });
}

void Motorista(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.rows(cte.infCTeNorm.rodo.moto, rodoviario(cte), [&](const TMotoCollectionItem &motorista) {
        t.text("xNome", 60, motorista.xNome);
        t.text("CPF", 11, motorista.CPF);
    });
}

void ModalAereo(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TAereo &aereo = cte.infCTeNorm.aereo;
    const bool v3 = cte.infCTe.versao >= 3;
    QStringList manuseio;
    for (const TpInfManuCollectionItem &item : aereo.natCarga.cinfManu)
        manuseio << (v3 ? TpInfManuParaCodigo(item.nInfManu) : TpInfManuParaCodigoV200(item.nInfManu));
    t.row(cte.ide.modal == mdAereo, [&] {
        t.number("nMinu", aereo.nMinu);
        t.text("nOCA", 11, aereo.nOCA);
        t.moment("dPrevAereo", aereo.dPrevAereo.startOfDay());
        t.text("xLAgEmi", 20, aereo.xLAgEmi);
        t.text("IdT", 14, aereo.IdT);
        t.text("CL", 1, aereo.tarifa.CL);
        t.text("cTar", 4, aereo.tarifa.cTar);
        t.amount("vTar", aereo.tarifa.vTar);
        t.text("xDime", 14, aereo.natCarga.xDime);
        t.text("cInfManu", 30, manuseio.isEmpty() ? QString() : manuseio.join(u", ") + u'.');
        t.text("cIMP", 3, aereo.natCarga.cIMP);
        t.text("xOrig", 15, cte.compl_.fluxo.xOrig);
        t.text("xDest", 15, cte.compl_.fluxo.xDest);
        t.text("xRota", 15, cte.compl_.fluxo.xRota);
    });
}

void ModalAquaviario(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TAquav &aquav = cte.infCTeNorm.aquav;
    bool numerada;
    const int viagem = aquav.nViag.toInt(&numerada);
    t.row(cte.ide.modal == mdAquaviario, [&] {
        t.amount("vPrest", aquav.vPrest);
        t.amount("vAFRMM", aquav.vAFRMM);
        t.text("nBooking", 10, aquav.nBooking);
        t.text("nCtrl", 10, aquav.nCtrl);
        t.text("xNavio", 60, aquav.xNavio);
        t.number("nViag", numerada ? std::optional(viagem) : std::nullopt);
        t.text("direc", 8, um(aquav.direc, {"NORTE", "LESTE", "SUL", "OESTE"}));
        t.text("prtEmb", 60, aquav.prtEmb);
        t.text("prtTrans", 60, aquav.prtTrans);
        t.text("prtDest", 60, aquav.prtDest);
        t.text("tpNav", 10, um(aquav.tpNav, {"INTERIOR", "CABOTAGEM"}));
        t.text("irin", 10, aquav.irin);
        t.text("xBalsa", 190, juntos(aquav.balsa, &TBalsaCollectionItem::xBalsa, QStringLiteral(",")));
    });
}

void MultiModal(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.row(cte.ide.modal == mdMultimodal, [&] {
        t.text("COTM", 20, cte.infCTeNorm.multimodal.COTM);
        t.text("indNegociavel", 1, TdfeindNegociavelParaCodigo(cte.infCTeNorm.multimodal.indNegociavel));
    });
}

// ---- Empty on a DACTE: for templates that name them ----------------------------------------------------------------

void Eventos(Tabela &t, const TCTe &, const Impressor &)
{
    t.row(false, [&] {
        campos(t, {});
        for (const char *nome : {"xJust", "xCondUso", "grupoAlterado", "campoAlterado", "valorAlterado"}) t.bytes(nome);
        t.number("nroItemAlterado");
        t.moment("dhEntrega");
        t.text("nDoc", 20);
        t.text("xNome", 60);
        t.amount("latitude");
        t.amount("longitude");
        t.text("nProtCE", 15);
    });
}

void Inutilizacao(Tabela &t, const TCTe &, const Impressor &)
{
    t.row(false, [&] {
        t.text("ID", 44);
        t.text("CNPJ", 20);
        t.text("nProt", 20);
        for (const char *nome : {"Modelo", "Serie", "Ano", "nCTIni", "nCTFin"}) t.number(nome);
        t.text("xJust", 50);
        t.text("versao", 20);
        t.text("TpAmb", 32);
        t.text("verAplic", 20);
        t.number("cStat");
        t.text("xMotivo", 50);
        t.text("cUF", 2);
        t.moment("dhRecbto");
    });
}

} // namespace cte::dacte
