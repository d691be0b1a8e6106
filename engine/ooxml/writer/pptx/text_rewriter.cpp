/*
 * Merges an edited text into the XML of its original text body, so that markup that the model does
 * not know survives. Three bodies take part: the source, the text as it was read into the model,
 * and the text as it is now. Each is flattened to a list of characters, and matching these lists
 * leads from each present character to one as read, and on to one in the source. The paragraphs
 * are then written anew from the present characters, with the source's markup and only those
 * format changes that lie between the text as read and now. RewriteText is the entry for this,
 * while WithFontScale only changes how a body is fitted to its shape.
 */
#include "engine/ooxml/writer/pptx/text_rewriter.h"

#include <algorithm>
#include <tuple>

#include "engine/common/text/text_match.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/math/math_text.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/xwp/text/text_scale.h"

namespace kx::pptx {

namespace {

// A newline within a text becomes kLineBreak, so kParagraphEnd stands only for real paragraph ends
// and can be searched for.
constexpr char32_t kParagraphEnd = U'\n', kLineBreak = U'\v';
// These represent fields, and are not valid characters in XML.
constexpr char32_t kSlideNumber = 0xFFFF, kDate = 0xFFFE;

// The runs of a formula have two elements with this name: one for its signs, and the usual one for text.
bool IsTextFormat(XmlSource run, XmlSource child) {
    // In an "m:r", the "m:rPr" shares the prefix of the run and is skipped, while the "a:rPr" has
    // another one and is the format of the text.
    const auto prefixOf = [](XmlSource element) {
        return element.qualifiedName().substr(0, element.qualifiedName().find(':'));
    };
    return child.name() == "rPr" && prefixOf(child) != prefixOf(run);
}

// The first text format in the formula stands for all of it. Without one, the result is empty.
XmlSource FormatOfFormula(XmlSource formula) {
    for (const XmlSource& run : formula.descendants("r"))
        for (const XmlSource& child : run.children())
            if (IsTextFormat(run, child)) return child;
    return {};
}

// A text body as a list of characters.
class FlatText {
public:
    // A run, a break, a field, or the end of a paragraph.
    struct Piece {
        // Empty for the end of a paragraph, which is how other code recognizes it.
        XmlSource element;
        XmlSource look;
        size_t paragraph = 0;
        std::string unseen;  // the elements without text before it
        // The number of letters that it has in the list; a break, a slide number, a date and a
        // paragraph end have one.
        size_t length = 0;

        // A formula, or other markup with an alternative.
        bool isMarkup() const { return element.name() == "m" || element.name() == "AlternateContent"; }
    };

    // A body without paragraphs is treated as one empty paragraph. The list of letters thus has at
    // least one paragraph end, and the last letter is always one.
    explicit FlatText(XmlSource body) : paragraphs(body.children("p")) {
        if (paragraphs.empty()) paragraphs.push_back({"<a:p/>"});
        for (size_t i = 0; i < paragraphs.size(); ++i) addParagraph(i);
    }

    // The pieces don't change after construction, so their addresses can be compared to find out
    // whether two letters come from the same piece.
    const Piece& pieceAt(size_t letter) const { return m_pieces[m_pieceOfLetter[letter]]; }
    XmlSource paragraphAt(size_t letter) const { return paragraphs[pieceAt(letter).paragraph]; }

