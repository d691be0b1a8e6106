// A document as the host prepares it, with one small page, and what that page looks like. A pixel is 10
// twips.
#pragma once

#include <memory>
#include <string_view>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

// Its constructor sets up the first page and that page's column, so frames and paragraphs can be
// added at once and paint comes last. The add methods put everything on page 1, and the references
// they return stay good because the document owns the objects.
class PaintedDocument : public CWpDocument {
public:
    // Red is in the lowest byte and blue in the highest, the order that PureColorAt returns.
    static constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0x0000FF, kGreen = 0x00FF00, kBlue = 0xFF0000;

    explicit PaintedDocument(VxPoint size = {4000, 3000}) {
        initDocument(*this, DocumentType::docx);
        page().m_Size = {size.x, size.y};
        // Margins are taken from the page size, and the columns from both, so these steps keep
        // this order. By default a column of 3600 by 2600 twips is left.
        page().m_Setup.setMargins(page().m_Size, 200, 200, 200, 200);
        makeColumnFrames(page());
        m_CmdEngine->updatePages();
    }

    CPage& page(int32_t number = 1) { return *m_Pages.getPage(number); }

    template <typename Frame>
    Frame& addFloating(std::unique_ptr<Frame> frame, const VxRect& place) {
        // The reference is taken before the move, after which the pointer is empty while the frame
        // lives on in m_Frames.
        Frame& added = *frame;
        added.setId(newFrameId());
        added.setRect(place);
        m_Frames.append(std::move(frame))->setPage(*this, &page(), kAllParts);
        return added;
    }
    CFrame& addDrawing(FrameType type, const VxRect& place, uint32_t color) {
        auto frame = std::make_unique<CFrame>(type);
        // The draw object is there only once the content has been made.
        frame->createContent();
        frame->getDrawObject()->m_Fill.setColor(color);
        return addFloating(std::move(frame), place);
    }
    CFrame& addShape(int32_t kind, const VxRect& place, uint32_t color) {
        auto frame = std::make_unique<CFrame>(FrameType::textBox);
        frame->createContent();
        frame->m_pShapeAttr = CPresetShape::create(kind, place);
        frame->m_pShapeAttr->m_Fill.setColor(color);
        return addFloating(std::move(frame), place);
    }

    CLine& addParagraph(std::u16string_view text, const CCharAttr& letters, const CParaAttr& format = {}) {
        const int32_t attr = m_CharAttrPool.findOrAdd(letters);
        CTextCharArray cells(text.data(), static_cast<int32_t>(text.size()), attr);
        // The paragraph mark gets the attribute of the letters, and as the line is a whole
        // paragraph, both of its paragraph flags are set.
        cells.add({attr, kParagraphMark});
        auto line = std::make_unique<CLine>(std::move(cells));
        line->m_nParaAttr = m_ParaAttrPool.findOrAdd(format);
        line->m_bParaStart = line->m_bParaEnd = true;
        line->setUnplaced();
        return *page().m_pColumns->getFirst()->getLineList()->append(std::move(line));
    }

    EngineBitmap paint(int32_t number = 1) {
        // A page without text is drawn as it is. The question is put to page 1, whichever page is
        // painted.
        if (page().getFirstLine()) finishLoading(*this);
        EngineBitmap bitmap;
        renderToBitmap(page(number), 144, 100, bitmap);
        return bitmap;
    }
};

// At a place of the page, each part 0 or 255.
inline uint32_t PureColorAt(const EngineBitmap& page, VxPoint twips) {
    // The place must lie on the bitmap. Twips (25, 40) are column 2 of row 4.
    const PaletteColor color = Rgb565ToBgr(page.pixels()->row16(twips.y / 10)[twips.x / 10]);
    // Colours lose low bits in 16-bit pixels and edges are blended, so each part is rounded: 127
    // becomes 0 and 128 becomes 255.
    const auto pure = [](uint8_t part) -> uint8_t { return part < 128 ? 0 : 255; };
    return MakeColor(pure(color.red), pure(color.green), pure(color.blue));
}

// Around all pixels of about this colour, in twips; empty without any.
inline VxRect BoundsOfColor(const EngineBitmap& page, uint32_t color) {
    // The left and top start at the far end so that the first hit sets them. A right side still 0
    // means no hit, as any hit makes it at least 10.
    VxRect bounds(INT32_MAX, INT32_MAX, 0, 0);
    for (int32_t y = 0; y < 10 * page.height(); y += 10) {
        for (int32_t x = 0; x < 10 * page.width(); x += 10) {
            if (PureColorAt(page, {x, y}) != color) continue;
            // Rows are read downwards, so the latest hit has the lowest edge. A single pixel in
            // column 3 of row 4 gives (30, 40, 40, 50).
            bounds = {std::min(bounds.left, x), std::min(bounds.top, y), std::max(bounds.right, x + 10),
                      y + 10};
        }
    }
    return bounds.right == 0 ? VxRect(0, 0, 0, 0) : bounds;
}

}  // namespace kx
