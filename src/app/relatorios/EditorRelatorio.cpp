#include "app/relatorios/EditorRelatorio.h"

#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloCadastro.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/relatorios/Modelos.h"
#include "report/report.h"
#include "report/template.h"
#include "report/vocabulary.h"
#include "ui/errors.h"
#include "ui/icons.h"
#include "ui/style.h"

#include <QBoxLayout>
#include <QMenu>
#include <QScreen>
#include <QTextBlock>

namespace {

constexpr int typingPause = 700;                 // milliseconds after the last key in the text
constexpr int panelWidth = 384, textWidth = 640; // the text needs long lines

// The new objects of the menu "Inserir", as they first stand on the page.
struct Novo
{
    const char *tag, *texto, *atributos;
};
const Novo novos[] = {
    {"text", "Texto", "w=40"},
    {"line", "", "w=60 y=2"},
    {"box", "", "w=60 h=10 thick=0.2"},
    {"image", "", "w=30 h=15"},
    {"barcode", "", "w=50 h=10 type=code128 value=123456"},
    {"qrcode", "", "w=20 h=20 value=123456"},
    {"check", "", "w=4 h=4 value=T"},
    {"band", "", "height=8"},
    {"totals", "Total", ""},
};

// Asks for the name under which a report is stored.
struct TfrmNomeRelatorio : TfrmTelaComum
{
    explicit TfrmNomeRelatorio(const QString &nome)
    {
        Titulo("Salvar o relatório");
        Conteudo.row(
            edtNome.label("Nome do relatório").required("Informe o nome do relatório").limit(60).width(40).first());
        edtNome.setText(nome);
        FormCreate();
    }
    void BtGravarClick() override
    {
        if (Conteudo.accepts()) accept();
    }
    CONTROLS(Edit, edtNome)
};

QString caption(const TemplateElement &element)
{
    const Vocabulary::Element *kind = Vocabulary::element(element.tag());
    QString text = element.tag() == u"data" ? element.get(u"name") : element.text().simplified();
    if (text.isEmpty()) text = element.get(u"field");
    if (text.isEmpty()) text = element.get(element.tag() == u"report" ? u"title" : u"name");
    const QString name = kind ? kind->caption : element.tag();
    return text.isEmpty() ? name : name + QStringLiteral(": ") + text.left(40);
}

// A length in millimetres as written, or as it came out on the page.
double length(const TemplateElement &element, QStringView name, double now)
{
    bool plain = false;
    const double given = element.get(name).toDouble(&plain);
    return plain ? given : std::round(now * 2) / 2;
}

qint64 codigoDe(const QString &nome)
{
    return Dados->IB_Frelvano
        .value("select first 1 ITEM_ID from RB_ITEM where NAME = :nome order by 1", {{"nome", nome}})
        .toLongLong();
}

} // namespace

TfrmEditorRelatorio::TfrmEditorRelatorio(const QString &nome, qint64 codigo) : m_codigo(codigo), m_nome(nome)
{
    monta();
    liga();
    FormCreate();
    if (nome.isEmpty()) {
        // Without the file's own comment.
        Relatorio.abre(Report(QStringLiteral("relatorio_novo")).text().root().toText());
    } else {
        if (m_codigo == 0) m_codigo = codigoDe(nome);
        Relatorio.abre(Modelos::Texto(nome, m_codigo));
    }
}

void TfrmEditorRelatorio::monta()
{
    Titulo(m_nome.isEmpty() ? QStringLiteral("Novo relatório") : m_nome);
    BtGravar.action("Salvar", "salvar", [this] { BtGravarClick(); }).hint("Guarda o relatório");
    BtCancelar.action("Sair", "sair", [this] { BtCancelarClick(); }).hint("Fecha o relatório");
    Botao(btnVisualizar.action("Visualizar", "imprimir", [this] { Visualiza(); })
              .hint("Mostra o relatório com todos os dados"));
    Botao(btnMenu.action("Colocar relatório no menu", "relatorio", [this] { ColocaNoMenu(); }));
    Botao(
        btnSalvarComo.action("Salvar como", "copiar", [this] { Grava(true); }).hint("Guarda uma cópia com outro nome"));
    montaPaginas();

    auto *right = new QVBoxLayout;
    right->setSpacing(8);
    right->addLayout(ferramentas());
    right->addWidget(&folha, 1);
    right->addLayout(avisos());
    auto *columns = new QHBoxLayout(&Conteudo);
    columns->setContentsMargins(0, 0, 0, 0);
    columns->setSpacing(14);
    columns->addWidget(&Paginas);
    columns->addLayout(right, 1);
    Paginas.show();
    resize(screen()->availableSize());
}

