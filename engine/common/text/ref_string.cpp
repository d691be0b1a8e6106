/*
 * Keeps text in counted blocks of UTF-16 units, which strings share until one of them is to
 * change. Copying a string only raises the count. Changes go through own(), which splits off a
 * private block and drops the cached 8-bit form, or they build a new string and swap it in.
 * Searches run on views of the units, and those that ignore case compare small letters. A string
 * without a block and one with an empty block are both empty, so the code asks for the length.
 */
#include "engine/common/text/ref_string.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <memory>

#include "engine/common/text/characters.h"
#include "engine/common/text/words.h"

namespace kx {

struct RefString::StringBlock {
    int references = 1;
    std::u16string units;
    std::unique_ptr<std::string> narrow;  // the 8-bit form, made when it is first asked for
};

namespace {

// What is left of `count` units from `from` on; a negative count means all.
int Clip(int from, int count, int length) {
    // Comparing with what is left, instead of adding `from` and `count`, keeps the default count
    // of 0x7FFFFFFF from overflowing: from 2 in 5 units it gives 3.
    int left = length - from;
    return count < 0 || count > left ? left : count;
}

// The start of a search, or -1 when there is nowhere to begin.
int StartIndex(int from, int length) {
    // In 5 units, -1 becomes 4, but -7 becomes -2, so callers test for less than 0. The length
    // itself is a valid start, where an empty needle still matches.
    if (from < 0) from += length;
    return from > length ? -1 : from;
}

bool IsWholeWord(std::u16string_view text, int position, int length) {
    size_t end = static_cast<size_t>(position) + length;
    return (position == 0 || EndsWord(text[position - 1])) && (end == text.size() || EndsWord(text[end]));
}

int Find(std::u16string_view text, std::u16string_view needle, int from, bool caseSensitive) {
    int start = StartIndex(from, static_cast<int>(text.size()));
    if (start < 0) return -1;
    if (caseSensitive) return static_cast<int>(text.find(needle, start));
    auto equal = [](char16_t a, char16_t b) { return ToLowerChar(a) == ToLowerChar(b); };
    auto found = std::search(text.begin() + start, text.end(), needle.begin(), needle.end(), equal);
    // std::search returns its start for an empty needle, which is also the end when the search
    // begins at the length. The second test tells this match from a failure.
    return found != text.end() || needle.empty() ? static_cast<int>(found - text.begin()) : -1;
}

int FindLast(std::u16string_view text, std::u16string_view needle, int from) {
    int start = StartIndex(from, static_cast<int>(text.size()));
    return start < 0 ? -1 : static_cast<int>(text.rfind(needle, start));
}

}  // namespace

// ---- Making and sharing

RefString::RefString(const RefString& other) noexcept : m_block(other.m_block) {
    if (m_block) ++m_block->references;
}

RefString::~RefString() {
    if (m_block && --m_block->references == 0) delete m_block;
}

RefString::RefString(const char* text, int length) {
    if (!text) return;
    // A given length is only an upper limit: a zero byte before it ends the text.
    std::string_view bytes(text, length < 0 ? std::strlen(text) : strnlen(text, length));
    if (!bytes.empty()) own().assign(bytes.begin(), bytes.end());
}

RefString::RefString(const char16_t* units, int count) {
    if (units && count > 0) own().assign(units, count);
}

RefString::RefString(char16_t unit) { own() = unit; }

RefString RefString::withCapacity(int units) {
    RefString text;
    if (units > 0) text.own().reserve(units);
    return text;
}

// The units, private and about to change.
std::u16string& RefString::own() {
    if (!m_block) {
        m_block = new StringBlock;
    } else if (m_block->references > 1) {
        auto* copy = new StringBlock{1, m_block->units, nullptr};
        --m_block->references;
        m_block = copy;
    }
    // Any change makes the 8-bit form stale, and pointers from toCString() end with it. The
    // returned units may be written only until the string is copied again, because the copy shares
    // them.
    m_block->narrow.reset();
    return m_block->units;
}

void RefString::setData(const char16_t* units, int count) {
    // Without units only the length changes: what fits is kept, and new units are zero.
    if (!units) return setLength(count);
    *this = RefString(units, count);
}

void RefString::setUtf16(const uint8_t* units, int count) {
    std::u16string text(std::max(count, 0), u'\0');
    for (char16_t& unit : text) {
        // Reading single bytes makes this independent of alignment and of the processor's byte
        // order: AC 20 becomes 0x20AC. The source must hold two bytes for each unit.
        unit = static_cast<char16_t>(units[0] | units[1] << 8);
        units += 2;
    }
    *this = RefString(text);
}

void RefString::fill(char16_t unit, int count) { own().assign(count < 0 ? length() : count, unit); }

void RefString::assignChar(char16_t unit) { own() = unit; }

void RefString::setNum(int32_t value, int radix) {
    // Enough for the longest case, radix 2, with 32 digits and a sign. A negative value gets a
    // minus in other radixes too, so -255 is "-ff" in radix 16.
    char digits[40];
    auto [end, error] = std::to_chars(std::begin(digits), std::end(digits), value, radix);
    *this = RefString(digits, static_cast<int>(end - digits));
}

RefString RefString::number(int32_t value, int radix) {
    RefString text;
    text.setNum(value, radix);
    return text;
}

void RefString::setNumDouble(double value, char conversion, int precision) {
    char lower = static_cast<char>(ToLowerCode(conversion));
    auto format = lower == 'f'   ? std::chars_format::fixed
                  : lower == 'e' ? std::chars_format::scientific
                                 : std::chars_format::general;
    // The largest double has 309 digits before the point. With a sign, the point and 99 decimals
    // that makes 410 characters, so the limit on the precision keeps the result within the buffer.
    char digits[512];
    auto [end, error] = std::to_chars(std::begin(digits), std::end(digits), value, format,
                                      precision < 0 ? 6 : std::min(precision, 99));
    *this = RefString(digits, static_cast<int>(end - digits));
    if (lower != conversion) *this = toUpper();
}

RefString RefString::numberDouble(double value, char conversion, int precision) {
    RefString text;
    text.setNumDouble(value, conversion, precision);
    return text;
}

// ---- Reading

int RefString::length() const { return m_block ? static_cast<int>(m_block->units.size()) : 0; }

const char16_t* RefString::units() const { return m_block ? m_block->units.c_str() : u""; }

char16_t RefString::at(int index) const { return index >= 0 && index < length() ? units()[index] : u'\0'; }

const char* RefString::toCString() const {
    if (isEmpty()) return "";
    auto& narrow = m_block->narrow;
    if (!narrow) {
        narrow = std::make_unique<std::string>();
        for (char16_t unit : view()) *narrow += static_cast<char>(unit > 0xFF ? 0 : unit);
    }
    return narrow->c_str();
}

void RefString::copyLatin1Units(char16_t* buffer, int count) const {
    if (count < 1) return;
    int copied = std::min(count, length());
    std::transform(units(), units() + copied, buffer,
                   [](char16_t unit) { return unit > 0xFF ? u'\0' : unit; });
    // Text that fills the buffer gets no terminator: 5 units are followed by a zero for a count of
    // 6, but not of 5.
    if (copied < count) buffer[copied] = 0;
}

// ---- Comparing

int RefString::compare(const RefString& other) const {
    // An empty string sorts last: against "a" it gives 1 - 0 = 1, and two empty ones give 0.
    if (isEmpty() || other.isEmpty()) return isEmpty() - other.isEmpty();
    return view().compare(other.view());
}

int RefString::compareNoCase(const RefString& other) const { return toLower().compare(other.toLower()); }

bool RefString::startsWith(const RefString& prefix) const { return view().starts_with(prefix.view()); }

// ---- Searching

int RefString::find(const RefString& needle, int from, bool caseSensitive) const {
    return Find(view(), needle.view(), from, caseSensitive);
}

int RefString::findLast(const RefString& needle, int from, bool caseSensitive) const {
    // Small letters take the same number of units, so an index found in the copies holds for this
    // string too. The second call respects the case, which ends the recursion.
    if (!caseSensitive) return toLower().findLast(needle.toLower(), from);
    return FindLast(view(), needle.view(), from);
}

int RefString::findChar(char16_t unit, int from, bool caseSensitive) const {
    return Find(view(), {&unit, 1}, from, caseSensitive);
}

int RefString::findLastChar(char16_t unit, int from, bool caseSensitive) const {
    if (!caseSensitive) return toLower().findLastChar(ToLowerChar(unit), from);
    return FindLast(view(), {&unit, 1}, from);
}

int RefString::findWord(const RefString& needle, int from, bool caseSensitive) const {
    int found = find(needle, from, caseSensitive);
    // Later matches are not tried: "cat" in "concat cat" is found at 3, within a word, and gives
    // -1.
    return found >= 0 && IsWholeWord(view(), found, needle.length()) ? found : -1;
}

int RefString::findLastWord(const RefString& needle, int from, bool caseSensitive) const {
    int found = findLast(needle, from, caseSensitive);
    return found >= 0 && IsWholeWord(view(), found, needle.length()) ? found : -1;
}

int RefString::countString(const RefString& needle, bool caseSensitive) const {
    if (isEmpty()) return 0;
    int count = 0;
    // Going on one unit after the start of each match counts overlapping ones, so "aaa" has "aa"
    // twice. An empty needle matches at each index up to the length.
    for (int at = find(needle, 0, caseSensitive); at >= 0; at = find(needle, at + 1, caseSensitive)) ++count;
    return count;
}

int RefString::countChar(char16_t unit, bool caseSensitive) const {
    return countString(RefString(unit), caseSensitive);
}

bool RefString::findLowestArgMarker(int& position, int& length) const {
    auto text = view();
    // One above '9', so that any digit is lower and the value tells at the end whether there was a
    // marker. Of equal ones the first wins: "%2 %1 %1" gives position 3.
    char16_t lowest = u'9' + 1;
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        if (text[i] != u'%' || !IsAsciiDigit(text[i + 1]) || text[i + 1] >= lowest) continue;
        lowest = text[i + 1];
        position = static_cast<int>(i);
        length = 2;
    }
    return lowest <= u'9';
}

