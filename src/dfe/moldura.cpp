#include "dfe/moldura.h"

#include "base/rotinas.h"
#include "dfe/chave.h"
#include "dfe/excecao.h"
#include "dfe/leiautedfe.h"

void Moldura::ler(TLeitor &leitor, const std::function<void()> &conteudo) const
{
    leitor.Grupo = leitor.Arquivo;
    Id = leitor.Arquivo.contains(informacoes) ? leitor.rAtributo("Id", informacoes) : QString();
    if (SoNumeros(Id).isEmpty()) throw EBrException(QStringLiteral("Não encontrei o atributo: Id"));
    bool numero;
    versao = leitor.rAtributo("versao", informacoes).replace(u',', u'.').toDouble(&numero);
    if (!numero) throw EBrException(QStringLiteral("Não encontrei o atributo: versao"));

    conteudo();

    leitor.Grupo = leitor.Arquivo;
    signature.ler(leitor);
    if (!leitor.rExtrai(1, suplemento).isEmpty()) leitor.ler(tagQrCode, qrCode);
}

EscritorDFe::EscritorDFe(const QString &gruposForaDosAlertas)
{
    Gerador.FIgnorarTagNivel = gruposForaDosAlertas;
    Gerador.Opcoes.QuebraLinha = u';';
}

bool EscritorDFe::GerarXml()
{
    Gerador.limpar();
    identificar();

    const Moldura m = moldura();
    const QString comVersao = u" versao=\"" + versao() + u'"', xmlns = u" xmlns=\"" + m.espacoDeNomes + u'"';
    const QString protocolo = this->protocolo();
    std::optional<TGerador::Grupo> processado;
    if (!protocolo.isEmpty()) processado.emplace(Gerador, m.processado + comVersao + xmlns);
    {
        TGerador::Grupo documento(Gerador, m.raiz + xmlns + (m.versaoNaRaiz ? comVersao : QString()));
        {
            TGerador::Grupo informacoes(Gerador, m.informacoes + comVersao + u" Id=\"" + m.Id + u'"');
            conteudo();
        }
        suplemento(m);
        assinatura(m);
    }
    Gerador.wTexto(protocolo);
    processado.reset();
    Gerador.gtAjustarRegistros(m.Id);
    return Gerador.ListaDeAlertas.isEmpty();
}

QString EscritorDFe::GerarSuplemento()
{
    Gerador.limpar();
    suplemento(moldura());
    return Gerador.ArquivoFormatoXML;
}

void EscritorDFe::carimbar(TinfRespTec &responsavel, const QString &chave) const
{
    const bool comCodigo = IdCSRT != 0 && !CSRT.isEmpty();
    responsavel.idCSRT = comCodigo ? IdCSRT : 0;
    responsavel.hashCSRT = comCodigo ? HashCSRT(CSRT, chave) : QString();
}

void EscritorDFe::suplemento(const Moldura &m)
{
    if (m.qrCode.isEmpty()) return;
    TGerador::Grupo suplemento(Gerador, m.suplemento);
    Gerador.wCampo(tcStr, "#196", m.tagQrCode, 50, 1000, 1, u"<![CDATA[" + m.qrCode + u"]]>", m.descricaoQrCode, false);
}

void EscritorDFe::assinatura(const Moldura &m)
{
    using enum TdfeTagAssinatura;
    TSignature &assinatura = m.signature;
    const int partes =
        cheio(assinatura.DigestValue) + cheio(assinatura.SignatureValue) + cheio(assinatura.X509Certificate);
    const TdfeTagAssinatura quando = Opcoes.GerarTagAssinatura;
    const bool escrever = quando == taSomenteSeAssinada        ? partes == 3
                          : quando == taSomenteParaNaoAssinada ? partes == 0
                                                               : quando == taSempre;
    if (!escrever) return;
    assinatura.URI = u'#' + m.Id;
    assinatura.GerarXML(Gerador);
}
