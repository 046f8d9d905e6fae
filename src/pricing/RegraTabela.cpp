#include "pricing/RegraTabela.h"

#include "app/CadastroRapido.h"
#include "app/Listas.h"
#include "app/forms/ModeloPesquisa.h"
#include "pricing/Faixa.h"
#include "pricing/Regra.h"

namespace {

constexpr auto information = Message::Kind::Information;

enum Relacao { Nenhum, Peso, Nota };

} // namespace

TfrmRegraTabela::TfrmRegraTabela(MemoryTable &preparadas) : TfrmRegraTabela(nullptr, &preparadas, 0, 0) {}
TfrmRegraTabela::TfrmRegraTabela(qint64 tabela, qint64 rota) : TfrmRegraTabela(nullptr, nullptr, tabela, rota) {}
TfrmRegraTabela::TfrmRegraTabela(const DataSet &regra) : TfrmRegraTabela(&regra, nullptr, 0, 0) {}

TfrmRegraTabela::TfrmRegraTabela(const DataSet *daTabela, MemoryTable *preparadas, qint64 tabela, qint64 rota)
    : Alterando(daTabela), LancadoRota(preparadas)
{
    Titulo("Regra para a Tabela");
    if (!daTabela && !preparadas) Regra::Le(m_daRota, tabela, rota);
    Regra::Prepara(regra);
    regra.insert();
    if (daTabela) Regra::Copia(*daTabela, regra);
    else regra.setFlag("TIPO_MERCADORIA", false);

    Conteudo.of(regra);
    edtItemCtrc.lists(Listas::ItensFrete(qrItemCtrc), "DESCRICAO")
        .bind("COD_ITEM_CTRC")
        .label("Acumular Valores em")
        .hint("Item CTRC para acumular os valores")
        .search("Pesquisa Item de Relação com Cálculo")
        .onChange([this] {
            if (Alterando) return;
            regra.set("DESCRICAO", qrItemCtrc.value("DESCRICAO"));
            PropoeInicio();
        });
    edtTipoMercadoria.lists(Listas::TiposMercadoria(qrTipoMercadoria), "DESCRICAO")
        .bind("COD_TIPO_MERCADORIA")
        .label("Tipo de Mercadoria");
    rdgRelacao.choices({"Nenhum", "Peso", "Valor da Nota Fiscal"})
        .setIndex(regra.flag("PESO") ? Peso
                  : regra.flag("NF") ? Nota
                                     : Nenhum);

    Conteudo
        .row(together(edtItemCtrc.columns(6),
                      BotaoCadastro(btnNovoItem, "TfrmCadItensCTRC", edtItemCtrc, "Cadastrar item")),
             edtDescricao.bind("DESCRICAO").label("Descrição").capitals().important())
        .row(rdgBase.choices({{"Outros", "F"}, {"Tipo Mercadoria", "T"}})
                 .bind("TIPO_MERCADORIA")
                 .label("Baseado nas informações de"),
             edtTipoMercadoria)
        .row(rdgRelacao.label("Relacionados com o valor de"), rdbVariavel.bind("VARIAVEL").says("Variável"),
             edtDivisor.bind("DIVISOR").label("Divisor"))
        .row(
            edtInicio.places(4).bind("INICIO").label("De"), edtFim.places(4).bind("FIM").label("Até"),
            edtValor.places(4).bind("VALOR").label("Valor").important(),
            edtMargemSeguranca.bind("MARGEM_SEGURANCA").label("Margem Seg.").hint("Margem de segurança (valor mínimo)"))
        .row(cbxFreteFinal.bind("FRETE_FINAL").says("Frete Final").hint("Indica que apenas esta regra será realizada"),
             cbxSempreCobrar.bind("COBRAR_SEMPRE").says("Sempre Cobrar").hint("O valor informado sempre será cobrado"),
             cbxCalculoNoFinal.bind("CALCULA_NO_FINAL")
                 .says("Calcular no Final")
                 .hint("Indica que o cálculo da regra será o último a ser realizado"),
             edtOrdemCalculo.bind("ORDEM_CALCULO").label("Ordem").hint("Ordem para realizar o cálculo final"))
        .row(edtFlag.choices(Regra::flags).bind("FLAG").label("Flag"),
             edtMascara.bind("MASCARA").label("Máscara").hint("Máscara para representação de valores"),
             edtOrdem.bind("ORDEM").label("Ordem").hint("Ordem de impressão"));
    rdgRelacao.onChange([this] {
        regra.setFlag("PESO", rdgRelacao.index() == Peso);
        regra.setFlag("NF", rdgRelacao.index() == Nota);
        if (rdgRelacao.index() == Nenhum) regra.setFlag("VARIAVEL", false);
        MostraCampos();
    });
    rdgBase.onChange([this] { MostraCampos(); });
    for (auto *choice : {&rdbVariavel, &cbxCalculoNoFinal}) choice->onChange([this] { MostraCampos(); });
    FormCreate();
    MostraCampos();
}

void TfrmRegraTabela::FormShow()
{
    if (!Alterando) edtItemCtrc.openSearch();
    TfrmTelaComum::FormShow();
}

