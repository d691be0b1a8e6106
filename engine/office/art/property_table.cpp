/*
 * Keeps the properties of a shape in a map sorted by id, reads them from records and writes them
 * back. A record has entries of 6 bytes, then the data of the complex ones in the same order.
 * Reading adds to what the table has, so the order in which several records are read decides which
 * value wins. The value of a complex entry must equal the size of its data, because a reader
 * splits the data by these sizes.
 */
#include "engine/office/art/property_table.h"

#include <algorithm>

#include "engine/image/bitmap/pixel_color.h"

namespace kx::art {

namespace {

constexpr size_t kEntrySize = 6;
// The word 0xC145, for example, is id 0x145 with both flags set.
constexpr uint16_t kIdBits = 0x3FFF, kBlipIdBit = 0x4000, kComplexBit = 0x8000;
constexpr size_t kArrayHeaderSize = 6;
// An element size that means 4 bytes: the lower halves of a pair of 32-bit numbers.
constexpr uint16_t kTruncatedElements = 0xFFF0;
constexpr int kUseBitShift = 16;

bool IsArray(Property id) {
    using enum Property;
    return id == pVertices || id == pSegmentInfo || id == pConnectionSites || id == pConnectionSitesDir ||
           id == pAdjustHandles || id == pGuides || id == pInscribe || id == fillShadeColors ||
           id == lineDashStyle || id == pWrapPolygonVertices || id == tableRowProperties;
}

// The reader is a copy, so the caller's position does not move. The count is the stated one, not
// yet checked against the bytes that follow.
PropertyArray ReadArrayHeader(ByteReader bytes) {
    if (bytes.left() < kArrayHeaderSize) return {};
    const uint16_t count = bytes.u16();
    bytes.skip(sizeof(uint16_t));  // nElemsAlloc
    const uint16_t size = bytes.u16();
    return {count, size == kTruncatedElements ? size_t{4} : size, bytes};
}

// Some writers do not include the header of an array in its size.
size_t ComplexSize(Property id, uint32_t value, const ByteReader& rest) {
    // With a size of 0, the bytes ahead belong to the next property and must not be taken for a
    // header.
    if (!IsArray(id) || value == 0) return value;
    const PropertyArray array = ReadArrayHeader(rest);
    // Four elements of 8 bytes with the value 32 lack the header, so the result is 38. A value of
    // 38 does not match 32 and stays.
    return array.count * array.elementSize == value ? value + kArrayHeaderSize : value;
}

}  // namespace

// ---- Records

void CShapePropTable::read(Record record) {
    ByteReader& rest = record.body;
    // A count too large for the record is cut to the whole entries that fit. `rest` goes on with
    // the data of the complex ones.
    ByteReader entries = rest.part(std::min<size_t>(record.instance, rest.left() / kEntrySize) * kEntrySize);
    while (!entries.atEnd()) {
        const uint16_t word = entries.u16();
        const auto id = static_cast<Property>(word & kIdBits);
        CShapeProp entry{entries.u32(), (word & kBlipIdBit) != 0, (word & kComplexBit) != 0};
        if (entry.isComplex) {
            const auto data = rest.bytes(std::min(ComplexSize(id, entry.value, rest), rest.left()));
            entry.data.assign(data.begin(), data.end());
            // The data may have been cut short or include an uncounted header, so the real size
            // replaces the stated one.
            entry.value = static_cast<uint32_t>(data.size());
        }
        const bool isBooleanSet = IsBooleanSet(id) && !entry.isComplex;
        if (const auto earlier = get(id); earlier && isBooleanSet) {
            const uint32_t given = entry.value >> kUseBitShift;
            // Flags that the later entry does not give keep their earlier state: 0x00080008
            // followed by 0x00100010 becomes 0x00180018.
            entry.value |= *earlier & ~given;
        }
        m_entries[id] = std::move(entry);
    }
}

void CShapePropTable::serialize(CStream& out, RecordType type) const {
    constexpr uint8_t kVersion = 3;
    WriteRecord(out, type, kVersion, static_cast<uint16_t>(m_entries.size()), [&] {
        for (const auto& [id, entry] : m_entries) {
            const int flags = (entry.isBlipId ? kBlipIdBit : 0) | (entry.isComplex ? kComplexBit : 0);
            out << static_cast<uint16_t>(static_cast<int>(id) | flags) << entry.value;
        }
        // A second pass in the same order, because data is matched to its entry only by position.
        for (const auto& [id, entry] : m_entries) {
            if (!entry.data.empty()) out.write(entry.data.data(), entry.data.size());
        }
    });
}

// ---- Values

bool CShapePropTable::hasAny(Property first, Property last) const {
    const auto entry = m_entries.lower_bound(first);
    return entry != m_entries.end() && entry->first <= last;
}

std::optional<uint32_t> CShapePropTable::get(Property id) const {
    const auto entry = m_entries.find(id);
    if (entry == m_entries.end()) return {};
    return entry->second.value;
}

std::optional<int32_t> CShapePropTable::getSigned(Property id) const {
    return has(id) ? std::optional(static_cast<int32_t>(*get(id))) : std::nullopt;
}

std::optional<double> CShapePropTable::getFixed(Property id) const {
    // 0xFFFF0000 is -65536 as a signed number and gives -1.0.
    return has(id) ? std::optional(*getSigned(id) / 65536.0) : std::nullopt;
}

uint8_t CShapePropTable::getOpacity(Property id) const { return ChannelOf(getFixed(id).value_or(1)); }

// Files of Office 97 have no "use" bits: all flags of a set are valid there.
std::optional<bool> CShapePropTable::get(Flag flag) const {
    const auto set = get(flag.set);
    if (!set) return has(flag.single()) ? std::optional(get(flag.single()) != 0u) : std::nullopt;
    const uint32_t given = *set >> kUseBitShift;
    const bool isOn = *set >> flag.bit & 1, isGiven = given >> flag.bit & 1;
    // Some writers say nowhere which flags they mean: those that are set.
    const bool isMeant = isGiven || (given == 0 && isOn);
    // 0x00000010 has no use bits, so flag 4 is on, but flag 3 is nullopt rather than off. In
    // 0x00080010, flag 3 is off and flag 4 nullopt.
    return isMeant ? std::optional(isOn) : std::nullopt;
}

std::span<const uint8_t> CShapePropTable::getData(Property id) const {
    const auto entry = m_entries.find(id);
    if (entry == m_entries.end()) return {};
    // The span points into the table and ends with the entry's present data.
    return entry->second.data;
}

std::u16string CShapePropTable::getText(Property id) const {
    std::u16string text;
    for (ByteReader units(getData(id)); units.left() >= sizeof(char16_t);) text += units.u16();
    // Without a terminator, find() returns npos and the whole text is kept.
    return text.substr(0, text.find(u'\0'));
}

PropertyArray CShapePropTable::getArray(Property id) const {
    PropertyArray array = ReadArrayHeader(ByteReader(getData(id)));
    // Ten stated elements of 8 bytes with 40 bytes left become 5. A size of 0 is caught before the
    // division.
    array.count =
        array.elementSize == 0 ? 0 : std::min(array.count, array.elements.left() / array.elementSize);
    return array;
}

bool CShapePropTable::hasPicture() const {
    constexpr uint32_t msofillTexture = 2, msofillPicture = 3;
    const auto fill = get(Property::fillType);
    return has(Property::pib) || fill == msofillTexture || fill == msofillPicture;
}

void CShapePropTable::addComplex(Property id, std::span<const uint8_t> data) {
    // Sets isBlipId along with isComplex, so code that tells entries apart must test isComplex
    // first.
    m_entries[id] = {static_cast<uint32_t>(data.size()), true, true, {data.begin(), data.end()}};
}

void CShapePropTable::addText(Property id, std::u16string_view text) {
    CMemStream bytes;
    for (char16_t unit : text) bytes << static_cast<uint16_t>(unit);
    bytes << uint16_t{0};
    addComplex(id, bytes.getBuffer());
}

void CShapePropTable::addArray(Property id, size_t elementSize, std::span<const uint8_t> elements) {
    // An incomplete last element and those beyond 65535 are dropped. `elementSize` must not be 0.
    const auto count = static_cast<uint16_t>(std::min<size_t>(elements.size() / elementSize, UINT16_MAX));
    const bool isTruncated = id == Property::pVertices && elementSize == 4;
    CMemStream bytes;
    bytes << count << count << (isTruncated ? kTruncatedElements : static_cast<uint16_t>(elementSize));
    if (count != 0) bytes.write(elements.data(), count * elementSize);
    addComplex(id, bytes.getBuffer());
}

void CShapePropTable::set(Flag flag, bool on) {
    // Creates the entry with the value 0 if the set is missing.
    uint32_t& value = m_entries[flag.set].value;
    value = (value & ~(1u << flag.bit)) | uint32_t{on} << flag.bit | 1u << (flag.bit + kUseBitShift);
}

}  // namespace kx::art
