using System.Collections;

namespace OrvelScript.Lang {

    public class ElementUpdater : ValueUpdater {
        readonly IList list;
        readonly int index;

        public ElementUpdater(IList list, int index, object value) : base(value) {
            this.list = list;
            this.index = index;
        }

        protected override void WriteBack() {
            list[index] = value;
        }
    }
}
