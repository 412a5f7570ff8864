// sectionGeometry.h
//
// The geometry that a section generates from bodies: outlines and hatches of the cut faces, the parts behind and in front of the
// section, and the edges at which faces are tangent to each other. A 2D section projects all of it onto its plane as curves, where
// bodies hide each other. A 3D section generates bodies. The settings say which kinds of geometry are wanted, and how they look.
//
// Bodies are added one by one, and are not changed.
#pragma once

#include "dbOpen.h"
#include "dbSection.h"
#include "dbSectionSettings.h"
#include "sectionCutting.h"

#include <memory>
#include <vector>

class SectionGeometry
{
public:
  explicit SectionGeometry(const VxDbSection& section);

  void add(const BODY* body, const VxRxClass* kind, const VxGeMatrix3d& placement = VxGeMatrix3d::kIdentity);

  using Entities = VxDbSection::Entities;
  using Sources = std::map<VxDbEntity*, unsigned int>;   // index of the added body from which an entity was generated
  // Moves the new entities into the arrays, which have the order of VxDbSectionSettings::Geometry. Must be called last. Degenerate
  // if a body could not be cut, so that some of its lines are missing.
  Velt::ErrorStatus handOut(Entities* const (&arrays)[5], Sources* sources);

private:
  enum Kind { Boundary, Fill, Background, Foreground, Tangency, KindCount };
  struct Made
  {
    std::unique_ptr<VxDbEntity> entity;
    unsigned int source;
  };
  struct Piece
  {
    KelOwner<BODY> body;
    unsigned int source;
  };

  bool isWanted(VxDbSectionSettings::Geometry geometry) const;
  bool wantsHidden(VxDbSectionSettings::Geometry geometry) const;
  void keep(Kind kind, VxDbEntity* entity, unsigned int source);
  void addCutFace(KelOwner<BODY> face, bool isOfSolid);
  void addOutline(const BODY* face);
  void addPiece(Kind kind, KelOwner<BODY> piece, const VxRxClass* bodyKind);
  void addTangentialEdges(BODY* behind);
  bool liesOnJog(const VxDbEntity& curve) const;
  void flatten(Kind kind);
  void applySettings(Kind kind);

  const VxDbSection& m_section;
  struct Close
  {
    void operator()(VxDbSectionSettings* settings) const { settings->close(); }
  };
  const std::unique_ptr<VxDbSectionSettings, Close> m_settings;   // null if the section has no settings
  VxDbSectionSettings::SectionType m_type = VxDbSectionSettings::k3dSection;
  const SectionCutting m_cutting;
  VxGePlane m_plane;   // plane of a 2D section
  std::vector<VxGePlane> m_jogs;
  std::vector<Made> m_made[KindCount];
  std::vector<Piece> m_pieces[KindCount];   // bodies that are still to be projected
  bool m_isWhole = true;
  unsigned int m_source = -1;   // index of the body that is being added
};