    std::vector<XmlSource> paragraphs;
    std::u32string letters;

private:
    // Returns the letters that an element stands for, or none if it has no text. Slide numbers and
    // dates become one special letter whatever text they show; other fields count with their text.
    static std::u32string LettersOf(XmlSource element) {
        if (element.name() == "br") return {kLineBreak};
        const std::string_view field =
            element.name() == "fld" ? element.attribute("type").value_or("") : std::string_view();
        if (field == "slidenum") return {kSlideNumber};
        if (field.starts_with("datetime")) return {kDate};
        std::u32string letters;
        for (const XmlSource& formula :
             element.name() == "m" ? element.descendants("oMath") : std::vector<XmlSource>()) {
            const std::u16string text = ReadMathText(formula.text);
            for (std::u16string_view rest = text; !rest.empty();) letters += TakeCharacter(rest);
        }
        // A formula from which no signs could be read is tried again as ordinary text below.
        if (!letters.empty()) return letters;
        // Only the fallback is read, since the text of the other choices would be counted in
        // addition.
        for (const XmlSource& part :
             (element.name() == "AlternateContent" ? element.child("Fallback") : element).descendants("t")) {
            const std::string text = part.characters();
            for (std::string_view rest = text; !rest.empty();)
                if (const char32_t letter = TakeCharacter(rest); letter != U'\r')
                    letters += letter == U'\n' ? kLineBreak : letter;
        }
        return letters;
    }

    void add(Piece piece, const std::u32string& text) {
        piece.length = text.size();
        letters += text;
        // The new letters get the index that the piece is about to have, so this must come before
        // it is added.
        m_pieceOfLetter.resize(letters.size(), m_pieces.size());
        m_pieces.push_back(std::move(piece));
    }

    // In the model, a paragraph's end has the format of its last run.
    void addParagraph(size_t index) {
        // This is only the look of an empty paragraph. Each element with text replaces it, so that
        // the last one's look remains for the paragraph end.
        XmlSource look = paragraphs[index].child("endParaRPr");
        std::string unseen;
        for (const XmlSource& element : paragraphs[index].children()) {
            if (element.name() == "pPr" || element.name() == "endParaRPr") continue;
            // Elements without text are collected for the next piece, and those behind the last
            // text for the paragraph end. This way they can be written back at their place.
            if (const std::u32string text = LettersOf(element); text.empty())
                unseen += element.text;
            else
                add({element, look = element.name() == "m" ? FormatOfFormula(element) : element.child("rPr"),
                     index, std::exchange(unseen, {})},
                    text);
        }
        add({{}, look, index, unseen}, {kParagraphEnd});
    }

