/*
 * Writes a frame that is not a table as an object with two descriptions: a VML drawing, if the VML
 * writer can make one, and a record with the exact properties, which is always written.
 * ObjectWriter serves as the host of the VML writer, which calls back for images, layers and
 * texts. The record then descends into the members of a group and adds each text that the drawing
 * has not taken. Tables go to writeTable at every level. Ids, fields and ranks pass through the
 * shared context, and pictures become relationships of the part named by the place.
 */
#include "engine/note/writer/object_writer.h"

#include <unordered_set>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_drawings.h"
#include "engine/note/writer/line_writer.h"
#include "engine/note/writer/table_writer.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/writer/vml/vml_writer.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/text/field_list.h"

namespace kx::note {

namespace {

// Page backgrounds with an index are stored by the app, and not in the note.
bool IsKeptByApp(const CFrame& frame) {
    const CPage* page = frame.m_pPage;
    // An index of 0 counts as well. If the app's file no longer exists, the picture is stored in
    // the note like any other.
    return page && page->m_pBackground.get() == &frame && page->m_nBackgroundIndex >= 0 &&
           FileExists(GetBackgroundImagePath(page->m_nBackgroundIndex));
}

// Written next to its picture. A chart that cannot be read is saved only as the picture.
void WriteChart(TvkWriteContext& context, const WritePlace& place, XmlElementNode& picture,
                const PackageChart& chart) {
    try {
        // The copy comes before the element is created, so a chart that cannot be read leaves no
        // empty element behind.
        const std::string part = context.package.copyChart(chart);
        XmlElementNode& element = picture.addChildElement("tv:chart");
        element.addAttribute("r:id", context.package.relate(place.part, kChartRelationship, part));
        WriteFields(element, chart.surroundings);
    } catch (const DamagedData&) {
        context.package.noteDamage("chart");
    }
}

void WritePicture(TvkWriteContext& context, const WritePlace& place, XmlElementNode& element,
                  CPictureFrame& frame) {
    // Without a part the element only lacks its id; tiles, attributes and a chart are still
    // written.
    const std::string part = IsKeptByApp(frame) ? "" : context.pictures.store(frame);
    if (!part.empty())
        element.addAttribute("r:id", context.package.relate(place.part, kPictureRelationship, part));
    if (frame.m_Tiles) {
        element.addIntAttribute("tv:tiled", 1);
        WriteFields(element, *frame.m_Tiles);
    }
    WriteFields(element, frame.getShownAttr());
    // The cast gives null for a frame without a source and for sources that are no charts.
    if (const auto* chart = dynamic_cast<const OpcChartSource*>(frame.getPictureSource()))
        WriteChart(context, place, element, chart->chart());
}

// The original element of a web page.
void WriteEmbedded(XmlElementNode& element, const CEmbeddedFrameData& object) {
    element.addAttribute("tv:name", object.name).addIntAttribute("tv:kind", object.kind);
    for (const auto& [name, value] : object.parameters)
        AddValue(element, "tv:parameter", value).addAttribute("tv:name", name);
    element.addText(object.source);
}

void WriteObjectData(XmlElementNode& element, const NoteDataRecord& data) {
    element.addAttribute("tv:name", data.name);
    // An empty value is left out, while the number and the rectangle are written even if they are
    // 0.
    if (!data.value.isEmpty()) element.addAttribute("tv:valueData", data.value);
    element.addIntAttribute("tv:val", data.number)
        .addIntAttribute("tv:left", data.rect.left)
        .addIntAttribute("tv:top", data.rect.top)
        .addIntAttribute("tv:right", data.rect.right)
        .addIntAttribute("tv:bottom", data.rect.bottom);
}

// Writes one object with all its members. Texts are written in the VML, or in the record if the VML cannot
// contain them.
class ObjectWriter : private vml::WriterHost {
public:
    ObjectWriter(TvkWriteContext& context, const WritePlace& place) : m_context(context), m_place(place) {}

    void write(XmlElementNode& object, CFrame& frame) {
        // The drawing is built apart from the object and is dropped if the writer cannot express
        // the frame; the record then stands alone.
        auto drawing = std::make_unique<XmlElementNode>("tv:pict");
        if (vml::VmlWriter(*this, vml::Dialect::note).writeShape(*drawing, frame))
            object.appendChild(std::move(drawing));
        writeRecord(object.addChildElement(kFrameRecord), frame, m_place);
    }

private:
    std::string addImageRelationship(CFrame& frame, const ExportedPicture& picture) override {
        if (IsKeptByApp(frame)) return {};
        // A picture frame goes through the frame overload, which can still take over the original
        // file. For other frames the exported picture is stored by its content.
        CPictureFrame* shown = AsPictureFrame(&frame);
        const std::string part =
            shown ? m_context.pictures.store(*shown, &picture) : m_context.pictures.store(picture, "pattern");
        return m_context.package.relate(m_place.part, kPictureRelationship, part);
    }

    std::string addImageRelationship(CPictureFrame& frame) override {
        if (IsKeptByApp(frame)) return {};
        const std::string part = m_context.pictures.takeOver(frame);
        // If the original cannot be taken over, the base class deals with the picture.
        return part.empty() ? vml::WriterHost::addImageRelationship(frame)
                            : m_context.package.relate(m_place.part, kPictureRelationship, part);
    }

    // A page may have thousands of pen strokes.
    int32_t getLayer(const CFrame& frame) const override {
        const std::optional<int32_t> rank = m_context.rankOf(frame);
        return rank ? *rank : vml::WriterHost::getLayer(frame);
    }

