/*
 * Imports the copied content into a scratch document and turns its picture frames into image bytes
 * with a place, a rotation and a look, drawing a picture where no file can be loaded for it.
 */
#include "engine/sheet/frame/copied_pictures.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/host/scratch_document.h"

namespace kx::sheet {

std::vector<CopiedPicture> copiedPictures(const CClipContent& clip) {
    const NoYield noYield;
    ScratchDocument page(DocumentType::html);
    const CClipContent::Imported copy = clip.importInto(page.document);
    std::vector<CopiedPicture> pictures;
    // Starts at the largest values, so that the first picture sets both coordinates. Pictures at
    // 300, 500 and at 700, 200 give the corner 300, 200, and move to 0, 300 and 400, 0.
    VxPoint corner(INT32_MAX, INT32_MAX);
    for (const auto& held : copy.text.frames) {
        CPictureFrame* frame = AsPictureFrame(held.frame.get());
        std::optional<ExportedPicture> file = frame ? LoadPictureObject(*frame) : std::nullopt;
        const bool isDrawn = frame && !file;
        if (isDrawn) file = DrawPictureObject(*frame);
        if (!file) continue;
        pictures.push_back({std::move(file->bytes), frame->m_rcFrame, frame->getRotation(),
                            isDrawn ? ImageAttributes() : frame->getShownAttr()});
        corner = {std::min(corner.x, frame->m_rcFrame.left), std::min(corner.y, frame->m_rcFrame.top)};
    }
    for (CopiedPicture& picture : pictures) picture.frame.offset(-corner.x, -corner.y);
    return pictures;
}

}  // namespace kx::sheet
