package com.brivel.hardware

import android.content.BroadcastReceiver
import android.content.Context
import android.content.Intent
import android.content.IntentFilter
import android.hardware.usb.UsbManager
import android.provider.Settings
import android.util.Base64
import expo.modules.kotlin.Promise
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import kotlinx.coroutines.CoroutineScope
import kotlinx.coroutines.Dispatchers
import kotlinx.coroutines.SupervisorJob
import kotlinx.coroutines.cancel

/** Lists devices and writes bytes. Which device, which interface and in which order is decided by the script. */
class PrinterModule : Module() {
  private val context: Context
    get() = appContext.reactContext?.applicationContext ?: throw Exceptions.ReactContextLost()

  // Expo's own queue is one thread: a printer out of paper would hold up the database and the secure store.
  private val jobs = CoroutineScope(Dispatchers.IO + SupervisorJob())
  private var registeredWith: Context? = null

  private val usbChanges = object : BroadcastReceiver() {
    override fun onReceive(context: Context, intent: Intent) {
      sendEvent("onUsbChange", mapOf("action" to intent.action))
    }
  }

  override fun definition() = ModuleDefinition {
    Name("BrivelEscPosPrinter")
    Events("onUsbChange")

    OnCreate {
      val filter = IntentFilter(UsbManager.ACTION_USB_DEVICE_ATTACHED)
      filter.addAction(UsbManager.ACTION_USB_DEVICE_DETACHED)
      registeredWith = context.also { it.registerReceiver(usbChanges, filter) }
    }

    OnDestroy {
      registeredWith?.unregisterReceiver(usbChanges)
      jobs.cancel()
    }

    AsyncFunction("listUsbDevices") { -> UsbPrinters(context).list() }

    AsyncFunction("requestUsbPermission") { deviceName: String, promise: Promise ->
      UsbPrinters(context).requestPermission(deviceName) { granted -> promise.resolve(granted) }
    }

    AsyncFunction("writeUsb") { deviceName: String, interfaceIndex: Int, payload: String ->
      UsbPrinters(context).write(deviceName, interfaceIndex, Base64.decode(payload, Base64.DEFAULT))
    }.runOnQueue(jobs)

    AsyncFunction("listBluetoothDevices") { -> BluetoothPrinters(context).list() }

    AsyncFunction("writeBluetooth") { address: String, payload: String ->
      BluetoothPrinters(context).write(address, Base64.decode(payload, Base64.DEFAULT))
    }.runOnQueue(jobs)

    AsyncFunction("findServices") { action: String ->
      val packages = context.packageManager
      packages.queryIntentServices(Intent(action), 0).map {
        mapOf(
          "packageName" to it.serviceInfo.packageName,
          "name" to it.serviceInfo.name,
          "label" to it.loadLabel(packages).toString(),
          "versionName" to packages.getPackageInfo(it.serviceInfo.packageName, 0).versionName,
        )
      }
    }

    AsyncFunction("enabledPrintServices") { ->
      Settings.Secure.getString(context.contentResolver, "enabled_print_services")
    }
  }
}
