// A complement, an annulment and a replacement name an earlier CT-e, and what that one was and has become decides
// whether they are taken.
#include "issuing/Conferencia.h"

#include "app/Anulado.h"
#include "base/rotinas.h"
#include "cte/componente.h"
#include "issuing/Arquivos.h"
#include "issuing/CancelamentoEnviado.h"
#include "issuing/Comum.h"
#include "issuing/Montagem.h"

#include <QSet>

using namespace cte;
using enum TcteTipoCTe;

namespace {

QString Situacao()
{
    return "select iif(" + CancelamentoEnviado::semResposta("R") + R"(, 1, 0) as SEM_RESPOSTA,
        R.CODIGO, R.COD_FILIAL, R.TIPO_CTRC, )" + EstaCancelado("R") + R"( as CANCELADO,
        R.DATA_EMISSAO, minvalue(coalesce(R.DATA_IMPRESSAO, R.DATA_EMISSAO + 7), R.DATA_EMISSAO + 7) as AUTORIZADO,
        nullif(CTRC_SUBSTITUTO(R.CODIGO, R.COD_FILIAL), :este) as SUBSTITUTO,
        (select A.CODIGO from CTRC A where A.CODIGO = CTRC_ANULADO_POR(R.CODIGO, R.COD_FILIAL)
           and A.COD_FILIAL = R.COD_FILIAL and A.PROTOCOLO_TRANSMISSAO > '') as ANULACAO,
        (select first 1 A.CODIGO from CTRC A where A.ANULAR_COD = R.CODIGO and A.COD_FILIAL + 0 = R.COD_FILIAL
           and A.CODIGO <> :este and A.TIPO_CTRC = 'ANULAÇÃO'
           and )" + EnviadoSemResposta("A") + R"() as ANULACAO_ENVIADA,
        )" + ComplementoAutorizado("R") + R"( as COMPLEMENTO,
        (select first 1 A.CODIGO from CTRC A where A.CHAVE_ACESSO = :anulacao and A.CHAVE_ACESSO > ''
           and (A.TIPO_CTRC <> 'ANULAÇÃO' or replace(A.ANULAR_CHAVE, ' ', '') is distinct from R.CHAVE_ACESSO
                or coalesce(A.PROTOCOLO_TRANSMISSAO, '') = ''
                or )" + EstaCancelado("A") + " or " + CancelamentoEnviado::semResposta("A") + R"())
           as NAO_ANULA,
        (select F.PASTA_XML_COMPARTILHADOS from FILIAL F where F.COD_FILIAL = R.COD_FILIAL) as COMPARTILHADA
    from CTRC R
    where R.CHAVE_ACESSO = :chave and R.PROTOCOLO_TRANSMISSAO > '')";
}

QString ChaveReferida(const TCTe &c)
{
    switch (c.ide.tpCTe) {
    case tcComplemento: return c.infCteComp.chave;
    case tcAnulacao: return c.infCteAnu.chCTe;
    case tcSubstituto: return c.infCTeNorm.infCteSub.chCte;
    default: return {};
    }
}

QSet<QString> Notas(const TCTe &c)
{
    QSet<QString> chaves;
    for (const TInfNFeCollectionItem &nota : c.infCTeNorm.infDoc.infNFe) chaves << nota.chave;
    return chaves;
}

// As the authority has it. Its row may have been corrected by a letter since, and tells only where the file is lost.
TCTe CTeInicial(const QString &chave, const Linha &linha, TdfeTipoEmissao emissao)
{
    TBrCTe leitor;
    const QString compartilhada = Arquivos::PastaCompartilhada(linha.texto("COMPARTILHADA"));
    if (CarregaOPrimeiro(leitor.Conhecimentos, {Arquivos::CTeTransmitido(chave, compartilhada)}))
        return leitor.Conhecimentos[0].CTe;
    TCTe inicial;
    CTe_Montar(inicial, LeDadosDoCTe(LeCTRC(linha.numero("CODIGO"), linha.numero("COD_FILIAL"))), emissao);
    return inicial;
}

// Those abroad have no number of their own.
QString Documento(const ParteDoCTe &parte)
{
    return parte.endereco.UF == u"EX" ? parte.endereco.UF : FormataCpfCnpj(SoNumeros(parte.CNPJCPF));
}

// Nothing else tells that its goods are those of the annulled bill.
const QString emVezDaSubstituicao =
    "um CTRC normal, em vez da substituição.\n"
    "Se a mercadoria já chegou, marque-o na página Não Segurado, e confirme também a entrega dele.";

