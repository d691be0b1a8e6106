/*
 * Carries format changes made in the document into the runs of markup that is otherwise written as
 * it was read. WithNewLook finds the text of each run among the document's characters, has the
 * difference between former and present attributes written as run properties, and merges them into
 * the run. LooksInStyle prepares former attributes for a paragraph that has changed its style, and
 * returns them as the pool indices that WithNewLook compares.
 */
#include "engine/ooxml/writer/docx/markup_look.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/math/math_letters.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/model/document.h"

namespace kx::docx_writer {
namespace {

// In the order of ECMA-376 17.3.2.28.
// clang-format off
constexpr std::string_view kRunProperties[] = {
    "rStyle", "rFonts", "b", "bCs", "i", "iCs", "caps", "smallCaps", "strike", "dstrike", "outline", "shadow",
    "emboss", "imprint", "noProof", "snapToGrid", "vanish", "webHidden", "color", "spacing", "w", "kern",
    "position", "sz", "szCs", "highlight", "u", "effect", "bdr", "shd", "fitText", "vertAlign", "rtl", "cs",
    "em", "lang", "eastAsianLayout", "specVanish", "oMath"};
// clang-format on

std::u16string TextOfRun(XmlSource run) {
    std::string text;
    for (const XmlSource& each : run.children("t")) text += each.characters();
    std::u16string shown = WithUsualLetters(Utf8ToUtf16(text));
    std::erase(shown, u'&');  // the marks at which equations stand below each other
    return shown;
}

// A math run can hold two kinds of rPr. The one named w:rPr is rebuilt, an rPr with another prefix
// stays in front of it and the rest follows, so m:rPr, w:rPr, m:t keep this order.
std::string WithProperties(XmlSource run, XmlSource changed) {
    XmlSource former;
    std::string before, behind;  // of its other children
    for (const XmlSource& child : run.children()) {
        const bool isBefore = child.name() == "rPr";
        if (child.qualifiedName() == "w:rPr")
            former = child;
        else
            (isBefore ? before : behind) += child.text;
    }
    // A changed property wins over the former one of the same name. With former b and sz 24 and
    // changed sz 28, the result is b, then sz 28.
    std::string properties;
    for (const std::string_view name : kRunProperties)
        properties += changed.child(name) ? changed.child(name).text : former.child(name).text;
    for (const XmlSource& other : former.children())
        if (std::ranges::count(kRunProperties, other.name()) == 0) properties += other.text;
    return run.withContent(before + "<w:rPr>" + properties + "</w:rPr>" + behind);
}

int32_t LookOf(const CTextChar& cell) { return cell.attrIndex; }

}  // namespace

std::string WithNewLook(const CWpDocument& document, std::string markup, std::span<const CTextChar> shown,
                        std::span<const int32_t> looks) {
    // Without one look per character nothing can be compared, and equal looks mean that nothing
    // changed.
    if (shown.size() != looks.size() || std::ranges::equal(shown, looks, {}, LookOf)) return markup;
    std::u16string text;
    // One unit per character keeps a position in the text equal to the index in `shown` and
    // `looks`.
    for (const CTextChar& cell : shown) text += static_cast<char16_t>(cell.code);
    const std::string whole = "<kept>" + markup + "</kept>";
    const std::string changed =
        XmlSource{whole}.withDescendants("r", [&, next = size_t{0}](XmlSource run) mutable {
            const std::u16string own = TextOfRun(run);
            // The search starts behind the previous match, so equal runs get their own characters:
            // in "x+x" the second "x" is found at 2, not at 0. A run that isn't found stays as it
            // is and doesn't move the start.
            const size_t place = own.empty() ? text.npos : text.find(own, next);
            if (place == text.npos) return std::string(run.text);
            next = place + own.size();
            const std::string properties = ElementText([&](XmlElementNode& root) {
                WriteChangedRunProperties(
                    root.addChildElement("w:rPr"), document, document.getCharAttr(shown[place]),
                    document.m_CharAttrPool.get(looks[place]), false, Background::highlight);
            });
            const XmlSource difference{properties};
            return difference.children().empty() ? std::string(run.text) : WithProperties(run, difference);
        });
    return std::string(XmlSource{changed}.content());
}

std::vector<int32_t> LooksInStyle(CWpDocument& document, std::span<const int32_t> looks,
                                  const CCharAttr& former, const CCharAttr& style) {
    std::vector<int32_t> changed;
    for (const int32_t look : looks) {
        CCharAttr attr = document.m_CharAttrPool.get(look);
        uint32_t inherited = kMaskAllCharFields & ~(kMaskFonts | kMaskFontLatin);  // formulas have their own
        // Narrows the mask to the fields in which the look agrees with the former style. These
        // follow the new style, while a field set differently, such as bold in a plain style,
        // stays.
        CCharAttr(attr).intersectMask(former, inherited);
        attr.applyMasked(style, inherited);
        changed.push_back(document.m_CharAttrPool.findOrAdd(attr));
    }
    return changed;
}

}  // namespace kx::docx_writer
