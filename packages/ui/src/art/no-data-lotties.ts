import type { IconName } from '../icons/icon-paths';
import type { Motion } from './loop.types';

/** A card with a drawing that moves on a disc, and two small things beside it. */
export interface NoDataAnimation {
  readonly icon: IconName;
  readonly companions: readonly [IconName, IconName];
  readonly motion: Motion;
  /** One loop at normal speed. */
  readonly durationMs: number;
}

// Any of them may stand in any list of any business, so none shows a particular trade.
export const NO_DATA_LOTTIES: readonly [NoDataAnimation, ...NoDataAnimation[]] = [
  { icon: 'bag', companions: ['tag', 'plus'], motion: 'sway', durationMs: 4800 },
  { icon: 'receipt', companions: ['sparkle', 'coins'], motion: 'float', durationMs: 4500 },
  { icon: 'box', companions: ['search', 'tag'], motion: 'float', durationMs: 5100 },
  { icon: 'cart', companions: ['plus', 'sparkle'], motion: 'drift', durationMs: 4800 },
  { icon: 'search', companions: ['list', 'sparkle'], motion: 'drift', durationMs: 5400 },
  { icon: 'inbox', companions: ['sparkle', 'document'], motion: 'float', durationMs: 4800 },
  { icon: 'tag', companions: ['star', 'bag'], motion: 'sway', durationMs: 4200 },
  { icon: 'store', companions: ['sun', 'bag'], motion: 'breathe', durationMs: 5400 },
  { icon: 'clipboard', companions: ['edit', 'star'], motion: 'sway', durationMs: 5100 },
  { icon: 'register', companions: ['receipt', 'coins'], motion: 'breathe', durationMs: 4800 },
  { icon: 'layers', companions: ['plus', 'box'], motion: 'float', durationMs: 4200 },
];

export function pickRandomNoDataLottie(): NoDataAnimation {
  return NO_DATA_LOTTIES[Math.floor(Math.random() * NO_DATA_LOTTIES.length)] ?? NO_DATA_LOTTIES[0];
}