// What a complement or a replacement has to repeat, as the first one has it.
QString Diferencas(const TCTe &c, const TCTe &inicial)
{
    QStringList diferentes;
    const auto confere = [&](const QString &nome, const QString &este, const QString &outro) {
        if (este != outro) diferentes << nome + " (" + (outro.isEmpty() ? "nenhum" : outro) + ')';
    };
    const std::vector<ParteDoCTe> partes = PartesDoCTe(c), iniciais = PartesDoCTe(inicial);
    for (size_t i = 0; i < partes.size(); ++i)
        confere("o " + partes[i].nome, Documento(partes[i]), Documento(iniciais[i]));
    confere("o CNPJ da filial", FormataCpfCnpj(SoNumeros(c.emit_.CNPJ)), FormataCpfCnpj(SoNumeros(inicial.emit_.CNPJ)));
    confere("a inscrição estadual da filial", SoNumeros(c.emit_.IE), SoNumeros(inicial.emit_.IE));
    confere("o estado da coleta", c.ide.UFIni, inicial.ide.UFIni);
    confere("o estado da entrega", c.ide.UFFim, inicial.ide.UFFim);
    if (c.ide.tpServ != inicial.ide.tpServ) diferentes << "o Tipo do Serviço";
    if (c.ide.tpCTe == tcComplemento)
        confere("o tomador", Documento(partes.at(size_t(c.ide.toma03.Toma))),
                Documento(iniciais.at(size_t(inicial.ide.toma03.Toma))));
    else if (Notas(c) != Notas(inicial)) diferentes << "as notas fiscais";
    const QString ultima = diferentes.isEmpty() ? QString() : diferentes.takeLast();
    return diferentes.isEmpty() ? ultima : QString(diferentes.join(", ") + " e " + ultima);
}

} // namespace

QString SemAnulacao(const QString &numero, const QString &tipo, bool cancelado, bool substitui)
{
    const bool anulacao = tipo == u"ANULAÇÃO";
    return Frases({{cancelado, "O CTRC " + numero + " está cancelado.\nEmita um CTRC normal."},
                   {anulacao && substitui, "O CTRC " + numero + " é de anulação.\nInforme o CTRC que ele anula."},
                   {tipo == u"COMPLEMENTO" || (anulacao && !substitui), // a replacement needs an annulment, too
                    "O CTRC " + numero + " é de " + tipo.toLower() + ", e não pode ser anulado."}});
}

QString ImpedimentosDoReferido(const TCTe &c, QDate hoje)
{
    const QString chave = ChaveReferida(c);
    const Linha linha = chave.isEmpty() ? Linha()
                                        : LeLinha(Situacao(), {{"chave", chave},
                                                               {"este", c.ide.nCT},
                                                               {"anulacao", c.infCTeNorm.infCteSub.refCteAnu}});
    if (!linha) return {}; // not of this installation: the authority knows
    const QString numero = linha.texto("CODIGO"), substituto = linha.texto("SUBSTITUTO"),
                  complemento = linha.texto("COMPLEMENTO"), naoAnula = linha.texto("NAO_ANULA"),
                  anulacao = linha.texto("ANULACAO"), enviada = linha.texto("ANULACAO_ENVIADA");
    const bool substitui = c.ide.tpCTe == tcSubstituto, complementa = c.ide.tpCTe == tcComplemento;
    const QString este = substitui ? "A substituição" : "O complemento";
    const QDate autorizado = linha.data("AUTORIZADO");
    QString diferencas;
    if (substitui || complementa) diferencas = Diferencas(c, CTeInicial(chave, linha, c.ide.tpEmis));
    const QString semAnulacao = SemAnulacao(numero, complementa ? QString() : linha.texto("TIPO_CTRC"),
                                            linha.texto("CANCELADO") == u"T", substitui);
    return Frases(
        {{!semAnulacao.isEmpty(), semAnulacao},
         {linha.numero("SEM_RESPOSTA") != 0, CancelamentoEnviado::aviso(numero)},
         {!complementa && autorizado.addDays(prazoDaAnulacao) < hoje,
          QStringLiteral("O CTRC %1 foi emitido em %2, e a SEFAZ só aceita a anulação ou a substituição até %3 dias "
                         "depois.\nExclua este CTRC. Se faltou valor no outro, faça um complemento dele. O que sobrou "
                         "se acerta com o cliente, na duplicata, e o ICMS com o contador.")
              .arg(numero, DataParaTexto(linha.data("DATA_EMISSAO")))
              .arg(prazoDaAnulacao)},
         {c.ide.tpCTe == tcAnulacao && !anulacao.isEmpty(),
          "O CTRC " + numero + " já foi anulado ou substituído pelo CTRC " + anulacao
              + ".\nCorrija o Código CTe Inicial, ou exclua este CTRC."},
         {c.ide.tpCTe == tcAnulacao && !enviada.isEmpty(), // the authority would take both
          "A anulação do CTRC " + numero + " pelo CTRC " + enviada + " pode já estar na SEFAZ.\nTransmita antes o CTRC "
              + enviada + ", ou exclua-o."},
         {c.ide.tpCTe != tcAnulacao && !substituto.isEmpty(),
          "O CTRC " + numero + " já foi substituído pelo CTRC " + substituto + '.'},
         {substitui && !complemento.isEmpty(),
          "O CTRC " + numero + " tem um complemento: cancele antes o CTRC " + complemento
              + ".\nSe ele não pode mais ser cancelado, emita " + emVezDaSubstituicao},
         {!naoAnula.isEmpty(),
          "A Chave da Anulação é a do CTRC " + naoAnula + ", que não é uma anulação autorizada do CTRC " + numero
              + ".\nInforme a de um CTRC de anulação já transmitido, na página CTe, Anulação/Substituição."},
         {!diferencas.isEmpty(),
          este + " tem de repetir " + diferencas + " do CTRC " + numero + ", como foi autorizado."
              + (substitui ? "\nSe o erro era esse, emita depois da anulação " + emVezDaSubstituicao
                 : diferencas.contains("o tomador") ? "\nO que outro cliente paga vai num CTRC normal com a mesma nota."
                                                    : "")}});
}
