// What our Kotlin calls of androidx.webkit, which only Gradle can fetch. For the type check.
package androidx.webkit

import android.webkit.WebView

interface ScriptHandler {
  fun remove()
}

object WebViewFeature {
  const val DOCUMENT_START_SCRIPT = "DOCUMENT_START_SCRIPT"

  fun isFeatureSupported(feature: String): Boolean = feature.isEmpty()
}

object WebViewCompat {
  fun addDocumentStartJavaScript(webView: WebView, script: String, allowedOriginRules: Set<String>): ScriptHandler =
    throw UnsupportedOperationException("$webView $script $allowedOriginRules")
}
