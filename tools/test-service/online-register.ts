// The register in this process, without screens, against the test service or a demo.
import { bearerTokenOf, cashierApi, sessionRepository } from '@brivel/api';
import { authStore, demoOfflineRuntimeScope, setActiveOfflineRuntimeScope } from '@brivel/core';
import { activateDemoRuntimeSession, installLocalDemo, startLocalMobileDemoSession } from '@brivel/demo';
import { testDevice } from '@brivel/device/testing';
import { startRegister, unlockRegister } from '@brivel/register/testing';
import { expect, vi } from 'vitest';
import { type BusinessKind, testAccount, type TestService } from '.';

export const PATIENCE = { timeout: 10_000 };

export async function signIn(service: TestService, kind: BusinessKind) {
  const storeId = 1;
  testDevice.buildConfig.SERVICE_URL = service.url;
  const { tenant, email, password } = testAccount('ready', kind);
  await sessionRepository.saveTenantSlug(tenant);
  const token = bearerTokenOf(await cashierApi.auth.loginWithPassword(email, password));
  await authStore.setAuth(token, tenant);
  const businessType = kind === 'dispensary' ? 'cannabis' : 'restaurant';
  authStore.setProfile({ id: 1, name: 'Olivia Owner', role: 'OWNER', storeId, businessType });
  await authStore.setStoreId(storeId);
  await sessionRepository.setActingCashier({ id: 1, employeeName: 'Olivia Owner', role: 'OWNER' });
  return service.business(tenant);
}

export async function enterDemo(businessType: string): Promise<void> {
  installLocalDemo();
  const session = await startLocalMobileDemoSession(businessType);
  setActiveOfflineRuntimeScope(demoOfflineRuntimeScope(session.sessionId, session.issuedAt));
  activateDemoRuntimeSession(session);
}

export async function loadedRegister() {
  const opened = await startRegister();
  await vi.waitFor(() => {
    expect(opened.state()).toMatchObject({ status: 'ready', error: null, snapshot: { initialProductsComplete: true } });
    expect(opened.session()).toMatchObject({ status: 'ready', error: null });
    expect(opened.core.security.getPolicy()).not.toBeNull();
  }, PATIENCE);
  unlockRegister();
  return opened;
}
