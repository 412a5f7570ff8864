// How faces meet at an edge: the directions in each face there, and what kind of corner they make.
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
  gp_Dir into;     // across the edge, into the face
};

// At a share of the edge's length of parameters, 0 to 1. Nothing where the surface or the edge has no direction, or when
// the edge is not one of the face.
// A face that meets itself there uses the edge twice.
std::optional<EdgeSide> sideAt(const TopoDS_Face&, const TopoDS_Edge&, double share = 0.5, bool secondUse = false);

using FacesAtEdges = TopTools_IndexedDataMapOfShapeListOfShape;

FacesAtEdges facesAtEdges(const TopoDS_Shape& body);

struct EdgeWithFaces
{
  TopoDS_Edge edge;
  TopoDS_Face one, other;
};

// Those that lie between two faces.
std::vector<EdgeWithFaces> edgesBetween(const FacesAtEdges&);

// Whether the solid stands out at the edge, as at the rim of a block, and does not turn in, as at the foot of a boss.
bool isConvex(const FacesAtEdges&, const TopoDS_Edge&);

using EdgesAtCorners = TopTools_IndexedDataMapOfShapeListOfShape;

EdgesAtCorners edgesAtCorners(const TopoDS_Shape& body);
TopTools_IndexedDataMapOfShapeListOfShape facesAtCorners(const TopoDS_Shape& body);

// In which direction an edge leaves one of its ends, with length 1.
gp_Vec leaving(const TopoDS_Edge&, const TopoDS_Shape& end);

// Edges at which a sheet ends.
std::vector<TopoDS_Shape> bordersOf(const TopoDS_Shape& sheet);

// The face across the edge, null when there is not exactly one.
TopoDS_Face faceAcross(const FacesAtEdges&, const TopoDS_Edge&, const TopoDS_Shape& face);

// The faces that make one of several: sets of two and more that hang together over edges for which `isWithin(edge, one, other)`
// holds, in the order of the body.
std::vector<std::vector<TopoDS_Shape>> facesInOne(
  const TopoDS_Shape& body,
  const std::function<bool(const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&)>& isWithin);

// Both faces have one tangent plane all along the edge.
bool meetSmoothly(const TopoDS_Face&, const TopoDS_Face&, const TopoDS_Edge&);

// Whether one of the faces meets another than these so.
bool goOnSmoothly(const FacesAtEdges&, const std::vector<TopoDS_Shape>& faces);

}   // namespace kel
