// One part of the text of a file that is written, such as all its footnotes: the characters, their properties
// and their fields. Positions count from the start of the part.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/office/doc/records/field_plex.h"
#include "engine/office/doc/records/property_pages.h"

namespace kx::doc {

class PartText {
public:
    struct Run {
        Cp end;
        std::vector<uint8_t> properties;  // of a paragraph: behind the index of its style
    };

    Cp end() const { return static_cast<Cp>(m_text.size()); }
    const std::u16string& text() const { return m_text; }

    // What all characters have from now on beside their own modifiers.
    void addCommon(const PropertyBuffer& modifiers) { m_common.append(modifiers.data()); }
    void clearCommon() { m_common = {}; }

    void append(std::u16string_view text, Grpprl chpx);
    // With sprmCFSpec.
    void appendSpecial(char16_t code, Grpprl chpx);
    // The modifiers must fit a page. Without a style it is "Normal".
    void endParagraph(char16_t mark, Grpprl chpx, Grpprl papx, uint16_t istd = 0);
    // The plain paragraph mark that ends a story, and one more the part.
    void appendGuard() { endParagraph(chParagraph, {}, {}); }

    // The field's result follows. `separator` tells what the separator has beside its look, `fcData` where
    // the data of a form's field are.
    void writeFieldBegin(FieldCode type, std::u16string_view instruction, Grpprl chpx, Grpprl separator = {},
                         std::optional<uint32_t> fcData = {});
    void writeFieldEnd(Grpprl chpx);
    const FieldPlc& fields() const { return m_fields; }

    // What follows is the text from this place of the file on, as far as it is the same.
    void markPlace(Cp inFile) { m_places.emplace_back(end(), inFile); }
    const std::vector<std::pair<Cp, Cp>>& places() const { return m_places; }

    const std::vector<Run>& characterRuns() const { return m_characterRuns; }
    const std::vector<Run>& paragraphRuns() const { return m_paragraphRuns; }
    // `fcStart` is where the part begins in its stream. It ends with a paragraph.
    void addRunsTo(FkpWriter& characters, FkpWriter& paragraphs, uint32_t fcStart) const;

private:
    // With the fields in it.
    void appendInstruction(std::u16string_view instruction, Grpprl chpx);

    std::u16string m_text;
    PropertyBuffer m_common;
    std::vector<Run> m_characterRuns;
    std::vector<Run> m_paragraphRuns;
    FieldPlc m_fields;
    std::vector<std::pair<Cp, Cp>> m_places;
};

}  // namespace kx::doc
