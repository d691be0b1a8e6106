/*
 * Writes the document in one pass whose order matters, because each step records what later steps
 * need. Frames are ranked first, then the master pages and pages are written, which sets note
 * lines aside and collects ids, used fields, required parts and flags for the settings. The notes
 * follow, then the side parts that were asked for, the settings, the thumbnails and the cover.
 * After the commit, the new file becomes the document's stored package, so that later reads of its
 * recordings and drawings find them there.
 */
#include "engine/note/writer/note_writer.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_fields.h"
#include "engine/note/format/note_numbering.h"
#include "engine/note/format/note_pages.h"
#include "engine/note/settings_text.h"
#include "engine/note/stored_files.h"
#include "engine/note/writer/line_writer.h"
#include "engine/note/writer/object_writer.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/drawing/image_pool.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/numbering.h"

namespace kx::note {

namespace {

// A password that is still set on an unlocked document is ignored.
std::string PasswordOf(const CWpDocument& document) {
    return std::string(StoredPassword(document.m_bLocked ? Utf16ToUtf8(document.m_LockPassword) : ""));
}

// Whether its header and footer are copies of those of its section.
bool IsFurnished(const CPage& page) { return page.m_Flow.section && page.m_Flow.section->furniture; }

// Some frames are created by each layout: the later parts of a divided table, and the frames in copied
// headers and footers.
bool IsMadeByLayout(const CFrame& inner) {
    // The first part of a divided table has no previous part, so it is kept and stands for the
    // whole table.
    if (inner.getTable() && GetPrevTablePart(*inner.getTable())) return true;
    const CFrame* frame = &inner;
    // Climbs from the frame to whatever holds it: the table of its cell, the frame of its anchor
    // line, or its group. The limit ends the climb even if the links form a circle.
    for (int depth = 0; frame && depth < 2 * kDeepestFrame; ++depth) {
        // The innermost header or footer decides. On a page without furniture from its section,
        // the header is the page's own and its frames are not copies.
        if (frame->m_nType == FrameType::header || frame->m_nType == FrameType::footer)
            return frame->m_pPage && IsFurnished(*frame->m_pPage);
        frame = frame->m_pCell          ? frame->m_pCell->getTableFrame()
                : frame->m_pAnchorLine  ? frame->m_pAnchorLine->getFrame()
                : frame->getOwnerList() ? frame->getOwnerList()->getGroup()
                                        : nullptr;
    }
    return false;
}

}  // namespace

WritePlace WritePlace::inner() const {
    // The depth thus stays below kDeepestFrame: a place at kDeepestFrame - 2 still has an inner
    // one, but that one has none.
    if (depth >= kDeepestFrame - 1) throw EngineError(kErrorCannotWriteFile, "frames are nested too deeply");
    return {part, depth + 1};
}

// The package must be constructed before the pictures, which keep a reference to it; the order of
// the members in the class ensures this.
TvkWriteContext::TvkWriteContext(CWpDocument& source, const std::string& path)
    : document(source), package(path, PasswordOf(source)), pictures(package), m_path(path) {}

void TvkWriteContext::writePackage(const NewCover& cover) {
    // Text boxes are laid out when they are first shown; the file must not depend on that.
    for (const CPageList* pages : {&document.m_MasterPages, &document.getActivePages()}) {
        for (int32_t number = 1; number <= pages->getCount(); ++number)
            composeBeforePaint(document, *pages->getPage(number));
    }
    // Must come before the pages are written, since writePage takes its loose frames from the
    // lists that are filled here.
    rankFrames(document.m_MasterFrames);
    rankFrames(document.m_Frames);
    // The names must be reserved before any media is added, or another file could take one of them
    // first.
    for (const std::string& part : StoredFiles::of(document).partPaths()) package.keepMediaName(part);

    // The master pages go first, so that the page count left in the settings is that of the
    // ordinary pages.
    writePages(kMasterPart, document.m_MasterPages);
    writePages(kMainPart, document.m_Pages);
    // The lines were collected by writePage, so both calls must follow the pages. Writing them can
    // still require side parts, which therefore come later.
    writeNotes(kFootnotesPart, "tv:footnote", m_footnoteLines);
    writeNotes(kEndnotesPart, "tv:endnote", m_endnoteLines);
    writeSideParts();
    writeThumbnailsAndCover(cover);
    package.commit(m_settings.pageCount,
                   document.m_pDocFilter ? document.m_pDocFilter->properties() : DocumentProperties());
    // Opens the file under its final path, so it has to wait for the commit.
    rememberFile();
}

int32_t TvkWriteContext::useId(int32_t id) {
    // The record holds a number above the ids used: after ids 3 and 7 it is at least 8.
    m_settings.maxObjectId = std::max(m_settings.maxObjectId, WrapAdd(id, 1));
    return id;
}

int32_t TvkWriteContext::useField(int32_t id) {
    package.require(kFieldPart);
    // The field part is written with this set, so a field that was not passed through here is not
    // in it.
    m_fieldIds.insert(id);
    return id;
}

std::optional<int32_t> TvkWriteContext::rankOf(const CFrame& frame) const {
    const auto found = m_ranks.find(&frame);
    return found == m_ranks.end() ? std::nullopt : std::optional(found->second);
}

// Ranks start at 0 in each list, so a master frame and a page frame may have the same one. Skipped
// frames use up no rank: of three frames with a copy made by layout in the middle, the outer two
// get 0 and 1.
void TvkWriteContext::rankFrames(const CFrameList& frames) {
    int32_t rank = 0;
    for (CFrame& frame : frames) {
        if (IsMadeByLayout(frame) || (!frame.m_pAnchorLine && !frame.m_pPage)) continue;
        m_ranks.emplace(&frame, rank++);
        // Frames without an anchor line are not reached through any line, so they are kept by
        // page, in drawing order.
        if (!frame.m_pAnchorLine) m_looseFrames[frame.m_pPage].push_back(&frame);
    }
}

// ---- Pages

void TvkWriteContext::writePages(const NotePart& part, const CPageList& pages) {
    constexpr int32_t kShareOfProgress = 30;
    // In the continuous view one endless page has all the text, which the reader will divide.
    CPage* longPage =
        document.m_bContinuousView && &pages == &document.m_Pages ? document.m_AltPages.getPage(1) : nullptr;
    package.addXmlPart(part, [&](XmlWriter& xml) {
        XmlElementNode& body = xml.root().addChildElement("tv:body");
        // The page is fetched anew in each round because the loop yields to other tasks, and it
        // ends at the first number without a page.
        for (int32_t number = 1; CPage* page = pages.getPage(number); ++number) {
            // Page 1 keeps its own properties but takes its text from the long page; the other
            // pages are written with their own content.
            writePage(body, {part.name}, *page, longPage && number == 1 ? *longPage : *page);
            xml.flush(body);
            // The share is a whole number: with 4 pages, each advances the progress by 7.
            AdvanceProgress(kShareOfProgress / pages.getCount());
            YieldToNextTask();
        }
    });
    // Each call overwrites the count, so the last list written determines it.
    m_settings.pageCount = pages.getCount();
}

// The properties, files, header and background come from `page`, the lines and footnotes from
// `content`. The two differ only for the first page of the continuous view.
void TvkWriteContext::writePage(XmlElementNode& body, const WritePlace& place, CPage& page, CPage& content) {
    const CFrame* firstColumn = page.m_pColumns->getFirst();
    const bool isMaster = page.m_pOwnerList == &document.m_MasterPages;
    const bool readsAsMaster = page.m_nTemplate == kBackdropMaster || page.m_nTemplate == kTextMaster;
    // A master is a text master if it has a column, and a backdrop otherwise. An ordinary page
    // whose template number equals one of these two kinds is written as 0, or it would be read as
    // a master.
    const int32_t kind = isMaster        ? (firstColumn ? kTextMaster : kBackdropMaster)
                         : readsAsMaster ? 0
                                         : page.m_nTemplate;
    XmlElementNode& element = body.addChildElement("tv:page");
    writePageProperties(element, page, kind, firstColumn ? useId(firstColumn->getId()) : 0);
    if (firstColumn) WriteNamedValues(element, *firstColumn);
    writePageFiles(element, place.part, page);
    if (page.m_pSection) element.addChildElement("tv:followsSection");
    // Copied headers and footers are left out here, as writeSection writes the originals with
    // their section.
    if (!IsFurnished(page)) {
        for (const CFrame* frame : {page.getHeaderFrame(), page.getFooterFrame()})
            writeFurniture(element, place.part, "default", frame);
    }
    // One page with tags is enough, so the flags are only ever added to; the settings part is
    // written after all pages.
    m_settings.hasPageTags |= !page.m_Tags.empty();
    m_settings.hasFavourite |= page.m_nFavorite != 0;
    // The ids are not written here, but they must count towards the highest id in use.
    for (const VideoEntry& video : page.m_VideoList) useId(video.frameId);

    if (page.m_pBackground)
        writeNoteObject(*this, place, body, *page.m_pBackground, ObjectRole::pageBackground);
    if (page.m_pOverlay) writeNoteObject(*this, place, body, *page.m_pOverlay, ObjectRole::pageOverlay);
    for (const CFrame& column : *content.m_pColumns) {
        // A line with a note id in a column belongs to an endnote and is set aside. The lines stay
        // in page order, which keeps those of a note that runs over several pages together for
        // writeNotes.
        for (CLine* line = column.getFirstLine(); line; line = line->getNextInList())
            line->m_nNoteId != 0 ? m_endnoteLines.push_back(line) : writeLine(*this, place, body, *line);
    }
    for (const CFrame& area : *content.m_pPageFrames) {
        if (area.m_nType != FrameType::noteArea) continue;
        for (CLine* line = area.getFirstLine(); line; line = line->getNextInList())
            m_footnoteLines.push_back(line);
    }
    for (const CPage* holder : {&page, &content}) {
        // Taking the entry out of the map prevents a second writing when `page` and `content` are
        // the same page.
        if (const auto loose = m_looseFrames.extract(holder)) {
            for (CFrame* frame : loose.mapped()) writeNoteObject(*this, place, body, *frame);
        }
    }
}

void TvkWriteContext::writePageFiles(XmlElementNode& element, const std::string& source, const CPage& page) {
    if (!page.m_DrawHistory.isEmpty())
        writePageFile(element.addChildElement("tv:DrawHistory"), source, kDrawHistoryRelationship,
                      page.m_DrawHistory);
    // By index: the app may add one while the save yields.
    for (size_t i = 0; i < page.m_VoiceRecords.size(); ++i)
        writePageFile(element.addChildElement("tv:tavloRecord"), source, kVoiceRelationship,
                      page.m_VoiceRecords[i]);
    m_settings.hasRecords |= !page.m_VoiceRecords.empty();
}

// If a file cannot be found, its path is kept, and the rest of the note is saved.
void TvkWriteContext::writePageFile(XmlElementNode& reference, const std::string& source, const char* kind,
                                    const RefString& name) {
    const std::string path = Utf16ToUtf8(name);
    // A file that is used in several places is added once, but each place gets a relationship of
    // its own.
    if (!m_fileParts.contains(path)) {
        std::unique_ptr<CStream> bytes;
        try {
            bytes = StoredFiles::of(document).open(path);
        } catch (const DamagedData&) {
            package.noteDamage("a recording or drawing");
        }
        // Nothing is remembered for this path, so the next reference to it tries to open the file
        // again.
        if (!bytes)
            return void(reference.addAttribute("r:id", package.relateExternal(source, kind, path))
                            .addAttribute("tv:path", path));
        m_fileParts[path] = package.addMedia(path, *bytes);
    }
    reference.addAttribute("r:id", package.relate(source, kind, m_fileParts[path]));
}

// ---- Texts in separate parts

void TvkWriteContext::writeSection(XmlElementNode& line, const CSectionBreak& section) {
    XmlElementNode& element = line.addChildElement("tv:sectPr");
    WriteFields(element, section);
    // Without furniture, the pages of this section write their own headers and footers.
    if (!section.furniture) return;
    XmlElementNode& furniture = element.addChildElement("tv:furniture");
    if (section.furniture->titlePage) furniture.addChildElement("tv:titlePg");
    if (section.furniture->evenAndOdd) furniture.addChildElement("tv:evenAndOddHeaders");
    // A section may lack any of the six frames; writeFurniture skips those that are null.
    for (const HeaderFooterSet* set : {&section.furniture->headers, &section.furniture->footers}) {
        writeFurniture(furniture, kMainPart.name, "default", set->normal.get());
        writeFurniture(furniture, kMainPart.name, "first", set->first.get());
        writeFurniture(furniture, kMainPart.name, "even", set->even.get());
    }
}

void TvkWriteContext::writeFurniture(XmlElementNode& parent, const std::string& source, const char* type,
                                     const CFrame* frame) {
    if (!frame) return;
    const bool isHeader = frame->m_nType == FrameType::header;
    const std::string kind = isHeader ? "header" : "footer";
    // A frame that is met again gets another reference with the same id and no second part. As the
    // id belongs to the source of the first call, later calls for the frame must name the same
    // source.
    const auto [entry, isNew] = m_furnitureIds.try_emplace(frame);
    if (isNew) {
        // The entry is already in the map, so numbers start at 1. Headers and footers share the
        // count: a header and then a footer become header1.xml and footer2.xml.
        const std::string part = "tavlo/" + kind + std::to_string(m_furnitureIds.size()) + ".xml";
        entry->second = package.relate(source, kind, part);
        package.addXmlPart(part, isHeader ? "tv:hdr" : "tv:ftr", [&](XmlWriter& xml) {
            AddExact<FrameProperties>(xml.root(), *frame, {});
            WriteText(*this, {part}, xml.root(), *frame);
        });
    }
    parent.addChildElement("tv:" + kind + "Reference")
        .addAttribute("tv:type", type)
        .addAttribute("r:id", entry->second);
}

void TvkWriteContext::writeNotes(const NotePart& part, const char* name, const std::vector<CLine*>& lines) {
    // A note without such lines gets neither the part nor a relationship to it.
    if (lines.empty()) return;
    package.require(part);
    package.addXmlPart(part, [&](XmlWriter& xml) {
        XmlElementNode* note = nullptr;
        for (size_t i = 0; i < lines.size(); ++i) {
            const int32_t id = lines[i]->m_nNoteId;
            // A new element starts where the id changes, so lines with the ids 5, 5, 6 give two
            // notes. The lines of one note must be adjacent, or it would be split.
            if (i == 0 || id != lines[i - 1]->m_nNoteId) {
                xml.flush(xml.root());
                note = &xml.root().addChildElement(name).addIntAttribute("tv:id", id);
            }
            writeLine(*this, {part.name}, *note, *lines[i]);
        }
    });
}

// ---- Side parts and images

void TvkWriteContext::writeSideParts() {
    const auto write = [&](const NotePart& part, auto fill) {
        // Whether a part is required is asked when its turn comes, so whatever requires it must
        // have been written before.
        if (package.isRequired(part)) package.addXmlPart(part, [&](XmlWriter& xml) { fill(xml.root()); });
    };
    write(kFontPart, [&](XmlElementNode& root) { writeFontPart(root, *document.m_FontTable); });
    write(kStylesPart, [&](XmlElementNode& root) { writeStylesPart(root, document, styles); });
    write(kNumberingPart, [&](XmlElementNode& root) {
        writeNumberingPart(root, *document.m_Numbering, [&](CPictureData& picture) {
            return relatePicture(kNumberingPart, picture, "bullet");
        });
    });
    write(kBookmarkPart, [&](XmlElementNode& root) { writeBookmarkPart(root, *document.m_BookmarkList); });
    write(kFieldPart, [&](XmlElementNode& root) { writeFieldPart(root, *document.m_FieldList, m_fieldIds); });

    // The other settings were gathered while the pages were written; these come straight from the
    // document.
    m_settings.password = PasswordOf(document);
    m_settings.toolbarMode = document.m_nToolbarMode;
    m_settings.templateNumber = document.m_nNoteTemplate;
    m_settings.defaultTab = document.m_ParaAttrPool.m_Default.defaultTab;
    package.addXmlPart(kSettingsPart, [&](XmlWriter& xml) {
        writeSettingsPart(xml, m_settings, &document);
        const PooledImage& background = document.m_pBackgroundImage;
        const std::string id =
            background ? relatePicture(kSettingsPart, *background->m_pPicture, "background") : "";
        // If the picture could not be stored there is no relationship, and the element is left
        // out.
        if (!id.empty()) xml.root().addChildElement("tv:backgroundPicture").addAttribute("r:id", id);
    });
}

std::string TvkWriteContext::relatePicture(const NotePart& part, CPictureData& picture,
                                           const std::string& name) {
    const std::string stored = pictures.store(picture, name);
    // No relationship is made for an empty name, as it would lead to a part that does not exist.
    return stored.empty() ? stored : package.relate(part.name, kPictureRelationship, stored);
}

void TvkWriteContext::writeThumbnailsAndCover(const NewCover& cover) {
    constexpr VxPoint kThumbnailSize{200, 300};
    // In the continuous view, the thumbnails are drawn from the same list that supplies the long
    // page.
    const CPageList& pages = document.m_bContinuousView ? document.m_AltPages : document.m_Pages;
    for (int32_t number = 1; number <= std::min(pages.getCount(), NotePackage::kThumbnailPages); ++number) {
        // If there is not enough memory, the note has no thumbnail.
        const std::unique_ptr<EngineBitmap> thumbnail =
            renderPageThumbnail(*pages.getPage(number), kThumbnailSize);
        CMemStream jpeg(thumbnail ? thumbnail->encodeToBuffer(kFormatJpeg) : HeapBlock());
        // An empty buffer, from a failed rendering or encoding, adds no part.
        if (jpeg.getSize() > 0) package.addItem(ImagePartName({kThumbnail, number}, "thumbnail.jpg"), jpeg);
    }

    // This is false if the new cover's file is missing or no picture, and the loop below then
    // keeps the old cover.
    const bool hasNewCover = package.addCover(cover);
    const std::shared_ptr<OpcPackage> old = StoredFiles::of(document).package();
    if (!old) return;
    for (const ZipItem& item : old->itemRecords()) {
        const std::optional<NoteImage> image = ImageOfPart(item.name);
        // Old thumbnails have just been replaced. The other images known by their part names are
        // carried over from the old package.
        if (!image || image->kind == kThumbnail || (image->kind == kCover && hasNewCover)) continue;
        try {
            package.addItem(item.name, *old->openItem(item.name));
        } catch (const DamagedData&) {
            package.noteDamage("cover");
        }
    }
}

// The note has been saved at this point, so this must not throw.
void TvkWriteContext::rememberFile() {
    try {
        StoredFiles& stored = StoredFiles::of(document);
        stored.setPackage(std::make_shared<OpcPackage>(m_path, PasswordOf(document)));
        // Files that could not be found are not in this map, so they are still known by their path
        // alone.
        for (const auto& [path, part] : m_fileParts) stored.remember(path, part);
    } catch (const std::exception&) {
        NoteCaughtError("saved note");
    }
}

}  // namespace kx::note
