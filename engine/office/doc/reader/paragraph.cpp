/*
 * Turns the characters of one paragraph of a DOC file into text cells, with marks among them from
 * which a save can write back what the cells cannot show. The constructor does the reading: it
 * walks the character runs, cuts them into stretches between marks, field changes and special
 * characters, and then treats the paragraph mark. The position m_cp moves forward through all of
 * this. The field stack comes from outside, so a field may reach over several paragraphs.
 * Afterwards makeLabel and appendTo build lines from the state that the constructor has left.
 */
#include "engine/office/doc/reader/paragraph.h"

#include <algorithm>

#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/office/common/word_codes.h"
#include "engine/office/doc/look_markup.h"
#include "engine/office/doc/reader/converter.h"
#include "engine/office/doc/reader/place_marks.h"
#include "engine/office/doc/records/form_field.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::doc {

namespace {

// Korean files use a private character for the white square, which present fonts do not have.
std::u16string WithPublicSigns(std::u16string_view source) {
    constexpr std::u16string_view kPrivateSquare = u"\U000F02EF";
    constexpr char16_t kWhiteSquare = u'\u25A1';
    std::u16string text(source);
    // The private sign takes two UTF-16 units. Erasing the first and overwriting the second leaves
    // one, so a letter, the sign and a letter shrink from 4 units to 3.
    for (size_t at = 0; (at = text.find(kPrivateSquare, at)) != text.npos;)
        text.erase(at, 1)[at] = kWhiteSquare;
    return text;
}

// Removes all special characters from an instruction except those of nested fields.
std::u16string WithFieldSignsOnly(std::u16string_view instruction) {
    std::u16string text(instruction);
    // The signs of nested fields stay, since without them an inner instruction would run into the
    // outer one.
    std::erase_if(text,
                  [](char16_t code) { return code < u' ' && (code < chFieldBegin || code > chFieldEnd); });
    return text;
}

}  // namespace

ParagraphConverter::ParagraphConverter(DocToXwpConverter& converter, const StoryContext& context,
                                       FieldStack& fields, const ParagraphRun& run, bool mayJoin)
    : m_converter(converter),
      m_context(context),
      m_fields(fields),
      m_run(run),
      m_backdrop(BackdropOf(run.pap.shading, context.backdrop)),
      m_text(converter.document),
      m_cp(run.range.start),
      m_mark(converter.file.styles.get(run.pap.istd).chp) {
    // Without characters, m_mark keeps the character properties of the paragraph's style, set
    // above.
    if (run.range.isEmpty()) return;
    // The position before the paragraph is passed. At position 0 there is none, and 0 itself is
    // passed instead of a value below it.
    fields.endField(m_cp - (m_cp > 0));
    for (Cp end = m_cp; end < run.range.end;) {
        const CharacterRun next = converter.file.findChpxRun(end, run.pap.istd);
        end = next.end;
        // Overwritten by each run, so after the loop it has the properties of the last one, which
        // the paragraph mark belongs to.
        m_mark = next.chp;
        // The cut at textEnd() keeps the paragraph mark from being converted as a character. A run
        // that has nothing but the mark then returns at once.
        convertRun(std::min(end, run.textEnd()), next.chp);
    }
    m_isMarkDeleted = m_mark.isDropped();
    // The flag moves out of m_mark, so that the label and the format built from m_mark later are
    // not hidden themselves. markEnd puts it back for a joined paragraph.
    m_isMarkHidden = std::exchange(m_mark.fVanish, false);
    // Takes the marks that stand at the paragraph mark itself, which the loop above has not
    // reached.
    if (run.mark != 0) takeMarks(converter.attributes.convertChp(m_mark, m_backdrop));
    markEnd(mayJoin);
    closeLink();
}

// ---- Characters

