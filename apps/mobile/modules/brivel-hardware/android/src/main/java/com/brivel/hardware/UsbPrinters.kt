package com.brivel.hardware

import android.app.PendingIntent
import android.content.BroadcastReceiver
import android.content.Context
import android.content.Intent
import android.hardware.usb.UsbConstants
import android.hardware.usb.UsbDevice
import android.hardware.usb.UsbEndpoint
import android.hardware.usb.UsbInterface
import android.hardware.usb.UsbManager
import android.net.Uri
import com.brivel.hardware.rules.writeInChunks
import expo.modules.kotlin.exception.CodedException

private const val CHUNK_TIMEOUT_MS = 10_000

private fun bulkOutOf(port: UsbInterface): UsbEndpoint? =
  (0 until port.endpointCount).map { port.getEndpoint(it) }.firstOrNull {
    it.type == UsbConstants.USB_ENDPOINT_XFER_BULK && it.direction == UsbConstants.USB_DIR_OUT
  }

internal class UsbPrinters(private val context: Context) {
  /** Null on a device that can't be a USB host. */
  private val manager = context.getSystemService(Context.USB_SERVICE) as UsbManager?

  private fun find(deviceName: String): UsbDevice? = manager?.deviceList?.get(deviceName)

  fun list(): List<Map<String, Any?>> = manager?.deviceList?.values.orEmpty().map { device ->
    val hasPermission = manager?.hasPermission(device) == true
    mapOf(
      "vendorId" to device.vendorId,
      "productId" to device.productId,
      "deviceName" to device.deviceName,
      "productName" to device.productName,
      "manufacturerName" to device.manufacturerName,
      // Without the permission, reading it throws.
      "serialNumber" to if (hasPermission) device.serialNumber else null,
      "deviceClass" to device.deviceClass,
      "hasPermission" to hasPermission,
      "interfaces" to (0 until device.interfaceCount).map { device.getInterface(it) }.map {
        mapOf("interfaceClass" to it.interfaceClass, "hasBulkOut" to (bulkOutOf(it) != null))
      },
    )
  }

  fun requestPermission(deviceName: String, answer: (Boolean) -> Unit) {
    val device = find(deviceName)
    if (manager == null || device == null) return answer(false)
    // An immutable intent comes back without the system's answer, so the manager is asked for it.
    UsbPermissionReceiver.expect(deviceName) { answer(manager.hasPermission(device)) }
    val intent = Intent(context, UsbPermissionReceiver::class.java).setData(Uri.fromParts("usb", deviceName, null))
    manager.requestPermission(device, PendingIntent.getBroadcast(context, 0, intent, PendingIntent.FLAG_IMMUTABLE))
  }

  /** False when the printer could not be opened, so that nothing was sent. */
  fun write(deviceName: String, interfaceIndex: Int, bytes: ByteArray): Boolean {
    val device = find(deviceName) ?: return false
    val port = device.getInterface(interfaceIndex)
    val endpoint = bulkOutOf(port) ?: return false
    val connection = manager?.openDevice(device) ?: return false
    try {
      if (!connection.claimInterface(port, true)) return false
      val isWhole = writeInChunks(bytes.size) { offset, length ->
        connection.bulkTransfer(endpoint, bytes, offset, length, CHUNK_TIMEOUT_MS)
      }
      if (isWhole) return true
      throw CodedException("E_USB_WRITE", "The USB printer stopped taking the job. Part of it may have printed.", null)
    } finally {
      connection.releaseInterface(port)
      connection.close()
    }
  }
}

/** Hears that the system's question about a USB device was answered, whichever way. */
class UsbPermissionReceiver : BroadcastReceiver() {
  override fun onReceive(context: Context, intent: Intent) {
    val deviceName = intent.data?.schemeSpecificPart ?: return
    synchronized(waiting) { waiting.remove(deviceName) }?.forEach { it() }
  }

  companion object {
    private val waiting = HashMap<String, List<() -> Unit>>()

    internal fun expect(deviceName: String, then: () -> Unit) {
      synchronized(waiting) { waiting[deviceName] = waiting[deviceName].orEmpty() + then }
    }
  }
}
