#include <gmock/gmock.h>

#include <string>

#include "engine/common/errors.h"
#include "engine/common/task/work_budget.h"
#include "tests/function_task.h"

namespace kx {
namespace {

using testing::ElementsAre;

using Log = std::vector<std::string>;

// Notes when its scope is left.
struct Scope {
    Log& log;
    std::string name;
    ~Scope() { log.push_back("~" + name); }
};

class TaskTest : public testing::Test {
protected:
    void TearDown() override { AbortAllTasks(); }
    Log m_log;
};

TEST_F(TaskTest, TakeTurnsAtTheirYieldPoints) {
    for (auto [slot, name] : {std::pair{TaskSlot::messagePump, "pump"}, {TaskSlot::pageTask, "page"}}) {
        StartFunction(slot, [this, name = std::string(name)] {
            for (int i = 1; i <= 2; ++i) {
                m_log.push_back(name + std::to_string(i));
                YieldToNextTask();
            }
            NoYield whole;
            m_log.push_back(name + "3");
            YieldToNextTask();
            m_log.push_back(name + "4");
        });
    }
    EXPECT_THAT(m_log, ElementsAre());  // starting runs nothing yet
    RunTasksFor(1000);
    EXPECT_THAT(m_log, ElementsAre("pump1", "page1", "pump2", "page2", "pump3", "pump4", "page3", "page4"));
    EXPECT_FALSE(IsTaskSlotActive(TaskSlot::pageTask));
}

TEST_F(TaskTest, EachHasItsOwnBudget) {
    constexpr int64_t kTooMuch = 1'000'000'000;
    StartFunction(TaskSlot::messagePump, [this] {
        const WorkBudget whole;
        YieldToNextTask();
        m_log.push_back(whole.isWhole() ? "left" : "spent by another");
        const WorkBudget part;
        m_log.push_back(WorkBudget::spend(kTooMuch) ? "left" : "spent");
        m_log.push_back(!whole.isWhole() && !part.isWhole() ? "both" : "one");
    });
    StartFunction(TaskSlot::pageTask, [this] {
        m_log.push_back(WorkBudget::spend(kTooMuch) ? "no limit" : "of another");
        const WorkBudget own;
        WorkBudget::spendAll();
        YieldToNextTask();
        m_log.push_back(WorkBudget::spend(1) ? "left" : "spent");
    });
    RunTasksFor(1000);
    EXPECT_THAT(m_log, ElementsAre("no limit", "left", "spent", "both", "spent"));
    EXPECT_TRUE(WorkBudget::spend(kTooMuch));
}

TEST_F(TaskTest, ATaskCanGiveTheAppItsThreadBack) {
    StartFunction(TaskSlot::job, [this] {
        m_log.push_back("told");
        YieldToMainTask();
        m_log.push_back("after");
    });
    RunTasksFor(1000);
    EXPECT_THAT(m_log, ElementsAre("told"));
    RunTasksFor(1000);
    EXPECT_THAT(m_log, ElementsAre("told", "after"));
}

TEST_F(TaskTest, EventsWakeTheirWaiters) {
    TaskEvent once, forGood(true);
    once.signal();
    StartFunction(TaskSlot::job, [&] {
        once.wait();  // takes the signal that is there
        m_log.push_back("first");
        once.wait();
        m_log.push_back("second");
        forGood.wait();
        forGood.wait();
        m_log.push_back("third");
    });
    RunTasksFor(10);
    EXPECT_THAT(m_log, ElementsAre("first"));
    EXPECT_FALSE(AreTasksReady());
    once.signal();
    RunTasksFor(10);
    EXPECT_THAT(m_log, ElementsAre("first", "second"));
    forGood.signal();
    RunTasksFor(10);
    EXPECT_THAT(m_log, ElementsAre("first", "second", "third"));
}

// Each task is three scopes deep, and its handlers see the codes that are errors and pass them on.
void WorkInNestedScopes(Log& log, const std::string& name, const std::function<void()>& wait) {
    Scope outer{log, name + " outer"};
    try {
        Scope middle{log, name + " middle"};
        try {
            Scope inner{log, name + " inner"};
            wait();
            log.push_back(name + " was not aborted");
        } catch (const EngineError& error) {
            log.push_back(name + " got " + std::to_string(error.code()));
            YieldToNextTask();  // clean-up may reach yield points
            throw;
        }
    } catch (const EngineError& error) {
        log.push_back(name + " got " + std::to_string(error.code()) + " again");
    }
}

TEST_F(TaskTest, AbortRunsEveryHandlerAndDestructor) {
    TaskEvent never;
    const auto yieldForEver = [] {
        for (;;) YieldToNextTask();
    };
    // This one is in an error handler while the others are aborted.
    bool othersAreDone = false;
    StartFunction(TaskSlot::messagePump, [&] {
        try {
            throw EngineError(-4);
        } catch (const EngineError& error) {
            while (!othersAreDone) YieldToNextTask();
            m_log.push_back("pump still handles " + std::to_string(error.code()));
        }
    });
    StartFunction(TaskSlot::pageTask, [&] { WorkInNestedScopes(m_log, "page", yieldForEver); });
    StartFunction(TaskSlot::job, [&] { WorkInNestedScopes(m_log, "job", [&] { never.wait(); }); });
    RunTasksFor(0);

    EXPECT_TRUE(AbortTaskSlot(TaskSlot::job, 2));
    EXPECT_THAT(m_log,
                ElementsAre("~job inner", "job got 2", "~job middle", "job got 2 again", "~job outer"));
    m_log.clear();
    EXPECT_TRUE(AbortTaskSlot(TaskSlot::pageTask, TaskEnd::kReset));
    EXPECT_THAT(m_log, ElementsAre("~page inner", "~page middle", "~page outer"));
    m_log.clear();

    StartFunction(TaskSlot::job, [&] { WorkInNestedScopes(m_log, "job", yieldForEver); });
    RunTasksFor(0);
    StartFunction(TaskSlot::job, [] {});  // takes its place, which ends it with 0
    EXPECT_THAT(m_log,
                ElementsAre("~job inner", "job got 0", "~job middle", "job got 0 again", "~job outer"));
    m_log.clear();

    othersAreDone = true;
    RunTasksFor(100);
    EXPECT_THAT(m_log, ElementsAre("pump still handles -4"));
    EXPECT_FALSE(AbortTaskSlot(TaskSlot::job, 2));
}

TEST_F(TaskTest, AnAbortThatIsSwallowedComesAgain) {
    StartFunction(TaskSlot::job, [this] {
        for (;;) {
            try {
                YieldToNextTask();
            } catch (const EngineError&) {
                m_log.push_back("a page is damaged");
                if (m_log.size() == 6) throw;
            }
            NoYield whole;
            YieldToNextTask();
        }
    });
    RunTasksFor(0);
    AbortTaskSlot(TaskSlot::job, 2);
    EXPECT_EQ(m_log.size(), 6u);
}

TEST_F(TaskTest, ATaskThatNeverRanEndsWithoutRunning) {
    StartFunction(TaskSlot::job, [this] { m_log.push_back("ran"); });
    EXPECT_TRUE(AbortTaskSlot(TaskSlot::job, 2));
    EXPECT_THAT(m_log, ElementsAre());
}

TEST_F(TaskTest, ATaskMayAbortItselfAndItsNeighbours) {
    StartFunction(TaskSlot::pageTask,
                  [this] { WorkInNestedScopes(m_log, "page", [] { TaskEvent().wait(); }); });
    StartFunction(TaskSlot::job, [this] {
        Scope scope{m_log, "job"};
        AbortTaskSlot(TaskSlot::pageTask, TaskEnd::kReset);
        AbortTaskSlot(TaskSlot::job, 2);
        m_log.push_back("went on");
    });
    RunTasksFor(100);
    EXPECT_THAT(m_log, ElementsAre("~page inner", "~page middle", "~page outer", "~job"));
}

TEST_F(TaskTest, AttachmentsTellOfTheEndUnlessTakenAway) {
    struct Notifier : TaskAttachment {
        explicit Notifier(Log& l) : log(l) {}
        ~Notifier() override { log.push_back("deleted"); }
        void finish() override {
            RunOnMainTask(
                [this] { log.push_back(IsOnMainTask() ? "told on the main task" : "told elsewhere"); });
        }
        Log& log;
    };
    StartFunction(TaskSlot::job, [this] {
        AttachToTask(std::make_unique<Notifier>(m_log));
        AttachToTask(nullptr);
        m_log.push_back("saved");
        AttachToTask(std::make_unique<Notifier>(m_log));
        for (;;) YieldToNextTask();
    });
    RunTasksFor(0);
    AbortTaskSlot(TaskSlot::job, 2);
    EXPECT_THAT(m_log, ElementsAre("deleted", "saved", "told on the main task", "deleted"));
}

TEST_F(TaskTest, CallsOnTheMainTaskThrowWhereTheyWereMade) {
    StartFunction(TaskSlot::job, [this] {
        RunOnMainTask([this] { m_log.push_back(IsOnMainTask() ? "main" : "elsewhere"); });
        try {
            RunOnMainTask([] { throw EngineError(-22); });
        } catch (const EngineError& error) {
            m_log.push_back(std::to_string(error.code()));
        }
    });
    RunTasksFor(100);
    EXPECT_THAT(m_log, ElementsAre("main", "-22"));
}

// The app answers a call by closing the document, by running the engine on, or by starting something else.
TEST_F(TaskTest, TheAppMayComeBackDuringACall) {
    const auto work = [this](const std::function<void()>& answer) {
        return [this, answer] {
            WorkInNestedScopes(m_log, "job", [this, answer] {
                RunOnMainTask([this, answer] {
                    answer();
                    m_log.push_back("call is done");
                });
            });
        };
    };
    StartFunction(TaskSlot::job, work([] { AbortAllTasks(); }));
    RunTasksFor(100);
    EXPECT_THAT(m_log, ElementsAre("~job inner", "~job middle", "~job outer", "call is done"));
    m_log.clear();

    StartFunction(TaskSlot::job, work([] { RunTasksFor(1); }));
    RunTasksFor(100);
    EXPECT_THAT(
        m_log, ElementsAre("call is done", "job was not aborted", "~job inner", "~job middle", "~job outer"));
    m_log.clear();

    // The document is closed from within the call that a closing task makes.
    StartFunction(TaskSlot::job, [this] {
        Scope outer{m_log, "job"};
        try {
            for (;;) YieldToNextTask();
        } catch (const EngineError&) {
            RunOnMainTask([this] {
                AbortAllTasks();
                StartFunction(TaskSlot::job, [this] { m_log.push_back("next job"); });
                m_log.push_back("call is done");
            });
            m_log.push_back("cleaned up");
        }
    });
    RunTasksFor(0);
    AbortTaskSlot(TaskSlot::job, 2);
    RunTasksFor(100);
    EXPECT_THAT(m_log, ElementsAre("cleaned up", "~job", "call is done", "next job"));
}

TEST_F(TaskTest, TheMainTaskWaitsByRunningTheOthers) {
    TaskEvent event;
    StartFunction(TaskSlot::job, [&] {
        YieldToNextTask();
        m_log.push_back("signal");
        event.signal();
    });
    event.wait();
    EXPECT_THAT(m_log, ElementsAre("signal"));
    event.wait();  // nobody is left who could signal

    // A task that waits for the main one cannot signal either.
    StartFunction(TaskSlot::job, [&] {
        RunOnMainTask([&] { EXPECT_THROW(event.wait(), EngineError); });
        m_log.push_back("goes on");
    });
    RunTasksFor(100);
    EXPECT_THAT(m_log, ElementsAre("signal", "goes on"));
}

int Overflow(int depth) {
    volatile char page[4096];
    page[depth % sizeof page] = 1;
    if (depth < 0) return 0;
    return Overflow(depth + 1) + page[0];
}

TEST(TaskDeathTest, AStackOverflowEndsOnTheGuardArea) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_DEATH(
        {
            StartFunction(TaskSlot::job, [] { Overflow(0); });
            RunTasksFor(1000);
        },
        "");
}

}  // namespace
}  // namespace kx
