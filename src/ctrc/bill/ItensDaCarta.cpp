#include "ctrc/bill/ItensDaCarta.h"

#include "app/Cfop.h"
#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/atend.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/DadosImpressos.h"
#include "ctrc/bill/Pagador.h"
#include "data/catalog.h"
#include "issuing/CartaDeCorrecao.h"

namespace {

QStringList nomes(const char *texto) { return QString::fromLatin1(texto).split(u' '); }

QString comoNaCarta(const Column &coluna, const QVariant &valor)
{
    if (coluna.type == Column::Type::Date) return coluna.text(valor);
    if (coluna.type == Column::Type::Money) return valor.value<Money>().toShortest(u','); // null is saved as zero
    if (coluna.flag && valor.isNull()) return "F"; // a tick that is set and taken off again leaves this
    return valor.toString().trimmed();             // the register keeps a blank where a part of the address is empty
}

Alteracoes alteracoes(const DataSet &linha, const QString &tabela, const QStringList &menos)
{
    static const QHash<QString, QString> fretes{{"P", "Pago"}, {"A", "A pagar"}};
    Alteracoes achadas;
    for (const Column &coluna : linha.columns()) {
        const QString &nome = coluna.name;
        if (menos.contains(nome)) continue;
        QString antes = comoNaCarta(coluna, linha.oldValue(nome)), agora = comoNaCarta(coluna, linha.value(nome));
        if (antes.compare(agora, Qt::CaseInsensitive) == 0) continue; // a town typed again may have other capitals
        if (nome == u"REDESPACHO_FRETE" || nome == u"CONSIGNATARIO_FRETE") {
            antes = fretes.value(antes, antes);
            agora = fretes.value(agora);
        }
        achadas << Alteracao{antes, agora, nome, Catalog::describe(Dados->IB_Frelvano, tabela, nome)};
    }
    return achadas;
}

Objecao semCorrecao(const QString &coluna, const QString &oQue)
{
    return {coluna, QStringLiteral("O CT-e já está autorizado, e uma carta de correção não altera %1.\r\n"
                                   "Se o frete aumentou, use \"Compl\". Senão, cancele este CT-e e emita outro.")
                        .arg(oQue)};
}

// The books take the tax of a substitute's bill back, and of an annulment that of another bill.
bool mudaImposto(int cfop, int outro)
{
    return cfopsDoSubstituto.tem(cfop) != cfopsDoSubstituto.tem(outro)
           || (cfop % 1000 == cfopDeAnulacoes) != (outro % 1000 == cfopDeAnulacoes);
}

// ---- What no letter may correct -------------------------------------------------------------------------------------

std::optional<Objecao> outroValor(const DataSet &ctrc)
{
    for (const Column &coluna : ctrc.columns()) {
        const QString &nome = coluna.name;
        if (ColunasSemCorrecao().contains(nome)
            && comoNaCarta(coluna, ctrc.oldValue(nome)) != comoNaCarta(coluna, ctrc.value(nome)))
            return semCorrecao(nome, u'"' + Catalog::describe(Dados->IB_Frelvano, "CTRC", nome) + u'"');
    }
    return {};
}

// The state where the transport begins gets the tax, and that where it ends decides how much it is.
std::optional<Objecao> outroEstado(const DataSet &ctrc)
{
    for (const auto &[local, oQue] : {std::pair("COLETA", "o estado em que o transporte começa"),
                                      std::pair("ENTREGA", "o estado em que o transporte termina")})
        if (const QString era = ctrc.oldValue(QString("UF_") + local).toString();
            !era.isEmpty() && era != ctrc.string(QString("UF_") + local))
            return semCorrecao(QString("COD_IBGE_CIDADE_") + local, oQue);
    return {};
}

std::optional<Objecao> outroImposto(const DataSet &ctrc)
{
    const int era = ctrc.oldValue("COD_CFOP").toInt(), fica = ctrc.integer("COD_CFOP");
    if (era == 0 || !mudaImposto(era, fica)) return {};
    return semCorrecao("COD_CFOP",
                       QStringLiteral("o CFOP %1 para %2, pois isso mudaria o imposto devido").arg(era).arg(fica));
}

// "Faturar" would say that the dispatcher pays, and the invoice still go to who the authority has.
std::optional<Objecao> outroPagador(const DataSet &ctrc)
{
    const char *faturar = "FATURAR_PARA_REDESPACHO";
    const bool para = ctrc.flag(faturar) && !ctrc.isNull("COD_CLIENTE_REDESPACHO");
    if (!para || ctrc.oldValue(faturar) == "T" || PartePagadora(ctrc) == Parte::Expedidor) return {};
    return semCorrecao(faturar, "quem paga o frete");
}

std::optional<Objecao> semCTeAnterior(const DataSet &ctrc)
{
    const QString anterior = "CTRC_DOC_ANTERIOR_CHAVE", servico = ctrc.string("TIPO_SERVICO");
    const bool paraTransportadora = !servico.isEmpty() && servico != u"NORMAL";
    const QString fica = SoNumeros(ctrc.string(anterior));
    if (fica.isEmpty() || paraTransportadora || fica == SoNumeros(ctrc.oldValue(anterior).toString())) return {};
    return Objecao{anterior, "O CT-e foi autorizado sem CT-e anterior, e uma carta de correção não o inclui.\r\n"
                             "Cancele este CT-e e emita outro, com o tipo do serviço certo."};
}

// By CPF or CNPJ. Parties abroad all have the same zeros there, and are told apart by their names.
QString quem(const QVariantMap &impressos, const QString &parte)
{
    const auto de = [&](const char *campo) { return impressos.value(parte + campo).toString(); };
    return de("_UF") == u"EX" ? NomeImpresso(impressos, parte) : de("_CNPJ");
}

// Another register of the same party is fine.
std::optional<Objecao> outraParte(const DataSet &ctrc, const QVariantMap &impressos)
{
    const Parte pagadora = PartePagadora(ctrc);
    const DataRow antes = Dados->IB_Frelvano.row(
        "select * from CTRC_DADOS_IMPRESSOS where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial",
        {{"ctrc", ctrc.oldValue("CODIGO")}, {"filial", ctrc.value("COD_FILIAL")}});
    const struct
    {
        QString parte, coluna, nome;
        bool fixa;
    } partes[] = {
        {"REMETENTE", "COD_CLIENTE_ORIGEM", "o remetente", true},
        {"DESTINATARIO", "COD_CLIENTE_DESTINO", "o destinatário", true},
        {"REDESPACHO", "COD_REDESPACHO", "o expedidor, que paga o frete", pagadora == Parte::Expedidor},
        {"CONSIGNATARIO", "COD_CONSIGNATARIO", "o recebedor, que paga o frete", pagadora == Parte::Recebedor}};
    if (antes.isEmpty()) return {};
    for (const auto &uma : partes) {
        const QString era = quem(antes, uma.parte), fica = quem(impressos, uma.parte);
        if (uma.fixa && era != fica) return semCorrecao(uma.coluna, uma.nome);
        if (!era.isEmpty() && fica.isEmpty()) // a letter has no empty value
            return Objecao{uma.coluna, "O CT-e já está autorizado, e uma carta de correção não tira dele "
                                           + uma.nome.section(u',', 0, 0)
                                           + ".\r\nInforme outro, ou cancele este CT-e e emita outro."};
    }
    return {};
}

} // namespace

