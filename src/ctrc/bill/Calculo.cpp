#include "ctrc/bill/Calculo.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "app/usuarios/Captcha.h"
#include "base/anothercopy.h"
#include "ctrc/bill/Travas.h"
#include "pricing/CalculaImposto.h"
#include "pricing/Promocao.h"
#include "pricing/RealizaCalculoTabela.h"
#include "pricing/TotalDigitado.h"

namespace {

// ---- The table ----

qint64 tabelaDoPagador(const Conhecimento &ctrc)
{
    const Parte parte = PartePagadora(ctrc.linha);
    const DataSet &pagador = Pagador(ctrc);
    const bool origem = parte == Parte::Remetente;
    const qint64 tabela = pagador.integer("COD_TABELA");
    if (parte == Parte::Recebedor || parte == Parte::Expedidor) {
        Message::warning(QStringLiteral("Será usada a tabela do %1 para realizar o cálculo do frete")
                             .arg(parte == Parte::Recebedor ? "Recebedor / Consignatário" : "Expedidor / Redespacho"));
        return tabela;
    }

    // The other party's table is offered only where it would make a difference.
    const DataSet &outro = origem ? ctrc.destinatario : ctrc.remetente;
    const bool oferece = ctrc.remetente.flag("PERMITE_USAR_OUTRA_TAB_CALCULO") && !outro.isNull("COD_TABELA")
                         && outro.integer("COD_TABELA") != tabela;
    if (!oferece) return tabela;
    const QString dono = origem ? "DESTINATÁRIO" : "REMETENTE";
    const bool jaUsada = ctrc.linha.value("COD_TABELA") == outro.value("COD_TABELA")         // so it was agreed on,
                         && ctrc.linha.value("COD_PAGADOR") == pagador.value("COD_CLIENTE"); // and with him
    const bool usa = Message::confirm("Deseja utilizar a tabela do " + dono + " para o cálculo?",
                                      jaUsada ? Message::Answer::Yes : Message::Answer::No);
    return usa ? outro.integer("COD_TABELA") : tabela;
}

// The table of the promotion that priced the bill, and what the office is told about it.
void anotaPromocao(DataSet &linha, const QVariant &promocao)
{
    static const QRegularExpression antigas(
        R"(\s*Foi usada a tabela de promoção Nº \d+ para realizar o cálculo do frete\.)");
    const QString antes = linha.string("OBS_NAO_IMPRESSO");
    QString obs = QString(antes).remove(antigas);
    if (!promocao.isNull())
        obs += "\rFoi usada a tabela de promoção Nº " + promocao.toString() + " para realizar o cálculo do frete.";
    if (obs != antes) linha.set("OBS_NAO_IMPRESSO", obs);
    linha.set("COD_TABELA_PROMOCAO", promocao);
}

// ---- The tax ----

// The tax rules know only these two.
QString cifFobDoPagador(const Conhecimento &ctrc)
{
    const Parte parte = PartePagadora(ctrc.linha);
    return parte == Parte::Remetente ? "C" : parte == Parte::Destinatario ? "F" : "";
}

void calculaImposto(const Conhecimento &ctrc, ComposicaoFrete &composicao)
{
    DataSet &linha = ctrc.linha;
    const DataSet &pagador = Pagador(ctrc);
    Query regra(Dados->IB_Frelvano);
    CalculaImpostoNovo(regra, {.tipo = FreteTributado::Conhecimento,
                               .documento = linha,
                               .composicao = composicao,
                               .rota = ctrc.rota.integer("COD_ROTA"),
                               .tabela = pagador.value("COD_TABELA"),
                               .promocao = linha.value("COD_TABELA_PROMOCAO"),
                               .tomador = Tomador::De(pagador),
                               .cifFob = cifFobDoPagador(ctrc),
                               .cnpj = pagador.string("CNPJ"),
                               .totalDigitado = linha.string("TIPO_CALCULO") == u"M"});
    DefineValorIsento(linha);
    if (regra.flag("CONFIRMAR_CAPTCHA")) TfrmCaptcha().exec(); // only a reminder here; the transmission insists
}

void achaRegra(Query &regra, const Conhecimento &ctrc)
{
    AchaRegraDosImpostos(regra, ctrc.linha.integer("COD_ROTA"), Tomador::De(Pagador(ctrc)), cifFobDoPagador(ctrc));
}

QString semRegra(qint64 rota)
{
    const DataRow linha = Dados->IB_Frelvano.row(
        "select DESCRICAO, (select count(*) from IMPOSTOS_REGRAS I where I.COD_ROTA = R.COD_ROTA) as REGRAS "
        "from ROTA R where COD_ROTA = :rota",
        {{"rota", rota}});
    return "A rota " + linha["DESCRICAO"].toString()
           + (linha["REGRAS"].toInt() ? " não tem regra de imposto para este pagador." : " não tem regra de imposto.");
}

} // namespace

void AcrescentaOutrosValores(ComposicaoFrete &composicao, const DataSet &ctrc)
{
    if (ctrc.money("VALOR_OUTROS") > 0)
        composicao.append({{"COD_ITEM_CTRC", itemOutrosValores},
                           {"DESCRICAO", "OUTROS VALORES"},
                           {"VALOR", ctrc.value("VALOR_OUTROS")}});
}

