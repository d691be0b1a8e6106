/*
 * Lays the blocks of a page out in a column of pixels and draws the result. Reflow hands the
 * blocks to one Column, which either breaks their text into new lines or scales them as a whole,
 * taking room further down or on the next screen. The column keeps its position from block to
 * block, so they have to come in reading order. Results are also written back into the blocks and
 * their characters. The finished page keeps pointers to the blocks, which must stay where they are
 * as long as it is drawn.
 */
#include "engine/pdf4/text/reflow.h"

#include <cmath>
#include <numeric>

#include "engine/common/text/characters.h"
#include "engine/image/bitmap/pixel_copy.h"

namespace kx::pdf {

namespace {

// Enlarges small print and reduces headings, so that both are readable on a small screen.
int32_t ReadableSize(const PdfFontBinding& font, const ReflowOptions& options) {
    // Up to `kept` a size is not reduced, from there to `halved` half of the excess is added, and
    // above that `largest` applies. The ranges meet without a jump: 18 + (36 - 18) / 2 = 27. With
    // these limits, 24 becomes 21.
    struct Limits {
        int32_t kept, halved, largest;
    };
    constexpr int32_t kDenseFromDpi = 255, kFineFromDpi = 320, kSmallest = 8, kLargestType3 = 50;
    // The limits are pixels, of which a finer screen needs more for the same size.
    const auto scaled = [&](int32_t limit) {
        // Screens up to 320 dpi use the limits as they are; at 640 dpi they double.
        return MulDivRound(limit, std::max(options.screenDpi, kFineFromDpi), kFineFromDpi);
    };
    const Limits usual = options.screenDpi >= kDenseFromDpi ? Limits{20, 52, 36} : Limits{18, 36, 27};
    const Limits limits{scaled(usual.kept), scaled(usual.halved), scaled(usual.largest)};
    const int32_t size = std::max(ToInt(font.size * options.resolution / kBaseDpi), 1);
    if (font.isType3) return std::min(size, scaled(kLargestType3));
    if (size > limits.halved) return limits.largest;
    return size > limits.kept ? limits.kept + (size - limits.kept) / 2 : std::max(size, scaled(kSmallest));
}

// ---- Words

struct Letter {
    PdfTextChar* source = nullptr;
    int32_t size = 0;
    double scale = 0;  // from base units
    double step = 0;   // to the next letter; less than its width under an accent
    bool endsUnderline = false;
};
struct Word {
    std::vector<Letter> letters;
    bool hasSpaceAfter = true;
    bool endsLine = false;  // also in other documents
};

double WidthOf(std::span<const Letter> letters) {
    return std::accumulate(letters.begin(), letters.end(), 0.0,
                           [](double sum, const Letter& letter) { return sum + letter.step; });
}

void AppendLetters(Word& word, PdfTextWord& source, const ReflowOptions& options) {
    for (PdfTextChar& c : source.chars) {
        // Cleared because an earlier reflow may have hidden this character as a hyphen.
        c.isHiddenInReflow = false;
        const PdfFontBinding& font = c.run->binding();
        const int32_t size = ReadableSize(font, options);
        const double scale = size / std::max(font.size, 1.0);
        double step = c.glyph->advance;
        if (&c != &source.chars.back()) {
            // The distance between the pens along the writing direction keeps the kerning of the
            // page. It may exceed the advance by a fifth of the font size: with an advance of 6 at
            // size 10, a distance of 12 is cut to 8. The last letter of a word has no successor
            // and takes its advance.
            const CanvasPoint pen = c.glyph->pen, next = (&c)[1].glyph->pen, forward = font.forward();
            step = std::clamp((next.x - pen.x) * forward.x + (next.y - pen.y) * forward.y, -step,
                              step + font.size / 5);
        }
        word.letters.push_back(
            {&c, size, scale, std::clamp(step * scale, -4.0 * size, 4.0 * size), c.endsUnderline});
    }
}

bool ReadsRightToLeft(const PdfTextBlock& block) {
    // A tie counts as left to right.
    return 2 * std::ranges::count_if(block.lines, &PdfTextLine::readsRightToLeft) > std::ssize(block.lines);
}

// Returns words in reading order, each with its letters from left to right. Words that were hyphenated at the
// end of a line are joined, and Chinese and Japanese sentences go on without a space.
std::vector<Word> WordsOf(const PdfTextBlock& block, const ReflowOptions& options, bool isRightToLeft) {
    std::vector<Word> words;
    bool goesOn = false;
    for (PdfTextLine* line : block.lines) {
        if (!words.empty() && IsIdeograph(words.back().letters.back().source->unicode()) &&
            IsIdeograph(line->firstChar().unicode()))
            words.back().hasSpaceAfter = false;
        for (PdfTextWord& word : line->words) {
            // After a hyphen at the end of the previous line, the letters are added to the word
            // that is already there.
            if (!std::exchange(goesOn, false)) words.emplace_back();
            AppendLetters(words.back(), word, options);
        }
        if (isRightToLeft) {
            // Every word has made an entry of its own here, since `goesOn` is not set in this
            // direction, so the last entries are just the words of this line.
            std::reverse(words.end() - std::ssize(line->words), words.end());
            words.back().endsLine = line->isEndKept;
            continue;
        }
        PdfTextChar& last = *words.back().letters.back().source;
        goesOn =
            IsHyphen(last.unicode()) && line->words.back().chars.size() > 1 && line != block.lines.back();
        // With `dividesWord`, "exam-" and "ple" become "example"; without it, "well-" and "known"
        // still join but keep the hyphen.
        last.isHiddenInReflow = goesOn && line->dividesWord;
        words.back().endsLine = !goesOn && line->isEndKept;
        if (!last.isHiddenInReflow) continue;
        std::vector<Letter>& letters = words.back().letters;
        letters.pop_back();
        // The hyphen may have carried the end of an underline, which would otherwise run on. A
        // letter is left to take it over, as the word had more than one.
        letters.back().endsUnderline |= last.endsUnderline;
    }
    return words;
}

// How many letters of a word that is too long fit on a line: at least one; if possible it breaks after an
// ideograph and the full stop that follows it.
size_t BreakPoint(std::span<const Letter> word, double room) {
    // One letter is taken even if it is too wide, or the loop in placeText would never end. With
    // steps of 10 and a room of 35 the count becomes 3.
    size_t count = 1;
    for (double width = word[0].step; count < word.size() && (width += word[count].step) <= room;) ++count;
    const auto unicode = [&](size_t index) { return word[index].source->unicode(); };
    // Goes back to the last character that allows a break; if it finds none after the first, the
    // word is cut where the room ends.
    size_t afterIdeograph = count;
    while (afterIdeograph > 1 && !isCjk(unicode(afterIdeograph - 1))) --afterIdeograph;
    if (afterIdeograph > 1) count = afterIdeograph;
    const bool stopFollows =
        count < word.size() &&
        std::u32string_view(U".\u3002\u3001").find(unicode(count)) != std::u32string_view::npos;
    return count + stopFollows;
}

// The font without rotation, in the size of the letter.
PdfFontBinding BindingOf(const Letter& letter) {
    PdfFontBinding font = letter.source->run->binding();
    // The turn of the text is taken out before scaling, since placeLetters sets the glyphs along a
    // horizontal baseline.
    CanvasMatrix turn = LineToPage(font.isVertical ? 90 - font.direction : -font.direction);
    turn.postScale(letter.scale, letter.scale);
    return {.font = font.font,
            .right = turn.map(font.right),
            .down = turn.map(font.down),
            .size = double(letter.size),
            .isType3 = font.isType3};
}

// ---- The column

class Column {
public:
    // Width and height stay at least 1 even if the margins fill the view, so that scales remain
    // positive. The options are held by reference and must outlive the column.
    explicit Column(const ReflowOptions& options)
        : m_options(options),
          m_width(std::max(options.view.width - 2 * options.margin, 1)),
          m_height(std::max(options.view.height - 2 * options.margin, 1)),
          m_gap(ToInt(options.resolution / 10)),
          m_left(options.margin),
          m_top(options.margin),
          m_y(options.margin) {}

