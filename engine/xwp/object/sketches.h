// Drawings that consist of several strokes of the pen.
#pragma once

namespace kx {

class CWpDocument;

// The endless page can be wider than the paper, which is saved and printed. New strokes that the paper would
// cut off move to where it shows them, together with those beside them. One step of the history. Whether any
// was moved.
bool bringSketchesOntoPaper(CWpDocument& document);

}  // namespace kx