void ParagraphConverter::convertRun(Cp end, const Chp& chp) {
    if (m_cp >= end) return;
    const std::vector<int32_t> changes = beginChanges(chp);
    const CCharAttr look = m_converter.attributes.convertChp(chp, m_backdrop);
    // beginChanges adds the deletion last, so back() is the one that collects the text not shown.
    // The list is empty inside a hidden part of a field, and then nothing is collected.
    word::TrackedChange* const dropped =
        chp.isDropped() && !changes.empty() ? &*m_converter.fileMarks.find(changes.back())->change : nullptr;
    // chSymbol has the code of a printable character, so fSpec must tell the two apart. Tabs and
    // line breaks are plain in dropped text alone, which stores them as they are; elsewhere they
    // go through mapCharacter.
    const auto isPlain = [&](char16_t code) {
        return code >= u' ' ? !(chp.fSpec && code == chSymbol)
                            : dropped && (code == chTab || code == chLineBreak);
    };
    while (m_cp < end) {
        // A note reference has taken the place of this character, which must not be converted as
        // well.
        if (takeMarks(look, dropped)) {
            ++m_cp;
            continue;
        }
        const TextMarks& marks = m_converter.marks;
        const Cp nextMark = m_context.inMainText ? marks.nextPlace() : marks.nextBeside(m_cp);
        // Within this stretch no mark is due and no field changes, so one test of
        // m_fields.hides(m_cp) holds for all of it. In the main text takeMarks has used up the
        // marks as far as m_cp, so the next one lies beyond it.
        const std::u16string_view rest =
            m_converter.file.textOf({m_cp, std::min({end, nextMark, m_fields.nextChange(m_cp)})});
        const std::u16string_view plain(rest.begin(), std::ranges::find_if_not(rest, isPlain));
        if (plain.empty())
            mapCharacter(rest.front(), chp, look);
        else if (dropped)
            dropped->hiddenText.append(hiddenCells(plain, look));
        else if (!chp.isDropped() && !m_fields.hides(m_cp))  // hidden text is kept for the next save
            appendText(WithPublicSigns(plain), look);
        // Counts the units in the file, not those appended, which may be fewer after
        // WithPublicSigns. A special character leaves `plain` empty and counts as 1: for "ab", a
        // tab and "c" in shown text, the steps are 2, 1 and 1.
        m_cp += std::max<Cp>(static_cast<Cp>(plain.size()), 1);
    }
    endChanges(changes);
}

// The cells are stored in the deletion rather than in the text. The assertion lets tabs and line
// breaks pass through with the codes they have in the file.
CTextCharArray ParagraphConverter::hiddenCells(std::u16string_view text, CCharAttr look) const {
    static_assert(chTab == u'\t' && int{chLineBreak} == kLineBreak);
    // The deletion already keeps the text from view. The look in the cells is therefore stored
    // without the hidden flag.
    look.hidden = false;
    return {text.data(), static_cast<int32_t>(text.size()),
            m_converter.document.m_CharAttrPool.findOrAdd(look)};
}

// ---- Tracked changes, which are saved again by means of marks around them (office/word/file_marks.h)

std::vector<int32_t> ParagraphConverter::beginChanges(const Chp& chp) {
    using Kind = word::FileMark::Kind;
    std::vector<int32_t> marks;
    // An instruction is kept as a whole by the mark of its field, so its runs get no marks of
    // their own.
    if (m_fields.hides(m_cp)) return marks;
    const auto begin = [&](Kind kind, bool isDeletion) {
        marks.push_back(
            m_converter.fileMarks.add({.kind = kind, .change = m_converter.changeOf(chp, isDeletion)}));
        m_text.append(BookmarkMark(marks.back(), kBookmarkStart));
    };
    // The mark is needed for either reason alone: a tracked change of format, or properties that
    // LookMarkup returns as text.
    const std::string details = LookMarkup(chp);
    if (chp.propRMark.fPropRMark || !details.empty()) {
        word::FileMark look{.kind = Kind::look, .content = details};
        if (chp.propRMark.fPropRMark) look.formatChange = m_converter.authorOf(chp.propRMark);
        marks.push_back(m_converter.fileMarks.add(std::move(look)));
        m_text.append(BookmarkMark(marks.back(), kBookmarkStart));
    }
    if (chp.fRMarkIns) begin(Kind::wrapper, false);
    // Must stay last, because convertRun takes the last mark for the deletion. With all three
    // kinds present the order is look, insertion, deletion, and endChanges closes them in reverse.
    if (chp.fRMarkDel) begin(chp.isDropped() ? Kind::markup : Kind::wrapper, true);
    return marks;
}

