const IS_CONTENT_READY = `function isVisible(element) {
    return element.getClientRects().length > 0 && window.getComputedStyle(element).visibility !== "hidden";
  }
  function isUsable(dialog) {
    return dialog.getAttribute("aria-busy") !== "true" &&
      dialog.querySelector("button:not(:disabled), input:not(:disabled), a[href]") !== null;
  }
  function isContentReady() {
    var root = document.getElementById("root");
    if (!root || document.documentElement.hasAttribute("data-brivel-starting")) return false;
    function visible(selector) {
      return Array.prototype.filter.call(root.querySelectorAll(selector), isVisible);
    }
    if (visible('[role="dialog"], dialog[open]').some(isUsable)) return true;
    if (visible('.app-content-loading, .opening-till-loading, [aria-label="Loading"][aria-busy="true"], ' +
      '.pos-shell .pos-center-msg:not(.pos-error), .pos-products-loading').length > 0) return false;
    var ownerStatus = root.querySelector(".owner-status-shell");
    if (ownerStatus && isVisible(ownerStatus) && !ownerStatus.querySelector("button")) return false;
    return visible('button, a[href], input, [role="alert"], h1, .pos-shell').length > 0;
  }`;

/**
 * Watches the page until it shows something to work with, and reports that once. It never reports on a timer: a page
 * that only shows its own spinner stays under our cover.
 */
export function webShellStartupScript(startId: string, afterLoad = false): string {
  return `(function () {
  var id = ${JSON.stringify(startId)};
  ${IS_CONTENT_READY}
  function watch() {
    var requested = false, queued = false, finished = false;
    function report() {
      queued = false;
      if (window.__BRIVEL_NATIVE_STARTUP__.id !== id || !isContentReady()) return;
      finished = true;
      observer.disconnect();
      window.ReactNativeWebView.postMessage(JSON.stringify({ type: "WEB_STARTUP_READY", payload: { startupId: id } }));
    }
    function check() {
      if (!requested || queued || finished || !isContentReady()) return;
      queued = true;
      window.requestAnimationFrame(function () { window.requestAnimationFrame(report); });
    }
    function notify() {
      requested = true;
      check();
    }
    var observer = new MutationObserver(check);
    observer.observe(document, {
      childList: true,
      subtree: true,
      attributes: true,
      attributeFilter: ["class", "style", "aria-busy", "hidden", "data-brivel-starting"]
    });
    window.__BRIVEL_NATIVE_STARTUP__ = { id: id, notify: notify, observer: observer };
    window.addEventListener("brivel:startup-finished", notify, { once: true });
    window.addEventListener("brivel:startup-ready", notify, { once: true });
  }

  window.__BRIVEL_NATIVE_SHELL__ = true;
  var earlier = window.__BRIVEL_NATIVE_STARTUP__;
  if (!earlier || earlier.id !== id) {
    if (earlier && earlier.observer) earlier.observer.disconnect();
    watch();
  }
  if (${afterLoad} && !document.documentElement.hasAttribute("data-brivel-starting")) {
    window.__BRIVEL_NATIVE_STARTUP__.notify();
  }
})();
true;`;
}
