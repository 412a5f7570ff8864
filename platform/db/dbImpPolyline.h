// dbImpPolyline.h
//
// The implementations of polylines. VxDbImpChain is what they share: a row of vertices with a segment between each two,
// numbered from 0, and the parameters that count them. A chain that is the frame of a smooth curve has that curve's
// geometry and parameters instead.
#pragma once

#include "dbImpCurve.h"
#include "dbPolyline.h"

class VxDbImpChain : public VxDbImpCurve
{
public:
  explicit VxDbImpChain(VxDbEntity* self) : VxDbImpCurve(self) {}

  virtual int vertexCount() const = 0;
  virtual VxGePoint3d vertexAt(int index) const = 0;   // in world coordinates
  virtual std::unique_ptr<VxGeCurve3d> segmentAt(int index) const;
  int segmentCount() const;

  bool isClosed() const override { return m_closed; }
  Velt::ErrorStatus setClosed(bool closed) { return change(m_closed, closed); }
  VxDb::PolyType polyType() const { return m_type; }
  Velt::ErrorStatus setPolyType(VxDb::PolyType type);
  bool isFrame() const { return m_type != VxDb::kSimplePoly; }

  std::unique_ptr<VxGeCurve3d> geometry() const override;
  VxDbWires wires(bool extended = false, Int64 marker = 0) const override;
  double toGeometry(const VxGeCurve3d& curve, double param) const override;
  double fromGeometry(const VxGeCurve3d& curve, double param) const override;
  bool getRange(VxGeInterval& range) const override;
  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override;

  // Each segment is an edge sub-entity. Its index, which is also its graphics marker, counts from 1.
  VxDbEntity* subentPtr(const VxDbFullSubentPath& path) override;
  Velt::ErrorStatus getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick, const VxGeMatrix3d& view,
                                             int& count, VxDbFullSubentPath*& paths, int insertCount,
                                             const VxDbObjectId* inserts) override;
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers) override;

  bool worldDraw(VxGiWorldDraw* draw) override;

  // The points that the polyline is drawn through: the vertices, or points along the smooth curve.
  Velt::ErrorStatus getPoints(VxGePoint3dArray& points) const;
  // The frame of a smooth curve; Velt::NotApplicable for a simple polyline.
  Velt::ErrorStatus getControlPoints(VxGePoint3dArray& points) const;

protected:
  int evaluateInRange(double param, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const override;
  void getGrips(VxArray<Grip>& grips) const override;
  // Returns the vertex that gets this index when the curve is reversed. A closed curve still starts at the same point.
  int reversedIndex(int index) const;

  bool m_closed = false;
  VxDb::PolyType m_type = VxDb::kSimplePoly;

private:
  bool hasLength(int segment) const;
};

// The implementation of planar polylines: lightweight ones and 2D polylines.
class VxDbImpPolyline : public VxDbImpChain
{
public:
  explicit VxDbImpPolyline(VxDbEntity* self) : VxDbImpChain(self) {}

  // ownFieldsOnly: the polyline alone, without ids and entity properties.
  using VxDbImpChain::dwgInFields;
  using VxDbImpChain::dwgOutFields;
  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer, bool ownFieldsOnly);
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer, bool ownFieldsOnly);

  const VxArray<VxDbVertex2d>& vertices() const { return m_vertices; }
  bool hasVertex(int index) const { return index >= 0 && index < m_vertices.length(); }
  Velt::ErrorStatus insertVertex(int index, const VxDbVertex2d& vertex);
  Velt::ErrorStatus removeVertex(int index);
  Velt::ErrorStatus setVertex(int index, const VxDbVertex2d& vertex);
  Velt::ErrorStatus setVertices(const VxArray<VxDbVertex2d>& vertices) { return change(m_vertices, vertices); }
  double elevation() const { return m_elevation; }
  Velt::ErrorStatus setElevation(double elevation) { return change(m_elevation, elevation); }
  Velt::ErrorStatus getConstantWidth(double& width) const;
  Velt::ErrorStatus setConstantWidth(double width);
  // Takes over a planar curve of segments and arcs as vertices. False for any other curve.
  bool setGeometry(const VxGeCurve3d& chain, const VxGeVector3d& normal);

  int vertexCount() const override { return m_vertices.length(); }
  VxGePoint3d vertexAt(int index) const override;
  std::unique_ptr<VxGeCurve3d> segmentAt(int index) const override;
  VxDbExtrusion* extrusion() override { return &m_extrusion; }
  Velt::ErrorStatus getSplitCurves(const VxArray<double>& params, VxDbVoidPtrArray& curves) override;
  using VxDbImpChain::getSplitCurves;
  Velt::ErrorStatus extend(double param) override;
  Velt::ErrorStatus reverseCurve() override;
  VxDbCurve* makeLike(const VxGeCurve3d& curve) const override;

  double defaultStartWidth = 0.0;   // of 2D polylines
  double defaultEndWidth = 0.0;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override;

private:
  void listOwnFields(VxDbFields& fields);
  VxArray<VxDbVertex2d> piece(double from, double to) const;

  VxArray<VxDbVertex2d> m_vertices;
  double m_elevation = 0.0;
  VxDbExtrusion m_extrusion;
};

class VxDbImp3dPolyline : public VxDbImpChain
{
public:
  explicit VxDbImp3dPolyline(VxDbEntity* self) : VxDbImpChain(self) {}

  const VxGePoint3dArray& vertices() const { return m_vertices; }
  Velt::ErrorStatus setVertices(const VxGePoint3dArray& vertices) { return change(m_vertices, vertices); }
  Velt::ErrorStatus appendVertex(const VxGePoint3d& vertex);

  int vertexCount() const override { return m_vertices.length(); }
  VxGePoint3d vertexAt(int index) const override { return m_vertices[index]; }
  Velt::ErrorStatus extend(double param) override;
  Velt::ErrorStatus reverseCurve() override;
  VxDbCurve* makeLike(const VxGeCurve3d& curve) const override;

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override;

private:
  VxGePoint3dArray m_vertices;
};
