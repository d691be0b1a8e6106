/*
 * Turns a MathML tree into runs of text in one line and writes them into the story. ConvertFormula
 * is the entry: it has FormulaReader walk the elements, then writes each run with the pen of the
 * surroundings plus the run's own effects. The walk is a mutual recursion in which rowOf reads
 * children as a sequence, add picks the treatment by tag, and part reads one child by its
 * position. Each step returns or extends a MathLine and no state is kept between calls.
 */
#include "engine/html/convert/formulas.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/html/convert/converter.h"
#include "engine/html/parse/entities.h"
#include "engine/html/text/ascii.h"
#include "engine/ooxml/math/math_letters.h"
#include "engine/ooxml/math/math_line.h"

namespace kx::html {

namespace {

using Elements = std::vector<const HtmlElement*>;

constexpr char16_t kFunctionApplication = u'\u2061', kInvisiblePlus = u'\u2064';

bool IsArrow(char16_t code) { return code >= 0x2190 && code <= 0x21FF; }

Elements ElementsIn(const HtmlElement& parent) {
    Elements elements;
    for (const std::unique_ptr<HtmlElement>& child : parent.children)
        if (child->kind == HtmlElement::Kind::element) elements.push_back(child.get());
    return elements;
}

std::string RawTextOf(const HtmlElement& element) {
    std::string text = element.text;
    for (const std::unique_ptr<HtmlElement>& child : element.children) text += RawTextOf(*child);
    return text;
}

// Without the signs that are not seen.
std::u16string TextOf(const HtmlElement& element) {
    // Character references are decoded only after the words are joined, so a space written as a
    // reference is not merged with its neighbours.
    const std::string raw = RawTextOf(element);
    std::string text;
    for (const std::string_view word : Split(raw))
        text.append(text.empty() ? "" : " ").append(word);
    std::u16string letters = WithUsualLetters(Utf8ToUtf16(decodeCharacterReferences(text)));
    std::erase_if(letters,
                  [](char16_t code) { return code >= kFunctionApplication && code <= kInvisiblePlus; });
    return letters;
}

// Decodes the raw text itself, because TextOf erases this very sign and would leave nothing to
// compare.
bool IsFunctionApplication(const HtmlElement& element) {
    if (!element.is(Tag::mo)) return false;
    const std::u16string text = Utf8ToUtf16(decodeCharacterReferences(Trimmed(RawTextOf(element))));
    return text == std::u16string_view(&kFunctionApplication, 1);
}

class FormulaReader {
public:
    // Joins a function with its argument. For "sin", U+2061, "x" the argument index moves from 1
    // to 2, one addFunction takes both, and i = 2 lets the loop go on behind "x".
    static MathLine rowOf(const HtmlElement& parent) {
        MathLine row;
        const Elements elements = ElementsIn(parent);
        for (size_t i = 0; i < elements.size(); ++i) {
            size_t argument = i + 1;
            while (argument < elements.size() && IsFunctionApplication(*elements[argument])) ++argument;
            // A name of several letters counts as applied even without the sign; a single letter
            // such as "f" needs it.
            const bool isApplied = argument > i + 1 || IsNamedFunction(*elements[i]);
            // An operator behind the name, such as an opening bracket, is not taken as the
            // argument. The name then goes through add, and a sign between them gets its own turn,
            // where TextOf leaves it empty.
            if (isApplied && argument < elements.size() && !elements[argument]->is(Tag::mo)) {
                row.addFunction(lineOf(*elements[i]), lineOf(*elements[argument]));
                i = argument;
            } else {
                add(*elements[i], row);
            }
        }
        return row;
    }

private:
    // "sin", also with a power.
    static bool IsNamedFunction(const HtmlElement& element) {
        // The base decides, so "sin" is also found below nested scripts.
        if (element.is(Tag::msup) || element.is(Tag::msub) || element.is(Tag::munder)) {
            const Elements parts = ElementsIn(element);
            return !parts.empty() && IsNamedFunction(*parts.front());
        }
        return element.is(Tag::mi) && TextOf(element).size() > 1;
    }

