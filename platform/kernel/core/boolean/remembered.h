// What operations on solids have lately come to. The steps behind a solid are worked out again and again: for every sample
// while a size is dragged, and whenever something changes between them. Most of them meet the shapes of the last time, and
// frozen shapes always come to the same. So do sizes and places, which is how a step that is built again meets its shapes.
#pragma once

#include "../outcome.h"

#include <optional>

namespace kel {

// Operations beside those of Combine.
enum Remembered : int { kJoinFlush = 3, kBox, kWedge, kFrustum, kSphere, kTorus, kPyramid, kTransform };

// An operation by a number of its own, and all faces, edges and values that its answer depends on. A null shape divides
// lists.
struct Question
{
  int operation;
  std::vector<TopoDS_Shape> shapes;
  std::vector<double> numbers = {};
};

std::optional<Outcome> recall(const Question& question);
void remember(Question question, const Outcome& answer);   // the latest, as long as they take some 50 MB at most
void forgetAll();

// The answer of `work`, which is asked only for what nobody remembers. Failures are tried again.
template<class F>
Outcome remembered(Question question, F&& work)
{
  if (std::optional<Outcome> known = recall(question))
    return std::move(*known);
  Outcome answer = work();
  if (answer.status == Velt::Ok)
    remember(std::move(question), answer);
  return answer;
}

}   // namespace kel
