// The graphics cache of a body: lines for wireframe views, facets with normals for shaded ones, silhouettes for one
// viewer.
//
// Each of these pictures is made at the first drawing that needs it, and kept until the shape of the body changes.
// Several threads may draw the same body: the first one makes the picture while the others wait. A finished picture
// never changes, so the caches of copied bodies share it, and drawing from it needs no lock.
#pragma once

#include "kelDraw.h"

#include "measure/facets.h"
#include "measure/silhouettes.h"

#include <gp_Trsf.hxx>

#include <memory>
#include <mutex>
#include <optional>

namespace kel {

// Returns the size of facets for drawing the body with a fineness of 0.01 to 10.
FacetSize facetSize(const Body&, double fineness);

// The silhouettes of a body for one viewer. Another view replaces them.
struct Silhouettes
{
  Viewer viewer;
  std::vector<Wireframe::Line> lines;
  bool complete = true;   // false when the engine failed on some face
};

struct Shading
{
  Facets facets;
  std::vector<std::vector<gp_Dir>> normals;   // for each face, one at each of its points
};

}   // namespace kel

struct VxModeler::Draw::BodyGraphicsCache
{
public:
  // Return the pictures of a body, null if the engine fails. `rules` apply unless overrideLines has set others.
  std::shared_ptr<const kel::Wireframe> wireframe(const kel::Body&, kel::LineRules rules, double fineness);
  std::shared_ptr<const kel::Shading> shading(const kel::Body&, double fineness);
  std::shared_ptr<const kel::Silhouettes> silhouettes(const kel::Body&, const kel::Viewer&, double fineness);

  void invalidate();
  void copyFrom(const BodyGraphicsCache&);
  void movePictures(const gp_Trsf&);   // to be called after the body has been moved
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

  // What has to be known of a body to tell later whether another one is the same body, only moved.
  struct Fingerprint
  {
    Fingerprint() = default;
    explicit Fingerprint(const kel::Body&);
    // True if `to` has as many faces and edges, and each vertex and each middle of an edge moved by `by`.
    bool isMoved(const gp_Trsf& by, const Fingerprint& to) const;

    TopoDS_Shape shape;
    size_t faceCount = 0, edgeCount = 0;
    std::vector<gp_Pnt> points;   // the vertices, and the middles of the edges
  };

  void updatePictures(const kel::Body&);

  mutable std::mutex m_mutex;       // guards all members below
  Fingerprint m_fingerprint;        // of the body that the pictures show
  std::optional<gp_Trsf> m_moved;   // movement of the body since the pictures were made
  Picture<kel::Wireframe> m_wireframe;
  Picture<kel::Shading> m_shading;
  Picture<kel::Silhouettes> m_silhouettes;
  kel::LineRules m_rules;   // by which the wireframe was made
  bool m_override = false, m_knots = false;
  int m_uCount = 0, m_vCount = 0;
};
