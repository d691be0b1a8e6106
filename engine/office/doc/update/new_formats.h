// The modifiers for what has changed of a text. They are those of the file for the same text, or for that
// beside it, with what the user has changed, so that nothing is lost that the document does not know.
#pragma once

#include <optional>
#include <vector>

#include "engine/office/doc/update/file_places.h"
#include "engine/office/doc/writer/writer_state.h"

namespace kx::doc {

class NewFormats {
public:
    // `newStyles` are those that the user has brought into the file.
    NewFormats(const DocFile& file, TextPart part, const PartText& former, const PartText& present,
               const FilePlaces& places, const WrittenStyles& newStyles);

    // The modifiers for a character of the present text: one that was there before as `former`, or a new one
    // that stands beside it.
    std::vector<uint8_t> lookOfKept(Cp former, Cp present) const;
    std::vector<uint8_t> lookOfNew(Cp former, Cp present) const;
    // The same for the paragraph that the character ends; `format` is the paragraph's format in the document.
    std::vector<uint8_t> formatOfKept(Cp former, Grpprl format) const;
    std::vector<uint8_t> formatOfNew(Cp former, Grpprl format) const;

    // ---- Of modifiers with the index of a style

    bool hasLabel(Grpprl papx) const;
    // The document shows no label for an item that only holds a break, but a new one like it would have one.
    void leaveList(Grpprl present, std::vector<uint8_t>& papx) const;

private:
    std::vector<uint8_t> changeLook(std::optional<Cp> model, Cp present, bool isNew) const;
    Chp lookOf(uint16_t istd, Grpprl chpx) const;
    std::vector<uint8_t> changeFormat(std::optional<Cp> model, Grpprl present) const;
    std::optional<Papx> formatInFile(Cp former) const;
    void leaveFrame(Grpprl present, std::vector<uint8_t>& papx) const;

    std::optional<Cp> findModel(Cp former) const;
    std::optional<Cp> findFormatModel(Cp former, Grpprl format) const;
    std::optional<Cp> findInPlace(Cp former, Grpprl format) const;
    template <typename Fits>
    std::optional<Cp> findMarkNear(Cp former, Fits fits) const;

    const DocFile& m_file;
    const std::u16string_view m_source;
    const TextPart m_part;
    const PartText& m_former;
    const PartText& m_present;
    const FilePlaces& m_places;
    const WrittenStyles& m_newStyles;
};

}  // namespace kx::doc
