import { createInterface } from 'node:readline';
import { errorMessage } from '@brivel/core/values';
import { type AccountState, CASHIER_PIN, OWNER_PIN, TEST_ACCOUNTS, TEST_CODE, TEST_PASSWORD } from './accounts';
import { startTestService, type TestService } from './test-service';

const STILL_TO_DO: Readonly<Record<AccountState, string>> = {
  new: 'owner setup, onboarding, setup wizard, policy',
  'half-set-up': 'onboarding, setup wizard, policy',
  'two-stores': 'choice of store',
  'till-to-count': 'opening till count',
  ready: 'nothing but the choice of register',
};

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

export async function serveByHand(port: number): Promise<void> {
  const service = await startTestService({
    port,
    onReply: ({ status, method, path }) => console.log(`${status} ${method} ${path}`),
  });

  const accounts = TEST_ACCOUNTS.map(
    ({ email, mobile, state }) => `  ${email.padEnd(32)}${mobile}  ${STILL_TO_DO[state]}`,
  );
  console.log(`Accounts, and what each still has to do:
${accounts.join('\n')}

Password ${TEST_PASSWORD}, one-time code ${TEST_CODE}, owner's PIN ${OWNER_PIN}, cashier's PIN ${CASHIER_PIN}.
Any other e-mail can sign up; one at approval.test waits for approval.

In another terminal:
  BRIVEL_SERVICE_URL=${service.url} npm start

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
