using System;
using System.Collections;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using static System.Runtime.CompilerServices.MethodImplOptions;

namespace OrvelEngine {
    /// <summary>
    /// The interface of a download. This player cannot download: the constructors throw. Only the URL
    /// escaping functions work.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public class WWW : IDisposable {
        // Reserved for the engine's download record.
        private IntPtr nativeDownload;

        public WWW(string url) : this(url, null, null) {}
        public WWW(string url, byte[] postData) : this(url, postData, null) {}
        public WWW(string url, byte[] postData, Hashtable headers) {
            InitWWW(url, postData, headers == null ? null : Flatten(headers));
        }
        public WWW(string url, WWWPostData form) {
            string[] headers = Flatten(form.formHeaders);
            InitWWW(url, form.formBody, headers);
        }
        ~WWW() { DestroyWWW(); }
        public void Dispose() => DestroyWWW();

        public extern bool isDone { [MethodImpl(InternalCall)] get; }
        /// <summary>Null on success.</summary>
        public extern string error { [MethodImpl(InternalCall)] get; }
        /// <summary>From 0 to 1.</summary>
        public extern float progress { [MethodImpl(InternalCall)] get; }
        public extern float uploadProgress { [MethodImpl(InternalCall)] get; }
        public extern string url { [MethodImpl(InternalCall)] get; }

        /// <summary>The response as text.</summary>
        public extern string data { [MethodImpl(InternalCall)] get; }
        public extern byte[] bytes { [MethodImpl(InternalCall)] get; }
        public extern int size { [MethodImpl(InternalCall)] get; }
        public extern Texture2D texture { [MethodImpl(InternalCall)] get; }
        public extern AudioClip audioClip { [MethodImpl(InternalCall)] get; }
        public extern AudioClip oggVorbis { [MethodImpl(InternalCall)] get; }
        public extern MovieTexture movie { [MethodImpl(InternalCall)] get; }
        public extern AssetBundle assetBundle { [MethodImpl(InternalCall)] get; }

        public void LoadImageIntoTexture(Texture2D texture) =>
            INTERNAL_CALL_LoadImageIntoTexture(this, texture);
        public void LoadOrvelWeb() => INTERNAL_CALL_LoadOrvelWeb(this);
        public static string GetURL(string url) => INTERNAL_CALL_GetURL(url);
        /// <summary>Does not wait for the download.</summary>
        public static Texture2D TextureFromUrl(string url) => new WWW(url).texture;

        public static string UrlEscape(string text) => UrlEscape(text, Encoding.UTF8);
        public static string UrlEscape(string text, Encoding encoding) =>
            string.IsNullOrEmpty(text) ? text : WWWTextEncoding.UrlEncode(text, encoding);
        public static string UrlUnescape(string text) => UrlUnescape(text, Encoding.UTF8);
        public static string UrlUnescape(string text, Encoding encoding) =>
            text == null || text.IndexOfAny(new[] { '%', '+' }) < 0
                ? text
                : WWWTextEncoding.UrlDecode(text, encoding);

        // Returns alternating names and values.
        internal static string[] Flatten(Hashtable headers) {
            var pairs = new string[headers.Count * 2];
            int i = 0;
            foreach (DictionaryEntry header in headers) {
                pairs[i++] = header.Key.ToString();
                pairs[i++] = header.Value.ToString();
            }
            return pairs;
        }

        private void InitWWW(string url, byte[] postData, string[] headerPairs) =>
            INTERNAL_CALL_InitWWW(this, url, postData, headerPairs);
        // The finaliser calls this again after Dispose, which is harmless.
        private void DestroyWWW() => INTERNAL_CALL_DestroyWWW(this);

        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_InitWWW(WWW self, string url, byte[] postData,
                                                         string[] headerPairs);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_DestroyWWW(WWW self);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadImageIntoTexture(WWW self, Texture2D texture);
        [MethodImpl(InternalCall)]
        private static extern void INTERNAL_CALL_LoadOrvelWeb(WWW self);
        [MethodImpl(InternalCall)]
        private static extern string INTERNAL_CALL_GetURL(string url);
    }
}
