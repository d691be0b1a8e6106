/*
 * Records built here write their letter into a log when applied, so the log spells out which edits
 * ran and in what order. One record serves both directions: undo runs the records of a step from
 * last to first, redo from first to last. Each test fills the history, singly or through groups,
 * and judges it by the log, by its answers and by the pending notifications. Those are global, so
 * the fixture empties them before and after each test.
 */
#include "engine/xwp/undo/undo_manager.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "engine/api/state/globals.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"

namespace kx {
namespace {

class UndoHistory : public testing::Test {
protected:
    UndoHistory() {
        document.m_Undo = MakePart<CUndoManager>(document);
        told() = {};
    }
    ~UndoHistory() override { told() = {}; }

    static PendingNotifications& told() { return Globals().notifications; }
    CUndoManager& history() { return *document.m_Undo; }
    // Writes its name into the log whenever it is applied.
    std::unique_ptr<CUndoRecord> named(char name, bool works = true) {
        // The comma operator logs the letter first and then answers with works, so a record that
        // fails still shows in the log.
        return MakeSwapRecord([=, this](CWpDocument&) { return log += name, works; });
    }
    void add(char name, UndoType type = UndoType::typing) { history().addRecord(type, named(name)); }
    // Stops at the first undo that answers false, be it for an empty history or a failed step, so
    // only steps undone in full are counted.
    int undoAll() {
        int steps = 0;
        while (history().undo(document)) ++steps;
        return steps;
    }

    CWpDocument document;
    std::string log;
};

TEST_F(UndoHistory, TakesWholeStepsInTheirOrder) {
    add('a');
    {
        const UndoGroup outer(document);
        add('b');
        // The inner group opens no step of its own: b, c and d all belong to the outer one, and a
        // single undo takes them back.
        const UndoGroup inner(document);
        add('c');
        add('d');
    }
    EXPECT_TRUE(history().undo(document));
    EXPECT_EQ(log, "dcb");
    EXPECT_TRUE(document.m_bModified);
    // The undo adds a, the first redo a again, and the second redo b, c, d in their first order.
    EXPECT_TRUE(history().undo(document) && history().redo(document) && history().redo(document));
    EXPECT_EQ(log, "dcbaabcd");

    history().undo(document);
    add('e');
    EXPECT_TRUE(told().redoCleared);
    EXPECT_FALSE(history().canRedo());
}

TEST_F(UndoHistory, KeepsThirtyStepsOrThreeHundredNodesAndNeverHalfAStep) {
    history().addExternalMarker();
    // The marker counts as a step, so the last of these letters makes 31 and pushes out the
    // marker, which is the oldest.
    for (int i = 0; i < 30; ++i) add('a');
    EXPECT_TRUE(told().externalUndoDeleted);
    EXPECT_EQ(undoAll(), 30);

    // The newest step stays even when its 301 nodes exceed the limit alone. Records inside a
    // nested list do not count singly, so three such steps fit. Of eight steps of 40 nodes, 320 in
    // all, the oldest goes and 280 remain.
    struct {
        int steps, nodes;
        bool isNested;
        int kept;
    } const cases[] = {{1, 301, false, 1}, {3, 301, false, 1}, {3, 301, true, 3}, {8, 40, false, 7}};
    for (const auto& [steps, nodes, isNested, kept] : cases) {
        history().clear(CUndoManager::Notice::none);
        log.clear();
        for (int step = 0; step < steps; ++step) {
            const UndoGroup group(document);
            // Declared after the group, so that it closes first and becomes part of the step.
            std::optional<CUndoNestedList> nested;
            if (isNested) nested.emplace(document, UndoType::replaced);
            for (int i = 0; i < nodes; ++i) add('a');
        }
        EXPECT_EQ(undoAll(), kept);
        EXPECT_EQ(std::ssize(log), kept * nodes);
    }
}

TEST_F(UndoHistory, AFailureAnywhereInAStepIsAnswered) {
    history().setGrouping(true);
    // Undo begins with b, which works, and then meets a, which fails; the whole step is answered
    // with false.
    history().addRecord(UndoType::typing, named('a', false));
    add('b');
    history().setGrouping(false);
    EXPECT_FALSE(history().undo(document));

    history().clear(CUndoManager::Notice::none);
    // The record reports success but empties the history while being applied, and that too must
    // give false.
    history().addRecord(UndoType::typing,
                        MakeSwapRecord([](CWpDocument& in) { return in.m_Undo->clear(), true; }));
    EXPECT_FALSE(history().undo(document));
}

TEST_F(UndoHistory, AnEditThatIsCutShortDropsTheHistory) {
    add('a');
    auto failingEdit = [&] {
        // Unwinding closes this group, and the earlier step a is lost along with the unfinished
        // one.
        const UndoGroup step(document);
        throw std::runtime_error("halfway");
    };
    EXPECT_THROW(failingEdit(), std::runtime_error);
    EXPECT_FALSE(history().canUndo());
    EXPECT_TRUE(told().undoReset);
}

TEST_F(UndoHistory, ALaterEditEndsAProvisionalStepAndTrialFormatsAreDiscarded) {
    history().addProvisional(UndoType::objectsMoved, named('b'));
    EXPECT_TRUE(history().isProvisional());
    history().setGrouping(true);
    add('c');
    add('d', UndoType::charFormat);
    history().setGrouping(false);
    EXPECT_FALSE(history().isProvisional());
    // Takes back d alone, although c shares its step. It cannot be redone, and a second call finds
    // c on top, which is no format change.
    EXPECT_TRUE(history().discardFormatChange(document));
    EXPECT_FALSE(history().canRedo() || history().discardFormatChange(document));
    undoAll();
    EXPECT_EQ(log, "dcb");
}

TEST_F(UndoHistory, TakesBackOnlyEditsThatItHoldsWhole) {
    add('a');
    uint64_t last = history().lastNumber();
    EXPECT_FALSE(history().takeBack(document, last)) << "nothing came later";
    add('b');
    add('c');
    // Undoes c and b, which came after the number noted, and leaves a. Unlike an undo, this offers
    // no redo.
    EXPECT_TRUE(history().takeBack(document, last));
    EXPECT_FALSE(history().canRedo());

    last = history().lastNumber();
    history().joinLastStep();
    add('d');
    EXPECT_FALSE(history().takeBack(document, last)) << "a part extends an earlier record";

    last = history().lastNumber();
    add('e');
    add('f');
    // The loop leaves one step, that of f. Taking back to the noted number would need e as well,
    // so it is refused and the log stays as it was.
    while (history().dropFurthestStep()) {
    }
    EXPECT_FALSE(history().takeBack(document, last)) << "a part was dropped";
    EXPECT_EQ(log, "cb");
    EXPECT_EQ(undoAll(), 1);
}

TEST_F(UndoHistory, GivesWayWholeOnceTheAppHasRemovedTheMarkerThatAStepBeganWith) {
    {
        const UndoGroup step(document);
        history().addExternalMarker();
        add('a');
        add('b');
    }
    undoAll();
    // The step now waits for redo with a and b but without its marker, and one drop must still
    // remove all of it.
    history().removeExternalMarkers();
    EXPECT_TRUE(history().canRedo() && history().dropFurthestStep());
    EXPECT_FALSE(history().canRedo());
}

}  // namespace
}  // namespace kx
