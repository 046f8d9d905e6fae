#include "mdfe/damdfe_dados.h"

#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "mdfe/modelo.h"

namespace mdfe {

namespace {

using namespace Impresso;
using enum TModalMDFe;
using Tabela = FilledTable;
using Impressor = TBrMDFeDAMDFeClass;

constexpr int memo = 0; // a text of any length

bool v3(const TMDFe &mdfe) { return mdfe.infMDFe.versao == 3; }
int codigo(auto membro) { return codigoDe(membro).toInt(); }

// One line an item, each with its end.
template <class Itens, class Campo> QString linhas(const Itens &itens, Campo campo)
{
    return itens.empty() ? QString() : QString(juntos(itens, campo, QStringLiteral("\r\n")) + u"\r\n");
}

// ---- The manifest --------------------------------------------------------------------------------------------------

QString protocolo(const TMDFe &mdfe, const Impressor &impressor)
{
    const TProtDFe &protocolo = mdfe.procMDFe;
    if (!impressor.Protocolo.isEmpty()) return impressor.Protocolo;
    if (!protocolo.nProt.isEmpty()) return protocolo.nProt + u"   " + dataHora(protocolo.dhRecbto);
    if (mdfe.Ide.tpEmis == TdfeTipoEmissao::teNormal) return QStringLiteral("MDF-e sem Autorização de Uso da SEFAZ");
    return u"Impressão em contingência. Obrigatória a autorização em 168 horas após esta impressão ("
           + dataHora(mdfe.Ide.dhEmi) + u')';
}

QString observacoes(const QString &texto)
{
    const QStringList partes = texto.trimmed().isEmpty() ? QStringList() : texto.split(u';');
    return linhas(partes, [](const QString &parte) { return parte.trimmed(); });
}

void Identificacao(Tabela &t, const TMDFe &mdfe, const Impressor &impressor)
{
    const TIde &ide = mdfe.Ide;
    const Ttot &tot = mdfe.tot;
    t.row([&] {
        t.text("Id", 44, SoNumeros(mdfe.infMDFe.Id));
        t.text("Chave", 60, ChaveAcessoEmGrupos(mdfe.infMDFe.Id));
        t.text("Protocolo", 120, protocolo(mdfe, impressor));
        t.number("tpAmb", codigo(ide.tpAmb));
        t.number("tpEmit", codigo(ide.tpEmit));
        t.text("Modelo", 5, ide.modelo);
        t.text("serie", 3, InteiroComZeros(ide.serie, 3));
        t.text("nMDF", 15, NumeroDocumentoFormatado(QString::number(ide.nMDF)));
        t.number("modal", codigo(ide.modal));
        t.moment("dhEmi", ide.dhEmi);
        t.number("tpEmis", codigo(ide.tpEmis));
        t.text("UFIni", 2, ide.UFIni);
        t.text("UFFim", 2, ide.UFFim);
        t.text("OBS", memo, observacoes(mdfe.infAdic.infCpl));
        t.number("qCTe", tot.qCTe);
        t.number("qCT", tot.qCT);
        t.number("qNFe", tot.qNFe);
        t.number("qNF", tot.qNF);
        t.number("qMDFe", tot.qMDFe);
        t.amount("qCarga", tot.qCarga);
        t.moment("dhIniViagem", ide.dhIniViagem);
        t.text("Lacres", memo, juntos(mdfe.lacres, &TLacreCollectionItem::nLacre, QStringLiteral("; ")));
        t.amount("vCarga", tot.vCarga);
        t.text("qDescPeso", 20, tot.cUnid == TUnidMed::uTON ? "PESO TOTAL (Ton)" : "PESO TOTAL (Kg)");
        t.text("URL", 1000, impressor.EnderecoDeConsulta(mdfe));
    });
}

void Emitente(Tabela &t, const TMDFe &mdfe, const Impressor &impressor)
{
    const Temit &quem = mdfe.emit_;
    const TenderEmit &onde = quem.enderEmit;
    t.row([&] {
        t.text("CNPJ", 18, documento(quem.CNPJCPF));
        t.text("IE", 14, quem.IE);
        t.text("xNome", 60, quem.xNome);
        t.text("xFant", 60, quem.xFant);
        t.text("xLgr", 60, onde.xLgr);
        t.text("Nro", 60, onde.nro);
        t.text("xCpl", 60, onde.xCpl);
        t.text("xBairro", 60, onde.xBairro);
        t.text("CMun", 7, QString::number(onde.cMun));
        t.text("xMun", 60, municipio(onde.xMun));
        t.text("UF", 2, onde.UF);
        t.text("CEP", 9, cep(onde.CEP));
        t.text("Fone", 17, telefone(onde.fone));
        t.text("email", 60, onde.email);
        t.text("site", 60, impressor.Site);
    });
}

void Parametros(Tabela &t, const TMDFe &mdfe, const Impressor &impressor)
{
    t.row([&] {
        t.text("Versao", 5, QString::number(mdfe.infMDFe.versao, 'f', 2));
        t.text("Imagem", 256, impressor.Logo);
        t.text("Sistema", 150, impressor.Sistema.isEmpty() ? QStringLiteral("Frelvano") : impressor.Sistema);
        t.text("Usuario", 60, impressor.Usuario);
        t.bytes("QrCodeCarregado"); // the printer draws it into the object ImgQrCode
        t.bytes("LogoCarregado", imagem(impressor.Logo));
    });
}

void MunCarrega(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    t.rows(mdfe.Ide.infMunCarrega, [&](const auto &municipio) { t.text("xMunCarrega", 60, municipio.xMunCarrega); });
}

void Percurso(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    t.rows(mdfe.Ide.infPercurso, [&](const auto &estado) { t.text("UFPer", 2, estado.UFPer); });
}

void Seg(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    t.rows(mdfe.seg, v3(mdfe), [&](const TSegCollectionItem &seguro) {
        t.number("infResp_respSeg", codigo(seguro.respSeg));
        t.text("infResp_respSegStr", 20, RspSeguroMDFeToStrText(seguro.respSeg));
        t.text("infResp_CNPJCPF", 20, documento(seguro.CNPJCPF));
        t.text("infSeg_xSeg", 30, seguro.xSeg);
        t.text("infSeg_CNPJ", 20, documento(seguro.CNPJ));
        t.text("nApol", 20, seguro.nApol);
        t.text("nAver", memo, juntos(seguro.aver, &TAverCollectionItem::nAver, QStringLiteral("\r\n")));
    });
}

// One row, with the last of them: templates expect no more.
void Contratantes(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    const TinfContratanteCollection &partes = mdfe.rodo.infANTT.infContratante;
    t.row(v3(mdfe), [&] { t.text("CNPJCPF", 20, partes.empty() ? QString() : documento(partes.back().CNPJCPF)); });
}

// ---- The documents carried -----------------------------------------------------------------------------------------

struct LinhaDeDocumento
{
    QString tipo;
    std::optional<int> cMun;
    QString xMun, chave, transporte, carga;
};

// The document's row has its first units; each further unit has a row that holds nothing else.
void acrescentar(std::vector<LinhaDeDocumento> &linhas, LinhaDeDocumento linha,
                 const TinfUnidTranspCollection &unidades)
{
    linhas.push_back(std::move(linha));
    for (const TinfUnidTranspCollectionItem &unidade : unidades) {
        if (&unidade != &unidades.front()) linhas.emplace_back();
        linhas.back().transporte = unidade.idUnidTransp;
        for (const TinfUnidCargaCollectionItem &carga : unidade.infUnidCarga) {
            if (&carga != &unidade.infUnidCarga.front()) linhas.emplace_back();
            linhas.back().carga = carga.idUnidCarga;
        }
    }
}

void Documentos(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    const auto emPapel = [&](int serie, const QString &numero) -> QString {
        return documento(mdfe.emit_.CNPJCPF) + QString(8, u' ') + QString::number(serie) + u'-' + numero;
    };
    std::vector<LinhaDeDocumento> todas;
    for (const TinfMunDescargaCollectionItem &m : mdfe.infDoc.infMunDescarga) {
        const auto um = [&](const char *tipo, const QString &chave, const auto &item) {
            acrescentar(todas, {tipo, m.cMunDescarga, m.xMunDescarga, chave, {}, {}}, item.infUnidTransp);
        };
        for (const auto &cte : m.infCTe) um("CT-e", ChaveAcessoEmGrupos(cte.chCTe), cte);
        for (const auto &ct : m.infCT) um("CT", emPapel(ct.serie, ct.nCT), ct);
        for (const auto &nfe : m.infNFe) um("NF-e", ChaveAcessoEmGrupos(nfe.chNFe), nfe);
        for (const auto &nf : m.infNF) um("NF", emPapel(nf.serie, QString::number(nf.nNF)), nf);
        for (const auto &outro : m.infMDFeTransp) um("MDF-e", ChaveAcessoEmGrupos(outro.chMDFe), outro);
    }
    t.rows(todas, [&](const LinhaDeDocumento &linha) {
        t.text("Tipo", 5, linha.tipo);
        t.number("cMunDescarga", linha.cMun);
        t.text("xMunDescarga", 60, linha.xMun);
        t.text("Chave", 70, linha.chave);
        t.text("idUnidTransp", 70, linha.transporte);
        t.text("idUnidCarga", 70, linha.carga);
    });
}

void Peri(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    const auto produtos = [&](const QString &chave, const TPeriCTeCollection &itens) {
        t.rows(itens, v3(mdfe), [&](const TPeriCollectionItem &produto) {
            t.text("Chave", 44, SoNumeros(chave));
            t.text("nONU", 4, produto.nONU);
            t.text("xNomeAE", 150, produto.xNomeAE);
            t.text("xClaRisco", 40, produto.xClaRisco);
            t.text("grEmb", 6, produto.grEmb);
            t.text("qTotProd", 20, produto.qTotProd);
            t.text("qVolTipo", 60, produto.qVolTipo);
        });
    };
    produtos({}, {}); // the columns
    for (const TinfMunDescargaCollectionItem &municipio : mdfe.infDoc.infMunDescarga) {
        for (const auto &cte : municipio.infCTe) produtos(cte.chCTe, cte.peri);
        for (const auto &nfe : municipio.infNFe) produtos(nfe.chNFe, nfe.peri);
    }
}

// ---- The modes of transport ----------------------------------------------------------------------------------------

// One line a vehicle, the one that pulls first.
void veiculos(Tabela &t, const Trodo &rodo, const QString &rntrc)
{
    QStringList placas, registros, renavams, donos;
    const auto acrescentar = [&](const auto &veiculo) {
        const QString placa = veiculo.placa.trimmed().toUpper();
        placas << placa.left(3) + u'-' + placa.mid(3, 4) + u" / " + veiculo.UF;
        registros << (veiculo.prop.RNTRC.trimmed().isEmpty() ? rntrc : veiculo.prop.RNTRC);
        renavams << veiculo.RENAVAM;
        donos << veiculo.prop.CNPJCPF;
    };
    if (!rodo.veicTracao.placa.isEmpty()) acrescentar(rodo.veicTracao);
    for (const TveicReboqueCollectionItem &reboque : rodo.veicReboque) acrescentar(reboque);
    t.text("placa", memo, placas.join(u"\r\n"));
    t.text("RNTRCProp", memo, registros.join(u"\r\n"));
    t.text("RENAVAM", memo, renavams.join(u"\r\n"));
    t.text("CNPJCPFProp", memo, donos.join(u"\r\n"));
}

void ModalRodo(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    const Trodo &rodo = mdfe.rodo;
    const TinfANTT &antt = rodo.infANTT;
    const bool desde3 = mdfe.infMDFe.versao >= 3;
    const QString &rntrc = desde3 ? antt.RNTRC : rodo.RNTRC;
    const TdispCollection &vales = (desde3 && !antt.valePed.disp.empty() ? antt.valePed : rodo.valePed).disp;
    const TcondutorCollection &condutores = rodo.veicTracao.condutor;
    t.row(mdfe.Ide.modal == moRodoviario, [&] {
        t.text("RNTRC", 8, SoNumeros(rntrc));
        t.text("CIOT", 12, rodo.CIOT);
        t.text("CNPJForn", memo, linhas(vales, [](const auto &vale) { return documento(vale.CNPJForn); }));
        t.text("CNPJPg", memo, linhas(vales, [](const auto &vale) { return documento(vale.CNPJPg); }));
        t.text("nCompra", memo, linhas(vales, &TdispCollectionItem::nCompra));
        t.text("vValePed", memo, desde3 ? linhas(vales, [](const auto &v) { return v.vValePed.toText(); }) : QString());
        veiculos(t, rodo, SoNumeros(rntrc));
        t.text("xNome", memo, linhas(condutores, &TcondutorCollectionItem::xNome));
        t.text("CPF", memo, linhas(condutores, [](const auto &condutor) { return documento(condutor.CPF); }));
        t.text("infCIOT_CIOT", memo, linhas(antt.infCIOT, &TinfCIOTCollectionItem::CIOT));
        t.text("infCIOT_CNPJCPF", memo, linhas(antt.infCIOT, [](const auto &ciot) { return documento(ciot.CNPJCPF); }));
        t.text("codAgPorto", 16, rodo.codAgPorto);
    });
}

void ModalAereo(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    const Taereo &aereo = mdfe.aereo;
    t.row(mdfe.Ide.modal == moAereo, [&] {
        t.text("nac", 4, aereo.nac);
        t.text("matr", 6, aereo.matr);
        t.text("nVoo", 9, aereo.nVoo);
        t.text("cAerEmb", 4, aereo.cAerEmb);
        t.text("cAerDes", 4, aereo.cAerDes);
        t.moment("dVoo", aereo.dVoo.startOfDay());
    });
}

void ModalAqua(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    const Taquav &aquav = mdfe.aquav;
    t.row(mdfe.Ide.modal == moAquaviario, [&] {
        t.text("CNPJAgeNav", 18, documento(aquav.CNPJAgeNav));
        t.text("tpEmb", 2, aquav.tpEmb);
        t.text("cEmbar", 10, aquav.cEmbar);
        t.text("xEmbar", 60, aquav.xEmbar);
        t.text("nViag", 10, aquav.nViagem);
        t.text("cPrtEmb", 5, aquav.cPrtEmb);
        t.text("cPrtDest", 5, aquav.cPrtDest);
    });
}

void TermCarrega(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    t.rows(mdfe.aquav.infTermCarreg, [&](const auto &terminal) {
        t.text("cTermCarreg", 8, terminal.cTermCarreg);
        t.text("xTermCarreg", 60, terminal.xTermCarreg);
    });
}

void TermDescarrega(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    t.rows(mdfe.aquav.infTermDescarreg, [&](const auto &terminal) {
        t.text("cTermDescarreg", 8, terminal.cTermDescarreg);
        t.text("xTermDescarreg", 60, terminal.xTermDescarreg);
    });
}

void EmbarcaComboio(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    t.rows(mdfe.aquav.infEmbComb, [&](const auto &embarcacao) { t.text("cEmbComb", 10, embarcacao.cEmbComb); });
}

void InfUnidCargaVazia(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    t.rows(mdfe.aquav.infUnidCargaVazia, [&](const auto &vazia) {
        t.text("idUnidCargaVazia", 20, vazia.idUnidCargaVazia);
        t.text("tpUnidCargaVazia", 20,
               um(vazia.tpUnidCargaVazia, {"1 - Contêiner", "2 - Carreta", "3 - Pallet", "4 - Outros"}));
    });
}

void InfUnidTranspVazia(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    t.rows(mdfe.aquav.infUnidTranspVazia, [&](const auto &vazia) {
        t.text("idUnidTranspVazia", 20, vazia.idUnidTranspVazia);
        t.text("tpUnidTranspVazia", 20, um(vazia.tpUnidTranspVazia, {"1 - Caminhão", "2 - Carreta"}));
    });
}

void ModalFerrov(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    const Tferrov &ferrov = mdfe.ferrov;
    t.row(mdfe.Ide.modal == moFerroviario, [&] {
        t.text("xPref", 10, ferrov.xPref);
        t.moment("dhTrem", ferrov.dhTrem);
        t.text("xOri", 3, ferrov.xOri);
        t.text("xDest", 3, ferrov.xDest);
        t.number("qVag", ferrov.qVag);
    });
}

void ModalFerrovVagoes(Tabela &t, const TMDFe &mdfe, const Impressor &)
{
    t.rows(mdfe.ferrov.vag, mdfe.Ide.modal == moFerroviario, [&](const TvagCollectionItem &vagao) {
        t.text("serie", 3, vagao.serie);
        t.number("nVag", vagao.nVag);
        t.number("nSeq", vagao.nSeq);
        t.amount("TU", vagao.TU);
    });
}

} // namespace

DadosDoDAMDFE::DadosDoDAMDFE()
    : ConjuntosDeDados{
          {"Identificacao", Identificacao},
          {"Emitente", Emitente},
          {"MunCarrega", MunCarrega},
          {"ModalRodo", ModalRodo},
          {"ModalAereo", ModalAereo},
          {"ModalAqua", ModalAqua},
          {"ModalFerrov", ModalFerrov},
          {"ModalFerrovVagoes", ModalFerrovVagoes},
          {"Documentos", Documentos},
          {"Parametros", Parametros},
          {"Percurso", Percurso},
          {"TermCarrega", TermCarrega},
          {"TermDescarrega", TermDescarrega},
          {"EmbarcaComboio", EmbarcaComboio},
          {"InfUnidCargaVazia", InfUnidCargaVazia},
          {"InfUnidTranspVazia", InfUnidTranspVazia},
          {"Seg", Seg},
          {"Contratantes", Contratantes},
          {"Peri", Peri},
      }
{
}

} // namespace mdfe
