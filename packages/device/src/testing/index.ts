export { createMemorySecrets, createMemoryStorage } from './fakes';
export { testDevice, type TestDeviceState } from './test-device';
