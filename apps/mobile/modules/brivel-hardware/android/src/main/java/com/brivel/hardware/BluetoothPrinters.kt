package com.brivel.hardware

import android.bluetooth.BluetoothAdapter
import android.bluetooth.BluetoothManager
import android.content.Context
import com.brivel.hardware.rules.writeInChunks
import expo.modules.kotlin.exception.CodedException
import java.io.IOException
import java.util.Timer
import java.util.UUID
import kotlin.concurrent.schedule

private val SERIAL_PORT = UUID.fromString("00001101-0000-1000-8000-00805F9B34FB")
private const val STEP_TIMEOUT_MS = 15_000L

/** A write returns before the radio has sent it, and closing the socket drops what is left. */
private const val DRAIN_MS = 800L

internal class BluetoothPrinters(context: Context) {
  private val adapter: BluetoothAdapter =
    (context.getSystemService(Context.BLUETOOTH_SERVICE) as BluetoothManager?)?.adapter?.takeIf { it.isEnabled }
      ?: throw CodedException("E_BT_DISABLED", "Bluetooth is off. Turn it on and try again.", null)

  fun list(): List<Map<String, Any?>> = adapter.bondedDevices.orEmpty().map {
    mapOf("name" to it.name, "address" to it.address, "type" to it.type, "deviceClass" to it.bluetoothClass?.deviceClass)
  }

  /** False when the printer could not be reached, so that nothing was sent. */
  fun write(address: String, bytes: ByteArray): Boolean {
    val socket = adapter.getRemoteDevice(address).createRfcommSocketToServiceRecord(SERIAL_PORT)
    val watchdog = Timer(true)
    // A socket that fails to close is of no use either way.
    fun close() = runCatching { socket.close() }

    // These sockets have no time limit, and only closing one ends a call that hangs.
    fun inTime(step: () -> Unit): Boolean {
      val deadline = watchdog.schedule(STEP_TIMEOUT_MS) { close() }
      return try {
        step()
        true
      } catch (_: IOException) {
        false
      } finally {
        deadline.cancel()
      }
    }

    try {
      if (!inTime { socket.connect() }) return false
      val isWhole = writeInChunks(bytes.size) { offset, length ->
        if (inTime { socket.outputStream.write(bytes, offset, length) }) length else -1
      }
      if (!isWhole) {
        throw CodedException("E_BT_WRITE", "The Bluetooth printer stopped taking the job. Part of it may have printed.", null)
      }
      Thread.sleep(DRAIN_MS)
      return true
    } finally {
      watchdog.cancel()
      close()
    }
  }
}
