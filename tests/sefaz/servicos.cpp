// What each service of the CT-e and the MDF-e does and answers.
#include "sefaz.h"

#include "base/clock.h"
#include "dfe/documentoxml.h"
#include "dfe/emissao/regras.h"
#include "dfe/protocolo.h"

using namespace sefaz;

namespace {

QString tag(const QString &nome, const QString &valor) { return QString("<%1>%2</%1>").arg(nome, valor); }
// By the authority's own clock, wherever the issuer's computer stands.
QString hora() { return Clock::now().toOffsetFromUtc(-3 * 3600).toString(u"yyyy-MM-ddTHH:mm:ss") + "-03:00"; }

QString campo(const QString &xml, const QString &nome)
{
    TLeitor leitor;
    leitor.Grupo = xml;
    return leitor.rCampo(tcStr, nome).toString();
}

QString idDe(const QString &xml) { return xml.section("Id=\"", 1).section(u'"', 0, 0); }

QString dito(int status, const QString &motivo = {})
{
    static const std::map<int, const char *> motivos = {
        {100, "Autorizado o uso"},
        {101, "Cancelamento homologado"},
        {102, "Inutilizacao homologada"},
        {103, "Lote recebido com sucesso"},
        {104, "Lote processado"},
        {105, "Lote em processamento"},
        {106, "Lote nao localizado"},
        {107, "Servico em operacao"},
        {108, "Servico paralisado"},
        {110, "Uso denegado"},
        {111, "Consulta nao encerrados localizou MDF-e"},
        {112, "Nenhum MDF-e localizado"},
        {132, "Encerramento homologado"},
        {135, "Evento registrado"},
        {137, "Nenhum documento localizado"},
        {138, "Documento localizado"},
        {150, "Autorizado o uso, fora de prazo"},
        {204, "Rejeicao: Duplicidade"},
        {206, "Rejeicao: Numeracao ja esta inutilizada"},
        {217, "Rejeicao: Nao consta na base de dados"},
        {218, "Rejeicao: Ja esta cancelado"},
        {222, "Rejeicao: Protocolo de autorizacao difere do cadastrado"},
        {297, "Rejeicao: Assinatura difere"},
        {539, "Rejeicao: Duplicidade, com diferenca na chave de acesso"},
        {600, "Rejeicao: Chave de acesso difere da existente em BD"},
        {609, "Rejeicao: Ja esta encerrado"},
        {631, "Rejeicao: Duplicidade de evento"}};
    return tag("cStat", QString::number(status))
           + tag("xMotivo", !motivo.isEmpty()          ? "Rejeicao: " + motivo
                            : motivos.contains(status) ? motivos.at(status)
                                                       : "Recusado");
}

// Why a document that is there isn't taken again.
int jaTem(int status)
{
    return cStatDenegado(status) ? 205 : cStatCancelado(status) ? 218 : cStatEncerrado(status) ? 609 : 204;
}

QString cabeca(const QString &tpAmb) { return tag("tpAmb", tpAmb) + tag("verAplic", "SEFAZ-TESTE"); }
QString inicio(const QString &tpAmb, int status) { return cabeca(tpAmb) + dito(status) + tag("cUF", "35"); }

} // namespace

QString Sefaz::numero(const char *inicio) { return inicio + QString::number(++m_contador).rightJustified(9, u'0'); }

Sefaz::Documento *Sefaz::achar(const Pedido &pedido, const QString &chave)
{
    for (Documento &documento : m_documentos)
        if (documento.origem.tpAmb == pedido.tpAmb && documento.origem.contingencia == pedido.contingencia
            && documento.chave.contains(chave))
            return &documento;
    return nullptr;
}

Recebido Sefaz::recebido(const Pedido &pedido, const QString &xml, const QString &elemento, const QString &chave) const
{
    Recebido este(Grupo(xml, elemento));
    este.chave = chave;
    este.qrCode = campo(xml, "qrCod" + pedido.familia->nome);
    este.agora = Clock::now();
    este.cUF = pedido.cUF;
    este.contingencia = pedido.contingencia;
    este.transportadoras = transportadoras;
    for (const Documento &documento : m_documentos)
        if (documento.origem.tpAmb == pedido.tpAmb) este.autorizados.push_back(&documento);
    return este;
}

