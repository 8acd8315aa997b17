namespace OrvelEngine {
    /// <summary>A curve's value at a time in seconds, with its incoming and outgoing slopes.</summary>
    public struct Keyframe {
        // The field order matches the native struct.
        private float m_Time;
        private float m_Value;
        private float m_InSlope;
        private float m_OutSlope;

        public float time { get { return m_Time; } set { m_Time = value; } }
        public float value { get { return m_Value; } set { m_Value = value; } }
        public float inSlope { get { return m_InSlope; } set { m_InSlope = value; } }
        public float outSlope { get { return m_OutSlope; } set { m_OutSlope = value; } }

        public Keyframe(float time, float value) : this(time, value, 0, 0) {}
        public Keyframe(float time, float value, float inSlope, float outSlope) {
            m_Time = time;
            m_Value = value;
            m_InSlope = inSlope;
            m_OutSlope = outSlope;
        }
    }
}