void TfrmEditorRelatorio::montaPaginas()
{
    btnSubir.action({}, "subir", [this] { MudaDeLugar(-1); }).hint("Para antes do anterior");
    btnDescer.action({}, "descer", [this] { MudaDeLugar(1); }).hint("Para depois do próximo");
    btnApagar.action("Tirar", "excluir", [this] { Apaga(); }).hint("Tira do relatório o que está escolhido");
    m_paginaAparencia.row(m_estrutura).row(together(btnSubir, btnDescer, btnApagar)).row(m_propriedades);
    m_paginaTexto.row(edtTexto);
    Paginas.addTab(&Campos, "Campos");
    Paginas.page(m_paginaAparencia, "Aparência").page(m_paginaTexto, "Texto");
    Paginas.setFixedWidth(panelWidth);
    m_estrutura.setObjectName("arvEstrutura");
    m_estrutura.setHeaderHidden(true);
    m_estrutura.setMinimumHeight(150);
    edtTexto.setLineWrapMode(QPlainTextEdit::NoWrap);
    edtTexto.setStyleSheet(
        "QPlainTextEdit, QPlainTextEdit:focus { font-family: monospace; font-size: 9pt; background: white }");
}

QLayout *TfrmEditorRelatorio::ferramentas() // above the sheet
{
    btnDesfazer.action({}, "desfazer", [this] { Relatorio.desfaz(); }).hint("Desfazer (Ctrl+Z)");
    btnRefazer.action({}, "refazer", [this] { Relatorio.refaz(); }).hint("Refazer (Ctrl+Y)");
    btnInserir.action("Inserir", "novo", [] {})
        .hint("Põe um texto, uma linha ou outra coisa na página")
        .setMenu(&m_inserir);
    btnInserir.setStyleSheet("QPushButton { padding-right: 26px } "
                             "QPushButton::menu-indicator { image: url(:/icons/abrir-lista.svg);"
                             " width: 12px; height: 12px; subcontrol-position: right center; right: 8px }");
    auto *title = new QLabel("Título");
    title->setProperty("role", "label");
    auto *row = new QHBoxLayout;
    row->setSpacing(6);
    for (QWidget *widget :
         std::initializer_list<QWidget *>{title, &edtTitulo, &btnDesfazer, &btnRefazer, &btnInserir}) {
        row->addWidget(widget, widget == &edtTitulo);
        widget->show();
    }
    return row;
}

QLayout *TfrmEditorRelatorio::avisos() // below it
{
    lblErro.alarming().setWordWrap(true);
    btnMostrarErro
        .action("Mostrar", "pesquisar",
                [this] {
                    Paginas.activate(m_paginaTexto);
                    QTextCursor cursor(edtTexto.document()->findBlockByNumber(m_erro->line() - 1));
                    cursor.movePosition(QTextCursor::Right, QTextCursor::MoveAnchor,
                                        std::min(m_erro->column() - 1, cursor.block().length() - 1));
                    edtTexto.setTextCursor(cursor);
                    edtTexto.setFocus();
                })
        .hint("Vai para o lugar do erro no texto");
    auto *row = new QHBoxLayout;
    for (QWidget *widget : std::initializer_list<QWidget *>{&lblErro, &lblAmostra, &btnMostrarErro})
        row->addWidget(widget, widget == &lblErro);
    return row;
}

