// dbImpAssocEdgeBlendActionBody.h
//
// The working half of the actions that round edges of a surface or cut them off. The edges exist only until the surface is
// blended; before the action runs again, the surface is brought back to what it was.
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

  // Where a handle on an edge stands: its middle, and the ways from there into both faces. As of the last evaluation.
  Velt::ErrorStatus getEdgeBlendHandleData(int index, VxGePoint3d& point, VxGeVector3d& first,
                                           VxGeVector3d& second) const;

  // What is edited in place may be changed.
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
    const VxArray<VxDbSubentId>& baseFace;   // in as many pieces as it has come to; none for a fillet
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