void TfrmRegraTabela::MostraCampos()
{
    edtTipoMercadoria.setVisible(regra.flag("TIPO_MERCADORIA"));
    rdbVariavel.setVisible(rdgRelacao.index() != Nenhum);
    edtDivisor.setVisible(regra.flag("VARIAVEL"));
    edtOrdemCalculo.setVisible(cbxCalculoNoFinal.isChecked());
}

// The new band follows the last one of its item.
void TfrmRegraTabela::PropoeInicio()
{
    const MemoryTable &others = LancadoRota ? *LancadoRota : m_daRota;
    Money last;
    for (int row = 0; row < others.fetchedRows(); ++row)
        if (others.valueAt(row, "COD_ITEM_CTRC") == regra.value("COD_ITEM_CTRC"))
            last = std::max(last, others.valueAt(row, "FIM").value<Money>());
    edtInicio.setMoney(last.isZero() ? Money() : Faixa::Seguinte(last));
}

bool TfrmRegraTabela::Valida()
{
    const Money from = edtInicio.money(), to = edtFim.money();
    const bool related = regra.flag("TIPO_MERCADORIA") || rdgRelacao.index() != Nenhum;
    if (edtItemCtrc.isEmpty()) return edtItemCtrc.refuse("É necessário selecionar um item de cálculo", information);
    if (edtDescricao.isEmpty()) return edtDescricao.refuse("Informe uma descrição para a regra", information);
    if (edtValor.money() <= 0) return edtValor.refuse("Informe o valor para a regra", information);
    if (!edtInicio.problem().isEmpty()) return edtInicio.refuse("Intervalo inicial inválido", information);
    if (!edtFim.problem().isEmpty()) return edtFim.refuse("Intervalo final inválido", information);
    if (!to.isZero() && from > to)
        return edtInicio.refuse("O intervalo inicial não pode ser maior que o intervalo final", information);
    if (!to.isZero() && from.isZero())
        return edtInicio.refuse("Não é possível cadastrar um intervalo com o início igual a zero", information);
    if (regra.flag("VARIAVEL") && edtDivisor.number() <= 0) // every calculation would stop at it
        return edtDivisor.refuse("Informe o divisor da regra variável", information);
    if (!from.isZero() && !related)
        return rdgRelacao.refuse("Não é possível cadastrar uma regra com intervalos sem informar a relação.\r\n\r\n"
                                 "Caso deseje cadastrar uma regra sem relação:\r\n"
                                 "- não informe os intervalos;\r\n"
                                 "- não marque a opção Cálculo Variável.",
                                 information);
    if (!Regra::Confere(regra, Conteudo, rdgRelacao.index() != Nenhum)) return false;
    if (edtOrdem.value().isNull())
        return edtOrdem.refuse("O valor para a ordem de impressão não é\r\num valor válido.", information);
    return from.isZero() || to.isZero() || !LancadoRota || FaixaLivre();
}

// The bands of an item follow one another.
bool TfrmRegraTabela::FaixaLivre()
{
    const Money from = edtInicio.money(), to = edtFim.money();
    bool any[4] = {};
    for (int row = 0; row < LancadoRota->fetchedRows(); ++row) {
        if (LancadoRota->valueAt(row, "COD_ITEM_CTRC") != regra.value("COD_ITEM_CTRC")) continue;
        const Money begins = LancadoRota->valueAt(row, "INICIO").value<Money>(),
                    ends = LancadoRota->valueAt(row, "FIM").value<Money>();
        any[0] |= begins >= from && ends >= to;
        any[1] |= begins >= from;
        any[2] |= ends >= to;
        any[3] |= ends >= from;
    }
    return any[0]   ? edtInicio.refuse("O intervalo informado já está cadastrado", information)
           : any[1] ? edtInicio.refuse("O início informado está em uma faixa de intervalo cadastrado", information)
           : any[2] ? edtFim.refuse("O final informado está em uma faixa de intervalo cadastrado", information)
           : any[3] ? edtInicio.refuse("O início informado está em uma faixa de intervalo cadastrado", information)
                    : true;
}

void TfrmRegraTabela::BtGravarClick()
{
    if (Valida()) accept();
}

void TfrmRegraTabela::CopiaPara(DataSet &para) const
{
    Regra::Copia(regra, para, {"COD_TABELA_COMPOSICAO", "COD_TABELA", "COD_ROTA", "EXPORTADO", "NAO_IMPRIMIR"});
    // Every flag says yes or no: the calculation passes over a rule that says neither.
    for (const char *flag :
         {"PESO", "NF", "TIPO_MERCADORIA", "VARIAVEL", "CALCULA_NO_FINAL", "FRETE_FINAL", "COBRAR_SEMPRE"})
        para.setFlag(flag, regra.flag(flag));
    if (!regra.flag("TIPO_MERCADORIA"))
        for (const char *column : {"COD_TIPO_MERCADORIA", "COBRAR_POR_VOLUME"}) para.set(column, {});
    if (!regra.flag("VARIAVEL")) para.set("DIVISOR", {});
    if (!regra.flag("CALCULA_NO_FINAL"))
        for (const char *column : {"ORDEM_CALCULO", "REFERENCIA_CALCULO"}) para.set(column, {});
}
