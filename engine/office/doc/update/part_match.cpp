/*
 * Narrows two forms of a text down to the paragraphs in the middle that differ, and tells for the
 * present characters there which former one they are or stand beside. The constructor finds the
 * equal stretches at both ends by text, looks, sections and stories, widens the rest to whole
 * paragraphs, and matches it story by story, with signs in place of characters. Questions about
 * places and characters are then answered from m_middle, m_end and m_matches. m_matches counts
 * from the start of the middle, and stays empty when the texts are equal or one side of the middle
 * has nothing.
 */
#include "engine/office/doc/update/part_match.h"

#include <algorithm>
#include <ranges>

#include "engine/common/text/utf8.h"
#include "engine/office/doc/update/part_runs.h"

namespace kx::doc {

namespace {

using Runs = std::vector<PartText::Run>;

// ---- How much two texts have in common at their starts, and at their ends

size_t CommonStart(const Runs& former, const Runs& present) {
    size_t common = 0;
    for (size_t index = 0; index < std::min(former.size(), present.size()); ++index) {
        const PartText::Run &a = former[index], &b = present[index];
        if (a.properties != b.properties) break;
        // Equal looks count up to where the shorter run ends: runs ending at 5 and 12 against 5
        // and 9, with the same properties, have 9 in common, and 5 when the second ones differ.
        common = std::min(a.end, b.end);
        if (a.end != b.end) break;
    }
    return common;
}

size_t CommonEnd(const Runs& former, const Runs& present) {
    // Positions shift when text comes or goes, so runs are compared by how far their starts are
    // from the end: with runs ending at 4 and 10, that is 6 for the last and 10 for the first.
    const auto lengthFrom = [](const Runs& runs, size_t fromEnd) {
        const size_t index = runs.size() - fromEnd;
        return runs.back().end - (index == 0 ? 0 : runs[index - 1].end);
    };
    size_t common = 0;
    for (size_t fromEnd = 1; fromEnd <= std::min(former.size(), present.size()); ++fromEnd) {
        if (former[former.size() - fromEnd].properties != present[present.size() - fromEnd].properties) break;
        const size_t a = lengthFrom(former, fromEnd), b = lengthFrom(present, fromEnd);
        common = std::min(a, b);
        if (a != b) break;
    }
    return common;
}

// Up to the first place that is in one of them only: how many characters are before each.
size_t CommonPlaces(const std::vector<size_t>& former, const std::vector<size_t>& present) {
    const auto [a, b] = std::ranges::mismatch(former, present);
    // A list that has run out sets no limit: {5} and {5, 12} give 12, {5, 9} and {5, 12} give 9,
    // and equal lists give SIZE_MAX, which leaves the decision to the other measures.
    return std::min(a == former.end() ? SIZE_MAX : *a, b == present.end() ? SIZE_MAX : *b);
}

std::vector<size_t> SectionMarks(const PartText& part) {
    std::vector<size_t> marks;
    // The place of the mark itself, so that the mark of a section that is in one text only stays
    // out of the common start.
    for (const Cp end : part.sectionEnds()) marks.push_back(end - 1);
    return marks;
}

std::vector<size_t> StoryEnds(const PartText& part) {
    return {part.storyEnds().begin(), part.storyEnds().end()};
}

std::vector<size_t> CountedFromEnd(const PartText& part, const std::vector<Cp>& places) {
    std::vector<size_t> counted;
    // From the last to the first, so that the distances rise: in a text that ends at 20, the
    // places 5 and 12 become 8 and 15.
    for (const Cp place : places | std::views::reverse) counted.push_back(part.end() - place);
    return counted;
}

size_t CommonStart(const PartText& former, const PartText& present) {
    const auto [a, b] = std::ranges::mismatch(former.text(), present.text());
    // The smallest of the five decides, so text that reads the same but looks different, or has
    // another section or story there, is left to the middle.
    return std::min({static_cast<size_t>(a - former.text().begin()),
                     CommonPlaces(SectionMarks(former), SectionMarks(present)),
                     CommonPlaces(StoryEnds(former), StoryEnds(present)),
                     CommonStart(former.characterRuns(), present.characterRuns()),
                     CommonStart(former.paragraphRuns(), present.paragraphRuns())});
}

size_t CommonEnd(const PartText& former, const PartText& present) {
    const auto [a, b] = std::mismatch(former.text().rbegin(), former.text().rend(), present.text().rbegin(),
                                      present.text().rend());
    return std::min({static_cast<size_t>(a - former.text().rbegin()),
                     CommonPlaces(CountedFromEnd(former, former.sectionEnds()),
                                  CountedFromEnd(present, present.sectionEnds())),
                     CommonPlaces(CountedFromEnd(former, former.storyEnds()),
                                  CountedFromEnd(present, present.storyEnds())),
                     CommonEnd(former.characterRuns(), present.characterRuns()),
                     CommonEnd(former.paragraphRuns(), present.paragraphRuns())});
}

// Shapes have a sign each, and fields one for each kind of them, beyond all characters.
char32_t SignToMatch(const PartText& part, Cp cp) {
    // Far above the 16 bits of a character, so that these signs cannot be taken for text.
    constexpr char32_t kFirstField = 1 << 27, kFirstShape = 1 << 28;
    constexpr size_t kLongestName = 20;
    const char16_t code = part.text()[cp];
    if (code == chShape) return kFirstShape + ShapeAt(part, cp);
    if (code == chFieldBegin)
        return kFirstField + FieldCodeOf(Utf16ToUtf8(part.text().substr(cp + 1, kLongestName)));
    // The marks share a sign, so that a paragraph can stay matched when its mark turns into
    // another kind. isKept() tells them apart afterwards.
    return IsParagraphMark(code) ? U'\n' : code;
}

// What a field does is other text than what is read. Its words are matched, too: their blanks are tabs here.
std::u32string TextToMatch(const PartText& part, CpRange range) {
    constexpr char32_t kInstruction = 1 << 26;
    // One sign for each character, since an index in the result is used as an offset from
    // range.start.
    std::u32string signs;
    std::vector<bool> isInstruction{false};  // of each field around
    for (Cp cp = range.start; cp < range.end; ++cp) {
        const char16_t code = part.text()[cp];
        const char32_t sign = SignToMatch(part, cp);
        const bool isHidden = isInstruction.back() && code >= u' ';
        signs += !isHidden ? sign : code == u' ' ? U'\t' : sign + kInstruction;
        if (code == chFieldBegin) isInstruction.push_back(true);
        // The result of a field is read as text, unless the field stands in the instruction of
        // another one; then it stays part of that.
        if (code == chFieldSeparator)
            isInstruction.back() = isInstruction.size() > 1 && isInstruction.end()[-2];
        // The first entry is for text outside of fields and has to stay, even when the range has
        // more field ends than starts.
        if (code == chFieldEnd && isInstruction.size() > 1) isInstruction.pop_back();
    }
    return signs;
}

// The parts of a stretch that lie in each of the stories.
std::vector<CpRange> DivideAtStories(const PartText& part, CpRange range) {
    // There is a piece for each story, an empty one where the range does not reach it, so that the
    // pieces of two texts line up by index. With stories ending at 10 and 25 in a text of 25, the
    // range 12 to 20 gives 12-12, 12-20 and 20-20.
    std::vector<CpRange> pieces;
    Cp start = 0;
    const auto add = [&](Cp end) {
        pieces.push_back(
            {std::clamp(start, range.start, range.end), std::clamp(end, range.start, range.end)});
        start = end;
    };
    std::ranges::for_each(part.storyEnds(), add);
    add(part.end());
    return pieces;
}

}  // namespace

PartMatch::PartMatch(const PartText& former, const PartText& present) : m_former(former), m_present(present) {
    if (findMiddle() && !this->former().isEmpty() && !this->present().isEmpty()) matchStories();
}

// Whole paragraphs, and one at least. False for texts that are the same.
bool PartMatch::findMiddle() {
    const size_t formerSize = m_former.end(), presentSize = m_present.end();
    size_t start = CommonStart(m_former, m_present);
    if (start == formerSize && start == presentSize) return false;
    // The two stretches must not overlap: "aa" and "aaa" have 2 characters in common at either
    // end, and with 2 taken at the start, none is left for the end.
    const size_t common = std::min(CommonEnd(m_former, m_present), std::min(formerSize, presentSize) - start);
    size_t formerEnd = formerSize - common, presentEnd = presentSize - common;
    // In the file a break belongs to the paragraph behind it.
    const auto isWithin = [](char16_t code) {
        return !IsParagraphMark(code) || code == chPageBreak || code == chColumnBreak;
    };
    while (start > 0 && isWithin(m_former.text()[start - 1])) --start;
    const auto endsParagraph = [start](const PartText& part, size_t end) {
        return end > start && IsParagraphMark(part.text()[end - 1]);
    };
    // Behind a new one, that paragraph may begin its page itself.
    const auto endsWithNewBreak = [&] {
        const char16_t code = m_present.text()[presentEnd - 1];
        return isWithin(code) && code != m_former.text()[formerEnd - 1];
    };
    // Both ends move on together through equal text, so that what is behind them stays equal. When
    // the second of three one-letter paragraphs gets another letter, the middle starts at 2, and
    // its end goes from 3 to 4 to take in the mark. endsWithNewBreak() may look one character back
    // because both ends are past the start by then.
    while (formerEnd < formerSize && (!endsParagraph(m_former, formerEnd) ||
                                      !endsParagraph(m_present, presentEnd) || endsWithNewBreak())) {
        ++formerEnd;
        ++presentEnd;
    }
    // Where paragraphs have only come or gone at the end of the text, the one before is compared too.
    if (start > 0 && (formerEnd == start || presentEnd == start)) do
            --start;
        while (start > 0 && !IsParagraphMark(m_former.text()[start - 1]));
    // Before the middle both texts are the same, so one start serves for both; the ends can
    // differ.
    m_middle = {static_cast<Cp>(start), static_cast<Cp>(formerEnd)};
    m_end = static_cast<Cp>(presentEnd);
    return true;
}

// A note or text box is compared with what it was, and not with its neighbours.
void PartMatch::matchStories() {
    std::vector<CpRange> former = DivideAtStories(m_former, m_middle),
                         present = DivideAtStories(m_present, {m_middle.start, m_end});
    // With another number of stories the pieces no longer belong together by index, so the middle
    // is matched as one.
    if (former.size() != present.size()) {
        former = {m_middle};
        present = {{m_middle.start, m_end}};
    }
    for (size_t story = 0; story < former.size(); ++story) {
        const size_t start = former[story].start - m_middle.start;
        const std::u32string was = TextToMatch(m_former, former[story]),
                             is = TextToMatch(m_present, present[story]);
        // Text in a story that had none there is new. It gets the character at the story's place
        // as its neighbour, or the last of the middle when that place is its end: at 8 of 8
        // characters, that is 7.
        if (was.empty())
            m_matches.insert(m_matches.end(), is.size(),
                             {std::min(start, size_t{m_middle.end} - m_middle.start - 1), false});
        if (was.empty() || is.empty()) continue;
        for (const MatchedItem& item : MatchText(was, is))
            m_matches.push_back({start + item.index, item.isKept});
    }
}

// ---- Characters

Cp PartMatch::formerOf(Cp present) const {
    // Needs matches, and a character from the start of the middle up to, but without, m_end.
    return m_middle.start + static_cast<Cp>(m_matches[present - m_middle.start].index);
}

// The marks of cells and of rows are one character, and so are those of pages and of sections.
bool PartMatch::isKept(Cp former, Cp present) const {
    const char16_t code = m_present.text()[present];
    // The codes are compared again because the marks were matched under one sign. The match is
    // looked up by the present character alone, so former has to be what formerOf() gives for it.
    if (!m_matches[present - m_middle.start].isKept || m_former.text()[former] != code) return false;
    return !IsParagraphMark(code) ||
           (EndsRow(PapxAt(m_former, former)) == EndsRow(PapxAt(m_present, present)) &&
            m_former.endsSection(former) == m_present.endsSection(present));
}

bool PartMatch::isSame(Cp former, Cp present) const {
    return isKept(former, present) && areEqual(former, present);
}

bool PartMatch::areEqual(Cp former, Cp present) const {
    // PapxAt() is empty within a paragraph, so the paragraph's properties count at its last
    // character.
    return m_former.text()[former] == m_present.text()[present] &&
           std::ranges::equal(ChpxAt(m_former, former), ChpxAt(m_present, present)) &&
           std::ranges::equal(PapxAt(m_former, former), PapxAt(m_present, present));
}

bool PartMatch::isSamePlace(Cp former, Cp present) const {
    if (present < m_middle.start) return former == present;
    // Behind the middle, places agree when they are equally far from its end. For equal texts both
    // ends are 0, which makes this former == present.
    if (present > m_end || m_matches.empty()) return former - m_middle.end == present - m_end;
    Cp before = present, after = present;
    while (before > m_middle.start && !m_matches[before - 1 - m_middle.start].isKept) --before;
    while (after < m_end && !m_matches[after - m_middle.start].isKept) ++after;
    // Gone text leaves some room: with a kept character at former 10, two new ones, and a kept one
    // at former 13, the present place between the new ones is the same as 11, 12 and 13.
    return former >= (before > m_middle.start ? formerOf(before - 1) + 1 : m_middle.start) &&
           former <= (after < m_end ? formerOf(after) : m_middle.end);
}

bool PartMatch::isNew(Cp present) const {
    return !m_matches.empty() && present >= m_middle.start && present < m_end &&
           !m_matches[present - m_middle.start].isKept;
}

// ---- Stories

bool PartMatch::isBetweenStories(Cp present) const {
    return std::ranges::binary_search(m_present.storyEnds(), present);
}

bool PartMatch::startsFormerStory(Cp former) const {
    return std::ranges::binary_search(m_former.storyEnds(), former);
}

std::optional<Cp> PartMatch::formerStoryEnd(Cp present) const {
    const std::vector<Cp>&ends = m_present.storyEnds(), &formerEnds = m_former.storyEnds();
    if (ends.size() != formerEnds.size() || !isBetweenStories(present)) return std::nullopt;
    // Goes by the number of the story: when the present ones end at 8 and 20 and the former ones
    // at 5 and 17, 20 gives 17. Of empty stories that share an end, the first counts.
    return formerEnds[std::ranges::lower_bound(ends, present) - ends.begin()];
}

}  // namespace kx::doc
