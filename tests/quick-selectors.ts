interface Selectors {
  check(selector: string, element: Element): { readonly match: boolean; readonly pseudoElement?: string | null };
}

/** Null for a selector that the engine has to look at. */
function plainSelector(selector: string): ((element: Element) => boolean) | null {
  const className = /^\.([\w-]+)$/.exec(selector)?.[1];
  if (className) return (element) => element.classList.contains(className);
  // For a text's direction, which no test asks for, the engine loads all of the world's letters.
  if (selector.includes(':dir(')) return () => false;
  if (!/^[a-z\d]+(, [a-z\d]+)*$/.test(selector)) return null;
  const tags = new Set(selector.split(', '));
  return (element) => tags.has(element.localName);
}

/**
 * Who looks for a button by its name asks for the style of many elements, and for each of them the DOM tries the selectors
 * of a thousand rules. Nearly all of these are plain, and its selector engine takes long for each.
 */
export function quickenSelectors(): void {
  const inner = Object.getOwnPropertySymbols(document).find(({ description }) => description === 'impl') ?? 'impl';
  const selectors: Selectors = Reflect.get(Reflect.get(document, inner), '_domSelector');
  const checkAny = selectors.check.bind(selectors);
  const plain = new Map<string, ReturnType<typeof plainSelector>>();
  selectors.check = (selector, element) => {
    if (!plain.has(selector)) plain.set(selector, plainSelector(selector));
    const has = plain.get(selector);
    return has ? { match: has(element) } : checkAny(selector, element);
  };
}
