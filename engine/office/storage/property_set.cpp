/*
 * Reads streams of property sets, edits them in place and writes new ones. FindSet goes from a
 * stream's header to the offset of the wanted set; there PropertySet maps ids to offsets, and find
 * gives a reader that stands at a value's type. The two editing functions change the caller's
 * bytes without moving any value. PropertySetBuilder collects values by id, and write puts the
 * finished sections behind a header and a table of their offsets.
 */
#include "engine/office/storage/property_set.h"

#include <algorithm>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/code_page.h"

namespace kx {

namespace {

constexpr uint16_t kByteOrder = 0xFFFE;
constexpr size_t kHeaderSize = 28, kFormatEntrySize = 20, kPropertyEntrySize = 8;
constexpr uint32_t kDictionary = 0, kCodePage = 1, kFirstNamed = 2;

// The bytes up to the next multiple of four. The unsigned negation wraps, which leaves the
// remainder right: 5 gives 3, and 8 gives 0.
size_t PaddingOf(size_t size) { return -size % sizeof(uint32_t); }

ByteReader PaddedPart(ByteReader& bytes, size_t size) {
    const ByteReader part = bytes.part(size);
    // The last part of a stream may lack its padding, so no more is skipped than there is.
    bytes.skip(std::min(PaddingOf(size), bytes.left()));
    return part;
}

}  // namespace

// ---- Reading

static std::optional<size_t> FindSet(ByteReader stream, const PropertyFormat& format) {
    constexpr size_t kCountAt = 24;
    constexpr uint32_t kMostSets = 2;
    if (stream.left() < kHeaderSize || stream.u16() != kByteOrder) return {};
    stream.seek(kCountAt);
    // The offset is read whether or not the id matches, so that the next turn begins at the next
    // entry.
    for (uint32_t count = std::min(stream.u32(), kMostSets); count > 0; --count) {
        const bool isWanted = std::ranges::equal(stream.bytes(format.size()), format);
        const size_t offset = stream.u32();
        if (isWanted) return offset;
    }
    return {};
}

std::optional<PropertySet> PropertySet::read(ByteReader stream, const PropertyFormat& format) {
    const std::optional<size_t> start = FindSet(stream, format);
    if (!start) return {};
    // The set reaches to the end of the stream, whatever size it states. The minimum keeps the
    // subtraction from wrapping when the offset lies beyond the stream.
    return PropertySet(stream.partAt(*start, stream.size() - std::min(*start, stream.size())));
}

void removeProperty(std::span<uint8_t> stream, const PropertyFormat& format, uint32_t id) {
    const std::optional<size_t> start = FindSet(ByteReader(stream), format);
    if (!start) return;
    ByteReader section = ByteReader(stream).partAt(*start, stream.size() - std::min(*start, stream.size()));
    section.skip(sizeof(uint32_t));
    const uint32_t count = section.u32();
    section.require(count, kPropertyEntrySize);
    const std::span<uint8_t> set = stream.subspan(*start), entries = set.subspan(section.position());
    std::optional<uint32_t> index;
    // The end of the set comes first, so the offset of entry i is at i + 1.
    std::vector<size_t> offsets{set.size()};
    for (uint32_t i = 0; i < count; ++i) {
        if (section.u32() == id) index = i;
        offsets.push_back(section.u32());
    }
    if (!index) return;
    // A value ends where the next higher offset begins, whatever the order of the entries. With
    // offsets 48, 80 and 64, taking out the first clears bytes 48 to 63. An offset beyond the set
    // clears nothing.
    const size_t from = std::min(offsets[*index + 1], set.size());
    size_t to = set.size();
    for (const size_t other : offsets)
        if (other > from) to = std::min(to, other);
    std::ranges::fill(set.subspan(from, to - from), uint8_t{0});
    // The entries behind the removed one move up by one place, and the last place is zeroed. The
    // ranges overlap, which a forward copy allows because its target begins before its source.
    const std::span<uint8_t> rest =
        entries.first(count * kPropertyEntrySize).subspan(*index * kPropertyEntrySize);
    const auto end = std::ranges::copy(rest.subspan(kPropertyEntrySize), rest.begin()).out;
    std::fill(end, rest.end(), uint8_t{0});
    ByteWriter less;
    // Only the count changes. The section's size before it stays, as the cleared bytes remain in
    // the set.
    std::ranges::copy(less.u32(count - 1).data(), set.begin() + sizeof(uint32_t));
}

void replaceTime(std::span<uint8_t> stream, const PropertyFormat& format, uint32_t id, uint64_t time) {
    const std::optional<PropertySet> set = PropertySet::read(ByteReader(stream), format);
    std::optional<ByteReader> value = set ? set->find(id) : std::nullopt;
    if (!value || value->u32() != VT_FILETIME) return;
    const std::span<const uint8_t> before = value->bytes(sizeof time);
    ByteWriter now;
    // The reader's bytes are those of the stream itself, so the distance between the addresses is
    // the place to write to. The low half of the time comes first.
    std::ranges::copy(now.u32(time).u32(time >> 32).data(), stream.begin() + (before.data() - stream.data()));
}

// The parameter moves through the entries, while m_section stays at the start of the section, from
// which the offsets count.
PropertySet::PropertySet(ByteReader section) : m_section(section) {
    section.skip(sizeof(uint32_t));
    const uint32_t count = section.u32();
    section.require(count, kPropertyEntrySize);
    for (uint32_t i = 0; i < count; ++i) {
        const uint32_t id = section.u32();
        m_offsets[id] = section.u32();
    }
    // This must follow the loop, since the code page is found through the offsets like any other
    // value.
    if (std::optional<ByteReader> value = find(kCodePage)) {
        value->skip(sizeof(uint32_t));
        m_codePage = value->u16();
    }
}

std::optional<ByteReader> PropertySet::find(uint32_t id) const {
    const auto found = m_offsets.find(id);
    if (found == m_offsets.end()) return {};
    ByteReader value = m_section;
    value.seek(found->second);
    return value;
}

std::optional<ByteReader> PropertySet::find(std::u16string_view name) const {
    const std::map<std::u16string, uint32_t> ids = names();
    const auto found = ids.find(std::u16string(name));
    return found == ids.end() ? std::nullopt : find(found->second);
}

// Unlike other values, the dictionary has no type in front and begins with its count. Lengths are
// in characters: a UTF-16 name of 3 takes 6 bytes and 2 of padding, while names in other code
// pages follow each other without padding. When a name comes twice, the first id stays.
std::map<std::u16string, uint32_t> PropertySet::names() const {
    std::map<std::u16string, uint32_t> names;
    std::optional<ByteReader> entries = find(kDictionary);
    const bool isWide = m_codePage == kCodePageUtf16LittleEndian;
    for (uint32_t count = entries ? entries->u32() : 0; count > 0; --count) {
        const uint32_t id = entries->u32();
        const size_t length = entries->u32();
        const std::u16string name = decode(isWide ? PaddedPart(*entries, 2 * length) : entries->part(length));
        names.emplace(name.substr(0, name.find(u'\0')), id);
    }
    return names;
}

// `text` includes its terminator.
std::u16string PropertySet::decode(ByteReader text) const {
    const std::span<const uint8_t> bytes = text.bytes(text.left());
    return MultiByteToWide(m_codePage, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::u16string PropertySet::readText(ByteReader& value, TextEnd end) const {
    const uint32_t type = value.u32();
    if (type != VT_LPSTR && type != VT_LPWSTR) throw DamagedData("a property that is no text");
    // A VT_LPSTR counts bytes and a VT_LPWSTR units of two bytes. Widening comes before the
    // multiplication, so that a 64-bit size_t holds even the largest count.
    const size_t size = size_t{value.u32()} * (type == VT_LPWSTR ? sizeof(char16_t) : 1);
    ByteReader bytes = PaddedPart(value, size);
    std::u16string text;
    if (type == VT_LPSTR) text = decode(bytes);
    while (type == VT_LPWSTR && !bytes.atEnd()) text += bytes.u16();
    // Without a terminator this is npos, and the whole text is returned.
    const size_t length = text.find(u'\0');
    if (length == text.npos && end == TextEnd::required)
        throw DamagedData("a property's text without its end");
    return text.substr(0, length);
}

// ---- Writing

PropertySetBuilder::PropertySetBuilder(const PropertyFormat& format) : m_format(format) {
    // Each set has its code page from the start, which is why isEmpty compares with one value and
    // not with zero.
    add(kCodePage, VT_I2).u16(kCodePageUtf8);
}

// Call it once for an id: a second call would append to the same value.
ByteWriter& PropertySetBuilder::add(uint32_t id, PropertyType type) { return m_values[id].u32(type); }

void PropertySetBuilder::addText(uint32_t id, std::string_view text) {
    add(id, VT_LPSTR).u32(text.size() + 1).bytes(AsBytes(text)).u8(0);
}

// The first name gets id 2, the second 3. The caller adds the value under the returned id, and
// section gives the names the same numbers again by their order.
uint32_t PropertySetBuilder::addName(std::string_view name) {
    m_names.emplace_back(name);
    return kFirstNamed + static_cast<uint32_t>(m_names.size()) - 1;
}

ByteWriter PropertySetBuilder::section() const {
    // The dictionary goes into a copy, so this stays const and gives the same bytes each time.
    std::map<uint32_t, ByteWriter> values = m_values;
    if (!m_names.empty()) {
        ByteWriter& dictionary = values[kDictionary].u32(m_names.size());
        for (uint32_t id = kFirstNamed; const std::string& name : m_names)
            dictionary.u32(id++).u32(name.size() + 1).bytes(AsBytes(name)).u8(0);
    }
    ByteWriter places, content;
    // Offsets count from the section's size field. With two values the first lies at 8 + 2 * 8 =
    // 24; if that is the code page, its 6 bytes are padded to 8 and the second lies at 32.
    const size_t start = 2 * sizeof(uint32_t) + values.size() * kPropertyEntrySize;
    for (const auto& [id, value] : values) {
        places.u32(id).u32(start + content.size());
        content.bytes(value.data()).zeros(PaddingOf(value.size()));
    }
    ByteWriter section;
    section.u32(start + content.size()).u32(values.size());
    return section.bytes(places.data()).bytes(content.data());
}

void PropertySetBuilder::write(const std::vector<PropertySetBuilder>& sets, ByteWriter& out) {
    constexpr uint16_t kVersion = 0;
    constexpr uint32_t kWindows = 0x20006;
    out.u16(kByteOrder).u16(kVersion).u32(kWindows).zeros(sizeof(PropertyFormat)).u32(sets.size());
    // Sections follow the table of formats: for two sets the first lies at 28 + 2 * 20 = 68, and
    // the second behind it by the first one's length.
    size_t offset = kHeaderSize + sets.size() * kFormatEntrySize;
    ByteWriter sections;
    for (const PropertySetBuilder& set : sets) {
        out.bytes(set.m_format).u32(offset + sections.size());
        sections.bytes(set.section().data());
    }
    out.bytes(sections.data());
}

}  // namespace kx
