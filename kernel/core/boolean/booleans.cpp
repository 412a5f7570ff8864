#include "booleans.h"

#include "attempts.h"
#include "budget.h"
#include "cuts.h"
#include "farFeatures.h"
#include "healing.h"
#include "perturbations.h"
#include "planar.h"
#include "spans.h"
#include "workpiece.h"

#include "../join/cleaning.h"
#include "../join/curvedFaceJoin.h"
#include "../shape/edgeSides.h"
#include "../shape/knownBoxes.h"
#include "../shape/shapes.h"
#include "../solid/sheets.h"
#include "../solid/stitch.h"
#include "../tolerances.h"

#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

bool applies(Combine operation, BodyKind blank, BodyKind tool)
{
  if ((blank != BodyKind::solid && blank != BodyKind::sheet) || (tool != BodyKind::solid && tool != BodyKind::sheet))
    return false;
  return blank == tool || operation == Combine::intersect ||
         (operation == Combine::subtract && tool == BodyKind::solid);
}

std::vector<Bnd_Box> boxesOf(const std::vector<TopoDS_Shape>& lumps)
{
  std::vector<Bnd_Box> boxes;
  for (const TopoDS_Shape& lump : lumps)
    boxes.push_back(boxOf(lump));
  return boxes;
}

// The lumps of one body: those whose boxes meet a lump of the other body, and all others.
struct Lumps
{
  std::vector<TopoDS_Shape> near, far;

  Lumps(const std::vector<TopoDS_Shape>& all, const std::vector<Bnd_Box>& boxes, const std::vector<Bnd_Box>& others)
  {
    for (size_t i = 0; i < all.size(); ++i)
      (std::any_of(others.begin(), others.end(), [&](const Bnd_Box& box) { return !boxes[i].IsOut(box); }) ? near : far)
        .push_back(all[i]);
  }
};

using Meeting = Outcome (*)(Combine, const TopoDS_Shape& blank, const TopoDS_Shape& tool, bool seamsStay);

// Combines two bodies without the features that are far from the other one, if there are many of these.
Outcome meetNearby(Meeting meet, Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  const FarFeatures own(blank, boxOf(tool)), others(tool, boxOf(blank));
  const bool areKept = operation != Combine::intersect, areOthersKept = operation == Combine::unite;
  const auto nearby = [&] {
    // A seam has to run between the holes, so seams are moved only after the far holes are back.
    const bool seamsStay = (areKept && own.areInCurvedFaces()) || (areOthersKept && others.areInCurvedFaces());
    Outcome met = own.putBack(meet(operation, own.restOfBody(), others.restOfBody(), seamsStay), areKept);
    met = others.putBack(std::move(met), areOthersKept);
    return seamsStay && met.status == Velt::Ok ? withoutNewDividingSeams(std::move(met), {blank, tool}) : met;
  };
  const auto whole = [&] { return meet(operation, blank, tool, false); };
  return own.areMany() || others.areMany() ? tryWays({{"where they are near", nearby}, {"whole", whole}}) : whole();
}

Outcome meetAnywhere(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, bool seamsStay)
{
  return runInCommonPose(blank, {tool}, [&](const Workpiece& piece) {
    return combinePerturbed(operation, piece.body, piece.parts[0], seamsStay);
  });
}

