using System;

namespace OrvelEngine {
    // Moves of the cursor, and selections that they extend.
    public partial class TextEditor {
        // A distance in pixels that reaches past the end of any line.
        private const float BeyondLineEnd = 5000;

        // Kinds of characters that the cursor passes in one step.
        private enum CharacterType {
            WordCharacter = 0,
            Symbol = 1,
            Whitespace = 3
        }

        // Vertical moves keep the column they began in, even across shorter lines. Any other move resets it.
        private bool hasCursorPixelPosition;
        private Vector2 cursorPixelPosition;

        public void MoveLeft() => CollapseTo(hasSelection ? selectionStart : Math.Max(cursorIndex - 1, 0));
        public void MoveRight() =>
            CollapseTo(hasSelection ? selectionEnd : Math.Min(cursorIndex + 1, text.Length));
        public void MoveUp() => MoveByLine(selectionEnd, -1);
        public void MoveDown() => MoveByLine(selectionStart, 1);
        public void MoveToLineStart() => CollapseTo(LineStart(selectionStart));
        public void MoveToLineEnd() => CollapseTo(LineEnd(selectionEnd));
        public void MoveToTextStart() => CollapseTo(0);
        public void MoveToTextEnd() => CollapseTo(text.Length);
        public void MoveToVisualLineStart() => CollapseTo(VisualLineStart(selectionStart));
        public void MoveToVisualLineEnd() => CollapseTo(VisualLineEnd(selectionEnd));
        public void MoveWordLeft() => CollapseTo(FindWordStart(selectionStart));
        public void MoveWordRight() => CollapseTo(FindWordEnd(selectionEnd));
        public void MoveToNextParagraph() => CollapseTo(NextParagraph(selectionEnd));
        public void MoveToPreviousParagraph() => CollapseTo(PreviousParagraph(selectionStart));
        public void MoveToNextRunStart() =>
            CollapseTo(hasSelection ? selectionEnd : FindNextRunStart(cursorIndex));
        public void MoveToPreviousRunStart() =>
            CollapseTo(hasSelection ? selectionStart : FindPreviousRunStart(cursorIndex));

        public void SelectLeft() => SelectTo(Math.Max(cursorIndex - 1, 0));
        public void SelectRight() => SelectTo(Math.Min(cursorIndex + 1, text.Length));
        public void SelectUp() => cursorIndex = IndexOnAdjacentLine(-1);
        public void SelectDown() => cursorIndex = IndexOnAdjacentLine(1);
        public void SelectToTextStart() => SelectTo(0);
        public void SelectToTextEnd() => SelectTo(text.Length);
        public void SelectToVisualLineStart() => SelectTo(VisualLineStart(cursorIndex));
        public void SelectToVisualLineEnd() => SelectTo(VisualLineEnd(cursorIndex));
        public void SelectWordLeft() => SelectUpToAnchor(FindWordStart(cursorIndex));
        public void SelectWordRight() => SelectUpToAnchor(FindWordEnd(cursorIndex));
        public void SelectToPreviousRunStart() => SelectTo(FindPreviousRunStart(cursorIndex));
        public void SelectToNextRunStart() => SelectTo(FindNextRunStart(cursorIndex));
        public void SelectToPreviousParagraph() => SelectUpToAnchor(PreviousParagraph(cursorIndex));
        public void SelectToNextParagraph() => SelectUpToAnchor(NextParagraph(cursorIndex));

        // These two only ever grow the selection: its other end becomes the anchor.
        public void ExtendToVisualLineStart() => Select(selectionEnd, VisualLineStart(selectionStart));
        public void ExtendToVisualLineEnd() => Select(selectionStart, VisualLineEnd(selectionEnd));

        /// <summary>The next move up or down starts from the cursor's own column.</summary>
        public void ResetCursorPixelPosition() => hasCursorPixelPosition = false;

        /// <summary>Remembers the cursor's column, unless one is remembered already.</summary>
        public void UpdateCursorPixelPosition() {
            if (!hasCursorPixelPosition)
                cursorPixelPosition = style.GetCursorPixelPosition(rect, content, cursorIndex);
            hasCursorPixelPosition = true;
        }

