/*
 * Turns the facts about a store into its full list of setup tasks, each with texts, a link and a
 * standing. A standing comes from a fact of the checklist itself, from the launch step on the same
 * subject, or is fixed. Launch steps are looked up in the readiness that the facts carry, so that
 * has to be built first. The order of the rows matters beyond display, because the checklist
 * offers the first open required task as the next one to do. Nothing is kept between calls.
 */
import type { SetupChecklistFacts, SetupChecklistTask } from './checklist.types';
import type { Fact, StoreLaunchStep, StoreLaunchStepKey } from './launch-readiness';

/**
 * The two fields that depend on the facts, kept apart from the fixed texts so that a row can
 * spread them in together.
 */
type Standing = Pick<SetupChecklistTask, 'status' | 'required'>;

/**
 * A task with this standing stays out of the required count, so it neither lowers the percentage
 * nor holds back opening.
 */
const OPTIONAL: Standing = { status: 'optional', required: false };
/**
 * Null and undefined count like false here: a fact that nobody has answered leaves the task open.
 */
const mustBe = (isReady?: Fact): Standing => ({ status: isReady ? 'ready' : 'needs_setup', required: true });

/** Required here, even where the launch step is optional. */
function mustPass(step: StoreLaunchStep | undefined): Standing {
  // 'configured' means that the device exists but its test has not passed, which the checklist
  // calls 'needs_test'. Every status other than that and 'ready' ends as 'needs_setup', and so
  // does a missing step. A receipt printer whose step is 'optional' therefore still shows as a
  // required 'needs_setup'.
  return step?.status === 'configured' ? { status: 'needs_test', required: true } : mustBe(step?.status === 'ready');
}

/** For hardware that a store may do without. */
function asItsStep(step: StoreLaunchStep | undefined): Standing {
  // This has to come before mustPass, which would turn an optional card reader into a required
  // 'needs_setup'.
  if (!step || (step.status === 'optional' && !step.required)) return OPTIONAL;
  // The step's own flag comes after the spread so that it replaces the fixed true of mustPass. A
  // required reader without a passed test goes from 'configured' to 'needs_test' and stays
  // required.
  return { ...mustPass(step), required: step.required };
}

/**
 * The caller decides `isCannabis`, which picks the wording of several rows and whether the
 * compliance row is kept. Keys should stay unique, as callers find a row by its key.
 */
