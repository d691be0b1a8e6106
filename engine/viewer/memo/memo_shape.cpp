/*
 * Reads and writes shapes and groups of shapes as memo records. Each record starts with fixed
 * fields, listed once in exchange for both directions, and the rest holds a shape's attributes or
 * a group's child records.
 */
#include "engine/viewer/memo/memo_shape.h"

#include "engine/viewer/memo/memo_fields.h"

namespace kx {

// The order of these fields is the stored format.
void MemoShape::exchange(MemoFields& fields) {
    fields(m_nShapeType, m_Rect, m_bOoxmlAdjust, m_bFlag, m_nLink);
}

void MemoShape::read(ByteReader record) {
    MemoFields fields(record);
    exchange(fields);
    m_Attributes = ReadMemoAttributes(fields.rest());
    // Geometry is derived from the type and attributes, so the old result no longer fits.
    m_pGeometry.reset();
}

void MemoShape::write(CStream& target) const {
    MemoElement::write(target);
    for (const MemoAttribute& attribute : m_Attributes) WriteMemoAttribute(target, attribute);
}

void MemoShapeGroup::exchange(MemoFields& fields) {
    fields(m_Rect.width, m_Rect.height, m_nValueA, m_nValueB);
}

void MemoShapeGroup::read(ByteReader record) {
    MemoFields fields(record);
    exchange(fields);
    // Every child record is read as a shape, whatever its tag.
    for (ByteReader records = fields.rest(); !records.atEnd();)
        m_Children.emplace_back(std::make_unique<MemoShape>())->read(NextMemoRecord(records).contents);
}

void MemoShapeGroup::write(CStream& target) const {
    MemoElement::write(target);
    for (const auto& child : m_Children)
        WriteMemoRecord(target, static_cast<uint8_t>(child->getKind()), [&] { child->write(target); });
}

}  // namespace kx
