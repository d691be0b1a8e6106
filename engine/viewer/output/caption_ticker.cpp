/*
 * Shows the texts of a page one by one as a strip that moves along the bottom of the screen, with
 * a red mark at the place of the current text. EnterCaptionTicker saves the view and creates the
 * state, toggle starts or pauses it, and the regular ticks move the strip and go on to the next
 * text. The drawing functions only read what the ticks and layOut have prepared. Font size and
 * speed are kept in the global status, so they outlast a single use of the ticker.
 */
#include "engine/viewer/output/caption_ticker.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/raster_painter.h"
#include "engine/viewer/draw/page_canvas.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_passage.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/open/document_setup.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

// Copies the user's view, so the object must be created before the ticker changes the context.
CaptionTickerState::CaptionTickerState(const EngineContext& context)
    : m_view{context.viewFlags, context.zoom, context.scroll},
      m_rotation(context.rotation),
      m_grid(context.grid) {}
CaptionTickerState::~CaptionTickerState() = default;

// Only puts the values back; the caller must reload the page afterwards.
void CaptionTickerState::restoreView(EngineContext& context) const {
    context.viewFlags = m_view.viewFlags;
    context.zoom = m_view.zoom;
    context.scroll = m_view.scroll;
    context.rotation = m_rotation;
    context.grid = m_grid;
}

// ---- The sentences of a page

namespace {

std::u16string Trimmed(std::u16string_view text) { return std::u16string(RefString(text).trimmed().view()); }

// The y of a block of text is its lower edge.
VxRect PlaceOf(const MemoTextBlock& block, const MemoObject& document) {
    VxRect place = PageCanvas::twipsOf(block.m_Rect);
    const MemoFontRecord* font =
        block.m_Paragraphs.empty() ? nullptr : document.getFont(block.m_Paragraphs.front().m_nFontIndex);
    // Moves the place up from the lower edge: with y = 3000 and a font size of 240 it begins at
    // 2760. The font of the first paragraph stands for the whole block, and without a font the
    // height of the block is used.
    return place.offsetBy(0, font ? -font->m_nSize : -block.m_Rect.height);
}

// A row or column without a band of its own has the default size of the table. A hidden one has
// size 0, so that the cells behind it move up.
int32_t SizeOfCells(const MemoItem& table, size_t position, MemoAxis axis) {
    const MemoBand* band = table.findBand(static_cast<int32_t>(position), axis);
    if (band) return band->m_bHidden ? 0 : band->m_nSize;
    return axis == MemoAxis::columns ? table.m_nDefaultColumnWidth : table.m_nDefaultRowHeight;
}

// Adds up the sizes to find the edges of the cells. With a left edge of 200 and columns of 1000, 0
// (hidden) and 1500, the third cell reaches from 1200 to 2700. A missing cell is not reported but
// still takes its width.
template <typename Add>
void AddCells(const MemoItem& table, Add add) {
    int32_t top = table.m_Rect.y;
    for (size_t row = 0; row < table.m_Rows.size(); ++row) {
        const int32_t height = SizeOfCells(table, row, MemoAxis::rows);
        int32_t left = table.m_Rect.x;
        for (size_t column = 0; column < table.m_Rows[row].m_Cells.size(); ++column) {
            const int32_t width = SizeOfCells(table, column, MemoAxis::columns);
            if (const MemoCell* cell = table.m_Rows[row].getCell(column))
                add(cell->m_Text, VxRect(left, top, left + width, top + height));
            left += width;
        }
        top += height;
    }
}

}  // namespace

