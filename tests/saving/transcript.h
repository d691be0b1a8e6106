// A text document as its reader knows it: all its text with its looks, whatever lines, pages and ids it has.
#pragma once

#include <string>
#include <vector>

namespace kx {

class CWpDocument;

enum class Detail : uint8_t {
    text,
    sharedLooks,  // what both formats of presentations can express
    looks,
};

// A line for each paragraph, in the order of the text: tables, notes, links and frames are where they hang.
std::vector<std::string> TranscriptOf(CWpDocument& document, Detail detail);

}  // namespace kx
