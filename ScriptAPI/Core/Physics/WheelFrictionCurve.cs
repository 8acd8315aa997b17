namespace OrvelEngine {
    /// <summary>
    /// A tire's force by its slip speed: it rises to the extremum, then falls to the asymptote.
    /// </summary>
    public struct WheelFrictionCurve {
        // The field order must match the native struct.
        private float m_ExtremumSlip;
        private float m_ExtremumValue;
        private float m_AsymptoteSlip;
        private float m_AsymptoteValue;
        private float m_StiffnessFactor;

        public float extremumSlip { get { return m_ExtremumSlip; } set { m_ExtremumSlip = value; } }
        public float extremumValue { get { return m_ExtremumValue; } set { m_ExtremumValue = value; } }
        public float asymptoteSlip { get { return m_AsymptoteSlip; } set { m_AsymptoteSlip = value; } }
        public float asymptoteValue { get { return m_AsymptoteValue; } set { m_AsymptoteValue = value; } }
        public float stiffnessFactor { get { return m_StiffnessFactor; } set { m_StiffnessFactor = value; } }
    }
}
