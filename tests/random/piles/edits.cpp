// Edits random parts at random. Reports which results are wrong, by which methods the results were reached, why edits were refused,
// and where the slowest edits have spent their time:
//
//   kernel_edits FIRST LAST [all] [EDIT…]   parts by their numbers, with the edits of these names: "offset faces" shell …
//   kernel_edits PART/EDIT…                 single edits, as this program numbers them, with all ways that they have tried; the
//                                           body before and after is left in the current folder
//   kernel_edits large …                    either, with parts of 60 to 100 faces
//
// Each number makes a part with a few features, some with fillets, and tries edits of it one after the other. With `all`
// every edit is listed with its result, so that two versions of the kernel can be compared.
#include "editChecks.h"
#include "methodCounts.h"
#include "piles.h"

#include "blend/blends.h"
#include "boolean/booleans.h"
#include "boolean/cuts.h"
#include "edit/faceMoves.h"
#include "kelBase.h"
#include "mesh/meshing.h"
#include "offset/offsets.h"
#include "planar.h"
#include "rebuild/removal.h"
#include "rebuild/toolVolume.h"
#include "restorable.h"
#include "runtime.h"
#include "shape/descent.h"
#include "shape/edgeSides.h"
#include "shape/pointsOnFaces.h"
#include "shape/shapes.h"
#include "shape/soundness.h"
#include "surf/extrude.h"
#include "tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Compound.hxx>
#include <gp.hxx>
#include <gp_Pln.hxx>

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <sstream>

using namespace kel;

namespace {

constexpr size_t kSlowest = 20;   // edits that are listed

struct Timed
{
  double seconds;
  std::string text;
  std::vector<std::string> journal;

  bool operator<(const Timed& other) const { return seconds > other.seconds; }
};

// Returns what is wrong with a result. Checks more than the edits do themselves.
std::string faultOf(const TopoDS_Shape& body)
{
  if (const std::string flaw = flawOf(body); !flaw.empty())
    return flaw;
  if (crossesItself(body))
    return "it crosses itself";
  constexpr double kChord = 0.005, kShare = 0.03, kCrumb = 0.05;
  const std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  const ShapeMesh mesh(faces, {kChord, 0.2});
  for (size_t i = 0; i < faces.size(); ++i)
  {
    double area = 0;
    for (const std::array<int, 3>& triangle : mesh.faces[i].triangles)
    {
      const auto corner = [&](size_t k) { return mesh.points[size_t(mesh.faces[i].points[size_t(triangle[k])])]; };
      area += gp_Vec(corner(0), corner(1)).CrossMagnitude(gp_Vec(corner(0), corner(2))) / 2;
    }
    if (const double exact = areaOf(faces[i]); std::abs(area - exact) > kShare * exact + kCrumb)
      return "a face of " + std::to_string(exact) + " has facets of " + std::to_string(area);
  }
  return {};
}

// Returns where a point on a planar face lies after the face was tapered, straight above or below its old place.
gp_Pnt tapered(const test::SurfacePoint& place, const gp_Ax1& draft, double angle)
{
  const gp_Vec up = draft.Direction(), &out = place.normal;
  const gp_Vec level = (out - up * out.Dot(up)).Normalized(), uphill = up - out * out.Dot(up);
  const gp_Vec leaning = level * std::cos(angle) + up * std::sin(angle);
  const double height = gp_Vec(draft.Location(), place.point).Dot(up);
  const gp_Vec toHinge = uphill * (-height / uphill.Dot(up));
  return place.point.Translated(out * (leaning.Dot(toHinge) / leaning.Dot(out)));
}

// The results of all edits.
struct Tally
{
  MethodCounts methodCounts;
  std::map<std::string, int> reasons;
  std::multiset<Timed> refusals, results;   // the slowest ones: a smaller budget could turn such results into refusals
  int refusalCount = 0, lateCount = 0, resultCount = 0;
  bool isListing = false, areLarge = false;   // whether every edit is listed, and whether the parts are large
  std::set<std::pair<int, int>> chosen;       // parts and edits; empty for all
  std::set<std::string> names;                // of edits; empty for all
};

class Edits
{
public:
  Edits(int seed, Tally& tally) : m_seed(seed), m_tally(tally), m_random(unsigned(seed)) {}

