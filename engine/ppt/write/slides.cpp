/*
 * Builds the complete record of a slide, a notes page, the notes master or a main master as bytes.
 * Each PageWriter method starts a drawing with an id of its own and captures it before the outer
 * container is written. For slides and main masters that order is required: writing the shapes
 * fills ShapeWriter::placeholders, which the slide atom ahead of the drawing lists. The helpers
 * write what several kinds of page share: the slide atom, the shell of notes, and the colour
 * scheme with a fixed time.
 */
#include "engine/ppt/write/slides.h"

#include <algorithm>

#include "engine/ppt/read/show_info.h"
#include "engine/ppt/read/slide_reader.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/ppt/write/default_masters.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"

namespace kx::ppt {

namespace {

// The layout with these placeholders.
SlideLayoutType LayoutOf(const std::vector<PlaceholderType>& placeholders) {
    using enum PlaceholderType;
    const std::pair<std::vector<PlaceholderType>, SlideLayoutType> layouts[] = {
        {{centredTitle, subtitle}, SlideLayoutType::titleSlide},
        {{centredTitle}, SlideLayoutType::titleSlide},
        {{title, body}, SlideLayoutType::titleBody},
        {{title}, SlideLayoutType::titleOnly},
        {{title, body, body}, SlideLayoutType::twoColumns},
        {{body}, SlideLayoutType::bigObject}};
    // The order in which the placeholders were written does not matter, but their number does: a
    // body and a title give titleBody, while a title with three bodies matches no row and gives
    // blank.
    for (const auto& [own, layout] : layouts) {
        if (std::ranges::is_permutation(own, placeholders)) return layout;
    }
    return SlideLayoutType::blank;
}

// The title or body from which new slides take their look. Null for other types, and for one without text.
CFrame* FindPlaceholder(const std::vector<CFrame*>& ofMaster, PlaceholderType type) {
    using enum PlaceholderType;
    const PlaceholderType own = type == masterTitle ? title : type == masterBody ? body : none;
    // For a type without a counterpart `own` is none, and the search can then hit an ordinary
    // frame with text. The check of `own` below discards it.
    const auto found = std::ranges::find_if(ofMaster, [&](const CFrame* frame) {
        return frame->m_nPlaceholderType == static_cast<int32_t>(own) && frame->getLineList();
    });
    return own != none && found != ofMaster.end() ? *found : nullptr;
}

// [MS-PPT] 2.5.10
void WriteSlideAtom(CStream& out, SlideLayoutType layout, std::vector<PlaceholderType> placeholders,
                    const SlideIds& ids, uint32_t flags) {
    constexpr uint8_t kVersion = 2;
    constexpr size_t kSlots = 8;
    // The atom has a fixed number of slots: a shorter list is filled up with zeros, and
    // placeholders after the eighth are dropped.
    placeholders.resize(kSlots);
    art::WriteRecord(out, RT_SlideAtom, kVersion, 0, [&] {
        out << static_cast<uint32_t>(layout);
        for (const PlaceholderType type : placeholders) out << static_cast<uint8_t>(type);
        out << ids.master << ids.notes << flags;
    });
}

// The records at the end of every slide, master and notes page.
void WriteSchemeAndTime(CStream& out, const ColorScheme& scheme) {
    constexpr uint32_t kTimeHigh = 0x01CA93EB, kTimeLow = 0xCAAA8190;
    WriteColorScheme(out, scheme);
    art::WriteContainer(out, RT_ProgTags, 0, [&] {
        WriteBinaryTag(out, kPP10Tag, [&] { WriteAtom(out, RT_SlideTime10Atom, 0, kTimeHigh, kTimeLow); });
    });
}

Bytes NotesContainer(uint32_t slideId, uint32_t flags, const Bytes& drawing) {
    return Capture([&](CStream& out) {
        art::WriteContainer(out, RT_Notes, 0, [&] {
            art::WriteRecord(out, RT_NotesAtom, 1, 0, [&] { out << slideId << flags; });
            WriteBytes(out, drawing);
            WriteSchemeAndTime(out, {});
        });
    });
}

}  // namespace

Bytes PageWriter::writeSlideContainer(const CPage& page, const SlideIds& ids, const ColorScheme& scheme) {
    ShapeWriter shapes = newDrawing();
    // Must be complete before the shapes are written. An object with several such steps keeps its
    // first number, and no number is skipped: steps for the objects 7, 3, 7 and 9 give them the
    // orders 1, 2, 1 and 3.
    for (const BuildStep& step : page.m_BuildSteps) {
        if (step.effect == BuildStep::Effect::appear)
            shapes.buildOrders.try_emplace(step.objectId,
                                           ToShort(static_cast<int32_t>(shapes.buildOrders.size()) + 1));
    }
    CFrame* background = FindBackground(&page);
    const Bytes drawing = Capture([&](CStream& out) {
        shapes.writeDrawing(out, background, [&](CStream& group) {
            for (CFrame* frame : FramesOfPage(m_document, page)) shapes.writeFrame(group, *frame, false);
        });
    });
    // The scheme of the master is taken in each case, its objects if the page shows them, and its
    // background only where the page has none.
    const uint32_t flags = SlideEntry::kMasterScheme |
                           (page.m_bShowsMasterFrames ? SlideEntry::kMasterObjects : 0) |
                           (background ? 0 : SlideEntry::kMasterBackground);
    return Capture([&](CStream& out) {
        art::WriteContainer(out, RT_Slide, 0, [&] {
            WriteSlideAtom(out, LayoutOf(shapes.placeholders), shapes.placeholders, ids, flags);
            // A hidden slide needs this record even without a transition, and then it holds a
            // default one.
            if (page.m_Transition || page.m_Slide.isHidden)
                WriteShowInfo(out, {page.m_Transition.value_or(SlideTransition()), page.m_Slide.isHidden});
            // The footers that it shows are its own shapes.
            art::WriteContainer(out, RT_HeadersFooters, 0,
                                [&] { WriteAtom(out, RT_HeadersFootersAtom, 0, uint16_t{0}, uint16_t{0}); });
            WriteBytes(out, drawing);
            WriteSchemeAndTime(out, scheme);
        });
    });
}

Bytes PageWriter::writeNotesContainer(CFrame& notes, uint32_t slideId) {
    constexpr uint32_t kFollowsMaster = 7;
    ShapeWriter shapes = newDrawing();
    return NotesContainer(slideId, kFollowsMaster, Capture([&](CStream& out) {
                              // Only the text of the frame is passed on. The shapes themselves
                              // come from buildNotesPlaceholders, and there is no background.
                              shapes.writeDrawing(out, nullptr, [&](CStream& group) {
                                  for (PptShapeRecord& shape :
                                       buildNotesPlaceholders(buildShapeText(m_document, notes, m_tables)))
                                      shapes.writeShape(group, std::move(shape));
                              });
                          }));
}

Bytes PageWriter::writeNotesMaster() {
    constexpr uint32_t kOfMaster = 0x80000000;
    ShapeWriter shapes = newDrawing();
    return NotesContainer(kOfMaster, 0, Capture([&](CStream& out) {
                              shapes.writeDrawing(out, nullptr, [&](CStream& group) {
                                  for (PptShapeRecord& shape : buildNotesMasterPlaceholders())
                                      shapes.writeShape(group, std::move(shape));
                              });
                          }));
}

Bytes PageWriter::writeMainMasterContainer(const CPage* page, const ColorScheme& scheme) {
    constexpr uint16_t kDesignName = 2;
    const CPage* under = page ? page->getMasterPage(&m_document) : nullptr;
    ShapeWriter shapes = newDrawing();
    // Title and body are looked for on the lowest page: the one under `page`, or `page` itself if
    // there is none. Without a page the list is empty, and the placeholders are written as they
    // were built.
    const CPage* root = under ? under : page;
    const std::vector<CFrame*> own = root ? FramesOfPage(m_document, *root) : std::vector<CFrame*>();
    const auto writeShapes = [&](CStream& group) {
        for (PptShapeRecord& shape : buildMainMasterPlaceholders(SlideSizeOf(m_document))) {
            if (CFrame* frame = FindPlaceholder(own, shape.placeholder)) {
                // The converted frame replaces the entire shape, so the type is saved and put
                // back. A frame that was found as a title must still be written as masterTitle.
                const PlaceholderType type = shape.placeholder;
                shape = shapes.convertFrameToShape(*frame, false);
                shape.placeholder = type;
            }
            shapes.writeShape(group, std::move(shape));
        }
        for (CFrame* frame : ShownFramesOfMaster(m_document, page, under))
            shapes.writeFrame(group, *frame, false);
    };
    // A background of the page itself goes before that of the page under it.
    CFrame* background = FindBackground(page) ? FindBackground(page) : FindBackground(under);
    const Bytes drawing = Capture([&](CStream& out) { shapes.writeDrawing(out, background, writeShapes); });
    return Capture([&](CStream& out) {
        art::WriteContainer(out, RT_MainMaster, 0, [&] {
            WriteSlideAtom(out, SlideLayoutType::titleBody, shapes.placeholders, {}, 0);
            // The flag is set without a page, and for a page that has no frames and no background,
            // be it its own or from below. `page` is tested first because it is dereferenced after
            // that.
            WriteListedColorSchemes(out, !page || (!background && FramesOfPage(m_document, *page).empty()));
            WriteMasterTextStyles(out);
            WriteBytes(out, drawing);
            WriteSchemeAndTime(out, scheme);
            WriteUnits(out, RT_CString, kDesignName, u"기본 디자인");
        });
    });
}

}  // namespace kx::ppt
