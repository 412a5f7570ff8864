// Lightweight and 2D polylines.

#include "dbFields.h"
#include "dbImpPolyline.h"
#include "fieldAccess.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "geUtil.h"
#include "impPoint.h"
#include "wires.h"

#include <algorithm>

namespace {
// Takes a const entity yet returns a mutable implementation, so the getters and the setters below
// share one helper. The overloads must be declared before the access macros are used, because the
// functions made by the macros call impOf(this) and pick the overload by the class of the entity.
VxDbImpPolyline& impOf(const VxDbPolyline* polyline)
{
  return *polyline->impPolyline();
}
VxDbImpPolyline& impOf(const VxDb2dPolyline* polyline)
{
  return *polyline->impPolyline();
}

// Holds a vertex's own values when it is handed out as an entity. There is no link back to a
// polyline, so a change made to such an object does not reach the polyline that its values came
// from.
class ImpVertex : public VxDbImpPoint
{
public:
  using VxDbImpPoint::VxDbImpPoint;

  double bulge = 0.0;
  double startWidth = 0.0;
  double endWidth = 0.0;

protected:
  // The fields of the point come first, through the base class; the values of the vertex follow in
  // a section under their own class name.
  void listFields(VxDbFields& fields) override
  {
    VxDbImpPoint::listFields(fields);
    fields.beginClass(L"VxDb2dPolylineVertex");
    fields.value(42, bulge);
    fields.value(40, startWidth);
    fields.value(41, endWidth);
  }
};

// The cast is unchecked. It relies on the default constructor of the vertex, which creates an
// ImpVertex and which the other constructor delegates to.
ImpVertex& impOf(const VxDb2dPolylineVertex* vertex)
{
  return *static_cast<ImpVertex*>(vertex->imp());
}
}   // namespace

// Both polyline classes are bound to the same implementation class, so a change to VxDbImpPolyline
// affects the lightweight and the 2D kind alike.
VXDB_DEFINE_CLASS_WITH_IMP(VxDbPolyline, VxDbImpPolyline)
VXDB_DEFINE_CLASS_WITH_IMP(VxDb2dPolyline, VxDbImpPolyline)
VXDB_DEFINE_CLASS_WITH_IMP(VxDb2dPolylineVertex, ImpVertex)

// --- lightweight

VxDbPolyline::VxDbPolyline()
{
  makeImp<VxDbImpPolyline>(this);
}

VxDbImpPolyline* VxDbPolyline::impPolyline() const
{
  return static_cast<VxDbImpPolyline*>(imp());
}

VXDB_EXTRUSION(VxDbPolyline)

int VxDbPolyline::numVerts() const
{
  return impOf(this).vertexCount();
}

Velt::ErrorStatus VxDbPolyline::addVertexAt(int index, const VxGePoint2d& point, double bulge, double startWidth,
                                            double endWidth)
{
  // The index goes on unchecked here, unlike in the getters below; the status of the
  // implementation tells the caller whether the vertex was inserted.
  return impOf(this).insertVertex(index, {point, bulge, startWidth, endWidth});
}

Velt::ErrorStatus VxDbPolyline::removeVertexAt(int index)
{
  return impOf(this).removeVertex(index);
}

