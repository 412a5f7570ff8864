// dbLoftOptions.h
//
// Options for surfaces and solids that are lofted through cross sections. Copies are independent of each other.
#pragma once

#include "dbEntity.h"
#include "quarnetApi.h"

#include <memory>

struct VxDbImpLoftOptions;
class VxRxMemberCollectionBuilder;

class QUARNET_API VxDbLoftOptions
{
public:
  // The cross sections that the surface leaves at right angles.
  enum NormalOption : Int32 {
    kNoNormal = 0,
    kFirstNormal = 1,
    kLastNormal = 2,
    kEndsNormal = 3,
    kAllNormal = 4,
    kUseDraftAngles = 5   // the draft angles apply instead
  };

  VxDbLoftOptions();
  VxDbLoftOptions(const VxDbLoftOptions& other);
  VxDbLoftOptions& operator=(const VxDbLoftOptions& other);
  ~VxDbLoftOptions();

  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  double draftStart() const;   // an angle in radians, like draftEnd
  void setDraftStart(double angle);
  double draftEnd() const;
  void setDraftEnd(double angle);
  double draftStartMag() const;
  void setDraftStartMag(double magnitude);
  double draftEndMag() const;
  void setDraftEndMag(double magnitude);
  bool arcLengthParam() const;
  void setArcLengthParam(bool value);
  bool noTwist() const;
  void setNoTwist(bool value);
  bool alignDirection() const;
  void setAlignDirection(bool value);
  bool simplify() const;
  void setSimplify(bool value);
  bool virtualGuide() const;
  void setVirtualGuide(bool value);
  NormalOption normal() const;
  void setNormal(NormalOption normal);

  // Setting one of these also changes those that contradict it.
  bool closed() const;
  void setClosed(bool value);
  bool periodic() const;
  void setPeriodic(bool value);
  bool ruled() const;
  void setRuled(bool value);

  // Read the options from the settings of the working drawing, or write them there. KernelFailure if there is none.
  // Options that contradict each other are corrected after reading.
  Velt::ErrorStatus setOptionsFromSysvars();
  Velt::ErrorStatus setSysvarsFromOptions() const;
  // Corrects options that contradict each other. InvalidInput if there were any.
  Velt::ErrorStatus checkOptions(bool displayErrorMessages);

  // Checks of the entities for a loft. The flags describe the cross sections, and are also set if the check fails.
  // `path` may be null.
  Velt::ErrorStatus checkLoftCurves(const VxArray<VxDbEntity*>& sections, const VxArray<VxDbEntity*>& guides,
                                    VxDbEntity* path, bool& allOpen, bool& allClosed, bool& allPlanar,
                                    bool displayErrorMessages);
  Velt::ErrorStatus checkCrossSectionCurves(const VxArray<VxDbEntity*>& sections, bool& allOpen, bool& allClosed,
                                            bool& allPlanar, bool displayErrorMessages);
  Velt::ErrorStatus checkGuideCurves(const VxArray<VxDbEntity*>& guides, bool displayErrorMessages);
  Velt::ErrorStatus checkPathCurve(VxDbEntity* path, bool displayErrorMessages);

  const VxDbImpLoftOptions& record() const { return *m_imp; }
  VxDbImpLoftOptions& record() { return *m_imp; }

private:
  std::unique_ptr<VxDbImpLoftOptions> m_imp;
};
