/*
 * Gives a frame its picture and fits the frame's size to it. The picture is either an entry of the
 * pool or a PictureSource; each setter passes through the one for a plain source pointer, which
 * clears the old picture and its caches before the new one is put in. getPictureData then returns
 * the data of the pool, or makes the frame's own from the source on first use. The size comes from
 * a share of the column, the pixels, a box or a crop, and a share holds just as long as the frame
 * keeps the size that it last gave.
 */
#include "engine/xwp/drawing/picture_frame.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"

namespace kx {

CPictureFrame::CPictureFrame() : CFrame(FrameType::rectangle) {
    m_bPictureFrame = true;
    createContent();
    getDrawObject()->m_Stroke.color = kNoColor;
    getDrawObject()->m_bUprightBox = true;
}

// The picture members keep their defaults; clone builds on this and fills them in.
CPictureFrame::CPictureFrame(const CFrame& frame) : CFrame(frame) { m_bPictureFrame = true; }

CPictureFrame::~CPictureFrame() = default;

std::unique_ptr<CFrame> CPictureFrame::clone() const {
    // The cast picks the constructor that takes a CFrame, since a CPictureFrame with its unique
    // pointers cannot be copied. Members of this class must therefore be copied by hand below.
    // Decoded data and the display bitmap are left out, and the copy makes its own.
    auto copy = std::make_unique<CPictureFrame>(static_cast<const CFrame&>(*this));
    copy->m_pImage = m_pImage;
    // Copied along with the plain pointer below, so that an owned source lives as long as any copy
    // that shows it.
    copy->m_pSharedSource = m_pSharedSource;
    copy->m_pPictureSource = m_pPictureSource;
    copy->m_strPicturePath = m_strPicturePath;
    copy->m_Tiles = m_Tiles;
    copy->m_bPictureMissing = m_bPictureMissing;
    copy->m_nSourceIndex = m_nSourceIndex;
    copy->m_Share = m_Share;
    return copy;
}

std::unique_ptr<CFrame> CPictureFrame::toPlainFrame() const {
    // The qualified call goes past the override above and copies just the CFrame part.
    std::unique_ptr<CFrame> copy = CFrame::clone();
    copy->setPictureAttr({});
    // Must be cleared, because AsPictureFrame casts by this flag and the copy is no CPictureFrame.
    copy->m_bPictureFrame = false;
    return copy;
}

// ---- Its picture

void CPictureFrame::setImage(PooledImage image) {
    // This also clears m_pImage, so the new image has to be assigned after it.
    setPictureSource(nullptr);
    m_pImage = std::move(image);
}

void CPictureFrame::setPictureSource(PictureSource* source) {
    m_pImage = nullptr;
    m_pPictureSource = source;
    m_bPictureMissing = false;
    // The frame's own picture refers to the source, so it goes before the next line may destroy
    // that source.
    invalidateCache(CacheRelease::bitmapAndSource);
    m_pSharedSource = nullptr;
}

void CPictureFrame::setPictureSource(std::shared_ptr<PictureSource> source) {
    // The call empties m_pSharedSource, so ownership is stored afterwards; until then the
    // parameter keeps the source alive.
    setPictureSource(source.get());
    m_pSharedSource = std::move(source);
}

bool CPictureFrame::setPictureFromFile(const RefString& path, CImagePool& pool) {
    PooledImage image = pool.addImage(LoadPictureFile(Utf16ToUtf8(path)));
    // Nothing of the frame has been touched yet, so its old picture stays.
    if (!image) return false;
    setImage(std::move(image));
    m_strPicturePath = path;
    return true;
}

CPictureData* CPictureFrame::getPictureData() {
    if (m_pImage) return m_pImage->m_pPicture.get();
    // Made once and kept until invalidateCache releases the source too, or another picture is set.
    if (m_pPictureSource && !m_pOwnPicture) m_pOwnPicture = std::make_unique<CPictureData>(*m_pPictureSource);
    return m_pOwnPicture.get();
}

SharedBytes CPictureFrame::getEncodedData() {
    CPictureData* picture = getPictureData();
    return picture ? picture->getEncodedData() : SharedBytes();
}

bool CPictureFrame::getImageInfo(ImageInfo& info) {
    CPictureData* picture = getPictureData();
    return picture && picture->getImageInfo(info);
}

ImageAttributes CPictureFrame::getShownAttr() const {
    ImageAttributes look = getPictureAttr();
    if (m_pPictureSource) {
        // The frame's own values win. No crop, or a brightness or contrast of 0, counts as not set
        // and takes the value of the source.
        if (!look.crop) look.crop = m_pPictureSource->getCrop();
        if (look.brightness == 0) look.brightness = m_pPictureSource->getBrightness();
        if (look.contrast == 0) look.contrast = m_pPictureSource->getContrast();
    }
    return look;
}

void CPictureFrame::invalidateCache(CacheRelease what) {
    m_Display.clear();
    m_DisplayedAt = {};
    // Concerns just the data made for a source. An entry of the pool is shared with others and
    // stays.
    if (what == CacheRelease::bitmapAndSource) m_pOwnPicture.reset();
    CFrame::invalidateCache(what);
}

void CPictureFrame::releaseCachedImages() { invalidateCache(CacheRelease::bitmapAndSource); }

// ---- Its size

const PictureShare* CPictureFrame::getShare() const {
    // Resizing the frame by other means suspends its share without deleting it: the comparison
    // fails until the frame has the size in `shown` again.
    return m_Share && m_Share->shown == VxPoint(getWidth(), getHeight()) ? &*m_Share : nullptr;
}

bool CPictureFrame::followColumn(int32_t width) {
    if (!getShare() || showsWords()) return false;
    const VxPoint full = m_Share->full;
    if (full == VxPoint()) return false;  // of a picture that nobody has seen here
    // With a full size of 6000 by 3000 and a column of 9000, 50 percent gives 4500 by 2250, and 0
    // percent gives the full size. In a column of 4000, 0 percent gives 4000 by 2000.
    width = std::max(
        m_Share->percent > 0 ? MulDivRound(width, m_Share->percent, 100) : std::min(width, full.x), 1);
    return setShownSize({width, std::max(MulDivRound(full.y, width, full.x), 1)});
}

bool CPictureFrame::setShownSize(VxPoint size) {
    constexpr int32_t kUnseen = 15;
    // Reads m_Share without a test, so the caller must know that there is one. A change below 15
    // in both directions is dropped, and `shown` keeps matching the frame.
    if (std::abs(size.x - m_Share->shown.x) < kUnseen && std::abs(size.y - m_Share->shown.y) < kUnseen)
        return false;
    // Has to change together with the rectangle, or getShare would take the new size for one given
    // by someone else.
    m_Share->shown = size;
    setRect({m_rcFrame.left, m_rcFrame.top, WrapAdd(m_rcFrame.left, size.x), WrapAdd(m_rcFrame.top, size.y)});
    return true;
}

void CPictureFrame::resetToNaturalSize() {
    constexpr int32_t kDpi = 96, kUnknownSide = 100;
    if (!getPictureData()) return;
    ImageInfo info;
    // A picture whose size cannot be read is taken as 100 by 100 pixels.
    if (!getImageInfo(info)) info.width = info.height = kUnknownSide;
    setRect({0, 0, std::max(PixelsToTwips(info.width, kDpi, 100), 1),
             std::max(PixelsToTwips(info.height, kDpi, 100), 1)});
}

void CPictureFrame::fitInto(const VxRect& box) {
    const double width = std::max(getWidth(), 1), height = std::max(getHeight(), 1);
    // The limit of 1 prevents enlarging. A frame of 4000 by 2000 in a box of 1000 by 1000 gets the
    // scale 0.25 and becomes 1000 by 500.
    const double scale =
        std::min({1.0, (1.0 * box.right - box.left) / width, (1.0 * box.bottom - box.top) / height});
    VxRect fitted(0, 0, std::max(ToInt(scale * width), 1), std::max(ToInt(scale * height), 1));
    fitted.offsetByPoint(box.topLeft());
    setRect(isInline() ? fitted : rectToPage(fitted));
}

namespace {

// One direction of a crop: the frame's edges, and the fractions that are cut off beyond them.
void CropAxis(int32_t frameStart, int32_t frameEnd, int32_t& start, int32_t& end, double& cutStart,
              double& cutEnd) {
    // Finds where the uncropped picture would lie, limits the new edges to it and expresses them
    // as fractions of it. A frame from 100 to 200 with 0.25 cut at both ends belongs to a picture
    // from 50 to 250. New edges 80 and 300 become 80 and 250, with cuts of 0.15 and 0. If the old
    // cuts leave nothing, the frame counts as the whole.
    const double kept = 1 - cutStart - cutEnd;
    const double whole = (1.0 * frameEnd - frameStart) / (kept > 0 ? kept : 1);
    // A frame without extent leaves edges and cuts as they were, and spares the division below.
    if (whole <= 0) return;
    const int32_t wholeStart = WrapSub(frameStart, ToInt(whole * cutStart));
    const int32_t wholeEnd = WrapAdd(frameEnd, ToInt(whole * cutEnd));
    start = std::max(start, wholeStart);
    end = std::min(end, wholeEnd);
    cutStart = (1.0 * start - wholeStart) / whole;
    cutEnd = (1.0 * wholeEnd - end) / whole;
}

}  // namespace

VxRect CPictureFrame::cropTo(const VxRect& rect) {
    // A reversed rectangle stands for the whole frame.
    VxRect kept = rect.right < rect.left || rect.bottom < rect.top ? m_rcFrame : rect;
    ImageAttributes look = getPictureAttr();
    auto& crop = look.crop;  // of the picture before it is mirrored
    // In a mirrored picture the frame's left edge shows the right side of the stored one, so the
    // names are swapped. As references they let CropAxis write straight into `look`.
    double& left = isFlippedHorizontal() ? crop.right : crop.left;
    double& right = isFlippedHorizontal() ? crop.left : crop.right;
    double &top = isFlippedVertical() ? crop.bottom : crop.top,
           &bottom = isFlippedVertical() ? crop.top : crop.bottom;
    CropAxis(m_rcFrame.left, m_rcFrame.right, kept.left, kept.right, left, right);
    CropAxis(m_rcFrame.top, m_rcFrame.bottom, kept.top, kept.bottom, top, bottom);
    setPictureAttr(look);
    const VxPoint centre = kept.center();
    // A turned frame turns about its own centre, and cropping moves that centre. Turning the new
    // centre about the old one gives its place on the page, so the part that is kept does not
    // shift. Without a turn the offset is zero.
    return kept.offsetByPoint(RotatePoint(getSeenAngle(*this), m_rcFrame.center(), centre) -= centre);
}

// ---- New ones

std::unique_ptr<CPictureFrame> XwpCreatePictureFrame(CWpDocument& document, PooledImage image) {
    auto frame = std::make_unique<CPictureFrame>();
    giveNewId(document, *frame);
    frame->setImage(std::move(image));
    // Set after setImage, which clears the flag.
    frame->m_bPictureMissing = !frame->getImage();
    return frame;
}

}  // namespace kx
