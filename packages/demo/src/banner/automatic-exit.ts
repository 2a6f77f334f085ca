import { isDemoSessionExpired, type MobileDemoSession } from '../session/mobile-demo-session';

const RETRY_AFTER_MS = 30_000;

// Kept outside the banner: a failed exit mounts a new banner, which would try again at once and without end.
const lastExitAt = new Map<string, number>();

/** Asked on every tick of the banner. True when the demo has expired and it is time to leave it, or to try again. */
export function claimAutomaticDemoExit(
  session: Pick<MobileDemoSession, 'sessionId' | 'expiresAt'>,
  now: number,
): boolean {
  if (!isDemoSessionExpired(session, now)) return false;
  const lastTry = lastExitAt.get(session.sessionId);
  if (lastTry !== undefined && now - lastTry < RETRY_AFTER_MS) return false;
  lastExitAt.set(session.sessionId, now);
  return true;
}
