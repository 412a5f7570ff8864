// dbImpExtrudedSurface.h
//
// Implementations of VxDbExtrudedSurface and VxDbSweptSurface. The stored profile has been moved to the path, but not
// rotated by the align angle: that is done whenever a shape is built.
#pragma once

#include "dbExtrudedSurface.h"
#include "dbSweptSurface.h"
#include "surfaces/fromProfiles/dbImpProfileSurface.h"
#include "sweepInputs.h"

struct SweptSurfaceInputs : SweepInputs
{
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix);   // also scales the lengths in the options
  Velt::ErrorStatus build(KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile);
};

class VxDbImpSweepSurface : public VxDbImpProfileSurface<SweptSurfaceInputs>
{
public:
  using VxDbImpProfileSurface::VxDbImpProfileSurface;

  const VxDbImpSweepOptions& options() const { return inputs().options; }
  VxDb3dProfile* sweepProfile() const;   // new, or null
  // With updatesAction, the values are also passed on to the action that makes the surface.
  Velt::ErrorStatus setSweepOptions(const VxDbImpSweepOptions& options, bool updatesAction);
  Velt::ErrorStatus decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                     VxDbObjectId& replacementId, bool& exchangeXData) override;
};

class VxDbImpExtrudedSurface : public VxDbImpSweepSurface
{
public:
  using VxDbImpSweepSurface::VxDbImpSweepSurface;

  Velt::ErrorStatus createExtrudedSurface(const VxDbEntity* profile, const VxGeVector3d& vector,
                                          const VxDbImpSweepOptions& options);
  const VxGeVector3d& vector() const { return inputs().direction; }
  Velt::ErrorStatus setExtrude(const VxGeVector3d& vector, const VxDbImpSweepOptions& options, bool updatesAction);
  Velt::ErrorStatus setHeight(double height, bool updatesAction);

  void list() override;

protected:
  void passSizesToAction() override;
  const wchar_t* className() const override { return L"VxDbExtrudedSurface"; }
  void listInputs(VxDbFields& fields) override;
};

class VxDbImpSweptSurface : public VxDbImpSweepSurface
{
public:
  using VxDbImpSweepSurface::VxDbImpSweepSurface;

  // isUpdate: copies of profile and path replace those of the surface, and the frames in the options are adapted to them.
  Velt::ErrorStatus createSweptSurface(const VxDbEntity* profile, const VxDbEntity* path,
                                       const VxDbImpSweepOptions& options, bool isUpdate = false);

  void list() override;

protected:
  void passSizesToAction() override;
  const wchar_t* className() const override { return L"VxDbSweptSurface"; }
  void listInputs(VxDbFields& fields) override;
};
