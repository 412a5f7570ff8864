// dbImpAssocSweptSurfaceActionBody.h
//
// The implementation class of the action behind a swept surface. It has no grips of its own.
#pragma once

#include "assoc/dbImpAssocLegacySurfaceActionBody.h"
#include "dbAssocSweptSurfaceActionBody.h"

// Takes a profile and a path as its inputs, and leaves to the overrides how the surface is rebuilt
// from them and which fields are filed.
class VxDbImpAssocSweptSurfaceActionBody : public VxDbImpAssocLegacySurfaceActionBody
{
public:
  using VxDbImpAssocLegacySurfaceActionBody::VxDbImpAssocLegacySurfaceActionBody;

  Velt::ErrorStatus setSurfaceAndInputPath(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                           const VxDbPathRef& path);
  Velt::ErrorStatus getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities) override;
  // Both overloads answer NothingToOffer whatever is passed, so the versions of the base class are
  // not reached and nothing is moved.
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>&, const VxGeVector3d&, int) override
  {
    return Velt::NothingToOffer;
  }
  Velt::ErrorStatus moveGripPoints(const VxArray<int>&, const VxGeVector3d&) override { return Velt::NothingToOffer; }

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;
};
