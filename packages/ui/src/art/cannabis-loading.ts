/*
 * Builds the addresses of the ten loading pictures from the build's base address and picks one at
 * random for a view. The hook hands it over as image props, and its null tells the caller to draw
 * something else.
 */
import { buildSettings, isCannabisBusinessType } from '@brivel/core';
import { clamp } from '@brivel/core/values';
import { useState } from 'react';

export const CANNABIS_LOADING_ICON_BASE = buildSettings.CANNABIS_LOADING_ICON_BASE;

export const CANNABIS_LOADING_ICON_URLS: readonly string[] = [
  '01_watering_256.webp',
  '02_weighing_256.webp',
  '03_trimming_256.webp',
  '04_packing_256.webp',
  '05_clipboard_256.webp',
  '06_rolling_256.webp',
  '07_delivery_256.webp',
  '08_quality_256.webp',
  '09_growing_256.webp',
  '10_waiting_256.webp',
].map((file) => `${CANNABIS_LOADING_ICON_BASE}/assets/loading_icons_transparent_pack/webp_256/${file}`);

export function pickRandomCannabisLoadingIcon(random: () => number = Math.random): string {
  const count = CANNABIS_LOADING_ICON_URLS.length;
  // Math.random stays below 1, but a passed-in source may not, so the index is clamped to the
  // list.
  return CANNABIS_LOADING_ICON_URLS[clamp(Math.floor(random() * count), 0, count - 1)] ?? '';
}

export const isCannabisLoadingBusinessType = isCannabisBusinessType;

/** One picture for the life of a view, as an image's props. Null in a build without the pictures, and after a failure. */
export function useCannabisLoadingPicture() {
  // The initializer runs once per mount, so a rerender doesn't swap the picture.
  const [uri] = useState(() => pickRandomCannabisLoadingIcon());
  const [failed, setFailed] = useState(false);
  if (failed || !CANNABIS_LOADING_ICON_BASE) return null;
  return {
    source: { uri },
    resizeMode: 'contain',
    'aria-label': 'Cannabis loading animation',
    // The failure is remembered in the view's state, so the next render returns null and the
    // picture stays away until a new mount.
    onError: () => setFailed(true),
  } as const;
}
