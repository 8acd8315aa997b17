public enum LimitAxis { X, Y, Z }
