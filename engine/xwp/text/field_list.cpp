/*
 * Owns the fields of a document in a vector sorted by id, and makes and copies field objects of
 * the right class. Lookups are binary searches, so new fields enter through insert, which keeps
 * the order, and the id of a listed field must not be changed from outside. Hyperlinks that lead
 * from a frame are in the same list, but are found by a linear search for the frame's id.
 */
#include "engine/xwp/text/field_list.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/frame/frame.h"

namespace kx {

// ---- Fields

CField::~CField() = default;
CHyperlink::~CHyperlink() = default;
CField58::~CField58() = default;

// The copy constructor is protected, which make_unique could not call. A copy has the id of its
// source until a list gives it another.
std::unique_ptr<CField> CField::cloneField() const { return std::unique_ptr<CField>(new CField(*this)); }
std::unique_ptr<CField> CHyperlink::cloneField() const { return std::make_unique<CHyperlink>(*this); }
std::unique_ptr<CField> CField58::cloneField() const { return std::make_unique<CField58>(*this); }

CHyperlink::CHyperlink(LinkType linkType, const RefString& display, const RefString& target,
                       const RefString& targetFrame)
    : CField(kHyperlinkField), m_nLinkType(linkType), m_strTarget(target), m_strTargetFrame(targetFrame) {
    m_strDisplay = display;
}

std::unique_ptr<CField> createField(int32_t type) {
    if (type == kHyperlinkField) return std::make_unique<CHyperlink>();
    if (type == kValueFieldType) return std::make_unique<CField58>();
    // A type without a class of its own keeps its code in the plain field.
    return std::make_unique<CField>(type);
}

bool IsWebLink(const CField& field) {
    const auto* link = dynamic_cast<const CHyperlink*>(&field);
    return link && link->m_nLinkType == LinkType::web;
}

// ---- The list

static auto PlaceOf(const std::vector<std::unique_ptr<CField>>& fields, int32_t id) {
    // The first field whose id is not lower: where the id is, or where it would have to go.
    return std::partition_point(fields.begin(), fields.end(),
                                [id](const auto& field) { return field->m_nId < id; });
}

CField& CFieldList::insert(std::unique_ptr<CField> field, int32_t id) {
    // The id must be free, since a second field with it would hide the first from findById.
    field->m_nId = id;
    return **m_Fields.insert(PlaceOf(m_Fields, id), std::move(field));
}

CField& CFieldList::addField(std::unique_ptr<CField> field) {
    if (field->m_strName.isEmpty()) field->m_strName = "FIELD";
    // Up to the first gap, ids are one more than the place.
    auto gap = std::partition_point(m_Fields.begin(), m_Fields.end(), [this](const auto& other) {
        // With ids 1, 2 and 4, the first two match their place plus 1 and the third does not, so
        // the new id is 3. This needs ascending ids without duplicates, from 1 up. The address
        // gives the place, so the lambda must take the element by reference.
        return other->m_nId == &other - m_Fields.data() + 1;
    });
    return insert(std::move(field), static_cast<int32_t>(gap - m_Fields.begin()) + 1);
}

CField& CFieldList::append(std::unique_ptr<CField> field) {
    const int32_t id = field->m_nId;
    // A field with an id that is taken, 0 or negative gets the lowest free one, so marks must use
    // the id of the field returned.
    return id > 0 && !findById(id) ? insert(std::move(field), id) : addField(std::move(field));
}

CField* CFieldList::findById(int32_t id) const {
    auto place = PlaceOf(m_Fields, id);
    return place != m_Fields.end() && (*place)->m_nId == id ? place->get() : nullptr;
}

bool CFieldList::removeById(int32_t id) {
    if (!findById(id)) return false;
    m_Fields.erase(PlaceOf(m_Fields, id));
    return true;
}

bool CFieldList::hasKindZeroHyperlink() const {
    return std::any_of(begin(), end(), [](const auto& field) {
        const auto* link = dynamic_cast<const CHyperlink*>(field.get());
        return link && link->m_nLinkType == LinkType::documentTop;
    });
}

// ---- Frames with a hyperlink

CField* CFieldList::findFrameHyperlink(int32_t frameId) const {
    for (const auto& field : m_Fields) {
        const auto* link = dynamic_cast<const CHyperlink*>(field.get());
        // Links from text all have anchor 0, so frame id 0 must not match.
        if (link && link->m_nAnchorId == frameId && frameId != 0) return field.get();
    }
    return nullptr;
}

CField& CFieldList::addFrameHyperlink(std::unique_ptr<CHyperlink> link, CFrame& frame) {
    link->m_nAnchorId = frame.getId();
    // takeFrameHyperlink looks for a link only when this is set.
    frame.m_bHasHyperlink = true;
    return addField(std::move(link));
}

void CFieldList::copyFrameHyperlink(int32_t fromFrameId, CFrame& frame) {
    const auto* link = dynamic_cast<const CHyperlink*>(findFrameHyperlink(fromFrameId));
    // The copy gets its own id and anchor; the source stays with its frame.
    if (link) addFrameHyperlink(std::make_unique<CHyperlink>(*link), frame);
}

std::unique_ptr<CField> CFieldList::takeFrameHyperlink(const CFrame& frame) {
    const CField* link = frame.m_bHasHyperlink ? findFrameHyperlink(frame.getId()) : nullptr;
    if (!link) return nullptr;
    const auto place = PlaceOf(m_Fields, link->m_nId);
    // Taken out before the erase, which would destroy it. PlaceOf gives a const iterator, so the
    // move has to go through the index.
    std::unique_ptr<CField> taken = std::move(m_Fields[place - m_Fields.begin()]);
    m_Fields.erase(place);
    return taken;
}

}  // namespace kx
