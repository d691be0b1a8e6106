/*
 * Builds the characters of a part together with lists of runs, fields, places and story ends that
 * are positions in these characters. A run stores its end alone and starts where the one before it
 * ends, so the runs must stay in order and reach the end of the text. Fields are recorded just
 * before their sign is appended, which makes the recorded position that of the sign. When the part
 * is complete, addRunsTo turns the ends of the runs into file offsets.
 */
#include "engine/office/doc/writer/part_text.h"

#include <algorithm>
#include <utility>

#include "engine/common/text/utf8.h"

namespace kx::doc {

bool TakesRoom(std::u16string_view text) {
    // Above zero within an instruction. For a page number field with the result "3", the letters
    // of the instruction are passed over at 1, the separator brings the count back to 0, and "3"
    // is what is seen.
    int32_t instructions = 0;
    for (const char16_t code : text) {
        if (code == chFieldBegin) ++instructions;
        if (code == chFieldSeparator) --instructions;
        if (instructions == 0 && (code >= u' ' || code == chTab || code == chPicture || code == chNoteNumber))
            return true;
    }
    return false;
}

void PartText::append(std::u16string_view text, Grpprl chpx) {
    if (text.empty()) return;
    m_text += text;
    const PropertyBuffer properties = PropertyBuffer().append(chpx).append(m_common.data());
    // Neighbours with equal properties share a run: "ab" and then "cd" with the same look give one
    // run that ends at 4.
    if (m_characterRuns.empty() || !std::ranges::equal(m_characterRuns.back().properties, properties.data()))
        m_characterRuns.push_back({0, {properties.data().begin(), properties.data().end()}});
    m_characterRuns.back().end = end();
}

// Each has a separate run, since readers expect special characters at the start of a run.
void PartText::appendSpecial(char16_t code, Grpprl chpx) {
    PropertyBuffer special;
    special.append(chpx).append(m_common.data()).add(sprmCFSpec, 1);
    m_text += code;
    m_characterRuns.push_back({end(), {special.data().begin(), special.data().end()}});
}

void PartText::endParagraph(char16_t mark, Grpprl chpx, Grpprl papx, uint16_t istd) {
    append({&mark, 1}, chpx);
    ByteWriter withStyle;
    // The style index fills the first two bytes, and renumberLists counts on that.
    withStyle.u16(istd).bytes(papx);
    m_paragraphRuns.push_back({end(), {withStyle.data().begin(), withStyle.data().end()}});
}

void PartText::separateMark() {
    if (m_characterRuns.empty()) return;
    const Cp start = m_characterRuns.size() > 1 ? m_characterRuns.end()[-2].end : 0;
    Run& last = m_characterRuns.back();
    // A run of one character is the mark alone already. Otherwise a run from 5 to 9 becomes one
    // from 5 to 8 and one from 8 to 9 with the same properties.
    if (last.end - start < 2) return;
    Run mark = last;
    --last.end;
    m_characterRuns.push_back(std::move(mark));
}

void PartText::removeStory(size_t index) {
    const CpRange gone = storyAt(index);
    const auto moved = [gone](Cp cp) {
        // If 10 to 15 is removed, 8 stays, 12 becomes 10 and 20 becomes 15.
        return cp <= gone.start ? cp : std::max(cp, gone.end) - (gone.end - gone.start);
    };
    m_text.erase(gone.start, gone.end - gone.start);
    for (std::vector<Run>* runs : {&m_characterRuns, &m_paragraphRuns}) {
        Cp start = 0;
        for (Run& run : *runs) run.end = moved(run.end);
        // A run that lay wholly in the story now ends where its predecessor does, so it is empty
        // and goes.
        std::erase_if(*runs, [&](const Run& run) { return std::exchange(start, run.end) == run.end; });
    }
    // This needs the old positions: once moved, a place from the story would look like one at its
    // start.
    std::erase_if(m_places,
                  [gone](const auto& place) { return place.first >= gone.start && place.first < gone.end; });
    for (auto& [cp, inFile] : m_places) cp = moved(cp);
    m_storyEnds.erase(m_storyEnds.begin() + static_cast<ptrdiff_t>(index));
    for (Cp& end : m_storyEnds) end = moved(end);
}

void PartText::renumberLists(const std::function<uint16_t(uint16_t)>& numberOf) {
    for (Run& run : m_paragraphRuns) {
        ByteWriter papx;
        ByteReader list(run.properties);
        papx.u16(list.u16());
        // Modifiers other than sprmPIlfo are copied byte for byte. The run gets its new bytes
        // after the loop, since the reader still looks at the old ones.
        for (size_t start = list.position(); const std::optional<Sprm> sprm = NextSprm(list);
             start = list.position())
            if (sprm->code == sprmPIlfo)
                papx.bytes(PropertyBuffer().add(sprmPIlfo, numberOf(ByteReader(sprm->operand).u16())).data());
            else
                papx.bytes(Grpprl(run.properties).subspan(start, list.position() - start));
        run.properties.assign(papx.data().begin(), papx.data().end());
    }
}

std::optional<Cp> PartText::takePlace() {
    std::optional<Cp> place;
    // Several marks can lie at the end. All of them go, and the one set last is returned.
    for (; !m_places.empty() && m_places.back().first == end(); m_places.pop_back())
        if (!place) place = m_places.back().second;
    return place;
}

void PartText::writeFieldBegin(FieldCode type, std::u16string_view instruction, Grpprl chpx, Grpprl separator,
                               std::optional<uint32_t> fcData) {
    m_fields.addBegin(end(), type);
    appendSpecial(chFieldBegin, chpx);
    appendInstruction(instruction, chpx);
    if (fcData)
        appendSpecial(chPicture,
                      PropertyBuffer().append(chpx).add(sprmCPicLocation, *fcData).add(sprmCFData, 1).data());
    m_fields.addSeparator(end());
    appendSpecial(chFieldSeparator, PropertyBuffer().append(chpx).append(separator).data());
}

void PartText::appendInstruction(std::u16string_view instruction, Grpprl chpx) {
    // The 0 ends the list, because find_first_of takes it as a plain character pointer.
    constexpr char16_t kSigns[] = {chFieldBegin, chFieldSeparator, chFieldEnd, 0};
    std::vector<bool> haveSeparators;  // of the open nested fields
    while (!instruction.empty()) {
        const std::u16string_view text = instruction.substr(0, instruction.find_first_of(kSigns));
        append(text, chpx);
        instruction.remove_prefix(text.size());
        if (instruction.empty()) return;
        const char16_t sign = instruction.front();
        instruction.remove_prefix(1);
        if (sign == chFieldBegin) {
            // The begin sign is removed already, so the rest starts with the nested field's own
            // instruction.
            m_fields.addBegin(end(), FieldCodeOf(Utf16ToUtf8(instruction)));
            haveSeparators.push_back(false);
        } else if (haveSeparators.empty()) {
            // A separator or end without a nested field would split or close the outer field, so
            // it is left out.
            continue;
        } else if (sign == chFieldSeparator) {
            m_fields.addSeparator(end());
            haveSeparators.back() = true;
        } else {
            m_fields.addEnd(end(), haveSeparators.back());
            haveSeparators.pop_back();
        }
        appendSpecial(sign, chpx);
    }
    // Nested fields that the instruction leaves open are closed here, or the outer separator would
    // fall into them.
    for (; !haveSeparators.empty(); haveSeparators.pop_back()) writeFieldEnd(chpx);
}

void PartText::writeFieldEnd(Grpprl chpx) {
    m_fields.addEnd(end());
    appendSpecial(chFieldEnd, chpx);
}

void PartText::addRunsTo(FkpWriter& characters, FkpWriter& paragraphs, uint32_t fcStart) const {
    // A character takes two bytes: a run that ends at 10 in a part from 2048 on ends at 2068.
    for (const Run& run : m_characterRuns) characters.addRun(fcStart + run.end * 2, run.properties);
    for (const Run& run : m_paragraphRuns) paragraphs.addRun(fcStart + run.end * 2, run.properties);
}

}  // namespace kx::doc
