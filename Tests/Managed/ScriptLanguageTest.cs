using System;
using System.Collections;
using Boo.Lang.Runtime;
using OrvelScript.Lang;
using Array = OrvelScript.Lang.Array;

static class ScriptLanguageTest {
    // What the compiler makes of `for (element in collection) element = change(element)`.
    static void Loop(object collection, Func<object, object> change) {
        IEnumerator enumerator = Iteration.ToIterable(collection);
        while (enumerator.MoveNext())
            Iteration.WriteBackLoopValue(enumerator, change(enumerator.Current));
    }

    public static void LoopsChangeListsAndSeeThemGrow() {
        var array = new Array(new[] { 1, 2, 3 });
        Loop(array, element => (int)element + 1);
        Check.Equal("2,3,4", array.ToString(), "an array whose loop adds 1");

        Loop(array, element => {
            if (array.length < 5)
                array.Add(7);
            return (int)element * 2;
        });
        Check.Equal("4,6,8,14,14", array.ToString(), "an array that grows while it is walked");

        // Anything that is no list is only read.
        string seen = "";
        Loop("abc", element => seen += element);
        var enumerator = new[] { 1, 2 }.GetEnumerator();
        Check.True(ReferenceEquals(enumerator, Iteration.ToIterable(enumerator)), "an enumerator is its own");
        Check.Equal("abc", seen, "a text's characters");
        Check.Throws<ArgumentNullException>(() => Iteration.ToIterable(null), "a loop over nothing");
        Check.Throws<ArgumentNullException>(() => Iteration.WriteBackLoopValue(null, 1), "no enumerator");
        Check.Throws<ArgumentException>(() => Iteration.ToIterable(5), "a loop over a number");
    }

    public static void NumbersAreParsed() {
        Check.Equal(42, Numbers.ParseInt("42"), "42");
        Check.Equal(3, Numbers.ParseInt(3.9f), "3.9");
        Check.Equal(-3, Numbers.ParseInt(-3.9f), "-3.9");
        Check.Equal(1.5f, Numbers.ParseFloat("1.5"), "1.5");
        Check.Throws<FormatException>(() => Numbers.ParseInt("4.5"), "the text 4.5 as an integer");
        Check.Throws<OverflowException>(() => Numbers.ParseInt("3000000000"), "a text too large");
        Check.Throws<OverflowException>(() => Numbers.ParseInt(3e9f), "a number too large");
    }

    static void Expect(string text, int length, Array array, string what) {
        Check.Equal(text, array.Join("|"), what);
        Check.Equal(length, array.length, what + ", the length");
    }

    public static void ArraysGrowAndShrink() {
        var array = new Array(new[] { "a", "b" });
        array.length = 5;
        Expect("a|b|||", 5, array, "made longer");
        array.length = 1;
        Expect("a", 1, array, "made shorter");
        array[3] = "d";
        Expect("a|||d", 4, array, "stored behind the end");
        Check.Equal(6, array.Push("e", "f"), "pushing two");
        Check.Equal(7, array.Push(null), "pushing null");
        Check.Equal(null, array.Pop(), "the last one");
        Check.Equal("a", array.Shift(), "the first one");
        Expect("||d|e|f", 5, array, "what is left");
        Check.Equal(8, array.Unshift("x", new[] { "y", "z" }), "three at the front");
        array.Splice(3, 2, new[] { "c" });
        Expect("x|y|z|c|d|e|f", 7, array, "two replaced by one");
        Expect("z|c", 2, array.Slice(2, 4), "a slice");
        Expect("e|f|g", 3, array.Slice(5).Concat(new[] { "g" }), "the rest and one more");
        array.Remove("c");
        array.Reverse();
        Expect("f|e|d|z|y|x", 6, array, "turned round");
        array.Sort();
        Expect("d|e|f|x|y|z", 6, array, "sorted");

        Check.Throws<ArgumentNullException>(() => array.Splice(0, 2, null), "splicing nothing in");
        Check.Throws<ArgumentNullException>(() => array.Unshift("a", null), "nothing at the front");
        Check.Throws<ArgumentNullException>(() => new Array(null), "an array of nothing");
        Check.Throws<ArgumentOutOfRangeException>(() => array[-1] = "a", "storing before the start");
        Check.Throws<ArgumentOutOfRangeException>(() => array[6].ToString(), "reading behind the end");
        Check.Throws<ArgumentOutOfRangeException>(() => array.Slice(2, 7), "slicing behind the end");
        Check.Throws<ArgumentOutOfRangeException>(() => new Array().Pop(), "the last of none");
        Expect("d|e|f|x|y|z", 6, array, "after all that failed");
    }

