import { isLocalDemoActive } from '@brivel/core';
import { device } from '@brivel/device';

export interface ScaleHandlers {
  onData(text: string): void;
  onError(error: Error): void;
  onClose(): void;
}

export interface ScaleConnection {
  /** Completes when the socket has taken the bytes. */
  write(text: string): Promise<void>;
  /** Never fails. */
  close(): Promise<void>;
}

export interface ScaleTransport {
  connect(host: string, port: number, handlers: ScaleHandlers): Promise<ScaleConnection>;
}

export const SCALE_CLOSED = 'Scale connection closed.';
const CONNECT_TIMEOUT_MS = 4000;

const SILENT_DEMO_SCALE: ScaleConnection = { write: async () => {}, close: async () => {} };

function openSocket(host: string, port: number, handlers: ScaleHandlers): Promise<ScaleConnection> {
  return new Promise((resolve, reject) => {
    const socket = device.tcp.connect({ host, port, timeoutMs: CONNECT_TIMEOUT_MS });
    const decoder = new TextDecoder();
    let hasOpened = false;

    socket.on('connect', () => {
      hasOpened = true;
      resolve({
        write: (text) => new Promise((done, fail) => socket.write(text, (error) => (error ? fail(error) : done()))),
        close: async () => socket.destroy(),
      });
    });
    socket.on('data', (bytes) => handlers.onData(decoder.decode(bytes, { stream: true })));
    socket.on('error', (error) => (hasOpened ? handlers.onError(error) : reject(error)));
    // A refused socket closes too. Reported as a close, that would hide why it was refused.
    socket.on('close', () => (hasOpened ? handlers.onClose() : reject(new Error(SCALE_CLOSED))));
  });
}

export const deviceScaleTransport: ScaleTransport = {
  connect: async (host, port, handlers) => (isLocalDemoActive() ? SILENT_DEMO_SCALE : openSocket(host, port, handlers)),
};
