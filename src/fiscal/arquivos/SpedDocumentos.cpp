// Blocks C and D: the documents that came in and the bills that went out. The carrier takes no credit from what it
// buys, so entries are declared without base and tax, as the assessment has them.
#include "base/rotinas.h"
#include "dfe/chave.h"
#include "fiscal/DocumentoRecebido.h"
#include "fiscal/arquivos/EscritorSped.h"

using namespace Sped;

namespace {

const QStringList modelosDeNota = {"01", "1B", "04", "55"};
const QStringList nuncaDeclarados = {"65", "99"}; // only their sellers declare these
const QString cstDasEntradas = "40", naturezaConsumo = "00064", contaDosFretes = "111";
constexpr int conhecimentosPorParte = 1000;

// The code that the CT-e's XML has for it.
QString tipoDoCTe(const Linhas &ctrc)
{
    const QString tipo = ctrc.texto("TIPO_CTRC");
    return tipo == u"COMPLEMENTO" ? "1" : tipo == u"ANULAÇÃO" ? "2" : tipo == u"SUBSTITUIÇÃO" ? "3" : "0";
}

// What C100 and D100 say alike of an entry.
void entrada(auto &registro, const Linhas &nota, const QString &modelo)
{
    registro.IND_OPER = tpEntradaAquisicao;
    registro.IND_EMIT = edTerceiros;
    registro.COD_PART = nota.texto("CODIGO");
    registro.COD_MOD = modelo;
    registro.COD_SIT = sdRegular;
    registro.SER = nota.texto("SERIE");
    registro.NUM_DOC = SoNumeros(nota.texto("NUMERO_NOTA"));
    registro.DT_DOC = nota.data("DATA_EMISSAO");
    registro.VL_DOC = nota.valor("VALOR_TOTAL_NF");
    registro.VL_DESC = nota.valor("VALOR_DESCONTO");
}

void totalDaEntrada(auto &registro, const Linhas &nota)
{
    registro.CST_ICMS = cstDasEntradas.rightJustified(3, u'0');
    registro.CFOP = nota.texto("CFOP_ENTRADA");
    registro.VL_OPR = nota.valor("VALOR_TOTAL_NF");
}

} // namespace

void EscritorSped::entradas()
{
    m_geracao.conta("REGISTRO C - NOTAS DE ENTRADA", "NF_ENTRADA N where" + entradasDoPeriodo, m_periodo);
    // Suppliers' codes begin with 99999, which keeps them apart from customers'.
    Linhas nota(R"(
        select N.NUMERO_NOTA, N.DATA_EMISSAO, N.DATA_ENTRADA, N.CFOP_ENTRADA,
               N.VALOR_TOTAL_NF, N.VALOR_DESCONTO,)"
                    + colunasDoRecebido + R"(,
               (select sum(I.VALOR_TOTAL) from ITENS_NF_ENTRADA I where)"
                    + itensDaNota + R"() as TOTAL_ITENS,
               '99999' || F.COD_FORNECEDOR as CODIGO, N.FORNECEDOR as CNPJ, F.RAZAO_SOCIAL as NOME,
               F.INSCRICAO,)"
                    + colunasDoEndereco("F.ENDERECO_") + R"(
        from NF_ENTRADA N
        left join FORNECEDOR F on F.CNPJ = N.FORNECEDOR
        left join TIPO_DE_DOCUMENTOS T on T.COD_TIPO_DOCUMENTO = N.COD_TIPO_DOCUMENTO
        where)" + entradasDoPeriodo
                    + "order by N.NUMERO_NOTA",
                m_periodo.parametros());
    QStringList fora;
    for (; nota.proxima(); m_geracao.passo()) {
        const QString chave = ChaveDoDocumento(nota.texto("CHAVE_FISCAL")), modelo = ModeloRecebido(nota);
        if (modelosDeNota.contains(modelo)) notaFiscal(nota, modelo, chave);
        else if (ModeloDeFrete(modelo)) conhecimentoRecebido(nota, modelo, chave);
        else {
            if (!nuncaDeclarados.contains(modelo)) fora << nota.texto("NUMERO_NOTA");
            continue;
        }
        if (m_fornecedores.contains(nota.texto("CODIGO"))) continue;
        m_fornecedores << nota.texto("CODIGO");
        noBrasil(nota);
    }
    m_geracao.deixaFora(fora);
}

