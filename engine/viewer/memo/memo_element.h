// The base class of the items on a page of the page-object model: a kind, a rectangle, and serialisation.
//
// The items themselves are in memo_text.h, memo_table.h, memo_shape.h and memo_items.h.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

namespace kx {

class ByteReader;
class CStream;
class MemoFields;

// The numbers are also the tags of the stored records.
enum class MemoKind : uint8_t {
    textBlock = '7',
    picture = '8',
    styledBox = '9',
    table = ':',
    polyline = '@',
    label = 'N',
    box = 'O',
    placedText = '^',
    pictureEx = '`',
    pictureRef = 'b',
    shape = 'e',
    shapeGroup = 'f',
    polylineEx = 'h',
    reference = 'i',
    typedBox = 'l',
    stringBox = 'm',
    pagePart = 'p',  // never stored
};

// In twips; a line has its two end points here. The y of a text block is its lower edge.
struct MemoRect {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;

    friend bool operator==(const MemoRect&, const MemoRect&) = default;
};

class MemoElement {
public:
    virtual ~MemoElement() = default;
    // Creates an item with the defaults of its class; returns null for an unknown kind.
    static std::unique_ptr<MemoElement> create(MemoKind kind);

    virtual MemoKind getKind() const = 0;
    // Casts this item to a MemoTextBlock, MemoShape...; returns null if it has another kind.
    template <typename Item>
    Item* as() {
        return getKind() == Item::kKind ? static_cast<Item*>(this) : nullptr;
    }
    template <typename Item>
    const Item* as() const {
        return getKind() == Item::kKind ? static_cast<const Item*>(this) : nullptr;
    }

    // The item has already been painted as part of a page picture. For text, only the highlights are drawn,
    // at its m_CharRects.
    bool m_bIsOverlay = false;

    MemoRect m_Rect;
    // The reflow view keeps its own rectangles for the items, apart from `m_Rect`.
    const MemoRect& getRect(bool useOverride) const {
        return useOverride && m_Override ? *m_Override : m_Rect;
    }
    int32_t getX(bool useOverride = false) const { return getRect(useOverride).x; }
    int32_t getY(bool useOverride = false) const { return getRect(useOverride).y; }
    int32_t getWidth(bool useOverride = false) const { return getRect(useOverride).width; }
    int32_t getHeight(bool useOverride = false) const { return getRect(useOverride).height; }
    virtual void setOverrideRect(const MemoRect& rect) { m_Override = rect; }

    // The contents of the item's record (memo_file.h). Fields that an older, shorter record lacks are
    // unchanged.
    virtual void read(ByteReader record);
    virtual void write(CStream& target) const;

protected:
    // Lists the stored fields in order, for both reading and writing (memo_fields.h).
    virtual void exchange(MemoFields&) {}

    std::optional<MemoRect> m_Override;
};

// The base of an item's class: gives it its kind.
template <MemoKind kind, typename Base = MemoElement>
class MemoElementOf : public Base {
public:
    static constexpr MemoKind kKind = kind;
    MemoKind getKind() const override { return kind; }
};

}  // namespace kx
