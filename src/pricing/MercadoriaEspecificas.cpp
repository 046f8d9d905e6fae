#include "pricing/MercadoriaEspecificas.h"

#include "base/rotinas.h"
#include "pricing/Cubagem.h"

namespace {

const QStringList described{"Descricao", "COD_TIPO_MERCADORIA", "Relacao", "Regra"};
const QStringList offeredColumns = described + QStringList{"Valor_Unitario"};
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
    for (MoneyEdit *edit : {&edtValorUnitario, &edtQuantidade, &edtPeso, &edtPesoCubado}) {
        edit->places(4); // as notas have them
        connect(edit, &QLineEdit::textEdited, &tela, [this] { apontada |= parte; });
    }
    edtPesquisa.onChange([this] {
        parte = false;
        Procura();
    });
    // When nothing of the cargo is left to choose a type for, Enter goes on to the button that ends it.
    edtPesquisa.onKey([this, &tela](int &key) {
        constexpr int enter = 13, tab = 9;
        if ((key != enter && key != tab) || !edtValorUnitario.money().isZero() || !edtPeso.money().isZero()) return;
        tela.BtGravar.setFocus();
        key = 0; // it would go on to "Cancelar"
    });
    grdDisponiveis.shows(disponiveis, {"Descricao"}).onDoubleClick([this, &tela] { tela.Inclui(*this); }).lines(9);
    connect(&grdDisponiveis, &QAbstractItemView::clicked, &tela, [this] {
        apontada = true;
        parte = false;
    });
    grdSelecionadas.shows(selecionadas, {"Descricao", "Valor_Unitario", "Quantidade", "Peso", "PESO_CUBADO"})
        .onDoubleClick([this, &tela] { tela.Exclui(*this); })
        .lines(9);
    pagina
        .row(edtPesquisa.label("Pesquisar").columns(4),
             edtValorUnitario.label("Valor Unitário").columns(2),
             edtQuantidade.label("Quantidade").columns(1),
             edtPeso.label("Peso").columns(2),
             together(edtPesoCubado.label("Peso Cubado").columns(2), BotaoCubagem(btnCubagem, edtPesoCubado)),
             btnIncluir.columns(1).hint("Adicionar").action({}, "adicionar", [this, &tela] { tela.Inclui(*this); }))
        .row(grdDisponiveis.label("Disponíveis").columns(4),
             grdSelecionadas.label("Selecionadas").columns(7),
             btnExcluir.columns(1).hint("Remover").action({}, "remover", [this, &tela] { tela.Exclui(*this); }));
}

void TfrmMercadoriaEspecificas::Aba::Procura()
{
    if (!edtPesquisa.isEmpty()
        && !disponiveis.locate("Descricao", edtPesquisa.text(), DataSet::StartsWith | DataSet::IgnoreCase))
        disponiveis.moveBeforeFirst(); // it may be on the other page
}

TfrmMercadoriaEspecificas::TfrmMercadoriaEspecificas()
{
    Titulo("Tipos de Mercadorias");
    Conteudo.wide().row(Paginas.page(Especiais.pagina, "Especiais").page(Outras.pagina, "Outras "));
    connect(&cdsEspecificasDisponiveis, &DataSet::rowChanged, this, [this] { MostraProposta(); });
    FormCreate();
}

// ---- From the document and back -------------------------------------------------------------------------------------

