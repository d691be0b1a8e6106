/*
 * Converts list definitions between the numbering table and tv:bullet elements. ReadList reads
 * everything except pictures, which buildNumbering adds afterwards through its callback. This lets
 * the writer call ReadList on a bullet it has just written and store only the differences. Order
 * matters in both directions, because lines refer to a list by its position.
 */
#include "engine/note/format/note_numbering.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_styles.h"
#include "engine/xwp/text/numbering.h"

namespace kx::note {

namespace {

constexpr int32_t kMostLevels = 9;

CNumberingLevel ReadLevel(Element item) {
    constexpr int32_t kUnnamedFormat = 17;
    return {.firstLineIndent = item["tv:pPr"].length("tv:firstLine").value_or(0),
            .leftIndent = item["tv:pPr"].length("tv:left").value_or(0),
            .bulletChar = item["tv:bulletCode"].wideText().at(0),
            .format = static_cast<NumberFormat>(
                item["tv:bulletType"].number(Element::kValue, 0, INT8_MAX).value_or(kUnnamedFormat)),
            .includePrevious = item["tv:inherit"].number().value_or(0) != 0,
            .prefix = item["tv:frontStr"].wideText(),
            .suffix = item["tv:backStr"].wideText()};
}

CNumberingDef ReadList(Element bullet) {
    CNumberingDef list;
    SetIfGiven(list.kind, bullet["tv:bulletOrgType"].number());
    list.fontName1 = bullet["tv:rFonts"].wideText("tv:ascii");
    list.fontName2 = bullet["tv:rFonts"].wideText("tv:eastAsia");
    for (Element item : bullet.children("tv:bulletItem")) list.levels.push_back(ReadLevel(item));
    // A missing count allows nine levels, and a count never adds any: 3 with five items keeps the
    // first three, while 9 with two items keeps two.
    const int32_t count =
        bullet["tv:bulletCount"].number(Element::kValue, 0, kMostLevels).value_or(kMostLevels);
    list.levels.resize(std::min<size_t>(list.levels.size(), count));
    ReadExact(bullet, list);
    return list;
}

void WriteLevel(XmlElementNode& item, const CNumberingLevel& level) {
    AddValue(item, "tv:bulletType", static_cast<int64_t>(level.format));
    // XML text cannot hold most control characters, so a code below the space, such as 0, gets no
    // tv:bulletCode.
    if (level.bulletChar >= ' ') AddValue(item, "tv:bulletCode", RefString(level.bulletChar));
    AddValue(item, "tv:inherit", level.includePrevious);
    if (!level.prefix.isEmpty()) AddValue(item, "tv:frontStr", level.prefix);
    if (!level.suffix.isEmpty()) AddValue(item, "tv:backStr", level.suffix);
    item.addChildElement("tv:pPr")
        .addIntAttribute("tv:firstLine", level.firstLineIndent)
        .addIntAttribute("tv:left", level.leftIndent);
}

}  // namespace

void buildNumbering(Element root, const StyleTables& styles,
                    const std::function<PooledImage(std::string_view)>& pictureOf, CNumberingTable& table) {
    for (Element bullet : root.children("tv:bullet")) {
        CNumberingDef list = ReadList(bullet);
        // Items and levels are matched by position. A bullet may have more items than the list has
        // levels, since ReadList cuts the levels to the count.
        for (size_t i = 0; Element item : bullet.children("tv:bulletItem")) {
            if (i >= list.levels.size()) break;
            list.levels[i++].bulletPicture = pictureOf(item["tv:bulletPicture"].text("r:id"));
        }
        list.labelAttr = styles.withDocumentFonts(list.labelAttr);
        // Even a bullet without levels is appended, since leaving one out would shift the numbers
        // by which lines refer to the lists after it.
        table.append(list);
    }
}

void writeNumberingPart(XmlElementNode& root, const CNumberingTable& table,
                        const std::function<std::string(CPictureData&)>& idOf) {
    for (int32_t i = 0; i < table.getCount(); ++i) {
        const CNumberingDef& list = *table.getAt(i);
        // These values start at 0, whereas lines count the lists from 1.
        XmlElementNode& bullet = AddValue(root, "tv:bullet", i);
        AddValue(bullet, "tv:bulletCount", std::ssize(list.levels));
        AddValue(bullet, "tv:bulletOrgType", list.kind);
        bullet.addChildElement("tv:rFonts")
            .addAttribute("tv:ascii", list.fontName1)
            .addAttribute("tv:eastAsia", list.fontName2);
        for (int32_t number = 0; const CNumberingLevel& level : list.levels) {
            XmlElementNode& item = AddValue(bullet, "tv:bulletItem", number++);
            WriteLevel(item, level);
            const std::string picture = level.bulletPicture ? idOf(*level.bulletPicture->m_pPicture) : "";
            // When idOf returns an empty id, the level is written as if it had no picture.
            if (!picture.empty()) item.addChildElement("tv:bulletPicture").addAttribute("r:id", picture);
        }
        AddExact(bullet, list, ReadList(bullet));
    }
}

}  // namespace kx::note
