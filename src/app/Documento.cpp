#include "app/Documento.h"

#include "base/rotinas.h"

#include <algorithm>

namespace {

void label(Edit &document, Edit *name)
{
    const auto digits = SoNumeros(document.text()).size();
    document.label(digits == 11 ? "CPF" : digits == 14 ? "CNPJ" : "CPF/CNPJ");
    if (name) name->label(digits == 11 ? "Nome" : digits == 14 ? "Razão Social" : "Nome / Razão Social");
}

// Who is told the name and the address first may have typed a whole page when he hears the number.
bool isTyped(const TFrModeloCadastro &form, const Edit &document)
{
    return std::ranges::any_of(form.Manutencao.fields(), [&](const Control *field) {
        const auto *text = dynamic_cast<const Edit *>(field);
        return text && text != &document && text->dataset() == &form.TbPrincipal && text->isModified()
               && !text->isEmpty();
    });
}

// False: the document won't do, or its owner is registered and now shown.
bool take(TFrModeloCadastro &form, Edit &document, const LigadosAoDocumento &linked, bool leaving)
{
    Query &row = form.TbPrincipal;
    const QString digits = SoNumeros(document.text());
    const bool corrected = row.state() == DataState::Edit && row.isModified(document.column());
    if ((row.state() != DataState::Insert && !corrected) || document.text().trimmed().isEmpty()) return true;
    QChar kind;
    QString message;
    if (!ValidaDocumento(document.text(), kind, message)) return document.refuse(message);
    const bool further = linked.corporativo && *linked.corporativo;
    if (!linked.tipo.isEmpty()) row.set(linked.tipo, QString(further ? u'C' : kind));
    const QString column = document.column();
    const auto registered = [&] {
        const QString sql = QStringLiteral("select first 1 %1 from %2 where %1 = :documento").arg(column, row.table());
        return !Dados->IB_Frelvano.row(sql, {{"documento", digits}}).isEmpty();
    };
    if (corrected) return !registered() || document.refuse("Este CNPJ / CPF já está cadastrado");
    // A farmer has one all the same: what is typed after the document stays.
    const QString before = document.property("conferido").toString();
    const bool another = before != digits;
    document.setProperty("conferido", digits);
    if (!linked.inscricao.isEmpty() && leaving && before.size() == 11 && digits.size() == 14
        && row.string(linked.inscricao) == u"ISENTO")
        row.set(linked.inscricao, {}); // that was the person's
    if (!linked.inscricao.isEmpty() && digits.size() == 11
        && ((leaving && another) || row.string(linked.inscricao).isEmpty()))
        row.set(linked.inscricao, "ISENTO");
    if (further || !registered()) return true;
    // A colleague may also have registered him since the number was typed.
    if ((another && !isTyped(form, document))
        || document.confirm("Este CNPJ / CPF já está cadastrado.\r\n"
                            "Abrir o cadastro dele? O que você digitou aqui não será salvo."))
        form.TrocaPeloExistente(column, digits);
    return false;
}

} // namespace

void Documento(TFrModeloCadastro &tela, Edit &documento, const LigadosAoDocumento &ligados)
{
    const auto takes = [&tela, &documento, ligados](bool leaving) { return take(tela, documento, ligados, leaving); };
    documento.onExit([takes] { takes(true); }).rule([takes] { return takes(false); });
    tela.TbPrincipal.onNewRow.push_back([&documento](DataSet &) { documento.setProperty("conferido", {}); });
    const auto labels = [&documento, name = ligados.nome] { label(documento, name); };
    QObject::connect(&documento, &QLineEdit::textChanged, &tela, labels);
    labels();
}