void DefineValorIsento(DataSet &ctrc)
{
    const bool isento = ctrc.money("BASE_CALCULO").isZero();
    ctrc.set("VALOR_ISENTO", QVariant::fromValue(isento ? ctrc.money("VALOR_TOTAL") : Money()));
}

std::optional<Objecao> EscolheTabela(const Conhecimento &ctrc, const CargaDoFrete &carga, TabelaDoCTRC &tabela)
{
    if (PrecoFechado(ctrc.linha))
        return Objecao{{},
                       QStringLiteral("Não é permitido alterar os itens de cálculo de\r\num %1")
                           .arg(Transmitido(ctrc.linha) ? "CT-e já emitido" : "CTRC já impresso")};
    if (auto falta = FaltaPagador(ctrc)) return falta;
    if (Pagador(ctrc).isNull("COD_TABELA")) return SemTabela(ctrc);
    if (!ctrc.rota.hasRow()) return Objecao{"COD_ROTA", "Selecione a rota", true};
    if (carga.peso.isZero()) return Objecao{"NOTAS", "Informe o peso", true};
    if (carga.valor.isZero()) return Objecao{"NOTAS", "Informe o valor da nota fiscal", true};
    tabela.tabela = tabelaDoPagador(ctrc);
    const qint64 rota = ctrc.rota.integer("COD_ROTA");
    tabela.promocao = Promocao::Tabela(tabela.tabela, rota, carga);
    if (!TemRegras(tabela.QueCobra(), rota))
        return Objecao{"COD_ROTA", "Não existe regra para a tabela na rota escolhida", true};
    return {};
}

void CalculaFrete(const Conhecimento &ctrc, const CargaDoFrete &carga, const TabelaDoCTRC &tabela,
                  const MercadoriasFrete &mercadorias, ComposicaoFrete &composicao)
{
    DataSet &linha = ctrc.linha;
    const DataSet &pagador = Pagador(ctrc);
    if (Dados->tbParametro_CTRC.flag("MOSTRA_OBS_CLIENTE_CALCULO"))
        MostraObsCliente(pagador.string("RAZAOSOCIAL"), pagador.string("OBS_TRANSPORTE"));

    const auto itens = CalculaComposicaoFrete(tabela.QueCobra(), ctrc.rota.integer("COD_ROTA"), carga.valor,
                                              carga.PesoCobrado(), mercadorias, pagador.string("CNPJ"));
    if (!itens->aviso.isEmpty()) Message::warning(itens->aviso);
    composicao.clear();
    composicao.copyRows(*itens);
    AcrescentaOutrosValores(composicao, linha);

    DefinePagador(ctrc);
    linha.set("TIPO_CALCULO", "S");
    linha.set("COD_TABELA", tabela.tabela);
    linha.set("VALOR_TOTAL", QVariant::fromValue(composicao.Soma()));
    anotaPromocao(linha, tabela.promocao);
    calculaImposto(ctrc, composicao);
}

void ForcaTotal(const Conhecimento &ctrc, ComposicaoFrete &composicao)
{
    composicao.clear();
    AcrescentaItemPadrao(composicao, ctrc.linha);
    DefinePagador(ctrc);
    ctrc.linha.set("TIPO_CALCULO", "M");
    ctrc.linha.set("COD_TABELA", {});
    anotaPromocao(ctrc.linha, {});
    calculaImposto(ctrc, composicao);
}

bool ImpostoPedeConfirmacao(const Conhecimento &ctrc)
{
    Query regra(Dados->IB_Frelvano);
    achaRegra(regra, ctrc);
    return regra.flag("CONFIRMAR_CAPTCHA");
}

bool GanhouRegraDeImposto(const Conhecimento &ctrc)
{
    if (!ctrc.linha.money("ALIQUOTA").isZero() || ctrc.linha.isNull("VALOR_TOTAL") || CompletaOuAnula(ctrc.linha))
        return false;
    Query regra(Dados->IB_Frelvano);
    achaRegra(regra, ctrc);
    return !Aliquota(regra).isZero();
}

bool ConfirmaIsencao(const Conhecimento &ctrc)
{
    if (!ctrc.linha.money("ALIQUOTA").isZero()) return true; // taxed by a rule that is gone since
    Query regra(Dados->IB_Frelvano);
    achaRegra(regra, ctrc);
    // Under the Simples no bill has a rate of its own, and none is exempt.
    return regra.hasRow() // an exempt route has one of 0 %
           || Dados->IB_Frelvano.value("select CST_DO_FRETE(0, 0, :emissao) from RDB$DATABASE",
                                       {{"emissao", ctrc.linha.value("DATA_EMISSAO")}})
                  == "90"
           || Message::confirm(semRegra(ctrc.linha.integer("COD_ROTA"))
                                   + "\r\nO CT-e sairá isento de ICMS. Continuar?\r\n"
                                     "Não: inclua antes a regra (Cadastro, Transporte, Impostos, "
                                     "Regras para Impostos)."
                                   + inAnotherCopy,
                               Message::Answer::No);
}
