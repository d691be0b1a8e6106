/*
 * Saves a workbook with one rectangle and a green picture file, then has a Java process drag,
 * resize, paste, delete and undo both through the natives. Every step prints where the shape and
 * the picture are, and the whole output is compared. At the end the places must survive saving and
 * reopening in both workbook formats.
 */
#include "engine/image/codec/image_detect.h"
#include "engine/office/workbook_save.h"
#include "tests/jni/java_program.h"
#include "tests/sheet_shapes/shape_sheet.h"
#include "tests/support/independent.h"

namespace kx::sheet {
namespace {

TEST(DrawingSessionTest, AShapeAndAPictureAreEditedThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    TestBook book;
    ShapeAnchor& anchor = AddShape(book.sheet(), kRectangleShape, u"A1:A1").anchor;
    // The anchor is a reference into the sheet, so this must precede the save. At 15 twips a
    // pixel, 300 and 600 become 20 and 40, and the size of 1200 by 600 becomes 80 by 40: the
    // 20,40..100,80 of the first line.
    anchor = {twipsToAnchor(book.sheet(), {300, 600}), Placement::move, VxPoint(1200, 600)};
    WorkbookSave(book.workbook, folder / "shape.xlsx", WorkbookFormat::xlsx);
    EngineBitmap green;
    // The size shows in the transcript, where the inserted picture covers 0,400..80,460.
    green.create(80, 60);
    green.fill(0x00FF00);
    green.saveToFile(folder / "green.png", kFormatPng);

    // The first two names are files made above; the program writes the other two.
    const std::string heard =
        RunJavaProgram(folder, "DrawingSession", "shape.xlsx green.png saved.xlsx saved.xls");
    // When rows come, both objects move down by 60, from 140 to 200 and from 600 to 660. When rows
    // go, both move up by 20, and undo takes that back.
    EXPECT_EQ(heard, R"(open: [A1] shape 20,40..100,80 picture -
select: [Rectangle 1] shape 20,40..100,80 picture -
dragging: [Rectangle 1] shape 20,40..100,80 picture -
half seen 20,140..100,180
move: [Rectangle 1] shape 20,140..100,180 picture -
resize: [Rectangle 1] shape 20,140..140,200 picture -
paste: [Rectangle 1] shape 0,140..140,360 picture -
delete: [A16] shape 20,140..140,200 picture -
undo: [Rectangle 1] shape 0,140..140,360 picture -
undo: [A16] shape 20,140..140,200 picture -
undo: [Rectangle 1] shape 20,140..100,180 picture -
undo: [Rectangle 1] shape 20,40..100,80 picture -
redo: [Rectangle 1] shape 20,140..100,180 picture -
insert: [Picture 2] shape 20,140..100,180 picture 0,400..80,460
move: [Picture 2] shape 20,140..100,180 picture 40,440..120,500
resize: [Picture 2] shape 20,140..100,180 picture 40,440..160,500
cut: [A21] shape 20,140..100,180 picture -
paste: [Picture 2] shape 20,140..100,180 picture 0,600..120,660
delete: [A31] shape 20,140..100,180 picture -
undo: [Picture 2] shape 20,140..100,180 picture 0,600..120,660
rows come: [A1] shape 20,200..100,240 picture 0,660..120,720
rows go: [A1] shape 20,180..100,220 picture 0,640..120,700
undo: [A1] shape 20,200..100,240 picture 0,660..120,720
saved 1
saved.xlsx: [A1] shape 20,200..100,240 picture 0,660..120,720
saved 1
saved.xls: [A1] shape 20,200..100,240 picture 0,660..120,720
)");
}

}  // namespace
}  // namespace kx::sheet