    std::vector<Piece> m_pieces;
    std::vector<size_t> m_pieceOfLetter;
};

// If the look is the same, the run is returned exactly as it was.
std::string WithLook(XmlSource run, const std::string& look) {
    return run.child("rPr").text == look ? std::string(run.text) : WithChild(run, "rPr", look);
}

// Gives a run format the name of a paragraph end's format or the reverse, so that the two can be
// compared and merged. An empty look stays empty.
std::string Renamed(XmlSource look, std::string_view name) {
    return !look || look.name() == name ? std::string(look.text) : look.withName("a:" + std::string(name));
}

// Writes one run per line and a break for each kLineBreak, all with the same look. For "ab\vc" the
// rounds take "ab", then the break, then "c".
std::string PlainRuns(std::u32string_view letters, const std::string& look) {
    std::string xml;
    while (!letters.empty()) {
        const std::u32string_view line = letters.substr(0, letters.find(kLineBreak));
        // At a break the line is empty, so at least one letter has to be removed for the loop to
        // end.
        letters.remove_prefix(std::max<size_t>(line.size(), 1));
        std::u16string units;
        for (const char32_t letter : line) AppendUtf16(units, letter);
        const auto addText = [&](XmlElementNode& run) {
            run.addChildElement("a:t").addText(std::u16string_view(units));
        };
        xml += line.empty() ? "<a:br>" + look + "</a:br>" : "<a:r>" + look + ElementText(addText) + "</a:r>";
    }
    return xml;
}

// Used on the text as read: without its alignments, each alignment that the present text has
// counts as a change and gets written.
std::string WithoutAlignments(XmlSource body) {
    return body.withDescendants("pPr",
                                [](XmlSource format) { return format.withAttribute("algn", std::nullopt); });
}

// Its text is no longer centred as a whole.
std::string WithPlainAnchor(XmlSource body) {
    const XmlSource box = body.child("bodyPr");
    return WithChild(body, "bodyPr", (box ? box : XmlSource{"<a:bodyPr/>"}).withAttribute("anchorCtr", "0"));
}

// A paragraph that names no level is on level 0.
std::string LevelOf(XmlSource paragraph) {
    return std::string(paragraph.child("pPr").attribute("lvl").value_or("0"));
}

std::string WithLevel(const std::string& format, const std::string& level) {
    return XmlSource{format.empty() ? "<a:pPr/>" : format}.withAttribute("lvl", level);
}

// Only a paragraph without run formats is measured by the format of its end.
int64_t LargestSize(XmlSource paragraph) {
    const std::vector<XmlSource> looks = paragraph.descendants("rPr");
    if (looks.empty()) return paragraph.child("endParaRPr").number("sz");
    int64_t largest = 0;
    for (const XmlSource& look : looks) largest = std::max(largest, look.number("sz"));
    return largest;
}

// In files, the space around a paragraph may depend on the size of its text. In the model it is a length,
// which has to be named when the text gets another size.
std::string WithoutSpaces(XmlSource format, XmlSource now) {
    std::string other(format.text);
    // Taking the space out of the old format makes the present length look new. If both were the
    // same 600, the merge would see no change, and a space in percent in the source would grow
    // with the text. A space of zero is left as it is.
    for (const char* space : {"spcBef", "spcAft"})
        if (now.child(space).child("spcPts").number("val") > 0) other = WithChild({other}, space, "");
    return other;
}

// The element with everything that it lacks and the other one has.
std::string Completed(const std::string& element, const std::string& other) {
    // Everything in the element counts as a change against an empty one, and is merged into the
    // other. Where both have a value, that of the element therefore wins.
    const std::string empty = '<' + std::string(XmlSource{other}.qualifiedName()) + "/>";
    return MergeElement({other}, {{empty}, {element.empty() ? empty : element}});
}

// Formulas tell by their structure what is raised or italic, runs by their format.
std::string AsOutsideFormula(std::string look, XmlSource shown) {
    // Sets italic and baseline to what the present text shows wherever the look from the formula
    // differs, as typed text can't get them from a structure.
    if (look.empty()) look = '<' + std::string(shown.qualifiedName()) + "/>";
    for (const char* name : {"i", "baseline"}) {
        if (const int64_t value = shown.number(name); value != XmlSource{look}.number(name))
            look = XmlSource{look}.withNumber(name, value);
    }
    return look;
}

// Each run keeps what has not changed, and its slant, height and font always: the formula decides on those.
std::string WithFormatInFormula(XmlSource formula, const Change& look) {
    return formula.withDescendants("r", [&](XmlSource run) {
        XmlSource own;
        std::string content;
        for (const XmlSource& child : run.children()) {
            // The text format is left out when it is met and put back, merged, directly before the
            // text. A run without a format of its own gets one here.
            if (child.name() == "t") content += MergeElement(own, look, "i baseline latin ea cs");
            if (IsTextFormat(run, child))
                own = child;
            else
                content += child.text;
        }
        return run.withContent(content);
    });
}

std::string WithOwnLinkColor(XmlSource look) {
    return look.withChildren([](XmlSource child) {
        // A link that already has the colour extension is left unchanged, so it is not added
        // twice.
        if (child.name() != "hlinkClick" || !child.descendants("hlinkClr").empty())
            return std::string(child.text);
        const std::string color = ElementText(drawingml::WriteOwnLinkColor);
        // New extensions go into the list that exists, since a link can have only one.
        if (const XmlSource extensions = child.child("extLst"))
            return Replaced(child.text, extensions.text,
                            extensions.withContent(std::string(extensions.content()) + color));
        return child.withContent(std::string(child.content()) + "<a:extLst>" + color + "</a:extLst>");
    });
}

class TextRewriter {
public:
    // Formats are carried only with TextChanges::all, and levels with everything but
    // charactersOnly. The two matches go from the present text to the one as read, and from there
    // to the source.
    TextRewriter(XmlSource source, const Change& change, TextChanges carried)
        : m_source(source),
          m_before(change.before),
          m_after(change.after),
          m_carriesFormats(carried == TextChanges::all),
          m_carriesLevels(carried != TextChanges::charactersOnly),
          m_spaceReduction(source.child("bodyPr").child("normAutofit").number("lnSpcReduction")),
          m_origins(MatchText(m_before.letters, m_after.letters)),
          m_inSource(MatchText(m_source.letters, m_before.letters)) {}

