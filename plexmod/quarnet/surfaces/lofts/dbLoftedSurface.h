// dbLoftedSurface.h
//
// A surface through given curves. There are three kinds: lofts through cross sections, with guides or a path if wanted;
// networks, whose curves in one direction are the cross sections and in the other the guides; and blends between edges of
// other surfaces. A lofted surface stores copies of the curves and is rebuilt from them. If a change fails, the surface
// stays as it was.
//
// Continuity and magnitude at its ends belong to the action that drives the surface. Without one they cannot be read or
// set.
#pragma once

#include "surfaces/dbSurface.h"

class VxDbImpLoftedSurface;
class VxDbLoftOptions;
class VxDbLoftProfile;

class QUARNET_API VxDbLoftedSurface : public VxDbSurface
{
  QUARNET_CLASS_WITH_IMP(VxDbLoftedSurface, VxDbSurface, VxDbImpLoftedSurface)
  QUARNET_CLASS_ID(0x57988A57, 0x1C6F, 0x4E42, {0xA6, 0x4D, 0x7E, 0x32, 0x1A, 0xB3, 0xCD, 0x1F})
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  enum LoftSurfaceType : Int32 { kLoftSurf = 0, kLoftBlendSurf = 1, kLoftNetworkSurf = 2 };

  virtual bool isDependent() const { return false; }

  // Copies the given curves. `path` may be null.
  virtual Velt::ErrorStatus createLoftedSurface(const VxArray<VxDbEntity*>& sections,
                                                const VxArray<VxDbEntity*>& guides, VxDbEntity* path,
                                                VxDbLoftOptions& options);

  int numCrossSections() const;
  int numGuideCurves() const;
  VxDbEntity* getCrossSection(int index) const;   // owned by the surface; null if there is none
  VxDbEntity* getGuideCurve(int index) const;
  VxDbEntity* getPathEntity() const;

  // Return new profiles, which the caller owns. Arrays are appended to, not cleared.
  VxDbLoftProfile* crossSection(int index) const;
  VxDbLoftProfile* guide(int index) const;
  VxDbLoftProfile* path() const;
  void getCrossSections(VxArray<VxDbLoftProfile*>& sections) const;
  void getGuides(VxArray<VxDbLoftProfile*>& guides) const;

  void getLoftOptions(VxDbLoftOptions& options) const;
  Velt::ErrorStatus setLoftOptions(const VxDbLoftOptions& options);   // InvalidInput for blends and networks
  LoftSurfaceType loftSurfaceType() const;

  // At the first or last cross section or, if ofSections is false, at the first or last guide: the continuity to neighbouring
  // faces, from 0 to 2, and its magnitude, which says how far into the surface it has an effect.
  int startContinuity(bool ofSections) const;
  Velt::ErrorStatus setStartContinuity(int continuity, bool ofSections);
  int endContinuity(bool ofSections) const;
  Velt::ErrorStatus setEndContinuity(int continuity, bool ofSections);
  double startMagnitude(bool ofSections) const;
  Velt::ErrorStatus setStartMagnitude(double magnitude, bool ofSections);
  double endMagnitude(bool ofSections) const;
  Velt::ErrorStatus setEndMagnitude(double magnitude, bool ofSections);
};

// How the surface leaves its cross sections: the values of VxDbLoftOptions::NormalOption, and ruled.
enum LoftedSurfaceNormalEnum : Int32 {
  kLoftedSurfaceSmooth = 0,
  kLoftedSurfaceFirstNormal = 1,
  kLoftedSurfaceLastNormal = 2,
  kLoftedSurfaceEndsNormal = 3,
  kLoftedSurfaceAllNormal = 4,
  kLoftedSurfaceUseDraftAngles = 5,
  kLoftedSurfaceRuled = 6
};

// Continuity to a neighbouring face. The second list is for ends in a point, where there is no curvature to continue.
enum ContinuityEnum : Int32 { kPositionG0 = 0, kTangentG1 = 1, kCurvatureG2 = 2 };
enum class ContinuityNoG2Enum : Int32 { kPositionG0 = 0, kTangentG1 = 1 };
