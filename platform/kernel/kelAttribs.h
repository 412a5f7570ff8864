// What hangs on entities beside their shape: colours, materials, mappers, visual styles, named numbers, names.
//
// Attributes survive every operation: each part of a split entity keeps them all, a merged one keeps the look of its
// first parent, and the numbers and names of all. Copying, transforming and saving a body keep them.
#pragma once

#include "kelTypes.h"

#include <iosfwd>
#include <string>

class VxCmColor;
class VxCmEntityColor;
class VxDbHandle;
class VxDbObjectId;
class VxGiMapper;

namespace VxDbKel {

using ES = Velt::ErrorStatus;

// Get answers NoMapper when there is none. On a body, get and set mean the body's own value, has and remove also those
// of its faces and edges.
KEL_API ES getColor(const ENTITY*, VxCmColor&);
KEL_API ES getColor(const ENTITY*, VxCmEntityColor&);
KEL_API ES setColor(ENTITY*, const VxCmColor&, bool = true);
KEL_API ES setColor(ENTITY*, const VxCmEntityColor&, bool = true);
KEL_API ES removeColor(ENTITY*);
KEL_API bool hasColor(const ENTITY*);
KEL_API ES roundTripColor(BODY*);   // bodies of every version carry their colours in one form: nothing to turn

KEL_API ES getMaterial(const ENTITY*, VxDbHandle&);   // a null handle is a value
KEL_API ES setMaterial(ENTITY*, const VxDbHandle&, bool = true);
KEL_API ES removeMaterial(ENTITY*);
KEL_API bool hasMaterial(const ENTITY*);

KEL_API ES getMaterialMapper(const ENTITY*, VxGiMapper&);
KEL_API ES setMaterialMapper(ENTITY*, const VxGiMapper&, bool = true);
KEL_API bool hasMaterialMapper(const ENTITY*);

KEL_API ES getVisualStyle(const ENTITY*, VxDbHandle&);
KEL_API ES setVisualStyle(ENTITY*, const VxDbHandle&, bool = true);
KEL_API ES removeVisualStyle(ENTITY*);

// Before two bodies merge: when the two values differ, faces without one get `own`, so they keep their look.
KEL_API ES addColor(BODY*, const VxCmColor& own, const VxCmColor& current);
KEL_API ES addMaterial(BODY*, const VxDbObjectId& own, const VxDbObjectId& current);

// Remembers the edges of a body before they are blended, and tells afterwards which blend face came from which.
// The edges come back as the pointers they were, although the body no longer has them.
class KEL_API BlendAnnotations
{
public:
  BlendAnnotations(BODY* body, int);
  ~BlendAnnotations();
  BlendAnnotations(const BlendAnnotations&) = delete;
  BlendAnnotations& operator=(const BlendAnnotations&) = delete;

  BODY* getBody() const { return m_body; }
  ES getAllBlendFaces(VxArray<FACE*>& faces) const;
  ES getOriginalEdgesForBlendFace(FACE* blendFace, VxArray<EDGE*>& edges) const;

private:
  BODY* m_body;
};

}   // namespace VxDbKel

namespace VxModeler {

namespace VxApp {

using ES = Velt::ErrorStatus;

// Named numbers. An entity may carry several under one name; their order is kept.
KEL_API void attachIntAttribToEntity(ENTITY*, const char* name, Int64 value);
KEL_API void getIntAttribsFromEntity(const ENTITY*, const char* name, VxArray<Int64>& values);
KEL_API void removeIntAttribsFromEntity(ENTITY*, const char* name);
KEL_API void removeIntAttribsFromBody(BODY*, const char* name);   // the body's and those of all its parts
KEL_API void findEntitiesWithIntAttrib(const BODY*, const char* name, Int64 value, VxArray<ENTITY*>& entities);
KEL_API void findEntitiesWithIntAttribs(const BODY*, const char* name, const VxArray<Int64>& values,
                                        VxArray<VxArray<ENTITY*>>& entities);

// Numbers every display value on the body, from `first`, under `name`. Kind 1 is a colour, 2 a material, 3 a mapper;
// an entity with several values is listed once for each.
KEL_API ES seedEntitiesWithDisplayAttributes(BODY*, const char* name, int first, VxArray<ENTITY*>& entities,
                                             VxArray<int>& kinds);

// End caps of a swept, revolved or lofted body, the one at the profile first. Null where there is none: a full turn,
// a closed path, a sheet.
KEL_API void getSweepBodyEndcapFaces(const BODY*, FACE* caps[2]);
KEL_API bool getLoftBodyEndcapFaces(const BODY*, FACE*& start, FACE*& end);
KEL_API void removeLoftEndcapAttributes(BODY*);

}   // namespace VxApp

namespace Attrib {
KEL_API bool getEntityColorFromModelerAttribute(const ENTITY*, VxCmEntityColor&);
KEL_API void getCustomAttributesfromEntity(const ENTITY*, std::ostream&);   // one line for each attribute
KEL_API void getCustomAttributesfromEntity(const ENTITY*, std::string&);
}   // namespace Attrib

// --- persistent names, for the naming library ---

KEL_API void getNamingIds(const ENTITY*, std::vector<NamingId>&);
KEL_API void setNamingIds(ENTITY*, const std::vector<NamingId>&);
KEL_API bool getOrigin(const ENTITY*, Origin&);
KEL_API void setOrigin(ENTITY*, const Origin&);
KEL_API void clearOrigins(BODY*);

// The named number on a profile's edges that tells the sides of the swept body apart.
KEL_API const char* profileEdgeIndexAttribName();

}   // namespace VxModeler