    PdfReflowBlock placeScaled(PdfTextBlock& block, bool joinsLast);
    PdfReflowBlock placeText(PdfTextBlock& block);
    int32_t length() const {
        // With screens side by side, the last one counts in full: for a view 300 wide and a margin
        // of 5, the third gives 605 + 290 + 5 = 900.
        return (m_options.flow == ReflowOptions::Flow::screenBeside ? m_left + m_width : m_y) +
               m_options.margin;
    }

private:
    void addGap() { m_y += m_y == m_top ? 0 : m_gap; }
    // Allocates this height in the column, or in the next one.
    Box takeRoom(int32_t height);
    void startLine(PdfReflowBlock& block, int32_t size);
    void placeLetters(std::span<const Letter> letters, PdfReflowLine& line);
    void placeFromRight(std::span<const Letter> letters, PdfReflowLine& line);
    void endUnderline(PdfReflowLine& line);

    const ReflowOptions& m_options;
    int32_t m_width;
    int32_t m_height;
    int32_t m_gap;
    int32_t m_left;
    int32_t m_top;
    int32_t m_y;
    double m_x = 0;
    int32_t m_baseline = 0;
    bool m_needsInk = false;  // the colour of its text would not be seen
    std::optional<int32_t> m_underlineFrom;
    const PdfTextRunItem* m_lastSource = nullptr;
    // Owned by the line it was added to. Glyphs go on being added to it while the source run and
    // the line stay the same.
    PdfTextRunItem* m_run = nullptr;
};

Box Column::takeRoom(int32_t height) {
    // Something too tall stays on a screen that is still empty, as it would not fit on the next
    // one either.
    if (m_y != m_top && m_y + height > m_top + m_height && m_options.flow != ReflowOptions::Flow::endless) {
        if (m_options.flow == ReflowOptions::Flow::screenBeside)
            m_left += m_options.view.width;
        else
            m_top += m_options.view.height;
        m_y = m_top;
    }
    m_y += height;
    return {m_left, m_y - height, m_left + m_width, m_y};
}

PdfReflowBlock Column::placeScaled(PdfTextBlock& block, bool joinsLast) {
    const double width = std::max(block.box.width(), 1), height = std::max(block.box.height(), 1);
    // Nothing is enlarged, and what is too high is fitted to one screen. A block of 600 by 300 in
    // a column of 290 by 390 is scaled by 290 / 600 and becomes 145 high.
    const double scale = std::min({1.0, m_width / width, m_height / height});
    if (!joinsLast) addGap();
    const Box room = takeRoom(ToInt(std::round(height * scale)));
    const double left = room.x0 + std::floor((m_width - width * scale) / 2);
    const CanvasMatrix fromPage(scale, 0, left - block.box.x0 * scale, 0, scale,
                                room.y0 - block.box.y0 * scale);
    block.reflowBox = Box::from(fromPage.mapRect(block.box.toRect()));
    for (PdfTextLine* line : block.lines)
        for (PdfTextWord& word : line->words)
            for (PdfTextChar& c : word.chars) c.reflowBox = Box::from(fromPage.mapRect(c.box.toRect()));
    return {.box = room, .source = &block, .fromPage = fromPage};
}

PdfReflowBlock Column::placeText(PdfTextBlock& block) {
    PdfReflowBlock placed{.source = &block};
    m_needsInk = block.isUnderPicture || (m_options.ignoresColours && block.background);
    addGap();
    const bool isRightToLeft = ReadsRightToLeft(block);
    bool isLineEnded = true;
    for (const auto& [letters, hasSpaceAfter, endsLine] : WordsOf(block, m_options, isRightToLeft)) {
        const int32_t size = std::ranges::max(letters, {}, &Letter::size).size;
        const bool breaksAnywhere = std::ranges::any_of(
            letters, [](const Letter& letter) { return isCjk(letter.source->unicode()); });
        if (std::exchange(isLineEnded, endsLine)) startLine(placed, size);
        for (std::span<const Letter> rest = letters; !rest.empty();) {
            const auto room = [&] { return m_left + m_width - m_x; };
            const double width = WidthOf(rest);
            // A word with ideographs may fill the rest of the line; another one moves to a new
            // line before it is cut.
            const bool staysOnLine = width <= room() || (breaksAnywhere && rest[0].step < room());
            if (!staysOnLine) startLine(placed, size);
            // In a column 290 wide, a word of 70 Latin letters with a step of 10 takes three lines
            // of 29, 29 and 12.
            const size_t count = width <= room() ? rest.size() : BreakPoint(rest, room());
            if (isRightToLeft)
                placeFromRight(rest.first(count), placed.lines.back());
            else
                placeLetters(rest.first(count), placed.lines.back());
            rest = rest.subspan(count);
            if (!rest.empty()) startLine(placed, size);
        }
        if (hasSpaceAfter) m_x += size / 3.0;
    }
    // Needs at least one line, so a text block must have words when it comes here.
    endUnderline(placed.lines.back());
    m_underlineFrom.reset();
    placed.box = placed.lines.front().box;
    for (const PdfReflowLine& line : placed.lines) placed.box.unite(line.box);
    block.reflowBox = placed.box;
    return placed;
}

void Column::startLine(PdfReflowBlock& block, int32_t size) {
    constexpr int32_t kLineSpacing = 135;  // percent
    // An empty line is used again, so a long word at the start of a paragraph leaves no blank line
    // above it.
    if (!block.lines.empty() && block.lines.back().runs.empty()) return;
    // Must come before the pen and the baseline move to the new line, as the old underline is
    // measured with them.
    if (!block.lines.empty()) endUnderline(block.lines.back());
    block.lines.push_back({.box = takeRoom(std::max(size * kLineSpacing / 100, 1))});
    m_x = m_left;
    m_baseline = m_y - size / 3;
    // A run belongs to one line, so the next letter has to open a new one.
    m_lastSource = nullptr;
    if (m_underlineFrom) m_underlineFrom = m_left;
}

void Column::endUnderline(PdfReflowLine& line) {
    if (m_underlineFrom)
        line.underlines.push_back({*m_underlineFrom, m_baseline + 1, ToInt(m_x), m_baseline + 2});
}

void Column::placeLetters(std::span<const Letter> letters, PdfReflowLine& line) {
    for (const Letter& letter : letters) {
        PdfTextChar& c = *letter.source;
        if (std::exchange(m_lastSource, c.run) != c.run) {
            TextPaint paint{.stroke = c.run->textPaint().stroke};
            if (paint.stroke) paint.stroke->width *= letter.scale;
            auto run = std::make_unique<PdfTextRunItem>(BindingOf(letter), paint);
            run->colour = !c.run->textPaint().isFilled || m_needsInk ? kBlack : c.run->colour;
            m_run = run.get();
            line.runs.push_back(std::move(run));
        }
        // The glyph keeps its full advance, while the pen moves by the step, which may be shorter.
        const double width = c.glyph->advance * letter.scale;
        m_run->addGlyph({c.glyph->shape, {m_x, double(m_baseline)}, static_cast<float>(width), c.unicode()});
        c.reflowBox =
            Box::from({m_x, m_baseline - letter.size * 0.75, m_x + width, m_baseline + letter.size * 0.25});
        if (c.startsUnderline) m_underlineFrom = ToInt(m_x);
        m_x += letter.step;
        if (!letter.endsUnderline) continue;
        endUnderline(line);
        m_underlineFrom.reset();
    }
}

// Mirrors the line, so that its distance from the left edge becomes that from the right one.
void Column::placeFromRight(std::span<const Letter> letters, PdfReflowLine& line) {
    const double end = m_x + WidthOf(letters);
    // With the left edge at 5 and a width of 290, a first word 40 wide has its end at 45 and is
    // placed from 255 to 295, the right edge.
    m_x = 2 * m_left + m_width - end;
    placeLetters(letters, line);
    // The next word lies to the left, so an underline cannot stay open from one word to the next.
    endUnderline(line);
    m_underlineFrom.reset();
    m_x = end;
}

// Whether the block continues a picture that the page draws in pieces.
bool JoinsImage(const PdfTextBlock& block, const PdfTextBlock& last) {
    return last.image && block.box.x0 == last.box.x0 && block.box.x1 == last.box.x1 &&
           std::abs(block.box.y0 - last.box.y1) <= 1;
}

// ---- Drawing

void DrawScaled(const PdfReflowBlock& block, const RenderContext& context) {
    const RenderContext scaled = context.with(Concat(context.matrix, block.fromPage));
    const PdfTextBlock& source = *block.source;
    const CanvasSave saved(context.canvas);
    // Runs are drawn whole, so the parts of them that lie outside the block have to be cut off.
    context.canvas.clipPixels(scaled.visiblePixels(source.box.toRect()));
    ItemPainter painter(scaled);
    if (source.image) painter.draw(*source.image->item);
    for (const PdfRule* rule : source.rules)
        for (const PdfDisplayItem* item : rule->items) painter.draw(*item);
    const PdfTextRunItem* last = nullptr;
    for (const PdfTextLine* line : source.lines)
        for (const PdfTextWord& word : line->words)
            for (const PdfTextChar& c : word.chars)
                if (std::exchange(last, c.run) != c.run) painter.draw(*c.run);
}

void DrawLine(const PdfReflowLine& line, const RenderContext& context) {
    DrawItems(line.runs, context);
    // An underline is added only to a line that already has a run, so `front` exists.
    for (const Box& underline : line.underlines)
        context.canvas.drawRect(context.matrix.mapRect(underline.toRect()),
                                {.color = line.runs.front()->colour | kOpaque});
}

}  // namespace

ReflowedPage Reflow(std::vector<PdfTextBlock>& blocks, const ReflowOptions& options) {
    ReflowedPage page{.options = options};
    Column column(options);
    for (PdfTextBlock& block : blocks) {
        if (block.image && options.skipsImages) {
            block.reflowBox = {};
            continue;
        }
        const bool joinsLast =
            !page.reflowBlocks.empty() && JoinsImage(block, *page.reflowBlocks.back().source);
        page.reflowBlocks.push_back(block.kind == PdfTextBlock::Kind::text
                                        ? column.placeText(block)
                                        : column.placeScaled(block, joinsLast));
    }
    page.length = column.length();
    return page;
}

void ReflowedPage::draw(const RenderContext& context) const {
    // Backgrounds have a loop of their own before the contents, because they reach into the
    // margins and must not cover what is drawn there.
    for (const PdfReflowBlock& block : reflowBlocks) {
        if (!block.source->background || options.ignoresColours || context.colours.paper != kWhite) continue;
        const CanvasPaint paint{.color = *block.source->background};
        const auto fill = [&](const Box& box) {
            const Box band{box.x0 - options.margin, box.y0, box.x1 + options.margin, box.y1};
            context.canvas.drawRect(context.matrix.mapRect(band.toRect()), paint);
        };
        // Text is filled line by line because its lines may be spread over several screens. A
        // block without lines is a picture or table in one piece.
        if (block.lines.empty()) fill(block.box);
        for (const PdfReflowLine& line : block.lines) fill(line.box);
    }
    for (const PdfReflowBlock& block : reflowBlocks) {
        if (block.lines.empty() && HasInside(context.visiblePixels(block.box.toRect())))
            DrawScaled(block, context);
        for (const PdfReflowLine& line : block.lines) DrawLine(line, context);
    }
}

}  // namespace kx::pdf
