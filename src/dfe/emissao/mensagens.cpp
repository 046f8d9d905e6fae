#include "dfe/emissao/mensagens.h"

#include "base/rotinas.h"
#include "dfe/chave.h"

bool TretEnvDFe::LerXml(const QString &raiz)
{
    return tentar([&] {
        if (!lerCabecalho(raiz)) return false;
        Leitor.ler("nRec", infRec.nRec);
        Leitor.ler("dhRecbto", infRec.dhRecbto);
        Leitor.ler("tMed", infRec.tMed);
        return true;
    });
}

bool TConsSitDFe::GerarXML()
{
    const QString &nome = m_familia.nome;
    const QString raiz = u"consSit" + nome + u" xmlns=\"" + m_familia.espaco + u"\" versao=\"" + Versao + u'"';
    const QString ch = u"ch" + nome, descricao = u"Chave do " + m_familia.sigla;
    Gerador.limpar();
    TGerador::Grupo consulta(Gerador, raiz);
    Gerador.wCampo(tcStr, "EP03", "tpAmb", 1, 1, 1, tpAmb, "Identificação do Ambiente");
    Gerador.wCampo(tcStr, "EP04", "xServ", 9, 9, 1, "CONSULTAR", "Descrição do serviço");
    Gerador.wCampo(tcEsp, "EP05", ch, 44, 44, 1, SoNumeros(chDFe), descricao);
    if (!ChaveAcessoValida(chDFe)) Gerador.wAlerta("EP05", ch, descricao, descricao + u" inválida");
    return Gerador.ListaDeAlertas.isEmpty();
}

bool TRetConsSitDFe::LerXml(const QString &raiz)
{
    const QString &nome = m_familia->nome;
    cStat = 0;
    protDFe = retCancDFe = {};
    XMLprotDFe.clear();
    return tentar([&] {
        if (!lerCabecalho(raiz.isEmpty() ? QString(u"retConsSit" + nome) : raiz)) return false;
        if ((cStatDefinitivo(cStat) || cStat == 104 || cStat == 129) && protDFe.ler(Leitor, nome)) {
            XMLprotDFe = Leitor.Grupo;
            chDFe = protDFe.chDFe;
        }
        if (cStat == 101 && !Leitor.rExtrai(1, "infCanc").isEmpty()) {
            retCancDFe.lerCampos(Leitor, nome);
            chDFe = retCancDFe.chDFe;
        }
        procEventoDFe.clear();
        for (int item = 1; !Leitor.rExtrai(1, QString(u"procEvento" + nome), {}, item).isEmpty(); ++item) {
            TRetEventoDFe &evento = procEventoDFe.emplace_back(*m_familia);
            evento.XML = evento.Leitor.Arquivo = Leitor.Grupo;
            evento.LerXml();
        }
        return true;
    });
}
