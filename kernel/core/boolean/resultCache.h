// A cache of recent results of operations on solids. The history of a solid is evaluated again and again: for each position while a
// dimension is dragged, and whenever one of its steps changes. Most steps then get the same shapes as last time, and since shapes
// never change, their results are the same, too. Primitives are cached by sizes and positions, so that a step that is built again
// also gets the same shapes.
#pragma once

#include "../outcome.h"

#include <optional>

namespace kel {

// Cached operations other than those of Combine, whose numbers they continue.
enum CachedOperation : int { kJoinFlush = 3, kBox, kWedge, kFrustum, kSphere, kTorus, kPyramid, kTransform };

// The key of a cached result: the number of the operation, and all faces, edges and values on which the result depends. A null
// shape separates lists.
struct CacheKey
{
  int operation;
  std::vector<TopoDS_Shape> shapes;
  std::vector<double> numbers = {};
};

std::optional<Outcome> findInCache(const CacheKey& key);
void addToCache(CacheKey key, const Outcome& answer);   // keeps the latest results, up to about 50 MB
void clearResultCache();

// Returns the cached result, or that of `work` if there is none. Failures are not cached.
template<class F>
Outcome cachedOr(CacheKey key, F&& work)
{
  if (std::optional<Outcome> known = findInCache(key))
    return std::move(*known);
  Outcome answer = work();
  if (answer.status == Velt::Ok)
    addToCache(std::move(key), answer);
  return answer;
}

}   // namespace kel
