// Builds random piles, which are sequences of booleans with simple solids. Those that come out wrong are simplified to few steps,
// and printed in the form in which the tests keep their table of piles. At the end, the program lists the methods by which the
// results were reached.
//
// kernel_piles FIRST LAST [BOOLEANS]          random piles by their numbers
// kernel_piles turned FIRST LAST [BOOLEANS]   those whose faces or edges depend on where the seams of round tools lie
// kernel_piles cut FIRST LAST                 parts with round numbers, each cut by planes through its axes, along its
//                                             faces and along its tangents
// kernel_piles near FIRST LAST                such parts combined with copies that are displaced by very little
// kernel_piles [cut] "+box 4 4 2 @ 0 0 0; …"  one pile
#include "piles.h"
#include "methodCounts.h"

#include "kelBase.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>

using namespace kel::test;

int main(int count, char** arguments)
{
  VxModeler::modelerInit();
  MethodCounts methodCounts;
  const std::string mode = count > 1 ? arguments[1] : "";
  const bool areRound = mode == "cut" || mode == "near";
  const auto fault = mode == "cut"      ? cutFaultOf
                     : mode == "near"   ? nearFaultOf
                     : mode == "turned" ? seamFaultOf
                                        : faultOf;
  if (fault != faultOf)
  {
    --count;
    ++arguments;
  }
  if (count == 2 && arguments[1][0] == '+')
  {
    std::puts(fault(pileFrom(arguments[1])).c_str());
    methodCounts.count(0);
    methodCounts.print();
    return 0;
  }
  const int first = count > 1 ? std::atoi(arguments[1]) : 1, last = count > 2 ? std::atoi(arguments[2]) : first + 9,
            booleans = count > 3 ? std::atoi(arguments[3]) : 40;
  int wrong = 0, refused = 0;
  for (int seed = first; seed <= last; ++seed)
  {
    std::mt19937 random{unsigned(seed)};
    const Pile pile = areRound ? randomPart(random) : randomPile(random, booleans);
    const auto start = std::chrono::steady_clock::now();
    const std::string found = fault(pile);
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    methodCounts.count(seed);
    if (found.empty())
    {
      if (seconds > 10)
        std::printf("%d: %.1f s\n", seed, seconds);
      continue;
    }
    ++wrong;
    refused += found.rfind("refused", 0) == 0;
    const Pile few = reduced(pile, fault);
    std::printf("%d: %s\n  %s\n  {\"%s\"},\n", seed, found.c_str(), fault(few).c_str(), textOf(few).c_str());
    std::fflush(stdout);
  }
  std::printf("%d of %d piles wrong, %d of these refused\n\n", wrong, last - first + 1, refused);
  methodCounts.print();
  return wrong ? 1 : 0;
}
