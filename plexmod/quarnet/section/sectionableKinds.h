// sectionableKinds.h
//
// The classes of entities that sections can cut: all entities with a body, meshes, and block references. Only the class
// is checked, so that no entity has to be read from the file of the drawing.
#pragma once

class VxRxClass;

class SectionableKinds
{
public:
  SectionableKinds();
  // Of block references, only plain ones can be cut: those of derived classes, such as tables, are annotations.
  bool has(const VxRxClass* kind) const;

private:
  const VxRxClass* m_kinds[5];
};
