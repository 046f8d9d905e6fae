#include "issuing/Montagem.h"

#include "base/clock.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/excecao.h"
#include "issuing/Parte.h"

#include <QHash>

using namespace cte;

namespace {

constexpr auto rntrcDoCTe = "ISENTO";
constexpr auto motivoDaContingencia = "SEM COMUNICACAO COM A SEFAZ";

bool DoSimples(const Linha &ctrc) { return ctrc.texto("CTRC_CST") == u"90"; }

void Identificacao(TIde &ide, const Linha &ctrc)
{
    using enum TcteTipoServico;
    static const QHash<QString, TcteTipoServico> servicos{{"Subcontratação", tsSubcontratacao},
                                                          {"Redespacho", tsRedespacho},
                                                          {"Redespacho Intermediário", tsIntermediario},
                                                          {"Serviço Vinculado a Multimodal", tsMultimodal}};
    if (ctrc.numero("CTRC_MODELO") != 57)
        throw EBrCTeException(QStringLiteral("O CTRC %1 é do modelo %2, em papel, e não tem CT-e")
                                  .arg(ctrc.numero("CTRC_CODIGO"))
                                  .arg(ctrc.numero("CTRC_MODELO")));
    if (ctrc.texto("TRANS_TIPO_REGIME").isEmpty())
        throw EBrCTeException("Informe o regime de tributação da empresa, em Ferramentas, Parâmetros.");
    const QString serie = ctrc.texto("CTRC_SERIE").trimmed();
    bool numerica;
    ide.serie = SerieDoCTe(serie).toInt(&numerica);
    if (!numerica)
        throw EBrCTeException(QStringLiteral("A série \"%1\" não serve para um CT-e: informe outra em Parâmetros, CTRC."
                                             "\nDepois exclua este CTRC e digite-o de novo.")
                                  .arg(serie));

    ide.cUF = ctrc.numero("TRANS_END_COD_UF");
    ide.nCT = ctrc.numero("CTRC_CODIGO");
    ide.cCT = ctrc.numero("CTRC_CCT") != 0 ? ctrc.numero("CTRC_CCT") : CodigoNumericoAleatorio(ide.nCT);
    ide.CFOP = ctrc.numero("CTRC_COD_CFOP");
    ide.natOp = ctrc.texto("CTRC_NATUREZA_OPERACAO", 60);
    ide.forPag = ctrc.texto("CTRC_CIF_FOB") == u"C" ? TcteFormaPagamento::fpPago : TcteFormaPagamento::fpAPagar;
    ide.modelo = ctrc.numero("CTRC_MODELO");
    ide.dhEmi = ctrc["CTRC_DATA_EMISSAO"].toDateTime();
    ide.tpImp = TdfeTipoImpressao::tiRetrato;
    ide.procEmi = TdfeProcessoEmissao::peAplicativoContribuinte;
    ide.verProc = versaoDoEmissor;
    ide.modal = TcteModal::mdRodoviario;
    ide.tpServ = servicos.value(ctrc.texto("CTRC_TIPO_SERVICO"), tsNormal);
    ide.retira = TcteRetira::rtSim;

    ide.cMunEnv = ctrc.numero("TRANS_END_COD_IBGE_CIDADE");
    ide.xMunEnv = ctrc.texto("TRANS_END_CIDADE", 60);
    ide.UFEnv = ctrc.texto("TRANS_END_UF");
    ide.cMunIni = ctrc.numero("CTRC_COLETA_COD_IBGE_CIDADE");
    ide.xMunIni = ctrc.texto("CTRC_COLETA_NOME_CIDADE", 60);
    ide.UFIni = ctrc.texto("CTRC_COLETA_UF");
    ide.cMunFim = ctrc.numero("CTRC_ENTREGA_COD_IBGE_CIDADE");
    ide.xMunFim = ctrc.texto("CTRC_ENTREGA_NOME_CIDADE", 60);
    ide.UFFim = ctrc.texto("CTRC_ENTREGA_UF");
}

// As digits, though it was copied from paper, in groups of four.
QString Chave(const Linha &ctrc, const char *coluna) { return SoNumeros(ctrc.texto(coluna)); }

// The document that this one complements, annuls or replaces.
void Finalidade(TCTe &CTe, const Linha &ctrc)
{
    using enum TcteTipoCTe;
    const QString tipo = ctrc.texto("CTRC_TIPO_CTRC");
    CTe.ide.tpCTe = tcNormal;
    if (tipo == u"COMPLEMENTO") {
        CTe.ide.tpCTe = tcComplemento;
        CTe.infCteComp.chave = ctrc.texto("CTRC_CHAVE_ACESSO_CTE_COMPLEMEN");
    } else if (tipo == u"ANULAÇÃO") {
        CTe.ide.tpCTe = tcAnulacao;
        CTe.infCteAnu = {Chave(ctrc, "CTRC_ANULAR_CHAVE"), ctrc.data("CTRC_ANULAR_DATA")};
    } else if (tipo == u"SUBSTITUIÇÃO") {
        CTe.ide.tpCTe = tcSubstituto;
        TInfCteSub &substituido = CTe.infCTeNorm.infCteSub;
        substituido.chCte = Chave(ctrc, "CTRC_ANULAR_CHAVE");
        const QString anulacao = Chave(ctrc, "CHAVE_ANULACAO");
        const bool nossa = DesmembraChaveAcesso(anulacao).cnpj == SoNumeros(ctrc.texto("TRANS_CNPJ"));
        TTomaICMS &doTomador = substituido.tomaICMS;
        (nossa                              ? substituido.refCteAnu
         : ModeloDaChave(anulacao) == u"57" ? doTomador.refCte
                                            : doTomador.refNFe) = anulacao;
        // An older bill has other names for the same party.
        if (ParteDoTomador(ctrc.texto("CTRC_TOMA_SERVICO")) != ParteDoTomador(ctrc.texto("CTRC_ANULAR_TOMADOR")))
            substituido.indAlteraToma = TIndicador::tiSim;
    }
}

void Tomador(TIde &ide, const Linha &ctrc)
{
    using enum TcteTomador;
    using enum TdfeindIEDest;
    static const QHash<Parte, std::pair<TcteTomador, QString>> partes{{Parte::Remetente, {tmRemetente, "REM"}},
                                                                      {Parte::Destinatario, {tmDestinatario, "DEST"}},
                                                                      {Parte::Expedidor, {tmExpedidor, "EXPED"}},
                                                                      {Parte::Recebedor, {tmRecebedor, "RECEB"}}};
    Parte quem = ParteDoTomador(ctrc.texto("CTRC_TOMA_SERVICO"));
    if (ctrc.texto("CTRC_TOMA_SERVICO").isEmpty())
        quem = ctrc.texto("CTRC_CIF_FOB") == u"C" ? Parte::Remetente : Parte::Destinatario;
    const auto [toma, parte] = partes.value(quem, {tmRemetente, {}});
    ide.toma03.Toma = toma;
    ide.indIEToma = inContribuinte;
    if (parte.isEmpty()) return;

    // The authority refuses a contributor without a number, whatever stands in its place; and these states know no
    // exempt ones.
    static const QStringList semIsentos{"AM", "BA", "CE", "GO", "MG", "MS", "MT", "PE", "RN", "SE", "SP", "EX"};
    const QString inscricao = ctrc.texto(parte + "_INSCR_ESTADUAL").trimmed();
    const bool podeSerIsento = quem == Parte::Recebedor && !semIsentos.contains(ctrc.texto(parte + "_END_UF"));
    if (podeSerIsento && inscricao == u"ISENTO") ide.indIEToma = inIsento;
    else if (SoNumeros(inscricao).isEmpty()) ide.indIEToma = inNaoContribuinte;
}

constexpr int maximoDasObservacoes = 2000;

// What the law wants printed. The clerk's remarks have the rest of the room.
QString ObservacoesLegais(const Linha &ctrc)
{
    QString legais;
    if (DoSimples(ctrc))
        legais = ";Documento emitido por ME ou EPP optante pelo Simples Nacional"
                 ";Nao gera direito a credito fiscal de ICMS";
    if (ctrc.texto("CTRC_TIPO_CTRC") == u"SUBSTITUIÇÃO")
        legais += QStringLiteral(";Este documento substitui o CT-e %1 de %2 em virtude de erro na emissao")
                      .arg(NumeroDaChave(Chave(ctrc, "CTRC_ANULAR_CHAVE")))
                      .arg(ctrc.data("CTRC_ANULAR_DATA").toString("dd/MM/yyyy"));
    return QString(legais + u';' + ctrc.texto("IMPOSTO_TEXTO_IMPRESSAO")).left(maximoDasObservacoes);
}

void Complemento(TCompl &c, const Linha &ctrc)
{
    using enum TcteTipoDataPeriodo;
    c.xCaracAd = ctrc.texto("CTRC_OBS_TRANSPORTE", 15);
    c.xCaracSer = ctrc.texto("CTRC_OBS_SERVICO", 30);
    c.xEmi = ctrc.texto("CTRC_USUARIO_EMISSOR", 20);
    c.fluxo.xOrig = ctrc.texto("CTRC_FLUXO_ORIGEM", 60);
    if (const QString passagem = ctrc.texto("CTRC_FLUXO_PASSAGEM", 15); !passagem.isEmpty())
        c.fluxo.pass = {{passagem}};
    c.fluxo.xDest = ctrc.texto("CTRC_FLUXO_DESTINO", 60);
    c.fluxo.xRota = ctrc.texto("CTRC_FLUXO_CODIGO", 10);

    const QDate prevista = ctrc.data("CTRC_DATA_PREVISTA");
    c.Entrega.TipoData = prevista.isValid() ? tdApartirData : tdSemData;
    if (prevista.isValid()) c.Entrega.comData = {tdApartirData, prevista};
    c.Entrega.TipoHora = TcteTipoHorarioIntervalo::thSemHorario;

    c.origCalc = ctrc.texto("CTRC_COLETA_NOME_CIDADE", 40);
    c.destCalc = ctrc.texto("CTRC_ENTREGA_NOME_CIDADE", 40);
    c.xObs = Observacoes(ctrc, maximoDasObservacoes);
}

template <class Pessoa>
void MontaParte(Pessoa &pessoa, TEndereco &endereco, const Linha &ctrc, const QString &prefixo,
                const char *codigoDoPais = "_END_COD_BACEN_PAIS", const char *nomeDoPais = "_END_NOME_PAIS")
{
    pessoa.CNPJCPF = ctrc.texto(prefixo + "_CNPJ");
    pessoa.IE = ctrc.texto(prefixo + "_INSCR_ESTADUAL");
    pessoa.xNome = ctrc.texto(prefixo + "_NOME", 60);
    pessoa.fone = Telefone(ctrc.texto(prefixo + "_TELEFONE"));
    endereco.xLgr = ctrc.texto(prefixo + "_END_LOGRADOURO");
    endereco.nro = ctrc.texto(prefixo + "_END_NUMERO");
    endereco.xCpl = ctrc.texto(prefixo + "_END_COMPLEMENTO", 60);
    endereco.xBairro = ctrc.texto(prefixo + "_END_BAIRRO", 60);
    endereco.cMun = ctrc.numero(prefixo + "_END_COD_IBGE_CIDADE");
    endereco.xMun = ctrc.texto(prefixo + "_END_NOME_CIDADE", 60);
    endereco.CEP = ctrc.numero(prefixo + "_END_CEP");
    endereco.UF = ctrc.texto(prefixo + "_END_UF");
    endereco.cPais = ctrc.numero(prefixo + codigoDoPais);
    endereco.xPais = ctrc.texto(prefixo + nomeDoPais, 60);
}

void Partes(TCTe &CTe, const Linha &ctrc)
{
    CTe.emit_.CNPJ = ctrc.texto("TRANS_CNPJ");
    MontaEmitente(CTe.emit_, ctrc);
    MontaParte(CTe.rem, CTe.rem.enderReme, ctrc, "REM");
    CTe.rem.xFant = NomeFantasia(ctrc, "REM_FANTASIA");
    MontaParte(CTe.dest, CTe.dest.enderDest, ctrc, "DEST");
    MontaParte(CTe.exped, CTe.exped.enderExped, ctrc, "EXPED", "_END_COD_BACEN_PAIS", "_NOME_PAIS");
    MontaParte(CTe.receb, CTe.receb.enderReceb, ctrc, "RECEB", "_END_COD_PAIS");
    const QString contador = ctrc.texto("CONTABILIDADE_CNPJ"); // no bill waits for a slip in his register
    if (CNPJouCPFValido(SoNumeros(contador))) CTe.autXML.New().CNPJCPF = contador;
}

void Valores(TVPrest &vPrest, const DadosDoCTe &dados)
{
    vPrest.vTPrest = vPrest.vRec = dados.ctrc.valor("FRETE_TOTAL");
    for (const Linha &item : dados.composicao)
        if (item.valor("VALOR") > 0) vPrest.Comp.push_back({item.texto("DESCRICAO", 15), item.valor("VALOR")});
}

void Imposto(TCTe &CTe, const Linha &ctrc)
{
    using enum TdfeCSTIcms;
    const TIde &ide = CTe.ide;
    const Money base = ctrc.valor("CTRC_BASE_CALCULO"), aliquota = ctrc.valor("CTRC_ALIQUOTA_ICMS"),
                icms = ctrc.valor("CTRC_VALOR_ICMS");
    const QString daFilial = ctrc.texto("TRANS_END_UF");
    const bool devidoAOutraUF = !icms.isZero() && ide.UFIni != daFilial && ide.UFIni != u"EX";
    TICMS &grupo = CTe.imp.ICMS;
    grupo.SituTrib = devidoAOutraUF                    ? cstICMSOutraUF
                     : ctrc.texto("CTRC_CST") == u"00" ? cst00
                     : DoSimples(ctrc)                 ? cst90
                                                       : cst40;
    if (devidoAOutraUF) grupo.ICMSOutraUF = {cst90, 0, base, aliquota, icms};
    else if (grupo.SituTrib == cst00) grupo.ICMS00 = {cst00, base, aliquota, icms};
    else if (grupo.SituTrib == cst90) grupo.ICMS90 = {cst90, 0, base, aliquota, icms, 0};
    else grupo.ICMS45 = {cst40};

    const bool entreEstados = ide.UFIni != ide.UFFim && ide.UFIni != u"EX" && ide.UFFim != u"EX";
    if (!entreEstados || ide.indIEToma != TdfeindIEDest::inNaoContribuinte) return;
    // The state of delivery has a share in what is paid from there. Whatever a sender has carried on his own account
    // leaves it none.
    if (PartesDoCTe(CTe).at(size_t(ide.toma03.Toma)).endereco.UF != ide.UFFim) return;
    TICMSUFFim &partilha = CTe.imp.ICMSUFFim;
    partilha.vBCUFFim = base;
    partilha.pICMSUFFim = partilha.pICMSInter = aliquota;
    partilha.vICMSUFFim = partilha.vICMSUFIni = icms;
}

void Documentos(TInfDoc &infDoc, const std::vector<Linha> &notas)
{
    for (const Linha &nota : notas) {
        if (!nota.texto("NOTA_CHAVE_NFE").trimmed().isEmpty()) {
            TInfNFeCollectionItem &nfe = infDoc.infNFe.emplace_back();
            nfe.chave = nota.texto("NOTA_CHAVE_NFE");
            nfe.PIN = nota.texto("NOTA_PIN_SUFRAMA");
            continue;
        }
        TInfOutrosCollectionItem &outro = infDoc.infOutros.emplace_back();
        outro.tpDoc = TcteTipoDocumento::tdOutros;
        outro.descOutros = "OUTROS";
        outro.nDoc = nota.texto("NUM_NOTA");
        outro.dEmi = nota.data("DATA_CAD");
        outro.vDocFisc = nota.valor("VALOR");
        outro.dPrev = Clock::today().addDays(4);
    }
}

void Carga(TInfCTeNorm &normal, const Linha &ctrc)
{
    normal.infCarga.vCarga = ctrc.valor("CTRC_TOTAL_NOTAS");
    normal.infCarga.proPred = ctrc.texto("ESPECIE", 60);
    // A bill need not name a species, but its CT-e has to say what is carried.
    if (normal.infCarga.proPred.isEmpty()) normal.infCarga.proPred = ctrc.texto("NATUREZA_CARGA", 60);
    normal.infCarga.xOutCat = ctrc.texto("NATUREZA_CARGA", 30);
    normal.infCarga.infQ = {{TUnidMed::uKG, "KG", ctrc.valor("PESO")},
                            {TUnidMed::uUNIDADE, "VOL", ctrc.valor("QUANTIDADE").whole()}};

    if (const QString seguradora = ctrc.texto("SEGURADORA_NOME", 30); !seguradora.isEmpty())
        normal.seg = {{TcteRspSeg::rsEmitenteCTe, seguradora, ctrc.texto("SEGURADORA_APOLICE"),
                       ctrc.texto("SEGURADORA_AVERBACAO"), 0}};

    const QDate prevista = ctrc.data("CTRC_DATA_PREVISTA");
    normal.rodo.RNTRC = rntrcDoCTe;
    normal.rodo.dPrev = prevista.isValid() ? prevista : ctrc.data("CTRC_DATA_EMISSAO").addDays(1);
    normal.rodo.lota = TcteLotacao::ltNao;
}

// The previous carrier is who pays, so what the clerk left out is the payer's. Another of its branches may have issued
// that CT-e, in another state and with a registration of its own.
void DocumentoAnterior(TCTe &CTe, const Linha &ctrc)
{
    const QString chave = Chave(ctrc, "CTRC_DOC_ANTERIOR_CHAVE");
    if (chave.isEmpty()) return;
    if (CTe.ide.tpServ == TcteTipoServico::tsMultimodal) {
        CTe.infCTeNorm.infServVinc.infCTeMultimodal = {{chave}};
        return;
    }
    const auto ou = [&](const char *coluna, const QString &outro) {
        const QString digitado = ctrc.texto(QString("CTRC_DOC_ANTERIOR_") + coluna).trimmed();
        return digitado.isEmpty() ? outro : digitado;
    };
    const ParteDoCTe tomador = PartesDoCTe(CTe).at(size_t(CTe.ide.toma03.Toma));
    const QString emitente = DocumentoEmitenteDaChave(chave);
    TEmiDocAntCollectionItem &emissor = CTe.infCTeNorm.docAnt.emiDocAnt.emplace_back();
    emissor.CNPJCPF = ou("CNPJ", emitente);
    emissor.IE = SoNumeros(ou("IE", emitente == SoNumeros(tomador.CNPJCPF) ? tomador.IE : QString())); // no "ISENTO"
    emissor.UF = ou("UF", SiglaUFDeCodigo(UFDaChave(chave)));
    emissor.xNome = ou("NOME", tomador.xNome).left(60).trimmed();
    emissor.idDocAnt.emplace_back().idDocAntEle.emplace_back().chCTe = chave;
}

} // namespace

