#include "engine/sheet/chart/axis/tick_labels.h"

namespace kx::chart {

namespace {

constexpr int32_t kMostLines = 6;

class LabelFitter {
public:
    LabelFitter(const ViewContext& context, const xlsChartAxis& axis, const AxisScale& scale,
                const TickLabelPlace& place)
        : m_context(context),
          m_format(axis.tickLabels),
          m_scale(scale),
          m_isUnbroken(scale.hasNumbers() || scale.hasDates()),
          m_place(place),
          m_style(context.styleOf(m_format)),
          m_lineHeight(context.lineHeight(m_style)),
          m_count(scale.getLabelCount()),
          m_step(scale.labelSkip()),
          m_spacing(closestSpacing()) {
        m_style.alignment = sheet::TextAlignX::centre;
    }

    std::vector<TickLabel> fit() {
        if (IsLeftOrRight(m_place.side))
            fitBeside();
        else
            fitBelow();
        std::vector<TickLabel> labels;
        for (int64_t i = 0; i < m_count; i += m_step) {
            TextBlock text = blockOf(static_cast<int32_t>(i));
            if (text.isEmpty()) continue;
            const SheetRect box = boxOf(text, m_place.track(m_scale.labelPosition(static_cast<int32_t>(i))));
            labels.push_back({std::move(text), box});
        }
        return labels;
    }

private:
    // Between two labels, in the direction in which they could collide. Perspective makes one end tighter.
    double closestSpacing() const {
        const auto between = [&](double from, double to) {
            const Point step = m_place.track(to) - m_place.track(from);
            return std::abs(IsLeftOrRight(m_place.side) ? step.y : step.x);
        };
        const auto after = [&](int32_t i) {
            return between(m_scale.labelPosition(i), m_scale.labelPosition(i + 1));
        };
        constexpr double kLeast = 1e-3;
        return std::max(m_count < 2 ? between(0, 1) : std::min(after(0), after(m_count - 2)), kLeast);
    }

    double room() const { return m_spacing * m_step; }
    // Thins them out until each has this many pixels.
    void require(double pixels) {
        m_step = std::max(m_step, ToInt(std::min<double>(std::ceil(pixels / m_spacing - 1e-6), m_count)));
    }

    template <typename Measure>
    int32_t largest(Measure measure) const {
        int32_t most = 0;
        for (int64_t i = 0; i < m_count; i += m_step) {
            most = std::max(most, measure(m_scale.getTickLabel(static_cast<int32_t>(i))));
        }
        return most;
    }
    int32_t widthOf(std::u16string text) const {
        return TextBlock(m_context.painter, m_style, std::move(text)).size().width;
    }
    int32_t widestText() const {
        return largest([&](std::u16string text) { return widthOf(std::move(text)); });
    }
    int32_t blank() const { return m_lineHeight / 6; }
    // The distance at which two level labels touch: a wide one may reach into the room of a narrow one.
    // Of an unbroken text the whole counts and not its widest word.
    int32_t levelSpacing() const {
        int32_t before = 0;
        return largest([&](std::u16string text) {
            const int32_t width =
                m_isUnbroken ? widthOf(std::move(text)) : WidestWord(m_context.painter, m_style, text);
            return (std::exchange(before, width) + width + 1) / 2;
        });
    }

    bool areWholeWithin(int32_t length) const {
        return largest([&](std::u16string text) {
                   const bool breaksWord = WidestWord(m_context.painter, m_style, text) > length;
                   return breaksWord
                              ? kMostLines + 1
                              : TextBlock(m_context.painter, m_style, std::move(text), length).lineCount();
               }) <= m_lines;
    }

    void fitBeside() {
        constexpr double kLeastShare = 0.85;  // of a line, which has room above its letters
        require(m_lineHeight * kLeastShare);
        m_length = m_scale.hasNumbers() ? TextBlock::kAnyLength : m_place.depth;
        if (m_style.degrees == 0 && !m_style.stacked) {
            m_lines = m_count > 1 ? std::clamp(ToInt(room() / m_lineHeight), 1, kMostLines) : kMostLines;
            // Rather more lines than a narrow plot.
            const int32_t usual = m_context.room.width / 3;
            if (!m_isUnbroken && usual < m_length && areWholeWithin(usual)) m_length = usual;
            return;
        }
        m_lines = 1;
        require(largest([&](std::u16string text) {
            return TextBlock(m_context.painter, m_style, std::move(text), m_length, 1).extent().height;
        }));
    }

