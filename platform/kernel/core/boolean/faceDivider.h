// Divides faces along the lines in which bodies have met, where the engine goes wrong.
//
// To go from one line to the next around a piece, the engine asks which way they leave their corner. Where several leave it
// the same way, as where a cylinder runs out into a flat face, that decides nothing. Farther out it shows which one lies
// beside which. And where a round face is as narrow as a corner, that is one place to the engine and two on the surface.
#pragma once

#include <BOPDS_DS.hxx>
#include <IntTools_Context.hxx>
#include <TopTools_DataMapOfShapeListOfShape.hxx>

namespace kel {

// Divides the faces anew on which lines touch. `images` lists the pieces that the engine has made of each. With `mayWiden` also
// those whose lines are apart in a corner: for work that cannot be tried another way, since wide corners may be a flaw later.
void divideTouchedFaces(BOPDS_DS& meetings, const Handle(IntTools_Context) & context,
                        TopTools_DataMapOfShapeListOfShape& images, bool mayWiden);

// New edges may lie on a round face whole turns away from its borders. Then the engine divides the face wrongly, and does not notice.
// This brings them to the round of the borders and edges that they meet.
void layOnOneRound(BOPDS_DS& meetings);

}   // namespace kel
