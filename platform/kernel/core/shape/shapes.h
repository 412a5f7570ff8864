// Small questions about shapes, curves and surfaces that every operation asks, and the form in which operations hand out their
// results.
//
// A shape that stands for a body holds solids, shells, wires and vertices; several of them lie in one compound, a single
// one stands alone. Faces that bound no solid form sheets: one shell for each connected piece.
#pragma once

#include <Bnd_Box.hxx>
#include <TopAbs_ShapeEnum.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Vec.hxx>

#include <vector>

namespace kel {

enum class BodyKind { empty, solid, sheet, wire, point, mixed };

BodyKind kindOf(const TopoDS_Shape& shape);

// The solids, shells, wires … that lie side by side in the shape.
std::vector<TopoDS_Shape> partsOf(const TopoDS_Shape& shape);

// All entities of one kind, each once. With `notInside` only those that belong to no entity of that kind.
std::vector<TopoDS_Shape> entitiesOf(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind,
                                     TopAbs_ShapeEnum notInside = TopAbs_SHAPE);
bool hasEntities(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind);

TopTools_ListOfShape listOf(const std::vector<TopoDS_Shape>& shapes);
TopTools_MapOfShape mapOf(const std::vector<TopoDS_Shape>& shapes);
TopoDS_Shape compoundOf(const std::vector<TopoDS_Shape>& shapes);

// One shell for each set of faces that hang together by edges, in the order of their first faces.
std::vector<TopoDS_Shape> shellsOf(const std::vector<TopoDS_Shape>& faces);

// The form described above, from whatever an algorithm of the engine returned.
TopoDS_Shape bodyForm(const TopoDS_Shape& shape);

Bnd_Box boxOf(const TopoDS_Shape& shape);   // may be larger than the shape, never smaller
double sizeOf(const TopoDS_Shape& shape);   // diagonal of that box; 0 without geometry

// Whether a skin can be a hollow of one with that box. Boxes of round faces reach beyond these, corners do not.
bool mayLieWithin(const TopoDS_Shape& skin, const Bnd_Box& box);

double boxVolumeOf(const TopoDS_Shape& shape);   // what errors of volume are measured against: thin bodies have little

double volumeOf(const TopoDS_Shape& shape);
bool looksOut(const TopoDS_Shape& skin);   // whether that is more than nothing, for a part of the costs

// volumeOf(after) - volumeOf(before), from the faces that are not in both. After an operation on a large body these
// are few, so this costs next to nothing and is more exact than a difference of two large numbers.
double volumeChange(const TopoDS_Shape& before, const TopoDS_Shape& after);
double roughVolumeChange(const TopoDS_Shape& before, const TopoDS_Shape& after);   // quicker; exact to some thousandths

double areaOf(const TopoDS_Shape& shape);
double roughAreaOf(const TopoDS_Shape& shape);                              // as above
double areaChange(const TopoDS_Shape& before, const TopoDS_Shape& after);   // the same for areas

// Where a curve is, and how it goes on there. For the engine's curves and its adaptors.
struct Tangent
{
  gp_Pnt point;
  gp_Vec way;   // by the parameter
};

template<class Curve>
Tangent tangentAt(const Curve& curve, double at)
{
  Tangent tangent;
  curve.D1(at, tangent.point, tangent.way);
  return tangent;
}

// The same for surfaces.
struct TangentPlane
{
  gp_Pnt point;
  gp_Vec du, dv;

  gp_Vec normal() const { return du.Crossed(dv); }
};

template<class Surface>
TangentPlane tangentPlaneAt(const Surface& surface, double u, double v)
{
  TangentPlane plane;
  surface.D1(u, v, plane.point, plane.du, plane.dv);
  return plane;
}

template<class Surface>
TangentPlane tangentPlaneAt(const Surface& surface, const gp_Pnt2d& at)
{
  return tangentPlaneAt(surface, at.X(), at.Y());
}

}   // namespace kel
