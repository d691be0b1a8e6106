// Functions for writing new records of a binary presentation; art/copy_records.h copies existing ones.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/office/art/copy_records.h"
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

using art::Bytes;
using art::Capture;
using art::CopyRecord;
using art::CopyRecords;
using art::RewriteContainer;
using art::WriteBytes;
using art::WriteLike;

constexpr int32_t TwipsToMasterUnits(int32_t twips) { return MulDivRound(twips, kMasterUnitsInInch, 1440); }
// Limits a value for a 16-bit field.
constexpr int16_t ToShort(int32_t value) { return static_cast<int16_t>(std::clamp(value, -32768, 32767)); }

// Each field has the width of its type.
template <typename... Field>
void WriteAtom(CStream& out, uint16_t type, uint16_t instance, Field... fields) {
    art::WriteRecord(out, type, 0, instance, [&] { ((out << fields), ...); });
}

inline void WriteUnits(CStream& out, uint16_t type, uint16_t instance, std::u16string_view text) {
    art::WriteRecord(out, type, 0, instance, [&] {
        for (const char16_t unit : text) out << static_cast<uint16_t>(unit);
    });
}

// A ProgBinaryTag, which contains the records of later versions.
template <typename WriteRecords>
void WriteBinaryTag(CStream& out, std::u16string_view name, WriteRecords writeRecords) {
    art::WriteContainer(out, RT_ProgBinaryTag, 0, [&] {
        WriteUnits(out, RT_CString, 0, name);
        art::WriteRecord(out, RT_BinaryTagDataBlob, 0, 0, writeRecords);
    });
}

// Copies an atom with another number at an offset. Returns false if it is too short.
inline bool CopyWithWord(CStream& out, art::Record atom, size_t offset, uint32_t value) {
    if (atom.body.left() < offset + sizeof value) return false;
    WriteLike(out, atom, [&] {
        WriteBytes(out, atom.body.bytes(offset));
        out << value;
        atom.body.skip(sizeof value);
        WriteBytes(out, atom.body);
    });
    return true;
}

}  // namespace kx::ppt