    static MathLine lineOf(const HtmlElement& element) {
        MathLine line;
        add(element, line);
        return line;
    }

    // An absent child gives an empty line, so the cases in add can name positions without counting
    // children.
    static MathLine part(const Elements& parts, size_t index) {
        return index < parts.size() ? lineOf(*parts[index]) : MathLine();
    }

    static void add(const HtmlElement& element, MathLine& line) {
        using enum Tag;
        const Elements parts = ElementsIn(element);
        // clang-format off
        switch (element.tag) {
            case mi: case mn: case mo: case mtext: case ms: return addText(element, line);
            // The vertical tab must stay a run of its own: ConvertFormula compares the whole text
            // of a run with it to write a line break.
            case mspace: return line.addText({element.attributes["linebreak"] == "newline" ? u"\v" : u" "});
            case mphantom: return line.addText({u" "});
            case mfrac: return addFraction(element, parts, line);
            case msqrt: return line.addRoot({}, rowOf(element));
            case mroot: return line.addRoot(part(parts, 1), part(parts, 0));
            case msub: return line.addScripts(part(parts, 0), part(parts, 1), {});
            case msup: return line.addScripts(part(parts, 0), {}, part(parts, 1));
            case msubsup: return line.addScripts(part(parts, 0), part(parts, 1), part(parts, 2));
            // Position 3 is past the two children of a well-formed munder or mover, so that side
            // comes out empty.
            case munder: return addLimits(parts, 1, 3, line);
            case mover: return addLimits(parts, 3, 1, line);
            case munderover: return addLimits(parts, 1, 2, line);
            case mmultiscripts: return addAllScripts(parts, line);
            case mfenced: return addBracketed(element, parts, line);
            case mtable: return addTable(parts, line);
            case menclose: return addEnclosed(element, line);
            case semantics: case maction: return line.add(part(parts, 0));
            // An empty mathNone still takes its place among the scripts, which keeps the pairs in
            // addAllScripts in step.
            case annotation: case annotationXml: case mathNone: case mprescripts: return;
            default: return line.add(rowOf(element));
        }
        // clang-format on
    }

    // A letter is a variable, a word is not.
    static void addText(const HtmlElement& element, MathLine& line) {
        std::u16string text = TextOf(element);
        const bool isVariable =
            element.is(Tag::mi) && text.size() == 1 && element.attributes["mathvariant"] != "normal";
        if (element.is(Tag::ms)) text = u'"' + text + u'"';
        line.addText({std::move(text), static_cast<uint16_t>(isVariable ? kItalic : 0)});
    }

    static void addFraction(const HtmlElement& element, const Elements& parts, MathLine& line) {
        const std::string_view thickness = Trimmed(element.attributes["linethickness"]);
        // Zero in spellings such as "0", "0px" or "0.0em" means no bar, so the parts are stacked
        // as two rows of one cell. "0.5px" has a digit above zero and stays a fraction.
        if (thickness.starts_with('0') && thickness.find_first_of("123456789") == thickness.npos)
            return line.addRows({{part(parts, 0)}, {part(parts, 1)}});
        line.addFraction(part(parts, 0), part(parts, 1));
    }

    // A sign above or below letters belongs to them; other things there are limits, or words at an arrow.
    static void addLimits(const Elements& parts, size_t below, size_t above, MathLine& line) {
        if (parts.empty()) return;
        const std::u16string base = TextOf(*parts.front());
        const bool isSign = parts.front()->is(Tag::mo) && base.size() == 1 && !IsArrow(base.front());
        // A single operator sign over or under something that is no operator itself, such as a bar
        // over "x". With an operator as the base it is a limit instead.
        const auto isAccent = [&](size_t index) {
            return index < parts.size() && parts[index]->is(Tag::mo) && TextOf(*parts[index]).size() == 1 &&
                   !parts.front()->is(Tag::mo);
        };
        MathLine all = lineOf(*parts.front());
        // Works from the inside out: with accents on both sides, the upper one encloses the line
        // that already has the lower one.
        for (const size_t index : {below, above}) {
            if (!isAccent(index)) continue;
            const std::u16string sign = TextOf(*parts[index]);
            MathLine accented;
            accented.addAccent(all, index == below && IsBar(sign) ? u"_" : sign);
            all = accented;
        }
        // An accent is already part of the base here, so it must not be written again as a limit.
        const auto limit = [&](size_t index) { return isAccent(index) ? MathLine() : part(parts, index); };
        if (isSign) return line.addOperator(base, limit(below), limit(above), {});
        line.addScripts(all, limit(below), limit(above));
    }

