// dbBlendOptions.h
//
// Options of a blend between two profiles. Copies are independent of each other.
#pragma once

#include "geBase.h"
#include "quarnetApi.h"
#include "veltStatus.h"

#include <memory>

struct VxDbImpBlendOptions;

class QUARNET_API VxDbBlendOptions
{
public:
  // The mode has no effect on the shape.
  enum DriveModeType : Int32 { kDriveMode0 = 0, kDriveMode1 = 1, kDriveMode2 = 2 };

  VxDbBlendOptions();
  VxDbBlendOptions(const VxDbBlendOptions& other);
  VxDbBlendOptions& operator=(const VxDbBlendOptions& other);
  ~VxDbBlendOptions();

  bool simplify() const;
  Velt::ErrorStatus setSimplify(bool value);
  bool solid() const;
  Velt::ErrorStatus setSolid(bool value);
  UInt32 quality() const;
  Velt::ErrorStatus setQuality(UInt32 quality);

  // A plane for the blend, or null. The kernel ignores it. The options own what is returned.
  VxGePoint3d* coplanarPoint() const;
  Velt::ErrorStatus setCoplanarPoint(const VxGePoint3d* point);
  VxGeVector3d* coplanarDirection() const;
  Velt::ErrorStatus setCoplanarDirection(const VxGeVector3d* direction);

  DriveModeType driveMode() const;
  Velt::ErrorStatus setDriveMode(DriveModeType mode);   // InvalidInput for any other value

  const VxDbImpBlendOptions& record() const { return *m_imp; }
  VxDbImpBlendOptions& record() { return *m_imp; }

private:
  std::unique_ptr<VxDbImpBlendOptions> m_imp;
};