void EscritorSped::notaFiscal(const Linhas &nota, const QString &modelo, const QString &chave)
{
    auto &c100 = sped.novo<RegistroC100>();
    entrada(c100, nota, modelo);
    if (!chave.isEmpty()) c100.SER = DesmembraChaveAcesso(chave).serie;
    c100.CHV_NFE = chave;
    c100.DT_E_S = nota.data("DATA_ENTRADA");
    c100.IND_PGTO = tpVista;
    c100.IND_FRT = tfSemCobrancaFrete;
    c100.VL_MERC = c100.VL_DOC + c100.VL_DESC;

    // For what a private person sells to it the carrier itself issues the NF-e, and one's own are declared without
    // items.
    if (!chave.isEmpty() && DocumentoEmitenteDaChave(chave) == m_filial.texto("CNPJ")) {
        c100.IND_EMIT = edEmissaoPropria;
        return totalDaEntrada(sped.novo<RegistroC190>(), nota);
    }

    // IPI and expenses that give no credit are part of what the goods cost, and the items must add up to that. Their
    // own discounts are off it already: what is declared as one is their share in the invoice's.
    Rateio rateio(nota.valor("TOTAL_ITENS"));
    int numero = 0;
    Linhas linha("select * from ITENS_NF_ENTRADA where NUMERO_NOTA = :numero and SERIE_NOTA = :serie "
                 "and FORNECEDOR = :cnpj order by CODIGO + 0",
                 {{"numero", nota["NUMERO_NOTA"]}, {"serie", nota["SERIE"]}, {"cnpj", nota["CNPJ"]}});
    while (linha.proxima()) {
        rateio.proximo(linha.valor("VALOR_TOTAL"));
        item(nota, linha, ++numero, rateio.parte(c100.VL_MERC), rateio.parte(c100.VL_DESC));
    }
    totalDaEntrada(sped.novo<RegistroC190>(), nota);
}

void EscritorSped::item(const Linhas &nota, const Linhas &item, int numero, Money valor, Money desconto)
{
    if (m_itens++ == 0) {
        auto &r0400 = sped.novo<Registro0400>();
        r0400.COD_NAT = naturezaConsumo;
        r0400.DESCR_NAT = "CONSUMO";
    }
    auto &r0200 = sped.novo<Registro0200>();
    r0200.COD_ITEM = item.texto("CODIGO");
    r0200.DESCR_ITEM = item.texto("DESCRICAO_PRODUTO");
    r0200.UNID_INV = item.texto("UNIDADE").left(6).trimmed();
    r0200.TIPO_ITEM = tiMaterialConsumo;
    r0200.COD_GEN = "00";
    r0200.ALIQ_ICMS = item.valor("ALIQUOTA_ICMS");
    unidade(r0200.UNID_INV);

    auto &c170 = sped.novo<RegistroC170>();
    c170.NUM_ITEM = QString::number(numero).rightJustified(3, u'0');
    c170.COD_ITEM = r0200.COD_ITEM;
    c170.DESCR_COMPL = r0200.DESCR_ITEM;
    c170.QTD = item.valor("QUANTIDADE");
    c170.UNID = r0200.UNID_INV;
    c170.VL_ITEM = valor;
    c170.VL_DESC = desconto;
    c170.IND_MOV = mfNao;
    c170.CST_ICMS = cstDasEntradas;
    c170.CFOP = nota.texto("CFOP_ENTRADA");
    c170.COD_NAT = naturezaConsumo;
    c170.IND_APUR = iaMensal;
    c170.CST_IPI = CstIpiToStr(2);
    c170.CST_PIS = CstPisToStr(32);
    c170.CST_COFINS = CstCofinsToStr(32);
    c170.COD_CTA = "000";
}

void EscritorSped::conhecimentoRecebido(const Linhas &nota, const QString &modelo, const QString &chave)
{
    auto &d100 = sped.novo<RegistroD100>();
    entrada(d100, nota, modelo);
    d100.DT_A_P = nota.data("DATA_ENTRADA");
    d100.IND_FRT = tfSemCobrancaFrete;
    d100.VL_SERV = d100.VL_DOC + d100.VL_DESC;
    if (!chave.isEmpty()) {
        d100.SER = DesmembraChaveAcesso(chave).serie;
        d100.CHV_CTE = chave;
        d100.TP_CT_e = "0";
    }
    totalDaEntrada(sped.novo<RegistroD190>(), nota);
}