Alteracoes AlteracoesDoCTRC(const DataSet &ctrc)
{
    static const QStringList menos =
        nomes("CODIGO COD_FILIAL COD_USUARIO DATA_CADASTRO HORA_CADASTRO HORA_EMISSAO CTE_TIPO_EMISSAO CTE_FINALIDADE "
              "CHAVE_ACESSO CHAVE_ACESSO_CTE_COMPLEMENTADO PROTOCOLO_TRANSMISSAO PROTOCOLO_CANCELAMENTO "
              "RECUSA_SEFAZ DATA_IMPRESSAO HORA_IMPRESSAO COD_USUARIO_IMPRESSAO COD_USUARIO_CANCELADO MOTIVO_CANCELADO "
              "COD_CLIENTE_ORIGEM COD_CLIENTE_DESTINO COD_CONSIGNATARIO COD_REDESPACHO COD_FILIAL_REDESPACHO "
              "COD_CLIENTE_REDESPACHO FATURAR_PARA_REDESPACHO TOMADOR_SERVICO COD_PAGADOR COD_ESPECIE_MERCADORIA "
              "COD_TABELA COD_TABELA_PROMOCAO TIPO_CALCULO ALIQUOTA VALOR_ISENTO IMPOSTO_PERGUNTA IMPOSTO_RESPOSTA "
              "OBS_NAO_IMPRESSO OBS_BLOQUEIO COD_MANIFESTO COD_FILIAL_MANIFESTO COD_DUPLICATA COD_FILIAL_DUPLICATA "
              "DATA_ENTREGA COD_ENTREGAS_ENTREGUES COD_FILIAL_ENTREGAS_ENTREGUES CONTROLE_ENTREGA DEVOLUCAO");
    return alteracoes(ctrc, "CTRC", menos);
}

Alteracoes AlteracoesDosDadosImpressos(const DataSet &impressos)
{
    static const QStringList menos =
        nomes("COD_CTRC COD_FILIAL_CTRC COD_REMETENTE COD_DESTINATARIO COD_CONSIGNATARIO CONSIGNATARIO_CALCULADO_ATE "
              "CONSIGNATARIO_TABELA COD_REDESPACHO COD_FILIAL_REDESPACHO COD_CLIENTE_REDESPACHO REDESPACHO_COD_PAIS "
              "REDESPACHO_NOME_PAIS REDESPACHO_TABELA");
    return alteracoes(impressos, "CTRC_DADOS_IMPRESSOS", menos);
}

