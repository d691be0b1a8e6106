// The drawing objects of one sheet, from the back to the front. It owns them, and adjusts their anchors when
// cells are inserted or deleted. It does not notify the view.
#pragma once

#include <memory>
#include <span>
#include <unordered_set>
#include <vector>

#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/sheet_drawings.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class xlsDrawingList final : public SheetDrawings, private ReferenceHolder {
public:
    using Objects = std::span<const std::unique_ptr<xlsShapeBase>>;
    static constexpr int32_t kMaxObjects = 65535;

    explicit xlsDrawingList(xlsSheet& owner);
    ~xlsDrawingList() override;

    // The sheet's list, which is created on first use.
    static xlsDrawingList& of(xlsSheet& sheet);
    // Empty for a sheet without one.
    static Objects objectsOf(const xlsSheet& sheet);

    Objects objects() const { return m_objects; }
    bool isFull() const { return std::ssize(m_objects) >= kMaxObjects; }
    xlsShapeBase* findById(int32_t objectId) const;
    // Returns the size of the list for an object that is not in it.
    size_t indexOf(const xlsShapeBase& object) const;

    // Takes an object that was made or cloned for this sheet. It keeps its id unless that is 0 or taken.
    // Returns null, and destroys the object, when the list is full.
    xlsShapeBase* append(std::unique_ptr<xlsShapeBase> object);
    xlsShapeBase* insert(size_t index, std::unique_ptr<xlsShapeBase> object);
    // Also removes it from the sheet's selection. Null for an object that is not in the list.
    std::unique_ptr<xlsShapeBase> remove(const xlsShapeBase& object);

    std::unique_ptr<SheetDrawings> cloneFor(xlsSheet& target, xlsEditContext& context) const override;
    void setFollowing(bool on) override;
    void valuesChanged() override;
    std::vector<xlsShapeBase*> selectedObjects() const override;

private:
    int32_t nextFreeId();
    void adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder) override;

    xlsSheet& m_owner;
    std::shared_ptr<xlsFormulaEngine> m_engine;
    std::vector<std::unique_ptr<xlsShapeBase>> m_objects;
    std::unordered_set<int32_t> m_ids;
    int32_t m_nextId = 1;
};

}  // namespace kx::sheet
