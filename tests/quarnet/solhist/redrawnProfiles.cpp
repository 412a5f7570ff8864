/*
 * Runs six seeds of twenty redraws each; a failure names its seed.
 */
#include "redrawnProfiles.h"

TEST_F(RedrawnProfiles, KeepTheirBlends)
{
  for (const unsigned seed : {1, 2, 3, 4, 5, 6})
    EXPECT_EQ(faultOf(seed, 20), "") << seed;
}
