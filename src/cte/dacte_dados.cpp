#include "cte/dacte_dados.h"

#include "base/paths.h"
#include "base/rotinas.h"
#include "cte/componente.h"
#include "cte/partes.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"

#include <QFile>

namespace cte {

namespace {

using enum TcteModal;

// ---- Texts as they are printed -------------------------------------------------------------------------------------

QString documento(const QString &cnpjCpf)
{
    const QString digitos = SoNumeros(cnpjCpf);
    if (digitos.isEmpty() || digitos.size() == 14) return FormataCpfCnpj(digitos);
    return FormataDocumento(digitos.rightJustified(11, u'0').left(11), u'F');
}

// By the number of digits, with or without country and area; 0800 numbers in their own groups.
QString telefone(const QString &fone)
{
    QString digitos = SoNumeros(fone);
    while (digitos.startsWith(u'0')) digitos.remove(0, 1);
    if (digitos.isEmpty()) return {};
    if (digitos.size() > 12)
        while (digitos.mid(2, 1) == u"0") digitos.remove(2, 1);
    const bool gratuito = digitos.size() == 10 && SoNumeros(fone).startsWith(u'0') && digitos.mid(1, 2) == u"00";
    if (gratuito) return u'0' + digitos.left(3) + u'-' + digitos.mid(3, 3) + u'-' + digitos.mid(6);

    const qsizetype n = digitos.size();
    const qsizetype numero = n <= 8 || n == 10 || n == 12 ? 8 : 9;
    const QString assinante = digitos.right(numero).rightJustified(numero, u'0'), ddd = digitos.chopped(std::min(n, numero));
    return (ddd.size() > 2 ? u'+' + ddd.chopped(2) : QString()) + (ddd.isEmpty() ? QString() : u'(' + ddd.right(2) + u')') +
           assinante.chopped(4) + u'-' + assinante.right(4);
}

QString cep(int numero)
{
    const QString digitos = InteiroComZeros(numero, 8);
    return numero > 0 ? digitos.left(5) + u'-' + digitos.mid(5) : QString();
}

// In plain capitals, as the post office has it.
QString municipio(const QString &nome)
{
    QString plano;
    for (const QChar c : nome.normalized(QString::NormalizationForm_C)) {
        const QChar base = c.decompositionTag() == QChar::Canonical ? c.decomposition().front() : c;
        if (base.unicode() >= 128) plano += u' ';
        else if (base.isLetterOrNumber() || base == u' ' || base == u'-') plano += base.toUpper();
    }
    return plano;
}

// One line for each part that a ";" ends. A part in quotes may hold one.
QString emLinhas(const QString &texto)
{
    QString linhas, linha;
    bool citado = false;
    const auto fechar = [&] { linhas += std::exchange(linha, {}) + u"\r\n"; };
    if (texto.trimmed().isEmpty()) return {};
    for (const QChar c : texto) {
        if (c == u'"') citado = !citado;
        else if (c == u';' && !citado) fechar();
        else linha += c;
    }
    if (!linha.isEmpty()) fechar();
    return linhas;
}

QString dataHora(const QDateTime &momento) { return momento.toString(u"dd/MM/yyyy HH:mm:ss"); }

template <class Enum> QString um(Enum membro, std::initializer_list<const char *> textos)
{
    const size_t indice = size_t(membro);
    return indice < textos.size() ? QString::fromUtf8(textos.begin()[indice]) : QString();
}

template <class Itens, class Campo> QString juntos(const Itens &itens, Campo campo, const QString &entre)
{
    QStringList textos;
    for (const auto &item : itens) textos << item.*campo;
    return textos.join(entre);
}

// ---- Identification ------------------------------------------------------------------------------------------------

using Tabela = FilledTable;
using Impressor = TBrCTeDACTEClass;

// Printing goes on without an address that isn't known.
QString enderecoDeConsulta(const TCTe &cte, const Impressor &impressor)
{
    try {
        return impressor.BrCTE() ? impressor.BrCTE()->GetURLConsulta(cte.ide.cUF, cte.ide.tpAmb) : QString();
    } catch (const EBrDFeException &) {
        return {};
    }
}

void Identificacao(Tabela &t, const TCTe &cte, const Impressor &impressor)
{
    const TIde &ide = cte.ide;
    const bool globalizado = ide.indGlobalizado == TIndicador::tiSim;
    const auto numero = [](int valor) { return QString::number(valor); };
    t.row([&] {
        t.text("Versao", 4);
        t.text("Id", 44, SoNumeros(cte.infCTe.Id));
        t.text("Chave", 60, ChaveAcessoEmGrupos(cte.infCTe.Id));
        t.text("CUF", 2, numero(ide.cUF));
        t.text("CCT", 9, numero(ide.cCT));
        t.text("CFOP", 4, numero(ide.CFOP));
        t.text("NatOp", 60, ide.natOp);
        t.text("forPag", 50, um(ide.forPag, {"Pago", "A Pagar", "Outros"}));
        t.text("Mod_", 2, numero(ide.modelo));
        t.text("Serie", 3, numero(ide.serie));
        t.text("NCT", 11, NumeroDocumentoFormatado(numero(ide.nCT)));
        t.moment("dhEmi", ide.dhEmi);
        t.text("TpImp", 1, ide.tpImp == TdfeTipoImpressao::tiRetrato ? "1" : "2");
        t.text("TpEmis", 50, ide.tpEmis == TdfeTipoEmissao::teNormal ? "1" : "5");
        t.text("CDV", 1, numero(ide.cDV));
        t.text("TpAmb", 1, TpAmbParaCodigo(ide.tpAmb));
        t.text("TpCT", 50, um(ide.tpCTe, {"Normal", "Complemento", "Anulação", "Substituto"}));
        t.text("ProcEmi", 1, ide.procEmi == TdfeProcessoEmissao::peAplicativoContribuinte ? "0" : "");
        t.text("VerProc", 20, ide.verProc);
        t.text("cMunEmi", 7, numero(ide.cMunEnv));
        t.text("xMunEmi", 60, ide.xMunEnv);
        t.text("UFEmi", 2, ide.UFEnv);
        t.text("modal", 2, TpModalParaCodigo(ide.modal));
        t.text("tpServ", 50, um(ide.tpServ, {"Normal", "Subcontratação", "Redespacho", "Intermediário",
                                             "Vinc. a Multimodal", "Transporte de Pessoas", "Transporte de Valores",
                                             "Excesso de Bagagem"}));
        t.text("indGlobalizado", 3, globalizado ? "Sim" : "Não");
        t.text("ObsGlobalizado", 256, globalizado ? cte.infCTeNorm.infGlobalizado.xObs : QString());
        t.text("cMunIni", 7, numero(ide.cMunIni));
        t.text("xMunIni", 60, ide.xMunIni);
        t.text("UFIni", 2, ide.UFIni);
        t.text("cMunFim", 7, numero(ide.cMunFim));
        t.text("xMunFim", 60, ide.xMunFim);
        t.text("UFFim", 2, ide.UFFim);
        t.text("retira", 1);
        t.text("xDetRetira", 160);
        const bool outros = !ide.toma4.xNome.isEmpty();
        t.text("toma", 50, um(outros ? TcteTomador::tmOutros : ide.toma03.Toma,
                              {"Remetente", "Expedidor", "Recebedor", "Destinatário", "Outros"}));
        t.text("refCTE", 44, ide.refCTe);
        t.text("URL", 1000, enderecoDeConsulta(cte, impressor));
    });
}

// ---- Parties -------------------------------------------------------------------------------------------------------

// A party that the document lacks has its row too.
void parte(Tabela &t, const TParte &parte, bool deFora = true)
{
    const TEndereco &e = parte.endereco;
    t.text("CNPJ", 18, documento(parte.CNPJCPF));
    t.text("XNome", 60, parte.xNome);
    t.text("XFant", 60, parte.xFant);
    t.text("XLgr", 60, e.xLgr);
    t.text("Nro", 60, e.nro);
    t.text("XCpl", 60, e.xCpl);
    t.text("XBairro", 60, e.xBairro);
    t.text("CMun", 7, QString::number(e.cMun));
    t.text("XMun", 60, municipio(e.xMun));
    t.text("UF", 2, e.UF);
    t.text("CEP", 9, cep(e.CEP));
    t.text("CPais", 4, deFora ? QString::number(e.cPais) : QString());
    t.text("XPais", 60, e.xPais);
    t.text("Fone", 17, telefone(parte.fone));
    t.text("IE", 20, parte.IE);
    t.text("IM", 15);
    t.text("IEST", 20);
    t.text("CRT", 1);
}

void Emitente(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TEmit &quem = cte.emit_;
    const TEnderEmit &e = quem.enderEmit;
    t.row([&] {
        parte(t, {quem.CNPJ, quem.IE, quem.xNome, quem.xFant, e.fone, {},
                  {e.xLgr, e.nro, e.xCpl, e.xBairro, e.cMun, e.xMun, e.CEP, e.UF, 0, {}}}, false);
        t.text("DADOS_ENDERECO", 1000);
    });
}

template <TcteTomador qual> void ParteDoTransporte(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.row([&] { parte(t, Parte(cte, qual)); });
}

void Destinatario(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TDest &dest = cte.dest;
    const TEndereco &e = dest.enderDest;
    t.row([&] {
        t.text("CNPJCPF", 18, documento(dest.CNPJCPF));
        t.text("XNome", 60, dest.xNome);
        t.text("XLgr", 60, e.xLgr);
        t.text("Nro", 60, e.nro);
        t.text("XCpl", 60, e.xCpl);
        t.text("XBairro", 60, e.xBairro);
        t.text("CMun", 7, QString::number(e.cMun));
        t.text("XMun", 60, municipio(e.xMun));
        t.text("UF", 2, e.UF);
        t.text("CEP", 9, cep(e.CEP));
        t.text("CPais", 4, QString::number(e.cPais));
        t.text("XPais", 60, e.xPais);
        t.text("Fone", 17, telefone(dest.fone));
        t.text("IE", 20, dest.IE);
        t.text("ISUF", 9, dest.ISUF);
    });
}

void TomadorDoServico(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TParte tomador = Tomador(cte);
    const TEndereco &e = tomador.endereco;
    t.row([&] {
        t.text("CNPJ", 18, documento(tomador.CNPJCPF));
        t.text("IE", 20, tomador.IE);
        t.text("XNome", 60, tomador.xNome);
        t.text("XFant", 60, tomador.xFant);
        t.text("Fone", 17, telefone(tomador.fone));
        t.text("XLgr", 255, e.xLgr);
        t.text("Nro", 60, e.nro);
        t.text("XCpl", 60, e.xCpl);
        t.text("XBairro", 60, e.xBairro);
        t.text("CMun", 7, QString::number(e.cMun));
        t.text("XMun", 60, e.xMun);
        t.text("UF", 2, e.UF);
        t.text("CEP", 9, cep(e.CEP));
        t.text("CPais", 4, QString::number(e.cPais));
        t.text("XPais", 60, e.xPais);
        t.text("Email", 60, cte.ide.modelo == 67 ? tomador.email : QString());
    });
}

// ---- What the printer adds: marks, protocol, stub, logo ------------------------------------------------------------

struct Protocolo
{
    QString rotuloDaChave, chave, descricao, valor; // the key is that of the contingency
};

Protocolo protocoloDe(const TCTe &cte, const Impressor &impressor, const QString &nome)
{
    using enum TdfeTipoEmissao;
    const TProtCTe &protocolo = cte.procCTe;
    const TdfeTipoEmissao emissao = cte.ide.tpEmis;
    const bool semServico = emissao == teContingencia || emissao == teFSDA;
    const QString autorizado = protocolo.nProt + u' ' + dataHora(protocolo.dhRecbto);
    const auto status = {100, 101, 110};

    if (emissao == teNormal || emissao == teSCAN ||
        std::find(status.begin(), status.end(), protocolo.cStat) != status.end()) {
        const bool cancelado = impressor.Cancelada || protocolo.cStat == 101;
        const QString valor = !impressor.Protocolo.isEmpty() ? impressor.Protocolo
                              : !semServico && protocolo.nProt.isEmpty()
                                  ? nome + u" sem Autorização de Uso da SEFAZ"
                                  : autorizado;
        return {"CHAVE DE ACESSO", {},
                cancelado                 ? "PROTOCOLO DE HOMOLOGAÇÃO DO CANCELAMENTO"
                : protocolo.cStat == 110 ? "PROTOCOLO DE DENEGAÇÃO DE USO"
                                          : "PROTOCOLO DE AUTORIZAÇÃO DE USO",
                valor};
    }
    const QString chave = TBrCTe::GerarChaveContingencia(cte);
    const auto emContingencia = [&](const QString &descricao, const QString &valor) -> Protocolo {
        return {"CHAVE DE ACESSO", chave, descricao, valor};
    };
    if (semServico) return emContingencia(u"DADOS DO " + nome.toUpper(), ChaveAcessoEmGrupos(chave));
    if (emissao == teDPEC && protocolo.nProt.isEmpty())
        return emContingencia("NÚMERO DE REGISTRO EPEC", impressor.Protocolo);
    if (emissao == teDPEC || emissao == teSVCRS || emissao == teSVCSP)
        return emContingencia("PROTOCOLO DE AUTORIZAÇÃO DE USO", autorizado);
    return emContingencia({}, {});
}

// Across the page, so that nobody takes the paper for more than it is.
QString marcaDagua(const TCTe &cte, const Impressor &impressor, const QString &nome)
{
    using enum TdfeTipoEmissao;
    if (cte.ide.tpAmb == TdfeTipoAmbiente::taHomologacao) return nome + u" sem Valor Fiscal\nHOMOLOGAÇÃO";
    if (cte.ide.tpEmis == teContingencia || cte.ide.tpEmis == teFSDA) return {};
    if (impressor.Protocolo.isEmpty() && cte.procCTe.nProt.isEmpty())
        return nome + u" sem Autorização\nde Uso da SEFAZ";
    return cte.procCTe.cStat == 101 || impressor.Cancelada ? nome + u" Cancelado" : QString();
}

QByteArray imagem(const QString &logo) // a file, or the picture itself
{
    QFile arquivo(Paths::real(logo));
    return !logo.isEmpty() && arquivo.open(QIODevice::ReadOnly) ? arquivo.readAll() : logo.toLatin1();
}

void Parametros(Tabela &t, const TCTe &cte, const Impressor &impressor)
{
    const QString nome = cte.ide.modelo == 67 ? "CT-e OS" : "CT-e";
    const Protocolo protocolo = protocoloDe(cte, impressor, nome);
    const QString resumo = u"EMIT: " + cte.emit_.xNome + u" - EMISSÃO: " + cte.ide.dhEmi.toString(u"dd/MM/yyyy") +
                           u"  - TOMADOR: " + Tomador(cte).xNome + u" - VALOR A RECEBER: R$ " +
                           cte.vPrest.vRec.toText();
    t.row([&] {
        t.text("ResumoCanhoto", 200, impressor.ExibeResumoCanhoto ? resumo : QString());
        t.text("Mensagem0", 60, marcaDagua(cte, impressor, nome));
        t.text("Versao", 5, cte.infCTe.versao == 2 ? "2.00" : "3.00");
        t.text("Imagem", 256, impressor.Logo);
        t.text("Sistema", 150, impressor.Sistema);
        t.text("Usuario", 60, impressor.Usuario);
        t.text("Site", 60, impressor.Site);
        t.text("Email", 60, impressor.Email);
        t.text("Desconto", 60, impressor.ImprimeDescPorc ? "DESC %" : "V.DESC.");
        t.text("ChaveAcesso_Descricao", 90, protocolo.rotuloDaChave);
        t.text("Contingencia_ID", 36, protocolo.chave);
        t.text("Contingencia_Descricao", 60, protocolo.descricao);
        t.text("Contingencia_Valor", 60, protocolo.valor);
        t.text("PrintCanhoto", 1, QString::number(int(impressor.PosCanhoto)));
        t.number("LinhasPorPagina");
        t.bytes("LogoCarregado", imagem(impressor.Logo));
    });
}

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
        t.text("NotaFiscal", 9, numero);
        t.text("TextoImpressao", 100, impresso);
    };
    t.rows(doc.infNF, [&](const TInfNFCollectionItem &nf) {
        nota("NF", formatado, nf.serie, {}, nf.nDoc,
             QStringLiteral("NF").leftJustified(16) + formatado + QString(30, u' ') + nf.serie + u"  /  " +
                 nf.nDoc.rightJustified(20, u'0'));
    });
    t.rows(doc.infNFe, [&](const TInfNFeCollectionItem &nfe) {
        const QString numero = nfe.chave.mid(25, 9);
        nota("NFe", remetente, nfe.chave.mid(22, 3), nfe.chave, numero,
             u"NF-e " + numero.rightJustified(9, u'0') + QString(6, u' ') + nfe.chave);
    });
    t.rows(doc.infOutros, [&](const TInfOutrosCollectionItem &outro) {
        const QString tipo = um(outro.tpDoc, {"Declaração", "Dutoviário", "CF-e SAT", "NFC-e", "Outros"});
        nota("Outros", remetente, {}, {}, {},
             (tipo.isEmpty() ? QStringLiteral("Não informado") : tipo).leftJustified(20) + formatado +
                 QString(40, u' ') + outro.nDoc);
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
    t.row(false, [&] { anterior({}, {}, {}, {}, {}, {}); });
    for (const TEmiDocAntCollectionItem &emitente : cte.infCTeNorm.docAnt.emiDocAnt)
        for (const TIdDocAntCollectionItem &grupo : emitente.idDocAnt) {
            t.rows(grupo.idDocAntPap, [&](const TIdDocAntPapCollectionItem &papel) {
                anterior(emitente,
                         um(papel.tpDoc, {"CTRC", "CTAC", "ACT", "NF 7", "NF 27", "CAN", "CTMC", "ATRE", "DTA", "CAI",
                                          "CCPI", "CA", "TIF", "BL", "OUTROS"}),
                         papel.serie, papel.nDoc, DataParaTexto(papel.dEmi), {});
            });
            t.rows(grupo.idDocAntEle, [&](const TIdDocAntEleCollectionItem &eletronico) {
                const QString &chave = cte.infCTe.versao >= 3 ? eletronico.chCTe : eletronico.chave;
                anterior(emitente, "CT-e", chave.mid(22, 3), chave.mid(25, 9), chave.mid(4, 2) + u'/' + chave.mid(2, 2),
                         chave);
            });
        }
}

void AnuladoComple(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TcteTipoCTe tipo = cte.ide.tpCTe;
    t.row([&] {
        t.text("Chave", 44, tipo == TcteTipoCTe::tcComplemento ? cte.infCteComp.chave
                            : tipo == TcteTipoCTe::tcAnulacao  ? cte.infCteAnu.chCTe
                                                               : QString());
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
    const std::vector<TSegCollectionItem> &seguros = cte.infCTeNorm.seg, nenhum(1);
    t.rows(seguros.empty() ? nenhum : seguros, [&](const TSegCollectionItem &seg) {
        const QString responsavel =
            um(seg.respSeg, {"Remetente", "Expedidor", "Recebedor", "Destinatário", "Emitente", "Tomador"});
        t.text("RESPONSAVEL", 60, seguros.empty() ? QString() : responsavel);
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
    const QString &observacao = cte.compl_.xObs;
    QString doContribuinte;
    for (const TObsContCollectionItem &obs : cte.compl_.ObsCont)
        doContribuinte += obs.xCampo + u" : " + obs.xTexto + u';';

    const TFluxo &fluxo = cte.compl_.fluxo;
    const TEntrega &entrega = cte.compl_.Entrega;
    const TcteTipoDataPeriodo tipo = entrega.TipoData;
    const bool comData = tipo == tdNaData || tipo == tdAteData || tipo == tdApartirData, noPeriodo = tipo == tdNoPeriodo;
    t.row([&] {
        t.text("OBS", 2000, emLinhas(observacao + (observacao.isEmpty() || nota.isEmpty() ? "" : ";") + nota));
        t.text("infAdFisco", 2000, emLinhas(cte.imp.infAdFisco));
        t.text("ObsCont", 1800, emLinhas(doContribuinte));
        t.text("Fluxo_xOrig", 15, fluxo.xOrig);
        t.text("Fluxo_xDest", 15, fluxo.xDest);
        t.text("Fluxo_xRota", 15, fluxo.xRota);
        t.text("Entrega_tpPer", 50, um(tipo, {"", "NA DATA", "ATE A DATA", "A PARTIR DE", "NO PERIODO"}));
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

// ---- Modes of transport --------------------------------------------------------------------------------------------

bool rodoviario(const TCTe &cte) { return cte.ide.modal == mdRodoviario && cte.ide.modelo != 67; }

void ModalRodoviario(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TRodo &rodo = cte.infCTeNorm.rodo;
    t.row(rodoviario(cte), [&] {
        t.text("RNTRC", 60, rodo.RNTRC);
        t.text("DATAPREVISTA", 60,
               DataParaTexto(rodo.dPrev.isValid() ? rodo.dPrev : cte.compl_.Entrega.comData.dProg));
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
        veiculo(um(veic.tpVeic, {"Tração", "Reboque"}), veic.placa, veic.UF, proprio ? rodo.RNTRC : veic.Prop.RNTRC,
                {}, {}, {}, {});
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

// ---- Empty on a DACTE: for templates that name them ------------------------------------------------------------------

void Eventos(Tabela &t, const TCTe &, const Impressor &)
{
    t.row(false, [&] {
        t.text("DescricaoTipoEvento", 150);
        t.text("Modelo", 2);
        t.text("Serie", 3);
        t.text("Numero", 9);
        t.text("MesAno", 5);
        t.text("Barras", 44);
        t.text("ChaveAcesso", 60);
        t.number("cOrgao");
        t.text("tpAmb", 100);
        t.moment("dhEvento");
        t.text("TipoEvento", 6);
        t.text("DescEvento", 100);
        t.number("nSeqEvento");
        t.text("versaoEvento", 10);
        t.number("cStat");
        t.text("xMotivo", 100);
        t.text("nProt", 20);
        t.moment("dhRegEvento");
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

// ---- All of them ---------------------------------------------------------------------------------------------------

struct Conjunto
{
    const char *nome;
    void (*carregar)(Tabela &, const TCTe &, const Impressor &);
};

constexpr std::array<Conjunto, 30> conjuntos = {{
    {"Identificacao", Identificacao},
    {"Emitente", Emitente},
    {"Destinatario", Destinatario},
    {"DadosNotasFiscais", DadosNotasFiscais},
    {"Parametros", Parametros},
    {"Volumes", Volumes},
    {"InformacoesAdicionais", InformacoesAdicionais},
    {"Tomador", TomadorDoServico},
    {"Expedidor", ParteDoTransporte<TcteTomador::tmExpedidor>},
    {"Recebedor", ParteDoTransporte<TcteTomador::tmRecebedor>},
    {"Remetente", ParteDoTransporte<TcteTomador::tmRemetente>},
    {"CalculoImposto", CalculoImposto},
    {"ComponentesPrestacao", ComponentesPrestacao},
    {"Seguro", Seguro},
    {"ModalRodoviario", ModalRodoviario},
    {"ModalAquaviario", ModalAquaviario},
    {"ModalAereo", ModalAereo},
    {"MultiModal", MultiModal},
    {"Veiculos", Veiculos},
    {"ValePedagio", ValePedagio},
    {"Motorista", Motorista},
    {"DocAnterior", DocAnterior},
    {"AnuladoComple", AnuladoComple},
    {"Eventos", Eventos},
    {"ProdutosPerigosos", ProdutosPerigosos},
    {"VeiculosNovos", VeiculosNovos},
    {"Inutilizacao", Inutilizacao},
    {"InfServico", InfServico},
    {"InfTribFed", InfTribFed},
    {"Percurso", Percurso},
}};

} // namespace

void DadosDoDACTE::anexar(Report &relatorio)
{
    for (size_t i = 0; i < conjuntos.size(); ++i) relatorio.data(QLatin1String(conjuntos[i].nome), m_tabelas[i]);
}

void DadosDoDACTE::carregar(const TCTe &cte, const TBrCTeDACTEClass &impressor)
{
    for (size_t i = 0; i < conjuntos.size(); ++i)
        m_tabelas[i].fill([&, i] { conjuntos[i].carregar(m_tabelas[i], cte, impressor); });
}

const FilledTable &DadosDoDACTE::operator[](const char *nome) const
{
    const auto este = std::find_if(conjuntos.begin(), conjuntos.end(),
                                   [&](const Conjunto &conjunto) { return qstrcmp(conjunto.nome, nome) == 0; });
    return m_tabelas.at(size_t(este - conjuntos.begin()));
}

} // namespace cte