QString Sefaz::responder(const Pedido &pedido, int forcado)
{
    const QString &servico = pedido.servico, &nome = pedido.familia->nome;
    const auto com = [&](const QString &raiz, auto &&conteudo) {
        return pedido.familia->envolver(raiz, "3.00", forcado ? inicio(pedido.tpAmb, forcado) : conteudo());
    };
    for (const TRegrasDeEmissao::Modo &modo : pedido.regras->modos) {
        if (modo.servico.naTabela != nome + servico) continue;
        if (modo.sozinho.isEmpty()) return com(modo.respostas.first(), [&] { return receberLote(pedido); });
        return com(modo.respostas.first(), [&] { return inicio(pedido.tpAmb, 104) + autorizar(pedido, pedido.dados); });
    }
    if (servico == u"RetRecepcao") return com("retConsReci" + nome, [&] { return resultadoDoLote(pedido); });
    if (servico == u"ConsultaProtocolo") return com("retConsSit" + nome, [&] { return situacao(pedido); });
    if (servico == u"ConsNaoEnc") return com("retConsMDFeNaoEnc", [&] { return naoEncerrados(pedido); });
    if (servico == u"DistDFeInt") return com("retDistDFeInt", [&] { return distribuicao(pedido); });
    if (servico == u"Inutilizacao") return inutilizacao(pedido, forcado);
    if (servico == u"StatusServico")
        return com("retConsStatServ" + nome,
                   [&] { return inicio(pedido.tpAmb, 107) + tag("dhRecbto", hora()) + tag("tMed", "2"); });
    return evento(pedido, forcado);
}

// ---- Documents -----------------------------------------------------------------------------------------------------

// A document gets its protocol, or hears why not.
QString Sefaz::autorizar(const Pedido &pedido, const QString &documento)
{
    const QString &nome = pedido.familia->nome;
    const QString chave = idDe(documento).mid(nome.size());
    const Recebido lido = recebido(pedido, documento, pedido.familia->assinado, chave);
    QString erro, motivo;
    int cStat = status ? status : 100;
    if (!DocumentoXml::assinaturaConfere(documento, pedido.familia->assinado, erro)) cStat = 297;
    if (const Documento *doNumero = achar(pedido, chave.mid(6, 28))) {
        cStat = doNumero->chave != chave ? 539 : jaTem(doNumero->status);
    }
    const auto inutilizado = [&](const Faixa &faixa) { return faixa.tpAmb == pedido.tpAmb && faixa.tem(chave); };
    if (cStatProcessado(cStat) && std::ranges::any_of(m_inutilizadas, inutilizado)) cStat = 206;
    const Regra *regra = confere && !cStatRejeitado(cStat) ? primeiraViolada(regrasDe(lido), lido) : nullptr;
    constexpr int muitoAtrasado = 228; // the date is looked at first: whoever sends it again hears nothing else
    if (regra && !cStatProcessado(cStat) && regra->cStat != muitoAtrasado) regra = nullptr;
    if (regra) cStat = regra->cStat, motivo = regra->motivo;
    const QString nProt = !regra && cStatProcessado(cStat) ? numero("135230") : QString(); // a denial has one, too
    const QString infProt = cabeca(pedido.tpAmb) + tag("ch" + nome, chave) + tag("dhRecbto", hora())
                            + (nProt.isEmpty() ? nProt : tag("nProt", nProt))
                            + tag("digVal", campo(documento, "DigestValue")) + dito(cStat, motivo);
    const QString protocolo = QString("<prot%1 versao=\"3.00\">%2</prot%1>").arg(nome, tag("infProt", infProt));
    if (!nProt.isEmpty())
        m_documentos.push_back({{lido, chave, nProt, cStat, Clock::now(), {}}, pedido, documento, protocolo, {}});
    return protocolo;
}

