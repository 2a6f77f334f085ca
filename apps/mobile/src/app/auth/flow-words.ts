import { activeLanguage, type Texts } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';

/** A table's texts in the language of this moment, for code outside React. */
export function words<Table>(texts: Texts<Table>): Table {
  return texts[activeLanguage()];
}

/** The failure's own message, unless it is too long to be a sentence meant for people. */
export function briefMessage(error: unknown, shorterThan: number, fallback: string): string {
  const message = errorMessage(error, fallback);
  return message.length < shorterThan ? message : fallback;
}
