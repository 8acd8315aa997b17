using System;

namespace OrvelScript.Lang {

    /// Reading a member or an element of a value type gives a copy. After a change to the copy this writes it back
    /// to where it was read from.
    public abstract class ValueUpdater {
        protected readonly object value;

        protected ValueUpdater(object value) {
            this.value = value;
        }

        public void Update() {
            if (value is ValueType) WriteBack();
        }

        protected abstract void WriteBack();
    }
}
