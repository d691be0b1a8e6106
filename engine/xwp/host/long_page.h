// The continuous view: all text on one page that is as wide as the screen and as long as the text. Plain text
// and HTML begin there; other documents can move into it and back to their own pages. Lengths are twips.
#pragma once

#include <cstdint>

namespace kx {

class CPage;
class CWpDocument;

constexpr int32_t kLongPageHeight = 1683800;  // at first: a hundred sheets of A4
constexpr int32_t kLongPageMargin = 113;

// Gives the page its margins and its column.
void setupLongPage(CPage& page);

// Sets another width, after which all text must be laid out again. False when the width is unchanged.
bool fitLongPage(CWpDocument& document, int32_t width);
// After an undo: tables and pictures that come back from a narrower or wider screen get the width for this one.
// As above, all text must then be laid out again. False when there are none.
bool refitObjects(CWpDocument& document);
// Lays pending text out until it reaches this far down.
void composeLongPage(CWpDocument& document, int32_t bottom);
// The depth down to which the text is laid out.
int32_t getComposedBottom(const CWpDocument& document);

// Tables and pictures of the long page may be wider than the document's own pages, which are printed and
// saved. This makes room for them there: with narrower margins, and if these are not enough, on larger paper.
void fitOwnPages(CWpDocument& document);
enum class TextPages : uint8_t { own, endless };
// Moves the text to the endless page, or back to the document's own pages. The caller must lay it out.
void switchPageList(CWpDocument& document, TextPages to);

// While a document is written in a format that has pages, the tables and pictures of its long page that follow
// the column have the width for that of its own pages.
class ObjectsOnOwnPages {
public:
    explicit ObjectsOnOwnPages(const CWpDocument& document);
    ~ObjectsOnOwnPages();

    ObjectsOnOwnPages(const ObjectsOnOwnPages&) = delete;
    ObjectsOnOwnPages& operator=(const ObjectsOnOwnPages&) = delete;

private:
    const CWpDocument& m_document;
};

}  // namespace kx
