// dbImpFieldsEntity.h
//
// The implementation of an entity whose data are one list of fields, and which is edited by grips. A derived class
// lists its fields, transforms them by a matrix, and returns its grips. Filing, and moving grips and stretch points,
// are implemented here for all of them.
#pragma once

#include "dbImpEntity.h"
#include "dbImpFieldsObject.h"

// An extrusion: the normal of an entity's plane, and how far the entity extends along it.
struct VxDbExtrusion
{
  VxGeVector3d normal{0, 0, 1};
  double thickness = 0.0;

  VxGeVector3d height() const { return normal * thickness; }

  void listFields(VxDbFields& fields);
  void applyMatrix(const VxGeMatrix3d& matrix);
  bool setNormal(const VxGeVector3d& vector);   // false for a vector without direction
};

class VxDbImpFieldsEntity : public VxDbFiledByList<VxDbImpEntity>
{
public:
  using VxDbFiledByList::VxDbFiledByList;

  // Null for entities that cannot have a thickness.
  virtual VxDbExtrusion* extrusion() { return nullptr; }
  const VxDbExtrusion* extrusion() const { return const_cast<VxDbImpFieldsEntity*>(this)->extrusion(); }
  Velt::ErrorStatus getThickness(double& thickness, VxGeVector3d& normal) override;
  Velt::ErrorStatus setThickness(double thickness) override;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);   // InvalidInput for a vector without direction

  void beginChange() override;   // call it before every change of the shape

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;

  using VxDbImpEntity::getGripPoints;
  using VxDbImpEntity::moveGripPoints;
  Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  Velt::ErrorStatus getStretchPoints(VxGePoint3dArray& points) override;
  Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;

protected:
  // Transforms the fields and does nothing else. If it fails, nothing has changed.
  virtual Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) = 0;

  enum class GripRole {
    vertex,   // moves a point of the shape; stretching moves these
    size,
    whole   // moves the entity; stretching moves it when it has no vertices
  };
  struct Grip
  {
    VxGePoint3d point;
    GripRole role = GripRole::vertex;
  };
  virtual void getGrips(VxArray<Grip>& grips) const = 0;
  virtual Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) = 0;   // for the roles vertex and size

private:
  VxArray<int> stretchGrips() const;
};
