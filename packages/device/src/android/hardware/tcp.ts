import type { Tcp } from '../../device.types';
import { createTcp } from '../../tcp/tcp';
import type { TcpModule } from './modules.types';
import { nativeFailure } from './native-failure';

const LINGER_MS = 10_000;

export const createAndroidTcp = (native: TcpModule): Tcp =>
  createTcp(({ host, port }, report) => {
    const id = native.open();
    let isConnected = false;
    let unwritten = 0;
    let lastWrite = Promise.resolve();

    async function listen(): Promise<void> {
      try {
        await native.connect(id, host, port);
        isConnected = true;
        report.connect();
        for (let bytes = await native.read(id); bytes; bytes = await native.read(id)) report.data(bytes);
        // A peer that says nothing more may still take what it is being sent.
        await lastWrite;
      } finally {
        isConnected = false;
        native.close(id);
      }
    }
    listen().then(report.close, (cause: unknown) => report.error(nativeFailure(cause)));

    async function write(bytes: Uint8Array): Promise<Error | undefined> {
      try {
        await native.write(id, bytes);
        unwritten -= 1;
        return undefined;
      } catch (cause) {
        return nativeFailure(cause);
      }
    }

    return {
      write(bytes, done) {
        unwritten += 1;
        lastWrite = lastWrite.then(() => write(bytes)).then(done);
      },
      end: () => void lastWrite.then(() => native.finish(id)),
      destroy() {
        // A write that was given up must not trickle out later: the job would print twice.
        if (!isConnected || unwritten > 0) {
          native.close(id);
          return;
        }
        // Closed outright, the socket would answer a printer's status byte with a reset,
        // and the reset would throw away finished writes that the printer has not read yet.
        native.finish(id);
        setTimeout(() => native.close(id), LINGER_MS);
      },
    };
  });
