// Plays the tax authority for CT-es, over HTTPS and with the company's certificate: it checks the signature of what it
// receives, authorises it, remembers it, and answers for it later. A test makes it refuse, hesitate or lose its
// answers.
//
//     Sefaz sefaz;                       // after the program folder was set: the component finds it by its address
//     table sefaz.recusa = 225;                // the next documents sefaz.servicos()                   // what was
//     asked for: {"CTeRecepcao", "CTeRetRecepcao"}
#pragma once

#include "../dfe/servidor.h"
#include "base/paths.h"
#include "dfe/documentoxml.h"
#include "dfe/gzip.h"
#include "dfe/leitor.h"

#include <map>

class Sefaz
{
public:
    Sefaz() : m_servidor([this](const ServidorFiscal::Pedido &pedido) { return atender(pedido); }, {true})
    {
        QByteArray tabela;
        for (const char *modelo : {"CTe", "CTeOS", "GTVe"}) {
            tabela += QByteArray("[") + modelo + "_SP_P]\nUsar=" + modelo + "_SP_H\n";
            tabela += QByteArray("[") + modelo + "_SP_H]\n";
            for (const char *servico : {"CTeRecepcao", "CTeRecepcaoSinc", "CTeRecepcaoOS", "CTeRecepcaoGTVe",
                                        "CTeRetRecepcao", "CTeConsultaProtocolo", "CTeInutilizacao", "RecepcaoEvento"})
                tabela += QByteArray(servico) + "_3.00=" + m_servidor.url("/").toUtf8() + servico + "\n";
            tabela += "URL-QRCode=https://fazenda.exemplo.gov.br/qrcode\n"
                      "URL-ConsultaCTe=https://fazenda.exemplo.gov.br/consulta\n";
        }
        Paths::writeWhole(Paths::real("BrCTeServicos.ini"), tabela);
    }

    // ---- How it behaves ----
    int recusa = 0;          // status of the next documents, batches, events and voidings; 0: all is well
    bool recusaLote = false; // the whole message, before it looks at the documents
    int emProcessamento = 0; // so many questions come too early
    enum class Resposta { Chega, Perdida, Atrasada } resposta = Resposta::Chega; // to what is sent
    QByteArray foraDoAr; // the beginning of the names of services that don't work; "CTe": none of these

    struct Documento
    {
        QString digest, protocolo, cancelamento; // both as they are given out
    };
    std::map<QString, Documento> documentos; // by key

    QStringList servicos() const // in the order in which they were asked
    {
        QStringList nomes;
        for (const auto &pedido : m_servidor.pedidos()) nomes << QString::fromLatin1(pedido.caminho.mid(1));
        return nomes;
    }
    ServidorFiscal::Pedido ultimo() const { return m_servidor.pedidos().back(); }
    QString mensagem(const char *elemento, int pedido = -1) const // what a request said
    {
        const auto pedidos = m_servidor.pedidos();
        TLeitor leitor;
        leitor.Arquivo = QString::fromUtf8(pedidos.at(pedido < 0 ? pedidos.size() - 1 : size_t(pedido)).corpo);
        return leitor.rExtrai(1, elemento);
    }

private:
    static QString tag(const char *nome, const QString &valor)
    {
        return QStringLiteral("<%1>%2</%1>").arg(QLatin1String(nome), valor);
    }
    static QString situacao(int status, const QString &motivo)
    {
        return tag("tpAmb", "2") + tag("cUF", "35") + tag("verAplic", "SP-CTe-1") +
               tag("cStat", QString::number(status)) + tag("xMotivo", motivo);
    }
    static QString com(const char *raiz, const QString &conteudo)
    {
        return QStringLiteral("<%1 xmlns=\"http://www.portalfiscal.inf.br/cte\" versao=\"3.00\">%2</%1>")
            .arg(QLatin1String(raiz), conteudo);
    }
    static const QString &hora()
    {
        static const QString uma = QStringLiteral("2023-02-09T10:16:00-03:00");
        return uma;
    }
    QString numero(const char *inicio)
    {
        return QLatin1String(inicio) + QString::number(++m_contador).rightJustified(9, u'0');
    }

