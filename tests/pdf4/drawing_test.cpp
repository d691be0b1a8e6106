// One page for each thing that a PDF can draw, held against poppler's own renderer.

#include <set>
#include <sstream>

#include "engine/common/memory/heap_account.h"
#include "engine/common/scoped_value.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/pdf4/direct/canvas_device.h"
#include "engine/pdf4/fonts/truetype_repair.h"
#include "engine/pdf4/record/page_recorder.h"
#include "platform/canvas/typeface.h"
#include "tests/pdf4/open_pdf.h"

namespace kx::pdf {
namespace {

// Builds small PDFs in memory, renders them through the engine and compares the pixels. The
// helpers write PDF fragments as strings; a stream must be added to the PdfBuilder first, because
// the reference that addStream returns is pasted into the page's resources or another object.
// kFeatures feeds PdfDrawing, which shrinks the engine's and poppler's pictures with Coarse before
// comparing them, then holds the direct device against the engine's own render. Later tests also
// take calculated colours, a second page or a second render as their reference. pdftoppm and the
// font files named by absolute paths have to be installed.
constexpr const char* kTrueTypeFile = "/usr/share/fonts/truetype/liberation2/LiberationSerif-Bold.ttf";

// The name becomes the suffix of the test's name, so it must be unique and hold only letters,
// digits and underscores. As make is a plain function pointer, the lambdas in the table cannot
// capture; whatever streams a page needs they add to the file they are given.
struct Feature {
    const char* name;
    TestPage (*make)(PdfBuilder& file);
};

// The closing > is the end mark of ASCIIHexDecode, so callers pass bare hex digits; spaces between
// them are ignored by the filter. The result is a reference that can stand after a key such as /I
// or /SMask.
std::string Image(PdfBuilder& file, const std::string& entries, const std::string& hex) {
    return file.addStream("/Subtype /Image /Filter /ASCIIHexDecode " + entries, hex + ">");
}
// Rows run from the top, so an upright matrix shows red and green above blue and yellow. Four
// different corners make a mirrored, turned or flipped picture easy to tell apart.
std::string Rgb2x2(PdfBuilder& file, const std::string& entries = {}) {
    return Image(file, "/Width 2 /Height 2 /ColorSpace /DeviceRGB /BitsPerComponent 8 " + entries,
                 "FF0000 00FF00 0000FF FFFF00");
}
// A part below 1 keeps only the first bytes of the JPEG while the dictionary still claims the full
// size: 0.5 cuts the data in the middle and 0.01 leaves just the first hundredth.
std::string LargeJpeg(PdfBuilder& file, double part = 1) {
    constexpr PixelSize kSize{1801, 1203};
    EngineBitmap photo;
    photo.create(kSize.width, kSize.height);
    photo.fill(0x2060C0);
    // Both rectangles end exactly at the edge of the photo: 700 + 503 = 1203 and 1200 + 601 =
    // 1801. The size is written out again in the stream's dictionary, so a change to kSize has to
    // be made there too.
    DibFillRect(*photo.pixels(), 0, 700, kSize.width, 503, 0x40A030, 255);
    DibFillRect(*photo.pixels(), 1200, 0, 601, 400, 0xFFD000, 255);
    const std::string bytes = TextOf(photo.encodeToBuffer(kFormatJpeg));
    return file.addStream(
        "/Subtype /Image /Filter /DCTDecode /Width 1801 /Height 1203 /ColorSpace /DeviceRGB "
        "/BitsPerComponent 8",
        bytes.substr(0, size_t(bytes.size() * part)));
}
// One byte is one row of eight samples, and four bytes are needed. Without a /Decode entry a 0 bit
// is painted and a 1 bit left open, so 0F paints the left half of its row.
std::string Stencil(PdfBuilder& file, const std::string& hex) {
    return Image(file, "/Width 8 /Height 4 /ImageMask true", hex);
}
// The grey band behind the middle of the page shows through wherever an image is masked or
// transparent. The magenta fill colour matters only to stencils, since other images bring their
// own colours.
TestPage Showing(const std::string& image, const std::string& matrix = "160 0 0 160 20 20") {
    return {"0.6 g 0 80 200 40 re f 1 0 1 rg " + matrix + " cm /I Do", "/XObject <</I " + image + ">>"};
}

// The entries land inside the /Group dictionary, which is where /I, /K and /CS belong. With none
// of them the group is neither isolated nor knockout. A form uses its own resources, so names in
// the content must be defined in the last argument.
std::string Group(PdfBuilder& file, const std::string& entries, const std::string& content,
                  const std::string& resources = {}) {
    return file.addStream("/Subtype /Form /BBox [0 0 200 200] /Group <</S /Transparency " + entries +
                              ">> /Resources <<" + resources + ">>",
                          content);
}

// With /N 1 the colour changes linearly: halfway along it is 0.5 0 0.5.
const std::string kRedToBlue = "/Function <</FunctionType 2 /Domain [0 1] /C0 [1 0 0] /C1 [0 0 1] /N 1>>";
// The sh operator fills the whole current clip, here the page, so only the shading itself limits
// what is painted. The argument may be a dictionary written in place or the reference of a stream,
// which the mesh types need for their data.
TestPage Shaded(const std::string& shading) { return {"/S sh", "/Shading <</S " + shading + ">>"}; }

// The box and both steps have the same side, so neighbouring cells meet without a gap or an
// overlap, and any gaps seen come from the content. Uncoloured tiles pass /PaintType 2, and their
// content then must not set a colour.
std::string Pattern(PdfBuilder& file, int step, const std::string& content,
                    const std::string& entries = "/PaintType 1") {
    // The space at the end separates the numbers when they are joined: a step of 20 gives [0 0 20
    // 20 ].
    const std::string side = std::to_string(step) + " ";
    return "/Pattern <</P " +
           file.addStream("/PatternType 1 /TilingType 1 /Resources <<>> /BBox [0 0 " + side + side +
                              "] /XStep " + side + "/YStep " + side + entries,
                          content) +
           ">>";
}

// The second Td counts from the start of the first line, so the lines begin at 10 110 and 10 30.
// With the 700 widths used here three glyphs at size 80 take 3 * 56 = 168 units and still fit on
// the page.
TestPage InFont(const std::string& font, const std::string& string = "(Quo)") {
    return {"BT /Own 80 Tf 10 110 Td " + string + " Tj 0 -80 Td /Own 40 Tf " + string + " Tj ET",
            {},
            {},
            200,
            200,
            "/Own " + font};
}
// The argument is a whole entry, key and reference, because the key depends on the kind of font
// program: /FontFile, /FontFile2 or /FontFile3.
std::string Descriptor(const std::string& file) {
    return "/FontDescriptor <</Type /FontDescriptor /FontName /Own /Flags 32 " + file + ">>";
}
// Both ends of the range count, so there are 126 - 32 + 1 = 95 widths, as /FirstChar and /LastChar
// demand. Equal widths keep the spacing of the letters independent of the metrics in the font
// program.
std::string Widths() {
    std::string widths = "/FirstChar 32 /LastChar 126 /Widths [";
    for (int code = 32; code <= 126; ++code) widths += "700 ";
    return widths + "]";
}
// The codes 81, 111 and 117 are Q, o and u, the letters of InFont's default string, and all three
// show the same glyph. Another string would need its own codes in /Differences.
std::string Type3(PdfBuilder& file, const std::string& glyph) {
    return file.add(
        "<</Type /Font /Subtype /Type3 /FontBBox [0 0 1000 1000] /FontMatrix [0.001 0 0 0.001 0 0] /Encoding "
        "<</Differences [81 /g 111 /g 117 /g]>> /CharProcs <</g " +
        file.addStream("", glyph) + ">>" + Widths() + ">>");
}

// A new entry needs no other registration. Its page must leave enough marks on the paper to pass
// the blank check in PdfDrawing, so a feature whose right result is an empty page needs something
// visible beside it.
const Feature kFeatures[] = {
    {"fill_rules",
     [](PdfBuilder&) -> TestPage {
         // Both squares of a pair run in the same direction. Even-odd filling therefore leaves a
         // hole in the red pair, while the nonzero rule counts 2 inside the blue one and fills it.
         return {"1 0 0 rg 10 10 80 80 re 30 30 40 40 re f* 0 0 1 rg 110 110 80 80 re 130 130 40 40 re f"};
     }},
    {"caps_and_joins",
     [](PdfBuilder&) -> TestPage {
         // Round caps and joins come first, then projecting caps with a bevel join, then butt caps
         // with a miter join. The thick line makes each shape large enough to survive the
         // shrinking in Coarse.
         return {
             "24 w 1 J 1 j 30 30 m 60 80 l 90 30 l S 2 J 2 j 120 30 m 150 80 l 180 30 l S 0 J 0 j 40 110 m "
             "100 170 l 160 110 l S"};
     }},
    {"dashes",
     [](PdfBuilder&) -> TestPage {
         // A phase of 15 starts the first line in the middle of a 30 unit dash. A single number
         // serves for both dash and gap. Dashes of length 0 still show with round caps, as dots 20
         // wide and 40 apart.
         return {
             "20 w [30 10] 15 d 0 50 m 200 50 l S [20] 0 d 0 100 m 200 110 l S 1 J [0 40] 0 d 20 160 m 190 "
             "160 l S"};
     }},
    {"uneven_stroke", [](PdfBuilder&) -> TestPage { return {"4 0 0 1 0 0 cm 6 w 10 30 30 140 re S"}; }},
    {"nested_clips",
     [](PdfBuilder&) -> TestPage {
         // The second clip is intersected with the first, so the black fill shows only where the
         // two triangles overlap. The inner Q brings back the first triangle alone, which cuts the
         // red bar, and the outer Q leaves the blue bar uncut.
         return {
             "q 0 0 m 200 0 l 100 200 l W n q 0 200 m 200 200 l 100 0 l W n 0 0 200 200 re f Q 1 0 0 rg 0 0 "
             "200 30 re f Q 0 0 1 rg 0 180 200 20 re f"};
     }},
    {"empty_clip",
     [](PdfBuilder&) -> TestPage {
         // The two triangles have no point in common, so the black fill must leave no mark; an
         // empty clip must not be mistaken for no clip. The red square proves that Q lifts it
         // again.
         return {
             "q 0 0 m 50 0 l 0 50 l W n 150 150 m 200 150 l 150 200 l W n 0 0 200 200 re f Q 1 0 0 rg 80 80 "
             "40 40 re f"};
     }},
    {"turned_and_cropped",
     [](PdfBuilder&) -> TestPage {
         // The crop box cuts a 200 unit square out of a 300 unit page and does not start at the
         // origin. The rectangle is longer than wide and off centre, so a wrong turn or a
         // forgotten offset moves it visibly.
         return {"1 0 0 rg 20 20 60 100 re f", "", "/Rotate 90 /CropBox [10 10 210 210]", 300, 300};
     }},
    {"colour_image", [](PdfBuilder& f) { return Showing(Rgb2x2(f)); }},
    {"mirrored_image", [](PdfBuilder& f) { return Showing(Rgb2x2(f), "-160 0 0 160 180 20"); }},
    {"turned_image", [](PdfBuilder& f) { return Showing(Rgb2x2(f), "0 120 -160 0 180 20"); }},
    {"slanted_image", [](PdfBuilder& f) { return Showing(Rgb2x2(f), "100 40 -40 100 70 20"); }},
    {"large_jpeg", [](PdfBuilder& f) { return Showing(LargeJpeg(f), "90 0 0 60 20 60"); }},
    {"cut_jpeg", [](PdfBuilder& f) { return Showing(LargeJpeg(f, 0.5), "90 0 0 60 20 60"); }},
    {"jpeg_without_data", [](PdfBuilder& f) { return Showing(LargeJpeg(f, 0.01), "90 0 0 60 20 60"); }},
    {"grey_image",
     [](PdfBuilder& f) {
         return Showing(
             Image(f, "/Width 2 /Height 2 /ColorSpace /DeviceGray /BitsPerComponent 8", "00 40 80 C0"));
     }},
    {"bilevel_image",
     [](PdfBuilder& f) {
         // Each row is padded to a whole byte, so only the first four bits count. /Decode [1 0]
         // turns 1 into black: 90 is 1001, black at both ends, and 60 is 0110, black in the
         // middle.
         return Showing(Image(
             f, "/Width 4 /Height 2 /ColorSpace /DeviceGray /BitsPerComponent 1 /Decode [1 0]", "90 60"));
     }},
    {"indexed_image",
     [](PdfBuilder& f) {
         // Two samples of four bits fill a byte, so 01 is the row with colours 0 and 1, and 20 the
         // row with colours 2 and 0. The 2 after /DeviceRGB is the highest index, hence three
         // colours in the table.
         return Showing(Image(f,
                              "/Width 2 /Height 2 /ColorSpace [/Indexed /DeviceRGB 2 <FF8000 0080FF 004000>] "
                              "/BitsPerComponent 4",
                              "01 20"));
     }},
    {"cmyk_image",
     [](PdfBuilder& f) {
         // Four bytes make a pixel: the first is full cyan, the second full magenta and yellow,
         // which together give red.
         return Showing(
             Image(f, "/Width 2 /Height 1 /ColorSpace /DeviceCMYK /BitsPerComponent 8", "FF000000 00FFFF00"));
     }},
    {"colour_key", [](PdfBuilder& f) { return Showing(Rgb2x2(f, "/Mask [255 255 0 255 0 0]")); }},
    {"stencil", [](PdfBuilder& f) { return Showing(Stencil(f, "0F 33 F0 CC")); }},
    {"explicit_mask", [](PdfBuilder& f) { return Showing(Rgb2x2(f, "/Mask " + Stencil(f, "0F 33 F0 CC"))); }},
    {"soft_masked_image",
     [](PdfBuilder& f) {
         // The mask has four columns and one row while the image is 2 by 2, so each must be
         // stretched over the same square by itself. Every column of the image is crossed by two
         // different opacities.
         return Showing(
             Rgb2x2(f, "/SMask " + Image(f, "/Width 4 /Height 1 /ColorSpace /DeviceGray /BitsPerComponent 8",
                                         "FF 80 00 C0")));
     }},
    {"soft_masked_image_with_matte",
     [](PdfBuilder& f) {
         // With /Matte the colours are stored already mixed with white, and the mask must have the
         // same size as the image.
         const std::string mask =
             Image(f, "/Width 4 /Height 1 /ColorSpace /DeviceGray /BitsPerComponent 8 /Matte [1 1 1]",
                   "FF 80 00 C0");
         // Each stored colour is white + alpha * (red - white). For alpha 80 the green byte is FF
         // - 80 = 7F, and for C0 it is 3F, so undoing the mix gives pure red in each column that
         // is visible.
         return Showing(Image(f,
                              "/Width 4 /Height 1 /ColorSpace /DeviceRGB /BitsPerComponent 8 /SMask " + mask,
                              "FF0000 FF7F7F FFFFFF FF3F3F"));
     }},
    {"stencils_in_a_row",
     [](PdfBuilder& f) -> TestPage {
         // The squares meet at x = 100, so a seam or an overlap between two stencils drawn one
         // after the other would show there.
         return {"q 80 0 0 80 20 60 cm /A Do Q q 80 0 0 80 100 60 cm /B Do Q",
                 "/XObject <</A " + Stencil(f, "0F 0F F0 F0") + "/B " + Stencil(f, "FF 00 FF 00") + ">>"};
     }},
    {"inline_strips_from_below",
     [](PdfBuilder&) -> TestPage {
         // The Q between ID and EI is the image's single byte of data and not an operator; a
         // reader that takes it for one upsets the stack. The image lies at 50 50, outside its
         // clip of one unit, so it must not be seen.
         std::string content = "q 0 0 1 1 re W n 9 0 0 9 50 50 cm BI /W 1 /H 1 /CS /G /BPC 8 ID Q EI Q ";
         // Each strip is an image of its own, 2 units high, and the next lies on top of it: row 0
         // starts at y = 20 and row 79 ends at 180. The colours change at row 30, that is at y =
         // 80, so strips put together in the wrong order are noticed.
         for (int row = 0; row < 80; ++row)
             content += "q 160 0 0 2 20 " + std::to_string(20 + 2 * row) +
                        " cm BI /W 2 /H 1 /CS /RGB /BPC 8 /F /AHx ID " +
                        (row < 30 ? "FF0000 000000" : "00FF00 0000FF") + "> EI Q\n";
         return {content};
     }},
    {"axial_extended_one_way",
     [](PdfBuilder&) {
         // Only the start is extended: the side before 60 60 is solid red, while the side beyond
         // 140 100 stays unpainted.
         return Shaded(
             "<</ShadingType 2 /ColorSpace /DeviceRGB /Coords [60 60 140 100] /Extend [true false] " +
             kRedToBlue + ">>");
     }},
    {"radial_cone",
     [](PdfBuilder&) {
         // The centres are 80 apart but the radii differ by only 35, so neither circle holds the
         // other and the shading forms a cone. Without /Extend nothing is painted beyond the two
         // circles.
         return Shaded("<</ShadingType 3 /ColorSpace /DeviceRGB /Coords [50 100 15 130 100 50] " +
                       kRedToBlue + ">>");
     }},
    {"function_shading",
     [](PdfBuilder& f) {
         // The function finds x and y on its stack and only adds 0.5, so its three results are x,
         // y and 0.5: red grows to the right, green upwards, and blue stays. /Matrix spreads the
         // unit square over 20 to 180.
         return Shaded("<</ShadingType 1 /ColorSpace /DeviceRGB /Matrix [160 0 0 160 20 20] /Function " +
                       f.addStream("/FunctionType 4 /Domain [0 1 0 1] /Range [0 1 0 1 0 1]", "{0.5}") + ">>");
     }},
    {"triangle_mesh",
     [](PdfBuilder& f) {
         // Each corner is a flag, one byte for x and for y, and three for the colour. /Decode
         // keeps coordinates as they are, so C010 is the point 192 16. The stream is added without
         // Image, so the data must bring its own >.
         return Shaded(
             f.addStream("/ShadingType 4 /ColorSpace /DeviceRGB /BitsPerCoordinate 8 /BitsPerComponent 8 "
                         "/BitsPerFlag 8 /Decode [0 255 0 255 0 1 0 1 0 1] /Filter /ASCIIHexDecode",
                         "00 1010 FF0000 00 C010 00FF00 00 60C0 0000FF>"));
     }},
    {"patch_mesh",
     [](PdfBuilder& f) {
         // After the flag come twelve control points round the edge, then four colours. Points 1,
         // 4, 7 and 10 are the corners, 32 32, 32 176, 176 176 and 176 32, and take red, green,
         // blue and yellow in that order.
         return Shaded(f.addStream(
             "/ShadingType 6 /ColorSpace /DeviceRGB /BitsPerCoordinate 8 /BitsPerComponent 8 /BitsPerFlag 8 "
             "/Decode [0 255 0 255 0 1 0 1 0 1] /Filter /ASCIIHexDecode",
             "00 2020 0050 4080 20B0 50C0 80A0 B0B0 B080 B050 B020 8020 5020 FF0000 00FF00 0000FF FFFF00>"));
     }},
    {"few_tiles",
     [](PdfBuilder& f) -> TestPage {
         // Tiles are laid from the origin of the page and not from the path, so the rectangle that
         // starts at 10 10 cuts into the first ones.
         return {"/Pattern cs /P scn 10 10 180 180 re f", Pattern(f, 50, "1 0 0 rg 0 0 25 40 re f")};
     }},
    {"many_tiles",
     [](PdfBuilder& f) -> TestPage {
         // The slanted sides of the path cut through tiles of 20 units, and each tile has a
         // slanted edge of its own.
         return {"/Pattern cs /P scn 10 10 m 190 10 l 100 190 l f",
                 Pattern(f, 20, "0 0 1 rg 0 0 m 20 0 l 0 15 l f")};
     }},
    {"uncoloured_tiles_in_a_stroke",
     [](PdfBuilder& f) -> TestPage {
         // A tile of paint type 2 has only a shape. Its colour comes from the numbers before the
         // pattern's name, which is why /U names /DeviceRGB as the space beneath /Pattern.
         return {
             "/U CS 0 0.6 0 /P SCN 50 w 30 30 m 170 170 l S",
             "/ColorSpace <</U [/Pattern /DeviceRGB]>>" + Pattern(f, 20, "0 0 10 20 re f", "/PaintType 2")};
     }},
    {"pattern_through_a_stencil",
     [](PdfBuilder& f) -> TestPage {
         // The cm stands before the image, but a pattern keeps to the page's own coordinates. The
         // bands must stay 10 units high and not grow with the matrix of the stencil.
         return {"/Pattern cs /P scn 160 0 0 160 20 20 cm /I Do",
                 "/XObject <</I " + Stencil(f, "0F 0F F0 F0") + ">>" +
                     Pattern(f, 20, "1 0 0 rg 0 0 20 10 re f 0 0 1 rg 0 10 20 10 re f")};
     }},
    {"pattern_in_text",
     [](PdfBuilder& f) -> TestPage {
         return {"/Pattern cs /P scn " + Text(10, 40, "HE", "/Sans 130"),
                 Pattern(f, 20, "1 0 0 rg 0 0 20 15 re f")};
     }},
    {"group_opacity",
     [](PdfBuilder& f) -> TestPage {
         // The opacity belongs to the finished group and not to its items. Where the squares
         // overlap, from 70 to 130, the blue one hides the red one completely before the result is
         // halved over the green bar.
         return {"0 1 0 rg 0 90 200 20 re f /H gs /G Do",
                 "/ExtGState <</H <</ca 0.5>>>> /XObject <</G " +
                     Group(f, "", "1 0 0 rg 20 20 110 110 re f 0 0 1 rg 70 70 110 110 re f") + ">>"};
     }},
    {"isolated_or_not",
     [](PdfBuilder& f) -> TestPage {
         // Yellow multiplied with the cyan behind it gives green. An isolated group starts from
         // nothing, so its box stays yellow; the other sees the cyan bar and turns green there.
         const std::string multiply = "/ExtGState <</M <</BM /Multiply>>>>",
                           box = "/M gs 1 1 0 rg 20 20 60 160 re f";
         return {"0 1 1 rg 0 60 200 80 re f /A Do 1 0 0 1 100 0 cm /B Do",
                 "/XObject <</A " + Group(f, "/I true", box, multiply) + "/B " + Group(f, "", box, multiply) +
                     ">>"};
     }},
    {"luminosity_mask",
     [](PdfBuilder& f) -> TestPage {
         // The mask lets red through fully from 20 to 100, at 0.4 up to 150 and not at all after
         // that. Where the mask's group paints nothing, its luminosity is 0, so the rest of the
         // page stays white.
         return {"/K gs 1 0 0 rg 0 0 200 200 re f",
                 "/ExtGState <</K <</SMask <</S /Luminosity /G " +
                     Group(f, "/CS /DeviceGray",
                           "1 g 20 20 80 160 re f 0.4 g 100 20 50 160 re f 0 g 150 20 30 160 re f") +
                     ">>>>>>"};
     }},
    {"inverted_alpha_mask",
     [](PdfBuilder& f) -> TestPage {
         // /TR maps an alpha of 0 to 1 and of 1 to 0. The square that the group paints therefore
         // becomes a hole in the blue, and the part it leaves empty is shown.
         return {"/K gs 0 0 1 rg 20 20 160 160 re f",
                 "/ExtGState <</K <</SMask <</S /Alpha /TR <</FunctionType 2 /Domain [0 1] /C0 [1] /C1 [0] "
                 "/N 1>> /G " +
                     Group(f, "", "0 g 60 60 80 80 re f") + ">>>>>>"};
     }},
    {"blend_modes",
     [](PdfBuilder&) -> TestPage {
         // Two coloured columns and a white strip from 180 to 200 form the backdrop, so each mode
         // meets three colours. The last rg sets the colour of the bars, and the /ExtGState
         // dictionary stays open until the loop has filled it.
         TestPage page{"0.8 0.3 0.1 rg 0 0 90 200 re f 0.2 0.6 0.9 rg 90 0 90 200 re f 0.3 0.8 0.6 rg ",
                       "/ExtGState <<"};
         int y = 0;
         // Thirteen bars of 13 units reach up to 169, so two more would still fit on the page. Hue
         // and Saturation are missing on purpose; PdfBlending checks them against calculated
         // colours.
         for (const std::string mode :
              {"Multiply", "Screen", "Overlay", "Darken", "Lighten", "ColorDodge", "ColorBurn", "HardLight",
               "SoftLight", "Difference", "Exclusion", "Color", "Luminosity"}) {
             page.content += "/" + mode + " gs 0 " + std::to_string(13 * y++) + " 200 13 re f ";
             page.resources += "/" + mode + " <</BM /" + mode + ">>";
         }
         page.resources += ">>";
         return page;
     }},
    {"standard_fonts",
     [](PdfBuilder&) -> TestPage {
         return {Text(5, 140, "Sans", "/Sans 60") + Text(5, 80, "Serif", "/Serif 60") + "1 0 0 rg " +
                 Text(5, 20, "Mono", "/Mono 60")};
     }},
    {"text_modes",
     [](PdfBuilder&) -> TestPage {
         // Mode 3 must leave no trace of its word. Mode 7 adds the letters to the clip, so the red
         // rectangle at the end appears only inside them; it has to come last, as the clip stays
         // in force.
         return {"4 w 0 0 1 RG 1 Tr " + Text(5, 140, "Line", "/Sans 70") + "3 Tr " +
                 Text(5, 80, "None", "/Sans 70") + "7 Tr " + Text(5, 10, "Clip", "/Sans 90") +
                 "1 0 0 rg 0 0 200 60 re f"};
     }},
    {"turned_text",
     [](PdfBuilder&) -> TestPage {
         return {"BT /Serif 60 Tf 70 Tz 0.7 0.7 -0.7 0.7 50 10 Tm (Turned) Tj ET"};
     }},
    {"truetype_font",
     [](PdfBuilder& f) {
         return InFont(
             f.add("<</Type /Font /Subtype /TrueType /BaseFont /Own /Encoding /WinAnsiEncoding " + Widths() +
                   Descriptor("/FontFile2 " + f.addStream("", ReadTestFile(kTrueTypeFile))) + ">>"));
     }},
    {"cid_font",
     [](PdfBuilder& f) {
         // No /CIDToGIDMap is given, so each CID is used directly as the number of a glyph in the
         // font file.
         const std::string glyphs =
             "<</Type /Font /Subtype /CIDFontType2 /BaseFont /Own /CIDSystemInfo <</Registry (Adobe) "
             "/Ordering (Identity) /Supplement 0>> /DW 700 " +
             Descriptor("/FontFile2 " + f.addStream("", ReadTestFile(kTrueTypeFile))) + ">>";
         // Identity-H reads two bytes for each character, so the string has to be hex: it shows
         // the glyphs 36, 37 and 38.
         return InFont(
             f.add("<</Type /Font /Subtype /Type0 /BaseFont /Own /Encoding /Identity-H /DescendantFonts [" +
                   glyphs + "]>>"),
             "<002400250026>");
     }},
    {"opentype_font",
     [](PdfBuilder& f) {
         const std::string program = f.addStream(
             "/Subtype /OpenType", ReadTestFile("/usr/share/fonts/opentype/urw-base35/URWBookman-Demi.otf"));
         return InFont(f.add("<</Type /Font /Subtype /Type1 /BaseFont /Own /Encoding /WinAnsiEncoding " +
                             Widths() + Descriptor("/FontFile3 " + program) + ">>"));
     }},
    {"type1_font",
     [](PdfBuilder& f) {
         const std::string program =
             f.addStream("", ReadTestFile("/usr/share/fonts/type1/urw-base35/C059-BdIta.t1"));
         return InFont(f.add("<</Type /Font /Subtype /Type1 /BaseFont /Own /Encoding /WinAnsiEncoding " +
                             Widths() + Descriptor("/FontFile " + program) + ">>"));
     }},
    {"type3_stencil",
     [](PdfBuilder& f) {
         // A glyph that begins with d1 gives only a shape and takes the colour of the text, for
         // its rectangle as well as for the stencil inside it.
         TestPage page = InFont(Type3(f,
                                      "700 0 0 0 600 800 d1 0 0 200 800 re f 400 0 0 400 200 0 cm BI /W 8 /H "
                                      "2 /IM true /F /AHx ID 0F F0> EI"));
         // The green goes before the text so that both the shape and the stencil in each glyph
         // have to pick it up.
         page.content = "0 0.5 0 rg " + page.content;
         return page;
     }},
    {"type3_coloured",
     [](PdfBuilder& f) { return InFont(Type3(f, "700 0 d0 0 0 200 800 re f 1 0 0 rg 200 0 400 300 re f")); }},
    {"annotation",
     [](PdfBuilder&) -> TestPage {
         // The content is empty, so all that is seen comes from the annotation. It has no
         // appearance stream either: the renderer must build the square from its fill colour,
         // border colour and border width.
         return {"", "",
                 "/Annots [<</Type /Annot /Subtype /Square /Rect [30 30 170 120] /IC [0 1 0] /C [1 0 0] /BS "
                 "<</W 10>>>>]"};
     }},
};

// Coarse enough that it does not matter on which side of a pixel an edge falls.
PixelBlockPtr Coarse(const PixelBlockPtr& pixels) {
    // Pictures of different sizes become comparable, since each ends at 50 by 50. From a side of
    // 800, one coarse pixel stands for 16 by 16 pixels.
    EngineBitmap picture, coarse;
    // The picture only borrows the pixels, so the caller's block has to live until the copy below
    // is done.
    picture.setPixels(pixels, Ownership::borrowed);
    picture.scaledCopyTo(50, 50, coarse);
    return coarse.pixels();
}

// Runs pdftoppm on a temporary copy of the file and converts its PPM output to the engine's pixels
// of 16 bits. The longer side is 800 pixels, whatever the size of the page.
PixelBlockPtr DrawnByPoppler(const std::string& file) {
    const TestFolder folder;
    WriteTestFile(folder / "page.pdf", file);
    // The space at the end of "page.pdf " separates the two arguments in the command. -singlefile
    // keeps a page number out of the output's name, so it is exactly page.ppm. An ASSERT cannot be
    // used here, because it needs a function that returns nothing.
    EXPECT_EQ(
        std::system(("pdftoppm -cropbox -scale-to 800 -singlefile " + folder / "page.pdf " + folder / "page")
                        .c_str()),
        0);
    std::istringstream ppm(ReadTestFile(folder / "page.ppm"));
    std::string magic;
    // Exactly one whitespace byte parts the greatest channel value from the binary data. The get()
    // after the header takes that byte; without it each channel would be read one byte too early.
    int width = 0, height = 0, top = 0;
    (ppm >> magic >> width >> height >> top).get();
    const PixelBlockPtr pixels = DibCreateEngine(width, height);
    for (int i = 0; i < width * height; ++i) {
        char rgb[3];
        ppm.read(rgb, 3);
        pixels->row16(i / width)[i % width] = NearestRgb565(rgb[0], rgb[1], rgb[2]);
    }
    return pixels;
}

class PdfDrawing : public testing::TestWithParam<Feature> {};

TEST_P(PdfDrawing, LooksAsInPopplerAtEveryZoomAndOnTheDirectDevice) {
    PdfBuilder file;
    file.addPage(GetParam().make(file));
    OpenPdf pdf(file.bytes());
    const PixelBlockPtr expected = Coarse(DrawnByPoppler(pdf.bytes));
    // A page that both renderers leave empty would match perfectly and prove nothing. More than 2%
    // of the 2500 coarse pixels, that is over 50, must therefore differ from white.
    const PixelBlockPtr blank = DibCreateEngine(50, 50);
    DibFill(*blank, 0xFFFFFF);
    ASSERT_GT(ShareOfDifferentPixels(*expected, *blank, 40), 0.02);

    // 800 is the size of poppler's picture; the others show that the result does not depend on the
    // zoom. The limit of 0.005 allows at most 12 of the 2500 coarse pixels to differ.
    for (const int32_t side : {800, 400, 1200})
        EXPECT_LT(ShareOfDifferentPixels(*Coarse(pdf.renderer.renderPage(1, {side, side})), *expected, 40),
                  0.005)
            << side << " pixels";

    // The second half draws the same page straight to a canvas. The recording serves here only for
    // the width of the page: 200 units give a scale of 800 / 200 = 4.
    const auto recorded = pdf.renderer.recordPage(1);
    Canvas canvas(NewScreenPixels({800, 800}));
    canvas.drawColor(kWhite);
    const double scale = 800.0 / recorded->size.width;
    PdfTypefaceCache fonts;
    Layer page(pdf.renderer.getPageDrawer().contextFor(canvas, {scale, 0, 0, 0, scale, 0}),
               canvas.target()->bounds());
    SkiaOutputDev(page.context()).displayPage({pdf.document.file().core(), fonts});
    // The comparison reads the canvas, so the layer has to be painted onto it first.
    page.paintDown({});
    // Both pictures are the engine's own and have the same size, so they are compared without
    // Coarse and with a stricter limit: fewer than 640 of the 640,000 pixels may differ.
    EXPECT_LT(ShareOfDifferentPixels(*canvas.target(), *pdf.renderer.renderPage(1, {800, 800}), 16), 0.001);
}

// The names appear in the test list, for example as
// Features/PdfDrawing.LooksAsInPopplerAtEveryZoomAndOnTheDirectDevice/dashes, so one feature can
// be run with a filter.
INSTANTIATE_TEST_SUITE_P(Features, PdfDrawing, testing::ValuesIn(kFeatures),
                         [](const auto& test) { return test.param.name; });

// Poppler strokes text with black in place of a pattern.
TEST(PdfPatterns, TextIsStrokedWithThem) {
    PdfBuilder file;
    // Both ends of the gradient are the same blue. A stroke with this pattern must therefore look
    // like one with plain blue, which makes the first two pages a usable reference.
    const std::string shade =
        "/Shade <</PatternType 2 /Shading <</ShadingType 2 /ColorSpace /DeviceRGB /Coords [0 0 200 0] "
        "/Function "
        "<</FunctionType 2 /Domain [0 1] /C0 [0 0 1] /C1 [0 0 1] /N 1>>>>>>";
    // Each has text that is stroked with the other pattern.
    const auto tiles = [&](const std::string& side) {
        // The tile is filled with blue and its letter is stroked in blue as well, so it ends as a
        // plain blue cell. The pattern used inside it is listed in its own resources, because a
        // tile does not rely on those of the page.
        return file.addStream("/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 " + side + side +
                                  "] /XStep " + side + "/YStep " + side + "/Resources <</Pattern <<" + shade +
                                  ">> /Font <</Sans <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>>>>>",
                              "0 0 1 rg 0 0 90 90 re f /Pattern CS /Shade SCN 1 Tr " + Text(1, 1, "o"));
    };
    const std::string patterns =
        "/Pattern <<" + shade + "/Small " + tiles("9 ") + "/Large " + tiles("90 ") + ">>";
    // The plain colour must stay first, because the loop over the pages takes the first two as the
    // reference for the rest.
    const char* const strokes[] = {"0 0 1 RG", "/Pattern CS /Shade SCN", "/Pattern CS /Small SCN",
                                   "/Pattern CS /Large SCN"};
    for (const char* stroke : strokes) {
        // Each stroke gives two pages, first stroked text and then filled and stroked text. The
        // word "after" is filled in red, so a pattern or mode that lingers after the stroke would
        // spoil it.
        for (const char* mode : {" 1 Tr ", " 2 Tr "})
            file.addPage({std::string(stroke) + mode + "1 0 0 rg 6 w " + Text(10, 60, "ABC", "/Sans 80") +
                              "0 Tr " + Text(10, 10, "after", "/Sans 40"),
                          patterns});
    }
    OpenPdf pdf(file.bytes());
    // Pages 3 to 8 use patterns. Odd pages hold stroked text and are compared with page 1, even
    // ones with page 2.
    for (int32_t page = 3; page <= 2 * std::ssize(strokes); ++page) {
        const PixelBlockPtr plain = pdf.renderer.renderPage(page % 2 == 1 ? 1 : 2, {200, 200});
        EXPECT_LT(ShareOfDifferentPixels(*pdf.renderer.renderPage(page, {200, 200}), *plain, 60), 0.01)
            << page;
    }
    // Text stroked with a pattern must still be found as text, once and in its order on the page.
    EXPECT_EQ(pdf.renderer.getPageText(3), U"ABC\nafter\n");
}

// Poppler has these two wrong; the colours are worked out from ISO 32000-1 11.3.5.3.
TEST(PdfBlending, HueAndSaturation) {
    OpenPdf pdf(PdfOf(
        {{"0.8 0.3 0.1 rg 0 0 200 200 re f 0.3 0.8 0.6 rg /H gs 0 0 100 200 re f /S gs 100 0 100 200 re f",
          "/ExtGState <</H <</BM /Hue>> /S <</BM /Saturation>>>>"}}));
    // The page is squeezed into two pixels, one for each half, so each blend mode ends in a single
    // colour.
    const PixelBlockPtr page = pdf.renderer.renderPage(1, {2, 1}), expected = DibCreateEngine(2, 1);
    // Hue: the source gets the backdrop's saturation of 0.7, which makes 0, 0.7, 0.42, and then
    // its luminosity of 0.428. That pushes red to -0.031, and clipping it back gives about 0,
    // 0.652, 0.391, or 0, 166, 100 in bytes.
    expected->row16(0)[0] = NearestRgb565(0, 166, 100);
    // Saturation: the backdrop is brought to the source's saturation of 0.5, which makes 0.5,
    // 0.143, 0. Raising it to its former luminosity of 0.428 adds 0.194 to each channel and gives
    // 177, 86, 49.
    expected->row16(0)[1] = NearestRgb565(177, 86, 49);
    EXPECT_EQ(ShareOfDifferentPixels(*page, *expected, 9), 0);
}

// Poppler draws them like other groups. The inner group must not clear the space between its two boxes.
TEST(PdfBlending, AnItemOfAKnockoutGroupReplacesThoseUnderItAndBlendsWithTheBackdrop) {
    PdfBuilder file;
    const std::string inner = Group(file, "", "0 g 0 0 20 20 re f 180 180 20 20 re f"),
                      grey = Group(file, "/CS /DeviceGray", "0.5 g 0 0 200 200 re f"),
                      looks = "/XObject <</I " + inner +
                              ">> /ExtGState <</H <</ca 0.5>> /M <</BM /Multiply>> " +
                              "/S <</SMask <</S /Luminosity /G " + grey + ">>>>>>",
                      content = "/H gs 1 0 0 rg 0 0 150 150 re f 0 0 1 rg 50 50 150 150 re f /I Do";
    // Both variants swap the first two characters, the name of the graphics state, so the content
    // has to begin with /H.
    std::string multiplied = content, masked = content;
    multiplied.replace(0, 2, "/M");
    masked.replace(0, 2, "/S");
    // The backdrop is 0.6 1 0.6. Half red over it gives 0.8 0.5 0.3, or 204, 128, 77, whether the
    // half comes from /ca or from the grey mask. Multiplied, red becomes 0.6 0 0, but in an
    // isolated group it has no backdrop and stays pure.
    const struct {
        std::string entries, content;
        uint16_t red, blue;  // where each is seen alone; both are under the inner group
    } cases[] = {
        {"/K true", content, NearestRgb565(204, 128, 77), NearestRgb565(77, 128, 204)},
        {"/K true /I true", content, NearestRgb565(204, 128, 77), NearestRgb565(77, 128, 204)},
        {"/K true", masked, NearestRgb565(204, 128, 77), NearestRgb565(77, 128, 204)},
        {"/K true", multiplied, NearestRgb565(153, 0, 0), NearestRgb565(0, 0, 153)},
        {"/K true /I true", multiplied, NearestRgb565(255, 0, 0), NearestRgb565(0, 0, 255)},
    };
    for (const auto& test : cases)
        file.addPage({"0.6 1 0.6 rg 0 0 200 200 re f /G Do",
                      "/XObject <</G " + Group(file, test.entries, test.content, looks) + ">>"});
    OpenPdf pdf(file.bytes());
    // Page n belongs to cases[n - 1], so the 5 has to follow the number of cases.
    for (int32_t page = 1; page <= 5; ++page) {
        const PixelBlockPtr pixels = pdf.renderer.renderPage(page, {200, 200}),
                            expected = DibCreateEngine(2, 1), seen = DibCreateEngine(2, 1);
        // One pixel is one unit and rows count from the top. Row 170, column 30 lies in the red
        // square alone; row 100, column 100 lies where blue covers red, and no red may be left
        // there.
        seen->row16(0)[0] = pixels->row16(170)[30];
        seen->row16(0)[1] = pixels->row16(100)[100];
        expected->row16(0)[0] = cases[page - 1].red;
        expected->row16(0)[1] = cases[page - 1].blue;
        EXPECT_EQ(ShareOfDifferentPixels(*seen, *expected, 9), 0) << page;
    }
}

TEST(PdfBlending, ALayerWithoutRoomIsDrawnInBands) {
    constexpr int32_t kSide = 1200;
    PdfBuilder file;
    // The two boxes overlap from 80 to 120, so at half opacity a band whose items were blended one
    // by one would differ from the reference.
    const std::string group = Group(file, "", "1 0 0 rg 0 0 120 200 re f 0 0 1 rg 80 30 120 140 re f");
    file.addPage({"0 1 0 rg 0 0 200 100 re f /H gs /G Do",
                  "/XObject <</G " + group + ">> /ExtGState <</H <</ca 0.5>>>>"});
    OpenPdf pdf(file.bytes());
    const PixelBlockPtr expected = pdf.renderer.renderPage(1, {kSide, kSide});
    // The limit is set only after the reference has been drawn with normal room. It leaves 3 bytes
    // for each of the 1200 * 1200 pixels, 4,320,000 in all, and the result must still match
    // exactly.
    const ScopedValue limit(g_HeapAccount.limit, g_HeapAccount.used() + 3 * kSide * kSide);
    EXPECT_EQ(ShareOfDifferentPixels(*pdf.renderer.renderPage(1, {kSide, kSide}), *expected, 0), 0);
}

TEST(PdfBlending, TheClipOfAnItemInAKnockoutGroupEndsWithTheItem) {
    PdfBuilder file;
    // The blue triangle is clipped and the red that follows is not. As the later item replaces the
    // earlier one in a knockout group, the triangle must vanish; a clip that outlived its Q would
    // confine the red to it.
    const std::string content =
        "q 20 20 m 100 20 l 20 100 l h W n 0 0 1 rg 0 0 200 200 re f Q /H gs 1 0 0 rg 0 0 200 200 re f";
    file.addPage({"/G Do", "/XObject <</G " +
                               Group(file, "/K true", content, "/ExtGState <</H <</ca 0.5>>>>") + ">>"});
    // Half red over white paper is 1 0.5 0.5, so a plain page in this colour is the expected
    // picture.
    file.addPage({"1 0.5 0.5 rg 0 0 200 200 re f"});
    OpenPdf pdf(file.bytes());
    const PixelBlockPtr page = pdf.renderer.renderPage(1, {200, 200}),
                        expected = pdf.renderer.renderPage(2, {200, 200});
    EXPECT_EQ(ShareOfDifferentPixels(*page, *expected, 9), 0);
}

TEST(PdfImages, AnImageThatCannotBeHeldCostsOnlyItself) {
    PdfBuilder file;
    // At three bytes a pixel this would be 1.2 * 10^19 bytes, more than a signed 64 bit number
    // holds, while the stream has a single byte.
    const std::string huge =
        Image(file, "/Width 2000000000 /Height 2000000000 /ColorSpace /DeviceRGB /BitsPerComponent 8", "00");
    file.addPage(
        {"q 100 0 0 100 0 0 cm /I Do Q 1 0 0 rg 100 100 100 100 re f", "/XObject <</I " + huge + ">>"});
    OpenPdf pdf(file.bytes());
    // At half a pixel for each unit, row 25 and column 75 are the middle of the red square, which
    // is drawn after the image.
    EXPECT_EQ(pdf.renderer.renderPage(1, {100, 100})->row16(25)[75], RgbToRgb565(255, 0, 0));
}

TEST(PdfImages, AnImageIsKeptOnceAndNoFinerThanItCanBeShown) {
    PdfBuilder file;
    // The data has no filter, so its length must be exactly 1000 * 1000 bytes, one for each pixel.
    const std::string image =
        file.addStream("/Subtype /Image /Width 1000 /Height 1000 /ColorSpace /DeviceGray /BitsPerComponent 8",
                       std::string(1'000'000, '\x40'));
    std::string content;
    for (int i = 0; i < 9; ++i) content += "q 20 0 0 20 " + std::to_string(20 * i) + " 0 cm /I Do Q ";
    file.addPage({content, "/XObject <</I " + image + ">>"});
    OpenPdf pdf(file.bytes());
    // One full copy would take 1,000,000 bytes. The limit can be met only if the image is scaled
    // down for its squares of 20 units.
    EXPECT_LT(pdf.renderer.recordPage(1)->bytes, 40'000u);
    // Column 85 is x = 170, inside the ninth and last square from 160 to 180, so the repeated uses
    // are drawn too.
    EXPECT_EQ(pdf.renderer.renderPage(1, {100, 100})->row16(95)[85], NearestRgb565(0x40, 0x40, 0x40));
}

TEST(PdfColours, RedStaysRedAndAGradientHasNoBands) {
    PdfBuilder file;
    const std::string red =
        Image(file, "/Width 1 /Height 1 /ColorSpace /DeviceRGB /BitsPerComponent 8", "FF0000");
    // Red is drawn in three ways: as a path from 0 to 50, as an image from 50 to 100, and as a
    // large letter to the right of them.
    file.addPage({"1 0 0 rg 0 0 50 200 re f q 50 0 0 200 50 0 cm /I Do Q " + Text(110, 20, "I", "/Sans 220"),
                  "/XObject <</I " + red + ">>"});
    file.addPage(
        Shaded("<</ShadingType 2 /ColorSpace /DeviceGray /Coords [0 0 200 0] /Function <</FunctionType 2 "
               "/Domain [0 1] /C0 [0.5] /C1 [0.53] /N 1>>>>"));
    OpenPdf pdf(file.bytes());
    const PixelBlockPtr page = pdf.document.renderPageFitted(1, {100, 100})->pixels();
    // The columns stand for x = 25, 75 and about 141, one in each kind of red. 0xF800 is full red
    // with no green or blue, and no tolerance is given.
    for (const int32_t x : {12, 37, 70}) EXPECT_EQ(page->row16(50)[x], 0xF800) << x;

    // The whole gradient is about one step of five bits.
    const PixelBlockPtr gradient = pdf.renderer.renderPage(2, {16, 4});
    std::set<int> levels;
    // Each block of 4 by 4 pixels is added up, as single pixels have only two levels to choose
    // from. Plain rounding would change level at one column and give at most three different sums;
    // four need the levels to be mixed in growing shares.
    for (int32_t left = 0; left < 16; left += 4) {
        int sum = 0;
        for (int32_t i = 0; i < 16; ++i) sum += gradient->row16(i / 4)[left + i % 4] >> 11;
        levels.insert(sum);
    }
    EXPECT_EQ(levels.size(), 4u);
}

TEST(PdfPaths, RectanglesThatTouchHaveNoGapBetweenThem) {
    std::string content;
    // The step is 2.045 and the width 2.04, but positions are printed with two decimals.
    // Neighbours therefore meet exactly or leave 0.01 unit between them, as rounding in real files
    // does.
    for (double x = 5; x < 190; x += 2.045) {
        char rectangle[64];
        std::snprintf(rectangle, sizeof rectangle, "%.2f 5 2.04 190 re f ", x);
        content += rectangle;
    }
    OpenPdf pdf(PdfOf({{content}}));
    // The odd step between sizes lets the edges fall at many different places within a pixel.
    for (int32_t size = 150; size < 400; size += 7) {
        const PixelBlockPtr drawn = pdf.renderer.renderPage(1, {size, size});
        // The middle row is read from 5% to 95% of the width, about 10 to 190 units. The
        // rectangles reach from 5 to beyond 191, so each pixel in the span has to be fully black.
        const std::span row(drawn->row16(size / 2) + size / 20, size * 9 / 10);
        EXPECT_EQ(std::ranges::count(row, 0), std::ssize(row)) << size;
    }
}

// Such as the marks of a highlighter on neighbouring words.
TEST(PdfPaths, RectanglesThatTouchAreNotDarkerWhereTheyMeet) {
    // With Multiply, a pixel painted by two neighbours would become darker than the grey around
    // it, so an edge inside a pixel must not be counted twice.
    std::string content = "/M gs 0.5 g ";
    for (int x = 0; x < 200; x += 8) content += std::to_string(x) + " 0 8 200 re f ";
    OpenPdf pdf(PdfOf({{content, "/ExtGState <</M <</BM /Multiply>>>>"}}));
    for (int32_t size = 150; size < 400; size += 7) {
        const PixelBlockPtr drawn = pdf.renderer.renderPage(1, {size, size});
        const std::span row(drawn->row16(size / 2), size);
        // The first pixel lies wholly inside the first rectangle at each of these sizes, so it
        // gives the colour that the whole row must have.
        EXPECT_EQ(std::ranges::count(row, row[0]), size) << size;
    }
}

TEST(PdfFonts, EveryBuiltinGlyphCoversWhatItsCurvesDo) {
    using enum StandardFontName;
    StandardFontSet fonts;
    Canvas canvas(NewScreenPixels({1, 1}));
    // The slanted Helvetica and Courier faces are left out of this list; two of them are checked
    // by their widths at the end.
    for (const StandardFontName name :
         {courier, courierBold, helvetica, helveticaBold, symbol, timesBold, timesRoman, zapfDingbats}) {
        const auto curves = fonts.installedFont(name);
        for (uint8_t code = '!'; code <= '~'; ++code) {
            // Odd codes are drawn small with a shift of 0.25 or 0.75, even ones large with 0 or
            // 0.5, so one pass covers both sizes and four positions within a pixel.
            const double size = code % 2 ? 13.3 : 50, shift = code % 4 / 4.0;
            const Coverage own = fonts.getFont(name).renderGlyph(code, size, shift);
            // Using the glyph's own area gives both results the same layout, so their values can
            // be compared index by index.
            const Coverage expected = canvas.coverageOf(curves->outline(curves->glyphOf(code)),
                                                        {size, 0, shift, 0, size, 0}, own.area);
            ASSERT_FALSE(own.values.empty()) << int(name) << " " << code;
            for (size_t i = 0; i < own.values.size(); ++i)
                ASSERT_NEAR(own.values[i], expected.values[i], 64) << int(name) << " " << code;
        }
    }
    const auto width = [&](StandardFontName name, uint8_t code) {
        return fonts.getFont(name).outline(code).bounds().width();
    };
    EXPECT_EQ(width(courierOblique, '_'), width(courier, '_'));
    EXPECT_NEAR(width(helveticaOblique, 'I'), width(helvetica, 'I') + 0.21 * 0.73, 0.01);
}

TEST(PdfFonts, TheStandardFontsNeedNothingInstalled) {
    OpenPdf pdf(PdfOf({{Text(5, 140, "Sans \\256", "/Sans 50") + "0.9 0.3 -0.3 0.9 0 0 cm " +
                        Text(30, 30, "Serif", "/Serif 60")}}));
    // No fonts are found in this folder, so the page can use only what the engine carries.
    // Recording with this cache, and not through pdf.renderer, keeps installed fonts out.
    PdfTypefaceCache bare(StandardFontSet("/nowhere/"));
    const RecordedPage page = RecordPage({pdf.document.file().core(), bare});
    const PixelBlockPtr drawn = pdf.renderer.getPageDrawer().renderAll(page, {400, 400});
    EXPECT_LT(ShareOfDifferentPixels(*Coarse(drawn), *Coarse(DrawnByPoppler(pdf.bytes)), 40), 0.005);
}

// Phones know no other fonts for it.
TEST(PdfFonts, AStandardFontStandsInForOneOfTheSameKind) {
    using enum StandardFontName;
    // A family known by its name outweighs the flags: ArialMT stays Helvetica although it is
    // marked as serif. The flags decide for MIonic, and with neither a known name nor a flag, as
    // for Ubuntu, the result is Helvetica.
    const std::tuple<std::string_view, FontLook, StandardFontName> kFonts[] = {
        {"ArialMT", {.isSerif = true}, helvetica},
        {"ABCDEF+Arial-BoldItalicMT", {}, helveticaBoldOblique},
        {"Verdana,Bold", {}, helveticaBold},
        {"TimesNewRomanPSMT", {}, timesRoman},
        {"MonotypeCorsiva", {.isSerif = true, .isItalic = true}, timesItalic},
        {"CourierNewPS-ItalicMT", {.isSerif = true}, courierOblique},
        {"MIonic", {.isSerif = true, .isBold = true}, timesBold},
        {"Ubuntu", {}, helvetica},
    };
    for (const auto& [name, flags, expected] : kFonts)
        EXPECT_EQ(StandardFontLike(LookOfFont(name, flags)), expected) << name;
}

// The resource has the same name as the base font, so a page selects it with that name. Extra
// entries follow the name directly and must begin with a slash or a space.
std::string FontNamed(const std::string& name, const std::string& entries = {}) {
    return "/" + name + " <</Type /Font /Subtype /Type1 /BaseFont /" + name + entries + ">>";
}

TEST(PdfFonts, SymbolsAreShownWhateverEncodingTheirFontClaims) {
    const auto drawn = [](const std::string& encoding) {
        const TestPage page{
            .content = Text(5, 140, "abc", "/Symbol 50") + Text(5, 40, "4lm", "/ZapfDingbats 50"),
            .fonts = FontNamed("Symbol", encoding) + FontNamed("ZapfDingbats", encoding)};
        return OpenPdf(PdfOf({page})).renderer.renderPage(1, {200, 200});
    };
    EXPECT_EQ(ShareOfDifferentPixels(*drawn("/Encoding /WinAnsiEncoding"), *drawn(""), 0), 0);
}

TEST(PdfFonts, SymbolsNeedNothingInstalled) {
    // /Named is Symbol again, but its /Differences give the codes 97 to 99, the letters abc, to
    // other glyphs. It must look different from the first line and still need no installed font.
    const TestPage page{
        .content = Text(5, 140, "abc", "/Symbol 50") + Text(5, 80, "4lm", "/ZapfDingbats 50") +
                   Text(5, 20, "abc", "/Named 50") + Text(100, 20, "l\\374", "/Wingdings 50"),
        .fonts = FontNamed("Symbol") + FontNamed("ZapfDingbats") + FontNamed("Wingdings") +
                 "/Named <</Type /Font /Subtype /Type1 /BaseFont /Symbol /Encoding <</Differences [97 /Omega "
                 "/parenlefttp /copyrightserif]>>>>"};
    OpenPdf pdf(PdfOf({page}));
    // The same page is recorded once with each cache, so the only difference between the two
    // pictures is where the glyphs come from.
    PdfTypefaceCache installed, bare(StandardFontSet("/nowhere/"));
    const auto drawn = [&](PdfTypefaceCache& fonts) {
        const RecordedPage recorded = RecordPage({pdf.document.file().core(), fonts});
        return Coarse(pdf.renderer.getPageDrawer().renderAll(recorded, {400, 400}));
    };
    EXPECT_LT(ShareOfDifferentPixels(*drawn(bare), *drawn(installed), 40), 0.005);
}

TEST(PdfFonts, SymbolsOfFontsThatAreNotEmbeddedAreNoLetters) {
    const TestPage page{
        .content = Text(5, 140, "\\247l", "/Wingdings-Regular 50") + Text(5, 40, "4", "/Webdings 50"),
        .fonts = FontNamed("Wingdings-Regular") + FontNamed("Webdings")};
    OpenPdf pdf(PdfOf({page}));
    EXPECT_EQ(pdf.renderer.getPageText(1), U"▪●\n▶\n");
    // A disc, and not the letter at its code.
    const PixelBlockPtr drawn = pdf.renderer.renderPage(1, {200, 200});
    // Row 40 is 20 units above the baseline at 140. More than 15 black pixels there need a broad
    // shape, which the thin stem of an l would not give.
    EXPECT_GT(std::ranges::count(std::span(drawn->row16(200 - 160), 200), 0), 15);
}

// A font that is not embedded, and whose substitute has no Latin letters.
TEST(PdfFonts, JapaneseTextKeepsItsLatinLetters) {
    PdfBuilder file;
    file.addPage({.content = "BT /Mincho 100 Tf 20 60 Td <0057> Tj ET",
                  .fonts = "/Mincho <</Type /Font /Subtype /Type0 /BaseFont /HeiseiMin-W3 /Encoding "
                           "/UniJIS-UCS2-H /DescendantFonts [<</Type /Font /Subtype /CIDFontType0 /BaseFont "
                           "/HeiseiMin-W3 /DW 500 /CIDSystemInfo <</Registry (Adobe) /Ordering (Japan1) "
                           "/Supplement 2>>>>]>>"});
    OpenPdf pdf(file.bytes());
    PdfTypefaceCache bare(StandardFontSet("/nowhere/"));
    for (const PixelBlockPtr& drawn : {pdf.renderer.renderPage(1, {200, 200}),
                                       pdf.renderer.getPageDrawer().renderAll(
                                           RecordPage({pdf.document.file().core(), bare}), {200, 200})}) {
        // The set is sorted, so its first and last elements are the left and right edges of the
        // ink. With /DW 500 at size 100 the letter has 50 units, from x = 20 to 70.
        std::set<int32_t> columns;
        for (int32_t x = 0; x < 200; ++x) {
            for (int32_t y = 0; y < 200; ++y)
                if (drawn->row16(y)[x] == 0) columns.insert(x);
        }
        ASSERT_FALSE(columns.empty());
        EXPECT_NEAR(*columns.begin(), 21, 3);
        EXPECT_NEAR(*columns.rbegin(), 68, 3);  // narrowed to half an em
    }
}

TEST(PdfFonts, LettersThatASubstituteLacksComeFromTheFontsForTexts) {
    const TestPage page{.content = "BT /Sans2 100 Tf 20 60 Td <01> Tj ET",
                        .fonts = "/Sans2 <</Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding "
                                 "<</Type /Encoding /Differences [1 /uni0E01]>>>>"};  // a Thai letter
    const PixelBlockPtr drawn = OpenPdf(PdfOf({page})).renderer.renderPage(1, {200, 200});
    // This row is 20 units above the baseline at 60; black pixels in it show that the letter was
    // drawn and not dropped.
    EXPECT_GT(std::ranges::count(std::span(drawn->row16(200 - 80), 200), 0), 5);
}

// A font that is not embedded, and whose substitute has no table for vertical writing.
TEST(PdfFonts, SignsHaveTheirFormsInVerticalWriting) {
    // In vertical writing the sign hangs below the text position and is centred on it. From 100
    // 150 at size 100 it fills x 50 to 150 and y 150 to 50, which are rows 50 to 150 from the top.
    constexpr VxRect kCell{50, 50, 150, 150};
    // The places are in pixels from the top left. The full stop belongs in the upper right
    // quarter, the long vowel mark in an upright strip in the middle, and the opening bracket in
    // the lower half. In their horizontal forms they would lie elsewhere.
    const struct {
        const char* sign;
        VxRect place;
    } kCases[] = {{"3002", {100, 50, 150, 100}}, {"30FC", {85, 50, 115, 150}}, {"300C", {50, 100, 150, 150}}};
    for (const auto& [sign, place] : kCases) {
        PdfBuilder file;
        file.addPage({.content = std::string("BT /Mincho 100 Tf 100 150 Td <") + sign + "> Tj ET",
                      .fonts = "/Mincho <</Type /Font /Subtype /Type0 /BaseFont /HeiseiMin-W3 /Encoding "
                               "/UniJIS-UCS2-V /DescendantFonts [<</Type /Font /Subtype /CIDFontType0 "
                               "/BaseFont /HeiseiMin-W3 /CIDSystemInfo <</Registry (Adobe) /Ordering "
                               "(Japan1) /Supplement 2>>>>]>>"});
        const PixelBlockPtr drawn = OpenPdf(file.bytes()).renderer.renderPage(1, {200, 200});
        int inside = 0, outside = 0;
        for (int32_t y = kCell.top; y < kCell.bottom; ++y)
            for (int32_t x = kCell.left; x < kCell.right; ++x)
                if (drawn->row16(y)[x] == 0) ++(place.containsPoint({x, y}) ? inside : outside);
        EXPECT_GT(inside, 50) << sign;
        EXPECT_EQ(outside, 0) << sign;
    }
}

TEST(PdfFonts, ATrueTypeFontWithoutMetricsIsRepaired) {
    std::string font = ReadTestFile(kTrueTypeFile);
    const auto whole = Typeface::fromMemory(SharedBytes::borrowed(BytesOf(font)));
    const uint32_t glyph = whole->glyphOf('g');
    const size_t points = whole->readOutline(glyph).points().size();
    // The typefaces borrow their bytes. Changing a copy keeps the data behind the whole font
    // intact, and each buffer has to outlive the typeface made from it.
    std::string broken = font;
    // The first match is the tag in the table directory, which precedes the tables. The new tag
    // has the same length, so offsets stay right and only the table's name is lost.
    broken.replace(broken.find("hmtx"), 4, "xxxx");
    // If the damaged font could be loaded as it is, the rest of the test would not show any
    // repair.
    ASSERT_FALSE(Typeface::fromMemory(SharedBytes::borrowed(BytesOf(broken))));

    const std::vector<uint8_t> repaired = EmbeddedFontFile(BytesOf(broken));
    const auto typeface = Typeface::fromMemory(SharedBytes::borrowed(repaired));
    ASSERT_TRUE(typeface);
    // Equal numbers of points and almost the same left edge show that the glyph kept its shape and
    // did not move sideways for lack of its metrics.
    EXPECT_EQ(typeface->readOutline(glyph).points().size(), points);
    EXPECT_NEAR(typeface->readOutline(glyph).bounds().left, whole->readOutline(glyph).bounds().left, 0.05);
}

}  // namespace
}  // namespace kx::pdf