void TfrmMercadoriaEspecificas::Prepara(const PrecosDaRota &precos, const CargaDoFrete &carga,
                                        const MercadoriasFrete &escolhidas, DocumentoDeFrete documento)
{
    m_precos = precos;
    m_carga = carga;
    const auto nome = documento == DocumentoDeFrete::Minuta ? &PrecosDaRota::Proprio::mercadoria
                                                            : &PrecosDaRota::Proprio::regra;
    for (const PrecosDaRota::Proprio &preco : precos.Proprios()) {
        const Relacao relacao = precos.RelacaoDe(preco.tipo);
        cdsEspecificasDisponiveis.append({{"Descricao", preco.*nome},
                                          {"COD_TIPO_MERCADORIA", preco.tipo},
                                          {"Valor_Unitario", amount(relacao.PeloPreco() ? preco.valor : carga.valor)},
                                          {"Relacao", relacao.letras},
                                          {"Regra", "T"}});
    }
    Query types(Dados->IB_Frelvano);
    types.select("select DESCRICAO, COD_TIPO_MERCADORIA from TIPO_MERCADORIA order by COD_TIPO_MERCADORIA").open();
    for (bool more = types.first(); more; more = types.next())
        cdsOutrasDisponiveis.append({{"Descricao", types.value("DESCRICAO")},
                                     {"COD_TIPO_MERCADORIA", types.value("COD_TIPO_MERCADORIA")},
                                     {"Relacao", precos.RelacaoDe(types.integer("COD_TIPO_MERCADORIA")).letras},
                                     {"Regra", "F"}});

    const CargaDoFrete &confirmed = escolhidas.Confirmada();
    m_antes = escolhidas.Figuras(confirmed);
    const bool cubed = confirmed.cubado == carga.cubado || escolhidas.Soma("PESO_CUBADO") <= carga.cubado;
    const bool fits = !escolhidas.Presumidas()
                      && (confirmed == carga
                          || (cubed && escolhidas.SomaValor() <= carga.valor && escolhidas.Soma("Peso") <= carga.peso));
    for (int row = 0; fits && row < escolhidas.fetchedRows(); ++row)
        Retoma(rowOf(escolhidas, row, described + measured), escolhidas.RelacaoDe(row));
    quantidade = 1;
    RestamPesos();
    ValorCalculo = carga.valor - SomarValores("VALOR");
}

// A type may have been chosen for each of several prices, and have fewer of them now: all its goods still go by those.
void TfrmMercadoriaEspecificas::Retoma(QVariantMap escolhida, const Relacao &antes)
{
    const qint64 type = escolhida["COD_TIPO_MERCADORIA"].toLongLong();
    const Relacao now = m_precos.RelacaoDe(type);
    const bool wasSpecial = escolhida["Regra"] == "T", confirmed = !now || now == antes;
    // What was typed for another price, or has to be counted in units now, is proposed anew.
    if (wasSpecial ? !confirmed || (antes.PeloPreco() && !now) : !confirmed && (now.PorVolume() || now.Fixo())) return;
    Aba &aba = now && (wasSpecial || !confirmed) ? Especiais : Outras;
    escolhida.insert({{"Relacao", now.letras}, {"Regra", ehEspecial(aba) ? "T" : "F"}});
    aba.selecionadas.append(escolhida);
    if (aba.disponiveis.locate({{"COD_TIPO_MERCADORIA", type}, {"Descricao", escolhida["Descricao"]}})
        || aba.disponiveis.locate("COD_TIPO_MERCADORIA", type))
        aba.disponiveis.remove();
}

void TfrmMercadoriaEspecificas::CopiaPara(MercadoriasFrete &mercadorias)
{
    mercadorias.clear();
    mercadorias.copyRows(cdsEspecificasSelecionadas);
    mercadorias.copyRows(cdsOutrasSelecionadas);
    mercadorias.Confirma(m_carga);
}

// ---- The dialog -----------------------------------------------------------------------------------------------------

void TfrmMercadoriaEspecificas::FormShow()
{
    Aba &aba = cdsEspecificasDisponiveis.isEmpty() && cdsEspecificasSelecionadas.isEmpty() ? Outras : Especiais;
    Paginas.activate(aba.pagina);
    cdsOutrasDisponiveis.locate("COD_TIPO_MERCADORIA", Dados->tbParametro_CTRC.value("COD_TIPO_MERCADORIA"));
    cdsEspecificasDisponiveis.first();
    PropoeTudo();
    aba.edtPesquisa.focus();
}

// More than the cargo may have been chosen: nothing is left then.
void TfrmMercadoriaEspecificas::RestamPesos()
{
    peso = std::max(m_carga.peso - SomarValores("PESO"), Money());
    PesoCubado = std::max(m_carga.cubado - SomarValores("PESO CUBADO"), Money());
}

void TfrmMercadoriaEspecificas::PropoeTudo()
{
    for (Aba *each : {&Especiais, &Outras}) each->edtQuantidade.setMoney(m_quantas = quantidade);
    MostraSaldos(true);
    MostraProposta();
}

