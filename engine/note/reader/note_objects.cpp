/*
 * Turns one object element of a note into a frame of the model. ReadNoteObject prefers the app's
 * own record inside the object and otherwise builds the frame from its shape. In the first case
 * RecordReader collects the object's texts, then makes the frame with ReadFrameRecord, gives it
 * its id and links with ReadIdentity, and adds what its type needs: embedded data, members or
 * text. Groups make this recursive, and all their members draw on the same collected texts.
 */
#include "engine/note/reader/note_objects.h"

#include "engine/image/bitmap/image_attributes.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_drawings.h"
#include "engine/note/reader/note_reader.h"
#include "engine/note/reader/note_tables.h"
#include "engine/note/reader/vml_frames.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"

namespace kx::note {

namespace {

// Null for a picture that is not a chart.
PictureSource* FindChart(OpcPackage& package, const std::string& part, Element chart) {
    const std::string id(chart.text("r:id"));
    // A chart whose part is not in the package counts as none, so ReadPicture falls back on the
    // picture that the element itself names.
    if (id.empty() || !package.hasItem(package.findPart(part, {{kChartRelationship, id}}))) return nullptr;
    auto surroundings = std::make_shared<ChartSurroundings>();
    ReadFields(chart, *surroundings);
    return package.addChart(part, id, std::move(surroundings));
}

void ReadPicture(TvkDocumentReader& reader, const std::string& part, Element element, CPictureFrame& frame) {
    PictureSource* chart = FindChart(reader.package, part, element["tv:chart"]);
    frame.setPictureSource(chart ? chart
                                 : reader.frames.findPicture({part, std::string(element.text("r:id"))}));
    frame.m_bFixedAngle |= chart != nullptr;
    // ReadNoteObject takes this back for backgrounds that the app supplies.
    frame.m_bPictureMissing = !frame.getPictureSource();
    // The tiles exist just for pictures marked with 1; for others the optional stays empty.
    if (element.number("tv:tiled") == 1) ReadFields(element, frame.m_Tiles.emplace());
    ImageAttributes look;
    ReadFields(element, look);
    frame.setPictureAttr(look);
}

std::unique_ptr<CEmbeddedFrameData> ReadEmbedded(Element element) {
    // A missing kind becomes 0. The parameters keep their order in the file.
    auto object = std::make_unique<CEmbeddedFrameData>(
        CEmbeddedFrameData{element.number("tv:kind").value_or(0), std::string(element.content()),
                           std::string(element.text("tv:name"))});
    for (Element parameter : element.children("tv:parameter"))
        object->parameters.emplace_back(parameter.text("tv:name"), parameter.text());
    return object;
}

NoteDataRecord ReadObjectData(Element data) {
    const auto number = [&](std::string_view name) { return data.number(name).value_or(0); };
    return {data.wideText("tv:name"),
            data.wideText("tv:valueData"),
            number("tv:val"),
            {number("tv:left"), number("tv:top"), number("tv:right"), number("tv:bottom")}};
}

// Makes the frames of one object from its records.
class RecordReader {
public:
    // The texts are collected before any frame is read, because they lie apart from the records
    // and are matched by id.
    RecordReader(TvkDocumentReader& reader, Element object) : m_reader(reader) { findTexts(object); }

    std::unique_ptr<CFrame> read(Element record, Element identity, const StoryContext& context) {
        const auto given = static_cast<FrameType>(record.number("tv:frameType", 0, UINT8_MAX).value_or(0));
        const bool isKnown =
            given == FrameType::group || given == FrameType::embedded || IsDrawingFrame(given);
        // A type that is neither a group, nor embedded, nor a drawing frame is read as a text box,
        // so the frame and its text are kept.
        const FrameType type = isKnown ? given : FrameType::textBox;
        std::unique_ptr<CFrame> frame = ReadFrameRecord(m_reader, context, record, type);
        // For the outermost frame the identity is on the object, and for a member of a group on
        // its own record.
        ReadIdentity(m_reader, identity, *frame);
        if (type == FrameType::embedded) frame->setEmbedded(ReadEmbedded(record[kEmbeddedObject]));
        if (type == FrameType::group) readMembers(record, context.inner(), *frame->getChildren());
        if (type == FrameType::textBox) {
            // Extracting removes the text from the map, so it goes to one frame at most. A second
            // text box with the same id, or one without a text, is read from an empty element.
            const auto text = m_texts.extract(identity.text("tv:id"));
            frame->setLineList(Story::readText(m_reader, context.inner(), text ? text.mapped() : Element()));
        }
        return frame;
    }

private:
    void findTexts(Element parent) {
        for (Element child : parent.children()) {
            if (child.name() == "tv:txbxContent") {
                // The first text with an id wins, since emplace leaves an existing entry alone.
                // The search does not go into the text itself, so objects nested in it are not
                // mixed with this one's.
                m_texts.emplace(child.text("tv:id"), child);
            } else if (child.name() != "tv:tbl") {
                // Tables are left out because ReadTable reads them as a whole, with whatever is in
                // their cells.
                findTexts(child);
            }
        }
    }

