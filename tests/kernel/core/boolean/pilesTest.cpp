#include "piles.h"

#include "guarded.h"
#include "relocation.h"
#include "shape/shapes.h"
#include "shape/soundness.h"

#include <gtest/gtest.h>

using namespace kel;
using namespace kel::test;

// Piles that once came out wrong or were refused: seams and poles on other faces, tangent faces, hollows that touch the outside.
// Most of them are random piles from kernel_piles, reduced to the steps that matter.
TEST(Piles, FewStepsThatTouchInAwkwardPlaces)
{
  const char* const piles[] = {
    "+box 40 40 20 @ 0 0 0; -ball 2.25 @ 30 16 3; -column 3 3 z @ 32 15 0",
    "+box 24 24 12 @ 0 0 0; +column 2 5 z @ 26 12 3; -box 4 8 4 @ 22 8 4",
    "+cone 0 6.5 25.5 x @ 0 0 0; +ball 6 @ 12.75 0 9.251",
    "+box 24 24 12 @ 0 0 0; +box 4 6 7 @ 24 1 6; -column 3 3 x @ 15 4 3; -cone 3 2 3 x @ 21 8 10; -cone 4 2 6 z @ 13 0 "
    "0; "
    "-column 4 1 y @ 11 2 4; +box 7 4 1 @ 11 1 3",
    "+box 24 24 12 @ 0 0 0; +column 1 7 z @ 8 -1 9; +box 6 7 7 @ 8 -1 5",
    "+box 24 24 12 @ 0 0 0; -column 1 8 y @ 1 6 4; -box 7 4 6 @ 0 11 3",
    "+box 24 24 12 @ 0 0 0; -column 3 1 x @ 8 4 9; +box 1 2 3 @ 8 2 10",
    "+box 24 24 12 @ 0 0 0; -column 4 6 z @ 17 4 2; -ball 3.25 @ 20 -1 6",
    "+box 24 24 12 @ 0 0 0; -column 1 2 z @ 1 18 9; -box 6 5 3 @ 0 15 10",
    "+box 24 24 12 @ 0 0 0; -column 3 4 y @ 13 1 -2; -ball 4 @ 14 2 -1; +column 1 7 x @ 9 6 0",
    "+box 24 24 12 @ 0 0 0; -column 3 4 z @ 25 18 11; -cone 1 3 7 x @ 22 18 12",
    "+box 24 24 12 @ 0 0 0; +column 1 7 z @ 8 -1 9; -box 6 7 7 @ 8 -1 5",
    "+box 24 24 12 @ 0 0 0; +column 2 2 z @ -2 17 1; -box 7 8 2 @ -1 9 -1",
    "+box 24 24 12 @ 0 0 0; +ball 1.75 @ 2 -1 11; -column 1 8 z @ 1 -2 3",
    "+box 24 24 12 @ 0 0 0; +ball 2 @ 23 17 1; -column 4 1 x @ 22 15 2",
    "+box 24 24 12 @ 0 0 0; +ball 2.25 @ 22 1 2; -column 2 1 x @ 21 3 0",
    "+box 24 24 12 @ 0 0 0; +ball 2.5 @ 23 1 9; -column 1 7 z @ 25 1 10",
    "+box 24 24 12 @ 0 0 0; +ball 3.25 @ -1 13 2; -column 3 2 y @ 2 8 -1",
    "+box 24 24 12 @ 0 0 0; +ball 3.25 @ 4 1 4; +column 1 4 x @ -1 1 2; -column 3 8 z @ 2 5 5",
    "+box 24 24 12 @ 0 0 0; +box 2 2 4 @ 19 9 9; -column 2 7 x @ 16 10 10; +column 1 1 y @ 24 0 4",
    "+box 24 24 12 @ 0 0 0; +box 5 6 3 @ 9 17 12; +cone 3 0 1 x @ 13 23 12",
    "+box 24 24 12 @ 0 0 0; +box 7 5 3 @ 0 24 3; +column 2 6 x @ -2 3 2; -ball 2 @ 2 9 1",
    "+box 24 24 12 @ 0 0 0; +box 8 1 6 @ 24 19 11; +ball 3.75 @ 24 9 1; +ball 1 @ 25 14 11",
    "+box 24 24 12 @ 0 0 0; +column 1 1 x @ 1 25 3; -box 3 7 5 @ -1 22 -2",
    "+box 24 24 12 @ 0 0 0; +column 1 3 y @ 14 15 13; -column 2 3 x @ 12 16 13",
    "+box 24 24 12 @ 0 0 0; +column 1 4 z @ 1 0 3; +ball 1.75 @ 1 -1 6",
    "+box 24 24 12 @ 0 0 0; +column 2 8 x @ 23 21 0; -cone 4 1 3 y @ 24 20 0",
    "+box 24 24 12 @ 0 0 0; +column 3 1 z @ 19 21 -1; -cone 4 1 7 x @ 20 20 2",
    "+box 24 24 12 @ 0 0 0; +column 3 7 z @ 13 -1 0; -cone 2 0 3 x @ 18 18 2; -ball 4 @ 24 6 1",
    "+box 24 24 12 @ 0 0 0; +column 4 1 z @ 19 -2 11; +column 3 7 y @ 21 0 10; -cone 2 3 5 x @ 15 -2 10",
    "+box 24 24 12 @ 0 0 0; +column 4 6 x @ -1 -1 11; -ball 1 @ 7 17 11; +column 4 8 z @ 25 9 9",
    "+box 24 24 12 @ 0 0 0; +column 4 7 y @ 14 10 2; -column 1 8 y @ 12 3 1; -ball 2 @ 21 10 7",
    "+box 24 24 12 @ 0 0 0; +cone 1 2 1 x @ 21 18 -2; +column 2 1 y @ 23 18 -2",
    "+box 24 24 12 @ 0 0 0; +cone 2 1 8 y @ 18 15 10; -cone 4 0 8 z @ 16 -1 10; +column 3 3 y @ 0 8 10",
    "+box 24 24 12 @ 0 0 0; +cone 3 0 1 z @ 20 25 1; -column 3 4 z @ 19 19 -2",
    "+box 24 24 12 @ 0 0 0; +cone 3 0 6 x @ 7 25 -2",
    "+box 24 24 12 @ 0 0 0; +cone 3 4 8 x @ 22 17 13; -column 2 8 x @ 23 15 13",
    "+box 24 24 12 @ 0 0 0; -ball 1.25 @ 8 4 3; +column 3 6 x @ 2 8 4",
    "+box 24 24 12 @ 0 0 0; -ball 1.25 @ 8 4 3; -box 4 4 8 @ 2 10 -1; +column 3 6 x @ 2 8 4",
    "+box 24 24 12 @ 0 0 0; -ball 1.5 @ 8 12 5; -column 3 8 x @ 8 8 6; +column 3 6 y @ 7 11 7",
    "+box 24 24 12 @ 0 0 0; -ball 2 @ 17 3 2; +cone 2 1 2 x @ 17 5 0",
    "+box 24 24 12 @ 0 0 0; -ball 2 @ 20 10 13; +column 4 8 z @ 20 6 6",
    "+box 24 24 12 @ 0 0 0; -ball 2.25 @ 16 21 1; -column 3 6 z @ 16 18 3",
    "+box 24 24 12 @ 0 0 0; -ball 2.5 @ 23 18 7; -column 3 4 x @ 19 15 11",
    "+box 24 24 12 @ 0 0 0; -ball 2.75 @ 10 12 7; -column 4 8 z @ 15 16 -1",
    "+box 24 24 12 @ 0 0 0; -ball 2.75 @ 22 9 13; -column 1 4 z @ 22 8 9",
    "+box 24 24 12 @ 0 0 0; -ball 3 @ 0 25 7; -column 4 5 z @ 6 23 7; -box 2 5 5 @ 0 22 8",
    "+box 24 24 12 @ 0 0 0; -ball 3 @ 13 0 9; +column 4 5 x @ 14 2 11; -ball 3 @ 13 4 5",
    "+box 24 24 12 @ 0 0 0; -ball 3 @ 20 2 3; -column 4 8 x @ 12 0 4",
    "+box 24 24 12 @ 0 0 0; -ball 3.5 @ -1 10 8; -column 4 8 z @ 4 10 2",
    "+box 24 24 12 @ 0 0 0; -ball 3.5 @ -2 17 8; -column 3 6 z @ 3 17 10",
    "+box 24 24 12 @ 0 0 0; -ball 3.5 @ 4 3 11; -column 4 8 z @ 7 3 5; -cone 3 2 1 x @ 2 2 6",
    "+box 24 24 12 @ 0 0 0; -ball 3.75 @ 23 10 13; +cone 3 2 3 y @ 1 4 9; -column 4 3 x @ -2 22 9",
    "+box 24 24 12 @ 0 0 0; -ball 3.75 @ 25 25 6; -column 3 5 z @ 23 21 0",
    "+box 24 24 12 @ 0 0 0; -ball 3.75 @ 3 13 1; +column 2 2 x @ 3 11 0",
    "+box 24 24 12 @ 0 0 0; -ball 4 @ 10 2 3; -ball 1 @ 6 7 -1; +column 3 8 z @ -2 21 -1",
    "+box 24 24 12 @ 0 0 0; -ball 4 @ 2 16 6; -column 1 8 z @ 2 15 2",
    "+box 24 24 12 @ 0 0 0; -ball 4 @ 7 12 8; +column 3 6 x @ 6 -2 12; -box 2 4 5 @ 19 24 11",
    "+box 24 24 12 @ 0 0 0; -box 2 7 7 @ 17 0 3; +cone 3 0 1 z @ 22 7 9",
    "+box 24 24 12 @ 0 0 0; -box 5 3 6 @ 6 9 -1; -ball 2.5 @ 9 11 5; -column 3 7 y @ 6 10 8; +cone 4 0 5 y @ 8 8 4",
    "+box 24 24 12 @ 0 0 0; -box 5 7 7 @ 21 8 5; -ball 3 @ 1 9 11; -ball 1 @ 6 15 11",
    "+box 24 24 12 @ 0 0 0; -box 7 2 6 @ 21 2 4; -column 4 2 y @ 17 1 5; +box 4 6 7 @ 19 -1 -2",
    "+box 24 24 12 @ 0 0 0; -box 7 4 6 @ -1 14 2; +column 4 5 z @ 2 14 3; +cone 4 2 4 x @ 0 15 6",
    "+box 24 24 12 @ 0 0 0; -column 1 1 z @ 10 3 6; -column 1 6 y @ 11 2 7",
    "+box 24 24 12 @ 0 0 0; -column 1 2 y @ 23 19 4; +column 4 5 z @ 25 17 4",
    "+box 24 24 12 @ 0 0 0; -column 1 3 x @ 9 18 11; +box 5 7 7 @ 11 12 12",
    "+box 24 24 12 @ 0 0 0; -column 1 5 y @ 20 8 8; +column 2 8 z @ 20 11 3",
    "+box 24 24 12 @ 0 0 0; -column 1 6 x @ 21 1 1; -ball 2.25 @ 22 2 2",
    "+box 24 24 12 @ 0 0 0; -column 1 8 z @ 11 11 4; -column 2 6 z @ 11 12 -2",
    "+box 24 24 12 @ 0 0 0; -column 2 2 z @ 23 22 2; +ball 3.5 @ 23 24 7",
    "+box 24 24 12 @ 0 0 0; -column 2 6 x @ 6 9 2; +box 8 8 2 @ 6 6 -2",
    "+box 24 24 12 @ 0 0 0; -column 2 7 x @ 8 2 4; -ball 2.5 @ 10 -1 3",
    "+box 24 24 12 @ 0 0 0; -column 2 8 x @ 5 4 7; -column 4 6 z @ 11 5 9; +box 1 2 7 @ 12 5 -1",
    "+box 24 24 12 @ 0 0 0; -column 2 8 y @ 20 4 12; -ball 3 @ 18 12 13",
    "+box 24 24 12 @ 0 0 0; -column 3 4 y @ 3 -1 7; +ball 1.25 @ 2 3 4",
    "+box 24 24 12 @ 0 0 0; -column 3 5 y @ 5 19 1; +ball 2.25 @ 7 20 1",
    "+box 24 24 12 @ 0 0 0; -column 4 1 x @ 21 5 8; +cone 3 0 6 z @ 21 3 12",
    "+box 24 24 12 @ 0 0 0; -column 4 1 y @ 18 12 5; -ball 4 @ 20 13 12",
    "+box 24 24 12 @ 0 0 0; -column 4 4 x @ 8 9 8; +column 1 8 x @ 11 9 5",
    "+box 24 24 12 @ 0 0 0; -column 4 4 z @ 20 17 2; -cone 4 1 1 x @ 16 18 3",
    "+box 24 24 12 @ 0 0 0; -column 4 5 x @ 6 18 5; +ball 3.5 @ 11 19 11",
    "+box 24 24 12 @ 0 0 0; -column 4 5 z @ 9 13 0; -ball 4 @ 15 10 0",
    "+box 24 24 12 @ 0 0 0; -column 4 7 x @ 22 20 4; -column 2 6 x @ 21 23 2",
    "+box 24 24 12 @ 0 0 0; -column 4 7 x @ 7 17 4; -box 4 8 1 @ 13 20 3",
    "+box 24 24 12 @ 0 0 0; -column 4 8 z @ 3 4 5; -ball 3 @ 2 -2 7",
    "+box 24 24 12 @ 0 0 0; -cone 1 0 1 x @ -1 1 4; -ball 1.25 @ 1 21 12; -column 3 1 x @ -1 18 -2",
    "+box 24 24 12 @ 0 0 0; -cone 1 0 4 y @ 10 5 6; +box 3 8 5 @ 10 9 2",
    "+box 24 24 12 @ 0 0 0; -cone 1 3 5 z @ 15 4 9; -ball 3.75 @ 16 3 13",
    "+box 24 24 12 @ 0 0 0; -cone 1 3 6 x @ 16 -2 3; -column 1 4 z @ 20 1 1",
    "+box 24 24 12 @ 0 0 0; -cone 1 4 5 z @ 8 19 5; +cone 3 1 1 y @ 10 18 10",
    "+box 24 24 12 @ 0 0 0; -cone 2 0 2 x @ 2 2 2; -ball 4 @ -1 -1 0",
    "+box 24 24 12 @ 0 0 0; -cone 2 0 2 z @ -2 13 9; +box 8 7 5 @ -2 0 2; -cone 2 0 6 x @ -2 16 12",
    "+box 24 24 12 @ 0 0 0; -cone 2 0 8 x @ 13 12 7; -box 6 5 8 @ 15 9 1",
    "+box 24 24 12 @ 0 0 0; -cone 2 1 5 x @ 1 11 2; -box 6 1 3 @ 10 0 -1; -ball 3.75 @ 17 24 1",
    "+box 24 24 12 @ 0 0 0; -cone 2 4 3 y @ 25 18 -1; -column 1 8 x @ 21 19 1",
    "+box 24 24 12 @ 0 0 0; -cone 3 0 1 x @ 17 19 0; -box 6 2 7 @ 12 21 3",
    "+box 24 24 12 @ 0 0 0; -cone 3 0 1 z @ 13 22 11",
    "+box 24 24 12 @ 0 0 0; -cone 3 0 3 x @ 7 11 -1; +column 2 5 x @ 5 10 -2; +box 8 2 8 @ 1 10 -2",
    "+box 24 24 12 @ 0 0 0; -cone 3 0 5 z @ 9 6 3; +box 7 7 5 @ 6 2 8",
    "+box 24 24 12 @ 0 0 0; -cone 3 4 3 x @ 14 -1 8; +cone 4 2 4 x @ 11 -1 5; -cone 1 4 5 z @ 16 0 1",
    "+box 24 24 12 @ 0 0 0; -cone 3 4 5 x @ 22 -2 5; -cone 4 2 8 y @ 25 22 -1; -cone 1 3 1 z @ 21 16 7",
    "+box 24 24 12 @ 0 0 0; -cone 4 1 8 y @ 3 16 13; +column 1 4 x @ 1 24 11",
    "+box 24 24 12 @ 0 0 0; -column 4 1 x @ 0 15 8; -box 3 4 7 @ -2 15 6",
    "+box 24 24 12 @ 0 0 0; -column 4 6 z @ 13 20 11; -box 3 8 2 @ 13 21 9",
    "+box 24 24 12 @ 0 0 0; -cone 3 0 4 x @ 16 11 1; -ball 2.25 @ 21 7 3; -column 2 2 y @ 21 9 2",
    "+box 24 24 12 @ 0 0 0; -column 3 1 y @ 21 18 10; -box 8 3 6 @ 16 18 7",
    "+box 24 24 12 @ 0 0 0; -column 4 2 y @ 17 22 8; -box 3 8 2 @ 5 2 0; -cone 2 4 4 x @ 6 7 3; -column 4 4 z @ 20 25 "
    "8",
    "+box 24 24 12 @ 0 0 0; -column 1 5 y @ 23 3 8; +column 4 5 z @ 23 1 8; -column 3 2 y @ 25 7 8; "
    "-ball 3.75 @ 12 -2 13; +ball 2.25 @ 11 0 9",
    "+box 24 24 12 @ 0 0 0; -ball 1.5 @ 16 13 5; -box 1 3 5 @ 15 12 4; -column 3 8 y @ 12 9 5; -column 3 2 x @ 17 15 3",
    "+box 24 24 12 @ 0 0 0; -column 4 2 y @ 17 22 8; -column 1 3 y @ 21 24 6; -box 3 8 2 @ 5 2 0; "
    "-cone 2 4 4 x @ 6 7 3; -column 4 4 z @ 20 25 8",
    "+box 24 24 12 @ 0 0 0; -cone 4 0 6 x @ -2 2 3; +column 2 6 z @ 2 2 0",
    "+box 24 24 12 @ 0 0 0; -column 4 7 x @ 13 12 11; +cone 4 2 4 y @ 20 9 6; +column 1 3 x @ 19 9 10",
    "+box 24 24 12 @ 0 0 0; -cone 2 4 5 z @ 11 14 -1; -column 4 5 z @ 21 16 2; -column 2 6 x @ 17 18 5; -ball 4 @ 9 11 "
    "1",
    "+box 24 24 12 @ 0 0 0; -ball 4 @ 5 4 10; -cone 3 0 1 y @ 5 9 10; +column 4 3 z @ 7 9 7",
    "+box 24 24 12 @ 0 0 0; -column 3 7 x @ 2 20 -1; -box 1 2 6 @ 14 16 7; +cone 4 0 7 y @ 3 16 -1",
    "+box 24 24 12 @ 0 0 0; -cone 3 0 4 y @ 10 18 8; +column 2 7 z @ 13 17 7; -box 5 8 1 @ 5 19 7; -column 3 7 z @ 10 "
    "19 "
    "11",
    "+box 24 24 12 @ 0 0 0; -cone 2 0 3 y @ 6 10 12; +column 2 5 x @ 6 11 12",
    "+box 8 8 12 @ 9 0 0; -column 2 7 x @ 10 2 10; -ball 3 @ 12 -2 12",
    "+box 24 24 12 @ 0 0 0; +cone 4 0 7 y @ 4 16 2; -box 7 3 7 @ 12 16 2; -column 1 7 x @ 11 4 7; "
    "-cone 4 3 6 z @ 17 7 7",
    "+box 24 24 12 @ 0 0 0; +column 2 2 z @ 25 2 5; +column 1 7 x @ 23 0 6",
    "+ball 1 @ 3 4 -1; &ball 3 @ 1 3 2",
    "+ball 3 @ 1 3 2; &ball 1 @ 3 4 -1",
    // Vertices where edges touch keep their large tolerance in the pose of the next boolean.
    "+box 24 24 12 @ 0 0 0; -ball 4 @ 9 1 5; +column 2 8 x @ 12 2 5; +ball 2.75 @ 24 3 13",
    "+box 24 24 12 @ 0 0 0; +column 1 6 z @ 11 18 8; +cone 3 0 1 x @ 10 21 12; -box 1 8 4 @ 4 15 3",
    // Faces whose edges touch must not be copied by a boolean elsewhere on the body.
    "+box 24 24 12 @ 0 0 0; -cone 3 4 7 z @ 11 4 6; +column 3 5 z @ 21 2 10; +column 2 6 y @ 19 -1 10; -ball 1 @ 18 16 "
    "12",
    // A cone touches the edge of a pocket in the vertex at which the cone's own edges are joined.
    "+box 24 24 12 @ 0 0 0; -box 7 7 1 @ 0 12 2; -cone 4 3 3 z @ 1 23 3; -box 7 3 1 @ -2 17 2",
    // A ball closes a pocket, whose faces then bound a hollow. The second pile only succeeds in a rotated pose.
    "+box 24 24 12 @ 0 0 0; -box 3 4 8 @ 1 16 2; -box 2 8 7 @ -1 18 7; +ball 3.5 @ 2 19 7",
    "+box 24 24 12 @ 0 0 0; +column 3 8 z @ 14 24 9; -column 2 8 x @ 8 18 10; -cone 2 3 6 z @ 16 15 7; "
    "-box 2 6 7 @ 8 12 2; +box 6 3 5 @ 9 18 13",
    // Piles whose facets were wrong: two notches in a wall that end at the same height, and holes beside one that touches the
    // outline.
    "+box 24 24 12 @ 0 0 0; -column 3 5 x @ 11 13 7; -column 4 3 x @ 14 11 10; -box 6 2 3 @ 8 14 6",
    "+box 24 24 12 @ 0 0 0; -ball 3.75 @ 16 18 -2; -ball 1.75 @ 13 14 0; -box 7 3 5 @ 20 7 -2; +column 3 6 z @ 24 7 0",
    // A barrel touches the end of a post. The point of contact divides an edge of only one of the two bodies.
    "+column 17.5 40 z @ 0 0 50; +column 17.5 35 x @ -17.5 0 107.5; -column 10 95 z @ 5 5 0; +box 20 20 25 @ -10 -5 90",
  };
  for (const char* pile : piles)
    EXPECT_EQ(faultOf(pileFrom(pile)), "") << pile;
}

