import TcpSockets from 'react-native-tcp-socket';
import { createTcp } from '../tcp/tcp';
import { toError } from '../unknown';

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
    // The library's end closes both directions at once, so it must not overtake a write.
    end: () => void lastWrite.finally(() => socket.end()),
    destroy: () => void socket.destroy(),
  };
});
