/*
 * Turns the background and page borders into frames of a master page, and fetches pictures of side
 * parts into the document's image pool. AddPageArt collects the frames in one list, the background
 * first, then puts each on the page and hands it to the document's master frames. Its result lets
 * the reader make ordinary pages show them.
 */
#include "engine/note/reader/page_art.h"

#include "engine/image/bitmap/picture_source.h"
#include "engine/note/format/note_values.h"
#include "engine/note/reader/note_reader.h"
#include "engine/note/reader/vml_frames.h"
#include "engine/office/word/section_pages.h"
#include "engine/xwp/drawing/image_pool.h"
#include "engine/xwp/model/document.h"

namespace kx::note {

static std::optional<word::Border> ReadPageBorder(Element element) {
    if (!element) return {};
    const CBorderLine line = ReadBorder(element);
    return word::Border{line.dashStyle != 0, line.dashStyle, line.compoundKind, line.color, line.width};
}

void ReadBackgroundColour(TvkDocumentReader& reader, const NoteBackground& background) {
    if (const auto colour = background.element.find("tv:color"))
        reader.document.m_nBackgroundColor = static_cast<int32_t>(ParseColourValue(*colour));
}

PooledImage ReadPooledPicture(TvkDocumentReader& reader, const std::string& part, std::string_view id) {
    // An empty id and an id without a picture both end as a null image.
    PictureSource* source = id.empty() ? nullptr : reader.frames.findPicture({part, std::string(id)});
    return source ? reader.document.m_ImagePool->addImage(source->getData()) : nullptr;
}

bool AddPageArt(TvkDocumentReader& reader, Element element, const NoteBackground& background, CPage& master) {
    std::vector<std::unique_ptr<CFrame>> frames;
    if (auto frame =
            makeBackgroundFrame(reader, {.part = background.part, .page = &master}, background.element))
        frames.push_back(std::move(frame));
    // A page of 10000 by 8000 gives the border rectangle 500, 500, 9500, 7500.
    constexpr int32_t kInset = 500;
    const Element sides = element["tv:pgBorders"];
    word::AddPageBorders(reader.document,
                         {kInset, kInset, master.m_Size.width - kInset, master.m_Size.height - kInset},
                         {ReadPageBorder(sides["tv:top"]), ReadPageBorder(sides["tv:left"]),
                          ReadPageBorder(sides["tv:bottom"]), ReadPageBorder(sides["tv:right"])},
                         frames);
    for (std::unique_ptr<CFrame>& frame : frames) {
        frame->setPage(reader.document, &master, kAllParts);
        reader.document.m_MasterFrames.append(std::move(frame));
    }
    // The pointers have been moved out by now, but the vector keeps its size.
    return !frames.empty();
}

}  // namespace kx::note
