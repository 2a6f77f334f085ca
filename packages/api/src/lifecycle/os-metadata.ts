/*
 * Settles which OS version to report and where it came from: the release the device states, or a
 * table looked up by API level. Input that fits neither gives an empty object.
 */
import { withoutAbsent } from '@brivel/core/values';

export interface OsMetadata {
  readonly androidApiLevel?: number;
  readonly osVersion?: string;
  readonly osVersionSource?: 'native' | 'android-api-level';
}

/**
 * Entries are found by level minus this number, so an older version put at the front of the table
 * must lower it too.
 */
const FIRST_LEVEL = 21;
/** By API level, from the first on. */
const ANDROID_VERSIONS = '5.0 5.1 6.0 7.0 7.1 8.0 8.1 9 10 11 12 12L 13 14 15 16 17'.split(' ');

const isLevel = (value: unknown): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= FIRST_LEVEL && value <= 1000;

/** Some devices give their API level where their release should stand. */
export function mobileOsMetadata(platform: string, release: unknown, apiLevel?: unknown): OsMetadata {
  const text = typeof release === 'string' || typeof release === 'number' ? String(release).trim() : '';
  const isVersion = /^\d{1,2}(\.\d{1,3}){0,3}$/.test(text);
  const asStated = { osVersion: text, osVersionSource: 'native' } as const;
  if (platform === 'ios' || platform === 'ios-webview') return isVersion ? asStated : {};
  if (platform !== 'android' && platform !== 'android-webview') return {};

  // The level passed in wins. Release text stands in for it only if it is all digits and within 21
  // to 1000.
  const androidApiLevel = [apiLevel, /^\d+$/.test(text) ? Number(text) : null].find(isLevel);
  // '14' at level 34 is kept as stated. '34' at level 34 is the level itself and goes on to the
  // table, where entry 13 is '14'.
  if (isVersion && Number(text) !== androidApiLevel) return withoutAbsent({ androidApiLevel, ...asStated });
  if (androidApiLevel === undefined) return {};
  const osVersion = ANDROID_VERSIONS[androidApiLevel - FIRST_LEVEL];
  return osVersion ? { androidApiLevel, osVersion, osVersionSource: 'android-api-level' } : { androidApiLevel };
}
