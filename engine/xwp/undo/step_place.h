// Where a step of the history changes the document. Its records name all these places, also those of objects
// that they take away. Once it is applied, the view goes to the first one if it shows none.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CLocation;
class CPage;
class CWpDocument;

struct StepPlace {
    bool isSeen = false;  // a part of what has changed
    int32_t page = 0;     // 0 for none
    VxRect part;          // of that page, in twips
};

void nameChange(CWpDocument& document, const CFrame& frame);
void nameChange(CWpDocument& document, const CLocation& place);
// All of it.
void nameChange(CWpDocument& document, const CPage& page);
// Also adds it to the selection.
void selectChange(CWpDocument& document, CFrame& frame);

// After the step.
void revealChange(CWpDocument& document);

}  // namespace kx