// The paragraph is joined with the next one when its end is hidden, or deleted and deletions are not shown.
void ParagraphConverter::markEnd(bool mayJoin) {
    // Comes before the early return, so that the end of an unchanged paragraph has its place too.
    markPlace(m_cp);
    const bool isChanged = m_mark.fRMarkIns || m_mark.fRMarkDel, isJoined = mayJoin && isMarkHidden();
    const PropRMark& format = m_run.pap.propRMark;
    if ((!isChanged && !format.fPropRMark && !isJoined) || m_run.mark != chParagraph || m_fields.hides(m_cp))
        return;
    word::FileMark mark{.kind = word::FileMark::Kind::paragraphEnd};
    // One change is stored for the mark. If it is both inserted and deleted, the deletion is the
    // one passed on.
    if (isChanged) mark.change = m_converter.changeOf(m_mark, m_mark.fRMarkDel);
    // Must be read before the flags are cleared below. formatOf uses it to show the end as
    // deleted.
    m_isEndDeleted = mayJoin && m_mark.isShownDeleted();
    if (format.fPropRMark) mark.formatChange = m_converter.authorOf(format);
    // The change now lives in the file mark. Left set, the flags would also reach the list label
    // and the format, which are made from m_mark.
    m_mark.fRMarkIns = m_mark.fRMarkDel = false;
    if (isJoined) {
        Chp look = m_mark;
        // Joined ends had fVanish set, since positions hidden by a field have returned above. It
        // is put back for those hidden by their own look, not for dropped ones.
        look.fVanish = !m_isMarkDeleted;
        mark.joined = {
            m_text.internParaAttr(formatOf()), m_converter.attributes.styleIdForIndex(m_run.pap.istd),
            m_converter.document.m_CharAttrPool.findOrAdd(m_converter.attributes.convertChp(look))};
        // Needs mark.joined, which is set just above. The label of an end that is hidden but not
        // deleted is handled by makeLabel.
        if (m_isMarkDeleted) noteHiddenItem(*mark.joined);
    }
    // A dropped end with nothing to join to is recorded here, except in a framed paragraph.
    mark.endsText = !mayJoin && m_isMarkDeleted && !m_run.pap.frame.isGiven();
    const int32_t id = m_converter.fileMarks.add(std::move(mark));
    m_text.append(BookmarkMark(id, kBookmarkStart));
    // Stays 0 for an end that is not joined. The id is kept rather than a pointer, and
    // markOfHiddenEnd looks it up.
    if (isJoined) m_hiddenEnd = id;
}

void ParagraphConverter::noteHiddenItem(word::JoinedParagraph& joined) const {
    word::ListCounters& counters = m_converter.attributes.listCounters();
    // Building the label would count the item. The counters are restored when this goes out of
    // scope, so the numbers of the following items do not shift because of one that is not shown.
    const ScopedValue uncounted(counters, counters);
    CLine item;
    m_converter.attributes.addListNumberText(m_run.pap, m_mark, m_backdrop, item);
    joined.hiddenList = item.m_nBulletId;
    joined.level = item.m_nLevel;
}

void ParagraphConverter::endChanges(const std::vector<int32_t>& marks) {
    // Backwards, so that the innermost mark closes first and the marks stay nested.
    for (auto mark = marks.rbegin(); mark != marks.rend(); ++mark)
        m_text.append(BookmarkMark(*mark, kBookmarkEnd));
}

void ParagraphConverter::mapCharacter(char16_t code, const Chp& chp, const CCharAttr& look) {
    // The three field signs are handled before the test for hidden text, because the stack has to
    // follow nested fields within an instruction as well.
    if (code == chFieldBegin) return m_fields.beginField(m_converter.file, m_cp, m_context.inHeaderFooter);
    if (code == chFieldSeparator) return separateField(chp);
    if (code == chFieldEnd) return endField(chp, look);
    // The data of a form field belongs to its instruction.
    if (code == chPicture && chp.fSpec && chp.fData && chp.fcPic) return readFormField(*chp.fcPic, look);
    // From here on nothing is appended from a hidden part of a field. A control character that
    // matches none of the cases below is left out unless it has fSpec and is not hidden.
    if (m_fields.hides(m_cp)) return;
    if (code == chTab || code == chLineBreak)
        appendText({&code, 1}, look);
    else if (code == chNoBreakHyphen)
        appendNoBreakHyphen(look);
    else if (code == chSoftHyphen)
        appendText(u"\u00AD", look);
    else if (chp.fSpec && !chp.fVanish)
        handleSpecialChar(code, chp, look);
}