// Edits call combineInGivenPose, which does not try the boolean again in another pose. For each of these piles only one of its
// methods succeeds, and the pile is named after that method.
TEST(Piles, SucceedInTheirOwnPose)
{
  const std::pair<const char*, const char*> piles[] = {
    {"blank's seams moved", "+box 24 24 12 @ 0 0 0; -ball 2 @ 6 21 13; -cone 4 3 6 y @ 5 16 8"},
    {"moved fro", "+box 24 24 12 @ 0 0 0; -cone 3 2 8 y @ 15 21 10; -column 4 8 z @ 16 21 4"},
    {"around hollows", "+box 24 24 12 @ 0 0 0; -column 2 5 x @ 7 4 2; +box 3 8 5 @ 4 4 -2"},
  };
  const auto asLaid = [](Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool) {
    return guarded("boolean", [&] { return combineInGivenPose(operation, blank, tool); });
  };
  for (const auto& [way, text] : piles)
  {
    const Pile pile = pileFrom(text);
    const TopoDS_Shape body = shapeOf(pile, asLaid);
    ASSERT_EQ(flawOf(body), "") << way;
    EXPECT_EQ(faultOf(pile), "") << way;   // confirms the volume that is used in the next check
    EXPECT_NEAR(volumeOf(body), volumeOf(shapeOf(pile)), 0.01) << way;
  }
}

