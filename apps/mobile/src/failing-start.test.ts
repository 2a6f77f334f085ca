// A start during which something fails must leave the device as it was: the next one goes on where the register stood.
import { sessionRepository } from '@brivel/api';
import { settle } from '@brivel/api/testing';
import { authStore, getActiveCashierSession, signInKey, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { expect, test, vi } from 'vitest';
import { createBootSequence } from './app/boot/sequence/boot-sequence';
import { bootStep } from './app/boot/sequence/boot-state';
import { createRootFlow } from './app/root/root-flow';
import { serveBusiness } from './testing/business-service';
import { failing } from './testing/failing-calls';

// The room of the screens can't be loaded without a DOM.
vi.mock('@brivel/ui', () => ({ showToast: vi.fn() }));

/** Starts the app as far as the register, and ends it again. Answers where it stood. */
async function start() {
  resetCoreState();
  const root = createRootFlow();
  const stopRoot = root.start();
  await vi.waitFor(() => expect(root.getState()).toMatchObject({ bootReady: true, i18n: expect.anything() }), 10_000);
  const boot = createBootSequence();
  const stopBoot = boot.start();
  await vi.waitFor(() => expect(boot.getState().loading).toBe(false), 10_000);
  await settle();

  const { storeId, isAuthenticated } = authStore.getState();
  const { isWorkspaceReady, selectedDrawerId } = workspaceStore.getState();
  const step = bootStep(boot.getState(), { signIn: signInKey(), storeId, isWorkspaceReady });
  stopBoot();
  stopRoot();
  return { step, isAuthenticated, selectedDrawerId, cashierId: getActiveCashierSession().cashierId };
}

test('whatever fails once while the app starts, the next start is as if nothing had happened', async () => {
  resetCoreState();
  serveBusiness();
  await signInForTest();
  await sessionRepository.setActingCashier({ id: 5 });
  await workspaceStore.selectCashier(5);
  await workspaceStore.selectStation(6);
  await workspaceStore.selectDrawer(7);
  await workspaceStore.startWorkspace();
  const asEver = await start();
  expect(asEver).toEqual({ step: 'main', isAuthenticated: true, selectedDrawerId: 7, cashierId: 5 });

  const { calls, mend } = failing(null);
  await start();
  mend();
  for (const call of new Set(calls)) {
    const once = failing(call);
    expect(await start(), call).toEqual(asEver);
    once.mend();
    expect(await start(), call).toEqual(asEver);

    const lasting = failing(call, true);
    await start();
    lasting.mend();
    expect(await start(), call).toEqual(asEver);
  }
}, 300_000);
