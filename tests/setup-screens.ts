import { cleanup } from '@testing-library/react';
import { afterEach } from 'vitest';
import { quickenSelectors } from './quick-selectors';

// The DOM brings a Uint8Array of its own, of which Node's buffers are no instances.
globalThis.Uint8Array = Object.getPrototypeOf(Buffer);

globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
};

quickenSelectors();

// The DOM lays nothing out, and a window without height would pass for a phone on its side.
Object.defineProperty(document.documentElement, 'clientHeight', { configurable: true, get: () => 1024 });

// React Native's libraries count on `__DEV__`.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, __DEV__: true });
afterEach(cleanup);