void TfrmMercadoriaEspecificas::MostraSaldos(bool valor)
{
    for (Aba *aba : {&Especiais, &Outras}) {
        aba->edtPeso.setMoney(peso);
        aba->edtPesoCubado.setMoney(PesoCubado);
        if (valor) aba->edtValorUnitario.setMoney(ValorCalculo);
    }
    // A unit's price is no share. And where nobody asks for the value, none would be charged.
    if (NaoVerificaValores || Oferecida().PorVolume()) MostraProposta();
}

// Letters look for a type wherever nothing is typed: in a list, or on the button that has just taken goods out.
void TfrmMercadoriaEspecificas::FormKeyPress(QChar &key)
{
    Aba &aba = Aberta();
    if (qobject_cast<QLineEdit *>(focusWidget()) || !key.isPrint() || key.isSpace())
        return TfrmTelaComum::FormKeyPress(key);
    aba.edtPesquisa.setFocus();
    aba.edtPesquisa.setText(key);
    key = {};
}

Relacao TfrmMercadoriaEspecificas::Oferecida() const { return {cdsEspecificasDisponiveis.string("Relacao")}; }

// What is left of the nota, but for a unit's price.
Money TfrmMercadoriaEspecificas::ValorProposto() const
{
    return Oferecida().PeloPreco() ? cdsEspecificasDisponiveis.money("Valor_Unitario")
                                   : std::max(m_carga.valor - SomarValores("VALOR"), Money());
}

// All prices of a type are charged, by whichever it is chosen: its volumes count where one of them is for each.
void TfrmMercadoriaEspecificas::MostraProposta()
{
    if (!cdsEspecificasDisponiveis.hasRow()) return;
    const Money value = ValorProposto();
    Especiais.edtValorUnitario.setMoney(value);
    // The table's price is charged, whatever is typed. A car's value in its place would leave less of the nota to the
    // percentages. But a price of nothing has to be confirmed by some value.
    Especiais.edtValorUnitario.readOnly(Oferecida().PeloPreco() && !value.isZero());
    if (Especiais.edtQuantidade.money() != m_quantas) return; // somebody has typed it
    Money count = std::min(m_quantas, quantidade); // none after the first
    if (Oferecida().PorVolume()) count = std::max(VolumesRestantes(), quantidade);
    Especiais.edtQuantidade.setMoney(m_quantas = count);
}

Money TfrmMercadoriaEspecificas::SomarValores(const QString &tipo) const
{
    const auto sum = [kind = tipo.toUpper()](const MercadoriasFrete &chosen) {
        return kind == u"VALOR" ? chosen.SomaValor() : chosen.Soma(kind == u"PESO" ? "Peso" : "PESO_CUBADO");
    };
    return sum(cdsEspecificasSelecionadas) + sum(cdsOutrasSelecionadas);
}

bool TfrmMercadoriaEspecificas::SemSaldo(const Aba &aba) const
{
    const bool worthless = aba.edtValorUnitario.money().isZero();
    const bool weightless = aba.edtPeso.money().isZero() && (ehEspecial(aba) || aba.edtPesoCubado.money().isZero());
    if (!NaoVerificaValores) return worthless || weightless;
    const Relacao own{aba.disponiveis.string("Relacao")}; // a dispatch note asks for no other figures
    return (own.Tem(u'V') && worthless) || (own.Tem(u'P') && weightless);
}