    // Writes all present paragraphs in order. It also notes where each source paragraph has gone,
    // and whether one has changed its level.
    std::string writeParagraphs(RewrittenText& text) const {
        ParagraphMap& map = text.paragraphs;
        map.assign(m_source.paragraphs.size(), std::nullopt);
        std::string xml;
        for (size_t first = 0, number = 0; first < m_after.letters.size(); ++number) {
            // The search always succeeds, as the letters end with a paragraph end. The span
            // includes that end, so an empty paragraph has an origin too.
            const size_t end = m_after.letters.find(kParagraphEnd, first);
            const auto origins = std::span(m_origins).subspan(first, end + 1 - first);
            const size_t before = ParagraphOrigin(origins);
            std::optional<size_t>& now = map[m_source.pieceAt(m_inSource[before].index).paragraph];
            // A paragraph that was split is mapped to the first part that keeps one of its
            // letters. If nothing of it was kept, its entry stays empty.
            if (!now && std::ranges::any_of(origins, &MatchedItem::isKept)) now = number;
            xml += writeParagraph(first, end, before);
            text.hasOtherLevels |= hasOtherLevel(first);
            first = end + 1;
        }
        return xml;
    }

private:
    // New letters have an origin as well, and take their format from it; isKept tells them from
    // those that were really there.
    const FlatText::Piece& sourceOf(size_t letter) const {
        return m_source.pieceAt(m_inSource[m_origins[letter].index].index);
    }
    // A letter has to survive both matches. The letters of a date never do, since the source has
    // one special letter in their place.
    bool isKept(size_t letter) const {
        return m_origins[letter].isKept && m_inSource[m_origins[letter].index].isKept;
    }
    // Identifies characters with equal formats in all three texts.
    auto kindOf(size_t letter) const {
        // A letter typed next to a break, field or formula has the same source piece as this one.
        // The flag keeps it out of that element.
        const bool isApart = sourceOf(letter).element.name() != "r" && isKept(letter);
        return std::tuple(&sourceOf(letter), isApart, &m_before.pieceAt(m_origins[letter].index),
                          &m_after.pieceAt(letter), isBesideLink(letter));
    }

    // Typed before or behind a link with an action that the model does not know. What replaces its whole text
    // still belongs to it.
    bool isBesideLink(size_t letter) const {
        const FlatText::Piece& link = sourceOf(letter);
        if (isKept(letter) || !link.look.child("hlinkClick") ||
            m_before.pieceAt(m_origins[letter].index).look.child("hlinkClick"))
            return false;
        const auto isOfLink = [&](size_t other) { return isKept(other) && &sourceOf(other) == &link; };
        bool isBehind = false, isBefore = false;
        // If letters of the link were kept on both sides, the new one is inside and belongs to it.
        // With "site" as the link, the x in "sixte" is part of it, while the x in "xsite" is not.
        // If none were kept, the text has replaced the link's and stays linked.
        for (size_t other = 0; other < m_origins.size(); ++other)
            if (isOfLink(other)) (other < letter ? isBehind : isBefore) = true;
        return isBehind != isBefore;
    }

    bool hasNewLook(size_t letter) const {
        return m_before.pieceAt(m_origins[letter].index).look.text != m_after.pieceAt(letter).look.text;
    }

