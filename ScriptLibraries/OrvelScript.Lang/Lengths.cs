using System;

namespace OrvelScript.Lang {

    /// The `length` of what the class library made.
    public static class Lengths {

        public static int ArrayLength(Array array) {
            return array.Length;
        }

        public static int StringLength(string text) {
            return text.Length;
        }
    }
}
