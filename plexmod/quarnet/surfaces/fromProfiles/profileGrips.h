// profileGrips.h
//
// Grips of surfaces and solids that store the profiles they are made from. The inputs determine the positions of their
// grips and the effect of a drag (sweepInputs.h, loftInputs.h). The owner of the inputs applies a drag to a copy and then
// rebuilds itself from that, so a drag that fails changes nothing.
#pragma once

#include "convert/ownEntity.h"
#include "grips/solidGripData.h"
#include "surfaces/options/frame.h"

#include <memory>
#include <vector>

class SweptSurfaceAppData : public ShPrimitiveAppData
{
  QUARNET_CLASS(SweptSurfaceAppData);
};

class RevolvedSurfaceAppData : public ShPrimitiveAppData
{
  QUARNET_CLASS(RevolvedSurfaceAppData);
};

// The view for which grips are requested, and the position of the shape.
struct GripView
{
  double gripLength = 0;   // of a grip's mark in the drawing
  VxGeVector3d direction;
  VxGeMatrix3d transform;   // from where the shape is built to where it lies
};

struct GripDrag
{
  GripDrag(const VxArray<void*>& appData, const VxGeVector3d& dragged, int moveFlags);

  VxArray<int> pointsOf(ProfileGrip::Kind kind) const;
  const ShPrimitiveAppData* last(ProfileGrip::Kind kind) const;   // null if there is none
  bool changesOnlySizes() const;

  std::vector<const ShPrimitiveAppData*> grips;
  VxGeVector3d offset;
  int flags = 0;
};

class GripsOfProfiles
{
public:
  virtual Velt::ErrorStatus getGrips(const GripView& view, GripRecords& grips) const = 0;
  virtual Velt::ErrorStatus getGripSystem(const ShPrimitiveAppData& grip, Frame& frame) const = 0;
  // Both succeed as a whole or change nothing.
  virtual Velt::ErrorStatus moveGrips(const GripDrag& drag) = 0;
  virtual Velt::ErrorStatus setGripValue(const ShPrimitiveAppData& grip, double value) = 0;
  virtual double gripValue(const ShPrimitiveAppData& grip) const = 0;

protected:
  ~GripsOfProfiles() = default;
};

// The grips of an owner that has the functions `inputs()`, `transform()` and `remake(inputs, true)`. The latter must change
// nothing if it fails.
template<class Owner>
class GripsOfInputs : public GripsOfProfiles
{
public:
  Velt::ErrorStatus getGrips(const GripView& view, GripRecords& grips) const override
  {
    GripView seen = view;
    seen.transform = owner().transform();
    return owner().inputs().getGrips(seen, grips);
  }
  Velt::ErrorStatus getGripSystem(const ShPrimitiveAppData& grip, Frame& frame) const override
  {
    return owner().inputs().getGripSystem(grip.profile, frame);
  }
  Velt::ErrorStatus moveGrips(const GripDrag& drag) override
  {
    return change([&](auto& inputs) { return inputs.moveGrips(drag); });
  }
  Velt::ErrorStatus setGripValue(const ShPrimitiveAppData& grip, double value) override
  {
    return change([&](auto& inputs) { return inputs.setGripValue(grip.profile, value); });
  }
  double gripValue(const ShPrimitiveAppData& grip) const override { return owner().inputs().gripValue(grip.profile); }

protected:
  ~GripsOfInputs() = default;

private:
  template<class Change>
  Velt::ErrorStatus change(const Change& change)
  {
    auto next = owner().inputs();
    const Velt::ErrorStatus status = change(next);
    return status ? status : static_cast<Owner&>(*this).remake(std::move(next), true);
  }
  const Owner& owner() const { return static_cast<const Owner&>(*this); }
};

// --- for inputs

// Appends a record for each grip of the entity. `frame` is the coordinate system of the profile, frameStatus the result of
// determining it; both serve to orient the marks.
template<class Data>
Velt::ErrorStatus addEntityGrips(const OwnEntity& entity, const ProfileGrip& grip, Velt::ErrorStatus frameStatus,
                                 const Frame& frame, GripRecords& grips);
// Moves some of the entity's grips, given by their indices. Splines are edited by their fit points.
Velt::ErrorStatus moveEntityGrips(OwnEntity& entity, const VxArray<int>& points, const VxGeVector3d& offset);
// Orients the flat mark of a grip: in the plane of the frame or, if the viewer sees that plane edge-on, parallel to the screen.
void orientMark(ShPrimitiveAppData& grip, Velt::ErrorStatus frameStatus, const Frame& frame, const VxDbEntity* entity);

// --- for entities that show grips

// Appends grips for the host. They refer to the records, which the caller must keep.
void appendGrips(const GripRecords& records, bool arePointsDriven, bool withDimensions, VxArray<VxDbGripData*>& grips);
// Moves the grips. If there is only one, updates its dimension; if there are several, hides their dimensions.
Velt::ErrorStatus dragGrips(GripsOfProfiles& profiles, const GripDrag& drag);