    // In the model, a date field is the text of the date. Returns the length of such a text from here on, if
    // it is complete, and was not formatted in part.
    size_t dateLengthAt(size_t letter) const {
        const size_t first = m_origins[letter].index, field = m_inSource[first].index;
        // The letters of a date text all point to the one letter of the field, without being kept.
        // For the first letter, `first - 1` wraps to a huge index, which the size test rejects.
        const auto isShown = [&](size_t before) {
            return before < m_inSource.size() && m_inSource[before].index == field &&
                   !m_inSource[before].isKept;
        };
        if (m_source.letters[field] != kDate || isShown(first - 1)) return 0;
        size_t length = 0;
        for (; isShown(first + length); ++length) {
            const size_t now = letter + length;
            // All letters must still be there in their order, and either all or none may have a
            // new look. Otherwise the date is written as ordinary text.
            if (now == m_origins.size() || !m_origins[now].isKept || m_origins[now].index != first + length ||
                hasNewLook(now) != hasNewLook(letter))
                return 0;
        }
        return length;
    }

    // Markup stays only as a whole. Returns its length, if it goes on from here without a change.
    size_t markupLengthAt(size_t letter) const {
        const FlatText::Piece& markup = sourceOf(letter);
        const auto inSource = [&](size_t now) { return m_inSource[m_origins[now].index].index; };
        const size_t first = inSource(letter);
        // Only the first letter of the markup can start it; from one in the middle, the result is
        // 0.
        if (!markup.isMarkup() || (first > 0 && &m_source.pieceAt(first - 1) == &markup)) return 0;
        // Each letter has to be kept and to follow the one before it in the source. A letter typed
        // in between or removed gives 0, and the rest is then written as plain text.
        for (size_t i = 0; i < markup.length; ++i) {
            const size_t now = letter + i;
            if (now == m_origins.size() || !isKept(now) || inSource(now) != first + i) return 0;
        }
        return markup.length;
    }

    // It loses what it has inherited from its level so far.
    bool hasOtherLevel(size_t letter) const {
        return m_carriesLevels &&
               LevelOf(m_before.paragraphAt(m_origins[letter].index)) != LevelOf(m_after.paragraphAt(letter));
    }

    // Starts with the look in the source and applies what has changed in the model since it was
    // read. `name` is that of the element to be written, for a run or for a paragraph end.
    std::string lookOf(size_t letter, std::string_view name) const {
        const FlatText::Piece& source = sourceOf(letter);
        std::string look = Renamed(source.look, name);
        // A link ends with its paragraph.
        if ((!source.element && source.look.name() == "rPr") || isBesideLink(letter))
            look = WithChild({look}, "hlinkClick", "");
        if (!m_carriesFormats) return look;
        const std::string before = Renamed(m_before.pieceAt(m_origins[letter].index).look, name),
                          after = Renamed(m_after.pieceAt(letter).look, name);
        // If the origin is a paragraph end, its link was taken from the look above. Removing it
        // here too makes a link of the present text count as new, so that it is added again.
        const std::string unlinked = source.element ? before : WithChild({before}, "hlinkClick", "");
        look = MergeElement({look}, {{unlinked}, {after}}, "lang altLang");
        // A link would show the theme's link colour instead of a new fill, so it needs the mark
        // for a colour of its own.
        if (XmlSource{before}.child("solidFill").text != XmlSource{after}.child("solidFill").text)
            look = WithOwnLinkColor({look});
        if (source.isMarkup()) look = AsOutsideFormula(look, {after});
        // On another level, the values inherited so far are gone, so what the source leaves open
        // is filled in from the present look.
        return hasOtherLevel(letter) ? Completed(look, after) : look;
    }

    // Writes characters with the same format from one piece of the source.
    std::string writeRun(size_t first, size_t end, const std::string& look) const {
        const FlatText::Piece& source = sourceOf(first);
        const std::u32string_view letters = std::u32string_view(m_after.letters).substr(first, end - first);
        // Only if every letter of the piece is kept, and no other was added, can its element be
        // used again with all its attributes.
        bool isWhole = letters.size() == source.length;
        for (size_t letter = first; letter < end; ++letter) isWhole = isWhole && isKept(letter);
        if (isWhole && !source.isMarkup()) return WithLook(source.element, look);
        const XmlSource written = m_after.pieceAt(first).element;
        // A field that is new in the model is taken from there, since PlainRuns would turn its
        // special letter into text.
        if (written.name() == "fld") return WithLook(written, look);
        return PlainRuns(letters, look);
    }

