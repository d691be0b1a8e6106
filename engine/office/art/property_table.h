// The properties of one shape (OfficeArtFOPT), for reading and writing. Lengths are EMU, angles and fractions
// 16.16 fixed point, colours OfficeArtCOLORREF.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/office/art/art_records.h"
#include "engine/office/art/property_ids.h"

namespace kx::art {

struct CShapeProp {
    uint32_t value = 0;     // of a complex property: the size of its data
    bool isBlipId = false;  // the value is an index into the blip store, from 1
    bool isComplex = false;
    std::vector<uint8_t> data;

    friend bool operator==(const CShapeProp&, const CShapeProp&) = default;
};

// IMsoArray. The data is guaranteed to have `count` elements.
struct PropertyArray {
    size_t count = 0;
    size_t elementSize = 0;
    ByteReader elements;
};

class CShapePropTable {
public:
    // Adds the entries of a primary, secondary or tertiary table; if an id occurs twice, the later value is
    // used. Data beyond the end of the record is left out.
    void read(Record record);
    // The whole record, in the order of the ids.
    void serialize(CStream& out, RecordType type = kFOPT) const;

    // ---- Reading. Missing properties are nullopt or empty.
    const std::map<Property, CShapeProp>& entries() const { return m_entries; }
    bool has(Property id) const { return m_entries.contains(id); }
    bool hasAny(Property first, Property last) const;
    std::optional<uint32_t> get(Property id) const;
    std::optional<int32_t> getSigned(Property id) const;
    std::optional<double> getFixed(Property id) const;
    // Opaque if it is missing.
    uint8_t getOpacity(Property id) const;
    std::optional<bool> get(Flag flag) const;
    std::span<const uint8_t> getData(Property id) const;
    // Up to its terminator.
    std::u16string getText(Property id) const;
    PropertyArray getArray(Property id) const;
    // A picture, or a fill with one.
    bool hasPicture() const;

    // ---- Writing. Each function replaces the present value.
    void addProperty(Property id, uint32_t value) { m_entries[id] = {value}; }
    void addBlipId(Property id, uint32_t index) { m_entries[id] = {index, true}; }
    void addComplex(Property id, std::span<const uint8_t> data);
    void addText(Property id, std::u16string_view text);
    void addArray(Property id, size_t elementSize, std::span<const uint8_t> elements);
    // Does not change the other flags of its set.
    void set(Flag flag, bool on);
    void remove(Property id) { m_entries.erase(id); }

    friend bool operator==(const CShapePropTable&, const CShapePropTable&) = default;

private:
    std::map<Property, CShapeProp> m_entries;
};

}  // namespace kx::art
