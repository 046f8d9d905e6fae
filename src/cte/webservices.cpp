#include "cte/webservices.h"

#include "base/rotinas.h"
#include "cte/conversao.h"
#include "cte/proc.h"
#include "dfe/documentoxml.h"
#include "dfe/emissao/emissor.h"

#include <QDir>

namespace cte {

TCTeInutilizacao::TCTeInutilizacao(TBrDFe &componente)
    : TClienteDFe(componente, TStatusDFe::stInutilizacao,
                  {TLayOutCTeParaServico(TLayOutCTe::LayCTeInutilizacao), "CteInutilizacao", "cteInutilizacaoCT"},
                  "ped-inu", "inu")
{
}

void TCTeInutilizacao::setJustificativa(const QString &texto)
{
    const QString justificativa = texto.trimmed();
    if (justificativa.isEmpty())
        LevantarErro("Informar uma justificativa para inutilização de numeração do conhecimento eletrônico.");
    if (justificativa.size() < 15)
        LevantarErro("A justificativa para inutilização de numeração do conhecimento eletrônico deve ter no mínimo 15 "
                     "caracteres.");
    m_justificativa = justificativa;
}

void TCTeInutilizacao::Clear()
{
    TClienteDFe::Clear();
    Protocolo.clear();
    dhRecbto = {};
    XML_ProcInutCTe.clear();
    NomeArquivo.clear();
}

void TCTeInutilizacao::DefinirURL()
{
    bool ok;
    const TModeloCTe modelo = CodigoParaTModeloCTe(ok, QString::number(Modelo));
    if (!ok) throw EBrCTeException(u"Modelo inválido: " + QString::number(Modelo));
    localizar(TModeloCTeParaNome(modelo), FPConfiguracoes.WebServices.UF(), FPDFeOwner.VersaoConfigurada());
}

void TCTeInutilizacao::DefinirDadosMsg()
{
    TinutCTe pedido;
    pedido.tpAmb = TpAmb;
    pedido.cUF = cUF;
    pedido.ano = Ano;
    pedido.CNPJ = CNPJ;
    pedido.modelo = Modelo;
    pedido.serie = Serie;
    pedido.nCTIni = NumeroInicial;
    pedido.nCTFin = NumeroFinal;
    pedido.xJust = m_justificativa;
    pedido.Versao = FPVersaoServico;
    CopiarOpcoesGerador(pedido.Gerador.Opcoes);
    pedido.GerarXML();
    AssinarDadosMsg(pedido.Gerador.ArquivoFormatoXML, "inutCTe", "infInut",
                    "Falha ao assinar a inutilização de numeração.");
    ID = pedido.IDInutilizacao;
}

bool TCTeInutilizacao::TratarResposta()
{
    TRetInutCTe retorno;
    retorno.Leitor.Arquivo = extrairResposta();
    ler(retorno, retorno.LerXml());
    dhRecbto = retorno.dhRecbto;
    Protocolo = retorno.nProt;
    if (cStat != 102 && cStat != 682) return false; // 682: they were voided before
    XML_ProcInutCTe =
        ComDeclaracaoUtf8(m_familia.envolver("procInutCTe", FPVersaoServico, SemDeclaracao(FPDadosMsg) + FPRetWS));
    gravar();
    return cStat == 102;
}

// The proof of the first voiding stays when the same numbers are refused as voided before, and gives its protocol.
void TCTeInutilizacao::gravar()
{
    const TArquivosConf &arquivos = FPConfiguracoes.Arquivos;
    NomeArquivo = QDir(FPDFeOwner.GetPathInu(arquivos.SepararPorCNPJ ? CNPJ : QString(), {}))
                      .filePath(PrefixoArquivo() + u"-procInutCTe.xml");
    if (cStat != 102 && QFile::exists(NomeArquivo)) {
        TRetInutCTe primeira;
        primeira.Leitor.Arquivo = TextoDoArquivo(NomeArquivo);
        if (Protocolo.isEmpty() && primeira.LerXml() && primeira.tpAmb == TpAmb) Protocolo = primeira.nProt;
        return;
    }
    if (!arquivos.Salvar) return;
    FPDFeOwner.SemDesfazer("A numeração está inutilizada, mas o arquivo da inutilização não foi gravado.",
                           [this] { return FPDFeOwner.Gravar(NomeArquivo, XML_ProcInutCTe); });
}

QString TCTeInutilizacao::TextoLogResposta()
{
    return LinhasDoLog({layout(), ambiente(), aplicativo(), status(), motivo(), uf(), {"Recebimento", data(dhRecbto)}});
}

QString TCTeInutilizacao::PrefixoArquivo() const { return SoNumeros(ID); }

TWebServices::TWebServices(TEmissorDFe &componente) : TServicosDeEmissao(componente), Inutilizacao(componente) {}

void TWebServices::Inutiliza(const QString &CNPJ, const QString &AJustificativa, int Ano, int Modelo, int Serie,
                             int NumeroInicial, int NumeroFinal)
{
    const QString digitos = SoNumeros(CNPJ);
    if (!CNPJValido(digitos)) throw EBrCTeException(u"CNPJ " + digitos + u" inválido.");
    Inutilizacao.CNPJ = digitos;
    Inutilizacao.Modelo = Modelo;
    Inutilizacao.Serie = Serie;
    Inutilizacao.Ano = Ano;
    Inutilizacao.NumeroInicial = NumeroInicial;
    Inutilizacao.NumeroFinal = NumeroFinal;
    Inutilizacao.setJustificativa(AJustificativa);
    Inutilizacao.Exigir();
}

} // namespace cte