// Reduces the operands before `meet` combines them: unbounded sheets are cut to size, lumps that come near none of the other body
// are left out, and sheets that only meet at their borders are sewn.
Outcome combineBy(Meeting meet, Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  if (!applies(operation, kindOf(blank), kindOf(tool)))
    return failure("the operation does not apply to these kinds of bodies", Velt::NotApplicable);

  for (const TopoDS_Shape* operand : {&blank, &tool})
    if (const auto faces = entitiesOf(*operand, TopAbs_FACE); std::any_of(faces.begin(), faces.end(), isUnbounded))
    {
      const bool first = operand == &blank;
      if (const TopoDS_Shape& other = first ? tool : blank;
          operation == Combine::intersect && faces.size() == 1 && kindOf(other) == BodyKind::solid)
        return sectionByPlane(other, *operand);
      Outcome bounded = boundedTo(first ? tool : blank, *operand);
      Outcome result = combineBy(meet, operation, first ? bounded.shape : blank, first ? tool : bounded.shape);
      return then(std::move(bounded), std::move(result));
    }

  const KnownBoxes known{blank, tool};
  // Lumps that come near none of the other body do not change. They are left out, because the engine would work through all of them
  // each time.
  const std::vector<TopoDS_Shape> lumps = partsOf(blank), otherLumps = partsOf(tool);
  const std::vector<Bnd_Box> boxes = boxesOf(lumps), otherBoxes = boxesOf(otherLumps);
  Lumps own(lumps, boxes, otherBoxes);
  const Lumps others(otherLumps, otherBoxes, boxes);
  if (!own.far.empty() || !others.far.empty())
  {
    Outcome result(compoundOf({}));
    if (!own.near.empty() && !others.near.empty())
      result = combineBy(meet, operation, bodyForm(compoundOf(own.near)), bodyForm(compoundOf(others.near)));
    if (result.status != Velt::Ok || operation == Combine::intersect)
      return result;
    own.far.push_back(result.shape);
    if (operation == Combine::unite)
      own.far.insert(own.far.end(), others.far.begin(), others.far.end());
    result.shape = bodyForm(compoundOf(own.far));
    return result;
  }
  // Sew sheets that only meet at their borders. Callers unite the patches of a mesh one by one, and the engine would intersect all
  // of them each time.
  const bool sheets = kindOf(tool) == BodyKind::sheet && kindOf(blank) == BodyKind::sheet;
  const auto intersected = [&] { return meetNearby(meet, operation, blank, tool); };
  if (operation == Combine::unite && sheets)
  {
    const auto stitched = [&] {
      const Outcome joined = stitch(blank, tool, Contact::onlyAtFreeEdges);
      return joined.status == Velt::Ok ? joined : internalFailure(joined.why);
    };
    return tryWays({{"joined along their borders", stitched}, {"intersected", intersected}});
  }
  Outcome result = intersected();
  // Where two sheets touch in a line or a point, the engine may return a tiny common area. Leave it out.
  if (result.status == Velt::Ok && operation == Combine::intersect && sheets &&
      areaOf(result.shape) < kRounding * std::pow(std::min(sizeOf(blank), sizeOf(tool)), 2))
    result.shape = compoundOf({});
  // A sheet that only crosses the other one loses no area. Return it undivided.
  if (result.status == Velt::Ok && operation == Combine::subtract && sheets &&
      std::abs(areaChange(blank, result.shape)) < kSameVolume * areaOf(blank))
    return Outcome(blank);
  return result;
}

}   // namespace

Outcome combine(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  for (const TopoDS_Shape* body : {&blank, &tool})
    Budget::ofOperation().allowFor(countSpansPassed(*body), Budget::kStepsPerFace);
  return combineBy(meetAnywhere, operation, blank, tool);
}

Outcome combineInGivenPose(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  return combineBy(combinePerturbed, operation, blank, tool);
}

Outcome combineRegions(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(blank, TopAbs_FACE);
  const std::optional<gp_Pln> plane = faces.empty() ? std::nullopt : planeOf(TopoDS::Face(faces[0]));
  if (!plane)
    return failure("not a region", Velt::NotApplicable);
  Outcome own = orientedOnPlane(*plane, blank), other = orientedOnPlane(*plane, tool);
  if (own.status != Velt::Ok || other.status != Velt::Ok)
    return own.status != Velt::Ok ? own : other;
  Outcome result = combine(operation, own.shape, other.shape);
  own.history->Merge(other.history);
  return then(std::move(own), std::move(result));
}

std::vector<TopoDS_Shape> flushEdges(const Outcome& combined, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
                                     bool linesStay)
{
  TopTools_DataMapOfShapeInteger owners;
  int owner = 1;
  for (const TopoDS_Shape* operand : {&blank, &tool})
  {
    const auto claim = [&](const TopoDS_Shape& face) {
      if (int* known = owners.ChangeSeek(face))
        *known |= owner;
      else
        owners.Bind(face, owner);
    };
    for (const TopoDS_Shape& face : entitiesOf(*operand, TopAbs_FACE))
    {
      claim(face);
      if (!combined.history.IsNull())
        for (const TopoDS_Shape& part : combined.history->Modified(face))
          claim(part);
    }
    owner = 2;
  }

  const FacesAtEdges facesAt = facesAtEdges(combined.shape);
  std::vector<TopoDS_Shape> flush;
  for (int i = 1; i <= facesAt.Extent(); ++i)
  {
    const TopTools_ListOfShape& faces = facesAt(i);
    if (faces.Extent() != 2)
      continue;
    const int *one = owners.Seek(faces.First()), *other = owners.Seek(faces.Last());
    if (one && other && (*one | *other) == 3 && !(linesStay && (*one & *other & 1)) &&
        (lieOnOneSurface(TopoDS::Face(faces.First()), TopoDS::Face(faces.Last())) ||
         lieOnOneCurvedSurface(TopoDS::Edge(facesAt.FindKey(i)), TopoDS::Face(faces.First()),
                               TopoDS::Face(faces.Last()))))
      flush.push_back(facesAt.FindKey(i));
  }
  return flush;
}

}   // namespace kel
