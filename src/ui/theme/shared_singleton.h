#pragma once

#include <QMetaProperty>

class QJSEngine;
class QObject;
class QQmlEngine;

/// A worker may be the first to ask for a process-wide object; it belongs to the interface thread.
void moveToInterfaceThread(QObject& singleton);

/// Lends a process-wide object to a QML engine, which will not delete it.
void lendToQml(QObject& singleton, QQmlEngine* engine);

/// Makes the QML binding that is being evaluated, if any, depend on a property of `owner`.
/// This is how a plain function such as `I18n::l` or `C::ink` keeps its callers up to date, even
/// through the getter of a controller. Does nothing away from the interface thread.
void dependOn(QObject& owner, const QMetaProperty& property);

/// Gives a class whose state is process-wide its one object, the same for C++ and QML.
/// The class keeps its constructor private, or QML would build a second one.
template <class Self> class SharedSingleton {
public:
  /// The object that emits the signals. It lives as long as the process.
  static Self& get() {
    static Self* const self = adopt(new Self);
    return *self;
  }

  static Self* create(QQmlEngine* engine, QJSEngine*) {
    lendToQml(get(), engine);
    return &get();
  }

protected:
  /// Lets the running binding follow the signal of the class's first property.
  static void follow() {
    static const auto first =
        Self::staticMetaObject.property(Self::staticMetaObject.propertyOffset());
    dependOn(get(), first);
  }

private:
  static Self* adopt(Self* self) {
    moveToInterfaceThread(*self);
    return self;
  }
};
