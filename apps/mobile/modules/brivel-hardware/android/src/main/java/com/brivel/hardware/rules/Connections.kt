package com.brivel.hardware.rules

import java.net.InetSocketAddress
import java.net.Socket
import java.net.SocketException
import java.util.concurrent.ConcurrentHashMap
import java.util.concurrent.atomic.AtomicInteger

/** TCP connections by number. To connect, read and write may take for ever; closing a connection ends them at once. */
class Connections {
  private val sockets = ConcurrentHashMap<Int, Socket>()
  private val lastId = AtomicInteger()

  private fun find(id: Int): Socket = sockets[id] ?: throw SocketException("The connection is closed.")

  fun open(): Int = lastId.incrementAndGet().also { sockets[it] = Socket() }

  fun connect(id: Int, host: String, port: Int) {
    val socket = find(id)
    socket.connect(InetSocketAddress(host, port))
    socket.tcpNoDelay = true
  }

  /** Null once the peer sends nothing more. */
  fun read(id: Int): ByteArray? {
    val buffer = ByteArray(8192)
    val count = find(id).getInputStream().read(buffer)
    return if (count < 0) null else buffer.copyOf(count)
  }

  fun write(id: Int, bytes: ByteArray) = find(id).getOutputStream().write(bytes)

  /** Half-close. On a connection that has broken it does nothing: who reads from it hears of that. */
  fun finish(id: Int) {
    runCatching { sockets[id]?.shutdownOutput() }
  }

  fun close(id: Int) {
    sockets.remove(id)?.close()
  }

  fun closeAll() = sockets.keys.forEach(::close)
}
