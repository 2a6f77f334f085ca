import { textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { vi } from 'vitest';

/** Ids differ from one run to the next. */
const nameOf = (call: string) => call.replace(/\d{4,}/g, 'N');

/** Has one call of the storage, the secrets or the network fail, once or each time. Notes them all. */
export function failing(call: string | null, isLasting = false) {
  const calls: string[] = [];
  function isDue(name: string): boolean {
    calls.push(nameOf(name));
    return nameOf(name) === call && (isLasting || calls.indexOf(call) === calls.length - 1);
  }
  async function attempt<Reply>(name: string, work: () => Promise<Reply>): Promise<Reply> {
    if (isDue(name)) throw new Error('Busy.');
    return work();
  }
  const { storage, secrets } = device;
  if (!secrets) throw new Error('The test device has no secure store.');
  const [plain, secret] = [{ ...storage }, { ...secrets }];
  const spies = [
    vi.spyOn(storage, 'getItem').mockImplementation((key) => attempt(`read ${key}`, () => plain.getItem(key))),
    vi
      .spyOn(storage, 'setItem')
      .mockImplementation((key, text) => attempt(`write ${key}`, () => plain.setItem(key, text))),
    vi.spyOn(storage, 'removeItem').mockImplementation((key) => attempt(`remove ${key}`, () => plain.removeItem(key))),
    vi.spyOn(storage, 'getAllKeys').mockImplementation(() => attempt('list', plain.getAllKeys)),
    vi.spyOn(secrets, 'getItem').mockImplementation((key) => attempt(`secret ${key}`, () => secret.getItem(key))),
    vi
      .spyOn(secrets, 'setItem')
      .mockImplementation((key, text) => attempt(`keep secret ${key}`, () => secret.setItem(key, text))),
    vi
      .spyOn(secrets, 'removeItem')
      .mockImplementation((key) => attempt(`forget secret ${key}`, () => secret.removeItem(key))),
  ];
  const { fetch } = testDevice;
  testDevice.fetch = async (address, init) =>
    isDue(textOf(address)) ? new Response(null, { status: 400 }) : fetch(address, init);
  return {
    /** In their order, also repeated ones. */
    calls,
    mend() {
      for (const spy of spies) spy.mockRestore();
      testDevice.fetch = fetch;
    },
  };
}
