#include "ui/files.h"

#include "base/paths.h"
#include "base/usualfolder.h"
#include "ui/errors.h"
#include "ui/icons.h"

#include <QAction>
#include <QApplication>
#include <QFileDialog>
#include <QRegularExpression>

namespace {

FileDialog::Script *script = nullptr;

bool isPath(const QString &start) { return start.contains(u'/') || start.contains(u'\\'); }

QString placeOf(const QString &start) { return isPath(start) ? Paths::real(start) : usualFolder().filePath(start); }

QString ask(QFileDialog::FileMode mode, const QString &title, const QString &start, const QString &filter)
{
    if (script) {
        script->titles << title;
        script->starts << start;
        return script->answers.isEmpty() ? QString() : script->answers.takeFirst();
    }
    QFileDialog dialog(QApplication::activeWindow(), title, placeOf(start), filter);
    dialog.setFileMode(mode);
    dialog.setOption(QFileDialog::ShowDirsOnly, mode == QFileDialog::Directory);
    dialog.setOption(QFileDialog::DontConfirmOverwrite); // the name is not final yet
    if (mode == QFileDialog::AnyFile) dialog.setAcceptMode(QFileDialog::AcceptSave);
    return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

// One of the filter's endings, in place of whatever other was typed. "Proposta 26.12" has none yet.
QString withEnding(QString path, const QString &filter)
{
    static const QRegularExpression pattern(QStringLiteral(R"(\*(\.\w+))")),
        typed(QStringLiteral(R"(\.([A-Za-z]\w{2,3})?$)"));
    QStringList endings;
    for (const QRegularExpressionMatch &match : pattern.globalMatch(filter)) endings << match.captured(1);
    const auto has = [&path](const QString &one) { return path.endsWith(one, Qt::CaseInsensitive); };
    return endings.isEmpty() || std::any_of(endings.begin(), endings.end(), has) ? path
                                                                                 : path.remove(typed) + endings.first();
}

} // namespace

QString FileDialog::open(const QString &title, const QString &start, const QString &filter)
{
    return ask(QFileDialog::ExistingFile, title, start, filter);
}

QString FileDialog::save(const QString &title, const QString &start, const QString &filter)
{
    for (QString path = start;;) {
        path = ask(QFileDialog::AnyFile, title, path, filter);
        if (path.isEmpty()) return {};
        const QFileInfo file(path = Paths::real(withEnding(path, filter))); // whatever its letter case
        const QString question =
            QStringLiteral("O arquivo \"%1\" já existe. Deseja substituí-lo?").arg(file.fileName());
        if (file.exists() && !Message::confirm(question, Message::Answer::No)) continue;
        // "Fretes 12/2026" names a folder that isn't there, and is typed again.
        if (!isPath(start) && file.dir().exists()) usualFolder() = file.dir();
        return path;
    }
}

QString FileDialog::folder(const QString &title, const QString &start)
{
    const QString path = ask(QFileDialog::Directory, title, start, {});
    return path.isEmpty() || path.endsWith(u'/') ? path : path + u'/';
}

FileDialog::Script::Script() : m_before(std::exchange(script, this)) {}
FileDialog::Script::~Script() { script = m_before; }

// ---- PathEdit -------------------------------------------------------------------------------------------------------

PathEdit::PathEdit(QWidget *parent, const QString &name)
    : Edit(parent, name), m_browse(addAction(Icon("pasta"), QLineEdit::TrailingPosition))
{
    m_browse->setToolTip(QStringLiteral("Procurar"));
    connect(m_browse, &QAction::triggered, this, [this] { Errors::guard(this, [this] { browse(); }); });
    onSearch([this] { browse(); });
}

PathEdit &PathEdit::file(const QString &filter)
{
    m_kind = Kind::File;
    m_filter = filter;
    return *this;
}

PathEdit &PathEdit::folder()
{
    m_kind = Kind::Folder;
    return *this;
}

QString PathEdit::path() const { return isEmpty() ? QString() : Paths::real(text().trimmed()); }

void PathEdit::browse()
{
    if (!isWritable()) return;
    const QString chosen = m_kind == Kind::Folder ? FileDialog::folder(labelText(), path())
                                                  : FileDialog::open(labelText(), path(), m_filter);
    if (chosen.size() > maxLength())
        refuse(
            QStringLiteral("O caminho tem %1 caracteres e o campo só guarda %2.").arg(chosen.size()).arg(maxLength()));
    else if (!chosen.isEmpty()) setText(chosen);
}

void PathEdit::setWritable(bool on)
{
    Edit::setWritable(on);
    m_browse->setVisible(on);
}
