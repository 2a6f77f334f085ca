import { cleanup } from '@testing-library/react';
import { DeviceEventEmitter, Keyboard } from 'react-native';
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

Element.prototype.scrollIntoView ??= () => undefined;

// A browser's version hears nothing. As on Android, a test raises the keyboard by an event of the device.
Keyboard.addListener = (name, listener) => DeviceEventEmitter.addListener(name, listener);

// React Native's libraries count on `__DEV__`.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, __DEV__: true });
afterEach(cleanup);
