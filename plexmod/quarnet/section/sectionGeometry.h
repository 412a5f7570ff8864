// sectionGeometry.h
//
// What a section makes of bodies: the outlines and hatches of the cut faces, what lies behind and in front, and the edges
// across which faces go on smoothly. A flat section lays all of it on its plane as curves, of which those of one body may
// hide those of another; a section in space makes bodies. The settings say which of it is wanted, and how it looks.
//
// Bodies are added one by one; nothing of them is changed.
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
  using Sources = std::map<VxDbEntity*, unsigned int>;   // by their order among the bodies added
  // In the order of VxDbSectionSettings::Geometry. Ends the work.
  // Degenerate when a body could not be cut and so lacks some of its lines.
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
  const std::unique_ptr<VxDbSectionSettings, Close> m_settings;   // null for a section that has lost them
  VxDbSectionSettings::SectionType m_type = VxDbSectionSettings::k3dSection;
  const SectionCutting m_cutting;
  VxGePlane m_plane;   // of a flat section
  std::vector<VxGePlane> m_jogs;
  std::vector<Made> m_made[KindCount];
  std::vector<Piece> m_pieces[KindCount];   // waiting to be laid flat
  bool m_isWhole = true;
  unsigned int m_source = -1;   // of the body at hand
};
