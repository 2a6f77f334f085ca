/** "#2563eb" gives "37, 99, 235". */
export function rgbComponents(hex: string): string {
  return [1, 3, 5].map((start) => parseInt(hex.slice(start, start + 2), 16)).join(', ');
}

/** A six-digit hex colour at an opacity between 0 and 1. */
export function withOpacity(hex: string, opacity: number): string {
  return `rgba(${rgbComponents(hex)}, ${opacity})`;
}
