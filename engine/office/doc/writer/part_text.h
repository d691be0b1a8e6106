// One part of the text of a file that is written, such as all its footnotes: the characters, their properties
// and their fields. Positions count from the start of the part.
#pragma once

#include <string>
#include <vector>

#include "engine/office/doc/records/field_plex.h"
#include "engine/office/doc/records/property_pages.h"

namespace kx::doc {

class PartText {
public:
    Cp end() const { return static_cast<Cp>(m_text.size()); }
    const std::u16string& text() const { return m_text; }

    void append(std::u16string_view text, Grpprl chpx);
    // With sprmCFSpec.
    void appendSpecial(char16_t code, Grpprl chpx);
    // The modifiers must fit a page. Without a style it is "Normal".
    void endParagraph(char16_t mark, Grpprl chpx, Grpprl papx, uint16_t istd = 0);
    // The plain paragraph mark that ends a story, and one more the part.
    void appendGuard() { endParagraph(chParagraph, {}, {}); }

    // The field's result follows. `separator` tells what the separator has beside its look.
    void writeFieldBegin(FieldCode type, std::u16string_view instruction, Grpprl chpx, Grpprl separator = {});
    void writeFieldEnd(Grpprl chpx);
    const FieldPlc& fields() const { return m_fields; }

    // `fcStart` is where the part begins in its stream. It ends with a paragraph.
    void addRunsTo(FkpWriter& characters, FkpWriter& paragraphs, uint32_t fcStart) const;

private:
    struct Run {
        Cp end;
        std::vector<uint8_t> properties;
    };

    std::u16string m_text;
    std::vector<Run> m_characterRuns;
    std::vector<Run> m_paragraphRuns;
    FieldPlc m_fields;
};

}  // namespace kx::doc
