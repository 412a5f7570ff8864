// A spring as a helix of a drawing: saved, read again and pictured.
#pragma once

void showHelix();
