/*
 * Builds kernel bodies from engine shapes, runs bare engine booleans, and writes a body's tree as
 * text. An Outcome carries data between the steps: it holds the shape and, for faces that count as
 * made, records that tie each one to a number. Passing such an Outcome to create() yields the tree
 * that describe() walks. The text follows the order of the body's own lists, so two trees match
 * only if their nodes are stored in the same order.
 */
#include "kernelTest.h"

#include "tree/attribs.h"

#include <BRepAlgoAPI_Common.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <TopExp.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include <sstream>

namespace kel::test {

BodyPtr bodyFrom(const TopoDS_Shape& shape)
{
  Outcome outcome;
  outcome.shape = shape;
  TopTools_IndexedMapOfShape faces;
  TopExp::MapShapes(shape, TopAbs_FACE, faces);
  // The map counts from 1 and origins from 0, so the first face gets 0.
  for (int i = 1; i <= faces.Extent(); ++i)
    outcome.made.push_back({faces(i), Role::side, uint32_t(i - 1), 0, {}});
  BODY* body = nullptr;
  EXPECT_EQ(create(body, std::move(outcome)), Velt::Ok);
  // The message is evaluated only if the check fails, which a null body cannot cause, so the
  // second dereference is never reached with null.
  EXPECT_TRUE(!body || treeFault(*asBody(body)).empty()) << treeFault(*asBody(body));
  return BodyPtr(asBody(body));
}

Outcome engineBoolean(Combine operation, const TopoDS_Shape& blank, const TopoDS_Shape& tool, Tool kind)
{
  std::unique_ptr<BRepAlgoAPI_BooleanOperation> algorithm;
  if (operation == Combine::unite)
    algorithm = std::make_unique<BRepAlgoAPI_Fuse>();
  else if (operation == Combine::subtract)
    algorithm = std::make_unique<BRepAlgoAPI_Cut>();
  else
    algorithm = std::make_unique<BRepAlgoAPI_Common>();
  TopTools_ListOfShape arguments, tools;
  arguments.Append(blank);
  tools.Append(tool);
  algorithm->SetArguments(arguments);
  algorithm->SetTools(tools);
  // Keeps the engine from modifying the arguments, which callers may use again afterwards.
  algorithm->SetNonDestructive(true);
  algorithm->Build();
  if (algorithm->HasErrors())
    return failure("the boolean failed");
  Outcome result;
  result.shape = algorithm->Shape();
  result.history = algorithm->History();
  if (kind == Tool::isShape)
  {
    TopTools_IndexedMapOfShape faces;
    TopExp::MapShapes(tool, TopAbs_FACE, faces);
    for (int i = 1; i <= faces.Extent(); ++i)
    {
      // Modified() lists nothing for a face that stayed whole, so the face itself is recorded too.
      // If the third face is split in two, three records share the number 2.
      result.made.push_back({faces(i), Role::cut, uint32_t(i - 1), 0, {}});
      for (const TopoDS_Shape& part : result.history->Modified(faces(i)))
        result.made.push_back({part, Role::cut, uint32_t(i - 1), 0, {}});
    }
  }
  return result;
}

std::string describe(const Body& body)
{
  std::ostringstream text;
  const auto attribs = [&](const ENTITY& entity) {
    const KelAttribs& set = attribsOf(entity);
    if (set.color)
      text << " #" << *set.color;
    for (const VxModeler::NamingId& name : set.names)
      text << " n" << name.step << '.' << name.a << '.' << name.b;
    for (const auto& number : set.numbers)
      text << ' ' << number.first << '=' << number.second;
    text << '\n';
  };
  const auto place = [](const auto* node) { return node ? int(KelAccess::index(*node)) : -1; };
  for (const Lump* lump : body.lumps)
    text << (lump->solid ? "solid " : "sheet ") << lump->shells.size() << '\n';
  for (const Face* face : body.faces)
  {
    text << "face " << place(face->shell);
    for (const Loop* loop : face->loops)
    {
      text << " (";
      const Coedge* coedge = loop->first;
      do
      {
        // A minus marks a use that runs against the edge's first use, so the first use itself
        // never gets one.
        text << (coedge->reversed != coedge->edge->uses[0]->reversed ? " -" : " ") << place(coedge->edge);
        coedge = coedge->next;
      } while (coedge != loop->first);
      text << " )";
    }
    attribs(*face);
  }
  for (const Edge* edge : body.edges)
  {
    const bool reversed = edge->uses[0]->reversed;
    // The ends are swapped to agree with the signs in the loops: an edge from 4 to 7 whose first
    // use is reversed prints as "7 4".
    text << "edge " << place(reversed ? edge->end : edge->start) << ' ' << place(reversed ? edge->start : edge->end);
    attribs(*edge);
  }
  for (const Vertex* vertex : body.vertices)
  {
    text << "vertex";
    attribs(*vertex);
  }
  return text.str();
}

}   // namespace kel::test
