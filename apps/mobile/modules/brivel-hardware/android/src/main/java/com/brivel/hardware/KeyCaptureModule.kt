package com.brivel.hardware

import android.app.Dialog
import android.view.KeyEvent
import android.view.View
import android.view.ViewGroup
import android.view.Window
import com.brivel.hardware.rules.KeyHold
import com.facebook.react.views.modal.ReactModalHostView
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.util.WeakHashMap

/** Passes on the keys of scanners that type like a keyboard. All of it runs on the main thread. */
class KeyCaptureModule : Module() {
  /** Null while nobody listens. */
  private var hold: KeyHold? = null
  private var reportsInFields = false
  private val watched = WeakHashMap<Window, Unit>()
  private val heldKeys = HashSet<Int>()

  override fun definition() = ModuleDefinition {
    Name("BrivelKeyCapture")
    Events("onKey")

    AsyncFunction("watchKeys") { barcodes: Boolean, licenses: Boolean, burstGapMs: Int, licenseGapMs: Int ->
      hold = if (barcodes || licenses) KeyHold(barcodes, licenses, burstGapMs.toLong(), licenseGapMs.toLong()) else null
      reportsInFields = licenses
      watchWindows()
    }.runOnQueue(Queues.MAIN)

    // The activity may be a new one by now.
    OnActivityEntersForeground { watchWindows() }
    OnDestroy { hold = null }
  }

  private fun watchWindows() {
    if (hold != null) appContext.currentActivity?.window?.let(::watch)
  }

  private fun watch(window: Window) {
    if (watched.put(window, Unit) == null) {
      window.callback = KeyWatcher(window.callback, { event -> takes(event, window) }, ::watchWindows)
    }
    watchModalsIn(window.decorView)
  }

  /** An open modal has a window of its own, which gets the keys. */
  private fun watchModalsIn(view: View?) {
    if (view is ReactModalHostView) {
      val dialog: Dialog? = view.dialog
      dialog?.window?.let(::watch)
    } else if (view is ViewGroup) {
      for (index in 0 until view.childCount) watchModalsIn(view.getChildAt(index))
    }
  }

  private fun takes(event: KeyEvent, window: Window): Boolean {
    // A button is pressed as the key comes up.
    if (event.action == KeyEvent.ACTION_UP) return heldKeys.remove(event.keyCode)
    val hold = hold ?: return false
    if (event.action != KeyEvent.ACTION_DOWN || event.repeatCount > 0) return false
    if (event.isSystem || event.isMetaPressed || KeyEvent.isModifierKey(event.keyCode)) return false

    val isInField = window.currentFocus?.onCheckIsTextEditor() == true
    val typed = event.unicodeChar
    // With Ctrl or Alt most keys type nothing, but that is how a scanner sends control characters.
    val bare = event.getUnicodeChar(event.metaState and (KeyEvent.META_CTRL_MASK or KeyEvent.META_ALT_MASK).inv())
    if (reportsInFields || !isInField) {
      val key = mapOf(
        "keyCode" to event.keyCode,
        "characterCode" to if (typed != 0) typed else bare,
        "isCtrl" to (typed == 0 && event.isCtrlPressed),
        "isAlt" to (typed == 0 && event.isAltPressed),
        "isInField" to isInField,
        "timeMs" to event.eventTime.toDouble(),
      )
      sendEvent("onKey", key)
    }

    val isHeld = hold.holds(if (typed >= ' '.code) typed.toChar() else null, event.eventTime, isInField)
    if (isHeld) heldKeys.add(event.keyCode) else heldKeys.remove(event.keyCode)
    return isHeld
  }
}

private class KeyWatcher(
  private val inner: Window.Callback,
  private val takes: (KeyEvent) -> Boolean,
  private val onFocusLost: () -> Unit,
) : Window.Callback by inner {
  override fun dispatchKeyEvent(event: KeyEvent): Boolean = takes(event) || inner.dispatchKeyEvent(event)

  override fun onWindowFocusChanged(hasFocus: Boolean) {
    inner.onWindowFocusChanged(hasFocus)
    // It may have gone to a modal that has just opened.
    if (!hasFocus) onFocusLost()
  }
}
