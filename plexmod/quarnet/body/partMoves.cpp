/*
 * Gives all parts the same matrix and topology flag and passes them to the kernel in a single
 * call, so that they move together and not one after another. `triangles` selects mode 2 instead
 * of 0.
 */
#include "partMoves.h"

#include "hostHelpers.h"
#include "kelEdit.h"

#include <vector>

Velt::ErrorStatus moveParts(const VxArray<ENTITY*>& parts, const PartMove& move)
{
  constexpr int kOrdinary = 0, kWithTriangles = 2;
  std::vector<VxDbKel::BodySubentityTweakData> moves;
  for (ENTITY* const part : parts)
    moves.push_back({part, move.matrix, move.newTopology});
  // An option of the host for its modelling kernel. Ours ignores it.
  const bool option = hostInternalServices() && hostInternalServices()->tweakOption();
  return VxModeler::VxApp::tweakBodySubentities(moves.data(), static_cast<int>(moves.size()),
                                                move.triangles ? kWithTriangles : kOrdinary, option);
}
