// Cases that once failed, as simplified by `everywhere`, each with the situation that went wrong. `./check` plays them
// at all places. A case marked true must be refused.
#include "stage.h"

const std::vector<KeptCase>& keptCases()
{
  static const std::vector<KeptCase> cases = {
    // Three faces of the sheet meet at a vertex on its boundary.
    {"thicken 3 4 0 2 7 1 1 0"},
    {"shell 1 10 0 0 1 0 1 0 6 0 8 0 11 1 0 0 0"},   // the offset edges of a cylindrical wall pass each other
    // An edge crosses the seam of its own face.
    {"moveFaces 5 6 3 0 2 0 3 10 4 2 10 7 2 2 1 1 4 9 6 12 0 5 2 1 8 6 1 3 0"},
    {"offsetBody 7 9 0 0 4 1 3 1 1 1 9 9 0 9 0 0 2 1 0"},       // surfaces extend farther than their faces need
    {"chamferSurfaceEdges 1 0 0 0 1 0 0 0 2", true},            // a chamfer would reach past the axis of its cylinder
    {"imprint 2 1 5 6 1 0 3 0 0 0 0 0 0 0 4 6 1 10 0 0 0 0"},   // a parabola on a plane, after scaling
    // Two revolved waves, one of which just touches the seam of the other on which it is imprinted. Far from the
    // origin, cleaning the body must remove the imprinted edges as well.
    {"imprint 8 0 0 7 7 0 0 2 0 3 5 0 0 3 0 0 0 0 0 0 0 0 0 0 0 0 8 0 0 5 1 4 0 3 5 9 0"},
    {"imprint 2 10 9 6 2 1 2 1 3 8 0 7 5 0 0 7 0 0 0 0 0 0 0 0 0 0 0 2 7 3 7 0 3 0"},
    // The parameter of a vertex on a sphere is off by a whole turn.
    {"imprint 3 7 0 0 2 1 4 5 7 5 0 0 4 0 1 1 2 3 0 4 10 5 0 7 1 0 0 1 7 0 0 4 0 0"},
    {"build 0 1 1 0 8 1 3 6 3 1 0"},   // a curve crosses the edge of a torus face by less than a step
    // The seam of a groove runs along the groove's upper edge.
    {"build 2 2 0 3 0 0 0 0 0 0 0 7 0 0 7 0 4 1 0 0 0 0 0 0 0 8 3 0 1 0 0 0"},
    // An edge on a spline surface oscillates near its end.
    {"convert 5 2 4 0 2 0 7 0 0 0 0 0 0 0 0 0 0 1 6 9 7 0 1 11 6 0"},
    {"convert 6 9 3 0 1 0 3 7 0 0 0 10 2 1"},   // an edge on a torus consists of a thousand spans
    // A sheet passes between two lumps and touches neither.
    {"sliceBySurface 8 0 0 0 0 0 0 2 1 0 0 0 0 0 0 6 0 0 0 0 0 0 0 0 0 0 1 0 0 0 0", true},
    // A taper closes a narrow face from all sides at once.
    {"extrudeFaces 3 7 0 0 1 0 4 8 7 9 6 5 5 1 1 0 0 3 0 1", true},
    // Curves run around a cylinder, beside an opening in it.
    {"imprint 7 1 0 0 0 0 2 2 0 7 0 0 0 0 0 0 0 0 0 0 1 1 6 0 0 0 3 0 0 0 2 6 0 0 0 1 2"},
    {"imprint 4 5 6 9 0 1 10 3 0 1 0 4 2"},           // an ellipse on an inclined face touches the edge of the face
    {"interfere 6 3 1 0 0 8 0 0 5 6 5 5 0 11 6 1"},   // a curve just crosses the seam of a torus and comes back
    // A curve crosses the seam from the other side and comes back.
    {"combine 7 10 0 0 6 0 7 2 0 0 0 0 0 0 1 0 0 0 0 0 2 3 0 1 0 0 6 9 8 0 0 8 0 2"},
    // Narrow corners of a revolved profile must stay narrow.
    {"combine 8 0 0 5 6 1 2 1 0 8 0 0 4 1 8 0 5 3 1 0 0 0 0 0 0 0 0 0"},
    {"combine 4 6 1 1 0 1 0 0 0 7 0 2 1"},   // a wedge leaves only a small part of a cylinder's circumference
    // The sphere along which a face is extruded is touched at the vertex between two curves.
    {"alongPath 1 3 7 0 0 2 0 0 5 4 0 2 4 0 0 0 7 3 0 0 6 4 3 3 3 10 2 2 2 0 0"},
    // What is left of a pipe is divided by its seam.
    {"carve 8 0 0 6 0 0 0 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 0 0 3 0 0 0 0"},
    // A dome and the tube around it touch at a point.
    {"build 2 0 0 3 4 0 1 2 4 0 0 5 0 0 0 3 0 0 0 4 0 1 11 0 0 9 2 3 0 0 0 0"},
    {"sliceBySurface 0 8 5 1 1 0 0 0 0 0 0 0 0 0 3 6 6 5 0"},                      // a torus touches faces of a block
    {"slice 8 0 0 0 0 0 0 2 1 6 2 6 0 0 0 2 0 1 7 0 0 0 1 4 0 0 0 0 2 0 0 6 0"},   // the plane touches a torus
    // Two surfaces intersect at a tiny angle, so a coarse mesh shows the end of their curve in another place.
    {"intersectSurface 1 3 8 2 2 1 2 0 5 3 7 0 0 2 0"},
    {"intersectSurface 2 2 1 0 6 4 1 1 3 0 5 8"},       // the engine misses the whole intersection curve
    {"intersectSurface 1 0 4 0 0 1 3 8 0 0 5 7 2 3"},   // the engine returns a straight line instead of a wave
    // The engine misses one of several intersection curves between a torus and a rotated elliptical solid.
    {"separate 6 9 0 0 2 0 0 0 2 0 0 10 0 0 1 8 0 0 2 2 8 0 12 8 5 1"},
    {"splitSurface 0 6 4 0 6 5 1 6"},   // a plane just cuts off the tip of a leaf-shaped outline
    // The edge of a torus face touches itself at the seam.
    {"imprint 8 0 0 5 4 5 4 1 0 0 2 0 1 11 1 0 1 0 0 0 7 0 0 0 0"},
    // Smooth edges lead into a closed chain of others, which the engine follows for ever.
    {"fillet 7 1 5 10 6 0 6 2 0 4 0 0 8 8 9 2 1 1 7 6 5 0 5 0 4 9 6 4 2 2 3 3 0 3", true},
    {"trimSurface 3 6 1 4 0 6 6 0 1 0 0"},     // the wall of the cut touches a torus
    {"trimSurface 3 0 6 7 0 0 6 6 2 3 1 0"},   // the wall of the cut touches the sides of a block
    // The taper shrinks an outline so far that its sides meet again on the far side.
    {"extrudeFaces 2 2 10 9 2 0 4 0 5 8 11 7 3 0 0 0 3 3 7 10 7 2 1 1 7 6 1 1 2"},
    {"taperFaces 4 10 7 1 1 1 1 0 7 0 1 0 12 1 0 0 0 0 0"},   // the edge of a tapered face touches another edge
    {"moveParts 3 9 0 0 2 0 2 5 0 0 0 0 6 2 0 0 0 0 0 0 1 3 0 0 1 0 1"},   // the seam of a cone runs to its apex
    // A moved face just touches the edge of a cone.
    {"moveFaces 0 9 6 0 2 0 4 0 0 0 0 9 0 2 0 2 0 5 2 0 0 0 1 0 0 0 0 0"},
    {"offsetFaces 5 4 5 0 0 1 3 3 1 0"},   // the apex of a pyramid opens if two of its sides are offset outwards
    // The patch at the end of a fillet or chamfer misses its boundary.
    {"chamfer 1 1 8 0 1 0 7 1 0 0 5 2 6 0 7 6 2 5 0 1 2"},
    {"fillet 2 0 0 0 2 1 0 2 8 10 5 4 11 1 0 8 0 0 5 5 8 7 11 4 4 1 0 6 5"},
    {"fillet 8 0 0 1 6 2 6 0 1 0 0 0", true},   // the engine rounds a crease and leaves the edge at its end unchanged
    // A fillet is exactly as wide as the face beside it.
    {"fillet 8 4 3 2 3 1 4 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 16 0 4"},
    {"alongPath 1 1 4 0 0 0 0 3 2 0"},   // the tool's side continues the body's own wall smoothly
    // The tool touches the body's wall at a point of their edges.
    {"alongPath 1 8 3 4 1 4 2 4 1 1 0 5 2 3 3 9 9 2 6 3 7 0"},
    {"alongPath 1 1 3 1 10 0 0 2 7 5"},   // the tool leaves a sliver beside the body's wall
    // The tool enters the body beside a hyperbola, and was mistaken for lying outside.
    {"alongPath 1 5 4 1 6 2 1 2 1 2 7 0 4 0 2 1 2 1 7 8 1 8 8 2 5 0 5 1"},
    // The patch between two fillets ends in a point.
    {"fillet 6 5 7 4 1 1 1 6 1 9 8 8 4 0 1 1 3 1"},
    {"fillet 8 9 9 1 5 1 5 0 0 1 2"},   // the revolved outline starts and ends at a corner
    {"fillet 5 9 7 8 0 2 1 2 3 2"},     // a wedge ends at the inclined faces beside it
    {"removeFaces 5 3 2 2 0 1 2 3"},    // two sides of a pyramid are removed, and the others must close the gap
    {"build 2 5 4 0 4 1 2 1 3 1 0"},    // drilled holes are small compared with the wall of the pipe
    {"sweep 1 7 0 3 7 2 2 2", true},    // the profile moves backwards in the bend at one point only
    // One side of a leaf-shaped outline leaves a straight edge at a small angle.
    {"explode 7 6 7 9 6 4 4 2 1 7 5 0 7 1 8 3 11 8 6 2 1 0 6 7 5 3 1 11 1"},
    // An edge starts a little beside the seam.
    {"convert 6 6 5 6 2 0 7 7 6 1 6 8 1 12 11 1 2 1 6 6 0 0 12 5 10 1"},
    {"patch 2 1 6 1 2 1 0 0"},   // after a rotation, a boundary was considered larger
    // The planar faces that are left meet again only far outside.
    {"removeFaces 5 0 7 0 1 0 3 0 7 1 12 12 7 1 1 1 3"},
    // A pocket has removed edges of a pyramid and is then moved apart.
    {"moveFaces 5 2 8 0 2 0 2 6 4 4 11 9 7 0 0 2 3 5 7 7 2 8 2 0 3 1 5 1"},
    {"loft 1 7 1 0 0 6 0 7 0 0 1 0"},                          // a section is cut exactly at a knot
    {"shell 5 1 2 1 1 0 7 1 10 1 7 2 7 11 0 2 2 2 5 4 3 0"},   // two steep faces beside a wave-shaped one are open
    {"sweep 1 2 5 3 0 5 3 1"},   // a twisted pipe is widest between the sampled points of its surface
    {"revolve 2 8 0 0 0"},       // an ellipse touches the axis
    {"turning 3 2 0 0 0 0"},     // an ellipse touches the axis, and the engine reports a crossing
    {"rebuild 0 7 4 3 6 0 0 2 3 11 1 1 0 0 0 5 0"},   // a fillet beside a sphere is rebuilt after a rotation
    // A narrow gap in the silhouette of a torus.
    {"hiddenLines 6 2 8 0 2 0 0 0 0 0 0 0 0 0 0 7 1 0 0 1 5 0 5 1 5 1 0"},
    {"hiddenLines 8 3 6 8 3 2 3 0 4"},   // lines touch exactly at their midpoints
    // An edge runs back and forth over itself in the picture.
    {"hiddenLines 3 0 0 0 2 0 6 0 0 0 1 0 0 0 1 0 0 0 0 0 0 3 0 0"},
    {"hiddenLines 8 0 1 3 4 1 5 0 1 1 0 8 7 0"},             // the silhouette of a fillet lies just beside its edge
    {"sectionGeometry 6 1 0 0 1 0 6 9 2 0 10 2 12 1 0 0"},   // the section plane runs along a groove
    // A silhouette that is visible only from behind, and an edge just behind the highest line of a wall.
    {"hiddenLines 1 0 3 0 1 0 5 7 2 4 0 12 2 1 0 1 2 0 9 0 0 0"},
    {"sectionGeometry 7 0 0 0 5 3 3 0 1 1"},
    {"sectionGeometry 6 0 0 0 0 1 3"},   // the section curve of a torus just touches its silhouette
    // A silhouette continues where an edge ends.
    {"sectionGeometry 1 3 3 0 2 0 0 0 0 0 0 0 0 0 0 1 0 3 0 1 1 0 1 1 6"},
    {"sectionGeometry 6 3 1 0 1 0 3 9 0 0 1 6 2 1 0 0"},     // the edge of a face closes at the seam of a torus
    {"sectionGeometry 3 2 0 0 1 1 0 0 1 1 0 0 0 2 0 4"},     // the plane touches a sphere
    {"sectionGeometry 6 2 7 0 1 0 1 10 0 0 9 0 10 2 0 1"},   // the plane touches a torus in the middle of its section
    // The plane touches the top of a cone, and leaves a tiny arc there.
    {"sectionGeometry 2 4 6 8 1 0 8 0 0 3 6 5 5 1 12 3 2 1 4"},
    {"slice 6 0 8 0 2 0 1 5 6 0 1 8 1 1 0 0 0 0 0 0 5 0 0 1 0 0 4"},   // the plane passes close to a vertex of a cone
    {"build 2 4 0 1 3 2 2 0 14 0 0 7 4 0 0 11 1 0"},   // two countersinks touch smoothly, far from the origin
    {"explode 7 0 0 0 0 0 0 1 0 6 0 2 0 0 3 1 0"},     // curves of a region touch at their common vertex
    {"explode 0 0 0 1 1 0 0 0 4 9 0 1 10 2"},          // a curve of a region is shorter than the tolerance for gaps
    // An edge runs through the pole of a sphere that is offset outwards.
    {"offsetFaces 3 10 0 0 1 1 1 10 2 0 3 0 5 0 0 0 1 0"},
    {"refer 0 0 0 0 0 0 0 2 1 0 0 3 4 1 0 0 1 0 0"},   // notches in a row, whose side faces overlap
    // Two vertices lie between the same faces, but one of them touches further faces.
    {"refer 2 0 0 0 0 0 0 2 0 0 0 0 0 1 4 0 0 0 0"},
    {"refer 3 0 0 0 0 0 1 2 3 0 0 1 3 0 0 2 0 0 4"},   // a fillet continues along other edges when it is rebuilt
    // The side faces of two drilled holes, each of which is divided.
    {"refer 2 0 0 0 0 0 0 5 0 0 1 0 1 0 6 0 0 1 0 0 0 0 0 7 6 0 0 0 0 0 0 0 6 0 0 0"},
    // Half an edge, whose face is merged with the next one.
    {"refer 1 0 0 0 0 0 0 0 0 2 1 0 0 0 0 1 1 3 4 8 1 0 0 0 1 0"},
    {"refer 1 1 3 2 2 1 1 0 0 0 0 0 0 0 1 1 1 0 0 0"},   // an open line loses its first vertex
    {"refer 1 1 1 0 1 2 1 0 0 2 1 4 3 0 2 0 2 0"},       // the ends of a fillet at the boundary of a sheet
    // A second hole is cut exactly where the first one is.
    {"refer 1 1 2 0 0 0 0 0 0 0 0 2 0 0 1 3 2 1 0 0 0 0 8 1 3 2"},
    {"refer 0 1 1 0 0 0 0 0 0 0 0 0 2 1 3 0 1 0 0 0 0 4"},   // a hole that reaches over an edge
    {"refer 0 1 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 2 1 0 0 1 3 0 1 0 2 0 3 1"},
    // A fillet starts to continue along the next edge.
    {"refer 0 0 3 1 1 0 0 0 0 2 1 0 0 0 3 0 0 0 2 3 0 0 0 1 0 0 0 0 0 0 2"},
    // An edge within a divided fillet disappears. Its name must not lead to the next edge of that fillet.
    {"refer 2 0 0 0 0 1 2 5 0 7 7 0 4 0 0 5 1 1 3 4 0 0 3 0 0 0 3 0 0 11 0 0 0"},
    {"redrill 0 1 0 3 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 5 0 0 0 0 0 0 0"},         // the outline of a hole loses a vertex
    {"redrill 0 1 0 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 4"},   // the outline of a hole is reversed
    // The edges beside the end of a fillet are new ones.
    {"redrill 0 1 2 4 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 0 0 0 5 0 0 1 2 2 0 0 0 0 0 0 0 0 0 0 0 0 7 0 0 1 0 1 0 0 0 0 0 0 "
     "0 0 "
     "0 0 0 0 1 0 0 1 3 1 0"},
    // The foot of a boss is rounded, and its cylindrical side continues to the end of the fillet.
    {"redrill 0 0 1 4 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 2 3 0 1 1 1 0 3 0 0 0 0 1 0 0 0 3 0 1 0 0 0 0 10 0 2 0 1 1 "
     "48 0 1 "
     "0 1 0"},
    // The cylindrical side of a rounded boss continues to the end of the fillet, across its seam.
    {"redrill 2 0 1 2 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 4 0 0 0 0 0 0 0 0 0 0 1 3 0 0 3 0 0 3 0 0 0 0 1 1 18 1 0 0 "
     "0 0 "
     "0 1 0 1 0"},
    // One of two pieces of an edge is rounded, and the sheet is mirrored.
    {"redrill 0 1 2 4 2 0 2 1 2 3 0 1 3 1 0 3 1 2 2 0 1 0 11 3 3 0 0 0 0 1 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0 1 0 0 0 0 0 0 "
     "0 0 2 0 1 0"},
    {"rebuild 0 0 0 0 0 0 0 1 0 0 0 0 1 0 0 7 0 0 0 0 0"},   // a merged edge continued beyond the end of its curve
    // Edges that a boolean has merged run in the other direction after mirroring, which changed the fillet.
    {"rebuild 3 3 2 1 0 6 0 0 1 12 1 1 1 3 0 0 0 0 0 4 6 1 0 0 1 0 8 1"},
    // A segment that produced no face is added and removed.
    {"redraw 0 0 0 0 0 0 0 0 1 0 0 0 2 0 0 2 0 0 0 1 0 0 0 0 0 2 0"},
    // An end of a line moves to the other side while the line gets a vertex, so its direction is ambiguous.
    {"redraw 2 1 0 0 0 1 2 0 0 0 0 1 0 1 0 0 0 1 0 0 0 0 2 0"},
    {"rework 0 0 0 0 0 2 0 0 0 0 0 0 0 0 1 0 0 0 4 1 12"},   // an edge continues beside the end of a fillet
    {"refuse 1 0 6 0 3 14"},                                 // a box of infinite size
    {"sculpt 0 8 0 0 1 1 0 0 1 1 0 0 0 0 0 0 3 0"},          // one of two volumes between large sheets was lost
    // Exploded curves left gaps, so no region could be made from them again.
    {"explode 0 0 0 0 1 0 7 0 0 0 6 0 0 0 0 0 0"},
    {"explode 1 9 5 0 1 0 8 0 0 0 5 2 0 4 0 0 0"},
    // No region could be made of exploded curves if an edge of a torus had left the plane.
    {"explode 6 5 1 0 2 0 1 0 0 0 0 9 0 0 0 0 0 5 0 0 5 7 1"},
    // An almost straight curve was tilted, and the shortest curve was taken for closed.
    {"explode 2 0 1 7 1 0 5 1 9 9 3 0 0 1"},
    {"shell 8 0 0 1 7 8 0 0 0 0 0"},   // in a small body, an edge is curved too sharply for the offset wall
    {"tube 5 8 0 0 7 1"},              // the mesh was coarser in a rotated position
    // In a small drawing, a curve continued past an edge.
    {"interfere 7 0 0 0 0 0 0 1 1 6 3 0 0 3 4 4 1 0 6 4 0 0 10 2 2"},
    // A wave-shaped face only touches the wall with which it is united.
    {"carve 0 8 0 4 1 0 0 0 0 0 0 0 0 0 0 7 4 0 0 0 0 3 0 2"},
    // A wall has openings on both sides of its seam.
    {"carve 1 3 6 0 2 0 0 0 0 0 0 0 0 0 1 1 0 8 0 0 0 5 0 0 1 3 0 0 1 0 1 5 0"},
    {"carve 1 3 4 0 0 0 1 4 0 3 3 0 0 1 0"},                       // a bent pipe has openings on both sides of its seam
    {"carve 6 2 2 2 1 1 0 3 6 9 10 7 11 2 0 1 7 0 2 1 0 0 0 3"},   // an opening in a wall crosses its seam
    {"carve 4 8 4 1 1 1 1 8 7 3 6 9 1 2 0 1 7 0 2 1 5 8 0 1"},     // an opening in a wall lies on a part of a torus
    {"slice 3 0 0 0 0 5 6 0 4"},                                   // a plane passes through both poles of a sphere
    {"carve 3 5 0 0 0 0 1 3 0 0 0 0 1 0 0"},   // where a wall touches a sphere, it becomes as narrow as a vertex
    // A curve along the seam continued beyond the plane that cuts off the sphere.
    {"carve 3 7 0 0 1 0 6 8 1 0 9 11 7 0 0 0 3 0 2 0 0 0 0 0"},
    // A curve along the seam continued as far as a wall had reached one turn earlier.
    {"shell 1 9 6 0 2 0 5 4 8 5 5 6 10 2 0 0 0 0 0 0 10 0 0 1 2 0 0"},
    {"joinRims 0 0 3 3 0 0 0 1 0 0 0 0"},   // after scaling, the edges of a high sheet were numbered in another order
    {"roundSheets 1 3 0 2 1 0 1"},          // no sphere was made between small sheets, nor far from the origin
    {"modelMesh 0 0 1 1 0 0"},              // far from the origin, planar faces were taken for twisted ones
    {"convert 0 0 0 0 1 1 2 0 0 0 1 0 9 0"},   // two separate volumes with spline surfaces as walls
    {"travel 0 0 8 0 0"},                      // a whole drawing is copied, with the backups that actions keep
    {"travel 0 0 13 0 1 0"},   // a solid goes into a temporary block and back, with the surface that follows its edge
    {"convert 6 2 0 0 1 0 0 2 3 2 0 9 0 2"},   // converted to splines, parts of a torus crossed its seam again
    // Edges were farther from the converted surfaces than their tolerance says.
    {"convert 0 6 0 1 1 0 3 7 0 0 0 0 3 0"},
    {"convert 2 4 8 0 1 0 0 0 0 0 0 0 0 0"},                    // a block-shaped cavity within a cone
    {"moveParts 8 0 0 5 2 1 0 1 0 1 6 10 0 5 0 6 0 0 2 2 2"},   // full circles on a torus got wrong parameters
    {"joinRims 0 1 1 0 0 0 0 0 1 1 0 0 0 0"},   // a blend folded back over the wall from which it starts
    // Beside the corner of a leaf-shaped line, a blend took the direction of the other side.
    {"joinRims 0 1 6 0 0 1 0 0 1 0 0 0 0 0"},
    {"joinRims 0 1 0 3 0 0 1 2 1 0 0 0 4 1"},   // a blend is to continue farther than the next edge is away
    {"joinRims 3 7 0 0 1 0 0 1"},               // the apex of a tiny dome was taken for its nearest point
    // A blend must not depend on the start point of a circle, which depends on its place in space.
    {"joinRims 0 1 1 0 0 0 0 0 0 0 2 0 0 1"},
    // The curvature of a loft around its apex must not depend on the start point of its circle.
    {"joinRims 2 5 0 0 1 0 0 0 1"},
    {"follow 3 2 0 0 7 2 0 1 1 0"},   // an ellipse beside a wave was rotated by a tiny angle, and back by mirroring
    {"joinRims 0 1 5 1 5 1 2 2 1 0 0 0 1 0"},        // a small fold just before the end of a blend was overlooked
    {"joinRims 0 0 0 6 0 2 2 2 3 0 1 0"},            // a blend passed the upper edge and came back to it from above
    {"joinRims 2 7 1 0 1 0 0 1 0"},                  // the corners are so sharp that walls can hardly continue inwards
    {"extendEdges 0 5 8 0 0 2 0", true},             // a tiny sheet was extended through itself
    {"extendEdges 0 4 0 5 0 1 0"},                   // an arc between two tangent lines moves outwards
    {"extendEdges 3 7 0 0 0 3 0 0 2 1 1 0", true},   // the extension would run through the sheet
    {"extendEdges 0 6 4 0 0 0 1"},                   // the tip of a leaf-shaped sheet moves much farther than its sides
    {"extendEdges 0 7 0 1 0 3 1"},   // the radius of hollows is smaller than the distance by which the edge moves
    // A path in space has a sharp bend and is mirrored.
    {"redraw 1 1 2 0 0 0 0 2 2 0 0 1 2 1 2 2 1 0 1 0 0 2 14 0 0 3 0"},
    // The apex of a cavity touches the edge between two open faces.
    {"shell 5 3 5 1 2 0 0 0 0 0 7 0 0 0 0 8 0 0 0 0 0 0 0 0 0 0 2 2 4 0 0"},
    // A curve crosses a narrow curved face from edge to edge in a single step.
    {"project 8 0 0 5 3 0 0 0 1 6 0"},
    // Rays passed through a large torus without hitting it.
    {"castRays 8 4 2 1 1 6 6 2 0 2 8 1 4 11 1 6 1 0 0 7 0 0 0 0 0 0 0"},
    // After mirroring, an oblique hole beside a fillet was left out.
    {"rebuild 8 8 5 2 3 0 4 3 3 5 2 0 1 1 1 10 0 3 3 7 7 7 1 0 3 6 2 4 2 0 0"},
    // Beside a sliver, a curve ended 4e-5 before its vertex.
    {"alongPath 1 0 5 4 8 2 0 7 2 7 3 5 6 7 4 1 9 2 1 1 3 9 9 3 9 5 0 10 2 8 5"},
    // The highest line of a leaf-shaped solid touches a block exactly at its edge.
    {"rebuild 7 0 1 8 0 0 3 6 8 0 9 12 6 1 1 0 2 0 0 0", true},
    // A side extruded from the edge of a cone comes back to the cone and touches it.
    {"extrudeFaces 4 8 5 7 1 1 2 5 8 2 4 6 6 2 1 2 4 5 0 1"},
    // A fillet just touches an open side of the face below it, and continued beyond it along the next edge.
    {"rebuild 2 1 7 1 3 10 7 3 3 1 1 0 0 0 1 16 2 1"},
    // A tiny outline with a narrow neck was taken for self-intersecting.
    {"explode 0 4 10 0 2 1 4 6 4 6 8 5 0 2 1 0 5 1 0 0 11 2 1"},
    // The opening of a cut just crosses the seam of a vase and comes back to it.
    {"spin 6 2 2 0 6 8 0 0 0 0 0 0 10 9 2 3 11 0 1"},
    {"spin 6 0 0 0 0 0 1 0 0 0 0 0 0 1 0 0 0"},   // a window in a vase is wider inside than outside
    {"spin 0 0 6 0 0 3 0 0 0 9 0 0 0"},           // the edge of a dimple runs through the poles of its sphere
    {"spin 1 0 4 0 0 0 0 0 0 0 0 0 0 0"},         // parts of hyperbolas have a small gap at the seam of a cone
    {"extrude 2 3 0 0 1"},                        // an ellipse closes slightly beside its end point
    {"spin 1 1 0 0 1 0 7 0 0 0 0 0 0 0 0 0 0 4 0 0 0 1"},   // half a cone has its apex at a vertex
    {"spin 3 0 1 0 0 1 3 8 0 11 0 0 1"},   // a part of a torus starts at a vertex in the direction around its tube
    // A hole leads out at the edge, so only one of the side faces can have its seam moved.
    {"spin 6 1 7 8 7 6 3 1 1 0 3 8 0 10 8 7 0 0 0 0 0 0 0 0 0 0 0"},
    // A large cone ends at its apex, except for a fillet.
    {"offsetBody 1 10 9 1 2 0 2 3 10 3 3 12 4 0 0 3 5 10 3 3 8 5 2 2 0"},
    {"extendEdges 0 6 0 0 0 2 0"},   // the tip of a leaf-shaped sheet moves outwards, and hollows beside it close
    {"spin 4 0 2 3 1 3 2 3 0 4 0 0 0 1 9 0 0 1 0 11 2"},   // a merged edge started slightly beside the new seam
    // The seams of a wall and of the sphere on it ended at one vertex, and each was taken for the other.
    {"spin 4 0 2 3 1 3 2 3 0 5 2 1 3 3 9 7 4 2 0 11 2 4 0 4 2 3"},
    {"spin 6 0 2 3 7 2 1 2 0 3 2 3 6 5 0 2 0"},   // a seam that was moved away came to lie on the edge again
    // A torus starts between vertices that are a tiny distance apart.
    {"spin 0 6 3 2 5 6 3 3 0 7 0 0 0 0 0 6 5 0 0 6 7 1 0 0 0 0 0 0 0 0 0"},
    // An edge continues where two spheres end, but only after both have ended.
    {"spin 2 4 1 4 4 0 0 1 0 3 0 0 0 0 5 10 0"},
    // A revolved wall narrows to a point at one place.
    {"spin 4 0 3 2 2 1 0 5 2 4 2 0 1 2 3 5 1 0 2 1 8 4 2 0 3 8 0 0 0 3 0 0 0 0 0 0 0 0 0 0 0"},
    // A face is extruded into its body along a straight line, beside the side face of a closed spline.
    {"alongPath 1 7 5 9 8 6 2 3 0 0 0 0 0"},
    // The edges of a wall nearly miss each other at its seam, so the wall is incomplete. The chamfer has no room.
    {"chamfer 8 0 0 6 4 6 6 1 0 8 0 0 5 3 4 2 8 7 8 1 0 0 0 0", true},
    // Between two of its points, the edge of a groove curves into the face, so the mesh reached beyond the block.
    {"build 0 6 3 0 8 0 1 9 0 1 0"},
    // An edge is hardly longer than the gaps between its neighbours, and its facets were lost.
    {"combine 8 3 10 6 6 1 0 1 0 8 4 9 1 0 6 6 6 5 12 0 2 2 2 7 11 12 7 2"},
    // The extruded face ends in a hyperbola.
    {"extrudeFaces 1 4 10 0 2 0 2 2 4 6 6 8 3 2 1 5 6 3 0 2 6 5 0 0 9 1 0 0"},
    // A plane contains the axis of a revolved spline outline, and the engine loses one of the two section faces.
    {"section 8 0 0 5 6 2 0 1 0 0 9 2 0 5 3 0 0 0 0 0 0"},
  };
  return cases;
}