// A "sentence" is the whole text of a block, a placed text or a table cell; it is not split
// further. The order is that of the items on the page. Without a page or document the list stays
// empty, which the other methods accept.
void CaptionTickerState::collectCaptionSentences(const EngineContext& context) {
    m_sentences.clear();
    m_current = 0;
    if (!context.page || !context.document) return;
    const auto add = [this](std::u16string_view text, const VxRect& place) {
        // Texts of nothing but white space are dropped. tick relies on this, as it divides by the
        // length of the text.
        if (std::u16string sentence = Trimmed(text); !sentence.empty())
            m_sentences.push_back({std::move(sentence), place});
    };
    for (const auto& item : context.page->m_Items) {
        if (const auto* block = item->as<MemoTextBlock>()) {
            add(ShownText(*context.document, *block), PlaceOf(*block, *context.document));
        } else if (const auto* placed = item->as<MemoPlacedText>()) {
            std::u16string text;
            // The lines are joined without a separator.
            for (const MemoPlacedLine& line : placed->m_Lines) text += line.m_Text;
            add(text, PageCanvas::twipsOf(placed->m_Rect));
        } else if (const auto* table = item->as<MemoItem>()) {
            AddCells(*table, add);
        }
    }
}

// ---- Control

namespace {

constexpr uint16_t kSmallestFont = 20, kLargestFont = 30, kFontStep = 2;
// The speed is a number of slowness: 1 moves the strip fastest and 5 slowest.
constexpr uint16_t kFastest = 1, kSlowest = 5;

CaptionTickerSettings& Settings() { return Status().captionTicker; }

}  // namespace

// The sentences belong to the page from which they were collected, so they are discarded and the
// next toggle collects again. The saved view stays for restoreView. The old strip is not freed,
// but m_isShown keeps it off the screen.
void CaptionTickerState::reset() {
    m_state = State::ready;
    m_sentences.clear();
    m_current = 0;
    m_isShown = false;
}

// The cases fall through so that each state does just the steps it still lacks. From ready it
// collects, lays out and runs. From finished it keeps the sentences and starts with the first, to
// which tick has returned. From paused it goes on at the same offset.
void CaptionTickerState::toggle(const EngineContext& context) {
    switch (m_state) {
        case State::running:
            m_state = State::paused;
            return;
        case State::ready:
            collectCaptionSentences(context);
            [[fallthrough]];
        case State::finished:
            layOut();
            [[fallthrough]];
        case State::paused:
            m_state = State::running;
    }
}

// The point is in pixels relative to the page. The first sentence whose right and lower edges are
// not before the point is chosen, so a point in a gap leads to a later one: at (50, 120), a
// sentence that ends at y = 100 is passed over. If there is none, nothing changes.
void CaptionTickerState::startAt(const EngineContext& context, VxPoint point) {
    if (m_sentences.empty()) collectCaptionSentences(context);
    const auto isFurther = [&](const Sentence& sentence) {
        return TwipsToPixels(sentence.place.right, context.dpi, context.zoom) >= point.x &&
               TwipsToPixels(sentence.place.bottom, context.dpi, context.zoom) >= point.y;
    };
    const auto found = std::ranges::find_if(m_sentences, isFurther);
    if (found == m_sentences.end()) return;
    m_current = static_cast<size_t>(found - m_sentences.begin());
    layOut();
    // Not ready, because toggle would then collect again and go back to the first sentence.
    m_state = State::paused;
}

void CaptionTickerState::step(int32_t delta) {
    // Signed and wider than the delta, so that a step back from index 0 gives -1 instead of a huge
    // unsigned number. A step beyond either end is ignored, not shortened.
    const auto wanted = static_cast<int64_t>(m_current) + delta;
    if (m_state == State::ready || wanted < 0 || wanted >= static_cast<int64_t>(m_sentences.size())) return;
    m_current = static_cast<size_t>(wanted);
    // The ticker has ended, so the chosen sentence waits for a toggle. A running ticker goes on
    // running.
    if (m_state == State::finished) m_state = State::paused;
    layOut();
}

