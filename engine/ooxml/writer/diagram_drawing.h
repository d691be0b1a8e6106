// The drawings that a diagram stores of its last layout. Most programs show these, so they must be scaled
// with the diagram.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace kx {

class OpcPackage;

struct DiagramDrawing {
    std::string linkId;
    std::string part;
    std::string text;
};

// `dataId` is the id by which `part`, a slide or the drawing of a sheet, names the diagram's data. That data
// alone names the links to its drawings.
std::vector<std::string> FindDiagramDrawings(OpcPackage& package, const std::string& part,
                                             std::string_view dataId);
std::vector<DiagramDrawing> ScaledDiagramDrawings(OpcPackage& package, const std::string& part,
                                                  std::string_view dataId, double scaleX, double scaleY);

}  // namespace kx
