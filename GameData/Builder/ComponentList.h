#pragma once

#include <vector>

#include "GameData/Builder/JsonValue.h"

class BuildInput;

// Takes the components of a game object in their JSON form, {"Class": {fields}, "Class": [{fields},
// {fields}], ...}, and returns one member (class and fields) for each. Required components are added, the
// transform at least. A second component of a class that allows only one is an error.
std::vector<JsonMember> CompleteComponentList(JsonValue components, const JsonPlace& gameObject,
                                              BuildInput& input);