// Requires chp.fcPic, which the caller tests. An object without a usable picture of its own falls
// back to the inline picture at the same place.
std::unique_ptr<CFrame> ParagraphConverter::createPicture(const Chp& chp) {
    DocDrawings& drawings = m_converter.drawings;
    std::unique_ptr<CFrame> ofObject = chp.fOle2 ? drawings.createObjectPicture(*chp.fcPic) : nullptr;
    return ofObject ? std::move(ofObject) : drawings.createInlinePicture(*chp.fcPic, m_context);
}

void ParagraphConverter::handleSpecialChar(char16_t code, const Chp& chp, const CCharAttr& look) {
    // In a SHAPE field the drawing is in the line, where the file has an empty picture keep its room.
    FieldStack::Open* shapeField = m_fields.find(fltShape);
    // The first drawing of a SHAPE field is placed at the start of the field instead of its own
    // position. The test must come before hasShape is set below.
    const bool beginsField = shapeField && code == chShape && !shapeField->hasShape;
    markPlace(beginsField ? shapeField->begin : m_cp);
    switch (code) {
        case chPageNumber:
            return m_text.appendPageNumber({}, look);
        case chNoteNumber:
            // In a table cell within a note the sign is left out.
            if (m_context.notes && !m_context.isCell()) m_text.append(m_context.notes->ownMark(look));
            return;
        case chPicture:
            // Once the field has its drawing, the picture that only keeps room for it would be a
            // second one.
            if (chp.fcPic && !(shapeField && shapeField->hasShape)) appendFrame(createPicture(chp), look);
            return;
        case chShape: {
            std::unique_ptr<CFrame> frame = m_converter.drawings.createAnchoredObject(m_cp, m_context);
            if (frame && shapeField) {
                // The drawing now stands in the line like a character, so it keeps no distance
                // from text around it.
                frame->m_nInlineMode = CFrame::kInline;
                frame->m_rcWrapDist = {};
                // Set only when a frame was made. If the drawing fails, the picture that follows
                // in the field is still shown.
                shapeField->hasShape = true;
            }
            return appendFrame(std::move(frame), look);
        }
        case chSymbol: {
            // No sign is named, so the character itself is shown in the look of its run.
            if (chp.xchSym == 0) return appendText({&code, 1}, look);
            CCharAttr inItsFont = look;
            inItsFont.fontIdLatin = inItsFont.fontIdFar = m_converter.attributes.fontIndexFor(chp.ftcSym);
            // Capitals would turn the code into that of another sign of the font.
            inItsFont.allCaps = inItsFont.smallCaps = false;
            const char16_t sign = SignWithHighCode(m_converter.document, chp.xchSym, inItsFont);
            // Control codes and single halves of a surrogate pair are no signs by themselves and
            // are dropped.
            if (sign >= u' ' && !IsSurrogate(sign)) appendText({&sign, 1}, inItsFont);
            return;
        }
    }
}

void ParagraphConverter::appendNoBreakHyphen(const CCharAttr& look) {
    markPlace(m_cp);
    // The cells show a common hyphen. The mark around it tells a save that the file has another
    // character here.
    const int32_t mark = m_converter.fileMarks.add(
        {.kind = word::FileMark::Kind::sign, .content = word::kNoBreakHyphen, .text = u"-"});
    m_text.append(BookmarkMark(mark, kBookmarkStart));
    appendShown(u"-", look);
    m_text.append(BookmarkMark(mark, kBookmarkEnd));
}

