// Passwords of users, which nobody can read back, and credentials of services, which the program must.
#pragma once

#include <QByteArray>
#include <QString>

#include <stdexcept>

namespace Secret {

// ---- Passwords: a salted, slow hash (scrypt) ----
QString hash(const QString &password, int effort = 15); // each step more doubles the time that a guess takes
bool verify(const QString &password, const QString &hash);
bool isHash(const QString &stored);

// ---- Credentials: encrypted (AES-256-GCM) with the key of this installation ----
// The key is the file Chave.conf in the program folder, which only its owner may read; it is made when first needed.
// Installations that share a database share its copy.
QString encrypt(const QString &text); // an empty text stays empty; an encrypted one stays as it is
bool isEncrypted(const QString &stored);
struct ForeignKey : std::runtime_error // the text was encrypted with another installation's
{
    using std::runtime_error::runtime_error;
};
// Clear text of older installations comes back as it is; throws std::runtime_error.
QString decrypt(const QString &stored);

// ---- Helpers ----
QString randomDigits(int count);
// Makes a file that only its owner may read, whole or not at all; an existing one stays. Throws std::runtime_error.
void createPrivateFile(const QString &path, const QByteArray &content);

} // namespace Secret
