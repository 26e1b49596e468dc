// A receiver and its operation, kept until an answer comes. The receiver is held weakly: an answer
// for a destroyed one is dropped. One that must live until then is passed as std::shared_ptr.
//
//   Callback<int, QString> reply(this, &Panel::OnReply, QVariant(period));
//   reply(0, text);     // OnReply(int, QString, QVariant), or with fewer of these arguments
//
// A callback is made and called on the main thread; workers may hold, copy and drop it, and hand
// their result over with `onMainThread` (timers.h).
#pragma once

#include <QVariant>
#include <functional>
#include <memory>
#include <optional>
#include <tuple>
#include <utility>

#include "platform/weak.h"

class Element;
struct Answer;

struct CallbackState {
  virtual ~CallbackState() = default;
};
// What a callback holds is destroyed on the main thread, whichever thread drops the last copy.
struct DropOnMainThread {
  void operator()(const CallbackState* state) const;
};

// Calls `operation` with as many of the leading arguments as it takes.
template <class Operation, class Tuple, size_t... I>
void callWithLeading(const Operation& operation, Tuple&& arguments, std::index_sequence<I...>) {
  if constexpr (std::is_invocable_v<const Operation&, std::tuple_element_t<I, std::decay_t<Tuple>>...>) {
    std::invoke(operation, std::get<I>(std::move(arguments))...);
  } else {
    static_assert(sizeof...(I) > 0, "the operation takes other arguments than it is given");
    callWithLeading(operation, std::move(arguments), std::make_index_sequence<sizeof...(I) - 1>{});
  }
}

template <class... Arguments>
class Callback {
 public:
  Callback() = default;

  // `operation` is a member of the receiver or any function. What is `bound` follows the arguments of the call.
  template <class T, class Operation, class... Bound>
  Callback(T* receiver, Operation operation, Bound... bound) {
    if (receiver) hold(Life(receiver), receiver, std::move(operation), std::move(bound)...);
  }
  template <class T, class Operation, class... Bound>
  Callback(std::shared_ptr<T> receiver, Operation operation, Bound... bound) {
    if (receiver) hold(std::nullopt, std::move(receiver), std::move(operation), std::move(bound)...);
  }

  void operator()(Arguments... arguments) const {
    const auto state = m_state;  // the receiver may destroy this callback during the call
    if (state && state->lasts()) state->call(std::forward<Arguments>(arguments)...);
  }

  // Whether a call would reach somebody.
  explicit operator bool() const { return m_state && m_state->lasts(); }

 private:
  struct State : CallbackState {
    std::optional<Life> life;  // none: the receiver is held by `call`
    std::function<void(Arguments...)> call;
    bool lasts() const { return !life || life->lasts(); }
  };

  template <class Object, class Operation, class... Bound>
  void hold(std::optional<Life> life, Object receiver, Operation operation, Bound... bound) {
    std::shared_ptr<State> state(new State, DropOnMainThread{});
    state->life = std::move(life);
    state->call = [receiver = std::move(receiver), operation = std::move(operation),
                   ... bound = std::move(bound)](Arguments... arguments) {
      using Given = std::conditional_t<std::is_member_function_pointer_v<Operation>,
                                       std::tuple<const Object&, Arguments&&..., const Bound&...>,
                                       std::tuple<Arguments&&..., const Bound&...>>;
      constexpr auto all = std::make_index_sequence<std::tuple_size_v<Given>>{};
      if constexpr (std::is_member_function_pointer_v<Operation>)
        callWithLeading(operation, Given(receiver, std::forward<Arguments>(arguments)..., bound...), all);
      else
        callWithLeading(operation, Given(std::forward<Arguments>(arguments)..., bound...), all);
    };
    m_state = std::move(state);
  }

  std::shared_ptr<const State> m_state;
};

// A click handler: `void OnReset()` or `void OnReset(Element* sender)`.
using Action = Callback<Element*>;

// Where the answer to a request goes: `void OnBars(const Answer& answer, const QVariant& param)`.
using SessionCallParam = Callback<const Answer&>;
