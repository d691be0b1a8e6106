#include "engine/viewer/memo/memo_shape.h"

#include "engine/viewer/memo/memo_fields.h"

namespace kx {

void MemoShape::exchange(MemoFields& fields) { fields(shapeType, rect, hasOoxmlAdjusts, flag, link); }

void MemoShape::read(ByteReader record) {
    MemoFields fields(record);
    exchange(fields);
    attributes = ReadMemoAttributes(fields.rest());
    m_geometry.reset();
}

void MemoShape::write(CStream& target) const {
    MemoElement::write(target);
    for (const MemoAttribute& attribute : attributes) WriteMemoAttribute(target, attribute);
}

void MemoShapeGroup::exchange(MemoFields& fields) { fields(rect.width, rect.height, valueA, valueB); }

void MemoShapeGroup::read(ByteReader record) {
    MemoFields fields(record);
    exchange(fields);
    for (ByteReader records = fields.rest(); !records.atEnd();)
        children.emplace_back(std::make_unique<MemoShape>())->read(NextMemoRecord(records).contents);
}

void MemoShapeGroup::write(CStream& target) const {
    MemoElement::write(target);
    for (const auto& child : children)
        WriteMemoRecord(target, static_cast<uint8_t>(child->getKind()), [&] { child->write(target); });
}

}  // namespace kx