void ParagraphConverter::openLink() {
    const LinkTarget* target = m_fields.link();
    // The link begins with the first text shown, so one without text leaves no marks. Further
    // calls do nothing until closeLink has run.
    if (!target || m_link) return;
    m_link = &m_converter.document.m_FieldList->addField(target->createHyperlink());
    m_text.append(FieldMark(*m_link, kFieldStart));
}

void ParagraphConverter::markPlace(Cp cp) {
    if (m_converter.marksPlaces) m_text.append(PlaceMark(cp));
}

void ParagraphConverter::appendText(std::u16string_view text, const CCharAttr& look) {
    // Opened before the place is marked, so that the place mark stands directly in front of the
    // text. The call in appendShown then has no effect.
    openLink();
    markPlace(m_cp);
    appendShown(text, look);
}

void ParagraphConverter::appendShown(std::u16string_view text, CCharAttr look) {
    openLink();
    // openLink has just run, so a null m_link means that the open fields give no target. Such text
    // in a table of contents gets its look from LookInContents.
    if (!m_link && m_fields.find(fltToc) && m_fields.find(fltHyperlink))
        look = word::LookInContents(m_converter.document, look,
                                    m_converter.attributes.styleIdForIndex(m_run.pap.istd), m_backdrop);
    const CField* comment = m_context.inMainText ? m_converter.marks.innermostComment() : nullptr;
    // A cell refers to one field at most here, and a link comes before a comment.
    m_text.appendText(text, look, m_link ? m_link : comment);
    // Collected piece by piece, because the text of a link may consist of several runs.
    if (m_link) m_link->m_strDisplay += RefString(text);
}

void ParagraphConverter::appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look) {
    // A picture gets a hyperlink of its own instead of standing between the marks of a text link.
    // One that it already has is kept.
    if (const LinkTarget* target = m_fields.link(); target && frame && !frame->m_bHasHyperlink)
        m_converter.document.m_FieldList->addFrameHyperlink(target->createHyperlink(), *frame);
    m_text.appendFrame(std::move(frame), look);
}

// For a text field, the data is stored until its result is read. Other fields have no result: their value is
// only in the data.
void ParagraphConverter::readFormField(uint32_t fcData, const CCharAttr& look) try {
    constexpr size_t kHeadSize = 68, kLongest = 1 << 16;
    CStream& data = *m_converter.file.data;
    uint32_t size;
    data.seek(fcData);
    data >> size;
    data.seek(fcData + kHeadSize);
    // Reads the least of three lengths: what the record has behind its head, what is left in the
    // stream, and 65536 bytes. With a size of 100 that is at most 32 bytes.
    const HeapBlock record = data.readBlock(std::min({size_t{size} - kHeadSize, data.left(), kLongest}));
    word::FormField form = ReadFormField(ByteReader(record.span()));
    FieldStack::Open* field = m_fields.find(fltFormText);
    // A field with text to show is complete here. For a text field without it, the data waits on
    // the stack until separateField puts it into the mark of the field.
    if (const std::u16string shown = form.shownText(); !shown.empty()) {
        const int32_t mark = m_converter.fileMarks.add(
            {.kind = word::FileMark::Kind::markup, .text = shown, .form = std::move(form)});
        m_converter.numbers.objects[mark] = fcData;
        m_text.append(BookmarkMark(mark, kBookmarkStart));
        appendShown(shown, look);
        m_text.append(BookmarkMark(mark, kBookmarkEnd));
    } else if (field && form.type == word::FormField::Type::text) {
        field->form = std::move(form);
        field->fcForm = fcData;
    }
} catch (const DamagedData&) {
    NoteCaughtError("DOC form field");
}

// ---- Fields and marks

// The field is saved again by means of the marks around its result (office/word/file_marks.h).
void ParagraphConverter::separateField(const Chp& chp) {
    FieldStack::Open* field = m_fields.findKept();
    // endField calls this too, for a field whose separator position is that of its end. A field
    // with a separator before its end fails the test on that second call, so it is not marked
    // twice.
    if (!field || field->separator != m_cp || m_fields.hides(m_cp)) return;
    const std::u16string_view instruction = m_converter.file.textOf({field->begin + 1, field->separator});
    const bool isObject = field->type == fltEmbed || field->type == fltLink;
    const uint32_t object = isObject ? chp.fcPic.value_or(0) : 0;
    // An EMBED field without object data gets no mark. A LINK field goes on with the number 0.
    if (field->type == fltEmbed && object == 0) return;
    field->fileMark = m_converter.fileMarks.add({.kind = word::FileMark::Kind::field,
                                                 .content = Utf16ToUtf8(WithFieldSignsOnly(instruction)),
                                                 .object = object,
                                                 .form = field->form});
    if (field->form) m_converter.numbers.objects[field->fileMark] = field->fcForm;
    m_text.append(BookmarkMark(field->fileMark, kBookmarkStart));
}