// Draws the current sentence once into a bitmap, so that moving it is only a copy from a growing
// offset. It starts the sentence from its beginning, also when just the font has changed.
void CaptionTickerState::layOut() {
    constexpr int32_t kRoomBehind = 30;
    constexpr uint8_t kBlue[] = {1, 1, 255};

    m_offset = 0;
    if (m_current >= m_sentences.size()) return;
    const std::u16string& text = m_sentences[m_current].text;
    const int32_t fontSize = Settings().fontSize, height = 2 * fontSize;
    CTextMeasure font;
    font.setFont(fontSize);
    font.setColorRGB(255, 255, 0);
    // Set before the bitmap is created, because tick needs the width even if there is no memory
    // for the strip.
    m_textWidth = font.getStringWidth(text);
    // Leaves room of a screen's width behind the text, for the copy at a large offset. A screen of
    // 1080 pixels and a text of 400 need 1080 + 30 + 400 = 1510.
    const int32_t width = GetScreenWidth() + kRoomBehind + m_textWidth;
    if (!m_strip.create(width, height)) return;
    RasterPainter painter;
    painter.attachBitmap(&m_strip);
    font.drawString(painter, height, (height - fontSize) / 2, text);
    for (const int32_t y : {1, height - 1})
        painter.fillRectRGB(0, y, width - 1, y, kBlue[0], kBlue[1], kBlue[2]);
}

bool CaptionTickerState::tick() {
    // A paused ticker leaves m_isShown as it is, so the strip stands still instead of vanishing.
    if (m_state != State::running) return false;
    m_isShown = false;
    if (m_current >= m_sentences.size()) return false;
    // The average width of a letter, by which the strip moves on beyond the width of the text.
    // With 400 pixels and 20 letters it is 20, and the sentence lasts until the offset reaches
    // 420.
    const int32_t letter = m_textWidth / static_cast<int32_t>(m_sentences[m_current].text.size());
    if (m_offset < m_textWidth + letter) {
        m_isShown = true;
        // Speed 1 moves the strip by 5 pixels per tick, speed 5 by 1 pixel.
        m_offset += kSlowest + 1 - Settings().speed;
        return true;
    }
    if (++m_current < m_sentences.size()) {
        // The strip is hidden for this one tick, which separates two sentences.
        layOut();
        return true;
    }
    m_state = State::finished;
    // Prepares a restart by toggle, which does not set the index itself when the ticker has
    // finished.
    m_current = 0;
    return false;
}

// ---- Drawing

void CaptionTickerState::drawCaptionMarker(const EngineContext& context, EngineBitmap& screen) const {
    constexpr int32_t kSize = 5;

    const bool isOn = m_state == State::running || m_state == State::paused;
    if (!isOn || m_current >= m_sentences.size()) return;
    const VxRect page = context.layout->findLayoutPageRect(context.currentPage);
    const VxRect& place = m_sentences[m_current].place;
    // The places are in twips from the corner of the page, so the page's own position on the
    // screen is added after the conversion.
    const int32_t x = page.left + TwipsToPixels(place.left, context.dpi, context.zoom);
    const int32_t y = page.top + TwipsToPixels(place.top, context.dpi, context.zoom);
    RasterPainter painter;
    if (painter.attachBitmap(&screen)) painter.fillRectRGB(x, y, x + kSize, y + kSize, 255, 0, 0);
}

void CaptionTickerState::copyStrip(EngineBitmap& screen) const {
    // The bitmap may lack pixels even while the ticker runs, if layOut could not create it.
    if (!m_isShown || !m_strip.hasPixels()) return;
    // Puts the strip at the lower edge: a strip of 40 rows on a screen of 1920 begins at row 1880.
    screen.copyFrom(0, screen.height() - m_strip.height(), m_strip, m_offset, 0, screen.width(),
                    m_strip.height());
}

void RefreshCaptionMarker(const EngineContext& context, EngineBitmap& screen) {
    if (context.hasFlag(PageView::kCaptionTicker) && context.captionTicker)
        context.captionTicker->drawCaptionMarker(context, screen);
}

void CopyCaptionStrip(const EngineContext& context, EngineBitmap& screen) {
    if (context.hasFlag(PageView::kCaptionTicker) && context.captionTicker)
        context.captionTicker->copyStrip(screen);
}

// ---- The app's requests

