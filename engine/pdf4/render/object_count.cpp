/*
 * Judges the object numbers of a file from its raw text, without the core. The check follows the
 * chain of cross-reference tables from the newest to the oldest and compares their numbers with a
 * limit that depends on the file size. If the chain is sound, that settles it; otherwise the whole
 * file is read in blocks to look at the numbers of the objects themselves.
 */
#include "engine/pdf4/render/object_count.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "engine/common/stream/stream.h"
#include "engine/pdf4/render/file_repair.h"

namespace kx::pdf {

namespace {

constexpr size_t kDictionaryLength = 4096;  // the length that is checked

// Removes a keyword or a number, and the white space before it, from the start of the text.
bool Take(std::string_view& text, std::string_view keyword) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
    if (!text.starts_with(keyword)) return false;
    text.remove_prefix(keyword.size());
    return true;
}

std::optional<uint64_t> TakeNumber(std::string_view& text) {
    // An empty keyword matches anywhere, so this just skips the white space.
    Take(text, "");
    uint64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(end - text.data());
    return error == std::errc() ? std::optional(number) : std::nullopt;
}

std::string_view After(std::string_view text, std::string_view key) {
    // The last occurrence counts: a file that was updated may contain several "startxref", and the
    // newest is nearest to the end.
    const size_t at = text.rfind(key);
    return at == text.npos ? std::string_view() : text.substr(at + key.size());
}

std::optional<uint64_t> NumberAfter(std::string_view text, std::string_view key) {
    std::string_view value = After(text, key);
    return TakeNumber(value);
}

std::string Read(CStream& file, uint64_t offset, size_t count) {
    if (offset >= file.getSize()) return {};
    std::string text(count, 0);
    file.seek(offset);
    // Near the end of the file the text gets shorter than was asked for, so callers go by its
    // size.
    text.resize(file.read(text.data(), count));
    return text;
}

class CountCheck {
public:
    // Every object has at least one byte, but some numbers may be unused.
    explicit CountCheck(CStream& file) : m_file(file), m_most(file.getSize() + 1'000'000) {}

    ObjectCount run();

private:
    enum class Table : uint8_t { sound, absurd, missing };

    std::string read(uint64_t offset, size_t count) { return Read(m_file, offset, count); }
    Table checkTables();
    bool skipSubsections(uint64_t& offset);
    bool isAbsurdTrailer(std::string_view dictionary) const;
    bool hasAbsurdObject();

    CStream& m_file;
    // The highest number that is accepted: 1,050,000 for a file of 50,000 bytes.
    uint64_t m_most;
};

// ISO 32000-1 7.5.4. Returns false if an object number is absurd.
bool CountCheck::skipSubsections(uint64_t& offset) {
    // Moves the offset from behind "xref" to the trailer. For "0 6" and a line feed, it advances
    // by 4 bytes for the header and 6 * 20 for the entries, 124 in total.
    constexpr size_t kHeaderLength = 64, kEntryLength = 20;
    for (;;) {
        const std::string header = read(offset, kHeaderLength);
        std::string_view rest = header;
        const std::optional<uint64_t> first = TakeNumber(rest), count = TakeNumber(rest);
        // The word "trailer" is no number and ends the loop, as does the end of the file, where
        // the header is empty.
        if (!first || !count) return true;
        // Checked before the multiplication below, which therefore stays far from overflowing.
        if (*first > m_most || *count > m_most) return false;
        Take(rest, "");
        offset += header.size() - rest.size() + *count * kEntryLength;
    }
}

// ISO 32000-1 7.5.5, 7.5.8.2
bool CountCheck::isAbsurdTrailer(std::string_view dictionary) const {
    std::string_view index = After(dictionary, "/Index");
    for (Take(index, "["); const std::optional<uint64_t> number = TakeNumber(index);)
        if (*number > m_most) return true;
    // Without a size this is false, because an empty optional compares less than any number.
    return NumberAfter(dictionary, "/Size") > m_most;
}

CountCheck::Table CountCheck::checkTables() {
    constexpr int kMostUpdates = 1000;  // their links may be circular

    std::optional<uint64_t> offset = TableOffset(m_file);
    if (!offset) return Table::missing;
    for (int update = 0; offset && update < kMostUpdates; ++update) {
        std::string text = read(*offset, kDictionaryLength);
        std::string_view rest = text;
        // A cross-reference stream has no such keyword, but begins as an ordinary object.
        const bool isStream = !Take(rest, "xref");
        if (!isStream) {
            if (!skipSubsections(*offset += text.size() - rest.size())) return Table::absurd;
            // Read again from the trailer, because the entries before it may be longer than the
            // first piece of text.
            text = read(*offset, kDictionaryLength);
        }
        // Cuts off what follows the dictionary, so that keys in later data are not taken for its
        // own.
        text.resize(std::min(text.find(isStream ? "stream" : "startxref"), text.size()));
        if (text.find(isStream ? "/XRef" : "trailer") == text.npos) return Table::missing;
        if (isAbsurdTrailer(text)) return Table::absurd;
        // The oldest table has no link to a previous one, which ends the loop.
        offset = NumberAfter(text, "/Prev");
    }
    return Table::sound;
}

bool CountCheck::hasAbsurdObject() {
    // Blocks of 65,536 bytes are read with 64 more, so that a short text across a boundary is
    // whole in one of them.
    constexpr size_t kStep = 1 << 16, kOverlap = 64;
    for (size_t offset = 0; offset < m_file.getSize(); offset += kStep)
        if (uint64_t(HighestObjectNumber(read(offset, kStep + kOverlap))) > m_most) return true;
    return false;
}

ObjectCount CountCheck::run() {
    const Table table = checkTables();
    if (table == Table::sound) return ObjectCount::plausible;
    // Comes before the result for the table: leaving out the table does not help if the objects
    // have absurd numbers, too.
    if (hasAbsurdObject()) return ObjectCount::absurdInObjects;
    return table == Table::absurd ? ObjectCount::absurdInTable : ObjectCount::plausible;
}

}  // namespace

ObjectCount CheckObjectCount(CStream& file) { return CountCheck(file).run(); }

std::optional<uint64_t> TableOffset(CStream& file) {
    constexpr size_t kTailLength = 1024;
    const size_t tail = file.getSize() - std::min(file.getSize(), kTailLength);
    return NumberAfter(Read(file, tail, kTailLength), "startxref");
}

}  // namespace kx::pdf
