/** A picture that left something out would pass for the label, so whatever isn't understood ends the drawing. */
export function refuse(what: string): never {
  throw new Error(`Local label preview cannot render ${what}.`);
}
