#include "repair.h"

#include "../shape/copied.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "sheets.h"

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
  Outcome copy = copied(body, true);

  ShapeFix_Shape engine(copy.shape);
  engine.Perform();
  Outcome mended;
  mended.shape = bodyForm(engine.Shape());
  mended.history = engine.Context()->History();
  mended.sameEntities = true;
  Outcome result = then(std::move(copy), std::move(mended));

  // A solid whose faces are right may still be open by a hair or inside out.
  if (kindOf(body) == BodyKind::solid && !flawOf(result.shape).empty())
  {
    Outcome solid = solidOf(sheetOf(result.shape).shape);
    result = then(std::move(result), std::move(solid));
  }
  return accept(std::move(result));
}

}   // namespace kel
