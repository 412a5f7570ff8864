/*
 * Splits one polygon in space into triangles and passes their vertex numbers to a callback, n - 2
 * triangles for n corners. Triangles and quadrilaterals are handled directly. Larger polygons are
 * projected onto a plane and lose one corner after another, while the rest stays linked as a ring.
 */
#include "sdTriangulate.h"

#include "meshData.h"

namespace {

// A place in the ring of corners that are left. The links are positions in m_corners, not vertex
// numbers.
struct Corner
{
  int vertex = 0;
  VxGePoint2d at;
  int previous = 0;
  int next = 0;
  bool reflex = false;
};

// Twice the signed area of the triangle: positive if it turns left, zero if the points lie on a
// line. For (0,0), (1,0), (0,1) it is 1.
double orientation(const VxGePoint2d& a, const VxGePoint2d& b, const VxGePoint2d& c)
{
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

// Triangulates a polygon by ear clipping: cuts off convex corners whose triangle contains no other corner. Only reflex
// corners have to be tested for this.
class EarClipper
{
public:
  EarClipper(const VxGePoint3d* points, const int* face)
  {
    const int count = face[0];
    const int* loop = face + 1;
    const VxGePoint3d origin = points[loop[0]];
    VxGeVector3d area;
    // Triangles outside a concave polygon count negatively, so the sum points to the side from
    // which the polygon runs counterclockwise. With the axes below, convex corners therefore have
    // a positive orientation.
    for (int i = 2; i < count; ++i)
      area += (points[loop[i - 1]] - origin).crossProduct(points[loop[i]] - origin);
    const VxGeVector3d u = area.perpVector();
    const VxGeVector3d v = area.normal(VxGeTol(0.0, 0.0)).crossProduct(u);
    for (int i = 0; i < count; ++i)
    {
      const VxGeVector3d to = points[loop[i]] - origin;
      m_corners.push_back(
        {loop[i], {to.dotProduct(u), to.dotProduct(v)}, (i + count - 1) % count, (i + 1) % count, false});
    }
    // Needs a loop of its own, since the test reads both neighbours. Straight corners also count
    // as reflex.
    for (int i = 0; i < count; ++i)
      if (!sticksOut(i))
      {
        m_corners[i].reflex = true;
        m_reflex.push_back(i);
      }
  }

  template<class Take>
  int run(Take&& take)
  {
    int count = 0;
    int at = 1, refused = 0;
    for (int left = int(m_corners.size()); left > 2;)
    {
      // If no corner can be cut off, the polygon intersects itself, and any corner is taken.
      if (!isEar(at) && refused < left)
      {
        ++refused;
        at = m_corners[at].next;
        continue;
      }
      const Corner& ear = m_corners[at];
      take(m_corners[ear.previous].vertex, ear.vertex, m_corners[ear.next].vertex);
      ++count;
      --left;
      refused = 0;
      at = cut(at);
    }
    return count;
  }

private:
  bool sticksOut(int i) const
  {
    const Corner& corner = m_corners[i];
    return orientation(m_corners[corner.previous].at, corner.at, m_corners[corner.next].at) > 0.0;
  }

  bool isEar(int i) const
  {
    if (!sticksOut(i))
      return false;
    const Corner& corner = m_corners[i];
    const VxGePoint2d a = m_corners[corner.previous].at, b = corner.at, c = m_corners[corner.next].at;
    for (int other : m_reflex)
    {
      const VxGePoint2d& p = m_corners[other].at;
      if (m_corners[other].reflex && other != corner.previous && other != i && other != corner.next &&
          orientation(a, b, p) >= 0.0 && orientation(b, c, p) >= 0.0 && orientation(c, a, p) >= 0.0)
        return false;
    }
    return true;
  }

  // Removes a corner, and returns the next one to test.
  int cut(int i)
  {
    const int previous = m_corners[i].previous, next = m_corners[i].next;
    m_corners[previous].next = next;
    m_corners[next].previous = previous;
    // m_reflex still lists the corner, and the cleared flag makes isEar pass over it. The
    // neighbours are tested only after the links have changed, because their angles depend on
    // them.
    m_corners[i].reflex = false;
    for (int changed : {previous, next})
      m_corners[changed].reflex = m_corners[changed].reflex && !sticksOut(changed);
    return next;
  }

  std::vector<Corner> m_corners;
  std::vector<int> m_reflex;
};

}   // namespace

int HI_Triangulate_Face(const VxGePoint3d* points, const VxGeVector3d*, const int* face,
                        void (*triangle)(void* context, int a, int b, int c), void* context)
{
  if (!points || !face || !triangle || face[0] < 3)
    return 0;
  if (face[0] == 3)
  {
    triangle(context, face[1], face[2], face[3]);
    return 1;
  }
  if (face[0] == 4)   // nearly all faces of smooth meshes
  {
    const int a = face[1], b = face[2], c = face[3], d = face[4];
    const VxGeVector3d side1 = (points[b] - points[a]).crossProduct(points[c] - points[a]);
    const VxGeVector3d side2 = (points[c] - points[a]).crossProduct(points[d] - points[a]);
    const VxGeVector3d area = side1 + side2;
    // The diagonal from a to c is right only if both of its triangles face the same way as the
    // whole. For (0,0), (2,1), (4,0), (2,4) the first has -4 against a total of 12, so the cut
    // goes from b to d.
    const bool fromFirst = side1.dotProduct(area) > 0.0 && side2.dotProduct(area) > 0.0;
    triangle(context, fromFirst ? a : b, fromFirst ? b : c, fromFirst ? c : d);
    triangle(context, fromFirst ? a : b, fromFirst ? c : d, fromFirst ? d : a);
    return 2;
  }
  int count = 0;
  sdGuarded([&] {
    // The count is set only when run has finished; otherwise it stays 0, even if some triangles
    // were already passed on.
    count = EarClipper(points, face).run([&](int a, int b, int c) { triangle(context, a, b, c); });
    return Velt::Ok;
  });
  return count;
}
