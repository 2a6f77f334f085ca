package com.brivel.hardware

import android.content.Context
import android.content.pm.PackageManager
import android.net.ConnectivityManager
import android.os.Build
import android.provider.Settings
import android.view.View
import android.webkit.WebView
import expo.modules.kotlin.Promise
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.net.Inet4Address
import java.net.NetworkInterface

/** The facts that no library gives. */
class DeviceInfoModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()

  override fun definition() = ModuleDefinition {
    Name("BrivelDeviceInfo")

    Function("build") { ->
      mapOf(
        "manufacturer" to Build.MANUFACTURER,
        "brand" to Build.BRAND,
        "model" to Build.MODEL,
        "device" to Build.DEVICE,
        "product" to Build.PRODUCT,
        "hardware" to Build.HARDWARE,
        "release" to Build.VERSION.RELEASE,
        "sdkInt" to Build.VERSION.SDK_INT,
        "fingerprint" to Build.FINGERPRINT,
      )
    }

    AsyncFunction("installerPackage") { -> context.packageManager.getInstallerPackageName(context.packageName) }
    AsyncFunction("hasBackCamera") { -> context.packageManager.hasSystemFeature(PackageManager.FEATURE_CAMERA) }
    AsyncFunction("canDrawOverlays") { -> Settings.canDrawOverlays(context) }

    AsyncFunction("interfaces") { ->
      val connectivity = context.getSystemService(Context.CONNECTIVITY_SERVICE) as ConnectivityManager
      val active = connectivity.activeNetwork?.let { connectivity.getLinkProperties(it) }?.interfaceName
      NetworkInterface.getNetworkInterfaces()?.toList().orEmpty().filter { it.isUp && !it.isLoopback }.flatMap { port ->
        port.inetAddresses.toList().filterIsInstance<Inet4Address>().map {
          mapOf("name" to port.name, "ipAddress" to it.hostAddress, "isConnected" to (port.name == active))
        }
      }
    }

    AsyncFunction("waitForWebViewVisualState") { viewTag: Int, promise: Promise ->
      val webView = webViewIn(appContext.findView<View>(viewTag))
      if (webView == null) {
        promise.reject("E_NO_WEB_VIEW", "The web view is gone.", null)
      } else {
        val whenDrawn = object : WebView.VisualStateCallback() {
          override fun onComplete(requestId: Long) = promise.resolve(null)
        }
        webView.postVisualStateCallback(0, whenDrawn)
      }
    }.runOnQueue(Queues.MAIN)
  }
}
