/*
 * Creates page items from their kind and connects their reading and writing to the virtual
 * exchange function, in which a class lists its stored fields.
 */
#include "engine/viewer/memo/memo_element.h"

#include "engine/viewer/memo/memo_fields.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_table.h"

namespace kx {

namespace {

// The fold stops at the first class whose kind matches. A new item class must be added to the list
// in create, or its records are skipped when a page is read.
template <typename... Items>
std::unique_ptr<MemoElement> CreateOneOf(MemoKind kind) {
    std::unique_ptr<MemoElement> item;
    ((kind == Items::kKind && (item = std::make_unique<Items>())) || ...);
    return item;
}

}  // namespace

std::unique_ptr<MemoElement> MemoElement::create(MemoKind kind) {
    return CreateOneOf<MemoTextBlock, MemoPicture, MemoStyledBox, MemoItem, MemoPolyline, MemoLabel, MemoBox,
                       MemoPlacedText, MemoPictureEx, MemoPictureRef, MemoShape, MemoShapeGroup,
                       MemoPolylineEx, MemoReference, MemoTypedBox, MemoStringBox>(kind);
}

void MemoElement::read(ByteReader record) {
    MemoFields fields(record);
    exchange(fields);
}

void MemoElement::write(CStream& target) const {
    MemoFields fields(target);
    ForWriting(*this).exchange(fields);
}

}  // namespace kx
