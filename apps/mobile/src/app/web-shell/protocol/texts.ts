/** More than white space. Never turns the value into a text: an object from the page can refuse that by throwing. */
export const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

export const stringOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

export const isAbsentOrShortString = (value: unknown, most: number): boolean =>
  value === undefined || (typeof value === 'string' && value.length <= most);
