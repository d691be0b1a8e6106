/*
 * Reads CSS declarations into a set of optional values, and works out from these what an element
 * looks like. The text is split at semicolons, each property is looked up in a sorted table of
 * readers, and a name that is not there is offered to the borders. A reader writes its members
 * directly; an empty member means that no rule spoke, so merge can lay the values of one rule over
 * those of another. Once the last rule is merged, finish turns root-relative lengths into twips
 * and settles the background, which merge does not carry over.
 */
#include "engine/html/css/declarations.h"

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/font/font_names.h"
#include "engine/image/font/text_measure.h"
#include "engine/xwp/model/char_attr.h"

namespace kx::html {

namespace {

using Values = CssComputedValues;
using Reader = void (*)(Values&, std::string_view);

// Weights from 600 up count as bold. Words that are not listed, such as "bolder", leave the value
// as it was.
constexpr Keyword<bool> kWeights[] = {{"bold", true}, {"600", true},  {"700", true},     {"800", true},
                                      {"900", true},  {"100", false}, {"normal", false}, {"200", false},
                                      {"300", false}, {"400", false}, {"500", false}};
constexpr Keyword<bool> kSlants[] = {{"italic", true}, {"oblique", true}, {"normal", false}};
constexpr Keyword<bool> kDirections[] = {{"rtl", true}, {"ltr", false}};
constexpr Keyword<bool> kVisibilities[] = {{"hidden", true}, {"visible", false}};
// "nowrap" treats blanks as "normal" does; that its lines must not wrap is not recorded here.
constexpr Keyword<WhiteSpace> kWhiteSpaces[] = {
    {"normal", WhiteSpace::collapses},   {"nowrap", WhiteSpace::collapses},
    {"pre", WhiteSpace::stays},          {"pre-wrap", WhiteSpace::stays},
    {"break-spaces", WhiteSpace::stays}, {"pre-line", WhiteSpace::keepsLines}};
// Left, right, recto and verso just ask for a new page, whichever side it falls on.
constexpr Keyword<bool> kPageBreaks[] = {{"always", true}, {"page", true},  {"left", true},
                                         {"right", true},  {"recto", true}, {"verso", true},
                                         {"auto", false},  {"avoid", false}};
// "none" needs a value of its own to override the float of another rule, and justify, which is no
// side to float to, serves as that value.
constexpr Keyword<ParaAlign> kFloats[] = {
    {"left", ParaAlign::left}, {"right", ParaAlign::right}, {"none", ParaAlign::justify}};
constexpr Keyword<Position> kPositions[] = {
    {"static", Position::inFlow}, {"relative", Position::relative}, {"absolute", Position::absolute}};

// The member and its table are template arguments, so that each instance is a plain function which
// fits into the table of properties. An unknown word leaves the member alone.
template <auto member, const auto& keywords>
void ReadKeyword(Values& values, std::string_view text) {
    SetIfGiven(values.*member, FindKeyword(keywords, text));
}

// The same for values that need a parser instead of a table.
template <auto member, auto parse>
void Read(Values& values, std::string_view text) {
    SetIfGiven(values.*member, parse(text));
}

// "auto" gets a kind of its own, by which isHidden tells an automatic height from a height of
// zero.
Values::Length ReadBoxLength(std::string_view text) {
    return EqualsNoCase(text, "auto") ? CssLength{CssLength::Kind::automatic} : makeCssLength(text);
}

template <auto box, Side side>
void ReadSide(Values& values, std::string_view text) {
    SetIfGiven((values.*box)[side], ReadBoxLength(text));
}

// Takes one to four words in the order of CSS: "1px 2px 3px" sets top 1px, right 2px and bottom
// 3px, and left takes the 2px of right. All four sides are written, with a default length for a
// word that can't be read.
template <auto box>
void parseBoxLengths(Values& values, std::string_view text) {
    const std::vector<std::string_view> words = Split(text);
    if (words.empty()) return;
    for (Side side : kSides)
        (values.*box)[side] = ReadBoxLength(words[ValueOfSide(side, words.size())]).value_or(CssLength());
}

// A given colour that paints nothing. Unlike an empty member, it overrides the background of an
// earlier rule when values are merged.
constexpr TranslucentColor kTransparent{kNoColor};

// "100% 2px"
void ReadBackgroundSize(Values& values, std::string_view text) {
    constexpr int32_t kFontSize = 240, kThinnest = 60;
    const std::vector<std::string_view> words = Split(text);
    // The second word is the height. In "100% 2px" it is 2px, or 30 twips, which is within the
    // limit of 60 and makes the gradient thin. A single word leaves the height open, so the
    // gradient is not thin.
    const Values::Length height = words.size() > 1 ? makeCssLength(words[1]) : std::nullopt;
    values.isGradientThin = height && height->cssLengthToTwips(kFontSize, kFontSize) <= kThinnest;
}

void ReadBackgroundRepeat(Values& values, std::string_view text) {
    // What counts is repetition downwards: a thin gradient that repeats that way fills the
    // element, while one that doesn't is a mere line, which backgroundOn leaves out.
    values.isGradientRepeated = !EqualsNoCase(text, "no-repeat") && !EqualsNoCase(text, "repeat-x");
}

// Browsers ignore a background with a function that they don't know. So may be a variable.
bool IsKnownBackground(std::string_view text) {
    // Relies on JoinArguments having made each function one word. "var(--x)" is none of the known
    // functions, so the whole value is rejected and an earlier background stays.
    const std::vector<std::string_view> words = Split(text);
    return std::ranges::all_of(words, [](std::string_view word) {
        const auto has = [&](std::string_view function) { return FindNoCase(word, function) != word.npos; };
        return !has("(") || IsColorFunction(word) || has("-gradient(") || has("url(") || has("image-set(");
    });
}

void ReadBackgroundColor(Values& values, std::string_view text) {
    if (IsKnownBackground(text)) values.backgroundColor = ParseTranslucentColor(text).value_or(kTransparent);
}

void ReadBackgroundPicture(Values& values, std::string_view text) {
    // Reset first, so that "none" or a picture from a url takes back the gradient of an earlier
    // rule. Of several gradients the first one counts.
    values.gradient = kTransparent;
    for (const std::string_view word : Split(text))
        if (FindNoCase(word, "-gradient(") != word.npos)
            return SetIfGiven(values.gradient, ParseGradient(word));
}

// "linear-gradient(red,red) 0 100%/100% 2px no-repeat". Without a colour it takes back that of another rule.
void ReadBackground(Values& values, std::string_view text) {
    if (!IsKnownBackground(text)) return;
    ReadBackgroundPicture(values, text);
    // The shorthand also resets what it doesn't mention. These defaults must come before the loop
    // and the reading of the size, which overwrite them.
    values.isGradientThin = false;
    values.isGradientRepeated = true;
    values.backgroundColor = kTransparent;
    bool isSize = false;
    std::string size;
    for (const std::string_view word : Split(text)) {
        const bool isFunction = word.find('(') != word.npos;
        // Slashes inside a function, as in a path in url(), don't introduce a size.
        const size_t slash = isFunction ? word.npos : word.find('/');
        // Collects what follows the slash. In "0 100%/100% 2px no-repeat" the size starts as
        // "100%" and grows to "100% 2px no-repeat", of which ReadBackgroundSize looks at the
        // second word. The append stands before the test for a slash, or the word with the slash
        // would be added twice.
        if (isSize) size.append(" ").append(word);
        if (slash != word.npos) size = word.substr(slash + 1);
        isSize |= slash != word.npos;
        // Compares the beginning alone, since a comma before the next layer may cling to the word.
        if (StartsNoCase(word, "no-repeat") || StartsNoCase(word, "repeat-x"))
            values.isGradientRepeated = false;
        if (const auto color = ParseTranslucentColor(word)) values.backgroundColor = color;
    }
    if (isSize) ReadBackgroundSize(values, size);
}

// Takes effect in finish, where the background becomes the colour of the text.
void ReadBackgroundClip(Values& values, std::string_view text) {
    values.clipsToText = EqualsNoCase(text, "text");
}

// Any other value overrides a "none" of another rule.
void ReadDisplay(Values& values, std::string_view text) {
    constexpr Keyword<Display> kDisplays[] = {{"none", Display::none},
                                              {"block", Display::block},
                                              {"inline", Display::inText},
                                              {"inline-block", Display::inlineBlock},
                                              {"inline-table", Display::inlineBlock},
                                              {"flex", Display::separate},
                                              {"inline-flex", Display::separate},
                                              {"grid", Display::separate},
                                              {"inline-grid", Display::separate},
                                              {"table-row", Display::separate}};
    values.display = FindKeyword(kDisplays, text).value_or(Display::other);
}

// Only browsers know these families. A saved document needs the name of a typeface.
constexpr Keyword<std::string_view> kFamiliesOfBrowsers[] = {{"serif", "Times New Roman"},
                                                             {"sans-serif", "Arial"},
                                                             {"system-ui", "Arial"},
                                                             {"-apple-system", "Arial"},
                                                             {"BlinkMacSystemFont", "Arial"}};

// In place of a typeface that only some systems have, code keeps its columns.
std::string_view FamilyForCode(std::string_view families) {
    constexpr std::string_view kUsual[] = {"consolas", "courier", "courier new", "lucida console"};
    // Returns the first usual family in the list, spelled as in the page; lower case serves for
    // the comparison alone.
    for (const std::string_view family : Split(families, ","))
        if (std::ranges::count(kUsual, Lowered(Unquoted(family)))) return Unquoted(family);
    return "Courier New";
}

// In place of one that nobody knows, a text keeps its serifs.
std::string_view FamilyWithSerifs(std::string_view families) {
    for (const std::string_view family : Split(families, ","))
        if (FindFontId(Utf8ToUtf16(Unquoted(family))) != FontId::unknown) return Unquoted(family);
    // ReadFamily looks this word up among the families of browsers and gets the name of a
    // typeface.
    return "serif";
}

void ReadFamily(Values& values, std::string_view text) {
    // Without a comma rfind returns npos, and adding 1 wraps it to 0, so the last family is then
    // the whole text.
    const std::string_view last = Trimmed(text.substr(text.rfind(',') + 1));
    std::string_view others = text, first = Unquoted(TakeUpTo(others, ","));
    // A typeface that has a glyph for "a" is taken to be installed. Otherwise the generic family
    // at the end of the list decides which replacement is looked for.
    const bool isOnDevice = CTextMeasure::hasGlyph(Utf8ToUtf16(first), u'a');
    if (!isOnDevice && EqualsNoCase(last, "monospace"))
        first = FamilyForCode(text);
    else if (!isOnDevice && EqualsNoCase(last, "serif"))
        first = FamilyWithSerifs(text);
    // "inherit" and a variable name no typeface, so they set nothing.
    const bool isName = !first.empty() && !EqualsNoCase(first, "inherit") && !first.starts_with("var(");
    if (values.fontFamily || !isName) return;
    values.fontFamily = FindKeyword(kFamiliesOfBrowsers, first).value_or(first);
    // True for the keyword standing alone, not for a list that ends with it.
    values.isMonospace = EqualsNoCase(Trimmed(text), "monospace");
}

void ReadListStyle(Values& values, std::string_view text) {
    const size_t quote = text.find_first_of("'\"");
    // A quote right behind a parenthesis belongs to url('...') and is no marker.
    if (quote != text.npos && (quote == 0 || text[quote - 1] != '(')) {
        // Reaches to the last quote of the same kind and keeps both: for "- " in quotes that is
        // four characters. The quotes tell a text from a keyword, which is stored bare and in
        // lower case below.
        values.listMarker = text.substr(quote, text.rfind(text[quote]) - quote + 1);
        return;
    }
    // The value may also contain a position and a picture.
    for (std::string_view word : Split(text)) {
        if (!EqualsNoCase(word, "inside") && !EqualsNoCase(word, "outside") && !StartsNoCase(word, "url("))
            values.listMarker = Lowered(word);
    }
}

template <auto member>
void ReadText(Values& values, std::string_view text) {
    values.*member = text;
}

// Just full transparency matters; an opacity of 0.5 still counts as visible.
void ReadOpacity(Values& values, std::string_view text) { values.isTransparent = StrToDouble(text) == 0; }

void ReadAnimation(Values& values, std::string_view text) { values.isAnimated = !EqualsNoCase(text, "none"); }

void ReadOverflow(Values& values, std::string_view text) {
    values.clipsOverflow = StartsNoCase(text, "hidden") || StartsNoCase(text, "clip");
}

void ReadTextTransform(Values& values, std::string_view text) {
    values.upperCase = EqualsNoCase(text, "uppercase");
}

void ReadDecoration(Values& values, std::string_view text) {
    for (std::string_view word : Split(text)) {
        if (EqualsNoCase(word, "underline")) values.underline = true;
        if (EqualsNoCase(word, "line-through")) values.strikeThrough = true;
        if (EqualsNoCase(word, "none")) values.underline = false;
    }
}

CssComputedValues::Length ParseLineHeight(std::string_view text) {
    // A plain number is a multiple of the font size in CSS, so "normal" grows with the text.
    constexpr CssLength kNormal{CssLength::Kind::number, 1.2};
    return EqualsNoCase(text, "normal") ? kNormal : makeCssLength(text);
}

CssComputedValues::Length ParseFontSize(std::string_view text) {
    using enum CssLength::Kind;
    // The absolute words run from 8 to 36 points. The relative ones are percentages, and nearly
    // cancel each other out: 120% of 83% is 99.6%.
    constexpr Keyword<CssLength> kSizes[] = {
        {"xx-small", {twips, 160}}, {"x-small", {twips, 200}},  {"small", {twips, 240}},
        {"medium", {twips, 280}},   {"large", {twips, 360}},    {"x-large", {twips, 480}},
        {"xx-large", {twips, 720}}, {"smaller", {percent, 83}}, {"larger", {percent, 120}}};
    const CssComputedValues::Length length = makeCssLength(text);
    return length ? length : FindKeyword(kSizes, text);
}

// "italic bold 12pt/14pt Arial". Without a size before the family it is invalid, and changes nothing.
void parseFontShorthand(Values& values, std::string_view text) {
    // Collected apart from the values, so that an invalid shorthand can be dropped halfway without
    // a trace.
    Values font;
    // Cuts the next word off the text, which thus shrinks to the family in the end. An exhausted
    // text gives an empty word, which ends the loop.
    const auto takeWord = [&] { return TakeUpTo(text = Trimmed(text), kBlanks); };
    std::string_view size = takeWord();
    for (; !size.empty(); size = takeWord()) {
        // "normal" is in both tables. As it is not true among the slants, it goes on to the
        // weights and is taken there, instead of ending the loop as if it were the size.
        if (FindKeyword(kSlants, size) == true)
            font.italic = true;
        else if (const auto bold = FindKeyword(kWeights, size))
            font.bold = bold;
        else if (!EqualsNoCase(size, "small-caps"))
            break;
    }
    // For "12pt/14pt" the size is cut off at the slash, and "14pt" remains as the line height.
    std::string_view height = size;
    font.fontSize = ParseFontSize(TakeUpTo(height, "/"));
    if (!font.fontSize || font.fontSize->value == 0) return;
    if (Trimmed(text).starts_with('/')) {  // with blanks around it
        TakeUpTo(text, "/");
        height = takeWord();
    }
    font.lineHeight = ParseLineHeight(height);
    values.merge(font);
    ReadFamily(values, text);
}

// "inherit" gives kNoColor rather than nothing, so that it overrides a colour from an earlier
// rule.
std::optional<uint32_t> ParseTextColor(std::string_view text) {
    const bool isInherited = EqualsNoCase(text, "inherit") || EqualsNoCase(text, "currentcolor");
    return isInherited ? std::optional(kNoColor) : parseHtmlColor(text);
}

// Keeps the number and ignores its unit.
std::optional<int32_t> ParseInteger(std::string_view text) {
    const std::optional<CssLength> number = makeCssLength(text);
    return number ? std::optional(ClampTwips(number->value)) : std::nullopt;
}

void ReadFlip(Values& values, std::string_view text) {
    // Both members are written each time, so "x" also takes back a vertical flip.
    values.flipH = text.find('x') != text.npos;
    values.flipV = text.find('y') != text.npos;
}

// The alignment of text, or of the contents of a cell.
void ReadVerticalAlign(Values& values, std::string_view text) {
    constexpr Keyword<uint16_t> kScripts[] = {{"sub", kSubscript}, {"super", kSuperscript}, {"baseline", 0}};
    constexpr Keyword<int32_t> kAnchors[] = {{"top", 0}, {"middle", 1}, {"bottom", 2}};
    // The two tables share no word, so one value changes either the script or the anchor.
    // "baseline" is 0 rather than missing, to undo a "sub" or "super" of another rule.
    SetIfGiven(values.script, FindKeyword(kScripts, text));
    SetIfGiven(values.textAnchor, FindKeyword(kAnchors, text));
}

// Only knows the functions that the export writes. They are applied from the last to the first: the box is
// mirrored before it is rotated.
void ReadTransform(Values& values, std::string_view text) {
    constexpr std::string_view kRotate = "rotate(";
    const bool flipH = text.find("scaleX(-1)") != text.npos, flipV = text.find("scaleY(-1)") != text.npos;
    if (const size_t at = text.find(kRotate); at != text.npos) {
        const int32_t degrees = ParseDecimal(text.substr(at + kRotate.size()));
        // A single mirror reverses the sense of the angle: "rotate(30deg) scaleX(-1)" is stored as
        // -30 with flipH. Two mirrors amount to a half turn and keep the sense, so the angle stays
        // 30. WrapSub avoids the overflow of negating the lowest integer.
        values.rotation = flipH == flipV ? degrees : WrapSub(0, degrees);
    }
    values.flipH = flipH;
    values.flipV = flipV;
}

// "rect(top, right, bottom, left)", which counts for boxes out of the flow only.
void ReadClip(Values& values, std::string_view text) {
    TakeUpTo(text, "(");
    // JoinArguments has put commas in place of blanks, so both ways of writing the list are split
    // alike.
    const std::vector<std::string_view> sides = Split(text, " ,)");
    const auto meet = [&](size_t first, size_t second) {
        const CssComputedValues::Length a = makeCssLength(sides[first]), b = makeCssLength(sides[second]);
        return a && b && b->value <= a->value;
    };
    // Nothing is left to see if the bottom edge is not below the top one, or the right edge not
    // beyond the left: "rect(1px, 1px, 1px, 1px)" is clipped away. The count is tested first
    // because meet indexes the four sides. An "auto" edge has no length and never meets another.
    values.isClippedAway = sides.size() == 4 && (meet(0, 2) || meet(3, 1));
}

// "inset(50%)"
void ReadClipPath(Values& values, std::string_view text) {
    const bool isInset = EqualsNoCase(TakeUpTo(text, "("), "inset");
    const CssComputedValues::Length inset = makeCssLength(TakeUpTo(text, " ,)"));
    // From 50% on, opposite edges meet whatever the size of the box. For an inset in other units
    // that size would be needed, so it doesn't count.
    values.isClippedAway = isInset && inset && inset->kind == CssLength::Kind::percent && inset->value >= 50;
}

}  // namespace

std::optional<ClearedSides> ParseClear(std::string_view text) {
    // "both" is the word of CSS, "all" that of the clear attribute in HTML.
    constexpr Keyword<ClearedSides> kSides[] = {{"none", kClearsNone},
                                                {"left", kClearsLeft},
                                                {"right", kClearsRight},
                                                {"both", kClearsBoth},
                                                {"all", kClearsBoth}};
    return FindKeyword(kSides, text);
}

namespace {

// In ascending order. Borders are read by CssBorderBox.
constexpr Keyword<Reader> kProperties[] = {
    {"-webkit-background-clip", ReadBackgroundClip},
    {"animation", ReadAnimation},
    {"animation-name", ReadAnimation},
    {"background", ReadBackground},
    {"background-clip", ReadBackgroundClip},
    {"background-color", ReadBackgroundColor},
    {"background-image", ReadBackgroundPicture},
    {"background-repeat", ReadBackgroundRepeat},
    {"background-size", ReadBackgroundSize},
    {"break-after", ReadKeyword<&Values::endsPage, kPageBreaks>},
    {"break-before", ReadKeyword<&Values::beginsPage, kPageBreaks>},
    {"clear", Read<&Values::clear, ParseClear>},
    {"clip", ReadClip},
    {"clip-path", ReadClipPath},
    {"color", Read<&Values::color, ParseTextColor>},
    {"content", ReadText<&Values::content>},
    {"counter-increment", ReadText<&Values::counterIncrement>},
    {"counter-reset", ReadText<&Values::counterReset>},
    {"direction", ReadKeyword<&Values::rightToLeft, kDirections>},
    {"display", ReadDisplay},
    {"flip", ReadFlip},
    {"float", ReadKeyword<&Values::floatSide, kFloats>},
    {"font", parseFontShorthand},
    {"font-family", ReadFamily},
    {"font-size", Read<&Values::fontSize, ParseFontSize>},
    {"font-style", ReadKeyword<&Values::italic, kSlants>},
    {"font-weight", ReadKeyword<&Values::bold, kWeights>},
    {"height", Read<&Values::height, ReadBoxLength>},
    {"layer-background-color", ReadBackground},
    {"left", Read<&Values::left, makeCssLength>},
    {"letter-spacing", Read<&Values::letterSpacing, makeCssLength>},
    {"line-height", Read<&Values::lineHeight, ParseLineHeight>},
    {"list-style", ReadListStyle},
    {"list-style-type", ReadListStyle},
    {"margin", parseBoxLengths<&Values::margin>},
    {"margin-bottom", ReadSide<&Values::margin, kBottom>},
    {"margin-left", ReadSide<&Values::margin, kLeft>},
    {"margin-right", ReadSide<&Values::margin, kRight>},
    {"margin-top", ReadSide<&Values::margin, kTop>},
    {"max-height", Read<&Values::maxHeight, makeCssLength>},
    {"max-width", Read<&Values::maxWidth, makeCssLength>},
    {"min-width", Read<&Values::minWidth, makeCssLength>},
    {"mso-hansi-font-family", ReadFamily},
    {"opacity", ReadOpacity},
    {"overflow", ReadOverflow},
    {"overflow-y", ReadOverflow},
    {"padding", parseBoxLengths<&Values::padding>},
    {"padding-bottom", ReadSide<&Values::padding, kBottom>},
    {"padding-left", ReadSide<&Values::padding, kLeft>},
    {"padding-right", ReadSide<&Values::padding, kRight>},
    {"padding-top", ReadSide<&Values::padding, kTop>},
    {"page-break-after", ReadKeyword<&Values::endsPage, kPageBreaks>},
    {"page-break-before", ReadKeyword<&Values::beginsPage, kPageBreaks>},
    {"position", ReadKeyword<&Values::position, kPositions>},
    {"rotation", Read<&Values::rotation, ParseInteger>},
    {"text-align", Read<&Values::textAlign, parseAlignKeyword>},
    {"text-decoration", ReadDecoration},
    {"text-indent", Read<&Values::textIndent, makeCssLength>},
    {"text-transform", ReadTextTransform},
    {"top", Read<&Values::top, makeCssLength>},
    {"transform", ReadTransform},
    {"transition", ReadAnimation},
    {"underbasic", [](Values& values, std::string_view) { values.behindText = true; }},
    {"valign", Read<&Values::textAnchor, ParseInteger>},  // as we write it
    {"vertical-align", ReadVerticalAlign},
    {"visibility", ReadKeyword<&Values::invisible, kVisibilities>},
    {"white-space", ReadKeyword<&Values::whiteSpace, kWhiteSpaces>},
    {"width", Read<&Values::width, ReadBoxLength>},
    {"word-spacing", Read<&Values::wordSpacing, makeCssLength>},
    {"z-index", Read<&Values::zIndex, ParseInteger>},
};
// The lookup depends on the order, so a property added in the wrong place fails to compile.
static_assert(std::ranges::is_sorted(kProperties, {}, &Keyword<Reader>::name));

// Replaces blanks in parentheses with commas, so that a function is one word: "1px solid rgb(0,,0,,0)". Texts
// in quotes stay.
std::string JoinArguments(std::string_view text) {
    std::string joined;
    int depth = 0;
    char quote = 0;
    for (const char c : text) {
        // A parenthesis or quote left open must not spoil the declarations that follow.
        if (c == ';') {
            depth = quote = 0;
        } else if (quote != 0 || c == '"' || c == '\'') {
            // Outside quotes the character opens one; inside, the same character closes it, and
            // others, such as an apostrophe between double quotes, change nothing. Parentheses
            // within quotes come here too and are not counted.
            quote = quote == 0 ? c : quote == c ? 0 : quote;
        } else {
            depth += (c == '(') - (c == ')');
        }
        joined += depth > 0 && quote == 0 && IsSpaceChar(c) ? ',' : c;
    }
    return joined;
}

// Removes "!important" from the end of a value.
bool TakeImportance(std::string_view& value) {
    // Blanks after the mark are allowed, as in "! important". An exclamation mark with something
    // else behind it belongs to the value and stays.
    const size_t mark = value.rfind('!');
    const bool isImportant = mark != value.npos && EqualsNoCase(Trimmed(value.substr(mark + 1)), "important");
    if (isImportant) value = Trimmed(value.substr(0, mark));
    return isImportant;
}

}  // namespace

// With true, reads the declarations marked as important; with false, those without the mark; with
// nothing, both. Declarations are read in order, and most readers overwrite what an earlier one
// wrote.
void CssComputedValues::parseDeclarations(std::string_view text, std::optional<bool> isImportant) {
    // The copy is made just for texts with functions. It has to live until the loop ends, since
    // the text and the values cut from it point into it.
    const std::string joined = text.find('(') != text.npos ? JoinArguments(text) : std::string();
    if (!joined.empty()) text = joined;
    for (std::string_view value : Split(text, ";")) {
        // Cuts at the first colon, so further colons stay in the value. The name is lowered
        // because the table and CssBorderBox compare it as it is.
        const std::string property = Lowered(Trimmed(TakeUpTo(value, ":")));
        value = Trimmed(value);
        // TakeImportance stands first so that it runs even if both kinds are wanted: the readers
        // must not see the mark.
        const bool isOwn = TakeImportance(value) == isImportant.value_or(false) || !isImportant;
        if (value.empty() || !isOwn) continue;
        if (const std::optional<Reader> read = FindSorted(kProperties, property))
            (*read)(*this, value);
        else
            borders.read(property, value);
    }
}

void CssComputedValues::merge(const CssComputedValues& other) {
    // Copies each listed member that the other set has. A new member must be added to one of the
    // lists, or it is lost when rules are merged.
    const auto take = [&](auto... members) { (SetIfGiven(this->*members, other.*members), ...); };
    take(&Values::fontFamily, &Values::isMonospace, &Values::fontSize, &Values::bold, &Values::italic,
         &Values::underline, &Values::strikeThrough, &Values::color, &Values::backgroundColor,
         &Values::gradient, &Values::isGradientThin, &Values::isGradientRepeated, &Values::clipsToText,
         &Values::upperCase, &Values::script, &Values::letterSpacing);
    take(&Values::textAlign, &Values::rightToLeft, &Values::textIndent, &Values::lineHeight,
         &Values::wordSpacing, &Values::whiteSpace, &Values::listMarker, &Values::markerBeforeItem,
         &Values::content, &Values::counterReset, &Values::counterIncrement);
    take(&Values::display, &Values::invisible, &Values::isClippedAway, &Values::isTransparent,
         &Values::isAnimated, &Values::clipsOverflow, &Values::floatSide, &Values::clear, &Values::beginsPage,
         &Values::endsPage, &Values::position, &Values::left, &Values::top, &Values::width, &Values::minWidth,
         &Values::maxWidth, &Values::height, &Values::maxHeight, &Values::zIndex, &Values::behindText,
         &Values::textAnchor, &Values::rotation, &Values::flipH, &Values::flipV);
    // Side by side, so that "margin-left" of one rule and "margin-top" of another both survive.
    for (Side side : kSides) {
        SetIfGiven(margin[side], other.margin[side]);
        SetIfGiven(padding[side], other.padding[side]);
    }
    borders.merge(other.borders);
}

std::optional<uint32_t> CssComputedValues::backgroundOn(uint32_t behind) const {
    // A gradient with no word on its repetition repeats, as in CSS, so it is not taken for a line.
    const bool isLine = isGradientThin == true && isGradientRepeated == false;
    std::optional<uint32_t> shown;
    // From the bottom up: the gradient is laid over the colour if that is visible, otherwise over
    // what is behind. If neither layer shows, the result is empty and not the colour behind, so a
    // caller can tell that the element has no background of its own.
    for (const auto& layer : {backgroundColor, isLine ? std::nullopt : gradient})
        if (layer && layer->color != kNoColor) shown = layer->on(shown.value_or(behind));
    return shown;
}

bool CssComputedValues::isHidden() const {
    // Pages move texts for screen readers far off to the left or top. "-9999px" is beyond the 900
    // pixels, and so is "-100em", which is 24000 twips at the usual font size against 13500.
    constexpr int32_t kFarAway = -900 * kTwipsPerPixel, kUsualFontSize = 240;
    const auto isFar = [](const Length& place) {
        return place && place->cssLengthToTwips(kUsualFontSize, 0) <= kFarAway;
    };
    // Offsets and clipping hide a box only if it is positioned absolutely.
    const bool isOutOfSight =
        position == Position::absolute && (isClippedAway == true || isFar(left) || isFar(top));
    const auto isNone = [](const Length& length) {
        return length && length->kind != CssLength::Kind::automatic && length->value <= 0;
    };
    // Some make room for a picture by their padding alone.
    const auto isRoom = [](const Length& length) { return length && length->value > 0; };
    // A box of no height hides its contents only if it also clips them. With "padding-bottom: 56%"
    // it has room after all and is kept.
    const bool isFolded = clipsOverflow == true && (isNone(height) || isNone(maxHeight)) &&
                          !isRoom(padding[kTop]) && !isRoom(padding[kBottom]);
    // A transparent element with an animation or transition may be about to fade in, so its
    // contents are kept.
    const bool isFaded = isTransparent == true && isAnimated != true;
    return display == Display::none || invisible == true || isOutOfSight || isFolded || isFaded;
}

// To be called after the last merge, as the background is computed from the merged layers. It is
// mixed with white, as if the page were white.
void CssComputedValues::finish(int32_t rootFontSize) {
    resolveRootFontSizes(rootFontSize);
    background = backgroundOn(kWhite);
    if (clipsToText != true || !background) return;
    // The background shows through the letters alone, so its colour becomes that of the text, even
    // if the rule made the text transparent. The layers are cleared as well, or a later call of
    // backgroundOn would paint them behind the text.
    color = std::exchange(background, std::nullopt);
    backgroundColor = gradient = kTransparent;
}

void CssComputedValues::resolveRootFontSizes(int32_t twips) {
    const auto resolve = [twips](Length& length) {
        // With a root font size of 240 twips, 1.5 root sizes become 360 twips. The kind changes
        // too, so a second call leaves the length alone.
        if (length && length->kind == CssLength::Kind::rootFontSizes)
            length = CssLength{CssLength::Kind::twips, length->value * twips};
    };
    // A new member that holds a length must be added here, or it stays relative to the root.
    for (Length Values::*const member :
         {&Values::fontSize, &Values::letterSpacing, &Values::textIndent, &Values::lineHeight,
          &Values::wordSpacing, &Values::left, &Values::top, &Values::width, &Values::minWidth,
          &Values::maxWidth, &Values::height, &Values::maxHeight})
        resolve(this->*member);
    for (Side side : kSides) {
        resolve(margin[side]);
        resolve(padding[side]);
    }
}

}  // namespace kx::html
