// edits.h
//
// Random edits as a user makes them in a drawing that has entities of any kind. Objects are known by their handles, so that
// the same edit can be made in another state of the drawing.
#pragma once

#include "stage.h"

class VxRxMember;

struct Edit
{
  Change make;
  Change back;        // as a user would do it; none where that is no edit of the same kind
  std::string what;   // which number it sets
};

Edit anyEdit(Stage& on);
Edit anyStep(Stage& on, UInt64 solid);   // sets a number of one of the steps that a solid was made in

VxDbObjectId idAt(VxDbDatabase& drawing, UInt64 handle);
std::vector<VxDbObjectId> entitiesIn(VxDbDatabase& drawing);   // its model space, as users see it
std::string paintOf(const Stage& on, VxDbEntity& entity);      // of its faces in their order
bool isFollower(const VxDbObjectId& surface);      // not without its edge, nor after that was gone for a while
bool isOfTheOneEntity(const VxRxMember& member);   // copies and drawings that are read have others, or none
