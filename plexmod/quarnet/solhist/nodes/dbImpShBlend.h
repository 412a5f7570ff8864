// dbImpShBlend.h
//
// The base of fillets and chamfers: a list of edges, by their persistent names in the drawing. After a change of
// earlier steps a name may stand for several edges, or for none.
#pragma once

#include "dbImpShOperation.h"

#include <functional>

class EDGE;
class FACE;
namespace VxDbKel {
class BlendAnnotations;
}

class VxDbImpShBlend : public VxDbImpShOperation
{
public:
  using VxDbImpShOperation::VxDbImpShOperation;

  Velt::ErrorStatus setEdges(BODY* body, const VxArray<EDGE*>& edges);   // the edges must belong to `body`
  int numEdges() const { return m_edges.length(); }
  // Returns the place for a handle of the blend of one edge: the middle of the edge, and the unit vectors from there
  // into the adjacent faces.
  Velt::ErrorStatus getHandleData(int edge, VxGePoint3d& point, VxGeVector3d& first, VxGeVector3d& second) const;

protected:
  void listEdges(VxDbFields& fields);
  VxArray<PartId*> partIds() override;

  // Calls `work` so that the new faces get names from the edges that they replace.
  using Work = std::function<Velt::ErrorStatus(VxDbKel::BlendAnnotations& annotations, bool& changed)>;
  Velt::ErrorStatus blend(BODY* body, const Work& work);

  virtual PartId baseFace() const { return 0; }

  VxArray<PartId> m_edges;
};
