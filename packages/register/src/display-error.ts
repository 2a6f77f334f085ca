import { errorMessage } from '@brivel/core/values';

export function getDisplayError(error: unknown): string {
  return errorMessage(error, 'Restaurant POS request failed.');
}
