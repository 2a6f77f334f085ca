import { onTestFinished } from 'vitest';
import { startTestService, TEST_CODE, TEST_PASSWORD, type TestService } from '../../../tools/test-service';
import { startApp, type AppOptions, type RunningApp } from './app';
import type { AppPage, PageOptions } from './browser';

export interface AppWithService {
  readonly service: TestService;
  readonly app: RunningApp;
  readonly page: AppPage;
}

/** A new device in front of a new test service, showing the login screen. Both end with the test. */
export async function openAppWithService(pageOptions?: PageOptions, appOptions?: AppOptions): Promise<AppWithService> {
  const service = await startTestService();
  onTestFinished(service.close);
  const app = await startApp({ ...appOptions, settings: { SERVICE_URL: service.url, ...appOptions?.settings } });
  onTestFinished(app.stop);
  const page = await app.openPage(pageOptions);
  await waitForLogin(page);
  return { service, app, page };
}

export const heading = (page: AppPage, name: string) => page.getByRole('heading', { name, exact: true });
export const button = (page: AppPage, name: string) => page.getByRole('button', { name, exact: true });
/** Screens further back in a stack keep their fields, unseen. */
export const field = (page: AppPage, label: string) =>
  page.getByLabel(label, { exact: true }).filter({ visible: true });

export function waitForLogin(page: AppPage): Promise<void> {
  return heading(page, 'Welcome User').waitFor();
}

/** From the login screen's first stage to the password of the account's workspace. */
export async function enterAccount(page: AppPage, account: string): Promise<void> {
  await field(page, 'Account').fill(account);
  await button(page, 'Next').click();
  await heading(page, 'Enter Password').waitFor();
}

async function logInWith(page: AppPage, label: string, secret: string): Promise<void> {
  await field(page, label).fill(secret);
  await button(page, 'Login').click();
  await field(page, label).waitFor({ state: 'hidden' });
}

/** Each sign-in ends when the login screen has gone. What comes next depends on the account. */
export async function signInWithPassword(page: AppPage, account: string, password = TEST_PASSWORD): Promise<void> {
  await enterAccount(page, account);
  await logInWith(page, 'Password', password);
}

export async function signInWithCode(page: AppPage, account: string): Promise<void> {
  await enterAccount(page, account);
  await button(page, 'Login with OTP').click();
  await logInWith(page, 'One-time code', TEST_CODE);
}

/** The account only names the business; the PIN says who signs in. */
export async function signInWithPin(page: AppPage, account: string, pin: string): Promise<void> {
  await enterAccount(page, account);
  await button(page, 'Use cashier PIN instead').click();
  await logInWith(page, '6-digit PIN', pin);
}
