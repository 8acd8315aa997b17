#include "Runtime/Shaders/MaterialPropertyBlock.h"

#include <bit>

#include "External/lumishade/Library/PropertySheet.h"

bool MaterialPropertyBlock::AppendRecord(FastPropertyName name, const float* values, uint32_t valueCount) {
    if (m_WordCount + 2 + valueCount > m_Words.size()) return false;
    m_Words[m_WordCount++] = static_cast<uint32_t>(name.index);
    m_Words[m_WordCount++] = valueCount;
    for (uint32_t i = 0; i < valueCount; ++i) m_Words[m_WordCount++] = std::bit_cast<uint32_t>(values[i]);
    return true;
}

bool MaterialPropertyBlock::AddFloat(FastPropertyName name, float value) {
    return AppendRecord(name, &value, 1);
}

bool MaterialPropertyBlock::AddVector(FastPropertyName name, const Vector4f& value) {
    return AppendRecord(name, &value.x, 4);
}

bool MaterialPropertyBlock::AddMatrix(FastPropertyName name, const Matrix4x4f& value) {
    return AppendRecord(name, value.m_Data, 16);
}

void MaterialPropertyBlock::ApplyTo(PropertySheet& sheet) const {
    for (uint32_t at = 0; at < m_WordCount;) {
        FastPropertyName name;
        name.index = static_cast<int32_t>(m_Words[at]);
        const uint32_t valueCount = m_Words[at + 1];
        Matrix4x4f values;
        for (uint32_t i = 0; i < valueCount; ++i)
            values.m_Data[i] = std::bit_cast<float>(m_Words[at + 2 + i]);
        const float* const v = values.m_Data;
        if (valueCount == 1)
            sheet.SetFloat(name, v[0]);
        else if (valueCount == 4)
            sheet.SetVector(name, v[0], v[1], v[2], v[3]);
        else
            sheet.SetMatrix(name, values);
        at += 2 + valueCount;
    }
}
