// No caller in the app.
import type { ParitySurface } from './parity.types';

/**
 * Plain data: each entry ties web routes to the screens that cover them and lists the required
 * states. The Parity type demands a platformReason for 'platform-specific' and forbids it for the
 * other modes, so the two fields must change together. The id identifies an entry, a screen does
 * not: 'StripeCardReaderModal' stands under both terminal setup and checkout. Routes and screens
 * are not paired by position, as '/pos' alone has four screens.
 */
export const PAYMENT_METHOD_PARITY_ITEMS: readonly ParitySurface[] = [
  {
    id: 'payment-settings-methods',
    label: 'Payment method settings',
    webRoutes: ['/settings/payment-methods'],
    mobileScreens: ['PaymentMethods'],
    requiredStates: ['cash enablement', 'card enablement', 'dual pricing', 'connected account status'],
    parityMode: 'mobile-adapted',
  },
  {
    id: 'payment-terminal-setup',
    label: 'Terminal setup and reader connection',
    webRoutes: ['/settings/setup-terminal', '/terminal-lab'],
    mobileScreens: ['SetupTerminal', 'StripeCardReaderModal'],
    requiredStates: [
      'reader discovery',
      'reader connection',
      'connection error',
      'platform terminal SDK',
      'native terminal SDK on mobile',
      'browser terminal SDK on web and desktop shell',
      'reader diagnostics',
      'simulated/physical reader distinction',
      'connection token diagnostic',
      'location diagnostic',
      'offline capability diagnostic',
    ],
    parityMode: 'platform-specific',
    platformReason:
      'The web and the desktop shell use the browser terminal SDK and lab tooling; mobile uses the phone’s terminal SDK inside setup and checkout.',
  },
  {
    id: 'payment-checkout-tenders',
    label: 'Checkout tender surfaces',
    webRoutes: ['/pos'],
    mobileScreens: ['POS', 'CashPaymentModal', 'StripeManualCardModal', 'StripeCardReaderModal'],
    requiredStates: [
      'cash payment',
      'manual card',
      'reader card',
      'tips',
      'tender totals',
      'card fee disclosure',
      'declines',
      'offline payment state',
    ],
    parityMode: 'mobile-adapted',
  },
];
