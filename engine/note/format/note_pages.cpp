/*
 * Moves a page's identity, tags, videos, size, margins and columns between a CPage and the child
 * elements of its tv:page. Reading starts the layout with the paper size, which margins and
 * columns both need, and applies the exact values last. Writing adds the ordinary elements, reads
 * them into a new CPage with the same ReadPageProperties, and records in tv:exact what came out
 * differently. Tags and videos are appended while reading, so the page passed in should start
 * without them.
 */
#include "engine/note/format/note_pages.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/note/format/exact_values.h"
#include "engine/xwp/model/page.h"

namespace kx::note {

namespace {

// ---- Reading

void ReadIdentity(Element properties, CPage& page) {
    page.m_nTemplate = properties.number("tv:pageKind").value_or(0);
    page.m_bUsesMaster = properties.number("tv:masterPgFlag").value_or(0) != 0;
    page.m_nMasterPage = properties.number("tv:masterPgNum").value_or(0);
    page.m_nBackgroundIndex = properties.number("tv:backImageIndex").value_or(-1);
    page.m_Name = properties.wideText("tv:pageName");
    page.m_bTemplateUse = properties.number("tv:pageTemplateUse").value_or(0) != 0;
    SetIfGiven(page.m_nFavorite, properties.number("tv:tavloFavorite"));
}

void ReadTags(Element tags, CPage& page) {
    // Without tv:num the text counts as one tag, and only the part before the first comma is kept.
    // With a tv:num of 2, "a,b,c" gives a and b.
    const int32_t count = tags.number("tv:num").value_or(1);
    for (const auto tag : std::views::split(tags.text(), ',')) {
        if (std::ssize(page.m_Tags) < count) page.m_Tags.push_back(Utf8ToRefString({tag.begin(), tag.end()}));
    }
}

CPageSize ReadSize(Element element) {
    CPageSize size{.paperCode = static_cast<uint8_t>(element.number("tv:code").value_or(0))};
    SetIfGiven(size.width, element.number("tv:w", 1, kLongestLength));
    SetIfGiven(size.height, element.number("tv:h", 1, kLongestLength));
    // The orientation follows from the lengths, and tv:orient is not consulted: 16838 by 11906 is
    // landscape, while a square page is not.
    size.landscape = size.width > size.height;
    return size;
}

void ReadMargins(Element margins, CPage& page) {
    const auto side = [&](std::string_view name, int32_t usual) {
        return margins.length(name).value_or(usual);
    };
    // The gutter is added before the sign is dropped: a left margin of 1440 with a gutter of 300
    // gives 1740, and -1440 with the same gutter gives 1140. A top margin of -1701 becomes 1701.
    page.m_Setup.setMargins(page.m_Size, std::abs(side("tv:left", 1440) + side("tv:gutter", 0)),
                            std::abs(side("tv:top", 1701)), std::abs(side("tv:right", 1440)),
                            std::abs(side("tv:bottom", 1440)));
    // The settings derived from the margins come first, so that tv:header and tv:footer, where
    // given, have the last word on the distance.
    page.m_HeaderSettings.setFromMargin(page.m_Setup.marginTop);
    page.m_FooterSettings.setFromMargin(page.m_Setup.marginBottom);
    SetIfGiven(page.m_HeaderSettings.m_nDistance, margins.length("tv:header"));
    SetIfGiven(page.m_FooterSettings.m_nDistance, margins.length("tv:footer"));
}

void ReadColumns(Element element, CPage& page) {
    constexpr int32_t kUsualSpace = 425;
    const int32_t count = element.number("tv:num", 1, CPageSetup::kMaxColumns).value_or(1);
    if (count == 1) return;
    // This sets up all columns with one common spacing, and a tv:col below then changes only its
    // own column. Surplus entries are ignored, and columns without an entry stay as set here.
    page.m_Setup.setColumns(page.m_Size, 1, count,
                            std::abs(element.length("tv:space").value_or(kUsualSpace)));
    if (element.number("tv:sep") == 1) {
        page.m_Setup.hasSeparator = true;
        page.m_Setup.separatorColor = 0;
    }
    if (element.number("tv:equalWidth").value_or(1) != 0) return;

    std::vector<PageColumn>& columns = page.m_Setup.rows.front().columns;
    auto column = columns.begin();
    for (Element given : element.children("tv:col")) {
        if (column == columns.end()) break;
        SetIfGiven(column->width, given.number("tv:w", 1, kLongestLength));
        (column++)->spacing = given.number("tv:space", 0, kLongestLength).value_or(0);
    }
}

// ---- Writing

void WriteIdentity(XmlElementNode& properties, const CPage& page, int32_t kind, int32_t id) {
    properties.addIntAttribute("tv:pageKind", kind)
        .addIntAttribute("tv:masterPgFlag", page.m_bUsesMaster)
        .addIntAttribute("tv:masterPgNum", page.m_nMasterPage)
        .addIntAttribute("tv:backImageIndex", page.m_nBackgroundIndex)
        .addIntAttribute("tv:pgNum", page.m_nPageNumber);
    if (id != 0) properties.addIntAttribute("tv:id", id);
    properties.addAttribute("tv:pageName", page.m_Name)
        .addIntAttribute("tv:pageTemplateUse", page.m_bTemplateUse);
    if (page.m_nFavorite != 0)
        properties.addIntAttribute("tv:tavloFavorite", static_cast<int8_t>(page.m_nFavorite));
}

void WriteTags(XmlElementNode& element, const std::vector<RefString>& tags) {
    if (tags.empty()) return;
    RefString joined = tags.front();
    for (const RefString& tag : tags | std::views::drop(1)) joined.appendChar(u',').append(tag);
    element.addChildElement("tv:tavloTag")
        .addIntAttribute("tv:num", std::ssize(tags))
        .addAttribute(Element::kValue, joined);
}

void writeColumns(XmlElementNode& element, const CPageSetup& setup) {
    // ReadColumns takes a missing tv:cols as a single column.
    if (setup.getColumnCount(0) < 2) return;
    const std::vector<PageColumn>& columns = setup.rows.front().columns;
    XmlElementNode& list = element.addChildElement("tv:cols");
    // Widths are listed one by one even if they are equal, so that ReadColumns restores each from
    // its own tv:col.
    list.addIntAttribute("tv:equalWidth", 0).addIntAttribute("tv:num", std::ssize(columns));
    // The flag cannot carry a colour and ReadColumns assumes 0, so any other colour shows up as a
    // difference when the page is read back.
    if (setup.hasSeparator && setup.separatorColor != CPageSetup::kNoColor) list.addIntAttribute("tv:sep", 1);
    list.addIntAttribute("tv:space", columns.front().spacing);
    for (const PageColumn& column : columns) {
        XmlElementNode& entry = list.addChildElement("tv:col").addIntAttribute("tv:w", column.width);
        // The last column has no neighbour to be spaced from, and the reader gives it 0.
        if (&column != &columns.back()) entry.addIntAttribute("tv:space", column.spacing);
    }
}

}  // namespace

void ReadPageProperties(Element element, CPage& page) {
    ReadIdentity(element["tv:pagePr"], page);
    ReadTags(element["tv:tavloTag"], page);
    for (Element video : element.children("tv:Video"))
        page.m_VideoList.push_back({video.number("tv:id").value_or(0), video.wideText()});
    page.m_Size = ReadSize(element["tv:pgSz"]);
    ReadMargins(element["tv:pgMar"], page);
    ReadColumns(element["tv:cols"], page);
    ReadExact(element, page);
}

void writePageProperties(XmlElementNode& element, const CPage& page, int32_t kind, int32_t id) {
    WriteIdentity(element.addChildElement("tv:pagePr"), page, kind, id);
    WriteTags(element, page.m_Tags);
    for (const VideoEntry& video : page.m_VideoList) {
        // Entries not marked as present are skipped, so they are also missing from the page that
        // is read back below.
        if (video.present) AddValue(element, "tv:Video", video.path).addIntAttribute("tv:id", video.frameId);
    }
    element.addChildElement("tv:pgSz")
        .addIntAttribute("tv:w", page.m_Size.width)
        .addIntAttribute("tv:h", page.m_Size.height)
        .addAttribute("tv:orient", page.m_Size.landscape ? "landscape" : "portrait")
        .addIntAttribute("tv:code", page.m_Size.paperCode);
    element.addChildElement("tv:pgMar")
        .addIntAttribute("tv:top", page.m_Setup.marginTop)
        .addIntAttribute("tv:right", page.m_Setup.marginRight)
        .addIntAttribute("tv:bottom", page.m_Setup.marginBottom)
        .addIntAttribute("tv:left", page.m_Setup.marginLeft);
    writeColumns(element, page.m_Setup);

    // Reading happens before tv:exact exists and thus shows what the ordinary elements alone give.
    // Elements added after this point would go unnoticed, and their values would be stored a
    // second time.
    CPage readBack;
    ReadPageProperties(element, readBack);
    AddExact(element, page, readBack);
}

}  // namespace kx::note
