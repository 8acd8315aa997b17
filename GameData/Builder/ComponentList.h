#pragma once

#include <vector>

#include "GameData/Builder/TextValue.h"

class BuildInput;

// The components of a game object as a text has them: {"Class": {fields}, "Class": [{fields}, {fields}],
// ...}. Gives a member for each component, its class and its fields, and adds what other components need, the
// transform at least. Complains about a second component where there can be only one.
std::vector<TextMember> CompleteComponentList(TextValue components, const TextPlace& gameObject,
                                              BuildInput& input);
