using System.Collections;

namespace OrvelScript.Lang {

    /// The members that scripts have given to one object beside those of its class.
    public class Expando {
        readonly Hashtable members = new Hashtable();

        /// Null where there is none; setting null removes it.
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
