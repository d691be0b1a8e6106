// Every property of text, paragraphs, rows and sections is stored as a list of modifiers ([MS-DOC] 2.2.5): a
// code, which also determines the size of its operand, and the operand.
#pragma once

#include <optional>
#include <span>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/office/doc/records/sprm_codes.h"

namespace kx::doc {

using Grpprl = std::span<const uint8_t>;

struct Sprm {
    enum class Group : uint8_t { paragraph = 1, character = 2, picture = 3, section = 4, table = 5 };

    SprmCode code;
    ByteReader operand;  // without the size that a variable one begins with

    Group group() const { return static_cast<Group>(code >> 10 & 7); }
};

// The operand size for a size class (spra); -1 for a variable size, 0 for an invalid class.
int SprmOperandSize(unsigned spra);

// Nothing at the end of the list, and for an incomplete modifier.
std::optional<Sprm> NextSprm(ByteReader& list);

// A modifier whose operand is too short is applied as far as it could be read.
template <typename Apply>
void ForEachSprm(Grpprl grpprl, Apply&& apply) {
    ByteReader list(grpprl);
    while (const std::optional<Sprm> sprm = NextSprm(list)) {
        try {
            apply(*sprm);
        } catch (const DamagedData&) {
            NoteCaughtError("DOC property modifier");
        }
    }
}

// Builds a list of modifiers.
class PropertyBuffer {
public:
    // With an operand of the size given by the code.
    PropertyBuffer& add(SprmCode code, int64_t operand);
    // With a variable operand, of at most 255 bytes except for sprmTDefTable.
    PropertyBuffer& add(SprmCode code, const ByteWriter& operand);
    PropertyBuffer& append(Grpprl more);

    Grpprl data() const { return m_bytes.data(); }
    size_t size() const { return m_bytes.size(); }

private:
    ByteWriter m_bytes;
};

}  // namespace kx::doc
