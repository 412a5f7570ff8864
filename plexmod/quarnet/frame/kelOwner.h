// kelOwner.h
//
// Holds a kernel entity that belongs to nobody else yet.
#pragma once

#include "kelBase.h"

#include <memory>

struct DeleteKelEntity
{
  void operator()(ENTITY* entity) const { VxModeler::Base::deleteEntity(entity); }
};
template<class T> using KelOwner = std::unique_ptr<T, DeleteKelEntity>;
