// Exported functions that round and bevel edges. New faces take the colour and material of the history node that made
// them.
#include "kelEdit.h"

#include "blend/blendRequest.h"

#include "kelAttribs.h"

#include "dbColor.h"
#include "dbTypes.h"

using namespace kel;

namespace VxModeler::VxApp {

namespace {

// Holds references only, so a Look must not outlive the call whose arguments it was made from.
struct Look
{
  const VxCmColor& color;
  const VxDbObjectId& material;
};

// Common end of filleting and bevelling: commits the prepared outcome to the body, then gives the
// new faces their look. The request is moved from and cannot be used again.
ES compute(BlendRequest&& request, const Look& operand, const Look& node, bool* changed)
{
  if (changed)
    *changed = false;
  if (!request.body)
    return Velt::InvalidInput;
  // A failed commit returns before any face is recoloured, and `changed` remains false.
  if (const ES status = commit(*request.body, std::move(request.outcome)); status != Velt::Ok)
    return status;
  if (changed)
    *changed = true;
  for (const BlendRecord& blend : request.body->blends)
  {
    // Only a node look that differs from the operand's is written to the faces. With a red operand
    // and a red node, no colour is set; with a blue node, each blend face becomes blue. Material
    // is decided separately in the same way.
    if (node.color != operand.color)
      VxDbKel::setColor(blend.face, node.color);
    if (node.material != operand.material)
      VxDbKel::setMaterial(blend.face, node.material.handle());
  }
  joinWithFormerBlends(*request.body);
  return Velt::Ok;
}

}   // namespace

ES FilletEdges::compute(const VxArray<EDGE*>& edges, const VxArray<double>& radii, const VxArray<double>& startSetbacks,
                        const VxArray<double>& endSetbacks, const VxCmColor& operandColor, const VxCmColor& nodeColor,
                        const VxDbObjectId& operandMaterial, const VxDbObjectId& nodeMaterial, const VxArray<bool>*,
                        bool* changed)
{
  return VxApp::compute(requestFillets(edges, radii, startSetbacks, endSetbacks), {operandColor, operandMaterial},
                        {nodeColor, nodeMaterial}, changed);
}

ES ChamferEdges::compute(const VxArray<VxGeChamferParam>& params, const VxCmColor& operandColor,
                         const VxCmColor& nodeColor, const VxDbObjectId& operandMaterial,
                         const VxDbObjectId& nodeMaterial, bool* changed)
{
  return VxApp::compute(requestChamfers(params), {operandColor, operandMaterial}, {nodeColor, nodeMaterial}, changed);
}

}   // namespace VxModeler::VxApp
