// dbImpShRevolve.h
//
// The implementation class of a revolution.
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

  // Changes one input and builds the body.
  template<class T>
  Velt::ErrorStatus remakeWith(T RevolveInputs::*input, const T& value)
  {
    ShRevolveInputs next = inputs();
    next.*input = value;
    return remake(std::move(next));
  }
  // The start angle only records by which angle the profile had been rotated, so the body stays valid.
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
  // The build closes an open profile to the axis. The option is kept, so that this also happens after a change of the
  // profile.
  void afterBuild(const ShRevolveInputs& inputs) override
  {
    changeableInputs().options.closeToAxis = inputs.options.closeToAxis;
  }

private:
  // Returns the inputs as they look in the drawing. In a mirrored step the same angle turns the other way about the
  // stored axis, so the axis is reversed.
  ShRevolveInputs seenInputs() const;
};
