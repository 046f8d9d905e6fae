// The shippers' NF-e: from their folder, or from the authority.
#include "issuing/DMCTE.h"

#include "base/rotinas.h"
#include "issuing/Arquivos.h"
#include "issuing/Comum.h"
#include "issuing/Linha.h"

namespace {

// Empty, after a warning, for what is none: it would name a file.
QString ChaveDigitada(const QString &texto)
{
    const QString chave = SoNumeros(texto);
    if (Arquivos::EhChave(chave)) return chave;
    Message::warning("A chave da NF-e deve ter 44 dígitos");
    return {};
}

// Files come by mail and are saved by hand: a damaged one, or another nota's under this name, is as good as none.
bool Carrega(nfe::TNotasFiscais &notas, const QString &chave)
try {
    return CarregaOPrimeiro(notas, {Arquivos::NFe(chave)}) && notas[0].NFe.infNFe.ID == chave;
} catch (const EBrException &) {
    return false;
}

} // namespace

bool TDMCTE::NFe_Carregar(const QString &chave) { return Carrega(NFe.NotasFiscais, chave); }

bool TDMCTE::ImportarNFeXML(const QString &texto)
{
    const QString chave = ChaveDigitada(texto);
    if (chave.isEmpty()) return false;
    if (NFe_Carregar(chave)) return true;
    Message::warning("Atenção\n\nO arquivo XML com as informações da NF-e não foi encontrado na pasta\ndo sistema.\n\n"
                     "Vamos importar do repositório da Receita.");
    const TRetDistDFeInt &resposta = NFe.WebServices.DistribuicaoDFe.retDistDFeInt;
    try {
        ImportarXMLNFe(chave);
    } catch (const EBrDFeException &) {
        if (resposta.cStat == 0) throw; // else it was refused: the carrier isn't named in the nota, it is too old...
    }
    if (NFe_Carregar(chave)) return true;
    Message::warning("A Receita não entregou o arquivo desta NF-e:\n"
                     + (resposta.docZip.empty() ? resposta.xMotivo : QStringLiteral("Ela tem somente o resumo"))
                     + "\n\nPeça o arquivo XML ao remetente, e salve-o como\n" + Arquivos::NFe(chave));
    return false;
}

void TDMCTE::ImportarXMLNFe(const QString &chave)
{
    const QString digitos = ChaveDigitada(chave);
    if (digitos.isEmpty()) return;
    ExigeCertificado(NFe);
    const Linha filial = LeFilialDeTrabalho();
    NFe.DistribuicaoDFePorChaveNFe(filial.numero("COD_UF"), filial.texto("CNPJ"), digitos);
}

void TDMCTE::ImprimirNfe(const QString &chave)
{
    if (ImportarNFeXML(chave)) NFe.NotasFiscais.Imprimir();
}

QString TDMCTE::NFe_NcmDoCtrc(qint64 cod_ctrc, qint64 cod_filial)
{
    nfe::TBrNFe leitora;
    QString NCM;
    Money maior;
    for (const Linha &nota : LeLinhas("select NOTA_CHAVE_NFE from NOTAS_FISCAIS_CTRC "
                                      "where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial",
                                      {{"ctrc", cod_ctrc}, {"filial", cod_filial}})) {
        if (!Carrega(leitora.NotasFiscais, SoNumeros(nota.texto("NOTA_CHAVE_NFE")))) continue;
        for (const nfe::TDet &item : leitora.NotasFiscais[0].NFe.Det)
            if (item.Prod.vProd > maior) maior = item.Prod.vProd, NCM = item.Prod.NCM;
    }
    return NCM;
}

// Who has closed a registration, or lost it, is still found by it.
QString TDMCTE::NFe_BuscaIE(const QString &Documento, const QString &uf)
{
    constexpr int habilitado = 1;
    nfe::TNFeConsultaCadastro &consulta = NFe.WebServices.ConsultaCadastro;
    consulta.UF = uf;
    consulta.CNPJ = Documento;
    try {
        if (!consulta.Executar()) return {};
        for (const TInfCad &cadastro : consulta.RetConsCad.InfCad)
            if (cadastro.cSit == habilitado) return cadastro.IE;
    } catch (const std::runtime_error &) { // as without an answer
    }
    return {};
}
