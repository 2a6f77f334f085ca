package com.brivel.hardware

import android.app.Presentation
import android.content.Context
import android.graphics.Point
import android.hardware.display.DisplayManager
import android.os.Handler
import android.os.Looper
import android.view.Display
import android.view.WindowManager
import com.facebook.react.ReactApplication
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

private const val ROOT_VIEW = "BrivelCustomerDisplay"

/** Hosts the customer's view on a second screen. That view runs in the app's own script, which hands it the session. */
class CustomerDisplayModule : Module() {
  private var shown: Presentation? = null

  override fun definition() = ModuleDefinition {
    Name("BrivelCustomerDisplay")

    AsyncFunction("listDisplays") { ->
      displays().map { display ->
        val size = Point().also { display.getRealSize(it) }
        mapOf("id" to display.displayId, "name" to display.name, "width" to size.x, "height" to size.y)
      }
    }

    AsyncFunction("shownDisplayId") { -> shown?.takeIf { it.isShowing }?.display?.displayId }.runOnQueue(Queues.MAIN)
    AsyncFunction("show") { displayId: Int -> show(displayId) }.runOnQueue(Queues.MAIN)
    AsyncFunction("dismiss") { -> dismiss() }.runOnQueue(Queues.MAIN)

    OnActivityDestroys { dismiss() }
    OnDestroy { Handler(Looper.getMainLooper()).post { dismiss() } }
  }

  private fun displays(): List<Display> {
    val manager = appContext.reactContext?.getSystemService(Context.DISPLAY_SERVICE) as DisplayManager?
    return manager?.getDisplays(DisplayManager.DISPLAY_CATEGORY_PRESENTATION).orEmpty().toList()
  }

  private fun show(displayId: Int): Boolean {
    val activity = appContext.currentActivity ?: return false
    val host = (activity.application as ReactApplication).reactHost ?: return false
    val display = displays().firstOrNull { it.displayId == displayId } ?: return false
    dismiss()

    // Made with the activity, since React Native measures all text by the first screen's density.
    val surface = host.createSurface(activity, ROOT_VIEW, null)
    val presentation = Presentation(activity, display)
    // The keyboard and the scanners stay with the cashier.
    presentation.window?.addFlags(WindowManager.LayoutParams.FLAG_NOT_FOCUSABLE)
    presentation.setContentView(surface.view ?: return false)
    // Also when the screen is unplugged.
    presentation.setOnDismissListener { surface.stop() }
    try {
      presentation.show()
    } catch (_: WindowManager.InvalidDisplayException) {
      return false
    }
    surface.start()
    shown = presentation
    return true
  }

  private fun dismiss(): Boolean {
    val wasUp = shown?.isShowing == true
    shown?.dismiss()
    shown = null
    return wasUp
  }
}
