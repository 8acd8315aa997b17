#pragma once

#include <map>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/NamedObject.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Vector3.h"

// A class with a field of every shape.
class Sample : public NamedObject {
    ENGINE_CLASS(Sample, NamedObject, 901)
    ENGINE_FIELDS

    using NamedObject::NamedObject;

    void OnDataReady(DataReadyMode mode) override { m_Events += mode == 1 ? "ready from file;" : "ready;"; }
    void CheckConsistency() override { m_Events += "checked;"; }

    // Different values everywhere.
    void Fill();

    bool m_Flag = false;
    int16_t m_Short = 0;
    int32_t m_Number = 0;
    double m_Double = 0;
    Vector3f m_Position = Vector3f(0, 0, 0);
    std::vector<float> m_Floats;
    std::vector<uint8_t> m_Bytes;
    std::vector<std::string> m_Strings;
    std::vector<Vector3f> m_Points;
    std::map<std::string, int32_t> m_Counts;
    PPtr<Sample> m_Friend;        // an ordinary reference
    PPtr<Sample> m_Owned;         // followed when the object is cloned
    PPtr<Sample> m_OnlyInClones;  // null unless it is cloned too
    std::vector<uint8_t> m_Block;
    std::string m_Events;
};

// The same data in an older layout: another order, other types, an old name, extra and missing fields.
class OldSample : public NamedObject {
    ENGINE_CLASS(OldSample, NamedObject, 902)
    ENGINE_FIELDS

    using NamedObject::NamedObject;

    std::vector<std::string> m_Strings;
    std::vector<double> m_Floats;
    std::string m_Forgotten;
    int16_t m_Number = 0;
    std::vector<Vector3f> m_Points;
    uint8_t m_Flag = 0;
    float m_OldDouble = 0;
};
