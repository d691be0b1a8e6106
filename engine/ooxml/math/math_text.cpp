/*
 * Reads the XML of a formula event by event and builds MathLine objects from it. A stack holds the
 * open elements, above a root that stays: startElement pushes objects and their parts, properties
 * and text go to the top, and endElement pops an element and hands its result to the one around
 * it. A finished part is stored by name. A finished object is written by its function in kObjects,
 * which asks for the parts it needs, so inner content is complete before the outer is written.
 */
#include "engine/ooxml/math/math_text.h"

#include <algorithm>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/letter_case.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/common/xml/xml_values.h"
#include "engine/image/font/sign_fonts.h"
#include "engine/ooxml/math/math_letters.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {

namespace {

constexpr char16_t kBreak = u'\v';
constexpr std::string_view kParts[] = {"num", "den", "deg", "e", "sub", "sup", "lim", "fName"};

bool IsLetter(char16_t code) { return ToCapitalLetter(code) != code || ToSmallLetter(code) != code; }
bool IsArrow(char16_t code) { return code >= 0x2190 && code <= 0x21FF; }

// ---- What each object looks like in a line

void AddFraction(const MathElement& fraction, MathLine& line) {
    const MathLine above = fraction.part("num"), below = fraction.part("den");
    if (fraction.type == u"noBar") return line.addRows({{above}, {below}});
    line.addFraction(above, below);
}

void AddRoot(const MathElement& root, MathLine& line) { line.addRoot(root.part("deg"), root.part("e")); }

void AddScripts(const MathElement& scripts, MathLine& line) {
    line.addScripts(scripts.part("e"), scripts.part("sub"), scripts.part("sup"));
}

void AddLeadingScripts(const MathElement& scripts, MathLine& line) {
    line.addLeadingScripts(scripts.part("sub"), scripts.part("sup"), scripts.part("e"));
}

void AddLowerLimit(const MathElement& limit, MathLine& line) {
    line.addScripts(limit.part("e"), limit.part("lim"), {});
}

void AddUpperLimit(const MathElement& limit, MathLine& line) {
    line.addScripts(limit.part("e"), {}, limit.part("lim"));
}

void AddOperator(const MathElement& sum, MathLine& line) {
    line.addOperator(sum.sign.value_or(u"∫"), sum.part("sub"), sum.part("sup"), sum.part("e"));
}

void AddFunction(const MathElement& function, MathLine& line) {
    line.addFunction(function.part("fName"), function.part("e"));
}

void AddBracketed(const MathElement& brackets, MathLine& line) {
    // The defaults are for signs that are not given. One given as empty stays empty, so a brace on
    // the left side alone is possible.
    line.addBracketed(brackets.opening.value_or(u"("), brackets.allParts(), brackets.separator.value_or(u"|"),
                      brackets.closing.value_or(u")"));
}

void AddMatrix(const MathElement& matrix, MathLine& line) { line.addRows(matrix.rows); }

void AddEquations(const MathElement& equations, MathLine& line) {
    std::vector<std::vector<MathLine>> rows;
    for (const MathLine& equation : equations.allParts()) rows.push_back({equation});
    line.addRows(rows);
}

void AddAccent(const MathElement& accent, MathLine& line) {
    line.addAccent(accent.part("e"), accent.sign.value_or(u"^"));
}

void AddBar(const MathElement& bar, MathLine& line) {
    line.addAccent(bar.part("e"), bar.position == u"top" ? u"¯" : u"_");
}

// A brace below a sum, an arrow above two letters, or an arrow with a word at it.
void AddGroupSign(const MathElement& group, MathLine& line) {
    const std::u16string sign = group.sign.value_or(u"⏟");
    const MathLine content = group.part("e");
    const bool isBelow = group.position != u"top";
    // An arrow above letters is an accent. Otherwise the arrow is the base and the content its
    // script, on the opposite side: an arrow below its word gets the word raised.
    if (sign.empty() || !IsArrow(sign.front()) || (!isBelow && !group.isInOperator))
        return line.addAccent(content, sign);
    MathLine arrow;
    arrow.addText({sign});
    line.addScripts(arrow, isBelow ? MathLine() : content, isBelow ? content : MathLine());
}

void AddContent(const MathElement& box, MathLine& line) { line.add(box.part("e")); }

void AddPhantom(const MathElement& phantom, MathLine& line) {
    if (phantom.isHidden) return line.addText({u" "});
    AddContent(phantom, line);
}

void AddCrossedOut(const MathElement& box, MathLine& line) {
    if (!box.isStruck) return AddContent(box, line);
    // The runs are joined before they are struck, so spaces and parentheses between them are
    // crossed out too.
    for (MathRun run : box.part("e").runs()) {
        run.effects |= kStrikeThrough;
        line.addText(std::move(run));
    }
}

// IsObject uses this table to decide what gets on the stack, so an object whose name is missing
// here would be read as a property.
constexpr struct {
    std::string_view name;
    void (*add)(const MathElement&, MathLine&);  // null when its content is all
} kObjects[] = {{"r", nullptr},
                {"mr", nullptr},
                {"f", AddFraction},
                {"rad", AddRoot},
                {"sSup", AddScripts},
                {"sSub", AddScripts},
                {"sSubSup", AddScripts},
                {"sPre", AddLeadingScripts},
                {"nary", AddOperator},
                {"func", AddFunction},
                {"d", AddBracketed},
                {"limLow", AddLowerLimit},
                {"limUpp", AddUpperLimit},
                {"acc", AddAccent},
                {"bar", AddBar},
                {"groupChr", AddGroupSign},
                {"m", AddMatrix},
                {"eqArr", AddEquations},
                {"box", AddContent},
                {"borderBox", AddCrossedOut},
                {"phant", AddPhantom}};

bool IsObject(std::string_view name) {
    return std::ranges::any_of(kObjects, [&](const auto& object) { return object.name == name; });
}

bool IsPart(std::string_view name) { return std::ranges::count(kParts, name) > 0; }

}  // namespace

