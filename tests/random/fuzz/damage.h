// Damages drawings in ways that get past the first checks: most of the damage lies within records, and all checksums
// around it are corrected.
#pragma once

#include "vxSystem.h"

#include <random>
#include <set>
#include <string>

enum class Form { Binary, Text };

// Returns a damaged copy of a drawing, which depends only on the drawing and the state of the random numbers.
std::string damaged(std::string drawing, Form form, std::mt19937& random);

// Collects the objects whose records in a damaged binary drawing differ from those in the good one. False if anything
// other than records was damaged.
bool onlyRecordsWereHit(std::string good, std::string damaged, std::set<UInt64>& objects);
