/*
 * Records a page as display items while the core interprets its contents and annotations. Drawing
 * calls add items to the innermost frame, with the style made from the top of the clip stack. A
 * group, soft mask or pattern cell begins a frame of its own, and its finished list is then
 * wrapped into one item or mask of the frame outside. Operators and large fills use up a common
 * budget of steps; when it is exceeded, recording stops and displayPage returns what there is so
 * far.
 */
#include "engine/pdf4/record/page_device.h"

#include <Annot.h>
#include <Form.h>
#include <Gfx.h>
#include <PDFDoc.h>

#include <algorithm>
#include <cmath>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/pdf4/items/path_item.h"
#include "engine/pdf4/items/soft_mask.h"
#include "engine/pdf4/items/tiling_item.h"
#include "engine/pdf4/record/clip_state.h"
#include "engine/pdf4/record/graphics_state.h"
#include "engine/pdf4/record/shadings.h"

namespace kx::pdf {

namespace {

// Text with the marker has two bytes to a unit, and the marker itself takes two, so an odd length
// means that the last unit is incomplete.
bool EndsInHalfACharacter(const GooString* text) {
    return text && text->hasUnicodeMarker() && text->getLength() % 2 == 1;
}

GooString WithoutLastByte(const GooString& text) {
    return GooString(text.c_str(), static_cast<size_t>(text.getLength()) - 1);
}

// The core generates missing appearances of free texts and form fields, and would loop forever on half a
// character at the end of their text.
void DropHalfCharacters(::Page& page) {
    for (Annot* const annotation : page.getAnnots()->getAnnots()) {
        const GooString* const text = annotation->getContents();
        if (annotation->getType() == Annot::typeFreeText && annotation->getAppearance().isNull() &&
            EndsInHalfACharacter(text))
            annotation->setContents(std::make_unique<GooString>(WithoutLastByte(*text)));
    }
    const Form* const form = page.getDoc()->getCatalog()->getForm();  // a page may have fields without one
    // If the form asks for new appearances, fields that already have one are generated again, so
    // their text must be checked as well.
    const bool isEachGenerated = form && form->getNeedAppearances();
    const std::unique_ptr<FormPageWidgets> widgets = page.getFormWidgets();
    for (int i = 0; i < widgets->getNumWidgets(); ++i) {
        FormWidget& widget = *widgets->getWidget(i);
        const AnnotWidget* const shown = widget.getWidgetAnnotation();
        // The casts below are valid only for text fields, so other types have to be left out
        // first.
        if (widget.getType() != formText || !shown) continue;
        if (!isEachGenerated && !shown->getAppearance().isNull()) continue;
        const GooString* const text = static_cast<FormFieldText&>(*widget.getField()).getAppearanceContent();
        if (!EndsInHalfACharacter(text)) continue;
        const GooString whole = WithoutLastByte(*text);
        static_cast<FormWidgetText&>(widget).setAppearanceContent(&whole);
    }
}

// The core draws ink that has no appearance, in black unless it is told otherwise.
void GiveInkItsColour(::Page& page) {
    for (Annot* const annotation : page.getAnnots()->getAnnots())
        if (annotation->getType() == Annot::typeInk && annotation->getAppearance().isNull() &&
            !annotation->getColor())
            annotation->setColor(std::make_unique<AnnotColor>(1, 1, 0));
}

// The core ends a page whose contents restore more states than they save, as those of pages do that programs
// put together or cut apart. So some states are saved beforehand.
Object ContentsWithSpareStates(::Page& page) {
    // The space at the end keeps the last q apart from the first token of the page's own contents.
    static constexpr std::string_view kSaves = "q q q q q q q q q q q q q q q q ";
    Array* const parts = new Array(page.getDoc()->getXRef());
    Object all(parts);
    ::Stream* const saves = new ::MemStream(kSaves.data(), 0, kSaves.size(), Object(objNull));
    parts->add(Object(saves));
    Object contents = page.getContents();
    const int count = contents.isArray() ? contents.arrayGetLength() : 0;
    for (int i = 0; i < count; ++i)
        if (Object part = contents.arrayGet(i); part.isStream()) parts->add(std::move(part));
    if (contents.isStream()) parts->add(std::move(contents));
    return all;
}

}  // namespace

DisplayList PdfPageDevice::displayPage() {
    // Has no captures, so that it converts to the plain function pointer that the core takes; the
    // device arrives as the argument instead.
    const auto mustStop = [](void* self) {
        auto& device = *static_cast<PdfPageDevice*>(self);
        device.guard([&] { device.countStep(); });
        return device.m_failure != nullptr;
    };
    drawPage(mustStop);
    try {
        // Failures other than a page cut short leave this method as exceptions, and the caller
        // gets no list.
        if (m_failure) std::rethrow_exception(m_failure);
    } catch (const PageCutShort&) {
        m_isWhole = false;
        // Otherwise a page that consists of one large group would have no preview.
        while (m_frames.size() > 1) {
            // Must be read before endFrame, which removes the frame. Unfinished soft masks and
            // pattern cells are dropped, since their items are not meant to appear on the page
            // directly.
            const bool isSeen = frame().group.isPainted;
            DisplayList items = endFrame();
            if (isSeen && !items.empty())
                frame().list.add(std::make_unique<PdfGroupItem>(std::move(items), GroupStyle()), {});
        }
    }
    return m_frames.front().list.take();
}

void PdfPageDevice::drawPage(bool (*mustStop)(void* self)) {
    constexpr bool kUseMediaBox = false, kCrop = true, kPrinting = false;
    constexpr int kWhole = -1;
    ::Page* const page = m_source.document.getPage(m_source.page);
    if (!page) return;
    const std::unique_ptr<Gfx> core(page->createGfx(this, kBaseDpi, kBaseDpi, 0, kUseMediaBox, kCrop, kWhole,
                                                    kWhole, kWhole, kWhole, kPrinting, mustStop, this));
    m_core = core.get();
    Object contents = ContentsWithSpareStates(*page);
    core->saveState();
    core->display(&contents);
    core->restoreState();
    if (!m_source.showsAnnotations) return;
    // Both corrections have to come before the annotations are drawn, because that is when the
    // core generates what is missing.
    DropHalfCharacters(*page);
    GiveInkItsColour(*page);
    for (Annot* const annotation : page->getAnnots()->getAnnots()) {
        if (m_failure) return;
        annotation->draw(core.get(), kPrinting);
    }
}

// Forms that draw other forms make any number of operators of a few bytes.
void PdfPageDevice::countStep() {
    constexpr int32_t kMostSteps = 500'000;
    // Fills add to the same count but do not throw themselves, so an excess is noticed at the next
    // step. As a fill of the whole page counts 50, about 10,000 of them use up the budget.
    if ((m_steps += 1) > kMostSteps) throw PageCutShort();
    reportProgress();
}

// The core asks whether to stop after each ten operators of one form, so it never does within smaller ones. But
// before each form it asks whether we draw that ourselves: to stop, we do, and leave it out.
bool PdfPageDevice::useDrawForm() {
    guard([&] { countStep(); });
    return m_failure != nullptr;
}

void PdfPageDevice::reportProgress() {
    // Shows the page's own list, even while a group is being recorded. The contents of a group
    // thus appear once it has been painted into that list.
    if (m_source.onProgress) m_source.onProgress(m_frames.front().list.finishedItems());
}

// ---- State

void PdfPageDevice::startPage(int, GfxState* state, XRef*) {
    if (!state) return;
    // The size in pixels is at least 1 by 1, so a width of 0.3 becomes 1, while the clip below
    // keeps the exact size.
    m_pageSize = {std::max(ToInt(std::round(state->getPageWidth())), 1),
                  std::max(ToInt(std::round(state->getPageHeight())), 1)};
    currentClip().box = {0, 0, state->getPageWidth(), state->getPageHeight()};
}

void PdfPageDevice::saveState(GfxState*) {
    // Each needs one or two kilobytes in the core, for two bytes of the file.
    constexpr size_t kMostStates = 20'000;
    guard([&] {
        if (m_clips.size() > kMostStates) throw PageCutShort();
        m_clips.push_back(currentClip());
    });
}

void PdfPageDevice::restoreState(GfxState*) {
    // There must be at least one clip for each frame, or currentClip would have nothing to return.
    // With the page and one open group, a surplus restore leaves both clips. It also matters after
    // a failure, when saves are ignored but restores still arrive here.
    if (m_clips.size() > m_frames.size()) m_clips.pop_back();
    if (m_strokeStates.empty() || m_clips.size() > m_strokeStates.back()) return;
    // Removed before the core is called, because its restoreState comes back to this method and
    // would otherwise find the same depth again.
    m_strokeStates.pop_back();
    m_core->restoreState();
}

ItemStyle PdfPageDevice::styleOf(const GfxState& state, uint32_t colour) {
    return {currentClip(), colour, BlendModeOf(state)};
}

void PdfPageDevice::beginFrame(ItemClip clip) {
    // May throw, so it comes before both stacks grow; otherwise they would no longer match.
    countStep();
    m_clips.push_back(std::move(clip));
    m_frames.emplace_back();
}

DisplayList PdfPageDevice::endFrame() {
    // The page's own frame stays, even if the core ends more groups than were begun.
    if (m_frames.size() == 1) return {};
    DisplayList items = frame().list.take();
    m_frames.pop_back();
    m_clips.pop_back();
    return items;
}

// ---- Paths

void PdfPageDevice::stroke(GfxState* state) {
    guard([&] {
        CanvasPath path = PathOf(*state);
        const uint32_t colour = StrokeColourOf(*state);
        if (path.isEmpty() || (colour & kOpaque) == 0) return;
        frame().list.add(std::make_unique<PdfPathItem>(std::move(path), CtmOf(*state), StrokeStyleOf(*state)),
                         styleOf(*state, colour));
    });
}

void PdfPageDevice::fillPath(GfxState& state, CanvasPath::FillRule rule) {
    guard([&] {
        CanvasPath path = PathOf(state, rule);
        const uint32_t colour = FillColourOf(state);
        if (path.isEmpty() || (colour & kOpaque) == 0) return;
        countFill(Intersection(currentClip().box, CtmOf(state).mapRect(path.bounds())));
        frame().list.add(std::make_unique<PdfPathItem>(std::move(path), CtmOf(state)),
                         styleOf(state, colour));
    });
}

// To fill a page takes as long as many small operators.
void PdfPageDevice::countFill(const CanvasRect& box) {
    constexpr double kStepsOfPage = 50;
    const double page = static_cast<double>(m_pageSize.width) * m_pageSize.height;
    // On a page of 600 by 800, a visible box of 300 by 400 is a quarter of the area and counts
    // 12.5 steps. The minimum keeps a box larger than the page at 50.
    if (HasArea(box) && page > 0) m_steps += kStepsOfPage * std::min(box.width() * box.height() / page, 1.0);
}

void PdfPageDevice::clipPath(GfxState& state, CanvasPath::FillRule rule) {
    guard([&] {
        CanvasPath path = PathOf(state, rule);
        // The points are counted before the path is moved away in the next line.
        if (!path.asRect()) m_sharedBytes += sizeof(ClipPath) + path.points().size() * sizeof(CanvasPoint);
        ClipToPath(currentClip(), std::move(path), CtmOf(state));
    });
}

void PdfPageDevice::clipToStrokePath(GfxState* state) {
    guard([&] { ClipToStroke(currentClip(), PathOf(*state), CtmOf(*state), StrokeStyleOf(*state)); });
}

// ---- Patterns and shadings. The core has set the clip to the filled area.

bool PdfPageDevice::tilingPatternFill(GfxState* state, Gfx* gfx, Catalog*, GfxTilingPattern* pattern,
                                      const double* matrix, int x0, int y0, int x1, int y1, double xStep,
                                      double yStep) {
    constexpr double kMostSingleTiles = 25;

    // Converted before subtracting, as the difference of two extreme integers could overflow.
    const double columns = double(x1) - x0, rows = double(y1) - y0;
    // Returning true tells the core that the fill is done, so nothing is drawn for an empty area
    // or after a failure.
    if (m_failure || !HasArea(currentClip().box) || columns <= 0 || rows <= 0) return true;
    if (columns * rows <= kMostSingleTiles) return false;  // the core draws them one by one

    // The core omits the parts of a cell outside its own clip, so a tile from the middle is recorded.
    const CanvasMatrix toUser = ToCanvasMatrix(matrix), toBase = Concat(CtmOf(*state), toUser);
    // For x0 = -3 and x1 = 4 there are 7 columns, and floor(-3 + 3.5) picks column 0. The matrix
    // of the pattern maps the corner of that tile to user space, where it replaces the offset in
    // cellMatrix.
    const CanvasPoint corner =
        toUser.map({std::floor(x0 + columns / 2) * xStep, std::floor(y0 + rows / 2) * yStep});
    const double cellMatrix[] = {matrix[0], matrix[1], matrix[2], matrix[3], corner.x, corner.y};
    const GfxBlendMode blendMode = state->getBlendMode();
    ItemStyle style;
    guard([&] {
        // Taken before beginFrame, which covers the clip of the filled area with another one. That
        // clip belongs to the tiling as a whole.
        style = styleOf(*state, kBlack);
        beginFrame({});
    });
    // Items within the cell are composited normally, since the blend mode of the fill is applied
    // to the finished tiling through its style.
    state->setBlendMode(gfxBlendNormal);
    gfx->drawForm(pattern->getContentStream(), pattern->getResDict(), cellMatrix, pattern->getBBox());
    gfx->getState()->setBlendMode(blendMode);
    guard([&] {
        DisplayList cell = endFrame();
        if (cell.empty()) return;
        // The steps from one tile to the next are vectors in base units, so they leave out the
        // offset of the matrix. If toBase scales by 2 and xStep is 10, across is (20, 0).
        const CanvasPoint across{toBase[0] * xStep, toBase[3] * xStep},
            down{toBase[1] * yStep, toBase[4] * yStep};
        DisplayList tiles;
        tiles.push_back(std::make_unique<PdfTilingItem>(std::move(cell), across, down));
        if (style.blendMode == BlendMode::sourceOver)
            return frame().list.add(std::move(tiles.front()), style);
        // With another blend mode, the tiles are first combined in an isolated group, so that they
        // blend with the page once, as one picture.
        frame().list.add(std::make_unique<PdfGroupItem>(std::move(tiles), GroupStyle{.isIsolated = true}),
                         style);
    });
    return true;
}

template <typename Shading>
bool PdfPageDevice::fillShaded(GfxState& state, Shading& shading) {
    // The caller gets true even if no item results, so the core does not try to fill the shading
    // in its own way.
    guard([&] {
        if (!HasArea(currentClip().box)) return;
        std::unique_ptr<PdfDisplayItem> item = ShadingItem(shading, {CtmOf(state), currentClip().box});
        if (!item) return;
        // Shadings that become a picture hold pixels, which count as shared memory. The size is
        // read before the item is moved into the list.
        if (const auto* picture = item->as<PdfPictureItem>())
            m_sharedBytes += picture->content().memorySize();
        frame().list.add(std::move(item), styleOf(state, FillOpacityOf(state)));
    });
    return true;
}

bool PdfPageDevice::functionShadedFill(GfxState* state, GfxFunctionShading* shading) {
    return fillShaded(*state, *shading);
}
bool PdfPageDevice::axialShadedFill(GfxState* state, GfxAxialShading* shading, double, double) {
    return fillShaded(*state, *shading);
}
bool PdfPageDevice::radialShadedFill(GfxState* state, GfxRadialShading* shading, double, double) {
    return fillShaded(*state, *shading);
}
bool PdfPageDevice::gouraudTriangleShadedFill(GfxState* state, GfxGouraudTriangleShading* shading) {
    return fillShaded(*state, *shading);
}
bool PdfPageDevice::patchMeshShadedFill(GfxState* state, GfxPatchMeshShading* shading) {
    return fillShaded(*state, *shading);
}

// ---- Transparency

void PdfPageDevice::beginTransparencyGroup(GfxState*, const double*, GfxColorSpace* space, bool isolated,
                                           bool knockout, bool forSoftMask) {
    // In a damaged file a mask may be masked by itself, which takes twice as long on each level.
    constexpr int32_t kDeepestSoftMask = 6;
    // Counted outside guard, like the decrement in setSoftMask, so that the depth stays balanced
    // after a failure. The seventh nested mask ends the page.
    m_softMaskDepth += forSoftMask;
    guard([&] {
        if (m_softMaskDepth > kDeepestSoftMask) throw PageCutShort();
        // The paths clip a group as a whole, and not once more each of its items.
        const ItemClip outer = currentClip();
        // Items of a painted group get just the box, since paintTransparencyGroup applies the
        // stored clip to the group. A soft mask is not painted that way, so its items carry the
        // full clip themselves.
        beginFrame(forSoftMask ? outer : ItemClip{.box = outer.box});
        frame().group = {
            .style = {isolated, knockout}, .clip = outer, .space = space, .isPainted = !forSoftMask};
    });
}

void PdfPageDevice::endTransparencyGroup(GfxState*) {
    guard([&] {
        // The group must be moved out before endFrame destroys its frame. It then waits in
        // m_endedGroup until paintTransparencyGroup or setSoftMask takes it, which also empties
        // that field.
        m_endedGroup = std::move(frame().group);
        m_endedGroup.items = endFrame();
    });
}

void PdfPageDevice::paintTransparencyGroup(GfxState* state, const double*) {
    guard([&] {
        Group group = std::exchange(m_endedGroup, {});
        if (group.items.empty()) return;
        // Box and paths are those from the beginning of the group, but the soft mask is the one in
        // force when it is painted.
        group.clip.softMask = currentClip().softMask;
        frame().list.add(std::make_unique<PdfGroupItem>(std::move(group.items), group.style),
                         {group.clip, FillOpacityOf(*state), BlendModeOf(*state)});
    });
}

void PdfPageDevice::setSoftMask(GfxState*, const double*, bool alpha, ::Function* transfer,
                                GfxColor* backdrop) {
    --m_softMaskDepth;
    guard([&] {
        Group group = std::exchange(m_endedGroup, {});
        auto mask = std::make_shared<SoftMask>(
            std::move(group.items), alpha ? SoftMask::Source::alpha : SoftMask::Source::luminosity);
        if (group.space && backdrop) mask->backdrop = OpaqueColourOf(*group.space, *backdrop);
        // The loop passes the address of one number in and one out, so a function with more of
        // either would go beyond them.
        const bool hasTransfer = transfer && transfer->getInputSize() == 1 && transfer->getOutputSize() == 1;
        for (size_t level = 0; hasTransfer && level < mask->transfer.size(); ++level) {
            // Level 51 becomes 0.2, and the table then holds the function's result for it as a
            // channel value.
            const double in = double(level) / 255;
            double out = 0;
            transfer->transform(&in, &out);
            mask->transfer[level] = ChannelOf(out);
        }
        applySoftMask(std::move(mask));
    });
}

void PdfPageDevice::applySoftMask(std::shared_ptr<SoftMask> mask) {
    m_sharedBytes += sizeof *mask + MemorySizeOf(mask->items);
    // Changes the top clip alone. Saved states keep their own mask, which restoreState brings back
    // by removing this clip.
    currentClip().softMask = std::move(mask);
}

void PdfPageDevice::clearSoftMask(GfxState*) { currentClip().softMask = nullptr; }

}  // namespace kx::pdf
