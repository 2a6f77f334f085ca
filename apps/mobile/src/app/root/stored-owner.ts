import { sessionRepository } from '@brivel/api';
import {
  activateDemoApiRuntime,
  authStore,
  restoreProductionApiRuntime,
  setActiveOfflineRuntimeScope,
  workspaceStore,
} from '@brivel/core';
import { clearDemoSession, readDemoSession, type MobileDemoSession } from '@brivel/demo';
import { device } from '@brivel/device';
import { detachDraft } from '@brivel/register';
import { clearUnlessSignedIn } from '../session';
import { scopeOf } from './owner-switch';

/** A demo that can't go on must never keep the real register from starting. */
async function dropStoredDemo(reason: unknown): Promise<null> {
  device.log.warn('The stored demo could not be continued.', reason);
  setActiveOfflineRuntimeScope(scopeOf(null));
  await clearDemoSession().catch((error: unknown) => device.log.warn('The stored demo could not be removed.', error));
  return null;
}

async function readRunnableDemo(): Promise<MobileDemoSession | null> {
  const session = await readDemoSession();
  // Before the addresses change. In any other scope the real account would be loaded, a request would take its token
  // to the demo service, and the refusal from there would delete it.
  setActiveOfflineRuntimeScope(scopeOf(session));
  if (session && session.runtime !== 'local') activateDemoApiRuntime();
  if (session?.localSession) await detachDraft(session.auth.tenantName, session.workspace.storeId);
  return session;
}

/** Loads who was working on this device when the app last ran. Gives the demo, if it was one. Never fails. */
export async function loadStoredOwner(): Promise<MobileDemoSession | null> {
  const session = await readRunnableDemo().catch(dropStoredDemo);
  if (!session) restoreProductionApiRuntime();
  // What can't be read counts as signed out, or as not chosen yet.
  await authStore.hydrate();
  await workspaceStore.hydrateWorkspace();
  await sessionRepository.hydrateStoredSession().catch(() => undefined);
  if (!session) await clearUnlessSignedIn();
  return session;
}