void TfrmEditorRelatorio::liga()
{
    const auto guarded = [this](auto action) {
        return [this, action](auto... values) { Errors::guard(this, [&] { action(values...); }); };
    };
    connect(&Relatorio, &Desenho::mudou, this, guarded([this] { mudou(); }));
    connect(&Relatorio, &Desenho::escolheu, this, guarded([this] { escolheu(); }));
    connect(&folha, &Folha::clicou, this, [this](int line, int column) {
        if (m_erro) return; // the page shows an earlier text
        Relatorio.escolhe(line > 0 ? Relatorio.modelo()->at(line, column) : nullptr);
        if (Relatorio.escolhido()) Paginas.activate(m_paginaAparencia);
    });
    connect(&folha, &Folha::arrastou, this, guarded([this](QPointF moved) { arrasta(moved, {0, 0}); }));
    connect(&folha, &Folha::esticou, this, guarded([this](QSizeF grown) { arrasta({}, grown); }));
    connect(&folha, &Folha::apagou, this, guarded([this] { Apaga(); }));
    connect(&folha, &Folha::soltouSobre, this, guarded([this](int line, int column) {
        TemplateElement *moving = Relatorio.escolhido(), *target = Relatorio.modelo()->at(line, column);
        if (!moving || !target || moving == target || moving->parent() != target->parent()) return;
        const std::vector<TemplateElement *> all = moving->parent()->children();
        MudaDeLugar(int(std::find(all.begin(), all.end(), target) - std::find(all.begin(), all.end(), moving)));
    }));
    connect(&m_propriedades, &Propriedades::mudou, this,
            guarded([this](const QString &name, const QString &value) { MudaPropriedade(name, value); }));
    connect(&m_estrutura, &QTreeWidget::currentItemChanged, this, [this](QTreeWidgetItem *item) {
        if (m_atualizando || !item || !Relatorio.modelo()) return;
        const QPoint place = item->data(0, Qt::UserRole).toPoint();
        Relatorio.escolhe(Relatorio.modelo()->at(place.y(), place.x()));
    });
    connect(&Paginas, &QTabWidget::currentChanged, this,
            [this] { Paginas.setFixedWidth(Paginas.isActive(m_paginaTexto) ? textWidth : panelWidth); });
    connect(&m_inserir, &QMenu::aboutToShow, this, [this] { menuInserir(); });
    edtTitulo.onChange([this] {
        if (!m_atualizando)
            Relatorio.muda([this](Template &text) { text.root().set(QStringLiteral("title"), edtTitulo.text()); });
    });
    m_pausa.setSingleShot(true);
    m_pausa.setInterval(typingPause);
    edtTexto.onChange([this] {
        if (!m_atualizando) m_pausa.start();
    });
    m_pausa.callOnTimeout(this, [this] { Errors::guard(this, [this] { Relatorio.escreve(edtTexto.text()); }); });
}

// ---- The report has changed -----------------------------------------------------------------------------------------

void TfrmEditorRelatorio::mudou()
{
    m_atualizando = true;
    btnDesfazer.setEnabled(Relatorio.podeDesfazer());
    btnRefazer.setEnabled(Relatorio.podeRefazer());
    if (edtTexto.text() != Relatorio.texto()) edtTexto.setText(Relatorio.texto());
    Template *text = Relatorio.modelo();
    edtTitulo.setEnabled(text);
    if (text && edtTitulo.text() != text->root().get(u"title")) edtTitulo.setText(text->root().get(u"title"));
    m_atualizando = false;

    try {
        if (!text) throw *Relatorio.erro();
        Document pages;
        QString hint;
        const TemplateElement *data = text->root().child(u"data");
        const TemplateElement *list = data ? Colunas::tabela(*text, data->get(u"name")) : nullptr;
        if (data && data->text().trimmed().isEmpty()) {
            hint = QStringLiteral("Escolha ao lado a tabela e marque os campos que o relatório mostra.");
        } else if (list && list->children().empty()) {
            m_amostra.le(Relatorio.texto());
            hint = QStringLiteral("Marque ao lado os campos que o relatório mostra.");
        } else {
            pages = m_amostra.prepara(Relatorio.texto());
            if (pages.isEmpty()) hint = QStringLiteral("Este relatório só tem páginas quando há dados para imprimir.");
        }
        folha.mostra(std::move(pages));
        folha.avisa(hint);
        lblAmostra.says(!hint.isEmpty() ? QString()
                        : m_amostra.demorada()
                            ? QStringLiteral("A consulta demora demais para uma amostra. Falta ligar as tabelas?")
                        : m_amostra.semDados()
                            ? QStringLiteral("O documento é escolhido ao imprimir; aqui estão os nomes dos campos.")
                        : m_amostra.vazia() ? QStringLiteral("A consulta não encontrou nada.")
                        : m_amostra.parcial()
                            ? QStringLiteral("Amostra com as primeiras %1 linhas").arg(Amostra::linhas)
                            : QString());
        mostraErro(nullptr);
    } catch (const ReportError &error) {
        mostraErro(&error);
    }
    Campos.atualiza();
    mostraEstrutura();
}

