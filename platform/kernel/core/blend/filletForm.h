// Faces that have rounded an edge, or may have: cylinders, rings, and free forms as beside walls that lean or bend.
//
// The engine comes near to the free ones only: their arcs are exact, but they meet their neighbours at some hundredths.
#pragma once

#include "../shape/edgeSides.h"
#include "../shape/places.h"

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

#include <optional>
#include <vector>

namespace kel {

// Arcs of one radius across the edge, all along it.
struct FilletForm
{
  double radius;
  bool acrossU;     // they run along u, else along v
  bool bulgesOut;   // out of the solid
};

std::optional<FilletForm> filletFormOf(const FacesAtEdges&, const TopoDS_Face&);

// The same of free forms alone. None for those that are straight along the edge: these are cylinders, or have rounded nothing. The
// round corners of a loft are none either: its walls end there.
std::optional<FilletForm> freeFilletFormOf(const FacesAtEdges&, const TopoDS_Face&);

// Whether the face may be the fillet of an edge that ran along this border of it.
bool roundsAlong(const FacesAtEdges&, const TopoDS_Face&, const TopoDS_Edge&);

// Whether two faces are as smooth at an edge as patches that a spline fills between others, and as fillets of free form: to some
// hundredths.
bool goOnNearly(const TopoDS_Face&, const TopoDS_Face&, const TopoDS_Edge&);

// Whether one may be a free form that was fitted to the other there. In corners between fillets of very unequal width it kinks more.
bool areFitted(const TopoDS_Face&, const TopoDS_Face&, const TopoDS_Edge&);

// Whether the face is a free form that fills the corner between fillets, all of which end at it.
bool fillsCorner(const FacesAtEdges&, const TopoDS_Face&);

// The face across an edge, where a fillet may go on in it or it in a fillet. Null for others.
TopoDS_Face smoothNeighbour(const FacesAtEdges&, const TopoDS_Face&, const TopoDS_Edge&);

// The faces between which this one may be a fillet.
std::vector<TopoDS_Shape> betweenWhich(const FacesAtEdges&, const TopoDS_Face&);

// Where one of some faces meets one of others, nearest to a place: the edge that a fillet there has rounded. Null where they don't.
TopoDS_Shape nearestBetween(const std::vector<EdgeWithFaces>&, const std::vector<TopoDS_Shape>& one,
                            const std::vector<TopoDS_Shape>& other, const gp_Pnt& place);

// The middle across the fillet of an edge, beside a point. None for other faces.
std::optional<FacePoint> middleOfFillet(const TopoDS_Shape& body, const TopoDS_Face&, const gp_Pnt& near);

}   // namespace kel
