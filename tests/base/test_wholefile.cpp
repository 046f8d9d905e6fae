#include "base/paths.h"
#include "base/wholefile.h"
#include "base/zip.h"
#include "folders.h"
#include "fulldisk.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

TEST(WholeFile, ADiskWithoutRoomLeavesTheOlderFileAndIsAFailure)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("remessa.rem");
    const std::pair<const char *, std::function<void()>> writers[] = {
        {"less than is kept in memory", [&] { Paths::writeWhole(path, QByteArray(6000, 'x')); }},
        {"more than that", [&] { Paths::writeWhole(path, QByteArray(60000, 'x')); }},
        {"line by line",
         [&] {
             WholeFile file(path);
             ASSERT_TRUE(file.open(QIODevice::WriteOnly));
             for (int line = 0; line < 2000; ++line) file.write("0123456789\r\n");
             if (!file.commit()) throw std::runtime_error(file.errorString().toStdString());
         }},
        {"an archive",
         [&] {
             Zip zip(path);
             zip.add("a", "b");
             zip.finish();
         }},
    };
    for (const auto &[what, write] : writers) {
        SCOPED_TRACE(what);
        Paths::writeWhole(path, "o de ontem");
        {
            const FullDisk full(40);
            EXPECT_THAT(write,
                        testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("não há espaço no disco")));
        }
        EXPECT_EQ(contentOf(path), "o de ontem");
        EXPECT_NO_THROW(write());
        EXPECT_NE(contentOf(path), "o de ontem");
        EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 1);
    }
}