void EscritorSped::conhecimentos()
{
    // A denied number is no longer declared: its situation, 04, ended with 2022.
    const QString declarados = "CTRC C where C.RECUSA_SEFAZ is distinct from 'D' and" + conhecimentosDoPeriodo;
    m_geracao.conta("REGISTRO D100 – CTRC", declarados, m_periodo);
    Linhas ctrc(R"(
        select C.CODIGO, C.CHAVE_ACESSO, iif()"
                    + EstaCancelado("C") + R"(, 'T', 'F') as CANCELADO,
               C.DATA_EMISSAO, C.COD_CFOP, C.ALIQUOTA, iif()"
                    + devidoAOutraUF("C") + R"(and C.VALOR_ICMS > 0, '90',
                   CST_DO_FRETE(C.BASE_CALCULO, C.ALIQUOTA, C.DATA_EMISSAO)) as CST,
               C.PLACA_VEICULO,
               C.COD_PAGADOR as TOMADOR, C.COD_CLIENTE_ORIGEM as REMETENTE, C.COD_CLIENTE_DESTINO as DESTINATARIO,
               C.COD_IBGE_CIDADE_COLETA as COLETA, C.COD_IBGE_CIDADE_ENTREGA as ENTREGA,
               C.TIPO_CTRC, C.ANULAR_CHAVE, C.VALOR_TOTAL, C.BASE_CALCULO, C.VALOR_ICMS
        from )" + declarados
                    + "order by C.CODIGO + 0",
                m_periodo.parametros());
    for (; ctrc.proxima(); m_geracao.passo()) {
        conhecimento(ctrc);
        if (++m_conhecimentos % conhecimentosPorParte == 0) sped.WriteBloco('D', false);
    }
}

void EscritorSped::conhecimento(const Linhas &ctrc)
{
    const QString chave = ChaveDoDocumento(ctrc.texto("CHAVE_ACESSO"));
    const bool emPapel = chave.isEmpty();
    auto &d100 = sped.novo<RegistroD100>();
    d100.IND_OPER = CfopDeEntrada(ctrc["COD_CFOP"]) ? tpEntradaAquisicao : tpSaidaPrestacao; // an annulment comes in
    d100.IND_EMIT = edEmissaoPropria;
    d100.COD_MOD = emPapel ? "08" : "57";
    d100.SER = emPapel ? "U" : DesmembraChaveAcesso(chave).serie;
    d100.NUM_DOC = ctrc.texto("CODIGO");
    d100.CHV_CTE = chave;
    if (ctrc.texto("CANCELADO") == u"T") {
        d100.COD_SIT = sdCancelado;
        d100.IND_FRT = tfNenhum;
        return;
    }

    const bool complemento = ctrc.texto("TIPO_CTRC") == u"COMPLEMENTO";
    d100.COD_SIT = sdRegular;
    d100.COD_PART = ctrc.texto("TOMADOR");
    d100.DT_DOC = d100.DT_A_P = ctrc.data("DATA_EMISSAO");
    d100.TP_CT_e = emPapel ? "1" : tipoDoCTe(ctrc);
    if (d100.TP_CT_e == u"3") d100.CHV_CTE_REF = ChaveDoDocumento(ctrc.texto("ANULAR_CHAVE"));
    d100.VL_DOC = d100.VL_SERV = ctrc.valor("VALOR_TOTAL");
    const auto paga = [&](const char *parte) { return ctrc.texto("TOMADOR") == ctrc.texto(parte); };
    d100.IND_FRT = complemento || d100.VL_DOC.isZero() ? tfSemCobrancaFrete
                   : paga("REMETENTE")                 ? tfPorContaEmitente
                   : paga("DESTINATARIO")              ? tfPorContaDestinatario
                                                       : tfPorContaTerceiros;
    const bool isento = ctrc.texto("CST") == u"40"; // a freight of 0,00 keeps its rate, which mustn't be declared
    d100.VL_BC_ICMS = isento ? Money() : ctrc.valor("BASE_CALCULO");
    d100.VL_ICMS = ctrc.valor("VALOR_ICMS");
    d100.VL_NT = std::max(d100.VL_SERV - d100.VL_BC_ICMS, Money());
    d100.COD_CTA = contaDosFretes;
    d100.COD_MUN_ORIG = ctrc.texto("COLETA");
    d100.COD_MUN_DEST = ctrc.texto("ENTREGA");

    if (emPapel) {
        auto &d130 = sped.novo<RegistroD130>();
        d130.IND_FRT_RED = frSemRedespacho;
        d130.COD_MUN_ORIG = ctrc.texto("COLETA");
        d130.COD_MUN_DEST = ctrc.texto("ENTREGA");
        d130.VEIC_ID = ctrc.texto("PLACA_VEICULO").remove(u'-').remove(u' ');
        d130.VL_LIQ_FRT = d130.VL_FRT = ctrc.valor("VALOR_TOTAL");
    }

    auto &d190 = sped.novo<RegistroD190>();
    d190.CST_ICMS = '0' + ctrc.texto("CST");
    d190.CFOP = ctrc.texto("COD_CFOP");
    d190.ALIQ_ICMS = isento ? Money() : ctrc.valor("ALIQUOTA");
    d190.VL_OPR = ctrc.valor("VALOR_TOTAL");
    d190.VL_BC_ICMS = d100.VL_BC_ICMS;
    d190.VL_ICMS = d100.VL_ICMS;
}
