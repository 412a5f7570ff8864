// Exported functions that make primitives and combine bodies. They check the arguments; the modelling is done on
// shapes, and `create` and `commit` turn the results into bodies.
#include "booleans.h"
#include "farFeatures.h"
#include "flushFaces.h"
#include "geOcct.h"
#include "guarded.h"
#include "healing.h"
#include "kelSolid.h"
#include "magnifier.h"
#include "resultCache.h"
#include "shape/wires.h"
#include "tree/attribs.h"
#include "tree/sideBySide.h"
#include "tree/topology.h"

#include "../join/cleaning.h"
#include "../shape/knownBoxes.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../solid/primitives.h"

#include <algorithm>

namespace kel {
namespace {

// Adds a reason for users to a failure, if one can be found.
Outcome explained(Outcome refusal, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  // A failure that already has a message for users keeps it; the self-intersection tests below run
  // only for the others.
  if (refusal.status == Velt::Ok || refusal.isForUser)
    return refusal;
  return withReason(std::move(refusal), crossesItself(blank) || crossesItself(tool)
                                          ? "one of the bodies runs through itself"
                                          : "the bodies touch in a way that leaves no sound result");
}

// Joins neighbouring faces of a region, unless they differ in colour or the like.
void joinRegions(Body& region)
{
  Outcome joined = guarded("region", [&] { return clean(shapeOf(region), entitiesToKeep(region)); });
  // A failed joining is dropped, and the region stays as the boolean left it.
  if (joined.status == Velt::Ok)
    commit(region, std::move(joined));
}

// True if a body certainly intersects itself, not just close to a border. In a body with many faces, only those near
// the other one are examined.
bool runsThroughItself(const TopoDS_Shape& body, const TopoDS_Shape& other)
{
  constexpr size_t kFew = 30;
  if (entitiesOf(body, TopAbs_FACE).size() <= kFew)
    return crossesItself(body, kWideMargin);
  Bnd_Box place = boxOf(other);
  const gp_XYZ sides = place.CornerMax().XYZ() - place.CornerMin().XYZ();
  // The margin is the shortest side of the other body's box, for example 5 for a box of 10 x 20 x
  // 5, so that faces just outside it are examined too.
  place.Enlarge(std::min({sides.X(), sides.Y(), sides.Z()}));
  return crossesItself(partNear(place, body), kWideMargin);
}

// Returns the result, or a failure if an operand intersects itself near the other body: the engine then makes something
// arbitrary of it, or nothing at all. If nothing is left, a flaw anywhere in the operands may be the reason.
Outcome unlessBroken(Outcome result, const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  // If the boxes are apart, neither body can cut the other, and the costly tests are skipped.
  if (result.status != Velt::Ok || boxOf(blank).IsOut(boxOf(tool)))
    return result;
  // An empty result can be right, for example when the tool swallows the whole blank, so it is
  // refused only if an operand has a flaw.
  if (kindOf(result.shape) == BodyKind::empty)
    for (const TopoDS_Shape& operand : {blank, tool})
      if (!flawOf(operand).empty())
        return failure("nothing would be left, and one of the bodies is not sound");
  if (runsThroughItself(blank, tool) || runsThroughItself(tool, blank))
    return failure("one of the bodies runs through itself");
  return result;
}

// Computes the result on shapes, commits it to the blank and then consumes the tool. Any status
// but Ok from the commit ends the function before either body is consumed. `forGood` matters only
// for solids and for operations other than unite: it makes them look for flush edges, too.
Status combineBodies(Combine operation, BODY*& blank, BODY*& tool, bool regions, bool forGood = false)
try
{
  Body *body = asBody(blank), *other = asBody(tool);
  if (!body || !other || body == other)
    return Velt::InvalidInput;
  // If this shortcut succeeds, the boolean, the cache and the joining of flush faces are all
  // skipped.
  if (operation == Combine::unite && !regions && uniteIfApart(*body, *other))
  {
    consume(tool);
    return Velt::Ok;
  }
  std::vector<TopoDS_Shape> flush;
  const TopoDS_Shape one = shapeOf(*body), two = shapeOf(*other);
  const bool areSolids = !regions && kindOf(one) == BodyKind::solid && kindOf(two) == BodyKind::solid;
  const KnownBoxes known({one, two}, true);
  const auto work = [&] {
    return guarded("boolean", [&] {
      // Both operands go through the same lens, and the result has to be mapped back before
      // `unlessBroken` compares it with the operands in their own place. That check belongs inside
      // the cached work: a refused result is a failure, and `cachedOr` does not store those.
      const Magnifier lens({one, two});
      const TopoDS_Shape here = lens(one), there = lens(two);
      Outcome made = (regions ? combineRegions : combine)(operation, here, there);
      made = lens.mapBack(explained(std::move(made), here, there));
      return areSolids ? unlessBroken(std::move(made), one, two) : made;
    });
  };
  CacheKey key{int(operation), facesOf(*body)};
  // Without the separator, faces {a, b} with {c} would have the same key as {a} with {b, c}. The
  // order of the bodies counts as well, because a subtraction is not symmetric.
  key.shapes.emplace_back();
  for (const TopoDS_Shape& face : facesOf(*other))
    key.shapes.push_back(face);
  // The key lists faces only, so all pairs of wire bodies would share one key per operation. Only
  // pairs of solids use the cache.
  Outcome result = areSolids ? cachedOr(std::move(key), work) : work();
  // This has to come before the commit, which moves the result away. `one` and `two` still hold
  // the shapes of the operands.
  if (result.status == Velt::Ok && operation == Combine::unite && !regions)
    flush = guarded("union", flush, [&] { return flushEdges(result, one, two); });
  else if (result.status == Velt::Ok && forGood && areSolids)
    flush = guarded("cut", flush, [&] { return flushEdges(result, one, two, true); });
  if (const Status status = commit(*body, std::move(result), {other}); status != Velt::Ok)
    return status;
  // The status is ignored, so the tool is consumed below even if the joining fails.
  reportingExceptions([&] {
    regions ? joinRegions(*body) : joinFlushFaces(*body, flush);
    return Velt::Ok;   // the boolean itself has succeeded
  });
  consume(tool);
  // When nothing remains, the blank is consumed as well and the status is still Ok, so callers
  // have to expect success without a body.
  if (body->faces.empty() && body->edges.empty() && body->vertices.empty())
    consume(blank);
  return Velt::Ok;
}
catch (...)
{
  return reportException();
}

// Joins two wires to one. Callers trace profiles piece by piece, and each piece continues the one before.
Outcome joinWires(const TopoDS_Shape& blank, const TopoDS_Shape& tool)
{
  // Edges are collected in running order, those of the blank first, so exchanging the bodies would
  // break the chain.
  std::vector<TopoDS_Edge> edges;
  for (const TopoDS_Shape* body : {&blank, &tool})
    for (const TopoDS_Wire& wire : wiresOf(*body))
      for (const TopoDS_Edge& edge : edgesAlong(wire))
        edges.push_back(edge);
  return wireOf(edges);
}

// Makes a primitive, or takes it from the cache. The key consists of the kind and the numbers
// alone, so `numbers` has to contain every value that `make` uses. If one were left out, a
// primitive of another size could be returned.
template<class Make>
Outcome madeOf(std::initializer_list<double> numbers, CachedOperation kind, const char* name, const Make& make)
try
{
  return cachedOr({kind, {}, numbers}, [&] { return guarded(name, make); });
}
catch (...)
{
  // Building or searching the key can run out of memory outside `guarded`; this turns it into an
  // ordinary failure.
  return failureFromException();
}

}   // namespace
}   // namespace kel

