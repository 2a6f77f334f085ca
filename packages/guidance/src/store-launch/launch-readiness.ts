// No caller in the app.
import { trimmedText } from '@brivel/core/values';

/** A fact that nobody knows yet is left out or null; false is an answer. */
export type Fact = boolean | null;

/**
 * Every field may be left out, so a caller passes just what it knows. Several pairs work as answer
 * and fallback: `hasStoreProfile` before `hasStore`, `requiresCardReader` before `hasCardReader`,
 * `usesPhysicalCashDrawer` before `hasCashDrawerTest`.
 */
export interface StoreLaunchFacts {
  readonly businessType?: string | null;
  readonly hasStoreProfile?: Fact;
  readonly hasStore?: Fact;
  readonly hasStation?: Fact;
  readonly hasOrderDefaults?: Fact;
  readonly hasUsablePaymentMethod?: Fact;
  readonly stripeSetupComplete?: Fact;
  readonly canAcceptPayments?: Fact;
  readonly requiresCardReader?: Fact;
  readonly hasCardReader?: Fact;
  readonly cardReaderTestPassed?: Fact;
  readonly requiresReceiptPrinter?: Fact;
  readonly hasReceiptPrinter?: Fact;
  readonly receiptPrinterTestPassed?: Fact;
  readonly usesPhysicalCashDrawer?: Fact;
  readonly hasCashDrawerTest?: Fact;
  readonly hasDrawer?: Fact;
  readonly physicalCashDrawerTestPassed?: Fact;
  readonly requiresCannabisCompliance?: Fact;
  readonly hasDav2iSetup?: Fact;
}

/**
 * Of these only 'ready' counts towards opening; 'configured' stands for a device that is there but
 * whose test has not passed.
 */
export type StoreLaunchStatus = 'ready' | 'configured' | 'needs_setup' | 'optional' | 'needs_attention' | 'test_failed';
export type StoreLaunchStepKey =
  | 'storeProfile'
  | 'payments'
  | 'cardReader'
  | 'receiptPrinter'
  | 'cashDrawer'
  | 'orderBasics'
  | 'cannabisCompliance';

export interface StoreLaunchStep {
  readonly key: StoreLaunchStepKey;
  readonly title: string;
  readonly plainTitle: string;
  readonly description: string;
  readonly actionLabel: string;
  readonly status: StoreLaunchStatus;
  readonly required: boolean;
}

export interface StoreLaunchReadiness {
  readonly businessType: string;
  readonly isCannabis: boolean;
  /** Of the required steps. */
  readonly readyCount: number;
  /**
   * At least three, because the store profile, payments and order basics are required of every
   * store.
   */
  readonly requiredCount: number;
  readonly readyToOpen: boolean;
  readonly steps: readonly StoreLaunchStep[];
}

/**
 * Gives one spelling to compare with, so ' CANNABIS ' becomes 'cannabis'. A value that leaves no
 * text becomes 'unknown', which keeps the result from being empty.
 */
export const launchBusinessType = (value: unknown): string => trimmedText(value).toLowerCase() || 'unknown';
/**
 * Compares the whole normalised text, so a longer phrase that merely contains the word does not
 * match.
 */
export const isStoreLaunchCannabis = (value: unknown): boolean => launchBusinessType(value) === 'cannabis';

type Standing = Pick<StoreLaunchStep, 'status' | 'required'>;

/**
 * For steps that no store can skip: an unknown fact leaves them at 'needs_setup', just as false
 * does.
 */
const mustBe = (isReady?: Fact): Standing => ({ status: isReady ? 'ready' : 'needs_setup', required: true });

/**
 * Grades a device in three stages: no device gives 'needs_setup', a device without a passed test
 * 'configured', a passed test 'ready'.
 */
function deviceStanding(isRequired?: Fact, exists?: Fact, testPassed?: Fact): Standing {
  // Comes first, so a device that is not needed stays optional whatever its other facts say. An
  // unknown need counts as no need.
  if (!isRequired) return { status: 'optional', required: false };
  // A passed test is enough by itself: when `testPassed` is true the result is 'ready', whether or
  // not `exists` is known.
  return exists && !testPassed ? { status: 'configured', required: true } : mustBe(testPassed);
}

/**
 * Settles first which devices are needed, then writes the steps in a fixed order. The texts are
 * constant except for a few that follow the business type or a fact.
 */
