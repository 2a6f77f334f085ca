/**
 * Gives each listed Stripe decline code the words for the cashier, the advice beside them, a retry
 * verdict and a log level. Rows come from two small builders, or share one sensitive policy that
 * reads like an ordinary refusal. stripeDeclinePolicy looks a trimmed, lower-cased code up here,
 * so a key in any other form would not be found by it. It returns a sensitive policy untouched,
 * and may lay the issuer's advice over a copy of any other.
 */
export interface StripeDeclinePolicy {
  /** The same card may succeed on a retry. */
  readonly isSoft: boolean;
  /**
   * Issuer advice does not replace this. With insufficient_funds and the advice try_again_later,
   * the cashier still reads that funds are insufficient, next to the retry text.
   */
  readonly userMessage: string;
  readonly suggestedAction: string;
  /**
   * Follows the row's builder, except that the advice do_not_try_again raises it to 'warn'. Advice
   * that makes a hard row soft leaves it at 'warn'.
   */
  readonly logLevel: 'info' | 'warn';
  /** It points to fraud, or to a lost or stolen card: the person holding the card must not learn why. */
  readonly sensitive: boolean;
}

/**
 * Used by the rows below and also by stripeDeclinePolicy, which takes retry, confirmDetails and
 * anotherCard for issuer advice. Rewording one of those three changes both uses.
 */
export const ADVICE = {
  retry: 'Try the payment again. If it is declined again, use another payment method.',
  askIssuer: 'Ask the customer to use another payment method or contact their card issuer.',
  checkEarlierPayment: 'Check whether the earlier payment succeeded before trying again.',
  confirmDetails: 'Confirm the card details and try again, or use another payment method.',
  retryPin: 'Try again with the correct PIN or use another payment method.',
  anotherCard: 'Ask the customer for another card or payment method.',
  anotherReader: 'Try again using a supported card reader or use another payment method.',
  verifyPin: 'Try again with PIN verification or use another payment method.',
  authenticateWallet: 'Authenticate on the mobile device and tap again.',
} as const;

/**
 * Names no reason. Because ordinary rows such as do_not_honor use it too, seeing it does not give
 * away a sensitive decline.
 */
const NOT_APPROVED = 'The card could not be approved.';

/**
 * For declines where the same card may still work. Issuer advice can turn the result hard later,
 * since the row is not sensitive.
 */
function soft(userMessage: string, suggestedAction: string): StripeDeclinePolicy {
  return { isSoft: true, userMessage, suggestedAction, logLevel: 'info', sensitive: false };
}

/**
 * For declines where the same card should not be retried, unless issuer advice says otherwise:
 * expired_card with confirm_card_data comes out soft, with the confirmDetails text.
 */
function hard(userMessage: string, suggestedAction: string): StripeDeclinePolicy {
  return { isSoft: false, userMessage, suggestedAction, logLevel: 'warn', sensitive: false };
}

/**
 * Differs from the generic_decline row only in the sensitive flag, so stolen_card and
 * generic_decline show the cashier the same two sentences. The flag also keeps issuer advice from
 * altering them.
 */
const SENSITIVE: StripeDeclinePolicy = { ...hard(NOT_APPROVED, ADVICE.anotherCard), sensitive: true };

/**
 * Chosen before the decline code is even looked up, so a blocked payment shows the plain refusal
 * whatever code came with it.
 */
export const STRIPE_RADAR_BLOCK_POLICY: StripeDeclinePolicy = { ...SENSITIVE };

/**
 * Stands in for a null, empty or unlisted code. Being sensitive, it ignores issuer advice: an
 * unlisted code with try_again_later stays hard.
 */
export const STRIPE_UNKNOWN_DECLINE_POLICY: StripeDeclinePolicy = { ...SENSITIVE };

/**
 * The type promises a policy for every string, but an unlisted code has none, so check for an own
 * key before reading, as rowOf does.
 */
