// dbRevolveOptions.h
//
// Options for surfaces and solids of revolution. Copies are independent of each other.
#pragma once

#include "dbEntity.h"
#include "quarnetApi.h"

#include <memory>

struct VxDbImpRevolveOptions;

class QUARNET_API VxDbRevolveOptions
{
public:
  VxDbRevolveOptions();
  VxDbRevolveOptions(const VxDbRevolveOptions& other);
  VxDbRevolveOptions& operator=(const VxDbRevolveOptions& other);
  ~VxDbRevolveOptions();

  double draftAngle() const;
  void setDraftAngle(double angle);
  double twistAngle() const;
  void setTwistAngle(double angle);
  bool closeToAxis() const;
  void setCloseToAxis(bool close);

  // InvalidInput for a profile that cannot be revolved about the axis. With displayErrorMessages, prints the reason.
  Velt::ErrorStatus checkRevolveCurve(const VxDbEntity* profile, const VxGePoint3d& axisPoint, const VxGeVector3d& axis,
                                      bool& closed, bool& endPointsOnAxis, bool& planar, bool displayErrorMessages);

  const VxDbImpRevolveOptions& record() const { return *m_imp; }
  VxDbImpRevolveOptions& record() { return *m_imp; }

private:
  std::unique_ptr<VxDbImpRevolveOptions> m_imp;
};
