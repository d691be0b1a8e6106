/*
 * Gives each series of a line or scatter chart its own statement on smoothing, so that the chart
 * looks the same in another package. The source package's properties part settles the value once,
 * and then each chart group is edited in a separate pass over the text. A value that a series
 * already states is kept.
 */
#include "engine/ooxml/package/chart_lines.h"

#include "engine/common/errors.h"
#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"

namespace kx {

// Only version 12 of the office programs leaves "smooth" out for straight lines.
bool AreLinesSmooth(OpcPackage& package) try {
    const OpcRelationship* link =
        package.relationshipsOf().findFirstByType(OfficeRelationshipType("extended-properties"));
    if (!link || !package.hasItem(link->target)) return true;
    const std::string properties = ReadXmlPart(package, link->target);
    return !XmlSource::RootOf(properties).child("AppVersion").characters().starts_with("12.");
} catch (const DamagedData&) {
    NoteCaughtError("version of a package");
    return true;
}

static std::string WithSmooth(XmlSource series, bool isSmooth) {
    if (series.child("smooth")) return std::string(series.text);
    const std::string_view name = series.qualifiedName();
    // The new element takes the prefix of its series: for "c:ser", 5 - 3 = 2 characters give "c:".
    const std::string prefix(name.substr(0, name.size() - series.name().size()));
    std::string content(series.content());
    const XmlSource extensions = series.child("extLst");  // the only child that comes later
    // Both views lie in the same text, so the distance between their pointers is an offset that
    // also holds in the copied content.
    const size_t place = extensions ? extensions.text.data() - series.content().data() : content.size();
    content.insert(place, '<' + prefix + "smooth val=\"" + (isSmooth ? '1' : '0') + "\"/>");
    return series.withContent(content);
}

std::string ReadChartForCopy(OpcPackage& package, const std::string& part) {
    std::string text = ReadXmlPart(package, part);
    const bool isSmooth = AreLinesSmooth(package);
    for (const char* group : {"lineChart", "scatterChart"}) {
        // Taken anew in each pass, because the assignment below replaces the text that the earlier
        // views point into.
        const XmlSource root = XmlSource::RootOf(text);
        text = Replaced(text, root.text, root.withDescendants(group, [&](XmlSource lines) {
            return lines.withDescendants("ser",
                                         [&](XmlSource series) { return WithSmooth(series, isSmooth); });
        }));
    }
    return text;
}

}  // namespace kx
