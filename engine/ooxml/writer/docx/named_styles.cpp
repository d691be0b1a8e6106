/*
 * Decides under which ids the document's styles are written to a DOCX file, and takes over styles
 * of the source file that have the same name. The constructor reads the styles part and indexes
 * its ids; for kept text it also notes bases, lists and relative lengths. Paragraph styles come in
 * through use and character styles through layOver, and both end in add, which records the result
 * in m_used. Since useNext starts from what m_used holds, it has to run after the other styles
 * have been requested.
 */
#include "engine/ooxml/writer/docx/named_styles.h"

#include <algorithm>
#include <optional>

#include "engine/common/errors.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_values.h"
#include "engine/office/common/office_styles.h"
#include "engine/office/word/styles.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/text/style_names.h"

namespace kx::docx_writer {
namespace {

constexpr std::string_view kNamespace = "http://schemas.openxmlformats.org/wordprocessingml/2006/main";

// Remembers the latest w:style start tag, since the name comes in a later w:name element and needs
// the id, use and custom flag from it.
class StyleIdReader : public ElementHandler {
public:
    using IdsByName = std::map<std::pair<StyleUse, std::string>, std::string>;

    StyleIdReader(IdsByName& ids, std::set<std::string>& all) : m_ids(ids), m_all(all) {}

