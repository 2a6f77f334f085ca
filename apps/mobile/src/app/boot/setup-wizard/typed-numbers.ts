// The service stores what it can't read as 0, so the usual ways of writing a number are put into its form first.

/** "8,25" and "8.25 %" are both 8.25. */
export function plainRate(typed: string): string {
  return typed.replace(/[\s%$]/g, '').replace(/,/g, '.');
}

/** As a rate, but a comma before exactly three digits separates thousands. */
export function plainAmount(typed: string): string {
  return plainRate(typed.replace(/\s/g, '').replace(/,(?=\d{3}(?!\d))/g, ''));
}
