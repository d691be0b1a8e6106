/*
 * Writes out the rows that an array leaves out because they equal its last stored one.
 */
#include "engine/sheet/formula/evaluator.h"

namespace kx::sheet {

MatrixPtr xlsEvaluator::completeMatrix() const {
    const MatrixPtr& stored = std::get<Array>(m_content).matrix;
    if (stored->getRows() == arrayRows()) return stored;

    const int32_t columns = stored->getColumns();
    auto complete = std::make_shared<xlsOperandMatrix>(arrayRows(), columns);
    const std::span<xlsOperand> values = complete->values();
    std::ranges::copy(stored->values(), values.begin());
    // Repeats the value one row above: with 2 of 5 rows stored and 3 columns, element 6 takes
    // element 3.
    for (size_t i = stored->values().size(); i < values.size(); ++i) values[i] = values[i - columns];
    return complete;
}

}  // namespace kx::sheet
