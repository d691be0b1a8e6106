// Editing text in word-processor documents, notes and slides: typing, caret, formats, tables and links. Keys,
// undo and clipboard also work for spreadsheets.

#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/jni/events/channel_requests.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {
namespace {

using enum EventCode;

// ---- Typing, the caret, undo and the clipboard

void AddTyping(NativeTable& natives) {
    // The action is an index into the list: 0 inserts, 1 overwrites and 2 deletes. The order of
    // such lists throughout this code is part of the agreement with Java, so new codes belong at
    // the end.
    natives.add("ICharInsert", [](int32_t action, uint16_t key, uint16_t count) {
        Post(Select(action, {insertCharacter, overwriteCharacter, deleteCharacter}),
             KeyEvent{.key = key, .count = count});
    });
    natives.add(
        "IInsertString", [](const std::string& text, int32_t committed, int32_t cursor, int32_t length) {
            Post(insertText,
                 InsertTextEvent{.text = text, .committed = committed, .cursor = cursor, .length = length});
        });
    natives.add("IHIDAction", [](TouchEvent::Kind kind, Coordinate x, Coordinate y, uint16_t modifier) {
        Post(touch, TouchEvent{.kind = kind, .point = {x, y}, .modifier = modifier});
    });
    // The keys 0 to 7 follow the list. Only the shift bit of the modifiers is looked at: key 3
    // with modifiers 1 moves right and extends the selection.
    natives.add("ICaretMove", [](int32_t key, int32_t modifiers) {
        constexpr int32_t kShift = 1;
        Post(Select(key, {caretUp, caretDown, caretLeft, caretRight, caretHome, caretEnd, caretPageUp,
                          caretPageDown}),
             KeyEvent{.extend = (modifiers & kShift) != 0});
    });
    natives.add("ICaretShow", [](ByteFlag show) { Post(showCaret, ShowCaretEvent{.show = show}); });
    natives.add("ICaretMark", [](int32_t mode, uint16_t value) {
        const auto code =
            Select(mode, {extendSelection, tableNavigation, leaveCellSelection, cellOperation, endCaretMark});
        // An unknown mode counts as extending the selection. The value goes along whatever the
        // mode is.
        Post(code.value_or(extendSelection), NumberEvent{value});
    });
    natives.add<PostPlain<selectAll>>("ISelectAll");
    natives.add("IRedoUndo", [](int32_t action) {
        // Redo comes before undo here, so 0 redoes and 1 undoes. An unknown action redoes.
        Post(Select(action, {redo, undo, redoAll, undoAll}).value_or(redo));
    });
    natives.add("IEditDocument", [](int32_t action, uint16_t format, const std::optional<std::string>& text) {
        const auto code = Select(action, {cut, copy, paste, pasteSpecial});
        // An absent text differs from an empty one: the optional is tested for presence, so an
        // empty string is still sent. For an unknown action the code has no value and equals
        // neither constant.
        const bool pastesText = (code == paste || code == pasteSpecial) && text;
        // The format travels only together with a text. Cut, copy and a paste without text send a
        // default event, and the format given by the caller is dropped.
        Post(code, pastesText ? ClipboardEvent{.format = format, .text = *text} : ClipboardEvent{});
    });
}

// ---- Characters and paragraphs

void PostFont(EventCode code, const std::string& font, uint16_t size, uint32_t mask, uint32_t flags,
              JavaColor textColor, JavaColor highlightColor, int32_t width, int32_t height, int32_t zoom) {
    // Shared by applying a font and previewing it, so that both send the same fields and differ
    // only in the code and the zoom.
    Post(code, FontEvent{.font = font,
                         .size = size,
                         .mask = mask,
                         .flags = flags,
                         .textColor = textColor,
                         .highlightColor = highlightColor,
                         .width = width,
                         .height = height,
                         .previewZoom = zoom});
}

void ISetFontAttribute(const std::string& font, uint16_t size, uint32_t mask, uint32_t flags,
                       JavaColor textColor, JavaColor highlightColor, int32_t width, int32_t height) {
    // The zoom matters just for previews; this native has none to pass, hence the 0.
    PostFont(fontAttributes, font, size, mask, flags, textColor, highlightColor, width, height, 0);
}

void ISetFontPreview(const std::string& font, uint16_t size, uint32_t mask, uint32_t flags,
                     JavaColor textColor, JavaColor highlightColor, int32_t width, int32_t height,
                     int32_t zoom) {
    PostFont(fontPreview, font, size, mask, flags, textColor, highlightColor, width, height, zoom);
}

// The values always travel together with the mask, including those whose bits are not set.
// ISetParaAttribute() below goes through here too, so a field added to the event needs filling
// only once.
void ISetParaAttributeMask(uint32_t mask, int32_t verticalAlignment, int32_t horizontalAlignment,
                           int32_t leftMargin, int32_t rightMargin, int32_t firstLineType, int32_t firstLine,
                           int32_t lineSpacingRule, int32_t spacing, int32_t spaceBefore, int32_t spaceAfter,
                           int32_t direction, uint16_t textFlow) {
    Post(paragraphAttributes, ParagraphEvent{.verticalAlignment = verticalAlignment,
                                             .horizontalAlignment = horizontalAlignment,
                                             .leftMargin = leftMargin,
                                             .rightMargin = rightMargin,
                                             .firstLineType = firstLineType,
                                             .firstLine = firstLine,
                                             .lineSpacingRule = lineSpacingRule,
                                             .lineSpacing = spacing,
                                             .spaceBefore = spaceBefore,
                                             .spaceAfter = spaceAfter,
                                             .direction = direction,
                                             .textFlow = textFlow,
                                             .mask = mask});
}

// Applies all of its arguments.
void ISetParaAttribute(int32_t verticalAlignment, int32_t horizontalAlignment, int32_t leftMargin,
                       int32_t rightMargin, int32_t firstLineType, int32_t firstLine, int32_t lineSpacingRule,
                       int32_t spacing, int32_t spaceBefore, int32_t spaceAfter) {
    // Eight bits cover ten arguments: the first line has a type and a size, and the line spacing a
    // rule and an amount. Direction and text flow have no bit here, so the zeros passed for them
    // below are not marked as given.
    constexpr uint32_t kGiven = kMaskVertAlign | kMaskAlign | kMaskLeftIndent | kMaskRightIndent |
                                kMaskFirstIndent | kMaskLineSpacing | kMaskSpaceBefore | kMaskSpaceAfter;
    // Nearly all arguments are plain numbers of the same type, so the compiler wouldn't notice two
    // that are swapped. Their order must match the declaration above.
    ISetParaAttributeMask(kGiven, verticalAlignment, horizontalAlignment, leftMargin, rightMargin,
                          firstLineType, firstLine, lineSpacingRule, spacing, spaceBefore, spaceAfter, 0, 0);
}

void AddFormats(NativeTable& natives) {
    natives.add<ISetFontAttribute>("ISetFontAttribute");
    natives.add<ISetFontPreview>("ISetFontPreview");
    natives.add<PostNumber<applyStyle, uint16_t>>("ISetFontStyle");
    natives.add<ISetParaAttribute>("ISetParaAttribute");
    natives.add<ISetParaAttributeMask>("ISetParaAttributeMask");
    // One number for both axes: 0 to 3 align horizontally, 4 to 6 vertically.
    natives.add("IParagraphAlign", [](int32_t alignment) {
        Post(Select(alignment, {alignLeft, alignRight, alignCentre, alignJustified, alignTop, alignMiddle,
                                alignBottom}));
    });
    natives.add<PostNumber<lineSpacing, uint16_t>>("ISetLineSpace");
    // 0 indents more and 1 less.
    natives.add("IIndentation", [](int32_t less) { Post(Select(less, {indentMore, indentLess})); });
    natives.add("IBulletNumbering", [](int32_t numbered, uint16_t preset, uint8_t level) {
        // Only 1 makes a numbered list; any other number makes bullets. The level is sent for
        // numbering alone and is dropped for bullets.
        if (numbered == 1) return Post(numbering, ListEvent{.preset = preset, .level = level});
        Post(bullets, ListEvent{.preset = preset});
    });
    natives.add<PostNumber<textWrap, uint16_t>>("ISetTextWrapType");
    natives.add("ISetFormCopyPaste", [](Flag pastes) { Post(pastes ? pasteFormat : copyFormat); });
}

// ---- Tables

void ISetCellProperty(uint32_t mask, int32_t style, int32_t width, JavaColor lineColor, JavaColor fillColor) {
    // One line color serves all the edges that the mask selects, whereas ISetBorder() takes a
    // color for each edge.
    Post(cellBorders, CellBordersEvent{.mask = mask,
                                       .style = style,
                                       .width = width,
                                       .lineColor = lineColor,
                                       .fillColor = fillColor,
                                       .recordUndo = true});
}

void ISetBorder(uint32_t mask, uint32_t styles, JavaColor left, JavaColor top, JavaColor right,
                JavaColor bottom, JavaColor vertical, JavaColor horizontal, JavaColor firstDiagonal,
                JavaColor secondDiagonal, JavaColor fillColor) {
    // The colors are stored by position, so the receiver tells the edges apart only by this order:
    // the four sides, the two inner directions, then the diagonals.
    Post(borders, BordersEvent{.mask = mask,
                               .styles = styles,
                               .edgeColors = {left, top, right, bottom, vertical, horizontal, firstDiagonal,
                                              secondDiagonal},
                               .fillColor = fillColor,
                               .recordUndo = true});
}

void AddTables(NativeTable& natives) {
    natives.add("ICreateTable", [](uint16_t rows, uint16_t columns, JavaColor color, int32_t style) {
        Post(insertTable, InsertTableEvent{.rows = rows, .columns = columns, .color = color, .style = style});
    });
    natives.add<PostNumber<tableStyle>>("ISetTableStyleNum");
    natives.add("ICellInsertDelete", [](int32_t deletes, uint16_t side) {
        // Only 1 deletes; any other number inserts. The side is sent in both cases.
        Post(deletes == 1 ? deleteCells : insertCells, TableEvent{.side = side});
    });
    natives.add("ICellMergeSeparate", [](int32_t splits, uint16_t rows, uint16_t columns) {
        // 0 merges and 1 splits. The rows and columns are sent either way, though merging works on
        // cells that exist already.
        Post(Select(splits, {mergeCells, splitCells}), TableEvent{.rows = rows, .columns = columns});
    });
    natives.add("ICellEqualWidthHeight", [](int32_t sides) {
        // The sides start at 1, while the list starts at 0: 1 gives rows, 2 columns and 3 both.
        // Zero and negative numbers post nothing at all.
        if (sides >= 1) Post(Select(sides - 1, {equalRows, equalColumns, equalRowsAndColumns}));
    });
    natives.add<ISetCellProperty>("ISetCellProperty");
    natives.add<ISetBorder>("ISetBorder");
    // The kind tells what the two colors are for; they are sent as a pair in the order given.
    natives.add("ISetColors", [](uint16_t kind, JavaColor first, JavaColor second) {
        Post(colors, ColorsEvent{.kind = kind, .colors = {first, second}});
    });
}

// ---- Links, bookmarks, replacing

void ISetReplace(const std::string& text, Flag wholeWord, Flag matchCase, SearchDirection direction,
                 const std::string& replacement, SearchEvent::Replace replace) {
    // The same event as that of StartSearch(), with the replacement added. It names no channel and
    // sets no flags, so there is no choice of keeping the zoom. An unset direction searches
    // forward.
    Post(search, SearchEvent{.text = text,
                             .matchCase = matchCase,
                             .wholeWord = wholeWord,
                             .backward = direction == SearchDirection::backward,
                             .replace = replace,
                             .replacement = replacement});
}

void AddLinks(NativeTable& natives) {
    natives.add("IHyperlinkEditor", [](const std::string& text, const std::string& address) {
        Post(setHyperlink, SetHyperlinkEvent{.text = text, .address = address});
    });
    natives.add("IBookmarkEditor", [](int32_t action, const std::string& name) {
        constexpr uint16_t kLastAction = 2;
        // The number passes through KnownOrZero() with 2 as the last action, so a further action
        // needs a higher limit here as well.
        Post(bookmark, BookmarkNameEvent{.action = KnownOrZero(action, kLastAction), .name = name});
    });
    natives.add<ISetReplace>("ISetReplace");
}

}  // namespace

// The only function here that other code can call. The groups don't depend on each other, and no
// name is added twice. A new native belongs in one of them, since a function that isn't added to
// the table can't be reached from Java.
void AddEditingNatives(NativeTable& natives) {
    AddTyping(natives);
    AddFormats(natives);
    AddTables(natives);
    AddLinks(natives);
}

}  // namespace kx
