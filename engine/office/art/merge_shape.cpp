/*
 * Brings edits of a shape into the property table of its file, entry by entry, so that entries the
 * edit did not touch stay as they were. ChangedProperties compares two generated tables and
 * returns ids; MergeProperty then carries one such id over. Adjust values take a path of their
 * own, because the comparison skips the geometry ids they belong to.
 */
#include "engine/office/art/merge_shape.h"

#include <algorithm>

#include "engine/office/art/shape_codes.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"

namespace kx::art {

namespace {

bool IsWithin(Property id, Property first, Property last) { return first <= id && id <= last; }
bool IsFill(Property id) { return IsWithin(id, Property::fillType, Property::fillBooleans); }

const CShapeProp* Find(const CShapePropTable& table, Property id) {
    const auto found = table.entries().find(id);
    return found != table.entries().end() ? &found->second : nullptr;
}

// The value that a fill or line has when the file does not give it. The master of the shape may have another
// one.
std::optional<uint32_t> UsualValue(Property id) {
    constexpr uint32_t kOpaque = 0x10000;
    switch (id) {
        case Property::fillType:
            return msofillSolid;
        case Property::fillOpacity:
        case Property::fillBackOpacity:
        case Property::lineOpacity:
            return kOpaque;
        default:
            return std::nullopt;
    }
}

}  // namespace

std::set<Property> ChangedProperties(const CShapePropTable& before, const CShapePropTable& now) {
    std::set<Property> changed;
    // Both tables are walked, so an id that only one of them has counts as changed too.
    for (const CShapePropTable* table : {&before, &now}) {
        for (const auto& [id, property] : table->entries()) {
            const CShapeProp* other = Find(table == &now ? before : now, id);
            if ((!other || *other != property) &&
                !IsWithin(id, Property::geoLeft, Property::geometryBooleans))
                changed.insert(id);
        }
    }
    // The properties of a fill depend on each other, so all are replaced. Unchanged scheme colours are kept.
    if (std::ranges::any_of(changed, IsFill)) {
        // The two fill colours are not in this list: they count as changed only if they differ
        // themselves.
        changed.insert({Property::fillType, Property::fillOpacity, Property::fillBackOpacity,
                        Property::fillAngle, Property::fillFocus, Property::fillToLeft, Property::fillToTop,
                        Property::fillToRight, Property::fillToBottom, Property::fillShadePreset,
                        Property::fillShadeColors});
    }
    if (changed.contains(Property::lineColor)) changed.insert(Property::lineOpacity);
    return changed;
}

void MergeProperty(Property id, const CShapePropTable& before, const CShapePropTable& now,
                   CShapePropTable& inFile) {
    const CShapeProp* property = Find(now, id);
    if (IsBooleanSet(id)) {
        // A flag counts if either table gives it, so one missing from `now` is turned off. With
        // 0x00100010 before, 0x00100000 now and 0x00110011 in the file, `given` is 0x10 and the
        // result 0x00110001: flag 4 goes off, flag 0 stays on.
        const uint32_t wanted = now.get(id).value_or(0), given = (wanted | before.get(id).value_or(0)) >> 16;
        inFile.addProperty(id, (inFile.get(id).value_or(0) & ~given) | given << 16 | (wanted & given));
    } else if (const std::optional<uint32_t> usual = UsualValue(id); !property && usual) {
        // Without an entry the master's value could show through, so the usual one is written out.
        inFile.addProperty(id, *usual);
    } else if (!property) {
        inFile.remove(id);
    } else if (property->isComplex) {
        // Must be tested before isBlipId, which addComplex sets as well: a blip entry would keep
        // the size and lose the data.
        inFile.addComplex(id, property->data);
    } else if (property->isBlipId) {
        inFile.addBlipId(id, property->value);
    } else {
        inFile.addProperty(id, property->value);
    }
}

AdjustValues AdjustValuesOf(const CFrame& frame) {
    return frame.m_pShapeAttr ? frame.m_pShapeAttr->m_AdjustValues : AdjustValues();
}

void MergeAdjustValues(const AdjustValues& before, const AdjustValues& now, CShapePropTable& inFile) {
    for (int index = 0; const std::optional<int32_t>& value : now) {
        // A value that is now missing leaves the one in the file alone. Index 2 goes to id 0x149.
        if (value && value != before[index]) inFile.addProperty(Property::adjustValue + index, *value);
        ++index;
    }
}

}  // namespace kx::art
