/*
 * Sorts the records of one substream into those to keep and those to pass over, and gives each
 * kept one the place where it is written again. The tables decide by the id of the record; the
 * caller's update function then adapts each listed record or rejects it together with its group.
 * Entries stay in the order of the file, so write only has to pick those of one place, and find
 * returns the first match.
 */
#include "engine/office/xls_writer/source/kept_records.h"

#include <algorithm>

#include "engine/common/task/task.h"

namespace kx::xls {

namespace {

// Reading pauses after this many records to let other tasks run.
constexpr size_t kRecordsPerStep = 1000;

// Records with the same place. Each of the parts belongs to the last of the heads before it, and is dropped
// with it.
struct Group {
    KeptPlace place;
    std::initializer_list<Record> heads;
    std::initializer_list<Record> parts = {};
};

using enum Record;

constexpr Group kGlobals[] = {
    {KeptPlace::interface, {InterfaceHdr, Mms, InterfaceEnd}},
    {KeptPlace::program,
     {Dsf, Excel9File, RRTabId, ObProj, ObNoMacros, CodeName, FnGroupName, BuiltInFnGroupCount, FnGrp12}},
    {KeptPlace::protection, {WinProtect, Protect, Password, Prot4Rev, Prot4RevPass}},
    {KeptPlace::display, {Backup, HideObj}},
    {KeptPlace::refreshing, {RefreshAll, BookBool}},
    {KeptPlace::numberFormats, {Format}},
    {KeptPlace::formatExtensions, {XfExt}},
    {KeptPlace::formats, {Dxf}},
    {KeptPlace::styles, {Style, StyleExt, TableStyles, TableStyle, TableStyleElement}},
    {KeptPlace::pivotCaches,
     {SxStreamId},
     {SxVs, DConRef, DConName, DConBin, SxTbl, SxTbrgiItm, SxTbpg, DbOrParamQry, SxString, SxAddl}},
    {KeptPlace::beforeSheets, {ClrtClient, UserBView, UsesElfs}},
    {KeptPlace::afterSheets, {MtrSettings, ForceFullCalculation}},
    {KeptPlace::country, {Country}},
    {KeptPlace::names, {NameCmt, NameFnGrp12, NamePublish}},
    {KeptPlace::calculation, {RecalcId}},
    {KeptPlace::headerPictures, {HfPicture}},
    {KeptPlace::theme,
     {WebPub, WOpt, CrErr, BookExt, FeatHdr, DConn, Theme, CompressPictures, Compat12, GuidTypeLib}},
};

// Records of the first group are there to be looked up for single fields, while the writer makes
// these records itself. An id may be a head in one table and a part in the other.
constexpr Group kWorksheet[] = {
    {KeptPlace::ownRecords, {WsBool, Setup, Window2, Pane}},
    {KeptPlace::rowBreaks, {HorizontalPageBreaks}},
    {KeptPlace::columnBreaks, {VerticalPageBreaks}},
    {KeptPlace::printer, {Pls}},
    {KeptPlace::headers, {HeaderFooter}},
    {KeptPlace::protection, {ScenarioProtect, ObjProtect}},
    {KeptPlace::scenarios, {ScenMan, Scenario}},
    {KeptPlace::filter, {AutoFilter12}},
    {KeptPlace::pivotTables,
     {SxView, DCon},
     {Sxvd,     SxVi,   SxvdEx, SxIvd,    SxPi,      SxDi,   SxLi,     SxEx,    SxSelect,
      SxRule,   SxFilt, SxItm,  SxFormat, SxDxf,     SxName, SxPair,   SxFmla,  SxFormula,
      SxViewEx, SxTh,   SxPiEx, SxVdtEx,  SxViewEx9, SxAddl, DConName, DConBin, DConRef}},
    {KeptPlace::window, {Plv}},
    {KeptPlace::rules,
     {Qsi, PhoneticInfo, CondFmt, CondFmt12, CfEx},
     {DbOrParamQry, SxString, Qsir, Qsif, QsiSxTag, DbQueryExt, ExtString, OleDbConn, TxtQry, Cf, Cf12}},
    {KeptPlace::features,
     {DVal, Dv, CodeName, WebPub, CellWatch, SheetExt, FeatHdr, Feat, FeatHdr11, Feature11, Feature12},
     {List12}},
};

bool IsContinuation(Record id) {
    return id == Continue || id == ContinueFrt || id == ContinueFrt11 || id == ContinueFrt12;
}

}  // namespace

KeptRecords::KeptRecords(BiffRecordStream& source, bool isWorksheet, const Update& update) {
    const std::span<const Group> groups = isWorksheet ? std::span<const Group>(kWorksheet) : kGlobals;
    // An index stays valid when the vector grows, which a pointer would not. It has a meaning only
    // while takesParts is set.
    size_t head = 0;  // the index of the entry
    bool takesParts = false, isContinued = false, isInView = false;
    for (size_t count = 1; source.nextRecord() && source.id() != Eof; ++count) {
        if (count % kRecordsPerStep == 0) YieldToNextTask();
        if (source.id() == Bof) {
            // Skips the whole embedded substream up to its end. A continuation after it no longer
            // belongs to the record before it, but parts may still follow their head.
            source.skipSubstream();
            isContinued = false;
            continue;
        }
        // A custom view contains records of its sheet again.
        isInView |= source.id() == UserSViewBegin;
        // Inside a custom view everything is kept, whether listed or not, and without a call of
        // update. A continuation gets the place of the record it continues, which is the last
        // entry.
        if (isInView || (isContinued && IsContinuation(source.id()))) {
            const KeptPlace place = isInView ? KeptPlace::customViews : m_entries.back().place;
            m_entries.push_back({{source.id(), source.readBytes(source.left())}, place});
            // The closing record is still stored with the view, and the flag is cleared only
            // afterwards.
            isInView &= source.id() != UserSViewEnd;
            continue;
        }

        // Cleared before the tables are searched, so that continuations of a record that is not
        // kept are passed over with it.
        isContinued = false;
        const auto isListed = [&](const std::initializer_list<Record>& ids) {
            return std::ranges::count(ids, source.id()) > 0;
        };
        // Heads are looked for first. An id that is only a part is kept if a head before it was
        // accepted, and skipped otherwise.
        const auto group = std::ranges::find_if(groups, isListed, &Group::heads);
        if (group != groups.end())
            head = m_entries.size();
        else if (!takesParts || std::ranges::none_of(groups, isListed, &Group::parts))
            continue;
        // A part takes the place of its head, even if the table lists it under another group.
        const KeptPlace place = group != groups.end() ? group->place : m_entries[head].place;
        m_entries.push_back({{source.id(), source.readBytes(source.left())}, place});
        takesParts = isContinued = update(m_entries.back());
        // Erases the head and all that was stored since. If entry 4 is the head and update rejects
        // its part at 6, entries 4 to 6 go, and further parts are skipped until the next head.
        if (!takesParts) m_entries.erase(m_entries.begin() + head, m_entries.end());
    }
}

bool KeptRecords::write(BiffRecordWriter& records, KeptPlace place) const {
    bool hasAny = false;
    for (const Entry& entry : m_entries) {
        if (entry.place != place) continue;
        records.beginRecord(entry.id).bytes(entry.data);
        hasAny = true;
    }
    return hasAny;
}

// The pointer leads into the list and becomes invalid when entries are added or removed.
const KeptRecords::Entry* KeptRecords::find(Record id) const {
    const auto found = std::ranges::find_if(m_entries, [id](const Entry& entry) {
        return entry.id == id && entry.place != KeptPlace::customViews;
    });
    return found == m_entries.end() ? nullptr : &*found;
}

}  // namespace kx::xls
