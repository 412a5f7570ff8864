// Recognition of fillets: cylinders, tori, and spline surfaces as they arise beside inclined or curved faces.
//
// The engine only approximates the latter. Their arcs are exact, but they meet their neighbours at an angle of some hundredths.
#pragma once

#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include <optional>
#include <vector>

namespace kel {

// The shape of a fillet: arcs of one radius across the rounded edge, all along it.
struct FilletForm
{
  double radius;
  bool arcsAlongU;   // the arcs run along u, otherwise along v
  bool bulgesOut;    // true if it has rounded a convex edge
};

std::optional<FilletForm> filletFormOf(const FacesAtEdges&, const TopoDS_Face&);

// Like filletFormOf, for spline surfaces only. Nothing if the surface is straight along the edge: such a fillet would be a
// cylinder. Nothing for the round corners of a loft either: there the surfaces of the walls end at the common edge.
std::optional<FilletForm> splineFilletFormOf(const FacesAtEdges&, const TopoDS_Face&);

// True if the face may be a fillet whose edge ran along this border.
bool mayBeFilletAlong(const FacesAtEdges&, const TopoDS_Face&, const TopoDS_Edge&);

// True if two faces meet at an edge at an angle of some hundredths at most, as free-form fillets and fitted patches meet their
// neighbours.
bool meetNearlySmoothly(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge);

// True if one of the faces may be a free form that was fitted to the other one. In corners between fillets of very unequal width,
// such faces meet at a larger angle.
bool mayBeFittedToEachOther(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge);

// True if the face is a free form that fills the corner between fillets, all of which end at it.
bool isCornerBetweenFillets(const FacesAtEdges&, const TopoDS_Face&);

// Returns the face across an edge if the two continue each other smoothly, or nearly so if one of them is a free-form fillet. Null
// otherwise.
TopoDS_Face smoothNeighbour(const FacesAtEdges&, const TopoDS_Face&, const TopoDS_Edge&);

// Returns the faces between which this one may be a fillet.
std::vector<TopoDS_Shape> supportFacesOf(const FacesAtEdges&, const TopoDS_Face&);

// Returns the edge that a fillet has rounded: the one between a face of `one` and a face of `other` that is nearest to a place.
// Null if they do not meet.
TopoDS_Shape nearestEdgeBetween(const std::vector<EdgeWithFaces>&, const std::vector<TopoDS_Shape>& one,
                                const std::vector<TopoDS_Shape>& other, const gp_Pnt& place);

// Returns the point close to `near` that lies in the middle between both sides of a fillet. Nothing for other faces.
std::optional<FacePoint> middleOfFillet(const TopoDS_Shape& body, const TopoDS_Face&, const gp_Pnt& near);

}   // namespace kel