// The position of a tool's seam must not influence the faces and edges of the result. The comments say what is special about the
// last tool.
TEST(Piles, DoNotDependOnSeamsOfTools)
{
  for (const char* const text : {
         "+box 24 24 12 @ 0 0 0; -column 1 4 z @ -1 24 3",                     // only touches an edge
         "+box 24 24 12 @ 0 0 0; -column 4 2 y @ 20 14 6",                     // touches a wall from inside
         "+box 24 24 12 @ 0 0 0; -cone 1 3 4 x @ 13 -1 5",                     // leaves a hyperbola
         "+box 24 24 12 @ 0 0 0; -ball 2.5 @ 9 -1 9",                          // leaves a circle
         "+box 24 24 12 @ 0 0 0; -ball 3.5 @ 7 12 4; -column 4 5 z @ 2 7 5",   // leaves a spline
         "+box 24 24 12 @ 0 0 0; +column 3 8 x @ -1 12 3",    // touches an edge at which its wall is still complete
         "+box 24 24 12 @ 0 0 0; +column 4 8 z @ 11 0 6",     // has a complete wall only above the body
         "+box 24 24 12 @ 0 0 0; +cone 2 0 8 y @ 13 11 13",   // has a complete wall only at its apex
         "+box 24 24 12 @ 0 0 0; -cone 3 1 6 x @ 8 9 1",      // has a complete wall only at its end
         "+box 24 24 12 @ 0 0 0; -cone 3 2 4 x @ -1 12 2",
         "+box 24 24 12 @ 0 0 0; -ball 3.5 @ 24 4 3",                          // leaves a pole beside an edge
         "+box 24 24 12 @ 0 0 0; +column 1 8 y @ -1 17 11",                    // touches a wall and its edge
         "+box 24 24 12 @ 0 0 0; -box 3 8 4 @ 16 21 11; -ball 3 @ 19 23 8",    // touches an edge in one point
         "+box 24 24 12 @ 0 0 0; +ball 2 @ 0 11 0; -box 3 4 5 @ -2 6 0",       // leaves a vertex at which no edge ends
         "+box 24 24 12 @ 0 0 0; -ball 2.5 @ 11 3 10; +ball 3.25 @ 10 5 12",   // one of its edges crosses its seam
         // Leaves a face that has no width at one point.
         "+box 24 24 12 @ 0 0 0; +box 2 6 7 @ 24 14 -2; -cone 2 3 7 y @ 25 17 -1; +cone 4 1 3 x @ 0 0 13",
         // Its seam begins at a vertex of fitted curves.
         "+box 24 24 12 @ 0 0 0; +column 1 4 y @ 19 16 13; +column 1 5 x @ -2 21 10; +ball 4 @ 22 17 10",
         // The walls of two columns touch, one of them at the flat end of the other.
         "+box 24 24 12 @ 0 0 0; -box 8 6 3 @ 3 19 11; +column 2 6 y @ 5 19 12; +column 2 7 x @ 0 21 12",
       })
    EXPECT_EQ(seamFaultOf(pileFrom(text)), "") << text;
}