export const STRIPE_DECLINE_POLICIES: Readonly<Record<string, StripeDeclinePolicy>> = {
  authentication_required: soft('The card requires additional authentication.', ADVICE.retry),
  authentication_not_handled: soft('The required card authentication was not completed.', ADVICE.retry),
  approve_with_id: soft(NOT_APPROVED, ADVICE.retry),
  call_issuer: soft(NOT_APPROVED, ADVICE.askIssuer),
  card_velocity_exceeded: soft('The card has reached a transaction limit.', ADVICE.askIssuer),
  do_not_honor: soft(NOT_APPROVED, ADVICE.askIssuer),
  duplicate_transaction: soft('A similar payment was submitted recently.', ADVICE.checkEarlierPayment),
  incorrect_address: soft('The billing address is incorrect.', ADVICE.confirmDetails),
  incorrect_cvc: soft('The card security code is incorrect.', ADVICE.confirmDetails),
  incorrect_number: soft('The card number is incorrect.', ADVICE.confirmDetails),
  incorrect_pin: soft('The PIN is incorrect.', ADVICE.retryPin),
  incorrect_zip: soft('The billing postal code is incorrect.', ADVICE.confirmDetails),
  insufficient_funds: soft('The card has insufficient funds.', ADVICE.anotherCard),
  invalid_cvc: soft('The card security code is invalid.', ADVICE.confirmDetails),
  invalid_expiry_month: soft('The card expiration month is invalid.', ADVICE.confirmDetails),
  invalid_expiry_year: soft('The card expiration year is invalid.', ADVICE.confirmDetails),
  invalid_number: soft('The card number is invalid.', ADVICE.confirmDetails),
  invalid_pin: soft('The PIN is invalid.', ADVICE.retryPin),
  issuer_not_available: soft('The card issuer is temporarily unavailable.', ADVICE.retry),
  new_account_information_available: soft(NOT_APPROVED, ADVICE.askIssuer),
  no_action_taken: soft(NOT_APPROVED, ADVICE.retry),
  offline_pin_required: soft('The card requires an offline PIN.', ADVICE.anotherReader),
  online_or_offline_pin_required: soft('The card requires PIN verification.', ADVICE.verifyPin),
  processing_error: soft('The card could not be processed.', ADVICE.retry),
  reenter_transaction: soft('The transaction needs to be entered again.', ADVICE.retry),
  try_again_later: soft('The card issuer asked for the payment to be retried later.', ADVICE.retry),
  withdrawal_count_limit_exceeded: soft('The card has reached a transaction limit.', ADVICE.anotherCard),
  mobile_device_authentication_required: soft('The mobile wallet requires authentication.', ADVICE.authenticateWallet),
  card_not_supported: hard('This card does not support this type of purchase.', ADVICE.anotherCard),
  currency_not_supported: hard('This card does not support the selected currency.', ADVICE.anotherCard),
  expired_card: hard('The card has expired.', ADVICE.anotherCard),
  fraudulent: SENSITIVE,
  generic_decline: hard(NOT_APPROVED, ADVICE.anotherCard),
  invalid_account: hard(NOT_APPROVED, ADVICE.askIssuer),
  invalid_amount: hard('The card does not allow this payment amount.', ADVICE.askIssuer),
  lost_card: SENSITIVE,
  merchant_blacklist: SENSITIVE,
  not_permitted: hard(NOT_APPROVED, ADVICE.askIssuer),
  pickup_card: SENSITIVE,
  pin_try_exceeded: hard('The card PIN retry limit was exceeded.', ADVICE.anotherCard),
  restricted_card: hard(NOT_APPROVED, ADVICE.askIssuer),
  revocation_of_all_authorizations: hard(NOT_APPROVED, ADVICE.askIssuer),
  revocation_of_authorization: hard(NOT_APPROVED, ADVICE.askIssuer),
  security_violation: SENSITIVE,
  service_not_allowed: hard(NOT_APPROVED, ADVICE.askIssuer),
  stolen_card: SENSITIVE,
  stop_payment_order: hard(NOT_APPROVED, ADVICE.askIssuer),
  testmode_decline: hard('The test card was declined.', ADVICE.anotherCard),
  transaction_not_allowed: hard(NOT_APPROVED, ADVICE.askIssuer),
  do_not_try_again: hard(NOT_APPROVED, ADVICE.anotherCard),
};
