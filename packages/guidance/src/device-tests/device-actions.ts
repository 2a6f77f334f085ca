import { asRecord, failureMessage } from '@brivel/core/values';
import type { GuidanceAction, GuidanceDeviceResult } from '@brivel/records';
import { needsRegister } from '../rules/availability';
import { guidanceRuntimeMessage } from '../texts/runtime-messages';
import { probePrinters, testDrawer, testPrint } from './printer-tests';
import { inspectMobileGuidanceQueues } from './queue-inspection';
import { testScale } from './scale-test';

interface Desk {
  readonly storeId?: number | null;
  readonly stationId?: number | null;
}

type Tool = (request: { storeId: number; stationId: number; printerId: unknown }) => Promise<GuidanceDeviceResult>;

const UNAVAILABLE = 'This test is unavailable on this device.';
const NO_REGISTER: GuidanceDeviceResult = { outcome: 'UNSUPPORTED', message: 'Choose a store and register first.' };

const askOperator =
  (message: string): Tool =>
  async () => ({ outcome: 'MANUAL', message });

/** None of them makes an order, starts a payment, touches a queue or changes a setting. */
const TOOLS = new Map(
  Object.entries<Tool>({
    probe_printers: probePrinters,
    test_print: ({ stationId, printerId }) => testPrint(stationId, printerId),
    open_cash_drawer: ({ stationId, printerId }) => testDrawer(stationId, printerId),
    test_scale: ({ storeId, stationId }) => testScale(storeId, stationId),
    test_scan: askOperator(
      'Use the existing Scanners settings test to scan a known label. Confirm the displayed barcode matches the label. Your confirmation is recorded as an operator observation.',
    ),
    validate_card_reader: askOperator(
      'Reader discovery and connection belong to the checkout Terminal session. Inspect the reader in the existing connection screen. This guide does not start a payment or a second Terminal connection.',
    ),
    inspect_sync_queue: inspectMobileGuidanceQueues,
    confirm_kitchen_route: askOperator(
      'Use the existing kitchen workflow to send a test ticket for the intended order type and routing rule. Check the expected kitchen destination, then explicitly confirm the observed result here. This guide does not create or charge an order.',
    ),
    confirm_receipt_reprint: askOperator(
      'Reprint only the paid order receipt from existing Order Details. Confirm that the correct order receipt physically printed. A dummy printer test does not complete receipt recovery; do not charge the order again.',
    ),
  }),
);

function toolOf({ runtimes, deviceTool }: GuidanceAction): Tool | undefined {
  return !runtimes || runtimes.includes('android') ? TOOLS.get(deviceTool ?? '') : undefined;
}

export const mobileGuidanceActionSupported = (action: GuidanceAction): boolean => toolOf(action) !== undefined;

/** Nobody can vouch for a test that failed or never ran. */
export const canBeConfirmed = ({ outcome }: GuidanceDeviceResult): boolean =>
  outcome !== 'FAILED' && outcome !== 'UNSUPPORTED';

async function run(action: GuidanceAction, { storeId, stationId }: Desk, args: unknown): Promise<GuidanceDeviceResult> {
  if (!storeId || (!stationId && needsRegister(action))) return NO_REGISTER;
  const tool = toolOf(action);
  if (!tool) return { outcome: 'UNSUPPORTED', message: UNAVAILABLE };
  if (stationId) return tool({ storeId, stationId, printerId: asRecord(args).printerId });
  return tool === inspectMobileGuidanceQueues ? inspectMobileGuidanceQueues() : NO_REGISTER;
}

/** `args` come from the assistant, which may name a printer. The message and any failure are in the locale's language. */
export async function runMobileGuidanceDeviceAction(
  action: GuidanceAction,
  scope: Desk,
  args?: unknown,
  locale: string = 'en',
): Promise<GuidanceDeviceResult> {
  try {
    const { outcome, message } = await run(action, scope, args);
    return { outcome, message: guidanceRuntimeMessage(message, locale) };
  } catch (error) {
    throw new Error(guidanceRuntimeMessage(failureMessage(error, UNAVAILABLE), locale), { cause: error });
  }
}
