import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { errorMessage } from '@brivel/core/values';
import { settingsOf } from '@brivel/demo';
import { startTestCounter, startWebRegister, storeCounterPrinters } from '../test-counter';
import {
  type AccountState,
  BUSINESS_KINDS,
  CASHIER_PIN,
  OWNER_PIN,
  TEST_ACCOUNTS,
  TEST_CODE,
  TEST_PASSWORD,
  testAccount,
} from './accounts';
import { TEST_RLD_TOKEN } from './regulator-link';
import { startTestService, type TestService } from './test-service';

const STILL_TO_DO: Readonly<Record<AccountState, string>> = {
  new: 'owner setup, onboarding, setup wizard, policy',
  'half-set-up': 'onboarding, setup wizard, policy',
  'two-stores': 'choice of store',
  'till-to-count': 'opening till count',
  ready: 'nothing but the choice of register',
};

const READY_ACCOUNTS = BUSINESS_KINDS.map((kind) => testAccount('ready', kind));

const COMMANDS = 'Type: silent, unreachable, slow, error, recover, expire, approve EMAIL, reject EMAIL. Ctrl+C ends.';

function obey(service: TestService, line: string): void {
  const [command, email = ''] = line.trim().split(/\s+/);
  if (command === 'silent' || command === 'unreachable') service.disturb({ kind: command });
  else if (command === 'slow') service.disturb({ kind: 'slow', delayMs: 3000 });
  else if (command === 'error') service.disturb({ kind: 'error', status: 500 });
  else if (command === 'recover') service.recover();
  else if (command === 'expire') service.expireSessions();
  else if (command === 'approve') service.decideSignup(email, 'READY');
  else if (command === 'reject') service.decideSignup(email, 'REJECTED');
  else throw new Error(COMMANDS);
}

/** Guided help tests only a printer on record. Without a connection type, no device takes it in place of its own. */
function saveRegisterPrinter(service: TestService, { host, port }: { host: string; port: number }): void {
  for (const { tenant } of READY_ACCOUNTS) {
    const printer = { id: 1, stationId: 1, displayName: 'Counter receipts', ipAddress: host, port };
    settingsOf(service.business(tenant).demo()).printers.push({ ...printer, openCashDrawerWithReceipt: true });
  }
}

const COUPON_CODE = 'TENOFF';

/** The tests begin without either. */
function offerDeals(service: TestService): void {
  for (const { tenant } of READY_ACCOUNTS) {
    const { coupons, deals } = service.business(tenant);
    coupons.push({
      id: 1,
      couponCode: COUPON_CODE,
      name: 'Ten percent off',
      discountType: 'percentage',
      couponValue: 10,
    });
    const productRules = [1, 2, 3].map((productId) => ({ productId }));
    deals.push({ id: 1, name: 'Any three', fixedPrice: 20, requiredQuantity: 3, active: true, productRules });
  }
}

const USUAL_PORT = 8430;

/** The counter's page and its card reader take the two ports after the service's; with 0 all take any free one. */
export async function serveByHand(port = USUAL_PORT): Promise<void> {
  const service = await startTestService({
    port,
    onReply: ({ status, method, path }) => console.log(`${status} ${method} ${path}`),
  });
  const counter = await startTestCounter({
    service,
    // Beside a counter that runs already, the printers need an address of their own.
    host: port === USUAL_PORT ? '127.0.0.1' : undefined,
    pagePort: port && port + 1,
    readerPort: port && port + 2,
  });
  const webRegister = await startWebRegister(service, counter);
  // The service forgets everything at its end, so a device that remembered the last one would be out of step.
  const dataDir = mkdtempSync(join(tmpdir(), 'brivel-counter-'));
  await storeCounterPrinters(counter, dataDir);
  saveRegisterPrinter(service, counter.receiptPrinter);
  offerDeals(service);
  const settings = [
    `BRIVEL_SERVICE_URL=${service.url}`,
    `BRIVEL_LABEL_PREVIEW_URL=${counter.url}`,
    `BRIVEL_HOST_CARD_READER=${counter.cardReader.url}`,
    `BRIVEL_HOST_DATA_DIR='${dataDir}'`,
  ];

  const accounts = TEST_ACCOUNTS.map(
    ({ email, mobile, state }) => `  ${email.padEnd(32)}${mobile}  ${STILL_TO_DO[state]}`,
  );
  const forms = [...service.forms, ...counter.forms];
  if (forms.length > 0) console.log(`They answer in other words: ${forms.join(',')}\n`);
  console.log(`Accounts, and what each still has to do:
${accounts.join('\n')}

Password ${TEST_PASSWORD}, one-time code ${TEST_CODE}, owner's PIN ${OWNER_PIN}, cashier's PIN ${CASHIER_PIN}.
Any other e-mail can sign up; one at approval.test waits for approval.
The ready accounts have a deal, and the coupon ${COUPON_CODE}.
A new dispensary connects to the regulator with the token ${TEST_RLD_TOKEN} and preserves menu 1.

The counter, with its printers, scale and card reader: ${counter.url}

In another terminal, then sign in as ${READY_ACCOUNTS.map(({ email }) => email).join(', ')}:
  ${settings.join(' ')} npm start

For the web shell, with a page in the web register's place, add BRIVEL_WEB_APP_URL=${webRegister.url}
Kitchen tickets come from there: after a sale's "Send to kitchen", press its "Print what was sent to the kitchen".

${COMMANDS}`);

  createInterface({ input: process.stdin }).on('line', (line) => {
    try {
      obey(service, line);
      console.log('Done.');
    } catch (error) {
      console.log(errorMessage(error, COMMANDS));
    }
  });
}
