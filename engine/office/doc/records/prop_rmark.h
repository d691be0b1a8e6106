// The author and date of a tracked change of formatting ([MS-DOC] 2.9.219 PropRMarkOperand).
#pragma once

#include <cstdint>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"

namespace kx::doc {

struct PropRMark {
    bool fPropRMark = false;  // whether there is such a change
    uint16_t ibst = 0;        // the author, by index in the list
    uint32_t dttm = 0;

    PropRMark() = default;
    explicit PropRMark(ByteReader& operand)
        : fPropRMark(operand.u8() != 0), ibst(operand.u16()), dttm(operand.u32()) {}
    ByteWriter operand() const {
        ByteWriter bytes;
        bytes.u8(fPropRMark).u16(ibst).u32(dttm);
        return bytes;
    }
};

}  // namespace kx::doc
