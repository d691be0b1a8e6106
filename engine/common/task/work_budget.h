// Bounds the work that a document can ask for at once, such as drawing a page: a few bytes of a file can ask
// for any amount, while the app waits.
//
//     const WorkBudget work;  // by whoever draws the page
//     drawPage(page, drawing);
//     if (!work.isWhole()) ...  // some of it is missing
//
// What takes the time spends from the budget of its task. Once nothing is left, whoever walks over the items,
// frames or records leaves the rest out, so that the page shows what it has. A budget within another one is a
// part of that, and without any there is no limit.
#pragma once

#include <cstdint>

namespace kx {

class WorkBudget {
public:
    // The larger the picture that is drawn, the longer it takes to fill it: `pixels` is its size.
    explicit WorkBudget(int64_t pixels = 0) : m_outer(s_current), m_left(kMost + kPerPixel * pixels) {
        if (!m_outer) s_current = this;
    }
    ~WorkBudget() { s_current = m_outer; }
    WorkBudget(const WorkBudget&) = delete;
    WorkBudget& operator=(const WorkBudget&) = delete;

    bool isWhole() const {
        const WorkBudget& all = m_outer ? *m_outer : *this;
        return all.m_left >= 0 && !all.m_hasGap;
    }

    // Each operation is one point of an outline, or takes as long. False when nothing is left.
    static bool spend(int64_t operations) { return !s_current || (s_current->m_left -= operations) >= 0; }
    // For work that has ended at a limit of its own.
    static void spendAll() {
        if (s_current) s_current->m_left = -1;
    }
    // For what is left out because the memory has no room for it: the rest is still drawn.
    static void noteGap() {
        if (s_current) s_current->m_hasGap = true;
    }

private:
    friend class VxTaskScheduler;  // keeps those of the tasks apart

    // Many times what the fullest drawings take.
    static constexpr int64_t kMost = 5'000'000, kPerPixel = 8;

    static inline WorkBudget* s_current = nullptr;

    WorkBudget* const m_outer;
    int64_t m_left;
    bool m_hasGap = false;
};

}  // namespace kx
