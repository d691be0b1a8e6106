/*
 * Reads modifiers one at a time from a list of bytes, and builds such lists. The top three bits of
 * a code select the operand size in both directions; a variable operand carries its own size in
 * front. NextSprm moves the reader past what it returns, so repeated calls walk the list until one
 * yields nothing.
 */
#include "engine/office/doc/records/modifiers.h"

#include <algorithm>

namespace kx::doc {

namespace {

constexpr int kSizeClassShift = 13;

// If a change of tabs is too long for its size byte, the size must be calculated from the content.
size_t TabChangeSize(ByteReader operand) {
    // The reader is a copy, so this looks ahead without moving the caller's. A deleted tab takes
    // four bytes and an added one three: 2 deleted and 3 added give 2 + 8 + 9 = 19.
    const size_t deleted = operand.atEnd() ? 0 : operand.u8();
    if (operand.left() <= 4 * deleted) return SIZE_MAX;
    operand.skip(4 * deleted);
    return 2 + 4 * deleted + 3 * operand.u8();
}

size_t ReadVariableSize(SprmCode code, ByteReader& list) {
    // The 16-bit size counts one byte more than what follows it. A size of 0 wraps to SIZE_MAX,
    // which NextSprm rejects as longer than the list.
    if (code == sprmTDefTable) return list.left() < 2 ? SIZE_MAX : list.u16() - size_t{1};
    const size_t size = list.u8();
    return code == sprmPChgTabs && size == UINT8_MAX ? TabChangeSize(list) : size;
}

}  // namespace

int SprmOperandSize(unsigned spra) {
    constexpr int kSizes[] = {1, 1, 2, 4, 2, 2, -1, 3};
    return spra < std::size(kSizes) ? kSizes[spra] : 0;
}

std::optional<Sprm> NextSprm(ByteReader& list) {
    if (list.left() < 3) return {};
    const auto code = static_cast<SprmCode>(list.u16());
    const int fixed = SprmOperandSize(code >> kSizeClassShift);
    const size_t size = fixed < 0 ? ReadVariableSize(code, list) : static_cast<size_t>(fixed);
    if (size > list.left()) return {};
    return Sprm{code, list.part(size)};
}

PropertyBuffer& PropertyBuffer::add(SprmCode code, int64_t operand) {
    const int size = SprmOperandSize(code >> kSizeClassShift);
    if (size < 0) throw std::logic_error("a variable modifier needs the bytes of its operand");
    m_bytes.u16(code);
    // The low byte goes first: -2 in two bytes becomes FE FF.
    for (int byte = 0; byte < size; ++byte) m_bytes.u8(static_cast<uint64_t>(operand) >> 8 * byte);
    return *this;
}

PropertyBuffer& PropertyBuffer::add(SprmCode code, const ByteWriter& operand) {
    m_bytes.u16(code);
    if (code == sprmTDefTable)
        m_bytes.u16(operand.size() + 1);
    else if (operand.size() <= UINT8_MAX)
        m_bytes.u8(operand.size());
    else
        throw std::logic_error("the operand of a modifier is too long");
    return append(operand.data());
}

PropertyBuffer& PropertyBuffer::append(Grpprl more) {
    m_bytes.bytes(more);
    return *this;
}

}  // namespace kx::doc
