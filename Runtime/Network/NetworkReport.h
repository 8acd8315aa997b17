#pragma once

class Object;

// What the network has to say. How much of it is heard is the network manager's debug level: errors from 0,
// log lines from 1, all that goes on from 2.
void NetworkError(const Object* context, const char* format, ...) __attribute__((format(printf, 2, 3)));
void NetworkLog(const Object* context, const char* format, ...) __attribute__((format(printf, 2, 3)));
void NetworkLogFull(const Object* context, const char* format, ...) __attribute__((format(printf, 2, 3)));
// At every level.
void NetworkNotice(const char* format, ...) __attribute__((format(printf, 1, 2)));
void NetworkFailure(const char* format, ...) __attribute__((format(printf, 1, 2)));
