import type { ReaderPaymentIntent } from '@brivel/device';

export const isApproved = ({ status }: ReaderPaymentIntent) => status === 'succeeded' || status === 'requiresCapture';
export const lacksCard = ({ status }: ReaderPaymentIntent) =>
  status === 'requiresPaymentMethod' || status === 'requiresConfirmation';
export const idOf = (intent: ReaderPaymentIntent) => intent.stripeId || intent.id || null;
