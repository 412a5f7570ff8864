// dbImpAssocOffsetSurfaceActionBody.h
//
// The implementation class of the action behind an offset surface. If it is semi-associative, it compares the surface that it would
// make with the present one. If they differ, the surface loses its actions.
#pragma once

#include "assoc/dbImpAssocSurfaceActionBody.h"
#include "dbAssocOffsetSurfaceActionBody.h"
#include "kernel/kelOwner.h"
#include "offsetSurfaceGrips.h"

namespace PersSubentNaming {
struct AnnotationData;
}

class VxDbImpAssocOffsetSurfaceActionBody : public VxDbImpAssocSurfaceActionBody
{
public:
  using VxDbImpAssocSurfaceActionBody::VxDbImpAssocSurfaceActionBody;

  Velt::ErrorStatus setInputAndResultingSurface(const VxDbObjectId& result, const VxDbObjectId& input);
  Velt::ErrorStatus setDistance(double distance, const VxString& expression, const VxString& evaluatorId);

  bool repair() const { return m_repair; }
  void setRepair(bool repair);

  // Each face has a grip that changes the distance (offsetSurfaceGrips.h).
  using VxDbImpAssocSurfaceActionBody::getGripPoints;
  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  using VxDbImpAssocSurfaceActionBody::moveGripPoints;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  void gripStatus(VxDb::GripStat status) override;
  void dragTo(double distance);   // takes effect at the next evaluation
  void keepDimensionRecord(VxRxObject* record) { m_dimensionRecords.emplace_back(record); }
  void list() override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

private:
  BODY* inputBody() const;
  bool isInputTurnedInMirror(const VxDbSurface& surface, const BODY* input, double distance);
  void nameParts(BODY* offset, PersSubentNaming::AnnotationData* annotation);

  bool m_repair = false;
  std::optional<double> m_draggedDistance;   // set by a grip, but not yet stored as the value of the action
  std::vector<std::unique_ptr<OffsetSurfaceAppData>> m_grips;
  std::vector<std::unique_ptr<VxRxObject>> m_dimensionRecords;
};
