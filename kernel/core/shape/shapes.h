// Basic functions for shapes, curves and surfaces, and the form in which operations return bodies.
//
// The shape of a body consists of solids, shells, wires and vertices: several of them in one compound, a single one by itself.
// Faces that bound no solid form sheets, with one shell for each connected piece.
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

// Returns the solids, shells, wires and so on of which the shape consists, without compounds around them.
std::vector<TopoDS_Shape> partsOf(const TopoDS_Shape& shape);

// Returns all entities of one kind, each once. With `notInside`, only those that are not part of an entity of that kind.
std::vector<TopoDS_Shape> entitiesOf(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind,
                                     TopAbs_ShapeEnum notInside = TopAbs_SHAPE);
bool hasEntities(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind);

TopTools_ListOfShape listOf(const std::vector<TopoDS_Shape>& shapes);
TopTools_MapOfShape mapOf(const std::vector<TopoDS_Shape>& shapes);
TopoDS_Shape compoundOf(const std::vector<TopoDS_Shape>& shapes);

// Returns one shell for each set of faces that are connected by edges, in the order of their first faces.
std::vector<TopoDS_Shape> shellsOf(const std::vector<TopoDS_Shape>& faces);

// Brings a shape that the engine returned into the form described above.
TopoDS_Shape bodyForm(const TopoDS_Shape& shape);

Bnd_Box boxOf(const TopoDS_Shape& shape);   // may be larger than the shape, never smaller
double sizeOf(const TopoDS_Shape& shape);   // diagonal of that box; 0 without geometry

// False if a closed shell is certainly no hollow of a body with this box. Tests a vertex, because the box of a curved face may be
// larger than the face.
bool mayLieWithin(const TopoDS_Shape& skin, const Bnd_Box& box);

// Returns the volume of the bounding box. Errors of volume are compared with it, because thin bodies have hardly any volume
// themselves.
double boxVolumeOf(const TopoDS_Shape& shape);

double volumeOf(const TopoDS_Shape& shape);
bool hasPositiveVolume(const TopoDS_Shape& skin);   // whether volumeOf is positive, computed faster

// Returns volumeOf(after) - volumeOf(before), from the faces that are not in both. After an operation on a large body these are
// few, so this is fast, and more accurate than the difference of two large numbers.
double volumeChange(const TopoDS_Shape& before, const TopoDS_Shape& after);
double roughVolumeChange(const TopoDS_Shape& before, const TopoDS_Shape& after);   // faster; errors of some thousandths

double areaOf(const TopoDS_Shape& shape);
double roughAreaOf(const TopoDS_Shape& shape);   // faster; errors of some thousandths
// Returns the change of the area, from the faces that are not in both.
double areaChange(const TopoDS_Shape& before, const TopoDS_Shape& after);

// A point of a curve and the derivative there. `tangentAt` takes the engine's curves and its adaptors.
struct Tangent
{
  gp_Pnt point;
  gp_Vec derivative;   // by the parameter
};

template<class Curve>
Tangent tangentAt(const Curve& curve, double at)
{
  Tangent tangent;
  curve.D1(at, tangent.point, tangent.derivative);
  return tangent;
}

// A point of a surface and the derivatives there.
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
