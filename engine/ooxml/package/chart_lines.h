// A chart part may leave out whether its lines are smooth. What that means depends on the program that wrote
// its package, so a copy in another package has to say it.
#pragma once

#include <string>

namespace kx {

class OpcPackage;

// For lines of which the charts of this package do not say it.
bool AreLinesSmooth(OpcPackage& package);

// The text of a chart's part, in which each series with lines says it. Throws DamagedData.
std::string ReadChartForCopy(OpcPackage& package, const std::string& part);

}  // namespace kx
