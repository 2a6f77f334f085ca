import {
  brivelApi,
  CLIENT_PLATFORM_NAME,
  type FailureReport,
  fileFailureReport,
  type KovraBugRecord,
  logMobileKovraBug,
  type StripeDeclineRecord,
} from '@brivel/api';
import { getActiveCashierSession, mobileFailureVersion } from '@brivel/core';
import { isFiniteNumber, textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { firstText, type StripePaymentIssue, withStackTrace } from './payment-issue';

const FEATURE = 'stripe-terminal-offline';
const REPORTER = 'mobile-stripe-payment-logger';
const READER_BINDING = 'stripe-terminal-react-native';

const orderIn = (metadata: UnknownRecord) => metadata.brivel_order_id ?? metadata.orderId;
const storeIn = (metadata: UnknownRecord) => metadata.brivel_store_id ?? metadata.storeId;

function idsIn(metadata: UnknownRecord) {
  const numberOrNull = (id: unknown) => (isFiniteNumber(id) ? id : null);
  return { orderId: numberOrNull(orderIn(metadata)), storeId: numberOrNull(storeIn(metadata)) };
}

function codesOf({
  code,
  declineCode,
  adviceCode,
  networkDeclineCode,
  networkAdviceCode,
  isSoft,
  logLevel,
}: StripePaymentIssue) {
  return { code, declineCode, adviceCode, networkDeclineCode, networkAdviceCode, isSoft, logLevel };
}

/** Named one by one, so that neither the raw failure nor the card holder's facts ever leave. */
function accountOf(issue: StripePaymentIssue) {
  const { kind, title, detail, advice, paymentIntentId, paymentIntentStatus, code, nativeErrorCode, underlyingError } =
    issue;
  return { kind, title, detail, advice, paymentIntentId, paymentIntentStatus, code, nativeErrorCode, underlyingError };
}

const fullAccountOf = (issue: StripePaymentIssue) => ({
  ...accountOf(issue),
  ...codesOf(issue),
  message: issue.message,
  outcome: issue.outcome,
  rawOmitted: true,
});

function declineRecord(source: string, issue: StripePaymentIssue, metadata: UnknownRecord): StripeDeclineRecord {
  const { paymentIntentId } = issue;
  const outcome = issue.outcome ?? {};
  const subject = paymentIntentId ?? textOf(orderIn(metadata) ?? 'unknown');
  return {
    eventKey: ['client', subject, source, issue.declineCode ?? issue.code ?? 'declined'].join(':').slice(0, 191),
    source,
    ...idsIn(metadata),
    paymentIntentId,
    ...codesOf(issue),
    outcomeType: firstText(outcome.type),
    outcomeReason: firstText(outcome.reason),
    riskLevel: firstText(outcome.risk_level, outcome.riskLevel),
    networkStatus: firstText(outcome.network_status, outcome.networkStatus),
  };
}

function failureReport(source: string, issue: StripePaymentIssue, metadata: UnknownRecord): FailureReport {
  const { tenantName, stationId, cashierId, cashierName } = getActiveCashierSession();
  return {
    ...idsIn(metadata),
    tenant: tenantName,
    stationId,
    trigger: source,
    source: 'mobile-stripe-payment',
    reason: issue.code ?? 'STRIPE_TERMINAL_PAYMENT_FAILED',
    message: [issue.message, issue.detail, issue.advice].filter(Boolean).join(' | '),
    transport: READER_BINDING,
    online: true,
    deskshell: false,
    ...mobileFailureVersion(),
    context: { platform: CLIENT_PLATFORM_NAME, ...accountOf(issue), stack: issue.stackTrace, cashierId, cashierName },
  };
}

function bugRecord(source: string, issue: StripePaymentIssue, metadata: UnknownRecord): KovraBugRecord {
  return {
    featureArea: FEATURE,
    title: `Mobile Stripe ${issue.kind.replaceAll('_', ' ')}: ${issue.title}`,
    description: issue.message,
    stepsToReproduce: source,
    expectedVsActual:
      'Expected: mobile Stripe payment flow completes or returns a handled decline. Actual: reader/payment error interrupted checkout.',
    severity: issue.kind === 'reader_error' ? 'CRITICAL' : 'HIGH',
    status: 'NEW',
    // The tracker groups its entries by these names.
    affectedComponents: ['apps/mobile/src/app/payments/stripePaymentError', 'Stripe Terminal mobile payments'],
    linkedActiveFeature: FEATURE,
    resolutionPlan:
      'Inspect Stripe Terminal payload, reader/session state, offline mode state, and backend payment logs; document root cause and add regression coverage before marking fixed.',
    estimatedEffort: 'Triage',
    assignedAgentRole: 'payment/mobile-integration',
    note: 'Automatically logged from mobile Stripe payment issue normalization.',
    runtimeError: true,
    stackTrace: issue.stackTrace,
    runtimeContext: { scope: source, ...fullAccountOf(issue), metadata },
    reportedBy: REPORTER,
    createdBy: REPORTER,
  };
}

/** A decline is counted by the service; anything else is filed as a fault. Returns at once and never fails. */
export function logStripePaymentIssue(source: string, given: StripePaymentIssue, metadata: UnknownRecord = {}): void {
  const issue = withStackTrace(given, source, given.code ?? given.nativeErrorCode ?? given.message);
  device.log.warn(`[Stripe payment] ${source}`, {
    ...fullAccountOf(issue),
    stackTrace: issue.stackTrace,
    brivel_order_id: orderIn(metadata),
    brivel_store_id: storeIn(metadata),
  });

  if (issue.kind === 'declined') {
    // Only a statistic is lost, and the cashier has a customer waiting.
    brivelApi.payments.recordStripeDecline(declineRecord(source, issue, metadata)).catch(() => undefined);
    return;
  }
  fileFailureReport(failureReport(source, issue, metadata));
  logMobileKovraBug(bugRecord(source, issue, metadata));
}

/** What the cashier can send to support. */
export function formatStripePaymentIssueDiagnostics(
  scope: string,
  issue: StripePaymentIssue,
  metadata: UnknownRecord = {},
): string {
  const facts = {
    Scope: scope,
    Kind: issue.kind,
    Message: issue.message,
    Code: issue.code,
    'Native code': issue.nativeErrorCode,
    Detail: issue.detail,
    Advice: issue.advice,
    'Underlying code': issue.underlyingError?.code,
    'Underlying message': issue.underlyingError?.message,
    Order: textOf(orderIn(metadata)),
    Store: textOf(storeIn(metadata)),
    PaymentIntent: issue.paymentIntentId,
  };
  return [
    'Brivel Stripe Terminal diagnostics',
    ...Object.entries(facts).flatMap(([label, value]) => (value ? [`${label}: ${value}`] : [])),
    '',
    'Stack trace:',
    issue.stackTrace ?? '(The native SDK did not provide a stack trace.)',
  ].join('\n');
}
