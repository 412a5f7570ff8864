// The choices that make up a random case: small numbers, in the order in which they are asked for. A case is its list of
// choices, so it can be played again, and a simpler list is a simpler case: 0 always stands for the simplest answer.
#pragma once

#include <algorithm>
#include <random>
#include <vector>

class Choices
{
public:
  explicit Choices(unsigned seed) : m_random(seed), m_isRandom(true) {}
  explicit Choices(std::vector<int> given) : m_made(std::move(given)) {}   // 0 when they are used up

  // 0 … count - 1
  int pick(int count)
  {
    if (m_next == m_made.size())
      m_made.push_back(m_isRandom ? int(m_random() % unsigned(count)) : 0);
    int& choice = m_made[m_next++];
    return choice = std::min(choice, count - 1);
  }

  std::vector<int> made() const { return {m_made.begin(), m_made.begin() + long(m_next)}; }

private:
  std::mt19937 m_random;
  bool m_isRandom = false;
  std::vector<int> m_made;
  size_t m_next = 0;
};
