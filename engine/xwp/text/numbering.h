// The definitions of lists: up to nine levels, each with its number or bullet and the text around that. Lines
// have the number of their definition in the document's table, from 1 (CLine::m_nBulletId).
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/text/number_format.h"

namespace kx {

class CLine;
class CWpDocument;
struct CImagePoolEntry;

struct CNumberingLevel {
    int32_t firstLineIndent = 0;  // twips
    int32_t leftIndent = 0;
    char16_t bulletChar = 0;  // of the format `bullet`
    NumberFormat format = NumberFormat::decimal;
    bool includePrevious = false;  // the label starts with those of the levels before
    RefString prefix;
    RefString suffix;
    std::shared_ptr<CImagePoolEntry> bulletPicture = nullptr;  // shown instead of the character
    ParaAlign align = ParaAlign::left;  // whether the label begins, ends or has its middle at its place
    // Between the label and the text, 0 for nothing; without one it is that of the other levels.
    std::optional<char16_t> separator = std::nullopt;
    // The whole label, with the codes 0 to 8 in place of the numbers of these levels. Given where it is not
    // made of the labels before and the parts above, such as "Section 1.1" below "Article 1".
    std::optional<RefString> pattern = std::nullopt;
    bool isAllDecimal = false;  // a pattern shows the numbers of all levels as decimal ones
    RefString bulletFont = {};  // of the format `bullet`; without one it is that of the list's labels
    // The numbers begin again after an item of a level above this one: 0 for never.
    uint8_t restartLevel = 9;
    int32_t start = 1;  // the number with which they begin

    RefString formatLabel(int32_t number, bool withPrefix = true, bool withSuffix = true) const;
    friend bool operator==(const CNumberingLevel&, const CNumberingLevel&) = default;
};

struct CNumberingDef {
    uint8_t kind = 0;
    uint8_t presetNumber = 0;  // that it was made from, 0 for none
    uint32_t labelAttrMask = 0;
    CCharAttr labelAttr;
    RefString fontName1;
    RefString fontName2;
    std::vector<CNumberingLevel> levels;

    // The first level in place of a missing one; null when there are no levels.
    const CNumberingLevel* getLevel(int32_t level) const;
    // Where its items begin. Each level that is missing stands deeper than the one above it.
    int32_t getIndentOfLevel(int32_t level) const;
    // The first level whose number is part of the label of this one.
    int32_t getChainStart(int32_t level) const;
    // Of the level's bullet; empty for numbers, and for one in the font of the text.
    RefString getBulletFont(int32_t level) const;
    // With which number a level begins.
    int32_t getStart(int32_t level) const;
    // Whether the numbers of a level begin again after an item of another one.
    bool restartsAfter(int32_t level, int32_t other) const;
    // For a list whose first item is on this level, below others that it does not have.
    void beginBelow(int32_t level, std::span<const int32_t> numbers);
    // As CNumberingLevel::pattern, for any level. A bullet is the character itself.
    std::u16string getPattern(int32_t level) const;
    // Each level has its counter. Empty for a level that is missing.
    RefString buildLabel(int32_t level, std::span<const int32_t> counters, bool withFirstPrefix = true,
                         bool withLastSuffix = true) const;
    // The same for an item: on a level that is missing its label looks like those of the first one.
    RefString buildItemLabel(int32_t level, std::span<const int32_t> numbers) const;
    // Changes the attributes of a paragraph's text to those of its label.
    void applyLabelFonts(CWpDocument& document, CCharAttr& attr, bool keepFonts) const;

    friend bool operator==(const CNumberingDef&, const CNumberingDef&) = default;
};

// Bullets are 1 to 5, numberings 11 to 15. Without levels for any other number.
CNumberingDef buildPreset(int32_t presetNumber, const RefString& fontName);
// The preset that a level looks like, wherever its list comes from. 0 for none.
int32_t findPreset(const CNumberingDef& definition, int32_t level);

class CNumberingTable {
public:
    // The index of an equal definition, which is added when there is none.
    int32_t findOrAdd(const CNumberingDef& definition);
    // For readers whose file numbers its lists.
    void append(const CNumberingDef& definition) { m_Definitions.push_back(definition); }
    int32_t getCount() const { return static_cast<int32_t>(m_Definitions.size()); }
    const CNumberingDef* getAt(int32_t index) const;  // null outside

private:
    std::deque<CNumberingDef> m_Definitions;  // which stay where they are while it grows
};

// Whether the line has nothing but the label of its list.
bool IsEmptyItem(const CLine& line);

// The letters of slides are of any size, and their labels grow with them: an item that hangs does so far
// enough for a bullet, or a number of two digits.
void giveRoomToSlideLabel(const CNumberingLevel& label, const CCharAttr& letters, CParaAttr& item);

// Makes a paragraph part of a list, with the indents of its level. The caller must add the label. Does
// nothing for a level outside 0 to 8.
void setParagraphNumbering(CWpDocument& document, CLine& line, const CNumberingDef& definition, int level);

}  // namespace kx
