/*
 * Turns link annotations into entries tied to the text they cover, and computes the areas where
 * each can be touched. The entries are built once with normalised addresses; their rectangles are
 * derived later from the stored range and box, either on the page or in the reflowed layout.
 */
#include "engine/pdf4/text/links.h"

#include "engine/common/text/characters.h"
#include "engine/common/text/link_address.h"

namespace kx::pdf {

namespace {

// Seven to fifteen digits, close together on one line.
bool IsTelephoneNumber(PdfTextRange range, const PdfTextPage& text) {
    const auto digits = std::ranges::count_if(text.textOf(range), IsAsciiDigit);
    if (digits < 7 || digits > 15 || text.rectsForRange(range, TextSpace::page).size() != 1) return false;
    int64_t widths = 0, widestGap = 0;
    const PdfTextChar* last = nullptr;
    for (int32_t index = range.start; index < range.end; ++index) {
        const PdfTextChar* c = text.charAt(index);
        if (!c) continue;
        widths += c->extent.width();
        if (last) widestGap = std::max<int64_t>(widestGap, c->extent.x0 - last->extent.x1);
        last = c;
    }
    // Nine characters of width 50 allow gaps up to 2 * 450 / 10 = 90. Indices without a character
    // add no width but still lower the limit.
    return widestGap <= 2 * widths / (range.end - range.start + 1);
}

}  // namespace

std::vector<PdfLinkEntry> buildLinks(std::span<const LinkArea> areas, const PdfTextPage& text) {
    std::vector<PdfLinkEntry> links;
    for (const LinkArea& area : areas) {
        PdfLinkEntry link{area.box, text.rangeInRect(area.box), area.target};
        if (!link.target.destination) link.target.address = LinkTargetNormalize(link.target.address);
        // Must follow the normalisation, which returns an empty address for a refused scheme.
        if (!link.target.destination && link.target.address.empty()) continue;
        if (!link.target.address.starts_with("tel") || IsTelephoneNumber(link.range, text))
            links.push_back(std::move(link));
    }
    // Stable, so that links keep the order of their areas within both groups.
    std::ranges::stable_partition(links, [](const PdfLinkEntry& link) { return !link.target.destination; });
    return links;
}

std::vector<Box> LinkRects(const PdfLinkEntry& link, const PdfTextPage& text, TextSpace space) {
    if (space == TextSpace::page) {
        // The rectangle of a link is often lower than its line.
        std::vector<Box> boxes = BoxesOf(text.rectsForRange(link.range, space));
        boxes.push_back(link.box);
        return boxes;
    }
    if (!link.range.isEmpty()) return BoxesOf(text.selectRects({&link.box, 1}, space));
    const PdfTextBlock* const picture = text.imageInRect(link.box);
    if (!picture) return {};
    // Only the part over the picture is mapped: if a picture at x 0 to 200 is reflowed to 0 to
    // 100, a link at 50 to 250 becomes 25 to 100.
    const CanvasMatrix toReflow = CanvasMatrix::fromRects(picture->box.toRect(), picture->reflowBox.toRect());
    return {Box::from(toReflow.mapRect(Intersection(link.box.toRect(), picture->box.toRect())))};
}

std::string LinkTargetNormalize(std::string_view text) {
    const std::string target(text);
    if (const std::string scheme = SchemeOf(text); !scheme.empty()) {
        constexpr std::string_view kFollowed[] = {"http", "https", "mailto", "tel"};
        return std::ranges::count(kFollowed, scheme) > 0 && LeadsOutside(text) ? target : std::string();
    }
    // Must precede the digit test, which an empty text would pass and become a bare "tel:".
    if (text.empty()) return {};
    if (text.find('@') != text.npos) return "mailto:" + target;
    return (text.find_first_not_of("0123456789- ().") == text.npos ? "tel:" : "http://") + target;
}

}  // namespace kx::pdf
