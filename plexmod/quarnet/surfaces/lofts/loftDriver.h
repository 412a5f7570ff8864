// loftDriver.h
//
// The action that drives a lofted surface, as the surface sees it. The action knows which of the three kinds the surface
// is, the profiles as they are now, and how smoothly the surface leaves the first and the last of them; the surface keeps
// none of that. The implementation of such an action's body derives from this class beside its own base, and the surface
// finds it on the body of the action that made it.
#pragma once

#include "dbLoftedSurface.h"
#include "surfaces/profiles/loftProfileSet.h"

class VxDbBlendOptions;
class VxDbEntity;

class LoftDriver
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
  // New ones, the caller's also after a failure. A blend has two sections.
  virtual Velt::ErrorStatus getProfiles(LoftProfiles& sections, LoftProfiles& guides,
                                        VxDbLoftProfileData*& path) const = 0;

  // Takes over a curve of the surface, one that it does not follow itself.
  virtual Velt::ErrorStatus updateCrossSection(int, const VxDbEntity*) { return Velt::InvalidInput; }
  virtual Velt::ErrorStatus updateGuide(int, const VxDbEntity*) { return Velt::InvalidInput; }
  virtual Velt::ErrorStatus updatePath(const VxDbEntity*) { return Velt::InvalidInput; }

  // Networks have neither.
  virtual int endContinuity(End) const { return 0; }
  virtual Velt::ErrorStatus setEndContinuity(End, int) { return Velt::InvalidInput; }
  virtual double endBulge(End) const { return 0; }
  virtual Velt::ErrorStatus setEndBulge(End, double) { return Velt::InvalidInput; }

  // Of blends alone.
  virtual Velt::ErrorStatus getBlendOptions(VxDbBlendOptions&) const { return Velt::InvalidInput; }
  virtual void listBlend() {}   // all that a surface lists but its associativity

protected:
  ~LoftDriver() = default;
};
