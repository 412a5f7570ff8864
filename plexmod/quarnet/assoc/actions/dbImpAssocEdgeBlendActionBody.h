// dbImpAssocEdgeBlendActionBody.h
//
// The implementation classes of the actions that fillet or chamfer edges of a surface. These edges only exist until the surface is
// blended, so the surface is restored before the action runs again.
#pragma once

#include "assoc/dbImpAssocPathBasedSurfaceActionBody.h"
#include "dbAssocEdgeChamferActionBody.h"
#include "dbAssocEdgeFilletActionBody.h"

#include <memory>

class IVxDbAssocPersSubentManagerReevaluateCallback;
class VxDbImpSurface;

class VxDbImpAssocEdgeBlendActionBody : public VxDbImpAssocPathBasedSurfaceActionBody
{
public:
  using VxDbImpAssocPathBasedSurfaceActionBody::VxDbImpAssocPathBasedSurfaceActionBody;

  Velt::ErrorStatus setInputEdges(const VxArray<VxDbFullSubentPath>& edges);

  // Returns the place for a handle on an edge: the middle of the edge, and the directions from there into both faces. They are
  // those of the last evaluation.
  Velt::ErrorStatus getEdgeBlendHandleData(int index, VxGePoint3d& point, VxGeVector3d& first,
                                           VxGeVector3d& second) const;

  // Both false, because a surface that is edited in place may also be changed by the user.
  bool isChangingAgainstAssociativity() override { return false; }
  bool checkGeometriesAndRemoveSemiAssociativity() override { return false; }

  Velt::ErrorStatus collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds,
                                                        VxArray<UInt32>& persSubentIds) override;
  Velt::ErrorStatus clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner) override;
  Velt::ErrorStatus subErase(bool erasing) override;

protected:
  struct Blend
  {
    VxDbImpSurface& surface;
    const VxArray<VxDbSubentId*>& edges;
    const VxArray<VxDbSubentId>& baseFace;   // all pieces into which it was divided; empty for a fillet
    IVxDbAssocPersSubentManagerReevaluateCallback& names;
  };
  virtual std::optional<Velt::ErrorStatus> blend(const Blend& input) const = 0;

  std::optional<Velt::ErrorStatus> rebuild() override;
  void listFields(VxDbFields& fields) override;

  std::unique_ptr<VxDbAssocPersSubentId> m_baseFace;

private:
  struct Handle
  {
    VxGePoint3d point;
    VxGeVector3d first, second;
  };

  void findHandles(VxDbImpSurface& surface, const VxArray<VxDbSubentId*>& edges, const VxArray<VxDbSubentId>& baseFace);
  void nameRest(VxDbImpSurface& surface);
  void listBaseFace(VxDbFields& fields);

  VxArray<Handle> m_handles;
};

class VxDbImpAssocEdgeFilletActionBody : public VxDbImpAssocEdgeBlendActionBody
{
public:
  using VxDbImpAssocEdgeBlendActionBody::VxDbImpAssocEdgeBlendActionBody;

protected:
  std::optional<Velt::ErrorStatus> blend(const Blend& input) const override;
};

class VxDbImpAssocEdgeChamferActionBody : public VxDbImpAssocEdgeBlendActionBody
{
public:
  using VxDbImpAssocEdgeBlendActionBody::VxDbImpAssocEdgeBlendActionBody;

  Velt::ErrorStatus setBaseFace(const VxDbSubentId& face);

protected:
  std::optional<Velt::ErrorStatus> blend(const Blend& input) const override;
};
