namespace OrvelScript.Lang {

    /// Converts strings, in the current culture, and other numbers to numbers.
    public static class Numbers {

        public static int ParseInt(string text) {
            return int.Parse(text);
        }

        public static int ParseInt(float value) {
            return checked((int)value);
        }

        public static int ParseInt(int value) {
            return value;
        }

        public static float ParseFloat(string text) {
            return float.Parse(text);
        }

        public static float ParseFloat(float value) {
            return value;
        }

        public static float ParseFloat(int value) {
            return value;
        }
    }
}
