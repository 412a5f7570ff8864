// Damage to drawings that gets past the first checks: most of it lies within records, and every checksum around it is
// right again.
#pragma once

#include "vxSystem.h"

#include <random>
#include <set>
#include <string>

enum class Form { Binary, Text };

// Always the same for the same state of the random numbers.
std::string damaged(std::string drawing, Form form, std::mt19937& random);

// The objects of a binary drawing whose records are not those of the good one. False when more than records was hit.
bool onlyRecordsWereHit(std::string good, std::string damaged, std::set<UInt64>& objects);