  void run()
  {
    const test::Pile pile = test::randomPile(m_random, m_tally.areLarge ? pick(8, 24) : pick(0, 4));
    const TopoDS_Shape part = shapeOf(pile);
    if (part.IsNull() || entitiesOf(part, TopAbs_SOLID).empty())
      return;
    m_part = part;
    const std::vector<TopoDS_Shape> edges = entitiesOf(part, TopAbs_EDGE);
    std::vector<EdgeBlend> fillets(size_t(pick(1, 5)));
    const double radius = pick(1, 4) / 2.;
    for (EdgeBlend& fillet : fillets)
      fillet = {TopoDS::Edge(edges[m_random() % edges.size()]), radius};
    const auto edgesOf = [](const auto& blends) {
      std::vector<TopoDS_Shape> all;
      for (const auto& blend : blends)
        all.push_back(blend.edge);
      return all;
    };
    const Outcome rounded = attempt(
      "fillet", [&] { return blendEdges(part, fillets); },
      [&](const TopoDS_Shape& result) { return test::faultOfBlended(part, result, edgesOf(fillets), 4 * radius); });
    if (pick(0, 2) == 0 && rounded.status == Velt::Ok)
      m_part = rounded.shape;

    for (int round = 0; round < 3; ++round)
      editFaces(round);
    const std::vector<TopoDS_Shape> borders = entitiesOf(m_part, TopAbs_EDGE);
    const FacesAtEdges facesAt = facesAtEdges(m_part);
    std::vector<EdgeBlend> chamfers(size_t(pick(1, 4)));
    for (EdgeBlend& chamfer : chamfers)
    {
      const TopoDS_Edge edge = TopoDS::Edge(borders[m_random() % borders.size()]);
      chamfer = {edge, 0, TopoDS::Face(facesAt.FindFromKey(edge).First()), pick(1, 4) / 4., pick(1, 4) / 4.};
    }
    attempt(
      "chamfer", [&] { return blendEdges(m_part, chamfers); },
      [&](const TopoDS_Shape& result) { return test::faultOfBlended(m_part, result, edgesOf(chamfers), 4); });
    const gp_Dir across(1, pick(0, 2) / 2., 0);
    const gp_Pnt place{pick(1, 20) + 0., pick(1, 20) + 0., 6};
    attempt("slice", [&] { return cutByPlane(m_part, gp_Pln(place, across)).front; });
    for (int round = 0; round < 3; ++round)
      drawAndThicken(round);
    for (size_t i = 1; i < pile.size(); ++i)
      removeFeature(part, pile, i);
  }

private:
  // Applies edits of every kind to the same faces.
  void editFaces(int round)
  {
    const double distance = pick(-8, 8) / 2. + 0.25;
    const std::vector<TopoDS_Shape> faces = someFaces(pick(1, 3)), one = {faces[0]};
    attempt(
      "offset faces", [&] { return offsetFaces(m_part, faces, distance); },
      [&](const TopoDS_Shape& result) {
        const auto along = [&](const test::SurfacePoint& place) {
          return place.point.Translated(place.normal * distance);
        };
        return test::faultOfMoved(m_part, result, faces, along, true);
      });
    gp_Trsf move, turn;
    move.SetTranslation({pick(-4, 4) / 2., pick(-4, 4) / 2., pick(-4, 4) / 2.});
    turn.SetRotation(gp_Ax1(boxOf(faces[0]).CornerMin(), gp::DZ()), pick(-5, 5) * 0.05);
    for (const gp_Trsf& motion : {move, turn})
      attempt(
        "move faces",
        [&] {
          std::vector<Move> moves;
          for (const TopoDS_Shape& face : faces)
            moves.push_back({face, motion});
          return moveEntities(m_part, moves, {false, true});
        },
        [&](const TopoDS_Shape& result) {
          const auto moved = [&](const test::SurfacePoint& place) { return place.point.Transformed(motion); };
          return test::faultOfMoved(m_part, result, faces, moved, false);
        });
    const std::vector<TopoDS_Shape> corners = entitiesOf(m_part, TopAbs_VERTEX),
                                    borders = entitiesOf(m_part, TopAbs_EDGE);
    if (!corners.empty())
      moveOne("move a corner", corners, move);
    moveOne("move an edge", borders, move);
    const double lean = pick(-6, 6) * 0.05 + 0.02;
    const gp_Ax1 draft(gp_Pnt(0, 0, pick(0, 12)), gp::DZ());
    const bool areFlat = std::all_of(faces.begin(), faces.end(),
                                     [](const TopoDS_Shape& face) { return planeOf(TopoDS::Face(face)).has_value(); });
    attempt(
      "taper", [&] { return taperFaces(m_part, faces, draft, lean); },
      [&](const TopoDS_Shape& result) {
        const auto leaning = [&](const test::SurfacePoint& place) { return tapered(place, draft, lean); };
        return areFlat ? test::faultOfMoved(m_part, result, faces, leaning, true) : std::string();
      });
    attempt(
      "remove faces", [&] { return removeFaces(m_part, faces); },
      [&](const TopoDS_Shape& result) { return test::faultOfRemoved(m_part, result, faces); });
    attempt(
      "offset the body", [&] { return offsetBody(m_part, distance / 4); },
      [&](const TopoDS_Shape& result) { return test::faultOfOffset(m_part, result, distance / 4); });
    const std::vector<TopoDS_Shape> open = round == 0 ? std::vector<TopoDS_Shape>() : round == 1 ? one : faces;
    attempt(
      "shell", [&] { return shellBody(m_part, open, distance / 4); },
      [&](const TopoDS_Shape& result) { return test::faultOfShell(m_part, result, open, distance / 4); });
  }

