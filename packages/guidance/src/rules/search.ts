/*
 * Keeps the guides, in their given order, whose id or texts in the chosen language contain every
 * word of the query. Parts of words match too.
 */
import type { GuideDefinition } from '@brivel/records';
import { guidanceText } from './guidance-text';

/** "Báscula" is found as "bascula". */
const fold = (text: string): string =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');

export function searchGuides(guides: readonly GuideDefinition[], query: string, locale: string): GuideDefinition[] {
  // Outer spaces leave empty strings, which are dropped. A blank query thus has no words and keeps
  // every guide.
  const words = fold(query).split(/\s+/).filter(Boolean);
  return guides.filter(({ id, title, summary, keywords }) => {
    const text = fold([id, ...[title, summary, keywords].map((part) => guidanceText(part, locale))].join(' '));
    return words.every((word) => text.includes(word));
  });
}
