// Frames that show a picture.
//
// One of the type `rectangle` is a picture: its drawing object is the line around it, and a shape
// (m_pShapeAttr) cuts it to its form. Any other, such as a text box or a cell, has the picture as its fill.
// Crop, brightness, transparent colour and the like are the frame's picture attributes (setPictureAttr).
#pragma once

#include <memory>
#include <optional>

#include "engine/shape/geometry/picture_tiles.h"
#include "engine/xwp/drawing/image_pool.h"
#include "engine/xwp/frame/frame.h"

namespace kx {

class PictureSource;

// How a picture follows the width of the column it stands in, as on web pages.
struct PictureShare {
    VxPoint full;         // its size where there is room, or one in its proportions
    int32_t percent = 0;  // of the column; 0 for the full size, or as much of it as there is room for
    VxPoint shown;        // what that came to; another size is one that the picture was given since
};

class CPictureFrame : public CFrame {
public:
    // A picture without a line, of no size yet.
    CPictureFrame();
    // A copy of any frame, with no picture.
    explicit CPictureFrame(const CFrame& frame);
    ~CPictureFrame() override;
    std::unique_ptr<CFrame> clone() const override;
    // A copy without the picture, for another kind of fill.
    std::unique_ptr<CFrame> toPlainFrame() const;

    // ---- Its picture: one of the pool, or a source that is read when it is first shown. A source belongs to
    // the document's package or filter, or to the frame and its copies. Setting one replaces the other.
    void setImage(PooledImage image);
    void setPictureSource(PictureSource* source);
    void setPictureSource(std::shared_ptr<PictureSource> source);
    // False, and nothing changes, for a file that is no picture.
    bool setPictureFromFile(const RefString& path, CImagePool& pool);
    const PooledImage& getImage() const { return m_pImage; }
    int32_t getImageId() const { return m_pImage ? m_pImage->m_nId : 0; }
    PictureSource* getPictureSource() const { return m_pPictureSource; }
    bool ownsPictureSource() const { return m_pSharedSource != nullptr; }
    // Null without a picture.
    CPictureData* getPictureData();
    SharedBytes getEncodedData();
    bool getImageInfo(ImageInfo& info);
    // Its picture attributes, completed by those of its source.
    ImageAttributes getShownAttr() const;

    RefString m_strPicturePath;           // the file or name that it came from
    std::optional<PictureTiles> m_Tiles;  // else it is stretched
    bool m_bPictureMissing = false;       // an icon stands for it
    int32_t m_nSourceIndex = -1;          // in the picture store of a binary file

    // ---- Its size
    void setShare(const PictureShare& share) { m_Share = share; }
    // Null for a picture that has a size of its own.
    const PictureShare* getShare() const;
    // Takes the size that its share gives it there. False when it has it, or has none.
    bool followColumn(int32_t width);
    // Whether the words that the document has for it are shown in its place.
    bool showsWords() const { return m_bPictureMissing && !m_strTag.isEmpty(); }
    // Whether it is as large as these: see compose/picture_words.h.
    bool hasSizeOfWords() const { return showsWords() && getShare(); }
    // For one with a share: what that comes to now. False when it has that size.
    bool setShownSize(VxPoint size);
    // At 96 dots per inch, in the page's corner.
    void resetToNaturalSize();
    // Shrinks it into a box, in its proportions.
    void fitInto(const VxRect& box);
    // Crops the picture to a rectangle of the page, and returns the part of the rectangle that the picture
    // covers. The caller must set the frame's rectangle to this.
    VxRect cropTo(const VxRect& rect);

    // ---- Drawing (draw/picture_draw.cpp)
    void draw(const FrameDrawing& drawing) override;
    // The picture with its attributes applied, scaled to this size. The result is cached. Null when it cannot
    // be decoded.
    EngineBitmap* renderDisplayBitmap(PixelSize size);
    // Makes that of a frame in advance. It is for tasks, and yields while it decodes. False, and nothing has
    // happened, when the frame has one of this size already, or needs none.
    static bool prepareDisplayBitmap(CWpDocument& document, int32_t frameId, PixelSize size);
    // Whether one that is painted at this size needs no decoding.
    bool isPreparedFor(PixelSize size) const;
    void invalidateCache(CacheRelease what = CacheRelease::bitmap) override;
    void releaseCachedImages() override;

private:
    bool isDisplayedAt(PixelSize size) const;

    std::optional<PictureShare> m_Share;
    PooledImage m_pImage;
    std::shared_ptr<PictureSource> m_pSharedSource;  // null unless the frame owns its source
    PictureSource* m_pPictureSource = nullptr;
    std::unique_ptr<CPictureData> m_pOwnPicture;  // with m_pPictureSource as its source
    EngineBitmap m_Display;
    PixelSize m_DisplayedAt;              // the size that m_Display was made for
    std::optional<VxPoint> m_LaidOutFor;  // the frame's size then, if its source has drawn it
};

// Null for other frames.
inline CPictureFrame* AsPictureFrame(CFrame* frame) {
    return frame && frame->m_bPictureFrame ? static_cast<CPictureFrame*>(frame) : nullptr;
}

// With an id, and on no page yet. Without a picture it shows the icon for a missing one.
std::unique_ptr<CPictureFrame> XwpCreatePictureFrame(CWpDocument& document, PooledImage image);

}  // namespace kx