    class Lamp {
        public int brightness = 1;
        public DateTime bought = new DateTime(2009, 1, 1);
        public string Maker => "Ada";
        public int Brighten(int by) => brightness += by;
        public int Break() { throw new MissingMethodException("broken"); }
    }

    public static void ObjectsAreGivenMembers() {
        var lamp = new Lamp();
        DynamicDispatch.SetProperty(lamp, "brightness", 2);
        Check.Equal(5, DynamicDispatch.Invoke(lamp, "Brighten", 3), "its own function");
        Check.Equal("Ada", DynamicDispatch.GetProperty(lamp, "Maker"), "its own property");
        Check.Throws<MissingMemberException>(() => DynamicDispatch.SetProperty(lamp, "Maker", "Bob"),
                                             "a property that can only be read");
        Check.Throws<MissingMemberException>(() => DynamicDispatch.Invoke(lamp, "Break"), "what it throws itself");

        Check.Equal(null, DynamicDispatch.GetProperty(lamp, "colour"), "a member that nobody gave it");
        DynamicDispatch.SetProperty(lamp, "colour", "red");
        DynamicDispatch.SetProperty(lamp, "twice", (Func<int, int>)(x => 2 * x));
        Check.Equal("red", DynamicDispatch.GetProperty(lamp, "colour"), "a given member");
        Check.Equal(14, DynamicDispatch.Invoke(lamp, "twice", 7), "a given function");
        Check.Equal(null, DynamicDispatch.GetProperty(new Lamp(), "colour"), "another lamp's");
        DynamicDispatch.SetProperty(lamp, "colour", null);
        Check.Equal(null, DynamicDispatch.GetProperty(lamp, "colour"), "a member taken back");
        Check.Throws<MissingMemberException>(() => DynamicDispatch.Invoke(lamp, "colour"), "no function");

        Check.Equal(3, DynamicDispatch.GetProperty("abc", "length"), "the length of a text");
        Check.Equal(2, DynamicDispatch.GetProperty(new[] { 1, 2 }, "length"), "the length of an array");
    }

    struct Door {
        public bool isOpen;
        public static implicit operator bool(Door door) => door.isOpen;
    }

    public static void AnythingIsTrueOrFalse() {
        foreach (object value in new object[] { null, false, 0, 0.0f, '\0', "", DayOfWeek.Sunday, new Door() })
            Check.False(RuntimeServices.ToBool(value), "'" + value + "'");
        foreach (object value in new object[] { true, -1, 0.1, 'a', " ", DayOfWeek.Friday, new Lamp(), new int[0],
                                                new Door { isOpen = true } })
            Check.True(RuntimeServices.ToBool(value), "'" + value + "'");
    }

    public static void ChangedCopiesAreWrittenBack() {
        var lamp = new Lamp();
        new MemberUpdater(lamp, "bought", new DateTime(2010, 1, 1)).Update();
        Check.Equal(2010, lamp.bought.Year, "a member");
        var numbers = new[] { 1, 2 };
        new ElementUpdater(numbers, 1, 5).Update();
        Check.Equal(5, numbers[1], "an element");
    }
}