  // Removes all faces that a feature has made. This must restore the part without the feature, unless others extend into the gap.
  void removeFeature(const TopoDS_Shape& part, test::Pile pile, size_t number)
  {
    const Bnd_Box box = boxOf(shapeOf(pile[number]));
    pile.erase(pile.begin() + long(number));
    const bool isAlone = std::all_of(pile.begin() + 1, pile.end(),
                                     [&](const test::PileStep& other) { return box.IsOut(boxOf(shapeOf(other))); });
    const TopoDS_Shape plain = shapeOf(pile);
    if (plain.IsNull())
      return;
    const test::BodySurface old(entitiesOf(plain, TopAbs_FACE));
    std::vector<TopoDS_Shape> all = entitiesOf(part, TopAbs_FACE), faces;
    std::copy_if(all.begin(), all.end(), std::back_inserter(faces), [&](const TopoDS_Shape& face) {
      const std::optional<FacePoint> place = innerPoint(TopoDS::Face(face));
      return place && old.distanceTo(place->point) > 2 * test::BodySurface::kDeviation;
    });
    if (faces.empty() || faces.size() == all.size())
      return;
    m_part = part;
    attempt(
      "remove a feature", [&] { return removeFaces(part, faces); },
      [&](const TopoDS_Shape& result) {
        const double volume = volumeOf(plain);
        return isAlone && std::abs(volumeOf(result) - volume) > kSameVolume * volume
                 ? "it should be " + std::to_string(volume)
                 : std::string();
      });
  }

