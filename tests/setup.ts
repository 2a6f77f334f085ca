import { testDevice } from '@brivel/device/testing';
import { afterEach, beforeEach, vi } from 'vitest';

beforeEach(() => testDevice.reset());
afterEach(() => void vi.useRealTimers());
