// Whatever is done to a document, laying out what changed gives the same as laying out all of it afresh.
#include <gtest/gtest.h>

#include <cstdlib>
#include <optional>
#include <random>

#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/table/table_parts.h"
#include "tests/xwp/flow_document.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

enum Feature : uint32_t {
    kKeepRules = 1,
    kSections = 2,
    kObjects = 4,
    kFootnotes = 8,
    kTables = 16,
    kContinuous = 32,
    kVertical = 64
};

// The same seed gives the same document and the same edits, whether or not it is laid out between them.
class RandomDocument : public FlowDocument {
public:
    RandomDocument(uint32_t seed, uint32_t features, bool isCramped)
        : FlowDocument(isCramped ? 0 : 30, isCramped ? 1 : 14), m_random(seed), m_features(features) {
        m_bEastAsianBreaks = m_bHangingPunctuation = seed % 2 == 0;
        for (int32_t i = 0; i < (isCramped ? 8 : 30); ++i) addBlock(nullptr, i == 0, 0);
        if (has(kContinuous)) moveToEndlessPage();
    }

    // Answers the lines that it changed.
    std::pair<CLine*, CLine*> edit() {
        const CLocation at = pickPlace();
        CLine *first = at.line, *last = at.line;
        if (const int32_t kind = below(10); kind < 5) {
            insertCharsAt(*this, *first, at.index, cellsOf(kind == 0 ? words(20) : words(1)),
                          Undo::unrecorded);
        } else if (kind < 9) {
            last = deleteText(at, kind == 8 ? 200 : 6);
        } else {
            look.size = look.size2 = static_cast<uint16_t>(100 + 100 * below(4));
            if (IsPlainTextCharacter(*at.getChar()) && !IsLineBreakChar(*at.getChar()))
                *at.getChar() = *cellsOf(u"X").getAt(0);
        }
        return {first, last};
    }

    // Of all its texts, whatever lines and pieces they are in.
    std::u16string allText() {
        std::u16string text;
        for (int32_t i = 0; i < getTextCount(); ++i) {
            for (const CLocation& place : placesIn(i)) text += static_cast<char16_t>(place.getChar()->code);
        }
        return text;
    }
    CLocation pickPlace() {
        const std::vector<CLocation> places = placesIn(below(2) ? 0 : below(getTextCount()));
        return places[below(static_cast<int32_t>(places.size()))];
    }

private:
    bool has(Feature feature) const { return m_features & feature; }
    int32_t below(int32_t limit) { return static_cast<int32_t>(m_random() % static_cast<uint32_t>(limit)); }
    bool oneIn(int32_t count) { return below(count) == 0; }

    std::u16string words(int32_t most) {
        constexpr std::u16string_view kWords[] = {u"a ",
                                                  u"the ",
                                                  u"layout ",
                                                  u"well-known ",
                                                  u"(so), ",
                                                  u"\t",
                                                  u"한글 ",
                                                  u"שלום ",
                                                  u"12.5 ",
                                                  u"\v",
                                                  u"  ",
                                                  u"x",
                                                  u"incomprehensibilities. "};
        std::u16string text;
        for (int32_t count = 1 + below(most); count > 0; --count) text += kWords[below(std::size(kWords))];
        return text;
    }

