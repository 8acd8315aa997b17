#pragma once

#include "Runtime/Serialize/TransferFunctions/NamedFieldRead.h"

// Gives every field a value of its own, the same ones in every run. References lead to `firstReference` and
// the instance IDs after it.
class DistinctValues final : public NamedFieldSource {
 public:
    explicit DistinctValues(InstanceID firstReference) : m_FirstReference(firstReference) {}

    bool EnterField(const char*, const char*) override { return true; }
    // All lists have the same length, since those of a mesh, for one, have to match.
    size_t GetElementCount() override { return 3; }
    void EnterElement(size_t, const char*) override {}
    void Leave() override {}

    bool ReadBool() override { return Next() % 3 != 0; }
    int64_t ReadInteger(int64_t lowest, int64_t highest) override {
        return highest > lowest + 0xFFFF ? 0x10203 + Next() : Next() % (highest + 1);
    }
    double ReadNumber() override { return Next() + 0.25; }
    std::string ReadString() override { return std::string(Next() % 6, 'x') + std::to_string(m_Count); }
    std::vector<uint8_t> ReadBytes() override { return {uint8_t(Next()), uint8_t(Next()), uint8_t(Next())}; }
    InstanceID ReadReference(ClassID) override { return m_FirstReference + 2 * (Next() % 8); }

 private:
    int32_t Next() { return ++m_Count; }

    InstanceID m_FirstReference;
    int32_t m_Count = 0;
};
