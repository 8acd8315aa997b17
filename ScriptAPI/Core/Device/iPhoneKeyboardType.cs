namespace OrvelEngine {
    public enum iPhoneKeyboardType {
        Default,
        ASCIICapable,
        NumbersAndPunctuation,
        URL,
        NumberPad,
        PhonePad,
        NamePhonePad,
        EmailAddress
    }
}
