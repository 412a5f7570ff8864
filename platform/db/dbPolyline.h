// dbPolyline.h
//
// Chains of vertices. The lightweight polyline and the 2D polyline lie in a plane and may have arcs and widths; the 3D
// polyline connects any points with straight segments. 2D and 3D polylines of a type other than the simple one are the
// control frame of a smooth curve, and all functions for curves then refer to that curve.
//
// The vertices are part of the polyline. An iterator returns them as temporary entities; changing these does not change
// the polyline.
#pragma once

#include "dbCurves.h"

#include <functional>
#include <memory>

namespace VxDb {
enum PolyType : int { kSimplePoly = 0, kQuadSplinePoly = 1, kCubicSplinePoly = 2 };
}

// Iterates over the parts of an entity. Each returned entity exists until the next step, or until the iterator is
// deleted.
class VxDbPartIterator
{
public:
  using Maker = std::function<std::unique_ptr<VxDbEntity>(int)>;
  VxDbPartIterator(int count, Maker make) : m_count(count), m_make(std::move(make)) {}

  bool done() const { return m_index >= m_count; }
  void step();
  VxDbEntity* entity();   // null when done

private:
  int m_index = 0;
  int m_count = 0;
  Maker m_make;
  std::unique_ptr<VxDbEntity> m_entity;
};

// A point of a flat polyline and the segment that follows it. The bulge is the tangent of a quarter of the arc's angle,
// positive for an arc that turns to the left; 0 makes a straight segment.
struct VxDbVertex2d
{
  VxGePoint2d point;   // in the polyline's own coordinate system
  double bulge = 0.0;
  double startWidth = 0.0;
  double endWidth = 0.0;
};

class VxDbImpPolyline;

class VxDbPolyline : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDbPolyline)
public:
  VxDbPolyline();
  VxDbImpPolyline* impPolyline() const;

  int numVerts() const;
  Velt::ErrorStatus addVertexAt(int index, const VxGePoint2d& point, double bulge = 0.0, double startWidth = 0.0,
                                double endWidth = 0.0);   // the index may be one past the last vertex
  Velt::ErrorStatus removeVertexAt(int index);
  Velt::ErrorStatus getPointAt(int index, VxGePoint2d& point) const;
  Velt::ErrorStatus getPointAt(int index, VxGePoint3d& point) const;   // in world coordinates
  Velt::ErrorStatus setPointAt(int index, const VxGePoint2d& point);
  Velt::ErrorStatus getBulgeAt(int index, double& bulge) const;
  Velt::ErrorStatus getWidthsAt(int index, double& startWidth, double& endWidth) const;
  Velt::ErrorStatus setWidthsAt(int index, double startWidth, double endWidth);
  Velt::ErrorStatus getConstantWidth(double& width) const;   // Velt::ValuesDiffer when the segments differ
  Velt::ErrorStatus setConstantWidth(double width);

  Velt::ErrorStatus setClosed(bool closed);
  double elevation() const;   // of the plane, along the normal from the origin
  Velt::ErrorStatus setElevation(double elevation);
  double thickness() const;
  Velt::ErrorStatus setThickness(double thickness);
  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
};

class VxDb2dPolylineVertex : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDb2dPolylineVertex)
public:
  VxDb2dPolylineVertex();
  VxDb2dPolylineVertex(const VxGePoint3d& position, double bulge, double startWidth, double endWidth);

  VxGePoint3d position() const;   // in the polyline's coordinate system
  double bulge() const;
  double startWidth() const;
  double endWidth() const;
};

class VxDb2dPolyline : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDb2dPolyline)
public:
  VxDb2dPolyline();
  VxDb2dPolyline(VxDb::PolyType type, const VxGePoint3dArray& points, double elevation = 0.0, bool closed = false,
                 double defaultStartWidth = 0.0, double defaultEndWidth = 0.0, const VxArray<double>* bulges = nullptr);
  VxDbImpPolyline* impPolyline() const;

  VxDb::PolyType polyType() const;
  Velt::ErrorStatus setPolyType(VxDb::PolyType type);
  Velt::ErrorStatus appendVertex(const VxDb2dPolylineVertex& vertex);
  std::unique_ptr<VxDbPartIterator> vertexIterator() const;

  Velt::ErrorStatus setClosed(bool closed);
  double defaultStartWidth() const;
  Velt::ErrorStatus setDefaultStartWidth(double width);
  double defaultEndWidth() const;
  Velt::ErrorStatus setDefaultEndWidth(double width);
  double elevation() const;
  Velt::ErrorStatus setElevation(double elevation);
  double thickness() const;
  Velt::ErrorStatus setThickness(double thickness);
  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
};

class VxDb3dPolylineVertex : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDb3dPolylineVertex)
public:
  VxDb3dPolylineVertex();
  explicit VxDb3dPolylineVertex(const VxGePoint3d& position);

  VxGePoint3d position() const;
  Velt::ErrorStatus setPosition(const VxGePoint3d& position);
};

class VxDbImp3dPolyline;

class VxDb3dPolyline : public VxDbCurve
{
  VXDB_CLASS_WITH_IMP(VxDb3dPolyline)
public:
  VxDb3dPolyline();
  VxDb3dPolyline(VxDb::PolyType type, const VxGePoint3dArray& vertices, bool closed = false);
  VxDbImp3dPolyline* impPolyline() const;

  VxDb::PolyType polyType() const;
  Velt::ErrorStatus setPolyType(VxDb::PolyType type);
  Velt::ErrorStatus setClosed(bool closed);
  int numVerts() const;
  Velt::ErrorStatus appendVertex(const VxDb3dPolylineVertex& vertex);
  std::unique_ptr<VxDbPartIterator> vertexIterator() const;
};
