#include "engine/office/doc/update/part_comparer.h"

#include <algorithm>

#include "engine/office/doc/update/carry_changes.h"
#include "engine/office/doc/update/part_runs.h"

namespace kx::doc {

namespace {

// Characters that refer to a text elsewhere in the file.
bool IsReference(char16_t code) { return code == chNoteNumber || code == chComment; }

// Without height, before a table that cannot hold a break itself.
NewRun ThinParagraph() {
    constexpr int32_t kOnePoint = 20;
    ByteWriter papx;
    papx.u16(0).bytes(PropertyBuffer().add(sprmPDyaLine, static_cast<uint16_t>(-kOnePoint)).data());
    return {.text = {chParagraph}, .papx = {papx.data().begin(), papx.data().end()}};
}

void BeginPage(std::vector<uint8_t>& papx) {
    const PropertyBuffer start = PropertyBuffer().add(sprmPFPageBreakBefore, true);
    papx.insert(papx.end(), start.data().begin(), start.data().end());
}

std::vector<uint8_t> WithoutPicLocation(Grpprl chpx) {
    PropertyBuffer rest;
    for (const Modifier& modifier : SplitModifiers(chpx))
        if (modifier.code != sprmCPicLocation) rest.append(modifier.bytes);
    return {rest.data().begin(), rest.data().end()};
}

// Marks and special characters have a run each.
void AppendRun(NewRun run, std::vector<NewRun>& runs) {
    NewRun* last = runs.empty() ? nullptr : &runs.back();
    const bool goesOn = last && !last->text.empty() && last->text.back() >= u' ' &&
                        run.text.front() >= u' ' && last->chpx == run.chpx &&
                        last->present + last->text.size() == run.present &&
                        last->origin.has_value() == run.origin.has_value() &&
                        (!run.origin || *last->origin + last->text.size() == *run.origin);
    if (goesOn)
        last->text += run.text;
    else
        runs.push_back(std::move(run));
}

}  // namespace

PartComparer::PartComparer(const DocFile& file, TextPart part, const PartText& former,
                           const PartText& present, const WrittenStyles& newStyles)
    : m_file(file),
      m_source(file.textOf({0, UINT32_MAX})),
      m_part(part),
      m_former(former),
      m_present(present),
      m_match(former, present),
      m_places(file, part, former),
      m_formats(file, part, former, present, m_places, newStyles) {
    present.fields().write(m_fieldBytes, present.end());
    m_fields = Plex(ByteReader(m_fieldBytes.data()), sizeof(uint16_t));
}

bool PartComparer::findChanges(std::vector<TextChange>& changes) const {
    const CpRange middle = m_match.former(), now = m_match.present();
    if (middle.isEmpty() && now.isEmpty()) return true;
    if (middle.isEmpty() || now.isEmpty()) return false;

    CpRange gone{middle.start, middle.start}, come = gone;
    const auto addChange = [&] { return (gone.isEmpty() && come.isEmpty()) || add(gone, come, changes); };
    for (; come.end < now.end; ++come.end) {
        // A change that went on into the next note or box would move text from one to the other.
        if (const std::optional<Cp> storyEnd = m_match.formerStoryEnd(come.end)) {
            gone.end = std::clamp(*storyEnd, gone.start, middle.end);
            if (!addChange()) return false;
            gone.start = gone.end;
            come.start = come.end;
        }
        const Cp former = m_match.formerOf(come.end);
        if (leavesFrameBehind(former, come.end)) return false;
        const bool mustBeWritten = precedesNewItem(former, come.end) || m_places.isMissingCellMark(former) ||
                                   startsNewPage(come.end);
        if (!m_match.isSame(former, come.end) || mustBeWritten) continue;
        gone.end = former;
        if (!addChange()) return false;
        gone.start = former + 1;
        come.start = come.end + 1;
    }
    gone.end = middle.end;
    return addChange();
}

TextPlace PartComparer::placeOfPresent(Cp present, bool isBehind) const {
    const CpRange was = m_match.former(), is = m_match.present();
    TextPlace place{.part = m_part, .character = present - isBehind, .isBehind = isBehind};
    if (place.character < is.start || place.character >= is.end)
        place.inFile =
            placeOf(place.character < is.start ? place.character : place.character - is.end + was.end);
    else if (const Cp former = m_match.formerOf(place.character); m_match.isKept(former, place.character))
        place.inFile = placeOf(former);
    return place;
}

// ---- One change

bool PartComparer::add(CpRange former, CpRange present, std::vector<TextChange>& changes) const {
    joinParagraph(former, present);
    std::optional<TextChange> change = placeChange(former, present);
    if (!change || m_places.isShared(change->range)) return false;
    const auto isNew = [&](Cp cp) {
        return cp >= present.start && cp < present.end && !keptPlace(cp, former);
    };
    for (Cp cp = present.start; cp < present.end; ++cp) {
        if (cp > present.start) addUnknown(cp, former, change->runs);
        if (!addFramedText(cp, former, *change)) return false;
        if (isNew(cp) && endsPageBeforeTable(cp)) AppendRun(ThinParagraph(), change->runs);
        if (!addCharacter(cp, former, change->runs)) return false;
    }
    if (isNew(present.end - 1) && endsPageBeforeTable(present.end)) AppendRun(ThinParagraph(), change->runs);
    if (const auto mark = markBeforeBreak(former.end, present.end)) AppendRun(*mark, change->runs);
    changes.push_back(std::move(*change));
    return losesNothing(changes.back());
}

// A paragraph that follows one of its own kind is taken for one that this was divided into, so that it
// stays within the same note.
void PartComparer::joinParagraph(CpRange& former, CpRange& present) const {
    if (!former.isEmpty() || former.start == m_match.former().start || present.isEmpty()) return;
    if (m_match.isBetweenStories(present.start)) return;
    const Cp before = former.start - 1, last = present.end - 1;
    if (!IsParagraphMark(m_former.text()[before]) || !m_match.areEqual(before, last)) return;
    former = {before, before};
    present = {present.start - 1, last};
}

// What the file has besides between two characters belongs to neither.
std::optional<TextChange> PartComparer::placeChange(CpRange former, CpRange present) const {
    return former.isEmpty() ? placeInsertion(former.start, present) : placeReplacement(former, present);
}

std::optional<TextChange> PartComparer::placeInsertion(Cp former, CpRange present) const {
    const std::optional<Cp> before = m_places.placeBehind(former), after = m_places.placeFrom(former);
    const bool endsStory = m_match.isBetweenStories(present.end) && !m_match.isBetweenStories(present.start);
    if (!after && !endsStory && m_match.startsFormerStory(former)) return std::nullopt;

    Cp start = former;
    while (start > 0 && m_places.isOfDocumentAlone(start - 1)) --start;
    const bool startsParagraph = start == 0 || IsParagraphMark(m_former.text()[start - 1]);
    const bool isBehind = before && (!startsParagraph || !after || endsStory);
    const std::optional<Cp> place = isBehind || precedesFrame({former, former}, present) ? before : after;
    return place ? std::optional(changeOf({*place, *place}, isBehind)) : std::nullopt;
}

std::optional<TextChange> PartComparer::placeReplacement(CpRange former, CpRange present) const {
    const std::optional<Cp> first = precedesFrame(former, present) ? m_places.placeBehind(former.start)
                                                                   : m_places.placeFrom(former.start);
    // The texts of shapes may have another order in the file, so the neighbours of a story do not help.
    if (!first && m_match.startsFormerStory(former.start)) return std::nullopt;
    const std::optional<Cp> start = first ? first : m_places.placeBehind(former.start);
    const std::optional<Cp> end = placeOfEnd(former, start);
    return start && end && *start <= *end ? std::optional(changeOf({*start, *end}, !first)) : std::nullopt;
}

// Where the file ends a stretch of the former text that starts at `start` there.
std::optional<Cp> PartComparer::placeOfEnd(CpRange former, std::optional<Cp> start) const {
    std::optional<Cp> end = m_places.placeBehind(former.end);
    if (!end && m_match.startsFormerStory(former.end)) {
        Cp last = former.end;
        while (last > former.start && !m_places.placeOf(last - 1)) --last;
        end = last > former.start ? m_places.placeBehind(last) : start;
    }
    return end ? end : m_places.placeFrom(former.end);
}

// Whether new paragraphs end in front of a frame. The file has those of the frame in front of its sign.
bool PartComparer::precedesFrame(CpRange former, CpRange present) const {
    if (!m_places.isOfDocumentAlone(former.start)) return false;
    const auto isSign = [&](Cp cp) {
        return m_match.formerOf(cp) == former.start && m_match.isKept(former.start, cp);
    };
    Cp sign = present.start;
    while (sign < present.end && !isSign(sign)) ++sign;
    const bool isGone = sign == present.end && !former.isEmpty();
    return !isGone && sign > present.start && IsParagraphMark(m_present.text()[sign - 1]);
}

// The text of a frame can be that of paragraphs in another part.
TextChange PartComparer::changeOf(CpRange range, bool isBehind) const {
    const auto holds = [&](TextPart part) {
        const CpRange whole = m_file.rangeOf(part);
        return range.start >= whole.start && range.end <= whole.end;
    };
    return {.part = holds(m_part)           ? m_part
                    : holds(TextPart::main) ? TextPart::main
                                            : TextPart::headers,
            .range = range,
            .isBehind = isBehind};
}

// Sections are more than their characters, as is the sign in the text of a note.
bool PartComparer::losesNothing(const TextChange& change) const {
    const auto isTied = [&](Cp cp) {
        return (m_part != TextPart::main && IsReference(m_source[cp])) ||
               std::ranges::any_of(m_file.sections,
                                   [cp](const SectionEntry& section) { return section.end == cp + 1; });
    };
    int64_t tied = 0;
    for (Cp cp = change.range.start; cp < change.range.end; ++cp) tied += isTied(cp);
    for (const NewRun& run : change.runs) {
        for (Cp index = 0; run.origin && index < run.text.size(); ++index)
            tied -= isTied(*run.origin + index);
        for (Cp cp = run.copied.start; cp < run.copied.end; ++cp) tied -= isTied(cp);
    }
    return tied == 0;
}

// ---- Its characters

// Some of the characters in `gone` may still be there and only look different.
bool PartComparer::addCharacter(Cp present, CpRange gone, std::vector<NewRun>& runs) const {
    const Cp former = m_match.formerOf(present);
    const char16_t code = m_present.text()[present];
    NewRun run{.text = {code}, .present = present};
    const Grpprl format = PapxAt(m_present, present);
    const bool isBreak = code == chPageBreak || code == chColumnBreak;
    if (const std::optional<Cp> place = keptPlace(present, gone)) {
        run.text = m_source[*place];
        run.origin = place;
        run.chpx = m_formats.lookOfKept(former, present);
        if (!format.empty()) run.papx = m_formats.formatOfKept(former, format);
        if (startsNewPage(present)) BeginPage(run.papx);
        const bool isNewItem =
            isBreak && m_formats.hasLabel(format) && !m_formats.hasLabel(PapxAt(m_former, former));
        if (isNewItem || precedesNewItem(former, present))
            AppendRun({.text = {chParagraph}, .chpx = run.chpx, .papx = run.papx}, runs);
        if (const auto mark = markBeforeBreak(former, present)) AppendRun(*mark, runs);
        AppendRun(std::move(run), runs);
        return true;
    }
    if (code == chShape) {
        const bool isKeptHere = m_match.isKept(former, present) && former >= gone.start && former < gone.end;
        if (isKeptHere) return m_places.isOfDocumentAlone(former);
        run.shape = ShapeAt(m_present, present);
        if (run.shape & kFramedText) return false;
    }
    if (IsReference(code)) return false;
    if (const std::optional<size_t> field = m_fields.find(present)) {
        const Grpprl fld = m_fields.entry(*field).bytes(sizeof(uint16_t));
        run.fld = {fld.begin(), fld.end()};
    }
    run.chpx = m_formats.lookOfNew(former, present);
    if (run.shape != 0) run.chpx = WithoutPicLocation(run.chpx);
    if (!format.empty()) run.papx = m_formats.formatOfNew(former, format);
    const bool startsPage = startsNewPage(present);
    if (startsPage) BeginPage(run.papx);
    // In the file a break belongs to the paragraph behind it, so text and a label in front of it get a mark.
    if (isBreak) {
        const bool isReplaced = isReplacedByPageStart(present);
        if (isReplaced || startsPage || HasTextBefore(m_present.text(), present) ||
            m_formats.hasLabel(format))
            AppendRun({.text = {chParagraph}, .chpx = run.chpx, .papx = run.papx, .present = present}, runs);
        if (isReplaced) return true;
        run.papx.clear();
    }
    AppendRun(std::move(run), runs);
    return true;
}

bool PartComparer::isNewPageBreak(Cp cp) const {
    return m_present.text()[cp] == chPageBreak && !m_present.endsSection(cp) &&
           !m_match.isKept(m_match.formerOf(cp), cp);
}

// Behind text, a new page break would need a line of its own. The next paragraph begins the page instead, if
// it can: the first one of a table does so for all of that.
bool PartComparer::isReplacedByPageStart(Cp pageBreak) const {
    const std::u16string& text = m_present.text();
    const Cp end = m_match.present().end;
    if (m_part != TextPart::main || !isNewPageBreak(pageBreak)) return false;
    Cp next = pageBreak + 1;
    while (next < end && !IsParagraphMark(text[next])) ++next;
    return next < end && text[next] != chColumnBreak && (text[next] != chPageBreak || isNewPageBreak(next));
}

bool PartComparer::startsNewPage(Cp mark) const {
    const std::u16string& text = m_present.text();
    if (!IsParagraphMark(text[mark])) return false;
    Cp start = mark;
    while (start > m_match.present().start && !IsParagraphMark(text[start - 1])) --start;
    return start > m_match.present().start && isReplacedByPageStart(start - 1);
}

// What the file has between two characters that are still neighbours, and the document does not know.
void PartComparer::addUnknown(Cp present, CpRange gone, std::vector<NewRun>& runs) const {
    const std::optional<Cp> before = keptPlace(present - 1, gone), after = keptPlace(present, gone);
    if (!before || !after || m_match.formerOf(present - 1) + 1 != m_match.formerOf(present)) return;
    const CpRange between{*before + 1, *after};
    if (!between.isEmpty() && m_places.isUnknown(between)) runs.push_back({.copied = between});
}

// The paragraphs of a frame are in front of the one that its sign is in, which must still begin there.
bool PartComparer::leavesFrameBehind(Cp former, Cp present) const {
    const std::u16string& text = m_present.text();
    if (text[present] != chShape || !m_match.isKept(former, present) || !m_places.isOfDocumentAlone(former))
        return false;
    while (present > 0 && text[present - 1] == chShape) --present;
    return present > 0 && !IsParagraphMark(text[present - 1]);
}

bool PartComparer::addFramedText(Cp present, CpRange gone, TextChange& change) const {
    const Cp former = m_match.formerOf(present);
    const bool isSign = m_match.isKept(former, present) && former >= gone.start && former < gone.end &&
                        m_places.isOfDocumentAlone(former);
    if (!isSign || (former > 0 && m_places.isOfDocumentAlone(former - 1))) return true;
    const std::optional<Cp> start = m_places.placeBehind(former), end = m_places.placeFrom(former);
    if (!start || !end || *start > *end) return false;
    const bool isWithin = *start >= change.range.start && *end <= change.range.end && *start < *end;
    if (!isWithin) return true;
    change.runs.push_back({.copied = {*start, *end}});
    return true;
}

// Returns the place of a character that is still there and only looks different.
std::optional<Cp> PartComparer::keptPlace(Cp present, CpRange gone) const {
    const Cp former = m_match.formerOf(present);
    const bool isKeptHere = m_match.isKept(former, present) && former >= gone.start && former < gone.end;
    return isKeptHere ? m_places.placeOf(former) : std::nullopt;
}

// In the file a break belongs to the paragraph behind it. The first text in front of one does not become the
// item that this is.
std::optional<NewRun> PartComparer::markBeforeBreak(Cp former, Cp present) const {
    const char16_t code = present < m_present.end() ? m_present.text()[present] : u'\0';
    const bool isBreak = code == chPageBreak || code == chColumnBreak;
    if (!isBreak || former >= m_former.end() || m_former.text()[former] != code) return {};
    const Grpprl format = PapxAt(m_present, present);
    if (HasTextBefore(m_former.text(), former) || !HasTextBefore(m_present.text(), present) ||
        format.empty() || m_formats.hasLabel(format))
        return {};
    NewRun mark{.text = {chParagraph},
                .chpx = m_formats.lookOfKept(former, present),
                .papx = m_formats.formatOfKept(former, format),
                .present = present};
    if (!m_formats.hasLabel(mark.papx)) return {};
    m_formats.leaveList(format, mark.papx);
    return mark;
}

// In the file the text in front of a break would be a part of the item that the paragraph behind it has
// become.
bool PartComparer::precedesNewItem(Cp former, Cp present) const {
    const char16_t code = m_present.text()[present];
    if ((code != chPageBreak && code != chColumnBreak) || !HasTextBefore(m_present.text(), present))
        return false;
    const auto isItem = [&](const PartText& part, Cp cp) {
        return cp < part.end() && m_formats.hasLabel(RunAt(part.paragraphRuns(), cp).properties);
    };
    return !isItem(m_present, present) && isItem(m_present, present + 1) && !isItem(m_former, former + 1);
}

// A table cannot hold a break that is before it.
bool PartComparer::endsPageBeforeTable(Cp table) const {
    const auto isInTable = [&](Cp cp) {
        return HasModifier(RunAt(m_present.paragraphRuns(), cp).properties, sprmPFInTable);
    };
    if (table == 0 || table >= m_present.end()) return false;
    if (table > m_match.present().start && isReplacedByPageStart(table - 1)) return false;
    const char16_t before = m_present.text()[table - 1];
    return (before == chPageBreak || before == chColumnBreak) && isInTable(table) && !isInTable(table - 1);
}

}  // namespace kx::doc
