#include "tests/jni/java_program.h"

namespace kx {
namespace {

TEST(ObjectSessionTest, ShapesPicturesAndTablesAreWorkedOnThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    std::filesystem::copy_file(KX_TEST_DATA "/image/color.jpg", folder / "photo.jpg");

    EXPECT_EQ(RunJavaProgram(folder, "ObjectSession"), R"(line: seen
look of the line: nGradient=-1 nBorderColor=ff0000ff nBorderTransparency=255 nBorderThickness=40 nBorderStyle=15 nArrowType=24 eObjectType=9 nShapeType=103
rectangle: seen
filled: seen
style: seen
other style: seen
shadow: seen
size: seen
wrap: 4
look: nFillColor=ffff9c00 nFillStyle=1 nGradient=-1 nBorderColor=ffffffff nBorderTransparency=255 nBorderThickness=60 nBorderStyle=15 eObjectType=7 nShadowStyle=2 nShapeType=201
caret: 0
text in the shape: inside
turned: seen
deleted: seen
shape at a point: seen OnTavloClearRedo()
template: seen
dragged onto the rectangle: seen OnHidAction(0)(1)(1)(2)
order: seen
aligned: seen
second of them: [470, 646, 692, 757, 0, 60, 30, 7, 0, 0, 0, 0]
selected once they are a group: 1
picture: seen OnTavloInsertImage()
brighter: seen
can be turned: 1, while it is cropped: 0
table: seen OnInsertTableMode(0)
row added: seen OnWordCellInsertMode()
row deleted: seen OnWordCellDeleteMode()
split: seen
cell: OnWordMultiSelectCellMode()
out of the cells: OnWordOneSelectCellMode()
cells: OnWordMultiSelectCellMode()
1 cells, the first at [122, 124, 184, 149]
equal: seen
table style: seen
cell lines: seen
borders: seen
colors: seen
cell: a_CellColor=ffff00 a_BorderColor=ffffffff a_CellBorderType=48 a_BorderLineWidthType=-1 a_BorderLineStyle=14
border: nStyleID=5 nBorderMask=15 nBorderStyle=572653568 nBorderLeftColor=ff00ff00 nBorderTopColor=ff00ff00 nBorderRightColor=ff00ff00 nBorderBottomColor=ff00ff00 nCellColor=ff00ffff
split into: nRow=2 nCol=2
can be deleted: true, status 31168
cells: [122, 124, 261, 166, 261, 124, 400, 166, 400, 124, 678, 166, 122, 166, 400, 191, 400, 166, 678, 191]
cells: [122, 124, 261, 166, 261, 124, 400, 166, 400, 124, 678, 166, 122, 166, 400, 208, 400, 166, 678, 208]
cells: [122, 124, 307, 166, 307, 124, 493, 166, 493, 124, 678, 166, 122, 166, 493, 208, 493, 166, 678, 208]
)");
}

}  // namespace
}  // namespace kx
