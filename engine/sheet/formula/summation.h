// The sum of many numbers.
#pragma once

#include <cmath>

namespace kx::sheet {

// Compensated summation (Neumaier), so that ten times 0.1 is 1.
class Summation {
public:
    void add(double x) {
        const double sum = m_sum + x;
        m_lost += std::fabs(m_sum) >= std::fabs(x) ? (m_sum - sum) + x : (x - sum) + m_sum;
        m_sum = sum;
    }
    double total() const { return m_sum + m_lost; }

private:
    double m_sum = 0;
    double m_lost = 0;
};

}  // namespace kx::sheet
