// The one frame for work that can be done in several ways.
//
// The engine stumbles over coincidences that have nothing to do with what is meant, and each way of editing faces is good
// for other bodies. So an operation lists its ways, and they are tried in order until one leads to a sound result:
//
//   return tryWays({{"surfaces leant", lean}, {"corners carried", carry}}, soundEdit(body));
//
// A way is an ordinary function from shapes to an Outcome. It knows nothing of the others, and may itself have ways inside.
// Whatever it throws counts as its failure.
//
// The journal lists every way under its operation, with what came of it and the time it took. A refusal gives the first
// reason that a user understands (see `failure` and `noWay`); where none of the ways had one, `orTell` has the last word.
//
// No way is begun once the operation's budget is spent (budget.h). So ways stand in the order in which they succeed most often.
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

// Looks at what a way has made: the result itself, maybe put right, or a failure. After a failure it takes back what the way
// has written into the body.
using Check = std::function<Outcome(Outcome)>;

Outcome tryWays(const std::vector<Way>& ways, const Check& check = {});

}   // namespace kel
