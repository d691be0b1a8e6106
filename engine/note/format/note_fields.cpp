/*
 * Turns the field and bookmark lists of a note into XML entries and back. Entries are flat
 * children of the part's root with an id and a name, and links add texts from one table that
 * serves both directions. Writing a field ends with reading its entry back through ReadField, so
 * that only what the ordinary elements fail to carry goes into tv:exact.
 */
#include "engine/note/format/note_fields.h"

#include "engine/note/format/exact_values.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"

namespace kx::note {

namespace {

constexpr int32_t kHighestId = 1 << 30;  // new ids are counted from the highest

constexpr Named<RefString CHyperlink::*> kLinkTexts[] = {
    {"tv:linkDisplay", &CHyperlink::m_strDisplay},         {"tv:linkTarget", &CHyperlink::m_strTarget},
    {"tv:linkTargetFrame", &CHyperlink::m_strTargetFrame}, {"tv:memoAuthor", &CHyperlink::m_strAuthor},
    {"tv:memoInitials", &CHyperlink::m_strInitials},       {"tv:memoDate", &CHyperlink::m_strDate}};

int32_t ReadId(Element entry) { return entry["tv:id"].number(Element::kValue, 0, kHighestId).value_or(0); }

std::unique_ptr<CField> ReadField(Element element) {
    // The type comes first because createField picks the object from it, and the link values below
    // are read only if that object is a CHyperlink. A missing type counts as 0.
    std::unique_ptr<CField> field = createField(element["tv:type"].number().value_or(0));
    field->m_nId = ReadId(element);
    field->m_strName = element["tv:name"].wideText();
    if (auto* link = dynamic_cast<CHyperlink*>(field.get())) {
        SetIfGiven(link->m_nLinkType, element["tv:linkType"].number());
        for (const auto& [name, text] : kLinkTexts) link->*text = element[name].wideText();
    }
    // Exact values are applied last so that they win over the ordinary elements.
    ReadExact(element, *field);
    return field;
}

void WriteField(XmlElementNode& element, const CField& field) {
    AddValue(element, "tv:id", field.m_nId);
    AddValue(element, "tv:type", field.m_nType);
    if (!field.m_strName.isEmpty()) AddValue(element, "tv:name", field.m_strName);
    if (const auto* link = dynamic_cast<const CHyperlink*>(&field)) {
        AddValue(element, "tv:linkType", static_cast<int32_t>(link->m_nLinkType));
        for (const auto& [name, text] : kLinkTexts) {
            if (!(link->*text).isEmpty()) AddValue(element, name, link->*text);
        }
        // For older readers. The object also refers to its link, which works even if its own id changes.
        if (link->m_nAnchorId > 0) AddValue(element, "tv:anchor", link->m_nAnchorId);
    }
    // This has to follow the ordinary elements: one added later would be missing from the field
    // read back, and its value would be stored twice.
    AddExact(element, field, *ReadField(element));
}

}  // namespace

void buildFieldList(Element root, CFieldList& fields) {
    for (Element element : root.children("tv:field")) fields.append(ReadField(element));
}

void writeFieldPart(XmlElementNode& root, const CFieldList& fields, const std::set<int32_t>& ids) {
    for (int32_t number = 0; const auto& field : fields) {
        // The number counts written fields, not positions in the list: with fields 5, 7 and 9 and
        // the ids 5 and 9, the entries get 0 and 1.
        if (ids.contains(field->m_nId)) WriteField(AddValue(root, "tv:field", number++), *field);
    }
}

void ReadBookmarkList(Element root, CBookmarkList& bookmarks) {
    for (Element element : root.children("tv:bookmark"))
        bookmarks.add({ReadId(element), element["tv:name"].wideText()});
}

void writeBookmarkPart(XmlElementNode& root, const CBookmarkList& bookmarks) {
    for (int32_t number = 0; const auto& bookmark : bookmarks) {
        XmlElementNode& element = AddValue(root, "tv:bookmark", number++);
        AddValue(element, "tv:id", bookmark->m_nId);
        AddValue(element, "tv:name", bookmark->m_strName);
    }
}

}  // namespace kx::note
