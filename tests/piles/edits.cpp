// Edits random parts at random, and tells which ways have led to the results, what refusals said, and what took long:
//
//   kernel_edits FIRST LAST
//
// Each number makes a part with a few features, some with fillets, and tries edits of it one after the other.
#include "answers.h"
#include "piles.h"

#include "boolean/booleans.h"
#include "boolean/cuts.h"
#include "budget.h"
#include "edit/blends.h"
#include "edit/faceMoves.h"
#include "edit/offsets.h"
#include "edit/removal.h"
#include "edit/shells.h"
#include "edit/taper.h"
#include "guarded.h"
#include "kelBase.h"
#include "shape/edgeSides.h"
#include "shape/shapes.h"
#include "shape/soundness.h"

#include <BRepAdaptor_Curve.hxx>
#include <TopoDS.hxx>
#include <gp.hxx>
#include <gp_Pln.hxx>

#include <cstdio>
#include <cstdlib>
#include <functional>
#include <map>

using namespace kel;

namespace {

constexpr double kLong = 2;   // seconds for a refusal

// One object works through one seed. The seed feeds its only source of random numbers, so running
// a seed again repeats the same part and the same edits.
class Edits
{
public:
  explicit Edits(int seed) : m_seed(seed), m_random(unsigned(seed)) {}

  void run()
  {
    const TopoDS_Shape part = shapeOf(test::randomPile(m_random, pick(0, 4)));
    // A part without a solid ends the run before any attempt is counted.
    if (part.IsNull() || entitiesOf(part, TopAbs_SOLID).empty())
      return;
    m_part = part;
    const std::vector<TopoDS_Shape> edges = entitiesOf(part, TopAbs_EDGE);
    // Edges are drawn with repetition, so one call may name the same edge twice, with the same
    // radius.
    const auto fillets = [&](double radius, size_t count) {
      std::vector<Fillet> some;
      for (size_t i = 0; i < count; i++)
        some.push_back({TopoDS::Edge(edges[m_random() % edges.size()]), radius, 0, 0});
      return some;
    };
    Outcome rounded = attempt("fillet", [&] { return filletEdges(part, fillets(pick(1, 4) / 2., pick(1, 5))); });
    // In one case out of three a successful fillet becomes the part for all edits below. The
    // results of those edits are dropped, so each starts from the same body.
    if (pick(0, 2) == 0 && rounded.status == Velt::Ok)
      m_part = rounded.shape;

    for (int i = 0; i < 3; i++)
    {
      // The quarter keeps the distance from being zero: picks from -8 to 8 give -3.75 to 4.25 in
      // steps of a half.
      const double distance = pick(-8, 8) / 2. + 0.25;
      const std::vector<TopoDS_Shape> faces = someFaces(pick(1, 3)), one = {faces[0]};
      attempt("offset faces", [&] { return offsetFaces(m_part, faces, distance); });
      gp_Trsf move, turn;
      move.SetTranslation({pick(-4, 4) / 2., pick(-4, 4) / 2., pick(-4, 4) / 2.});
      // The axis is vertical, through the low corner of the first face's box, and the angle is at
      // most 0.25 radians either way. Picks of 0 make a motion that moves nothing, which is tried
      // like the others.
      turn.SetRotation(gp_Ax1(boxOf(faces[0]).CornerMin(), gp::DZ()), pick(-5, 5) * 0.05);
      for (const gp_Trsf& motion : {move, turn})
        attempt("move faces", [&] {
          std::vector<Move> moves;
          for (const TopoDS_Shape& face : faces)
            moves.push_back({face, motion});
          return moveEntities(m_part, moves, {false, true});
        });
      const std::vector<TopoDS_Shape> corners = entitiesOf(m_part, TopAbs_VERTEX),
                                      borders = entitiesOf(m_part, TopAbs_EDGE);
      // Without corners the remainder below would divide by zero.
      if (!corners.empty())
        attempt("move a corner", [&] {
          return moveEntities(m_part, {{corners[m_random() % corners.size()], move}}, {pick(0, 1) == 1, true});
        });
      attempt("move an edge", [&] {
        return moveEntities(m_part, {{borders[m_random() % borders.size()], move}}, {pick(0, 1) == 1, true});
      });
      attempt("taper", [&] {
        // Angles run from -0.28 to 0.32; the 0.02 keeps a pick of 0 from asking for no taper.
        return taperFaces(m_part, faces, gp_Ax1(gp_Pnt(0, 0, pick(0, 12)), gp::DZ()), pick(-6, 6) * 0.05 + 0.02);
      });
      attempt("remove faces", [&] { return removeFaces(m_part, faces); });
      attempt("offset the body", [&] { return offsetBody(m_part, distance / 4); });
      attempt("shell", [&] {
        // The three rounds open no face, then one, then all that were chosen. The thickness takes
        // both signs, as the distance does.
        return shellBody(m_part, i == 0 ? std::vector<TopoDS_Shape>() : i == 1 ? one : faces, distance / 4);
      });
    }
    const std::vector<TopoDS_Shape> borders = entitiesOf(m_part, TopAbs_EDGE);
    attempt("chamfer", [&] {
      std::vector<Chamfer> some;
      // The map is made from the same body as `borders`, so the edges drawn below are found in it.
      const FacesAtEdges facesAt = facesAtEdges(m_part);
      for (int i = pick(1, 4); i > 0; i--)
      {
        const TopoDS_Edge edge = TopoDS::Edge(borders[m_random() % borders.size()]);
        some.push_back({edge, TopoDS::Face(facesAt.FindFromKey(edge).First()), pick(1, 4) / 4., pick(1, 4) / 4.});
      }
      return chamferEdges(m_part, some);
    });
    attempt("slice", [&] {
      // Adding 0. makes the picks doubles, as braces do not accept an int there. The normal has no
      // z, so the plane is vertical whatever the picks are.
      return cutByPlane(m_part, gp_Pln({pick(1, 20) + 0., pick(1, 20) + 0., 6}, {1, pick(0, 2) / 2., 0})).front;
    });
  }

