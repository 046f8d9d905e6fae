#include "base/validator.h"

#include "base/municipalities.h"
#include "base/rotinas.h"

#include <algorithm>
#include <string_view>

namespace {

// The number without its points, bars and hyphens.
QString bare(const QString &number)
{
    QString text = number.toUpper();
    text.removeIf([](QChar c) { return c == u'.' || c == u'/' || c == u'-'; });
    return text.trimmed();
}

bool isDigits(QStringView text)
{
    return !text.isEmpty() && std::all_of(text.begin(), text.end(), [](QChar c) { return c >= u'0' && c <= u'9'; });
}

bool isRepeated(QStringView text) { return text.count(text[0]) == text.size(); }

int valueOf(QChar digit) { return digit.unicode() - u'0'; }

// ---- States -------------------------------------------------------------------------------------------------------

struct State
{
    const char16_t *uf;
    int code;
};
constexpr State allStates[] = {{u"AC", 12}, {u"AL", 27}, {u"AP", 16}, {u"AM", 13}, {u"BA", 29}, {u"CE", 23},
                               {u"DF", 53}, {u"ES", 32}, {u"GO", 52}, {u"MA", 21}, {u"MT", 51}, {u"MS", 50},
                               {u"MG", 31}, {u"PA", 15}, {u"PB", 25}, {u"PR", 41}, {u"PE", 26}, {u"PI", 22},
                               {u"RJ", 33}, {u"RN", 24}, {u"RS", 43}, {u"RO", 11}, {u"RR", 14}, {u"SC", 42},
                               {u"SP", 35}, {u"SE", 28}, {u"TO", 17}};

// The first five digits of the postal codes of a state.
constexpr struct
{
    const char16_t *uf;
    int from, to;
} postalRanges[] = {{u"SP", 1000, 19999},  {u"RJ", 20000, 28999}, {u"ES", 29000, 29999}, {u"MG", 30000, 39999},
                    {u"BA", 40000, 48999}, {u"SE", 49000, 49999}, {u"PE", 50000, 56999}, {u"AL", 57000, 57999},
                    {u"PB", 58000, 58999}, {u"RN", 59000, 59999}, {u"CE", 60000, 63999}, {u"PI", 64000, 64999},
                    {u"MA", 65000, 65999}, {u"PA", 66000, 68899}, {u"AP", 68900, 68999}, {u"AM", 69000, 69299},
                    {u"RR", 69300, 69399}, {u"AM", 69400, 69899}, {u"AC", 69900, 69999}, {u"DF", 70000, 72799},
                    {u"GO", 72800, 72999}, {u"DF", 73000, 73699}, {u"GO", 73700, 76799}, {u"RO", 76800, 76999},
                    {u"TO", 77000, 77999}, {u"MT", 78000, 78899}, {u"RO", 78900, 78999}, {u"MS", 79000, 79999},
                    {u"PR", 80000, 87999}, {u"SC", 88000, 89999}, {u"RS", 90000, 99999}};

// ---- State registrations ------------------------------------------------------------------------------------------

// A check digit has a weight for each digit of the number: "A" weighs 10, "B" 11, "." nothing; "*" is the digit itself.
int sum(QStringView number, const char *weights)
{
    int total = 0;
    for (QChar digit : number) {
        const char w = *weights++;
        if (w != '.' && w != '*') total += valueOf(digit) * (w >= 'A' ? w - 'A' + 10 : w - '0');
    }
    return total;
}

using Rule = int (*)(QStringView number, const char *weights);

int eleven(QStringView number, const char *weights) { return Validator::elevenDigit(sum(number, weights)); }
int elevenLastDigit(QStringView number, const char *weights) { return (11 - sum(number, weights) % 11) % 10; }
int restOfEleven(QStringView number, const char *weights) { return sum(number, weights) % 11 % 10; }
int restOfNine(QStringView number, const char *weights) { return sum(number, weights) % 9; }

int amapa(QStringView number, const char *weights)
{
    const int body = number.left(8).toInt();
    const bool first = body <= 3017000, second = !first && body <= 3019022;
    const int digit = 11 - (sum(number, weights) + (first ? 5 : second ? 9 : 0)) % 11;
    return digit == 11 ? second : digit % 10;
}

int bahia(QStringView number, const char *weights)
{
    const QChar decides = number[number.size() - 8];
    if (decides == u'6' || decides == u'7' || decides == u'9') return eleven(number, weights);
    return (10 - sum(number, weights) % 10) % 10;
}

int goias(QStringView number, const char *weights)
{
    const int body = number.left(8).toInt();
    if (number == u"110944021") return 1; // given out with a wrong digit
    return sum(number, weights) % 11 == 1 ? body >= 10103105 && body <= 10119997 : eleven(number, weights);
}

int minas(QStringView number, const char *) { return Modulo10(number.left(11).toString().insert(3, u'0')).toInt(); }

struct CheckDigit
{
    const char *weights = nullptr;
    Rule rule = eleven;
};

constexpr struct
{
    const char16_t *ufs;
    CheckDigit first, second = {};
} registrations[] = {{u"AL AM CE ES MA MS MT PA PB PI RN SC SE TO", {"98765432*"}},
                     {u"AC DF", {"43298765432*."}, {"543298765432*"}},
                     {u"AP", {"98765432*", amapa}},
                     {u"BA", {"765432.*", bahia}, {"876543*2", bahia}},
                     {u"BA", {"8765432.*", bahia}, {"9876543*2", bahia}},
                     {u"GO", {"98765432*", goias}},
                     {u"MG", {"...........*.", minas}, {"32BA98765432*"}},
                     {u"MT", {"3298765432*"}},
                     {u"PE", {"8765432*."}, {"98765432*"}},
                     {u"PE", {"5432198765432*", elevenLastDigit}},
                     {u"PR", {"32765432*."}, {"432765432*"}},
                     {u"RJ", {"2765432*"}},
                     {u"RN", {"A98765432*"}},
                     {u"RO", {"6543298765432*", elevenLastDigit}},
                     {u"RO", {"...65432*", elevenLastDigit}},
                     {u"RR", {"12345678*", restOfNine}},
                     {u"RS", {"298765432*"}},
                     {u"SP", {"1345678A*...", restOfEleven}, {"32A98765432*", restOfEleven}},
                     {u"grower", {"1345678A*...", restOfEleven}}, // in São Paulo, after a "P"
                     {u"TO", {"98..765432*"}}};

bool holds(const CheckDigit &check, QStringView number)
{
    if (!check.weights) return true;
    const std::string_view weights = check.weights;
    return number.size() == qsizetype(weights.size())
           && valueOf(number[weights.find('*')]) == check.rule(number, check.weights);
}

// ---- Bar codes ----------------------------------------------------------------------------------------------------

// The prefixes given to the numbering bodies of the countries, to press and books; not those for use within a shop, for
// coupons and for refunds.
constexpr struct
{
    int from, to;
} gtinPrefixes[] = {{0, 19},    {30, 39},   {60, 139},  {300, 380}, {383, 383}, {385, 385}, {387, 387}, {389, 390},
                    {400, 440}, {450, 471}, {474, 489}, {490, 509}, {520, 521}, {528, 531}, {535, 535}, {539, 549},
                    {560, 560}, {569, 579}, {590, 590}, {594, 594}, {599, 601}, {603, 604}, {608, 609}, {611, 611},
                    {613, 613}, {615, 631}, {640, 649}, {690, 709}, {729, 746}, {750, 750}, {754, 755}, {759, 771},
                    {773, 773}, {775, 775}, {777, 780}, {784, 784}, {786, 786}, {789, 790}, {800, 850}, {858, 860},
                    {865, 865}, {867, 881}, {883, 885}, {888, 888}, {890, 890}, {893, 894}, {896, 896}, {899, 919},
                    {930, 952}, {955, 955}, {958, 958}, {960, 969}, {977, 979}};

} // namespace

