#include "sectionFill.h"

#include "dbImpHatch.h"
#include "dbSectionSettings.h"
#include "hostHelpers.h"

#include <memory>

using Velt::ErrorStatus;

ErrorStatus createSectionFillHatch(VxDbEntity* region, const VxDbSectionSettings* settings, const VxGePlane* plane,
                                   bool live, VxArray<VxDbEntity*>& hatches)
{
  constexpr int mostLines = 1000000, tooDenseText = 15053;
  constexpr auto tooDense = ErrorStatus(420);
  constexpr auto fill = VxDbSectionSettings::kIntersectionFill;
  if (!region || !settings)
    return Velt::InvalidInput;
  const auto type = live ? VxDbSectionSettings::kLiveSection : settings->currentSectionType();
  if (!settings->hatchVisibility(type, fill))
    return Velt::Ok;

  VxGePlane own;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  if (!plane && (region->getPlane(own, planarity) || planarity != VxDb::kPlanar))
    return Velt::InvalidInput;
  const VxGePlane& on = plane ? *plane : own;
  VxArray<int> edgeCounts, loopTypes, edgeTypes;
  VxArray<void*> edges;
  if (VxDbHatchUtil::makeEdgesFromDbEntity(region, on.normal(), edgeCounts, loopTypes, edgeTypes, edges) ||
      edgeCounts.isEmpty())
    return Velt::InvalidInput;

  auto hatch = std::make_unique<VxDbHatch>();
  hatch->setNormal(on.normal());
  hatch->setElevation(on.pointOnPlane().asVector().dotProduct(on.normal()));
  hatch->setHatchStyle(VxDbHatch::kNormal);
  VxDbHatch::HatchPatternType patternType = {};
  const wchar_t* pattern = nullptr;
  settings->getHatchPattern(type, fill, patternType, pattern);
  const VxString name = pattern;
  if (patternType == VxDbHatch::kUserDefined)
    hatch->setPatternSpace(std::fabs(settings->hatchSpacing(type, fill)));
  else
    hatch->setPatternScale(std::fabs(settings->hatchScale(type, fill)));
  hatch->setPatternAngle(settings->hatchAngle(type, fill));
  hatch->setPattern(patternType, name);

  int next = 0;
  for (int loop = 0; loop < edgeCounts.length(); ++loop)
  {
    VxArray<void*> ofLoop;
    VxArray<int> types;
    for (const int end = next + edgeCounts[loop]; next < end; ++next)
    {
      ofLoop.append(edges[next]);
      types.append(edgeTypes[next]);
    }
    if (!ofLoop.isEmpty())
      hatch->appendLoop(loopTypes[loop], ofLoop, types);
  }
  const bool isTooDense = hatch->impHatch()->estimateNumHatchLines() > mostLines;
  if (const ErrorStatus status = isTooDense ? tooDense : hatch->evaluateHatch())
  {
    showMessage(tooDenseText);
    return status;
  }
  hatches.append(hatch.release());
  return Velt::Ok;
}