void ParagraphConverter::endField(const Chp& chp, const CCharAttr& look) {
    // Has to come before the field leaves the stack, since it looks the field up there.
    separateField(chp);
    const std::optional<FieldStack::Open> field = m_fields.endField(m_cp);
    if (!field) return;
    if (field->link) closeLink();
    const std::u16string_view instruction = m_converter.file.textOf({field->begin + 1, field->separator});
    // With the separator at 20 and the end at 21 there is no result; with the end at 22 there is
    // one character.
    const bool hasResult = field->separator + 1 < field->end;
    // The equation is made from the instruction. It is appended before the end mark below, so it
    // counts as the result of the field.
    if (field->type == fltEq && !hasResult && !m_fields.hides(m_cp))
        appendShown(EquationText(instruction), look);
    if (field->fileMark != 0) {
        // Called before the end mark is appended, so the cells passed end with the result.
        m_converter.fileMarks.noteFieldEnd(field->fileMark, m_text.cells());
        m_text.append(BookmarkMark(field->fileMark, kBookmarkEnd));
    }
    // The field has left the stack, so this asks whether a field around it hides the position.
    if (field->isPageNumber && !m_fields.hides(m_cp))
        appendPageNumber(*field, PageNumberFormat(instruction), look);
}

// It looks like the number that the file has, or else like the field's end.
void ParagraphConverter::appendPageNumber(const FieldStack::Open& field, std::optional<NumberFormat> format,
                                          const CCharAttr& lookOfEnd) {
    // The first character of the result. With the separator at 20 and the end at 23, the look is
    // taken from position 21.
    const Cp number = field.separator + 1;
    const CCharAttr look = number < field.end
                               ? m_converter.attributes.convertChp(
                                     m_converter.file.findChpxRun(number, m_run.pap.istd).chp, m_backdrop)
                               : lookOfEnd;
    openLink();
    if (field.type == fltPage)
        m_text.appendPageNumber(format, look);
    else
        m_text.appendPageCount(look);
}

bool ParagraphConverter::takeMarks(const CCharAttr& look, word::TrackedChange* dropped) {
    using Kind = TextMarks::Kind;
    TextMarks& marks = m_converter.marks;
    const auto appendBookmark = [&](const TextMarks::Mark& mark) {
        m_text.append(marks.bookmarkMark(mark));
        // An empty bookmark has one entry for both ends, so its end is made from the same index at
        // once.
        if (mark.isEmpty) m_text.append(marks.bookmarkMark({mark.cp, Kind::bookmarkEnd, mark.index}));
    };
    if (!m_context.inMainText) {
        // Outside the main text, marks are looked up by position and not used up, and none
        // replaces a character.
        std::ranges::for_each(marks.findBeside(m_cp), appendBookmark);
        return false;
    }
    bool isReference = false;
    // Marks come in order and are used up. Those behind m_cp are taken as well, so that a mark at
    // a position that was passed over still gets into the text.
    while (marks.nextPlace() <= m_cp) {
        const TextMarks::Mark mark = marks.take();
        switch (mark.kind) {
            case Kind::bookmarkStart:
            case Kind::bookmarkEnd:
                appendBookmark(mark);
                break;
            case Kind::commentStart:
                m_text.append(marks.startComment(mark));
                // An empty comment goes on to the next case and is closed at once.
                if (!mark.isEmpty) break;
                [[fallthrough]];
            case Kind::commentEnd:
                markPlace(m_cp);
                m_text.append(marks.endComment(mark));
                break;
            case Kind::footnote:
            case Kind::endnote:
                markPlace(m_cp);
                // A note whose reference is in dropped text goes into the deletion, so that it is
                // not shown but can be restored.
                if (dropped)
                    dropped->addNote(m_converter.document, look,
                                     mark.kind == Kind::footnote ? kFootnoteRef : kEndnoteRef,
                                     marks.readHiddenNote(mark));
                else
                    m_text.append(marks.handleNoteReference(mark, look));
                // A late mark, or a note with a sign of its own, leaves the character at m_cp to
                // be converted as usual.
                isReference = mark.cp == m_cp && !mark.hasOwnSign;
                break;
        }
    }
    return isReference;
}

