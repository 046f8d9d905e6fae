// Cargo, carried documents, values, taxes and remarks.
#include "cte/dacte_conjuntos.h"

#include "base/rotinas.h"
#include "dfe/chave.h"

namespace cte::dacte {

// ---- Cargo and carried documents -----------------------------------------------------------------------------------

void DadosNotasFiscais(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TInfDoc &doc = cte.infCTeNorm.infDoc;
    const QString &remetente = cte.rem.CNPJCPF;
    const QString formatado = documento(remetente);
    const auto nota = [&t](const char *tipo, const QString &emitente, const QString &serie, const QString &chave,
                           const QString &numero, const QString &impresso) {
        t.text("tpDoc", 5, tipo);
        t.text("CNPJCPF", 18, emitente);
        t.text("Serie", 3, serie);
        t.text("ChaveAcesso", 44, chave);
        t.text("NotaFiscal", 20, numero);
        t.text("TextoImpressao", 100, impresso);
    };
    t.rows(doc.infNF, [&](const TInfNFCollectionItem &nf) {
        nota("NF", formatado, nf.serie, {}, nf.nDoc,
             QStringLiteral("NF").leftJustified(16) + formatado + QString(30, u' ') + nf.serie + u"  /  "
                 + nf.nDoc.rightJustified(20, u'0'));
    });
    t.rows(doc.infNFe, [&](const TInfNFeCollectionItem &nfe) {
        const QString numero = nfe.chave.mid(25, 9);
        nota("NF-e", remetente, nfe.chave.mid(22, 3), nfe.chave, numero,
             u"NF-e " + numero.rightJustified(9, u'0') + QString(6, u' ') + nfe.chave);
    });
    t.rows(doc.infOutros, [&](const TInfOutrosCollectionItem &outro) {
        const QString tipo = um(outro.tpDoc, {"Declaração", "Dutoviário", "CF-e SAT", "NFC-e", "Outros"});
        nota("Outros", remetente, {}, {}, {},
             (tipo.isEmpty() ? QStringLiteral("Não informado") : tipo).leftJustified(20) + formatado + QString(40, u' ')
                 + outro.nDoc);
    });
    const TcteTipoServico servico = cte.ide.tpServ;
    const bool semNotas = servico == TcteTipoServico::tsIntermediario || servico == TcteTipoServico::tsMultimodal;
    t.row(semNotas && doc.infNF.empty() && doc.infNFe.empty() && doc.infOutros.empty(),
          [&] { nota("", {}, {}, {}, {}, {}); });
}

void Volumes(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TInfCarga &carga = cte.infCTeNorm.infCarga;
    const auto total = [&carga](TUnidMed unidade) {
        Money soma;
        for (const TInfQCollectionItem &q : carga.infQ)
            if (q.cUnid == unidade) soma += q.qCarga;
        return soma;
    };
    const std::vector<TInfQCollectionItem> nenhum(1);
    t.rows(carga.infQ.empty() ? nenhum : carga.infQ, [&](const TInfQCollectionItem &q) {
        const bool ha = !carga.infQ.empty();
        t.text("Produto", 100, ha ? carga.proPred : QString());
        t.text("CaracteristicaCarga", 100, ha ? carga.xOutCat : QString());
        t.amount("ValorServico", ha ? carga.vCarga : Money());
        t.text("DescTipo", 60, q.tpMed);
        t.text("UnMedida", 6, ha ? um(q.cUnid, {"M3", "KG", "TON", "UND", "LT", "MMBTU"}) : QString());
        t.amount("QMedida", ha ? std::optional(q.qCarga) : std::nullopt);
        t.amount("MCub", total(TUnidMed::uM3));
        t.amount("QVol", total(TUnidMed::uUNIDADE));
    });
}

void DocAnterior(Tabela &t, const TCTe &cte, const Impressor &)
{
    const auto anterior = [&t](const TEmiDocAntCollectionItem &emitente, const QString &tipo, const QString &serie,
                               const QString &numero, const QString &emissao, const QString &chave) {
        t.text("CNPJCPF", 18, emitente.CNPJCPF);
        t.text("xNome", 60, emitente.xNome);
        t.text("UF", 2, emitente.UF);
        t.text("IE", 20, emitente.IE);
        t.text("Tipo", 33, tipo);
        t.text("Serie", 3, serie);
        t.text("nDoc", 20, numero);
        t.text("dEmi", 10, emissao);
        t.text("Chave", 44, chave);
    };
    const auto eletronico = [&](const TEmiDocAntCollectionItem &emitente, const QString &chave) {
        anterior(emitente, "CT-e", chave.mid(22, 3), chave.mid(25, 9), chave.mid(4, 2) + u'/' + chave.mid(2, 2), chave);
    };
    t.row(false, [&] { anterior({}, {}, {}, {}, {}, {}); });
    for (const TEmiDocAntCollectionItem &emitente : cte.infCTeNorm.docAnt.emiDocAnt)
        for (const TIdDocAntCollectionItem &grupo : emitente.idDocAnt) {
            t.rows(grupo.idDocAntPap, [&](const TIdDocAntPapCollectionItem &papel) {
                anterior(emitente,
                         um(papel.tpDoc, {"CTRC", "CTAC", "ACT", "NF 7", "NF 27", "CAN", "CTMC", "ATRE", "DTA", "CAI",
                                          "CCPI", "CA", "TIF", "BL", "OUTROS"}),
                         papel.serie, papel.nDoc, DataParaTexto(papel.dEmi), {});
            });
            t.rows(grupo.idDocAntEle, [&](const TIdDocAntEleCollectionItem &documento) {
                eletronico(emitente, cte.infCTe.versao >= 3 ? documento.chCTe : documento.chave);
            });
        }
    t.rows(cte.infCTeNorm.infServVinc.infCTeMultimodal, [&](const TinfCTeMultimodalCollectionItem &multimodal) {
        const QString &chave = multimodal.chCTeMultimodal;
        eletronico({DocumentoEmitenteDaChave(chave), {}, {}, {}, {}}, chave);
    });
}

void AnuladoComple(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TcteTipoCTe tipo = cte.ide.tpCTe;
    t.row([&] {
        t.text("Chave", 44,
               tipo == TcteTipoCTe::tcComplemento ? cte.infCteComp.chave
               : tipo == TcteTipoCTe::tcAnulacao  ? cte.infCteAnu.chCTe
                                                  : QString());
        t.text("Substituido", 44, cte.infCTeNorm.infCteSub.chCte);
    });
}

void ProdutosPerigosos(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.rows(cte.infCTeNorm.peri, [&](const TPeriCollectionItem &peri) {
        t.text("nONU", 4, peri.nONU);
        t.text("xNomeAE", 150, peri.xNomeAE);
        t.text("xClaRisco", 40, peri.xClaRisco);
        t.text("grEmb", 6, peri.grEmb);
        t.text("qTotProd", 20, peri.qTotProd);
        t.text("qVolTipo", 60, peri.qVolTipo);
        t.text("pontoFulgor", 6, peri.pontoFulgor);
    });
}

void VeiculosNovos(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.rows(cte.infCTeNorm.veicNovos, [&](const TVeicNovosCollectionItem &veiculo) {
        t.text("Chassi", 17, veiculo.chassi);
        t.text("cCor", 4, veiculo.cCor);
        t.text("xCor", 40, veiculo.xCor);
        t.text("cMod", 6, veiculo.cMod);
        t.amount("vUnit", veiculo.vUnit);
        t.amount("vFrete", veiculo.vFrete);
    });
}

void Seguro(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TInfCTeNorm &normal = cte.infCTeNorm;
    TSegCollectionItem doOperador; // of a multimodal transport; empty in any other, so that there is a row
    if (cte.ide.modal == TcteModal::mdMultimodal)
        doOperador = {{}, normal.multimodal.xSeg, normal.multimodal.nApol, normal.multimodal.nAver, {}};
    t.rows(normal.seg.empty() ? std::vector{doOperador} : normal.seg, [&](const TSegCollectionItem &seg) {
        const QString responsavel =
            um(seg.respSeg, {"Remetente", "Expedidor", "Recebedor", "Destinatário", "Emitente", "Tomador"});
        t.text("RESPONSAVEL", 60, normal.seg.empty() ? QString() : responsavel);
        t.text("NOMESEGURADORA", 60, seg.xSeg);
        t.text("NUMEROAPOLICE", 60, seg.nApol);
        t.text("NUMEROAVERBACAO", 60, seg.nAver);
    });
}

void InfServico(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.row([&] {
        t.text("xDescServ", 30, cte.infCTeNorm.infServico.xDescServ);
        t.amount("qCarga", cte.infCTeNorm.infServico.qCarga);
    });
}

// ---- Values and taxes ----------------------------------------------------------------------------------------------

void CalculoImposto(Tabela &t, const TCTe &cte, const Impressor &)
{
    using enum TdfeCSTIcms;
    const TICMS &icms = cte.imp.ICMS;
    std::optional<Money> base, aliquota, valor, reducao, credito;
    std::optional<int> simples;
    QString situacao = CSTICMSParaDescricao(icms.SituTrib);
    const auto tributado = [&](Money vBC, Money pICMS, Money vICMS) { base = vBC, aliquota = pICMS, valor = vICMS; };
    switch (icms.SituTrib) {
    case cst00: tributado(icms.ICMS00.vBC, icms.ICMS00.pICMS, icms.ICMS00.vICMS); break;
    case cst20:
        tributado(icms.ICMS20.vBC, icms.ICMS20.pICMS, icms.ICMS20.vICMS);
        reducao = icms.ICMS20.pRedBC;
        break;
    case cst40:
    case cst41:
    case cst45:
    case cst51: break;
    case cst60:
        tributado(icms.ICMS60.vBCSTRet, icms.ICMS60.pICMSSTRet, icms.ICMS60.vICMSSTRet);
        credito = icms.ICMS60.vCred;
        break;
    case cst90:
        tributado(icms.ICMS90.vBC, icms.ICMS90.pICMS, icms.ICMS90.vICMS);
        reducao = icms.ICMS90.pRedBC;
        credito = icms.ICMS90.vCred;
        break;
    case cstICMSOutraUF: {
        const TICMSOutraUF &outra = icms.ICMSOutraUF;
        tributado(outra.vBCOutraUF, outra.pICMSOutraUF, outra.vICMSOutraUF);
        reducao = outra.pRedBCOutraUF;
        break;
    }
    case cstICMSSN: simples = icms.ICMSSN.indSN; break;
    default: situacao.clear();
    }
    t.row([&] {
        t.text("TXTSITTRIB", 60, situacao);
        t.amount("VBC", base);
        t.amount("PICMS", aliquota);
        t.amount("VICMS", valor);
        t.amount("pRedBC", reducao);
        t.amount("VICMSST");
        t.amount("VCREDITO", credito);
        t.number("vIndSN", simples);
    });
}

void ComponentesPrestacao(Tabela &t, const TCTe &cte, const Impressor &)
{
    const std::vector<TCompCollectionItem> &componentes = cte.vPrest.Comp, nenhum(1);
    t.rows(componentes.empty() ? nenhum : componentes, [&](const TCompCollectionItem &componente) {
        t.text("Nome", 60, componente.xNome);
        t.amount("Valor", componente.vComp);
        t.amount("TotalServico", cte.vPrest.vTPrest);
        t.amount("TotalReceber", cte.vPrest.vRec);
    });
}

void InfTribFed(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TinfTribFed &trib = cte.imp.infTribFed;
    t.row([&] {
        t.amount("vPIS", trib.vPIS);
        t.amount("vCOFINS", trib.vCOFINS);
        t.amount("vIR", trib.vIR);
        t.amount("vINSS", trib.vINSS);
        t.amount("vCSLL", trib.vCSLL);
    });
}

// ---- Remarks -------------------------------------------------------------------------------------------------------

void InformacoesAdicionais(Tabela &t, const TCTe &cte, const Impressor &)
{
    using enum TdfeTipoEmissao;
    using enum TcteTipoDataPeriodo;
    const TdfeTipoEmissao emissao = cte.ide.tpEmis;
    const QString nota =
        emissao == teContingencia || emissao == teSCAN || emissao == teFSDA
            ? "DACTE EM CONTINGÊNCIA, IMPRESSO EM DECORRÊNCIA DE PROBLEMAS TÉCNICOS"
        : emissao == teDPEC
            ? "DACTE IMPRESSO EM CONTINGÊNCIA - DPEC REGULARMENTE RECEBIDA PELA RECEITA FEDERAL DO BRASIL"
            : "";
    QStringList observacoes{cte.compl_.xObs, nota};
    observacoes.removeAll(QString());
    QString doContribuinte;
    for (const TObsContCollectionItem &obs : cte.compl_.ObsCont)
        doContribuinte += obs.xCampo + u" : " + obs.xTexto + u';';

    const TFluxo &fluxo = cte.compl_.fluxo;
    const TEntrega &entrega = cte.compl_.Entrega;
    const auto datado = [](auto tipo) { return tipo == tdNaData || tipo == tdAteData || tipo == tdApartirData; };
    const bool comData = datado(entrega.TipoData);
    // Whether on, until or from that day, the document says by its own code.
    const auto tipo = comData && datado(entrega.comData.tpPer) ? entrega.comData.tpPer : entrega.TipoData;
    const bool noPeriodo = tipo == tdNoPeriodo;
    t.row([&] {
        // Of any length: what the law wants printed stands at the end.
        t.text("OBS", 0, emLinhas(observacoes.join(u';')));
        t.text("infAdFisco", 2000, emLinhas(cte.imp.infAdFisco));
        t.text("ObsCont", 1800, emLinhas(doContribuinte));
        t.text("Fluxo_xOrig", 15, fluxo.xOrig);
        t.text("Fluxo_xDest", 15, fluxo.xDest);
        t.text("Fluxo_xRota", 15, fluxo.xRota);
        t.text("Entrega_tpPer", 50, um(tipo, {"", "NA DATA", "ATÉ A DATA", "A PARTIR DE", "NO PERÍODO"}));
        t.text("Entrega_dProg", 10, comData ? DataParaTexto(entrega.comData.dProg) : QString());
        t.text("Entrega_dIni", 10, noPeriodo ? DataParaTexto(entrega.noPeriodo.dIni) : QString());
        t.text("Entrega_dFim", 10, noPeriodo ? DataParaTexto(entrega.noPeriodo.dFim) : QString());
    });
}

void Percurso(Tabela &t, const TCTe &cte, const Impressor &)
{
    const auto &estados = cte.ide.infPercurso;
    t.row(!estados.empty(),
          [&] { t.text("UFsPer", 110, juntos(estados, &TinfPercursoCollectionItem::UFPer, QStringLiteral(" - "))); });
}

} // namespace cte::dacte
