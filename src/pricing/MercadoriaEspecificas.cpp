#include "pricing/MercadoriaEspecificas.h"

#include "pricing/Cubagem.h"

namespace {

const QStringList described{"Descricao", "COD_TIPO_MERCADORIA", "Relacao", "Regra", "COBRAR_POR_VOLUME"};
const QStringList measured{"Valor_Unitario", "Quantidade", "Peso", "PESO_CUBADO"};

QVariantMap rowOf(const DataSet &rows, int row, const QStringList &columns)
{
    QVariantMap values;
    for (const QString &column : columns) values.insert(column, rows.valueAt(row, column));
    return values;
}

QVariant amount(Money money) { return QVariant::fromValue(money); }

} // namespace

TfrmMercadoriaEspecificas::Aba::Aba(TfrmMercadoriaEspecificas &tela, const QString &nome, MercadoriasFrete &disponiveis,
                                    MercadoriasFrete &selecionadas)
    : disponiveis(disponiveis), selecionadas(selecionadas), pagina(&tela, "tab" + nome),
      edtPesquisa(&tela, "edtPesquisa" + nome), grdDisponiveis(&tela, "grdDisponiveis" + nome),
      grdSelecionadas(&tela, "grdSelecionadas" + nome), edtValorUnitario(&tela, "edtValorUnitario" + nome),
      edtQuantidade(&tela, "edtQuantidade" + nome), edtPeso(&tela, "edtPeso" + nome),
      edtPesoCubado(&tela, "edtPesoCubado" + nome), btnIncluir(&tela, "btnIncluir" + nome),
      btnExcluir(&tela, "btnExcluir" + nome), btnCubagem(&tela, "btnCubagem" + nome)
{
    disponiveis.sortBy("Descricao");
    selecionadas.sortBy("Descricao");
    for (MoneyEdit *edit : {&edtValorUnitario, &edtQuantidade, &edtPeso, &edtPesoCubado}) edit->places(4);
    edtPesquisa.onChange([this] {
        if (!edtPesquisa.isEmpty())
            this->disponiveis.locate("Descricao", edtPesquisa.text(), DataSet::StartsWith | DataSet::IgnoreCase);
    });
    // Once everything is shared out, a key here means that one is done.
    edtPesquisa.onKey([this, &tela](int &key) {
        if (!edtValorUnitario.money().isZero() || !edtPeso.money().isZero()) return;
        tela.BtGravar.setFocus();
        key = 0; // Enter would go on to "Cancelar"
    });
    grdDisponiveis.shows(disponiveis, {"Descricao"}).onDoubleClick([this, &tela] { tela.Inclui(*this); }).lines(9);
    grdSelecionadas.shows(selecionadas, {"Descricao", "Valor_Unitario", "Quantidade", "Peso", "PESO_CUBADO"})
        .onDoubleClick([this, &tela] { tela.Exclui(*this); })
        .lines(9);
    pagina
        .row(edtPesquisa.label("Pesquisar").columns(4), edtValorUnitario.label("Valor Unitário").columns(2),
             edtQuantidade.label("Quantidade").columns(1), edtPeso.label("Peso").columns(2),
             together(edtPesoCubado.label("Peso Cubado").columns(2), BotaoCubagem(btnCubagem, edtPesoCubado)),
             btnIncluir.columns(1).hint("Adicionar").action({}, "adicionar", [this, &tela] { tela.Inclui(*this); }))
        .row(grdDisponiveis.label("Disponíveis").columns(4), grdSelecionadas.label("Selecionadas").columns(7),
             btnExcluir.columns(1).hint("Remover").action({}, "remover", [this, &tela] { tela.Exclui(*this); }));
}

TfrmMercadoriaEspecificas::TfrmMercadoriaEspecificas()
{
    Titulo("Tipos de Mercadorias");
    Conteudo.wide().row(Paginas.page(Especiais.pagina, "Especiais").page(Outras.pagina, "Outras"));
    connect(&cdsEspecificasDisponiveis, &DataSet::rowChanged, this, [this] { MostraValorUnitario(); });
    FormCreate();
}

// ---- From the document and back -------------------------------------------------------------------------------------