void ParagraphConverter::closeLink() {
    // Clearing m_link lets the next text open a new link, as happens when the field goes on in the
    // following paragraph.
    if (m_link) m_text.append(FieldMark(*std::exchange(m_link, nullptr), kFieldEnd));
}

// ---- Lines

bool ParagraphConverter::isMarkHidden() const {
    // A paragraph mark that ends a cell of an inner table must stay, or two cells would run
    // together.
    return m_run.mark == chParagraph && !m_run.pap.fInnerTableCell &&
           (m_isMarkHidden || m_fields.hides(m_cp));
}

word::FileMark* ParagraphConverter::markOfHiddenEnd() const {
    return m_converter.fileMarks.find(m_hiddenEnd);
}

void ParagraphConverter::appendBreak() {
    // A mark other than chPageBreak becomes a column break here.
    m_text.appendBreak(m_run.mark == chPageBreak ? kPageBreak : kColumnBreak,
                       m_converter.attributes.convertChp(m_mark, m_backdrop), m_converter.sections.page());
}

std::unique_ptr<CLine> ParagraphConverter::makeLabel() {
    word::FileMark* end = markOfHiddenEnd();
    // The label stays in front when there is text to follow it. Without any text shown, or with a
    // deleted end, the next paragraph keeps its own.
    if (!end || m_isMarkDeleted || !m_isListed || !m_text.showsText()) return nullptr;
    auto line = std::make_unique<CLine>();
    m_converter.attributes.addListNumberText(m_run.pap, m_mark, m_backdrop, *line);
    if (line->m_nBulletId == 0) return nullptr;
    // A mark found by markOfHiddenEnd has `joined` set, as markEnd stores the id for joined ends
    // alone.
    end->joined->list = line->m_nBulletId;
    end->joined->level = line->m_nLevel;
    return line;
}

word::ParagraphFormat ParagraphConverter::formatOf() const {
    const DocAttributes& attributes = m_converter.attributes;
    const Pap& pap = m_run.pap;
    CParaAttr attr = attributes.convertPap(pap);
    // Headers, notes and other side texts cannot start a page.
    attr.pageBreakBefore &= m_context.inMainText;
    const CSectionBreak& page = m_converter.sections.page();
    // Text of the body follows the grid of its section. Other main text, such as that in table
    // cells, does so if the file's settings ask for it.
    const bool hasGrid =
        page.gridType != 0 &&
        (m_context.isBody || (m_context.inMainText && m_converter.file.dop.snapsToGridInTables));
    CCharAttr mark = attributes.convertChp(m_mark, m_backdrop);
    // markEnd has cleared the flags in m_mark, so the deletion of a shown end is put back here.
    if (m_isEndDeleted) mark.tracked = TrackedChange::deleted;
    return {attr, lineSpacing(pap, hasGrid ? page.linePitch : 0), attributes.styleIdForIndex(pap.istd), mark};
}

CLine& ParagraphConverter::appendTo(CLineList& lines, const CTextCharArray& lead,
                                    std::unique_ptr<CLine> label) {
    // Read before `label` is moved from in the next line. A label that was passed in replaces the
    // paragraph's own, which is then not added.
    const bool hasOwnLabel = !label && m_isListed;
    CLine& first = *lines.append(label ? std::move(label) : std::make_unique<CLine>());
    if (hasOwnLabel) m_converter.attributes.addListNumberText(m_run.pap, m_mark, m_backdrop, first);

    m_text.finish(first, lead, formatOf(), m_context.width);
    return first;
}

}  // namespace kx::doc
