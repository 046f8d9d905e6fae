#include "nfe/danfe_dados.h"

#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "report/typeface.h"

namespace nfe {

namespace {

std::optional<Money> seHouver(Money valor) { return valor.isZero() ? std::nullopt : std::optional(valor); }

// With all the decimals that the invoice gives it, or quantity times price would not be the total.
QString semArredondar(double valor, int minimo)
{
    const QString algarismos = QString::number(valor, 'f', QLocale::FloatingPointShortest);
    const int casas = int(algarismos.section(u'.', 1).size());
    return QLocale(QLocale::Portuguese, QLocale::Brazil).toString(valor, 'f', std::clamp(casas, minimo, 10));
}

// ---- What the paper is worth ---------------------------------------------------------------------------------------

struct Situacao
{
    QString titulo, marca; // of the protocol's field, and across the page
};

Situacao situacaoDe(const TNFe &nota)
{
    const int status = nota.procNFe.cStat;
    const bool denegada = cStatDenegado(status) || status == 303; // only the NF-e has it
    Situacao situacao{"PROTOCOLO DE AUTORIZAÇÃO DE USO", {}};
    if (cStatCancelado(status)) situacao = {"PROTOCOLO DE HOMOLOGAÇÃO DO CANCELAMENTO", "NF-e Cancelada"};
    else if (denegada) situacao = {"PROTOCOLO DE DENEGAÇÃO DE USO", "NF-e Denegada"};
    else if (!cStatConfirmado(status)) situacao.marca = "NF-e sem Protocolo\nde Autorização de Uso";
    if (nota.Ide.tpAmb == TdfeTipoAmbiente::taHomologacao) situacao.marca = "NF-e sem Valor Fiscal\nHOMOLOGAÇÃO";
    return situacao;
}

// The box at the foot of the first page takes ten lines; the rest is printed behind the items.
TextLines informacoes(const TNFe &nota)
{
    constexpr double letra = 6, largura = 132;
    const TIde &ide = nota.Ide;
    QString contingencia;
    if (ide.dhCont.isValid())
        contingencia = u"EMITIDA EM CONTINGÊNCIA DESDE " + Impresso::dataHora(ide.dhCont) + u": " + ide.xJust;
    const auto emLinhas = [](const QString &texto) { return Impresso::emLinhas(texto).trimmed(); };
    return {JuntaTextos({contingencia, emLinhas(nota.InfAdic.infAdFisco), emLinhas(nota.InfAdic.infCpl)}, "\n"),
            Typeface::get(Typeface::Regular), letra, largura};
}
constexpr int linhasAoPe = 10;

QString fatura(const TCobr &cobr)
{
    const auto &fat = cobr.Fat;
    if (fat.nFat.isEmpty() && fat.vOrig.isZero()) return {};
    return QStringLiteral("FATURA %1    VALOR ORIGINAL R$ %2    DESCONTO R$ %3    VALOR LÍQUIDO R$ %4")
        .arg(fat.nFat, fat.vOrig.toText(), fat.vDesc.toText(), fat.vLiq.toText());
}

void parte(FilledTable &t, const auto &quem, const TEndereco &endereco, const QString &estrangeiro = {})
{
    t.text("Nome", 60, quem.xNome);
    t.text("Documento", 20, quem.CNPJCPF.isEmpty() ? estrangeiro : Impresso::documento(quem.CNPJCPF));
    t.text("IE", 14, quem.IE);
    t.text("Endereco", 190, JuntaTextos({JuntaTextos({endereco.xLgr, endereco.nro}, ", "), endereco.xCpl}, " - "));
    t.text("Bairro", 60, endereco.xBairro);
    t.text("CEP", 9, Impresso::cep(endereco.CEP));
    t.text("Municipio", 60, endereco.xMun);
    t.text("UF", 2, endereco.UF);
    t.text("Fone", 20, Impresso::telefone(endereco.fone));
}

// ---- The tables ----------------------------------------------------------------------------------------------------

using Impressor = TBrDFeReport;

void Nota(FilledTable &t, const TNFe &nota, const Impressor &impressor)
{
    const TIde &ide = nota.Ide;
    const Situacao situacao = situacaoDe(nota);
    const TextLines linhas = informacoes(nota);
    const QTime saida = ide.dSaiEnt.time();
    t.row([&] {
        t.text("Chave", 44, nota.infNFe.ID);
        t.text("ChaveEmGrupos", 54, ChaveAcessoEmGrupos(nota.infNFe.ID));
        t.text("Numero", 11, NumeroDocumentoFormatado(QString::number(ide.nNF)));
        t.text("Serie", 3, InteiroComZeros(ide.serie, 3));
        t.text("Tipo", 1, TpNFParaCodigo(ide.tpNF));
        t.text("Natureza", 60, ide.natOp);
        t.moment("Emissao", ide.dEmi);
        t.moment("Saida", ide.dSaiEnt);
        t.text("HoraDaSaida", 8, saida == QTime(0, 0) ? QString() : saida.toString(u"HH:mm:ss"));
        t.text("IEST", 14, nota.Emit.IEST);
        t.text("IM", 15, nota.Emit.IM);
        t.text("ProtocoloTitulo", 60, situacao.titulo);
        t.text("Protocolo", 60, JuntaTextos({nota.procNFe.nProt, Impresso::dataHora(nota.procNFe.dhRecbto)}, " - "));
        t.text("Marca", 60, situacao.marca);
        t.text("Fatura", 200, fatura(nota.Cobr));
        t.number("TemCobranca", !fatura(nota.Cobr).isEmpty() || !nota.Cobr.Dup.empty());
        t.text("Informacoes", 8000, linhas.until(linhasAoPe).trimmed());
        t.text("Continuacao", 16000, linhas.from(linhasAoPe));
        t.text("Fisco", 200, nota.procNFe.xMsg);
        t.text("Sistema", 100, impressor.Sistema);
    });
}

void Emitente(FilledTable &t, const TNFe &nota, const Impressor &)
{
    t.row([&] { parte(t, nota.Emit, nota.Emit.enderEmit); });
}

void Destinatario(FilledTable &t, const TNFe &nota, const Impressor &)
{
    t.row([&] { parte(t, nota.Dest, nota.Dest.EnderDest, nota.Dest.idEstrangeiro); });
}

void Locais(FilledTable &t, const TNFe &nota, const Impressor &)
{
    std::vector<std::pair<QString, TLocal>> locais = {{"RETIRADA", nota.Retirada}, {"ENTREGA", nota.Entrega}};
    std::erase_if(locais, [](const auto &local) { return local.second.xLgr.isEmpty(); });
    t.rows(locais, [&](const auto &local) {
        t.text("Titulo", 8, local.first);
        parte(t, local.second, local.second);
    });
}

void Totais(FilledTable &t, const TNFe &nota, const Impressor &)
{
    const TTotal &total = nota.Total;
    t.row([&] {
        const auto &icms = total.ICMSTot;
        t.amount("vBC", icms.vBC);
        t.amount("vICMS", icms.vICMS);
        t.amount("vBCST", icms.vBCST);
        t.amount("vST", icms.vST);
        t.amount("vTotTrib", icms.vTotTrib);
        t.amount("vProd", icms.vProd);
        t.amount("vFrete", icms.vFrete);
        t.amount("vSeg", icms.vSeg);
        t.amount("vDesc", icms.vDesc);
        t.amount("vOutro", icms.vOutro);
        t.amount("vIPI", icms.vIPI);
        t.amount("vNF", icms.vNF);
        t.amount("vServ", total.ISSQNtot.vServ);
        t.amount("vBCISS", total.ISSQNtot.vBC);
        t.amount("vISS", total.ISSQNtot.vISS);
    });
}

void Transporte(FilledTable &t, const TNFe &nota, const Impressor &)
{
    const TTransp &transp = nota.Transp;
    t.row([&] {
        t.text("Nome", 60, transp.Transporta.xNome);
        t.text("Documento", 18, Impresso::documento(transp.Transporta.CNPJCPF));
        t.text("IE", 14, transp.Transporta.IE);
        t.text("Endereco", 60, transp.Transporta.xEnder);
        t.text("Municipio", 60, transp.Transporta.xMun);
        t.text("UF", 2, transp.Transporta.UF);
        t.text("Frete", 30, ModFreteParaDescricao(transp.modFrete));
        t.text("ANTT", 20, transp.veicTransp.RNTC);
        t.text("Placa", 8, transp.veicTransp.placa);
        t.text("UFDaPlaca", 2, transp.veicTransp.UF);
    });
}

void Volumes(FilledTable &t, const TNFe &nota, const Impressor &)
{
    const TVolCollection emBranco(1); // the form has the line anyway
    t.rows(nota.Transp.Vol.empty() ? emBranco : nota.Transp.Vol, [&](const TVol &vol) {
        t.text("Quantidade", 15, vol.qVol ? QString::number(vol.qVol) : QString());
        t.text("Especie", 60, vol.esp);
        t.text("Marca", 60, vol.marca);
        t.text("Numeracao", 60, vol.nVol);
        t.amount("PesoBruto", seHouver(vol.pesoB));
        t.amount("PesoLiquido", seHouver(vol.pesoL));
    });
}

void Duplicatas(FilledTable &t, const TNFe &nota, const Impressor &)
{
    t.rows(nota.Cobr.Dup, [&](const TDup &dup) {
        t.text("Numero", 60, dup.nDup);
        t.moment("Vencimento", dup.dVenc.startOfDay());
        t.amount("Valor", dup.vDup);
    });
}

void Itens(FilledTable &t, const TNFe &nota, const Impressor &impressor)
{
    t.rows(nota.Det, [&](const TDet &det) {
        const auto &icms = det.Imposto.ICMS;
        t.text("Codigo", 60, det.Prod.cProd);
        t.text("Descricao", 700, JuntaTextos({det.Prod.xProd, det.infAdProd}, "\n"));
        t.text("NCM", 8, det.Prod.NCM);
        t.text("CST", 4, icms.orig + icms.CST + icms.CSOSN);
        t.text("CFOP", 4, det.Prod.CFOP);
        t.text("Unidade", 6, det.Prod.uCom);
        t.text("Quantidade", 20, semArredondar(det.Prod.qCom.toDouble(), impressor.CasasDecimais.qCom()));
        t.text("Unitario", 26, semArredondar(det.Prod.vUnCom, impressor.CasasDecimais.vUnCom()));
        t.amount("Total", det.Prod.vProd);
        t.amount("vBC", icms.vBC);
        t.amount("vICMS", icms.vICMS);
        t.amount("pICMS", icms.pICMS);
        t.amount("vIPI", det.Imposto.IPI.vIPI);
        t.amount("pIPI", det.Imposto.IPI.pIPI);
    });
}

} // namespace

DadosDoDANFE::DadosDoDANFE()
    : ConjuntosDeDados{{"Nota", Nota},       {"Emitente", Emitente},     {"Destinatario", Destinatario},
                       {"Locais", Locais},   {"Totais", Totais},         {"Transporte", Transporte},
                       {"Volumes", Volumes}, {"Duplicatas", Duplicatas}, {"Itens", Itens}}
{
}

} // namespace nfe