MathLine MathElement::part(std::string_view wanted) const {
    const auto found = std::ranges::find(parts, wanted, &Part::name);
    // A hidden part gives the same empty line as a missing one.
    const bool isShown = found != parts.end() && std::ranges::count(hiddenParts, wanted) == 0;
    return isShown ? found->content : MathLine();
}

std::vector<MathLine> MathElement::allParts() const {
    std::vector<MathLine> all;
    for (const Part& part : parts) all.push_back(part.content);
    return all;
}

MathText::MathText(std::function<void(ElementEvent&)> takeLook)
    : m_open(1), m_takeLook(std::move(takeLook)) {}

void MathText::open(std::string_view name) {
    // Is found before the new element is pushed: for an operator, the last one is then the part
    // "e" and the one before it the box.
    const bool isInOperator = m_open.size() > 1 && m_open[m_open.size() - 2].name == "box";
    MathElement& element = m_open.emplace_back();
    element.name = name;
    element.isInOperator = isInOperator;
}

void MathText::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // Properties with the prefix m: have the same local name and go on to the branches below. They
    // are not pushed, so their children still apply to the run.
    if (name == "rPr" && !event.name.starts_with("m:")) {
        event.skip = !m_takeLook;
        if (m_takeLook) m_takeLook(event);
        m_open.back().look = ++m_looks;
    } else if (IsObject(name) || IsPart(name)) {
        open(name);
        event.wantEnd = true;
    } else if (name == "br" || name == "cr") {
        appendText({&kBreak, 1});
    } else if (name == "sym") {
        readSymbol(event);
    } else if (name == "ctrlPr" || name == "del" || name == "moveFrom") {
        // Deleted text, and text at the place it was moved from, is not part of the formula as it
        // reads now.
        event.skip = true;
    } else if (!FollowFallback(event)) {
        readProperty(name, event);
    }
}

