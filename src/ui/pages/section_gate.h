#pragma once

#include <QObject>
#include <QPointer>

#include <deque>
#include <functional>

class Section;

/// How a section's controller follows the store: at once while its `Section` is shown; while that
/// is hidden not at all, and then once when it returns. Outside a section it is always open.
///
///     SectionGate _gate{*this};
///     _gate.follow(Store::get(), {&Store::favoritesChanged, &Store::listsChanged},
///                  [this] { refresh(); });
class SectionGate : public QObject {
public:
  /// `owner` is an object that QML makes somewhere inside the section. Its parts share its gate.
  explicit SectionGate(QObject& owner) : _owner(owner) {}

  template <class Sender>
  void follow(std::type_identity_t<Sender>& sender,
              std::initializer_list<void (Sender::*)()> changes, std::function<void()> react) {
    Follower& follower = _followers.emplace_back(std::move(react));
    for (const auto change : changes)
      connect(&sender, change, this, [this, &follower] { tell(follower); });
  }

private:
  struct Follower {
    std::function<void()> react;
    bool hasMissed = false;
  };

  void tell(Follower& follower);
  bool isOpen();
  void catchUp();

  QObject& _owner;
  QPointer<Section> _section;
  std::deque<Follower> _followers;
};
