// Writes unchanged drawings with their original markup (office/word/file_marks.h), and copies the related
// parts.
#include <algorithm>
#include <ranges>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/xml/xml_source.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/office/word/file_marks.h"
#include "engine/ooxml/frames/placement_words.h"
#include "engine/ooxml/package/link_target.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/diagram_drawing.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"

namespace kx::docx_writer {
namespace {

constexpr const char* kCopiedParts = "word/drawings/part";
constexpr std::string_view kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";

bool HasShapeType(std::string_view markup, std::string_view id) {
    return std::ranges::count(ValuesOf("id", markup), id) > 0;
}

// Of the shapes in a drawing that name a type.
std::vector<std::string_view> ShapeTypesOf(std::string_view markup) {
    // A reference such as "#_x0000_t75" names the type with the id "_x0000_t75". Values without
    // "#" are not references and are dropped, and the sign is cut off so that the rest compares
    // with ids.
    std::vector<std::string_view> types = ValuesOf("type", markup);
    std::erase_if(types, [](std::string_view type) { return !type.starts_with('#'); });
    for (std::string_view& type : types) type.remove_prefix(1);
    return types;
}

// A shape whose type is defined in another drawing could lose its outline.
bool HasItsShapeTypes(std::string_view markup) {
    return std::ranges::all_of(ShapeTypesOf(markup),
                               [&](std::string_view id) { return HasShapeType(markup, id); });
}

// The element that defines it, in whichever drawing of the part. Empty for none.
std::string_view FindShapeType(const SourceFilePart& file, std::string_view id) {
    constexpr std::string_view kType = "<v:shapetype";
    const std::string_view text = file.root().text;
    // Each match is read as an element from where it starts, and the search goes on behind the tag
    // name, so it moves forward even when the id differs.
    for (size_t at = 0; (at = text.find(kType, at)) != text.npos; at += kType.size()) {
        const XmlSource type = XmlSource::RootOf(text.substr(at));
        if (type.attribute("id") == id) return type.text;
    }
    return {};
}

// Programs define each type only once in a part, with the first drawing that has such a shape.
std::string WithItsShapeTypes(const SourceFilePart* file, const word::FileDrawing& drawing) {
    std::string markup = drawing.markup, types;
    // Ids of types hold within one part, so definitions are taken only from the part that the
    // drawing came from.
    if (!file || file->name() != drawing.part) return markup;
    // A type that several shapes use is added once. One that is not found adds nothing, and the
    // callers notice that with HasItsShapeTypes.
    for (const std::string_view id : ShapeTypesOf(markup))
        if (!HasShapeType(markup, id) && !HasShapeType(types, id)) types += FindShapeType(*file, id);
    if (types.empty()) return markup;
    const auto withTypes = [&](XmlSource picture) {
        return picture.withContent(types + std::string(picture.content()));
    };
    // The picture can be the root itself or lie deeper in the markup. The definitions go in front
    // of its content, before the shapes that refer to them.
    for (const char* picture : {"pict", "object"}) {
        const XmlSource root{markup};
        markup = root.name() == picture ? withTypes(root) : root.withDescendants(picture, withTypes);
    }
    return markup;
}

bool IsBullet(const DocxWriter& save, XmlSource item) {
    const auto list = save.file.text().numbering().resolveNumbering(
        static_cast<int32_t>(item.child("numId").number("w:val")));
    const docx::DocxNumLevel* level =
        list ? list->level(static_cast<int32_t>(item.child("ilvl").number("w:val"))) : nullptr;
    // An item whose list or level is not found counts as a bullet, as there is no number that
    // could depend on other paragraphs.
    return !level || level->numFmt == NumberFormat::bullet;
}

// Some elements in its text have ids, or numbers, that depend on the rest of the document.
bool StandsAlone(const DocxWriter& save, const word::FileDrawing& drawing) {
    const auto has = [&](std::string_view name) { return drawing.markup.find(name) != std::string::npos; };
    // These are beginnings and parts of names: the first also finds "w:commentRangeStart", the
    // second "w:footnoteReference w:id" and "w:endnoteReference w:id".
    if (has("<w:comment") || has("Reference w:id")) return false;
    if (!has("<w:numPr") && !has("<w:bookmarkStart")) return true;
    const auto isBullet = [&](XmlSource item) { return IsBullet(save, item); };
    // Bookmarks and lists can stay only in the file they came from, and not in a copy, which would
    // repeat the bookmarks. Lists must be bullets as well; with bookmarks alone there are no items
    // to check, and this part is true.
    return save.file && !drawing.isCopy &&
           std::ranges::all_of(XmlSource{drawing.markup}.descendants("numPr"), isBullet);
}

// The data of a diagram refers to the relationship to its drawing, which belongs to the part with the text.
std::string CopyDiagramData(PartWriter& part, OpcPackage& source, const std::string& textPart,
                            const std::string& data) {
    constexpr std::string_view kAttribute = "relId=\"";
    std::string text = ReadXmlPart(source, data);
    if (size_t at = text.find(kAttribute); at != text.npos) {
        at += kAttribute.size();
        const size_t size = text.find('"', at) - at;
        // The id is looked up for the part with the text, not for the data. If ScaleDiagrams has
        // already related this drawing, the known id of the scaled one comes back here.
        text.replace(at, size, part.relateAsIn(source, textPart, text.substr(at, size)));
    }
    OpcWriter& package = part.save.pkg;
    const std::string copy = "word/diagrams/data" + std::to_string(++part.save.diagramCount) + ".xml";
    package.openPart(copy, source.contentTypes().getContentType(data)).write(text.data(), text.size());
    // The old ids are passed along because the copied text still names them. A target that the
    // source does not have is left out.
    for (const OpcRelationship& link : source.relationshipsOf(data).all()) {
        if (link.isExternal)
            package.relateExternal(copy, link.type, link.target, link.id);
        else if (source.hasItem(link.target))
            package.relate(copy, link.type, package.copyPart(source, link.target, kCopiedParts), link.id);
    }
    return copy;
}

}  // namespace

// Gives the attributes with the prefix "r:" ids that are valid in this part, and copies what they
// lead to through relateAsIn. One id that cannot be related makes the whole result empty, rather
// than leaving a link that leads nowhere.
std::optional<std::string> WithOwnLinks(PartWriter& part, std::string text, const std::string& sourcePart) {
    constexpr std::string_view kRelationship = "r:", kBlanks = " \t\r\n", kQuotes = "\"'";
    for (size_t at = 0; (at = text.find(kRelationship, at)) != text.npos;) {
        // Moves behind the prefix at once, so each round makes progress even if the match is
        // skipped. For r:embed = "rId4", the letters and then the blanks are passed to reach the
        // equals sign.
        const size_t name = at += kRelationship.size(),
                     equals = text.find_first_not_of(kBlanks, text.find_first_not_of(kLetters, name));
        // The prefix needs a blank in front, which rules out longer prefixes that end in "r". The
        // match must also be inside a tag: the last "<" lies behind the last ">". Adding 1 turns
        // npos into 0, so a sign that is not found counts as being in front of everything.
        const bool isName = name > kRelationship.size() &&
                            kBlanks.find(text[name - kRelationship.size() - 1]) != kBlanks.npos,
                   isAttribute = isName && equals != text.npos && text[equals] == '=' &&
                                 text.rfind('<', at) + 1 > text.rfind('>', at) + 1;
        if (!isAttribute) continue;
        at = text.find_first_of(kQuotes, equals) + 1;
        // The value ends at the same kind of quote that opened it, single or double.
        const size_t size = text.find(text[at - 1], at) - at;
        // An empty id refers to no relationship, so it stays as it is and is no failure.
        if (size == 0) continue;
        const std::string own = part.relateAsIn(*part.save.source, sourcePart, text.substr(at, size));
        if (own.empty()) return std::nullopt;
        text.replace(at, size, own);
    }
    return text;
}

std::optional<std::string> WithOwnIds(PartWriter& part, const word::FileDrawing& drawing) {
    constexpr std::string_view kIdentity = "<wp:docPr", kId = " id=\"";
    std::optional<std::string> own = WithOwnLinks(part, drawing.markup, drawing.part);
    if (!own) return own;
    std::string& text = *own;
    // A drawing that stays in its own file keeps its numbers. Copies and drawings from elsewhere
    // take new ones, since the numbers should differ within a document.
    const bool isNumbered = part.save.file && !drawing.isCopy;
    // Starting at npos finds nothing, which skips the loop for drawings that keep their numbers.
    for (size_t at = isNumbered ? text.npos : 0; (at = text.find(kIdentity, at)) != text.npos;) {
        const size_t id = text.find(kId, at), end = text.find('>', at);
        at = end;
        // The id that was found belongs to a later element if it lies behind the end of this tag.
        if (id > end) continue;
        const size_t start = id + kId.size();
        text.replace(start, text.find('"', start) - start, std::to_string(part.save.drawingIds.take()));
    }
    return own;
}

// Returns the id in this part for a relationship of a source part, and makes it at the first
// request. A text that is not empty replaces the content of the copied part, but not for diagram
// data, which has its own way of copying.
std::string PartWriter::relateAsIn(OpcPackage& source, const std::string& sourcePart, const std::string& id,
                                   const std::string& text) {
    // An empty entry means not related yet, so a failed request is tried again. CopyDiagramData
    // calls this method again while the reference is held, so the container must keep references
    // valid when entries are added.
    std::string& known = m_idsBySource[{sourcePart, id}];
    // The text is ignored for a relationship that is already known, so a changed part must be
    // requested before anything else asks for it.
    if (!known.empty()) return known;
    const OpcRelationship* link = source.relationshipsOf(sourcePart).findById(id);
    if (!link) return {};
    if (link->isExternal) return known = save.pkg.relateExternal(m_name, link->type, link->target, id);
    if (!LeadsToPart(*link)) return known = save.pkg.relate(m_name, link->type, link->target, id);
    // With nothing to copy, the empty id tells WithOwnLinks to give up the drawing.
    if (!source.hasItem(link->target)) return {};
    const std::string copy = link->type.ends_with("/diagramData")
                                 ? CopyDiagramData(*this, source, sourcePart, link->target)
                             : text.empty() ? save.pkg.copyPart(source, link->target)
                                            : save.pkg.copyPart(source, link->target, kCopiedParts, text);
    return known = save.pkg.relate(m_name, link->type, copy, id);
}

// ---- Of a drawing that has been edited

static std::string WithExtent(XmlSource element, const CFrame& frame) {
    const auto [width, height] = ExtentOf(frame);
    const std::string wide = element.withNumber("cx", width);
    // Reads the result of the first change, because each change returns a new text and leaves its
    // source alone.
    return XmlSource{wide}.withNumber("cy", height);
}

// Whether the alignment that a file has for one axis still says where the drawing is.
static bool IsStillAligned(const CWpDocument& document, XmlSource position, const CFrame& frame) {
    word::AxisPlacement axis;
    SetPlacementBase(axis, position.attribute("relativeFrom").value_or(""));
    SetPlacementAlignment(axis, position.child("align").characters());
    return word::IsStillAligned(document, frame, axis, position.name() == "positionH");
}

static std::string WithNewPlace(const CWpDocument& document, std::string markup,
                                const word::EditedDrawing& edited, const CFrame& frame) {
    const auto change = [&](std::string_view name, const XmlSource::Rewrite& rewrite) {
        markup = XmlSource{markup}.withDescendants(name, rewrite);
    };
    if (edited.isMoved) {
        // Both positions are written from the frame into an element that only serves to take them
        // out again below.
        const std::string positions = ElementText(
            [&](XmlElementNode& root) { WritePositions(root.addChildElement("wp:anchor"), frame); });
        for (const char* name : {"positionH", "positionV"})
            change(name, [&](XmlSource old) {
                // Each axis is decided alone: a drawing centred across the page and moved down
                // keeps its "positionH" and gets a new "positionV".
                return std::string(
                    IsStillAligned(document, old, frame) ? old.text : XmlSource{positions}.child(name).text);
            });
    }
    if (!edited.isResized) return markup;
    change("extent", [&](XmlSource extent) { return WithExtent(extent, frame); });
    // The members of a group have its coordinates, whatever its size.
    change("xfrm", [&, isOwn = true](XmlSource box) mutable {
        // The first box in the markup is the one of the drawing itself. The flag is cleared with
        // it, so later boxes return their old text.
        if (!std::exchange(isOwn, false)) return std::string(box.text);
        return box.withDescendants("ext", [&](XmlSource extent) { return WithExtent(extent, frame); });
    });
    // A size relative to the page or margin would contradict the new extent, so an empty text
    // takes its place.
    for (const char* relative : {"sizeRelH", "sizeRelV"})
        change(relative, [](XmlSource) { return std::string(); });
    return markup;
}

// Takes the drawings of its diagrams over in their new size, before their data refers to them. A copy shares
// them with its original.
static void ScaleDiagrams(PartWriter& part, const word::FileDrawing& before, XmlSource now) {
    const std::vector<XmlSource> diagrams = now.descendants("relIds"), to = now.descendants("extent"),
                                 from = XmlSource{before.markup}.descendants("extent");
    if (before.isCopy || from.empty() || to.empty()) return;
    // The ratio of the new side to the old one: from 2000000 to 3000000 gives 1.5. An old side of
    // 0 counts as 1 to avoid a division by zero.
    const auto scaleOf = [&](const char* side) {
        return static_cast<double>(to[0].number(side)) /
               static_cast<double>(std::max<int64_t>(from[0].number(side), 1));
    };
    OpcPackage& source = *part.save.source;
    // The scaled drawing is stored under the id that the diagram data uses. WithOwnIds must run
    // later, so that CopyDiagramData gets this one and not an unscaled copy.
    for (const XmlSource& diagram : diagrams)
        for (const DiagramDrawing& drawing : ScaledDiagramDrawings(
                 source, before.part, diagram.attribute("r:dm").value_or(""), scaleOf("cx"), scaleOf("cy")))
            part.relateAsIn(source, before.part, drawing.linkId, drawing.text);
}

// VML: gives the first shape with a style other values for these properties.
static std::string WithStyle(const std::string& markup, const std::string& changes) {
    // The name is what stands in front of the colon, without leading blanks: " width:10pt" gives
    // "width". A property of blanks alone gives an empty name.
    const auto nameOf = [](const auto& property) {
        const std::string_view text(property.begin(), property.end());
        const size_t start = std::min(text.find_first_not_of(" \t\r\n"), text.size());
        return text.substr(start, text.find(':') - start);
    };
    for (const XmlSource& shape : XmlSource{markup}.children()) {
        const auto style = shape.attribute("style");
        if (!style) continue;
        std::string kept;
        // Properties that the changes name are dropped and the changes go to the end:
        // "width:10pt;height:5pt" with "height:8pt" becomes "width:10pt;height:8pt".
        for (const auto property : std::views::split(*style, ';')) {
            const auto isSame = [&](const auto& change) { return nameOf(change) == nameOf(property); };
            if (!property.empty() && std::ranges::none_of(std::views::split(changes, ';'), isSame))
                kept.append(property.begin(), property.end()).append(";");
        }
        return Replaced(markup, shape.text, shape.withAttribute("style", kept + changes));
    }
    return markup;
}

// Removes what older programs would show instead. Their form of a relative position stays: it is part of the
// drawing.
static std::string WithoutFallback(const std::string& markup) {
    return XmlSource{markup}.withDescendants("Fallback", [](XmlSource other) {
        const bool isPosition = other.child("positionH") || other.child("positionV");
        return std::string(isPosition ? other.text : std::string_view());
    });
}

static std::string WithNewHeight(const std::string& markup, const DrawingStack& stack, const CFrame& frame,
                                 bool hasNewSide) {
    // The form for older programs would still have the previous order, so it goes first.
    const std::string own = WithoutFallback(markup);
    if (const std::string_view root = XmlSource{own}.name(); root != "pict" && root != "object")
        return XmlSource{own}.withDescendants("anchor", [&](XmlSource anchor) {
            const std::string own = anchor.withNumber("relativeHeight", stack.heightOf(frame));
            return hasNewSide ? XmlSource{own}.withNumber("behindDoc", frame.m_bBehindText) : own;
        });
    // VML has no attribute for the side: a negative z-index puts a shape behind the text, so this
    // number covers both the order and the side.
    return WithStyle(own, "z-index:" + std::to_string(stack.zIndexOf(frame)));
}

static std::optional<std::string> MarkupOfUnchanged(PartWriter& part, const word::FileDrawing& drawing) try {
    if (drawing.markup.empty() || !StandsAlone(part.save, drawing)) return std::nullopt;
    word::FileDrawing own = drawing;
    own.markup = WithItsShapeTypes(part.source(), drawing);
    // The missing type may be used only by the form for older programs. Without that form the rest
    // can still be kept, which the next check decides.
    if (!HasItsShapeTypes(own.markup)) own.markup = WithoutFallback(own.markup);
    return HasItsShapeTypes(own.markup) ? WithOwnIds(part, own) : std::nullopt;
} catch (const DamagedData&) {  // it is written from the model
    NoteCaughtError("DOCX drawing");
    return std::nullopt;
}

// The texts of a drawing in the part of the file.
static std::vector<XmlSource> FindTextsInFile(const SourceFilePart* file, const word::FileDrawing& drawing) {
    // The start and end are places in the part of the drawing and mean nothing in another one.
    if (!file || file->name() != drawing.part) return {};
    const XmlSource inFile{file->textBetween(drawing.start, drawing.end)};
    return inFile ? inFile.descendants("txbxContent") : std::vector<XmlSource>();
}

// Lists the shapes in the order of the markup and looks through groups, but not into a shape, so
// shapes inside the text of another one are not counted.
static void CollectShapes(XmlSource element, std::vector<XmlSource>& shapes) {
    constexpr std::string_view kShapes[] = {"wsp",  "pic",      "shape", "rect", "roundrect", "oval",
                                            "line", "polyline", "image", "arc",  "curve"};
    for (const XmlSource& child : element.children()) {
        if (std::ranges::count(kShapes, child.name()) > 0) {
            shapes.push_back(child);
            continue;
        }
        // The background of a canvas takes a place of its own in front of the shapes on it.
        // FramesOfTexts pairs by position, so the members of the frame must line up with this.
        if (child.name() == "wpc") shapes.push_back(child.child("bg"));
        CollectShapes(child, shapes);
    }
}

// Lists the innermost frames in order, without the groups around them, to match the list of
// CollectShapes.
static void CollectMembers(CFrame& frame, std::vector<CFrame*>& members) {
    if (const CFrameList* inner = frame.getChildren())
        for (CFrame& member : *inner) CollectMembers(member, members);
    else
        members.push_back(&frame);
}

// The frame for each text of a drawing. Nothing when they cannot be told, or some text has no place there.
static std::optional<std::vector<CFrame*>> FramesOfTexts(XmlSource drawing, CFrame& frame) {
    std::vector<XmlSource> shapes;
    std::vector<CFrame*> members, frames;
    // A frame without members stands for the whole drawing, so there is one shape and one member.
    if (frame.getChildren())
        CollectShapes(drawing, shapes);
    else
        shapes.push_back(drawing);
    CollectMembers(frame, members);
    // Shapes and members are paired only by their position, so different counts mean that the
    // pairs cannot be trusted.
    if (shapes.size() != members.size()) return std::nullopt;
    for (size_t i = 0; i < shapes.size(); ++i) {
        // A shape without a text element is fine while its frame has no text. Otherwise that text
        // would be lost, and the drawing cannot be kept.
        if (!shapes[i].descendants("txbxContent").empty())
            frames.push_back(members[i]);
        else if (members[i]->getTextBody() && !members[i]->isPlainTextEmpty())
            return std::nullopt;
    }
    return frames;
}

static std::optional<std::string> MarkupOfEdited(PartWriter& part, const word::EditedDrawing& edited,
                                                 CFrame& frame) try {
    constexpr std::string_view kText = "txbxContent";
    // Changes go into a copy, because the old markup is still needed to work out the scale and its
    // place in the file to find the old texts.
    word::FileDrawing drawing = *edited.drawing;
    std::string& own = drawing.markup;
    own = WithoutFallback(WithItsShapeTypes(part.source(), drawing));
    if (own.empty() || !HasItsShapeTypes(own)) return std::nullopt;
    // The shapes on a canvas do not grow with it.
    if (edited.isResized && !XmlSource{own}.descendants("wpc").empty()) return std::nullopt;
    const std::string_view root = XmlSource{own}.name();
    // Decided before the markup changes, since the name is a view into it.
    const bool isVml = root == "pict" || root == "object";
    if (isVml && (edited.isMoved || edited.isResized))
        own = WithStyle(own, "left:0;top:0;mso-position-horizontal:absolute;mso-position-vertical:absolute;" +
                                 vml::PlaceStyle(frame) + ';' + vml::WrapStyle(frame));
    else if (!isVml)
        own = WithNewPlace(part.save.document, std::move(own), edited, frame);
    if (edited.isResized) ScaleDiagrams(part, *edited.drawing, {own});
    if (!edited.hasNewText) return WithOwnIds(part, drawing);
    const std::optional<std::vector<CFrame*>> frames = FramesOfTexts({own}, frame);
    // The old texts are emptied before the links are followed, so parts that only they refer to
    // are not copied. The new texts are written afterwards with links of their own.
    own = XmlSource{own}.withDescendants(kText, [](XmlSource text) { return text.withContent(""); });
    std::optional<std::string> markup = WithOwnIds(part, drawing);
    // Each text element is filled from the frame with the same index, so there must be exactly as
    // many frames.
    if (!markup || !frames || XmlSource{*markup}.descendants(kText).size() != frames->size())
        return std::nullopt;
    const std::vector<XmlSource> inFile = FindTextsInFile(part.source(), *edited.drawing);
    // The counter moves on with each text element. The old text at the same position is passed
    // along, or an empty one if the file has fewer.
    return XmlSource{*markup}.withDescendants(kText, [&, i = size_t{0}](XmlSource) mutable {
        const XmlSource old = i < inFile.size() ? inFile[i] : XmlSource();
        return ElementText([&](XmlElementNode& root) { part.writeFrameText(*(*frames)[i++], root, old); });
    });
} catch (const DamagedData&) {  // it is written from the model
    NoteCaughtError("DOCX drawing");
    return std::nullopt;
}

// Adds the drawing to the run only when everything has worked. On false the run has no new child,
// and the drawing has to be written another way.
bool WriteKeptDrawing(PartWriter& part, XmlElementNode& run, CFrame& frame) {
    const DocxWriter& save = part.save;
    if (!save.source || !save.fileMarks || save.namedStyles.source().empty()) return false;
    // Its text names the styles of the file.
    std::optional<std::string> markup;
    bool hasNewSide = false;
    const word::FileDrawing* drawing = save.fileMarks->findDrawing(save.document, frame);
    if (drawing) {
        markup = MarkupOfUnchanged(part, *drawing);
    } else if (const auto edited = save.fileMarks->findEditedDrawing(save.document, frame)) {
        drawing = edited->drawing;
        hasNewSide = edited->hasNewSide;
        // With new text the old one is replaced, so ids in it that depend on the document do not
        // matter. Without it the old text stays and must stand alone.
        if (edited->hasNewText || StandsAlone(save, *drawing)) markup = MarkupOfEdited(part, *edited, frame);
    }
    // An inline drawing is part of its line and has no place in the stack. Others keep the height
    // of their markup unless their side or order has changed.
    if (const DrawingStack& stack = part.save.stackOf(frame);
        markup && !frame.isInline() && (hasNewSide || stack.isMoved(frame)))
        markup = WithNewHeight(*markup, stack, frame, hasNewSide);
    std::vector<std::unique_ptr<XmlElementNode>> elements;
    if (markup) elements = ParseMarkup(*markup, part.vocabularies());
    // Without markup the list is empty and this returns before the drawing, which may be null, is
    // used. The namespaces must be declared before the element is added, as its markup relies on
    // those of its old part.
    if (elements.size() != 1 || !part.declareNamespaces(*elements.front(), drawing->part)) return false;
    run.appendChild(std::move(elements.front()));
    return true;
}

}  // namespace kx::docx_writer