// Where the whole cargo has a type, another one is meant in its place. False: it isn't.
bool TfrmMercadoriaEspecificas::Troca(Aba &aba)
{
    const bool all = (m_carga.valor > 0 && SomarValores("VALOR") >= m_carga.valor)
                     || (m_carga.peso > 0 && SomarValores("PESO") >= m_carga.peso);
    if (!all || !aba.disponiveis.hasRow()) return true;
    QStringList former;
    bool pieces = false; // a car and two motorcycles are one load
    for (const Aba *each : {&Especiais, &Outras})
        for (int row = 0; row < each->selecionadas.fetchedRows(); ++row) {
            former << each->selecionadas.valueAt(row, "Descricao").toString();
            pieces |= each->selecionadas.RelacaoDe(row).PorVolume();
        }
    const QString wanted = aba.disponiveis.string("Descricao");
    pieces &= Relacao{aba.disponiveis.string("Relacao")}.PorVolume();
    const QString both = pieces ? "\r\n(Se vão juntas: \"Não\", e informe o peso.)" : "";
    if (!Message::confirm(QStringLiteral("A carga toda já está em %1.\r\nDeseja trocar por %2?%3")
                              .arg(former.join(", "), wanted, both),
                          pieces ? Message::Answer::No : Message::Answer::Yes)) {
        aba.apontada = false;
        aba.edtPesquisa.clear();
        aba.parte = true;
        return (aba.edtValorUnitario.isWritable() ? aba.edtValorUnitario : aba.edtPeso).focus(), false;
    }
    const Money count = Especiais.edtQuantidade.money();
    const bool typed = count != m_quantas;
    for (Aba *each : {&Especiais, &Outras})
        while (!each->selecionadas.isEmpty()) Exclui(*each);
    PropoeTudo();
    if (typed) Especiais.edtQuantidade.setMoney(count);
    return aba.disponiveis.locate("Descricao", wanted);
}

bool TfrmMercadoriaEspecificas::Aceita(Aba &aba)
{
    const bool special = ehEspecial(aba);
    const auto asksFor = [special](MoneyEdit &edit, const char *what) {
        return edit.refuse(QString::fromUtf8(what), special ? Message::Kind::Information : Message::Kind::Warning);
    };
    if (aba.edtValorUnitario.money().isZero())
        return asksFor(aba.edtValorUnitario, special ? "Informe o valor unitário." : "Informe o valor unitário");
    if (aba.edtQuantidade.money().isZero()) return asksFor(aba.edtQuantidade, "Informe a quantidade");
    if (aba.edtPeso.money().isZero() && special) return asksFor(aba.edtPeso, "Informe o peso");
    if (aba.edtPeso.money().isZero() && aba.edtPesoCubado.money().isZero())
        return aba.edtPeso.refuse("É necessário informar um valor para PESO ou PESO CUBADO",
                                  Message::Kind::Information);
    return special ? CabeNaNota() : CabeNoDocumento();
}

// The nota's value is proposed as that of one unit: with ten of them its percentage would be ten times as much. And who
// chooses another price of a type for the same goods would charge them all again.
bool TfrmMercadoriaEspecificas::CabeNaNota()
{
    const MercadoriasFrete &chosen = cdsEspecificasSelecionadas;
    const auto charged = [&](QChar by, Money sum, auto amountOf) {
        if (!Oferecida().Tem(by)) return Money();
        for (int row = 0; row < chosen.fetchedRows(); ++row)
            if (chosen.RelacaoDe(row).Tem(by)) sum += amountOf(row);
        return sum;
    };
    const auto at = [&](int row, const char *column) { return chosen.valueAt(row, column).value<Money>(); };
    const Money value = charged(u'V', Especiais.edtValorUnitario.money() * Especiais.edtQuantidade.money(),
                                [&](int row) { return at(row, "Valor_Unitario") * at(row, "Quantidade"); });
    const Money weight = charged(u'P', Especiais.edtPeso.money(), [&](int row) { return at(row, "Peso"); });
    QString excess;
    if (value > m_carga.valor)
        excess = value.toText() + " em mercadorias,\r\ne a nota fiscal é de " + m_carga.valor.toText();
    else if (weight > m_carga.peso && m_carga.peso > 0)
        excess = weight.toText() + " kg de mercadorias,\r\ne a carga é de " + m_carga.peso.toText() + " kg";
    return excess.isEmpty()
           || Message::confirm("O frete seria cobrado sobre " + excess + ".\r\n\r\nDeseja incluir assim mesmo?",
                               Message::Answer::No)
           || (Especiais.edtValorUnitario.focus(), false);
}

bool TfrmMercadoriaEspecificas::CabeNoDocumento()
{
    const auto fits = [](MoneyEdit &edit, Money sum, Money limit, const char *message) {
        return sum <= limit || edit.refuse(QString::fromUtf8(message), Message::Kind::Information);
    };
    return fits(Outras.edtValorUnitario,
                SomarValores("VALOR") + Outras.edtValorUnitario.money() * Outras.edtQuantidade.money(),
                m_carga.valor, "A soma dos valores informados é maior que o valor da nota fiscal")
           && fits(Outras.edtPeso, SomarValores("PESO") + Outras.edtPeso.money(), m_carga.peso,
                   "A soma dos pesos informados é maior que o peso total da nota fiscal")
           && fits(Outras.edtPesoCubado, SomarValores("PESO CUBADO") + Outras.edtPesoCubado.money(),
                   m_carga.cubado, "A soma da cubagem de pesos ultrapassa o valor informado");
}

