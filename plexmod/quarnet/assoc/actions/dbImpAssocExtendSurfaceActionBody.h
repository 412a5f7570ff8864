// dbImpAssocExtendSurfaceActionBody.h
//
// The implementation class of the action that extends a surface. The option is a combination of bits of
// VxDbSurface::EdgeExtensionType. A negative value means no bits.
#pragma once

#include "assoc/dbImpAssocPathBasedSurfaceActionBody.h"
#include "dbAssocExtendSurfaceActionBody.h"

class VxDbImpAssocExtendSurfaceActionBody : public VxDbImpAssocPathBasedSurfaceActionBody
{
public:
  using VxDbImpAssocPathBasedSurfaceActionBody::VxDbImpAssocPathBasedSurfaceActionBody;

  // The edges must be of one entity.
  Velt::ErrorStatus setSurfaceAndInput(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& edges, Int32 option);
  Int32 option() const { return m_option; }

  // Both false for a surface that is extended in place, because the user may change that, too.
  bool isChangingAgainstAssociativity() override;
  bool checkGeometriesAndRemoveSemiAssociativity() override;
  void list() override;

protected:
  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

private:
  bool has(VxDbSurface::EdgeExtensionType bit) const { return m_option > 0 && (m_option & bit); }
  Velt::ErrorStatus getEdges(VxArray<VxDbFullSubentPath>& edges) const;
  Velt::ErrorStatus rebuildExtension(VxDbSurface& surface, const VxArray<VxDbFullSubentPath>& edges, double distance);
  Velt::ErrorStatus extendInPlace(VxDbSurface& surface, const VxArray<VxDbFullSubentPath>& edges, double distance);

  Int32 m_option = 0;
};
