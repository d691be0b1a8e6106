// A chart that came from the XLSX file and has been changed. What has changed goes into the part that the
// file has, so that shapes within it, colour styles and whatever else the model lacks stay.
#include <algorithm>
#include <map>
#include <set>

#include "engine/ooxml/writer/pptx/text_rewriter.h"
#include "engine/ooxml/xlsx_writer/chart/chart_part.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"

namespace kx::xlsx::writer {

namespace {

bool IsAxis(XmlSource element) { return static_cast<bool>(element.child("crossAx")); }

std::string ValueOf(XmlSource element) { return std::string(element.attribute("val").value_or("")); }

// By kind.
std::vector<XmlSource> AxesOf(XmlSource space) {
    std::vector<XmlSource> axes = space.child("chart").child("plotArea").children();
    std::erase_if(axes, std::not_fn(IsAxis));
    std::ranges::stable_sort(axes, {}, &XmlSource::name);
    return axes;
}

bool HaveSameAxes(XmlSource one, XmlSource other) {
    return std::ranges::equal(AxesOf(one), AxesOf(other), {}, &XmlSource::name, &XmlSource::name);
}

// Axes are known by numbers, and the file has its own. The n-th of a kind is the n-th here too. Nothing where
// the file has others.
std::optional<std::string> WithAxisNumbersOf(XmlSource written, XmlSource source) {
    if (!HaveSameAxes(written, source)) return std::nullopt;
    const std::vector<XmlSource> own = AxesOf(source), ours = AxesOf(written);
    std::map<std::string, std::string> numbers;
    for (size_t axis = 0; axis < own.size(); ++axis)
        numbers[ValueOf(own[axis].child("axId"))] = ValueOf(ours[axis].child("axId"));
    std::string text(source.text);
    for (const char* name : {"axId", "crossAx"})
        text = XmlSource{text}.withDescendants(name, [&](XmlSource reference) {
            const auto number = numbers.find(ValueOf(reference));
            return number == numbers.end() ? std::string(reference.text)
                                           : reference.withAttribute("val", number->second);
        });
    return text;
}

XmlSource AxisOf(XmlSource space, const std::string& number) {
    for (const XmlSource& axis : AxesOf(space))
        if (ValueOf(axis.child("axId")) == number) return axis;
    return {};
}

template <typename Write>
std::string WithAxes(const std::string& space, Write write) {
    return XmlSource{space}.withDescendants("plotArea", [&](XmlSource area) {
        return area.withChildren([&](XmlSource child) {
            return IsAxis(child) ? write(child, ValueOf(child.child("axId"))) : std::string(child.text);
        });
    });
}

// For a change to other kinds of axes, of which one would otherwise get what the file says of another.
std::string WithAxesOf(XmlSource written, const std::string& chart) {
    return WithAxes(chart, [&](XmlSource axis, const std::string& number) {
        const XmlSource own = AxisOf(written, number);
        return std::string((own ? own : axis).text);
    });
}

// `merged` is the chart or an axis. What the words of its title have of their own stays, such as a smaller
// second line.
std::string WithTitle(XmlSource merged, XmlSource source, const Change& change) {
    const auto textOf = [](XmlSource element) { return element.child("title").child("tx").child("rich"); };
    const XmlSource own = textOf(source);
    const Change text{textOf(change.before), textOf(change.after)};
    if (!own || !text.before || !text.after || text.isNone()) return std::string(merged.text);
    return Replaced(merged.text, textOf(merged).text, pptx::RewriteText(own, text).body);
}

std::string WithTitles(const std::string& merged, XmlSource source, const Change& change) {
    const XmlSource chart = XmlSource{merged}.child("chart");
    const std::string titled = WithTitle(chart, source.child("chart"), change.child("chart"));
    return WithAxes(Replaced(merged, chart.text, titled), [&](XmlSource axis, const std::string& number) {
        return WithTitle(axis, AxisOf(source, number),
                         {AxisOf(change.before, number), AxisOf(change.after, number)});
    });
}

// New series may have got the number of an old one.
std::string WithSeriesApart(const std::string& chart) {
    std::set<int64_t> taken;
    const auto numberOf = [](XmlSource series) { return series.child("idx").number("val"); };
    for (const XmlSource& series : XmlSource{chart}.descendants("ser")) taken.insert(numberOf(series));
    std::set<int64_t> seen;
    return XmlSource{chart}.withDescendants("ser", [&](XmlSource series) {
        if (seen.insert(numberOf(series)).second) return std::string(series.text);
        const int64_t free = *taken.rbegin() + 1;
        taken.insert(free);
        return WithChild(series, "idx", series.child("idx").withNumber("val", free));
    });
}

// A file can leave out whether lines are smooth and whether there is a title. What that means depends on the
// program that wrote it and on the number of series, so it does not stay true.
std::string WithSettingsOf(XmlSource written, const std::string& chart) {
    std::map<std::string_view, std::vector<XmlSource>> series;  // by the kind of their group
    const auto plotAreaOf = [](XmlSource space) { return space.child("chart").child("plotArea"); };
    for (const XmlSource& group : plotAreaOf(written).children())
        std::ranges::copy(group.children("ser"), std::back_inserter(series[group.name()]));
    std::map<std::string_view, size_t> next;
    const auto withSettings = [&](XmlSource group, XmlSource child) {
        const std::vector<XmlSource>& ours = series[group.name()];
        if (child.name() != "ser" || next[group.name()] >= ours.size()) return std::string(child.text);
        const XmlSource own = ours[next[group.name()]++];
        const std::string placed = WithChild(child, "order", own.child("order").text);
        return child.child("smooth") ? placed : WithChild({placed}, "smooth", own.child("smooth").text);
    };
    const XmlSource root{chart}, area = plotAreaOf(root);
    const std::string plotArea = area.withChildren([&](XmlSource group) {
        return group.children("ser").empty()
                   ? std::string(group.text)
                   : group.withChildren([&](XmlSource child) { return withSettings(group, child); });
    });
    const std::string withPlot = WithChild(root.child("chart"), "plotArea", plotArea);
    return WithChild(
        root, "chart",
        WithChild({withPlot}, "autoTitleDeleted", written.child("chart").child("autoTitleDeleted").text));
}

}  // namespace

std::string MergeChart(XmlSource source, XmlSource before, XmlSource after) {
    std::optional<std::string> own = WithAxisNumbersOf(before, source);
    if (!own) return std::string(after.text);
    if (!HaveSameAxes(before, after)) own = WithAxesOf(before, *own);
    const std::string titled = WithTitles(MergeElement({*own}, {before, after}), {*own}, {before, after});
    std::string merged = WithSettingsOf(after, WithSeriesApart(titled));
    for (const char* name : {"xmlns:c", "xmlns:a", "xmlns:r"})
        merged = XmlSource{merged}.withAttribute(name, after.attribute(name));
    return merged;
}

std::string WriteChangedChart(XlsxWriter& save, const chart::xlsChartObject& object,
                              const chart::xlsChartObject& asRead, const std::string& sourcePart,
                              const std::string& drawingPart) {
    const XlsxWorkbook& file = save.source->file();
    const std::string source =
        PartToday(file, sourcePart).value_or(ReadSourcePart(*file.package, sourcePart));
    const XmlSource root = XmlSource::RootOf(source);

    const std::string part = NewChartPart(save);
    save.source->copyLinks(sourcePart, part, [](const OpcRelationship&) { return true; });
    const auto textOf = [&](const chart::xlsChartObject& state) {
        CMemStream text;
        WriteChartSpace(save, state, part, text);
        return std::string(text.getBuffer().begin(), text.getBuffer().end());
    };
    const std::string before = textOf(asRead), after = textOf(object);
    const std::string text =
        Replaced(source, root.text, MergeChart(root, XmlSource::RootOf(before), XmlSource::RootOf(after)));
    save.packageWriter.openPart(part, ChartPartType()).write(text.data(), text.size());
    return save.packageWriter.relate(drawingPart, OfficeRelationshipType("chart"), part);
}

}  // namespace kx::xlsx::writer
