/*
 * Runs ways of doing an edit in order until one gives a result that is accepted and whose faces do
 * not collide; later ways are then never started.
 */
#include "attempts.h"

#include "collisions.h"

#include "../solid/soundness.h"

#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>

namespace kel {

Outcome firstSound(const TopoDS_Shape& body, std::initializer_list<std::function<Outcome()>> ways)
{
  Outcome first;
  for (const auto& way : ways)
  {
    Outcome result;
    try
    {
      // Where signal handling is set up, a crash in the engine arrives below as a
      // Standard_Failure, and the next way still gets its turn.
      OCC_CATCH_SIGNALS
      result = accept(way(), {body});
      if (result.status == Velt::Ok && facesCollide(result.shape, body))
        result = failure("faces would pass each other");
    }
    catch (const Standard_Failure& error)
    {
      result = failure(error.GetMessageString());
    }
    if (result.status == Velt::Ok)
      return result;
    // Only failures are stored here, so Ok means that none has been kept yet.
    if (first.status == Velt::Ok)
      first = std::move(result);
  }
  return first;
}

}   // namespace kel
