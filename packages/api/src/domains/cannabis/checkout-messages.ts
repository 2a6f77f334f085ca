import { mobileBuildConfig } from '@brivel/core';
import { asRecord, isRecord, parseJson, textOf } from '@brivel/core/values';

/** Checkout recognises an order whose outcome is unknown by this very text. */
export const CANNABIS_CHECKOUT_PENDING_MESSAGE =
  'We are checking this checkout with the state system. Please try again shortly; your order will be reused.';

// A build need not name a support address.
const SUPPORT_CONTACT = mobileBuildConfig.supportContactEmail || 'support';

export const CANNABIS_CHECKOUT_READINESS_MESSAGE = `Checkout is temporarily unavailable. Please try again shortly. If this continues, contact ${SUPPORT_CONTACT}.`;

const REVIEW_MESSAGE = 'Checkout has not completed. Please review the order before trying again.';

const PENDING_STATUSES = ['UNKNOWN', 'SUBMITTING', 'VOID_UNKNOWN', 'VOID_SUBMITTING'];

/** The regulator's answer is still out: the order may or may not have been dispensed. */
export function isPendingComplianceStatus(status: string | null | undefined): boolean {
  return PENDING_STATUSES.includes(status ?? '');
}

/** What the cashier is told about an order's status with the regulator. */
export function cannabisCheckoutStatusMessage(status: string | null | undefined, errorText?: string | null): string {
  if (isPendingComplianceStatus(status)) return CANNABIS_CHECKOUT_PENDING_MESSAGE;
  return safeMessage(errorText) ?? errorText ?? REVIEW_MESSAGE;
}

/** Puts the cashier's words on a failure whose outcome is unknown or whose store isn't ready; others pass unchanged. */
export async function withRldCheckoutMessage<Reply>(pending: Promise<Reply>): Promise<Reply> {
  try {
    return await pending;
  } catch (error) {
    const message = safeMessage(error);
    throw message ? new Error(message, { cause: error }) : error;
  }
}

function safeMessage(failure: unknown): string | null {
  const { code, message } = diagnostic(failure);
  if (code === 'RLD_OUTCOME_UNKNOWN' || message.includes('UNRESOLVED_PRODUCTION_ATTEMPTS'))
    return CANNABIS_CHECKOUT_PENDING_MESSAGE;
  if (code === 'RLD_STORE_NOT_READY' || message.includes('RLD_STORE_NOT_READY'))
    return CANNABIS_CHECKOUT_READINESS_MESSAGE;
  return null;
}

/** The code and message of an error or an error text, in upper case. What the service's reply says comes first. */
function diagnostic(failure: unknown): { code: string; message: string } {
  const own = asRecord(failure);
  const carried = own.responseJson ?? asRecord(own.response).data ?? own.responseBody ?? failure;
  const body = asRecord(typeof carried === 'string' ? parseJson(carried) : carried);
  const reply = isRecord(body.data) ? body.data : body;
  const code = reply.code ?? reply.errorCode ?? own.code;
  const message = reply.message ?? own.message ?? (typeof failure === 'string' ? failure : '');
  return { code: textOf(code).toUpperCase(), message: textOf(message).toUpperCase() };
}
