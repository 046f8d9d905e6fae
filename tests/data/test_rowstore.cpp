#include "../base/fulldisk.h"

#include "data/rowstore.h"

#include <gmock/gmock.h>

#include <random>

// Many times what stays in memory, changed all over, against a plain list.
TEST(RowStore, KeepsRowsOnFileAsTheyWere)
{
    RowStore store;
    store.clear(3);
    std::vector<RowStore::Values> expected;
    std::mt19937 random(1);
    const auto row = [&](int number) -> RowStore::Values {
        return {number, QString(int(random() % 400), QChar(u'a' + number % 26)),
                number % 3 ? QVariant(number / 8.0) : QVariant()};
    };
    const auto encoded = [](const RowStore::Values &values) {
        QByteArray bytes;
        for (const QVariant &value : values) RowCodec::put(bytes, value);
        return bytes;
    };
    for (int i = 0; i < 60000; ++i) {
        expected.push_back(row(i));
        store.append(encoded(expected.back()));
    }
    for (int i = 0; i < 3000; ++i) {
        const int at = int(random() % expected.size());
        switch (random() % 3) {
        case 0:
            expected[size_t(at)] = row(i);
            store.replace(at, expected[size_t(at)]);
            break;
        case 1:
            expected.insert(expected.begin() + at, row(i));
            store.insert(at, expected[size_t(at)]);
            break;
        default: expected.erase(expected.begin() + at); store.remove(at);
        }
    }
    ASSERT_EQ(store.size(), int(expected.size()));
    int wrong = 0;
    for (int i = 0; i < store.size(); ++i) wrong += store.at(i) != expected[size_t(i)];
    for (int i = store.size() - 1; i >= 0; i -= 7) wrong += store.value(i, 1) != expected[size_t(i)][1];
    EXPECT_EQ(wrong, 0);
}

TEST(RowStore, HasAllRowsOnceAFullDiskHasRoomAgain)
{
    RowStore store;
    store.clear(1);
    const auto text = [](int row) { return QString::number(row).repeated(20); };
    std::optional<FullDisk> full(1'000'000);
    int refused = 0;
    for (int row = 0; row < 60000; ++row) {
        QByteArray bytes;
        RowCodec::put(bytes, text(row));
        try {
            store.append(bytes);
        } catch (const std::runtime_error &error) {
            EXPECT_THAT(error.what(), testing::HasSubstr("não há espaço no disco"));
            if (++refused == 3) full.reset();
        }
    }
    EXPECT_EQ(refused, 3);
    ASSERT_EQ(store.size(), 60000);
    for (int row = 0; row < store.size(); ++row) ASSERT_EQ(store.value(row, 0).toString(), text(row));
}
