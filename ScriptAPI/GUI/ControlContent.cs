using System;

namespace OrvelEngine {
    /// <summary>The text, image and tooltip of a control.</summary>
    public class ControlContent {
        public static readonly ControlContent empty = new ControlContent("");

        // Reused to pass a bare text or image to a control without allocating; controls must not keep them.
        internal static readonly ControlContent sharedTextContent = new ControlContent();
        internal static readonly ControlContent sharedImageContent = new ControlContent();
        internal static readonly ControlContent sharedTextImageContent = new ControlContent();

        public string text { get; set; }
        public Texture image { get; set; }
        public string tooltip { get; set; }

        public ControlContent() : this("", null, "") {}
        public ControlContent(string text) : this(text, null, "") {}
        public ControlContent(Texture image) : this("", image, "") {}
        public ControlContent(string text, Texture image) : this(text, image, "") {}
        public ControlContent(string text, string tooltip) : this(text, null, tooltip) {}
        public ControlContent(Texture image, string tooltip) : this("", image, tooltip) {}
        public ControlContent(string text, Texture image, string tooltip) {
            this.text = text;
            this.image = image;
            this.tooltip = tooltip;
        }
        public ControlContent(ControlContent source) : this(source.text, source.image, source.tooltip) {}

        /// <summary>Helps to tell controls of the same kind apart; 0 without a text.</summary>
        internal int idHint => string.IsNullOrEmpty(text) ? 0 : unchecked(text.GetHashCode() * 37);

        internal static ControlContent SharedText(string text) {
            sharedTextContent.text = text;
            return sharedTextContent;
        }
        internal static ControlContent SharedImage(Texture image) {
            sharedImageContent.image = image;
            return sharedImageContent;
        }
        internal static ControlContent SharedTextImage(string text, Texture image) {
            sharedTextImageContent.text = text;
            sharedTextImageContent.image = image;
            return sharedTextImageContent;
        }

        internal static ControlContent[] FromTexts(string[] texts) =>
            Array.ConvertAll(texts, text => new ControlContent(text));
        internal static ControlContent[] FromImages(Texture[] images) =>
            Array.ConvertAll(images, image => new ControlContent(image));
    }
}
