// The named styles of a document. A line has the id of its paragraph style, a character attribute that of its
// character style.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/numbering.h"

namespace kx {

class CLine;
class CRange;
class CWpDocument;

// A new style is a copy of the standard one.
struct CStyle {
    enum class Type : uint8_t { paragraph = 0, character = 1 };
    enum class Numbering : uint8_t { none = 0, bullets = 1, numbers = 2, other = 3 };

    int32_t id = 1;
    RefString name = "Standard";
    Type styleType = Type::paragraph;
    int32_t baseId = 1;     // 0 for none
    int32_t nextId = 1;     // of the paragraph that Enter begins behind one of this style
    RefString fontNameFar;  // for East Asian text
    RefString fontNameLatin;
    CCharFormat charFormat{{}, kMaskAllCharFields};
    CParaFormat paraFormat{{}, kMaskAllParaFields};
    // Of list paragraphs.
    Numbering numberingKind = Numbering::none;
    std::optional<CNumberingDef> numbering;
    uint8_t numberingLevel = 0;

    // Takes over all attributes that another style defines.
    void mergeSetAttributes(const CStyle& source) {
        charFormat.attr.applyMasked(source.charFormat.attr, source.charFormat.mask & ~kMaskPlain);
        charFormat.mask |= source.charFormat.mask & ~kMaskPlain;
        paraFormat.applyMasked(source.paraFormat, source.paraFormat.mask);
        paraFormat.mask |= source.paraFormat.mask;
    }
    // Whether text looks the same in both.
    bool sameFormat(const CStyle& other) const {
        return charFormat == other.charFormat && paraFormat == other.paraFormat;
    }
};

class CStyleList {
public:
    // With the standard style, which has the id 1, and the built-in ones.
    CStyleList() { reset(); }
    CStyleList(const CStyleList& other) { *this = other; }
    CStyleList& operator=(const CStyleList& other);
    void reset();

    // Adds a copy with the lowest free id and returns the id; 0 when there is a style of this name.
    int32_t addStyle(const CStyle& style);
    // The same without this condition: two styles of a file may have one name.
    int32_t append(const CStyle& style);
    bool removeById(int32_t id);
    void removeAll() { m_Styles.clear(); }

    CStyle* findById(int32_t id) const;
    CStyle* findByName(const RefString& name) const;
    // The app's own styles are in every document. Where its file has the same one, such as a heading or that
    // of plain text, this is meant. Null for an unknown id.
    const CStyle* findMeant(int32_t id) const;
    // The style in which text goes on behind a paragraph of this one; null when that is the same.
    const CStyle* findNext(int32_t id) const;
    // For readers: the style of the file's paragraphs without another. The app's own styles get its fonts.
    void setPlain(int32_t id);
    int32_t getCount() const { return static_cast<int32_t>(m_Styles.size()); }
    auto begin() const { return m_Styles.begin(); }
    auto end() const { return m_Styles.end(); }

    // Adds the styles' fonts to the document's font table. To be called when all styles are read.
    void resolveFontNames(CWpDocument& document);
    // The attributes that a style or its base style defines. The base of the base style is ignored.
    CCharFormat resolveCharFormat(const CStyle& style) const;
    CParaFormat resolveParaFormat(const CStyle& style) const;

private:
    const CStyle* baseOf(const CStyle& style) const;

    std::vector<std::unique_ptr<CStyle>> m_Styles;  // by ascending id
    int32_t m_nPlain = CStyle().id;
};

// The whole format of a paragraph that has nothing but this style, in the direction and the grid of the text
// beside it.
CParaAttr getFormatOfStyle(const CWpDocument& document, const CStyle& style, const CLine& beside);

// Applies a style and its formats to the characters of a range or, for a paragraph style, to whole
// paragraphs. Like every edit it only marks the lines as dirty. False for an invalid range or style.
bool applyStyleToRange(CWpDocument& document, const CRange& range, int32_t styleId);

}  // namespace kx
