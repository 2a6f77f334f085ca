import { createLatest, createStore, type DemoBusinessType } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';
import { requestDemoSessionActivation, startLocalMobileDemoSession } from '@brivel/demo';
import { device, type Stop } from '@brivel/device';
import { authTexts } from '../auth-texts';
import {
  resendMobileDemoOtp,
  startMobileDemoAccess,
  verifyLocalMobileDemoOtp,
  type DemoAccessChallenge,
  type DemoAccessRequest,
} from './demo-access-client';

export interface DemoContact {
  readonly name: string;
  readonly businessName: string;
  readonly email: string;
  readonly phone: string;
  readonly business: DemoBusinessType;
  readonly consent: boolean;
}

export interface DemoAccessState {
  readonly step: 'contact' | 'otp' | 'provisioning';
  readonly contact: DemoContact;
  readonly challenge: DemoAccessChallenge | null;
  readonly code: string;
  /** The time against which the wait for a new code is counted. */
  readonly clock: number;
  readonly busy: boolean;
  readonly message: string;
}

export function cooldownSeconds({ challenge, clock }: DemoAccessState): number {
  return challenge ? Math.max(0, Math.ceil((challenge.resendAvailableAt - clock) / 1000)) : 0;
}

function contactProblem({ name, businessName, email, phone, consent }: DemoContact): string | null {
  if ([name, businessName, email, phone].some((text) => !text.trim()))
    return 'Enter your name, business, email, and phone number.';
  if (!/^\S+@\S+\.\S+$/.test(email.trim())) return authTexts.invalidEmail;
  return consent ? null : 'Accept the privacy and contact consent to continue.';
}

function accessRequestOf(contact: DemoContact): DemoAccessRequest {
  return {
    name: contact.name.trim(),
    businessName: contact.businessName.trim(),
    email: contact.email.trim().toLowerCase(),
    phone: contact.phone.trim(),
    businessType: contact.business === 'cannabis' ? 'CANNABIS' : 'RESTAURANT',
    experienceMode: 'EXPLORE',
    consentToContact: true,
    source: 'mobile-demo',
  };
}

export function createDemoAccessFlow() {
  const { getState, subscribe, setState } = createStore<DemoAccessState>({
    step: 'contact',
    contact: { name: '', businessName: '', email: '', phone: '', business: 'restaurant', consent: false },
    challenge: null,
    code: '',
    clock: device.clock.now(),
    busy: false,
    message: '',
  });

  /** Cancelled when the screen goes: a late answer must not take whoever has signed in meanwhile into a demo. */
  const visit = createLatest();

  /** Busy ends only on a failure; after a success the work says how it goes on. */
  async function attempt(work: () => Promise<void>, failed: string): Promise<void> {
    setState({ busy: true, message: '' });
    try {
      await work();
    } catch (error) {
      setState({ busy: false, message: failureMessage(error, failed) });
    }
  }

  const awaitingCode = (challenge: DemoAccessChallenge) =>
    ({ step: 'otp', challenge, clock: device.clock.now(), busy: false }) as const;

  return {
    getState,
    subscribe,
    close: visit.cancel,
    setContact: (change: Partial<DemoContact>): void => setState({ contact: { ...getState().contact, ...change } }),
    setCode: (code: string): void => setState({ code }),
    changeEmail: (): void => setState({ step: 'contact', message: '', code: '' }),
    startAgain: (): void => setState({ step: 'contact', message: '' }),

    runCooldownClock(): Stop {
      const timer = setInterval(() => setState({ clock: device.clock.now() }), 1000);
      return () => clearInterval(timer);
    },

    async start(): Promise<void> {
      const { busy, contact } = getState();
      if (busy) return;
      const problem = contactProblem(contact);
      if (problem) return setState({ message: problem });
      await attempt(async () => {
        setState(awaitingCode(await startMobileDemoAccess(accessRequestOf(contact))));
      }, 'We could not send the access code.');
    },

    async resend(): Promise<void> {
      const { busy, challenge } = getState();
      if (busy || !challenge || cooldownSeconds(getState()) > 0) return;
      await attempt(async () => {
        setState({ ...awaitingCode(await resendMobileDemoOtp(challenge.challengeId)), code: '' });
      }, 'We could not resend the code.');
    },

    /** Stays busy after a success: the app's root replaces the screen. */
    async verify(): Promise<void> {
      const { busy, challenge, code } = getState();
      if (busy) return;
      if (!challenge || !/^[0-9]{6}$/.test(code))
        return setState({ message: 'Enter the six-digit code from your email.' });
      const isOpen = visit.hold();
      await attempt(async () => {
        // The service's answer decides, not the choice in the form.
        const { businessType } = await verifyLocalMobileDemoOtp(challenge.challengeId, code);
        if (!isOpen()) return;
        if (businessType !== 'CANNABIS' && businessType !== 'RESTAURANT')
          throw new Error('The demo business type is unavailable.');
        setState({ step: 'provisioning' });
        requestDemoSessionActivation(await startLocalMobileDemoSession(businessType.toLowerCase()));
      }, 'That code could not be verified.');
    },
  };
}

export interface DemoStepProps {
  readonly flow: ReturnType<typeof createDemoAccessFlow>;
  readonly state: DemoAccessState;
}
