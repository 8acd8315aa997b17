using System.Collections;

namespace OrvelScript.Lang {

    /// Iterates over a list that may grow and change meanwhile.
    public class ListIterator : IEnumerator {
        readonly IList list;
        int index = -1;

        public ListIterator(IList list) {
            this.list = list;
        }

        public object Current {
            get { return list[index]; }
        }

        public bool MoveNext() {
            index = checked(index + 1);
            return index < list.Count;
        }

        public void Reset() {
            index = -1;
        }

        public void Store(object value) {
            list[index] = value;
        }
    }
}
