// Steps from one hit of a search to the next, through all pages and wrapping around once.
#pragma once

#include "engine/api/protocol/results.h"
#include "engine/pdf4/text/search.h"
#include "engine/pdf4/view/pdf_view.h"

namespace kx::pdf {

class PdfSearch {
public:
    PdfSearch(PdfPageRenderer& renderer, PdfView& view) : m_renderer(renderer), m_view(view) {}

    // Shows the next hit. A new query begins with what is seen of the current page, and the view returns to
    // that page after the last hit. Yields.
    SearchOutcome searchStep(const SearchQuery& query, bool backward);
    void clear() { m_search.reset(); }

    struct CurrentHit {
        int32_t page = 0;
        PdfTextRange range;
        std::string sentence;
    };
    std::optional<CurrentHit> currentHit() const;
    std::vector<Box> hitRectsOnScreen() const;

private:
    struct PdfFindState {
        SearchQuery query;
        bool isBackward = false;
        int32_t startPage = 1;
        int32_t lastPage = 1;  // at which the search ends
        int32_t page = 0;      // of the hits
        std::shared_ptr<PdfTextPage> text;
        std::vector<SearchHit> hits;
        size_t current = 0;
    };

    int32_t pageAfter(int32_t page, bool backward) const;
    std::vector<SearchHit> searchPage(int32_t page, std::u32string text, const SearchQuery& query);
    bool searchPages(PdfFindState& search, int32_t from);
    bool searchFromView(PdfFindState& search);

    PdfPageRenderer& m_renderer;
    PdfView& m_view;
    std::optional<PdfFindState> m_search;  // has hits
};

}  // namespace kx::pdf