// The whole page is shown and cannot be scrolled.
void EnterCaptionTicker(EngineContext& context) {
    // A second call must do nothing, since it would save the ticker's own view in place of the
    // user's.
    if (context.engineKind == EngineKind::picture || context.hasFlag(PageView::kCaptionTicker)) return;
    context.captionTicker = std::make_unique<CaptionTickerState>(context);
    context.viewFlags = PageView::kWholePages | PageView::kCaptionTicker;
    context.rotation = 0;
    context.scroll = {};
    context.grid.first = {};
    context.grid.offset = {};
    // Computed last, from a context whose flags, rotation and grid are already those of the
    // ticker.
    context.zoom = ComputeFitZoom(context, FitMode::page);
    ReloadViewPage(context);
}

void LeaveCaptionTicker(EngineContext& context) {
    if (!context.captionTicker) return;
    // Must come before the reset, which destroys the saved view. The restored flags also lack
    // kCaptionTicker, as it was not set when they were saved.
    context.captionTicker->restoreView(context);
    context.captionTicker.reset();
    context.zoomCentre = {-1, -1};
    ReloadViewPage(context);
}

void ResetCaptionTicker(EngineContext& context) {
    if (context.captionTicker) context.captionTicker->reset();
}

void ToggleCaptionTicker(EngineContext& context) {
    if (context.captionTicker) context.captionTicker->toggle(context);
}

void StartCaptionTickerAt(EngineContext& context, VxPoint point) {
    if (!context.captionTicker) return;
    // From screen to page: with the page's left edge at 40, a touch at x = 100 is at 60 on the
    // page.
    point -= context.layout->findLayoutPageRect(context.currentPage).topLeft();
    context.captionTicker->startAt(context, point);
}

void StepCaptionSentence(EngineContext& context, int32_t delta) {
    if (context.captionTicker) context.captionTicker->step(delta);
}

namespace {

void ChangeFont(EngineContext& context, int32_t size) {
    // At a limit the size stays: 30 + 2 is brought back to 30. The new size takes effect at once,
    // through a new strip.
    Settings().fontSize = static_cast<uint16_t>(std::clamp<int32_t>(size, kSmallestFont, kLargestFont));
    if (context.captionTicker) context.captionTicker->layOut();
}

}  // namespace

void CaptionFontLarger(EngineContext& context) { ChangeFont(context, Settings().fontSize + kFontStep); }
void CaptionFontSmaller(EngineContext& context) { ChangeFont(context, Settings().fontSize - kFontStep); }
// Needs no new strip, because tick reads the speed each time. The stored speed must be at least 1,
// as 0 - 1 would wrap to a large number.
void CaptionFaster(EngineContext&) { Settings().speed = std::max<uint16_t>(Settings().speed - 1, kFastest); }
void CaptionSlower(EngineContext&) { Settings().speed = std::min<uint16_t>(Settings().speed + 1, kSlowest); }

bool CaptionTickerTick(EngineContext& context) {
    return context.captionTicker && context.captionTicker->tick();
}

// Returns -1 while the ticker is off, otherwise a set of flags. The middle and the upper limit of
// each setting have their own flag, and the lower limit has none. A running ticker at speed 1 with
// font size 24 gives 0x1 + 0x20 + 0x100 = 0x121.
int32_t GetCaptionTickerFlags() {
    enum : int32_t { kRunning = 0x1, kFast = 0x10, kAtFastest = 0x20, kLarge = 0x100, kAtLargest = 0x200 };
    const EngineContext* context = GetEngineContext();
    if (!context || !context->hasFlag(EngineContext::kCaptionTicker)) return -1;
    // Binds by position, so the settings must declare the font size before the speed and have no
    // other members.
    const auto& [fontSize, speed] = Settings();
    int32_t flags = 0;
    if (GetCaptionTickerState() == CaptionTickerReport::running) flags |= kRunning;
    if (kFastest < speed && speed < kSlowest) flags |= kFast;
    if (speed == kFastest) flags |= kAtFastest;
    if (kSmallestFont < fontSize && fontSize < kLargestFont) flags |= kLarge;
    if (fontSize == kLargestFont) flags |= kAtLargest;
    return flags;
}

}  // namespace kx
