namespace OrvelScript.Lang {

    public class MemberUpdater : ValueUpdater {
        readonly object owner;
        readonly string memberName;

        public MemberUpdater(object owner, string memberName, object value) : base(value) {
            this.owner = owner;
            this.memberName = memberName;
        }

        protected override void WriteBack() {
            DynamicDispatch.SetProperty(owner, memberName, value);
        }
    }
}
