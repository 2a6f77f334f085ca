import { andParameter, encoded, path, withQuery, type Id, type PathValue } from './escape';

/** What a returning card holder may be recognised by. */
export interface RecognitionContact {
  readonly customerId?: Id | null;
  readonly email?: string | null;
  readonly phone?: string | null;
}

export const PAYMENT_PATHS = {
  // Payment gateways and card processing accounts
  PAYMENT_GATEWAY_BY_STORE: (storeId: Id) => path`payment-gateway/client/${storeId}/cashier`,
  PAYMENT_GATEWAY_LIST: 'payment-gateway',
  PAYMENT_GATEWAY_CLIENTS: (first: PathValue, second: PathValue) => path`payment-gateway/${first}/${second}`,
  PAYMENT_GATEWAY_PATCH_CLIENT_ACTIVE: (first: PathValue, second: PathValue, third: PathValue, fourth: PathValue) =>
    path`payment-gateway/${first}/${second}/${third}/${fourth}`,
  PAYMENT_GATEWAY_STRIPE_FEE: 'payment-gateway/client/stripe/fee',
  PAYMENT_GATEWAY_STRIPE_CUSTOMER_PROCESSING_FEE: 'payment-gateway/client/stripe/customer-processing-fee',
  PAYMENT_GATEWAY_STRIPE_CONNECTION_TOKEN: (storeId: Id) =>
    path`payment-gateway/client/stripe/connection_token/${storeId}`,
  PAYMENT_GATEWAY_STRIPE_CONNECTION_TOKEN_PLATFORM: (storeId: Id) =>
    path`payment-gateway/client/stripe/connection_token/${storeId}/platform`,
  PAYMENT_GATEWAY_STRIPE_CONNECTION_TOKEN_BRIVEL: 'payment-gateway/client/stripe/connection_token',
  PAYMENT_GATEWAY_STRIPE_CLIENT_SECRET: (storeId: Id) => path`payment-gateway/client/stripe/client_secret/${storeId}`,
  PAYMENT_GATEWAY_STRIPE_CLIENT_SECRET_PLATFORM: (storeId: Id) =>
    path`payment-gateway/client/stripe/client_secret/${storeId}/platform`,
  PAYMENT_GATEWAY_STRIPE_PUBLISHABLE_KEY: 'payment-gateway/client/stripe/publishable-key',
  PAYMENT_GATEWAY_STRIPE_ONBOARD: (id: Id) => path`payment-gateway/client/stripe/onboard/${encoded(id)}`,
  PAYMENT_GATEWAY_STRIPE_ACCOUNT_STATUS: (stripeAccountId: string) =>
    path`payment-gateway/client/stripe/account-status/${encoded(stripeAccountId)}`,
  PAYMENT_GATEWAY_STRIPE_ACCOUNT_LINK: (stripeAccountId: string) =>
    path`payment-gateway/client/stripe/account-link/${encoded(stripeAccountId)}`,
  PAYMENT_GATEWAY_STRIPE_DASHBOARD_URL: (stripeAccountId: string) =>
    path`payment-gateway/client/stripe/dashboard-url/${encoded(stripeAccountId)}`,
  PAYMENT_GATEWAY_STRIPE_STANDARD_AUTH: 'payment-gateway/client/stripe/standard/authorization',
  PAYMENT_GATEWAY_STRIPE_STANDARD_ONBOARD: (code: string) =>
    path`payment-gateway/client/stripe/standard/onboard/${encoded(code)}`,
  PAYMENT_GATEWAY_STRIPE_STANDARD_MANUAL: 'payment-gateway/client/stripe/standard/manual',
  PAYMENT_GATEWAY_STRIPE_ACCOUNTS: 'payment-gateway/client/stripe/accounts',
  PAYMENT_GATEWAY_STRIPE_ACCOUNTS_STANDARD: 'payment-gateway/client/stripe/accounts/standard',
  PAYMENT_GATEWAY_STRIPE_LOCATION: (storeId: Id) => path`payment-gateway/client/stripe/location/${storeId}`,
  PAYMENT_GATEWAY_NMI_REGISTER_DEVICE: (id: Id, deviceId: string) =>
    path`payment-gateway/client/nmi/register-device/${id}/${encoded(deviceId)}`,

  // Card readers and payment intents
  PAYMENT_GATEWAY_STRIPE_READERS: (id: Id) => path`payment-gateway/client/stripe/readers/${id}`,
  PAYMENT_GATEWAY_STRIPE_READER_CELLULAR: (first: PathValue, second: PathValue) =>
    path`payment-gateway/client/stripe/readers/${first}/${encoded(second)}/cellular`,
  PAYMENT_GATEWAY_STRIPE_READER_TIPS: (id: Id) => path`payment-gateway/client/stripe/reader-tips/${id}`,
  PAYMENT_GATEWAY_STRIPE_RECONCILIATION: (id: Id) => path`payment-gateway/client/stripe/reconciliation/${id}`,
  PAYMENT_GATEWAY_STRIPE_REGISTER_READER: (first: PathValue, second: PathValue, third: PathValue, fourth: PathValue) =>
    path`payment-gateway/client/stripe/register-reader/${encoded(first)}/${encoded(second)}/${third}/${fourth}`,
  PAYMENT_GATEWAY_STRIPE_READER_PROCESS_PAYMENT: (first: PathValue, second: PathValue, third: PathValue) =>
    path`payment-gateway/client/stripe/register-payment/${first}/${second}/${encoded(third)}`,
  PAYMENT_GATEWAY_STRIPE_READER_STATUS: (first: PathValue, second: PathValue) =>
    path`payment-gateway/client/stripe/status/${first}/${second}`,
  PAYMENT_GATEWAY_STRIPE_READER_CANCEL: (first: PathValue, second: PathValue) =>
    path`payment-gateway/client/stripe/disconnect/${first}/${second}`,
  PAYMENT_GATEWAY_STRIPE_PAYMENT_INTENT_STATUS: (id: Id, paymentIntentId: string) =>
    path`payment-gateway/client/stripe/payment-intent/${id}/${encoded(paymentIntentId)}/status`,
  PAYMENT_GATEWAY_STRIPE_PAYMENT_INTENT_CANCEL: (id: Id, paymentIntentId: string) =>
    path`payment-gateway/client/stripe/payment-intent/${id}/${encoded(paymentIntentId)}/cancel`,
  PAYMENT_GATEWAY_STRIPE_RECOGNITION_PRECHECK: (storeId: Id, contact: RecognitionContact) =>
    withQuery(path`payment-gateway/client/stripe/recognition/${storeId}/pre-check`, {
      customerId: contact.customerId,
      email: contact.email || null,
      phone: contact.phone || null,
    }),
  PAYMENT_GATEWAY_STRIPE_RECOGNITION_RECORD: (storeId: Id) =>
    path`payment-gateway/client/stripe/recognition/${storeId}`,
  PAYMENT_GATEWAY_STRIPE_READER_COLLECT_EMAIL: (first: PathValue, second: PathValue) =>
    path`payment-gateway/client/stripe/reader/${first}/${second}/collect-email`,
  PAYMENT_GATEWAY_STRIPE_READER_COLLECT_PHONE: (first: PathValue, second: PathValue) =>
    path`payment-gateway/client/stripe/reader/${first}/${second}/collect-phone`,
  PAYMENT_GATEWAY_STRIPE_READER_COLLECTED_EMAIL: (first: PathValue, second: PathValue) =>
    path`payment-gateway/client/stripe/reader/${first}/${second}/collected-email`,

  // Terminal reader contexts and payment attempts
  TERMINAL_READER_CONTEXT_STANDBY: 'terminal/reader-contexts/standby',
  TERMINAL_DEVICE_ENROLLMENT_CODES: 'terminal/devices/enrollment-codes',
  TERMINAL_SMART_READER_MANAGEMENT_STATUS: (storeId: Id, stationId: Id) =>
    path`terminal/devices/smartpos?storeId=${storeId}&stationId=${stationId}`,
  TERMINAL_SMART_READER_DISABLE: (storeId: Id, stationId: Id) =>
    path`terminal/devices/smartpos/disable?storeId=${storeId}&stationId=${stationId}`,
  TERMINAL_SMART_READER_CAPABILITY: (storeId: Id, stationId: Id) =>
    path`terminal/devices/capability?storeId=${storeId}&stationId=${stationId}`,
  TERMINAL_READER_CONTEXT_ACQUIRE_WINDOWS: 'terminal/reader-contexts/acquire-windows',
  TERMINAL_READER_CONTEXT_ACQUIRE_APP_MODE: 'terminal/reader-contexts/acquire-app-mode',
  TERMINAL_READER_CONTEXT_CURRENT: (storeId: Id, stationId: Id) =>
    path`terminal/reader-contexts/current?storeId=${storeId}&stationId=${stationId}`,
  TERMINAL_READER_CONTEXT_HEARTBEAT: (readerContextId: Id) =>
    path`terminal/reader-contexts/${encoded(readerContextId)}/heartbeat`,
  TERMINAL_READER_CONTEXT_RESUME_FAILOVER: (readerContextId: Id) =>
    path`terminal/reader-contexts/${encoded(readerContextId)}/resume-failover`,
  TERMINAL_READER_CONTEXT_RELEASE: (readerContextId: Id) =>
    path`terminal/reader-contexts/${encoded(readerContextId)}/release`,
  TERMINAL_READER_CONTEXT_MANAGER_RECOVERY: (readerContextId: Id) =>
    path`terminal/reader-contexts/${encoded(readerContextId)}/manager-recovery`,
  TERMINAL_SMART_READER_PROCESS_PAYMENT: (first: PathValue, second: PathValue, paymentIntentId: string) =>
    path`terminal/reader-actions/${first}/${second}/payment-intents/${encoded(paymentIntentId)}/process`,
  TERMINAL_SMART_READER_CANCEL: (first: PathValue, second: PathValue) =>
    path`terminal/reader-actions/${first}/${second}/cancel`,
  TERMINAL_PAYMENT_ATTEMPTS: 'terminal/payment-attempts',
  TERMINAL_PAYMENT_ATTEMPT: (attemptId: Id) => path`terminal/payment-attempts/${encoded(attemptId)}`,
  TERMINAL_PAYMENT_ATTEMPT_PROCESS: (attemptId: Id) => path`terminal/payment-attempts/${encoded(attemptId)}/process`,
  TERMINAL_PAYMENT_ATTEMPT_COMPLETE_ON_DEVICE: (attemptId: Id) =>
    path`terminal/payment-attempts/${encoded(attemptId)}/complete-on-device`,
  TERMINAL_PAYMENT_ATTEMPT_CANCEL: (attemptId: Id) => path`terminal/payment-attempts/${encoded(attemptId)}/cancel`,
  TERMINAL_OFFLINE_ATTEMPT_RECONCILE: 'terminal/offline-attempts/reconcile',

  // Fees, payment sessions and promo codes
  PAYMENT_FEE_QUOTE: 'payment/fees/quote',
  PAYMENT_FEE_VALIDATE: 'payment/fees/validate',
  PAYMENT_FEE_OFFLINE_POLICY: (storeId?: Id | null, currency = 'USD') =>
    path`payment/fees/offline-policy?currency=${encoded(currency)}` + andParameter('storeId', storeId),
  PAYMENT_SESSION_CREATE: 'payments/sessions',
  PAYMENT_SESSION_BY_ID: (sessionId: Id) => path`payments/sessions/${encoded(sessionId)}`,
  PAYMENT_SESSION_CANCEL: (sessionId: Id) => path`payments/sessions/${encoded(sessionId)}/cancel`,
  STRIPE_DECLINE_TELEMETRY: 'payments/stripe/declines',
  PAYMENT_CONFIG: (storeId: Id, channel = 'online') =>
    path`payments/config?storeId=${storeId}&channel=${encoded(channel)}`,
  GOOGLE_PAY_SETTINGS: 'payments/google-pay-settings',
  PROMO_CODE_CASHIER: (storeId: Id, code: string) => path`promo-code/cashier/${storeId}/${encoded(code)}`,
  PROMO_CODE_CLIENT_TYPE_CASHIER: (storeId: Id) => path`promo-code/client-type/cashier/${storeId}`,

  // Square
  SQUARE_OAUTH_START: (storeId: Id) => path`payment-providers/square/oauth/start/${storeId}`,
  SQUARE_STATUS: (storeId: Id) => path`payment-providers/square/status/${storeId}`,
  SQUARE_LOCATIONS: (storeId: Id) => path`payment-providers/square/locations/${storeId}`,
  SQUARE_MAPPING: (storeId: Id) => path`payment-providers/square/mapping/${storeId}`,
  SQUARE_REVOKE: (storeId: Id) => path`payment-providers/square/revoke/${storeId}`,
  SQUARE_WEB_CONFIG: (storeId: Id) => path`payment-providers/square/web-config/${storeId}`,
  SQUARE_MOBILE_SDK_SESSION: (storeId: Id) => path`payment-providers/square/mobile-sdk-session/${storeId}`,
  SQUARE_TERMINAL_DEVICE_CODES: (storeId: Id) => path`payment-providers/square/terminal/device-codes/${storeId}`,
  SQUARE_TERMINAL_DEVICE_CODE: (storeId: Id, deviceCodeId: string) =>
    path`payment-providers/square/terminal/device-codes/${storeId}/${encoded(deviceCodeId)}`,
  SQUARE_TERMINAL_DEVICES: (storeId: Id) => path`payment-providers/square/terminal/devices/${storeId}`,
  SQUARE_TERMINAL_DEVICE_STATION: (storeId: Id, deviceId: string) =>
    path`payment-providers/square/terminal/devices/${storeId}/${encoded(deviceId)}/station`,
  SQUARE_PAYMENT_ATTEMPTS: (storeId: Id) => path`payment-providers/square/payment-attempts/${storeId}`,
  SQUARE_WEB_PAYMENTS: (storeId: Id) => path`payment-providers/square/web-payments/${storeId}`,
  SQUARE_MOBILE_PAYMENTS_VERIFY: (storeId: Id) => path`payment-providers/square/mobile-payments/${storeId}/verify`,
  SQUARE_TERMINAL_CHECKOUTS: (storeId: Id) => path`payment-providers/square/terminal/checkouts/${storeId}`,
  SQUARE_TERMINAL_CHECKOUT: (storeId: Id, checkoutId: string) =>
    path`payment-providers/square/terminal/checkouts/${storeId}/${encoded(checkoutId)}`,
  SQUARE_TERMINAL_CHECKOUT_CANCEL: (storeId: Id, checkoutId: string) =>
    path`payment-providers/square/terminal/checkouts/${storeId}/${encoded(checkoutId)}/cancel`,
  SQUARE_REFUNDS: (storeId: Id) => path`payment-providers/square/refunds/${storeId}`,
} as const;
