// Tables of the modifiers that only set one field of a record.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <variant>

#include "engine/office/doc/records/modifiers.h"

namespace kx::doc {

// The operand is as wide as the field.
template <typename Props>
struct SprmField {
    SprmCode code;
    std::variant<bool Props::*, uint8_t Props::*, int16_t Props::*, uint16_t Props::*, int32_t Props::*,
                 uint32_t Props::*>
        field;
};

// Returns false when the modifier is not in the table; its operand has then not been read.
template <typename Props>
bool SetField(Props& props, Sprm& sprm, std::span<const SprmField<Props>> fields) {
    const auto found = std::ranges::find(fields, sprm.code, &SprmField<Props>::code);
    if (found == fields.end()) return false;
    const auto read = [&]<typename Value>(Value Props::*field) {
        if constexpr (sizeof(Value) == 1)
            props.*field = static_cast<Value>(sprm.operand.u8());
        else if constexpr (sizeof(Value) == 2)
            props.*field = static_cast<Value>(sprm.operand.u16());
        else
            props.*field = static_cast<Value>(sprm.operand.u32());
    };
    std::visit(read, found->field);
    return true;
}

}  // namespace kx::doc
