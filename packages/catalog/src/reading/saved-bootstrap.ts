import type { OfflineOwner } from '@brivel/core';
import type { Stop } from '@brivel/device';
import type { BootstrapSnapshot } from '@brivel/records';

/** Where the start data is kept for the time without a connection. */
export interface OfflineBootstrapSource {
  /** Null when the present owner has none. */
  load(): Promise<{ readonly snapshot: BootstrapSnapshot } | null>;
  /** Calls the listener after the data was saved or cleared. */
  subscribe(listener: () => void): Stop;
}

interface Reading {
  readonly owner: OfflineOwner;
  readonly snapshot: Promise<BootstrapSnapshot | null>;
}

/** A large catalog takes many frames to read, and every keystroke and product tap asks for it. So it is read once. */
function createSavedBootstrap() {
  let source: OfflineBootstrapSource | null = null;
  let stopListening: Stop | undefined;
  let reading: Reading | null = null;

  function forget(): void {
    reading = null;
  }

  function register(given: OfflineBootstrapSource | null): void {
    stopListening?.();
    source = given;
    stopListening = given?.subscribe(forget);
    forget();
  }

  async function read(): Promise<BootstrapSnapshot | null> {
    return (await source?.load())?.snapshot ?? null;
  }

  async function loadFor(owner: OfflineOwner): Promise<BootstrapSnapshot | null> {
    if (!reading?.owner.isCurrent()) reading = { owner, snapshot: read() };
    const joined = reading;
    let snapshot: BootstrapSnapshot | null = null;
    try {
      snapshot = await joined.snapshot;
    } finally {
      // Storage that could not be read this time must not leave the shelves empty for good.
      if (!snapshot && reading === joined) forget();
    }
    owner.assertCurrent();
    return snapshot;
  }

  return { register, loadFor };
}

const savedBootstrap = createSavedBootstrap();

/** For the app's entry. Without a source the device has no catalog while it is offline. */
export const registerOfflineBootstrap = savedBootstrap.register;

/** Fails when `owner` is no longer the one at the register. */
export const loadSavedSnapshot = savedBootstrap.loadFor;