// A type is offered once for each of its prices, but they are all charged with the first one that is chosen.
bool TfrmMercadoriaEspecificas::OutraParte()
{
    if (!Especiais.edtPeso.money().isZero() || !Especiais.edtPesoCubado.money().isZero()) return true;
    const MercadoriasFrete &offered = cdsEspecificasDisponiveis, &chosen = cdsEspecificasSelecionadas;
    const QVariant type = offered.valueAt(std::max(0, offered.row()), "COD_TIPO_MERCADORIA");
    for (int row = 0; row < chosen.fetchedRows(); ++row)
        if (chosen.valueAt(row, "COD_TIPO_MERCADORIA") == type)
            return Especiais.edtPeso.refuse("Todos os preços desta mercadoria já são cobrados com "
                                                + chosen.valueAt(row, "Descricao").toString()
                                                + ".\r\nSe for outra parte da carga, informe o peso dela.",
                                            Message::Kind::Information);
    return true;
}

// Goods with a price of their own are charged by it, also when they were found among all the others.
bool TfrmMercadoriaEspecificas::AchaPreco()
{
    const QVariant type = cdsOutrasDisponiveis.valueAt(std::max(0, cdsOutrasDisponiveis.row()), "COD_TIPO_MERCADORIA");
    MercadoriasFrete &offered = cdsEspecificasDisponiveis, &chosen = cdsEspecificasSelecionadas;
    if (offered.locate("COD_TIPO_MERCADORIA", type)) return true;
    if (!chosen.locate("COD_TIPO_MERCADORIA", type)) return false;
    const bool forAll = chosen.RelacaoDe(chosen.row()).letras == u"F" && chosen.money("Quantidade") <= 1;
    if (forAll) return false; // such as a fee for chemicals
    offered.append(rowOf(chosen, chosen.row(), offeredColumns)); // for what is left of them
    return offered.locate("COD_TIPO_MERCADORIA", type);
}

// For a part of the cargo it may need other figures, such as the number of volumes.
bool TfrmMercadoriaEspecificas::IncluiPeloPreco()
{
    Paginas.activate(Especiais.pagina);
    const Money value = Outras.edtValorUnitario.money(), weight = Outras.edtPeso.money();
    Especiais.edtPeso.setMoney(weight);
    Especiais.edtPesoCubado.setMoney(Outras.edtPesoCubado.money());
    if (value == m_carga.valor && weight == m_carga.peso) return Inclui(Especiais);
    const Money typed = std::max(Outras.edtQuantidade.money(), quantidade);
    MoneyEdit &count = Especiais.edtQuantidade;
    if (!Oferecida().PorVolume()) count.setMoney(quantidade);
    else if (typed > quantidade) count.setMoney(typed); // else all that are left are proposed
    if (!Oferecida().PeloPreco()) Especiais.edtValorUnitario.setMoney(ParteDe(value * typed, count.money()));
    (Especiais.edtValorUnitario.isWritable() ? Especiais.edtValorUnitario : count).focus();
    return false;
}