TEST(Piles, AreHalvedByPlanesAlongThem)
{
  const char* const parts[] = {
    // The plane touches a torus from inside. The section curves cross there, at the torus's seam.
    "+column 20 55 z @ 0 0 0; +ring 12.5 5.625 y @ -18.75 16.25 -16.25; -ball 5 @ -25.625 16.25 -34.375",
    // The floor of a groove touches the plane, and the material around it remains connected.
    "+box 40 40 35 @ 0 0 0; -column 2.5 35 z @ 12 20 0; -ring 5 1.875 z @ 20 20 32.5",
    "+column 40 60 z @ 0 0 0; -ring 12.5 5.625 z @ 25 5 22.5",
    // The same groove, but here the material falls into two lumps.
    "+box 40 40 35 @ 0 0 0; -ring 5 1.875 z @ 20 20 35",
    // The seam of a torus must lie between its openings, neither at the end of a round edge nor in the middle, where the plane
    // cuts.
    "+ring 17.5 6.25 z @ 95 0 0; +ring 20 9.375 z @ 98.75 0 0",
    "+ring 25 11.875 z @ 0 0 0; +ball 20 @ 30 0 11.875; -ring 15 6.25 z @ -20 -13.125 10",
    // The halves of a sphere whose poles lie at an angle to the plane must reach up to the plane.
    "+ball 35 @ 0 0 0; -loft 10 5 12.5 x @ -35 10 0",
    // Edges touch in a vertex and stay close to each other for some distance.
    "+cone 20 40 55 z @ 0 0 0; +ring 15 5 z @ 0 -40 55; +column 5 9 x @ 20 -20 -5; -column 15 25 y @ 20 -25 15",
    "+box 60 50 40 @ 0 0 0; -column 17.5 60 x @ 0 0 5; -ring 15 1.25 z @ 50 17.5 22.5; -loft 15 20 37 x @ 5 0 0",
    // The seam of a torus ends beside a vertex in which the plane touches an edge.
    "+ring 30 10 z @ 0 0 0; -column 7.5 47.5 x @ 10 0 0; +box 2.5 5 15 @ 40 0 -10",
    // The flat end of a hole through the wall lies in the plane.
    "+column 40 100 z @ 0 0 0; -loft 5 20 2.5 z @ 0 35 0",
    // Curves end slightly beside the vertices at which faces touch.
    "+box 40 40 35 @ 0 0 0; -column 2 35 z @ 12 20 0; -ring 5 1.875 z @ 20 20 32.5",
    // A column that comes out of a ball touches the plane.
    "+ball 25 @ 0 0 0; +column 15 30 x @ 0 5 0",
    // Grooves touch the plane from below.
    "+ball 30 @ 0 0 0; -ring 17.5 3.75 x @ 0 25 0",
    "+box 45 25 20 @ 0 0 0; +column 10 45 x @ 0 25 -10; -ring 15 6.875 z @ 0 30 -20",
    // A thin wall that belongs to the other half extends to the point at which the plane touches a torus.
    "+ring 25 11.875 z @ 0 0 0; -loft 10 20 2.5 y @ 25 0 0",
  };
  for (const char* const text : parts)
    EXPECT_EQ(cutFaultOf(pileFrom(text)), "") << text;
}

TEST(Piles, RandomOnes)
{
  for (unsigned seed : {1u, 2u, 3u, 4u})
  {
    std::mt19937 random{seed};
    const Pile pile = randomPile(random, 25);
    EXPECT_EQ(faultOf(pile), "") << textOf(pile);
  }
}

TEST(Piles, AreAsSoundFarAwayAndInAnySize)
{
  gp_Trsf away, small;
  away.SetTranslation({1e6, 1e6, 0});
  small.SetScaleFactor(1e-3);
  for (unsigned seed : {1u, 2u, 19u})
  {
    std::mt19937 random{seed};
    const Pile pile = randomPile(random, 10);
    const TopoDS_Shape body = shapeOf(pile);
    ASSERT_EQ(flawOf(body), "") << textOf(pile);
    EXPECT_EQ(flawOf(transformed(body, away).shape), "") << textOf(pile);
    EXPECT_EQ(flawOf(transformed(body, small).shape), "") << textOf(pile);
  }
}
