// dbImpAssocPatchSurfaceActionBody.h
//
// The working half of the action behind a patch. The first path parameter is the border, the second the curves inside.
//
// Offsets of grips count from the start of a drag, so what the grips belong to is kept from there on until the drag is
// over; the undo log keeps it too. Moved copies wait for the next evaluation, which puts them in the place of the inputs.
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

  Velt::ErrorStatus getProfileCurves(VxArray<OwnEntity>& curves) const;   // whole curves of the border alone
  Velt::ErrorStatus getProfileCurves(std::unique_ptr<VxDb3dProfileData>& profile) const;
  Velt::ErrorStatus getConstraintCurves(VxArray<OwnEntity>& curves) const;
  Velt::ErrorStatus getConstraintPoints(VxArray<OwnEntity>& points) const;

  // One of them becomes the shape of an entity.
  Velt::ErrorStatus updateProfileCurve(int index, const VxDbEntity* entity) { return updateCurve(0, index, entity); }
  Velt::ErrorStatus updateConstraintCurve(int index, const VxDbEntity* entity) { return updateCurve(1, index, entity); }
  Velt::ErrorStatus updateConstraintPoint(int index, const VxGePoint3d& point);

  // --- handles for a border of edges. NotApplicable for any other.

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
  // What has grips: the border, or something inside.
  struct Gripped
  {
    bool isBorder = false;
    int index = 0;   // among them
    bool operator<(const Gripped& other) const
    {
      return std::tie(isBorder, index) < std::tie(other.isBorder, other.index);
    }
  };

  Velt::ErrorStatus updateCurve(int path, int index, const VxDbEntity* entity);
  void refreshGripped();
  Velt::ErrorStatus findGripped();   // if they are not known
  void applyMovedGrips();
  OwnEntity firstBorderEdge() const;
  void nameParts(const VxArray<ENTITY*>& madeFrom);

  VxArray<OwnEntity> m_border, m_inside;   // curves, then points
  std::map<Gripped, OwnEntity> m_moved;
  GripRecords m_grips;
};
