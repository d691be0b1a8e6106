// The engine's fonts: finds and opens them, and says which one shows a character. Text producers use a
// CTextMeasure (text_measure.h); only the engine's start and end and the font lists need this.
//
// Fonts come from the app's list, else from the font folder. Without any, text is measured by the built-in
// width tables and drawn as boxes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace kx {

// The font names that are offered first, whether or not such fonts are installed.
constexpr std::u16string_view kDefaultFaceNames[] = {u"Times New Roman", u"Arial", u"Tahoma", u"Courier New",
                                                     u"Verdana"};

// Opens the fonts; the first use of a CTextMeasure does it too.
void CreateFontHandle();
// Closes the fonts and frees all glyphs.
void DestroyFontHandle();

// Where fonts are looked for, subfolders included. Takes effect when the fonts are opened next.
void SetFontFolder(std::string path);

// The default names, then those of the installed fonts that they don't stand for.
std::vector<std::u16string> EnumerateFaces();

}  // namespace kx
