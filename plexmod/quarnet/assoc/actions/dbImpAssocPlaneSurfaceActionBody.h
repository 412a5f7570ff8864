// dbImpAssocPlaneSurfaceActionBody.h
//
// The implementation class of the action behind a planar surface. The boundary is its only input path.
#pragma once

#include "assoc/dbImpAssocPathBasedSurfaceActionBody.h"
#include "dbAssocPlaneSurfaceActionBody.h"

class VxDbImpAssocPlaneSurfaceActionBody : public VxDbImpAssocPathBasedSurfaceActionBody
{
public:
  using VxDbImpAssocPathBasedSurfaceActionBody::VxDbImpAssocPathBasedSurfaceActionBody;

  Velt::ErrorStatus setSurfaceAndInputPath(const VxDbObjectId& surface, const VxDbPathRef& boundary);
  void list() override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

private:
  void nameParts(const VxArray<VxDbEntity*>& boundary);
};
