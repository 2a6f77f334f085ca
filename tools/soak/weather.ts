import { createChance } from '../chance';

/** "unreachable": the device has a network, and nothing answers on it. */
export type Weather = 'fine' | 'flaky' | 'unreachable' | 'no-network';

const SPELL_MS = 60_000;
const SPELLS: readonly Weather[] = ['fine', 'flaky', 'flaky', 'flaky', 'unreachable', 'no-network', 'no-network'];

/** By the clock alone, so that the app's process and the service's agree on it. Without a seed it stays fine. */
export function weatherAt(seed: string | null, time: number): Weather {
  return seed === null ? 'fine' : createChance(seed, Math.floor(time / SPELL_MS)).pick(SPELLS);
}

export const nextSpellAt = (time: number): number => (Math.floor(time / SPELL_MS) + 1) * SPELL_MS;

export const hasInternet = (weather: Weather): boolean => weather === 'fine' || weather === 'flaky';

/** The device's storage has bad minutes of its own. */
export const isStorageFailing = (seed: string | null, time: number): boolean =>
  seed !== null && createChance(seed, 'storage', Math.floor(time / SPELL_MS)).oneIn(6);
