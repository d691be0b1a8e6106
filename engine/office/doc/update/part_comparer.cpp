#include "engine/office/doc/update/part_comparer.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/office/doc/update/carry_changes.h"

namespace kx::doc {

namespace {

using Runs = std::vector<PartText::Run>;

bool IsParagraphMark(char16_t code) {
    return code == chCell || (code >= chPageBreak && code <= chColumnBreak);
}

// Those that a text elsewhere in the file belongs to.
bool IsReference(char16_t code) { return code == chNoteNumber || code == chComment; }

const PartText::Run& RunAt(const Runs& runs, Cp cp) {
    return *std::ranges::partition_point(runs, [cp](const PartText::Run& run) { return run.end <= cp; });
}

Grpprl ChpxAt(const PartText& part, Cp cp) { return RunAt(part.characterRuns(), cp).properties; }

// The ShapeNumber of a shape's sign.
uint32_t ShapeAt(const PartText& part, Cp cp) { return PicLocationOf(ChpxAt(part, cp)).value_or(0); }

// Empty within a paragraph.
Grpprl PapxAt(const PartText& part, Cp cp) {
    const PartText::Run& run = RunAt(part.paragraphRuns(), cp);
    return run.end == cp + 1 ? Grpprl(run.properties) : Grpprl();
}

// In the same paragraph.
bool HasTextBefore(std::u16string_view text, Cp end) {
    Cp start = end;
    while (start > 0 && !IsParagraphMark(text[start - 1])) --start;
    return TakesRoom(text.substr(start, end - start));
}

// With the index of its style; false within a paragraph.
bool EndsRow(Grpprl papx) {
    bool endsRow = false;
    if (papx.empty()) return false;
    ForEachSprm(papx.subspan(sizeof(uint16_t)),
                [&](const Sprm& sprm) { endsRow |= sprm.code == sprmPFTtp || sprm.code == sprmPFInnerTtp; });
    return endsRow;
}

bool HasModifier(Grpprl papx, SprmCode code) {
    const std::vector<Modifier> modifiers = SplitModifiers(papx.subspan(sizeof(uint16_t)));
    return std::ranges::count(modifiers, code, &Modifier::code) != 0;
}

// Whether two paragraphs, with the indexes of their styles, have the same of these modifiers.
bool AgreeOn(std::initializer_list<SprmCode> codes, Grpprl a, Grpprl b) {
    const auto valuesOf = [&](Grpprl papx) {
        PropertyBuffer values;
        for (const Modifier& modifier : SplitModifiers(papx.subspan(sizeof(uint16_t))))
            if (std::ranges::count(codes, modifier.code) != 0) values.append(modifier.bytes);
        return values;
    };
    return std::ranges::equal(valuesOf(a).data(), valuesOf(b).data());
}
bool HaveSameList(Grpprl a, Grpprl b) { return AgreeOn({sprmPIlfo, sprmPIlvl}, a, b); }
// Rows that stand elsewhere are those of another table.
bool HaveSamePlace(Grpprl a, Grpprl b) {
    return AgreeOn(
        {sprmPPc, sprmPDxaAbs, sprmPDyaAbs, sprmTPc, sprmTDxaAbs, sprmTDyaAbs, sprmTJc90, sprmTFBiDi}, a, b);
}

// Whether it is a row, or in a table that floats.
bool IsPlaced(Grpprl papx) { return EndsRow(papx) || HasModifier(papx, sprmPPc); }

// ---- How much two texts have in common at their starts, and at their ends

size_t CommonStart(const Runs& former, const Runs& present) {
    size_t common = 0;
    for (size_t index = 0; index < std::min(former.size(), present.size()); ++index) {
        const PartText::Run &a = former[index], &b = present[index];
        if (a.properties != b.properties) break;
        common = std::min(a.end, b.end);
        if (a.end != b.end) break;
    }
    return common;
}

size_t CommonEnd(const Runs& former, const Runs& present) {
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

size_t CommonStart(const PartText& former, const PartText& present) {
    const auto [a, b] = std::ranges::mismatch(former.text(), present.text());
    return std::min({static_cast<size_t>(a - former.text().begin()),
                     CommonStart(former.characterRuns(), present.characterRuns()),
                     CommonStart(former.paragraphRuns(), present.paragraphRuns())});
}

size_t CommonEnd(const PartText& former, const PartText& present) {
    const auto [a, b] = std::mismatch(former.text().rbegin(), former.text().rend(), present.text().rbegin(),
                                      present.text().rend());
    return std::min({static_cast<size_t>(a - former.text().rbegin()),
                     CommonEnd(former.characterRuns(), present.characterRuns()),
                     CommonEnd(former.paragraphRuns(), present.paragraphRuns())});
}

// Shapes have a sign each, and fields one for each kind of them, beyond all characters.
char32_t SignToMatch(const PartText& part, Cp cp) {
    constexpr char32_t kFirstField = 1 << 27, kFirstShape = 1 << 28;
    constexpr size_t kLongestName = 20;
    const char16_t code = part.text()[cp];
    if (code == chShape) return kFirstShape + ShapeAt(part, cp);
    if (code == chFieldBegin)
        return kFirstField + FieldCodeOf(Utf16ToUtf8(part.text().substr(cp + 1, kLongestName)));
    return IsParagraphMark(code) ? U'\n' : code;
}

std::u32string TextToMatch(const PartText& part, CpRange range) {
    std::u32string signs;
    for (Cp cp = range.start; cp < range.end; ++cp) signs += SignToMatch(part, cp);
    return signs;
}

// The parts of a stretch that lie in each of the stories.
std::vector<CpRange> DivideAtStories(const PartText& part, CpRange range) {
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

// ---- New runs

// Without height, before a table that cannot hold a break itself.
NewRun ThinParagraph() {
    constexpr int32_t kOnePoint = 20;
    ByteWriter papx;
    papx.u16(0).bytes(PropertyBuffer().add(sprmPDyaLine, static_cast<uint16_t>(-kOnePoint)).data());
    return {.text = {chParagraph}, .papx = {papx.data().begin(), papx.data().end()}};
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

uint16_t StyleAt(const PartText& part, Cp cp) {
    return ByteReader(RunAt(part.paragraphRuns(), cp).properties).u16();
}

// A character style of the file may still say what the user has taken away, or what new text never had.
void AddChanges(const Chp& former, const Chp& wanted, const Chp& written, bool isNew, PropertyBuffer& chpx) {
    const auto add = [&](SprmCode code, auto member, bool isChanged = false) {
        if ((isChanged || former.*member != wanted.*member) && written.*member != wanted.*member)
            chpx.add(code, wanted.*member);
    };
    for (const auto& [code, flag] : {std::pair(sprmCFBold, &Chp::fBold),
                                     {sprmCFItalic, &Chp::fItalic},
                                     {sprmCFStrike, &Chp::fStrike},
                                     {sprmCFOutline, &Chp::fOutline},
                                     {sprmCFShadow, &Chp::fShadow},
                                     {sprmCFEmboss, &Chp::fEmboss},
                                     {sprmCFImprint, &Chp::fImprint},
                                     {sprmCFSmallCaps, &Chp::fSmallCaps},
                                     {sprmCFCaps, &Chp::fCaps},
                                     {sprmCFVanish, &Chp::fVanish}})
        add(code, flag, isNew);
    add(sprmCKul, &Chp::kul);
    add(sprmCIss, &Chp::iss);
    add(sprmCHps, &Chp::hps, isNew);
    add(sprmCRgFtc0, &Chp::ftcAscii);
    add(sprmCRgFtc1, &Chp::ftcFE);
    add(sprmCCv, &Chp::colour);
}

// Of a paragraph, and its row.
PropertyBuffer WholeFormat(const Papx& papx) {
    PropertyBuffer whole;
    for (const Modifier& modifier : SplitModifiers(papx.own))
        if (modifier.code != sprmPHugePapx && modifier.code != sprmPTableProps && modifier.code != sprmPIstd)
            whole.append(modifier.bytes);
    whole.append(papx.huge.span());
    // Those for later versions tell the same of a row once more.
    if (std::ranges::count(SplitModifiers(whole.data()), sprmTDefTable, &Modifier::code) == 0)
        whole.append(papx.tableProps.span());
    return whole.append(ModifiersOfGroup(papx.ofPiece, Sprm::Group::paragraph).data());
}

}  // namespace

PartComparer::PartComparer(const DocFile& file, TextPart part, const PartText& former,
                           const PartText& present, const WrittenStyles& newStyles)
    : m_file(file),
      m_source(file.textOf({0, UINT32_MAX})),
      m_part(part),
      m_former(former),
      m_present(present),
      m_newStyles(newStyles) {
    findPlaces();
}

bool PartComparer::findChanges(std::vector<TextChange>& changes) {
    if (!findMiddle()) return true;
    if (m_middle.isEmpty() || m_end <= m_middle.start) return false;
    readFields();
    matchStories();

    CpRange gone{m_middle.start, m_middle.start}, come = gone;
    const auto addChange = [&] { return (gone.isEmpty() && come.isEmpty()) || add(gone, come, changes); };
    for (; come.end < m_end; ++come.end) {
        // A change that went on into the next note or box would move text from one to the other.
        if (const std::optional<Cp> storyEnd = formerStoryEnd(come.end)) {
            gone.end = std::clamp(*storyEnd, gone.start, m_middle.end);
            if (!addChange()) return false;
            gone.start = gone.end;
            come.start = come.end;
        }
        const Cp former = formerOf(come.end);
        if (!isSame(former, come.end)) continue;
        gone.end = former;
        if (!addChange()) return false;
        gone.start = former + 1;
        come.start = come.end + 1;
    }
    gone.end = m_middle.end;
    return addChange();
}

// Whether both are between the same characters, as far as these are still there. For the texts that
// were compared.
bool PartComparer::isSamePlace(Cp former, Cp present) const {
    if (present < m_middle.start) return former == present;
    if (present > m_end || m_matches.empty()) return former - m_middle.end == present - m_end;
    Cp before = present, after = present;
    while (before > m_middle.start && !m_matches[before - 1 - m_middle.start].isKept) --before;
    while (after < m_end && !m_matches[after - m_middle.start].isKept) ++after;
    return former >= (before > m_middle.start ? formerOf(before - 1) + 1 : m_middle.start) &&
           former <= (after < m_end ? formerOf(after) : m_middle.end);
}

// Whole paragraphs, and one at least. False for texts that are the same.
bool PartComparer::findMiddle() {
    const size_t formerSize = m_former.end(), presentSize = m_present.end();
    size_t start = CommonStart(m_former, m_present);
    if (start == formerSize && start == presentSize) return false;
    const size_t common = std::min(CommonEnd(m_former, m_present), std::min(formerSize, presentSize) - start);
    size_t formerEnd = formerSize - common, presentEnd = presentSize - common;
    while (start > 0 && !IsParagraphMark(m_former.text()[start - 1])) --start;
    const auto endsParagraph = [start](const PartText& part, size_t end) {
        return end > start && IsParagraphMark(part.text()[end - 1]);
    };
    while (formerEnd < formerSize &&
           !(endsParagraph(m_former, formerEnd) && endsParagraph(m_present, presentEnd))) {
        ++formerEnd;
        ++presentEnd;
    }
    // Where paragraphs have only come or gone at the end of the text, the one before is compared too.
    if (start > 0 && (formerEnd == start || presentEnd == start)) do
            --start;
        while (start > 0 && !IsParagraphMark(m_former.text()[start - 1]));
    m_middle = {static_cast<Cp>(start), static_cast<Cp>(formerEnd)};
    m_end = static_cast<Cp>(presentEnd);
    return true;
}

bool PartComparer::isBetweenStories(Cp present) const {
    return std::ranges::binary_search(m_present.storyEnds(), present);
}
// Nothing where no story ends.
std::optional<Cp> PartComparer::formerStoryEnd(Cp present) const {
    const std::vector<Cp>&ends = m_present.storyEnds(), &formerEnds = m_former.storyEnds();
    if (ends.size() != formerEnds.size() || !isBetweenStories(present)) return std::nullopt;
    return formerEnds[std::ranges::lower_bound(ends, present) - ends.begin()];
}

// Where one begins, another ends.
bool PartComparer::startsFormerStory(Cp former) const {
    return std::ranges::binary_search(m_former.storyEnds(), former);
}

// A note or text box is compared with what it was, and not with its neighbours.
void PartComparer::matchStories() {
    std::vector<CpRange> former = DivideAtStories(m_former, m_middle),
                         present = DivideAtStories(m_present, {m_middle.start, m_end});
    if (former.size() != present.size()) {
        former = {m_middle};
        present = {{m_middle.start, m_end}};
    }
    for (size_t story = 0; story < former.size(); ++story) {
        const size_t start = former[story].start - m_middle.start;
        const std::u32string was = TextToMatch(m_former, former[story]),
                             is = TextToMatch(m_present, present[story]);
        if (was.empty())
            m_matches.insert(m_matches.end(), is.size(),
                             {std::min(start, size_t{m_middle.end} - m_middle.start - 1), false});
        if (was.empty() || is.empty()) continue;
        for (const MatchedItem& item : MatchText(was, is))
            m_matches.push_back({start + item.index, item.isKept});
    }
}

// From a place on the text is that of the file, as long as the characters agree. Capitals and symbols may
// stand for others, but one for one.
void PartComparer::findPlaces() {
    m_places.assign(m_former.end(), {});
    m_isInDocument.assign(m_source.size(), false);
    m_isShared.assign(m_source.size() + 1, false);
    const std::vector<std::pair<Cp, Cp>>& places = m_former.places();
    for (size_t index = 0; index < places.size(); ++index) {
        const auto [start, inFile] = places[index];
        const bool isLast = index + 1 == places.size();
        const Cp end = isLast ? m_former.end() : places[index + 1].first;
        const bool areAsMany = !isLast && end - start == places[index + 1].second - inFile;
        for (Cp cp = start, place = inFile; cp < end; ++cp, ++place) {
            if (!agree(cp, place, areAsMany, cp > start) && !skipInstruction({start, end}, cp, place)) break;
            m_places[cp] = place;
            m_isShared[place] = m_isInDocument[place];
            m_isInDocument[place] = true;
        }
    }
}

// Moves both from within the instruction of a field to its separator. The file may have other switches.
bool PartComparer::skipInstruction(CpRange former, Cp& cp, Cp& inFile) const {
    constexpr char16_t kMarks[] = {chFieldBegin, chFieldSeparator, chFieldEnd, chParagraph, chCell, 0};
    const std::u16string_view text =
        std::u16string_view(m_former.text()).substr(former.start, former.end - former.start);
    const size_t before = text.substr(0, cp - former.start).find_last_of(kMarks);
    if (before == text.npos || text[before] != chFieldBegin) return false;
    const size_t end = text.find_first_of(kMarks, cp - former.start),
                 endInFile = m_source.find_first_of(kMarks, inFile);
    if (end == text.npos || text[end] != chFieldSeparator) return false;
    if (endInFile == text.npos || m_source[endInFile] != chFieldSeparator) return false;
    cp = former.start + static_cast<Cp>(end);
    inFile = static_cast<Cp>(endInFile);
    return true;
}

bool PartComparer::agree(Cp former, Cp inFile, bool mayDiffer, bool isBehindOther) const {
    if (inFile >= m_source.size()) return false;
    const char16_t code = m_former.text()[former], other = m_source[inFile];
    if (!IsParagraphMark(code)) return code == other || (mayDiffer && code >= u' ' && other >= u' ');
    if (!IsParagraphMark(other)) return false;
    if (!isBehindOther || !IsParagraphMark(m_source[inFile - 1])) return true;
    const Pap pap = m_file.findParagraph({inFile, inFile + 1}).pap;
    return EndsRow(PapxAt(m_former, former)) == (pap.fTtp || pap.fInnerTtp);
}

void PartComparer::readFields() {
    m_present.fields().write(m_fieldBytes, m_present.end());
    m_fields = Plex(ByteReader(m_fieldBytes.data()), sizeof(uint16_t));
}

Cp PartComparer::formerOf(Cp present) const {
    return m_middle.start + static_cast<Cp>(m_matches[present - m_middle.start].index);
}
// The marks of cells and of rows are one character.
bool PartComparer::isKept(Cp former, Cp present) const {
    const char16_t code = m_present.text()[present];
    if (!m_matches[present - m_middle.start].isKept || m_former.text()[former] != code) return false;
    return !IsParagraphMark(code) || EndsRow(PapxAt(m_former, former)) == EndsRow(PapxAt(m_present, present));
}
bool PartComparer::isSame(Cp former, Cp present) const {
    return isKept(former, present) && areEqual(former, present);
}
bool PartComparer::areEqual(Cp former, Cp present) const {
    return m_former.text()[former] == m_present.text()[present] &&
           std::ranges::equal(ChpxAt(m_former, former), ChpxAt(m_present, present)) &&
           std::ranges::equal(PapxAt(m_former, former), PapxAt(m_present, present));
}

std::optional<Cp> PartComparer::placeOf(Cp former) const {
    return former < m_places.size() ? m_places[former] : std::nullopt;
}

TextPlace PartComparer::placeOfPresent(Cp present, bool isBehind) const {
    TextPlace place{.part = m_part, .character = present - isBehind, .isBehind = isBehind};
    if (place.character < m_middle.start || place.character >= m_end)
        place.inFile = placeOf(place.character < m_middle.start ? place.character
                                                                : place.character - m_end + m_middle.end);
    else if (const Cp former = formerOf(place.character); isKept(former, place.character))
        place.inFile = placeOf(former);
    return place;
}

// A framed paragraph hangs at a sign that the file does not have.
bool PartComparer::isOfDocumentAlone(Cp former) const {
    return former < m_places.size() && m_former.text()[former] == chShape && !m_places[former] &&
           (ShapeAt(m_former, former) & kFramedText);
}
std::optional<Cp> PartComparer::placeFrom(Cp former) const {
    while (isOfDocumentAlone(former)) ++former;
    return placeOf(former);
}
std::optional<Cp> PartComparer::placeBehind(Cp former) const {
    while (former > 0 && isOfDocumentAlone(former - 1)) --former;
    // What some files have there is a section without any text.
    const bool startsFile = m_part == TextPart::main && m_file.sections.front().end > 0;
    if (former == 0) return startsFile ? std::optional<Cp>(0) : std::nullopt;
    const std::optional<Cp> before = placeOf(former - 1);
    return before ? std::optional(*before + 1) : std::nullopt;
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

// What the file has besides between two characters belongs to neither.
std::optional<TextChange> PartComparer::placeChange(CpRange former, CpRange present) const {
    const auto either = [](std::optional<Cp> first, std::optional<Cp> second) {
        return first ? first : second;
    };
    if (former.isEmpty()) {
        const bool startsParagraph = former.start == 0 || IsParagraphMark(m_former.text()[former.start - 1]);
        const std::optional<Cp> before = placeBehind(former.start), after = placeFrom(former.start);
        const bool endsStory = isBetweenStories(present.end) && !isBetweenStories(present.start);
        const bool isBehind = before && (!startsParagraph || !after || endsStory);
        if (!after && !endsStory && startsFormerStory(former.start)) return std::nullopt;
        const std::optional<Cp> place = isBehind ? before : after;
        return place ? std::optional(changeOf({*place, *place}, isBehind)) : std::nullopt;
    }
    // The texts of shapes may have another order in the file, so the neighbours of a story do not help.
    const std::optional<Cp> first = placeFrom(former.start);
    if (!first && startsFormerStory(former.start)) return std::nullopt;
    const std::optional<Cp> start = either(first, placeBehind(former.start));
    std::optional<Cp> end = placeBehind(former.end);
    if (!end && startsFormerStory(former.end)) {
        Cp last = former.end;
        while (last > former.start && !placeOf(last - 1)) --last;
        end = last > former.start ? placeBehind(last) : start;
    }
    end = either(end, placeFrom(former.end));
    return start && end && *start <= *end ? std::optional(changeOf({*start, *end}, !first)) : std::nullopt;
}

// A header that is read for several sections is no longer the same for all.
bool PartComparer::isShared(CpRange range) const {
    const Cp before = range.start - (range.start > 0);
    return std::find(m_isShared.begin() + before, m_isShared.begin() + range.end + 1, true) !=
           m_isShared.begin() + range.end + 1;
}

// A paragraph that follows one of its own kind is taken for one that this was divided into, so that it
// stays within the same note.
void PartComparer::joinParagraph(CpRange& former, CpRange& present) const {
    if (!former.isEmpty() || former.start == m_middle.start || present.isEmpty()) return;
    if (isBetweenStories(present.start)) return;
    const Cp before = former.start - 1, last = present.end - 1;
    // Some files have a single mark in an empty box, where the document has two.
    if (startsFormerStory(former.start) && !placeOf(before)) {
        --former.start;
        --present.start;
        return;
    }
    if (!IsParagraphMark(m_former.text()[before]) || !areEqual(before, last)) return;
    former = {before, before};
    present = {present.start - 1, last};
}

bool PartComparer::add(CpRange former, CpRange present, std::vector<TextChange>& changes) const {
    joinParagraph(former, present);
    std::optional<TextChange> change = placeChange(former, present);
    if (!change || isShared(change->range)) return false;
    const auto isNew = [&](Cp cp) {
        return cp >= present.start && cp < present.end && !keptPlace(cp, former);
    };
    for (Cp cp = present.start; cp < present.end; ++cp) {
        if (cp > present.start) addUnknown(cp, former, change->runs);
        if (isNew(cp) && endsPageBeforeTable(cp)) AppendRun(ThinParagraph(), change->runs);
        if (!addCharacter(cp, former, change->runs)) return false;
    }
    if (isNew(present.end - 1) && endsPageBeforeTable(present.end)) AppendRun(ThinParagraph(), change->runs);
    if (const auto mark = markBeforeBreak(former.end, present.end)) AppendRun(*mark, change->runs);
    changes.push_back(std::move(*change));
    return losesNothing(changes.back());
}

// In the file a break belongs to the paragraph behind it. The first text in front of one does not become the
// item that this is.
std::optional<NewRun> PartComparer::markBeforeBreak(Cp former, Cp present) const {
    const char16_t code = present < m_present.end() ? m_present.text()[present] : u'\0';
    const bool isBreak = code == chPageBreak || code == chColumnBreak;
    if (!isBreak || former >= m_former.end() || m_former.text()[former] != code) return {};
    const Grpprl format = PapxAt(m_present, present);
    if (HasTextBefore(m_former.text(), former) || !HasTextBefore(m_present.text(), present) ||
        format.empty() || listOf(format) != 0)
        return {};
    NewRun mark{.text = {chParagraph},
                .chpx = changeLook(former, present, false),
                .papx = changeFormat(former, format),
                .present = present};
    if (listOf(mark.papx) == 0) return {};
    leaveList(format, mark.papx);
    return mark;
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

// Of a character that only looks different.
std::optional<Cp> PartComparer::keptPlace(Cp present, CpRange gone) const {
    const Cp former = formerOf(present);
    const bool isKeptHere = isKept(former, present) && former >= gone.start && former < gone.end;
    return isKeptHere ? placeOf(former) : std::nullopt;
}

// What the file has between two characters that are still neighbours, and the document does not know.
void PartComparer::addUnknown(Cp present, CpRange gone, std::vector<NewRun>& runs) const {
    const std::optional<Cp> before = keptPlace(present - 1, gone), after = keptPlace(present, gone);
    if (!before || !after || formerOf(present - 1) + 1 != formerOf(present)) return;
    const CpRange between{*before + 1, *after};
    if (between.isEmpty()) return;
    const auto first = m_isInDocument.begin() + between.start, end = m_isInDocument.begin() + between.end;
    if (std::find(first, end, true) == end) runs.push_back({.copied = between});
}

// Of those that are gone, some may only look different.
bool PartComparer::addCharacter(Cp present, CpRange gone, std::vector<NewRun>& runs) const {
    const Cp former = formerOf(present);
    const char16_t code = m_present.text()[present];
    NewRun run{.text = {code}, .present = present};
    const Grpprl format = PapxAt(m_present, present);
    const bool isBreak = code == chPageBreak || code == chColumnBreak;
    if (const std::optional<Cp> place = keptPlace(present, gone)) {
        run.text = m_source[*place];
        run.origin = place;
        run.chpx = changeLook(former, present, false);
        if (!format.empty()) run.papx = changeFormat(former, format);
        const bool isNewItem = isBreak && listOf(format) != 0 && listOf(PapxAt(m_former, former)) == 0;
        if (isNewItem) AppendRun({.text = {chParagraph}, .chpx = run.chpx, .papx = run.papx}, runs);
        if (const auto mark = markBeforeBreak(former, present)) AppendRun(*mark, runs);
        AppendRun(std::move(run), runs);
        return true;
    }
    if (code == chShape) {
        const bool isKeptHere = isKept(former, present) && former >= gone.start && former < gone.end;
        if (isKeptHere) return isOfDocumentAlone(former);
        run.shape = ShapeAt(m_present, present);
        if (run.shape & kFramedText) return false;
    }
    if (IsReference(code)) return false;
    if (const std::optional<size_t> field = m_fields.find(present)) {
        const Grpprl fld = m_fields.entry(*field).bytes(sizeof(uint16_t));
        run.fld = {fld.begin(), fld.end()};
    }
    run.chpx = changeLook(findModel(former), present, true);
    if (run.shape != 0) run.chpx = WithoutPicLocation(run.chpx);
    if (!format.empty()) {
        run.papx = changeFormat(findFormatModel(former, format), format);
        leaveList(format, run.papx);
        leaveFrame(format, run.papx);
    }
    // In the file a break belongs to the paragraph behind it, so text and a label in front of it get a mark.
    if (isBreak) {
        if (HasTextBefore(m_present.text(), present) || listOf(format) != 0)
            AppendRun({.text = {chParagraph}, .chpx = run.chpx, .papx = run.papx, .present = present}, runs);
        run.papx.clear();
    }
    AppendRun(std::move(run), runs);
    return true;
}

// New text looks like the plain text beside it.
std::optional<Cp> PartComparer::findModel(Cp former) const {
    const auto isSpecial = [](const Modifier& modifier) {
        return modifier.code == sprmCFSpec || modifier.code == sprmCSymbol;
    };
    const auto isPlain = [&](Cp cp) {
        const std::optional<Cp> place = placeOf(cp);
        return place && m_source[*place] >= u' ' &&
               std::ranges::none_of(SplitModifiers(m_file.findCharacterModifiers(*place).own), isSpecial);
    };
    const auto isMark = [&](Cp cp) { return IsParagraphMark(m_former.text()[cp]); };
    for (Cp cp = former; cp < m_former.end(); --cp) {
        if (isPlain(cp)) return cp;
        if (cp == 0 || isMark(cp - 1)) break;
    }
    Cp cp = former;
    for (; cp < m_former.end() && !isMark(cp); ++cp)
        if (isPlain(cp)) return cp;
    return cp;  // the paragraph's mark
}

// And a new paragraph like the one that it was a part of, or the nearest of its format; a new row like one of
// its table, and its cells like those of that.
std::optional<Cp> PartComparer::findFormatModel(Cp former, Grpprl format) const {
    const bool isRow = EndsRow(format);
    const auto isAlike = [&](Cp, Grpprl papx) { return std::ranges::equal(papx, format); };
    const auto isNext = [&](Cp cp, Grpprl papx) { return cp >= former && !EndsRow(papx); };
    std::optional<Cp> model = findMarkNear(former, isAlike);
    if (!model && IsPlaced(format)) model = findInPlace(former, format);
    return model || isRow ? model : findMarkNear(former, isNext);
}

// A row or paragraph of the table that stands there.
std::optional<Cp> PartComparer::findInPlace(Cp former, Grpprl format) const {
    return findMarkNear(former, [&](Cp, Grpprl papx) {
        return EndsRow(papx) == EndsRow(format) && HaveSamePlace(papx, format);
    });
}

// The nearest end of a paragraph with such modifiers.
template <typename Fits>
std::optional<Cp> PartComparer::findMarkNear(Cp former, Fits fits) const {
    constexpr size_t kFarthest = 1000;
    const Runs& paragraphs = m_former.paragraphRuns();
    const size_t own = static_cast<size_t>(&RunAt(paragraphs, former) - paragraphs.data());
    for (size_t distance = 0; distance < kFarthest; ++distance)
        for (const size_t index : {own + distance, own - distance - 1})
            if (index < paragraphs.size() && fits(paragraphs[index].end - 1, paragraphs[index].properties))
                return paragraphs[index].end - 1;
    return std::nullopt;
}

// Without a model it is all that the document knows.
std::vector<uint8_t> PartComparer::changeLook(std::optional<Cp> model, Cp cp, bool isNew) const {
    const Grpprl present = ChpxAt(m_present, cp);
    const std::optional<Cp> place = model ? placeOf(*model) : std::nullopt;
    if (!place) return {present.begin(), present.end()};
    constexpr size_t kMost = UINT8_MAX;
    const CharacterModifiers inFile = m_file.findCharacterModifiers(*place);
    PropertyBuffer list;
    list.append(inFile.own).append(ModifiersOfGroup(inFile.ofPiece, Sprm::Group::character).data());
    PropertyBuffer changed = CarryChanges(list.data(), ChpxAt(m_former, *model), present);
    const uint16_t style = StyleAt(m_present, cp);
    AddChanges(lookOf(StyleAt(m_former, *model), ChpxAt(m_former, *model)), lookOf(style, present),
               lookOf(style, changed.data()), isNew, changed);
    const Grpprl chpx = changed.size() <= kMost ? changed.data() : present;
    return {chpx.begin(), chpx.end()};
}

Chp PartComparer::lookOf(uint16_t istd, Grpprl chpx) const {
    const WriterStyle* added = m_newStyles.find(istd);
    Chp chp = added ? Chp() : m_file.styles.get(istd).chp;
    if (added) m_file.styles.applyCharacterModifiers(chp, added->chpx.data());
    m_file.styles.applyCharacterModifiers(chp, chpx);
    return chp;
}

std::vector<uint8_t> PartComparer::changeFormat(std::optional<Cp> model, Grpprl present) const {
    const std::optional<Papx> papx = model ? formatInFile(*model) : std::nullopt;
    if (!papx) return {present.begin(), present.end()};

    const Grpprl former = PapxAt(m_former, *model);
    ByteReader was(former), is(present);
    const uint16_t styleBefore = was.u16(), styleNow = is.u16();
    PropertyBuffer list;
    if (std::ranges::equal(former, present)) {
        list.append(papx->own).append(ModifiersOfGroup(papx->ofPiece, Sprm::Group::paragraph).data());
    } else {
        const Grpprl now = is.bytes(is.left());
        list = CarryChanges(WholeFormat(*papx).data(), was.bytes(was.left()), now);
        // What its former style or list gave the paragraph, the new one may not.
        if (styleBefore != styleNow) list = UnknownModifiers(list.data());
        if (styleBefore != styleNow || !HaveSameList(former, present))
            list = CarryChanges(list.data(), {}, now);
        // Rows that tell the same place in another way would be those of another table.
        if (IsPlaced(present) && !HaveSamePlace(former, present)) {
            const std::optional<Cp> other = findInPlace(*model, present);
            const std::optional<Papx> inPlace = other ? formatInFile(*other) : std::nullopt;
            list = WithPlaceOf(inPlace ? WholeFormat(*inPlace).data() : now, list.data());
        }
    }
    ByteWriter bytes;
    bytes.u16(styleBefore == styleNow ? papx->istd : styleNow).bytes(list.data());
    return {bytes.data().begin(), bytes.data().end()};
}

std::optional<Papx> PartComparer::formatInFile(Cp former) const {
    for (std::optional<Cp> place = placeOf(former); place && *place < m_source.size(); ++*place)
        if (std::optional<Papx> papx = m_file.findParagraphEnd(*place)) return papx;
    return std::nullopt;
}

// A table cannot hold a break that is before it.
bool PartComparer::endsPageBeforeTable(Cp table) const {
    const auto isInTable = [&](Cp cp) {
        return HasModifier(RunAt(m_present.paragraphRuns(), cp).properties, sprmPFInTable);
    };
    if (table == 0 || table >= m_present.end()) return false;
    const char16_t before = m_present.text()[table - 1];
    return (before == chPageBreak || before == chColumnBreak) && isInTable(table) && !isInTable(table - 1);
}

// Of a paragraph, with the index of its style; 0 for none.
uint16_t PartComparer::listOf(Grpprl papx) const {
    Pap pap = m_file.styles.get(ByteReader(papx).u16()).pap;
    ForEachSprm(papx.subspan(sizeof(uint16_t)), [&](const Sprm& sprm) { decodeParagraphSprm(pap, sprm); });
    return pap.ilfo;
}

// The document shows no label for an item that only holds a break, but a new one like it would have one.
void PartComparer::leaveList(Grpprl present, std::vector<uint8_t>& papx) const {
    if (listOf(present) != 0 || listOf(papx) == 0) return;
    const PropertyBuffer none = PropertyBuffer().add(sprmPIlfo, 0);
    papx.insert(papx.end(), none.data().begin(), none.data().end());
}

// Text beside a table that floats is not in its frame, nor is another table.
void PartComparer::leaveFrame(Grpprl present, std::vector<uint8_t>& papx) const {
    constexpr SprmCode kOfFrame[] = {sprmPPc,         sprmPDxaAbs,      sprmPDyaAbs,      sprmPDxaWidth,
                                     sprmPWHeightAbs, sprmPDxaFromText, sprmPDyaFromText, sprmPWr};
    const bool isInBody = m_part == TextPart::main || m_part == TextPart::headers;
    if (!isInBody || HasModifier(present, sprmPPc)) return;
    ByteWriter rest;
    rest.bytes(Grpprl(papx).first(sizeof(uint16_t)));
    for (const Modifier& modifier : SplitModifiers(Grpprl(papx).subspan(sizeof(uint16_t))))
        if (std::ranges::count(kOfFrame, modifier.code) == 0) rest.bytes(modifier.bytes);
    papx = {rest.data().begin(), rest.data().end()};
}

}  // namespace kx::doc