void TfrmEditorRelatorio::mostraErro(const ReportError *erro)
{
    m_erro.reset();
    if (erro) m_erro = *erro;
    lblErro.says(erro ? erro->message() : QString()).setVisible(erro);
    lblAmostra.setVisible(!erro);
    btnMostrarErro.setVisible(erro && erro->line() > 0);
}

void TfrmEditorRelatorio::mostraEstrutura()
{
    m_atualizando = true;
    m_estrutura.clear();
    const std::function<void(const TemplateElement &, QTreeWidgetItem *)> add = [&](const TemplateElement &element,
                                                                                    QTreeWidgetItem *above) {
        auto *item = new QTreeWidgetItem(above, {caption(element)});
        item->setData(0, Qt::UserRole, QPoint(element.column(), element.line()));
        for (const TemplateElement *child : element.children()) add(*child, item);
    };
    if (Template *text = Relatorio.modelo()) add(text->root(), m_estrutura.invisibleRootItem());
    m_estrutura.expandAll();
    m_atualizando = false;
}

void TfrmEditorRelatorio::escolheu()
{
    const TemplateElement *chosen = Relatorio.escolhido();
    const bool placed = chosen && !m_erro;
    folha.marca(placed ? chosen->line() : 0, placed ? chosen->column() : 0, chosen && chosen->tag() == u"column");
    m_propriedades.mostra(chosen, Campos.campos());
    for (Button *button : {&btnApagar, &btnSubir, &btnDescer}) button->setEnabled(chosen && chosen->parent());
    m_atualizando = true;
    m_estrutura.setCurrentItem(nullptr);
    for (QTreeWidgetItemIterator item(&m_estrutura); chosen && *item; ++item)
        if ((*item)->data(0, Qt::UserRole).toPoint() == QPoint(chosen->column(), chosen->line()))
            m_estrutura.setCurrentItem(*item);
    m_atualizando = false;
    if (chosen && chosen->tag() == u"data") Campos.atualiza();
}

// ---- Changing it ----------------------------------------------------------------------------------------------------

void TfrmEditorRelatorio::MudaPropriedade(const QString &atributo, const QString &valor)
{
    Relatorio.muda([&](Template &) {
        TemplateElement *chosen = Relatorio.escolhido();
        if (!chosen) return;
        if (atributo.isEmpty()) chosen->setText(valor);
        else if (valor.isEmpty()) chosen->remove(atributo);
        else chosen->set(atributo, valor);
    });
}

void TfrmEditorRelatorio::arrasta(QPointF distancia, QSizeF crescimento)
{
    const TemplateElement *chosen = Relatorio.escolhido();
    const ItemLook *look = chosen ? folha.aparencia() : nullptr;
    if (!look) return;
    const struct
    {
        QString name;
        double change, now;
    } lengths[] = {{"x", distancia.x(), look->x},
                   {"y", distancia.y(), look->y},
                   {"w", crescimento.width(), look->w},
                   {"h", crescimento.height(), look->h}};
    Relatorio.muda([&](Template &) {
        TemplateElement &element = *Relatorio.escolhido();
        const Vocabulary::Element &kind = *Vocabulary::element(element.tag()); // totals stand below their table
        for (const auto &[name, change, now] : lengths) {
            if (change == 0 || !kind.attribute(name)) continue;
            const double least = name == u'x' || name == u'y' ? 0 : 1;
            element.set(name, QString::number(std::max(least, length(element, name, now) + change)));
        }
    });
}

void TfrmEditorRelatorio::Apaga()
{
    TemplateElement *chosen = Relatorio.escolhido();
    if (!chosen || !chosen->parent()) return;
    const QString field = chosen->tag() == u"column" ? chosen->get(u"field") : QString();
    Relatorio.muda([&](Template &text) {
        TemplateElement *above = chosen->parent();
        above->remove(*chosen);
        Relatorio.escolhe(nullptr);
        if (!field.isEmpty()) Campos.esquece(text, field);
    });
}