using namespace kel;

namespace VxModeler::VxApp {

ES box(double length, double width, double height, BODY*& body)
{
  return create(body, madeOf({length, width, height}, kBox, "box", [&] { return makeBox(length, width, height); }));
}

ES wedge(double length, double width, double height, BODY*& body)
{
  return create(body,
                madeOf({length, width, height}, kWedge, "wedge", [&] { return makeWedge(length, width, height); }));
}

ES frustum(double height, double xRadius, double yRadius, double topXRadius, BODY*& body)
{
  return create(body, madeOf({height, xRadius, yRadius, topXRadius}, kFrustum, "frustum",
                             [&] { return makeFrustum(height, xRadius, yRadius, topXRadius); }));
}

// The centre is part of the key: a radius of 5 at the origin and at x = 10 makes two entries.
ES sphere(const VxGePoint3d& center, double radius, BODY*& body)
{
  return create(body, madeOf({center.x, center.y, center.z, radius}, kSphere, "sphere",
                             [&] { return makeSphere(toGp(center), radius); }));
}

ES torus(const VxGePoint3d& center, double majorRadius, double minorRadius, BODY*& body)
{
  return create(body, madeOf({center.x, center.y, center.z, majorRadius, minorRadius}, kTorus, "torus",
                             [&] { return makeTorus(toGp(center), majorRadius, minorRadius); }));
}

ES pyramid(double height, double xRadius, double yRadius, double topRadius, unsigned sides, BODY*& body)
{
  // A double holds every 32-bit count exactly, so different numbers of sides never share a key.
  return create(body, madeOf({height, xRadius, yRadius, topRadius, double(sides)}, kPyramid, "pyramid",
                             [&] { return makePyramid(height, xRadius, yRadius, topRadius, sides); }));
}

// The tool comes first here but second in `combineBodies`; mixing them up would reverse a
// subtraction.
ES booleanBodies(int operation, BODY*& tool, BODY*& blank)
{
  return operation < 0 || operation > 2 ? Velt::InvalidInput : combineBodies(Combine(operation), blank, tool, false);
}

// Differs from `booleanBodies` only by `forGood`, so for a union both do the same.
ES combineAndMergeFaces(int operation, BODY*& tool, BODY*& blank)
{
  return operation < 0 || operation > 2 ? Velt::InvalidInput
                                        : combineBodies(Combine(operation), blank, tool, false, true);
}

// Null or identical bodies give false, just like boxes that overlap.
bool haveDisjointBoxes(BODY* one, BODY* other)
{
  Body *body = asBody(one), *second = asBody(other);
  return body && second && body != second && kel::haveDisjointBoxes(*body, *second);
}

ES splitOffLumpsAfter(BODY* body, int count, BODY*& rest)
{
  return reportingExceptions([&]() -> ES {
    Body* const whole = asBody(body);
    // Success is read from `rest`: a null body, a count below 1 or nothing split off leaves it
    // null. The count is tested before the cast, which would turn -1 into a huge number.
    rest = whole && count > 0 ? splitOffSolidsAfter(*whole, size_t(count)) : nullptr;
    return rest ? Velt::Ok : Velt::InvalidInput;
  });
}

// The body that receives the result comes first here, unlike in `booleanBodies`.
ES booleanRegions(int operation, BODY*& own, BODY*& other)
{
  return operation < 0 || operation > 2 ? Velt::InvalidInput : combineBodies(Combine(operation), own, other, true);
}

}   // namespace VxModeler::VxApp

// The pointers are passed by value, so after true the caller's own `tool` still holds the address
// of a body that has been consumed.
bool VxModeler::Boolean::unite(BODY* blank, BODY* tool)
{
  Body *body = asBody(blank), *other = asBody(tool);
  if (!body || !other || body == other)
    return false;
  // Only two wires are chained edge by edge; a wire with any other kind of body goes through the
  // general boolean.
  if (kindOf(shapeOf(*body)) != BodyKind::wire || kindOf(shapeOf(*other)) != BodyKind::wire)
    return combineBodies(Combine::unite, blank, tool, false) == Velt::Ok;
  const Status status =
    commit(*body, guarded("unite wires", [&] { return joinWires(shapeOf(*body), shapeOf(*other)); }), {other});
  if (status == Velt::Ok)
    consume(tool);
  return status == Velt::Ok;
}