    void startElement(ElementEvent& event) override {
        const AttributeReader attributes(event);
        if (event.name == "w:style") {
            const std::string_view type = attributes.text("w:type");
            // Other types, such as numbering, get no use and so no entry by name, but their ids
            // still go into m_all and stay taken.
            m_use = type == "table"                              ? std::optional(StyleUse::table)
                    : type == "paragraph" || type == "character" ? std::optional(StyleUse::text)
                                                                 : std::nullopt;
            m_id = attributes.text("w:styleId");
            m_isCustom = attributes.flag("w:customStyle") == true;
            m_all.insert(m_id);
        } else if (event.name == "w:name" && m_use) {
            const std::u16string name = attributes.wideText("w:val");
            // Custom names are kept as they are, others are converted to the model's names. If a
            // name occurs twice for the same use, the first id stays.
            m_ids.try_emplace({*m_use, Utf16ToUtf8(m_isCustom ? name : StyleNameInModel(name))}, m_id);
        }
    }

private:
    IdsByName& m_ids;
    std::set<std::string>& m_all;
    std::string m_id;
    std::optional<StyleUse> m_use;
    bool m_isCustom = false;
};

// Whether the attribute has priority over the paragraph's own indents and spacing, which are in twips.
bool IsRelativeLength(std::string_view attribute) {
    // Comparing the ends leaves the prefix out of account: "w:firstLineChars" matches,
    // "w:firstLine" doesn't.
    return attribute.ends_with("Chars") || attribute.ends_with("Lines") || attribute.ends_with("Autospacing");
}

std::string WithTwipsOnly(XmlSource element) {
    std::string text(element.text);
    // The loop goes over the attributes of the unchanged element, while each removal builds a new
    // text.
    for (const XmlSource::Attribute& attribute : element.attributes())
        if (IsRelativeLength(attribute.name))
            text = XmlSource{text}.withAttribute(attribute.name, std::nullopt);
    return text;
}

// Lists and frames are removed, since they are written for each paragraph.
std::string WithoutLists(XmlSource styles) {
    std::string text(styles.text);
    for (const char* name : {"numPr", "framePr"})
        text = XmlSource{text}.withDescendants(name, [](XmlSource) { return std::string(); });
    for (const char* name : {"ind", "spacing"}) text = XmlSource{text}.withDescendants(name, WithTwipsOnly);
    return text;
}

// Of a part that ends too early, the styles that are whole: the kept text refers to them.
std::string WithEnd(const std::string& part) {
    const std::string_view text = part;
    // Without a complete start tag there is nothing to cut behind, and the part is returned
    // unchanged.
    size_t end = text.find('>', text.find("<w:styles"));
    if (end == text.npos) return part;
    ++end;
    try {
        for (;;) {
            // Each round moves `end` behind one more whole child. If the next one is cut off,
            // RootOf throws and `end` still stands behind the last whole style, where the closing
            // tag is then added. Reaching a closing tag first means that the part is complete.
            const std::string_view child = XmlSource::RootOf(text.substr(end)).text;
            if (child.starts_with("</")) return part;
            end = static_cast<size_t>(child.data() - text.data()) + child.size();
        }
    } catch (const DamagedData&) {
        NoteCaughtError("DOCX styles");
        return part.substr(0, end) + "</w:styles>";
    }
}

// An empty result means that there are no styles to take over, and the constructor and newIdOf
// treat it so.
std::string ReadStyles(OpcPackage& package, bool isWhole) {
    const std::string name = package.findPart({{"styles"}});
    // Text that is kept does not get other formats because the file has no styles.
    if (!package.hasItem(name))
        return isWhole ? "<w:styles xmlns:w=\"" + std::string(kNamespace) + "\"></w:styles>" : std::string();
    try {
        const std::string part = WithEnd(ReadXmlPart(package, name));
        const XmlSource root = XmlSource::RootOf(part);
        const std::string_view vocabulary = root.attribute("xmlns:w").value_or(kNamespace);
        // The names are compared with their "w:" prefix from here on, so the prefix must stand for
        // this namespace. A missing declaration is accepted and added below.
        if (root.qualifiedName() != "w:styles" || vocabulary != kNamespace) return {};
        const std::string own = root.withAttribute("xmlns:w", kNamespace);
        return isWhole ? own : WithoutLists({own});
    } catch (const DamagedData&) {
        return {};
    }
}

}  // namespace

NamedStyles::NamedStyles(const CWpDocument& document, OpcPackage* source, bool keepsText)
    : m_document(document), m_standard{"", document.m_StyleList->findById(CStyle().id), true} {
    if (source) m_source = ReadStyles(*source, keepsText);
    CMemStream text(AsBytes(m_source));
    StyleIdReader reader(m_idsInSource, m_ids);
    // If parsing fails, the names found so far are dropped together with the text, so that no
    // style refers to a source that isn't used.
    if (!m_source.empty() && !SaxParseStream(text, {&reader})) m_source.clear(), m_idsInSource.clear();
    if (!keepsText || m_source.empty()) return;
    for (const XmlSource& style : XmlSource{m_source}.children("style")) {
        const std::string id(style.attribute("w:styleId").value_or(""));
        // A style without a base gets an empty entry, which ends the walk in withBases.
        m_bases[id] = style.child("basedOn").attribute("w:val").value_or("");
        const XmlSource format = style.child("pPr");
        if (format.child("numPr")) m_listStyles.insert(id);
        for (const char* name : {"ind", "spacing"})
            for (const XmlSource::Attribute& attribute : format.child(name).attributes())
                if (IsRelativeLength(attribute.name)) m_relativeLengths[id].emplace(attribute.name);
    }
}

std::string NamedStyles::findInSource(StyleUse use, std::string_view name) const {
    const auto found = m_idsInSource.find({use, std::string(name)});
    return found == m_idsInSource.end() ? std::string() : found->second;
}

// Lists the style itself first, then its bases. The check for ids already listed ends circular
// chains: if A is based on B and B on A, the result is A, B.
std::vector<std::string> NamedStyles::withBases(std::string id) const {
    std::vector<std::string> styles;
    while (!id.empty() && std::ranges::count(styles, id) == 0) {
        styles.push_back(id);
        const auto base = m_bases.find(id);
        id = base == m_bases.end() ? "" : base->second;
    }
    return styles;
}

const NamedStyle* NamedStyles::use(int32_t styleId) {
    if (const auto known = m_used.find(styleId); known != m_used.end()) return &known->second;
    const CStyle* style = m_document.m_StyleList->findById(styleId);
    // Null is returned for an unknown style, the default style and styles of another type than
    // paragraph; layOver adds character styles.
    if (!style || style->id == CStyle().id || style->styleType != CStyle::Type::paragraph) return nullptr;
    return &add(*style);
}

void NamedStyles::useNext() {
    // The ids are collected first because use adds to m_used, which must not grow while it is
    // being walked.
    std::vector<int32_t> written;
    for (const auto& [id, named] : m_used)
        if (!named.isOfSource) written.push_back(id);
    // The list grows during the loop, hence the index. If 5 is followed by 7 and 7 by 5, then 7 is
    // added and the loop ends, as 5 is already in use.
    for (size_t i = 0; i < written.size(); ++i) {
        const CStyle* next = m_document.m_StyleList->findNext(written[i]);
        if (!next || m_used.contains(next->id)) continue;
        if (const NamedStyle* added = use(next->id); added && !added->isOfSource) written.push_back(next->id);
    }
}

std::string NamedStyles::newIdOf(const CStyle& style, std::string_view name) const {
    const auto* builtIn = std::ranges::find(kReplaceableStyles, name, &BuiltInStyle::name);
    const bool isReplacing = m_source.empty() && builtIn != std::end(kReplaceableStyles);
    if (isReplacing) return builtIn->id;
    constexpr std::string_view kHeading = "heading ";
    // "heading 2" becomes "Heading2" and another style with id 14 becomes "Named14". If the source
    // file already has that id, underscores are appended until it is free.
    std::string id = name.starts_with(kHeading) ? "Heading" + std::string(name.substr(kHeading.size()))
                                                : "Named" + std::to_string(style.id);
    while (m_ids.contains(id)) id += '_';
    return id;
}

const NamedStyle& NamedStyles::add(const CStyle& style) {
    const std::u16string_view usualName = UsualStyleName(style.name.view());
    const std::string name = Utf16ToUtf8(usualName), inSource = findInSource(StyleUse::text, name);
    const bool isOfSource = !inSource.empty();
    NamedStyle added{isOfSource ? inSource : newIdOf(style, name), &style, isOfSource};
    // The styles of a file come after the app's own, of which one may have the same name and another look.
    if (isOfSource)
        for (const auto& other : *m_document.m_StyleList)
            if (UsualStyleName(other->name.view()) == usualName && other->styleType == style.styleType)
                added.look = other.get();
    // Numbering and relative lengths are inherited, so a style counts as a list style if one of
    // its bases is one.
    for (const std::string& id : withBases(added.id)) {
        added.isInList |= m_listStyles.contains(id);
        if (const auto own = m_relativeLengths.find(id); own != m_relativeLengths.end())
            added.relativeLengths.insert(own->second.begin(), own->second.end());
    }
    // An entry that already exists is kept, so layOver can call this again for the same style.
    return m_used.try_emplace(style.id, std::move(added)).first->second;
}

// Returns the id of the character style, or an empty string with `look` untouched if there is
// none.
std::string NamedStyles::layOver(CCharAttr& look, int32_t styleId) {
    const auto [style, plain] = word::FindCharacterStyle(m_document, styleId);
    if (!style) return {};
    uint32_t unchanged = kMaskAllCharFields;
    // After this the mask holds the fields in which the style equals plain text. The others are
    // laid over `look`, apart from those in kMaskPlain: a style that just adds bold leaves the
    // size in `look` alone.
    CCharAttr(style->charFormat.attr).intersectMask(plain->charFormat.attr, unchanged);
    look.applyMasked(style->charFormat.attr, kMaskAllCharFields & ~(unchanged | kMaskPlain));
    return add(*style).id;
}

}  // namespace kx::docx_writer
