// Searches the text of a page. Each hit includes the sentence around it.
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

// Returns the hits in text order, without overlaps. A match may span the end of a line where a word was
// hyphenated, or between ideographs.
std::vector<SearchHit> searchPageText(std::u32string_view text, const SearchQuery& query);

// Invalid sequences become U+FFFD.
std::u32string DecodeUtf8(std::string_view text);
std::string EncodeUtf8(std::u32string_view text);

}  // namespace kx::pdf
