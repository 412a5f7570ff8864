/*
 * Implements the 3D polyline and its vertex as public classes that pass their calls on to
 * implementation objects made in their constructors. The polyline's implementation holds bare
 * points, a type and a closed flag; vertex objects exist just for the exchange with callers, who
 * get copies. Geometry that was derived from a polyline finds its way back through makeLike, which
 * builds a new polyline if all pieces are straight and otherwise leaves the choice to the base
 * class.
 */
#include "dbFields.h"
#include "dbImpPolyline.h"
#include "fieldAccess.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "impPoint.h"
#include "wires.h"

#include <algorithm>

namespace {
VxDbImpPoint& impOf(const VxDb3dPolylineVertex* vertex)
{
  return *static_cast<VxDbImpPoint*>(vertex->imp());
}
VxDbImp3dPolyline& impOf(const VxDb3dPolyline* polyline)
{
  return *polyline->impPolyline();
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDb3dPolylineVertex, VxDbImpPoint)
VXDB_DEFINE_CLASS_WITH_IMP(VxDb3dPolyline, VxDbImp3dPolyline)

VxDb3dPolylineVertex::VxDb3dPolylineVertex()
{
  makeImp<VxDbImpPoint>(this);
}

// The default constructor has to run first, because impOf needs the object that it makes.
VxDb3dPolylineVertex::VxDb3dPolylineVertex(const VxGePoint3d& position) : VxDb3dPolylineVertex()
{
  impOf(this).position = position;
}

VXDB_FIELD(VxDb3dPolylineVertex, VxGePoint3d, position, setPosition, position)

VxDb3dPolyline::VxDb3dPolyline()
{
  makeImp<VxDbImp3dPolyline>(this);
}

VxDb3dPolyline::VxDb3dPolyline(VxDb::PolyType type, const VxGePoint3dArray& vertices, bool closed) : VxDb3dPolyline()
{
  impOf(this).setVertices(vertices);
  impOf(this).setPolyType(type);
  impOf(this).setClosed(closed);
}

VxDbImp3dPolyline* VxDb3dPolyline::impPolyline() const
{
  return static_cast<VxDbImp3dPolyline*>(imp());
}

VxDb::PolyType VxDb3dPolyline::polyType() const
{
  return impOf(this).polyType();
}

Velt::ErrorStatus VxDb3dPolyline::setPolyType(VxDb::PolyType type)
{
  return impOf(this).setPolyType(type);
}

Velt::ErrorStatus VxDb3dPolyline::setClosed(bool closed)
{
  return impOf(this).setClosed(closed);
}

int VxDb3dPolyline::numVerts() const
{
  return impOf(this).vertexCount();
}

// Takes over the position alone, so changing `vertex` afterwards has no effect on the polyline.
Velt::ErrorStatus VxDb3dPolyline::appendVertex(const VxDb3dPolylineVertex& vertex)
{
  return impOf(this).appendVertex(vertex.position());
}

// The iterator refers to the implementation object and fetches each point when it is asked for, so
// the polyline must outlive it. The count is taken now. Changing a returned vertex does not change
// the polyline.
std::unique_ptr<VxDbPartIterator> VxDb3dPolyline::vertexIterator() const
{
  const VxDbImp3dPolyline& polyline = impOf(this);
  return std::make_unique<VxDbPartIterator>(polyline.vertexCount(), [&polyline](int index) {
    return std::make_unique<VxDb3dPolylineVertex>(polyline.vertexAt(index));
  });
}

// --- the implementation

Velt::ErrorStatus VxDbImp3dPolyline::appendVertex(const VxGePoint3d& vertex)
{
  beginChange();
  m_vertices.append(vertex);
  return Velt::Ok;
}

// Extends the first or last segment by a share of its length: by as much as the parameter lies outside the range.
Velt::ErrorStatus VxDbImp3dPolyline::extend(double param)
{
  const int count = segmentCount();
  // A closed polyline has no free end. Both ends of the range are refused too, as they would move
  // nothing.
  if (isFrame() || m_closed || count == 0 || !std::isfinite(param) || (param >= 0 && param <= count))
    return Velt::InvalidInput;
  // With 3 segments, 3.5 picks segment 2 and puts vertex 3 at 1.5 times its length from vertex 2.
  // With -0.5, segment 0 is picked and vertex 0 moves back by half its length.
  const int segment = param < 0 ? 0 : count - 1;
  const VxGePoint3d start = m_vertices[segment];
  const VxGeVector3d along = m_vertices[segment + 1] - start;
  return change(m_vertices[param < 0 ? 0 : count], start + along * (param - segment));
}

Velt::ErrorStatus VxDbImp3dPolyline::reverseCurve()
{
  beginChange();
  // Reading from a copy is necessary, since the loop overwrites vertices that it still has to
  // read.
  const VxGePoint3dArray old = m_vertices;
  for (int i = 0; i < old.length(); ++i)
    m_vertices[i] = old[reversedIndex(i)];
  return Velt::Ok;
}

// Null if one of the pieces is not a straight segment.
std::unique_ptr<VxDb3dPolyline> vxdbPolylineOfSegments(const VxGeCurve3d& chain)
{
  const auto pieces = vxdbPiecesOf(chain);
  if (!std::all_of(pieces.begin(), pieces.end(),
                   [](const VxGeCurve3d* piece) { return piece->isKindOf(VxGe::kLineSeg3d); }))
    return nullptr;
  const bool closed = chain.isClosed();
  VxGePoint3dArray points;
  // Each segment gives its start, and the end of the last one is added for an open chain: 3
  // segments make 4 points if open and 3 if closed, where the flag stands for the way back to the
  // first point.
  for (const VxGeCurve3d* piece : pieces)
    points.append(static_cast<const VxGeLineSeg3d*>(piece)->startPoint());
  if (!closed)
    points.append(static_cast<const VxGeLineSeg3d*>(pieces.last())->endPoint());
  return std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly, points, closed);
}

// Straight segments become a 3D polyline, even if they lie in a plane.
VxDbCurve* VxDbImp3dPolyline::makeLike(const VxGeCurve3d& curve) const
{
  std::unique_ptr<VxDb3dPolyline> made = vxdbPolylineOfSegments(curve);
  if (!made)
    return VxDbImpChain::makeLike(curve);
  made->setPropertiesFrom(self());
  return made.release();
}

void VxDbImp3dPolyline::listFields(VxDbFields& fields)
{
  fields.beginClass(L"VxDb3dPolyline");
  fields.enumeration(75, m_type, {VxDb::kSimplePoly, VxDb::kQuadSplinePoly, VxDb::kCubicSplinePoly});
  fields.value(290, m_closed);
  fields.list(90, 10, m_vertices);
}

// Takes any affine matrix, unlike circles: straight segments stay straight, so moving their ends
// is enough.
Velt::ErrorStatus VxDbImp3dPolyline::applyMatrix(const VxGeMatrix3d& matrix)
{
  for (VxGePoint3d& vertex : m_vertices)
    vertex.transformBy(matrix);
  return Velt::Ok;
}

// `index` is that of a vertex and must be in range.
Velt::ErrorStatus VxDbImp3dPolyline::moveGrip(int index, const VxGeVector3d& offset)
{
  m_vertices[index] += offset;
  return Velt::Ok;
}