void TfrmMercadoriaEspecificas::Prepara(const CargaNaTabela &carga, const MercadoriasFrete &escolhidas,
                                        DocumentoDeFrete documento)
{
    m_para = carga;
    Query types(Dados->IB_Frelvano);
    types
        .select("select C.DESCRICAO, T.DESCRICAO as TIPO, C.COD_TIPO_MERCADORIA, C.VALOR, C.COBRAR_POR_VOLUME, "
                "C.PESO, C.NF from TABELA_COMPOSICAO C "
                "join TIPO_MERCADORIA T on T.COD_TIPO_MERCADORIA = C.COD_TIPO_MERCADORIA "
                "where C.TIPO_MERCADORIA = 'T' and C.COD_TABELA = :tabela and C.COD_ROTA = :rota "
                "order by C.COD_TABELA_COMPOSICAO")
        .parameter("tabela", carga.tabela)
        .parameter("rota", carga.rota)
        .open();
    for (bool more = types.first(); more; more = types.next()) {
        const bool perUnit = types.flag("COBRAR_POR_VOLUME");
        const char *name = documento == DocumentoDeFrete::Minuta ? "TIPO" : "DESCRICAO";
        cdsEspecificasDisponiveis.append(
            {{"Descricao", types.value(name)},
             {"COD_TIPO_MERCADORIA", types.value("COD_TIPO_MERCADORIA")},
             {"Valor_Unitario", perUnit ? types.value("VALOR") : amount(carga.carga.valor)},
             {"COBRAR_POR_VOLUME", perUnit ? "T" : "F"},
             {"Relacao", types.flag("PESO") ? "P"
                         : types.flag("NF") ? "V"
                                            : ""},
             {"Regra", "T"}});
    }
    types.close();
    types.select("select DESCRICAO, COD_TIPO_MERCADORIA from TIPO_MERCADORIA order by COD_TIPO_MERCADORIA").open();
    for (bool more = types.first(); more; more = types.next())
        cdsOutrasDisponiveis.append({{"Descricao", types.value("DESCRICAO")},
                                     {"COD_TIPO_MERCADORIA", types.value("COD_TIPO_MERCADORIA")},
                                     {"Regra", "F"}});

    // The special types of another cargo would be charged by its figures: they are chosen anew.
    const bool sameCargo = escolhidas.Confirmadas().carga == carga.carga;
    for (int row = 0; row < escolhidas.fetchedRows(); ++row)
        if (sameCargo || escolhidas.valueAt(row, "Regra") != "T")
            Retoma(rowOf(escolhidas, row, described + measured), documento);
    quantidade = 1;
    RestamPesos();
    ValorCalculo = carga.carga.valor - SomarValores("VALOR");
}

void TfrmMercadoriaEspecificas::Retoma(const QVariantMap &escolhida, DocumentoDeFrete documento)
{
    const auto offers = [&](Aba &aba) {
        return aba.disponiveis.locate("COD_TIPO_MERCADORIA", escolhida["COD_TIPO_MERCADORIA"]);
    };
    const bool bill = documento == DocumentoDeFrete::Conhecimento;
    Aba &aba = (bill ? offers(Especiais) : escolhida["Regra"] == "T") ? Especiais : Outras;
    QVariantMap row = escolhida;
    if (offers(aba)) {
        QStringList columns{"Relacao", "Regra", "COBRAR_POR_VOLUME"};
        if (aba.disponiveis.flag("COBRAR_POR_VOLUME")) columns << "Valor_Unitario"; // the table's price of today
        for (const QString &column : columns) row[column] = aba.disponiveis.value(column);
        aba.disponiveis.remove();
    }
    aba.selecionadas.append(row);
}

void TfrmMercadoriaEspecificas::CopiaPara(MercadoriasFrete &mercadorias)
{
    mercadorias.clear();
    mercadorias.copyRows(cdsEspecificasSelecionadas);
    mercadorias.copyRows(cdsOutrasSelecionadas);
    mercadorias.Confirma(m_para);
}

// ---- The dialog -----------------------------------------------------------------------------------------------------

void TfrmMercadoriaEspecificas::FormShow()
{
    Aba &aba = cdsEspecificasDisponiveis.isEmpty() ? Outras : Especiais;
    Paginas.activate(aba.pagina);
    cdsOutrasDisponiveis.locate("COD_TIPO_MERCADORIA", Dados->tbParametro_CTRC.value("COD_TIPO_MERCADORIA"));
    for (Aba *each : {&Especiais, &Outras}) each->edtQuantidade.setMoney(quantidade);
    cdsEspecificasDisponiveis.first();
    MostraSaldos(true);
    aba.edtPesquisa.focus();
}

// More than the cargo may have been chosen: nothing is left then.
void TfrmMercadoriaEspecificas::RestamPesos()
{
    peso = std::max(m_para.carga.peso - SomarValores("PESO"), Money());
    PesoCubado = std::max(m_para.carga.cubado - SomarValores("PESO CUBADO"), Money());
}

void TfrmMercadoriaEspecificas::MostraSaldos(bool valor)
{
    for (Aba *aba : {&Especiais, &Outras}) {
        aba->edtPeso.setMoney(peso);
        aba->edtPesoCubado.setMoney(PesoCubado);
        if (valor) aba->edtValorUnitario.setMoney(ValorCalculo);
    }
    if (valor) MostraValorUnitario();
}

void TfrmMercadoriaEspecificas::MostraValorUnitario()
{
    if (cdsEspecificasDisponiveis.hasRow())
        Especiais.edtValorUnitario.setMoney(cdsEspecificasDisponiveis.money("Valor_Unitario"));
}

