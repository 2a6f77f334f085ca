import { testDevice } from '@brivel/device/testing';
import { afterAll, afterEach, beforeEach, vi } from 'vitest';

beforeEach(() => testDevice.reset());
afterEach(() => void vi.useRealTimers());
// The last test's database files would otherwise stay behind.
afterAll(() => testDevice.reset());
