#include "base/secret.h"

#include "base/paths.h"
#include "base/wholefile.h"

#include <QFile>
#include <QRandomGenerator>
#include <QStringList>
#include <QTemporaryFile>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <cerrno>
#include <memory>
#include <stdexcept>

#include <unistd.h>

namespace {

const QString encryptedMark = QStringLiteral("{aes}");
constexpr int keySize = 32, nonceSize = 12, tagSize = 16, saltSize = 16;

QByteArray random(int size)
{
    QByteArray bytes(size, Qt::Uninitialized);
    if (RAND_bytes(reinterpret_cast<unsigned char *>(bytes.data()), size) != 1)
        throw std::runtime_error("O sistema não forneceu números aleatórios");
    return bytes;
}

const unsigned char *raw(const QByteArray &bytes) { return reinterpret_cast<const unsigned char *>(bytes.constData()); }
unsigned char *raw(QByteArray &bytes) { return reinterpret_cast<unsigned char *>(bytes.data()); }

// The cost stands in the stored text, so that it can be raised later.
struct Cost
{
    int logN, r = 8, p = 3;
};

QByteArray scrypt(const QString &password, const QByteArray &salt, const Cost &cost)
{
    const QByteArray text = password.toUtf8();
    QByteArray key(keySize, Qt::Uninitialized);
    if (EVP_PBE_scrypt(text.constData(), size_t(text.size()), raw(salt), size_t(salt.size()), 1ull << cost.logN,
                       uint64_t(cost.r), uint64_t(cost.p), 256ull << 20, raw(key), keySize)
        != 1)
        return {};
    return key;
}

constexpr auto foreignKey = "Uma senha guardada no banco de dados foi cifrada por outra instalação.\n"
                            "Copie de lá o arquivo Chave.conf ou informe a senha novamente na configuração.";

QString keyFile() { return Paths::programFolder() + QStringLiteral("Chave.conf"); }

QByteArray installationKey()
{
    const QString path = keyFile();
    if (!QFile::exists(path)) throw Secret::ForeignKey(foreignKey);
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error(QStringLiteral("%1: %2").arg(path, file.errorString()).toStdString());
    const QByteArray key = QByteArray::fromHex(file.readAll().trimmed());
    if (key.size() != keySize)
        throw std::runtime_error(QStringLiteral("%1 não contém uma chave válida.\n"
                                                "Copie-o de outro computador ou da cópia de segurança. Se não houver "
                                                "outro, apague-o e informe de novo as senhas e os certificados.")
                                     .arg(path)
                                     .toStdString());
    return key;
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

} // namespace

QString Secret::hash(const QString &password, int effort)
{
    const Cost cost{.logN = effort};
    const QByteArray salt = random(saltSize);
    return QStringLiteral("$scrypt$%1,%2,%3$%4$%5")
        .arg(cost.logN)
        .arg(cost.r)
        .arg(cost.p)
        .arg(QString::fromLatin1(salt.toBase64()), QString::fromLatin1(scrypt(password, salt, cost).toBase64()));
}

bool Secret::verify(const QString &password, const QString &hash)
{
    const QStringList parts = hash.split(u'$');
    const QStringList numbers = parts.value(2).split(u',');
    if (parts.size() != 5 || parts[1] != u"scrypt" || numbers.size() != 3) return false;
    const Cost cost{numbers[0].toInt(), numbers[1].toInt(), numbers[2].toInt()};
    if (cost.logN < 1 || cost.logN > 20) return false;
    const QByteArray expected = QByteArray::fromBase64(parts[4].toLatin1());
    const QByteArray found = scrypt(password, QByteArray::fromBase64(parts[3].toLatin1()), cost);
    return found.size() == keySize && expected.size() == keySize && CRYPTO_memcmp(found, expected, keySize) == 0;
}

bool Secret::isHash(const QString &stored) { return stored.startsWith(u"$scrypt$"); }
bool Secret::isEncrypted(const QString &stored) { return stored.startsWith(encryptedMark); }

QString Secret::encrypt(const QString &text)
{
    if (text.isEmpty() || isEncrypted(text)) return text;
    createPrivateFile(keyFile(), random(keySize).toHex() + '\n');
    const QByteArray clear = text.toUtf8(), key = installationKey(), nonce = random(nonceSize);
    QByteArray hidden(clear.size(), Qt::Uninitialized), tag(tagSize, Qt::Uninitialized);
    int size = 0;
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    if (EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, raw(key), raw(nonce)) != 1
        || EVP_EncryptUpdate(cipher.get(), raw(hidden), &size, raw(clear), int(clear.size())) != 1
        || EVP_EncryptFinal_ex(cipher.get(), raw(hidden) + size, &size) != 1
        || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, tagSize, tag.data()) != 1)
        throw std::runtime_error("A senha não pôde ser cifrada");
    return encryptedMark + QString::fromLatin1((nonce + tag + hidden).toBase64());
}

QString Secret::decrypt(const QString &stored)
{
    if (!isEncrypted(stored)) return stored;
    const QByteArray key = installationKey(), all = QByteArray::fromBase64(stored.mid(encryptedMark.size()).toLatin1());
    const QByteArray nonce = all.left(nonceSize), hidden = all.mid(nonceSize + tagSize);
    QByteArray tag = all.mid(nonceSize, tagSize), clear(hidden.size(), Qt::Uninitialized);
    int size = 0;
    const Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    if (tag.size() != tagSize || EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, raw(key), raw(nonce)) != 1
        || EVP_DecryptUpdate(cipher.get(), raw(clear), &size, raw(hidden), int(hidden.size())) != 1
        || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()) != 1
        || EVP_DecryptFinal_ex(cipher.get(), raw(clear) + size, &size) != 1)
        throw Secret::ForeignKey(foreignKey);
    return QString::fromUtf8(clear);
}

QString Secret::randomDigits(int count)
{
    QString digits;
    while (digits.size() < count) digits += QChar(u'0' + QRandomGenerator::system()->bounded(10));
    return digits;
}

void Secret::createPrivateFile(const QString &path, const QByteArray &content)
{
    if (QFile::exists(path)) return;
    // A link to the finished file appears whole, and fails when another start was first. File systems without links
    // get the file itself.
    QTemporaryFile file(path + QStringLiteral(".XXXXXX")); // readable by its owner alone
    const bool whole = file.open() && file.write(content) == content.size() && file.flush();
    if (!whole) throw std::runtime_error(QStringLiteral("%1: %2").arg(path, WholeFile::reasonAt(path)).toStdString());
    if (::link(QFile::encodeName(file.fileName()), QFile::encodeName(path)) == 0 || errno == EEXIST) return;
    if (!QFile::exists(path) && !file.rename(path))
        throw std::runtime_error(QStringLiteral("%1: %2").arg(path, file.errorString()).toStdString());
    file.setAutoRemove(false);
}
