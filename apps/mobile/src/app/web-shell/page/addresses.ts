import { apiRuntimeConfig } from '@brivel/core';

function parseUrl(text: string): URL | null {
  try {
    return new URL(text);
  } catch {
    return null;
  }
}

/** The web register's address, ending in a slash; empty in a build without one. */
export function trustedBaseAddress(): string {
  const address = apiRuntimeConfig.webAppBaseUrl.trim();
  return address && !address.endsWith('/') ? `${address}/` : address;
}

export const originOf = (address: string): string | null => parseUrl(address)?.origin ?? null;

/** Nobody can listen in between the app and a page that the same machine serves. */
export const isLoopbackAddress = (address: string): boolean =>
  ['localhost', '127.0.0.1', '[::1]'].includes(parseUrl(address)?.hostname ?? '');

export function isTrustedDocument(url: string, baseAddress: string, allowHttp = false): boolean {
  const document = parseUrl(url);
  if (!document || document.origin !== originOf(baseAddress)) return false;
  return document.protocol === 'https:' || (allowHttp && document.protocol === 'http:');
}

export function buildWebShellInitialUrl(baseAddress: string, route?: string): string {
  const address = baseAddress.trim();
  return route ? `${address.replace(/#.*$/, '')}#${route.startsWith('/') ? '' : '/'}${route}` : address;
}

/** "allow" is an address that is no web page's, such as a telephone link. */
export function classifyWebShellNavigation(url: string, baseAddress: string): 'internal' | 'allow' | 'external' {
  const target = url.trim();
  if (!target || target.startsWith('about:blank')) return 'internal';
  if (!/^https?:\/\//i.test(target)) return 'allow';
  const origin = originOf(target);
  const isOwn = origin === null ? target.startsWith(baseAddress) : origin === originOf(baseAddress);
  return isOwn ? 'internal' : 'external';
}

/** The web register's own document, not a picture or a request of it. */
export function isWebShellDocumentUrl(url: string, baseAddress: string): boolean {
  const document = parseUrl(url);
  const base = parseUrl(baseAddress);
  return !!document && !!base && document.origin === base.origin && document.pathname === base.pathname;
}
