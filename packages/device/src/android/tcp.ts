import TcpSockets from 'react-native-tcp-socket';
import { createTcp } from '../tcp/tcp';
import { toError } from '../unknown';

/** How long the peer may still answer, or refuse what it was sent, after `end`. */
const ANSWER_GRACE_MS = 1000;

export const tcp = createTcp(({ host, port, timeoutMs }, report) => {
  const options = { host, port, connectTimeout: timeoutMs };
  const socket = TcpSockets.createConnection(options, report.connect);
  socket.setNoDelay(true);
  socket.on('data', (chunk) => report.data(typeof chunk === 'string' ? new TextEncoder().encode(chunk) : chunk));
  socket.on('error', (error) => report.error(toError(error)));
  socket.on('close', () => report.close());

  let lastWrite = Promise.resolve();
  return {
    write(bytes, done) {
      lastWrite = new Promise<Error | undefined>((resolve) => socket.write(bytes, undefined, resolve))
        .catch(toError)
        .then(done);
    },
    // The library has no half-close: its end closes both directions at once. Called right after a write, it would
    // hide a printer's reset and answer its status byte with one. Once the socket is destroyed it does nothing.
    end: () => void lastWrite.finally(() => setTimeout(() => socket.end(), ANSWER_GRACE_MS)),
    destroy: () => void socket.destroy(),
  };
});