Linha LeCTRC(qint64 cod_ctrc, qint64 cod_filial)
{
    Linha ctrc = LeLinha("select * from PROC_CTE(:numero, :filial)", {{"numero", cod_ctrc}, {"filial", cod_filial}});
    if (!ctrc)
        throw EBrCTeException(QStringLiteral("CTRC %1 da filial %2 não encontrado").arg(cod_ctrc).arg(cod_filial));
    return ctrc;
}

DadosDoCTe LeDadosDoCTe(const Linha &ctrc)
{
    DadosDoCTe dados{ctrc, {}, {}};
    for (const Linha &linha : LeLinhas("select 'T' as E_NOTA, NUM_NOTA, CODIGO, NOTA_CHAVE_NFE, NOTA_PIN_SUFRAMA, "
                                       "DATA_CAD, VALOR, '' as DESCRICAO from NOTAS_FISCAIS_CTRC "
                                       "where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial "
                                       "union all select 'F', null, COD_ITEM_CTRC, null, null, null, VALOR, DESCRICAO "
                                       "from CTRC_COMPOSICAO where COD_CTRC = :ctrc and COD_FILIAL = :filial "
                                       "order by 2, 3",
                                       {{"ctrc", ctrc["CTRC_CODIGO"]}, {"filial", ctrc["CTRC_FILIAL"]}}))
        (linha.texto("E_NOTA") == u"T" ? dados.notas : dados.composicao).push_back(linha);
    return dados;
}

