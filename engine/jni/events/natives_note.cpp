// The open note: its pages, the search for its objects, their texts, and the pen.

#include "engine/jni/events/channel_requests.h"
#include "engine/xwp/frame/note_object_types.h"

namespace kx {
namespace {

using enum EventCode;

// The page requests share NotePagesEvent and fill only the fields they need. A field that is not
// named keeps its default, so a handler may read only those that belong to its event code.
void AddPages(NativeTable& natives) {
    natives.add("ITavloPageInsert",
                [](int32_t after) { Post(insertNotePage, NotePagesEvent{.target = after}); });
    natives.add("ITavloPageInsertExt",
                [](int32_t after) { Post(insertPlainNotePage, NotePagesEvent{.target = after}); });
    natives.add("ITavloPageDelete", [](int32_t first, int32_t last) {
        Post(deleteNotePages, NotePagesEvent{.first = first, .last = last});
    });
    // A single page is sent as a range that starts and ends on it: page 4 becomes first 4 and last
    // 4. The parameters come with the target first, unlike those of the deletion.
    natives.add("ITavloPageDuplicate", [](int32_t target, int32_t page) {
        Post(duplicateNotePage, NotePagesEvent{.target = target, .first = page, .last = page});
    });
    natives.add("ITavloPageMove", [](int32_t target, int32_t first, int32_t last) {
        Post(moveNotePages, NotePagesEvent{.target = target, .first = first, .last = last});
    });
    natives.add<PostPlain<renewNotePage>>("ITavloClearAllObject");
    // Zoom and point travel in one event, so the view cannot be caught with the new zoom at the
    // old position.
    natives.add("ITavloSetZoomPos", [](int32_t zoom, Coordinate x, Coordinate y) {
        Post(viewPosition, ViewPositionEvent{.zoom = zoom, .point = {x, y}});
    });
    natives.add<PostNumber<showDrawingImage, bool>>("ITavloShowDrawingImage");
    natives.add<ExportPages<BEventProcess>>("ITavloExportPDF");
}

void AddSearches(NativeTable& natives) {
    using Mode = SearchObjectsEvent::Mode;
    // The app chooses the text, the object type and the mode itself here. The three searches below
    // call the same function with some of these arguments fixed.
    natives.add<SearchObjects<BEventProcess>>("ITavloSearchObject");
    natives.add("ITavloClipArtSearch", [](const std::string& name) {
        SearchObjects<BEventProcess>(name, kClipArtObject, Mode::clipArt);
    });
    // No object type is asked for, so 0 is passed and the mode alone tells this search from the
    // others.
    natives.add("ITavloTagSearch",
                [](const std::string& tag) { SearchObjects<BEventProcess>(tag, 0, Mode::tags); });
    natives.add("ITavloFavoriteSearch", [] { SearchObjects<BEventProcess>("", 0, Mode::marked); });
}

void ITavloSetGroupObject(int32_t key, int32_t count, const std::vector<int32_t>& types,
                          const std::vector<std::string>& texts) {
    // At most five fields are sent, however many the app offers.
    constexpr size_t kMostFields = 5;
    FillNoteFieldsEvent event{.key = key};
    // The limit is the smallest of the field maximum and the two vector sizes, because the vectors
    // come separately and may differ in length. With 6 types and 4 texts the limit is 4, so no
    // type is paired with a text that does not exist.
    for (size_t i = 0; i < CountWithin(count, std::min({kMostFields, types.size(), texts.size()})); ++i) {
        event.fields.push_back({types[i], texts[i]});
    }
    // The event is moved to spare a copy of its texts, so it must not be used after this line.
    Post(fillNoteFields, std::move(event));
}

void AddObjects(NativeTable& natives) {
    natives.add("ITavloSetObjectText", [](int32_t id, const std::string& text) {
        Post(setObjectText, ObjectTextEvent{.id = id, .text = text});
    });
    // Names no object, unlike ITavloSetObjectText: the id keeps its default and only the text is
    // given.
    natives.add("ITavloReplaceObjectText",
                [](const std::string& text) { Post(replaceObjectText, ObjectTextEvent{.text = text}); });
    natives.add<ITavloSetGroupObject>("ITavloSetGroupObject");
    natives.add("ITavloInsertRecognizedStr",
                [](const std::string& text) { Post(insertRecognizedText, NoteTextEvent{text}); });
    natives.add<PostPlain<externalUndo>>("IAddExternalUndoObject");
    // The inner braces build the point and the outer ones the event around it.
    natives.add("ISetCaretInPos", [](Coordinate x, Coordinate y) {
        Post(placeCaret, NotePointEvent{{x, y}});
    });
    natives.add<PostPlain<releaseObject>>("IReleaseObject");
}

void AddPen(NativeTable& natives) {
    natives.add("ISetPenMode", [](int32_t mode) {
        // The mode is checked against the last known one before it is posted. A new pen mode needs
        // this bound raised too, or it will not get through as itself.
        constexpr uint16_t kLastMode = 3;
        Post(penMode, NumberEvent{KnownOrZero(mode, kLastMode)});
    });
    // The second template argument sets the type in which the number is taken from the app, here a
    // colour. The pen size below uses the default type.
    natives.add<PostNumber<penColor, JavaColor>>("ISetPenColor");
    natives.add<PostNumber<penSize>>("ISetPenSize");
}

}  // namespace

void AddNoteNatives(NativeTable& natives) {
    AddPages(natives);
    AddSearches(natives);
    AddObjects(natives);
    AddPen(natives);
}

}  // namespace kx
