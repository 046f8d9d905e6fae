// The text of a report template as a tree that can be read, changed and written again without losing anything:
// comments, blanks and the order of attributes stay as they were typed. The report engine reads it;
// a designer edits it.
//
//     Template text = Template::parse(source);         // throws ReportError with line and column
//     text.root().find("titulo")->set("size", "11");   // only that attribute's characters change
//     QString again = text.toText();
#pragma once

#include "report/error.h"

#include <QStringList>

#include <memory>
#include <vector>

class TemplateElement
{
public:
    const QString &tag() const { return m_tag; } // "text", "band", "table" …
    int line() const { return m_line; }          // where it stood when parsed; 0 for a new one
    int column() const { return m_column; }

    // ---- Attributes ----
    QStringList attributes() const; // as typed
    bool has(QStringView name) const { return indexOf(name) >= 0; }
    QString get(QStringView name) const; // empty when there is none
    void set(const QString &name, const QString &value);
    void remove(QStringView name);

    // ---- Contents ----
    QString text() const; // the characters directly inside, without comments
    void setText(const QString &text);
    TemplateElement *parent() const { return m_parent; }
    std::vector<TemplateElement *> children() const;
    TemplateElement *child(QStringView tag) const;       // the first one, or null
    TemplateElement *find(const QString &name);          // this or any below whose attribute `name` says so, or null
    TemplateElement &insert(int at, const QString &tag); // on a line of its own, indented like its neighbours
    TemplateElement &append(const QString &tag) { return insert(int(children().size()), tag); }
    void remove(TemplateElement &child);
    void move(TemplateElement &child, int to);

    QString toText() const;

private:
    friend class Template;
    friend class TemplateParser;
    struct Attribute
    {
        QString before; // the blanks between this and what stands before it
        QString name;
        QString equals; // "=", with its blanks
        QChar quote;
        QString raw;
    };
    struct Part // characters and comments, or an element
    {
        QString raw;
        std::unique_ptr<TemplateElement> element;
    };
    int indexOf(QStringView attribute) const;
    size_t partOf(int child) const; // its place in m_parts; the end when there is none
    QString indentation() const;

    QString m_tag;
    std::vector<Attribute> m_attributes;
    QString m_tail; // blanks before the closing ">"
    bool m_empty = true;
    std::vector<Part> m_parts;
    QString m_close; // "</text >"
    TemplateElement *m_parent = nullptr;
    int m_line = 0, m_column = 0;
};

class Template
{
public:
    static Template parse(const QString &text);
    static QString escape(const QString &text); // for what stands between tags or quotes

    TemplateElement &root() { return *m_root; }
    const TemplateElement &root() const { return *m_root; }
    TemplateElement *at(int line, int column); // the element that began there when the text was parsed, or null
    QString toText() const { return m_before + m_root->toText() + m_after; }

private:
    friend class TemplateParser;
    QString m_before, m_after;
    std::unique_ptr<TemplateElement> m_root;
};
