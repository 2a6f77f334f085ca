// No caller in the app.
import { trimmedText } from '@brivel/core/values';

/** "READY_FOR_PAYMENT" is "Ready For Payment". */
export function readableStatus(code: string | null | undefined): string {
  const words = trimmedText(code).replace(/[_-]+/g, ' ').toLowerCase();
  return words ? words.replace(/\b\w/g, (letter) => letter.toUpperCase()) : 'Unknown';
}