        public void PlaceCursorAtPoint(Vector2 p) =>
            CollapseTo(style.GetCursorStringIndex(rect, content, p));
        public void ExtendSelectionToPoint(Vector2 p) =>
            SelectTo(style.GetCursorStringIndex(rect, content, p));

        private void CollapseTo(int index) => Select(index, index);
        private void SelectTo(int index) => Select(selectionIndex, index);
        private void Select(int anchor, int cursor) {
            selectionIndex = anchor;
            cursorIndex = cursor;
            ResetCursorPixelPosition();
        }

        // A selection that shrinks by whole words stops at its beginning.
        private void SelectUpToAnchor(int index) {
            bool passes = cursorIndex < selectionIndex && index > selectionIndex ||
                          cursorIndex > selectionIndex && index < selectionIndex;
            SelectTo(passes ? selectionIndex : index);
        }

        private void MoveByLine(int from, int direction) {
            cursorIndex = selectionIndex = from;
            cursorIndex = selectionIndex = IndexOnAdjacentLine(direction);
            // There is no column to keep beyond the first and the last line.
            if (cursorIndex == (direction < 0 ? 0 : text.Length))
                ResetCursorPixelPosition();
        }

        // On the next or the previous line, in the same column.
        private int IndexOnAdjacentLine(int direction) {
            UpdateCursorPixelPosition();
            cursorPixelPosition.y += direction * style.lineHeight;
            return style.GetCursorStringIndex(rect, content, cursorPixelPosition);
        }

        // Visual lines are the lines after word wrapping.
        private int VisualLineStart(int index) {
            Vector2 p = style.GetCursorPixelPosition(rect, content, index);
            return style.GetCursorStringIndex(rect, content, new Vector2(0, p.y));
        }
        private int VisualLineEnd(int index) {
            Vector2 p = style.GetCursorPixelPosition(rect, content, index);
            return style.GetCursorStringIndex(rect, content, new Vector2(p.x + BeyondLineEnd, p.y));
        }

        private int LineStart(int index) => index == 0 ? 0 : text.LastIndexOf('\n', index - 1) + 1;
        private int LineEnd(int index) {
            int end = text.IndexOf('\n', index);
            return end == -1 ? text.Length : end;
        }

        private int NextParagraph(int index) => index == text.Length ? index : LineEnd(index + 1);
        private int PreviousParagraph(int index) => index <= 1 ? 0 : LineStart(index - 1);

        private int FindWordEnd(int index) {
            while (index < text.Length && !IsWordCharacter(text[index]))
                ++index;
            while (index < text.Length && IsWordCharacter(text[index]))
                ++index;
            return index;
        }
        private int FindWordStart(int index) {
            while (index > 0 && !IsWordCharacter(text[index - 1]))
                --index;
            while (index > 0 && IsWordCharacter(text[index - 1]))
                --index;
            return index;
        }

        // Returns the index after the current run of characters of one class and the spaces that follow it.
        private int FindNextRunStart(int index) {
            if (index == text.Length)
                return index;
            char first = text[index];
            if (first == '\t' || first == '\n')
                return index + 1;
            if (!char.IsWhiteSpace(first))
                index = FindClassRunEnd(index, 1);
            else if (first != ' ')
                ++index;
            if (index < text.Length && text[index] == ' ') {
                while (index < text.Length && char.IsWhiteSpace(text[index]))
                    ++index;
            }
            return index;
        }
        private int FindPreviousRunStart(int index) {
            if (index == 0)
                return 0;
            --index;
            while (index > 0 && text[index] == ' ')
                --index;
            return char.IsWhiteSpace(text[index]) ? index : FindClassRunEnd(index, -1);
        }

        // Returns the index after the run when going forwards, and its first index when going backwards.
        private int FindClassRunEnd(int index, int direction) {
            CharacterType type = ClassifyCharacter(text[index]);
            int next = index + direction;
            while (next >= 0 && next < text.Length && ClassifyCharacter(text[next]) == type)
                next += direction;
            return direction > 0 ? next : next + 1;
        }

        private static bool IsWordCharacter(char c) => char.IsLetterOrDigit(c) || c == '\'';
        private static CharacterType ClassifyCharacter(char c) =>
            char.IsWhiteSpace(c)  ? CharacterType.Whitespace
            : IsWordCharacter(c) ? CharacterType.WordCharacter
                                 : CharacterType.Symbol;
    }
}