  // Extrudes a planar face outwards or inwards, and thickens some faces into a solid of their own.
  void drawAndThicken(int round)
  {
    const double height = pick(-8, 8) / 2. + 0.25, taper = round == 0 ? 0 : pick(-4, 4) * 0.05;
    const std::vector<TopoDS_Shape> faces = someFaces(1);
    if (const std::optional<gp_Pln> plane = planeOf(TopoDS::Face(faces[0])))
    {
      Outcome drawn;
      attempt(
        "extrude a face",
        [&] {
          drawn = extrude(faces[0], gp_Vec(plane->Axis().Direction()) * height, taper, true);
          if (drawn.status != Velt::Ok)
            return drawn;
          ToolVolume volume{drawn.shape, {}, {}};
          for (const Made& made : drawn.made)
            if (made.endCap == 2)
              volume.end = made.what;
            else
              volume.rest.push_back(made);
          return mergeVolume(m_part, faces[0], volume, height < 0);
        },
        [&](const TopoDS_Shape& result) { return test::faultOfMerged(m_part, drawn.shape, result, height < 0); });
    }
    const double thickness = pick(-8, 8) / 8. + 0.0625;
    TopoDS_Shape sheet;
    for (const TopoDS_Shape& one : shellsOf(round == 0 ? faces : neighboursOf(faces[0], round)))
      sheet = one;
    attempt(
      "thicken", [&] { return thickenSheet(bodyForm(sheet), thickness); },
      [&](const TopoDS_Shape& result) { return test::faultOfThickened(sheet, result, thickness); });
  }

  // Returns a face with this many rings of neighbours around it.
  std::vector<TopoDS_Shape> neighboursOf(const TopoDS_Shape& face, int rings) const
  {
    const FacesAtEdges facesAt = facesAtEdges(m_part);
    std::vector<TopoDS_Shape> all = {face};
    for (size_t first = 0; rings > 0; --rings)
      for (const size_t end = all.size(); first < end; ++first)
        for (const TopoDS_Shape& edge : entitiesOf(TopoDS_Shape(all[first]), TopAbs_EDGE))
          if (const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), TopoDS::Face(all[first]));
              !next.IsNull() && !contains(all, next))
            all.push_back(next);
    return all;
  }

  int pick(int low, int high) { return low + int(m_random() % unsigned(high - low + 1)); }

  std::vector<TopoDS_Shape> someFaces(int count)
  {
    const std::vector<TopoDS_Shape> all = entitiesOf(m_part, TopAbs_FACE);
    std::vector<TopoDS_Shape> some;
    for (int i = 0; i < count; ++i)
      if (const TopoDS_Shape& face = all[m_random() % all.size()];
          std::none_of(some.begin(), some.end(), [&](const TopoDS_Shape& other) { return other.IsSame(face); }))
        some.push_back(face);
    return some;
  }

  // Returns everything about a shape that a refused edit must not change.
  static std::string textOf(const TopoDS_Shape& shape)
  {
    std::ostringstream text;
    TopoDS_Compound whole;   // marks the shape as part of another one, as results that contain it do
    BRep_Builder builder;
    builder.MakeCompound(whole);
    if (!shape.IsNull())
      builder.Add(whole, shape);
    BRepTools::Write(whole, text, false, false, TopTools_FormatVersion_CURRENT);
    return text.str();
  }

  void moveOne(const char* name, const std::vector<TopoDS_Shape>& from, const gp_Trsf& motion)
  {
    const bool triangles = pick(0, 1) == 1;
    const TopoDS_Shape entity = from[m_random() % from.size()];
    attempt(
      name,
      [&] {
        return moveEntities(m_part, {{entity, motion}}, {triangles, true});
      },
      [&](const TopoDS_Shape& result) { return test::faultOfMovedBorder(m_part, result, entity, motion); });
  }

  using Check = std::function<std::string(const TopoDS_Shape& result)>;   // returns what is wrong with the result

  // Runs an edit and checks its result. The first edit always runs, because the part for the others is made from its result.
  Outcome attempt(const char* name, const std::function<Outcome()>& edit, const Check& check = {})
  {
    ++m_edit;
    const bool isChosen = m_tally.chosen.empty() ? m_tally.names.empty() || m_tally.names.count(name) > 0
                                                 : m_tally.chosen.count({m_seed, m_edit}) > 0;
    if (!isChosen && m_edit > 1)
      return {};
    const TopoDS_Shape before = m_part;
    const std::string textBefore = textOf(before);
    const double start = processorTime();
    Outcome result = guardedEdit(name, m_part, edit);
    const double seconds = processorTime() - start;
    const std::vector<std::string> journal = m_tally.methodCounts.count(m_seed);
    const bool isRefused = result.status != Velt::Ok;
    std::string flaw;
    if (isRefused)
      flaw = textOf(before) != textBefore ? "the part has changed" : "";
    else if (flaw = faultOf(result.shape); flaw.empty() && check)
      flaw = check(result.shape);
    std::ostringstream text;
    text << m_seed << '/' << m_edit << ' ' << name << ": ";
    if (isRefused)
      text << result.why;
    else
      text << entitiesOf(result.shape, TopAbs_FACE).size() << " faces, volume " << volumeOf(result.shape);
    if (!isChosen)
      return result;
    if (!m_tally.chosen.empty())
    {
      for (const std::string& line : journal)
        std::printf("    %s\n", line.c_str());
      BRepTools::Write(before, "before.brep");
      if (!isRefused)
        BRepTools::Write(result.shape, "after.brep");
    }
    if (!flaw.empty() || m_tally.isListing)
      std::printf("%s%s%s\n", text.str().c_str(), flaw.empty() ? "" : ", but ", flaw.c_str());
    std::fflush(stdout);
    std::multiset<Timed>& slowest = isRefused ? m_tally.refusals : m_tally.results;
    slowest.insert({seconds, text.str(), journal});
    if (slowest.size() > kSlowest)
      slowest.erase(std::prev(slowest.end()));
    (isRefused ? m_tally.refusalCount : m_tally.resultCount)++;
    if (isRefused)
    {
      m_tally.lateCount += seconds > kLateRefusal;
      ++m_tally.reasons[std::string(name) + ": " + (result.isForUser ? result.why : "(" + result.why + ")")];
    }
    return result;
  }

  int m_seed, m_edit = 0;
  Tally& m_tally;
  std::mt19937 m_random;
  TopoDS_Shape m_part;
};

}   // namespace

