/*
 * Writes the nested containers and atoms of the initial view for a new file, or copies an existing
 * list with one byte of one atom changed. The copy goes down through two levels of containers and
 * relies on the same atom layout that the writer for new files produces.
 */
#include "engine/ppt/write/view_info.h"

#include "engine/common/geometry.h"

namespace kx::ppt {

namespace {

constexpr uint8_t kPaneIsRestored = 1;

// [MS-PPT] 2.4.21.5
void WriteViewInfo(CStream& out, int32_t percent, VxPoint origin, bool fitsWindow, bool isDraft) {
    constexpr uint8_t kUnused[24] = {};
    art::WriteRecord(out, RT_ViewInfoAtom, 0, 0, [&] {
        // The zoom is a fraction given twice, once for each axis: 94 is written as 94 / 100 and 94
        // / 100.
        WriteBytes(out << percent << 100 << percent << 100, kUnused);
        out << origin.x << origin.y << uint8_t{fitsWindow} << uint8_t{isDraft} << uint16_t{0};
    });
}

}  // namespace

void WriteViewSettings(CStream& out) {
    // The pane sizes are numerators over `kWhole`, so the two are 0.1562 and 0.9466 of the whole.
    constexpr int32_t kWhole = 1'000'000'000, kLeftPane = 156'200'000, kTopPane = 946'600'000;
    constexpr int32_t kAcross = 0, kDown = 1, kGridSpacing = 46448;
    constexpr uint16_t kGuide = 7;
    art::WriteContainer(out, RT_List, 0, [&] {
        art::WriteContainer(out, RT_NormalViewSetInfo9, 1, [&] {
            WriteAtom(out, RT_NormalViewSetInfo9Atom, 0, kLeftPane, kWhole, kTopPane, kWhole, kPaneIsRestored,
                      kPaneIsRestored, uint16_t{0});
        });
        art::WriteContainer(out, RT_SlideViewInfo, 0, [&] {
            WriteAtom(out, RT_SlideViewInfoAtom, 0, uint8_t{0}, uint8_t{1}, uint8_t{0});  // snaps to the grid
            WriteViewInfo(out, 94, {-96, -534}, true, false);
            WriteAtom(out, RT_GuideAtom, kGuide, kAcross, 2160);
            WriteAtom(out, RT_GuideAtom, kGuide, kDown, 2880);
        });
        art::WriteContainer(out, RT_NotesTextViewInfo9, 1, [&] { WriteViewInfo(out, 100, {}, false, true); });
        art::WriteContainer(out, RT_ProgTags, 0, [&] {
            WriteBinaryTag(out, kPP10Tag,
                           [&] { WriteAtom(out, RT_GridSpacing10Atom, 0, kGridSpacing, kGridSpacing); });
        });
    });
}

// [MS-PPT] 2.4.21.3
bool CopyWithNotesPaneShown(CStream& out, const art::Record& list) {
    // The offset follows from the atom written above: four 32-bit numbers take bytes 0 to 15, the
    // first pane state is byte 16 and the second, for the horizontal bar, is byte 17.
    constexpr size_t kHorizontalBarAt = 17;
    return RewriteContainer(out, list, [&](const art::Record& view) {
        // The inner function takes the atom by value, as reading advances its body. It returns
        // true only for the atom it has written itself.
        return view.type == RT_NormalViewSetInfo9 && RewriteContainer(out, view, [&](art::Record atom) {
                   // An atom that ends before the byte is not patched, so nothing is read beyond
                   // its end.
                   if (atom.type != RT_NormalViewSetInfo9Atom || atom.body.left() <= kHorizontalBarAt)
                       return false;
                   // The 17 bytes before the state and all those after it are carried over, and
                   // one byte replaces one byte, so the length of the body stays the same.
                   WriteLike(out, atom, [&] {
                       WriteBytes(out, atom.body.bytes(kHorizontalBarAt));
                       atom.body.skip(sizeof kPaneIsRestored);
                       WriteBytes(out << kPaneIsRestored, atom.body);
                   });
                   return true;
               });
    });
}

}  // namespace kx::ppt