    void writeFrameText(CFrame& frame, XmlElementNode& parent) override {
        // The VML writer and writeRecord may both ask for the same text. The first to ask gets it,
        // so the drawing must be written before the record.
        if (!m_hasText.insert(&frame).second) return;
        WritePlace place = m_place.inner();
        // The text lies one level deeper than its frame, and each group around the frame adds
        // another. From a place of depth 2, a frame inside two groups has its text at depth 5. Too
        // many levels throw, which ends the save.
        for (const CFrame* member = &frame;
             member->getOwnerList() && (member = member->getOwnerList()->getGroup());)
            place = place.inner();
        WriteText(m_context, place,
                  parent.addChildElement("tv:txbxContent").addIntAttribute("tv:id", getLastingId(frame)),
                  frame);
    }

    void writeRecord(XmlElementNode& record, CFrame& frame, const WritePlace& place) {
        record.addIntAttribute("tv:frameType", static_cast<int>(frame.m_nType));
        WriteFrameRecord(m_context, place, record, frame);
        if (frame.getLineList()) writeFrameText(frame, record);
        if (frame.getEmbedded()) WriteEmbedded(record.addChildElement(kEmbeddedObject), *frame.getEmbedded());
        if (!frame.getChildren()) return;
        for (CFrame& member : *frame.getChildren()) {
            // A table writes its own element into the record of its group instead of a frame
            // record.
            if (member.getTable()) {
                writeTable(m_context, place.inner(), record, member);
            } else {
                XmlElementNode& element = record.addChildElement(kFrameRecord);
                // The outermost frame has its identity on the object element, so only members need
                // one on their records.
                WriteIdentity(m_context, element, member);
                writeRecord(element, member, place.inner());
            }
        }
    }

    TvkWriteContext& m_context;
    // Only a reference, so the place must outlive the writer. This holds for the temporary writer
    // in writeNoteObject.
    const WritePlace& m_place;
    std::unordered_set<const CFrame*> m_hasText;
};

}  // namespace

void writeNoteObject(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent, CFrame& frame,
                     ObjectRole role) {
    if (frame.getTable()) return writeTable(context, place, parent, frame);
    XmlElementNode& object = parent.addChildElement("tv:TavloObj");
    WriteIdentity(context, object, frame);
    // The attribute is absent for an ordinary object.
    if (role != ObjectRole::ordinary) object.addIntAttribute("tv:insertimagetype", static_cast<int>(role));
    ObjectWriter(context, place).write(object, frame);
}

// Folders would tell whoever gets the note about the user's device. What a missing picture has is an address
// of its document.
static std::u16string_view NameOfSource(const CPictureFrame& picture) {
    const std::u16string_view path = picture.m_strPicturePath.view();
    // The path "/a/b/cat.png" becomes "cat.png". Without a separator the search gives npos, and
    // adding 1 makes it 0, so the whole name is kept.
    return picture.m_bPictureMissing ? path : path.substr(path.find_last_of(u"/\\") + 1);
}

void WriteIdentity(TvkWriteContext& context, XmlElementNode& element, CFrame& frame) {
    // The id is passed through useId so that the highest id in the settings covers it. The last
    // value is the number of data records, which WriteNamedValues adds below.
    element.addIntAttribute("tv:id", context.useId(getLastingId(frame)))
        .addIntAttribute("tv:type", frame.m_nNoteObjType)
        .addIntAttribute("tv:val", std::ssize(frame.m_aNoteData));
    // The list is searched only if the frame is marked as having a link, and nothing is written if
    // it has no matching field.
    const CField* link =
        frame.m_bHasHyperlink ? context.document.m_FieldList->findFrameHyperlink(frame.getId()) : nullptr;
    if (link) element.addIntAttribute("tv:hyperlink", context.useField(link->m_nId));
    const CPictureFrame* picture = AsPictureFrame(&frame);
    if (const auto name = picture ? NameOfSource(*picture) : u""; !name.empty() && !IsKeptByApp(frame))
        element.addAttribute("tv:imageName", RefString(name));
    if (frame.m_nConnectId != 0) element.addIntAttribute("tv:connectID", frame.m_nConnectId);
    // Here 0 is a valid id and negative numbers mean none, unlike the connection id above, where 0
    // means none.
    if (frame.m_nVideoId >= 0) element.addIntAttribute("tv:videoID", context.useId(frame.m_nVideoId));
    WriteNamedValues(element, frame);
}

void WriteNamedValues(XmlElementNode& element, const CFrame& frame) {
    for (const NoteDataRecord& data : frame.m_aNoteData)
        WriteObjectData(element.addChildElement("tv:TavloData"), data);
}

void WriteFrameRecord(TvkWriteContext& context, const WritePlace& place, XmlElementNode& record,
                      CFrame& frame) {
    // Rank 0 is the bottom frame and is written; a frame without a rank has no attribute.
    if (const std::optional<int32_t> rank = context.rankOf(frame)) record.addIntAttribute("tv:rank", *rank);
    // This is a copy, so the change below does not touch the frame in the document.
    FrameProperties properties = frame;
    // A frame that belongs to a cell is recorded with the default rectangle instead of its current
    // one.
    if (frame.m_pCell) properties.m_rcFrame = FrameProperties().m_rcFrame;
    WriteFields(record, properties);
    WriteDrawings(record, frame);
    if (CPictureFrame* picture = AsPictureFrame(&frame))
        WritePicture(context, place, record.addChildElement("tv:picture"), *picture);
}

}  // namespace kx::note