QString Sefaz::receberLote(const Pedido &pedido)
{
    m_lotes.push_back({pedido, "351" + InteiroComZeros(qint64(m_lotes.size()) + 1, 12), {}});
    if (fila == 0) processar();
    return inicio(pedido.tpAmb, 103)
           + tag("infRec", tag("nRec", m_lotes.back().recibo) + tag("dhRecbto", hora()) + tag("tMed", "1"));
}

void Sefaz::processar()
{
    for (Lote &lote : m_lotes) {
        if (!lote.resultado.isEmpty()) continue;
        TLeitor leitor;
        leitor.Arquivo = lote.pedido.dados;
        for (int item = 1; !leitor.rExtrai(1, lote.pedido.familia->nome, {}, item).isEmpty(); ++item)
            lote.resultado += autorizar(lote.pedido, leitor.Grupo);
    }
}

QString Sefaz::resultadoDoLote(const Pedido &pedido)
{
    const auto lote = std::ranges::find(m_lotes, campo(pedido.dados, "nRec"), &Lote::recibo);
    if (lote == m_lotes.end() || lote->pedido.contingencia != pedido.contingencia) return inicio(pedido.tpAmb, 106);
    if (fila > 0 && lote->resultado.isEmpty()) return --fila, inicio(pedido.tpAmb, 105);
    processar();
    return inicio(pedido.tpAmb, 104) + lote->resultado;
}

QString Sefaz::situacao(const Pedido &pedido)
{
    const QString chave = campo(pedido.dados, "ch" + pedido.familia->nome);
    const Documento *documento = achar(pedido, chave);
    Pedido aSubstituta = pedido; // which hands on what it has authorised
    aSubstituta.contingencia = true;
    if (!documento) documento = achar(aSubstituta, chave);
    if (!documento) return inicio(pedido.tpAmb, achar(pedido, chave.mid(6, 28)) ? 600 : 217); // under another key
    QString resposta = inicio(pedido.tpAmb, documento->status) + documento->protocolo;
    for (const auto &[Id, evento] : documento->registros) resposta += evento;
    return resposta;
}

// ---- Events and numbers --------------------------------------------------------------------------------------------

QString Sefaz::evento(const Pedido &pedido, int forcado)
{
    const QString &nome = pedido.familia->nome, &dados = pedido.dados;
    const QString chave = campo(dados, "ch" + nome), tipo = campo(dados, "tpEvento");
    const QString nProt = campo(dados, "nProt");
    Pedido aQualquerUma = pedido; // an authority and who stands in for it know each other's documents
    if (!achar(pedido, chave)) aQualquerUma.contingencia = !pedido.contingencia;
    Documento *documento = achar(aQualquerUma, chave);
    QString erro, motivo;
    int cStat = status ? status : 135;
    if (documento && !nProt.isEmpty() && nProt != documento->nProt) cStat = 222;
    if (documento && documento->status == 101) cStat = 218;
    if (documento && documento->status == 132) cStat = 609;
    if (documento && documento->registros.contains(idDe(dados))) cStat = 631;
    if (!DocumentoXml::assinaturaConfere(dados, "infEvento", erro)) cStat = 297;
    if (forcado) cStat = forcado;
    const Recebido lido = recebido(pedido, dados, "infEvento", chave);
    if (const Regra *regra = cStat == 135 && confere ? primeiraViolada(regrasDoEvento(), lido) : nullptr)
        cStat = regra->cStat, motivo = regra->motivo;

    QString info = cabeca(pedido.tpAmb) + tag("cOrgao", "35") + dito(cStat, motivo) + tag("ch" + nome, chave)
                   + tag("tpEvento", tipo) + tag("nSeqEvento", campo(dados, "nSeqEvento"));
    if (cStat == 135) info += tag("dhRegEvento", hora()) + tag("nProt", numero("135230"));
    const QString resposta = pedido.familia->envolver("retEvento" + nome, "3.00", tag("infEvento", info));
    if (cStat != 135 || !documento) return resposta;
    documento->eventos.push_back(lido);
    documento->registros[idDe(dados)] = pedido.familia->envolver("procEvento" + nome, "3.00", dados + resposta);
    if (tipo == u"110111") documento->status = 101;
    if (tipo == u"110112") documento->status = 132;
    return resposta;
}

