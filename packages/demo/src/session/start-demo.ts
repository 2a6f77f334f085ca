import { createLocalDemoSession } from '@brivel/core';
import { createListeners, type Fetch } from '@brivel/device';
import { quiesceLocalDemoNetwork } from '../network/boundary';
import { mobileSessionOf, type MobileDemoSession } from './mobile-demo-session';
import { resetRemoteDemo, type Wait } from './remote-demo';
import { storeDemoSession } from './stored-demo';

const activations = createListeners<MobileDemoSession>();

/** Any screen may ask; only the app's root switches, once nothing of the present owner is under way. */
export const requestDemoSessionActivation = activations.emit;
export const subscribeToDemoSessionActivations = activations.subscribe;

/** Creates and stores a local demo. The caller requests its activation. */
export async function startLocalMobileDemoSession(businessType: string): Promise<MobileDemoSession> {
  quiesceLocalDemoNetwork();
  const session = mobileSessionOf(createLocalDemoSession(businessType));
  await storeDemoSession(session);
  return session;
}

/** A new session of the same business on fresh data. The caller requests its activation. */
export function resetMobileDemoSession(
  session: MobileDemoSession,
  request?: Fetch,
  wait?: Wait,
): Promise<MobileDemoSession> {
  return session.runtime === 'local'
    ? startLocalMobileDemoSession(session.businessType)
    : resetRemoteDemo(session, request, wait);
}