// ---- Changing

void RefString::setLength(int units) { own().resize(std::max(units, 0)); }

void RefString::truncate(int units) {
    if (units < length()) setLength(units);
}

void RefString::ensureIndex(int index) {
    if (index >= length()) setLength(index + 1);
}

char16_t* RefString::data() { return own().data(); }

RefString& RefString::append(const RefString& other) {
    if (isEmpty()) return *this = other;
    if (!other.isEmpty()) own().append(other.view());
    return *this;
}

RefString& RefString::appendChar(char16_t unit) {
    own() += unit;
    return *this;
}

RefString& RefString::insert(int position, const char16_t* units, int count) {
    if (count > 0) insertString(position, RefString(units, count));
    return *this;
}

RefString& RefString::insertString(int position, const RefString& other) {
    if (other.isEmpty()) return *this;
    RefString inserted = other;  // it may be this very string
    // `inserted` holds a share, so own() copies the block if both are the same string, and the
    // inserted units stay as they were.
    std::u16string& text = own();
    size_t at = std::max(position, 0);
    if (at > text.size()) text.resize(at, u' ');
    text.insert(at, inserted.view());
    return *this;
}

RefString& RefString::remove(int position, int count) {
    if (position >= 0 && position < length()) own().erase(position, Clip(position, count, length()));
    return *this;
}

