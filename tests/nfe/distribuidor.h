// The tax authority's side of the NF-e's two services: it hands out what a test has published, and knows the registers
// that it was told.
//
//     DistribuidorDeNFe receita;
//     receita.publicar(NotaDeTeste());
//     receita.atender(NFe);                 // in place of the component's exchanges
#pragma once

#include "dfe/auxiliar.h"
#include "dfe/componente.h"
#include "dfe/gzip.h"
#include "dfe/leitor.h"
#include "nota.h"

#include <QMap>

class DistribuidorDeNFe
{
public:
    QMap<QString, QString> inscricoes; // by CNPJ
    int porResposta = 50;              // documents in one answer
    bool bloqueado = false;            // asked too often: 656

    // Each takes the next number.
    void publicar(const NotaDeTeste &nota) { m_publicados.push_back({"procNFe_v4.00", nota.chave(), nota.xml()}); }
    void publicarResumo(const NotaDeTeste &nota)
    {
        m_publicados.push_back({"resNFe_v1.01", nota.chave(), nota.resumo()});
    }
    void publicarCancelamento(const NotaDeTeste &nota)
    {
        m_publicados.push_back(
            {"resEvento_v1.01",
             {},
             QString("<resEvento %1 versao=\"1.01\"><cOrgao>35</cOrgao><CNPJ>%2</CNPJ><chNFe>%3</chNFe>"
                     "<dhEvento>%4</dhEvento><tpEvento>110111</tpEvento><nSeqEvento>1</nSeqEvento>"
                     "<xEvento>Cancelamento</xEvento><dhRecbto>%4</dhRecbto><nProt>%5</nProt></resEvento>")
                 .arg(espaco, nota.emitente.CNPJCPF, nota.chave(), agora, NotaDeTeste::nProt)});
    }

    void atender(TBrDFe &componente)
    {
        componente.OnTransmit = [this](const QString &envelope, const QString &, const QString &, const QString &) {
            return TBrDFe::Transmissao{responder(envelope), 200};
        };
    }

    // The whole answer to a request's envelope; empty when it is for another service.
    QString responder(const QString &envelope) const
    {
        TLeitor pedido;
        pedido.Arquivo = envelope;
        QString corpo;
        if (!pedido.rExtrai(1, "ConsCad").isEmpty()) corpo = "<nfeResultMsg>" + cadastro(pedido) + "</nfeResultMsg>";
        else if (!pedido.rExtrai(1, "nfeDistDFeInteresse").isEmpty())
            corpo = "<nfeDistDFeInteresseResponse><nfeDistDFeInteresseResult>" + distribuicao(pedido)
                    + "</nfeDistDFeInteresseResult></nfeDistDFeInteresseResponse>";
        if (corpo.isEmpty()) return {};
        return "<soap:Envelope xmlns:soap=\"http://www.w3.org/2003/05/soap-envelope\"><soap:Body>" + corpo
               + "</soap:Body></soap:Envelope>";
    }

private:
    static inline const QString espaco = "xmlns=\"http://www.portalfiscal.inf.br/nfe\"",
                                agora = "2023-02-09T15:00:00-03:00";
    static QString nsu(qint64 numero) { return InteiroComZeros(numero, 15); }
    static QString status(int cStat, const char *motivo)
    {
        return QString("<verAplic>1.0</verAplic><cStat>%1</cStat><xMotivo>%2</xMotivo>")
            .arg(cStat)
            .arg(QString(motivo));
    }

    QString distribuicao(const TLeitor &pedido) const
    {
        const QString chave = pedido.rCampo(tcStr, "chNFe").toString();
        const int um = pedido.rCampo(tcInt, "NSU").toInt(), todos = int(m_publicados.size());
        int ultimo = pedido.rCampo(tcInt, "ultNSU").toInt(), quantos = 0;
        QString lote;
        for (int numero = ultimo + 1; numero <= todos && quantos < porResposta && !bloqueado; ++numero) {
            const Publicado &este = m_publicados[size_t(numero - 1)];
            if ((um && numero != um) || (!chave.isEmpty() && este.chave != chave)) continue;
            lote += QString("<docZip NSU=\"%1\" schema=\"%2.xsd\">%3</docZip>")
                        .arg(nsu(numero), este.esquema, QString(Compactar(este.xml.toUtf8()).toBase64()));
            ultimo = numero;
            ++quantos;
        }
        const QString situacao = bloqueado ? status(656, "Rejeicao: Consumo Indevido")
                                 : quantos ? status(138, "Documento(s) localizado(s)")
                                           : status(137, "Nenhum documento localizado");
        return QString("<retDistDFeInt %1 versao=\"1.01\"><tpAmb>%2</tpAmb>%3<dhResp>%4</dhResp><ultNSU>%5</ultNSU>"
                       "<maxNSU>%6</maxNSU>%7</retDistDFeInt>")
            .arg(espaco, pedido.rCampo(tcStr, "tpAmb").toString(), situacao, agora, nsu(ultimo), nsu(todos),
                 quantos ? "<loteDistDFeInt>" + lote + "</loteDistDFeInt>" : QString());
    }

    QString cadastro(const TLeitor &pedido) const
    {
        const QString CNPJ = pedido.rCampoCNPJCPF();
        const QString quem = QString("<UF>%1</UF><CNPJ>%2</CNPJ>").arg(pedido.rCampo(tcStr, "UF").toString(), CNPJ);
        const bool tem = inscricoes.contains(CNPJ);
        return QString("<retConsCad %1 "
                       "versao=\"2.00\"><infCons>%2%3<dhCons>%4</dhCons><cUF>35</cUF>%5</infCons></retConsCad>")
            .arg(espaco,
                 tem ? status(111, "Consulta cadastro com uma ocorrencia")
                     : status(259, "Rejeicao: CNPJ da consulta nao cadastrado como contribuinte na UF"),
                 quem, agora,
                 tem ? "<infCad><IE>" + inscricoes[CNPJ] + "</IE>" + quem + "<cSit>1</cSit></infCad>" : QString());
    }

    struct Publicado
    {
        QString esquema, chave, xml;
    };
    std::vector<Publicado> m_publicados;
};
