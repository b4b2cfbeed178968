#pragma once
#include "engine/scene/SceneObject.h"
#include "services/rooms/RoomClient.h"

namespace services::rooms {

// A component whose state is sent to everybody in the room. Its owner's program writes a list of values several times a
// second, and all others read the latest one that has arrived. Lists can get lost, and may contain anything if a
// stranger has written them. If you change the content of a list or the parameters of a REMOTE function, raise
// `rooms.version` in settings.json, so that old and new programs don't meet.
class Streamed {
 public:
  virtual ~Streamed() = default;
  virtual Json WriteStream() = 0;
  virtual void ReadStream(const Json& values, double sent) = 0;  // sent: on the shared clock
};

struct RemoteCall {  // the last parameter of every function that other players may call
  RoomPlayer sender;
  double time = 0;  // when the sender called, on the shared clock
};

// Makes its object visible to everybody in the room. Each player's program has a copy. The owner is one of the players,
// or the room itself.
class NetView : public engine::Component {
 public:
  int id = 0;                       // 0: it belongs to no room
  int owner = 0;                    // number of the player; 0: the room
  std::vector<Streamed*> observed;  // on the same object; in the same order in every program

  bool IsMine() const;
  const RoomPlayer* Owner() const;  // the master, if the room owns it; null if the owner is no longer there
  void Observe(Streamed* component);

  // Calls a function that is listed by REMOTE, in the programs of other players or of a single one.
  template <class... Arguments>
  bool Call(const std::string& function, To to, const Arguments&... arguments) {
    return SendCall(function, to, 0, Json::array({engine::ToJson(arguments)...}));
  }
  template <class... Arguments>
  bool CallPlayer(const std::string& function, int player, const Arguments&... arguments) {
    return SendCall(function, To::Player, player, Json::array({engine::ToJson(arguments)...}));
  }

  void OnDestroy() override;
  MEMBERS(NetView, Component)

 private:
  friend class RoomClient;
  bool SendCall(const std::string& function, To to, int player, Json arguments);
  RoomClient* client = nullptr;
  uint32_t streamNumber = 0;
};

// The functions that other players may call, by name. If two components list the same name, the program ends at
// startup. To list functions, write this in the component's source file:
//   REMOTE(VKX_PhotonNetwork, RaceCreated, ChallengeAccepted)
class RemoteFunctions {
 public:
  using Function = std::function<void(engine::SceneObject&, const Json& arguments, const RemoteCall&)>;
  static std::map<std::string, Function>& All();

  template <class C, auto function>
  void Add(const char* name) {
    const auto call = [](engine::SceneObject& object, const Json& arguments, const RemoteCall& from) {
      if (C* component = object.Get<C>()) Invoke(*component, function, arguments, from);
    };
    if (!All().emplace(name, call).second)
      throw std::logic_error(std::string("two components have a REMOTE function ") + name);
  }

 private:
  template <class C, class... A>
  static void Invoke(C& component, void (C::*function)(A...), const Json& arguments, const RemoteCall& from) {
    constexpr size_t count = sizeof...(A) - 1;  // without the RemoteCall at the end
    if (!arguments.is_array() || arguments.size() != count) throw std::runtime_error("wrong number of arguments");
    std::tuple<std::decay_t<A>...> values;
    [&]<size_t... i>(std::index_sequence<i...>) {
      const auto read = [&]<class T>(size_t at, T& value) {
        if (!engine::FromJson(arguments[at], value).empty()) throw std::runtime_error("an argument does not fit");
      };
      (read(i, std::get<i>(values)), ...);
    }(std::make_index_sequence<count>());
    std::get<count>(values) = from;
    std::apply([&](auto&... value) { (component.*function)(value...); }, values);
  }
};

struct RemoteList {
  explicit RemoteList(void (*add)(RemoteFunctions&)) {
    RemoteFunctions functions;
    add(functions);
  }
};

}  // namespace services::rooms

#define RV_REMOTE(m) functions.Add<RemoteClass, &RemoteClass::m>(#m);
#define REMOTE(Class, ...)                                                                                            \
  static const ::services::rooms::RemoteList RV_JOIN(remoteList,                                                      \
                                                     __COUNTER__)([](::services::rooms::RemoteFunctions& functions) { \
    using RemoteClass = Class;                                                                                        \
    RV_LIST(RV_REMOTE, __VA_ARGS__)                                                                                   \
  });
