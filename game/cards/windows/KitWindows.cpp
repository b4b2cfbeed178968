#include "game/cards/windows/KitWindows.h"

#include "engine/interface/Text.h"

REGISTER(KitWindows)
REGISTER(KitWindow)

namespace {
constexpr float rowHeight = 80;  // units, with the gap below it; see kit_row.json and kit_windows.json
}

void KitWindows::OnStart() {
  for (int i = 1; i <= rows; ++i) {
    SceneObject* listRow = CopyObject(row.Get(), list->content.Get());
    listRow->name = fmt::format("Row{}", i);
    listRow->GetInChildren<Text>()->SetWords(fmt::format("{}. Rival", i));
  }
  pages->onScrollToPage.Add(this, &KitWindows::ShowTab);
  for (size_t i = 0; i < tabs.size(); ++i)
    tabs[i]->onChanged.Add(Action<bool>(this, [this, i](bool on) {
      if (on) pages->LerpToPage(int(i));
    }));
  pages->onScrollStarted.Add(this, [this] { place->SetWords("Pages"); });
  pages->onScrollEnded.Add(this, &KitWindows::ShowPageAndRow);
  list->onMoved.Add(this, &KitWindows::ShowPageAndRow);
  ShowTab(0);
}

void KitWindows::ShowPageAndRow() {
  place->SetWords(fmt::format("Page {} of {}, row {} of {}", pages->CurrentPage() + 1, pages->PageCount(),
                              int(std::round(list->Offset().y / rowHeight)) + 1, rows));
}

void KitWindows::ShowTab(int page) {
  for (size_t i = 0; i < tabs.size(); ++i) tabs[i]->SetOn(int(i) == page);
}

void KitWindows::ShowRow(int number) { list->SetOffset({0, rowHeight * float(number)}); }

void KitWindows::OpenWindow() { CopyObject(window.Get(), object); }

void KitWindows::Buy() {
  if (purchase) return;
  constexpr float purchaseSeconds = 1.5f;
  purchase = CopyObject(transaction.Get(), object);
  Later(purchaseSeconds, &KitWindows::EndPurchase);
}

void KitWindows::EndPurchase() {
  if (purchase) Destroy(purchase.Get());
  toaster->Toast("Purchase complete");
}

void KitWindows::AskToLeave() {
  popup->Show({.title = "Leave the race?",
               .message = "You will lose the gas that you paid for it.",
               .ok = "LEAVE",
               .cancel = "STAY",
               .onOk = {this, [this] { toaster->Toast("You left"); }},
               .onCancel = {this, [this] { toaster->Toast("You stayed"); }},
               .titleColour = GenericPopup::Red,
               .okColour = GenericPopup::Red,
               .cancelColour = GenericPopup::Green,
               .alreadyLocalized = true});
}

void KitWindows::ShowRewards() {
  popup->Show({.title = "Season rewards",
               .messages = {{"500 coins for your place among the first hundred", "coin"},
                            {"20 diamonds for three wins in a row", "diamond"},
                            {"A new paint, which waits in your garage", "customize"}},
               .ok = "CLAIM",
               .onOk = {this, [this] { toaster->Toast("Rewards claimed"); }},
               .titleColour = GenericPopup::Yellow,
               .showExitButton = true,
               .callCancelOnTapOff = false,
               .alreadyLocalized = true});
}

void KitWindows::AskName() {
  popup->Show({.title = "Your name",
               .message = "Other drivers will see it.",
               .ok = "OKAY",
               .onOk = {this, &KitWindows::Greet},
               .manualCloseOnly = true,
               .showExitButton = true,
               .callCancelOnTapOff = false,
               .showTextInputField = true,
               .alreadyLocalized = true});
}

void KitWindows::Greet() { toaster->Toast("Welcome, " + popup->GetInputFieldContent()); }

void KitWindows::ThreeToasts() {
  for (const char* text : {"Engine upgraded", "A new rival has arrived", "Your crate is ready"}) toaster->Toast(text);
}
