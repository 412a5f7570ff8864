// loftDrivingAction.h
//
// The interface through which a lofted surface uses the action that drives it. The action knows which of the three kinds the
// surface is, the current profiles, and the continuity at the first and the last of them; the surface stores none of this.
// Implementations of such action bodies derive from LoftDrivingAction in addition to their own base class.
#pragma once

#include "dbLoftedSurface.h"
#include "surfaces/profiles/loftProfileSet.h"

class VxDbBlendOptions;
class VxDbEntity;

class LoftDrivingAction
{
public:
  // The first or the last of the sections, or of the guides.
  struct End
  {
    bool ofSections = true;
    bool atStart = true;
  };

  virtual VxDbLoftedSurface::LoftSurfaceType loftSurfaceType() const = 0;
  virtual bool isFullyAssociative() const = 0;
  // Returns new profiles, which the caller owns even if the function fails. A blend has two sections.
  virtual Velt::ErrorStatus getProfiles(LoftProfiles& sections, LoftProfiles& guides,
                                        VxDbLoftProfileData*& path) const = 0;

  // These replace a curve that the action stores itself, after the surface has changed it.
  virtual Velt::ErrorStatus updateCrossSection(int, const VxDbEntity*) { return Velt::InvalidInput; }
  virtual Velt::ErrorStatus updateGuide(int, const VxDbEntity*) { return Velt::InvalidInput; }
  virtual Velt::ErrorStatus updatePath(const VxDbEntity*) { return Velt::InvalidInput; }

  // Continuity and bulge at an end. Networks have neither.
  virtual int endContinuity(End) const { return 0; }
  virtual Velt::ErrorStatus setEndContinuity(End, int) { return Velt::InvalidInput; }
  virtual double endBulge(End) const { return 0; }
  virtual Velt::ErrorStatus setEndBulge(End, double) { return Velt::InvalidInput; }

  // Only for blends.
  virtual Velt::ErrorStatus getBlendOptions(VxDbBlendOptions&) const { return Velt::InvalidInput; }
  virtual void listBlend() {}   // lists all properties of the surface except its associativity

protected:
  ~LoftDrivingAction() = default;
};
