import { act, render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { consoleLog } from '../log';
import { WebView } from './web-view.android';

interface LibraryProps {
  readonly source?: { readonly uri: string };
  readonly injectedJavaScriptBeforeContentLoaded?: string;
  readonly onLoadStart: (event: object) => void;
  readonly onLoadEnd: (event: object) => void;
}

const { library, runAtDocumentStart } = vi.hoisted(() => ({
  library: { views: 0, props: {} as LibraryProps },
  runAtDocumentStart: vi.fn(),
}));
vi.mock('react-native', async (load) => ({ ...(await load<object>()), findNodeHandle: () => 7 }));
vi.mock('../android/hardware/modules', () => ({ webViewModule: { runAtDocumentStart } }));
vi.mock('react-native-webview', async () => {
  const { useState } = await import('react');
  return {
    WebView(props: LibraryProps): ReactNode {
      useState(() => (library.views += 1));
      library.props = props;
      return null;
    },
  };
});
afterEach(() => void vi.useRealTimers());

const OWN = 'https://pos.test/';

/** Each call of the system gets the next of these answers, and the last again and again. */
async function show(...answers: (() => Promise<boolean | null>)[]) {
  vi.useFakeTimers();
  runAtDocumentStart.mockReset();
  for (const answer of answers) runAtDocumentStart.mockImplementationOnce(answer);
  runAtDocumentStart.mockImplementation(answers.at(-1) ?? taken);
  const told: string[] = [];
  const view = (script: string) => (
    <WebView
      url={`${OWN}#/pos`}
      scriptBeforeContent={script}
      onMessage={() => {}}
      onLoadStart={() => told.push('start')}
      onLoadEnd={() => told.push('end')}
    />
  );
  const { rerender } = render(view('one'));
  expect(library.props.source).toBeUndefined();
  await act(() => vi.advanceTimersByTimeAsync(5000));
  expect(library.props.source).toEqual({ uri: `${OWN}#/pos` });
  const report = (kind: 'onLoadStart' | 'onLoadEnd', url: string, loading: boolean) =>
    act(async () => library.props[kind]({ nativeEvent: { url, loading } }));
  return { told, report, give: (script: string) => act(async () => rerender(view(script))) };
}

const taken = async () => true;
const notThereYet = async () => null;

test('the page gets its address once its own documents, and no others, begin with the newest script', async () => {
  const { give } = await show(notThereYet, notThereYet, taken);
  await give('two');
  expect(library.props.injectedJavaScriptBeforeContentLoaded).toBeUndefined();
  const calls = runAtDocumentStart.mock.calls.map(([tag, origin, script]) => [
    tag,
    origin,
    /one|two/.exec(script)?.[0],
  ]);
  expect(calls).toEqual(['one', 'one', 'one', 'two'].map((script) => [7, 'https://pos.test', script]));
});

test.each([
  ['is too old for it', async () => false],
  ['fails', () => Promise.reject(new Error('No such operation.'))],
  ['never finds its view', notThereYet],
])('a system that %s still shows the page, and runs the script a little later', async (_, answer) => {
  vi.spyOn(consoleLog, 'warn').mockReturnValue();
  await show(answer);
  expect(library.props.injectedJavaScriptBeforeContentLoaded).toBe('one');
});

test('only a new page counts as one, and not another route of a page, loaded or not', async () => {
  const { told, report } = await show();
  await report('onLoadStart', `${OWN}#/pos`, true);
  await report('onLoadStart', `${OWN}#/login`, true);
  await report('onLoadEnd', `${OWN}#/login`, false);
  await report('onLoadStart', `${OWN}#/pos`, false);
  expect(told).toEqual(['start', 'end']);
  await report('onLoadStart', `${OWN}#/pos`, true);
  await report('onLoadStart', `${OWN}sign-in#/pos`, true);
  // Without a route, an address always loads its page.
  await report('onLoadStart', `${OWN}sign-in`, true);
  expect(told).toEqual(['start', 'end', 'start', 'start', 'start']);
});

test('a foreign page that slipped in makes way for a new view of our own, and an error page does not', async () => {
  const { told, report } = await show();
  const views = library.views;
  await report('onLoadStart', 'chrome-error://chromewebdata/', true);
  expect(library.views).toBe(views);

  const { onLoadEnd } = library.props;
  await report('onLoadStart', 'https://pos.test.evil.test/', true);
  onLoadEnd({ nativeEvent: { url: 'https://pos.test.evil.test/', loading: false } });
  expect([library.views, told]).toEqual([views + 1, ['start', 'start']]);
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(library.props.source).toEqual({ uri: `${OWN}#/pos` });
});