function launchSteps(facts: StoreLaunchFacts, isCannabis: boolean): StoreLaunchStep[] {
  // A known `hasUsablePaymentMethod` is final, so false beats `canAcceptPayments` true. Without it
  // either of the two other facts will do: `stripeSetupComplete` false with `canAcceptPayments`
  // true still gives ready.
  const paymentsReady = facts.hasUsablePaymentMethod ?? (facts.stripeSetupComplete || facts.canAcceptPayments);
  // A cannabis store never needs a reader, even with `requiresCardReader` true. Elsewhere, if the
  // need is not stated, a reader that is present counts as needed and so has to pass its test.
  const needsReader = !isCannabis && (facts.requiresCardReader ?? facts.hasCardReader);
  // A stated false wins over a printer that exists, and the step is then optional. If nothing is
  // stated, having a printer makes its test required.
  const needsPrinter = facts.requiresReceiptPrinter ?? facts.hasReceiptPrinter;
  // Falls back on `hasCashDrawerTest`, not on `hasDrawer`. With the use unknown,
  // `hasCashDrawerTest` true and `hasDrawer` left out, the drawer is required and stands at
  // 'needs_setup'.
  const needsDrawer = facts.usesPhysicalCashDrawer ?? facts.hasCashDrawerTest;
  const steps: StoreLaunchStep[] = [
    {
      key: 'storeProfile',
      title: 'Store profile',
      plainTitle: 'Tell Brivel where this store is',
      description: 'Business name, address, phone, and the first manager PIN are saved.',
      actionLabel: 'Review store details',
      ...mustBe(facts.hasStoreProfile ?? facts.hasStore),
    },
    {
      key: 'payments',
      title: 'Payments',
      plainTitle: 'Enable permitted payment methods',
      description: isCannabis
        ? 'Review the payment methods permitted for this cannabis checkout channel.'
        : 'Review cash and configured providers permitted for this store and checkout channel.',
      actionLabel: paymentsReady ? 'Review payments' : 'Set up payment methods',
      ...mustBe(paymentsReady),
    },
    {
      key: 'cardReader',
      title: 'Card reader',
      plainTitle: 'Connect the counter card reader',
      description: 'Pair the Stripe reader, including S700 Android readers, and run a connection test.',
      actionLabel: 'Set up card reader',
      ...deviceStanding(needsReader, facts.hasCardReader, facts.cardReaderTestPassed),
    },
    {
      key: 'receiptPrinter',
      title: 'Receipt printer',
      plainTitle: 'Print customer receipts',
      description: 'Use a supported printer connection and verify an actual test receipt on this register.',
      actionLabel: 'Set up printer',
      ...deviceStanding(needsPrinter, facts.hasReceiptPrinter, facts.receiptPrinterTestPassed),
    },
    {
      key: 'cashDrawer',
      title: 'Cash drawer',
      plainTitle: 'Open the cash drawer',
      description: 'Confirm the drawer is plugged into the receipt printer and opens from Brivel.',
      actionLabel: 'Test cash drawer',
      ...deviceStanding(needsDrawer, facts.hasDrawer, facts.physicalCashDrawerTestPassed),
    },
    {
      key: 'orderBasics',
      title: 'Order basics',
      plainTitle: 'Take the first order',
      description: 'Store, register, drawer, order types, taxes, and receipt defaults are ready.',
      actionLabel: 'Finish register setup',
      ...mustBe(facts.hasOrderDefaults ?? (facts.hasStore && facts.hasStation)),
    },
  ];
  // Only an explicit false leaves the step out; null or a missing fact still demands it of a
  // cannabis store.
  if (isCannabis && facts.requiresCannabisCompliance !== false) {
    // The step is added only when it applies, not marked optional, so readers of the list must
    // expect it to be missing.
    steps.push({
      key: 'cannabisCompliance',
      title: 'Cannabis compliance',
      plainTitle: 'Connect DAV2I',
      description: 'Activate New Mexico RLD compliance for this store before cannabis checkout.',
      actionLabel: facts.hasDav2iSetup ? 'Review DAV2I setup' : 'Set up DAV2I',
      ...mustBe(facts.hasDav2iSetup),
    });
  }
  return steps;
}

/**
 * Derives everything from the facts passed in. The business type is normalised once and returned
 * in that form, so the setup checklist can fall back on it.
 */
export function buildStoreLaunchReadiness(facts: StoreLaunchFacts): StoreLaunchReadiness {
  const businessType = launchBusinessType(facts.businessType);
  const isCannabis = isStoreLaunchCannabis(businessType);
  const steps = launchSteps(facts, isCannabis);
  // Optional steps leave both counts, so a device that the store does without cannot hold back
  // opening.
  const required = steps.filter((step) => step.required);
  // A 'configured' device is not counted. With five required steps and an untested printer the
  // count is 4 of 5, and the store is not ready to open.
  const readyCount = required.filter(({ status }) => status === 'ready').length;
  return {
    businessType,
    isCannabis,
    readyCount,
    requiredCount: required.length,
    readyToOpen: readyCount === required.length,
    steps,
  };
}