Money TfrmMercadoriaEspecificas::SomarValores(const QString &tipo) const
{
    const auto sum = [kind = tipo.toUpper()](const MercadoriasFrete &chosen) {
        return kind == u"VALOR" ? chosen.SomaValor() : chosen.Soma(kind == u"PESO" ? "Peso" : "PESO_CUBADO");
    };
    return sum(cdsEspecificasSelecionadas) + sum(cdsOutrasSelecionadas);
}

bool TfrmMercadoriaEspecificas::Aceita(Aba &aba)
{
    const bool special = ehEspecial(aba);
    const auto kind = special ? Message::Kind::Information : Message::Kind::Warning;
    if (aba.edtValorUnitario.money().isZero()) return aba.edtValorUnitario.refuse("Informe o valor unitário", kind);
    if (aba.edtQuantidade.money().isZero()) return aba.edtQuantidade.refuse("Informe a quantidade", kind);
    if (aba.edtPeso.money().isZero() && special) return aba.edtPeso.refuse("Informe o peso", kind);
    if (aba.edtPeso.money().isZero() && aba.edtPesoCubado.money().isZero())
        return aba.edtPeso.refuse("É necessário informar um valor para Peso ou Peso Cubado",
                                  Message::Kind::Information);
    return CabeNoDocumento(aba);
}

// Special types are compared only where they are charged by value: ten units with the whole nota's value each would pay
// ten times as much.
bool TfrmMercadoriaEspecificas::CabeNoDocumento(Aba &aba)
{
    const auto fits = [](MoneyEdit &edit, Money sum, Money limit, const char *message) {
        return sum <= limit || edit.refuse(QString::fromUtf8(message), Message::Kind::Information);
    };
    const CargaDoFrete &cargo = m_para.carga;
    if (ehEspecial(aba) && aba.disponiveis.string("Relacao") != u"V") return true;
    if (!fits(aba.edtValorUnitario, SomarValores("VALOR") + aba.edtValorUnitario.money() * aba.edtQuantidade.money(),
              cargo.valor, "A soma dos valores informados é maior que o valor da nota fiscal"))
        return false;
    return ehEspecial(aba)
           || (fits(aba.edtPeso, SomarValores("PESO") + aba.edtPeso.money(), cargo.peso,
                    "A soma dos pesos informados é maior que o peso total da nota fiscal")
               && fits(aba.edtPesoCubado, SomarValores("PESO CUBADO") + aba.edtPesoCubado.money(), cargo.cubado,
                       "A soma da cubagem de pesos ultrapassa o valor informado"));
}

void TfrmMercadoriaEspecificas::Inclui(Aba &aba)
{
    if (aba.disponiveis.isEmpty()) {
        if (!NaoVerificaValores) Message::information("Não existem registros na lista de disponíveis");
        return;
    }
    if (!NaoVerificaValores && !Aceita(aba)) return;
    QVariantMap chosen = rowOf(aba.disponiveis, std::max(0, aba.disponiveis.row()), described);
    const Money value = aba.edtValorUnitario.money(), count = aba.edtQuantidade.money();
    chosen.insert({{"Valor_Unitario", amount(value)},
                   {"Quantidade", amount(count)},
                   {"Peso", amount(aba.edtPeso.money())},
                   {"PESO_CUBADO", amount(aba.edtPesoCubado.money())}});
    aba.selecionadas.append(chosen);
    RestamPesos();
    if (!ehEspecial(aba)) ValorCalculo -= value * count;
    if (!aba.disponiveis.hasRow()) aba.disponiveis.first();
    aba.disponiveis.remove();

    aba.edtQuantidade.clear();
    if (NaoVerificaValores) aba.edtQuantidade.setMoney(quantidade); // nobody asks for it: the next would travel free
    if (ehEspecial(aba)) aba.edtValorUnitario.clear();
    MostraSaldos(!ehEspecial(aba));
    if (peso <= 0 && ValorCalculo <= 0) BtGravar.setFocus(); // nothing is left to part
    else aba.edtPesquisa.focus();
}

void TfrmMercadoriaEspecificas::Exclui(Aba &aba)
{
    if (aba.selecionadas.isEmpty()) return Message::information("Não existe registro na lista de selecionados");
    if (!aba.selecionadas.hasRow()) aba.selecionadas.first();
    const DataSet &row = aba.selecionadas;
    if (!ehEspecial(aba)) ValorCalculo += row.money("Quantidade") * row.money("Valor_Unitario");
    aba.disponiveis.append(rowOf(row, row.row(), described + QStringList{"Valor_Unitario"}));
    aba.selecionadas.remove();
    RestamPesos();
    MostraSaldos(!ehEspecial(aba));
}

void TfrmMercadoriaEspecificas::BtGravarClick()
{
    if (!NaoVerificaValores && cdsEspecificasSelecionadas.isEmpty() && cdsOutrasSelecionadas.isEmpty())
        return Message::information("Informe pelo menos um tipo de mercadoria");
    accept();
}