    std::string writeMarkup(size_t first, size_t length) const {
        const XmlSource markup = sourceOf(first).element;
        bool isFormatted = m_carriesFormats && markup.name() == "m";
        // The formula is formatted only if all of its letters have a new look; otherwise it is
        // returned as it was.
        for (size_t letter = first; letter < first + length; ++letter)
            isFormatted = isFormatted && hasNewLook(letter);
        if (!isFormatted) return std::string(markup.text);
        const std::string look = lookOf(first, "rPr");
        return WithFormatInFormula(markup, {sourceOf(first).look, {look}});
    }

    // Writes the letters up to the paragraph end in stretches: whole markup first, then dates that
    // are still complete, then runs as long as possible. The elements without text before a piece
    // are written with its first kept letter.
    std::string writeRuns(size_t first, size_t end) const {
        std::string xml;
        const FlatText::Piece* last = nullptr;
        while (first < end) {
            if (const size_t markup = markupLengthAt(first); markup != 0) {
                last = &sourceOf(first);
                xml += last->unseen + writeMarkup(first, markup);
                first += markup;
                continue;
            }
            const std::string look = lookOf(first, "rPr");
            if (const size_t date = dateLengthAt(first); date != 0) {
                xml += sourceOf(first).unseen + WithLook(sourceOf(first).element, look);
                first += date;
                continue;
            }
            // Comparing the kinds of neighbours is the quick way. If they differ, the letters may
            // still share a run when source piece and final look agree, unless one is a field,
            // which needs an element of its own.
            const auto goesOn = [&](size_t letter) {
                if (kindOf(letter) == kindOf(letter - 1)) return true;
                return std::get<0>(kindOf(letter)) == std::get<0>(kindOf(first)) &&
                       std::get<1>(kindOf(letter)) == std::get<1>(kindOf(first)) &&
                       m_after.pieceAt(letter).element.name() != "fld" &&
                       m_after.pieceAt(first).element.name() != "fld" && lookOf(letter, "rPr") == look;
            };
            size_t next = first + 1;
            while (next < end && dateLengthAt(next) == 0 && goesOn(next)) ++next;
            // `last` is set to the current piece at the same time, so that the unseen elements
            // come once even if the piece is written in several runs.
            if (isKept(first) && std::exchange(last, &sourceOf(first)) != &sourceOf(first))
                xml += last->unseen;
            xml += writeRun(first, next, look);
            first = next;
        }
        // What stood behind the last text belongs to the paragraph end, and goes with it if that
        // was removed.
        return isKept(end) ? xml + sourceOf(end).unseen : xml;
    }

    std::string paragraphFormat(XmlSource source, const Change& change) const {
        const Change format = change.child("pPr");
        // A new text size would change spaces that the source gives relative to it, so they are
        // then written as lengths.
        const bool hasNewSize = LargestSize(change.before) != LargestSize(change.after);
        const std::string before =
            hasNewSize ? WithoutSpaces(format.before, format.after) : std::string(format.before.text);
        return MergeElement(source.child("pPr"), {{before}, {withWholeSpacing(format)}});
    }

    // The model has the line spacing after shrinking a text to fit.
    std::string withWholeSpacing(const Change& format) const {
        const XmlSource now = format.after.child("lnSpc");
        // An unchanged spacing needs no correction, as the merge leaves the source's value alone.
        if (m_spaceReduction <= 0 || now.text == format.before.child("lnSpc").text)
            return std::string(format.after.text);
        return Replaced(format.after.text, now.text, now.withDescendants("spcPct", [&](XmlSource percent) {
            // The reduction stays in the source and is applied again when the text is shown. With
            // a reduction of 10000, a spacing of 80000 is therefore written as 90000.
            return percent.withNumber("val", percent.number("val") + m_spaceReduction);
        }));
    }

