export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;
export const YEAR_MS = 365 * DAY_MS;

/** How long a quote, a payment session or an authorisation holds. */
export const QUOTE_LIFETIME_MS = 5 * MINUTE_MS;
