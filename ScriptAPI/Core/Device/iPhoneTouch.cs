namespace OrvelEngine {
    /// <summary>
    /// One finger on the screen in this frame. Positions are in pixels from the lower left, times in seconds.
    /// </summary>
    public struct iPhoneTouch {
        // The layout must match the engine's TouchRecord.
        private int m_FingerId;
        private Vector2 m_Position;
        private Vector2 m_PositionDelta;
        private float m_TimeDelta;
        private int m_TapCount;
        private iPhoneTouchPhase m_Phase;

        /// <summary>Constant for as long as the finger stays down.</summary>
        public int fingerId => m_FingerId;
        public Vector2 position => m_Position;
        public Vector2 positionDelta => m_PositionDelta;
        public Vector2 deltaPosition => m_PositionDelta;
        public float timeDelta => m_TimeDelta;
        public float deltaTime => m_TimeDelta;
        public int tapCount => m_TapCount;
        public iPhoneTouchPhase phase => m_Phase;
    }
}
