#include "engine/office/doc/update/new_formats.h"

#include <algorithm>

#include "engine/office/doc/update/carry_changes.h"
#include "engine/office/doc/update/part_runs.h"

namespace kx::doc {

namespace {

// A character style of the file may still say what the user has taken away, or what new text never had.
void AddChanges(const Chp& former, const Chp& wanted, const Chp& written, bool isNew, PropertyBuffer& chpx) {
    const auto add = [&](SprmCode code, auto member, bool isChanged = false) {
        if ((isChanged || former.*member != wanted.*member) && written.*member != wanted.*member)
            chpx.add(code, wanted.*member);
    };
    // Right-to-left text has the properties of complex scripts, which are not those of other text.
    const bool isNoLongerBiDi = former.fBiDi && !wanted.fBiDi;
    for (const auto& [code, flag] : {std::pair(sprmCFBold, &Chp::fBold),
                                     {sprmCFItalic, &Chp::fItalic},
                                     {sprmCFStrike, &Chp::fStrike},
                                     {sprmCFOutline, &Chp::fOutline},
                                     {sprmCFShadow, &Chp::fShadow},
                                     {sprmCFEmboss, &Chp::fEmboss},
                                     {sprmCFImprint, &Chp::fImprint},
                                     {sprmCFSmallCaps, &Chp::fSmallCaps},
                                     {sprmCFCaps, &Chp::fCaps},
                                     {sprmCFVanish, &Chp::fVanish}})
        add(code, flag, isNew || isNoLongerBiDi);
    add(sprmCKul, &Chp::kul);
    add(sprmCIss, &Chp::iss);
    add(sprmCHps, &Chp::hps, isNew || isNoLongerBiDi);
    add(sprmCRgFtc0, &Chp::ftcAscii, isNew || isNoLongerBiDi);
    add(sprmCRgFtc1, &Chp::ftcFE, isNoLongerBiDi);
    add(sprmCCv, &Chp::colour);
    // Text of complex scripts has its own, which changes with the others. The file may have it for
    // left-to-right text only.
    const bool isNowBiDi = wanted.fBiDi && (isNew || !former.fBiDi);
    const auto addOfScripts = [&](SprmCode code, auto member, auto own) {
        if ((isNowBiDi || former.*member != wanted.*member) && written.*own != wanted.*member)
            chpx.add(code, wanted.*member);
    };
    addOfScripts(sprmCFBoldBi, &Chp::fBold, &Chp::fBoldBi);
    addOfScripts(sprmCFItalicBi, &Chp::fItalic, &Chp::fItalicBi);
    addOfScripts(sprmCHpsBi, &Chp::hps, &Chp::hpsBi);
    addOfScripts(sprmCFtcBi, &Chp::ftcAscii, &Chp::ftcBi);
}

// New text is in no other tracked changes than its own: the mark beside it may be deleted.
PropertyBuffer WithChangesOf(Grpprl present, Grpprl list) {
    constexpr SprmCode kChanges[] = {sprmCFRMarkDel, sprmCIbstRMarkDel, sprmCDttmRMarkDel,
                                     sprmCFRMarkIns, sprmCIbstRMark,    sprmCDttmRMark};
    PropertyBuffer all;
    for (const bool isPresent : {false, true})
        for (const Modifier& modifier : SplitModifiers(isPresent ? present : list))
            if ((std::ranges::count(kChanges, modifier.code) != 0) == isPresent) all.append(modifier.bytes);
    return all;
}

// The modifiers of a paragraph together with those of its row.
PropertyBuffer WholeFormat(const Papx& papx) {
    PropertyBuffer whole;
    for (const Modifier& modifier : SplitModifiers(papx.own))
        if (modifier.code != sprmPHugePapx && modifier.code != sprmPTableProps && modifier.code != sprmPIstd)
            whole.append(modifier.bytes);
    whole.append(papx.huge.span());
    // The modifiers for later versions repeat those of the row.
    if (std::ranges::count(SplitModifiers(whole.data()), sprmTDefTable, &Modifier::code) == 0)
        whole.append(papx.tableProps.span());
    return whole.append(ModifiersOfGroup(papx.ofPiece, Sprm::Group::paragraph).data());
}

}  // namespace

NewFormats::NewFormats(const DocFile& file, TextPart part, const PartText& former, const PartText& present,
                       const FilePlaces& places, const WrittenStyles& newStyles)
    : m_file(file),
      m_source(file.textOf({0, UINT32_MAX})),
      m_part(part),
      m_former(former),
      m_present(present),
      m_places(places),
      m_newStyles(newStyles) {}

std::vector<uint8_t> NewFormats::lookOfKept(Cp former, Cp present) const {
    return changeLook(former, present, false);
}

std::vector<uint8_t> NewFormats::lookOfNew(Cp former, Cp present) const {
    return changeLook(findModel(former), present, true);
}

std::vector<uint8_t> NewFormats::formatOfKept(Cp former, Grpprl format) const {
    std::vector<uint8_t> papx = changeFormat(former, format);
    const bool hasLeftTable =
        HasModifier(PapxAt(m_former, former), sprmPFInTable) && !HasModifier(format, sprmPFInTable);
    if (hasLeftTable) leaveFrame(format, papx);
    return papx;
}

std::vector<uint8_t> NewFormats::formatOfNew(Cp former, Grpprl format) const {
    std::vector<uint8_t> papx = changeFormat(findFormatModel(former, format), format);
    leaveList(format, papx);
    leaveFrame(format, papx);
    return papx;
}

// ---- Models

// New text looks like the plain text beside it.
std::optional<Cp> NewFormats::findModel(Cp former) const {
    const auto isSpecial = [](const Modifier& modifier) {
        return modifier.code == sprmCFSpec || modifier.code == sprmCSymbol;
    };
    const auto isPlain = [&](Cp cp) {
        const std::optional<Cp> place = m_places.placeOf(cp);
        return place && m_source[*place] >= u' ' && !IsInInstruction(m_former.text(), cp) &&
               std::ranges::none_of(SplitModifiers(m_file.findCharacterModifiers(*place).own), isSpecial);
    };
    const auto isMark = [&](Cp cp) { return IsParagraphMark(m_former.text()[cp]); };
    for (Cp cp = former; cp < m_former.end(); --cp) {
        if (isPlain(cp)) return cp;
        if (cp == 0 || isMark(cp - 1)) break;
    }
    Cp cp = former;
    for (; cp < m_former.end() && !isMark(cp); ++cp)
        if (isPlain(cp)) return cp;
    return cp;  // the paragraph's mark
}

// Returns a paragraph of the file from which a new one takes what the document does not know: the one that it
// was a part of, or the nearest with its format. For a new row that is a row of its table, and for its cells
// the cells of that row.
std::optional<Cp> NewFormats::findFormatModel(Cp former, Grpprl format) const {
    const bool isRow = EndsRow(format);
    const auto isAlike = [&](Cp, Grpprl papx) { return std::ranges::equal(papx, format); };
    const auto isNext = [&](Cp cp, Grpprl papx) { return cp >= former && !EndsRow(papx); };
    std::optional<Cp> model = findMarkNear(former, isAlike);
    if (!model && IsPlaced(format)) model = findInPlace(former, format);
    return model || isRow ? model : findMarkNear(former, isNext);
}

// A row or paragraph of the table that stands there.
std::optional<Cp> NewFormats::findInPlace(Cp former, Grpprl format) const {
    return findMarkNear(former, [&](Cp, Grpprl papx) {
        return EndsRow(papx) == EndsRow(format) && HaveSamePlace(papx, format);
    });
}

// The nearest end of a paragraph with such modifiers.
template <typename Fits>
std::optional<Cp> NewFormats::findMarkNear(Cp former, Fits fits) const {
    constexpr size_t kFarthest = 1000;
    const std::vector<PartText::Run>& paragraphs = m_former.paragraphRuns();
    const size_t own = static_cast<size_t>(&RunAt(paragraphs, former) - paragraphs.data());
    for (size_t distance = 0; distance < kFarthest; ++distance)
        for (const size_t index : {own + distance, own - distance - 1})
            if (index < paragraphs.size() && fits(paragraphs[index].end - 1, paragraphs[index].properties))
                return paragraphs[index].end - 1;
    return std::nullopt;
}

// ---- Changes

// Without a model it is all that the document knows.
std::vector<uint8_t> NewFormats::changeLook(std::optional<Cp> model, Cp cp, bool isNew) const {
    const Grpprl present = ChpxAt(m_present, cp);
    const std::optional<Cp> place = model ? m_places.placeOf(*model) : std::nullopt;
    if (!place) return {present.begin(), present.end()};
    constexpr size_t kMost = UINT8_MAX;
    const CharacterModifiers inFile = m_file.findCharacterModifiers(*place);
    PropertyBuffer list;
    list.append(inFile.own).append(ModifiersOfGroup(inFile.ofPiece, Sprm::Group::character).data());
    PropertyBuffer changed = CarryChanges(list.data(), ChpxAt(m_former, *model), present);
    if (isNew) changed = WithChangesOf(present, changed.data());
    const uint16_t style = StyleAt(m_present, cp);
    AddChanges(lookOf(StyleAt(m_former, *model), ChpxAt(m_former, *model)), lookOf(style, present),
               lookOf(style, changed.data()), isNew, changed);
    // The last end of a file may be hidden. It must not join what has come behind it.
    const bool hasTextBehind = cp + 1 < m_present.end() && IsParagraphMark(m_present.text()[cp]);
    if (hasTextBehind && !lookOf(style, present).fVanish && lookOf(style, changed.data()).fVanish)
        changed.add(sprmCFVanish, false);
    const Grpprl chpx = changed.size() <= kMost ? changed.data() : present;
    return {chpx.begin(), chpx.end()};
}

Chp NewFormats::lookOf(uint16_t istd, Grpprl chpx) const {
    const WriterStyle* added = m_newStyles.find(istd);
    Chp chp = added ? Chp() : m_file.styles.get(istd).chp;
    if (added) m_file.styles.applyCharacterModifiers(chp, added->chpx.data());
    m_file.styles.applyCharacterModifiers(chp, chpx);
    return chp;
}

std::vector<uint8_t> NewFormats::changeFormat(std::optional<Cp> model, Grpprl present) const {
    const std::optional<Papx> papx = model ? formatInFile(*model) : std::nullopt;
    if (!papx) return {present.begin(), present.end()};

    const Grpprl former = PapxAt(m_former, *model);
    ByteReader was(former), is(present);
    const uint16_t styleBefore = was.u16(), styleNow = is.u16();
    PropertyBuffer list;
    if (std::ranges::equal(former, present)) {
        list.append(papx->own).append(ModifiersOfGroup(papx->ofPiece, Sprm::Group::paragraph).data());
    } else {
        const Grpprl now = is.bytes(is.left());
        list = CarryChanges(WholeFormat(*papx).data(), was.bytes(was.left()), now);
        // What its former style or list gave the paragraph, the new one may not.
        if (styleBefore != styleNow) list = UnknownModifiers(list.data());
        if (styleBefore != styleNow || !HaveSameList(former, present))
            list = CarryChanges(list.data(), {}, now);
        // Rows that tell the same place in another way would be those of another table.
        if (IsPlaced(present) && !HaveSamePlace(former, present)) {
            const std::optional<Cp> other = findInPlace(*model, present);
            const std::optional<Papx> inPlace = other ? formatInFile(*other) : std::nullopt;
            list = WithPlaceOf(inPlace ? WholeFormat(*inPlace).data() : now, list.data());
        }
    }
    ByteWriter bytes;
    bytes.u16(styleBefore == styleNow ? papx->istd : styleNow).bytes(list.data());
    return {bytes.data().begin(), bytes.data().end()};
}

std::optional<Papx> NewFormats::formatInFile(Cp former) const {
    for (std::optional<Cp> place = m_places.placeOf(former); place && *place < m_source.size(); ++*place)
        if (std::optional<Papx> papx = m_file.findParagraphEnd(*place)) return papx;
    return std::nullopt;
}

bool NewFormats::hasLabel(Grpprl papx) const {
    Pap pap = m_file.styles.get(ByteReader(papx).u16()).pap;
    ForEachSprm(papx.subspan(sizeof(uint16_t)), [&](const Sprm& sprm) { decodeParagraphSprm(pap, sprm); });
    const ListLevel* level = m_file.lists.findLevel(pap.ilfo, m_file.lists.levelOf(pap));
    return pap.ilfo != 0 && !(level && level->text.empty());
}

void NewFormats::leaveList(Grpprl present, std::vector<uint8_t>& papx) const {
    if (hasLabel(present) || !hasLabel(papx)) return;
    const PropertyBuffer none = PropertyBuffer().add(sprmPIlfo, 0);
    papx.insert(papx.end(), none.data().begin(), none.data().end());
}

// Text beside a table that floats, or beside a drop cap, is not in its frame, nor is another table.
void NewFormats::leaveFrame(Grpprl present, std::vector<uint8_t>& papx) const {
    constexpr SprmCode kOfFrame[] = {sprmPPc,          sprmPDxaAbs,     sprmPDyaAbs,
                                     sprmPDxaWidth,    sprmPWHeightAbs, sprmPDxaFromText,
                                     sprmPDyaFromText, sprmPWr,         sprmPDcs};
    const bool isInBody = m_part == TextPart::main || m_part == TextPart::headers;
    if (!isInBody || HasModifier(present, sprmPPc)) return;
    ByteWriter rest;
    rest.bytes(Grpprl(papx).first(sizeof(uint16_t)));
    for (const Modifier& modifier : SplitModifiers(Grpprl(papx).subspan(sizeof(uint16_t))))
        if (std::ranges::count(kOfFrame, modifier.code) == 0) rest.bytes(modifier.bytes);
    papx = {rest.data().begin(), rest.data().end()};
}

}  // namespace kx::doc
