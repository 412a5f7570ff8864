/*
 * Splits off what lies outside a box before a boolean, and puts it back into the result
 * afterwards. The constructor groups far faces and far inner loops of flat near faces by the
 * corners they share, then closes the host faces by leaving those loops out. back() follows the
 * closed faces through the history of the operation, finds the piece around each loop and gives it
 * its loop and the faces of the feature again. Both steps depend on the same lists of hosts and
 * features, and a loop's feature number is an index into the latter.
 */
#include "farFeatures.h"

#include "../shape/pieces.h"
#include "../shape/shapes.h"
#include "measure/facePatch.h"
#include "planar.h"
#include "sets.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <NCollection_DataMap.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <map>

namespace kel {

namespace {

using Successors = NCollection_DataMap<TopoDS_Shape, std::vector<TopoDS_Shape>, TopTools_ShapeMapHasher>;

// The lookup ignores orientation. A face without an entry stays, and one bound to an empty list is
// dropped.
TopoDS_Shape withSuccessors(const TopoDS_Shape& body, const Successors& successors)
{
  return withFaces(body, [&](const TopoDS_Shape& face) {
    const std::vector<TopoDS_Shape>* const others = successors.Seek(face);
    return others ? *others : std::vector<TopoDS_Shape>{face};
  });
}

// The loops of a flat face but the one around it.
std::vector<TopoDS_Shape> openingsOf(const TopoDS_Shape& face)
{
  std::vector<TopoDS_Shape> loops;
  for (TopoDS_Iterator loop(face); loop.More(); loop.Next())
    loops.push_back(loop.Value());
  // On a curved face several loops may be outer borders, as both end circles of a cylinder are, so
  // only flat faces can have openings here.
  if (loops.size() < 2 || !planeOf(TopoDS::Face(face)))
    return {};
  std::vector<double> sizes;
  for (const TopoDS_Shape& loop : loops)
    sizes.push_back(sizeOf(loop));
  loops.erase(loops.begin() + (std::max_element(sizes.begin(), sizes.end()) - sizes.begin()));
  return loops;
}

// The same face with some of its loops.
TopoDS_Shape withLoops(const TopoDS_Shape& face, const std::vector<TopoDS_Shape>& loops)
{
  // The empty copy keeps surface, location and orientation. Add takes the last two out of each
  // loop again, so the loops have to come as an iterator over the oriented face gives them.
  const BRep_Builder builder;
  TopoDS_Shape copy = face.EmptyCopied();
  for (const TopoDS_Shape& loop : loops)
    builder.Add(copy, loop);
  return copy;
}

}   // namespace

FarFeatures::FarFeatures(const TopoDS_Shape& body, const Bnd_Box& place) : m_rest(body)
{
  // What has a corner in common belongs together: faces far away, loops within near ones, and the rest of these.
  constexpr int kNear = 0;
  const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  struct Part
  {
    TopoDS_Shape shape;
    int host;   // of a loop
    Bnd_Box box;
  };
  // Part 0 stands for everything near and has no shape of its own, so the loops over parts start
  // at 1.
  std::vector<Part> parts(1);
  std::vector<std::pair<TopoDS_Shape, int>> near;
  for (size_t i = 0; i < faces.size(); i++)
  {
    if (const Bnd_Box box = boxOf(faces[i]); box.IsOut(place))
    {
      parts.push_back({faces[i], -1, box});
      continue;
    }
    const std::vector<TopoDS_Shape> openings = openingsOf(faces[i]);
    const TopTools_MapOfShape inside = mapOf(openings);
    for (TopoDS_Iterator loop(faces[i]); loop.More(); loop.Next())
      if (const Bnd_Box box = boxOf(loop.Value()); inside.Contains(loop.Value()) && box.IsOut(place))
        parts.push_back({loop.Value(), int(i), box});
      else
        near.emplace_back(loop.Value(), kNear);
  }
  Sets sets(parts.size());
  TopTools_DataMapOfShapeInteger partAt;
  // The first part to reach a corner is bound to it, and later ones are joined with that part. If
  // the loops of a hole are parts 1 and 3 and its wall is part 2, the wall shares corners with
  // both, and the three become one set.
  const auto join = [&](const TopoDS_Shape& shape, int part) {
    for (TopExp_Explorer corner(shape, TopAbs_VERTEX); corner.More(); corner.Next())
      if (const int* const other = partAt.Seek(corner.Current()))
        sets.join(part, *other);
      else
        partAt.Bind(corner.Current(), part);
  };
  for (const auto& [shape, part] : near)
    join(shape, part);
  for (size_t i = 1; i < parts.size(); i++)
    join(parts[i].shape, int(i));

  // One that lies around the place is not far from it, nor is a hollow a feature.
  struct Set
  {
    Bnd_Box box;
    bool hasLoops = false;
  };
  std::map<int, Set> found;
  for (size_t i = 1; i < parts.size(); i++)
  {
    Set& set = found[sets.of(int(i))];
    set.box.Add(parts[i].box);
    set.hasLoops |= parts[i].host >= 0;
  }
  std::map<int, size_t> features;
  // A set joined with part 0 shares a corner with something that stays, so it cannot be taken out.
  // The common box matters, too: parts from 0 to 1 and from 9 to 10 both miss a place at 5, but
  // their box from 0 to 10 does not.
  for (const auto& [set, what] : found)
    if (set != sets.of(kNear) && what.hasLoops && what.box.IsOut(place))
      features.emplace(set, features.size());
  m_features.resize(features.size());
  std::map<int, std::vector<Loop>> loops;
  for (size_t i = 1; i < parts.size(); i++)
    if (const auto feature = features.find(sets.of(int(i))); feature != features.end())
    {
      if (parts[i].host < 0)
        m_features[feature->second].push_back(parts[i].shape);
      else
        loops[parts[i].host].push_back({parts[i].shape, feature->second});
    }

  Successors successors;
  for (const std::vector<TopoDS_Shape>& feature : m_features)
    for (const TopoDS_Shape& face : feature)
      successors.Bind(face, {});
  for (auto& [index, aside] : loops)
  {
    const TopoDS_Shape& face = faces[size_t(index)];
    std::vector<TopoDS_Shape> staying;
    for (TopoDS_Iterator loop(face); loop.More(); loop.Next())
      if (std::none_of(aside.begin(), aside.end(), [&](const Loop& one) { return one.border.IsSame(loop.Value()); }))
        staying.push_back(loop.Value());
    m_hosts.push_back({face, withLoops(face, staying), std::move(aside)});
    successors.Bind(face, {m_hosts.back().closed});
  }
  // A feature may hold the body together, as a tunnel does that leads into a hollow.
  if (const TopoDS_Shape rest = withSuccessors(body, successors);
      shellsOf(entitiesOf(rest, TopAbs_FACE)).size() == entitiesOf(body, TopAbs_SHELL).size())
    m_rest = rest;
  else
  {
    // The rest is still the whole body from the initialiser. With both lists empty, back() has
    // nothing to restore.
    m_features.clear();
    m_hosts.clear();
  }
}

bool FarFeatures::areMany() const
{
  constexpr size_t kMany = 12;   // below, the engine is as quick
  return m_features.size() >= kMany;
}

Outcome FarFeatures::back(Outcome result, bool isKept) const
{
  if (result.status != Velt::Ok)
    return result;
  // Faces are kept as they are oriented in the result, since pieces from the history are only used
  // to look them up.
  NCollection_DataMap<TopoDS_Shape, std::pair<TopoDS_Shape, int>, TopTools_ShapeMapHasher> left;   // with their solids
  int solids = 0;
  for (const TopoDS_Shape& solid : entitiesOf(result.shape, TopAbs_SOLID))
  {
    for (const TopoDS_Shape& face : entitiesOf(solid, TopAbs_FACE))
      left.Bind(face, {face, solids});
    solids++;
  }

  Outcome whole;
  whole.history = new BRepTools_History;
  whole.sameEntities = true;
  Successors successors;
  // The solid in which a feature has been placed, or -1 as long as none of its loops has been.
  std::vector<int> solidOf(m_features.size(), -1);
  for (const Host& host : m_hosts)
  {
    std::vector<TopoDS_Shape> pieces;
    // A closed face that the operation left alone is its own single piece. Otherwise the history
    // names the pieces, and those that did not get into the result are passed over.
    if (left.IsBound(host.closed))
      pieces.push_back(left(host.closed).first);
    else if (!result.history.IsNull())
      for (const TopoDS_Shape& piece : result.history->Modified(host.closed))
        if (left.IsBound(piece))
          pieces.push_back(left(piece).first);
    std::vector<std::vector<Loop>> loops(pieces.size());
    for (const Loop& loop : isKept ? host.loops : std::vector<Loop>())
    {
      // One corner is enough to place a whole loop, as the operation did not come near it. It is
      // only tested when the face has been divided.
      const gp_Pnt corner = BRep_Tool::Pnt(TopoDS::Vertex(entitiesOf(loop.border, TopAbs_VERTEX)[0]));
      const auto around = std::find_if(pieces.begin(), pieces.end(), [&](const TopoDS_Shape& piece) {
        const FacePatch patch(TopoDS::Face(piece));
        const std::optional<gp_Pnt2d> foot = pieces.size() > 1 ? patch.foot(corner) : std::nullopt;
        return pieces.size() == 1 || (foot && patch.contains(*foot));
      });
      if (around == pieces.end())
        return noWay("the face around a feature was lost");
      loops[size_t(around - pieces.begin())].push_back(loop);
    }
    for (size_t i = 0; i < pieces.size(); i++)
    {
      if (loops[i].empty())
        continue;
      const TopoDS_Shape& piece = pieces[i];
      std::vector<TopoDS_Shape> borders, successor;
      for (TopoDS_Iterator border(piece); border.More(); border.Next())
        borders.push_back(border.Value());
      for (const Loop& loop : loops[i])
      {
        borders.push_back(loop.border);
        // The first loop of a feature brings its faces along, and later ones only add their
        // border. For a hole through a plate, the top brings the wall and notes solid 0; if the
        // bottom then lies in solid 1, the feature would connect the two, and this fails.
        int& solid = solidOf[loop.feature];
        if (solid < 0)
          successor.insert(successor.end(), m_features[loop.feature].begin(), m_features[loop.feature].end());
        else if (solid != left(piece).second)
          return noWay("a feature holds two solids together");
        solid = left(piece).second;
      }
      // An undivided face becomes the original again, not a copy, so that it remains the same
      // entity to the caller.
      successor.push_back(piece.IsSame(host.closed) ? host.face : withLoops(piece, borders));
      whole.history->AddModified(piece, successor.back());
      successors.Bind(piece, successor);
    }
  }
  // This has to come before the next line, which moves the result away.
  whole.shape = withSuccessors(result.shape, successors);
  whole = then(std::move(result), std::move(whole));
  // Callers know the original face, but the operation saw the closed one, so the pieces are
  // recorded for the original as well. The list is copied because the loop adds to the history it
  // reads from.
  for (const Host& host : m_hosts)
    for (const TopoDS_Shape& piece : TopTools_ListOfShape(whole.history->Modified(host.closed)))
      if (!piece.IsSame(host.face))
        whole.history->AddModified(host.face, piece);
  return whole;
}

}   // namespace kel
