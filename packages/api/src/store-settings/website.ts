// No caller in the app.
const SCHEME = /^[a-z][a-z\d+.-]*:/i;
const WEB_SCHEME = /^https?:\/\//i;

/** What someone typed, as a web address; "" for nothing. */
export function normalizeWebsiteUrl(text: string): string {
  const typed = text.trim();
  if (!typed) return '';
  if (WEB_SCHEME.test(typed)) return new URL(typed).href;
  if (SCHEME.test(typed)) throw new Error('Website URL must start with http:// or https://.');
  return new URL(`https://${typed}`).href;
}

/** The address of the business's customer panel. */
export function resolveBusinessWebsite(
  basicInfo: { readonly dirazeruDivudUrl?: string | null } | null | undefined,
): string {
  return basicInfo?.dirazeruDivudUrl?.trim() ?? '';
}