void TfrmEditorRelatorio::MudaDeLugar(int distancia)
{
    TemplateElement *chosen = Relatorio.escolhido();
    if (!chosen || !chosen->parent() || distancia == 0) return;
    const std::vector<TemplateElement *> all = chosen->parent()->children();
    const int now = int(std::find(all.begin(), all.end(), chosen) - all.begin()), to = now + distancia;
    if (to < 0 || to >= int(all.size())) return;
    Relatorio.muda([&](Template &) {
        chosen->parent()->move(*chosen, to);
        Relatorio.escolhe(chosen);
    });
}

// Inside what is chosen, or beside it, or farther out: the first that can hold such an element.
TemplateElement *TfrmEditorRelatorio::lugarPara(const QString &elemento, int &depoisDe)
{
    Template *text = Relatorio.modelo();
    if (!text) return nullptr;
    TemplateElement *from = Relatorio.escolhido();
    if (!from) from = text->root().child(u"pageheader");
    if (!from) from = &text->root();
    depoisDe = int(from->children().size());
    for (TemplateElement *place = from; place; place = place->parent()) {
        const Vocabulary::Element *kind = Vocabulary::element(place->tag());
        if (kind && kind->children.contains(elemento)) return place;
        if (!place->parent()) break;
        const std::vector<TemplateElement *> all = place->parent()->children();
        depoisDe = int(std::find(all.begin(), all.end(), place) - all.begin()) + 1;
    }
    return nullptr;
}

void TfrmEditorRelatorio::menuInserir()
{
    m_inserir.clear();
    for (const Novo &novo : novos) {
        const QString tag = QLatin1String(novo.tag);
        int after = 0;
        m_inserir
            .addAction(Vocabulary::element(tag)->caption, this,
                       [this, tag] { Errors::guard(this, [&] { Insere(tag); }); })
            ->setEnabled(lugarPara(tag, after));
    }
}

void TfrmEditorRelatorio::Insere(const QString &elemento)
{
    Insere(elemento, {});
    const double beyond = folha.foraDaFolha(); // beside something that takes the whole width there is no room
    if (beyond <= 0) return;
    const double x = std::max(0.0, folha.aparencia()->x - beyond);
    Relatorio.desfaz();
    Insere(elemento, QString::number(x));
}

void TfrmEditorRelatorio::Insere(const QString &elemento, const QString &x)
{
    const auto novo = std::find_if(std::begin(novos), std::end(novos),
                                   [&](const Novo &n) { return elemento == QLatin1String(n.tag); });
    int after = 0;
    TemplateElement *place = lugarPara(elemento, after);
    if (!place || novo == std::end(novos)) return;
    Relatorio.muda([&](Template &) {
        TemplateElement &element = place->insert(after, elemento);
        for (const QString &attribute : QString::fromLatin1(novo->atributos).split(u' ', Qt::SkipEmptyParts))
            element.set(attribute.section(u'=', 0, 0), attribute.section(u'=', 1));
        if (!x.isEmpty()) element.set(QStringLiteral("x"), x);
        element.setText(QString::fromUtf8(novo->texto));
        Relatorio.escolhe(&element);
    });
    Paginas.activate(m_paginaAparencia);
}

// ---- Using it -------------------------------------------------------------------------------------------------------

// What was typed last becomes part of the report after a pause; whoever uses it now doesn't wait for that. Tells of a
// filter that can't be taken: without it the report would show everything.
QString TfrmEditorRelatorio::terminaDeDigitar()
{
    QCoreApplication::sendPostedEvents(&m_propriedades, QEvent::MetaCall);
    const QString problem = Campos.termina();
    if (m_pausa.isActive()) Relatorio.escreve(edtTexto.text());
    return problem;
}

void TfrmEditorRelatorio::Visualiza()
{
    if (const QString problem = terminaDeDigitar(); !problem.isEmpty()) return Message::warning(problem);
    if (m_erro) return Message::warning(m_erro->message());
    if (m_amostra.demorada()
        && !Message::confirm("A consulta pode demorar muito, e não há como interrompê-la.\r\nDeseja imprimir assim?",
                             Message::Answer::No))
        return;
    if (Relatorio.texto().contains(Modelos::clienteEscolhido)) {
        Query customers(Dados->IB_Frelvano);
        if (!Pesquisa(Listas::Clientes(customers), "Selecione o cliente")) return;
        Dados->IB_Frelvano.execute("update PARAMETRO_RELATORIO set STRING_1 = :cliente",
                                   {{"cliente", customers.value("COD_CLIENTE")}});
    }
    Report report = Report::fromText(Relatorio.texto());
    VisualizarRelatorio(report, false, {}, {});
}

