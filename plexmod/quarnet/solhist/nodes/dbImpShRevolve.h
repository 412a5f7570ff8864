// dbImpShRevolve.h
//
// The working half of a revolution.
#pragma once

#include "dbImpShFromProfile.h"
#include "dbShRevolve.h"
#include "surfaces/dbImpRevolveOptions.h"

struct ShRevolveInputs
{
  OwnEntity profile;
  VxGePoint3d axisPoint;
  VxGeVector3d direction;
  double angle = 0;
  double startAngle = 0;
  VxDbImpRevolveOptions options;

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);
  Velt::ErrorStatus build(KelOwner<BODY>& body, KelOwner<BODY>& numberedProfile);
  void name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile) const;
  void listFields(VxDbFields& fields, const VxDbObject& node);
  void profileEntities(VxArray<VxDbEntity*>& entities) const;
};

class VxDbImpShRevolve : public VxDbImpShFromProfile<ShRevolveInputs>
{
public:
  using VxDbImpShFromProfile::VxDbImpShFromProfile;

  // All but the one input stay.
  template<class T>
  Velt::ErrorStatus remakeWith(T ShRevolveInputs::*input, const T& value)
  {
    ShRevolveInputs next = inputs();
    next.*input = value;
    return remake(std::move(next));
  }
  void list() const override;
};
