// Joining connected curves into one.

#include "dbConvert.h"
#include "dbImpCurve.h"
#include "geCurve.h"
#include "geUtil.h"
#include "wires.h"

#include <algorithm>
#include <vector>

namespace {
using Piece = std::unique_ptr<VxGeCurve3d>;

// Names its piece by index, not by pointer, so it remains usable after the piece has been moved
// out of the vector.
struct End
{
  VxGePoint3d point;
  size_t piece = 0;
  bool isStart = true;

  double sortKey() const { return vxdbSortKey(point); }
};

// The ends of pieces that are still free, found by position.
class FreeEnds
{
public:
  // Records all ends before any piece is moved or reversed; the piece vector is not needed
  // afterwards.
  explicit FreeEnds(const std::vector<Piece>& pieces) : m_taken(pieces.size())
  {
    for (size_t i = 0; i < pieces.size(); ++i)
    {
      End start{{}, i, true}, end{{}, i, false};
      pieces[i]->hasStartPoint(start.point);
      pieces[i]->hasEndPoint(end.point);
      m_ends.push_back(start);
      m_ends.push_back(end);
    }
    std::sort(m_ends.begin(), m_ends.end(), [](const End& a, const End& b) { return a.sortKey() < b.sortKey(); });
  }

  bool isTaken(size_t piece) const { return m_taken[piece]; }
  void take(size_t piece) { m_taken[piece] = true; }
  const End* at(const VxGePoint3d& point) const
  {
    // The key only narrows the search to a window of the sorted list. Different points can have
    // nearly equal keys, so the points themselves are compared as well. The first free match wins.
    const double key = vxdbSortKey(point);
    auto end = std::lower_bound(m_ends.begin(), m_ends.end(), key - kSortKeyTolerance,
                                [](const End& end, double from) { return end.sortKey() < from; });
    for (; end != m_ends.end() && end->sortKey() <= key + kSortKeyTolerance; ++end)
      if (!m_taken[end->piece] && fuzzeqpt(end->point, point))
        return &*end;
    return nullptr;
  }

private:
  std::vector<End> m_ends;
  std::vector<bool> m_taken;
};

// Sorts the pieces into chains as long as possible, and reverses those that have the wrong direction.
std::vector<std::vector<Piece>> chained(std::vector<Piece> pieces)
{
  std::vector<std::vector<Piece>> chains;
  FreeEnds ends(pieces);
  for (size_t first = 0; first < pieces.size(); ++first)
  {
    if (ends.isTaken(first))
      continue;
    // Taken before the search, or the piece would find its own ends. This also stops the walk when
    // a closed chain comes back to its first piece.
    ends.take(first);
    std::vector<Piece> forward, backward;
    VxGePoint3d front, back;
    pieces[first]->hasStartPoint(front);
    pieces[first]->hasEndPoint(back);
    forward.push_back(std::move(pieces[first]));
    while (const End* next = ends.at(back))
    {
      Piece piece = std::move(pieces[next->piece]);
      ends.take(next->piece);
      // A piece met at its end runs the wrong way and is turned round. This must happen before the
      // end point is read, so that back becomes the far end.
      if (!next->isStart)
        piece->reverseParam();
      piece->hasEndPoint(back);
      forward.push_back(std::move(piece));
    }
    // Extends the chain the other way, so here a piece met at its start is the one to turn.
    while (const End* next = ends.at(front))
    {
      Piece piece = std::move(pieces[next->piece]);
      ends.take(next->piece);
      if (next->isStart)
        piece->reverseParam();
      piece->hasStartPoint(front);
      backward.push_back(std::move(piece));
    }
    // The backward pieces were collected from the first piece outwards and are therefore reversed.
    // With backward B, A and forward F, C the chain becomes A, B, F, C.
    std::vector<Piece>& chain =
      chains.emplace_back(std::make_move_iterator(backward.rbegin()), std::make_move_iterator(backward.rend()));
    std::move(forward.begin(), forward.end(), std::back_inserter(chain));
  }
  return chains;
}

std::unique_ptr<VxGeCompositeCurve3d> chainOf(std::vector<Piece>& pieces)
{
  VxArray<VxGeCurve3d*> parts;
  // The chain is made from copies, so the pieces keep their own curves.
  for (Piece& piece : pieces)
    for (const VxGeCurve3d* part : vxdbPiecesOf(*piece))   // a polyline adds all its segments
      parts.append(part->copy());
  return vxdbChainOf(parts);
}
}   // namespace

Velt::ErrorStatus vxdbJoinEntities(const VxArray<VxDbEntity*>& curves, VxDbEntity*& joined)
{
  joined = nullptr;
  std::vector<Piece> pieces;
  for (const VxDbEntity* entity : curves)
  {
    const VxDbCurve* curve = VxDbCurve::cast(entity);
    Piece piece = curve ? curve->impCurve()->geometry() : nullptr;
    VxGeInterval range;
    // Entities that are not curves, have no geometry or run to infinity make the whole call fail,
    // since a chain needs two ends on every piece.
    if (!piece || !piece->getInterval(range) || !range.isBounded())
      return Velt::InvalidInput;
    pieces.push_back(std::move(piece));
  }
  auto chains = chained(std::move(pieces));
  // All curves must form one chain. An empty input gives no chain and is refused here too, so
  // curves[0] exists below.
  if (chains.size() != 1)
    return Velt::InvalidInput;
  VxDbCurve* made = nullptr;
  if (const Velt::ErrorStatus status = vxdbConvertGelibCurveToVxDbCurve(chainOf(chains[0]).get(), made))
    return status;
  made->setPropertiesFrom(curves[0]);
  joined = made;
  return Velt::Ok;
}

Velt::ErrorStatus vxdbJoinLinesIntoPolylines(const VxArray<VxDbEntity*>& lines, VxArray<VxDbEntity*>& polylines)
{
  std::vector<Piece> pieces;
  for (const VxDbEntity* entity : lines)
  {
    const VxDbLine* line = VxDbLine::cast(entity);
    if (!line)
      return Velt::InvalidInput;
    // A line of zero length adds nothing to a chain and is left out. If only such lines were
    // given, the call fails below.
    if (line->startPoint() != line->endPoint())
      pieces.push_back(line->impCurve()->geometry());
  }
  if (pieces.empty())
    return Velt::InvalidInput;
  for (std::vector<Piece>& chain : chained(std::move(pieces)))
  {
    VxDbCurve* made = nullptr;
    // Unlike vxdbJoinEntities, this accepts several chains and appends one result for each. A
    // chain that cannot be converted is passed over and the status is still Ok. All results take
    // their properties from the first line given.
    if (vxdbConvertGelibCurveToVxDbCurve(chainOf(chain).get(), made) == Velt::Ok)
    {
      made->setPropertiesFrom(lines[0]);
      polylines.append(made);
    }
  }
  return Velt::Ok;
}
