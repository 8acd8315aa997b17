using System;
using System.Collections;
using Boo.Lang.Runtime;

namespace OrvelScript.Lang {

    /// The script language's array: it grows as it is filled, and holds anything.
    public class Array : CollectionBase {
        const string DefaultSeparator = ",";

        public Array() {}

        public Array(IEnumerable elements) {
            if (elements == null) throw new ArgumentNullException("elements");
            foreach (object element in elements) InnerList.Add(element);
        }

        /// A larger length adds nulls, a smaller one takes elements from the end.
        public int length {
            get { return Count; }
            set {
                if (value > Count)
                    InnerList.AddRange(new object[value - Count]);
                else
                    InnerList.RemoveRange(value, Count - value);
            }
        }

        /// Storing past the end grows the array.
        public object this[int index] {
            get { return InnerList[index]; }
            set {
                if (index >= Count) length = checked(index + 1);
                InnerList[index] = value;
            }
        }

        public void Add(object value) {
            InnerList.Add(value);
        }

        /// Appends and returns the new length.
        public int Push(object value) {
            InnerList.Add(value);
            return Count;
        }

        public int Push(object value, params object[] others) {
            InnerList.Add(value);
            InnerList.AddRange(others);
            return Count;
        }

        /// Removes the last element and returns it.
        public object Pop() {
            return Take(Count - 1);
        }

        /// Removes the first element and returns it.
        public object Shift() {
            return Take(0);
        }

        /// Inserts at the front and returns the new length.
        public int Unshift(object value) {
            return Unshift(value, new object[0]);
        }

        public int Unshift(object value, ICollection items) {
            InnerList.InsertRange(0, items);
            InnerList.Insert(0, value);
            return Count;
        }

        /// Replaces elements by others.
        public void Splice(int start, int deleteCount) {
            Splice(start, deleteCount, new object[0]);
        }

        public void Splice(int start, int deleteCount, ICollection items) {
            if (items == null) throw new ArgumentNullException("items");
            if (deleteCount > 0) InnerList.RemoveRange(start, deleteCount);
            InnerList.InsertRange(start, items);
        }

        /// A new array of the elements from start on, up to the one before end.
        public Array Slice(int start) {
            return Slice(start, Count);
        }

        public Array Slice(int start, int end) {
            if (end > Count) throw new ArgumentOutOfRangeException("end");
            return new Array(InnerList.GetRange(start, end - start));
        }

        /// A new array of these elements and those of the collections.
        public Array Concat(params ICollection[] collections) {
            Array all = new Array(InnerList);
            foreach (ICollection collection in collections) all.InnerList.AddRange(collection);
            return all;
        }

        public void Reverse() {
            InnerList.Reverse();
        }

        public void Sort() {
            InnerList.Sort();
        }

        /// Removes the first element that equals the value.
        public void Remove(object value) {
            InnerList.Remove(value);
        }

        public string Join(string separator) {
            return RuntimeServices.Join(InnerList, separator);
        }

        public string Join() {
            return Join(DefaultSeparator);
        }

        public override string ToString() {
            return Join();
        }

        /// The base class refuses nulls that are stored through IList, as for-in loops do.
        protected override void OnValidate(object value) {}

        object Take(int index) {
            object value = InnerList[index];
            InnerList.RemoveAt(index);
            return value;
        }
    }
}
