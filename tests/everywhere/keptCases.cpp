// Cases that once came out wrong, as the program has reduced them. `./check` plays them at all places.
#include "stage.h"

const std::vector<KeptCase>& keptCases()
{
  static const std::vector<KeptCase> cases = {
    // Three faces of the sheet meet at a corner of its border.
    {"thicken 3 4 0 2 7 1 1 0"},
    {"shell 1 10 0 0 1 0 1 0 6 0 8 0 11 1 0 0 0"},   // the borders of a round wall pass each other
    // A border passes the seam of its own face.
    {"moveFaces 5 6 3 0 2 0 3 10 4 2 10 7 2 2 1 1 4 9 6 12 0 5 2 1 8 6 1 3 0"},
    {"offsetBody 7 9 0 0 4 1 3 1 1 1 9 9 0 9 0 0 2 1 0"},       // surfaces reach farther than their faces need them
    {"chamferSurfaceEdges 1 0 0 0 1 0 0 0 2", true},            // a bevel reaches past the axis of its column
    {"imprint 2 1 5 6 1 0 3 0 0 0 0 0 0 0 4 6 1 10 0 0 0 0"},   // a parabola on a plane, in another size
    // The ring of a wave is drawn on by one that just touches its seam; the lines are wiped away far from the origin.
    {"imprint 8 0 0 7 7 0 0 2 0 3 5 0 0 3 0 0 0 0 0 0 0 0 0 0 0 0 8 0 0 5 1 4 0 3 5 9 0"},
    {"imprint 2 10 9 6 2 1 2 1 3 8 0 7 5 0 0 7 0 0 0 0 0 0 0 0 0 0 0 2 7 3 7 0 3 0"},
    // A corner of a ball's border has its place a whole turn away.
    {"imprint 3 7 0 0 2 1 4 5 7 5 0 0 4 0 1 1 2 3 0 4 10 5 0 7 1 0 0 1 7 0 0 4 0 0"},
    {"build 0 1 1 0 8 1 3 6 3 1 0"},   // a curve passes the border of a ring by less than a step
    // The seam of a groove runs along its upper border.
    {"build 2 2 0 3 0 0 0 0 0 0 0 7 0 0 7 0 4 1 0 0 0 0 0 0 0 8 3 0 1 0 0 0"},
    {"convert 5 2 4 0 2 0 7 0 0 0 0 0 0 0 0 0 0 1 6 9 7 0 1 11 6 0"},   // a border on a spline swings near its end
    {"convert 6 9 3 0 1 0 3 7 0 0 0 10 2 1"},   // the border of a ring consists of a thousand spans
    // A sheet passes between two lumps and touches neither.
    {"sliceBySurface 8 0 0 0 0 0 0 2 1 0 0 0 0 0 0 6 0 0 0 0 0 0 0 0 0 0 1 0 0 0 0", true},
    // A taper uses up a sliver on all sides at once.
    {"extrudeFaces 3 7 0 0 1 0 4 8 7 9 6 5 5 1 1 0 0 3 0 1", true},
    // Lines go around a column, beside an opening in its wall.
    {"imprint 7 1 0 0 0 0 2 2 0 7 0 0 0 0 0 0 0 0 0 0 1 1 6 0 0 0 3 0 0 0 2 6 0 0 0 1 2"},
    {"imprint 4 5 6 9 0 1 10 3 0 1 0 4 2"},           // an ellipse on a slope touches its border
    {"interfere 6 3 1 0 0 8 0 0 5 6 5 5 0 11 6 1"},   // a curve just passes the seam of a ring and comes back
    {"combine 7 10 0 0 6 0 7 2 0 0 0 0 0 0 1 0 0 0 0 0 2 3 0 1 0 0 6 9 8 0 0 8 0 2"},   // on the other side of it
    {"combine 8 0 0 5 6 1 2 1 0 8 0 0 4 1 8 0 5 3 1 0 0 0 0 0 0 0 0 0"},   // corners of revolved leaves stay narrow
    {"combine 4 6 1 1 0 1 0 0 0 7 0 2 1"},   // a wedge leaves little of a column's round open
    // The ball that a drawn face goes along is touched in a corner of two curves.
    {"alongPath 1 3 7 0 0 2 0 0 5 4 0 2 4 0 0 0 7 3 0 0 6 4 3 3 3 10 2 2 2 0 0"},
    // The seam of a pipe divides what is left of it.
    {"carve 8 0 0 6 0 0 0 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 0 0 3 0 0 0 0"},
    // A dome and the tube around it touch in a point.
    {"build 2 0 0 3 4 0 1 2 4 0 0 5 0 0 0 3 0 0 0 4 0 1 11 0 0 9 2 3 0 0 0 0"},
    {"sliceBySurface 0 8 5 1 1 0 0 0 0 0 0 0 0 0 3 6 6 5 0"},                      // a ring touches faces of a block
    {"slice 8 0 0 0 0 0 0 2 1 6 2 6 0 0 0 2 0 1 7 0 0 0 1 4 0 0 0 0 2 0 0 6 0"},   // the plane touches a ring
    // Surfaces hardly part, and a coarse picture shows the end of their line elsewhere.
    {"intersectSurface 1 3 8 2 2 1 2 0 5 3 7 0 0 2 0"},
    {"intersectSurface 2 2 1 0 6 4 1 1 3 0 5 8"},       // the engine overlooks the whole curve
    {"intersectSurface 1 0 4 0 0 1 3 8 0 0 5 7 2 3"},   // or draws a straight line instead of a wave
    // And one of several between a ring and an ellipse that was turned.
    {"separate 6 9 0 0 2 0 0 0 2 0 0 10 0 0 1 8 0 0 2 2 8 0 12 8 5 1"},
    {"splitSurface 0 6 4 0 6 5 1 6"},                                 // a plane just takes the tip off a leaf
    {"imprint 8 0 0 5 4 5 4 1 0 0 2 0 1 11 1 0 1 0 0 0 7 0 0 0 0"},   // the border of a ring touches itself at the seam
    // Smooth edges lead into a ring of others, which the engine goes round for ever.
    {"fillet 7 1 5 10 6 0 6 2 0 4 0 0 8 8 9 2 1 1 7 6 5 0 5 0 4 9 6 4 2 2 3 3 0 3", true},
    {"trimSurface 3 6 1 4 0 6 6 0 1 0 0"},     // the wall of the cut touches a ring
    {"trimSurface 3 0 6 7 0 0 6 6 2 3 1 0"},   // and the sides of a block
    // The sides of an outline that a taper has used up meet again behind each other.
    {"extrudeFaces 2 2 10 9 2 0 4 0 5 8 11 7 3 0 0 0 3 3 7 10 7 2 1 1 7 6 1 1 2"},
    {"taperFaces 4 10 7 1 1 1 1 0 7 0 1 0 12 1 0 0 0 0 0"},                // the border of a leant face touches another
    {"moveParts 3 9 0 0 2 0 2 5 0 0 0 0 6 2 0 0 0 0 0 0 1 3 0 0 1 0 1"},   // the seam of a cone runs to its tip
    {"moveFaces 0 9 6 0 2 0 4 0 0 0 0 9 0 2 0 2 0 5 2 0 0 0 1 0 0 0 0 0"},   // a face comes to just touch the rim of a cone
    {"offsetFaces 5 4 5 0 0 1 3 3 1 0"},   // the tip of a pyramid opens where two of its sides go outwards
    // The patch at the end of a blend misses its borders.
    {"chamfer 1 1 8 0 1 0 7 1 0 0 5 2 6 0 7 6 2 5 0 1 2"},
    {"fillet 2 0 0 0 2 1 0 2 8 10 5 4 11 1 0 8 0 0 5 5 8 7 11 4 4 1 0 6 5"},
    {"fillet 8 0 0 1 6 2 6 0 1 0 0 0", true},   // the engine rounds a crease and leaves the border at its end
    // A blend is just as wide as the face beside it.
    {"fillet 8 4 3 2 3 1 4 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 16 0 4"},
    {"alongPath 1 1 4 0 0 0 0 3 2 0"},   // what is taken away goes on smoothly in the body's own wall
    {"alongPath 1 8 3 4 1 4 2 4 1 1 0 5 2 3 3 9 9 2 6 3 7 0"},   // or touches it in a point of their border
    {"alongPath 1 1 3 1 10 0 0 2 7 5"},                          // or leaves a sliver beside it
    // What is drawn comes into the body beside a hyperbola, and was taken for standing outside.
    {"alongPath 1 5 4 1 6 2 1 2 1 2 7 0 4 0 2 1 2 1 7 8 1 8 8 2 5 0 5 1"},
    // The patch between two blends runs out in a tip.
    {"fillet 6 5 7 4 1 1 1 6 1 9 8 8 4 0 1 1 3 1"},
    {"fillet 8 9 9 1 5 1 5 0 0 1 2"},   // the outline that was turned ends where it begins, in a corner
    {"fillet 5 9 7 8 0 2 1 2 3 2"},     // a wedge ends at the slopes beside it
    {"removeFaces 5 3 2 2 0 1 2 3"},    // two slopes of a pyramid: the others close over them
    {"build 2 5 4 0 4 1 2 1 3 1 0"},    // the holes of a drill are small for the wall of a pipe
    {"sweep 1 7 0 3 7 2 2 2", true},    // only one place of the profile goes back in the bend
    // A side of a leaf leaves a straight border at a small angle.
    {"explode 7 6 7 9 6 4 4 2 1 7 5 0 7 1 8 3 11 8 6 2 1 0 6 7 5 3 1 11 1"},
    // A border begins a little beside the seam.
    {"convert 6 6 5 6 2 0 7 7 6 1 6 8 1 12 11 1 2 1 6 6 0 0 12 5 10 1"},
    {"patch 2 1 6 1 2 1 0 0"},   // turned, a boundary counts for larger
    // The flat faces that are left meet again far outside.
    {"removeFaces 5 0 7 0 1 0 3 0 7 1 12 12 7 1 1 1 3"},
    // A pocket that has taken edges of a pyramid away is edited apart.
    {"moveFaces 5 2 8 0 2 0 2 6 4 4 11 9 7 0 0 2 3 5 7 7 2 8 2 0 3 1 5 1"},
    {"loft 1 7 1 0 0 6 0 7 0 0 1 0"},                          // a section is cut just at a knot
    {"shell 5 1 2 1 1 0 7 1 10 1 7 2 7 11 0 2 2 2 5 4 3 0"},   // two steep faces beside a wave are open
    {"sweep 1 2 5 3 0 5 3 1"},                        // a twisted pipe is widest between samples of its surface
    {"revolve 2 8 0 0 0"},                            // an ellipse touches the axis,
    {"turning 3 2 0 0 0 0"},                          // where the engine takes a crossing for certain
    {"rebuild 0 7 4 3 6 0 0 2 3 11 1 1 0 0 0 5 0"},   // a rounding beside a ball, made again after a turn
    {"hiddenLines 6 2 8 0 2 0 0 0 0 0 0 0 0 0 0 7 1 0 0 1 5 0 5 1 5 1 0"},   // a narrow gap in the outline of a ring
    {"hiddenLines 8 3 6 8 3 2 3 0 4"},                                       // lines touch exactly in their middles
    {"hiddenLines 3 0 0 0 2 0 6 0 0 0 1 0 0 0 1 0 0 0 0 0 0 3 0 0"},         // an edge runs to and fro in the picture
    {"hiddenLines 8 0 1 3 4 1 5 0 1 1 0 8 7 0"},                             // a blend turns just beside its border
    {"sectionGeometry 6 1 0 0 1 0 6 9 2 0 10 2 12 1 0 0"},   // the plane of the section runs along a groove
    // An outline that only somebody behind would see, and an edge just behind the crest of a wall.
    {"hiddenLines 1 0 3 0 1 0 5 7 2 4 0 12 2 1 0 1 2 0 9 0 0 0"},
    {"sectionGeometry 7 0 0 0 5 3 3 0 1 1"},
    {"sectionGeometry 6 0 0 0 0 1 3"},   // the cut of a ring just touches its outline
    {"sectionGeometry 1 3 3 0 2 0 0 0 0 0 0 0 0 0 0 1 0 3 0 1 1 0 1 1 6"},   // an outline runs on where an edge ends
    {"sectionGeometry 6 3 1 0 1 0 3 9 0 0 1 6 2 1 0 0"},          // the border of a face closes at the seam of a ring
    {"sectionGeometry 3 2 0 0 1 1 0 0 1 1 0 0 0 2 0 4"},          // the plane touches a ball,
    {"sectionGeometry 6 2 7 0 1 0 1 10 0 0 9 0 10 2 0 1"},        // or a ring in the middle of its cut
    {"sectionGeometry 2 4 6 8 1 0 8 0 0 3 6 5 5 1 12 3 2 1 4"},   // or the top of a cone, and leaves a tiny arc there
    {"slice 6 0 8 0 2 0 1 5 6 0 1 8 1 1 0 0 0 0 0 0 5 0 0 1 0 0 4"},   // or passes by a corner of one
    {"build 2 4 0 1 3 2 2 0 14 0 0 7 4 0 0 11 1 0"},                   // two sinks touch smoothly, far from the origin
    {"explode 7 0 0 0 0 0 0 1 0 6 0 2 0 0 3 1 0"},                     // curves of a region touch in their corner,
    {"explode 0 0 0 1 1 0 0 0 4 9 0 1 10 2"},                          // or one of them is shorter than gaps may be
    {"offsetFaces 3 10 0 0 1 1 1 10 2 0 3 0 5 0 0 0 1 0"},   // a border runs through the pole of a ball that grows
    {"refer 0 0 0 0 0 0 0 2 1 0 0 3 4 1 0 0 1 0 0"},         // notches in a row, whose walls overlap
    {"refer 2 0 0 0 0 0 0 2 0 0 0 0 0 1 4 0 0 0 0"},   // corners with the same faces, one of them with more beside it
    {"refer 3 0 0 0 0 0 1 2 3 0 0 1 3 0 0 2 0 0 4"},   // a rounding that goes on along other edges, as it is made again
    // The walls of two drills, each of which is divided.
    {"refer 2 0 0 0 0 0 0 5 0 0 1 0 1 0 6 0 0 1 0 0 0 0 0 7 6 0 0 0 0 0 0 0 6 0 0 0"},
    {"refer 1 0 0 0 0 0 0 0 0 2 1 0 0 0 0 1 1 3 4 8 1 0 0 0 1 0"},   // half an edge, whose side is joined with the next
    {"refer 1 1 3 2 2 1 1 0 0 0 0 0 0 0 1 1 1 0 0 0"},               // an open line loses its first corner
    {"refer 1 1 1 0 1 2 1 0 0 2 1 4 3 0 2 0 2 0"},                   // the ends of a rounding at borders
    {"refer 1 1 2 0 0 0 0 0 0 0 0 2 0 0 1 3 2 1 0 0 0 0 8 1 3 2"},   // a hole is cut once more just where it is
    {"refer 0 1 1 0 0 0 0 0 0 0 0 0 2 1 3 0 1 0 0 0 0 4"},           // a hole that reaches over an edge
    {"refer 0 1 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 2 1 0 0 1 3 0 1 0 2 0 3 1"},
    // A rounding begins to run on along the next edge.
    {"refer 0 0 3 1 1 0 0 0 0 2 1 0 0 0 3 0 0 0 2 3 0 0 0 1 0 0 0 0 0 0 2"},
    // An edge within a divided rounding is gone, and the next one of the same rounding is not it.
    {"refer 2 0 0 0 0 1 2 5 0 7 7 0 4 0 0 5 1 1 3 4 0 0 3 0 0 0 3 0 0 11 0 0 0"},
    {"redrill 0 1 0 3 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 5 0 0 0 0 0 0 0"},         // the line of a hole loses a corner,
    {"redrill 0 1 0 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 4"},   // and is turned around
    // The borders beside the end of a rounding are new ones.
    {"redrill 0 1 2 4 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 0 0 0 5 0 0 1 2 2 0 0 0 0 0 0 0 0 0 0 0 0 7 0 0 1 0 1 0 0 0 0 0 0 "
     "0 0 "
     "0 0 0 0 1 0 0 1 3 1 0"},
    // Where the foot of a boss is rounded, its round side goes on to the end of the blend.
    {"redrill 0 0 1 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 2 3 0 1 1 1 0 3 0 0 0 0 1 0 0 0 3 0 1 0 0 0 0 10 0 2 0 1 1 "
     "48 0 1 "
     "0 1 0"},
    // The same over its seam.
    {"redrill 2 0 1 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 4 0 0 0 0 0 0 0 0 0 0 1 3 0 0 3 0 0 3 0 0 0 0 1 1 18 1 0 0 "
     "0 0 "
     "0 1 0 1 0"},
    // One of two pieces of an edge is rounded, and goes through a mirror with its sheet.
    {"redrill 0 1 2 4 2 0 2 1 2 3 0 1 3 1 0 3 1 2 2 0 1 0 11 3 3 0 0 0 0 1 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 1 0 0 0 0 0 0 "
     "0 0 2 0 1 0"},
    {"rebuild 0 0 0 0 0 0 0 1 0 0 0 0 1 0 0 7 0 0 0 0 0"},   // a joined border went on beyond the end of its curve
    // Borders that a boolean has joined run the other way in a mirror, where the rounding came out otherwise.
    {"rebuild 3 3 2 1 0 6 0 0 1 12 1 1 1 3 0 0 0 0 0 4 6 1 0 0 1 0 8 1"},
    {"redraw 0 0 0 0 0 0 0 0 1 0 0 0 2 0 0 2 0 0 0 1 0 0 0 0 0 2 0"},   // a line that made nothing has come and gone
    // An end of a line goes to the other side while it gets a corner; which way round it runs now is a draw.
    {"redraw 2 1 0 0 0 1 2 0 0 0 0 1 0 1 0 0 0 1 0 0 0 0 2 0"},
    {"rework 0 0 0 0 0 2 0 0 0 0 0 0 0 0 1 0 0 0 4 1 12"},   // an edge goes on beside the end of a blend
    {"refuse 1 0 6 0 3 14"},                                 // a box without end
    {"sculpt 0 8 0 0 1 1 0 0 1 1 0 0 0 0 0 0 3 0"},          // large sheets lost one of two volumes
    // Exploded curves left gaps, so no region could be made of them again.
    {"explode 0 0 0 0 1 0 7 0 0 0 6 0 0 0 0 0 0"},
    {"explode 1 9 5 0 1 0 8 0 0 0 5 2 0 4 0 0 0"},
    {"explode 6 5 1 0 2 0 1 0 0 0 0 9 0 0 0 0 0 5 0 0 5 7 1"},   // nor where an edge of a ring left the plane
    // A hardly bent curve leans, and the shortest one was taken for closed.
    {"explode 2 0 1 7 1 0 5 1 9 9 3 0 0 1"},
    {"shell 8 0 0 1 7 8 0 0 0 0 0"},   // a border bends too sharply for its place on the wall, which shows in a small body
    {"tube 5 8 0 0 7 1"},              // its picture was coarser where it stood askew
    {"interfere 7 0 0 0 0 0 0 1 1 6 3 0 0 3 4 4 1 0 6 4 0 0 10 2 2"},   // a line went on past a border in a small drawing
    {"carve 0 8 0 4 1 0 0 0 0 0 0 0 0 0 0 7 4 0 0 0 0 3 0 2"},   // a wave only touches a wall that it is united with
    {"carve 1 3 6 0 2 0 0 0 0 0 0 0 0 0 1 1 0 8 0 0 0 5 0 0 1 3 0 0 1 0 1 5 0"},   // a wall is open on both sides of its seam
    {"carve 1 3 4 0 0 0 1 4 0 3 3 0 0 1 0"},                                       // or that of a bent pipe
    {"carve 6 2 2 2 1 1 0 3 6 9 10 7 11 2 0 1 7 0 2 1 0 0 0 3"},                   // an opening in one crosses its seam
    {"carve 4 8 4 1 1 1 1 8 7 3 6 9 1 2 0 1 7 0 2 1 5 8 0 1"},                     // or it lies on a part of a ring
    {"slice 3 0 0 0 0 5 6 0 4"},               // a plane passes through both poles of a ball
    {"carve 3 5 0 0 0 0 1 3 0 0 0 0 1 0 0"},   // a wall is as narrow as a corner where it touches a ball
    {"carve 3 7 0 0 1 0 6 8 1 0 9 11 7 0 0 0 3 0 2 0 0 0 0 0"},   // a line along a seam went on where the ball is cut off
    {"shell 1 9 6 0 2 0 5 4 8 5 5 6 10 2 0 0 0 0 0 0 10 0 0 1 2 0 0"},   // or as far as a wall reached a turn before
    {"goOn 0 0 3 3 0 0 0 1 0 0 0 0"},          // scaled, the edges of a high sheet were numbered anew
    {"roundSheets 1 3 0 2 1 0 1"},             // a ball did not arrive between small sheets, nor far away
    {"modelMesh 0 0 1 1 0 0"},                 // flat faces far away were taken for twisted ones
    {"convert 0 0 0 0 1 1 2 0 0 0 1 0 9 0"},   // two volumes are apart, and their walls are splines
    {"travel 0 0 8 0 0"},                      // a whole drawing is copied, with backups
    {"travel 0 0 13 0 1 0"},   // a solid is taken into a working block and back, with what follows its edge
    {"convert 6 2 0 0 1 0 0 2 3 2 0 9 0 2"},                    // as splines, parts of a ring came round its seam again
    {"convert 0 6 0 1 1 0 3 7 0 0 0 0 3 0"},                    // or borders missed their splines by more than they say
    {"convert 2 4 8 0 1 0 0 0 0 0 0 0 0 0"},                    // a block is hollow within a cone
    {"moveParts 8 0 0 5 2 1 0 1 0 1 6 10 0 5 0 6 0 0 2 2 2"},   // whole rounds of a ring lost their way on it
    {"goOn 0 1 1 0 0 0 0 0 1 1 0 0 0 0"},                       // a blend turned back over the wall from which it began
    {"goOn 0 1 6 0 0 1 0 0 1 0 0 0 0 0"},            // beside the corner of a leaf it took the way of the other side
    {"goOn 0 1 0 3 0 0 1 2 1 0 0 0 4 1"},            // it is asked to go on farther than the next border lies
    {"goOn 3 7 0 0 1 0 0 1"},                        // the nearest place of a tiny dome was thought to be its top
    {"goOn 0 1 1 0 0 0 0 0 0 0 2 0 0 1"},            // a circle begins where it lies in the world: the blend must not,
    {"goOn 2 5 0 0 1 0 0 0 1"},                      // nor how it bends around its tip
    {"follow 3 2 0 0 7 2 0 1 1 0"},                  // an ellipse beside a wave was turned by a hair, in a mirror back
    {"goOn 0 1 5 1 5 1 2 2 1 0 0 0 1 0"},            // a small fold just before the end of a blend was overlooked
    {"goOn 0 0 0 6 0 2 2 2 3 0 1 0"},                // a blend passed the upper border and came back to it from above
    {"goOn 2 7 1 0 1 0 0 1 0"},                      // tips are so sharp that walls can hardly go on inwards
    {"extendEdges 0 5 8 0 0 2 0", true},             // a tiny sheet was extended through itself
    {"extendEdges 0 4 0 5 0 1 0"},                   // an arc between lines in which it goes on smoothly moves out
    {"extendEdges 3 7 0 0 0 3 0 0 2 1 1 0", true},   // it would run through the sheet
    {"extendEdges 0 6 4 0 0 0 1"},                   // the tip of a leaf moves much farther out than its sides
    {"extendEdges 0 7 0 1 0 3 1"},                   // hollows are tighter than the way of their border
    // A path in space bends sharply, and is drawn in a mirror.
    {"redraw 1 1 2 0 0 0 0 2 2 0 0 1 2 1 2 2 1 0 1 0 0 2 14 0 0 3 0"},
    // The tip of a hollow touches the edge between two open faces.
    {"shell 5 3 5 1 2 0 0 0 0 0 7 0 0 0 0 8 0 0 0 0 0 0 0 0 0 0 2 2 4 0 0"},
    // A curve runs from border to border of a narrow round face in one step.
    {"project 8 0 0 5 3 0 0 0 1 6 0"},
    {"lookThrough 8 4 2 1 1 6 6 2 0 2 8 1 4 11 1 6 1 0 0 7 0 0 0 0 0 0 0"},   // rays passed through a large ring
    // An oblique hole beside a rounding was passed over in the mirror.
    {"rebuild 8 8 5 2 3 0 4 3 3 5 2 0 1 1 1 10 0 3 3 7 7 7 1 0 3 6 2 4 2 0 0"},
    // Beside a sliver a curve stopped 4e-5 before its corner.
    {"alongPath 1 0 5 4 8 2 0 7 2 7 3 5 6 7 4 1 9 2 1 1 3 9 9 3 9 5 0 10 2 8 5"},
    // The crest of a leaf grazes a block just at its edge.
    {"rebuild 7 0 1 8 0 0 3 6 8 0 9 12 6 1 1 0 2 0 0 0", true},
    // A side drawn from the border of a cone comes back to it, and touches it there.
    {"extrudeFaces 4 8 5 7 1 1 2 5 8 2 4 6 6 2 1 2 4 5 0 1"},
    // A rounding just touches an open side of its floor, and went on beyond it along the next edge.
    {"rebuild 2 1 7 1 3 10 7 3 3 1 1 0 0 0 1 16 2 1"},
    {"explode 0 4 10 0 2 1 4 6 4 6 8 5 0 2 1 0 5 1 0 0 11 2 1"},   // a tiny outline with a narrow neck was taken for crossed
    // The opening of a cut just passes the seam of a vase and comes back to it.
    {"spin 6 2 2 0 6 8 0 0 0 0 0 0 10 9 2 3 11 0 1"},
    {"spin 6 0 0 0 0 0 1 0 0 0 0 0 0 1 0 0 0"},   // inside a vase a window is wider than outside
    {"spin 0 0 6 0 0 3 0 0 0 9 0 0 0"},           // the rim of a dimple leads through the poles of its ball
    {"spin 1 0 4 0 0 0 0 0 0 0 0 0 0 0"},         // parts of hyperbolas miss each other a little at the seam of a cone
    {"extrude 2 3 0 0 1"},                        // an ellipse closes a hair's breadth beside its end
    {"spin 1 1 0 0 1 0 7 0 0 0 0 0 0 0 0 0 0 4 0 0 0 1"},   // half a cone has its tip at a corner
    {"spin 3 0 1 0 0 1 3 8 0 11 0 0 1"},                    // a part of a ring begins around its tube at a corner
    // A hole that leads out at the rim leaves only one of the walls a choice.
    {"spin 6 1 7 8 7 6 3 1 1 0 3 8 0 10 8 7 0 0 0 0 0 0 0 0 0 0 0"},
    // A large cone ends at its tip but for its rounding.
    {"offsetBody 1 10 9 1 2 0 2 3 10 3 3 12 4 0 0 3 5 10 3 3 8 5 2 2 0"},
    {"extendEdges 0 6 0 0 0 2 0"},                         // the tip of a leaf moves out, and hollows close beside it
    {"spin 4 0 2 3 1 3 2 3 0 4 0 0 0 1 9 0 0 1 0 11 2"},   // a joined border began a hair beside the new seam
    // The seams of a wall and of the ball on it ended in one corner, and each took it for that of the other.
    {"spin 4 0 2 3 1 3 2 3 0 5 2 1 3 3 9 7 4 2 0 11 2 4 0 4 2 3"},
    {"spin 6 0 2 3 7 2 1 2 0 3 2 3 6 5 0 2 0"},   // a seam that was moved out of the way came to lie in it again
    {"spin 0 6 3 2 5 6 3 3 0 7 0 0 0 0 0 6 5 0 0 6 7 1 0 0 0 0 0 0 0 0 0"},   // a ring begins between corners a hair apart
    {"spin 2 4 1 4 4 0 0 1 0 3 0 0 0 0 5 10 0"},   // a rim goes on where two balls have ended, but only once both have
    // A turned wall is as narrow as a corner at one place.
    {"spin 4 0 3 2 2 1 0 5 2 4 2 0 1 2 3 5 1 0 2 1 8 4 2 0 3 8 0 0 0 3 0 0 0 0 0 0 0 0 0 0 0"},
    // A face is drawn into its body along a straight line, beside the wall of a closed spline.
    {"alongPath 1 7 5 9 8 6 2 3 0 0 0 0 0"},
    // A wall whose borders nearly miss each other at its seam is not whole. The bevel has no room.
    {"chamfer 8 0 0 6 4 6 6 1 0 8 0 0 5 3 4 2 8 7 8 1 0 0 0 0", true},
    // Between two of its points, the border of a groove bends into the face: the picture reached beyond the block.
    {"build 0 6 3 0 8 0 1 9 0 1 0"},
    // An edge is hardly longer than the gaps between its neighbours: its facets were lost.
    {"combine 8 3 10 6 6 1 0 1 0 8 4 9 1 0 6 6 6 5 12 0 2 2 2 7 11 12 7 2"},
    // The face that is drawn out ends in a hyperbola.
    {"extrudeFaces 1 4 10 0 2 0 2 2 4 6 6 8 3 2 1 5 6 3 0 2 6 5 0 0 9 1 0 0"},
    // A plane through the axis of a ring with a free outline: the engine loses one of both cuts.
    {"section 8 0 0 5 6 2 0 1 0 0 9 2 0 5 3 0 0 0 0 0 0"},
  };
  return cases;
}