QString Observacoes(const Linha &ctrc, int cabem)
{
    const QString legais = ObservacoesLegais(ctrc).left(cabem);
    return ctrc.texto("CTRC_OBS").left(cabem - legais.size()) + legais;
}

std::vector<ParteDoCTe> PartesDoCTe(const TCTe &c)
{
    return {{"remetente", c.rem.CNPJCPF, c.rem.IE, c.rem.xNome, c.rem.enderReme},
            {"expedidor", c.exped.CNPJCPF, c.exped.IE, c.exped.xNome, c.exped.enderExped},
            {"recebedor", c.receb.CNPJCPF, c.receb.IE, c.receb.xNome, c.receb.enderReceb},
            {"destinatário", c.dest.CNPJCPF, c.dest.IE, c.dest.xNome, c.dest.enderDest}};
}

bool LevaNotas(TcteTipoServico servico)
{
    return servico != TcteTipoServico::tsIntermediario && servico != TcteTipoServico::tsMultimodal;
}

void CTe_Montar(TCTe &CTe, const DadosDoCTe &dados, TdfeTipoEmissao emissao)
{
    const Linha &ctrc = dados.ctrc;
    Identificacao(CTe.ide, ctrc);
    CTe.ide.tpEmis = emissao;
    if (emissao == TdfeTipoEmissao::teFSDA) {
        CTe.ide.dhCont = CTe.ide.dhEmi;
        CTe.ide.xJust = motivoDaContingencia;
    }
    Finalidade(CTe, ctrc);
    Tomador(CTe.ide, ctrc);
    Complemento(CTe.compl_, ctrc);
    Partes(CTe, ctrc);
    Valores(CTe.vPrest, dados);
    Imposto(CTe, ctrc);
    // The others carry nothing, and their paper says no more than they do.
    if (CTe.ide.tpCTe == TcteTipoCTe::tcComplemento || CTe.ide.tpCTe == TcteTipoCTe::tcAnulacao) return;
    if (LevaNotas(CTe.ide.tpServ)) Documentos(CTe.infCTeNorm.infDoc, dados.notas);
    Carga(CTe.infCTeNorm, ctrc);
    DocumentoAnterior(CTe, ctrc);
}
