// Shows a prepared document with all that one does with it: leaf, zoom, search, print, save, mail. A plain widget, to
// be put into any window.
#pragma once

#include "report/preview/pageview.h"

#include <QIcon>
#include <QWidget>

class QLabel;
class QLineEdit;
class QPushButton;

class Preview : public QWidget
{
    Q_OBJECT

public:
    explicit Preview(Document document, QWidget *parent = nullptr);

    const Document &document() const { return m_document; }
    int Total_de_paginas() const { return m_document.pageCount(); }
    bool isBusy() const { return m_busy; }
    void cancel() { m_stopped = true; } // what is being printed or saved

    void showButtons(bool email, bool pdf);

    // What the buttons do, for code and tests. Those that save give true when the file stands.
    bool savePdf(const QString &path);
    bool saveSpreadsheet(const QString &path);
    void find(const QString &text); // the same text again goes to the next place
    PageView &view() { return m_view; }

    static std::function<QIcon(const QString &name)> icon; // the program's pictures; without it the buttons have texts

signals:
    void emailWanted();
    void closeWanted();

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    QWidget *tools();
    QWidget *foot();
    void connectTools();
    QPushButton *button(const char *name, const QString &hint, const QString &picture, const QString &caption,
                        std::function<void()> action);
    void showPage();
    void showZoom();
    void print();
    void saveAs(const QString &filter, const QString &ending, bool (Preview::*save)(const QString &));
    bool work(const QString &what, const std::function<bool(const Document::Progress &)> &action);

    Document m_document;
    PageView m_view;
    QPushButton *m_first, *m_previous, *m_next, *m_last, *m_print, *m_pdf, *m_sheet, *m_email, *m_cancel;
    QLineEdit *m_page, *m_zoom, *m_search;
    QLabel *m_pages, *m_hits, *m_status;
    QWidget *m_tools;
    QString m_wanted;
    int m_hit = 0, m_hitCount = 0;
    bool m_busy = false, m_stopped = false;
};
