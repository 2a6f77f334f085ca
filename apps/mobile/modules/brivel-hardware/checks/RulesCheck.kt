package com.brivel.hardware.rules

import java.net.InetAddress
import java.net.ServerSocket
import kotlin.concurrent.thread

// What needs no Android. `npm run check:android` compiles and runs this.

private fun expect(what: String, actual: Any, expected: Any) = check(actual == expected) { "$what: $actual, not $expected" }

/** What of `text` reaches the screen. A "~" is a rest of 300 ms. */
private fun passed(text: String, gapMs: Long, licenses: Boolean = false, isInField: Boolean = false): String {
  val hold = KeyHold(barcodes = !licenses, licenses = licenses, burstGapMs = 60, licenseGapMs = 500)
  var now = 0L
  return text.filter { key ->
    now += if (key == '~') 300 else gapMs
    key != '~' && !hold.holds(key.takeIf { it != '\n' }, now, isInField)
  }
}

private fun chunks(size: Int, take: (Int) -> Int): Pair<Boolean, List<Int>> {
  val offsets = ArrayList<Int>()
  return writeInChunks(size) { offset, length -> take(length).also { offsets.add(offset) } } to offsets
}

/** What an echoing peer answers after the half-close, and whether a read from a silent one ends. */
private fun talk(): List<Any?> = ServerSocket(0, 2, InetAddress.getByName("127.0.0.1")).use { server ->
  thread { server.accept().use { it.getInputStream().copyTo(it.getOutputStream()) } }
  val connections = Connections()
  val (echoing, silent) = List(2) {
    connections.open().also { id -> connections.connect(id, "127.0.0.1", server.localPort) }
  }
  connections.write(echoing, byteArrayOf(27, 0, -1))
  connections.finish(echoing)
  val answer = connections.read(echoing)?.toList()

  thread {
    Thread.sleep(100)
    connections.closeAll()
  }
  listOf(answer, runCatching { connections.read(silent) }.isFailure)
}

fun main() {
  expect("a scan presses no button", passed("12 34\n", 8), "1")
  expect("a person's keys pass", passed("12 34\n", 120), "12 34\n")
  expect("a field gets the scan", passed("1234\n", 8, isInField = true), "1234\n")
  expect("a licence's rests press no button", passed("@\nANSI~\nDAQ~\n", 8), "@")
  expect("a licence stays out of the page", passed("@\nANSI~DAQ\n~~12\n", 8, true, true), "@12\n")
  expect("a quickly typed address is no licence", passed("a@b.c\n", 40, true, true), "a@b.c\n")

  expect("a long job goes whole", chunks(9000) { it }, true to listOf(0, 4096, 8192))
  expect("a short write is continued", chunks(5000) { minOf(it, 3000) }, true to listOf(0, 3000))
  expect("a printer that takes nothing ends the job", chunks(5000) { 0 }, false to listOf(0))

  expect("a connection answers after its half-close, and closing it ends a read", talk(), listOf(listOf<Byte>(27, 0, -1), true))
}
