// Finds a text in that of a page, with the sentence around each hit.
#pragma once

#include <string>

#include "engine/pdf4/text/text_page.h"

namespace kx::pdf {

struct SearchQuery {
    std::u32string text;  // any white space in it matches any other
    bool wholeWord = false;
    bool matchCase = false;

    friend bool operator==(const SearchQuery&, const SearchQuery&) = default;
};

struct SearchHit {
    PdfTextRange range;
    PdfTextRange sentence;
};

// In their order; they do not overlap. A word is found across the end of a line too: where it was hyphenated,
// and between ideographs.
std::vector<SearchHit> searchPageText(std::u32string_view text, const SearchQuery& query);

// What is damaged becomes U+FFFD.
std::u32string DecodeUtf8(std::string_view text);
std::string EncodeUtf8(std::u32string_view text);

}  // namespace kx::pdf
