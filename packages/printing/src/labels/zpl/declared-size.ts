/** What the first label of a text says of its own size, in the printer's dots; 0 where it says nothing. */
export function declaredSizeOf(zpl: string): { width: number; length: number } {
  return { width: Number(/\^PW(\d+)/i.exec(zpl)?.[1] ?? 0), length: Number(/\^LL(\d+)/i.exec(zpl)?.[1] ?? 0) };
}
