// No caller in the app.
import { asRecord, errorMessage, isPositiveId } from '@brivel/core/values';
import { hasHttpStatus, type ApiClient } from '../../client';
import { NO_KEY } from '../support';

/** Makes the signed-in session select the store whose marketing is about to be opened. */
export async function synchronizeMarketingStore(client: ApiClient, storeId: number | null | undefined): Promise<void> {
  // Null, 0 and 1.5 stop here, before a request is made.
  if (!isPositiveId(storeId)) throw new Error('Choose a restaurant before opening Marketing.');

  let reply: unknown;
  try {
    reply = await client.post('dashboard/auth/store/select', { storeId }, { domain: 'auth', ...NO_KEY });
  } catch (error) {
    // A denial shows as status 403 or as a code inside the message of another status. Other
    // failures are passed on unchanged.
    const denied = hasHttpStatus(error, 403) || errorMessage(error, '').includes('STORE_ACCESS_DENIED');
    if (!denied) throw error;
    throw new Error('Your account cannot access this restaurant. Choose an allowed restaurant and retry.', {
      cause: error,
    });
  }
  // A reply without an error is not enough: it must name the same store, so store 4 for 3, or
  // none, fails.
  if (asRecord(reply).selectedStoreId !== storeId)
    throw new Error('Could not confirm your selected restaurant. Select it again and retry.');
}
