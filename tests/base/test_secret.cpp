#include "base/paths.h"
#include "base/secret.h"
#include "base/settings.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

// A program folder of its own for each test.
class InstallationTest : public testing::Test
{
protected:
    void SetUp() override
    {
        Paths::setProgramFolder(folder.path());
        Settings::reload();
    }
    void TearDown() override
    {
        Paths::setProgramFolder(before);
        Settings::reload();
    }
    QString file(const char *name) const { return folder.filePath(QLatin1String(name)); }

    const QString before = Paths::programFolder();
    QTemporaryDir folder;
};

constexpr auto forOthers = QFile::ReadGroup | QFile::WriteGroup | QFile::ReadOther | QFile::WriteOther;

} // namespace

TEST(Password, IsCheckedAndNeverReadable)
{
    const QString first = Secret::hash("SEGREDO É"), second = Secret::hash("SEGREDO É");
    EXPECT_NE(first, second); // salted
    EXPECT_FALSE(first.contains("SEGREDO"));
    EXPECT_TRUE(Secret::verify("SEGREDO É", first));
    EXPECT_TRUE(Secret::verify("SEGREDO É", second));
    for (const QString &stored :
         {first, QString(), QString("SEGREDO"), QString("$scrypt$15,8,3$$"), QString("$scrypt$99,8,3$AA$AA")})
        EXPECT_FALSE(Secret::verify("SEGREDO", stored)) << stored.toStdString();
}

TEST_F(InstallationTest, CredentialsAreEncryptedWithTheKeyOfTheInstallation)
{
    const QString stored = Secret::encrypt("s3nha é");
    EXPECT_FALSE(stored.contains("s3nha"));
    EXPECT_NE(stored, Secret::encrypt("s3nha é"));
    EXPECT_EQ(Secret::encrypt(stored), stored); // saved again unchanged
    EXPECT_EQ(Secret::decrypt(stored), "s3nha é");
    EXPECT_EQ(Secret::decrypt("de antes"), "de antes");
    EXPECT_EQ(Secret::encrypt(""), "");
    EXPECT_FALSE(QFile::permissions(file("Chave.conf")) & forOthers);

    QString damaged = stored;
    damaged[20] = damaged[20] == u'A' ? u'B' : u'A';
    EXPECT_THROW(Secret::decrypt(damaged), std::runtime_error);
    QFile::remove(file("Chave.conf"));
    EXPECT_THROW(Secret::decrypt(stored), std::runtime_error); // another installation's
    EXPECT_FALSE(QFile::exists(file("Chave.conf"))) << "the right one is to be copied here";
}

TEST_F(InstallationTest, ANewInstallationDrawsItsOwnCodes)
{
    Settings::prepare();
    const QString code = Settings::text("manutencao.codigo");
    EXPECT_EQ(code.size(), 8);
    EXPECT_EQ(Settings::text("manutencao.codigo_inicio").size(), 6);
    EXPECT_EQ(Settings::text("banco.usuario"), "SYSDBA");
    EXPECT_EQ(Settings::text("portal.endereco", "nenhum"), "nenhum");
    EXPECT_FALSE(QFile::permissions(file("Instalacao.conf")) & forOthers);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 1);

    Settings::prepare(); // the next start keeps them
    EXPECT_EQ(Settings::text("manutencao.codigo"), code);
}