    void readMembers(Element record, const StoryContext& context, CFrameList& members) {
        for (Element member : record.children()) {
            // Members are appended in the order of the file, and a member that is a group comes
            // back here through read(). Children with other names are ignored.
            if (member.name() == kFrameRecord) members.append(read(member, member, context));
            if (member.name() == "tv:tbl") members.append(ReadTable(m_reader, context, member));
        }
    }

    TvkDocumentReader& m_reader;
    std::map<std::string_view, Element> m_texts;  // by the id of their frame
};

}  // namespace

std::unique_ptr<CFrame> ReadNoteObject(TvkDocumentReader& reader, const StoryContext& context,
                                       Element object) {
    std::unique_ptr<CFrame> frame;
    if (const Element record = object[kFrameRecord]) {
        // read() sets the identity itself, so ReadIdentity is called here just for the other
        // branch. If no shape can be built either, the result is null.
        frame = RecordReader(reader, object).read(record, object, context);
    } else if ((frame = buildShapeFrame(reader, context, object))) {
        ReadIdentity(reader, object, *frame);
    }

    // Backgrounds with an index are stored by the app, which is asked for the picture when it is first shown.
    CPictureFrame* picture = AsPictureFrame(frame.get());
    const bool isBackground =
        object.number("tv:insertimagetype") == static_cast<int>(ObjectRole::pageBackground);
    // This has to follow ReadIdentity, which sets the path from tv:imageName. A background whose
    // picture was found in the package is left as it is.
    if (picture && isBackground && context.page && context.page->m_nBackgroundIndex >= 0 &&
        !picture->getPictureSource()) {
        picture->m_bPictureMissing = false;
        picture->m_strPicturePath = RefString();
    }
    return frame;
}

std::unique_ptr<CFrame> ReadFrameRecord(TvkDocumentReader& reader, const StoryContext& context,
                                        Element record, FrameType type) {
    // The frame starts with an empty rectangle; its properties come from the record further down.
    std::unique_ptr<CFrame> frame = createBareFrame(reader.document, type, {0, 0, 0, 0});
    if (const Element element = record["tv:picture"]) {
        // A picture frame is made from the bare one and takes its place. This comes before the
        // fields and drawings are read, so that they go into the frame that is returned.
        auto picture = std::make_unique<CPictureFrame>(*frame);
        ReadPicture(reader, context.part, element, *picture);
        frame = std::move(picture);
    }
    ReadFields(record, static_cast<FrameProperties&>(*frame));
    // Without tv:rank the frame keeps the key it was created with.
    SetIfGiven(frame->m_nZOrderKey, record.number("tv:rank", 0));
    ReadDrawings(record, *frame);
    return frame;
}

void ReadIdentity(TvkDocumentReader& reader, Element element, CFrame& frame) {
    // The id has to be restored first, because the hyperlink below stores the frame's id as its
    // anchor.
    reader.restoreId(frame, element.number("tv:id"));
    frame.m_nNoteObjType = element.number("tv:type").value_or(0);
    frame.m_nConnectId = element.number("tv:connectID").value_or(0);
    // Here 0 would be a possible id, so -1 stands for no video.
    frame.m_nVideoId = element.number("tv:videoID").value_or(-1);
    if (CPictureFrame* picture = AsPictureFrame(&frame))
        picture->m_strPicturePath = element.wideText("tv:imageName");
    ReadNamedValues(element, frame);

    CField* field = reader.document.m_FieldList->findById(element.number("tv:hyperlink").value_or(0));
    // The cast gives null both for an id without a field and for a field of another kind; the
    // frame then gets no link.
    if (auto* link = dynamic_cast<CHyperlink*>(field)) {
        link->m_nAnchorId = frame.getId();
        frame.m_bHasHyperlink = true;
    }
}

void ReadNamedValues(Element element, CFrame& frame) {
    // Appends in the order of the file without clearing, so a second call for the same frame adds
    // to its data.
    for (Element data : element.children("tv:TavloData")) frame.m_aNoteData.push_back(ReadObjectData(data));
}

}  // namespace kx::note