Alteracoes AlteracoesDaNota(const DataSet &nota)
{
    Alteracoes achadas = alteracoes(nota, "NOTAS_FISCAIS_CTRC", nomes("COD_FILIAL DATA_CAD CODIGO PESO VOLUMES VALOR"));
    for (Alteracao &uma : achadas)
        uma.descricao = "Alterar " + uma.descricao + " NF Nº: " + nota.oldValue("NUM_NOTA").toString();
    return achadas;
}

const QStringList &ColunasSemCorrecao()
{
    static const QStringList colunas = nomes("CODIGO DATA_EMISSAO TIPO_CTRC TIPO_SERVICO TOMADOR_SERVICO CIF_FOB "
                                             "VALOR_TOTAL VALOR_OUTROS BASE_CALCULO ALIQUOTA VALOR_ICMS "
                                             "ANULAR_COD ANULAR_CHAVE ANULAR_DATA ANULAR_TOMADOR CHAVE_ANULACAO");
    return colunas;
}

std::optional<Objecao> AlteracaoSemCorrecao(const DataSet &ctrc, const QVariantMap &impressos)
{
    if (auto objecao = outroValor(ctrc)) return objecao;
    if (auto objecao = outroEstado(ctrc)) return objecao;
    if (auto objecao = outroImposto(ctrc)) return objecao;
    if (auto objecao = outroPagador(ctrc)) return objecao;
    if (auto objecao = semCTeAnterior(ctrc)) return objecao;
    return outraParte(ctrc, impressos);
}

void InsereComCodigoLivre(Query &linhas, const QString &coluna, const QVariantMap &valores)
{
    const qint64 codigo = ProximoCodigo(linhas.table(), coluna);
    linhas.insert();
    const AtEnd desiste([&linhas] { linhas.cancel(); });
    linhas.setAll(valores);
    PostaComCodigoLivre(linhas, coluna, codigo);
}

qint64 GeraCartaCorrecao(const Conhecimento &ctrc, const Alteracoes &alteracoes, Query &cartas, Query &itens)
{
    const DataSet &linha = ctrc.linha;
    const QVariant filial = Dados->qrFilial.value("COD_FILIAL");
    QVariantMap carta{{"COD_FILIAL_GERACAO", filial},
                      {"DATA_LANCAMENTO", Clock::today()},
                      {"HORA_LANCAMENTO", Clock::now().time()},
                      {"COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO")},
                      {"TABELA_CORRIGIDA", "CTRC"},
                      {"COD_TABELA_CORRIGIDA", linha.value("CODIGO")},
                      {"COD_FILIAL_TABELA_CORIGIDA", linha.value("COD_FILIAL")},
                      {"SERIE_TABELA_CORRIGIDA", linha.value("SERIE_CTRC")}};
    if (const DataSet &pagou = Pagador(ctrc); pagou.hasRow())
        carta.insert({{"COD_CLIENTE_PAGOU_FRETE", pagou.value("COD_CLIENTE")},
                      {"NOME_CLIENTE_PAGOU_FRETE", pagou.value("RAZAOSOCIAL")},
                      {"ENDERECO_CLIENTE_PAGOU_FRETE", pagou.value("ENDERECO")}});
    cartas.close();
    cartas.select("select first 0 * from CARTA_CORRECAO").editable().open();
    InsereComCodigoLivre(cartas, "COD_CARTA_CORRECAO", carta);
    const qint64 numero = cartas.integer("COD_CARTA_CORRECAO");

    itens.close();
    itens.select("select first 0 * from CARTA_CORRECAO_ITENS").editable().open();
    const int cabe = itens.column("ORIGINAL").size;
    int sequencia = 0;
    for (const Alteracao &uma : alteracoes) {
        const CampoXml xml = CampoXmlCartaCorrecao(uma.campo);
        InsereComCodigoLivre(itens, "CODIGO",
                             {{"COD_FILIAL", filial},
                              {"CODIGO_CARTA_CORRECAO", numero},
                              {"COD_FILIAL_CARTA_CORRECAO", filial},
                              {"SEQUENCIA_DESCRITIVA", ++sequencia},
                              {"NOME_CAMPO", uma.campo},
                              {"DESCRICAO_CAMPO", uma.descricao},
                              {"ORIGINAL", uma.original.left(cabe)},
                              {"ALTERADO_PARA", uma.alteradoPara.left(cabe)},
                              {"XML_GRUPO", xml.grupo},
                              {"XML_CAMPO", xml.campo}});
    }
    return numero;
}
