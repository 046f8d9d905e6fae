// From a request on the wire to the service that answers it.
#include "sefaz.h"

#include "cte/proc.h"
#include "dfe/colecao.h"
#include "dfe/servidor.h"
#include "mdfe/familia.h"

#include <QDirIterator>

using namespace sefaz;

namespace {

QString grupo(const QString &xml, const QString &nome)
{
    TLeitor leitor;
    leitor.Arquivo = xml;
    return leitor.rExtrai(1, nome);
}

template <class Valor> Valor doServico(const std::map<QString, Valor> &regras, const QString &servico)
{
    if (regras.contains(servico)) return regras.at(servico);
    return regras.contains("*") && !servico.startsWith("SVC/") ? regras.at("*") : Valor();
}

} // namespace

Sefaz::Sefaz()
{
    const auto atendente = [this](const ServidorFiscal::Pedido &pedido) -> ServidorFiscal::Resposta {
        const std::lock_guard guarda(trava);
        Falha agora = Nenhuma;
        const QString resposta = atender(QString::fromLatin1(pedido.caminho), QString::fromUtf8(pedido.corpo), agora);
        if (agora == ForaDoAr) return {503, "fora do ar"};
        return {200, resposta.toUtf8(), {}, agora == Atrasada ? 2000 : 0, agora == Perdida};
    };
    m_servidor = std::make_unique<ServidorFiscal>(atendente, ServidorFiscal::Opcoes{.exigirCliente = true});
    instalar();
}

Sefaz::~Sefaz() = default;

// `caminho` is "/CTe/Recepcao" or "/CTe/SVC/Recepcao".
QString Sefaz::atender(const QString &caminho, const QString &envelope, Falha &agora)
{
    const QString familia = caminho.section(u'/', 1, 1), servico = caminho.section(u'/', 2);
    m_pedidos << servico;
    m_envelopes << envelope;
    agora = doServico(falha, servico);
    if (agora == ForaDoAr) return {};

    QString resposta;
    if (familia == u"NFe") {
        resposta = nfe.responder(envelope);
    } else {
        const bool deCTe = familia == u"CTe";
        Pedido pedido{deCTe ? &cte::familia() : &mdfe::familia(),
                      deCTe ? &cte::regras() : &mdfe::regras(),
                      servico.section(u'/', -1),
                      {},
                      {},
                      {},
                      servico.startsWith("SVC/")};
        const QString corpo = grupo(envelope, familia.toLower() + "DadosMsg");
        pedido.dados = corpo.left(corpo.lastIndexOf(u"</")).mid(corpo.indexOf(u'>') + 1);
        if (!pedido.dados.startsWith(u'<'))
            pedido.dados = QString::fromUtf8(Descompactar(QByteArray::fromBase64(pedido.dados.toLatin1())));
        pedido.cUF = Grupo(envelope, familia.toLower() + "CabecMsg")["cUF"].texto();
        pedido.tpAmb = pedido.dados.contains("<tpAmb>1<") ? "1" : "2";
        resposta = QString("<soap:Envelope xmlns:soap=\"http://www.w3.org/2003/05/soap-envelope\"><soap:Body>"
                           "<ns2:%1%2Result xmlns:ns2=\"urn:sefaz\">%3</ns2:%1%2Result></soap:Body></soap:Envelope>")
                       .arg(familia.toLower(), pedido.servico, responder(pedido, doServico(responde, servico)));
    }
    if (aoResponder) aoResponder(servico, resposta);
    return resposta;
}

void Sefaz::normalizar()
{
    falha.clear();
    responde.clear();
    aoResponder = {};
    status = fila = 0;
    processar();
}

void Sefaz::cancelar(const QString &chave)
{
    for (Documento &documento : m_documentos)
        if (documento.chave == chave) documento.status = 101;
}

void Sefaz::lembrar(const std::map<QString, int> &desfechos)
{
    for (const TFamiliaDFe *familia : {&cte::familia(), &mdfe::familia()}) {
        const TRegrasDeEmissao &regras = familia == &cte::familia() ? cte::regras() : mdfe::regras();
        QDirIterator arquivos(Paths::real(familia->nome.toLower() + "/Transmitidos"), {"*.xml"}, QDir::Files,
                              QDirIterator::Subdirectories);
        while (arquivos.hasNext()) {
            const QString texto = TextoDoArquivo(arquivos.next());
            const Grupo documento(texto, familia->assinado), protocolo(texto, "infProt");
            if (!documento || !protocolo["nProt"]) continue;
            const QString tpAmb = protocolo["tpAmb"].texto(), nProt = protocolo["nProt"].texto();
            const QString chave = documento.atributo("Id").mid(familia->nome.size());
            const int cStat = desfechos.contains(chave) ? desfechos.at(chave) : protocolo["cStat"].numero();
            const bool contingencia = documento["ide/tpEmis"].um({"7", "8"});
            m_documentos.push_back({{documento, chave, nProt, cStat, protocolo["dhRecbto"].momento(), {}},
                                    {familia, &regras, {}, {}, tpAmb, {}, contingencia},
                                    grupo(texto, familia->nome),
                                    grupo(texto, "prot" + familia->nome),
                                    {}});
            m_contador = std::max(m_contador, nProt.right(9).toInt());
        }
    }
}

QString Sefaz::mensagem(const QString &elemento, int pedido) const { return grupo(envelope(pedido), elemento); }

QStringList Sefaz::autorizados() const
{
    QStringList chaves;
    for (const Documento &documento : m_documentos) chaves << documento.chave;
    return chaves;
}

QString Sefaz::protocolo(const QString &chave) const
{
    const auto achado = std::ranges::find(m_documentos, chave, &Documento::chave);
    return achado == m_documentos.end() ? QString() : achado->nProt;
}

QString Sefaz::documento(const QString &chave) const
{
    const auto achado = std::ranges::find(m_documentos, chave, &Documento::chave);
    return achado == m_documentos.end() ? QString() : achado->texto;
}

QStringList Sefaz::cancelados() const
{
    QStringList chaves;
    for (const Documento &documento : m_documentos)
        if (documento.status == 101) chaves << documento.chave;
    return chaves;
}
