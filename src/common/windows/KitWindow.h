// The base of the windows that are built in code: frame, title bar, opening and closing, Escape.
//
//   class LogbookWindow : public KitWindow {
//    protected:
//     TitlePair Title() const override { return {"Seyir Defteri", "Logbook"}; }
//     Vec2 Size() const override { return {520, 600}; }
//     void BuildContent(UiRect& body) override { lines_ = UiKit::Scroll("Lines", body).content; … }
//     void OnOpened() override { Refresh(); }
//   };
//
// The component lives on an object of its own. What is seen is built at the first opening, and again at the
// next one after the player has chosen another language.
#pragma once

#include <string>
#include <string_view>

#include "common/localization/GameLanguage.h"
#include "common/windows/ScreenOrder.h"
#include "common/windows/UiKit.h"
#include "ui/UiLayout.h"

class WindowDrag;

// While an object with it is active, Escape belongs to what it lies on, such as an open menu, and not to the
// windows. Of several the one that came last hears of the key.
class TakesEscape : public Component {
 public:
  Event<> onEscape;

  void OnEnable() override;
  void OnFrame() override;
  void OnAfterFrame() override;

 private:
  int64_t since_ = 0;
  bool hears_ = false;
};

class KitWindow : public Component {
 public:
  bool IsOpen() const { return root_ && root_->object().IsActiveSelf(); }
  // Opening an open window brings it to the front. Without a canvas or the kit's pictures nothing happens.
  void Open();
  // Without being asked: it sleeps at first.
  void OpenByItself();
  void Close();
  void Toggle();

  // Whenever one opens, or comes to the front.
  static Event<>& Opened();
  // How many are open now.
  static int OpenCount();
  // Those that lie there, in pixels, over what the player wants to see now. False when none does.
  static bool CloseAt(Vec2 pixel);
  // Where the uppermost of them begins, in pixels from the lower edge; 0 without one. Of those that reach
  // between these pixels from the left edge.
  static float UpperEdge(float from, float to);
  // The last frame in which Escape closed them all, or something over them; −1 before. Others leave that key
  // press alone.
  static int64_t LastEscFrame();
  // Names or pictures of the content have changed: each window is built again at its next opening.
  static void BuildAnew();

  // A subclass that overrides it calls it first.
  void OnFrame() override;
  void OnDestroy() override;
  std::string Describe() const override { return IsOpen() ? "open" : "closed"; }

 protected:
  struct TitlePair {
    std::string_view turkish, english;
  };
  virtual TitlePair Title() const = 0;
  virtual Vec2 Size() const = 0;
  // Of its middle, from that of the screen.
  virtual Vec2 Place() const { return {0, -10}; }
  // Whenever the window is built.
  virtual void BuildContent(UiRect& body) = 0;
  virtual void OnOpened() {}
  // After it, and then four times a second while it is open: shows what the captain has now.
  virtual void ShowNow() {}
  // Each frame while it is open.
  virtual void Tick() {}
  virtual int SortOrder() const { return ScreenOrder::Windows; }
  UiRect* window() const { return window_.Get(); }

 public:
  // Of these only one is open: MenuWindowGroup closes the others. False for what one opens from another.
  virtual bool IsMenu() const { return true; }

  // ---- For the content, and for the parts that a larger window is put together from. Sides count from the
  // parent's upper left corner; a width or height of 0 or less ends that far before the parent's right or
  // lower edge
  static UiRect& Box(UiRect& rect, float x, float y, float width, float height);
  static UiImage& Panel(std::string name, UiRect& parent, std::string_view sprite = "well");
  static UiLabel& Label(std::string name, UiRect& parent, std::string text, float size, Color color,
                        TextAlign align = {TextSide::Left, TextHeight::Glyphs});
  // What the window is for, over its whole width.
  static UiLabel& Note(UiRect& parent, std::string text, float y, float height);
  // A heading in small capitals.
  static UiLabel& Section(UiRect& parent, std::string_view turkish, std::string_view english, float x,
                          float y, float width);
  static void Clear(UiRect& parent);
  // Before a list shows something else, such as another category or what was searched for. One that is only
  // brought up to date keeps its place.
  // `inside` is the list or any part of it.
  static void StartAtTop(const UiRect& inside);
  // The children stand one below the other, and the content grows with them.
  static UiGroup& Vertical(UiRect& content, float spacing, float pad = 4);
  // Or in rows of so many cells.
  static void Cells(UiRect& content, int columns, Vec2 size, float spacing = 8);
  static UiRect& Row(UiRect& content, float height, std::string_view sprite = "card");
  // A row without a picture.
  static UiRect& Block(UiRect& content, float height);
  // Above the rows that belong together.
  static UiLabel& Heading(UiRect& content, std::string_view text);

 private:
  void Build();
  void ShowIfDue();
  // As large as the player wants it, or as fits.
  void FitToScreen();
  Vec2 HomeIn(Vec2 room, float scale) const;
  UiCanvas* FindCanvas() const;

  Ref<UiRect> root_, window_, body_;
  Ref<WindowDrag> titleBar_;
  Vec2 home_;                // where it stands until the player moves it
  GameLanguage language_{};  // in which it was built
  bool isOutdated_ = false;
  double nextShow_ = 0;
};
