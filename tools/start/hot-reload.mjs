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

const isTextOrAbsent = (value) => value === undefined || typeof value === 'string';

/** Vite's page sends only two things: that it is still there, and that a module can't be swapped in place. */
function isSound(raw) {
  try {
    const { type, event, data } = JSON.parse(String(raw));
    if (type === 'ping') return true;
    const isInvalidation = type === 'custom' && event === 'vite:invalidate' && typeof data.path === 'string';
    return isInvalidation && isTextOrAbsent(data.message) && isTextOrAbsent(data.firstInvalidatedBy);
  } catch {
    return false;
  }
}

/** Vite dies of a message that lacks what it expects, so each is looked at before Vite gets it. */
export function dropUnsoundSockets(vite) {
  vite.ws.on('connection', (socket) => {
    const listeners = socket.listeners('message');
    socket.removeAllListeners('message');
    socket.on('message', (raw) => (isSound(raw) ? listeners.forEach((listener) => listener(raw)) : socket.terminate()));
  });
}
