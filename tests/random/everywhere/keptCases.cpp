// Cases that once failed, as simplified by `everywhere`, each with the situation that went wrong. `./check` plays them
// at all places. A case marked true must be refused.
//
// Each begins with the size of what it makes (`Stage::size`). If that differs although all results are right, the choices
// now mean something else, and the situation has to be found again. This renews the sizes:
//
//     host everywhere.so kept sizes | grep ^s/ | sed -i -f - keptCases.cpp
#include "stage.h"

const std::vector<KeptCase>& keptCases()
{
  static const std::vector<KeptCase> cases = {
    // Three faces of the sheet meet at a vertex on its boundary.
    {169.05, "thicken 3 4 0 2 7 1 1 0"},
    {183.56, "shell 1 10 0 0 1 0 1 0 6 0 8 0 11 1 0 0 0"},   // the offset edges of a cylindrical wall pass each other
    // An edge crosses the seam of its own face.
    {489.54, "moveFaces 5 6 3 0 2 0 3 10 4 2 10 7 2 2 1 1 4 9 6 12 0 5 2 1 8 6 1 3 0"},
    {992.73, "offsetBody 7 9 0 0 4 1 3 1 1 1 9 9 0 9 0 0 2 1 0"},   // surfaces extend farther than their faces need
    {15.708, "chamferSurfaceEdges 1 0 0 0 1 0 0 0 2", true},   // a chamfer would reach past the axis of its cylinder
    {229.51, "imprint 2 1 5 6 1 0 3 0 0 0 0 0 0 0 4 6 1 10 0 0 0 0"},   // a parabola on a plane, after scaling
    // Two revolved waves, one of which just touches the seam of the other on which it is imprinted. Far from the
    // origin, cleaning the body must remove the imprinted edges as well.
    {569.03, "imprint 8 0 0 7 7 0 0 2 0 3 5 0 0 3 0 0 0 0 0 0 0 0 0 0 0 0 8 0 0 5 1 4 0 3 5 9 0"},
    {903.1, "imprint 2 10 9 6 2 1 2 1 3 8 0 7 5 0 0 7 0 0 0 0 0 0 0 0 0 0 0 2 7 3 7 0 3 0"},
    // The parameter of a vertex on a sphere is off by a whole turn.
    {917.04, "imprint 3 7 0 0 2 1 4 5 7 5 0 0 4 0 1 1 2 3 0 4 10 5 0 7 1 0 0 1 7 0 0 4 0 0"},
    {325.39, "build 0 1 1 0 8 1 3 6 3 1 0"},   // a curve crosses the edge of a torus face by less than a step
    // The seam of a groove runs along the groove's upper edge.
    {457.03, "build 2 2 0 3 0 0 0 0 0 0 0 7 0 0 7 0 4 1 0 0 0 0 0 0 0 8 3 0 1 0 0 0"},
    // An edge on a spline surface oscillates near its end.
    {1792, "convert 5 2 4 0 2 0 7 0 0 0 0 0 0 0 0 0 0 1 6 9 7 0 1 11 6 0"},
    {789.92, "convert 6 9 3 0 1 0 3 7 0 0 0 10 2 1"},   // an edge on a torus consists of a thousand spans
    // A sheet passes between two lumps and touches neither.
    {88, "sliceBySurface 8 0 0 0 0 0 0 2 1 0 0 0 0 0 0 6 0 0 0 0 0 0 0 0 0 0 1 0 0 0 0", true},
    // A taper closes a narrow face from all sides at once.
    {254.25, "extrudeFaces 3 7 0 0 1 0 4 8 7 9 6 5 5 1 1 0 0 3 0 1", true},
    // Curves run around a cylinder, beside an opening in it.
    {179.68, "imprint 7 1 0 0 0 0 2 2 0 7 0 0 0 0 0 0 0 0 0 0 1 1 6 0 0 0 3 0 0 0 2 6 0 0 0 1 2"},
    {650.61, "imprint 4 5 6 9 0 1 10 3 0 1 0 4 2"},   // an ellipse on an inclined face touches the edge of the face
    {15.854, "interfere 6 3 1 0 0 8 0 0 5 6 5 5 0 11 6 1"},   // a curve just crosses the seam of a torus and comes back
    // A curve crosses the seam from the other side and comes back.
    {1017.4, "combine 7 10 0 0 6 0 7 2 0 0 0 0 0 0 1 0 0 0 0 0 2 3 0 1 0 0 6 9 8 0 0 8 0 2"},
    // Narrow corners of a revolved profile must stay narrow.
    {584.31, "combine 8 0 0 5 6 1 2 1 0 8 0 0 4 1 8 0 5 3 1 0 0 0 0 0 0 0 0 0"},
    {181.39, "combine 4 6 1 1 0 1 0 0 0 7 0 2 1"},   // a wedge leaves only a small part of a cylinder's circumference
    // The sphere along which a face is extruded is touched at the vertex between two curves.
    {358.39, "alongPath 1 3 7 0 0 2 0 0 5 4 0 2 4 0 0 0 7 3 0 0 6 4 3 3 3 10 2 2 2 0 0"},
    // What is left of a pipe is divided by its seam.
    {821.78, "carve 8 0 0 6 0 0 0 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 0 0 3 0 0 0 0"},
    // A dome and the tube around it touch at a point.
    {410.9, "build 2 0 0 3 4 0 1 2 4 0 0 5 0 0 0 3 0 0 0 4 0 1 11 0 0 9 2 3 0 0 0 0"},
    {408.64, "sliceBySurface 0 8 5 1 1 0 0 0 0 0 0 0 0 0 3 6 6 5 0"},   // a torus touches faces of a block
    {337.88, "slice 8 0 0 0 0 0 0 2 1 6 2 6 0 0 0 2 0 1 7 0 0 0 1 4 0 0 0 0 2 0 0 6 0"},   // the plane touches a torus
    // Two surfaces intersect at a tiny angle, so a coarse mesh shows the end of their curve in another place.
    {11.211, "intersectSurface 1 3 8 2 2 1 2 0 5 3 7 0 0 2 0"},
    {11.917, "intersectSurface 2 2 1 0 6 4 1 1 3 0 5 8"},       // the engine misses the whole intersection curve
    {5.7556, "intersectSurface 1 0 4 0 0 1 3 8 0 0 5 7 2 3"},   // the engine returns a straight line instead of a wave
    // The engine misses one of several intersection curves between a torus and a rotated elliptical solid.
    {704.81, "separate 6 9 0 0 2 0 0 0 2 0 0 10 0 0 1 8 0 0 2 2 8 0 12 8 5 1"},
    {3.1332, "splitSurface 0 6 4 0 6 5 1 6"},   // a plane just cuts off the tip of a leaf-shaped outline
    // The edge of a torus face touches itself at the seam.
    {3786.6, "imprint 8 0 0 5 4 5 4 1 0 0 2 0 1 11 1 0 1 0 0 0 7 0 0 0 0"},
    // Smooth edges lead into a closed chain of others, which the engine follows for ever.
    {157.98, "fillet 7 1 5 10 6 0 6 2 0 4 0 0 8 8 9 2 1 1 7 6 5 0 5 0 4 9 6 4 2 2 3 3 0 3", true},
    {7.6174, "trimSurface 3 6 1 4 0 6 6 0 1 0 0"},    // the wall of the cut touches a torus
    {127.5, "trimSurface 3 0 6 7 0 0 6 6 2 3 1 0"},   // the wall of the cut touches the sides of a block
    // The taper shrinks an outline so far that its sides meet again on the far side.
    {268.18, "extrudeFaces 2 2 10 9 2 0 4 0 5 8 11 7 3 0 0 0 3 3 7 10 7 2 1 1 7 6 1 1 2"},
    {483.45, "taperFaces 4 10 7 1 1 1 1 0 7 0 1 0 12 1 0 0 0 0 0"},   // the edge of a tapered face touches another edge
    {418.43,
     "moveParts 3 9 0 0 2 0 2 5 0 0 0 0 6 2 0 0 0 0 0 0 1 3 0 0 1 0 1"},   // the seam of a cone runs to its apex
    // A moved face just touches the edge of a cone.
    {241.86, "moveFaces 0 9 6 0 2 0 4 0 0 0 0 9 0 2 0 2 0 5 2 0 0 0 1 0 0 0 0 0"},
    {125.13,
     "offsetFaces 5 4 5 0 0 1 3 3 1 0"},   // the apex of a pyramid opens if two of its sides are offset outwards
    // The patch at the end of a fillet or chamfer misses its boundary.
    {255.26, "chamfer 1 1 8 0 1 0 7 1 0 0 5 2 6 0 7 6 2 5 0 1 2"},
    {406.98, "fillet 2 0 0 0 2 1 0 2 8 10 5 4 11 1 0 8 0 0 5 5 8 7 11 4 4 1 0 6 5"},
    // The engine rounds a crease and leaves the edge at its end unchanged.
    {273.77, "fillet 8 0 0 1 6 2 6 0 1 0 0 0", true},
    // A fillet is exactly as wide as the face beside it.
    {324.89, "fillet 8 4 3 2 3 1 4 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 16 0 4"},
    {39.14, "alongPath 1 1 4 0 0 0 0 3 2 0"},   // the tool's side continues the body's own wall smoothly
    // The tool touches the body's wall at a point of their edges.
    {569.99, "alongPath 1 8 3 4 1 4 2 4 1 1 0 5 2 3 3 9 9 2 6 3 7 0"},
    {49.35, "alongPath 1 1 3 1 10 0 0 2 7 5"},   // the tool leaves a sliver beside the body's wall
    // The tool enters the body beside a hyperbola, and was mistaken for lying outside.
    {246.18, "alongPath 1 5 4 1 6 2 1 2 1 2 7 0 4 0 2 1 2 1 7 8 1 8 8 2 5 0 5 1"},
    // The patch between two fillets ends in a point.
    {443.31, "fillet 6 5 7 4 1 1 1 6 1 9 8 8 4 0 1 1 3 1"},
    {213.46, "fillet 8 9 9 1 5 1 5 0 0 1 2"},   // the revolved outline starts and ends at a corner
    {172.04, "fillet 5 9 7 8 0 2 1 2 3 2"},     // a wedge ends at the inclined faces beside it
    {80.888, "removeFaces 5 3 2 2 0 1 2 3"},    // two sides of a pyramid are removed, and the others must close the gap
    {1196.9, "build 2 5 4 0 4 1 2 1 3 1 0"},    // drilled holes are small compared with the wall of the pipe
    {73.53, "sweep 1 7 0 3 7 2 2 2", true},     // the profile moves backwards in the bend at one point only
    // One side of a leaf-shaped outline leaves a straight edge at a small angle.
    {766.65, "explode 7 6 7 9 6 4 4 2 1 7 5 0 7 1 8 3 11 8 6 2 1 0 6 7 5 3 1 11 1"},
    // An edge starts a little beside the seam.
    {1294.1, "convert 6 6 5 6 2 0 7 7 6 1 6 8 1 12 11 1 2 1 6 6 0 0 12 5 10 1"},
    {185.93, "patch 2 1 6 1 2 1 0 0"},   // after a rotation, a boundary was considered larger
    // The planar faces that are left meet again only far outside.
    {195.28, "removeFaces 5 0 7 0 1 0 3 0 7 1 12 12 7 1 1 1 3"},
    // A pocket has removed edges of a pyramid and is then moved apart.
    {150.25, "moveFaces 5 2 8 0 2 0 2 6 4 4 11 9 7 0 0 2 3 5 7 7 2 8 2 0 3 1 5 1"},
    {170.48, "loft 1 7 1 0 0 6 0 7 0 0 1 0"},   // a section is cut exactly at a knot
    {109.7,
     "shell 5 1 2 1 1 0 7 1 10 1 7 2 7 11 0 2 2 2 5 4 3 0"},   // two steep faces beside a wave-shaped one are open
    {441.28, "sweep 1 2 5 3 0 5 3 1"},   // a twisted pipe is widest between the sampled points of its surface
    {801.95, "revolve 2 8 0 0 0"},       // an ellipse touches the axis
    {115.68, "turning 3 2 0 0 0 0"},     // an ellipse touches the axis, and the engine reports a crossing
    {460.81, "rebuild 0 7 4 3 6 0 0 2 3 11 1 1 0 0 0 5 0"},   // a fillet beside a sphere is rebuilt after a rotation
    // A narrow gap in the silhouette of a torus.
    {106.55, "hiddenLines 6 2 8 0 2 0 0 0 0 0 0 0 0 0 0 7 1 0 0 1 5 0 5 1 5 1 0"},
    {670.94, "hiddenLines 8 3 6 8 3 2 3 0 4"},   // lines touch exactly at their midpoints
    // An edge runs back and forth over itself in the picture.
    {32.415, "hiddenLines 3 0 0 0 2 0 6 0 0 0 1 0 0 0 1 0 0 0 0 0 0 3 0 0"},
    {122.87, "hiddenLines 8 0 1 3 4 1 5 0 1 1 0 8 7 0"},   // the silhouette of a fillet lies just beside its edge
    {32.528, "sectionGeometry 6 1 0 0 1 0 6 9 2 0 10 2 12 1 0 0"},   // the section plane runs along a groove
    // A silhouette that is visible only from behind, and an edge just behind the highest line of a wall.
    {40.882, "hiddenLines 1 0 3 0 1 0 5 7 2 4 0 12 2 1 0 1 2 0 9 0 0 0"},
    {30.208, "sectionGeometry 7 0 0 0 5 3 3 0 1 1"},
    {23.8, "sectionGeometry 6 0 0 0 0 1 3"},   // the section curve of a torus just touches its silhouette
    // A silhouette continues where an edge ends.
    {43.97, "sectionGeometry 1 3 3 0 2 0 0 0 0 0 0 0 0 0 0 1 0 3 0 1 1 0 1 1 6"},
    {49.739, "sectionGeometry 6 3 1 0 1 0 3 9 0 0 1 6 2 1 0 0"},   // the edge of a face closes at the seam of a torus
    {56.93, "sectionGeometry 3 2 0 0 1 1 0 0 1 1 0 0 0 2 0 4"},    // the plane touches a sphere
    {147.1,
     "sectionGeometry 6 2 7 0 1 0 1 10 0 0 9 0 10 2 0 1"},   // the plane touches a torus in the middle of its section
    // The plane touches the top of a cone, and leaves a tiny arc there.
    {60.356, "sectionGeometry 2 4 6 8 1 0 8 0 0 3 6 5 5 1 12 3 2 1 4"},
    {62.06,
     "slice 6 0 8 0 2 0 1 5 6 0 1 8 1 1 0 0 0 0 0 0 5 0 0 1 0 0 4"},   // the plane passes close to a vertex of a cone
    {683.9, "build 2 4 0 1 3 2 2 0 14 0 0 7 4 0 0 11 1 0"},   // two countersinks touch smoothly, far from the origin
    {9.5373, "explode 7 0 0 0 0 0 0 1 0 6 0 2 0 0 3 1 0"},    // curves of a region touch at their common vertex
    {14.818, "explode 0 0 0 1 1 0 0 0 4 9 0 1 10 2"},   // a curve of a region is shorter than the tolerance for gaps
    // An edge runs through the pole of a sphere that is offset outwards.
    {647.68, "offsetFaces 3 10 0 0 1 1 1 10 2 0 3 0 5 0 0 0 1 0"},
    {201.35, "refer 0 0 0 0 0 0 0 2 1 0 0 3 4 1 0 0 1 0 0"},   // notches in a row, whose side faces overlap
    // Two vertices lie between the same faces, but one of them touches further faces.
    {374.03, "refer 2 0 0 0 0 0 0 2 0 0 0 0 0 1 4 0 0 0 0"},
    {128.84,
     "refer 3 0 0 0 0 0 1 2 3 0 0 1 3 0 0 2 0 0 4"},   // a fillet continues along other edges when it is rebuilt
    // The side faces of two drilled holes, each of which is divided.
    {284.76, "refer 2 0 0 0 0 0 0 5 0 0 1 0 1 0 6 0 0 1 0 0 0 0 0 7 6 0 0 0 0 0 0 0 6 0 0 0"},
    // Half an edge, whose face is merged with the next one.
    {220.96, "refer 1 0 0 0 0 0 0 0 0 2 1 0 0 0 0 1 1 3 4 8 1 0 0 0 1 0"},
    {103.19, "refer 1 1 3 2 2 1 1 0 0 0 0 0 0 0 1 1 1 0 0 0"},   // an open line loses its first vertex
    {63.073, "refer 1 1 1 0 1 2 1 0 0 2 1 4 3 0 2 0 2 0"},       // the ends of a fillet at the boundary of a sheet
    // A second hole is cut exactly where the first one is.
    {74.968, "refer 1 1 2 0 0 0 0 0 0 0 0 2 0 0 1 3 2 1 0 0 0 0 8 1 3 2"},
    {71.823, "refer 0 1 1 0 0 0 0 0 0 0 0 0 2 1 3 0 1 0 0 0 0 4"},   // a hole that reaches over an edge
    {106.25, "refer 0 1 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 2 1 0 0 1 3 0 1 0 2 0 3 1"},
    // A fillet starts to continue along the next edge.
    {218.13, "refer 0 0 3 1 1 0 0 0 0 2 1 0 0 0 3 0 0 0 2 3 0 0 0 1 0 0 0 0 0 0 2"},
    // An edge within a divided fillet disappears. Its name must not lead to the next edge of that fillet.
    {391.84, "refer 2 0 0 0 0 1 2 5 0 7 7 0 4 0 0 5 1 1 3 4 0 0 3 0 0 0 3 0 0 11 0 0 0"},
    {194.12, "redrill 0 1 0 3 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 5 0 0 0 0 0 0 0"},   // the outline of a hole loses a vertex
    {193.96,
     "redrill 0 1 0 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 4"},   // the outline of a hole is reversed
    // The edges beside the end of a fillet are new ones.
    {200.8,
     "redrill 0 1 2 4 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 0 0 0 5 0 0 1 2 2 0 0 0 0 0 0 0 0 0 0 0 0 7 0 0 1 0 1 0 0 0 0 0 0 "
     "0 0 "
     "0 0 0 0 1 0 0 1 3 1 0"},
    // The foot of a boss is rounded, and its cylindrical side continues to the end of the fillet.
    {368.9,
     "redrill 0 0 1 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 2 3 0 1 1 1 0 3 0 0 0 0 1 0 0 0 3 0 1 0 0 0 0 10 0 2 0 1 1 "
     "48 0 1 "
     "0 1 0"},
    // The cylindrical side of a rounded boss continues to the end of the fillet, across its seam.
    {655.1,
     "redrill 2 0 1 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 4 0 0 0 0 0 0 0 0 0 0 1 3 0 0 3 0 0 3 0 0 0 0 1 1 18 1 0 0 "
     "0 0 "
     "0 1 0 1 0"},
    // One of two pieces of an edge is rounded, and the sheet is mirrored.
    {200.2,
     "redrill 0 1 2 4 2 0 2 1 2 3 0 1 3 1 0 3 1 2 2 0 1 0 11 3 3 0 0 0 0 1 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 1 0 0 0 0 0 0 "
     "0 0 2 0 1 0"},
    {110.7,
     "rebuild 0 0 0 0 0 0 0 1 0 0 0 0 1 0 0 7 0 0 0 0 0"},   // a merged edge continued beyond the end of its curve
    // Edges that a boolean has merged run in the other direction after mirroring, which changed the fillet.
    {386.12, "rebuild 3 3 2 1 0 6 0 0 1 12 1 1 1 3 0 0 0 0 0 4 6 1 0 0 1 0 8 1"},
    // A segment that produced no face is added and removed.
    {149.12, "redraw 0 0 0 0 0 0 0 0 1 0 0 0 2 0 0 2 0 0 0 1 0 0 0 0 0 2 0"},
    // An end of a line moves to the other side while the line gets a vertex, so its direction is ambiguous.
    {119.24, "redraw 2 1 0 0 0 1 2 0 0 0 0 1 0 1 0 0 0 1 0 0 0 0 2 0"},
    {1116.3, "rework 0 0 0 0 0 2 0 0 0 0 0 0 0 0 1 0 0 0 4 1 12"},   // an edge continues beside the end of a fillet
    {335.98, "refuse 1 0 6 0 3 14"},                                 // a box of infinite size
    {124.53, "sculpt 0 8 0 0 1 1 0 0 1 1 0 0 0 0 0 0 3 0"},          // one of two volumes between large sheets was lost
    // Exploded curves left gaps, so no region could be made from them again.
    {28.516, "explode 0 0 0 0 1 0 7 0 0 0 6 0 0 0 0 0 0"},
    {318.87, "explode 1 9 5 0 1 0 8 0 0 0 5 2 0 4 0 0 0"},
    // No region could be made of exploded curves if an edge of a torus had left the plane.
    {131.92, "explode 6 5 1 0 2 0 1 0 0 0 0 9 0 0 0 0 0 5 0 0 5 7 1"},
    // An almost straight curve was tilted, and the shortest curve was taken for closed.
    {23.321, "explode 2 0 1 7 1 0 5 1 9 9 3 0 0 1"},
    {669.78, "shell 8 0 0 1 7 8 0 0 0 0 0"},   // in a small body, an edge is curved too sharply for the offset wall
    {3594.6, "tube 5 8 0 0 7 1"},              // the mesh was coarser in a rotated position
    // In a small drawing, a curve continued past an edge.
    {3.9392, "interfere 7 0 0 0 0 0 0 1 1 6 3 0 0 3 4 4 1 0 6 4 0 0 10 2 2"},
    // A wave-shaped face only touches the wall with which it is united.
    {475.62, "carve 0 8 0 4 1 0 0 0 0 0 0 0 0 0 0 7 4 0 0 0 0 3 0 2"},
    // A wall has openings on both sides of its seam.
    {850.59, "carve 1 3 6 0 2 0 0 0 0 0 0 0 0 0 1 1 0 8 0 0 0 5 0 0 1 3 0 0 1 0 1 5 0"},
    {797.71, "carve 1 3 4 0 0 0 1 4 0 3 3 0 0 1 0"},   // a bent pipe has openings on both sides of its seam
    {1355.9, "carve 6 2 2 2 1 1 0 3 6 9 10 7 11 2 0 1 7 0 2 1 0 0 0 3"},   // an opening in a wall crosses its seam
    {1434.6,
     "carve 4 8 4 1 1 1 1 8 7 3 6 9 1 2 0 1 7 0 2 1 5 8 0 1"},   // an opening in a wall lies on a part of a torus
    {18.85, "slice 3 0 0 0 0 5 6 0 4"},                          // a plane passes through both poles of a sphere
    {434.04,
     "carve 3 5 0 0 0 0 1 3 0 0 0 0 1 0 0"},   // where a wall touches a sphere, it becomes as narrow as a vertex
    // A curve along the seam continued beyond the plane that cuts off the sphere.
    {648.11, "carve 3 7 0 0 1 0 6 8 1 0 9 11 7 0 0 0 3 0 2 0 0 0 0 0"},
    // A curve along the seam continued as far as a wall had reached one turn earlier.
    {786.79, "shell 1 9 6 0 2 0 5 4 8 5 5 6 10 2 0 0 0 0 0 0 10 0 0 1 2 0 0"},
    {15.52,
     "joinRims 0 0 3 3 0 0 0 1 0 0 0 0"},    // after scaling, the edges of a high sheet were numbered in another order
    {376.35, "roundSheets 1 3 0 2 1 0 1"},   // no sphere was made between small sheets, nor far from the origin
    {60.117, "modelMesh 0 0 1 1 0 0"},       // far from the origin, planar faces were taken for twisted ones
    {102.5, "convert 0 0 0 0 1 1 2 0 0 0 1 0 9 0"},   // two separate volumes with spline surfaces as walls
    {566.94, "travel 0 0 8 0 0"},                     // a whole drawing is copied, with the backups that actions keep
    {540,
     "travel 0 0 13 0 1 0"},   // a solid goes into a temporary block and back, with the surface that follows its edge
    {149.38, "convert 6 2 0 0 1 0 0 2 3 2 0 9 0 2"},   // converted to splines, parts of a torus crossed its seam again
    // Edges were farther from the converted surfaces than their tolerance says.
    {68.364, "convert 0 6 0 1 1 0 3 7 0 0 0 0 3 0"},
    {651.67, "convert 2 4 8 0 1 0 0 0 0 0 0 0 0 0"},                    // a block-shaped cavity within a cone
    {472.16, "moveParts 8 0 0 5 2 1 0 1 0 1 6 10 0 5 0 6 0 0 2 2 2"},   // full circles on a torus got wrong parameters
    {13.759, "joinRims 0 1 1 0 0 0 0 0 1 1 0 0 0 0"},   // a blend folded back over the wall from which it starts
    // Beside the corner of a leaf-shaped line, a blend took the direction of the other side.
    {8.9238, "joinRims 0 1 6 0 0 1 0 0 1 0 0 0 0 0"},
    {45.956, "joinRims 0 1 0 3 0 0 1 2 1 0 0 0 4 1"},   // a blend is to continue farther than the next edge is away
    {2.3596, "joinRims 3 7 0 0 1 0 0 1"},               // the apex of a tiny dome was taken for its nearest point
    // A blend must not depend on the start point of a circle, which depends on its place in space.
    {12.571, "joinRims 0 1 1 0 0 0 0 0 0 0 2 0 0 1"},
    // The curvature of a loft around its apex must not depend on the start point of its circle.
    {9.4897, "joinRims 2 5 0 0 1 0 0 0 1"},
    {106.2,
     "follow 3 2 0 0 7 2 0 1 1 0"},   // an ellipse beside a wave was rotated by a tiny angle, and back by mirroring
    {53.478, "joinRims 0 1 5 1 5 1 2 2 1 0 0 0 1 0"},   // a small fold just before the end of a blend was overlooked
    {23.552, "joinRims 0 0 0 6 0 2 2 2 3 0 1 0"},       // a blend passed the upper edge and came back to it from above
    {6.6679, "joinRims 2 7 1 0 1 0 0 1 0"},        // the corners are so sharp that walls can hardly continue inwards
    {6.8776, "extendEdges 0 5 8 0 0 2 0", true},   // a tiny sheet was extended through itself
    {51.27, "extendEdges 0 4 0 5 0 1 0"},          // an arc between two tangent lines moves outwards
    {13, "extendEdges 3 7 0 0 0 3 0 0 2 1 1 0", true},   // the extension would run through the sheet
    {10.794, "extendEdges 0 6 4 0 0 0 1"},   // the tip of a leaf-shaped sheet moves much farther than its sides
    {26.19,
     "extendEdges 0 7 0 1 0 3 1"},   // the radius of hollows is smaller than the distance by which the edge moves
    // A path in space has a sharp bend and is mirrored.
    {347.32, "redraw 1 1 2 0 0 0 0 2 2 0 0 1 2 1 2 2 1 0 1 0 0 2 14 0 0 3 0"},
    // The apex of a cavity touches the edge between two open faces.
    {167.65, "shell 5 3 5 1 2 0 0 0 0 0 7 0 0 0 0 8 0 0 0 0 0 0 0 0 0 0 2 2 4 0 0"},
    // A curve crosses a narrow curved face from edge to edge in a single step.
    {2.0061, "project 8 0 0 5 3 0 0 0 1 6 0"},
    // Rays passed through a large torus without hitting it.
    {489.68, "castRays 8 4 2 1 1 6 6 2 0 2 8 1 4 11 1 6 1 0 0 7 0 0 0 0 0 0 0"},
    // After mirroring, an oblique hole beside a fillet was left out.
    {845.02, "rebuild 8 8 5 2 3 0 4 3 3 5 2 0 1 1 1 10 0 3 3 7 7 7 1 0 3 6 2 4 2 0 0"},
    // Beside a sliver, a curve ended 4e-5 before its vertex.
    {591.22, "alongPath 1 0 5 4 8 2 0 7 2 7 3 5 6 7 4 1 9 2 1 1 3 9 9 3 9 5 0 10 2 8 5"},
    // The highest line of a leaf-shaped solid touches a block exactly at its edge.
    {1502.3, "rebuild 7 0 1 8 0 0 3 6 8 0 9 12 6 1 1 0 2 0 0 0", true},
    // A side extruded from the edge of a cone comes back to the cone and touches it.
    {626.27, "extrudeFaces 4 8 5 7 1 1 2 5 8 2 4 6 6 2 1 2 4 5 0 1"},
    // A fillet just touches an open side of the face below it, and continued beyond it along the next edge.
    {258.38, "rebuild 2 1 7 1 3 10 7 3 3 1 1 0 0 0 1 16 2 1"},
    // A tiny outline with a narrow neck was taken for self-intersecting.
    {460.56, "explode 0 4 10 0 2 1 4 6 4 6 8 5 0 2 1 0 5 1 0 0 11 2 1"},
    // The opening of a cut just crosses the seam of a vase and comes back to it.
    {660.92, "spin 6 2 2 0 6 8 0 0 0 0 0 0 10 9 2 3 11 0 1"},
    {235.3, "spin 6 0 0 0 0 0 1 0 0 0 0 0 0 1 0 0 0"},   // a window in a vase is wider inside than outside
    {285.57, "spin 0 0 6 0 0 3 0 0 0 9 0 0 0"},          // the edge of a dimple runs through the poles of its sphere
    {142.1, "spin 1 0 4 0 0 0 0 0 0 0 0 0 0 0"},         // parts of hyperbolas have a small gap at the seam of a cone
    {47.245, "extrude 2 3 0 0 1"},                       // an ellipse closes slightly beside its end point
    {31.381, "spin 1 1 0 0 1 0 7 0 0 0 0 0 0 0 0 0 0 4 0 0 0 1"},   // half a cone has its apex at a vertex
    {203.9,
     "spin 3 0 1 0 0 1 3 8 0 11 0 0 1"},   // a part of a torus starts at a vertex in the direction around its tube
    // A hole leads out at the edge, so only one of the side faces can have its seam moved.
    {575.91, "spin 6 1 7 8 7 6 3 1 1 0 3 8 0 10 8 7 0 0 0 0 0 0 0 0 0 0 0"},
    // A large cone ends at its apex, except for a fillet.
    {1026.5, "offsetBody 1 10 9 1 2 0 2 3 10 3 3 12 4 0 0 3 5 10 3 3 8 5 2 2 0"},
    {15.64,
     "extendEdges 0 6 0 0 0 2 0"},   // the tip of a leaf-shaped sheet moves outwards, and hollows beside it close
    {230.42, "spin 4 0 2 3 1 3 2 3 0 4 0 0 0 1 9 0 0 1 0 11 2"},   // a merged edge started slightly beside the new seam
    // The seams of a wall and of the sphere on it ended at one vertex, and each was taken for the other.
    {113.27, "spin 4 0 2 3 1 3 2 3 0 5 2 1 3 3 9 7 4 2 0 11 2 4 0 4 2 3"},
    {479.16, "spin 6 0 2 3 7 2 1 2 0 3 2 3 6 5 0 2 0"},   // a seam that was moved away came to lie on the edge again
    // A torus starts between vertices that are a tiny distance apart.
    {71.156, "spin 0 6 3 2 5 6 3 3 0 7 0 0 0 0 0 6 5 0 0 6 7 1 0 0 0 0 0 0 0 0 0"},
    // An edge continues where two spheres end, but only after both have ended.
    {285.95, "spin 2 4 1 4 4 0 0 1 0 3 0 0 0 0 5 10 0"},
    // A revolved wall narrows to a point at one place.
    {155.76, "spin 4 0 3 2 2 1 0 5 2 4 2 0 1 2 3 5 1 0 2 1 8 4 2 0 3 8 0 0 0 3 0 0 0 0 0 0 0 0 0 0 0"},
    // A face is extruded into its body along a straight line, beside the side face of a closed spline.
    {51.115, "alongPath 1 7 5 9 8 6 2 3 0 0 0 0 0"},
    // The edges of a wall nearly miss each other at its seam, so the wall is incomplete. The chamfer has no room.
    {2591.5, "chamfer 8 0 0 6 4 6 6 1 0 8 0 0 5 3 4 2 8 7 8 1 0 0 0 0", true},
    // Between two of its points, the edge of a groove curves into the face, so the mesh reached beyond the block.
    {937.28, "build 0 6 3 0 8 0 1 9 0 1 0"},
    // An edge is hardly longer than the gaps between its neighbours, and its facets were lost.
    {777.81, "combine 8 3 10 6 6 1 0 1 0 8 4 9 1 0 6 6 6 5 12 0 2 2 2 7 11 12 7 2"},
    // The extruded face ends in a hyperbola.
    {497.11, "extrudeFaces 1 4 10 0 2 0 2 2 4 6 6 8 3 2 1 5 6 3 0 2 6 5 0 0 9 1 0 0"},
    // A plane contains the axis of a revolved spline outline, and the engine loses one of the two section faces.
    {4.1223, "section 8 0 0 5 6 2 0 1 0 0 9 2 0 5 3 0 0 0 0 0 0"},
  };
  return cases;
}
