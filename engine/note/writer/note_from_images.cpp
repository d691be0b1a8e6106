// Each page has its picture as its background, and an empty paragraph to write in.
#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/lengths.h"
#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/note/format/note_settings.h"
#include "engine/note/format/note_styles.h"
#include "engine/note/page_image_package.h"
#include "engine/note/writer/note_package.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

namespace {

using namespace note;

// Twips, no larger than a page of word processors may be.
VxPoint PageSizeFor(const NotePageImage& image) {
    constexpr double kTwipsPerInch = 1440, kLargest = 22 * kTwipsPerInch;
    const double width = image.width * kTwipsPerInch / image.dpi,
                 height = image.height * kTwipsPerInch / image.dpi;
    const double scale = std::min(1.0, kLargest / std::max({width, height, 1.0}));
    return {std::max(ToInt(width * scale), 1), std::max(ToInt(height * scale), 1)};
}

void AddPage(XmlElementNode& body, int32_t kind, int32_t number, VxPoint size) {
    constexpr int32_t kOtherPaper = 11;
    XmlElementNode& page = body.addChildElement("tv:page");
    page.addChildElement("tv:pagePr")
        .addIntAttribute("tv:pageKind", kind)
        .addIntAttribute("tv:pgNum", number);
    page.addChildElement("tv:pgSz")
        .addIntAttribute("tv:w", size.x)
        .addIntAttribute("tv:h", size.y)
        .addAttribute("tv:orient", "portrait")
        .addIntAttribute("tv:code", kOtherPaper);
    page.addChildElement("tv:pgMar")
        .addAttribute("tv:top", "1134")
        .addAttribute("tv:right", "1701")
        .addAttribute("tv:bottom", "850")
        .addAttribute("tv:left", "1701");
}

void AddPageBreak(XmlElementNode& body) {
    XmlElementNode& line = body.addChildElement("tv:l").addAttribute("tv:pStyle", "Para0");
    line.addChildElement("tv:r")
        .addIntAttribute("tv:rStyle", -1)
        .addChildElement("tv:br")
        .addAttribute("tv:type", "page");
}

std::string PictureStyle(const NotePageImage& image) {
    const VxPoint page = PageSizeFor(image);
    return "position:absolute;margin-left:0pt;margin-top:0pt;width:" +
           std::to_string(page.x / kTwipsPerPoint + 1) +
           "pt;height:" + std::to_string(page.y / kTwipsPerPoint + 1) +
           "pt;mso-position-horizontal-relative:page;mso-position-vertical-relative:page";
}

void AddPicture(NotePackage& package, XmlElementNode& body, const NotePageImage& image) {
    CFile file(image.picture, FileMode::read);
    const std::string part = package.addMedia(image.picture, file, kFormatJpeg);
    body.addChildElement("tv:TavloObj")
        .addIntAttribute("tv:type", 0)
        .addIntAttribute("tv:val", 0)
        .addIntAttribute("tv:insertimagetype", static_cast<int>(ObjectRole::pageBackground))
        .addChildElement("tv:pict")
        .addChildElement("v:shape")
        .addAttribute("type", "#_x0000_t75")
        .addAttribute("style", PictureStyle(image))
        .addChildElement("v:imagedata")
        .addAttribute("r:id", package.relate(kMainPart.name, kPictureRelationship, part));
}

void writePageImagePackage(const std::string& path, std::span<const NotePageImage> pages) {
    const DocumentGlobals& request = Globals().document;
    const auto count = static_cast<int32_t>(pages.size());
    NotePackage package(path, {});
    package.addXmlPart(kFontPart, [](XmlWriter& xml) { writeFontPart(xml.root(), CFontTable()); });
    package.addXmlPart(kMasterPart, [&](XmlWriter& xml) {
        XmlElementNode& body = xml.root().addChildElement("tv:body");
        AddPage(body, kBackdropMaster, 1, PageSizeFor(pages.front()));
        AddPage(body, kTextMaster, 2, PageSizeFor(pages.front()));
        AddPageBreak(body);
    });
    package.addXmlPart(kMainPart, [&](XmlWriter& xml) {
        XmlElementNode& body = xml.root().addChildElement("tv:body");
        for (int32_t number = 0; const NotePageImage& image : pages) {
            AddPage(body, 0, number++, PageSizeFor(image));
            if (!image.picture.empty()) AddPicture(package, body, image);
            AddPageBreak(body);
        }
    });
    package.addXmlPart(kSettingsPart, [&](XmlWriter& xml) {
        writeSettingsPart(xml, {.templateNumber = request.openValue, .pageCount = count}, nullptr);
    });
    package.addXmlPart(kStylesPart, [](XmlWriter&) {});

    for (int32_t number = 1; number <= std::min(count, NotePackage::kThumbnailPages); ++number) {
        const std::string& thumbnail = pages[number - 1].thumbnail;
        if (CFile file; !thumbnail.empty() && file.open(thumbnail, FileMode::read))
            package.addItem(ImagePartName({kThumbnail, number}, thumbnail), file);
    }
    package.addCover({request.coverImagePath, request.coverImageIndex});
    package.commit(count);
}

}  // namespace

bool TvkPageImagePackageSave(const std::string& path, std::span<const NotePageImage> pages, Dispatcher) {
    constexpr std::string_view kExtension = ".tvk";
    if (Utf8ToRefString(path).right(kExtension.size()).compareNoCase(kExtension.data()) != 0) return false;
    try {
        writePageImagePackage(path, pages);
    } catch (const EngineError&) {
        NoteCaughtError("note of pictures");
        return false;
    }
    return true;
}

}  // namespace kx
