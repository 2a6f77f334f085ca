package com.brivel.hardware

import android.view.View
import android.view.ViewGroup
import android.webkit.WebView
import androidx.webkit.ScriptHandler
import androidx.webkit.WebViewCompat
import androidx.webkit.WebViewFeature
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** What the web view's library leaves out. */
class WebViewModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("BrivelWebView")

    // Null while the view isn't there: the script knows its tag earlier. False where the system's web view is too old.
    AsyncFunction("runAtDocumentStart") { viewTag: Int, origin: String, script: String ->
      val webView = webViewIn(appContext.findView<View>(viewTag))
      when {
        webView == null -> null
        !WebViewFeature.isFeatureSupported(WebViewFeature.DOCUMENT_START_SCRIPT) -> false
        else -> {
          (webView.tag as? ScriptHandler)?.remove()
          webView.tag = WebViewCompat.addDocumentStartJavaScript(webView, script, setOf(origin))
          true
        }
      }
    }.runOnQueue(Queues.MAIN)
  }
}

/** The script knows only the views around it. */
internal fun webViewIn(view: View?): WebView? = when (view) {
  is WebView -> view
  is ViewGroup -> (0 until view.childCount).firstNotNullOfOrNull { webViewIn(view.getChildAt(it)) }
  else -> null
}