    // A document gets its protocol, or hears why not.
    QString protocolo(const QString &documento)
    {
        TLeitor leitor;
        leitor.Arquivo = documento;
        leitor.rExtrai(1, "infCte");
        const QString chave = leitor.rAtributo("Id", "infCte").mid(3);
        leitor.Grupo = documento;
        QString digest, erro;
        leitor.ler("DigestValue", digest);
        int status = 100;
        if (!DocumentoXml::assinaturaConfere(documento, "infCte", erro)) status = 297;
        if (recusa) status = recusa;
        if (documentos.contains(chave)) status = 204;
        const QString numero = this->numero("135230");
        const QString motivo = status == 100   ? "Autorizado o uso do CT-e"
                               : status == 204 ? "Duplicidade de CT-e"
                                               : "Recusado";
        const QString protocolo = QStringLiteral("<protCTe versao=\"3.00\"><infProt>") + tag("tpAmb", "2") +
                                  tag("verAplic", "SP-CTe-1") + tag("chCTe", chave) + tag("dhRecbto", hora()) +
                                  (status == 100 ? tag("nProt", numero) : QString()) + tag("digVal", digest) +
                                  tag("cStat", QString::number(status)) + tag("xMotivo", motivo) +
                                  "</infProt></protCTe>";
        if (status == 100 || status == 110) documentos[chave] = {digest, protocolo, {}};
        return protocolo;
    }

    QString lote(const QString &mensagem)
    {
        if (recusaLote) return com("retEnviCte", situacao(recusa, "Lote recusado"));
        TLeitor leitor;
        leitor.Arquivo = mensagem;
        m_resultado.clear();
        for (int item = 1; !leitor.rExtrai(1, "CTe", {}, item).isEmpty(); ++item)
            m_resultado += protocolo(leitor.Grupo);
        return com("retEnviCte", situacao(103, "Lote recebido com sucesso") + "<infRec>" +
                                     tag("nRec", numero("351000")) + tag("dhRecbto", hora()) + tag("tMed", "1") +
                                     "</infRec>");
    }

    QString recibo()
    {
        if (emProcessamento > 0) {
            --emProcessamento;
            return com("retConsReciCTe", situacao(105, "Lote em processamento"));
        }
        return com("retConsReciCTe", situacao(104, "Lote processado") + m_resultado);
    }

    QString sozinho(const char *raiz, const QString &documento)
    {
        if (recusaLote) return com(raiz, situacao(recusa, "Servico paralisado"));
        return com(raiz, situacao(104, "Processado") + protocolo(documento));
    }

    QString consulta(const QString &mensagem)
    {
        TLeitor leitor;
        leitor.Grupo = mensagem;
        QString chave;
        leitor.ler("chCTe", chave);
        const auto achado = documentos.find(chave);
        if (achado == documentos.end()) return com("retConsSitCTe", situacao(217, "CT-e nao consta na base de dados"));
        const bool cancelado = !achado->second.cancelamento.isEmpty();
        return com("retConsSitCTe",
                   situacao(cancelado ? 101 : 100, cancelado ? "Cancelamento homologado" : "Autorizado") +
                       achado->second.protocolo + achado->second.cancelamento);
    }

    QString evento(const QString &mensagem)
    {
        TLeitor leitor;
        leitor.Arquivo = mensagem;
        const QString pedido = leitor.rExtrai(1, "eventoCTe");
        QString chave, tipo, erro;
        leitor.ler("chCTe", chave);
        leitor.ler("tpEvento", tipo);
        int status = recusa ? recusa : 135;
        if (!DocumentoXml::assinaturaConfere(pedido, "infEvento", erro)) status = 297;
        const QString resposta =
            com("retEventoCTe", "<infEvento>" + tag("tpAmb", "2") + tag("verAplic", "SP-CTe-1") + tag("cOrgao", "35") +
                                    tag("cStat", QString::number(status)) +
                                    tag("xMotivo", status == 135 ? "Evento registrado" : "Evento recusado") +
                                    tag("chCTe", chave) + tag("tpEvento", tipo) + tag("nSeqEvento", "1") +
                                    tag("dhRegEvento", hora()) + tag("nProt", numero("135230")) + "</infEvento>");
        if (status == 135 && tipo == "110111" && documentos.contains(chave))
            documentos[chave].cancelamento = "<procEventoCTe versao=\"3.00\">" + pedido + resposta + "</procEventoCTe>";
        return resposta;
    }

