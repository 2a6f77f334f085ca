/*
 * Checks which links yield a pairing code, and when that code reaches the navigation. The delivery
 * test runs on a stubbed navigation whose `routeNames` it extends itself, so that the code first
 * waits and then goes through.
 */
import { settle } from '@brivel/api/testing';
import { testDevice } from '@brivel/device/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { menuBoardNavigationRef } from '../common';
import { createPairingLinks, parseMenuBoardPairingCode } from './pairing-links';

// In the second row `ab%2012cd` decodes to `ab 12cd`, loses its space and becomes `AB12CD`. The
// last row ends in a malformed escape, which gives null and no exception.
test.each([
  ['brivel://menuboard/pair?code=ab-12-cd', 'AB12CD'],
  ['HTTPS://pos.test/Pair/Menuboard/?x=1&CODE=ab%2012cd#top', 'AB12CD'],
  ['https://pos.test.evil.test/pair/menuboard?code=AB12CD', null],
  ['brivel://menuboard/pairing?code=AB12CD', null],
  ['brivel://menuboard/pair?code=AB12C', null],
  ['brivel://menuboard/pair?code=AB12CD%', null],
])('%s gives %j', (link, code) => {
  testDevice.buildConfig.WEB_APP_URL = 'https://pos.test/app';
  expect(parseMenuBoardPairingCode(link)).toBe(code);
});

test('the link that started the app waits for the main screens, and is used once', async () => {
  testDevice.initialLink = 'brivel://menuboard/pair?code=AB12CD';
  const routeNames = ['Auth'];
  const navigate = vi.fn<typeof menuBoardNavigationRef.navigate>();
  const getRootState = () => ({ key: '', index: 0, type: 'stack', stale: false as const, routes: [], routeNames });
  const links = createPairingLinks({ isReady: () => true, getRootState, navigate });
  onTestFinished(links.subscribeToMenuBoardPairingLinks());
  await settle();
  expect(links.navigateToPendingMenuBoardPairing()).toBe(false);

  routeNames.push('Main');
  expect(links.navigateToPendingMenuBoardPairing()).toBe(true);
  // The second subscription reads the same initial link again, yet `navigate` must have been
  // called once.
  onTestFinished(links.subscribeToMenuBoardPairingLinks());
  await settle();
  expect(navigate.mock.calls).toMatchObject([
    ['Main', { params: { screen: 'MenuBoard', params: { code: 'AB12CD' } } }, { pop: true }],
  ]);
});
