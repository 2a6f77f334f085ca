import { scriptAppService, settle, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { asRecord, parseJson } from '@brivel/core/values';
import { testDevice, testWebView } from '@brivel/device/testing';
import { OfflineDbProvider } from '@brivel/offline';
import { resetOfflineState } from '@brivel/offline/testing';
import { getStripeOfflineReconcileService } from '@brivel/payments';
import { NavigationContainer } from '@react-navigation/native';
import { act, render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { StripeTerminalBoot } from '../../payments';
import { WebShellScreen, type WebShellScreenProps } from '../shell/web-shell-screen';

export const WEB_APP = 'https://pos.test/';

const REPLY = /^try \{\n.*nativeBridgeResult", \{ detail: (.*) \}\)\);$/m;

/** Plays the page: what it has been told since the last look. */
export function takeReplies() {
  const replies = testWebView.scripts.splice(0).flatMap((script) => REPLY.exec(script)?.[1] ?? []);
  return replies.map((reply) => asRecord(parseJson(reply)));
}

export function postText(data: string, url = WEB_APP): void {
  testWebView.props?.onMessage({ data, url });
}

export async function post(type: string, payload?: object, requestId?: string): Promise<void> {
  await act(async () => {
    postText(JSON.stringify({ type, requestId, payload }));
    await settle();
  });
}

export async function loadPage(): Promise<void> {
  await act(async () => {
    testWebView.props?.onLoadStart?.();
    testWebView.props?.onLoadEnd?.();
    await settle();
  });
}

/** A signed-in device with its page loaded. */
export async function showShell(script: Script = {}, around = withStorage, props: WebShellScreenProps = {}) {
  resetCoreState();
  await resetOfflineState();
  testDevice.buildConfig.WEB_APP_URL = WEB_APP;
  await signInForTest();
  // It outlives a test.
  await getStripeOfflineReconcileService().clear();
  const service = scriptAppService(script);
  render(<NavigationContainer>{around(<WebShellScreen {...props} />)}</NavigationContainer>);
  await act(settle);
  await act(settle);
  await loadPage();
  takeReplies();
  return service;
}

function withStorage(shell: ReactNode): ReactNode {
  return (
    <OfflineDbProvider>
      <StripeTerminalBoot>{shell}</StripeTerminalBoot>
    </OfflineDbProvider>
  );
}
