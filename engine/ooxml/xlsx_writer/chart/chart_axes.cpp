// ECMA-376 21.2.2.25 catAx, 21.2.2.39 dateAx, 21.2.2.175 serAx, 21.2.2.226 valAx
#include "engine/ooxml/xlsx_writer/chart/chart_formats.h"
#include "engine/sheet/chart/model/chart_host.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::xlsx::writer {

using namespace chart;

namespace {

// Fixed ids suffice because a plot area gets at most one axis of each of these roles. The groups
// refer to the axes by the same numbers through WriteAxisIds, and "crossAx" uses them too.
// MergeChart puts these numbers in place of a file's own, so that axes can be matched by number.
enum AxisNumber : int32_t {
    kCategories = 1111,
    kValues = 2222,
    kDepth = 3333,
    kSecondCategories = 4444,
    kSecondValues = 5555
};

// Holds the axis by reference, so the model axis must outlive it, and the same goes for the format
// behind `cellFormat`. A null `cellFormat` makes the axis use the number format of its own, even
// if it is marked as linked.
struct SavedAxis {
    const xlsChartAxis& model;
    AxisNumber number;
    std::string_view element;
    std::string_view side;
    const xlsNumberFormat* cellFormat = nullptr;
    // Model values are divided by this when written. It is 100 for percent stacked values, so a
    // maximum of 50 in the model is saved as 0.5.
    double unit = 1;  // what the chart counts for 1
};

// Appends one axis element to the plot area in the constructor and fills it in write(), so write()
// is to be called once. It keeps references to the axis and the formats, and is therefore used as
// a temporary within one statement.
class AxisWriter {
public:
    AxisWriter(XmlElementNode& plotArea, const ChartFormatWriter& formats, const SavedAxis& axis)
        : m_element(Add(plotArea, axis.element)), m_formats(formats), m_axis(axis), m_model(axis.model) {}

    // `crossed` is the axis that this one meets. The schema makes the children of an axis a
    // sequence, so the order of these calls is the order in the file and a new element has to go
    // in its proper place.
    void write(const SavedAxis& crossed) {
        AddNumber(m_element, "axId", m_axis.number);
        writeScaling(Add(m_element, "scaling"));
        AddNumber(m_element, "delete", m_model.deleted);
        AddVal(m_element, "axPos", m_axis.side);
        m_formats.writeLines(m_element, "majorGridlines", m_model.majorGrid);
        m_formats.writeLines(m_element, "minorGridlines", m_model.minorGrid);
        if (m_model.hasTitleText()) m_formats.writeTitle(m_element, *m_model.title);
        m_formats.writeNumFmt(m_element, m_model.numFmt, m_axis.cellFormat);
        AddVal(m_element, "majorTickMark", NameOfValue(kTicks, m_model.majorTicks.type));
        AddVal(m_element, "minorTickMark", NameOfValue(kTicks, m_model.minorTicks.type));
        AddVal(m_element, "tickLblPos", NameOfValue(kLabelPlaces, m_model.labelPosition));
        m_formats.writeLine(m_element, m_model.line);
        m_formats.writeTextProperties(m_element, m_model.tickLabels);
        writeCrossing(crossed);
        if (m_axis.element == "valAx")
            writeValueScale(crossed);
        else
            writeCategoryScale();
    }

private:
    // Date limits pass through here as well. They stay as they are because category axes keep the
    // unit of 1.
    void addIfSet(XmlElementNode& parent, std::string_view name, std::optional<double> value) const {
        if (value) AddNumber(parent, name, *value / m_axis.unit);
    }

    // The schema wants the base of the logarithm first, then the orientation, the maximum and the
    // minimum. A catAx or serAx gets the orientation alone.
    void writeScaling(XmlElementNode& scaling) const {
        const xlsChartValueScale& values = m_model.valueScale;
        // The schema allows bases from 2 to 1000, so a base of 1.5 is saved as 2.
        if (m_axis.element == "valAx" && values.logarithmic)
            AddNumber(scaling, "logBase", std::clamp(values.logBase, 2.0, 1000.0));
        AddVal(scaling, "orientation", m_model.scale.reverse ? "maxMin" : "minMax");
        if (m_axis.element == "valAx") {
            addIfSet(scaling, "max", values.max);
            addIfSet(scaling, "min", values.min);
        } else if (m_axis.element == "dateAx") {
            addIfSet(scaling, "max", m_model.categoryScale.dateMax);
            addIfSet(scaling, "min", m_model.categoryScale.dateMin);
        }
    }

