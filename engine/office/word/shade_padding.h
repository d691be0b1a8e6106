// The room between the text of a coloured paragraph and the edge of its colour. Web pages have it without a
// border. Word's formats know no such room: there the colour reaches as far as a border, so the paragraph
// gets a thin one of its colour.
#pragma once

#include <cstdint>

namespace kx {
class CLine;
class CWpDocument;
struct CParaAttr;
struct ParaBorder;
}  // namespace kx

namespace kx::word {

// That one, or the paragraph's own border.
ParaBorder BorderInFile(const CParaAttr& attr);

// How much such borders take from the spaces around a paragraph. The model has them within the spaces, files
// outside of them.
struct ShadePadding {
    int32_t above = 0;  // that of the paragraph above included
    int32_t below = 0;
};
ShadePadding FindShadePadding(const CWpDocument& document, const CLine& first);

}  // namespace kx::word
