#include "repair.h"

#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "sheets.h"

#include <BRepBuilderAPI_Copy.hxx>
#include <BRepTools_ReShape.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeFix_Shape.hxx>

namespace kel {

Outcome repair(const TopoDS_Shape& body)
{
  Outcome same;
  same.shape = body;
  same.sameEntities = true;
  if (flawOf(body).empty())
    return same;

  // The engine mends in place.
  BRepBuilderAPI_Copy copy(body);
  Outcome copied;
  copied.shape = copy.Shape();
  copied.history = historyOfCopies(body, copy);
  copied.sameEntities = true;

  ShapeFix_Shape engine(copied.shape);
  engine.Perform();
  Outcome mended;
  mended.shape = bodyForm(engine.Shape());
  mended.history = engine.Context()->History();
  mended.sameEntities = true;
  Outcome result = then(std::move(copied), std::move(mended));

  // A solid whose faces are right may still be open by a hair or inside out.
  if (kindOf(body) == BodyKind::solid && !flawOf(result.shape).empty())
  {
    Outcome solid = solidOf(sheetOf(result.shape).shape);
    result = then(std::move(result), std::move(solid));
  }
  return accept(std::move(result));
}

}   // namespace kel
