// Files and folders that the user chooses: the dialogs, and a field with a button that opens them.
//
//     edtArquivo.file("Retornos (*.ret *.txt)").label("Arquivo de retorno")
//     const QString destino = FileDialog::save("Salvar a remessa", "CB261201.REM");
#pragma once

#include "ui/edits.h"

// Each gives nothing when the user gives up. `start` is a file or a folder, real or as stored (base/paths.h); a filter
// is "Planilhas (*.xlsx *.csv)", whatever the letter case, several divided by ";;".
namespace FileDialog {

QString open(const QString &title, const QString &start = {}, const QString &filter = {});
// The name has one of the filter's endings, if that has any. The user has agreed to replace a file of the final name.
QString save(const QString &title, const QString &start = {}, const QString &filter = {});
QString folder(const QString &title, const QString &start = {}); // ends in "/"

// For tests: no dialog opens while it lives. Each gets the next answer, and without one is given up.
class Script
{
public:
    Script();
    ~Script();
    Script &answer(const QString &path)
    {
        answers << path;
        return *this;
    }
    Script(const Script &) = delete;
    Script &operator=(const Script &) = delete;

    QStringList answers;
    QStringList titles, starts; // of the dialogs so far

private:
    Script *m_before;
};

} // namespace FileDialog

// A path, typed or chosen: by its button, or by the search key.
class PathEdit : public Edit
{
public:
    explicit PathEdit(QWidget *parent = nullptr, const QString &name = {});
    PathEdit &file(const QString &filter = {}); // one that exists; so it is at first
    PathEdit &folder();

    QString path() const; // the real one of what it says; empty when it says nothing
    void browse();
    int characters() const override { return 0; }

protected:
    void setWritable(bool on) override;

private:
    enum class Kind { File, Folder };
    Kind m_kind = Kind::File;
    QString m_filter;
    QAction *m_browse;
};
