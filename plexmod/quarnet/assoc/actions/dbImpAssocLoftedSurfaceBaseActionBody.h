// dbImpAssocLoftedSurfaceBaseActionBody.h
//
// The base of the actions behind lofts and networks. Their parameters are the sections, then the guides, then one path, which may
// be empty. So a section or guide has the same index as its continuity and its bulge.
#pragma once

#include "assoc/dbImpAssocLegacySurfaceActionBody.h"
#include "dbAssocLoftedSurfaceActionBody.h"
#include "dbAssocNetworkSurfaceActionBody.h"
#include "surfaces/lofts/loftDrivingAction.h"

#include <functional>

// Shares the handling of inputs and values between the actions for lofts and for networks. The
// base stores the inputs as ordered parameters, replaces them on request and hands them out as
// profiles through LoftDrivingAction. The two derived classes supply the type of the surface, the
// rebuilding and the listing of fields. The loft also accepts points as sections and gives access
// to the continuity and bulge at its ends.
class VxDbImpLoftedSurface;

// Derives from two bases, so a pointer to its LoftDrivingAction part may have a different address
// than the body. Convert between them with C++ casts, not through void pointers.
class VxDbImpAssocLoftedSurfaceBaseActionBody : public VxDbImpAssocLegacySurfaceActionBody, public LoftDrivingAction
{
public:
  using VxDbImpAssocLegacySurfaceActionBody::VxDbImpAssocLegacySurfaceActionBody;
  using ProfileType = VxDbAssocLoftedSurfaceActionBody::ProfileType;
  using Texts = VxArray<VxString>;

  // --- inputs. A semi-associative action keeps whole curves and points as constants.

  Velt::ErrorStatus setSurfaceAndInputPath(const VxDbObjectId& surface, const VxArray<VxDbPathRef>& sections,
                                           const VxArray<VxDbPathRef>& guides, const VxDbPathRef& path);
  // Opens every owned parameter and compares its name at each call, because the number is not
  // stored. Call it once before a loop.
  int numCrossSections() const;
  int numGuides() const;

  // Each replaces one input by the geometry of an entity. Only the first and the last section can be points.
  Velt::ErrorStatus updateCrossSection(int index, const VxDbEntity* entity) override;
  // The index starts at 0 with the first guide and does not include the sections.
  Velt::ErrorStatus updateGuide(int index, const VxDbEntity* entity) override;
  Velt::ErrorStatus updatePath(const VxDbEntity* entity) override;

  // --- values

  Velt::ErrorStatus setContinuityArray(const VxArray<int>& values, const Texts& expressions, const Texts& evaluatorIds);
  Velt::ErrorStatus setBulgeArray(const VxArray<double>& values, const Texts& expressions, const Texts& evaluatorIds);
  // The arrays are replaced even if the status is an error.
  Velt::ErrorStatus getContinuityArray(VxArray<int>& values, Texts& expressions, Texts& evaluatorIds) const;
  Velt::ErrorStatus getBulgeArray(VxArray<double>& values, Texts& expressions, Texts& evaluatorIds) const;

  // The type selects the first or last section or guide, not an arbitrary one. Use the arrays for
  // those between.
  Velt::ErrorStatus getContinuity(ProfileType type, int& continuity, VxString& expression, VxString& evaluatorId) const;
  // Changes an existing value. If the present one cannot be read, the result is InvalidInput and
  // nothing is set.
  Velt::ErrorStatus setContinuity(ProfileType type, int continuity, const VxString& expression,
                                  const VxString& evaluatorId);
  Velt::ErrorStatus getBulge(ProfileType type, double& bulge, VxString& expression, VxString& evaluatorId) const;
  Velt::ErrorStatus setBulge(ProfileType type, double bulge, const VxString& expression, const VxString& evaluatorId);

  // --- for the surface

  bool isFullyAssociative() const override { return !isSemiAssociative(); }
  // Fills sections and guides in the order of the parameters. Empty inputs are left out, so a
  // position in these arrays need not be the index of the parameter.
  Velt::ErrorStatus getProfiles(LoftProfiles& sections, LoftProfiles& guides,
                                VxDbLoftProfileData*& path) const override;
  Velt::ErrorStatus getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities) override;
  void list() override;

protected:
  // The name decides the role of the input. Add the sections first, then the guides, then the
  // path, because later access goes by position.
  Velt::ErrorStatus addInput(const VxDbGeomRef& input, const wchar_t* name);
  Velt::ErrorStatus addInputs(const VxArray<VxDbPathRef>& guides, const VxDbPathRef& path);

  using Create = std::function<Velt::ErrorStatus()>;
  // Runs create, directly or between removing and restoring a mirroring. It may change the
  // profiles, so create has to refer to the same set.
  static Velt::ErrorStatus createAnew(VxDbImpLoftedSurface& shape, LoftProfileSet& profiles, const Create& create);

  // Called by list after the surface was listed and before the values, so a derived class can
  // print its own lines there.
  virtual void listHeading() {}

private:
  int count(const wchar_t* name) const;
  // Returns -1 for an unknown type, and for the last guide if there are none.
  int indexOf(ProfileType type) const;
  Velt::ErrorStatus updateCurve(int index, const VxDbEntity* entity);
  Velt::ErrorStatus getValue(const wchar_t* name, ProfileType type, VxDbEvalVariant& value, VxString& expression,
                             VxString& evaluatorId) const;
  Velt::ErrorStatus setValue(const wchar_t* name, ProfileType type, const VxDbEvalVariant& value,
                             const VxString& expression, const VxString& evaluatorId);
};

// The using declaration keeps the base's setSurfaceAndInputPath for sections that are all paths.
// Without it, the overload below, which takes pointers so that points and paths can be mixed,
// would hide it.
class VxDbImpAssocLoftedSurfaceActionBody : public VxDbImpAssocLoftedSurfaceBaseActionBody
{
public:
  using VxDbImpAssocLoftedSurfaceBaseActionBody::setSurfaceAndInputPath;
  using VxDbImpAssocLoftedSurfaceBaseActionBody::VxDbImpAssocLoftedSurfaceBaseActionBody;

  // Sections may be points.
  Velt::ErrorStatus setSurfaceAndInputPath(const VxDbObjectId& surface, const VxArray<VxDbGeomRef*>& sections,
                                           const VxArray<VxDbPathRef>& guides, const VxDbPathRef& path);

  VxDbLoftedSurface::LoftSurfaceType loftSurfaceType() const override { return VxDbLoftedSurface::kLoftSurf; }
  int endContinuity(End end) const override;
  Velt::ErrorStatus setEndContinuity(End end, int continuity) override;
  double endBulge(End end) const override;
  Velt::ErrorStatus setEndBulge(End end, double bulge) override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;
};

// Unlike the loft, it does not override the functions for the continuity and bulge of the ends, so
// those of LoftDrivingAction apply.
class VxDbImpAssocNetworkSurfaceActionBody : public VxDbImpAssocLoftedSurfaceBaseActionBody
{
public:
  using VxDbImpAssocLoftedSurfaceBaseActionBody::VxDbImpAssocLoftedSurfaceBaseActionBody;

  VxDbLoftedSurface::LoftSurfaceType loftSurfaceType() const override { return VxDbLoftedSurface::kLoftNetworkSurf; }

protected:
  void listHeading() override;
  std::optional<Velt::ErrorStatus> rebuild() override;   // does not change the surface if there are no usable curves
  void listFields(VxDbFields& fields) override;
};