bool TfrmMercadoriaEspecificas::Inclui(Aba &aba)
{
    if (!aba.disponiveis.hasRow() && !aba.edtPesquisa.isEmpty())
        return aba.edtPesquisa.refuse("Nenhuma mercadoria desta lista começa com \"" + aba.edtPesquisa.text() + '"',
                                      Message::Kind::Information);
    if (aba.disponiveis.isEmpty()) {
        if (!NaoVerificaValores) Message::information("Não existem registros na lista de Disponíveis");
        return false;
    }
    if (ehEspecial(aba) && !OutraParte()) return false;
    if (SemSaldo(aba) && !Troca(aba)) return false;
    if (!ehEspecial(aba) && AchaPreco()) return IncluiPeloPreco();
    // The value of them all is proposed.
    if (ehEspecial(aba) && !Oferecida().PeloPreco() && aba.edtValorUnitario.money() == ValorProposto())
        aba.edtValorUnitario.setMoney(ParteDe(ValorProposto(), aba.edtQuantidade.money()));
    if (!NaoVerificaValores && !Aceita(aba)) return false;
    QVariantMap chosen = rowOf(aba.disponiveis, std::max(0, aba.disponiveis.row()), described);
    const Money value = aba.edtValorUnitario.money(), count = aba.edtQuantidade.money();
    chosen.insert({{"Valor_Unitario", amount(value)}, {"Quantidade", amount(count)},
                   {"Peso", amount(aba.edtPeso.money())}, {"PESO_CUBADO", amount(aba.edtPesoCubado.money())}});
    aba.selecionadas.append(chosen);
    RestamPesos();
    if (!ehEspecial(aba)) ValorCalculo -= value * count;
    if (!aba.disponiveis.hasRow()) aba.disponiveis.first();
    aba.disponiveis.remove();

    aba.apontada = aba.parte = false;
    aba.edtPesquisa.clear();
    aba.edtQuantidade.clear();
    if (NaoVerificaValores) aba.edtQuantidade.setMoney(quantidade); // nobody asks for it: the next would travel free
    if (ehEspecial(aba)) {
        aba.edtValorUnitario.clear();
        m_quantas = aba.edtQuantidade.money();
    }
    MostraSaldos(!ehEspecial(aba));
    const bool counted = Relacao{chosen["Relacao"].toString()}.PorVolume() && VolumesRestantes() <= 0;
    if (peso <= 0 && (ValorCalculo <= 0 || counted)) BtGravar.setFocus(); // nothing is left to part
    else aba.edtPesquisa.focus();
    return true;
}

void TfrmMercadoriaEspecificas::Exclui(Aba &aba)
{
    if (aba.selecionadas.isEmpty()) return Message::information("Não existe registro na lista de selecionados");
    if (!aba.selecionadas.hasRow()) aba.selecionadas.first();
    const DataSet &row = aba.selecionadas;
    if (!ehEspecial(aba)) ValorCalculo += row.money("Quantidade") * row.money("Valor_Unitario");
    const QVariantMap back = rowOf(row, row.row(), offeredColumns);
    // What goes makes room for the one that he has looked for, or clicked on.
    const QVariant wanted = aba.apontada ? aba.disponiveis.value("Descricao") : QVariant();
    aba.selecionadas.remove();
    RestamPesos();
    aba.disponiveis.append(back);
    aba.Procura();
    aba.apontada = !wanted.isNull() && aba.disponiveis.locate("Descricao", wanted);
    MostraSaldos(!ehEspecial(aba));
    if (!ehEspecial(aba)) {
        if (aba.edtQuantidade.isEmpty()) aba.edtQuantidade.setMoney(quantidade);
        return;
    }
    // Inclui takes a special type's value off nothing, but Prepara took off those that were chosen before.
    ValorCalculo = std::max(ValorCalculo, m_carga.valor - SomarValores("VALOR"));
    Outras.edtValorUnitario.setMoney(ValorCalculo);
}

// Whoever has looked for a type means it, also for the rest of the cargo. So does who has clicked on it.
void TfrmMercadoriaEspecificas::BtGravarClick()
{
    Aba &aba = Aberta();
    if (aba.apontada || !aba.edtPesquisa.isEmpty()) {
        if (NaoVerificaValores && !aba.parte && !Troca(aba)) return;
        if (!Inclui(aba)) return;
    } else if (!NaoVerificaValores && cdsEspecificasSelecionadas.isEmpty() && cdsOutrasSelecionadas.isEmpty()) {
        return void(aba.edtPesquisa.refuse("Informe pelo menos um tipo de mercadoria", Message::Kind::Information));
    }
    // Each of ten may cost more than each of twenty, whichever of the two prices they were chosen by. Goods that were
    // only looked at keep theirs: the table may have been raised since.
    cdsEspecificasSelecionadas.Confirma(m_carga);
    if (cdsEspecificasSelecionadas.Figuras(m_carga) != m_antes) m_precos.Cobra(cdsEspecificasSelecionadas, m_carga);
    accept();
}