    void fitBelow() {
        require(m_style.degrees == 0 ? m_lineHeight / 2 : m_lineHeight);
        // A date that was cut short would say nothing.
        const bool mayTurn = m_format.autoRotate && m_format.rotation == 0 && !m_scale.hasNumbers() &&
                             !(m_scale.hasDates() && widestText() > m_place.depth);
        if (mayTurn) chooseRotation();
        if (m_style.stacked) {
            require(m_lineHeight);
            m_length = m_place.depth;
        } else if (m_style.degrees == 0) {
            fitLevel(mayTurn ? 0 : blank());
        } else {
            fitTurned();
        }
    }

    // Level if they fit; else slanted, upright, or, where even upright labels would leave some out, level if
    // that leaves out no more.
    void chooseRotation() {
        constexpr double kLinesForSlant = 2, kLinesForUpright = 1.05;
        const FullSize fullSize(m_context.painter);
        const int32_t lineHeight = m_context.lineHeight(m_style), level = levelSpacing() + lineHeight / 6;
        for (; m_step < m_count; ++m_step) {
            const double spacing = fullSize.lengthOf(room());
            if (spacing >= level) return;
            if (spacing < kLinesForUpright * lineHeight) continue;
            // Slanted ones would reach across the lines between groups.
            const bool maySlant = m_context.values.categories().groups.empty();
            m_style.degrees = maySlant && spacing > kLinesForSlant * lineHeight ? 45 : 90;
            return;
        }
    }

    void fitLevel(int32_t gap) {
        // The labels that remain may be wider than those that were measured.
        for (int32_t before = 0; before != m_step;) {
            before = m_step;
            require(levelSpacing() + gap);
        }
        m_length = m_isUnbroken ? TextBlock::kAnyLength : std::max(ToInt(room()) - blank(), 1);
        if (m_step >= m_count) m_length = std::max(m_length, m_context.area.width);
        m_lines = std::clamp(m_place.depth / m_lineHeight, 1, kMostLines);
        m_keepsWords = true;
    }

    void fitTurned() {
        const double sine = std::abs(std::sin(Radians(m_style.degrees)));
        const double cosine = std::cos(Radians(m_style.degrees));
        require(std::min(m_lineHeight / sine, (widestText() + blank()) / std::max(cosine, 0.01)));
        m_lines =
            std::abs(m_style.degrees) == 90 ? std::clamp(ToInt(room() / m_lineHeight), 1, kMostLines) : 1;
        m_length = m_scale.hasNumbers()
                       ? TextBlock::kAnyLength
                       : std::max(ToInt((m_place.depth - m_lineHeight * cosine) / sine), m_lineHeight);
    }

    TextBlock blockOf(int32_t index) const {
        TextStyle style = m_style;
        style.font.color = m_scale.getLabelColor(index).value_or(style.font.color);
        std::u16string text = m_scale.getTickLabel(index);
        const int32_t length =
            m_keepsWords ? std::max(m_length, WidestWord(m_context.painter, style, text)) : m_length;
        return {m_context.painter, style, std::move(text), length, m_lines};
    }

    // A slanted label has its end that is nearer to the axis at its tick.
    SheetRect boxOf(const TextBlock& text, Point at) const {
        if (!IsLeftOrRight(m_place.side) && text.degrees() % 90 != 0) {
            const bool endsAtAxis = (text.degrees() > 0) == (m_place.side == Side::bottom);
            at.x += (endsAtAxis ? -0.5 : 0.5) * text.size().width * std::cos(Radians(text.degrees()));
        }
        SheetRect box =
            RectBeside(at, m_place.side, m_place.distance, m_context.framedExtent(m_format, text));
        // Beside a plot that was placed by hand, a number rather touches the axis than loses its first
        // digits. Any other plot makes room for it.
        const xlsChartManualLayout& layout = m_context.data.plotLayout;
        const bool isPlotFixed = layout.innerPlotArea && !layout.isFullyAutomatic();
        const int32_t edge = m_context.area.x;
        if (isPlotFixed && m_place.side == Side::left && m_scale.hasNumbers() && box.right() > edge)
            box.x = std::max(box.x, edge);
        return box;
    }

    const ViewContext& m_context;
    const xlsChartText& m_format;
    const AxisScale& m_scale;
    const bool m_isUnbroken;  // a level number or date stays in one line
    const TickLabelPlace& m_place;
    TextStyle m_style;
    const int32_t m_lineHeight;
    const int32_t m_count;
    int32_t m_step;
    const double m_spacing;
    int32_t m_length = TextBlock::kAnyLength;
    int32_t m_lines = 1;
    bool m_keepsWords = false;  // a line may be longer for the sake of one
};

}  // namespace

std::vector<TickLabel> fitLabels(const ViewContext& context, const xlsChartAxis& axis, const AxisScale& scale,
                                 const TickLabelPlace& place) {
    return LabelFitter(context, axis, scale, place).fit();
}

}  // namespace kx::chart
