/*
 * Holds the fixed table of product tags and picks from it by id.
 */
import type { DemoProductTag } from '../state';

export const DEMO_PRODUCT_TAGS: readonly DemoProductTag[] = [
  { id: 1, code: 'PERFECT_HYBRID', displayName: 'Perfect Hybrid', color: '#7d6bc4', sortOrder: 10, active: true },
  { id: 2, code: 'SATIVA_LEANING', displayName: 'Sativa-Leaning', color: '#e9a23b', sortOrder: 20, active: true },
  { id: 3, code: 'INDICA_DOMINANT', displayName: 'Indica-Dominant', color: '#4f8c68', sortOrder: 30, active: true },
];

/** Copies of the tags with these ids, in the table's order. */
export function tagsWithIds(ids: readonly number[]): DemoProductTag[] {
  // Filtering the table rather than the ids drops unknown and repeated ids: 3, 1, 9 gives tags 1
  // and 3. Copies keep edits to a product's tags out of the shared table.
  return DEMO_PRODUCT_TAGS.filter((tag) => ids.includes(tag.id)).map((tag) => ({ ...tag }));
}
