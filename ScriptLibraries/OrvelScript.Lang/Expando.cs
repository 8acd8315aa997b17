using System.Collections;

namespace OrvelScript.Lang {

    /// The members that scripts have added to one object.
    public class Expando {
        readonly Hashtable members = new Hashtable();

        /// Null for a missing member; setting null removes it.
        public object this[string name] {
            get { return members[name]; }
            set {
                if (value == null)
                    members.Remove(name);
                else
                    members[name] = value;
            }
        }
    }
}