void MathText::readProperty(std::string_view name, const ElementEvent& event) {
    MathElement& element = m_open.back();
    const AttributeReader attributes(event);
    const std::u16string value = attributes.wideText("m:val");
    const bool isOn = attributes.flag("m:val").value_or(true);
    if (name == "chr") element.sign = value;
    if (name == "begChr") element.opening = value;
    if (name == "endChr") element.closing = value;
    if (name == "sepChr") element.separator = value;
    if (name == "pos") element.position = value;
    if (name == "type") element.type = value;
    if (name == "show") element.isHidden = !isOn;
    // "degHide" has 7 characters, and without the last 4 it names the part "deg", which part()
    // then gives as empty.
    if (constexpr std::string_view kHide = "Hide"; name.ends_with(kHide) && isOn)
        element.hiddenParts.emplace_back(name.substr(0, name.size() - kHide.size()));
    // Several properties can set this, and one that is off must not cancel another.
    if (name.starts_with("strike")) element.isStruck |= isOn;
    if (name == "nor" || (name == "sty" && (value == u"p" || value == u"b"))) element.isUpright = true;
    // The break lands before the run, although the run is already open: its own text reaches the
    // surrounding content later, when the run ends.
    if (name == "brk" && m_open.size() > 1) m_open[m_open.size() - 2].content.addText({{kBreak}});
}

void MathText::readSymbol(const ElementEvent& event) {
    const AttributeReader attributes(event);
    const auto code = static_cast<char16_t>(attributes.hex("w:char").value_or(0));
    const SignTable signs = SignsOfFont(FindFontId(attributes.wideText("w:font")));
    const char32_t character = signs.empty() ? WithoutSymbolArea(code) : CharacterOfSign(signs, code);
    std::u16string text;
    // A control character or a missing code leaves the text empty, and MathLine drops an empty
    // run.
    if (character >= U' ') AppendUtf16(text, character);
    appendText(text);
}

void MathText::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "t") return appendText(Utf8ToUtf16(event.text));
    // The size test keeps the root on the stack, and the name test passes over the end of elements
    // that were not pushed.
    if (m_open.size() < 2 || m_open.back().name != name) return;
    const MathElement done = std::move(m_open.back());
    m_open.pop_back();
    MathElement& around = m_open.back();
    if (IsPart(name)) {
        around.parts.push_back({done.name, done.content});
    } else if (name == "mr") {
        // Must come before the search in the table: a row of a matrix is kept as cells and not as
        // content.
        around.rows.push_back(done.allParts());
    } else {
        // The search finds its object: names are pushed if they are in kParts, which was handled
        // above, or in this table.
        const auto object = std::ranges::find(kObjects, name, [](const auto& each) { return each.name; });
        if (object->add) object->add(done, around.content);
        around.content.add(done.content);
    }
}

// Variables are italic, numbers and signs upright.
void MathText::appendText(std::u16string_view text) {
    MathElement& element = m_open.back();
    const std::u16string usual = WithUsualLetters(text);
    MathRun run{{}, 0, element.look};
    for (size_t i = 0; i < usual.size(); ++i) {
        const bool isMark = isAlignmentMark(usual, i);
        // A mark becomes a space where a letter would otherwise touch what is before it: "0,&x"
        // gives "0, x", but "a&=b" gives "a=b".
        const bool isBetweenWords =
            isMark && i + 1 < usual.size() && IsLetter(usual[i + 1]) && !(i > 0 && IsSpaceChar(usual[i - 1]));
        if (isMark && !isBetweenWords) continue;
        const char16_t code = isMark ? u' ' : usual[i];
        const uint16_t effects = IsLetter(code) && !element.isUpright ? kItalic : 0;
        // A change of style ends the run: "2x+1" gives "2", an italic "x" and "+1". If the text
        // begins with a variable, the empty first run is dropped by MathLine.
        if (effects != run.effects) element.content.addText(std::exchange(run, {{}, effects, element.look}));
        run.text += code;
    }
    element.content.addText(std::move(run));
}

// The lines of a system of equations stand below each other at these.
bool MathText::isAlignmentMark(std::u16string_view text, size_t index) const {
    // The text is in a run in a part "e" of the array, so the array is third from the top.
    // Elsewhere & is a sign like others.
    return text[index] == u'&' && m_open.size() > 2 && m_open[m_open.size() - 3].name == "eqArr";
}

std::u16string ReadMathText(std::string_view xml) {
    CMemStream stream(AsBytes(xml));
    MathText formula(nullptr);
    SaxParseStream(stream, {&formula});
    std::u16string text;
    // The effects are lost here, so x² comes out as "x2".
    for (const MathRun& run : formula.runs()) text += run.text;
    return text;
}

}  // namespace kx
