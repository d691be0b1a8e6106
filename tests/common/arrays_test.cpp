/*
 * Tests the engine's arrays and lists: shared buffers against plain vectors, index checks, and
 * ownership. Counted keeps one static tally of living elements, which the tests of the owning
 * containers read after each removal. The array test expects that tally to start at 0, while the
 * list test compares with the value it finds.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "engine/common/memory/lists.h"
#include "engine/common/memory/shared_buffer.h"

namespace kx {
namespace {

// Arrays that share their elements in random ways must behave like as many separate vectors.
TEST(CBufferArray, SharedCopiesAreIndependent) {
    std::mt19937 random(3);
    auto below = [&](int n) { return static_cast<int>(random() % n); };
    struct Pair {
        StringArray array;
        std::vector<RefString> model;
    };
    std::vector<Pair> pairs(5);
    for (int step = 0; step < 30000; ++step) {
        Pair& a = pairs[below(5)];
        // This copy can share its buffer with the pair it comes from, even with a itself, so the
        // next change to a has to separate them.
        const Pair b = pairs[below(5)];
        int count = static_cast<int>(a.model.size());
        int at = below(count + 1);
        RefString text = RefString::number(step);
        switch (below(7)) {
            case 0:
                a = b;
                break;
            case 1:
                a.array.append(text);
                a.model.push_back(text);
                break;
            case 2:
                a.array.insertAt(at, text);
                a.model.insert(a.model.begin() + at, text);
                break;
            case 3:
                // Removing at the end would throw, so that draw is skipped. Elsewhere a count of 3
                // may reach past the end and is clipped.
                if (at == count) break;
                a.array.removeAt(at, 3);
                a.model.erase(a.model.begin() + at, a.model.begin() + std::min(at + 3, count));
                break;
            case 4:
                // at is at most the present count, so this step shrinks or keeps the array.
                a.array.setSize(at);
                a.model.resize(at);
                break;
            case 5:
                if (at < count) a.array[at] = a.model[at] = text;
                break;
            case 6:
                ASSERT_EQ(a.array == b.array, a.model == b.model);
                break;
        }
        // The other four are compared too, because a write into a buffer still shared would show
        // up there.
        for (const Pair& pair : pairs)
            ASSERT_TRUE(std::ranges::equal(pair.array, pair.model)) << "step " << step;
    }
}

TEST(CBufferArray, ChecksIndexes) {
    CIntArray array(3);
    EXPECT_EQ(array.at(2), 0);
    EXPECT_THROW(array.at(3), EngineError);
    EXPECT_THROW(array.at(-1), EngineError);
    EXPECT_THROW(array.insertAt(4, 1), EngineError);
    EXPECT_THROW(array.removeAt(3), EngineError);
    EXPECT_THROW(CIntArray().at(0), EngineError);
    array.fill(7);
    // The second argument is where the search starts; a start at the end finds nothing and does
    // not throw.
    EXPECT_EQ(array.find(7, 1), 1);
    EXPECT_EQ(array.find(7, 3), -1);
    // The value comes from the array itself, so it must survive the growth that makes room for it.
    array.append(array.at(0));
    EXPECT_THAT(array.span(), testing::ElementsAre(7, 7, 7, 7));
}

// Counts the elements that live.
struct Counted {
    explicit Counted(int k) : key(k) { ++alive; }
    Counted(const Counted&) = delete;
    ~Counted() { --alive; }
    int key;
    static inline int alive = 0;
};

TEST(COwnedPtrArray, DeletesWhatItDrops) {
    COwnedPtrArray<Counted> array;
    for (int key : {1, 3, 3, 3, 5}) array.append(std::make_unique<Counted>(key));
    // The sign gives the direction: positive when the key sought lies behind the element, 0 on a
    // match.
    auto standsAt = [](int key) { return [key](const Counted& element) { return key - element.key; }; };
    EXPECT_EQ(array.binarySearch(standsAt(3)), 1) << "the first of equal ones";
    EXPECT_EQ(array.binarySearch(standsAt(4)), -1);
    EXPECT_EQ(array.binarySearch(standsAt(6)), -1);

    array.setAt(0, std::make_unique<Counted>(0));
    EXPECT_EQ(Counted::alive, 5);
    // The element is deleted but its slot stays as null: count() still says 5, getCount() leaves
    // the null out.
    array.removeAt(4);
    EXPECT_EQ(array.count(), 5);
    EXPECT_EQ(array.getCount(), 4);
    EXPECT_EQ(array.binarySearch(standsAt(3)), 1) << "null stands last";
    // Unlike removeAt, this closes the gap and hands the element over. It therefore still lives
    // after setSize and removeAll.
    std::unique_ptr<Counted> taken = array.takeOut(1);
    EXPECT_EQ(array.count(), 4);
    array.setSize(1);
    EXPECT_EQ(Counted::alive, 2);
    EXPECT_THROW(array.setAt(1, nullptr), EngineError);
    array.removeAll();
    EXPECT_EQ(Counted::alive, 1);
}

TEST(CLinkedList, KeepsACurrentElement) {
    int values[10] = {};
    CLinkedList<int> list;
    EXPECT_EQ(list.first(), nullptr);
    EXPECT_EQ(list.next(), nullptr);
    EXPECT_EQ(list.dropCurrent(), nullptr);
    for (int& value : values) list.append(&value);
    for (int i : {9, 4, 5, 0, 8, 2, 3}) {
        EXPECT_EQ(list.at(i), &values[i]);
        EXPECT_EQ(list.currentIndex(), i);
    }
    // A failed jump leaves the current element where it was.
    EXPECT_EQ(list.at(10), nullptr);
    EXPECT_EQ(list.current(), &values[3]);

    EXPECT_EQ(list.dropCurrent(), &values[3]);
    EXPECT_EQ(list.current(), &values[4]) << "the next one follows";
    EXPECT_EQ(list.currentIndex(), 3);
    list.last();
    EXPECT_EQ(list.dropCurrent(), &values[9]);
    EXPECT_EQ(list.current(), &values[8]) << "behind the last there is none";

    EXPECT_EQ(list.next(), nullptr);
    EXPECT_EQ(list.next(), nullptr);
    EXPECT_EQ(list.indexOf(&values[3]), -1);
    EXPECT_FALSE(list.removeItem(&values[3]));
    EXPECT_EQ(list.getCount(), 8);
    // The list accepts the element again and makes it current, as the step back to values[2]
    // shows. A place beyond the end is refused with false, not with an exception.
    EXPECT_TRUE(list.insertAt(3, &values[3]));
    EXPECT_FALSE(list.insertAt(10, &values[9]));
    EXPECT_EQ(list.prev(), &values[2]);
    EXPECT_EQ(list.at(4), &values[4]);
    while (list.first()) list.dropCurrent();
    EXPECT_EQ(list.current(), nullptr);
}

TEST(COwnedList, DeletesWhatItDrops) {
    int before = Counted::alive;
    {
        COwnedList<Counted> list;
        for (int key = 0; key < 4; ++key) list.append(std::make_unique<Counted>(key));
        EXPECT_TRUE(list.removeItem(list.at(1)));
        EXPECT_EQ(Counted::alive, before + 3);
        // dropCurrent hands over ownership, so the element dies with the temporary at the end of
        // this line. It is the one with key 2 because removing key 1 made its successor current.
        EXPECT_EQ(list.dropCurrent()->key, 2);
        EXPECT_EQ(Counted::alive, before + 2);
    }
    EXPECT_EQ(Counted::alive, before);
}

}  // namespace
}  // namespace kx
