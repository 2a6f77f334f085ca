import { twoDigits } from '@brivel/core/values';
import type { MobileDemoSession } from '../session/mobile-demo-session';

/** Each control has the text that is shown and the label that accessibility services read. */
export const DEMO_BANNER_TEXTS = {
  signup: { text: 'Create your account', label: 'Create your account' },
  business: { text: 'Business', label: 'Switch demo business' },
  reset: { text: 'Reset', busyText: 'Resetting…', label: 'Reset demo workspace' },
  exit: { text: 'Exit', busyText: 'Exiting…', label: 'Exit demo and restore previous sign in' },
  guide: { text: 'Guided demo', label: 'Guided demo' },
  previousStep: { text: 'Back', label: 'Previous demo step' },
  nextStep: { text: 'Next', label: 'Next demo step' },
  closeGuide: { text: 'Close', label: 'Close guided demo' },
} as const;

export function demoBadges({ businessType }: Pick<MobileDemoSession, 'businessType'>): string[] {
  return businessType === 'cannabis' ? ['DEMO MODE', 'RLD SIMULATION'] : ['DEMO MODE'];
}

/** Minutes and seconds, rounded up, so "0:00" shows only when the time is over. */
export function formatMobileDemoTimeRemaining(expiresAt: number, now: number): string {
  const seconds = Math.max(0, Math.ceil((expiresAt - now) / 1000));
  return `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`;
}

export function demoTimeLeft(session: Pick<MobileDemoSession, 'runtime' | 'expiresAt'>, now: number): string {
  return session.runtime === 'local' ? 'LOCAL' : formatMobileDemoTimeRemaining(session.expiresAt, now);
}

/** Shown in a local demo, whose register lock takes these two PINs. */
export function demoPinHint(ownerPin: string, staffPin: string): string {
  return `Demo register PIN: Owner ${ownerPin} · Cashier ${staffPin}`;
}