// The Id is ID, state, CNPJ, model, series, first and last number.
bool Sefaz::Faixa::tem(const QString &chave) const
{
    const QString numero = chave.mid(25, 9);
    return Id.mid(2, 21) == chave.left(2) + chave.mid(6, 19) && Id.mid(23, 9) <= numero && numero <= Id.mid(32, 9);
}

QString Sefaz::inutilizacao(const Pedido &pedido, int forcado)
{
    Faixa faixa{pedido.tpAmb, idDe(pedido.dados), {}};
    int cStat = forcado ? forcado : status ? status : 102;
    QString motivo;
    if (cStat == 102) {
        const auto antes = std::ranges::find_if(
            m_inutilizadas, [&](const Faixa &outra) { return outra.tpAmb == faixa.tpAmb && outra.Id == faixa.Id; });
        const bool usada = std::ranges::any_of(m_documentos, [&](const Documento &documento) {
            return documento.origem.tpAmb == faixa.tpAmb && faixa.tem(documento.chave);
        });
        if (antes != m_inutilizadas.end())
            cStat = 682, motivo = "Ja existe pedido de inutilizacao com a mesma faixa [nProt:" + antes->nProt + ']';
        else if (usada) cStat = 241, motivo = "Um numero da faixa ja foi utilizado";
    }
    QString info = cabeca(pedido.tpAmb) + dito(cStat, motivo) + tag("cUF", "35");
    if (cStat == 102) {
        faixa.nProt = numero("135230");
        for (const char *nome : {"ano", "CNPJ", "mod", "serie", "nCTIni", "nCTFin"})
            info += tag(nome, campo(pedido.dados, nome));
        info += tag("dhRecbto", hora()) + tag("nProt", faixa.nProt);
        m_inutilizadas.push_back(faixa);
    }
    return pedido.familia->envolver("retInutCTe", "3.00", tag("infInut", info));
}

// ---- Lists of manifests --------------------------------------------------------------------------------------------

QString Sefaz::naoEncerrados(const Pedido &pedido)
{
    QString abertos;
    for (const Documento &documento : m_documentos)
        if (documento.origem.familia == pedido.familia && cStatConfirmado(documento.status))
            abertos += tag("infMDFe", tag("chMDFe", documento.chave) + tag("nProt", documento.nProt));
    return inicio(pedido.tpAmb, abertos.isEmpty() ? 112 : 111) + abertos;
}

// All that it has after the last number, each document followed by its events.
QString Sefaz::distribuicao(const Pedido &pedido)
{
    QString lote;
    int NSU = 0;
    const auto entregar = [&](const QString &schema, const QString &xml) {
        if (++NSU <= campo(pedido.dados, "ultNSU").toInt()) return;
        lote += QString("<docZip NSU=\"%1\" schema=\"%2%3_v3.00.xsd\">%4</docZip>")
                    .arg(InteiroComZeros(NSU, 15), schema, pedido.familia->nome, Compactar(xml.toUtf8()).toBase64());
    };
    for (const Documento &documento : m_documentos) {
        if (documento.origem.familia != pedido.familia) continue;
        const QString &raiz = pedido.familia->modelos.front().processado;
        entregar("proc", pedido.familia->envolver(raiz, "3.00", documento.texto + documento.protocolo));
        for (const auto &[Id, evento] : documento.registros) entregar("procEvento", evento);
    }
    return cabeca(pedido.tpAmb) + dito(lote.isEmpty() ? 137 : 138) + tag("dhResp", hora())
           + tag("ultNSU", InteiroComZeros(NSU, 15)) + tag("maxNSU", InteiroComZeros(NSU, 15))
           + tag("loteDistDFeInt", lote);
}
