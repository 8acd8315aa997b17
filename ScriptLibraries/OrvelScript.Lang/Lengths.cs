using Boo.Lang;

namespace OrvelScript.Lang {

    /// The `length` member of built-in arrays and strings.
    public static class Lengths {

        [Extension("length")]
        public static int ArrayLength(System.Array array) {
            return array.Length;
        }

        [Extension("length")]
        public static int StringLength(string text) {
            return text.Length;
        }
    }
}
