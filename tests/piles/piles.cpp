// Builds random piles, reduces those that come out wrong to their few steps and prints them in the form that the table of
// piles in the tests takes. At the end it tells which ways have led to the results.
#include "piles.h"
#include "answers.h"

#include "kelBase.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>

using namespace kel::test;

int main(int count, char** arguments)
{
  VxModeler::modelerInit();
  Answers answers;
  if (count == 2 && arguments[1][0] == '+')
  {
    std::puts(faultOf(pileFrom(arguments[1])).c_str());
    answers.count(0);
    answers.print();
    return 0;
  }
  const int first = count > 1 ? std::atoi(arguments[1]) : 1, last = count > 2 ? std::atoi(arguments[2]) : first + 9,
            booleans = count > 3 ? std::atoi(arguments[3]) : 40;
  int wrong = 0;
  for (int seed = first; seed <= last; seed++)
  {
    std::mt19937 random{unsigned(seed)};
    const Pile pile = randomPile(random, booleans);
    const auto start = std::chrono::steady_clock::now();
    const std::string fault = faultOf(pile);
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    answers.count(seed);
    if (fault.empty())
    {
      if (seconds > 10)
        std::printf("%d: %.1f s\n", seed, seconds);
      continue;
    }
    wrong++;
    const Pile few = reduced(pile);
    std::printf("%d: %s\n  %s\n  {\"%s\"},\n", seed, fault.c_str(), faultOf(few).c_str(), textOf(few).c_str());
    std::fflush(stdout);
  }
  std::printf("%d of %d piles wrong\n\n", wrong, last - first + 1);
  answers.print();
  return wrong ? 1 : 0;
}