    // The model keeps the crossing point with the axis on which it lies, while the file keeps it
    // with the axis that crosses there. So everything but the element written to is read from
    // `crossed`. The first case that fits wins, and crossing at the maximum comes before any
    // stored value.
    void writeCrossing(const SavedAxis& crossed) {
        AddNumber(m_element, "crossAx", crossed.number);
        const xlsChartCategoryScale& categories = crossed.model.categoryScale;
        const std::optional<double>& value = crossed.model.valueScale.crossValue;
        if (crossed.model.scale.crossAtMax) {
            AddVal(m_element, "crosses", "max");
        } else if (crossed.element == "dateAx" && categories.dateCross) {
            AddNumber(m_element, "crossesAt", *categories.dateCross);
        } else if (crossed.element == "catAx" && categories.crossCategory > 1) {
            // Category 1 is where an axis crosses anyway, so it falls through to "autoZero", while
            // category 3 is saved as a "crossesAt" of 3.
            AddNumber(m_element, "crossesAt", categories.crossCategory);
        } else if (crossed.element != "valAx" || !value) {
            // Also takes date axes without a crossing date and the value axis without a crossing
            // value.
            AddVal(m_element, "crosses", "autoZero");
        } else if (*value == xlsChartValueScale::kCrossAtMin) {
            // This value is a marker and not a position, so it has to be caught before the
            // division below.
            AddVal(m_element, "crosses", "min");
        } else {
            // The value is a position on the other axis, so it is that axis's unit that counts: 50
            // on a percent stacked axis becomes 0.5.
            AddNumber(m_element, "crossesAt", *value / crossed.unit);
        }
    }

    void writeValueScale(const SavedAxis& crossed) {
        const xlsChartValueScale& scale = m_model.valueScale;
        // Whether values cross between categories or on them is a setting of the category axis.
        // Where both axes have values, as with x values, there are no bands and "midCat" is
        // written.
        const bool hasBands = crossed.element != "valAx" && crossed.model.categoryScale.between;
        AddVal(m_element, "crossBetween", hasBands ? "between" : "midCat");
        // A step that is not above zero is left out, and the reader then picks one. Steps are
        // scaled like the limits, so 25 on a percent stacked axis becomes 0.25.
        if (scale.majorUnit > 0) addIfSet(m_element, "majorUnit", scale.majorUnit);
        if (scale.minorUnit > 0) addIfSet(m_element, "minorUnit", scale.minorUnit);
        // A display unit of 1 changes nothing, so neither the unit nor its label is written.
        if (scale.displayUnit == 1) return;
        XmlElementNode& units = Add(m_element, "dispUnits");
        const std::string_view name = NameOfValue(kDisplayUnits, scale.displayUnit);
        // A unit without a name in the table is saved as its plain number.
        if (name.empty())
            AddNumber(units, "custUnit", scale.displayUnit);
        else
            AddVal(units, "builtInUnit", name);
        if (!scale.displayUnitsLabel) return;
        XmlElementNode& label = Add(units, "dispUnitsLbl");
        const xlsChartTitle& title = *scale.displayUnitsLabel;
        WriteLayout(label, title.layout);
        if (title.hasText()) m_formats.writeRichText(label, title, title.text);
        m_formats.writeShapeProperties(label, title.frame);
        // Rich text carries its own look. A label without text needs the look apart from it, for
        // the words that the reader supplies.
        if (!title.hasText()) m_formats.writeTextProperties(label, title);
    }

    void writeCategoryScale() {
        const xlsChartCategoryScale& scale = m_model.categoryScale;
        if (m_axis.element != "serAx") {
            // Set for a date axis that was chosen because of the cells' number format and not by
            // the model's own setting, so that the reader may decide again.
            AddNumber(m_element, "auto", m_axis.element == "dateAx" && !scale.isDateAxis);
            const std::string_view alignment = NameOfValue(kAlignments, m_model.labelAlignment);
            // The schema has a label alignment for catAx but not for dateAx, though both have the
            // offset.
            if (m_axis.element == "catAx" && !alignment.empty()) AddVal(m_element, "lblAlgn", alignment);
            AddNumber(m_element, "lblOffset", m_model.labelOffset);
        }
        if (m_axis.element != "dateAx") {
            // A skip of 1 shows every label or mark and needs no element.
            if (scale.labelSkip > 1) AddNumber(m_element, "tickLblSkip", scale.labelSkip);
            if (scale.markSkip > 1) AddNumber(m_element, "tickMarkSkip", scale.markSkip);
            if (scale.joinsLevels && m_axis.element == "catAx") AddNumber(m_element, "noMultiLvlLbl", true);
            return;
        }
        if (scale.baseUnit) AddVal(m_element, "baseTimeUnit", NameOfValue(kDateUnits, *scale.baseUnit));
        // Gives "majorUnit" with "majorTimeUnit", then the same for "minor". A major step of 3
        // months becomes a count of 3 and the name of the unit.
        for (const auto& [name, step] :
             {std::pair{std::string("major"), scale.dateMajor}, {"minor", scale.dateMinor}}) {
            if (!step) continue;
            AddNumber(m_element, name + "Unit", step->count);
            AddVal(m_element, name + "TimeUnit", NameOfValue(kDateUnits, step->unit));
        }
    }