void TfrmEditorRelatorio::BtGravarClick() { Grava(); }

// Since it was read here. One that was deleted is simply stored again.
bool TfrmEditorRelatorio::MudouNoBanco() const
{
    const QVariant now =
        Dados->IB_Frelvano.value("select TEMPLATE from RB_ITEM where ITEM_ID = :codigo", {{"codigo", m_codigo}});
    return !now.isNull() && QString::fromUtf8(now.toByteArray()) != Relatorio.textoGravado();
}

bool TfrmEditorRelatorio::Grava(bool comOutroNome)
{
    if (const QString problem = terminaDeDigitar(); !problem.isEmpty()) return Message::warning(problem), false;
    const bool named = m_codigo != 0 && !comOutroNome;
    QString name = m_nome;
    if (!named) {
        TfrmNomeRelatorio dialog(comOutroNome && !m_nome.isEmpty() ? m_nome + " 2" : edtTitulo.text());
        if (dialog.exec() != QDialog::Accepted) return false;
        name = dialog.edtNome.text().trimmed();
    }
    if (m_erro) {
        const QString reason = "O relatório tem um erro e não pode ser impresso assim:\r\n" + m_erro->message();
        if (!Modelos::Original(name).isEmpty()) { // nobody could print that paper until it is mended
            Message::warning(reason + "\r\n\r\nO programa imprime com ele: corrija-o, ou salve-o com outro nome.");
            return false;
        }
        if (!Message::confirm(reason + "\r\n\r\nDeseja salvá-lo mesmo assim?", Message::Answer::No)) return false;
    }
    const qint64 code = named ? m_codigo : codigoDe(name);
    const QString other = named && MudouNoBanco() ? "O relatório " + name + " foi alterado por outro usuário."
                          : !named && code != 0   ? "Já existe um relatório com o nome " + name + "."
                                                  : QString();
    if (!other.isEmpty() && !Message::confirm(other + "\r\nDeseja substituí-lo?", Message::Answer::No)) return false;
    m_codigo = Modelos::Grava(code, name, Relatorio.texto());
    m_nome = name;
    Titulo(m_nome);
    Relatorio.marcaGravado();
    lblAmostra.says("Relatório salvo").show();
    return true;
}

void TfrmEditorRelatorio::ColocaNoMenu()
{
    if ((m_codigo == 0 || !Relatorio.gravado()) && !Grava()) return;
    Modelos::ColocaNoMenu(m_codigo, edtTitulo.text());
}

bool TfrmEditorRelatorio::FormCloseQuery()
{
    terminaDeDigitar();
    if (Relatorio.gravado()) return true;
    using Message::Answer;
    const Answer answer = Message::show({Message::Kind::Confirmation,
                                         "Deseja salvar as alterações do relatório?",
                                         {Answer::Yes, Answer::No, Answer::Cancel},
                                         Answer::Yes,
                                         {}});
    return answer == Answer::No || (answer == Answer::Yes && Grava());
}

void TfrmEditorRelatorio::FormShow()
{
    if (m_codigo == 0) Campos.edtTabela.setFocus();
    else folha.setFocus();
}

void TfrmEditorRelatorio::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    const bool typing = qobject_cast<QLineEdit *>(focusWidget()) || qobject_cast<QPlainTextEdit *>(focusWidget());
    if (shift == Qt::ControlModifier && !typing && (key == 'Z' || key == 'Y')) {
        key == 'Z' ? Relatorio.desfaz() : Relatorio.refaz();
        key = 0;
    }
    if (focusWidget() != &folha) TfrmTelaComum::FormKeyDown(key, shift); // there the arrows move things
}

void TfrmEditorRelatorio::FormKeyPress(QChar &key)
{
    if (!qobject_cast<QPlainTextEdit *>(focusWidget())) TfrmTelaComum::FormKeyPress(key);
}
