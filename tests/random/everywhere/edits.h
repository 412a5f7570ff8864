// edits.h
//
// Random edits as a user makes them, for drawings with entities of any kind. Objects are identified by their handles, so that the
// same edit can be made in another state of the drawing.
#pragma once

#include "stage.h"

class VxRxMember;

struct Edit
{
  Change make;
  Change back;        // the edit by which a user would reverse it; null if there is none
  std::string what;   // identifies the number that is changed; empty for other edits
};

Edit anyEdit(Stage& on);
Edit anyStep(Stage& on, UInt64 solid);   // changes a number in one step of the solid's history

VxDbObjectId idAt(VxDbDatabase& drawing, UInt64 handle);
std::vector<VxDbObjectId> entitiesIn(VxDbDatabase& drawing);   // in model space, without the backups that actions keep
std::string paintOf(const Stage& on, VxDbEntity& entity);      // the colours of its faces, ordered by their position
bool isFollower(const VxDbObjectId& surface);   // true if the action that made the surface still maintains it
// True for members such as ids and names, which differ in copies of an object and in drawings that are read.
bool differsInCopies(const VxRxMember& member);
