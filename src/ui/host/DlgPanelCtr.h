#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/scene/Node.h"
#include "ui/host/RootView.h"
#include "ui/panel/DlgPanel.h"

/// What the back key does while a dialog is open: closes the dialog, or nothing.
enum class BackKey { Closes, Ignored };

/// Owns the dialogs and full-screen pages: one for each layout, loaded on first use. The dialog that was
/// opened last is above all others.
///   DlgPanelCtr::Open<SettingDlgCtr>(0.5f);                // opens in half a second
///   DlgPanelCtr::OpenAs<PurchaseDlgCtr>("GemDlg", 0.5f);   // one class, several layouts
class DlgPanelCtr : public Component, public RootView {
 public:
  /// Registers a dialog. Call this once for each layout, in the start-up function of the dialog's folder.
  /// `layout` is the path below "Brenn/"; with a leading slash, below the folder of all layouts:
  /// "/menu/Profile".
  template <class T>
  static void Add(std::string_view layout, BackKey back = BackKey::Closes) {
    AddRow({typeid(T),
            std::string(layout),
            back,
            [](Node& node) -> DoTweenAnimationPanel* { return node.get<T>(); },
            {}});
  }
  /// Sets how `OpenSample` opens a dialog that needs data: `open` passes sample data. Without this, the
  /// dialog is just shown. An empty `layout` means all layouts of the class.
  template <class T>
  static void SetSample(void (*open)(T&), std::string_view layout = {}) {
    AddSample(typeid(T), layout, [open](DoTweenAnimationPanel& dialog) { open(static_cast<T&>(dialog)); });
  }
  /// Opens a dialog with sample data, for scripts and tests. `name` is the name of its layout. Returns null
  /// if there is no such dialog.
  DoTweenAnimationPanel* OpenSample(std::string_view name);
  /// Returns the name that `OpenSample` takes for this layout; empty if the layout is not a dialog.
  static std::string_view NameOf(std::string_view layoutPath);
  /// Returns all names that `OpenSample` takes.
  static std::vector<std::string_view> Names();

  /// Opens a dialog by its `ShowIn` (or `Show`) with these arguments. Returns null if the dialog can't be
  /// loaded.
  template <class T, class... A>
  static T* Open(A&&... args) {
    return OpenAs<T>({}, std::forward<A>(args)...);
  }
  /// The same for a class with several layouts. `layout`, here and below: the layout's name without its
  /// folder.
  template <class T, class... A>
  static T* OpenAs(std::string_view layout, A&&... args) {
    DlgPanelCtr* host = Instance();
    T* dialog = host ? host->get<T>(layout) : nullptr;
    if (!dialog) return nullptr;
    if constexpr (requires { dialog->ShowIn(std::forward<A>(args)...); })
      dialog->ShowIn(std::forward<A>(args)...);
    else
      dialog->Show(std::forward<A>(args)...);
    return dialog;
  }

  /// Returns null while there is no user interface.
  static DlgPanelCtr* Instance();
  /// Returns the dialog, and loads it on first use. If it has no layout, logs an error and returns null. A
  /// class with several layouts needs `layout`.
  template <class T>
  T* get(std::string_view layout = {}) {
    return static_cast<T*>(Find(typeid(T), layout, /*load=*/true));
  }
  /// Returns the dialog if it is loaded already, otherwise null.
  template <class T>
  T* getIfLoaded(std::string_view layout = {}) {
    return static_cast<T*>(Find(typeid(T), layout, /*load=*/false));
  }
  template <class T>
  bool isVisible(std::string_view layout = {}) {
    T* dialog = getIfLoaded<T>(layout);
    return dialog && dialog->M_IsVisible();
  }

  /// Returns whether the back key may act. It may not while a dialog with `BackKey::Ignored` is open.
  bool CanOnBack() const override;
  /// Makes `isVisible` return false for all loaded dialogs, but doesn't remove them from the screen.
  void SetAllDlgNotVisible();
  /// Hides all dialogs without their closing animations.
  void HideAtOnce() override;
  void DestroyDlg(DoTweenAnimationPanel* dialog);

  void Create() override;
  int InitOrder() const override { return 3; }
  void InitView() override;
  void UpdateUI_Out() override;  ///< calls `Refresh` of all open dialogs
  bool IsRefreshedWithMenu() const override { return true; }

 private:
  /// A registered dialog.
  struct Row {
    std::type_index type;
    std::string layout;
    BackKey back;
    DoTweenAnimationPanel* (*findDialog)(Node&);  ///< returns the component of the dialog's class
    std::function<void(DoTweenAnimationPanel&)> openSample;
    std::string_view Name() const;
    std::string Path() const;  ///< the path of its layout
  };
  static std::vector<Row>& Rows();
  static void AddRow(Row row);
  static void AddSample(std::type_index type, std::string_view layout,
                        std::function<void(DoTweenAnimationPanel&)> openSample);
  /// Returns the index of a dialog in `Rows()`, or `Rows().size()` if it isn't registered.
  static size_t RowOf(std::type_index type, std::string_view layout);
  DoTweenAnimationPanel* Find(std::type_index type, std::string_view layout, bool load);
  DoTweenAnimationPanel* Load(size_t row);
  void PutOnTop(DoTweenAnimationPanel& dialog);

  std::vector<Ref<DoTweenAnimationPanel>> dialogs_;  // in the order of Rows()
  std::vector<Ref<DoTweenAnimationPanel>> open_;     // from below to the top
};
