/*
 * Rebuilds a damaged TrueType file from the tables that outlines need. ReadTables collects them as
 * views into the original bytes, so these must stay alive until EmbeddedFontFile has copied them
 * into a new file. Missing metrics are replaced by a minimal pair; without "head" or "glyf" the
 * result is empty.
 */
#include "engine/pdf4/fonts/truetype_repair.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>

namespace kx::pdf {

namespace {

// OpenType, "Organization of an OpenType Font"
constexpr size_t kHeaderSize = 12, kRecordSize = 16;
constexpr uint32_t kVersion1 = 0x00010000;

using Tables = std::map<std::string, std::span<const uint8_t>>;

uint32_t BigEndian(std::span<const uint8_t> bytes) {
    uint32_t value = 0;
    for (const uint8_t byte : bytes) value = value << 8 | byte;
    return value;
}

void Append(std::vector<uint8_t>& file, size_t value, int bytes) {
    while (bytes-- > 0) file.push_back(static_cast<uint8_t>(value >> 8 * bytes));
}

// Reads only the tables that are needed for outlines; any other could only make the font engine reject the
// font.
Tables ReadTables(std::span<const uint8_t> font) {
    constexpr std::string_view kNeeded[] = {"cvt ", "fpgm", "glyf", "head", "hhea",
                                            "hmtx", "loca", "maxp", "prep"};
    Tables tables;
    if (font.size() < kHeaderSize) return tables;
    // The stated count is capped by the records that fit: a file of 60 bytes has room for (60 -
    // 12) / 16 = 3.
    const size_t count =
        std::min<size_t>(BigEndian(font.subspan(4, 2)), (font.size() - kHeaderSize) / kRecordSize);
    for (size_t i = 0; i < count; ++i) {
        const auto record = font.subspan(kHeaderSize + i * kRecordSize, kRecordSize);
        const std::string tag(record.begin(), record.begin() + 4);
        const size_t offset = BigEndian(record.subspan(8, 4)), length = BigEndian(record.subspan(12, 4));
        // A table that runs past the end is cut: at offset 900 with length 200, a file of 1000
        // bytes yields 100. If a tag occurs twice, the first usable one stays.
        if (std::ranges::count(kNeeded, tag) != 0 && offset < font.size() && length != 0)
            tables.emplace(tag, font.subspan(offset, std::min(length, font.size() - offset)));
    }
    return tables;
}

}  // namespace

std::vector<uint8_t> EmbeddedFontFile(std::span<const uint8_t> font) {
    // Static, because the map holds only views of these two arrays.
    static constexpr uint8_t kOneMetric[4] = {};
    static constexpr auto kMetricsHeader = [] {
        std::array<uint8_t, 36> hhea{0, 1};  // version 1.0
        hhea.back() = 1;                     // numberOfHMetrics
        return hhea;
    }();

    Tables tables = ReadTables(font);
    if (!tables.contains("head") || !tables.contains("glyf")) return {};
    // Replaced together, since the header states how many metrics the other table has.
    if (!tables.contains("hhea") || !tables.contains("hmtx")) {
        tables["hhea"] = kMetricsHeader;
        tables["hmtx"] = kOneMetric;
    }

    const auto padded = [](size_t size) { return (size + 3) / 4 * 4; };
    std::vector<uint8_t> file;
    Append(file, kVersion1, 4);
    Append(file, tables.size(), 2);
    // Fills the search fields of the header with zeros.
    file.resize(kHeaderSize);
    size_t offset = kHeaderSize + tables.size() * kRecordSize;
    // The map is sorted by tag, as the table directory has to be. The second loop runs in the same
    // order, which is what makes these offsets right.
    for (const auto& [tag, data] : tables) {
        for (const char letter : tag) file.push_back(letter);
        Append(file, 0, 4);  // the checksum, which font engines ignore
        Append(file, offset, 4);
        Append(file, data.size(), 4);
        offset += padded(data.size());
    }
    for (const auto& [tag, data] : tables) {
        file.insert(file.end(), data.begin(), data.end());
        // The header and the records take a multiple of four bytes, so padding the whole file
        // matches the padding of each table in `offset`.
        file.resize(padded(file.size()));
    }
    return file;
}

}  // namespace kx::pdf
