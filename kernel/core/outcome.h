// The result of a modelling function. Such a function takes shapes and numbers, never a node of a body, and changes nothing: it
// returns the new shape with everything that is needed to carry names, colours and addresses over from the old one. `commit` and
// `create` (tree/topology.h) turn the result into a body. So an operation that fails has changed nothing, and every operation can
// be tested with bare shapes.
//
//   Outcome roundEdges(const TopoDS_Shape& body, const std::vector<TopoDS_Edge>& edges, double radius)
//   {
//     …
//     if (!fillet.IsDone()) return failure("the radius is too large");
//     Outcome result(fillet.Shape(), new BRepTools_History(listOf({body}), fillet));
//     result.made.push_back({blendFace, Role::blend, 0, 0, {edge}});
//     return result;
//   }
//
// Every face of the result either descends from a face of an input body, as the history tells, or is listed in `made`.
//
// The history leads from the inputs to `shape` over all steps; join steps with `then`. Faces that survive as the same shape need no
// entry. Operations that map each face to exactly one other (transforms, drafts, conversions to splines) use `historyOfCopies`: the
// engine's own history calls such faces generated, so that they would lose their names and colours.
#pragma once

#include "kelRoles.h"
#include "veltStatus.h"

#include <BRepTools_History.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Shape.hxx>

#include <cstdint>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

class BRepBuilderAPI_ModifyShape;

namespace kel {

using Status = Velt::ErrorStatus;
using VxModeler::Role;

// One entity of the result that does not descend from a face, edge or vertex of the inputs.
struct Made
{
  TopoDS_Shape what;
  Role role = Role::ordinal;
  uint32_t index = 0;
  uint32_t part = 0;
  std::vector<TopoDS_Shape> sources;   // entities of the inputs it was made from
  int endCap = 0;                      // of a swept body: 1 at the profile, 2 at the other end
  bool dividesFace = false;            // an edge that divides a face which would not have stayed plane
};

struct Outcome
{
  Outcome() = default;
  explicit Outcome(TopoDS_Shape made, Handle(BRepTools_History) from = {})
    : shape(std::move(made)), history(std::move(from))
  {}

  Status status = Velt::Ok;   // with any other status, only the reason counts
  std::string why;
  bool isForUser = true;               // otherwise only the journal shows the reason
  TopoDS_Shape shape;                  // without faces, edges and vertices: the result is empty
  Handle(BRepTools_History) history;   // null: every entity is new or the same shape as before
  std::vector<Made> made;              // in the order in which a new body lists its faces
  bool sameEntities = false;           // only cleaned or moved: nothing is new, and entities keep their origins
};

// A failure with a reason that a user understands: it speaks of his body and what he wants to do with it.
// KernelFailure: the inputs make sense, the result cannot be built. InvalidInput: numbers, counts or entities that make
// no sense. NotApplicable: the operation does not apply to such inputs.
inline Outcome failure(std::string why, Status status = Velt::KernelFailure)
{
  Outcome failed;
  failed.status = status;
  failed.why = std::move(why);
  return failed;
}

// The failure of a way (attempts.h) that does not suit such bodies, or has led to nothing. The reason is technical, and only for
// the journal.
inline Outcome internalFailure(std::string why)
{
  Outcome failed = failure(std::move(why));
  failed.isForUser = false;
  return failed;
}

// Gives a failure this reason for the user if it has none.
inline Outcome withReason(Outcome result, const char* why)
{
  if (result.status != Velt::Ok && !result.isForUser)
  {
    result.why = why;
    result.isForUser = true;
  }
  return result;
}

// Returns the result of an operation that has only cleaned, moved or regrouped entities.
inline Outcome sameEntities(TopoDS_Shape shape, Handle(BRepTools_History) history = {})
{
  Outcome same(std::move(shape), std::move(history));
  same.sameEntities = true;
  return same;
}

// Returns these entities of the inputs together with all that they have become.
TopTools_MapOfShape withHeirs(const std::vector<TopoDS_Shape>& entities, const Outcome&);

// Joins two steps, of which the second has worked on the shape from the first. If either has failed, returns that failure.
Outcome then(Outcome first, Outcome next);

// The history of an algorithm that maps each face, edge and vertex to exactly one other.
Handle(BRepTools_History) historyOfCopies(const TopoDS_Shape& input, const BRepBuilderAPI_ModifyShape& algorithm);

}   // namespace kel
