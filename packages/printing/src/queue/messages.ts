/**
 * Holds the fixed sentences that end up in a job's lastError or in a result. The interrupted
 * sentence is also a marker: wasInterrupted compares lastError with it, so jobs stored under
 * another wording would not be recognised.
 */
export const QUEUE_MESSAGES = {
  ownerChanged:
    'The account or register changed. Reprint this order from its saved order details on the current register.',
  interrupted:
    'Delivery could not be confirmed after the app stopped. Check the printer, then reprint from the saved order if needed.',
  earlierSession:
    'This print job belongs to an earlier sign-in session. Reprint it from the saved order on the current register.',
  attemptRefused:
    'This print job is already running or needs review. Check the printer and use the saved order to reprint.',
  alreadyDone: 'Print job already completed.',
  nothingToRetry: 'No additional print was sent. Jobs may still be printing or waiting to retry.',
} as const;
