import { createServer } from 'node:http';
import { WebSocketServer } from 'ws';

/**
 * Vite listens for its sockets on a server that has no port, and gets only those that the device host has let in.
 * On the host's own server it would answer any site and any host name.
 */
export function createHotReload() {
  const server = createServer();
  const pings = new WebSocketServer({ noServer: true });

  function takeUpgrade(request, socket, head) {
    if (request.url.split('?')[0] !== '/') return false;
    const protocol = request.headers['sec-websocket-protocol'];
    if (protocol === 'vite-hmr') return server.emit('upgrade', request, socket, head);
    if (protocol !== 'vite-ping') return false;
    // A page asks whether the host is back. Not left to Vite, which dies of a broken frame on such a socket.
    pings.handleUpgrade(request, socket, head, (ping) => ping.on('error', () => ping.terminate()).close(1000));
    return true;
  }

  return { server, takeUpgrade };
}
