// dbImpShBlend.h
//
// What fillets and chamfers have in common: edges, known by their names in the drawing. One name may stand for several
// edges after a change in the steps before, or for none.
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

  Velt::ErrorStatus setEdges(BODY* body, const VxArray<EDGE*>& edges);   // of that body
  int numEdges() const { return m_edges.length(); }
  // Where to take hold of the blend of one edge: its middle, and the unit directions into the faces beside it.
  Velt::ErrorStatus getHandleData(int edge, VxGePoint3d& point, VxGeVector3d& first, VxGeVector3d& second) const;

protected:
  void listEdges(VxDbFields& fields);
  VxArray<PartId*> partIds() override;

  // Around the kernel's work, so that the new faces get names from the edges that they replace.
  using Work = std::function<Velt::ErrorStatus(VxDbKel::BlendAnnotations& annotations, bool& changed)>;
  Velt::ErrorStatus blend(BODY* body, const Work& work);

  virtual PartId baseFace() const { return 0; }

  VxArray<PartId> m_edges;
};
