// dbImpAssocPatchSurfaceActionBody.h
//
// The implementation class of the action behind a patch. The first path parameter is the boundary, the second the constraint
// curves.
//
// Offsets of grips are relative to the start of a drag. So the curves and points to which the grips belong are kept in that state
// until the drag ends, also in the undo log. Moved copies of them replace the inputs at the next evaluation.
#pragma once

#include "assoc/dbImpAssocPathBasedSurfaceActionBody.h"
#include "convert/ownEntity.h"
#include "dbAssocPatchSurfaceActionBody.h"
#include "grips/solidGripData.h"

#include <map>
#include <tuple>

class ENTITY;
class VxDb3dProfileData;

class VxDbImpAssocPatchSurfaceActionBody : public VxDbImpAssocPathBasedSurfaceActionBody
{
public:
  explicit VxDbImpAssocPatchSurfaceActionBody(VxDbAssocActionBody* self);
  ~VxDbImpAssocPatchSurfaceActionBody() override;

  Velt::ErrorStatus setSurfaceAndInputPath(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                           const VxArray<VxDbEdgeRef>& constraintEdges);

  // --- the inputs as they are now

  Velt::ErrorStatus getProfileCurves(VxArray<OwnEntity>& curves) const;   // only whole curves of the boundary
  Velt::ErrorStatus getProfileCurves(std::unique_ptr<VxDb3dProfileData>& profile) const;
  Velt::ErrorStatus getConstraintCurves(VxArray<OwnEntity>& curves) const;
  Velt::ErrorStatus getConstraintPoints(VxArray<OwnEntity>& points) const;

  // Each replaces one curve or point by other geometry.
  Velt::ErrorStatus updateProfileCurve(int index, const VxDbEntity* entity) { return updateCurve(0, index, entity); }
  Velt::ErrorStatus updateConstraintCurve(int index, const VxDbEntity* entity) { return updateCurve(1, index, entity); }
  Velt::ErrorStatus updateConstraintPoint(int index, const VxGePoint3d& point);

  // --- handles for a boundary of edges. NotApplicable for any other.

  Velt::ErrorStatus getContinuityGripPoint(VxGePoint3d& point) const;
  Velt::ErrorStatus getBulgeHandleData(VxGePoint3d& point, VxGeVector3d& direction) const;

  bool isSemiAssociativitySatisfiedOverride() override;
  bool canRemoveAssociativity() override;
  using VxDbImpAssocPathBasedSurfaceActionBody::getGripPoints;
  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  void gripStatus(VxDb::GripStat status) override;
  void list() override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

private:
  // A curve or point that has grips: of the boundary, or a constraint.
  struct Gripped
  {
    bool isBoundary = false;
    int index = 0;   // index in m_boundary or m_constraints
    bool operator<(const Gripped& other) const
    {
      return std::tie(isBoundary, index) < std::tie(other.isBoundary, other.index);
    }
  };

  Velt::ErrorStatus updateCurve(int path, int index, const VxDbEntity* entity);
  void refreshGripped();
  Velt::ErrorStatus findGripped();   // does nothing if they are known
  void applyMovedGrips();
  OwnEntity firstBoundaryEdge() const;
  void nameParts(const VxArray<ENTITY*>& madeFrom);

  VxArray<OwnEntity> m_boundary, m_constraints;   // constraints: curves, then points
  std::map<Gripped, OwnEntity> m_moved;
  GripRecords m_grips;
};
