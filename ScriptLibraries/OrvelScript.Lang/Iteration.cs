using System;
using System.Collections;
using Boo.Lang.Runtime;

namespace OrvelScript.Lang {

    /// The for-in loop. Changing the loop variable in a loop over a list changes the list's element: after each
    /// pass the loop writes its variable back.
    public static class Iteration {

        public static IEnumerator ToIterable(object collection) {
            if (collection == null) throw new ArgumentNullException("collection");
            IList list = collection as IList;
            if (list != null) return new ListIterator(list);
            IEnumerator enumerator = collection as IEnumerator;
            return enumerator ?? RuntimeServices.GetEnumerable(collection).GetEnumerator();
        }

        public static void WriteBackLoopValue(IEnumerator enumerator, object value) {
            if (enumerator == null) throw new ArgumentNullException("enumerator");
            ListIterator iterator = enumerator as ListIterator;
            if (iterator != null) iterator.Store(value);
        }
    }
}
