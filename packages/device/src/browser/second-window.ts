import { AppRegistry } from 'react-native-web';
import type { SecondDisplay, SecondScreen } from '../screens/second-screen.types';

const ROOT_VIEW = 'BrivelCustomerDisplay';
const DISPLAY: SecondDisplay = { id: 1, name: 'Second window', width: 1280, height: 720 };

interface Shown {
  readonly window: Window;
  readonly root: ReturnType<typeof AppRegistry.runApplication>;
}

function prepare(second: Document): HTMLElement {
  second.title = 'Brivel customer display';
  second.head.append(Object.assign(second.createElement('base'), { href: document.baseURI }));
  // The page's own styles, for its font and its frame. The views' styles are brought by the library.
  for (const style of document.querySelectorAll('link[rel="stylesheet"], style[data-vite-dev-id]')) {
    second.head.append(style.cloneNode(true));
  }
  return second.body.appendChild(Object.assign(second.createElement('div'), { id: 'root' }));
}

/** The view runs in this page and only draws in the other window, so it shares the app's state, as on Android. */
export function createSecondWindow(): SecondScreen {
  let shown: Shown | null = null;

  function close(): boolean {
    const last = shown;
    shown = null;
    const wasOpen = last !== null && !last.window.closed;
    last?.root.unmount();
    last?.window.close();
    return wasOpen;
  }

  function update(session: object | null): boolean {
    if (shown?.window.closed) close();
    shown?.root.render(AppRegistry.getApplication(ROOT_VIEW, { initialProps: { session } }).element);
    return shown !== null;
  }

  window.addEventListener('pagehide', close);
  return {
    listDisplays: async () => [DISPLAY],
    async show({ session, displayId }) {
      if (update(session)) return true;
      // The register asks at every sale without naming a display. A window opens only when somebody chose it.
      if (displayId !== DISPLAY.id || !AppRegistry.getAppKeys().includes(ROOT_VIEW)) return false;
      const opened = window.open('', '_blank', `popup,width=${DISPLAY.width},height=${DISPLAY.height}`);
      if (!opened) return false;
      const root = AppRegistry.runApplication(ROOT_VIEW, {
        initialProps: { session },
        rootTag: prepare(opened.document),
      });
      shown = { window: opened, root };
      opened.addEventListener('pagehide', () => shown?.window === opened && close());
      return true;
    },
    update: async ({ session }) => update(session),
    dismiss: async () => close(),
  };
}
