// host profile_redraws.so FIRST LAST [REDRAWS]
//
// Redraws random profiles under blends that must survive it, with one random case for each number from FIRST to LAST.
#include "../../quarnet/solhist/redrawnProfiles.h"

#include <cstdlib>

namespace {

class Redraws : public RedrawnProfiles
{
public:
  Redraws(unsigned seed, int redraws) : m_seed(seed), m_count(redraws) {}
  void TestBody() override { EXPECT_EQ(faultOf(m_seed, m_count), ""); }

private:
  unsigned m_seed;
  int m_count;
};

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int argc, char** argv)
{
  testing::InitGoogleTest(&argc, argv);
  const auto number = [&](int place, int otherwise) { return argc > place ? std::atoi(argv[place]) : otherwise; };
  const int first = number(2, 1), redraws = number(4, 20);
  for (int seed = first; seed <= number(3, first + 9); ++seed)
    testing::RegisterTest("Redraws", std::to_string(seed).c_str(), nullptr, nullptr, __FILE__, __LINE__,
                          [=]() -> RedrawnProfiles* { return new Redraws(static_cast<unsigned>(seed), redraws); });
  return RUN_ALL_TESTS();
}
