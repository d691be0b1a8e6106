// Drawing objects: preset shapes with a list of attributes, and groups of them.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "engine/viewer/memo/memo_attributes.h"
#include "engine/viewer/memo/memo_element.h"

namespace kx {

struct ShapeItem;
struct ShapeSolid;

class MemoShape : public MemoElementOf<MemoKind::shape> {
public:
    // Types with special treatment.
    enum Type : int16_t {
        kPictureFrame = 75,
        kTextBox = 202,
        kSymbol = 210,  // a bullet
        kPicture = 211,
        kBackground = 401,
    };

    int16_t m_nShapeType = -1;    // -1 for none
    bool m_bOoxmlAdjust = false;  // its adjust values are in the units of OOXML
    bool m_bFlag = false;
    int16_t m_nLink = -1;  // in MemoObject::m_Strings
    std::vector<MemoAttribute> m_Attributes;
    // Set by readers with more detail than the attributes can express; the attributes then only refer to the
    // pictures. Not stored in memo files.
    std::shared_ptr<const ShapeItem> m_pLook;
    std::shared_ptr<const ShapeSolid> m_pSolid;  // null for a flat shape; not stored either

    bool isPicture() const { return m_nShapeType == kPictureFrame || m_nShapeType == kPicture; }

    // Adds an attribute and returns it. The reference is valid until the next one is added.
    template <typename Attribute>
    Attribute& addAttribute(Attribute attribute = {}) {
        m_pGeometry.reset();
        return std::get<Attribute>(m_Attributes.emplace_back(std::move(attribute)));
    }
    // The first of its kind, or null.
    template <typename Attribute>
    const Attribute* findAttribute() const {
        for (const MemoAttribute& attribute : m_Attributes)
            if (auto* found = std::get_if<Attribute>(&attribute)) return found;
        return nullptr;
    }

    // The positioned outline and paint, created from the type and the attributes
    // (engine/shape/geometry/shape_item.cpp). The shape owns the result; null for types without geometry.
    ShapeItem* getGeometry(bool useOverride);

    void read(ByteReader record) override;
    void write(CStream& target) const override;

protected:
    void exchange(MemoFields& fields) override;

private:
    std::shared_ptr<ShapeItem> m_pGeometry;
};

// Only the width and height of its rectangle are stored.
class MemoShapeGroup : public MemoElementOf<MemoKind::shapeGroup> {
public:
    int16_t m_nValueA = 0;
    int16_t m_nValueB = 0;
    std::vector<std::unique_ptr<MemoShape>> m_Children;

    void read(ByteReader record) override;
    void write(CStream& target) const override;

protected:
    void exchange(MemoFields& fields) override;
};

}  // namespace kx
