// Disjoint sets of the numbers from 0 to `count` - 1, which can be joined. Each set is represented by its smallest
// number.
#pragma once

#include <algorithm>
#include <numeric>
#include <vector>

namespace kel {

class DisjointSets
{
public:
  explicit DisjointSets(size_t count) : m_parent(count) { std::iota(m_parent.begin(), m_parent.end(), 0); }

  int setOf(int one)
  {
    while (m_parent[size_t(one)] != one)
      one = m_parent[size_t(one)] = m_parent[size_t(m_parent[size_t(one)])];
    return one;
  }

  void join(int a, int b)
  {
    a = setOf(a);
    b = setOf(b);
    m_parent[size_t(std::max(a, b))] = std::min(a, b);
  }

private:
  std::vector<int> m_parent;
};

}   // namespace kel
