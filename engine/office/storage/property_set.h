// A property set ([MS-OLEPS]): numbered values that a compound file keeps beside its document, some of which
// have names that users gave them. A stream holds one or two sets, which its format ids tell apart.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"

namespace kx {

// The types of values that are read or written.
enum PropertyType : uint32_t {
    VT_I2 = 2,
    VT_I4 = 3,
    VT_R8 = 5,
    VT_BOOL = 11,
    VT_LPSTR = 30,
    VT_LPWSTR = 31,
    VT_FILETIME = 64,
    VT_BLOB = 65,
};

using PropertyFormat = std::array<uint8_t, 16>;
constexpr PropertyFormat FMTID_SummaryInformation{0xE0, 0x85, 0x9F, 0xF2, 0xF9, 0x4F, 0x68, 0x10,
                                                  0xAB, 0x91, 0x08, 0x00, 0x2B, 0x27, 0xB3, 0xD9};
constexpr PropertyFormat FMTID_DocSummaryInformation{0x02, 0xD5, 0xCD, 0xD5, 0x9C, 0x2E, 0x1B, 0x10,
                                                     0x93, 0x97, 0x08, 0x00, 0x2B, 0x2C, 0xF9, 0xAE};
constexpr PropertyFormat FMTID_UserDefinedProperties{0x05, 0xD5, 0xCD, 0xD5, 0x9C, 0x2E, 0x1B, 0x10,
                                                     0x93, 0x97, 0x08, 0x00, 0x2B, 0x2C, 0xF9, 0xAE};

// It refers to the bytes that it was read from. Whatever is damaged throws DamagedData.
class PropertySet {
public:
    // Nothing for a stream without this set.
    static std::optional<PropertySet> read(ByteReader stream, const PropertyFormat& format);

    // A value, from its type on. Nothing for one that the set lacks.
    std::optional<ByteReader> find(uint32_t id) const;
    std::optional<ByteReader> find(std::u16string_view name) const;
    // The ids by their names.
    std::map<std::u16string, uint32_t> names() const;

    // Some programs leave out the terminator of a text.
    enum class TextEnd : uint8_t { optional, required };
    // Reads a VT_LPSTR or VT_LPWSTR, including its type. Moves on to the next multiple of four.
    std::u16string readText(ByteReader& value, TextEnd end = TextEnd::optional) const;

private:
    explicit PropertySet(ByteReader section);
    std::u16string decode(ByteReader text) const;

    ByteReader m_section;
    std::map<uint32_t, uint32_t> m_offsets;
    int m_codePage = 0;
};

// Takes a value out of a set, and its bytes out of the stream. Everything else stays at its place.
void removeProperty(std::span<uint8_t> stream, const PropertyFormat& format, uint32_t id);
// Gives a VT_FILETIME another value. A set without it stays as it is.
void replaceTime(std::span<uint8_t> stream, const PropertyFormat& format, uint32_t id, uint64_t time);

// One set; its texts are UTF-8.
class PropertySetBuilder {
public:
    explicit PropertySetBuilder(const PropertyFormat& format);

    // The caller must write the value, without its type, to the result.
    ByteWriter& add(uint32_t id, PropertyType type);
    void addText(uint32_t id, std::string_view text);
    // With the next free id.
    uint32_t addName(std::string_view name);
    bool isEmpty() const { return m_values.size() == 1; }

    static void write(const std::vector<PropertySetBuilder>& sets, ByteWriter& out);

private:
    ByteWriter section() const;

    PropertyFormat m_format;
    std::map<uint32_t, ByteWriter> m_values;
    std::vector<std::string> m_names;
};

}  // namespace kx