RefString& RefString::replaceUnits(int position, int count, const char16_t* units, int unitCount) {
    return replace(position, count, RefString(units, unitCount));
}

RefString& RefString::replace(int position, int count, const RefString& other) {
    // remove() would change `other` too if it is this string.
    RefString inserted = other;
    return remove(position, count).insertString(position, inserted);
}

RefString RefString::arg(const RefString& value, int width) const {
    RefString result = *this;
    int position, markerLength;
    if (result.findLowestArgMarker(position, markerLength)) {
        result.remove(position, markerLength);
    } else {
        result.appendChar(u' ');
        position = result.length();
    }
    RefString field = value;
    // In 64 bits, since the smallest int has no positive counterpart in 32.
    int64_t missing = std::abs(int64_t{width}) - value.length();
    if (missing > 0) {
        RefString spaces;
        spaces.fill(u' ', static_cast<int>(missing));
        // A positive width puts the spaces before the value, a negative one after it: for 5 and
        // -5, "42" gets three spaces on the left or on the right.
        field = width > 0 ? spaces + value : value + spaces;
    }
    return result.insertString(position, field);
}

RefString RefString::argNumber(int32_t number, int width, int radix) const {
    return arg(RefString::number(number, radix), width);
}

// ---- Parts and copies

RefString RefString::mid(int from, int count) const {
    if (from < 0 || from >= length()) return {};
    int taken = Clip(from, count, length());
    // Only a start of 0 can take the whole length, and then the block is shared instead of copied.
    return taken == length() ? *this : RefString(units() + from, taken);
}

RefString RefString::left(int count) const { return mid(0, count); }

RefString RefString::right(int count) const {
    int taken = Clip(0, count, length());
    return mid(length() - taken, taken);
}

RefString RefString::trimmed() const {
    auto text = view();
    auto isText = [](char16_t unit) { return !IsSpaceUnit(unit); };
    auto first = std::find_if(text.begin(), text.end(), isText);
    // The search from the back stops at `first`, so a text of spaces alone gives a count of 0. In
    // " ab " the two are 1 and 3.
    auto last = std::find_if(text.rbegin(), std::make_reverse_iterator(first), isText).base();
    return mid(static_cast<int>(first - text.begin()), static_cast<int>(last - first));
}

RefString RefString::toUpper() const {
    RefString result = *this;
    if (!isEmpty()) std::transform(units(), units() + length(), result.data(), ToUpperChar);
    return result;
}

RefString RefString::toLower() const {
    RefString result = *this;
    if (!isEmpty()) std::transform(units(), units() + length(), result.data(), ToLowerChar);
    return result;
}

RefString operator+(const RefString& a, const RefString& b) { return RefString(a).append(b); }

}  // namespace kx
