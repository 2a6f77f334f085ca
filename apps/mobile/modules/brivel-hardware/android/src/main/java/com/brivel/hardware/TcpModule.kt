package com.brivel.hardware

import com.brivel.hardware.rules.Connections
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.util.concurrent.Executors
import kotlinx.coroutines.CoroutineScope
import kotlinx.coroutines.SupervisorJob
import kotlinx.coroutines.asCoroutineDispatcher
import kotlinx.coroutines.cancel

/** Plain sockets. When to write, to linger and to give up is decided by the script. */
class TcpModule : Module() {
  private val connections = Connections()

  // Each call that waits has a thread, so silent printers can't hold up the next job. An idle thread ends by itself.
  private val calls = CoroutineScope(Executors.newCachedThreadPool().asCoroutineDispatcher() + SupervisorJob())

  override fun definition() = ModuleDefinition {
    Name("BrivelTcp")

    Function("open") { -> connections.open() }
    AsyncFunction("connect") { id: Int, host: String, port: Int -> connections.connect(id, host, port) }.runOnQueue(calls)
    AsyncFunction("read") { id: Int -> connections.read(id) }.runOnQueue(calls)
    AsyncFunction("write") { id: Int, bytes: ByteArray -> connections.write(id, bytes) }.runOnQueue(calls)
    Function("finish") { id: Int -> connections.finish(id) }
    Function("close") { id: Int -> connections.close(id) }

    OnDestroy {
      connections.closeAll()
      calls.cancel()
    }
  }
}
