// What has been worked out to show a body: lines for wireframe views, facets with normals for shaded ones.
//
// Each is made at the first drawing that needs it, and kept until the body has another shape. Several threads may draw
// the same body; whoever comes first makes the picture, the others wait for it. A finished picture never changes, so it
// is shared with the caches of copies, and drawing from it needs no lock.
#pragma once

#include "kelDraw.h"

#include "measure/facets.h"
#include "measure/silhouettes.h"

#include <gp_Trsf.hxx>

#include <memory>
#include <mutex>
#include <optional>

namespace kel {

// How closely a drawing of this fineness, 0.01 to 10, follows the body.
FacetSize facetSize(const Body&, double fineness);

// How a body turns away from one viewer. The next view makes it anew.
struct Outline
{
  Sight sight;
  std::vector<Wireframe::Line> lines;
  bool complete = true;   // false when the engine failed on some face
};

struct Shading
{
  Facets facets;
  std::vector<std::vector<gp_Dir>> normals;   // of each face, as its points
};

}   // namespace kel

struct VxModeler::Draw::BodyGraphicsCache
{
public:
  // The pictures of a body; null when the engine fails. `rules` hold where the owner of the cache set none.
  std::shared_ptr<const kel::Wireframe> wireframe(const kel::Body&, kel::LineRules rules, double fineness);
  std::shared_ptr<const kel::Shading> shading(const kel::Body&, double fineness);
  std::shared_ptr<const kel::Outline> outline(const kel::Body&, const kel::Sight&, double fineness);

  void invalidate();
  void copyFrom(const BodyGraphicsCache&);
  void move(const gp_Trsf&);   // the body has been moved like this: its pictures move along
  void overrideLines(bool on, int uCount, int vCount);
  void showKnots(bool on);
  void bind(BodySubentIds&, const BODY*);

private:
  template<class T>
  struct Picture
  {
    std::shared_ptr<const T> content;
    double fineness = 0;
  };

  // As much of a body as tells whether another is the same one, moved.
  struct Form
  {
    Form() = default;
    explicit Form(const kel::Body&);
    bool isMoved(const gp_Trsf& by, const Form& to) const;   // the same parts, all vertices in place

    TopoDS_Shape shape;
    size_t faceCount = 0, edgeCount = 0;
    std::vector<gp_Pnt> corners;
  };

  void follow(const kel::Body&);

  mutable std::mutex m_mutex;       // of everything below
  Form m_form;                      // what the pictures show
  std::optional<gp_Trsf> m_moved;   // since
  Picture<kel::Wireframe> m_wireframe;
  Picture<kel::Shading> m_shading;
  Picture<kel::Outline> m_outline;
  kel::LineRules m_rules;   // by which the wireframe was made
  bool m_override = false, m_knots = false;
  int m_uCount = 0, m_vCount = 0;
};
