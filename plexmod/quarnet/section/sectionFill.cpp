/*
 * Turns one cut face into an evaluated hatch. The public function checks the input and the
 * settings, finds the plane, and lets one helper set up the pattern and another add the edges of
 * the face as loops. The hatch stays in a local owner until the last step, so a failure on the way
 * deletes it and leaves the result array as it was.
 */
#include "sectionFill.h"

#include "dbImpHatch.h"
#include "dbSectionSettings.h"
#include "hostHelpers.h"

#include <memory>

using Velt::ErrorStatus;

namespace {

constexpr auto kFill = VxDbSectionSettings::kIntersectionFill;

std::unique_ptr<VxDbHatch> emptyHatch(const VxDbSectionSettings& settings, VxDbSectionSettings::SectionType type,
                                      const VxGePlane& plane)
{
  auto hatch = std::make_unique<VxDbHatch>();
  hatch->setNormal(plane.normal());
  // The elevation is measured from the origin along the normal: a plane through (0, 0, 5) with the
  // normal +Z has the elevation 5.
  hatch->setElevation(plane.pointOnPlane().asVector().dotProduct(plane.normal()));
  hatch->setHatchStyle(VxDbHatch::kNormal);
  VxDbHatch::HatchPatternType patternType = {};
  const wchar_t* pattern = nullptr;
  settings.getHatchPattern(type, kFill, patternType, pattern);
  const VxString name = pattern;
  if (patternType == VxDbHatch::kUserDefined)
    hatch->setPatternSpace(std::fabs(settings.hatchSpacing(type, kFill)));
  else
    hatch->setPatternScale(std::fabs(settings.hatchScale(type, kFill)));
  hatch->setPatternAngle(settings.hatchAngle(type, kFill));
  hatch->setPattern(patternType, name);
  return hatch;
}

bool appendLoops(VxDbHatch& hatch, VxDbEntity* region)
{
  VxArray<int> edgeCounts, loopTypes, edgeTypes;
  VxArray<void*> edges;
  if (VxDbHatchUtil::makeEdgesFromDbEntity(region, hatch.normal(), edgeCounts, loopTypes, edgeTypes, edges))
    return false;
  int next = 0;
  for (int loop = 0; loop < edgeCounts.length(); ++loop)
  {
    VxArray<void*> ofLoop;
    VxArray<int> types;
    // The edges of all loops follow each other in one list, so `next` is not reset between loops.
    // Counts of 4 and 3 give edges 0 to 3 to the first loop, and 4 to 6 to the second.
    for (const int end = next + edgeCounts[loop]; next < end; ++next)
    {
      ofLoop.append(edges[next]);
      types.append(edgeTypes[next]);
    }
    if (!ofLoop.isEmpty())
      hatch.appendLoop(loopTypes[loop], ofLoop, types);
  }
  return !edgeCounts.isEmpty();
}

}   // namespace

ErrorStatus createSectionFillHatch(VxDbEntity* region, const VxDbSectionSettings* settings, const VxGePlane* plane,
                                   bool live, VxArray<VxDbEntity*>& hatches)
{
  constexpr int kMostLines = 1000000, kTooDenseText = 15053;
  if (!region || !settings)
    return Velt::InvalidInput;
  const auto type = live ? VxDbSectionSettings::kLiveSection : settings->currentSectionType();
  if (!settings->hatchVisibility(type, kFill))
    return Velt::Ok;

  VxGePlane own;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  if (!plane && (region->getPlane(own, planarity) || planarity != VxDb::kPlanar))
    return Velt::InvalidInput;
  std::unique_ptr<VxDbHatch> hatch = emptyHatch(*settings, type, plane ? *plane : own);
  if (!appendLoops(*hatch, region))
    return Velt::InvalidInput;
  const bool isTooDense = hatch->impHatch()->estimateNumHatchLines() > kMostLines;
  // The estimate decides first, so a hatch of more than a million lines is never evaluated.
  if (const ErrorStatus status = isTooDense ? Velt::HatchTooDense : hatch->evaluateHatch())
  {
    showMessage(kTooDenseText);
    return status;
  }
  hatches.append(hatch.release());
  return Velt::Ok;
}
