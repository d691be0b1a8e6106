// The scale of an axis. Positions along it run from 0 at its left, lower or front end to 1 at the other, in
// whichever direction the values increase.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/sheet/chart/model/axis.h"

namespace kx::chart {

// The space that an axis has for its labels, in pixels at a zoom of 100 percent.
struct AxisRoom {
    double length = 0;
    int32_t lineHeight = 1;
    bool isHorizontal = false;
    std::function<int32_t(const std::u16string&)> widthOf;
};

class AxisScale {
public:
    // No axis has more, however small its units are.
    static constexpr int32_t kMostTicks = 1000;

    explicit AxisScale(const xlsChartScale& settings) : m_settings(settings) {}
    virtual ~AxisScale() = default;

    // Chooses the bounds and units that are automatic.
    virtual void fitToAxis(const AxisRoom&) {}

    // The position of a value, a date, or a category counted from 1. It may be beyond the axis, but is
    // limited to 100 times its length.
    double position(double value) const { return orient(fractionOf(value)); }
    // The width of one category; negative where they run backwards.
    double getDivisionSpacing() const { return m_settings.reverse ? -bandFraction() : bandFraction(); }
    // Where the lowest value is.
    double start() const { return orient(0); }
    // Where the other axis crosses this one.
    double getCrossingPosition() const { return orient(m_settings.crossAtMax ? 1 : crossingFraction()); }
    bool crossesAtEnd() const { return m_settings.crossAtMax; }

    // Positions.
    virtual std::vector<double> majorTicks() const = 0;
    virtual std::vector<double> minorTicks() const = 0;

    virtual int32_t getLabelCount() const = 0;
    virtual double labelPosition(int32_t index) const = 0;
    virtual std::u16string getTickLabel(int32_t index) const = 0;
    // Nothing for the usual one.
    virtual std::optional<ColorValue> getLabelColor(int32_t /*index*/) const { return {}; }
    // Every how many ticks there is a label, at least; labels without room are thinned out further.
    virtual int32_t labelSkip() const { return 1; }
    // Categories have the positions of their dates.
    virtual bool hasDates() const { return false; }
    // Whether the value has a position.
    virtual bool canShow(double /*value*/) const { return true; }
    // Labels that are numbers are not wrapped, and turned only on request.
    virtual bool hasNumbers() const { return false; }

protected:
    double orient(double fraction) const;
    virtual double fractionOf(double value) const = 0;
    virtual double bandFraction() const { return 0; }
    virtual double crossingFraction() const = 0;

private:
    xlsChartScale m_settings;
};

inline double AxisScale::orient(double fraction) const {
    constexpr double kFarthest = 100;
    fraction = fraction > kFarthest ? kFarthest : fraction > -kFarthest ? fraction : -kFarthest;
    return m_settings.reverse ? 1 - fraction : fraction;
}

}  // namespace kx::chart
