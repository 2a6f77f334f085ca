/** The web register's Stripe setup page. Credentials or a query in the base address never reach the browser. */
export function stripeSetupBrowserUrl(webAppBaseUrl: string): string {
  const { protocol, host, pathname } = new URL(webAppBaseUrl);
  if (protocol !== 'https:') throw new Error('Stripe setup requires the Brivel website.');
  return `https://${host}${pathname}#/settings/stripe-setup`;
}
