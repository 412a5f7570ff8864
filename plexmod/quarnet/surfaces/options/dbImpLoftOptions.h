// dbImpLoftOptions.h
//
// The settings of a loft, and the checks of its inputs. Periodic lofts are closed, and ruled lofts are never periodic.
// The setters of the public class ensure this (dbLoftOptions.h); checkOptions corrects options that were set in other
// ways.
#pragma once

#include "dbLoftOptions.h"

class VxDbFields;
class VxDbLoftProfileData;
class VxDbObject;

struct VxDbImpLoftOptions
{
  double draftStart = M_PI_2, draftEnd = M_PI_2;
  double draftStartMag = 0, draftEndMag = 0;
  bool arcLengthParam = false;
  bool noTwist = true;
  bool alignDirection = true;
  bool simplify = true;
  bool closed = false;
  bool periodic = false;   // smooth where the ends meet
  bool solid = false;
  bool ruled = false;
  bool virtualGuide = true;
  VxDbLoftOptions::NormalOption normal = VxDbLoftOptions::kNoNormal;

  // --- checks. They return a status and, if displayErrorMessages is set, show a message. They set `closed` if the
  // inputs close the loft.

  using Profiles = VxArray<VxDbLoftProfileData*>;
  QUARNET_API Velt::ErrorStatus checkOptions(bool displayErrorMessages);
  Velt::ErrorStatus checkLoftProfiles(const Profiles& sections, const Profiles& guides, const VxDbLoftProfileData* path,
                                      bool displayErrorMessages);
  Velt::ErrorStatus checkCrossSectionProfiles(const Profiles& sections, bool displayErrorMessages);
  QUARNET_API static Velt::ErrorStatus checkGuideProfiles(const Profiles& guides, bool displayErrorMessages);
  QUARNET_API static Velt::ErrorStatus checkPathProfile(const VxDbLoftProfileData* path, bool displayErrorMessages);

  void listFields(VxDbFields& fields);   // all but `periodic`, which is stored in the owner's extended data
  void readPeriodicXData(const VxDbObject& owner);
  Velt::ErrorStatus writePeriodicXData(VxDbObject& owner) const;

private:
  Velt::ErrorStatus checkInputs(const Profiles& sections, const Profiles& guides, const VxDbLoftProfileData* path,
                                bool displayErrorMessages);
};
