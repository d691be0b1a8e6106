// Tells what a document holds besides its text, so that a save can say what it has left out.
#pragma once

#include "engine/xwp/model/contents.h"

namespace kx {

class CWpDocument;

Contents ContentsOf(const CWpDocument& document);

}  // namespace kx
