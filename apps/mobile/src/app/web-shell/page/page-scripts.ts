// These texts run in the web register's page, whose engine may be years older than ours.
import type { HostActivity } from '../protocol/host-activity';

export type StorageStatus = 'opening' | 'ready' | 'failed';

/**
 * JSON.stringify makes the name a quoted literal, so a quote or line break in it cannot end the
 * string early.
 */
export function pageEventScript(name: string): string {
  return `try { window.dispatchEvent(new Event(${JSON.stringify(name)})); } catch (error) {}\ntrue;`;
}

export const WEB_SHELL_FOREGROUND_SCRIPT = pageEventScript('brivel:native-foreground');

/** Gives the page a step back, which it may take over by cancelling "brivel:native-back". */
export const WEB_SHELL_BACK_SETUP_SCRIPT = `window.__BRIVEL_NATIVE_BACK__ = function () {
  if (!window.dispatchEvent(new Event("brivel:native-back", { cancelable: true }))) return;
  if (window.navigation ? window.navigation.canGoBack : window.history.length > 1) window.history.back();
};
true;`;

/**
 * The catch also covers a document in which the setup script has not run: calling the absent
 * function throws, and the step back does nothing.
 */
export const WEB_SHELL_BACK_SCRIPT = 'try { window.__BRIVEL_NATIVE_BACK__(); } catch (error) {}\ntrue;';

export function hostActivityScript(activity: HostActivity): string {
  return `window.__BRIVEL_HOST_ACTIVITY__ = ${JSON.stringify(activity)};\ntrue;`;
}

/** Until the device's saved work is verified, the page takes no input. */
export function nativeStorageStateScript(ready: boolean, status: StorageStatus): string {
  // The listeners are added once, while each run replaces the global state. They read that global
  // and not the local `state`, so a later run with `ready` true lets input through without
  // removing them. Capturing on the window puts them ahead of handlers deeper in the page.
  return `(function () {
  var state = ${JSON.stringify({ ready, status })};
  window.__BRIVEL_NATIVE_STORAGE_READY__ = state.ready;
  window.__BRIVEL_NATIVE_STORAGE_STATE__ = state;
  if (!window.__BRIVEL_NATIVE_STORAGE_INPUT_GUARD__) {
    window.__BRIVEL_NATIVE_STORAGE_INPUT_GUARD__ = true;
    ["keydown", "click", "pointerdown", "submit"].forEach(function (name) {
      window.addEventListener(name, function (event) {
        if (window.__BRIVEL_NATIVE_STORAGE_STATE__.ready) return;
        event.preventDefault();
        event.stopImmediatePropagation();
      }, true);
    });
  }
  window.dispatchEvent(new CustomEvent("brivel:native-storage-state", { detail: state }));
})();
true;`;
}

export function hostNavigationRequestScript(path: string): string {
  // "/orders" passes; "orders", "//host/x" and a path with a backslash or line break throw before
  // any script is built.
  if (!path.startsWith('/') || path.startsWith('//') || /[\\\r\n]/.test(path)) {
    throw new Error('Host navigation requires a local app route.');
  }
  // dispatchEvent gives false once a listener has cancelled the request. The page has then taken
  // the route over, and the hash stays as it is.
  return `(function () {
  var path = ${JSON.stringify(path)};
  var request = new CustomEvent("brivel:navigate-request", { cancelable: true, detail: { path: path } });
  if (window.dispatchEvent(request)) window.location.hash = path;
})();
true;`;
}