    void addBlock(CFrame* cell, bool isFirst, int32_t depth) {
        para.align = static_cast<ParaAlign>(below(4));
        para.firstIndent = 120 * (below(3) - 1);
        para.spaceBefore = 60 * below(3);
        para.spaceAfter = 60 * below(3);
        para.lineRule = oneIn(5) ? LineRule::exact : oneIn(5) ? LineRule::atLeast : LineRule::percent;
        para.lineValue = para.lineRule == LineRule::percent ? 100 + 15 * below(3) : 100 * (1 + below(4));
        para.widowControl = has(kKeepRules) && !oneIn(3);
        para.keepWithNext = has(kKeepRules) && oneIn(4);
        para.keepLinesTogether = has(kKeepRules) && oneIn(5);
        look.verticalOffset = static_cast<uint16_t>(oneIn(4) ? 40 * (below(5) - 2) : 0);
        if (has(kTables) && !isFirst && depth < 2 && oneIn(6)) return addRandomTable(cell, depth);

        CLine& line = add(words(cell && !oneIn(8) ? 4 : 25), cell);
        if (has(kSections) && !cell && (isFirst || oneIn(6))) {
            const BreakKind kind = oneIn(3)   ? BreakKind::page
                                   : oneIn(6) ? BreakKind::oddPage
                                              : BreakKind::continuous;
            SectionFurniture& furniture = beginSection(line, kind, 1 + below(2)).furniture.emplace();
            furniture.headers.normal = makeFurniture(FrameType::header, words(12));
            furniture.footers.even = makeFurniture(FrameType::footer, u"page #");
            furniture.titlePage = furniture.evenAndOdd = oneIn(2);
            line.m_pSection->isVertical = has(kVertical) && !oneIn(3);
            line.m_pSection->textAnchor = static_cast<TextAnchor>(below(3));
        } else if (has(kSections) && !cell && oneIn(12)) {
            line.m_Chars.getLast()->setSubKind(oneIn(2) ? kPageBreak : kColumnBreak);
        }
        if (has(kObjects) && oneIn(4)) addObject(line);
        if (has(kFootnotes) && oneIn(cell ? 12 : 3))
            addFootnote(line, below(line.getCharCount()), words(oneIn(5) ? 60 : 8));
    }

    void addObject(CLine& line) {
        const int32_t index = below(line.getCharCount()), width = 200 + below(1200),
                      height = 100 + below(900);
        const FrameType type = oneIn(3) ? FrameType::textBox : FrameType::rectangle;
        const int32_t x = below(2000), y = below(400), wrap = below(4);
        CFrame& frame = wrap == 3 ? addInline(line, index, width, height, type)
                                  : addFloating(line, index, {x, y, x + width, y + height},
                                                static_cast<WrapMode>(wrap), type);
        if (oneIn(3) && line.getFrame()->m_nType == FrameType::body)
            frame.m_nVertRelative = VertRelative::margin;
        if (type != FrameType::textBox) return;
        frame.m_nAutofit = Autofit::growFrame;
        add(words(4), &frame);
        m_texts.push_back(&frame);
    }

    void addRandomTable(CFrame* holder, int32_t depth) {
        std::vector<Texts> rows(1 + below(depth == 0 ? 14 : 3), Texts(1 + below(3)));
        for (size_t r = 1; r < rows.size(); ++r) rows[r][0] = rows[r].size() > 1 && oneIn(3) ? u"^" : u"";
        CTable& table = addTable(rows, depth == 0 ? 1100 : 500, holder);
        table.m_nHeaderRows = below(2);
        for (CTableCell* cell : table.getCells()) {
            cell->m_nMinHeight = oneIn(6) ? below(1000) : 0;
            cell->m_bKeepWhole = oneIn(8);
            cell->getFrame()->m_nTextAnchor = static_cast<TextAnchor>(below(3));
            cell->getFrame()->getLineList()->removeAll();
            m_texts.push_back(cell->getFrame());
            addBlock(cell->getFrame(), false, depth + 1);
        }
    }

    int32_t getTextCount() const {
        return 1 + static_cast<int32_t>(m_texts.size()) +
               (has(kContinuous) ? 0 : m_FootnoteSettings.noteCount);
    }

    // Text 0 is the body; cells and boxes follow, then the notes. Anchors that the layout made are left out.
    std::vector<CLocation> placesIn(int32_t text) {
        const int32_t note = std::max(text - static_cast<int32_t>(m_texts.size()), 0);
        const CFrame* frame = text > 0 && note == 0 ? m_texts[text - 1] : nullptr;
        CLine* line = note > 0         ? findNoteLine(*this, NoteKind::footnote, note)
                      : !frame         ? getFirstLine(*this)
                      : frame->m_pCell ? getCellFirstLine(*frame->m_pCell)
                                       : frame->getFirstLine();
        std::vector<CLocation> places;
        for (; line && line->m_nNoteId == note; line = line->getNextLine()) {
            for (int32_t i = 0; i < line->getCharCount(); ++i) {
                const CFrame* anchored = line->getChar(i)->getAnchoredFrame(this);
                if (!anchored || !anchored->getTable() || !GetPrevTablePart(*anchored->getTable()))
                    places.emplace_back(line, i);
            }
        }
        return places;
    }

