// Runs operations that can be done in several ways.
//
// The engine often fails because of some coincidence in its input, and each way of editing faces suits other bodies. So an
// operation lists its ways, and they are tried in order until one leads to a sound result:
//
//   return tryWays({{"surfaces leant", lean}, {"corners carried", carry}}, editCheck(body));
//
// A way is an ordinary function from shapes to an Outcome. It knows nothing of the others, and may itself have ways inside.
// Whatever it throws counts as its failure.
//
// The journal lists every way below its operation, with its result and the time it took. If all ways fail, the user is told the
// first reason that was written for users (see `failure` and `internalFailure` in outcome.h). If there is none, `withReason` can
// supply one.
//
// Once the operation's budget is spent (budget.h), no further way is begun. So the ways that succeed most often come first.
#pragma once

#include "outcome.h"

#include <functional>
#include <vector>

namespace kel {

struct Way
{
  const char* name;   // for the journal
  std::function<Outcome()> make;
};

// Checks the result of a way: returns it, possibly corrected, or a failure. After a failure, it undoes what the way has written
// into the body.
using Check = std::function<Outcome(Outcome)>;

Outcome tryWays(const std::vector<Way>& ways, const Check& check = {});

}   // namespace kel
