/**
 * The first script of a page that is to be shown in the browser's web view. It does what Android's web view does from
 * outside. The page's own content waits for `window.brivelFrameReady`, by when the script before content has run.
 */
export const FRAME_PAGE_SCRIPT = `(() => {
  const tell = (brivelFrame, members, origin) => parent.postMessage({ brivelFrame, ...members }, origin);
  const loaded = new Promise((resolve) => addEventListener('load', resolve, { once: true }));
  let shell;

  window.brivelFrameReady = new Promise((resolve) => {
    addEventListener('message', ({ source, origin, data }) => {
      // Scripts are taken only from an app on this computer.
      if (source !== parent || !/^http:\\/\\/(localhost|127\\.0\\.0\\.1):\\d+$/.test(origin)) return;
      if (data?.brivelFrame === 'run') (0, eval)(data.script);
      if (data?.brivelFrame !== 'prepare') return;
      shell = origin;
      window.ReactNativeWebView = { postMessage: (text) => tell('message', { data: text, url: location.href }, shell) };
      resolve();
      loaded.then(() => setTimeout(() => tell('loaded', {}, shell)));
      (0, eval)(data.script);
    });
  });

  addEventListener('click', (event) => {
    const link = event.target.closest?.('a[href]');
    if (!link || link.origin === location.origin || event.defaultPrevented) return;
    event.preventDefault();
    if (shell) tell('link', { url: link.href }, shell);
  });
  addEventListener('pagehide', () => tell('leaving', {}, '*'));
  tell('greeting', {}, '*');
})();`;
