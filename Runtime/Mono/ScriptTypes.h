#pragma once

// Forward declarations of the script runtime's types, for code that only passes them on.
typedef struct _MonoArray MonoArray;
typedef struct _MonoClass MonoClass;
typedef struct _MonoDomain MonoDomain;
typedef struct _MonoImage MonoImage;
typedef struct _MonoMethod MonoMethod;
typedef struct _MonoObject MonoObject;
typedef struct _MonoReflectionType MonoReflectionType;
typedef struct _MonoString MonoString;