    XmlElementNode& m_element;
    const ChartFormatWriter& m_formats;
    const SavedAxis& m_axis;
    const xlsChartAxis& m_model;
};

}  // namespace

// The ids must be those of axes that WriteChartAxes writes for the same chart. Both functions ask
// hasSeriesInDepth(), so the third id and the depth axis come and go together.
void WriteAxisIds(XmlElementNode& element, const SavedChart& chart, const xlsChartTypeGroup& group) {
    AddNumber(element, "axId", group.axisGroup ? kSecondCategories : kCategories);
    AddNumber(element, "axId", group.axisGroup ? kSecondValues : kValues);
    if (chart.hasSeriesInDepth()) AddNumber(element, "axId", kDepth);
}

// Settles the element, side, format and unit of each axis first, then writes the axes in pairs, as
// each needs to know the one it crosses. There must be a group on the first axes, and one on the
// second if the chart has a secondary axis, since the value format and unit come from it.
void WriteChartAxes(XmlElementNode& plotArea, const ChartFormatWriter& formats, const xlsChartHost& host) {
    const SavedChart& chart = formats.chart;
    const xlsChartData& data = chart.data;
    const auto categoriesOf = [&](int32_t axisGroup, const xlsChartAxis& axis, AxisNumber number,
                                  std::string_view side) {
        const xlsNumberFormat* format =
            host.getSourceFormat(chart.firstSeriesOn(axisGroup), ValueKind::categories);
        const xlsChartCategoryScale& scale = axis.categoryScale;
        // An axis has dates if the model says so, or if it may decide by itself and the cells of
        // the first series' categories have a date format. X values take precedence over both and
        // give a "valAx".
        const bool hasDates = scale.isDateAxis || (scale.autoDateAxis && format && format->hasDate());
        const std::string_view element = chart.hasXValues(axisGroup) ? "valAx"
                                         : hasDates                  ? "dateAx"
                                                                     : "catAx";
        return SavedAxis{axis, number, element, side, axis.deleted && axisGroup > 0 ? nullptr : format};
    };
    const bool isUpright = chart.isNotHorizontalBar();
    // `cellFormat` can point into this, so it has to live until the axes are written.
    const std::optional<xlsNumberFormat> percent = xlsNumberFormat::parse(u"0%");
    const auto valuesOf = [&](int32_t axisGroup, const xlsChartAxis& axis, AxisNumber number,
                              std::string_view side) {
        const xlsChartTypeGroup& group =
            *std::ranges::find(chart.groups, axisGroup, &xlsChartTypeGroup::axisGroup);
        SavedAxis saved{axis, number, "valAx", side};
        if (group.grouping == Grouping::percentStacked) {
            saved.unit = 100;
            saved.cellFormat = &*percent;
        } else if (!group.series.empty()) {
            saved.cellFormat = host.getSourceFormat(group.series.front(), ValueKind::values);
        }
        return saved;
    };
    const auto writePair = [&](const SavedAxis& categories, const SavedAxis& values) {
        AxisWriter(plotArea, formats, categories).write(values);
        AxisWriter(plotArea, formats, values).write(categories);
    };

    const SavedAxis values = valuesOf(0, data.valueAxis, kValues, isUpright ? "l" : "b");
    writePair(categoriesOf(0, data.categoryAxis, kCategories, isUpright ? "b" : "l"), values);
    if (chart.hasSeriesInDepth()) {
        // Without a depth axis in the model, a deleted one is written, because the groups refer to
        // its id all the same.
        const xlsChartAxis depth = data.seriesAxis.value_or(xlsChartAxis{.deleted = true});
        AxisWriter(plotArea, formats, {depth, kDepth, "serAx", "b"}).write(values);
    }
    if (!chart.hasSecondaryAxis()) return;
    // A local copy, as the SavedAxis made from it below holds a reference.
    const xlsChartAxis second = chart.secondaryCategoryAxis();
    const bool isSecondUpright = isUpright || chart.hasCrosswiseSecondary();
    // A deleted second category axis is put on the side of the first, a visible one opposite. With
    // upright columns that is "b" or "t".
    const std::string_view side =
        second.deleted ? (isSecondUpright ? "b" : "l") : (isSecondUpright ? "t" : "r");
    writePair(categoriesOf(1, second, kSecondCategories, side),
              valuesOf(1, *data.secondaryValueAxis, kSecondValues, isSecondUpright ? "r" : "t"));
}

}  // namespace kx::xlsx::writer
