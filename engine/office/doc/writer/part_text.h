// One part of the text that is being written, such as all footnotes: the characters, their properties and
// their fields. Positions are relative to the start of the part.
#pragma once

#include <algorithm>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/office/doc/records/field_plex.h"
#include "engine/office/doc/records/property_pages.h"

namespace kx::doc {

// Whether a stretch of a paragraph is seen in its line: floating shapes and the instructions of fields are
// not.
bool TakesRoom(std::u16string_view text);

class PartText {
public:
    struct Run {
        Cp end;
        std::vector<uint8_t> properties;  // of a paragraph: behind the index of its style
    };

    Cp end() const { return static_cast<Cp>(m_text.size()); }
    const std::u16string& text() const { return m_text; }

    // Adds modifiers for all characters from now on, in addition to their own.
    void addCommon(const PropertyBuffer& modifiers) { m_common.append(modifiers.data()); }
    void clearCommon() { m_common = {}; }

    void append(std::u16string_view text, Grpprl chpx);
    // Adds sprmCFSpec.
    void appendSpecial(char16_t code, Grpprl chpx);
    // The modifiers must fit into a page. The default style is "Normal".
    void endParagraph(char16_t mark, Grpprl chpx, Grpprl papx, uint16_t istd = 0);
    // Gives the last paragraph mark a run of its own. Other programs lose the look of a text when its run
    // also has the mark in front of a table.
    void separateMark();
    // Adds the extra paragraph mark at the end of each story and of the part.
    void appendGuard() {
        endParagraph(chParagraph, {}, {});
        endStory();
    }
    // For the text of a note, which has none.
    void endStory() { m_storyEnds.push_back(end()); }
    const std::vector<Cp>& storyEnds() const { return m_storyEnds; }
    CpRange storyAt(size_t index) const {
        return {index == 0 ? 0 : m_storyEnds[index - 1], m_storyEnds[index]};
    }
    // The last paragraph ends a section.
    void endSection() { m_sectionEnds.push_back(end()); }
    const std::vector<Cp>& sectionEnds() const { return m_sectionEnds; }
    bool endsSection(Cp mark) const { return std::ranges::binary_search(m_sectionEnds, mark + 1); }

    // ---- Of a text that is compared and not written

    void removeStory(size_t index);
    // `numberOf` gives the ilfo that a paragraph gets in place of its own.
    void renumberLists(const std::function<uint16_t(uint16_t)>& numberOf);

    // To be followed by the field's result. `separator` has additional modifiers for the separator, `fcData`
    // is the position of the data of a form field.
    void writeFieldBegin(FieldCode type, std::u16string_view instruction, Grpprl chpx, Grpprl separator = {},
                         std::optional<uint32_t> fcData = {});
    void writeFieldEnd(Grpprl chpx);
    const FieldPlc& fields() const { return m_fields; }

    // What follows is the text from this place of the file on, as far as it is the same.
    void markPlace(Cp inFile) { m_places.emplace_back(end(), inFile); }
    // Takes back the mark in front of which something is written that the file has elsewhere.
    std::optional<Cp> takePlace();
    const std::vector<std::pair<Cp, Cp>>& places() const { return m_places; }

    const std::vector<Run>& characterRuns() const { return m_characterRuns; }
    const std::vector<Run>& paragraphRuns() const { return m_paragraphRuns; }
    // `fcStart` is where the part begins in its stream. It ends with a paragraph.
    void addRunsTo(FkpWriter& characters, FkpWriter& paragraphs, uint32_t fcStart) const;

private:
    // Including nested fields.
    void appendInstruction(std::u16string_view instruction, Grpprl chpx);

    std::u16string m_text;
    PropertyBuffer m_common;
    std::vector<Run> m_characterRuns;
    std::vector<Run> m_paragraphRuns;
    FieldPlc m_fields;
    std::vector<std::pair<Cp, Cp>> m_places;
    std::vector<Cp> m_storyEnds;
    std::vector<Cp> m_sectionEnds;
};

}  // namespace kx::doc