Velt::ErrorStatus VxDbPolyline::getPointAt(int index, VxGePoint2d& point) const
{
  // The test must come before the lookup, since the vertex array is indexed directly. When it
  // fails, the caller's point keeps its old value.
  if (!impOf(this).hasVertex(index))
    return Velt::OutOfRange;
  point = impOf(this).vertices()[index].point;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbPolyline::getPointAt(int index, VxGePoint3d& point) const
{
  if (!impOf(this).hasVertex(index))
    return Velt::OutOfRange;
  // Asks the implementation for a 3D point, whereas the overload above returns the stored flat
  // coordinates as they are.
  point = impOf(this).vertexAt(index);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbPolyline::getBulgeAt(int index, double& bulge) const
{
  if (!impOf(this).hasVertex(index))
    return Velt::OutOfRange;
  bulge = impOf(this).vertices()[index].bulge;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbPolyline::getWidthsAt(int index, double& startWidth, double& endWidth) const
{
  if (!impOf(this).hasVertex(index))
    return Velt::OutOfRange;
  startWidth = impOf(this).vertices()[index].startWidth;
  endWidth = impOf(this).vertices()[index].endWidth;
  return Velt::Ok;
}

namespace {
// Changes part of a vertex by reading it, letting the callback alter it and writing the whole
// vertex back. Whatever the callback leaves alone survives: after setPointAt, a vertex with bulge
// 0.5 still has bulge 0.5 and its old widths.
template<class Change>
Velt::ErrorStatus changeVertex(VxDbImpPolyline& polyline, int index, const Change& change)
{
  if (!polyline.hasVertex(index))
    return Velt::OutOfRange;
  // This must be a copy. The edit then reaches the polyline only through setVertex, whose status
  // is returned.
  VxDbVertex2d vertex = polyline.vertices()[index];
  change(vertex);
  return polyline.setVertex(index, vertex);
}
}   // namespace

Velt::ErrorStatus VxDbPolyline::setPointAt(int index, const VxGePoint2d& point)
{
  return changeVertex(impOf(this), index, [&](VxDbVertex2d& vertex) { vertex.point = point; });
}

Velt::ErrorStatus VxDbPolyline::setWidthsAt(int index, double startWidth, double endWidth)
{
  return changeVertex(impOf(this), index, [&](VxDbVertex2d& vertex) {
    vertex.startWidth = startWidth;
    vertex.endWidth = endWidth;
  });
}

Velt::ErrorStatus VxDbPolyline::getConstantWidth(double& width) const
{
  return impOf(this).getConstantWidth(width);
}

Velt::ErrorStatus VxDbPolyline::setConstantWidth(double width)
{
  return impOf(this).setConstantWidth(width);
}

Velt::ErrorStatus VxDbPolyline::setClosed(bool closed)
{
  return impOf(this).setClosed(closed);
}

double VxDbPolyline::elevation() const
{
  return impOf(this).elevation();
}

Velt::ErrorStatus VxDbPolyline::setElevation(double elevation)
{
  return impOf(this).setElevation(elevation);
}

// --- 2D

VxDb2dPolylineVertex::VxDb2dPolylineVertex()
{
  makeImp<ImpVertex>(this);
}

// Delegates to the default constructor first, because impOf needs the implementation to exist
// before the values can be stored in it.
VxDb2dPolylineVertex::VxDb2dPolylineVertex(const VxGePoint3d& position, double bulge, double startWidth,
                                           double endWidth)
  : VxDb2dPolylineVertex()
{
  ImpVertex& vertex = impOf(this);
  vertex.position = position;
  vertex.bulge = bulge;
  vertex.startWidth = startWidth;
  vertex.endWidth = endWidth;
}

VxGePoint3d VxDb2dPolylineVertex::position() const
{
  return impOf(this).position;
}

double VxDb2dPolylineVertex::bulge() const
{
  return impOf(this).bulge;
}

double VxDb2dPolylineVertex::startWidth() const
{
  return impOf(this).startWidth;
}

double VxDb2dPolylineVertex::endWidth() const
{
  return impOf(this).endWidth;
}

VxDb2dPolyline::VxDb2dPolyline()
{
  makeImp<VxDbImpPolyline>(this);
}

// Builds the vertices from x and y only; the z of each point is dropped and the height comes from
// the elevation argument alone. The bulges may be null or fewer than the points, and missing ones
// count as 0.0: with four points and two bulges, the vertices at index 2 and 3 get 0.0.
VxDb2dPolyline::VxDb2dPolyline(VxDb::PolyType type, const VxGePoint3dArray& points, double elevation, bool closed,
                               double defaultStartWidth, double defaultEndWidth, const VxArray<double>* bulges)
  : VxDb2dPolyline()
{
  VxArray<VxDbVertex2d> vertices;
  for (int i = 0; i < points.length(); ++i)
    vertices.append({VxGePoint2d(points[i].x, points[i].y), bulges && i < bulges->length() ? (*bulges)[i] : 0.0,
                     defaultStartWidth, defaultEndWidth});
  VxDbImpPolyline& polyline = impOf(this);
  polyline.setVertices(vertices);
  polyline.setPolyType(type);
  polyline.setElevation(elevation);
  polyline.setClosed(closed);
  // The default widths are stored on the polyline besides being written into each vertex above.
  // Changing them later through the setters made by VXDB_FIELD goes to these fields, not to the
  // widths of the vertices.
  polyline.defaultStartWidth = defaultStartWidth;
  polyline.defaultEndWidth = defaultEndWidth;
}

VxDbImpPolyline* VxDb2dPolyline::impPolyline() const
{
  return static_cast<VxDbImpPolyline*>(imp());
}

VXDB_EXTRUSION(VxDb2dPolyline)
VXDB_FIELD(VxDb2dPolyline, double, defaultStartWidth, setDefaultStartWidth, defaultStartWidth)
VXDB_FIELD(VxDb2dPolyline, double, defaultEndWidth, setDefaultEndWidth, defaultEndWidth)

VxDb::PolyType VxDb2dPolyline::polyType() const
{
  return impOf(this).polyType();
}

Velt::ErrorStatus VxDb2dPolyline::setPolyType(VxDb::PolyType type)
{
  return impOf(this).setPolyType(type);
}

// Copies the values of the vertex to the end of the list, so the caller's object stays
// independent. Its z is dropped, and its own widths are used, not the default widths of the
// polyline.
Velt::ErrorStatus VxDb2dPolyline::appendVertex(const VxDb2dPolylineVertex& vertex)
{
  const VxGePoint3d position = vertex.position();
  return impOf(this).insertVertex(impOf(this).vertexCount(), {VxGePoint2d(position.x, position.y), vertex.bulge(),
                                                              vertex.startWidth(), vertex.endWidth()});
}

// The callback keeps a reference to the implementation, so the polyline must outlive the iterator.
// The count is taken once, when the iterator is made, while vertices are read when the callback
// runs; removing vertices in between would leave the count too high.
std::unique_ptr<VxDbPartIterator> VxDb2dPolyline::vertexIterator() const
{
  const VxDbImpPolyline& polyline = impOf(this);
  return std::make_unique<VxDbPartIterator>(polyline.vertexCount(), [&polyline](int index) {
    const VxDbVertex2d& vertex = polyline.vertices()[index];
    // Vertices are stored flat, so the elevation of the polyline supplies z. Each call builds a
    // new entity from the current values.
    return std::make_unique<VxDb2dPolylineVertex>(VxGePoint3d(vertex.point.x, vertex.point.y, polyline.elevation()),
                                                  vertex.bulge, vertex.startWidth, vertex.endWidth);
  });
}

Velt::ErrorStatus VxDb2dPolyline::setClosed(bool closed)
{
  return impOf(this).setClosed(closed);
}

double VxDb2dPolyline::elevation() const
{
  return impOf(this).elevation();
}

Velt::ErrorStatus VxDb2dPolyline::setElevation(double elevation)
{
  return impOf(this).setElevation(elevation);
}