bool Validator::cpf(const QString &number)
{
    const QString digits = bare(number);
    return digits.size() == 11 && isDigits(digits) && !isRepeated(digits) && endsInCheckDigits(digits, 11);
}

bool Validator::cnpj(const QString &number)
{
    const QString digits = bare(number);
    return digits.size() == 14 && isDigits(digits) && digits != u"00000000000000" && endsInCheckDigits(digits, 9);
}

bool Validator::cpfOrCnpj(const QString &number) { return SoNumeros(number).size() > 11 ? cnpj(number) : cpf(number); }

bool Validator::stateRegistration(const QString &number, QStringView uf)
{
    QString digits = bare(number);
    if (digits == u"ISENTO") return true;
    if (stateCode(uf) == 0) return false;
    // In a document there is no room for the letter. Nobody else's begins with a zero there.
    if (uf == u"SP" && (digits.startsWith(u'P') || digits.startsWith(u'0'))) {
        uf = u"grower";
        if (digits.startsWith(u'P')) digits.remove(0, 1);
    }
    if (!isDigits(digits) || digits.count(u'0') == digits.size()) return false;
    return std::any_of(std::begin(registrations), std::end(registrations), [&](const auto &r) {
        return QStringView(r.ufs).contains(uf) && holds(r.first, digits) && holds(r.second, digits);
    });
}