  std::map<std::string, int> reasons;
  int refusals = 0, results = 0;

private:
  // Both ends are included: pick(-4, 4) takes the remainder by 9, which is 0 to 8, and adds it to
  // -4. Unlike the distributions of the standard library, this gives the same numbers with every
  // implementation.
  int pick(int low, int high) { return low + int(m_random() % unsigned(high - low + 1)); }

  // May return fewer faces than `count`, since one that is drawn twice is kept once, whatever its
  // orientation. run() relies on getting at least one.
  std::vector<TopoDS_Shape> someFaces(int count)
  {
    const std::vector<TopoDS_Shape> all = entitiesOf(m_part, TopAbs_FACE);
    std::vector<TopoDS_Shape> some;
    for (int i = 0; i < count; i++)
      if (const TopoDS_Shape& face = all[m_random() % all.size()];
          std::none_of(some.begin(), some.end(), [&](const TopoDS_Shape& other) { return other.IsSame(face); }))
        some.push_back(face);
    return some;
  }

  // Runs an edit through guarded(), counts it by its status and examines what it made. The time is
  // taken before flawOf, so that this check is not charged to the edit.
  Outcome attempt(const char* name, const std::function<Outcome()>& edit)
  {
    const double start = processorTime();
    Outcome result = guarded(name, edit);
    const double seconds = processorTime() - start;
    m_edit++;
    const bool isRefused = result.status != Velt::Ok;
    (isRefused ? refusals : results)++;
    // Reasons that are not meant for users stand in parentheses in the tally.
    if (isRefused)
      reasons[std::string(name) + ": " + (result.isForUser ? result.why : "(" + result.why + ")")]++;
    if (seconds > kLong)
      std::printf("%d/%d %s: %s after %.1f s\n", m_seed, m_edit, name, isRefused ? result.why.c_str() : "done",
                  seconds);
    if (const std::string flaw = isRefused ? "" : flawOf(result.shape); !flaw.empty())
      std::printf("%d/%d %s: %s\n", m_seed, m_edit, name, flaw.c_str());
    // What has been printed must not be lost if a later edit ends the process.
    std::fflush(stdout);
    return result;
  }

  // Attempts are numbered from 1 within a seed, so 12/5 in the output is the fifth attempt of seed
  // 12.
  int m_seed, m_edit = 0;
  std::mt19937 m_random;
  TopoDS_Shape m_part;
};

}   // namespace

int main(int count, char** arguments)
{
  VxModeler::modelerInit();
  Answers answers;
  std::map<std::string, int> reasons;
  int results = 0, refusals = 0;
  const int first = count > 1 ? std::atoi(arguments[1]) : 1, last = count > 2 ? std::atoi(arguments[2]) : first;
  for (int seed = first; seed <= last; seed++)
  {
    Edits edits(seed);
    edits.run();
    // Counting after each seed credits new ways to the seed that took them.
    answers.count(seed);
    results += edits.results;
    refusals += edits.refusals;
    for (const auto& [reason, times] : edits.reasons)
      reasons[reason] += times;
  }
  std::printf("%d results, %d refusals\n\n", results, refusals);
  answers.print();
  std::printf("\nRefusals:\n");
  for (const auto& [reason, times] : reasons)
    std::printf("%6d  %s\n", times, reason.c_str());
}