export function checklistTasks(facts: SetupChecklistFacts, isCannabis: boolean): SetupChecklistTask[] {
  // Gives undefined for a step that the readiness did not build, such as cannabisCompliance for a
  // retail store; the helpers above accept that.
  const step = (wanted: StoreLaunchStepKey) => facts.readiness.steps.find(({ key }) => key === wanted);
  // Where a fact and a step both speak for a task, the fact wins if it is known. With
  // `hasBusinessProfile` false the profile is open even if the storeProfile step is ready; with
  // null the step decides. For compliance only a false licence fact overrides the step: true or
  // null leaves the answer to DAV2I.
  const tasks: SetupChecklistTask[] = [
    {
      key: 'businessProfile',
      phase: 'account',
      title: 'Business profile',
      description: 'The business name, address, and phone printed on receipts and shown on your storefront.',
      actionLabel: 'Review business profile',
      href: '/settings/stores',
      ...mustBe(facts.hasBusinessProfile ?? step('storeProfile')?.status === 'ready'),
    },
    {
      key: 'ownerProfile',
      phase: 'account',
      title: 'Owner profile and PIN',
      description: 'A personal owner name and private 6-digit PIN for the person who runs the register.',
      actionLabel: 'Finish owner profile',
      href: '/owner-setup?return=%2Fstore-launch',
      ...mustBe(facts.hasOwnerProfile),
    },
    {
      key: 'storeRegister',
      phase: 'store',
      title: 'Store and register',
      description: 'Create the store, its first register station, cash drawer, order types, and cash defaults.',
      actionLabel: 'Set up store and register',
      href: '/workspace-setup?return=%2Fstore-launch',
      ...mustPass(step('orderBasics')),
    },
    {
      key: 'menu',
      phase: 'store',
      title: isCannabis ? 'Cannabis menu' : 'Menu',
      description: isCannabis
        ? 'Add at least one category and one active cannabis product so the register and storefront can sell it.'
        : 'Add at least one category and one active product so the register and storefront can sell it.',
      actionLabel: 'Build the menu',
      href: '/outlet',
      ...mustBe(facts.hasMenu && facts.hasMenuProducts),
    },
    {
      key: 'storeHours',
      phase: 'store',
      title: 'Store hours',
      description: 'Set the days and times guests can order, including the days you are closed.',
      actionLabel: 'Set store hours',
      href: facts.storeId ? `/settings/stores?hours=${facts.storeId}` : '/settings/stores?setup=new',
      ...mustBe(facts.hasStoreHours === true),
    },
    {
      key: 'salesTax',
      phase: 'money',
      title: 'Sales tax',
      description: isCannabis
        ? 'Save sales tax and any cannabis excise tax used at checkout.'
        : 'Save the sales tax rate used at checkout and on printed receipts.',
      actionLabel: 'Set sales tax',
      href: '/settings/tax',
      ...mustBe(facts.hasTax),
    },
    {
      key: 'payments',
      phase: 'money',
      title: 'Payment methods',
      description: isCannabis
        ? 'Review the payment methods permitted by the state for this dispensary checkout channel.'
        : 'Review cash and the card or provider methods this business will accept.',
      actionLabel: 'Review payments',
      href: '/settings/payment-methods',
      ...mustPass(step('payments')),
    },
    {
      key: 'receiptPrinter',
      phase: 'money',
      title: 'Receipt printer',
      description: 'Connect a supported customer receipt printer and print a test receipt on this register.',
      actionLabel: 'Set up printer',
      href: '/help/guides/printer.setup?returnTo=%2Fstore-launch',
      ...mustPass(step('receiptPrinter')),
    },
    {
      key: 'cardReader',
      phase: 'money',
      title: 'Card reader',
      description: 'Pair the counter card reader, including an S700 Android reader, and run a connection test.',
      actionLabel: 'Set up card reader',
      href: '/settings/stripe-connect',
      ...asItsStep(step('cardReader')),
    },
    {
      key: 'cashDrawer',
      phase: 'money',
      title: 'Cash drawer',
      description: step('cashDrawer')?.required
        ? 'Confirm the drawer is connected to the receipt printer and opens from Brivel.'
        : 'This register does not use an automatic cash drawer. No drawer setup or opening test is required.',
      actionLabel: 'Open the drawer',
      href: '/help/guides/drawer.setup-test?returnTo=%2Fstore-launch',
      ...asItsStep(step('cashDrawer')),
    },
    {
      key: 'onlineStore',
      phase: 'online',
      title: 'Public storefront',
      description: 'Turn on the public menu and ordering page, then share its link or QR code with guests.',
      actionLabel: 'Set up storefront',
      href: '/settings/website',
      ...mustBe(facts.hasOnlineStore && facts.hasStorefrontUrl),
    },
    {
      key: 'team',
      phase: 'online',
      title: 'Team access',
      description: 'Add managers and cashiers with their own PINs so the owner does not have to run every shift.',
      actionLabel: 'Add team members',
      href: '/settings/employee-access',
      status: facts.hasTeam ? 'ready' : 'optional',
      required: false,
    },
    {
      key: 'cannabisCompliance',
      phase: 'compliance',
      title: 'DAV2I compliance',
      description: 'Connect DAV2I and save the state-issued license before the first cannabis sale.',
      actionLabel: 'Finish compliance setup',
      href: '/settings/cannabis-settings',
      ...(facts.hasCannabisLicense === false ? mustBe(false) : mustPass(step('cannabisCompliance'))),
    },
    {
      key: 'launchTest',
      phase: 'launch',
      title: 'Run one complete test order',
      description: 'Take an order, take payment, print the receipt, and open the drawer.',
      actionLabel: 'Review the final check',
      href: '#verify',
      ...OPTIONAL,
    },
  ];
  // The compliance row is built for every store and dropped here for the others, which leaves 13
  // of the 14 tasks. Filtering keeps the order of the rest.
  return tasks.filter(({ phase }) => isCannabis || phase !== 'compliance');
}