    static bool IsBar(std::u16string_view sign) {
        return sign == u"¯" || sign == u"‾" || sign == u"_" || sign == u"―";
    }

    // The base, then pairs of an index and a power, and behind "mprescripts" those before the base.
    static void addAllScripts(const Elements& parts, MathLine& line) {
        // Entry 0 collects the indices and entry 1 the powers. The children X, a, b, mprescripts,
        // c, d give a and b behind, c and d before.
        MathLine behind[2], before[2];
        bool isBefore = false, isPower = false;
        for (size_t i = 1; i < parts.size(); ++i) {
            if (parts[i]->is(Tag::mprescripts)) {
                isBefore = true;
                // A new pair starts here even if the last one before the marker was incomplete.
                isPower = false;
                continue;
            }
            (isBefore ? before : behind)[isPower].add(lineOf(*parts[i]));
            isPower = !isPower;
        }
        MathLine base;
        base.addScripts(part(parts, 0), behind[0], behind[1]);
        if (before[0].isEmpty() && before[1].isEmpty()) return line.add(base);
        line.addLeadingScripts(before[0], before[1], base);
    }

    static void addBracketed(const HtmlElement& element, const Elements& parts, MathLine& line) {
        // An attribute that is stated but empty counts, so open="" asks for no bracket; the usual
        // sign is just for a missing attribute.
        const auto sign = [&](const char* name, std::u16string_view usual) {
            const bool isStated = element.attributes.has(name);
            return isStated ? Utf8ToUtf16(Trimmed(element.attributes[name])) : std::u16string(usual);
        };
        std::vector<MathLine> lines;
        for (const HtmlElement* each : parts) lines.push_back(lineOf(*each));
        line.addBracketed(sign("open", u"("), lines, sign("separators", u",").substr(0, 1),
                          sign("close", u")"));
    }

    static void addTable(const Elements& rows, MathLine& line) {
        std::vector<std::vector<MathLine>> cells;
        for (const HtmlElement* row : rows) {
            cells.emplace_back();
            for (const HtmlElement* cell : ElementsIn(*row)) cells.back().push_back(rowOf(*cell));
        }
        line.addRows(cells);
    }

    static void addEnclosed(const HtmlElement& element, MathLine& line) {
        const std::string_view notation = element.attributes["notation"];
        // Looks for a part of the text, since one attribute can list several notations. A radical
        // wins over a strike.
        if (notation.find("radical") != notation.npos) return line.addRoot({}, rowOf(element));
        if (notation.find("strike") == notation.npos) return line.add(rowOf(element));
        for (MathRun run : rowOf(element).runs()) {
            run.effects |= kStrikeThrough;
            line.addText(std::move(run));
        }
    }
};

}  // namespace

void ConvertFormula(const Node& math) {
    const bool isAlone = EqualsNoCase(math.attributes()["display"], "block");
    if (isAlone) math.story.breakParagraph();
    if (isAlone) math.format.paragraph.align = ParaAlign::center;
    MathRuns runs = FormulaReader::rowOf(math.element).runs();
    // The alternative text stands in only if the elements gave no runs at all.
    if (runs.empty()) runs.push_back({Utf8ToUtf16(math.attributes()["alttext"])});
    const Pen pen = math.pen();
    for (const MathRun& run : runs) {
        Pen own = pen;
        // Each run starts from a fresh copy of the pen, so its effects do not spread to the next.
        own.look.effects |= run.effects;
        run.text == u"\v" ? math.story.addLineBreak(own) : math.story.addText(run.text, own);
    }
    if (isAlone) math.story.breakParagraph();
}

}  // namespace kx::html