    QString inutilizacao(const QString &mensagem)
    {
        TLeitor leitor;
        leitor.Arquivo = mensagem;
        leitor.rExtrai(1, "infInut");
        QString ini, fim;
        leitor.ler("nCTIni", ini);
        leitor.ler("nCTFin", fim);
        const int status = recusa ? recusa : 102;
        QString dados = tag("tpAmb", "2") + tag("verAplic", "SP-CTe-1") + tag("cStat", QString::number(status)) +
                        tag("xMotivo", status == 102 ? "Inutilizacao homologada" : "Inutilizacao recusada") +
                        tag("cUF", "35");
        if (status == 102)
            dados += tag("ano", "23") + tag("CNPJ", "11222333000181") + tag("mod", "57") + tag("serie", "1") +
                     tag("nCTIni", ini) + tag("nCTFin", fim) + tag("dhRecbto", hora()) + tag("nProt", numero("135230"));
        return com("retInutCTe", "<infInut>" + dados + "</infInut>");
    }

    ServidorFiscal::Resposta atender(const ServidorFiscal::Pedido &pedido)
    {
        const QByteArray servico = pedido.caminho.mid(1);
        if (!foraDoAr.isEmpty() && servico.startsWith(foraDoAr)) return {503, "fora do ar"};
        TLeitor leitor;
        leitor.Arquivo = QString::fromUtf8(pedido.corpo);
        leitor.rExtrai(1, "cteDadosMsg");
        QString dados = leitor.Grupo.mid(leitor.Grupo.indexOf(u'>') + 1);
        dados.chop(dados.size() - dados.lastIndexOf(u"</"));
        if (!dados.startsWith(u'<')) dados = QString::fromUtf8(Descompactar(QByteArray::fromBase64(dados.toLatin1())));

        const auto [resultado, texto] = [&]() -> std::pair<const char *, QString> {
            if (servico == "CTeRecepcao") return {"cteRecepcaoLoteResult", lote(dados)};
            if (servico == "CTeRecepcaoSinc") return {"cteRecepcaoSincResult", sozinho("retCTe", dados)};
            if (servico == "CTeRecepcaoOS") return {"cteOSRecepcaoResult", sozinho("retCTeOS", dados)};
            if (servico == "CTeRecepcaoGTVe") return {"CTeRecepcaoGTVeResult", sozinho("retGTVe", dados)};
            if (servico == "CTeRetRecepcao") return {"cteRetRecepcaoResult", recibo()};
            if (servico == "CTeConsultaProtocolo") return {"cteConsultaCTResult", consulta(dados)};
            if (servico == "CTeInutilizacao") return {"cteInutilizacaoCTResult", inutilizacao(dados)};
            return {"cteRecepcaoEventoResult", evento(dados)};
        }();
        const QString corpo =
            QStringLiteral(
                "<soap:Envelope xmlns:soap=\"http://www.w3.org/2003/05/soap-envelope\"><soap:Body>"
                "<%1 xmlns=\"http://www.portalfiscal.inf.br/cte/wsdl/X\">%2</%1></soap:Body></soap:Envelope>")
                .arg(QLatin1String(resultado), texto);
        const bool envio = servico.startsWith("CTeRecepcao");
        return {200,
                corpo.toUtf8(),
                {},
                envio && resposta == Resposta::Atrasada ? 2000 : 0,
                envio && resposta == Resposta::Perdida};
    }

    int m_contador = 0;
    QString m_resultado; // of the last batch
    ServidorFiscal m_servidor;
};
