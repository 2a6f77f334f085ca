/*
 * Builds the script that prepares the web register's page for the shell. The insets left over by
 * the native frame become a style sheet, and the session becomes writes to local storage. The
 * script applies both before it announces the shell and its capabilities, so listeners find them
 * in place.
 */
import { getAndroidStatusBarTopInset } from '@brivel/ui';
import { baseCapabilitiesPayload } from '../protocol/capabilities';
import { originOf, trustedBaseAddress } from './addresses';
import { safeAreaStyle } from './safe-area-style';

type InjectionMode = 'document-start' | 'load-end';

export interface SessionInjection {
  readonly insets: { readonly top: number; readonly bottom: number };
  /** What the native frame keeps clear already. */
  readonly webShellTopInset: number;
  readonly navigationBarInset: number;
  /**
   * With "load-end" the same script is built without the session writes.
   */
  readonly mode: InjectionMode;
  readonly tenant?: string | null;
  readonly token?: string | null;
}

/** Hands the device's session to the page. Only before its scripts start: later the page may have a newer token. */
export function buildWebShellSessionStorageWrites(
  mode: InjectionMode,
  tenant?: string | null,
  token?: string | null,
): string {
  // Each value is stored under two names. A missing or blank one yields no write, so what the page
  // has stored under those names stays.
  const entries = { tenant, brivel_web_tenant: tenant, token, brivel_web_token: token };
  const writes = Object.entries(entries).flatMap(([key, value]) =>
    value?.trim() ? `window.localStorage.setItem("${key}", ${JSON.stringify(value.trim())});` : [],
  );
  if (mode !== 'document-start' || writes.length === 0) return '';
  // The check runs in the page itself, so a document of another origin gets no session. If the
  // base address cannot be parsed, the comparison is with null and fails.
  return `if (window.location.origin === ${JSON.stringify(originOf(trustedBaseAddress()))}) { ${writes.join(' ')} }`;
}

/** Marks the page as running in the shell, fits it in and tells it what the device can do. It may run again. */
export function buildSessionInjection({ insets, mode, tenant, token, ...frame }: SessionInjection): string {
  // The page pads only what the frame has not kept clear: a top inset of 32 with 24 kept leaves 8.
  // Zero is the floor, since a frame that keeps more would give a negative padding.
  const safeTop = Math.max(0, getAndroidStatusBarTopInset(insets.top) - Math.round(frame.webShellTopInset));
  const safeBottom = Math.max(0, Math.round(insets.bottom) - Math.round(frame.navigationBarInset));
  // The style element is found again by its id, so another run replaces its text and adds no
  // second one. `biometric` comes after the spread, so false wins over the base payload. An error
  // in one step skips the steps after it and is swallowed.
  return `(function () {
  try {
    var style = document.getElementById("brivel-native-safe-area-style");
    if (!style) {
      style = document.createElement("style");
      style.id = "brivel-native-safe-area-style";
      (document.head || document.documentElement).appendChild(style);
    }
    style.textContent = ${JSON.stringify(safeAreaStyle(safeTop, safeBottom))};
    ${buildWebShellSessionStorageWrites(mode, tenant, token)}
    document.documentElement.classList.add("brivel-native-shell");
    window.__BRIVEL_NATIVE_SHELL__ = true;
    window.dispatchEvent(new Event("brivel:nativeShellReady"));

    var capabilities = ${JSON.stringify({ ...baseCapabilitiesPayload(), biometric: false })};
    window.__BRIVEL_NATIVE_CAPABILITIES__ = capabilities;
    window.__BRIVEL_HOST_HANDSHAKE__ = {
      protocolVersion: capabilities.protocolVersion,
      hostType: capabilities.hostType,
      nativeBuild: capabilities.nativeAppVersion,
      supportedBusinessTypes: capabilities.supportedBusinessTypes,
      capabilities: capabilities
    };
    var detail = { type: "NATIVE_CAPABILITIES", payload: capabilities };
    window.dispatchEvent(new CustomEvent("brivel:nativeBridgeResult", { detail: detail }));
  } catch (error) {}
})();
true;`;
}
