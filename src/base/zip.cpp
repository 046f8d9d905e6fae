#include "base/zip.h"

#include "base/clock.h"

#include <QFileInfo>

#include <archive.h>
#include <archive_entry.h>

#include <stdexcept>

namespace {

void expect(bool success, const QFileDevice &file)
{
    if (!success)
        throw std::runtime_error(QStringLiteral("%1: %2").arg(file.fileName(), file.errorString()).toStdString());
}

la_ssize_t write(archive *, void *file, const void *bytes, size_t size)
{
    return static_cast<WholeFile *>(file)->write(static_cast<const char *>(bytes), qint64(size));
}

} // namespace

Zip::Zip(const QString &path) : m_file(path), m_archive(archive_write_new(), archive_write_free)
{
    expect(m_file.open(QIODevice::WriteOnly), m_file);
    archive_write_set_format_zip(m_archive.get());
    archive_write_set_options(m_archive.get(), "hdrcharset=UTF-8");
    archive_write_set_bytes_in_last_block(m_archive.get(), 1); // else it is filled up as on a tape
    archive_write_open(m_archive.get(), &m_file, nullptr, write, nullptr);
}

void Zip::add(const QString &name, const QByteArray &content)
{
    const std::unique_ptr<archive_entry, decltype(&archive_entry_free)> entry(archive_entry_new(), archive_entry_free);
    archive_entry_set_pathname_utf8(entry.get(), name.toUtf8());
    archive_entry_set_filetype(entry.get(), AE_IFREG);
    archive_entry_set_perm(entry.get(), 0644);
    archive_entry_set_size(entry.get(), content.size());
    archive_entry_set_mtime(entry.get(), Clock::now().toSecsSinceEpoch(), 0);
    expect(archive_write_header(m_archive.get(), entry.get()) == ARCHIVE_OK, m_file);
    expect(archive_write_data(m_archive.get(), content.data(), size_t(content.size())) == content.size(), m_file);
}

void Zip::addFile(const QString &path)
{
    QFile file(path);
    const QByteArray content = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    expect(file.error() == QFileDevice::NoError, file); // a network may break off in the middle
    add(QFileInfo(path).fileName(), content);
}

void Zip::finish() { expect(archive_write_close(m_archive.get()) == ARCHIVE_OK && m_file.commit(), m_file); }
