// dbImpFaces.h
//
// The implementations of flat faces. VxDbImpFacets is what they share: faces with corners and perhaps hidden edges,
// which are the wires of the entity, are filled in shaded views, and offer the middles of faces to snap to.
#pragma once

#include "dbFaces.h"
#include "dbImpWireEntity.h"

class VxDbImpFacets : public VxDbImpWireEntity
{
public:
  explicit VxDbImpFacets(VxDbEntity* self) : VxDbImpWireEntity(self) {}

  struct Facet
  {
    VxGePoint3dArray corners;   // without repetitions
    VxArray<bool> hidden;       // for each corner, whether the edge that starts there is hidden
  };
  virtual int facetCount() const = 0;
  virtual Facet facetAt(int index) const = 0;

  // The edges of all facets, hidden ones too. A marker picks the facet, counted from 1.
  VxDbWires wires(bool extended = false, Int64 marker = 0) const override;
  Velt::ErrorStatus getPlane(VxGePlane& plane, VxDb::Planarity& planarity) override;
  bool worldDraw(VxGiWorldDraw* draw) override;
};

// The filled solid and the trace.
class VxDbImpSolid : public VxDbImpFacets
{
public:
  explicit VxDbImpSolid(VxDbEntity* self) : VxDbImpFacets(self) {}

  const VxGePoint3d& pointAt(int index) const { return m_points[index]; }
  Velt::ErrorStatus getPointAt(int index, VxGePoint3d& point) const;
  Velt::ErrorStatus setPointAt(int index, const VxGePoint3d& point);
  // The height of all corners above the origin, along the normal.
  Velt::ErrorStatus setElevation(double elevation);

  int facetCount() const override { return 1; }
  Facet facetAt(int index) const override;
  VxDbExtrusion* extrusion() override { return &m_extrusion; }

protected:
  void listFields(VxDbFields& fields) override;
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override;
  void getGrips(VxArray<Grip>& grips) const override;
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override;

private:
  void followCorners();

  VxGePoint3d m_points[4];
  VxDbExtrusion m_extrusion;
};