    // Letters only, within the paragraph.
    CLine* deleteText(CLocation at, int32_t most) {
        for (int32_t count = 1 + below(most); count > 0; --count) {
            while (!at.getChar()) at.set(at.line->getNextLine(), 0);
            if (!IsPlainTextCharacter(*at.getChar()) || IsLineBreakChar(*at.getChar())) break;
            deleteChars(*this, *at.line, at.index, 1, Undo::unrecorded);
        }
        return at.line;
    }

    std::mt19937 m_random;
    uint32_t m_features;
    std::vector<const CFrame*> m_texts;
};

struct Case {
    const char* name;
    uint32_t features;
    bool isCramped = false;  // no letter fits a column, and no row a page
};
void PrintTo(const Case& test, std::ostream* out) { *out << test.name; }
class EditsOfAnyKind : public testing::TestWithParam<Case> {};

// Shows where two long texts part.
std::string FirstDifference(const std::string& a, const std::string& b) {
    const size_t at = std::ranges::mismatch(a, b).in1 - a.begin(), from = at < 400 ? 0 : at - 400;
    return a == b ? "" : a.substr(from, 700) + "\n\n... but afresh ...\n\n" + b.substr(from, 700);
}

void CompareWithFreshLayout(uint32_t seed, uint32_t features, bool isCramped) {
    constexpr int32_t kRounds = 4, kEditsPerRound = 8;
    std::vector<std::string> dumps;
    {
        RandomDocument document(seed, features, isCramped);
        document.layOut();
        for (int32_t i = 1; i <= kRounds * kEditsPerRound; ++i) {
            const auto [first, last] = document.edit();
            const TrackedPlace caret(document, document.pickPlace());
            const CTextChar atCaret = *caret.getChar();
            const std::u16string text = document.allText();
            reflowRange(document, first, last);
            ASSERT_TRUE(document.allText() == text) << "edit " << i;
            ASSERT_TRUE(caret.getChar() && *caret.getChar() == atCaret) << "edit " << i;
            if (i % kEditsPerRound == 0) dumps.push_back(DumpOf(document));
        }
    }
    for (int32_t round = 1; round <= kRounds; ++round) {
        RandomDocument fresh(seed, features, isCramped);
        for (int32_t i = 0; i < round * kEditsPerRound; ++i) fresh.edit(), fresh.pickPlace();
        const std::u16string text = fresh.allText();
        fresh.layOut();
        ASSERT_TRUE(fresh.allText() == text);
        const std::string difference = FirstDifference(dumps[round - 1], DumpOf(fresh));
        ASSERT_TRUE(difference.empty()) << "round " << round << "\n" << difference;
    }
}

// KX_LAYOUT_SEEDS: how many seeds, from KX_LAYOUT_SEED on.
TEST_P(EditsOfAnyKind, GiveTheLayoutOfAFreshDocument) {
    const auto numberFrom = [](const char* name, uint32_t otherwise) {
        const char* value = std::getenv(name);
        return value ? static_cast<uint32_t>(std::atoi(value)) : otherwise;
    };
    const uint32_t first = numberFrom("KX_LAYOUT_SEED", 1), count = numberFrom("KX_LAYOUT_SEEDS", 6);
    for (uint32_t seed = first; seed < first + count; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        CompareWithFreshLayout(seed, GetParam().features, GetParam().isCramped);
    }
}

constexpr uint32_t kAll = kKeepRules | kSections | kObjects | kFootnotes | kTables;
INSTANTIATE_TEST_SUITE_P(, EditsOfAnyKind,
                         testing::Values(Case{"Text", 0}, Case{"KeepRules", kKeepRules},
                                         Case{"Sections", kSections}, Case{"Objects", kObjects},
                                         Case{"Footnotes", kFootnotes}, Case{"Tables", kTables},
                                         Case{"KeptRows", kKeepRules | kTables}, Case{"All", kAll},
                                         Case{"Cramped", kAll, true}, Case{"Vertical", kAll | kVertical},
                                         Case{"Continuous", kObjects | kTables | kContinuous}),
                         [](const auto& test) { return test.param.name; });

}  // namespace
}  // namespace kx