bool Validator::postalCode(const QString &number, QStringView uf)
{
    const QString digits = bare(number);
    if (digits.size() != 8 || !isDigits(digits)) return false;
    const int area = digits.left(5).toInt();
    return std::any_of(std::begin(postalRanges), std::end(postalRanges),
                       [&](const auto &r) { return uf == r.uf && area >= r.from && area <= r.to; });
}

bool Validator::gtin(const QString &number)
{
    const QString digits = bare(number);
    const auto size = digits.size();
    if (!isDigits(digits) || (size != 8 && (size < 12 || size > 14))) return false;
    int total = 0;
    for (qsizetype i = 0; i < size; ++i) total += valueOf(digits[size - 1 - i]) * (i % 2 ? 3 : 1);
    return total % 10 == 0;
}

bool Validator::gtinPrefix(const QString &number)
{
    const QString digits = bare(number);
    if (!gtin(digits)) return false;
    const int prefix = (digits.size() == 8 ? digits : digits.rightJustified(14, u'0').mid(1)).left(3).toInt();
    return std::any_of(std::begin(gtinPrefixes), std::end(gtinPrefixes),
                       [&](const auto &r) { return prefix >= r.from && prefix <= r.to; });
}

bool Validator::municipality(int code)
{
    if (code == Municipality::abroad) return true;
    for (int odd : {2201919, 2202251, 2201988, 2611533, 3117836, 3152131, 4305871, 5203939, 5203962})
        if (code / 10 == odd / 10) return code == odd; // given out with wrong check digits
    const QString digits = QString::number(code);
    return digits.size() == 7 && !stateUf(code / 100000).isEmpty() && code / 10 % 10000 != 0
           && Modulo10(digits.left(6)) == digits.right(1);
}

int Validator::stateCode(QStringView uf)
{
    for (const State &state : allStates)
        if (uf == state.uf) return state.code;
    return 0;
}

QString Validator::stateUf(int code)
{
    for (const State &state : allStates)
        if (code == state.code) return QString::fromUtf16(state.uf);
    return {};
}

int Validator::weightedSum(QStringView digits, int highest)
{
    int total = 0, weight = 2;
    for (qsizetype i = digits.size() - 1; i >= 0; --i) {
        total += valueOf(digits[i]) * weight;
        weight = weight == highest ? 2 : weight + 1;
    }
    return total;
}

int Validator::elevenDigit(int sum)
{
    const int digit = 11 - sum % 11;
    return digit > 9 ? 0 : digit;
}

bool Validator::endsInCheckDigits(QStringView digits, int highest, int count)
{
    for (qsizetype at = digits.size() - count; at < digits.size(); ++at)
        if (valueOf(digits[at]) != elevenDigit(weightedSum(digits.left(at), highest))) return false;
    return true;
}
