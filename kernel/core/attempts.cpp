/*
 * Tries the ways in order, each inside `guarded`, and returns the first success or one refusal
 * drawn from the failures.
 */
#include "attempts.h"

#include "budget.h"
#include "guarded.h"

#include <optional>

namespace kel {

Outcome tryWays(const std::vector<Way>& ways, const Check& check)
{
  Budget& budget = Budget::ofOperation();
  std::optional<Outcome> refusal;
  for (const Way& way : ways)
  {
    // The first way runs even on a spent budget, as there is no refusal yet.
    const bool isLate = refusal && budget.isSpent();
    Outcome result = guarded(way.name, [&] {
      return isLate ? outOfTimeFailure() : check ? check(way.make()) : way.make();
    });
    if (result.status == Velt::Ok)
      return result;
    budget.noteFailure();
    if (check)
      check(result);   // undoes what the way has written, if it was broken off before its check
    if (!refusal)
      refusal = std::move(result);
    else if (!refusal->isForUser && result.isForUser)
    {
      // The status stays that of the first failure.
      refusal->why = std::move(result.why);
      refusal->isForUser = true;
    }
  }
  // `refusal` is empty here only if `ways` was.
  return refusal ? std::move(*refusal) : internalFailure("there is no way");
}

}   // namespace kel