    // `end` is the index of the paragraph end, and `before` a character of the original paragraph.
    std::string writeParagraph(size_t first, size_t end, size_t before) const {
        const XmlSource source = m_source.paragraphAt(m_inSource[before].index);
        const Change change{m_before.paragraphAt(before), m_after.paragraphAt(first)};
        // The lines of a text effect are separate paragraphs in the model.
        if (change.isNone() && m_source.paragraphs.size() == m_before.paragraphs.size())
            return std::string(source.text);
        std::string format =
            m_carriesFormats ? paragraphFormat(source, change) : std::string(source.child("pPr").text);
        // If formats are not carried, only the level itself is written; if they are, the gaps are
        // filled with the present format.
        if (hasOtherLevel(first))
            format = m_carriesFormats ? Completed(format, std::string(change.after.child("pPr").text))
                                      : WithLevel(format, LevelOf(change.after));
        // The format must come first and the end's format last. An empty paragraph shows its text
        // size by the end's format alone, so only there is it merged; otherwise the source's
        // stays.
        return source.withContent(
            format + writeRuns(first, end) +
            (first == end ? lookOf(end, "endParaRPr") : std::string(source.child("endParaRPr").text)));
    }

    // The texts have to be declared before the matches, which are computed from them during
    // construction.
    FlatText m_source, m_before, m_after;
    bool m_carriesFormats;
    bool m_carriesLevels;
    int64_t m_spaceReduction;
    std::vector<MatchedItem> m_origins;   // maps the present characters to those that were read
    std::vector<MatchedItem> m_inSource;  // maps those that were read to the source
};

}  // namespace

// Sets the scale by which the text is shrunk, creating the elements for it if the body has none.
std::string WithFontScale(XmlSource body, int32_t scale) {
    constexpr std::string_view kFit = "normAutofit", kReduction = "lnSpcReduction";
    constexpr int64_t kReductionOfScaled = 10000;
    const XmlSource own = body.child("bodyPr"), ownFit = own.child(kFit);
    std::string fit = (ownFit ? ownFit : XmlSource{"<a:normAutofit/>"}).withNumber("fontScale", scale);
    // Shrunk text also gets tighter lines: a reduction of 10000 in the body becomes 20000. As it
    // is added to the body's own value, this should be applied to the original body and not to its
    // own result.
    if (scale != kWholeText)
        fit = XmlSource{fit}.withNumber(kReduction, ownFit.number(kReduction) + kReductionOfScaled);
    return WithChild(body, "bodyPr", WithChild(own ? own : XmlSource{"<a:bodyPr/>"}, kFit, fit));
}

RewrittenText RewriteText(XmlSource source, const Change& change, TextChanges carried,
                          const ppt::TextAsRead& asRead) {
    // Without a source there is nothing to keep, so the present text is taken whole and the
    // paragraph map stays empty.
    if (!source) return {std::string(change.after.text)};
    if (asRead.isBlockCentred && !change.isNone()) {
        // Its lines get the alignments that are seen.
        const std::string plain = WithPlainAnchor(source), before = WithoutAlignments(change.before);
        // This call leaves out `asRead`, so it does not come here again. Both strings must live
        // until it returns.
        return RewriteText({plain}, {{before}, change.after}, carried);
    }
    // In the model, the insets depend on the size of the shape.
    constexpr std::string_view kInsets = "lIns tIns rIns bIns";
    RewrittenText text;
    const std::string paragraphs = TextRewriter(source, change, carried).writeParagraphs(text);
    // Without formats, an empty change is merged, so that the properties of the box stay those of
    // the source. The list styles come from the source in any case.
    const Change box = carried == TextChanges::all ? change.child("bodyPr") : Change();
    text.body = source.withContent(MergeElement(source.child("bodyPr"), box, kInsets) +
                                   std::string(source.child("lstStyle").text) + paragraphs);
    return text;
}

}  // namespace kx::pptx
