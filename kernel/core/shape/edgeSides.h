// Directions of faces at their edges, convex and smooth edges, and which faces and edges meet where.
#pragma once

#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include <functional>
#include <optional>
#include <vector>

namespace kel {

struct EdgeSide
{
  gp_Pnt point;
  gp_Dir normal;   // of the face, out of the solid
  gp_Dir into;     // perpendicular to the edge, into the face
};

// Returns the directions of a face at one of its edges. `share` is the place within the parameter range of the edge, from 0 to 1. A
// face that meets itself at its seam uses this edge twice; `secondUse` selects the second side. Nothing if the edge does not belong
// to the face, or if edge or surface are degenerate there.
std::optional<EdgeSide> sideAt(const TopoDS_Face&, const TopoDS_Edge&, double share = 0.5, bool secondUse = false);

using FacesAtEdges = TopTools_IndexedDataMapOfShapeListOfShape;

FacesAtEdges facesAtEdges(const TopoDS_Shape& body);

struct EdgeWithFaces
{
  TopoDS_Edge edge;
  TopoDS_Face one, other;
};

// Returns the edges where two faces meet.
std::vector<EdgeWithFaces> edgesBetween(const FacesAtEdges&);

// True if the edge of a solid is convex, like the rim of a block. False if it is concave, like the foot of a boss.
bool isConvex(const FacesAtEdges&, const TopoDS_Edge&);

using EdgesAtVertices = TopTools_IndexedDataMapOfShapeListOfShape;

EdgesAtVertices edgesAtVertices(const TopoDS_Shape& body);
TopTools_IndexedDataMapOfShapeListOfShape facesAtVertices(const TopoDS_Shape& body);

// Returns the unit vector along an edge at one of its ends, pointing into the edge.
gp_Vec tangentFromEnd(const TopoDS_Edge&, const TopoDS_Shape& end);

// Returns the free edges of a sheet, which bound only one face.
std::vector<TopoDS_Shape> bordersOf(const TopoDS_Shape& sheet);

// Returns the face on the other side of an edge. Null if there is not exactly one.
TopoDS_Face faceAcross(const FacesAtEdges&, const TopoDS_Edge&, const TopoDS_Shape& face);

// Returns the groups of two or more faces that are connected by edges for which `connects(edge, one, other)` holds, in the order of
// the body.
std::vector<std::vector<TopoDS_Shape>> connectedFaces(
  const TopoDS_Shape& body,
  const std::function<bool(const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&)>& connects);

// True if both faces have the same tangent plane all along the edge.
bool meetSmoothly(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge);

// True if one of the faces smoothly continues in a face that is not among them.
bool haveSmoothNeighbours(const FacesAtEdges&, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
