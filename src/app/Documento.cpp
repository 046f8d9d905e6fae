#include "app/Documento.h"

#include "base/rotinas.h"

namespace {

void label(Edit &document, Edit *name)
{
    const auto digits = SoNumeros(document.text()).size();
    document.label(digits == 11 ? "CPF" : digits == 14 ? "CNPJ" : "CNPJ/CPF");
    if (name) name->label(digits == 11 ? "Nome" : digits == 14 ? "Razão Social" : "Nome / Razão Social");
}

// False: the document won't do, or its owner is registered and now shown.
bool take(TFrModeloCadastro &form, Edit &document, const LigadosAoDocumento &linked)
{
    Query &row = form.TbPrincipal;
    const QString digits = SoNumeros(document.text()), column = document.column();
    if (!row.isEditing() || !row.isModified(column) || document.text().trimmed().isEmpty()) return true;
    QChar kind;
    QString message;
    if (!ValidaDocumento(document.text(), kind, message)) return document.refuse(message);
    const bool further = linked.corporativo && *linked.corporativo;
    if (!linked.tipo.isEmpty()) row.set(linked.tipo, QString(further ? u'C' : kind));
    if (!linked.inscricao.isEmpty() && digits.size() == 11 && row.string(linked.inscricao).isEmpty())
        row.set(linked.inscricao, "ISENTO");
    const QString sql = QStringLiteral("select first 1 1 from %1 where %2 = :documento").arg(row.table(), column);
    if (further || Dados->IB_Frelvano.value(sql, {{"documento", digits}}).isNull()) return true;
    if (row.state() == DataState::Edit) return document.refuse("Este CNPJ/CPF já está cadastrado");
    form.TrocaPeloExistente(column, digits);
    return false;
}

} // namespace

void Documento(TFrModeloCadastro &tela, Edit &documento, const LigadosAoDocumento &ligados)
{
    const auto takes = [&tela, &documento, ligados] { return take(tela, documento, ligados); };
    documento.onExit(takes).rule(takes);
    const auto labels = [&documento, name = ligados.nome] { label(documento, name); };
    QObject::connect(&documento, &QLineEdit::textChanged, &tela, labels);
    labels();
}
