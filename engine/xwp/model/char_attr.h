// How a character looks: the record, the document's pool of them, and the form with a mask that styles and
// formatting commands use.
#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/xwp/model/attr_pool.h"
#include "engine/xwp/model/text_char.h"

namespace kx {

enum CharEffect : uint16_t {
    kSuperscript = 0x0001,
    kSubscript = 0x0002,
    kImprint = 0x0004,  // never together with emboss
    kEmboss = 0x0008,
    kInverse = 0x0040,  // text and background colour change places
    kOutline = 0x0080,
    kShadowVariant = 0x0300,
    kShadowOption = 0x0400,
    kShadow = 0x0800,
    kStrikeThrough = 0x1000,
    kUnderline = 0x2000,
    kItalic = 0x4000,
    kBold = 0x8000,

    kScript = kSuperscript | kSubscript,
    kShadowGroup = kShadow | kShadowOption | kShadowVariant,
};

// The fields that a change or a style defines.
enum CharMask : uint32_t {
    kMaskFonts = 0x1,  // both from the source's fontIdFar
    kMaskFontLatin = 0x2,
    kMaskSizes = 0x4,  // both from the source's size
    kMaskSizeLatin = 0x8,
    kMaskPlain = 0x10,  // a source without effects clears those of the target
    kMaskBold = 0x20,
    kMaskItalic = 0x40,
    kMaskUnderline = 0x80,
    kMaskStrikeThrough = 0x100,
    kMaskOutline = 0x200,
    kMaskInverse = 0x400,
    kMaskShadow = 0x800,
    kMaskShadowOption = 0x1000,
    kMaskShadowVariant = 0x2000,
    kMaskScript = 0x4000,
    kMaskWidthScale = 0x8000,
    kMaskTextColor = 0x20000,
    kMaskBackColor = 0x40000,
    kMaskShaded = 0x80000,
    kMaskStyleId = 0x100000,
    kMaskVerticalOffset = 0x200000,
    kMaskEmboss = 0x400000,
    kMaskImprint = 0x800000,
    kMaskLetterSpacing = 0x1000000,
    kMaskAllCharFields = 0x1FFFFFF,
};

enum class SizeStep : uint8_t { none, grow, shrink };

// What somebody did to a character while changes were tracked. It is drawn as a mark, and is no look of its
// own.
enum class TrackedChange : uint8_t { none, inserted, deleted };

// The numbers of engine/common/text/language.h, 0 for none. Which one a character has depends on its script.
struct TextLanguages {
    uint16_t latin = 0;
    uint16_t eastAsian = 0;
    uint16_t complexScript = 0;

    friend bool operator==(const TextLanguages&, const TextLanguages&) = default;
};

struct CCharAttr {
    int32_t fontIdFar = 0;  // in the document's font table: for East Asian text
    int32_t fontIdLatin = 0;
    uint16_t size = 200;      // twips; for characters from U+0100 on
    uint16_t size2 = 200;     // for those below
    uint16_t effects = 0;     // CharEffect
    uint16_t widthScale = 0;  // percent; 0 is 100
    uint16_t widthScale2 = 0;
    int16_t letterSpacing = 0;    // after each character, percent of its advance
    bool spacingInTwips = false;  // letterSpacing is a length
    uint16_t verticalOffset = 0;
    int32_t styleId = 0;  // character style, 0 for none
    // That of `size` before the text was made smaller to fit its slide; 0 when it is shown as it is.
    uint16_t ownSize = 0;
    TrackedChange tracked = TrackedChange::none;
    TextLanguages languages;

    uint32_t textColor = 0;  // 0x00BBGGRR
    uint32_t backColor = 0xFFFFFF;
    uint8_t shaded = 0;  // backColor is painted

    bool smallCaps = false;
    bool allCaps = false;
    bool hidden = false;  // kept for the file, but neither measured nor drawn
    bool rightToLeft = false;
    // In vertical text.
    bool noAdvance = false;
    bool pairsInOneCell = false;  // ASCII letters and digits
    bool sideways = false;
    // Of a date in the text.
    uint8_t dateFormat = 0;
    uint8_t dateLanguage = 0;

    // Takes the masked fields of another record. With a step the sizes grow or shrink by a point instead.
    void applyMasked(const CCharAttr& source, uint32_t mask, SizeStep step = SizeStep::none);
    // Narrows a mask to the fields in which the two agree; false when none is left. To find what a run of
    // characters has in common, start with a copy of the first one's attribute and go on with every other:
    // the copy takes on the first shadow met, against which later ones are compared.
    bool intersectMask(const CCharAttr& other, uint32_t& mask);
    // Whether the other has every effect that this one has.
    bool effectsContainedIn(const CCharAttr& other) const { return (effects & ~other.effects) == 0; }

    friend bool operator==(const CCharAttr&, const CCharAttr&) = default;
};

size_t HashAttr(const CCharAttr& attr);

class CCharAttrPool : public AttrPool<CCharAttr> {};

struct CCharFormat {
    CCharAttr attr;
    uint32_t mask = 0;  // CharMask

    void applyTo(CCharAttr& target) const { target.applyMasked(attr, mask); }
    friend bool operator==(const CCharFormat&, const CCharFormat&) = default;
};

// A page number or date in the text, which is measured and drawn as its formatted text.
bool IsFieldResultChar(const CTextChar& cell);

}  // namespace kx
