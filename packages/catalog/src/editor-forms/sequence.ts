import { clamp, statedNumber } from '@brivel/core/values';

export interface Sequenced {
  readonly id: number;
  readonly sequence?: number | string | null;
}

const placeOf = (item: Sequenced): number => statedNumber(item.sequence) ?? Number.MAX_SAFE_INTEGER;

/** Items without a sequence come last. */
export function sortBySequence<Item extends Sequenced>(items: readonly Item[]): Item[] {
  return [...items].sort((a, b) => placeOf(a) - placeOf(b) || a.id - b.id);
}

/** `position` counts from 1. Every item is numbered anew, unless there is none with that id. No caller in the app. */
export function moveSequencedItemToPosition<Item extends Sequenced>(
  items: readonly Item[],
  itemId: number,
  position: number,
): Item[] {
  const sorted = sortBySequence(items);
  const moved = sorted.find((item) => item.id === itemId);
  if (!moved) return sorted;
  const reordered = sorted.filter((item) => item !== moved);
  reordered.splice(clamp(position - 1, 0, reordered.length), 0, moved);
  return reordered.map((item, index) => ({ ...item, sequence: index + 1 }));
}
