// dbImpWireEntity.h
//
// The implementation of an entity that consists of curves in space: lines and polylines, but also faces and meshes,
// which show their edges. Such an entity says which wires it has, which fields, how a matrix changes it and which
// grips it offers; its filing, extents, drawing, snaps, intersections and grip moves are then the same for all and
// stand here.
#pragma once

#include "dbImpEntity.h"
#include "geCurveBase.h"

#include <memory>
#include <vector>

class VxDbFields;

using VxDbWires = std::vector<std::unique_ptr<VxGeCurve3d>>; // none is null

// What stands up from its plane: the normal of the plane, and how far.
struct VxDbExtrusion
{
  VxGeVector3d normal{0, 0, 1};
  double       thickness = 0.0;

  void listFields(VxDbFields& fields);
  void applyMatrix(const VxGeMatrix3d& matrix);
  bool setNormal(const VxGeVector3d& vector); // false for a vector without direction
};

class VxDbImpWireEntity : public VxDbImpEntity
{
public:
  explicit VxDbImpWireEntity(VxDbEntity* self) : VxDbImpEntity(self) {}

  // Extended wires run on beyond their ends as far as their shape goes. A marker picks the wires of one part.
  virtual VxDbWires wires(bool extended = false, Int64 marker = 0) const = 0;

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;

  // Null for entities that cannot stand up from a plane.
  virtual VxDbExtrusion* extrusion() { return nullptr; }
  const VxDbExtrusion*   extrusion() const { return const_cast<VxDbImpWireEntity*>(this)->extrusion(); }
  Velt::ErrorStatus      getThickness(double& thickness, VxGeVector3d& normal) override;
  Velt::ErrorStatus      setThickness(double thickness) override;
  Velt::ErrorStatus      setNormal(const VxGeVector3d& normal); // InvalidInput for a vector without direction

  // Comes before every change of shape.
  void beginChange();
  // Changes one field.
  template<class T, class Value> Velt::ErrorStatus change(T& field, const Value& value)
  {
    beginChange();
    field = value;
    return Velt::Ok;
  }

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus geomExtents(VxDbExtents& extents) override;
  bool              worldDraw(VxGiWorldDraw* draw) override;

  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                  Int64 thisMarker, Int64 otherMarker) final;
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, const VxGePlane& projectionPlane,
                                  VxGePoint3dArray& points, Int64 thisMarker, Int64 otherMarker) final;
  // Behind both. With a plane: where the two seem to meet when they are seen along its normal; the points lie on
  // this entity.
  virtual Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                          const VxGePlane* projectionPlane, Int64 thisMarker, Int64 otherMarker);

  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion) override;

  using VxDbImpEntity::getGripPoints;
  using VxDbImpEntity::moveGripPoints;
  Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  Velt::ErrorStatus getStretchPoints(VxGePoint3dArray& points) override;
  Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;

protected:
  virtual void listFields(VxDbFields& fields) = 0;
  // Only changes the fields, or nothing when it fails.
  virtual Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) = 0;

  enum class GripRole
  {
    vertex, // moves a point of the shape; stretching moves these
    size,
    whole // moves the entity; stretching moves it when it has no vertices
  };
  struct Grip
  {
    VxGePoint3d point;
    GripRole    role = GripRole::vertex;
  };
  virtual void              getGrips(VxArray<Grip>& grips) const = 0;
  virtual Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) = 0; // of a vertex or a size

private:
  VxArray<int> stretchGrips() const;
};
