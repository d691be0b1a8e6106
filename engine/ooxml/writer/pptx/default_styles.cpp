#include "engine/ooxml/writer/pptx/default_styles.h"

#include <algorithm>
#include <array>
#include <functional>

#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_writer.h"

namespace kx::pptx {

namespace {

constexpr int kLevels = 9, kMasterLevels = 5;
constexpr int kLevelMargin = 457200;

const std::string kThemeLook =
    R"(<a:solidFill><a:schemeClr val="tx1"/></a:solidFill><a:latin typeface="+mn-lt"/>)"
    R"(<a:ea typeface="+mn-ea"/><a:cs typeface="+mn-cs"/>)";
const std::string kMutedLook =
    R"(<a:solidFill><a:schemeClr val="tx1"><a:tint val="75000"/></a:schemeClr></a:solidFill>)";
const std::string kNoBullet = "<a:buNone/>", kBold = R"( b="1")", kLanguage = R"( lang="ko-KR" smtClean="0")";
const std::string kLeft = R"( algn="l")", kCentre = R"( algn="ctr")", kRight = R"( algn="r")";

std::string Number(const char* name, int value) {
    return ' ' + std::string(name) + "=\"" + std::to_string(value) + '"';
}

std::string Look(const std::string& attributes, const std::string& content = {}) {
    return "<a:defRPr" + attributes + '>' + content + "</a:defRPr>";
}

// Levels count from 0.
std::string Level(int level, const std::string& attributes, const std::string& content) {
    const std::string name = "a:lvl" + std::to_string(level + 1) + "pPr";
    return '<' + name + attributes + '>' + content + "</" + name + '>';
}

std::string AllLevels(const std::function<std::string(int)>& write) {
    std::string levels;
    for (int level = 0; level < kLevels; ++level) levels += write(level);
    return levels;
}

// The last one is for all further levels.
using Sizes = std::array<int, 4>;

std::string SizeAt(const Sizes& sizes, int level) {
    return Number("sz", sizes[std::min(static_cast<size_t>(level), sizes.size() - 1)]);
}

std::string Margins(int left, int indent = 0) { return Number("marL", left) + Number("indent", indent); }

std::string UnbulletedLevels(const Sizes& sizes, const std::string& weight = {},
                             const std::string& look = {}) {
    return AllLevels([&](int level) {
        return Level(level, Margins(level * kLevelMargin),
                     kNoBullet + Look(SizeAt(sizes, level) + weight, look));
    });
}

// The margins are inherited from the master, since they must match its hanging bullets.
std::string SizedLevels(const Sizes& sizes) {
    return AllLevels(
        [&](int level) { return Level(level, Number("defTabSz", 0), Look(SizeAt(sizes, level))); });
}

std::string LevelsOf(ListStyle style) {
    const auto footnote = [](const std::string& align) {
        return Level(0, align, Look(Number("sz", 1200), kMutedLook));
    };
    switch (style) {
        using enum ListStyle;
        case subtitle:
            return AllLevels([](int level) {
                return Level(level, kCentre + Margins(level * kLevelMargin),
                             kNoBullet + Look("", kMutedLook));
            });
        case sectionTitle:
            return Level(0, kLeft, kNoBullet + Look(Number("sz", 4000) + kBold + R"( cap="all")"));
        case sectionText:
            return UnbulletedLevels({2000, 1800, 1600, 1400}, "", kMutedLook);
        case halfContent:
            return SizedLevels({2800, 2400, 2000, 1800});
        case comparisonTitle:
            return Level(0, Number("marL", 0) + Number("defTabSz", 0), Look(""));
        case comparisonHeading:
            return UnbulletedLevels({2400, 2000, 1800, 1600}, kBold);
        case quarterContent:
            return SizedLevels({2400, 2000, 1800, 1600});
        case captionTitle:
            return Level(0, kLeft, Look(Number("sz", 2000) + kBold));
        case captionedContent:
            return SizedLevels({3200, 2800, 2400, 2000});
        case captionedPicture:
            return UnbulletedLevels({3200, 2800, 2400, 2000});
        case caption:
            return UnbulletedLevels({1400, 1200, 1000, 900});
        case date:
            return footnote(kLeft);
        case footer:
            return footnote(kCentre);
        case slideNumber:
            return footnote(kRight);
        default:
            return {};
    }
}

std::string MasterLevel(int level, const std::string& attributes, const std::string& content) {
    return Level(level, (level > 0 ? Number("lvl", level) : "") + attributes + Number("defTabSz", 914400),
                 content);
}

std::string FontText(const char* element, std::u16string_view face) {
    return ElementText(
        [&](XmlElementNode& parent) { parent.addChildElement(element).addAttribute("typeface", face); });
}

std::string FirstLook(int size, std::u16string_view face) {
    return Look(kLanguage + Number("sz", size) + Number("baseline", 0),
                R"(<a:solidFill><a:srgbClr val="000000"/></a:solidFill>)" + FontText("a:latin", face) +
                    FontText("a:ea", face));
}

std::string BodyLevels(std::u16string_view face) {
    const auto bullet = [](const std::string& sign) { return "<a:buChar char=\"" + sign + "\"/>"; };
    const auto look = [](int size) { return Look(kLanguage + Number("sz", size)); };
    return MasterLevel(0, kLeft + Margins(342900, -342900),
                       R"(<a:spcBef><a:spcPct val="20000"/></a:spcBef>)" + FontText("a:buFont", face) +
                           bullet("●") + FirstLook(3200, face)) +
           MasterLevel(1, Margins(742950, -285750), bullet("-") + look(2800)) +
           MasterLevel(2, Margins(1143000, -228600), bullet("●") + look(2400)) +
           MasterLevel(3, Margins(1600200, -228600), bullet("-") + look(2000)) +
           MasterLevel(4, Margins(2057400, -228600), bullet("»") + Look(kLanguage));
}

}  // namespace

std::string ListStyleText(ListStyle style) {
    return style == ListStyle::absent ? "" : "<a:lstStyle>" + LevelsOf(style) + "</a:lstStyle>";
}

std::string ColourMapText() {
    return R"(<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" )"
           R"(accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" )"
           R"(folHlink="folHlink"/>)";
}

std::string OtherTextLevels(std::u16string_view face) {
    std::string levels = MasterLevel(0, kLeft + Margins(0), kNoBullet + FirstLook(1800, face));
    for (int level = 1; level < kMasterLevels; ++level)
        levels += MasterLevel(level, Margins(level * kLevelMargin), Look(kLanguage));
    return levels;
}

std::string MasterTextStylesText(std::u16string_view face) {
    return "<p:txStyles><p:titleStyle>" +
           MasterLevel(0, kCentre + Margins(0), kNoBullet + FirstLook(4400, face)) +
           "</p:titleStyle><p:bodyStyle>" + BodyLevels(face) + "</p:bodyStyle><p:otherStyle>" +
           OtherTextLevels(face) + "</p:otherStyle></p:txStyles>";
}

std::string NotesStyleText() {
    const std::string levels = AllLevels([](int level) {
        return Level(level,
                     Number("marL", level * kLevelMargin) + kLeft +
                         R"( defTabSz="914400" rtl="0" eaLnBrk="1" latinLnBrk="1" hangingPunct="1")",
                     Look(Number("sz", 1200) + Number("kern", 1200), kThemeLook));
    });
    return "<p:notesStyle>" + levels + "</p:notesStyle>";
}

}  // namespace kx::pptx