int main(int count, char** arguments)
{
  VxModeler::modelerInit();
  Tally tally;
  if (count > 1 && std::string(arguments[1]) == "large")
  {
    tally.areLarge = true;
    --count;
    ++arguments;
  }
  for (int i = 1, seed, edit; i < count; ++i)
    if (std::sscanf(arguments[i], "%d/%d", &seed, &edit) == 2)
      tally.chosen.insert({seed, edit});
  if (!tally.chosen.empty())
  {
    tally.isListing = true;
    for (auto one = tally.chosen.begin(); one != tally.chosen.end();
         one = tally.chosen.lower_bound({one->first + 1, 0}))
      Edits(one->first, tally).run();
    return 0;
  }
  const int first = count > 1 ? std::atoi(arguments[1]) : 1, last = count > 2 ? std::atoi(arguments[2]) : first;
  for (int i = 3; i < count; ++i)
    if (std::string(arguments[i]) == "all")
      tally.isListing = true;
    else
      tally.names.insert(arguments[i]);
  for (int seed = first; seed <= last; ++seed)
    Edits(seed, tally).run();
  std::printf("%d results, %d refusals, %d of these after more than %g s\n\n", tally.resultCount, tally.refusalCount,
              tally.lateCount, kLateRefusal);
  tally.methodCounts.print();
  std::printf("\nRefusals:\n");
  for (const auto& [reason, times] : tally.reasons)
    std::printf("%6d  %s\n", times, reason.c_str());
  for (const std::multiset<Timed>* slowest : {&tally.results, &tally.refusals})
  {
    std::printf("\nThe slowest %s:\n", slowest == &tally.results ? "results" : "refusals");
    for (const Timed& edit : *slowest)
    {
      std::printf("%.1f s  %s\n", edit.seconds, edit.text.c_str());
      for (const std::string& line : edit.journal)
        // Calls that took more than a tenth of the time, which the journal has in milliseconds.
        if (std::atof(line.c_str()) > 100 * edit.seconds)
          std::printf("    %s\n", line.c_str());
    }
  }
}
