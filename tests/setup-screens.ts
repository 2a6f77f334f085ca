import { cleanup } from '@testing-library/react';
import { afterEach } from 'vitest';

// The DOM brings a Uint8Array of its own, of which Node's buffers are no instances.
globalThis.Uint8Array = Object.getPrototypeOf(Buffer);

globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
};

Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
afterEach(cleanup);
