// dbImpShRevolve.h
//
// The working half of a revolution.
#pragma once

#include "dbImpShFromProfile.h"
#include "dbShRevolve.h"
#include "surfaces/sweeps/sweepInputs.h"

struct ShRevolveInputs : RevolveInputs
{
  Velt::ErrorStatus build(KelOwner<BODY>& body, KelOwner<BODY>& numberedProfile);
  void listFields(VxDbFields& fields, VxDbObject& node);
};

class VxDbImpShRevolve : public VxDbImpShFromProfile<ShRevolveInputs>
{
public:
  using VxDbImpShFromProfile::VxDbImpShFromProfile;

  // All but the one input stay.
  template<class T>
  Velt::ErrorStatus remakeWith(T RevolveInputs::*input, const T& value)
  {
    ShRevolveInputs next = inputs();
    next.*input = value;
    return remake(std::move(next));
  }
  // It only tells of the past, so the body is as good as before.
  Velt::ErrorStatus setStartAngle(double angle)
  {
    assertWriteEnabled();
    changeableInputs().startAngle = angle;
    return Velt::Ok;
  }
  void list() const override;

  Velt::ErrorStatus getGrips(const GripView& view, GripRecords& grips) const override;
  Velt::ErrorStatus moveGrips(const GripDrag& drag) override;

protected:
  // An open profile is closed to the axis, also once it is another one.
  void built(const ShRevolveInputs& inputs) override
  {
    changeableInputs().options.closeToAxis = inputs.options.closeToAxis;
  }

private:
  // In a mirror the same angle turns the other way about the axis that is kept.
  ShRevolveInputs seenInputs() const;
};
